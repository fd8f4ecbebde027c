// Seeded sequences of commands, sensible and not, against a plain string.
#include "tests/toolkit/engine/editing/Editor.h"

#include <random>
#include <set>

using namespace store;

namespace {

// All that a page holds, so that a state which was changed in place is noticed.
std::string dump(const TextRef& text) {
    // Goes by value through nodes, paragraphs and letters. Comparing roots would miss an old page
    // that was altered in place while an undo level still held it.
    const engine::PageTree tree(text);
    std::string all;
    for (const engine::NodePlace& place : tree.nodes())
        all += std::to_string(place.node->id.second) + ':' + std::to_string(int(place.node->kind)) +
               edgesOf(place.node->shape.bound) + std::to_string(place.node->border.fill);
    for (const engine::ParagraphPlace& place : tree.paragraphs())
        all += std::to_string(place.paragraph->format.alignment) + std::to_string(place.number);
    for (const LLELetter& letter : LLEGetLetters(*text))
        all += std::to_string(letter.unit) + ',' + std::to_string(letter.format + letter.link) + ',' +
               std::to_string(letter.flags);
    return all;
}

// Blanks, tabs and paragraph ends go, and the order of the rest is lost, so two texts are equal
// here if they have the same letters: "b\na" and "a b" both give "ab".
std::u16string sortedLetters(std::u16string text) {
    std::erase_if(text, [](char16_t unit) { return unit <= u' '; });
    std::ranges::sort(text);
    return text;
}

// The parameter seeds the random numbers, and its parity chooses one flow or separate boxes. The
// helpers draw from one generator, so an added or dropped draw changes the rest of the sequence
// for a seed.
class RandomCommands : public testing::TestWithParam<int> {
protected:
    Editor editor{mixedPage()};
    std::mt19937 random{unsigned(GetParam())};
    const bool inOneFlow = GetParam() % 2 == 0;
    std::u16string model = editor.GetPageText().text();
    LLERange watched;

    // Gives 0 to count - 1; count must not be 0.
    int below(size_t count) { return int(random() % count); }
    RECT anyRect() {
        const int left = below(8000), top = below(12000);
        return {left, top, left + below(3000), top + below(2000)};
    }
    // Mostly of a node that the command can take.
    _LS_OBJID anyId(const std::function<bool(const engine::NodePlace&)>& fits) {
        // Nodes that fit are all taken, others with a chance of one in forty, so that commands
        // also meet elements they cannot use. If nothing was taken, the id {7, 7} goes to the
        // command.
        std::vector<_LS_OBJID> ids;
        for (const engine::NodePlace& place : editor.tree().nodes())
            if (fits(place) || below(40) == 0)
                ids.push_back(place.node->id);
        return ids.empty() ? _LS_OBJID{7, 7} : ids[size_t(below(ids.size()))];
    }
    _LS_OBJID anyElement() {
        return anyId([](const auto& at) {
            return at.parent && at.parent->kind != LayoutKind::Table && at.node->kind != LayoutKind::Form;
        });
    }
    _LS_OBJID anyField(std::optional<FormKind> kind = {}) {
        return anyId(
            [&](const auto& at) { return kind ? at.node->field == kind : at.node->field > FormKind::Form; });
    }

    // The other end lies from 8 in front of the anchor to 7 behind it and may fall outside the
    // text: anchor 3 can go with -5. About half the selections are carets.
    void selectSomething() {
        const int anchor = below(model.size() + 1);
        editor.select(anchor, below(2) ? anchor : anchor + below(16) - 8);
        if (below(8))
            return;
        // As far as a picture or rule line, as somebody drags the mouse.
        const _LS_OBJID element = anyId([](const auto& at) {
            return at.node->kind == LayoutKind::Picture || at.node->kind == LayoutKind::RuleLine;
        });
        const bool isPicture =
            editor.tree().find(element) && editor.tree().find(element)->node->kind == LayoutKind::Picture;
        editor.selection().SetRange(
            editor.selection().GetLLEObject(anchor),
            {isPicture ? LLE_OBJECT_PICTURE : LLE_OBJECT_FIELD, 0, 0, element.second});
    }

    // ---- the model ----

    bool joinsText(const engine::ParagraphPlace& place) const {
        // Only text boxes outside tables take part in the one flow; with separate boxes this is
        // false for all.
        return inOneFlow && place.box->kind == LayoutKind::TextBox && !place.table;
    }
    bool canJoin(const engine::ParagraphPlace& one, const engine::ParagraphPlace& next) const {
        return one.box == next.box || (joinsText(one) && joinsText(next));
    }
    // Reads the next paragraph from the same array, so position must not be the end of the page's
    // last one. Callers keep to positions in front of a range's end.
    bool partsBoxes(int position) const {
        const engine::ParagraphPlace& place = editor.tree().paragraphAt(position);
        return position == place.end() && !canJoin(place, *(&place + 1));
    }
    // Call before the command: what separates boxes and cells stays.
    void expectReplaced(const std::vector<LLERange>& ranges, const std::u16string& text) {
        // Goes from back to front, as the tree still has the old positions and erasing must not
        // shift those yet to come. In "ab\ncd" with a box end at 2, the range 1 to 4 loses c and b
        // but keeps the end, and x gives "ax\nd".
        for (auto range = ranges.rbegin(); range != ranges.rend(); ++range)
            for (int position = range->end - 1; position >= range->start; --position)
                if (!partsBoxes(position))
                    model.erase(size_t(position), 1);
        model.insert(size_t(ranges.front().start), text);
        // Touching at an edge counts, since text put in there may fall on either side of the
        // watched range.
        touchedWatched = ranges.front().start <= watched.end && ranges.back().end >= watched.start;
    }
    std::vector<LLERange> selected() const { return editor.session().selection().ranges(editor.tree()); }
    // The same for what is selected: whole tables go, and in one flow the ends of boxes too.
    void expectSelectionReplaced(const std::u16string& text) {
        const engine::Selection& selection = editor.session().selection();
        if (!(selection.type & LLE_SELECTION_TEXT))
            return expectReplaced(selected(), text);
        std::set<const TextNode*> tables;
        for (const engine::NodePlace* place : selection.elements(editor.tree()))
            tables.insert(place->node);
        const LLERange range = selection.range;
        std::u16string before = model.substr(0, size_t(range.start)) + text,
                       behind = model.substr(size_t(range.end));
        const engine::ParagraphPlace* former = nullptr;
        const auto goes = [&](const engine::ParagraphPlace& place) {
            return place.table && tables.contains(place.table);
        };
        // If all paragraphs of the body go, one empty paragraph is left in it, and the end between
        // that and a following box which cannot join must be kept.
        const auto body =
            std::span(editor.tree().paragraphs()).first(size_t(editor.tree().nodes().front().endParagraph));
        const bool keepsPlace = std::ranges::all_of(body, goes); // the body always has a paragraph
        // Of the paragraphs that stay, two which cannot join keep the end between them. In
        // "ab\ncd" with the range 1 to 4 and x, separate boxes give "ax\nd" and one flow gives
        // "axd".
        for (const engine::ParagraphPlace& place : editor.tree().paragraphsIn(range)) {
            if (goes(place))
                continue;
            if (former ? !canJoin(*former, place) : keepsPlace && !joinsText(place))
                before += model[size_t(place.start - 1)];
            former = &place;
        }
        // Nothing but tables, which had a paragraph end on either side: text takes their place.
        if (!former && text.empty() && !keepsPlace) {
            // One of the two ends has to go with the tables: "a\nT\nb" without T becomes "a\nb".
            // At the end of the page there is none behind, so the one in front goes.
            if (behind.empty())
                before.pop_back();
            else
                behind.erase(0, 1);
        }
        model = before + behind;
        touchedWatched = range.start <= watched.end && range.end >= watched.start;
    }
    // True if the command may have changed the watched text, which is then not compared.
    bool touchedWatched = false;

    // ---- commands; each returns what the engine answered ----

    BOOL editText() {
        // Expectations are worked out from the tree as it is before the command, so they have to
        // come before DoCommand. caret refers into that tree and must not be used afterwards.
        const LLERange range = editor.session().selection().range;
        const bool atCaret = editor.selection().GetType() == LLE_SELECTION_CARET;
        const LLEObject begin = editor.selection().GetLLEObject(range.start);
        const engine::ParagraphPlace& caret = editor.tree().paragraphAt(range.start);
        const bool startsItem = atCaret && range.start == caret.start && caret.paragraph->format.bullets.kind;
        const int key = LLE_KEYSTATE_KEY;
        switch (below(10)) {
        // Enter in an empty item where endsList holds adds no paragraph, so the model stays as it
        // is.
        case 0:
            if (!startsItem || caret.length() > 0 || !editor.tree().endsList(caret))
                expectSelectionReplaced(u"\n");
            return editor.DoCommand(LLC_TYPE, LLE_KEY_ENTER, key);
        // At a caret the unit in front goes, except at the start of the page, at the start of a
        // list item, where the text stays, and behind the end of a box that cannot join.
        case 1:
            if (atCaret && !startsItem && range.start > 0 &&
                canJoin(editor.tree().paragraphAt(range.start - 1), editor.tree().paragraphAt(range.start)))
                model.erase(size_t(range.start) - 1, 1);
            touchedWatched = atCaret;
            if (!atCaret)
                expectSelectionReplaced(u"");
            return editor.DoCommand(LLC_TYPE, LLE_KEY_BACKSPACE, key);
        case 2:
            expectSelectionReplaced(u"");
            return editor.DoCommand(LLC_DELETE);
        case 3:
            expectSelectionReplaced(u"new\nli\tnes");
            return editor.DoCommand(LLC_TEXT, u"new\r\nli\tnes", -1);
        // This command and LLC_LETTERS get a start and a length instead of the selection, so
        // tables inside are emptied but do not go. Hence expectReplaced with the plain range.
        case 4:
            expectReplaced({range}, u"ok");
            return editor.DoCommand(LLC_PROOF, &begin, range.length(), u"ok", 2);
        case 5: {
            const LLELetter letter{.unit = u'L'};
            expectReplaced({range}, u"L");
            return editor.DoCommand(LLC_LETTERS, &begin, range.length(), int(sizeof letter), &letter, 1);
        }
        // In RTF the blank behind \b belongs to the control word, so r and t stand together, and
        // \par ends the paragraph.
        case 6: {
            const std::string rich = R"({\rtf1 r\b t\par f})";
            expectSelectionReplaced(u"rt\nf");
            return editor.DoCommand(LLC_RTF, rich.data(), int(rich.size()));
        }
        // Works on the whole page, not on the selection. The watched range may move, but its text
        // changes only if it has an e: "be" becomes "bEE".
        case 7: {
            LLEFindReplace search{
                .flags = LLE_FIND_REPLACEALL | LLE_FIND_MATCHCASE, .findText = u"e", .replaceText = u"EE"};
            touchedWatched =
                model.substr(size_t(watched.start), size_t(watched.length())).find(u'e') != model.npos;
            CString replaced(model);
            replaced.Replace(u"e", u"EE");
            model = replaced.text();
            return editor.FindReplaceText(search);
        }
        // Each letter is replaced by one sign, and paragraph ends stay, so no position shifts.
        case 8:
            for (const LLERange part : selected())
                for (int position = part.start; position < part.end; ++position)
                    if (position < editor.tree().paragraphAt(position).end())
                        model[size_t(position)] = LLE_REDACTED;
            touchedWatched = true;
            return editor.DoCommand(LLC_REDACT, LLE_REDACT_SELECTION);
        default:
            expectSelectionReplaced(u"x");
            return editor.DoCommand(LLC_TYPE, 'x', 0);
        }
    }

    // These leave the text alone.
    BOOL format() {
        const LLEFontAttr font{u"Arial"};
        const LLECharFormat letters{.mask = LLE_CHAR_SIZE, .size = 400 * below(5)};
        const LLEParaFormat paragraph{.mask = LLE_PARA_ALIGNMENT | LLE_PARA_BULLETS,
                                      .alignment = below(5),
                                      .bullets = {.kind = below(7)}};
        const LLECharStyle charStyle{.name = CString(char16_t('A' + below(2))), .format = letters};
        const LLEParaStyle paraStyle{.name = charStyle.name, .format = paragraph, .character = charStyle};
        const LLECrossRefAttr link{LLE_CROSSREF_LINK, u"",
                                   editor.session().selection().range.length() ? u"a.org" : u""};
        LLEBorderAttr border = engine::frameOf(engine::thinLine, LLE_SCOPE_CELL);
        border.changed = LLE_BORDER_ALL;
        border.fill = COLORREF(below(100));
        // Takes the sizes of the selected table, so that the number of columns fits and only their
        // widths change. Without a table the sizes are empty.
        LLETableAttr sizes = editor.selection().GetContext().table.value_or(LLETableAttr());
        for (int& width : sizes.columnWidths)
            width = below(2000);
        const LLEShape shape(anyRect());
        const _LS_OBJID fields[] = {anyField(), anyField()};
        const LLEFormData data{u"name"};
        const LLEInputLineAttr line{1, u"-"};
        const std::function<BOOL()> commands[] = {
            [&] { return editor.DoCommand(LLC_FONT, &font); },
            [&] { return editor.DoCommand(LLC_CHARFORMAT, &letters); },
            [&] { return editor.DoCommand(LLC_STYLEBIT, below(3), below(2)); },
            [&] { return editor.DoCommand(LLC_PARAFORMAT, &paragraph); },
            [&] { return editor.DoCommand(below(2) ? LLC_ADDPARASTYLE : LLC_PARASTYLE, &paraStyle); },
            [&] { return editor.DoCommand(below(2) ? LLC_ADDCHARSTYLE : LLC_CHARSTYLE, &charStyle); },
            [&] { return editor.DoCommand(LLC_EDITPARASTYLE, below(2), &paraStyle); },
            [&] { return editor.DoCommand(LLC_EDITCHARSTYLE, below(2), &charStyle); },
            [&] { return editor.DoCommand(LLC_MARK, below(4)); },
            [&] { return editor.DoCommand(below(2) ? LLC_LINK : LLC_UNLINK, &link); },
            [&] { return editor.DoCommand(LLC_BORDERS, &border); },
            [&] { return editor.DoCommand(LLC_TABLESIZE, &sizes); },
            [&] { return editor.DoCommand(LLC_CELLALIGN, below(4)); },
            [&] { return editor.DoCommand(LLC_RESHAPE, anyElement(), &shape); },
            [&] { return editor.DoCommand(LLC_ELEMENTBORDER, anyElement(), &border); },
            [&] { return editor.DoCommand(LLC_RESHAPEFIELD, fields[0], &shape); },
            [&] { return editor.DoCommand(LLC_FIELDBORDER, fields[0], &border); },
            [&] { return editor.DoCommand(LLC_ALIGNFIELDS, below(6), fields, 2, below(3)); },
            [&] { return editor.DoCommand(LLC_TABORDER, fields, 2); },
            [&] { return editor.DoCommand(LLC_FORMDATA, fields[0], &data); },
            [&] { return editor.DoCommand(LLC_INPUTLINE, anyField(FormKind::CombElement), &line); },
            [&] {
                return editor.DoCommand(LLC_TEXTLINES, anyField(FormKind::FillText), below(4), below(300), 0);
            },
            [&] {
                return editor.DoCommand(LLC_COMBCELLS, anyField(FormKind::Comb), below(4),
                                        below(2) ? -1 : 200, -1);
            }};
        return commands[below(std::size(commands))]();
    }

    // These move letters about but keep them all.
    BOOL rearrange() {
        const _LS_OBJID elements[] = {anyElement(), anyElement()}, field = anyField();
        const _LS_OBJID group = anyId([](const auto& at) { return engine::isGroup(*at.node); });
        const RECT place = anyRect();
        const int code = LLC_NEWFIELD + below(10);
        const LLEOutlineNode* outline = editor.GetOutlineManager()->GetOutlineTree();
        const auto anyOf = [&](const LLEOutlineNode* parent) {
            return parent ? parent->GetAt(below(4)) : nullptr;
        };
        // About half the moves are among the top nodes, the others within one of them.
        const LLEOutlineNode* level = below(2) ? outline : anyOf(outline);
        const std::function<BOOL()> commands[] = {
            [&] { return editor.DoCommand(LLC_MERGECELLS); },
            [&] { return editor.DoCommand(LLC_SPLITCELLS); },
            [&] {
                return editor.DoCommand(LLC_CONVERT, below(2) ? LLE_CONVERT_TEXT : LLE_CONVERT_TABLE,
                                        elements, 1);
            },
            [&] { return editor.DoCommand(below(2) ? LLC_FRAME : LLC_COLUMNS, elements, 2); },
            [&] { return editor.DoCommand(LLC_UNGROUP, &group, 1); },
            [&] { return editor.DoCommand(LLC_REORDER, editor.tree().text().body->id, elements, 2); },
            [&] { return editor.DoCommand(LLC_TOPART, LLE_PART_BODY + below(3), elements, 2); },
            [&] { return editor.DoCommand(LLC_OUTLINE, anyOf(level), anyOf(level), below(2)); },
            [&] { return editor.DoCommand(LLC_FIELDORDER, below(2), &field, 1); },
            [&] {
                const _LS_OBJID form = anyField(FormKind::Form);
                return code == LLC_NEWLINE
                           ? editor.DoCommand(code, form, place.left, place.top, place.right, place.top)
                           : editor.DoCommand(code, form, &place, below(3), 2);
            }};
        return commands[below(std::size(commands))]();
    }

    BOOL remove() {
        const _LS_OBJID element = anyElement(), field = anyField();
        const LLETableAttr sizes{.rowHeights = {300}, .columnWidths = {below(500)}};
        const std::function<BOOL()> commands[] = {
            [&] { return editor.DoCommand(LLC_ERASE, &element, 1); },
            [&] { return editor.DoCommand(LLC_CONVERT, LLE_CONVERT_PICTURE, &element, 1); },
            [&] { return editor.DoCommand(LLC_ERASEFIELDS, &field, 1); },
            [&] { return editor.DoCommand(LLC_FIELDTABLE, anyField(FormKind::Table), &sizes); }};
        return commands[below(std::size(commands))]();
    }

    void runOneCommand() {
        selectSomething();
        // Up to three units, fewer at the end: in a text of 10 a start of 9 watches 9 to 10, and
        // 10 watches nothing. The editor knows this range through AddRange and has to move it
        // along with the text.
        watched.start = below(model.size() + 1);
        watched.end = std::min(watched.start + 3, int(model.size()));
        touchedWatched = false;
        const std::u16string before = model, watchedText = editor.tree().string(watched);
        const std::string shown = editor.shown();
        // Holding the root keeps the old page alive, so an equal address later really means the
        // same page.
        const TextRef root = editor.tree().root();
        const auto styles = editor.stored.styles;
        // Of the 40 numbers 14 edit, 15 format, 10 rearrange and only one removes, so that the
        // page is not soon bare.
        const int levels = editor.GetUndoLevels(), kind = below(40);

        const BOOL done = kind < 14 ? editText() : kind < 29 ? format() : kind < 39 ? rearrange() : remove();
        const std::u16string text = editor.GetPageText().text();
        if (!done) {
            // A refused command must leave the very same page object, not just an equal one. The
            // text is compared below all the same, so the model must not have changed either.
            ASSERT_TRUE(editor.tree().root() == root && editor.stored.styles == styles &&
                        editor.GetUndoLevels() == levels);
        }
        if (kind >= 29) {
            // The model does not foresee where letters go. All must be there still, or after a
            // removal none may be new; then the model takes over the engine's text for the next
            // command.
            ASSERT_TRUE(kind == 39 ? std::ranges::includes(sortedLetters(before), sortedLetters(text))
                                   : sortedLetters(before) == sortedLetters(text));
            touchedWatched = text != before;
            model = text;
        }
        ASSERT_EQ(platform::toUtf8(text), platform::toUtf8(model)) << "from " << shown << " by " << kind;
        // The watched range must lie within the page, and if it was not touched it must still
        // cover the same text, wherever that now is.
        ASSERT_EQ(editor.tree().clamped(watched), watched);
        ASSERT_TRUE(touchedWatched || editor.tree().string(watched) == watchedText);
        // A page that changed has to be in the store too, not just in the editor's tree.
        ASSERT_TRUE(editor.tree().root() == root || editor.page().text == editor.tree().root());
    }
};

TEST_P(RandomCommands, MatchTheModelAndAreUndoneAndRedone) {
    editor.SetProperties({inOneFlow ? LLE_PROPERTY_ONEFLOW : 0});
    editor.AddRange(&watched);
    std::vector<std::string> states{dump(editor.tree().root())}; // one for each undo level
    for (int i = 0; i < 200; ++i) {
        ASSERT_NO_FATAL_FAILURE(runOneCommand()) << "command " << i;
        // states[n] is the page at undo level n. A command that adds a level gets a new entry; one
        // that adds none, as it was refused or went into the last level, overwrites the entry of
        // that level.
        states.resize(size_t(editor.GetUndoLevels()) + 1);
        states.back() = dump(editor.tree().root());
    }
    ASSERT_GT(states.size(), 60u);
    for (size_t level = states.size() - 1; level > 0; --level) {
        ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
        ASSERT_TRUE(dump(editor.page().text) == states[level - 1]) << "undone to level " << level - 1;
        editor.selection().GetContext(); // the selection that came back fits the page
    }
    EXPECT_EQ(editor.stored.styles, StyleSheet::standard());
    // After a redo the undo level is the index of the state reached. When nothing is left to redo,
    // the text has to be that of the model, which undoing did not touch.
    while (editor.DoCommand(LLC_REDO))
        ASSERT_TRUE(dump(editor.page().text) == states[size_t(editor.GetUndoLevels())]);
    EXPECT_EQ(editor.GetPageText().text(), model);
}

// The end is left out: seeds 1 to 16, eight of them in one flow.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomCommands, testing::Range(1, 17));

} // namespace
