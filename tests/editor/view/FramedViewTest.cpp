// What the view does together with the editor's own frame.
#include "editor/view/HLEFrame.h"
#include "tests/editor/view/ViewRig.h"

// The constructor picks the frame class, so the choice is made before a test calls open().
struct FramedView : ViewTest {
    FramedView() { frameClass = RUNTIME_CLASS(CHLEFrame); }
    // The caret has to stand in a table, because value() throws when the selection context holds
    // none.
    LLETableAttr table() { return view->GetSelectionContext().table.value(); }
};

TEST_F(FramedView, ATableBorderIsDraggedInTheTextAndTheCaretStays) {
    for (const int format : {HLE_VIEW_FORMATTEDTEXT, HLE_VIEW_FACSIVIEW})
        for (const BOOL rulers : {TRUE, FALSE}) {
            open({mixedPage()}, format);
            view->GetFrame()->ShowRulers(rulers);
            robot.click(before(u"e\tf"));
            const std::string caret = shown();
            const LLETableAttr former = table();

            // This rectangle is used twice: first for the place of the caret, whose centre is a
            // point inside the cell, then for the cell that is found from that point.
            CRect cell;
            const LLEObject cursor = view->GetSelection()->GetEndPos(FALSE);
            engine().GetObjectRect(cursor, cell);
            LLEObjectList objects = engine().ObjectFromPoint(cell.CenterPoint(), FALSE);
            ASSERT_TRUE(engine().GetObjectRect(*objects.GetPrevObject(LLE_OBJECT_CELL), cell));
            const CPoint border(cell.right, cell.CenterPoint().y);
            robot.drag({at(border), at(border + CSize(48, 0))});
            // At 15 twips a pixel, the drag of 48 pixels is worth 720 twips, and the tolerance of
            // 150 is ten pixels.
            EXPECT_NEAR(table().columnWidths[1], former.columnWidths[1] + 720, 150) << format << rulers;
            EXPECT_EQ(shown(), caret);
        }
}

TEST_F(FramedView, TheSelectionIsShownAgainAfterAPressOnATableBorder) {
    for (const bool ofField : {false, true}) {
        open({mixedPage()}, HLE_VIEW_FACSIVIEW);
        // At half size a pixel stands for 30 twips, hence the divisions by 30 below.
        run(ID_TEC_ZOOM_50);
        view->SelectAll();
        if (ofField)
            robot.click(at({5150 / 30, 10350 / 30})); // the check box
        CRect letter;
        const LLEObject first = view->GetSelection()->GetLLEObject(view->GetPageText().Find(u"a\tb"));
        engine().GetObjectRect(first, letter);
        LLEObjectList objects = engine().ObjectFromPoint(letter.CenterPoint(), FALSE);
        CRect cell;
        ASSERT_TRUE(engine().GetObjectRect(*objects.GetPrevObject(LLE_OBJECT_CELL), cell));
        // Press and release at one place move no border, so the selection must keep its type.
        robot.click(at({cell.right, cell.CenterPoint().y}));
        EXPECT_EQ(view->GetSelection()->GetType(), ofField ? LLE_SELECTION_FIELD : LLE_SELECTION_TEXT);
        EXPECT_EQ(staleDots(), 0) << ofField;
        snapshot(ofField ? "editor-border-field" : "editor-border-text");
    }
}

TEST_F(FramedView, CommandsOfTheFrameReachItThroughTheView) {
    open(u"text");
    // The test compares with the former state, so it does not depend on whether the bar is visible
    // at first.
    const BOOL shownBefore = view->GetFrame()->IsStatusBarVisible();
    run(ID_TEC_TOGGLE_STATUSBAR);
    EXPECT_NE(view->GetFrame()->IsStatusBarVisible(), shownBefore);
    robot.key('A', {VK_CONTROL});
    robot.key('B', {VK_CONTROL});
    EXPECT_TRUE(view->GetSelBold());
    robot.key(VK_DELETE);
    EXPECT_EQ(shown(), "|");
}
