/*
 * Drives the faithful view of a page with simulated mouse, keys and menu commands and checks what
 * becomes of the selection, the page tree and the stored text. Apart from the order list at the
 * top, the tests start on a page that the fixture has already opened, with six elements: a text
 * box, a table, a picture, a rule line, a second text box and a form. They address these by index
 * in body().children or by places in twips, so both depend on the layout of that page. Edits
 * replace the root of the tree, and comparing roots around an Undo shows whether a change was one
 * step. Handlers for menus, dialogs and drags are queued with robot.next before the action that
 * needs them, since they run while that action is still going on.
 */
#include "editor/dialogs/ResourceIds.h"
#include "platform/widgets/ClipboardText.h"
#include "tests/editor/layout/OverlayRig.h"
#include "tests/toolkit/engine/formats/SampleTexts.h"
#include "toolkit/engine/LLEPages.h"

using LayoutEditor = OverlayTest;
using store::LayoutKind;

// After RestartNumbering the picks are numbered in turn and unpicked entries follow. Without it
// the first pick is a mark, and a later pick moves its entry right behind the one picked before.
TEST(OrderList, PicksNumberFromTheFrontOrLineUpBehindAMark) {
    // With a restart, CAC numbers C and A, then takes C out and numbers it again behind A: ACBD.
    // Without one, ADC marks A, moves D behind it to get ADBC, then C behind D to get ADCB.
    const struct {
        bool restart;
        std::string picks, order;
        // A restart leaves no entry placed, so two different picks make 2; otherwise the four stay
        // placed throughout.
        int numbered;
    } cases[] = {{true, "CA", "CABD", 2},   {true, "CAC", "ACBD", 2}, {true, "DCBA", "DCBA", 4},
                 {false, "B", "ABCD", 4},   {false, "AD", "ADBC", 4}, {false, "CA", "BCAD", 4},
                 {false, "ADC", "ADCB", 4}, {false, "BB", "ABCD", 4}, {false, "A-DA", "BCDA", 4}};
    for (const auto& row : cases) {
        std::vector<CHLEOrderList::Entry> entries;
        // An entry is one unit wide at the x of its own letter code, so a pick can pass the letter
        // as the point. The dash in A-DA is 45, left of A at 65: it hits nothing and drops the
        // mark, so D becomes the new mark and A goes behind it, giving BCDA.
        for (const LONG name : {'A', 'B', 'C', 'D'})
            entries.push_back({{0, name}, RECT{name, 0, name + 1, 1}});
        CHLEOrderList list;
        list.Fill(entries);
        if (row.restart)
            list.RestartNumbering();
        for (const char pick : row.picks)
            list.PlaceAt({pick, 0});
        std::string order;
        for (const _LS_OBJID id : list.GetIDs())
            order += char(id.second);
        EXPECT_EQ(order, row.order) << row.picks;
        EXPECT_EQ(list.GetPlacedCount(), row.numbered) << row.picks;
    }
}

// A plain click puts the caret into the text and also selects the box around it, so typing and
// layout commands both work after it.
TEST_F(LayoutEditor, ClicksSelectElementsAndTextCanStillBeTyped) {
    robot.click(before(u"Last"));
    robot.type(u"x");
    EXPECT_NE(shown().find("x|Last"), std::string::npos);
    EXPECT_TRUE(stateOf(ID_TEC_LAYOUT_CONVERT_TEXT).checked && stateOf(ID_TEC_LAYOUT_MOVETO_BODY).checked);
    // Ctrl adds the picture to the box already selected; the same click after the snapshot takes
    // it out again, from 2 back to 1.
    robot.click(twips(2000, 6000), {VK_CONTROL});
    EXPECT_EQ(selectedElements(), 2u);
    run(ID_TEC_TOGGLE_READINGORDER);
    snapshot("editor-layout-selection");
    robot.click(twips(2000, 6000), {VK_CONTROL});
    EXPECT_EQ(selectedElements(), 1u);
    // No element lies here, so the click empties the selection and Delete has nothing to act on.
    robot.click(twips(500, 500));
    EXPECT_FALSE(stateOf(ID_TEC_LAYOUT_DELETE).enabled);
}

TEST_F(LayoutEditor, TheBorderOfASelectedBoxLeavesItsTextFreeOnAnyScreen) {
    constexpr COLORREF border = RGB(153, 81, 51);
    for (const int dpi : {96, 144, 192}) {
        // The resolution is set before openMixed so that the page is opened under it.
        platform::changeMachine([=](platform::Machine& facts) { facts.dpi = dpi; });
        openMixed();
        robot.click(before(u"Second"));
        // 2880 is twice the 1440 twips of an inch, because of the halved size: the height 2500
        // becomes pixel 83 at 96 dpi and 166 at 192 dpi.
        CPoint corner(boundsOf(*body().children[0]).left * dpi / 2880, 2500 * dpi / 2880); // at 50 %
        view->DocToClient(&corner);
        const auto picture = Seen(*view).picture();
        // The border has to lie three device pixels outside the box at each resolution, while the
        // pixel on the box's own edge keeps another colour.
        EXPECT_EQ(picture->pixel(corner.x - 3, corner.y), border) << dpi;
        EXPECT_NE(picture->pixel(corner.x, corner.y), border) << dpi;
    }
}

TEST_F(LayoutEditor, EachCommandChangesThePageInOneStep) {
    // The last text box is child 4 and the form child 5. Three commands convert or wrap the box in
    // its place; Delete and the move to the footer take it out of the body, so the form slides up
    // to 4.
    const std::pair<UINT, LayoutKind> cases[] = {{ID_TEC_LAYOUT_CONVERT_TABLE, LayoutKind::Table},
                                                 {ID_TEC_LAYOUT_GROUP_FRAME, LayoutKind::Frame},
                                                 {ID_TEC_LAYOUT_GROUP_MCAREA, LayoutKind::Columns},
                                                 {ID_TEC_LAYOUT_DELETE, LayoutKind::Form},
                                                 {ID_TEC_LAYOUT_MOVETO_FOOTER, LayoutKind::Form}};
    for (const auto& [command, kind] : cases) {
        // The Undo that ends a round hands the next command the same page again, so it need not be
        // reopened.
        const store::TextRef former = state();
        robot.click(before(u"Last"));
        run(command);
        EXPECT_EQ(body().children.at(4)->kind, kind) << command;
        expectUndoTo(former);
    }
}

TEST_F(LayoutEditor, HandlesResizeWithinThePageAndRuleLinesMove) {
    robot.click(twips(2000, 6000));
    // The picture reaches from 1000, 5000 to 4000, 7000. Its corner is pulled to x = 14000, beyond
    // the paper, so the right edge stops at the page width while the bottom follows to 6400.
    robot.drag({twips(4000, 7000), twips(5000, 7000), twips(14000, 6400)});
    const CRect picture = boundsOf(*body().children[2]);
    EXPECT_NEAR(picture.left, 1000, twipsPerPixel);
    EXPECT_NEAR(picture.right, pageA4.cx, 2 * twipsPerPixel);
    EXPECT_NEAR(picture.bottom, 6400, 2 * twipsPerPixel);

    robot.click(twips(8000, 7210));
    // The enabled command shows that the click has hit a line just 20 twips high, less than a
    // pixel.
    ASSERT_TRUE(stateOf(ID_TEC_LAYOUT_FORMAT_RULELINEDLG).enabled);
    // A rule line moves as a whole: 300 twips to the right and ten pixels, again 300 twips, up
    // take it from 1000, 7200 to 1300, 6900.
    robot.drag({twips(3000, 7210), twips(3000, 7000), twips(3300, 6910)});
    EXPECT_EQ(edgesOf(boundsOf(*body().children[3])), edgesOf({1300, 6900, 10300, 6920}));
}

TEST_F(LayoutEditor, AHandlePushedAgainstTheOppositeEdgeLeavesSomethingToGrab) {
    // The second number is the dpi. The last box is tried at two of them, since the least size is
    // counted in screen pixels.
    for (const auto& [element, dpi] :
         {std::pair(CPoint(6000, 3750), 96), {{2500, 6000}, 96}, {{9000, 8800}, 96}, {{9000, 8800}, 192}}) {
        openMixed();
        // Here the resolution changes under a page that is already open, so the editor has to pick
        // up the new value by itself.
        platform::changeMachine([dpi = dpi](platform::Machine& facts) { facts.dpi = dpi; });
        robot.click(twips(element.x, element.y));
        const _LS_OBJID id = view->GetLayoutEditor()->GetSelectedNodes().at(0)->id;
        // An edit replaces nodes, so the bounds are looked up by id in the present tree; a
        // reference to the old node would show old bounds.
        const auto bounds = [&] { return boundsOf(*engine().session().tree().find(id)->node); };
        const CRect former = bounds();
        // The drag starts a pixel outside the bottom right corner, on its handle, and ends about
        // `rest` twips from the top left corner, which has to stay where it was.
        for (const int rest : {3000, 600, 60, 0}) // the last ones would push it together
            robot.drag({twips(bounds().right + 30, bounds().bottom + 30),
                        twips(former.left + rest, former.top + rest)});
        EXPECT_EQ(former.TopLeft(), bounds().TopLeft());
        // Comes to at least 150 twips at 96 dpi and 300 at 192.
        EXPECT_GE(std::min(bounds().Width(), bounds().Height()), 5 * dpi / 96 * twipsPerPixel);
    }
}

TEST_F(LayoutEditor, AHandleOverAFormResizesItsElement) {
    robot.click(twips(9000, 8800));
    // The first drag pulls the bottom down by 1500 twips, so that the handle comes to lie over the
    // form; the second has to catch that handle and not the form. The grip is 30 twips outside the
    // corner, so letting go at 9030 puts the right edge at 9000.
    robot.drag({twips(10030, 9030), twips(10030, 10530)});
    robot.drag({twips(10030, 10530), twips(9030, 8730)});
    EXPECT_NEAR(boundsOf(*body().children[4]).right, 9000, twipsPerPixel);
}

TEST_F(LayoutEditor, WhatTextHasStretchedOrPushedDownFollowsTheHand) {
    // Gives the selected element as it is laid out, in pixels, which differs from its stored shape
    // once text has stretched or moved it. The layout manager is handed back after use, so the
    // rectangle is copied out first.
    const auto shown = [&] {
        LLELayoutManager& manager = *engine().GetLayoutManager();
        const CRect bounds = manager.GetShape(view->GetLayoutEditor()->GetSelectedNodes().at(0))->bound;
        engine().ReleaseLayoutManager();
        return bounds;
    };
    // Takes the horizontal edge at y by its middle and pulls it down by 20 pixels. The middle is
    // measured anew, as another element may be selected by then.
    const auto dragDown = [&](int y) {
        const int x = shown().CenterPoint().x;
        robot.drag({at({x, y}), at({x, y + 20})});
    };
    robot.click(before(u"e"));
    // Twelve new lines make the element taller than its stored shape, so its lower edge is now
    // where the text has put it.
    for (int line = 0; line < 12; ++line)
        robot.key(VK_RETURN);
    const CRect table = shown();
    dragDown(table.bottom + 1);
    // The edge has to move from where it is seen: visible bottom plus 20, with the other three
    // edges unchanged.
    EXPECT_EQ(edgesOf(shown()), edgesOf({table.left, table.top, table.right, table.bottom + 20}));

    CRect picture;
    // Asks the layout where the picture is now, because its stored shape does not tell how far the
    // text has pushed it.
    engine().GetObjectRect({LLE_OBJECT_PICTURE, 0, 0, int(body().children[2]->id.second)}, picture);
    ASSERT_GT(picture.top, table.bottom);
    robot.click(at(picture.CenterPoint()));
    picture = shown();
    dragDown(picture.top);
    // The upper edge follows the hand while the lower one stays, so the picture gets shorter by 20
    // pixels instead of sliding down.
    EXPECT_EQ(edgesOf(shown()), edgesOf({picture.left, picture.top + 20, picture.right, picture.bottom}));
}

// Gives the picture of the mixed page 8 by 4 pixels. The nested calls make a new picture node and
// then a new body around it, so the page that mixedPage() returned stays as it was.
static store::TextRef pageWithPixels() {
    auto page = std::make_shared<store::PageText>(*mixedPage());
    page->body = engine::changed(*page->body, [](store::TextNode& body) {
        body.children[2] = engine::changed(
            *body.children[2], [](store::TextNode& photo) { photo.pixels = samples::picture(8, 4); });
    });
    return page;
}

TEST_F(LayoutEditor, APictureLiesWhereItIsDragged) {
    // The fixture has opened the page without these pixels, so it is opened anew, with the zoom
    // that twips() counts on.
    open({pageWithPixels()}, HLE_VIEW_FACSIVIEW);
    run(ID_TEC_ZOOM_50);
    const store::TextRef former = state();
    const std::string words = text(0);
    const auto picture = [&] { return boundsOf(*body().children.at(2)); };
    robot.click(twips(2000, 6000));
    const auto drag = [&](Spot from, Spot to) {
        robot.pass(1000); // no double click
        robot.drag({from, to});
    };
    // A shift by 3000 and 600 twips takes the picture from 1000, 5000 to 4000, 5600 and keeps its
    // size.
    drag(twips(2000, 6000), twips(5000, 6600));
    EXPECT_EQ(edgesOf(picture()), edgesOf({4000, 5600, 7000, 7600}));
    drag(twips(5000, 6600), twips(5300, 6900)); // still over the picture
    EXPECT_EQ(edgesOf(picture()), edgesOf({4300, 5900, 7300, 7900}));
    // A shift by -4800 would take the left edge from 4300 to -500, so it is stopped at 0.
    drag(twips(5300, 6900), twips(500, 1500)); // further than the page
    EXPECT_NEAR(picture().left, 0, twipsPerPixel);
    EXPECT_EQ(text(0), words);
    // Two Undos here and the third in expectUndoTo match the three drags, one step for each.
    run(ID_TEC_UNDO);
    run(ID_TEC_UNDO);
    expectUndoTo(former);
}

TEST_F(LayoutEditor, ADraggedPictureTakesNothingAlongThatIsSelectedWithIt) {
    open({pageWithPixels()}, HLE_VIEW_FACSIVIEW);
    run(ID_TEC_ZOOM_50);
    const std::string words = text(0);
    const Spot target = before(u"econd");
    robot.click(before(u"Last"), {VK_CONTROL});
    robot.click(twips(2000, 6000), {VK_CONTROL});
    robot.pass(1000); // no double click
    // Runs inside the drag that the move below sets off, so it is queued before the press. Ctrl
    // goes down only here, because a click with Ctrl would toggle the picture's selection.
    robot.next(Robot::Drag, [&] {
        robot.keyDown(VK_CONTROL); // copies it into the text
        robot.release(target);
        robot.keyUp(VK_CONTROL);
    });
    robot.press(twips(2000, 6000));
    robot.move(twips(2600, 6600));
    // The copy joins the body as a second picture. That the first and the last place of the word
    // are the same shows that the box selected with it was not copied.
    EXPECT_EQ(std::ranges::count(body().children, LayoutKind::Picture, &store::TextNode::kind), 2);
    EXPECT_EQ(text(0).find("Last"), text(0).rfind("Last")) << text(0);
}

TEST_F(LayoutEditor, AClickByASlowHandLeavesTheSelectedPictureWhereItIs) {
    robot.click(twips(2000, 6000));
    const store::TextRef former = state();
    robot.pass(1000); // no double click
    // Three pixels, 90 twips, are too short a way to count as a drag, so neither the tree nor the
    // selection may change.
    robot.drag({twips(2000, 6000), twips(2000 + 3 * twipsPerPixel, 6000)});
    EXPECT_EQ(state(), former);
    EXPECT_EQ(selectedElements(), 1u);
}

TEST_F(LayoutEditor, AClickOnAHandleKeepsTheSelection) {
    robot.click(twips(2000, 6000));
    // The handle is a pixel outside the corner at 4000, 7000 and so beside the picture itself; the
    // click must go to the handle and not to what lies beneath.
    robot.click(twips(4030, 7030));
    EXPECT_EQ(selectedElements(), 1u);
    const std::string words = text(0);
    robot.key(VK_DELETE);
    EXPECT_EQ(body().children.size(), 5u) << "the picture goes, and no letter of the text behind it";
    EXPECT_EQ(text(0), words);
    // The same for a field of the form: first the check box, then the handle at its corner.
    robot.click(twips(5150, 10350));
    robot.click(twips(5330, 10530));
    EXPECT_EQ(selectedFields(), 1u);
}

TEST_F(LayoutEditor, UntouchedEdgesStayExactlyWhereTheyAre) {
    run(ID_TEC_ZOOM_25);
    // At 25 % a pixel is 60 twips, so the fixture's twips(), which divides by 30, does not fit
    // here.
    const auto at25 = [&](int x, int y) { return at({x / 60, y / 60}); };
    const CRect former = boundsOf(*body().children[2]);
    robot.click(at25(former.CenterPoint().x, former.CenterPoint().y));
    robot.drag({at25(former.right, former.CenterPoint().y), at25(former.right + 600, former.CenterPoint().y),
                at25(former.right + 1200, former.CenterPoint().y)});
    const CRect now = boundsOf(*body().children[2]);
    EXPECT_NEAR(now.right, former.right + 1200, 120);
    // The left edge at 1000 twips is 16.7 pixels here. Sent through whole pixels and back it would
    // become 960 or 1020, so exact equality shows that it was left alone.
    EXPECT_EQ(edgesOf({now.left, now.top, former.right, now.bottom}), edgesOf(former));
}

TEST_F(LayoutEditor, AnEdgeAtTheMarginOfThePageStaysWhileAnotherIsDragged) {
    // At 30 twips a pixel these left edges are one and three pixels away from the edge of the
    // page.
    for (const int left : {30, 90}) {
        openMixed();
        const LLEShape shape(RECT{left, 1000, 6000, 3000});
        ASSERT_TRUE(view->DoCommand(LLC_RESHAPE, body().children[0]->id, &shape));
        robot.click(twips(3000, 2500));
        // The box now reaches from 1000 to 3000, so 2000 is the middle of its right edge, where
        // the handle is.
        robot.drag({twips(6030, 2000), twips(7000, 2000)});
        const CRect now = boundsOf(*body().children[0]);
        EXPECT_NEAR(now.right, 7000, 60);
        // The dragged edge may be off by two pixels, the untouched one by nothing.
        EXPECT_EQ(now.left, left);
    }
}

TEST_F(LayoutEditor, TheDeleteKeyRemovesSelectedPicturesAndLines) {
    const store::TextRef former = state();
    robot.click(twips(2000, 6000));
    robot.key(VK_DELETE);
    EXPECT_EQ(body().children.size(), former->body->children.size() - 1);
    expectUndoTo(former);

    robot.click(twips(8000, 7210));
    robot.key(VK_DELETE);
    // With the line gone the last box moves up from 4 to 3, so a text box at this index proves the
    // deletion.
    EXPECT_EQ(body().children[3]->kind, LayoutKind::TextBox) << "the rule line";
    expectUndoTo(former);
    robot.click(twips(8000, 7210));
    run(ID_TEC_CLEAR);
    EXPECT_EQ(body().children[3]->kind, LayoutKind::TextBox) << "the rule line, by the menu";
    expectUndoTo(former);
    robot.click(twips(2000, 6000));
    robot.click(twips(8000, 7210), {VK_CONTROL});
    // One key press takes both elements, and one Undo has to bring both back.
    robot.key(VK_DELETE);
    EXPECT_EQ(body().children.size(), former->body->children.size() - 2);
    expectUndoTo(former);
}

// First box, table, Picture, rule Line, last box; Text field and Check box of the form.
TEST_F(LayoutEditor, KeysAndMenuMeanWhatIsSelected) {
    // The spots are worked out once; they hold for each case because openMixed lays out the same
    // page again.
    const Spot first = before(u"Second"), picture = twips(2500, 6000), handle = twips(4030, 7030),
               line = twips(8000, 7210), last = before(u"Last"), check = twips(5150, 10350);
    const auto click = [&](Spot where, Robot::Keys held = {}) {
        robot.pass(1000); // no double click
        robot.click(where, held);
    };
    // The menu keeps control until it is closed, so the Escape that closes it is queued before the
    // click.
    const auto rightClick = [&](Spot where) {
        robot.next(Robot::Menu, [&] { robot.key(VK_ESCAPE); });
        robot.rightClick(where);
    };
    // The fold over the comma clicks from left to right. Ctrl toggles, so naming a place twice
    // takes its element out again.
    const auto ctrlClicks = [&](auto... places) { (click(places, {VK_CONTROL}), ...); };
    // On a freshly opened page the first step reaches the form, the next ones the first box, the
    // table and the picture.
    const auto ctrlTab = [&](int times) {
        while (times-- > 0)
            robot.key(VK_TAB, {VK_CONTROL});
    };
    const auto deleteAndUndo = [&](Spot where) {
        robot.click(where);
        robot.key(VK_DELETE);
        run(ID_TEC_UNDO);
    };
    const auto switchView = [&](Spot where) {
        robot.click(where);
        run(ID_TEC_VIEW_FORMATTEDTEXT);
        run(ID_TEC_VIEW_FACSIVIEW);
    };
    const struct {
        const char* how;
        std::function<void()> select;
        // Letters stand in the order of the page and not of the clicks, since they are compared
        // with what a walk through the tree finds: line and then picture still reads PL.
        std::string selected; // "text": a caret, letters or cells
    } cases[] = {
        {"a click in text", [&] { click(first); }, "text"},
        {"a click on a picture", [&] { click(picture); }, "P"},
        {"a right click on a handle", [&] { click(picture), rightClick(handle); }, "P"},
        {"a double click on a handle", [&] { click(picture), robot.doubleClick(handle); }, "P"},
        {"an arrow key on a picture", [&] { click(picture), robot.key(VK_RIGHT); }, "text"},
        {"a click on a line", [&] { click(line); }, "L"},
        {"Delete and Undo", [&] { deleteAndUndo(picture); }, "P"},
        {"Delete and Undo of a line", [&] { deleteAndUndo(line); }, "L"},
        {"another view and back", [&] { switchView(line); }, "L"},
        {"a picture that Ctrl has left out", [&] { ctrlClicks(picture, picture); }, ""},
        {"picture and line", [&] { ctrlClicks(line, picture); }, "PL"},
        {"the picture alone again", [&] { ctrlClicks(picture, line, line); }, "P"},
        {"the line alone", [&] { ctrlClicks(picture, line, picture); }, "L"},
        {"two boxes", [&] { ctrlClicks(first, last); }, "Fl"},
        {"the menu of two boxes", [&] { ctrlClicks(first, last), rightClick(first); }, "Fl"},
        {"a click on one of two", [&] { ctrlClicks(first, last), click(last); }, "text"},
        {"an arrow key on two", [&] { ctrlClicks(picture, last), robot.key(VK_RIGHT); }, "text"},
        {"Cut and Undo of two", [&] { ctrlClicks(first, last), run(ID_TEC_CUT), run(ID_TEC_UNDO); }, "Fl"},
        {"the form, box, table and picture", [&] { ctrlTab(4); }, "P"},
        {"a field", [&] { click(check); }, "C"},
        {"the next field", [&] { click(picture), run(ID_TEC_FORM_NEXTFIELD); }, "T"},
    };
    for (const auto& [how, select, selected] : cases)
        for (const UINT key : {VK_DELETE, VK_BACK, 0}) { // 0: by the menu
            if (key == VK_BACK && (selected == "C" || selected == "T"))
                continue; // fields only go with Delete
            // The round before may have deleted the elements, so each key gets a fresh page.
            openMixed();
            select();
            // Read after select(), because some cases cut or delete and undo on the way.
            const store::TextRef former = state();
            // Clear needs elements and Bold needs text, so after the last element has been left
            // out both are disabled.
            EXPECT_EQ(stateOf(ID_TEC_CLEAR).enabled, !selected.empty() && selected != "text") << how;
            EXPECT_EQ(stateOf(ID_TEC_FONT_BOLD).enabled, selected == "text") << how;
            if (selected == "text")
                continue;
            // While no text is selected, a typed letter must not end up anywhere.
            robot.type(u"x");
            EXPECT_EQ(state(), former) << how;
            key ? robot.key(key) : run(ID_TEC_CLEAR);
            std::string deleted;
            // Notes the letter of each former child whose id the present tree no longer has.
            // `names` goes by position, so it must follow the order of the children and may not be
            // longer than their list.
            const auto note = [&](const store::TextNode& parent, std::string_view names) {
                for (size_t i = 0; i < names.size(); ++i)
                    if (!engine().session().tree().find(parent.children[i]->id))
                        deleted += names[i];
            };
            note(*former->body, "FtPLl");
            note(*former->body->children.back(), "TC");
            EXPECT_EQ(deleted, selected) << how;
        }
}

TEST_F(LayoutEditor, ADoubleClickWithCtrlSelectsTheWordAndNotTheFormerElement) {
    robot.click(before(u"Second"));
    // A double click begins with an ordinary click, which with Ctrl would add this box to the one
    // selected before. The outcome has to be the word in brackets and one element, not two.
    robot.doubleClick(before(u"Last"), {VK_CONTROL});
    EXPECT_NE(shown().find("[Last]"), std::string::npos) << shown();
    EXPECT_EQ(selectedElements(), 1u);
}

TEST_F(LayoutEditor, ElementsThatAreSelectedTogetherLookAlike) {
    // Reads one pixel of a new picture of the view at x = 9000 twips; the height 2800 falls into
    // the first box and 8800 into the last.
    const auto colourAt = [&](int y) {
        CPoint place(9000 / twipsPerPixel, y / twipsPerPixel);
        view->DocToClient(&place);
        return Seen(*view).picture()->pixel(place.x, place.y);
    };
    // Taken before the first click, or the tint of a selected box could not be told from the
    // paper.
    const auto paper = colourAt(2800);
    robot.click(before(u"Last"));
    robot.click(before(u"Second"), {VK_CONTROL});
    EXPECT_NE(colourAt(2800), paper);
    EXPECT_EQ(colourAt(2800), colourAt(8800));
}

TEST_F(LayoutEditor, ElementsThatAreSelectedTogetherAreCopiedAndCutInReadingOrder) {
    const Spot first = before(u"Second"), table = before(u"e\tf"), picture = twips(2500, 6000),
               line = twips(8000, 7210), last = before(u"Last");
    // Pictures and lines count as elements but bring no text: picture, last box and line together
    // cut three elements and put just the words of the box on the clipboard. Several cases click
    // against the order of the page, yet the text follows the page.
    const struct {
        std::vector<Spot> clicked;
        std::u16string text;
        int elements;
        bool isCut;
    } cases[] = {{{last, picture, picture}, u"Last box", 1, true},
                 {{last, first}, u"First item\r\nSecond item\r\nSome more words.\r\nLast box", 2, true},
                 {{picture, last, line}, u"Last box", 3, true},
                 {{last, table}, u"a\tb\tc\r\nd\te\tf\r\ng\th\ti\r\nLast box", 2, true},
                 {{picture, line}, u"", 2, false},
                 {{line}, u"", 1, false}};
    for (const auto& [clicked, words, elements, isCut] : cases) {
        openMixed();
        for (const Spot& place : clicked) {
            robot.pass(1000); // no double click
            robot.click(place, {VK_CONTROL});
        }
        EXPECT_EQ(staleDots(), 0);
        const store::TextRef former = state();
        // Copy takes several elements or one with text, while Cut wants text. So picture and line
        // together can be copied but not cut, and the line alone neither.
        EXPECT_EQ(stateOf(ID_TEC_COPY).enabled, isCut || elements > 1);
        EXPECT_EQ(stateOf(ID_TEC_CUT).enabled, isCut);
        if (!isCut)
            continue;
        run(ID_TEC_CUT);
        EXPECT_EQ(platform::clipboardText(nullptr), words);
        EXPECT_EQ(body().children.size(), former->body->children.size() - size_t(elements));
        EXPECT_EQ(stateOf(ID_TEC_UNDO).text, u"&Undo Cut\tCtrl+Z");
        expectUndoTo(former);
        // Undo brings back the selection along with the elements.
        EXPECT_EQ(selectedElements(), size_t(elements));
    }
}

TEST_F(LayoutEditor, CopiedElementsArriveOnThisPageAndOnOthers) {
    const auto page = mixedPage();
    // Page 0 is the one copied from, page 1 another with text of its own.
    for (const int target : {0, 1}) {
        open({page, pageWith(u"end")}, HLE_VIEW_FACSIVIEW);
        run(ID_TEC_ZOOM_50);
        robot.click(before(u"Last"), {VK_CONTROL});
        robot.click(before(u"e\tf"), {VK_CONTROL});
        robot.click(twips(8000, 7210), {VK_CONTROL});
        run(ID_TEC_COPY);
        view->OpenPage(target);
        // Counted once the target is open and before the paste, as the two pages differ in their
        // number of elements.
        const size_t elements = body().children.size();
        robot.key(VK_HOME, {VK_CONTROL});
        run(ID_TEC_PASTE);
        EXPECT_TRUE(text(target).starts_with("a\tb\tc\nd\te\tf\ng\th\ti\nLast box")) << text(target);
        // The last box adds its words to the text at the caret but no element, so three copied
        // elements make two new ones.
        EXPECT_EQ(body().children.size(), elements + 2) << "the table and the line";
    }
}

TEST_F(LayoutEditor, RedactedTextIsNotCopiedWithItsBox) {
    for (const std::u16string_view words : {u"First", u"Last box"}) {
        const int place = view->GetPageText().Find(words.data());
        view->SetSelectionByTextPos(place, place + int(words.size()), FALSE);
        ASSERT_TRUE(view->DoCommand(LLC_REDACT, LLE_REDACT_SELECTION));
    }
    robot.click(twips(8000, 7210));
    // Clicked by its place and not by its words, which are redacted by now.
    robot.click(twips(5000, 8800), {VK_CONTROL});
    // A box whose whole text is redacted leaves nothing to copy, and the line selected with it
    // does not change that, although a line and a picture can be copied together.
    EXPECT_FALSE(stateOf(ID_TEC_COPY).enabled || stateOf(ID_TEC_CUT).enabled);
    robot.click(before(u"Second"), {VK_CONTROL});
    run(ID_TEC_COPY);
    const std::u16string copied = platform::clipboardText(nullptr);
    // The first box is redacted just in part, so the rest of its words arrives.
    EXPECT_NE(copied.find(u"item\r\nSecond item"), copied.npos) << platform::toUtf8(copied);
    EXPECT_EQ(copied.find(u"First"), copied.npos);
    EXPECT_EQ(copied.find(u"Last"), copied.npos);
}

TEST_F(LayoutEditor, TheMenuKeyIsAboutTheElementWithTheCaret) {
    // Opens the menu by keyboard, deletes through it and returns the text that is left, which
    // tells whose element the menu was about.
    const auto deleteByMenu = [&] {
        robot.next(Robot::Menu, [&](Seen menu) { robot.click(menu.row(u"Delete Element")); });
        robot.key(VK_APPS);
        return text(0);
    };
    robot.click(before(u"Last"));
    robot.key(VK_HOME, {VK_CONTROL});
    // Ctrl+Home has taken the caret from the last box to the first, so the first one goes and the
    // cells of the table begin the text.
    EXPECT_TRUE(deleteByMenu().starts_with("a\tb"));
    robot.click(before(u"Last"), {VK_CONTROL});
    robot.click(twips(2500, 6000), {VK_CONTROL});
    EXPECT_FALSE(deleteByMenu().ends_with("Last box"));
}

TEST_F(LayoutEditor, TheMenuKeyLeavesSelectedTextOfAFormAlone) {
    robot.click(before(u"Last"));
    // Leads past the last box into the text field of the form, where the typed letters land.
    robot.key(VK_END, {VK_CONTROL});
    robot.type(u"abc");
    robot.key(VK_LEFT, {VK_SHIFT});
    robot.next(Robot::Menu, [&] { robot.key(VK_ESCAPE); });
    robot.key(VK_APPS);
    EXPECT_TRUE(shown().ends_with("Last box\nab[c]")) << shown();
}

TEST_F(LayoutEditor, HandlesGoWhenTheCaretGoesOnToOtherText) {
    const Spot picture = twips(2500, 6000), first = before(u"Second"), last = before(u"Last"),
               cell = before(u"e\tf"), line = twips(8000, 7210);
    // Does what a search does to the selection. It takes four letters, the length of both words it
    // is called with.
    const auto select = [&](const char16_t* word) {
        const int place = view->GetPageText().Find(word);
        view->SetSelectionByTextPos(place, place + 4, TRUE);
    };
    const struct {
        const char* how;
        std::vector<Spot> clicked; // from the second on with Ctrl
        std::function<void()> goOn;
        // Elements that still have handles afterwards: none once the caret is in text outside
        // them, one where it stays within a selected element or the line is merely zoomed.
        size_t handles;
    } cases[] = {
        {"Undo, from a picture", {picture}, [&] { run(ID_TEC_UNDO); }, 0},
        {"Undo, from another box", {first}, [&] { run(ID_TEC_UNDO); }, 0},
        {"Undo in the same box", {last}, [&] { run(ID_TEC_UNDO); }, 1},
        {"a search, from a picture", {picture}, [&] { select(u"Last"); }, 0},
        {"a search within the box", {first}, [&] { select(u"Some"); }, 1},
        {"a command that selects all", {last}, [&] { run(ID_TEC_SELECTALL); }, 0},
        {"a key to the page's end", {first}, [&] { robot.key(VK_END, {VK_CONTROL}); }, 0},
        {"a key within the box", {first}, [&] { robot.key(VK_RIGHT); }, 1},
        {"a key to the next cell", {cell}, [&] { robot.key(VK_TAB); }, 1},
        {"typing", {first}, [&] { robot.type(u"x"); }, 1},
        {"a key, from two boxes", {first, last}, [&] { robot.key(VK_RIGHT); }, 1},
        {"words that are dropped elsewhere",
         {last},
         [&] {
             // The word is dropped in front of `Second` and the caret goes with it, so the box it
             // came from loses its handles.
             select(u"Last");
             robot.pass(1000); // no double click
             robot.drag({before(u"ast"), first});
         },
         0},
        {"the zoom", {line}, [&] { run(ID_TEC_ZOOM_75); }, 1},
    };
    for (const auto& [how, clicked, goOn, handles] : cases) {
        openMixed();
        // Gives Undo something to take back in the last box, which is where it then puts the
        // caret. Handles of the picture or the first box go with that, those of the last box stay.
        robot.click(before(u"Last"));
        robot.type(u"x");
        robot.pass(1000); // no double click
        for (const Spot& place : clicked)
            if (&place == &clicked.front())
                robot.click(place);
            else
                robot.click(place, {VK_CONTROL});
        EXPECT_EQ(selectedElements(), clicked.size()) << how;
        goOn();
        EXPECT_EQ(selectedElements(), handles) << how;
    }
}

// A line under words is as thin as it can be: whoever clicks on it hits the words, too.
TEST_F(LayoutEditor, ALineThatLiesOverTextKeepsItsHandlesWhileTheCaretIsThere) {
    CRect word;
    engine().GetObjectRect({LLE_OBJECT_LETTER, view->GetPageText().Find(u"Some"), LLE_BEFORE}, word);
    // The rectangle of the word is in pixels and the shape below in twips, hence the factor.
    const LONG y = word.CenterPoint().y * twipsPerPixel;
    // The rectangle holds a shift here: the line's top is at 7200, so y - 7200 brings it onto the
    // middle of the word, and it goes 500 twips to the right as well.
    const LLEShape moved(RECT{500, y - 7200, 500, y - 7200});
    ASSERT_TRUE(view->DoCommand(LLC_RESHAPE, body().children[3]->id, &moved));
    robot.click(before(u"Last"));
    robot.click(before(u"more"));
    // The click aimed at the word must have caught the line as well, or the rest would prove
    // nothing.
    ASSERT_EQ(view->GetLayoutEditor()->GetSelectedNodes().at(0)->kind, LLELayoutNode::RuleLine);
    robot.type(u"x");
    // The letter goes into the words at the caret while the line stays selected; its handles go
    // when Ctrl+End takes the caret elsewhere.
    EXPECT_NE(text(0).find("xmore"), std::string::npos);
    EXPECT_EQ(selectedElements(), 1u);
    robot.key(VK_END, {VK_CONTROL});
    EXPECT_EQ(selectedElements(), 0u);
}

// Notes the target of a link instead of opening it. The DYNCREATE macros let the class be created
// through its runtime class, which is how the test hands it over.
class LinkedView : public CHLEView {
public:
    CString m_strOpened;

private:
    DECLARE_DYNCREATE(LinkedView)
    BOOL OpenHyperlink(LPCWSTR pszTarget) override { return m_strOpened = pszTarget, TRUE; }
};
IMPLEMENT_DYNCREATE(LinkedView, CHLEView)

TEST_F(LayoutEditor, CtrlStillOpensLinksAndCopiesSelectedTextOfAnotherElement) {
    // Applies to the next page that is opened, so openMixed has to follow; the cast to LinkedView
    // below relies on that.
    viewClass = RUNTIME_CLASS(LinkedView);
    openMixed();
    view->SetSelectionByTextPos(0, 5, FALSE);
    view->SetHyperlink({.address = u"there"});
    robot.click(before(u"Last"));
    // With another box selected, Ctrl and a click could add this one to it; over a link they have
    // to open the link.
    robot.click(before(u"irst"), {VK_CONTROL});
    EXPECT_EQ(static_cast<LinkedView*>(view)->m_strOpened, u"there");

    robot.click(before(u"Last"));
    view->SetSelectionByTextPos(0, 5, FALSE); // as a search does
    robot.drag({before(u"irst"), before(u"Some"), before(u"box")}, {VK_CONTROL});
    EXPECT_TRUE(text(0).starts_with("First item"));
    // Copied and not moved: `First` still begins the text and stands in front of `box` as well.
    EXPECT_NE(text(0).find("Last Firstbox"), std::string::npos) << text(0);
}

TEST_F(LayoutEditor, TheDialogOfARuleLineChangesItsLine) {
    const store::TextRef former = state();
    robot.click(twips(8000, 7210));
    // The dialog is modal, so the answers are queued before the command that opens it. The last of
    // the widths is the one expected to give 120.
    robot.next(Robot::Dialog, [&](Seen dialog) {
        const Seen widths = dialog.item(IDC_RULE_WIDTH);
        robot.choose(widths, widths.rows().back());
        robot.click(dialog.item(IDOK));
    });
    run(ID_TEC_LAYOUT_FORMAT_RULELINEDLG);
    EXPECT_EQ(body().children[3]->border.Line(0).width, 120);
    expectUndoTo(former);
}

TEST_F(LayoutEditor, ANewReadingOrderReachesTheText) {
    const store::TextRef former = state();
    robot.click(before(u"Second"));
    run(ID_TEC_LAYOUT_TOGGLE_REORDER);
    // The order mode takes no typing, so this letter must not reach the text.
    robot.type(u"x");
    EXPECT_FALSE(stateOf(ID_TEC_LAYOUT_DELETE).enabled || stateOf(ID_TEC_FINDDLG).enabled);
    // Drops the old numbers. The click then makes the last box number 1; two Ctrl+Tabs pass the
    // form and come round to the first box, which Ctrl+Space makes number 2.
    run(ID_TEC_LAYOUT_REORDER_RESTART);
    robot.click(before(u"Last"));
    robot.key(VK_TAB, {VK_CONTROL});
    robot.key(VK_TAB, {VK_CONTROL});
    robot.key(VK_SPACE, {VK_CONTROL});
    snapshot("editor-layout-reorder");
    robot.next(Robot::Menu, [&](Seen menu) { robot.click(menu.row(u"Apply")); });
    robot.rightClick(before(u"Last"));
    EXPECT_TRUE(text(0).starts_with("Last box\nFirst item")) << text(0);
    for (const int format : {LLE_ANSI, LLE_RTF}) {
        std::vector<BYTE> bytes;
        // Reads the stored page and not the view, to show that exported text follows the new order
        // as well.
        ASSERT_TRUE(LLEWriteText(*stored.at(0)->text, {}, format, bytes));
        const std::string exported(bytes.begin(), bytes.end());
        EXPECT_LT(exported.find("Last box"), exported.find("First item")) << format;
    }
    run(ID_TEC_VIEW_FORMATTEDTEXT);
    // The formatted view sets the text in reading order from top to bottom, so the order shows as
    // height.
    EXPECT_LT(before(u"Last").onScreen().y, before(u"First").onScreen().y);
    expectUndoTo(former);
}

TEST_F(LayoutEditor, AChangeFromOutsideEndsTheOrderMode) {
    robot.click(before(u"Last"));
    const _LS_OBJID last = view->GetLayoutEditor()->GetSelectedNodes().at(0)->id;
    run(ID_TEC_LAYOUT_TOGGLE_REORDER);
    ASSERT_TRUE(view->DoCommand(LLC_ERASE, &last, 1));
    // The erased box was part of what the mode was ordering, so the mode has to be over by now
    // instead of giving this box a number.
    robot.click(before(u"Second"));
    EXPECT_FALSE(view->IsOverlayTracking());
}

TEST_F(LayoutEditor, ARefusedChangeSaysSo) {
    robot.click(before(u"Last"));
    // Set after the click, so that a box is selected and the command gets as far as being refused.
    view->SetReadOnly(TRUE);
    expectMessage(u"cannot be made");
    run(ID_TEC_LAYOUT_DELETE);
}

TEST_F(LayoutEditor, PageOrWindowMayGoDuringADrag) {
    const std::function<void()> endings[] = {[&] { view->ClosePage(FALSE); }, [&] { destroyWindows(); }};
    // Where the button goes down and which drawing tool is chosen first; 0 stands for no tool.
    const std::pair<CPoint, UINT> drags[] = {{{4000, 7000}, 0},                       // a handle
                                             {{2000, 1100}, 0},                       // text
                                             {{7000, 13000}, 0},                      // a rubber band
                                             {{7000, 13000}, ID_TEC_FORMDRAW_TABLE}}; // a new field
    for (const auto& ending : endings)
        for (const auto& [start, tool] : drags) {
            openMixed();
            // Holds its own reference to the stored text, because the page or the window is gone
            // when it is compared.
            const store::TextRef former = stored.at(0)->text;
            robot.click(twips(2000, 6000));
            run(tool);
            // 900 twips are 30 pixels each way, far enough for a real drag.
            const Spot aside = twips(start.x + 900, start.y + 900);
            // Runs while the mouse is captured: the drag has begun, then the page or the windows
            // go, and the button comes up after that. The unfinished drag must not change the
            // stored text.
            robot.next(Robot::Capture, [&] {
                robot.move(aside);
                ending();
                robot.release();
            });
            robot.press(twips(start.x, start.y));
            robot.release();
            EXPECT_EQ(stored.at(0)->text, former);
        }
}

TEST_F(LayoutEditor, AFrameIsOrderedWithinAndUngrouped) {
    robot.click(before(u"Last"));
    robot.click(twips(2000, 6000), {VK_SHIFT});
    run(ID_TEC_LAYOUT_GROUP_FRAME);
    // A caret within the frame makes the order mode deal with the frame's own elements, so what
    // lies outside is dimmed.
    robot.click(before(u"box"));
    run(ID_TEC_LAYOUT_TOGGLE_REORDER);
    const CPoint outside = twips(500, 500).onScreen(), inside = twips(8000, 8500).onScreen();
    EXPECT_NE(robot.picture()->pixel(outside.x, outside.y), robot.picture()->pixel(inside.x, inside.y))
        << "dimmed";
    // The mode is left first, since layout commands such as Delete are disabled while it lasts.
    run(ID_TEC_LAYOUT_REORDER_CANCEL);
    run(ID_TEC_LAYOUT_UNGROUP);
    EXPECT_EQ(body().children.size(), 6u);
}

TEST_F(LayoutEditor, ADoubleClickEntersTheFooter) {
    robot.click(before(u"Last"));
    run(ID_TEC_LAYOUT_MOVETO_FOOTER);
    // The box now belongs to the footer, so a double click there opens the footer; both commands
    // show it as checked, and grouping into a frame is not offered.
    robot.doubleClick(twips(1500, 7600));
    EXPECT_TRUE(stateOf(ID_TEC_TOGGLE_HEADERFOOTER).checked && stateOf(ID_TEC_LAYOUT_MOVETO_FOOTER).checked);
    EXPECT_FALSE(stateOf(ID_TEC_LAYOUT_GROUP_FRAME).enabled);
}

TEST_F(LayoutEditor, CtrlTabGoesFromElementToElement) {
    open({pageWith(u"text")}, HLE_VIEW_FACSIVIEW);
    robot.key(VK_TAB, {VK_CONTROL});
    // Ctrl+Tab has gone to the element and Ctrl+Space selects it, with the caret at the start of
    // its text.
    robot.key(VK_SPACE, {VK_CONTROL});
    EXPECT_EQ(selectedElements(), 1u);
    EXPECT_EQ(shown(), "|text");
}
