/*
 * Drives both rulers of a real editor window with a simulated mouse and keyboard, then reads the
 * outcome back from the selection's paragraph and table attributes. Each test opens a text or a
 * table, shows the rulers and turns twips into client points of a ruler, so places hold at
 * whatever zoom and scroll position apply. Some tests act in the middle of a drag: they leave a
 * callback with the robot, which runs once the mouse is captured.
 */
#include "editor/view/HLEFrame.h"
#include "editor/view/rulers/HLERulerLeft.h"
#include "editor/view/rulers/HLERulerTop.h"
#include "frame/text/HLEMeasure.h"
#include "platform/core/Machine.h"
#include "tests/editor/view/ViewRig.h"

namespace {

class Rulers : public ViewTest {
protected:
    // Heights in client pixels of the top ruler at 96 dpi. Markers can share a horizontal place,
    // so y decides which one the mouse takes: at twip 0, 4 holds the first line, 14 the hanging
    // indent and 21 the box that moves both.
    enum Row { FirstLine = 4, Hanging = 14, Tabs = 15, LeftBox = 21, Border = 10 }; // where a marker is held

    // Has to be set before a test opens a document, since editorFrame() casts the frame to this
    // class unchecked.
    Rulers() { frameClass = RUNTIME_CLASS(CHLEFrame); }
    CHLEFrame& editorFrame() { return *static_cast<CHLEFrame*>(frame); }
    CHLERulerTop& top() { return *editorFrame().GetTopRuler(); }
    CHLERulerLeft& left() { return *editorFrame().GetLeftRuler(); }

    void showRulers() {
        view->SetMeasurementUnit(HLE_INCHES);
        editorFrame().ShowRulers(TRUE);
        editorFrame().UpdateRulers();
        robot.idle();
    }
    void openText() {
        open(u"One| paragraph\nand another");
        showRulers();
    }
    // Lays a table of three by three cells on a page of 9000 by 8000 twips. The click on "e" puts
    // the selection into the middle cell; table() and tableCorner() dereference what the selection
    // context holds, so they need it there.
    void openTable(int format, int top = 1000) {
        PageDraft draft({9000, 8000});
        draft.table({1000, top, 7000, top + 1500},
                    {{u"a", u"b", u"c"}, {u"d", u"e", u"f"}, {u"g", u"h", u"i"}}, {});
        open({draft.finish()}, format);
        robot.click(before(u"e"));
        showRulers();
    }

    // Twips count from the left margin.
    Spot onTop(int twips, int y) { return {top(), POINT{top().TwipsToClient(margin() + twips), y}}; }
    int margin() { return engine().GetPageAttr().left; }
    int lineWidth() { return engine().GetPageAttr().width - margin() - engine().GetPageAttr().right; }
    LLEParaFormat paragraph() { return *view->GetSelectionContext().paraFormat; }
    std::vector<int> indents() { return {paragraph().firstLine, paragraph().left, paragraph().right}; }
    LLETableAttr table() { return *view->GetSelectionContext().table; }
    // In twips of the page: the corner of the frame plus the table's offset within it. The top
    // ruler's tests subtract margin() before they hand the x to onTop.
    CPoint tableCorner() {
        return CRect(view->GetSelectionContext().frame->rect).TopLeft() + CSize(table().left, table().top);
    }
};

TEST_F(Rulers, TheFormatDecidesWhichAreShown) {
    openText();
    for (const int format : {HLE_VIEW_PLAINTEXT, HLE_VIEW_FACSIVIEW, HLE_VIEW_FORMATTEDTEXT}) {
        view->SetViewFormat(format, FALSE);
        robot.idle();
        // Plain text shows neither ruler, formatted text the top one, and the facsimile view both.
        EXPECT_EQ(Seen(top()).visible(), format != HLE_VIEW_PLAINTEXT);
        EXPECT_EQ(Seen(left()).visible(), format == HLE_VIEW_FACSIVIEW);
    }
}

TEST_F(Rulers, TheCaretStaysInSightWhenTheyComeAndGo) {
    std::u16string text;
    // Enough lines to put the caret at the end far below the first screenful, so each change of
    // format has to scroll to it.
    for (int line = 0; line < 80; ++line)
        text += u"one line of many\n";
    open(text + u"end|");
    showRulers();
    const HLEZoom pageWidth{HLE_ZOOM_PAGEWIDTH, 100};
    view->SetZoom(&pageWidth, TRUE);
    // The order makes the left ruler go, then the top one, and then each come back. The zoom
    // follows the window's width, so a ruler that takes room can also change the scale.
    for (const int format : {HLE_VIEW_FACSIVIEW, HLE_VIEW_FORMATTEDTEXT, HLE_VIEW_PLAINTEXT,
                             HLE_VIEW_FORMATTEDTEXT, HLE_VIEW_FACSIVIEW}) {
        view->SetViewFormat(format, FALSE);
        robot.idle();
        CRect client;
        view->GetClientRect(client);
        EXPECT_TRUE(client.PtInRect(robot.caret().place)) << format;
    }
}

TEST_F(Rulers, MarkersSetTheIndents) {
    openText();
    robot.drag({onTop(0, FirstLine), onTop(720, FirstLine)});
    EXPECT_EQ(indents(), (std::vector{720, 0, 0}));
    robot.drag({onTop(0, LeftBox), onTop(360, LeftBox)});
    EXPECT_EQ(indents(), (std::vector{720, 360, 0})) << "the box takes the first line along";
    // The left indent is 360 and the first line stands 720 further, at 1080. With the left indent
    // at 1440 the first line keeps its place as 1080 - 1440 = -360.
    robot.drag({onTop(360, Hanging), onTop(1440, Hanging)});
    EXPECT_EQ(indents(), (std::vector{-360, 1440, 0})) << "the first line stays";
    view->Undo();
    EXPECT_EQ(indents(), (std::vector{720, 360, 0})) << "a drag is one step";
}

TEST_F(Rulers, OnAFineScreenMarkersAreLargerAndHeldWhereTheyAreSeen) {
    for (const int dpi : {96, 144, 192}) {
        platform::changeMachine([=](platform::Machine& facts) { facts.dpi = dpi; });
        HLEGlobals().m_nDpiX = HLEGlobals().m_nDpiY = dpi; // as if the library had been loaded there
        openText();
        const auto picture = Seen(top()).picture();
        snapshot("rulers-" + std::to_string(dpi));
        const int x = top().TwipsToClient(margin());
        // Searches upward from the bottom of the painted ruler for the last pixel in the markers'
        // colour. The drag below starts on that very pixel, so painting and hit testing must agree
        // at each resolution.
        int lowest = picture->height - 1; // the edge of the left indent's box
        while (lowest > 0 && picture->pixel(x, lowest) != ::GetSysColor(COLOR_BTNTEXT))
            --lowest;
        // At 96, 144 and 192 dpi the box must reach down to at least 20, 30 and 40 pixels.
        EXPECT_GE(lowest, 20 * dpi / 96);
        robot.drag({onTop(0, lowest), onTop(360, lowest)});
        EXPECT_EQ(indents(), (std::vector{0, 360, 0})) << dpi;
    }
}

TEST_F(Rulers, TheIndentsKeepALineBetweenThem) {
    openText();
    // At the right end of the line this height holds the right indent's marker. Dragged all the
    // way to the left, it stops 720 twips before the left indent.
    robot.drag({onTop(lineWidth(), Hanging), onTop(0, Hanging)});
    EXPECT_EQ(paragraph().right, lineWidth() - 720);
}

TEST_F(Rulers, TabStopsAreSetMovedAndRemoved) {
    openText();
    robot.click(onTop(2880, Tabs));
    // A click in the ruler's corner switches the kind of the next tab stop, here from left to
    // right.
    robot.click(Seen(top()).at(10, 10));
    robot.click(onTop(1440, Tabs));
    EXPECT_EQ(paragraph().tabs, (std::vector<LLETab>{{1440, LLE_TAB_RIGHT}, {2880, LLE_TAB_LEFT}}));
    snapshot("rulers-tabs");
    // The stop passes the one at 2880, and the list comes back sorted by position.
    robot.drag({onTop(1440, Tabs), onTop(3600, Tabs)});
    EXPECT_EQ(paragraph().tabs, (std::vector<LLETab>{{2880, LLE_TAB_LEFT}, {3600, LLE_TAB_RIGHT}}));
    // Letting go far below the ruler takes the stop away.
    robot.drag({onTop(2880, Tabs), onTop(2880, 60)});
    EXPECT_EQ(paragraph().tabs, (std::vector<LLETab>{{3600, LLE_TAB_RIGHT}}));
}

TEST_F(Rulers, EscapeLeavesTextAndPictureAsTheyWere) {
    openText();
    // A pixel of the text view under the place the drag goes to; whatever the drag paints there
    // has to be gone afterwards.
    const COLORREF before = Seen(view->m_hWnd).pixel(top().TwipsToClient(margin() + 1440), 100);
    for (const int y : {FirstLine, Tabs}) {
        // Has to be set up before the press, because it runs when that press captures the mouse.
        // Escape therefore arrives with the button still down, and the release follows after the
        // drag has ended.
        robot.next(Robot::Capture, [&] {
            robot.move(onTop(1440, y));
            snapshot("rulers-drag");
            robot.key(VK_ESCAPE);
        });
        // In the tab row the press falls on an empty place and starts a new stop; in the other row
        // it takes the first line's marker.
        robot.press(onTop(y == Tabs ? 720 : 0, y));
        robot.release();
    }
    EXPECT_EQ(engine().GetUndoLevels(), 0);
    // No tab stop may be left where the cancelled drag stood.
    EXPECT_EQ(top().HitTest({top().TwipsToClient(margin() + 1440), Tabs}), nullptr);
    EXPECT_EQ(Seen(view->m_hWnd).pixel(top().TwipsToClient(margin() + 1440), 100), before);
}

TEST_F(Rulers, DraggingAnIndentKeepsTheTabStopsInWhichParagraphsDiffer) {
    openText();
    // Sets the stop in one paragraph, so after SelectAll the two paragraphs disagree about tabs.
    // The drag may write the left indent to both but must leave the tabs of each alone.
    robot.click(onTop(1440, Tabs));
    view->SelectAll();
    robot.drag({onTop(0, LeftBox), onTop(360, LeftBox)});
    view->SetSelectionByTextPos(1, 1, FALSE);
    EXPECT_EQ(paragraph().left, 360);
    EXPECT_EQ(paragraph().tabs.size(), 1u);
}

TEST_F(Rulers, AColumnBorderPushesTheOthersFromTheRulerButNotFromTheText) {
    for (const int format : {HLE_VIEW_FACSIVIEW, HLE_VIEW_FORMATTEDTEXT}) {
        SCOPED_TRACE(format);
        openTable(format);
        snapshot("rulers-table-" + std::to_string(format));
        const std::vector<int> widths = table().columnWidths;
        const int first = tableCorner().x - margin();
        robot.drag({onTop(first + widths[0], Border), onTop(first + 1440, Border)});
        // From the ruler the other columns keep their widths, so the table grows or shrinks as a
        // whole.
        EXPECT_EQ(table().columnWidths, (std::vector{1440, widths[1], widths[2]}));
        robot.drag({onTop(first + 1440, Border), onTop(first + 1800, Border)});
        EXPECT_EQ(table().columnWidths, (std::vector{1800, widths[1], widths[2]}));
        view->Undo();
        robot.idle();

        // Takes x from the ruler and y from the row of "e", which is a point on the same border
        // within the text.
        const auto inText = [&](int twips) {
            return POINT{onTop(twips, 0).onScreen().x, before(u"e").onScreen().y};
        };
        robot.drag({inText(first + 1440), inText(first + 1800)});
        // In the text the next border stays: 360 twips more for the first column are 360 less for
        // the second.
        EXPECT_EQ(table().columnWidths, (std::vector{1800, widths[1] - 360, widths[2]}));
    }
}

TEST_F(Rulers, ARowGrowsByItsLowerBorder) {
    openTable(HLE_VIEW_FACSIVIEW);
    const std::vector<int> heights = table().rowHeights;
    // Reads the ruler and the table's corner at each call, so it also serves the table opened
    // further down.
    const auto onLeft = [&](int twips) {
        return Spot(left(), POINT{10, left().TwipsToClient(tableCorner().y + twips)});
    };
    robot.drag({onLeft(heights[0]), onLeft(1080)});
    EXPECT_EQ(table().rowHeights, (std::vector{1080, heights[1], heights[2]}));

    openTable(HLE_VIEW_FACSIVIEW, 6000); // nothing stands lower on the page
    robot.drag({onLeft(heights[0]), onLeft(720)});
    EXPECT_EQ(table().rowHeights, (std::vector{720, heights[1], heights[2]}));
}

TEST_F(Rulers, HoldingAMarkerBeyondTheEdgeScrolls) {
    openText();
    const HLEZoom zoom{HLE_ZOOM_FACTOR, 500};
    view->SetZoom(&zoom, TRUE);
    // Brings the rulers up to the new zoom before onTop converts places with them.
    showRulers();
    robot.next(Robot::Capture, [&] {
        robot.move(Seen(top()).at(Seen(top()).size().cx + 60, FirstLine));
        const int first = view->GetScrollPosition().x;
        // The mouse rests 60 pixels beyond the edge while time passes, so the scrolling cannot
        // depend on further mouse moves.
        robot.pass(200);
        EXPECT_GT(view->GetScrollPosition().x, first);
        robot.release();
    });
    robot.press(onTop(0, FirstLine));
}

TEST_F(Rulers, TheFrameMayBeDestroyedDuringADrag) {
    openText();
    // The frame goes while the drag still holds the mouse. Neither the rest of the press nor the
    // release may touch the windows afterwards.
    robot.next(Robot::Capture, [&] { destroyWindows(); });
    robot.press(onTop(0, FirstLine));
    robot.release();
    EXPECT_TRUE(robot.windows().empty());
}

} // namespace
