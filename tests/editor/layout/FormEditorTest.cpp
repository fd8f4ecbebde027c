/*
 * Drives the form editor through commands, mouse and keyboard, then checks the nodes in the
 * document, the messages and the command states. The tests start from a form with two fields, a
 * text field and a check box, so the first one drawn is field(2) and the last child of form().
 * That form begins at x 1000 and ends at (10000, 15000) in twips, and many coordinates below are
 * chosen against those edges. A sheet or message runs inside the call that opens it, so robot.next
 * or expectMessage must be set up before that call. Edits that succeed are often held against an
 * earlier state() through expectUndoTo.
 */
#include "editor/dialogs/ResourceIds.h"
#include "editor/layout/ResourceIds.h"
#include "frame/control/TraceScope.h"
#include "tests/ScratchFolder.h"
#include "tests/editor/layout/OverlayRig.h"

using store::FormKind;

class FormEditor : public OverlayTest {
protected:
    // The drag goes along the top edge and then down to the bottom right corner, so the tool sees
    // a move between press and release. The tool has to be run anew for the next field, since a
    // finished drawing goes back to the select tool.
    void draw(UINT tool, const CRect& place) {
        run(tool);
        robot.drag(
            {twips(place.left, place.top), twips(place.right, place.top), twips(place.right, place.bottom)});
    }
    // Compares two trees node by node, without looking at the ids. The ASSERT on the number of
    // children leaves only the current call, which keeps the loop from indexing past the shorter
    // list; the caller carries on.
    static void expectAlike(const store::TextNode& one, const store::TextNode& other) {
        EXPECT_EQ(std::tie(one.field, one.cell, one.border, one.formData, one.inputLine),
                  std::tie(other.field, other.cell, other.border, other.formData, other.inputLine));
        EXPECT_EQ(edgesOf(one.shape.bound), edgesOf(other.shape.bound));
        ASSERT_EQ(one.children.size(), other.children.size());
        for (size_t i = 0; i < one.children.size(); ++i)
            expectAlike(*one.children[i], *other.children[i]);
    }
    FormKind selectedKind() { return FormKind(view->GetFormEditor()->GetSelectedNodes().at(0)->kind); }
    // The selection from 0 to -1 covers the whole content, so the typed text replaces what the
    // field held instead of being added to it.
    void fill(Seen field, std::u16string_view text) {
        robot.click(field);
        SendMessage(field, EM_SETSEL, 0, -1);
        robot.type(text);
    }
};

// As the image viewer beside it marks the selected field, and the place of a drawing tool.
class FollowedView : public CHLEView {
public:
    // Holds the last rectangle the editor reported. An empty one means that no field is marked.
    CRect m_marked;
    CPoint m_tool;

private:
    DECLARE_DYNCREATE(FollowedView)
    void SetSeletedobjInImgView(CRect rect) override { m_marked = rect; }
    // Records the position and hands it back unchanged. The point (-1, -1) stands for a tool that
    // is not over the page.
    CPoint FollowPositionInImgView(const CPoint&, const CPoint& position) override {
        return m_tool = position;
    }
};
IMPLEMENT_DYNCREATE(FollowedView, CHLEView)

TEST_F(FormEditor, EveryToolDrawsItsFieldAndSelectsIt) {
    // Relies on the tool commands being consecutive and in the same order as FormKind, so one
    // offset gives both the place on the page and the expected kind.
    for (UINT tool = ID_TEC_FORMDRAW_TEXT; tool <= ID_TEC_FORMDRAW_DATAFIELD; ++tool) {
        const int place = int(tool - ID_TEC_FORMDRAW_TEXT);
        const store::TextRef former = state();
        // Two columns 4200 apart and rows 840 apart leave gaps between fields of 3000 by 750, so
        // no drawing starts on an earlier field.
        draw(tool, {CPoint(1200 + place % 2 * 4200, 10800 + place / 2 * 840), CSize(3000, 750)});
        EXPECT_EQ(int(form().children.back()->field), int(FormKind::Text) + place);
        EXPECT_EQ(selectedFields(), 1u);
        EXPECT_TRUE(stateOf(ID_TEC_FORMDRAW_SELECT).checked);
        expectUndoTo(former);
        // The check above has undone the drawing. Redo brings the field back, as the later checks
        // need all ten beside the two that were there.
        run(ID_TEC_REDO);
    }
    // The drawn width of 3000 holds eight elements of 360, which is 2880; the remaining 120 is
    // dropped.
    EXPECT_EQ(field(7).Width(), 8 * 360) << "a comb of whole elements";
    EXPECT_EQ(field(10).Size(), CSize(2880, 720)) << "a table of whole cells";
    run(ID_TEC_FORM_TOGGLE_TABORDER);
    snapshot("editor-form-fields");

    run(ID_TEC_FORM_TABORDER_RESTART);
    // This hits the tenth drawn field, which spans 5400 to 8400 across and 14160 to 14910 down.
    // Being the last child, it must come first in the tab order afterwards.
    robot.click(twips(6000, 14400));
    run(ID_TEC_FORM_TABORDER_APPLY);
    const LLEFormData name{u"Straße"};
    view->DoCommand(LLC_FORMDATA, form().children.back()->id, &name);

    // Keeps the tree from before the file is opened, because state() gives the loaded document
    // from then on.
    const store::TextRef saved = state();
    const ScratchFolder folder;
    const std::u16string file = folder.file(u"form.kwy");
    ASSERT_TRUE(engine().Save(file.c_str()) && view->Open(file.c_str()) && view->OpenPage(0));
    ASSERT_EQ(form().children.size(), 12u);
    expectAlike(form(), *saved->body->children.back());
    EXPECT_EQ(state()->tabOrder, saved->tabOrder);
    // The tab order lists the second part of a node's id, so that part has to survive saving and
    // loading too.
    EXPECT_EQ(state()->tabOrder.at(0), form().children.back()->id.second);
}

TEST_F(FormEditor, EscapeAPressOutsideOrARefusedClickPutsTheToolDown) {
    run(ID_TEC_FORMDRAW_COMB);
    EXPECT_TRUE(stateOf(ID_TEC_FORMDRAW_COMB).checked);
    robot.key(VK_ESCAPE);
    EXPECT_TRUE(stateOf(ID_TEC_FORMDRAW_SELECT).checked);
    // The first round is a click without movement, the second a drag of a single pixel. Both are
    // too small for a field and must be refused with a message.
    for (const int slip : {0, twipsPerPixel}) {
        const int y = 12000 + 20 * slip; // apart, or the two were a double click
        run(ID_TEC_FORMDRAW_CHECKBOX);
        expectMessage(u"This change cannot be made.");
        robot.drag({twips(6000, y), twips(6000 + slip, y)});
        EXPECT_TRUE(stateOf(ID_TEC_FORMDRAW_SELECT).checked);
    }
    // The whole rectangle lies left of the form, which begins at 1000. No message is expected
    // here, only the return to the select tool.
    draw(ID_TEC_FORMDRAW_COMB, {300, 300, 900, 900});
    EXPECT_TRUE(stateOf(ID_TEC_FORMDRAW_SELECT).checked);
    EXPECT_EQ(form().children.size(), 2u);
}

TEST_F(FormEditor, NothingPushesAFieldOffItsForm) {
    // A width of 5400 gives 15 elements and ends at 9900, just short of the form's edge at 10000.
    draw(ID_TEC_FORMDRAW_COMB, {4500, 12000, 9900, 12600});
    const store::TextRef former = state();
    robot.next(Robot::Dialog, [&](Seen sheet) {
        // Fifty elements would need 18000 twips, twice the width of the form. The refusal keeps
        // the sheet open and puts back the 15, so the second OK changes nothing.
        fill(sheet.item(IDC_COMB_ELEMENTS), u"50");
        expectMessage(u"inside its form");
        robot.click(sheet.item(IDOK));
        EXPECT_EQ(sheet.item(IDC_COMB_ELEMENTS).text(), u"15");
        robot.click(sheet.item(IDOK));
    });
    run(ID_TEC_FORM_PROPSDLG);
    EXPECT_EQ(state(), former);

    const CRect comb = field(2), narrow = field(0);
    // Makes sure the alignment has to fail: with its right side on that of the narrow field, the
    // comb would begin left of zero.
    ASSERT_LT(narrow.right, comb.Width());
    robot.keyDown(VK_SHIFT);
    robot.click(twips(narrow.left + 500, narrow.top + 200));
    robot.keyUp(VK_SHIFT);
    ASSERT_EQ(selectedFields(), 2u);
    expectMessage(u"This change cannot be made.");
    run(ID_TEC_FORMALIGN_RIGHT);
    EXPECT_EQ(state(), former);
}

TEST_F(FormEditor, AFieldThatIsDrawnToTheEdgeOfItsFormEndsThere) {
    run(ID_TEC_ZOOM_25);
    run(ID_TEC_FORMDRAW_TEXT);
    // At this zoom a pixel is 60 twips. The release at pixel (183, 266) is (10980, 15960), beyond
    // both edges of the form, so the field must end at its corner.
    robot.drag({at({8000 / 60, 14000 / 60}), at({11000 / 60, 16000 / 60})});
    EXPECT_EQ(CPoint(10000, 15000), field(2).BottomRight());
}

TEST_F(FormEditor, AThinLineMovesByItsMiddleAndGrowsByItsEnds) {
    draw(ID_TEC_FORMDRAW_LINE, {3000, 12000, 6000, 12000});
    const CRect line = field(2);
    robot.drag({twips(4500, 12000), twips(4500, 12300), twips(4500, 12600)});
    EXPECT_EQ(edgesOf(field(2)), edgesOf(line + CSize(0, 600)));
    // Starts where the first move left the line. Down 600 and then up 900 leaves it 300 above
    // where it was drawn.
    robot.drag({twips(4500, 12600), twips(4500, 12300), twips(4500, 11700)});
    EXPECT_EQ(edgesOf(field(2)), edgesOf(line - CSize(0, 300)));
    for (const int drift : {-90, 90}) { // no hand is steady
        robot.drag({twips(6030, 11700), twips(6500, 11700), twips(6930, 11700 + drift)});
        EXPECT_EQ(edgesOf(field(2)), edgesOf({3000, 11700, 6900, 11700}));
        run(ID_TEC_UNDO);
        // After an undo the line is selected again by its middle, since its ends can be grabbed
        // only while it is selected.
        robot.click(twips(4500, 11700));
        robot.drag({twips(2940, 11700), twips(2500, 11700), twips(2040, 11700 + drift)});
        EXPECT_EQ(edgesOf(field(2)), edgesOf({2100, 11700, 6000, 11700}));
        run(ID_TEC_UNDO);
        robot.click(twips(4500, 11700));
    }
}

TEST_F(FormEditor, AFieldMovesByItsBorderAndStopsOnTheEdgeOfItsForm) {
    robot.click(twips(2000, 10400));
    // The press is 90 above the field's top at 10200, on its border and not in its text. The move
    // asks for 2000 to the left and 600 down; the left side stops at 1000 while the full 600 down
    // still counts.
    robot.drag({twips(2000, 10110), twips(2000, 10300), twips(0, 10710)});
    EXPECT_EQ(edgesOf(field(0)), edgesOf({1000, 10800, 3800, 11200}));
    robot.drag({twips(3830, 11230), twips(4000, 11230), twips(4430, 11230)});
    EXPECT_EQ(edgesOf(field(0)), edgesOf({1000, 10800, 4400, 11200}));
}

TEST_F(FormEditor, TheImageViewerMarksAFieldOnlyWhileItIsSelected) {
    // Must be set before openMixed, which creates the view that the cast below depends on.
    viewClass = RUNTIME_CLASS(FollowedView);
    openMixed();
    const CRect& marked = static_cast<FollowedView*>(view)->m_marked;
    // The undo in the first round also puts the field back, so the second round finds it at the
    // same coordinates.
    for (const UINT leaving : {ID_TEC_UNDO, ID_TEC_VIEW_FORMATTEDTEXT}) {
        robot.click(twips(2000, 10400));
        robot.drag({twips(2000, 10110), twips(2000, 10300), twips(2000, 10710)});
        EXPECT_FALSE(marked.IsRectEmpty()) << leaving;
        run(leaving);
        EXPECT_TRUE(marked.IsRectEmpty()) << leaving;
    }
}

TEST_F(FormEditor, TheImageViewerMarksADrawingToolOnlyWhileItIsOverThePage) {
    viewClass = RUNTIME_CLASS(FollowedView);
    openMixed();
    const CPoint &tool = static_cast<FollowedView*>(view)->m_tool, nowhere(-1, -1);
    run(ID_TEC_FORMDRAW_TEXT);
    robot.move(twips(6000, 12000));
    EXPECT_NE(tool, nowhere);
    robot.move(Spot(GetDesktopWindow(), POINT{1200, 800}));
    robot.idle();
    EXPECT_EQ(tool, nowhere);
}

TEST_F(FormEditor, ARubberBandSelectsFieldsToAlignAndDelete) {
    // The band is pulled from the lower right to the upper left and ends outside the form; it must
    // still catch both fields.
    robot.drag({twips(7000, 12000), twips(3000, 11000), twips(300, 9600)});
    ASSERT_EQ(selectedFields(), 2u);
    run(ID_TEC_FORMALIGN_BOTTOM);
    // The text field's bottom was at 10600 and moves up to that of the check box.
    EXPECT_EQ(field(0).bottom, 10500);
    EXPECT_EQ(selectedFields(), 2u);
    run(ID_TEC_CLEAR);
    EXPECT_TRUE(form().children.empty());
    run(ID_TEC_UNDO);
    // One undo has brought both fields back. A click selects just the check box, and the Delete
    // key then removes it alone.
    robot.click(twips(5150, 10350));
    robot.key(VK_DELETE);
    EXPECT_EQ(form().children.size(), 1u);
}

TEST_F(FormEditor, DeleteInATextFieldDeletesText) {
    robot.click(twips(2000, 10400));
    robot.type(u"ab");
    robot.key(VK_LEFT);
    robot.key(VK_DELETE);
    EXPECT_TRUE(shown().ends_with("a|")) << shown();
    EXPECT_EQ(form().children.size(), 2u);
}

TEST_F(FormEditor, TheTabOrderIsSetByClicks) {
    draw(ID_TEC_FORMDRAW_CHECKBOX, {6000, 12000, 6600, 12600});
    const store::TextRef former = state();
    run(ID_TEC_FORM_TOGGLE_TABORDER);
    // While the order is being set, commands that would change the document underneath are
    // disabled.
    EXPECT_FALSE(stateOf(ID_TEC_UNDO).enabled || stateOf(ID_TEC_FORM_DELETE).enabled);
    run(ID_TEC_FORM_TABORDER_RESTART);
    robot.click(twips(6300, 12300));
    run(ID_TEC_FORM_TABORDER_APPLY);
    EXPECT_EQ(stored.at(0)->text->tabOrder.at(0), form().children.back()->id.second);
    expectUndoTo(former);
}

TEST_F(FormEditor, PropertiesAndAppearanceChangeNothingUntilSomethingIsChanged) {
    for (UINT tool = ID_TEC_FORMDRAW_TEXT; tool <= ID_TEC_FORMDRAW_DATAFIELD; ++tool) {
        draw(tool, {1230, 11010, 4440, 11790});
        const store::TextRef drawn = stored.at(0)->text;
        for (const UINT command : {ID_TEC_FORM_PROPSDLG, ID_TEC_FORM_APPEARANCEDLG}) {
            robot.next(Robot::Dialog, [&](Seen sheet) {
                if (command == ID_TEC_FORM_PROPSDLG)
                    Robot::save(*sheet.picture(), "editor-field-properties-" + std::to_string(tool));
                robot.click(sheet.item(IDOK));
            });
            run(command);
            EXPECT_EQ(stored.at(0)->text, drawn) << tool << " " << command;
        }
        // Takes the field away again, so that the next tool draws on an empty place and not into
        // the field before it.
        run(ID_TEC_UNDO);
    }
}

TEST_F(FormEditor, ThePropertiesOfACombAreCheckedAndAreOneStep) {
    // The bare numbers typed into the sheet below are read in this unit.
    view->SetMeasurementUnit(HLE_INCHES);
    draw(ID_TEC_FORMDRAW_COMB, {1200, 11100, 3000, 11700});
    const store::TextRef former = state();
    robot.next(Robot::Dialog, [&](Seen sheet) {
        fill(sheet.item(IDC_COMB_DATA), u"Postcode");
        fill(sheet.item(IDC_COMB_ELEMENTS), u"51");
        expectMessage(u"50");
        robot.click(sheet.item(IDOK));
        fill(sheet.item(IDC_COMB_ELEMENTS), u"7");
        robot.click(sheet.child(WC_TABCONTROLW).row(u"Size and Position"));
        // Twenty inches are 28800 twips, far beyond the form. Two inches are 2880, and seven
        // elements of 360 then end at 5400.
        fill(sheet.item(IDC_FORM_LEFT), u"20");
        expectMessage(u"inside its form");
        robot.click(sheet.item(IDOK));
        fill(sheet.item(IDC_FORM_LEFT), u"2");
        robot.click(sheet.item(IDOK));
    });
    run(ID_TEC_FORM_PROPSDLG);
    const store::TextNode& comb = *form().children.back();
    EXPECT_EQ(comb.formData.text, u"Postcode");
    EXPECT_EQ(comb.children.size(), 7u);
    EXPECT_EQ(edgesOf(field(2)), edgesOf({2880, 11100, 2880 + 7 * 360, 11700}));
    // Data, element count and position were changed on two pages of the sheet, yet a single undo
    // takes them back.
    expectUndoTo(former);
}

TEST_F(FormEditor, ASecondClickReachesTheElementOfAComb) {
    draw(ID_TEC_FORMDRAW_COMB, {1200, 11100, 3000, 11700});
    // The comb is already selected from being drawn, so this click goes on to the element under
    // it: 540 from the left at 360 each is index 1.
    robot.click(twips(1740, 11400));
    robot.next(Robot::Dialog, [&](Seen sheet) {
        robot.click(sheet.item(IDC_ELEMENT_PRINTED));
        Robot::save(*sheet.picture(), "editor-field-properties-element");
        robot.click(sheet.item(IDOK));
    });
    run(ID_TEC_FORM_PROPSDLG);
    EXPECT_EQ(form().children.back()->children.at(1)->inputLine, (LLEInputLineAttr{1, u"-"}));
}

TEST_F(FormEditor, TheCellsOfATableTakeTextOrAnotherField) {
    draw(ID_TEC_FORMDRAW_TABLE, {1200, 11100, 4200, 11900});
    // Starts from form() at each call, so it sees the cell as it is after the latest edit.
    const auto cell = [&](size_t index) { return form().children.back()->children.at(index); };
    robot.click(twips(2000, 11280));
    ASSERT_EQ(selectedKind(), FormKind::Text);
    robot.type(u"one");
    robot.click(twips(3500, 11640));
    robot.type(u"four");
    EXPECT_EQ(cell(0)->children.at(0)->paragraphs.at(0)->letters.size(), 3u);
    EXPECT_EQ(cell(3)->children.at(0)->paragraphs.at(0)->letters.size(), 4u);

    robot.click(twips(3500, 11280));
    run(ID_TEC_FORM_DELETE);
    ASSERT_TRUE(cell(1)->children.empty());
    // Reaches down to 12000, although the first row ends at 11100 + 360 = 11460. The check box
    // must be cut off there.
    draw(ID_TEC_FORMDRAW_CHECKBOX, {2760, 11160, 3000, 12000});
    ASSERT_EQ(cell(1)->children.size(), 1u);
    EXPECT_EQ(cell(1)->children[0]->shape.bound.bottom, cell(1)->shape.bound.bottom)
        << "it stays in its cell";
    EXPECT_EQ(selectedKind(), FormKind::CheckBox);
}

TEST_F(FormEditor, NextAndPreviousGoThroughAllFields) {
    draw(ID_TEC_FORMDRAW_COMB, {1200, 11100, 2000, 11700});
    // A click on an empty part of the form clears the selection, so the walk back starts from the
    // last field.
    robot.click(twips(9000, 14000));
    using enum FormKind;
    // The comb is 800 wide and has two elements. The repeated kind at the end of either walk shows
    // that it stops at the first or last field and does not wrap around.
    const std::pair<UINT, std::vector<FormKind>> walks[] = {
        {ID_TEC_FORM_PREVFIELD, {CombElement, CombElement, Comb, CheckBox, Text, Text}},
        {ID_TEC_FORM_NEXTFIELD, {CheckBox, Comb, CombElement, CombElement, CombElement}}};
    for (const auto& [command, kinds] : walks)
        for (const FormKind kind : kinds) {
            run(command);
            EXPECT_EQ(selectedKind(), kind);
        }
}

TEST_F(FormEditor, TheAppearanceSheetGivesAFieldAShadow) {
    const store::TextRef former = state();
    robot.click(twips(5150, 10350));
    robot.next(Robot::Dialog, [&](Seen sheet) {
        robot.click(sheet.child(WC_TABCONTROLW).row(u"Shadow"));
        SetFocus(sheet.item(IDC_SHADOW_CORNER));
        for (const UINT key : {VK_DOWN, VK_DOWN, VK_RETURN}) // the first opens the list
            robot.key(key);
        fill(sheet.item(IDC_SHADOW_DISTANCE), u"4 pt");
        robot.click(sheet.item(IDOK));
    });
    run(ID_TEC_FORM_APPEARANCEDLG);
    EXPECT_NE(form().children[1]->border.shadowCorner, 0);
    // Four points at 20 twips each.
    EXPECT_EQ(form().children[1]->border.shadowDistance, 80);
    expectUndoTo(former);
}

TEST_F(FormEditor, EveryCallOfTheViewIsTraced) {
    toolkit::keepLog(int(LogChannel::Editor));
    robot.click(twips(5150, 10350));
    run(ID_TEC_FORM_DELETE);
    // Comes after the deletion and edits nothing; it is there to bring OnKey into the log.
    robot.key(VK_SHIFT);
    std::string lines;
    for (const toolkit::LogLine& line : toolkit::takeLog(int(LogChannel::Editor)))
        lines += line.text + "\n";
    for (const char* method :
         {"OnLButtonDown", "TrackSelection", "OnSetCursor", "OnKey", "Draw", "ClearSelection",
          "UpdateSelectionShapes", "IsCommandEnabled", "OnFormCommand"})
        for (const char* arrow : {"-> ", "<  "})
            EXPECT_NE(lines.find(std::string(arrow) + "HLEFormEditor." + method), lines.npos)
                << arrow << method;
}

TEST_F(FormEditor, TheWindowMayGoUnderTheSheet) {
    robot.click(twips(5150, 10350));
    const store::TextRef former = stored.at(0)->text;
    // Destroys the windows while the sheet is still open. The command must return from that and
    // leave the stored text as it was.
    robot.next(Robot::Dialog, [&] { destroyWindows(); });
    run(ID_TEC_FORM_PROPSDLG);
    EXPECT_EQ(stored.at(0)->text, former);
}
