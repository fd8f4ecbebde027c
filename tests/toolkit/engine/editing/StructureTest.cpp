/*
 * Runs commands, keys and selections on small drafted pages and checks what becomes of tables,
 * text boxes, fields, zones and the trees that the managers hand out. The fixture gives each test
 * a new editor on the mixed page, so the steps within a test build on one another but nothing
 * reaches the next test. Results are read back as text, with tabs between cells and line ends
 * between rows and paragraphs, as lists of node kinds, or as edges. Where several cases share an
 * editor, undo has to bring back the start before the next case runs, which is why steps that
 * belong together are put between LLC_BEGIN and LLC_END.
 */
#include "tests/toolkit/engine/editing/Editor.h"
#include "toolkit/kernel/ComposePage.h"

using namespace store;

namespace {

struct Structure : testing::Test {
    Editor editor{mixedPage()};

    // The second argument passes over that many earlier nodes of the kind: on the mixed page
    // id(LayoutKind::TextBox) is the first box and id(LayoutKind::TextBox, 1) the last one.
    _LS_OBJID id(LayoutKind kind, int skipped = 0) { return editor.node(kind, skipped).id; }
    // A line end can stand for a new row or for a new paragraph within a cell. With the first four
    // cells merged, "a\nb\nd\ne\tc\nf" is one cell of four paragraphs, then c, then f alone in the
    // second row.
    std::string tableText() {
        return platform::toUtf8(editor.tree().string(editor.tree().rangeOf(editor.node(LayoutKind::Table))));
    }
    // The bytes are copied into a vector, so they can be pasted after further commands and copies.
    // If rendering fails without setting its results, the null pointer and the size 0 give an
    // empty vector.
    std::vector<BYTE> copied(int format) {
        const UINT set = editor.CreateClipboardData(LLE_DATA_FOR_COPY);
        DWORD size = 0;
        const void* data = nullptr;
        EXPECT_TRUE(editor.RenderClipboardData(set, format, size, data));
        return {static_cast<const BYTE*>(data), static_cast<const BYTE*>(data) + size};
    }
    // Lists the direct children only, in order. It is a template because the layout, form and
    // outline trees have node types of their own that share First, After and kind.
    template <class Node>
    static std::vector<int> kindsIn(const Node* parent) {
        std::vector<int> kinds;
        for (const Node* child = parent->First(); child; child = parent->After(child))
            kinds.push_back(child->kind);
        return kinds;
    }
};

TEST_F(Structure, TextAcrossCellsSelectsCellsAndDeletingKeepsThem) {
    // Both ends lie in front of a letter, yet the cells count as a whole as soon as the range
    // crosses from one to another: e is selected although the range stops before it.
    editor.select(editor.find(u"b\tc"), editor.find(u"e\tf"));
    EXPECT_EQ(editor.selection().GetType(), LLE_SELECTION_CELLS);
    EXPECT_EQ(editor.selection().GetText(), u"b\ne");
    // The typed letter goes into the first selected cell and the other one is emptied. The tabs
    // stay, so the table keeps its nine cells.
    editor.type(u"X");
    EXPECT_EQ(tableText(), "a\tX\tc\nd\t\tf\ng\th\ti");
    editor.select(editor.find(u"X"), editor.find(u"X"));
    // The caret stands at the very start of a cell. If Backspace joined it to the cell before, the
    // first row would be one tab short in the next comparison.
    editor.press(LLE_KEY_BACKSPACE);
    // From the text before the table to the front of d: the first row is emptied but keeps its
    // three cells, and d itself is not touched.
    editor.select(editor.find(u"words"), editor.find(u"d\t"));
    editor.DoCommand(LLC_DELETE);
    EXPECT_EQ(tableText(), "\t\t\nd\t\tf\ng\th\ti");

    // The 2 is the index of the row. One row edge as both anchor and cursor is enough to select
    // the whole third row.
    const LLEObject row{LLE_OBJECT_ROWEDGE, 2, 0, id(LayoutKind::Table).second};
    editor.selection().SetRange(row, row);
    EXPECT_EQ(editor.selection().GetType(), LLE_SELECTION_CELLS | LLE_SELECTION_ROWS);
    EXPECT_EQ(editor.selection().GetText(), u"g\th\ti");
}

TEST_F(Structure, CellsAreMergedSplitAndSized) {
    editor.selectCells(0, 0, 1, 1);
    // Four separate cells offer nothing to split; only after the merge is there one cell that can
    // be.
    EXPECT_FALSE(editor.IsCommandEnabled(LLC_SPLITCELLS));
    ASSERT_TRUE(editor.DoCommand(LLC_MERGECELLS));
    EXPECT_EQ(tableText(), "a\nb\nd\ne\tc\nf\ng\th\ti");
    // The split brings the four places back, but the text stays together in the upper left one and
    // the other three are empty.
    ASSERT_TRUE(editor.DoCommand(LLC_SPLITCELLS));
    EXPECT_EQ(tableText(), "a\nb\nd\ne\t\tc\n\t\tf\ng\th\ti");
    // No merged cell is left, so this split cuts a single cell in two. Its column of 2000 becomes
    // two of 1000, which is why four widths are expected next.
    ASSERT_TRUE(editor.DoCommand(LLC_SPLITCELLS));

    editor.SetProperties({LLE_PROPERTY_WORDWRAP});
    LLETableAttr sizes = *editor.selection().GetContext().table;
    EXPECT_EQ(sizes.columnWidths, (std::vector{1000, 1000, 2000, 2000}));
    sizes.columnWidths[3] = 500;
    sizes.rowHeights = {1000, 500, 500};
    // The table starts at 1000, 3000. The last cell begins behind 1000 + 1000 + 2000 and below
    // 1000 + 500, so at 5000, 4500, and with 500 each way it ends at 5500, 5000.
    ASSERT_TRUE(editor.DoCommand(LLC_TABLESIZE, &sizes));
    EXPECT_EQ(edgesOf(editor.node(LayoutKind::Table).children.back()->shape.bound),
              edgesOf({5000, 4500, 5500, 5000}));
    // A column without width is refused, and the command as a whole with it.
    sizes.columnWidths[0] = 0;
    EXPECT_FALSE(editor.DoCommand(LLC_TABLESIZE, &sizes));
}

TEST_F(Structure, ABorderBetweenCellsBelongsToBoth) {
    editor.selectCells(0, 1, 1, 1);
    LLEBorderAttr border = *editor.selection().GetContext().border;
    ASSERT_EQ(border.scope, LLE_SCOPE_COLUMN);
    const LLELineDesc red{LLE_LINE_DOUBLE, 30, RGB(255, 0, 0)}, dotted{LLE_LINE_DOTTED, 10, 0};
    // The first line is the left edge of the selected column and the fifth the one between its two
    // rows. The three empty ones are the other sides.
    border.lines = {red, {}, {}, {}, dotted};
    border.fill = RGB(1, 2, 3);
    // Only the lines are announced as changed, so the fill set just above must not reach the
    // cells.
    border.changed = LLE_BORDER_LINES;
    ASSERT_TRUE(editor.DoCommand(LLC_BORDERS, &border));
    const auto& cells = editor.node(LayoutKind::Table).children;
    // Cells are counted row by row, three to a row: 3 is d and 4 is e. The left edge of e is found
    // as the right side of d, and the line between b and e as the top of e.
    EXPECT_EQ(cells[3]->border.Line(LLE_SIDE_RIGHT), red);
    EXPECT_EQ(cells[4]->border.Line(LLE_SIDE_TOP), dotted);
    EXPECT_EQ(cells[4]->border.fill, LLE_COLOUR_NONE);
    EXPECT_EQ(editor.selection().GetContext().border->lines, border.lines);
}

TEST_F(Structure, APastedTableCutsItsTextBoxInTwo) {
    editor.selectCells(0, 0, 1, 1);
    const std::vector<BYTE> bytes = copied(LLE_PAGESTREAM);
    // Behind "First", in the middle of a paragraph, so the paste has to divide both the paragraph
    // and its box.
    editor.select(5, 5);
    // Half of the bytes must be refused without leaving anything behind, or the whole paste that
    // follows would not give the expected text.
    EXPECT_FALSE(editor.DoCommand(LLC_PAGESTREAM, bytes.data(), int(bytes.size() / 2)));
    ASSERT_TRUE(editor.DoCommand(LLC_PAGESTREAM, bytes.data(), int(bytes.size())));
    EXPECT_TRUE(editor.shown().starts_with("First\na\tb\nd\te\n| item\n")) << editor.shown();
    // The pasted table now comes before the old one and is found first: four cells, not nine.
    EXPECT_EQ(editor.node(LayoutKind::Table).children.size(), 4u);
}

TEST_F(Structure, CopiedCellsGoIntoTheSelectedOnes) {
    editor.selectCells(0, 0, 1, 1);
    const std::vector<BYTE> own = copied(LLE_PAGESTREAM), rich = copied(LLE_RTF);
    const std::string before = tableText();
    // The same four cells in three forms, our own, RTF and plain text with tabs, all of which have
    // to give the same tables below.
    const std::function<BOOL()> pastes[] = {
        [&] { return editor.DoCommand(LLC_PAGESTREAM, own.data(), int(own.size())); },
        [&] { return editor.DoCommand(LLC_RTF, rich.data(), int(rich.size())); },
        [&] { return editor.DoCommand(LLC_TEXT, u"a\tb\r\nd\te", -1); }};
    bool isAtCaret = false;
    for (const auto& paste : pastes) {
        // Returns the table's text after the paste and leaves the editor as it was. A fatal ASSERT
        // can't be used in here, since it only fits functions that return nothing.
        const auto pasteAt = [&](int row, int column) {
            editor.selectCells(row, column, row, column);
            // In this round the selected cell is exchanged for a caret at its end, which has to
            // lead to the same result as the selected cell.
            if (isAtCaret)
                editor.select(editor.session().selection().range.end, editor.session().selection().range.end);
            // The group makes the paste one step for undo, so the single LLC_UNDO below must give
            // back the table from before.
            editor.DoCommand(LLC_BEGIN, LLC_PASTE, LLE_GROUP_PLAIN);
            EXPECT_TRUE(paste());
            editor.DoCommand(LLC_END);
            const std::string after = tableText();
            editor.DoCommand(LLC_UNDO);
            EXPECT_EQ(tableText(), before);
            return after;
        };
        // The selected cell is the upper left corner of the paste: e, f, h and i make way for a,
        // b, d and e.
        EXPECT_EQ(pasteAt(1, 1), "a\tb\tc\nd\ta\tb\ng\td\te");
        // Starting in the last column, the block needs one more. The first row gets an empty cell
        // there, so that all rows stay equally long.
        EXPECT_EQ(pasteAt(1, 2), "a\tb\tc\t\nd\te\ta\tb\ng\th\td\te") << "a fourth column";
        // Starting in the last row, the block needs a fourth, whose third cell nothing is pasted
        // into and which stays empty.
        EXPECT_EQ(pasteAt(2, 0), "a\tb\tc\nd\te\tf\na\tb\ti\nd\te\t") << "a fourth row";
        isAtCaret = true;
        EXPECT_EQ(pasteAt(1, 1), "a\tb\tc\nd\ta\tb\ng\td\te");
        isAtCaret = false;
    }

    editor.selectCells(0, 1, 0, 1);
    const std::vector<BYTE> one = copied(LLE_PAGESTREAM);
    const int e = editor.find(u"e\tf");
    // A caret in front of e, not a selected cell: the copied b is put before the letter and gives
    // "be", and no cell is replaced.
    editor.select(e, e);
    ASSERT_TRUE(editor.DoCommand(LLC_PAGESTREAM, one.data(), int(one.size())));
    EXPECT_EQ(tableText(), "a\tb\tc\nd\tbe\tf\ng\th\ti") << "one cell is just text";
    editor.DoCommand(LLC_UNDO);

    editor.selectCells(0, 1, 1, 1);
    editor.DoCommand(LLC_BEGIN, LLC_PASTE, LLE_GROUP_PLAIN);
    // The line end behind y closes the last row and must not count as a third one. x and y go into
    // b and e, the two selected cells.
    ASSERT_TRUE(editor.DoCommand(LLC_TEXT, u"x\r\ny\r\n", -1)); // a column of another program's cells
    editor.DoCommand(LLC_END);
    EXPECT_EQ(tableText(), "a\tx\tc\nd\ty\tf\ng\th\ti");

    editor.selectCells(0, 0, 1, 1);
    ASSERT_TRUE(editor.DoCommand(LLC_MERGECELLS));
    // The merged cell reaches down into the second row and takes the selection with it. That is
    // why f is emptied too when this is cut.
    editor.selectCells(0, 0, 0, 2);
    const std::vector<BYTE> merged = copied(LLE_PAGESTREAM);
    const std::vector<LLELetter> letters = editor.tree().letters({0, editor.tree().length()});
    editor.DoCommand(LLC_BEGIN, LLC_CUT, LLE_GROUP_PLAIN);
    editor.DoCommand(LLC_DELETE);
    editor.DoCommand(LLC_END);
    EXPECT_EQ(tableText(), "\t\n\ng\th\ti");
    ASSERT_TRUE(editor.DoCommand(LLC_PAGESTREAM, merged.data(), int(merged.size())));
    // Whole letters are compared, not just the text, so what each letter carries besides its
    // character has to come back as well.
    EXPECT_TRUE(editor.tree().letters({0, editor.tree().length()}) == letters);
}

TEST_F(Structure, ASelectionThatReachesFromACellOntoAPictureIsInNoCell) {
    const LLEObject picture{LLE_OBJECT_PICTURE, 0, 0, id(LayoutKind::Picture).second},
        cell = editor.selection().GetLLEObject(editor.find(u"i\nLast"));
    // Tried in both directions, because the context must not depend on whether the cell is the
    // anchor or the cursor.
    for (const auto& [anchor, cursor] : {std::pair(cell, picture), std::pair(picture, cell)}) {
        ASSERT_TRUE(editor.selection().SetRange(anchor, cursor));
        EXPECT_FALSE(editor.selection().GetContext().table);
        EXPECT_FALSE(editor.IsCommandEnabled(LLC_CELLALIGN));
    }

    // A framed text is a table with one cell, and goes with the picture when both are selected.
    PageDraft draft;
    draft.picture({1000, 1000, 4000, 2000});
    draft.table({1000, 3000, 7000, 4500}, {{u"framed"}}, {});
    draft.text({1000, 5000, 7000, 6000}, u"end");
    Editor framed({draft.finish()});
    const LLEObject above{LLE_OBJECT_PICTURE, 0, 0, framed.node(LayoutKind::Picture).id.second};
    // The text is "framed\nend". A selection up to 3 takes only "fra" with the picture and the
    // frame stays around "med"; one up to 6 takes all of its text, so the frame goes too and "end"
    // is left.
    for (const auto& [end, left] : {std::pair(3, "med\nend"), std::pair(6, "end")}) {
        ASSERT_TRUE(framed.selection().SetRange(framed.selection().GetLLEObject(end), above));
        EXPECT_FALSE(framed.selection().GetContext().table);
        ASSERT_TRUE(framed.DoCommand(LLC_DELETE));
        EXPECT_EQ(framed.text(), left);
        framed.DoCommand(LLC_UNDO);
    }
}

TEST_F(Structure, ATableThatEndsASelectionStaysWhenTheTextBeforeItGoes) {
    const int words = editor.find(u"words");
    // The selection ends on the table as an object, not on a letter in it. The x must replace the
    // text up to the table without taking the table along.
    ASSERT_TRUE(editor.selection().SetRange(editor.selection().GetLLEObject(words),
                                            {LLE_OBJECT_FIELD, 0, 0, id(LayoutKind::Table).second}));
    editor.type(u"x");
    EXPECT_NE(editor.find(u"Some more x\na\tb\tc"), -1) << editor.text();
}

TEST_F(Structure, LayoutNodesOutliveTheirElements) {
    LLELayoutManager& manager = *editor.GetLayoutManager();
    // This pointer is kept through all the commands below, so the nodes have to stay where they
    // are while the page changes.
    const LLELayoutNode* body = manager.GetLayoutTree()->First();
    EXPECT_EQ(kindsIn(body), (std::vector{3, 5, 4, 9, 3}));
    // The table becomes 3000 wide and 1500 high, shared by three columns and three rows: each cell
    // is 1000 by 500 and the second begins at 3000.
    const LLEShape moved(RECT{2000, 3000, 5000, 4500});
    ASSERT_TRUE(editor.DoCommand(LLC_RESHAPE, id(LayoutKind::Table), &moved));
    EXPECT_EQ(edgesOf(editor.node(LayoutKind::Table).children[1]->shape.bound),
              edgesOf({3000, 3000, 4000, 3500}));
    // For a rule line the rectangle holds offsets, not a place: -100 for left and right and 50 for
    // top and bottom.
    const LLEShape offsets(RECT{-100, 50, -100, 50});
    ASSERT_TRUE(editor.DoCommand(LLC_RESHAPE, id(LayoutKind::RuleLine), &offsets));
    EXPECT_EQ(edgesOf(editor.node(LayoutKind::RuleLine).shape.bound), edgesOf({900, 7250, 9900, 7270}));
    // Typing changes letters but no elements, so the layout tree doesn't count as out of date.
    editor.type(u"x");
    EXPECT_FALSE(manager.IsModified());

    // The erased element's node remains at its index with the kind LLE_NODE_GONE and has no shape
    // any more, so the pointers and indices of its neighbours still hold.
    ASSERT_TRUE(editor.DoCommand(LLC_ERASE, &body->GetAt(2)->id, 1));
    EXPECT_EQ(kindsIn(body), (std::vector{3, 5, LLE_NODE_GONE, 9, 3}));
    EXPECT_EQ(manager.GetShape(body->GetAt(2)), nullptr);
    editor.DoCommand(LLC_UNDO);
    // Taking back the erasure changes the elements themselves, which the tree has to report,
    // unlike the typed letter above.
    EXPECT_TRUE(manager.IsModified());
    editor.ReleaseLayoutManager();
}

TEST_F(Structure, ElementsAreGroupedOrderedConvertedAndMovedToParts) {
    LLELayoutManager& manager = *editor.GetLayoutManager();
    const _LS_OBJID boxes[] = {id(LayoutKind::TextBox, 1), id(LayoutKind::TextBox)},
                    table = id(LayoutKind::Table);
    // The two boxes share out the places they already had. The table between them is not named and
    // keeps its own.
    ASSERT_TRUE(editor.DoCommand(LLC_REORDER, id(LayoutKind::Body), boxes, 2));
    EXPECT_TRUE(editor.text().starts_with("Last box\na\tb"));
    // The frame takes the place of its first member, and both boxes leave the body's list.
    ASSERT_TRUE(editor.DoCommand(LLC_FRAME, boxes, 2));
    EXPECT_EQ(kindsIn(manager.GetLayoutTree()->First()), (std::vector{7, 5, 4, 9}));
    // One now stands in the frame and the other in the body, and elements with different parents
    // can't be put into columns together.
    const _LS_OBJID strangers[] = {boxes[0], table};
    EXPECT_FALSE(editor.DoCommand(LLC_COLUMNS, strangers, 2));

    const std::string text = editor.text();
    // Each row becomes a paragraph with tabs between its cells, and converting back makes nine
    // cells of the three paragraphs. The element keeps its id, so table finds it after both steps.
    ASSERT_TRUE(editor.DoCommand(LLC_CONVERT, LLE_CONVERT_TEXT, &table, 1));
    EXPECT_EQ(editor.tree().find(table)->node->paragraphs.size(), 3u);
    ASSERT_TRUE(editor.DoCommand(LLC_CONVERT, LLE_CONVERT_TABLE, &table, 1));
    EXPECT_EQ(editor.tree().find(table)->node->children.size(), 9u);
    EXPECT_EQ(editor.text(), text);

    ASSERT_TRUE(editor.DoCommand(LLC_TOPART, LLE_PART_FOOTER, boxes, 2));
    const LLELayoutNode* root = manager.GetLayoutTree();
    EXPECT_EQ(kindsIn(root), (std::vector{0, 2}));
    EXPECT_EQ(kindsIn(root->First()), (std::vector{5, 4, 9})); // the empty frame is gone
}

TEST_F(Structure, TextKeepsItsSelectionItsWatchedRangesAndItsMarksWhereItsBoxGoes) {
    const _LS_OBJID boxes[] = {id(LayoutKind::TextBox, 1), id(LayoutKind::Table), id(LayoutKind::TextBox)};
    editor.select(u"Second");
    LLERange watched{editor.find(u"more"), editor.find(u"more") + 4};
    // The editor is given the address, so watched itself moves along with its letters and can be
    // read again after each step.
    editor.AddRange(&watched);
    const auto watchedText = [&] { return platform::toUtf8(editor.tree().string(watched)); };
    // Only the first and last box change places, as the table is in the middle of both orders. The
    // selection has to go with the first box to the end of the page.
    ASSERT_TRUE(editor.DoCommand(LLC_REORDER, id(LayoutKind::Body), boxes, 3));
    EXPECT_TRUE(editor.shown().find("[Second] item") != std::string::npos) << editor.shown();
    EXPECT_EQ(watchedText(), "more");

    ASSERT_TRUE(editor.DoCommand(LLC_REDACT, LLE_REDACT_LISTED));
    ASSERT_TRUE(editor.DoCommand(LLC_UNDO)); // marked, although the step before doesn't know it
    // This one takes back the new order, so the marks have to follow their letters back to where
    // the box stood at first.
    ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
    EXPECT_EQ(watchedText(), "more");
    std::u16string marked;
    for (const LLELetter& letter : LLEGetLetters(*editor.tree().root()))
        if (letter.flags & LETTER_REDACTIONMARK)
            marked += letter.unit;
    EXPECT_EQ(platform::toUtf8(marked), "Second");
}

TEST_F(Structure, AFrameIsConvertedAsAWhole) {
    // The box is moved before it is framed, so that its place on the page and its place on the
    // picture differ when the picture is cut below.
    const LLEShape moved(RECT{1000, 9000, 10000, 9500});
    ASSERT_TRUE(editor.DoCommand(LLC_RESHAPE, id(LayoutKind::TextBox, 1), &moved));
    const _LS_OBJID members[] = {id(LayoutKind::TextBox), id(LayoutKind::Table), id(LayoutKind::RuleLine),
                                 id(LayoutKind::TextBox, 1)};
    ASSERT_TRUE(editor.DoCommand(LLC_FRAME, members, 4));
    const _LS_OBJID frame = id(LayoutKind::Frame);
    const std::string text = editor.text();
    ASSERT_TRUE(editor.DoCommand(LLC_CONVERT, LLE_CONVERT_TEXT, &frame, 1));
    // Three paragraphs from the first box, one for each of the three rows and one from the last
    // box. The rule line has no text to add.
    EXPECT_EQ(editor.tree().find(frame)->node->paragraphs.size(), 7u);
    EXPECT_EQ(editor.text(), text);
    editor.DoCommand(LLC_UNDO);
    ASSERT_TRUE(editor.DoCommand(LLC_CONVERT, LLE_CONVERT_PICTURE, &frame, 1));
    // The bottom edge is 9000. Taken from where the box stands now, it would be 9500 and cut the
    // wrong part of the picture.
    EXPECT_EQ(edgesOf(editor.tree().find(frame)->node->placeOnPicture().bound),
              edgesOf({1000, 1000, 10000, 9000})); // where the last box was read
}

TEST_F(Structure, OutlineNodesStayGoodFromMoveToMove) {
    const LLEOutlineNode* root = editor.GetOutlineManager()->GetOutlineTree();
    EXPECT_EQ(kindsIn(root), (std::vector{4, 2, 1, 4}));
    LLEOutlineNode *box = root->First(), *first = box->GetAt(0), *second = box->GetAt(1),
                   *third = box->GetAt(2);
    // An element can't be moved next to one of its own children, so this is refused and the order
    // stays as it is.
    EXPECT_FALSE(editor.DoCommand(LLC_OUTLINE, box, second, TRUE));
    // FALSE puts the node behind the target and TRUE in front of it: 1 2 3 becomes 2 3 1, then 3 2
    // 1. All the pointers were fetched before the first move and must still be usable after it.
    ASSERT_TRUE(editor.DoCommand(LLC_OUTLINE, first, third, FALSE));
    ASSERT_TRUE(editor.DoCommand(LLC_OUTLINE, third, second, TRUE));
    ASSERT_TRUE(editor.DoCommand(LLC_OUTLINE, root->GetAt(3), box, TRUE));
    EXPECT_TRUE(editor.text().starts_with("Last box\nSome more words.\nSecond item\nFirst item\n"))
        << editor.text();
}

TEST_F(Structure, FieldsLayOutTheirChildren) {
    const _LS_OBJID form = editor.node(FormKind::Form).id;
    const RECT place{2000, 11000, 3800, 12100};
    ASSERT_TRUE(editor.DoCommand(LLC_NEWFILLTEXT, form, &place, 1));
    EXPECT_EQ(editor.node(FormKind::FillText).children.size(), 3u);
    // Two lines of 300 with no gap are 600 high, so the field now ends at 11600 instead of 12100.
    ASSERT_TRUE(editor.DoCommand(LLC_TEXTLINES, editor.node(FormKind::FillText).id, 2, 300, 0));
    EXPECT_EQ(edgesOf(editor.node(FormKind::FillText).shape.bound), edgesOf({2000, 11000, 3800, 11600}));

    ASSERT_TRUE(editor.DoCommand(LLC_NEWCOMB, form, &place, 5));
    const _LS_OBJID comb = editor.node(FormKind::Comb).id;
    // The comb is 1800 wide and gets three cells. With gaps of 150, (1800 - 300) / 3 leaves 500
    // for a cell; with cells of 400, (1800 - 1200) / 2 leaves gaps of 300. When both are given,
    // the comb shrinks to 3 * 200 + 2 * 50 = 700. That case stands last, since the others share
    // out the full width.
    const struct {
        int width, gap, secondLeft, lastRight;
    } combs[] = {{LLE_SHARE_ROOM, 150, 2650, 3800}, {400, LLE_SHARE_ROOM, 2700, 3800}, {200, 50, 2250, 2700}};
    for (const auto& [width, gap, secondLeft, lastRight] : combs) {
        ASSERT_TRUE(editor.DoCommand(LLC_COMBCELLS, comb, 3, width, gap));
        EXPECT_EQ(editor.node(FormKind::CombElement, 1).shape.bound.left, secondLeft);
        EXPECT_EQ(editor.node(FormKind::Comb).shape.bound.right, lastRight);
    }

    ASSERT_TRUE(editor.DoCommand(LLC_NEWTABLE, form, &place, 2, 2));
    // Four empty cells with three line ends between them close the text, so three before the end
    // is the first cell.
    editor.select(editor.tree().length() - 3, editor.tree().length() - 3);
    editor.type(u"kept");
    // One row and three columns instead of two by two: one cell fewer, and what was typed has to
    // stay in the first. The third begins behind 500 + 500 at 3000 and ends at 3700.
    const LLETableAttr sizes{.rowHeights = {300}, .columnWidths = {500, 500, 700}};
    ASSERT_TRUE(editor.DoCommand(LLC_FIELDTABLE, editor.node(FormKind::Table).id, &sizes));
    EXPECT_TRUE(editor.text().ends_with("\nkept\n\n"));
    EXPECT_EQ(edgesOf(editor.node(FormKind::Text, 3).shape.bound), edgesOf({3000, 11000, 3700, 11300}));
}

TEST_F(Structure, FieldsAreAlignedOrderedAndFoundAgain) {
    LLEFormManager& manager = *editor.GetFormManager();
    const RECT place{6000, 11000, 7000, 11400};
    editor.DoCommand(LLC_NEWDATA, editor.node(FormKind::Form).id, &place);
    // Fetched from the manager on each call instead of being kept, so that the list is read as it
    // stands after each command.
    const auto form = [&] { return manager.GetFormTree()->First()->First(); };
    // The handle stands for the check box and is used to find its node again after the commands
    // that follow.
    const int handle = manager.RegisterNode(form()->GetAt(1));
    const _LS_OBJID fields[] = {editor.node(FormKind::Data).id, editor.node(FormKind::CheckBox).id};

    // The check box moves until its right edge is at 7000, where the new field ends. It keeps its
    // size and its height on the page.
    ASSERT_TRUE(editor.DoCommand(LLC_ALIGNFIELDS, LLE_FIELDS_RIGHT, fields, 2, 0));
    EXPECT_EQ(edgesOf(manager.GetOriginalShape(manager.LookupNode(handle))->bound),
              edgesOf({6700, 10200, 7000, 10500}));
    ASSERT_TRUE(editor.DoCommand(LLC_TABORDER, fields, 2));
    EXPECT_EQ(kindsIn(manager.GetTabOrderTree()), (std::vector{13, 10}));
    // Only the first of the two is passed, and it goes to the front of the form's list. The tab
    // order set above is a list of its own.
    ASSERT_TRUE(editor.DoCommand(LLC_FIELDORDER, LLE_ORDER_BACK, fields, 1));
    EXPECT_EQ(kindsIn(form()), (std::vector{13, 4, 10}));

    manager.SelectObject(manager.LookupNode(handle));
    EXPECT_EQ(editor.selection().GetType(), LLE_SELECTION_FIELD);
    ASSERT_TRUE(editor.DoCommand(LLC_ERASEFIELDS, fields, 2));
    // With the field gone the handle leads to null, and the selection can't stay on it and becomes
    // a caret.
    EXPECT_EQ(manager.LookupNode(handle), nullptr);
    EXPECT_EQ(editor.selection().GetType(), LLE_SELECTION_CARET);
}

TEST_F(Structure, TextThatBecameAPictureIsReadAgainFromWhereItLay) {
    PageDraft draft({5000, 2000});
    draft.text({400, 400, 4600, 1000}, u"Read me again");
    // The text is drawn into the page's picture at 144 pixels to the inch, ten units to a pixel.
    // The page has to be opened again for the editor to take it up.
    editor.page().text = KernelComposePage(*draft.finish(), 144, editor.page().picture);
    editor.OpenPage(0);
    const _LS_OBJID box = id(LayoutKind::TextBox);
    const LLEShape moved(RECT{400, 1200, 4600, 1800});
    ASSERT_TRUE(editor.DoCommand(LLC_CONVERT, LLE_CONVERT_PICTURE, &box, 1));
    // Moved only after it became a picture, so its place on the page no longer tells where its
    // pixels come from.
    ASSERT_TRUE(editor.DoCommand(LLC_RESHAPE, box, &moved));
    EXPECT_EQ(editor.text(), "");
    LLEShape pixels;
    ASSERT_TRUE(editor.GetPictureInfo({LLE_OBJECT_PICTURE, 0, 0, box.second}, pixels));
    // 400, 400, 4600 and 1000 divided by ten: still the place where the text was read, not the one
    // it was moved to.
    EXPECT_EQ(edgesOf(pixels.bound), edgesOf({40, 40, 460, 100}));
    ASSERT_TRUE(editor.DoCommand(LLC_CONVERT, LLE_CONVERT_TEXT, &box, 1));
    EXPECT_TRUE(editor.text().starts_with("Read me again")) << editor.text();
}

TEST_F(Structure, ZonesLeadToTheirText) {
    // A copy is changed, and each changed node is replaced by a new one, so the page that
    // mixedPage returned stays as it was.
    auto page = std::make_shared<PageText>(*mixedPage());
    page->body = engine::changed(*page->body, [](TextNode& body) {
        body.children[4] = engine::changed(*body.children[4], [](TextNode& box) { box.zone = 2; });
    });
    editor.page().text = page;
    editor.OpenPage(0);
    // A reference to the page's own order, so the swap at the end reaches what the manager
    // compares with.
    ZoneOrder& zones = editor.page().zones->order;
    zones = {std::make_shared<Zone>(Zone{.id = 1, .data = {.type = HM::ZT_IGNORE}}),
             std::make_shared<Zone>(Zone{.id = 2})};

    LLEZoneManager& manager = *editor.GetZoneManager();
    const LLEZoneNode* root = manager.GetZoneTree();
    // The first zone is of a type that is ignored and has no text: its node says so and its range
    // is empty.
    EXPECT_EQ(root->First()->state, LLEZoneNode::NoText);
    EXPECT_EQ(manager.GetTextRange(root->First()), LLERange());
    ASSERT_TRUE(manager.SelectObject(root->GetAt(1)));
    EXPECT_EQ(editor.selection().GetText(), u"Last box");
    RECT rect;
    // Once its zone is hidden, the selected text has no rectangle on the page any more.
    manager.ShowObject(root->GetAt(1), FALSE);
    EXPECT_FALSE(editor.GetObjectRect(editor.selection().GetBeginPos(TRUE), rect));
    editor.type(u"x");
    EXPECT_FALSE(manager.IsModified());
    // The zones are the same, only their order differs, and that alone must make the tree count as
    // out of date.
    std::swap(zones[0], zones[1]);
    EXPECT_TRUE(manager.IsModified());
}

TEST_F(Structure, TablesThatAreTakenOutLeaveTheirZoneAPlaceForText) {
    // With one table the zone holds a single element, with two it holds several, and the cut ends
    // differently for each.
    for (const int tables : {1, 2}) {
        PageDraft draft;
        draft.text({1000, 500, 9000, 900}, u"hidden");
        for (int top = 1000; top <= tables * 1000; top += 1000)
            draft.table({1000, top, 9000, top + 500}, {{u"a", u"b"}}, {12});
        auto page = std::make_shared<PageText>(*draft.finish());
        page->body = engine::changed(*page->body, [](TextNode& body) {
            for (NodeRef& child : body.children)
                child = engine::changed(*child, [&](TextNode& element) {
                    element.zone = element.kind == LayoutKind::Table ? 2 : 1;
                });
        });
        editor.page().text = page;
        editor.page().zones->order = {std::make_shared<Zone>(Zone{.id = 1}),
                                      std::make_shared<Zone>(Zone{.id = 2})};
        editor.OpenPage(0);
        LLEZoneManager& manager = *editor.GetZoneManager();
        const LLEZoneNode* root = manager.GetZoneTree();
        // The text of the first zone is hidden but still part of the page. The x typed below must
        // not end up in it.
        manager.ShowObject(root->GetAt(0), FALSE);
        manager.SelectObject(root->GetAt(1));
        editor.DoCommand(LLC_BEGIN, LLC_CUT, LLE_GROUP_PLAIN);
        ASSERT_TRUE(editor.DoCommand(LLC_DELETE));
        editor.DoCommand(LLC_END);
        editor.type(u"x");
        // A single table stays with its cells emptied, and x stands before the tab between them.
        // Of two tables none is left, and x has a paragraph to itself.
        EXPECT_EQ(editor.text(), tables == 1 ? "hidden\nx\t" : "hidden\nx");
        EXPECT_GT(manager.GetTextRange(root->GetAt(1)).length(), 0);
        editor.ReleaseZoneManager();
    }
}

// Two columns of torn paragraphs, with a picture first and last, and a table and a rule line between them.
TextRef tornPage() {
    PageDraft draft;
    draft.picture({1000, 500, 4000, 900});
    // The sentence breaks off here and goes on in the next column, with the rule line between, so
    // joining it has to reach across both.
    draft.text({1000, 1000, 5000, 3000}, u"Title\nThe paragraph was");
    draft.rule({1000, 3100, 5000, 3120});
    draft.text({6000, 1000, 10000, 3000}, u"torn apart.\nNext");
    draft.table({1000, 4000, 7000, 5000}, {{u"a", u"b"}, {u"c", u"d"}}, {});
    draft.text({1000, 6000, 10000, 7000}, u"End");
    draft.picture({1000, 7500, 4000, 9000});
    return draft.finish();
}

// A letter each: picture, rule, table.
std::string elementsOf(const Editor& editor) {
    std::string all;
    // The letters follow the order of the tree, so "PRTP" is the torn page complete. Other nodes
    // add nothing.
    for (const engine::NodePlace& place : editor.tree().nodes())
        all += place.node->kind == LayoutKind::Picture    ? "P"
               : place.node->kind == LayoutKind::Table    ? "T"
               : place.node->kind == LayoutKind::RuleLine ? "R"
                                                          : "";
    return all;
}

TEST(InOneFlow, AParagraphEndJoinsWhateverBoxesTheParagraphsStoodIn) {
    Editor editor{tornPage()};
    const auto boxes = [&] {
        std::string all;
        // The cells of a table can hold text boxes of their own kind, so those right below a table
        // are left out.
        for (const engine::NodePlace& place : editor.tree().nodes())
            if (place.node->kind == LayoutKind::TextBox && place.parent->kind != LayoutKind::Table)
                all += platform::toUtf8(editor.tree().string(editor.tree().rangeOf(*place.node))) + "|";
        return all;
    };
    const std::string former = boxes();
    const int torn = editor.find(u"torn");
    editor.select(torn, torn);
    editor.press(LLE_KEY_BACKSPACE);
    // Only the torn paragraph moves into the first box. "Next" stays behind in what is left of the
    // second.
    EXPECT_EQ(boxes(), "Title\nThe paragraph wastorn apart.|Next|End|");
    editor.select(u"Next");
    // Delete leaves an empty paragraph in its box, and Backspace then joins that to the text
    // before, so the box has nothing left to hold.
    editor.press(LLE_KEY_DELETE);
    editor.press(LLE_KEY_BACKSPACE);
    EXPECT_EQ(boxes(), "Title\nThe paragraph wastorn apart.|End|") << "an empty box goes";
    editor.select(u"End");
    editor.select(editor.selection().GetTextPosition(editor.selection().GetBeginPos(TRUE)),
                  editor.selection().GetTextPosition(editor.selection().GetBeginPos(TRUE)));
    const std::string text = editor.text();
    editor.press(LLE_KEY_BACKSPACE);
    EXPECT_EQ(editor.text(), text) << "a table's cells stay apart from the text";
    // Undo until nothing is left to take back. This also makes the position in torn right again
    // for the next part.
    while (editor.DoCommand(LLC_UNDO)) {
    }
    EXPECT_EQ(boxes(), former);

    // These properties replace the former ones, so LLE_PROPERTY_ONEFLOW is off and Backspace at
    // the start of a box no longer reaches into the one before.
    editor.SetProperties({LLE_PROPERTY_WORDWRAP});
    editor.select(torn, torn);
    editor.press(LLE_KEY_BACKSPACE);
    EXPECT_EQ(boxes(), former) << "on the page as it was, boxes are seen";
}

TEST(InOneFlow, AllThatIsSelectedIsCutAndComesBackOnce) {
    for (const DWORD format : {LLE_PROPERTY_ONEFLOW, DWORD(0)}) {
        Editor editor{tornPage()};
        editor.page().picture = std::make_shared<Picture>(
            *platform::Surface::create(800, 1200, platform::PixelFormat::Rgb32), 96, 96);
        editor.SetProperties({format});
        const std::string text = editor.text();
        // The first and last objects are the two pictures, so this selection holds elements at its
        // ends that a range of letters would miss.
        LLEObject first, last;
        ASSERT_TRUE(editor.GetMoveToHandler()->FirstObject(first) &&
                    editor.GetMoveToHandler()->LastObject(last) && editor.selection().SetRange(first, last));
        const UINT copied = editor.CreateClipboardData(LLE_DATA_FOR_COPY);
        DWORD size = 0;
        const void* data = nullptr;
        // What data points to was rendered before the deletion and is pasted after it, so it has
        // to outlast that command.
        ASSERT_TRUE(editor.RenderClipboardData(copied, LLE_PAGESTREAM, size, data));
        ASSERT_TRUE(editor.DoCommand(LLC_DELETE));
        EXPECT_EQ(elementsOf(editor), "");
        // In one flow nothing remains. Otherwise the three text boxes stay, each with an empty
        // paragraph, and two line ends part them.
        EXPECT_EQ(editor.text(), format ? "" : "\n\n");
        ASSERT_TRUE(editor.DoCommand(LLC_PAGESTREAM, data, int(size)));
        EXPECT_EQ(elementsOf(editor), "PRTP");
        // One undo for the paste and one for the deletion. An element that was pasted or restored
        // twice would show as an extra letter.
        editor.DoCommand(LLC_UNDO);
        editor.DoCommand(LLC_UNDO);
        EXPECT_EQ(elementsOf(editor), "PRTP");
        EXPECT_EQ(editor.text(), text);
    }
}

TEST_F(Structure, ATableIsCutOutAsAWholeButOnlyEmptiedByDelete) {
    for (const int group : {LLC_CUT, LLC_REPLACE}) {
        // All nine cells are selected both times and the same LLC_DELETE is run; only the command
        // that the group names decides whether the table goes.
        editor.selectCells(0, 0, 2, 2);
        editor.DoCommand(LLC_BEGIN, group, LLE_GROUP_PLAIN);
        ASSERT_TRUE(editor.DoCommand(LLC_DELETE));
        editor.DoCommand(LLC_END);
        EXPECT_EQ(elementsOf(editor), group == LLC_CUT ? "PR" : "TPR");
        editor.DoCommand(LLC_UNDO);
    }
}

TEST(InOneFlow, ASelectionTakesOnlyWhatItRunsAcross) {
    // Each case is typed over from the start of the first word to the end of the second. From
    // "was" to "torn" crosses the rule line, and from "Next" or "a" to "End" the table. A
    // selection that ends at c stops inside the table, so the table stays.
    const struct {
        const char16_t *from, *to;
        const char* left;
    } cases[] = {{u"Title", u"was", "PRTP"}, {u"was", u"torn", "PTP"}, {u"Next", u"End", "PRP"},
                 {u"Next", u"c", "PRTP"},    {u"a\t", u"End", "PRP"},  {u"End", u"End", "PRTP"}};
    for (const auto& [from, to, left] : cases) {
        Editor editor{tornPage()};
        editor.select(editor.find(from), editor.find(to) + lstrlenW(to));
        editor.type(u"x");
        EXPECT_EQ(elementsOf(editor), left) << platform::toUtf8(from);
    }
}

TEST(InOneFlow, WhatComesInsteadOfATableJoinsNoNeighbour) {
    const std::string rich = R"({\rtf1 one\par two})";
    // The table either closes the page, with the picture before it, or has the picture and more
    // text behind it, so what comes instead is tried in both positions.
    for (const bool endsPage : {false, true}) {
        PageDraft draft;
        draft.text({1000, 1000, 9000, 2000}, u"Before");
        if (endsPage)
            draft.picture({1000, 2000, 9000, 3000});
        draft.table({1000, 3000, 9000, 5000}, {{u"a", u"b"}, {u"c", u"d"}}, {});
        if (!endsPage) {
            draft.picture({1000, 5000, 9000, 6000});
            draft.text({1000, 7000, 9000, 8000}, u"Behind");
        }
        Editor editor{draft.finish()};
        editor.SetProperties({LLE_PROPERTY_ONEFLOW});
        const std::string before = editor.text(), rest = endsPage ? "" : "\nBehind";
        const auto replaceTable = [&](auto command) {
            // The end of the table that is away from the picture: in front of a when the picture
            // follows, behind d when it comes before, where the bool adds 1. The selection then
            // covers both completely.
            const int edge = editor.find(endsPage ? u"d" : u"a") + endsPage;
            ASSERT_TRUE(editor.selection().SetRange(
                editor.selection().GetLLEObject(edge),
                {LLE_OBJECT_PICTURE, 0, 0, editor.node(LayoutKind::Picture).id.second}));
            ASSERT_TRUE(command());
        };
        replaceTable([&] { return editor.DoCommand(LLC_TYPE, 'x', 0); });
        // The x gets a paragraph of its own. Joined to a neighbour, it would read "Beforex" or
        // "xBehind".
        EXPECT_EQ(editor.text(), "Before\nx" + rest);
        editor.DoCommand(LLC_UNDO);
        replaceTable([&] { return editor.DoCommand(LLC_RTF, rich.data(), int(rich.size())); });
        EXPECT_EQ(editor.text(), "Before\none\ntwo" + rest);
        editor.DoCommand(LLC_UNDO);
        // Here nothing comes instead, so no empty paragraph may be left between the neighbours.
        replaceTable([&] { return editor.DoCommand(LLC_TYPE, LLE_KEY_BACKSPACE, LLE_KEYSTATE_KEY); });
        EXPECT_EQ(editor.text(), "Before" + rest);
        editor.DoCommand(LLC_UNDO);
        EXPECT_EQ(editor.text(), before);
    }
}

TEST_F(Structure, OnlyRowsThatWereDraggedKeepTheirHeight) {
    editor.selectCells(0, 0, 0, 0);
    // Three paragraphs in one cell make the first row higher, and that height comes from its text
    // alone.
    editor.type(u"x\ny\nz");
    LLETableAttr sizes = *editor.selection().GetContext().table;
    const int shown = sizes.rowHeights[0];
    sizes.columnWidths[0] += 300;
    // All heights are passed, but only the second differs from what is shown. The first is handed
    // back as it was and must not count as dragged.
    sizes.rowHeights[1] += 700;
    ASSERT_TRUE(editor.DoCommand(LLC_TABLESIZE, &sizes));
    EXPECT_EQ(editor.selection().GetContext().table->rowHeights[0], shown);
    editor.selectCells(0, 0, 0, 0);
    editor.DoCommand(LLC_DELETE);
    const std::vector<int> heights = editor.selection().GetContext().table->rowHeights;
    // Once the cell is emptied the first row can shrink again, while the second keeps the height
    // it was given.
    EXPECT_LT(heights[0], shown);
    EXPECT_EQ(heights[1], sizes.rowHeights[1]);
}

TEST_F(Structure, ATablePastedBehindAListLeavesItsItemsAndNoEmptyOne) {
    const std::string list = R"({\rtf1 {\pn\pnlvlbody\pndec\pnstart1}one\par two\par)",
                      emptyLine = R"(\pard\par)", table = R"(\pard\trowd\cellx2000\intbl cell\cell\row})";
    // The numbers are those of the paragraphs in order, 0 for one outside a list. In the last case
    // "one" joins the plain paragraph "before" and loses its number, so "two" becomes 1.
    const struct {
        const char16_t* page;
        std::string text;
        std::vector<int> numbers;
    } cases[] = {{u"", "one\ntwo\ncell\n", {1, 2, 0, 0}},
                 {u"behind", "one\ntwo\ncell\nbehind", {1, 2, 0, 0}},
                 {u"before\nbehind", "beforeone\ntwo\ncell\nbehind", {0, 1, 0, 0}}};
    for (const auto& [page, text, expected] : cases)
        for (const std::string& rich : {list + table, list + emptyLine + table}) {
            Editor target(page);
            // Behind the first paragraph of the page. The pages with a single paragraph have no
            // line end, find gives -1 there, and the caret goes to 0.
            const int end = std::max(target.find(u"\n"), 0);
            target.select(end, end);
            ASSERT_TRUE(target.DoCommand(LLC_RTF, rich.data(), int(rich.size())));
            std::vector<int> numbers;
            for (const engine::ParagraphPlace& place : target.tree().paragraphs())
                numbers.push_back(place.number);
            EXPECT_EQ(target.text(), text);
            EXPECT_EQ(numbers, expected);
        }
}

} // namespace
