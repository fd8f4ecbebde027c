// Pictures, lines and fields that are selected without any text, as when the mouse was dragged from one to
// the next: no command may touch the text beside them.
#include "tests/toolkit/engine/editing/Editor.h"

using namespace store;

namespace {

// A command that returns TRUE with typed set must leave the old text with typed put in, where ""
// means that nothing comes instead. If it is refused, or typed is unset, the tree must be the one
// from before.
struct Command {
    const char* name;
    std::function<BOOL(Editor&)> run;
    std::optional<std::string> typed = {}; // it takes the place of the elements; unset: they stay
};

// The attribute structures are static because the commands keep only their addresses and run after
// this function has returned.
const std::vector<Command>& commands() {
    static const LLEFontAttr font{u"Arial"};
    static const LLECharFormat bold{.mask = LLE_CHAR_STYLE, .style = LLE_STYLE_BOLD};
    static const LLEParaFormat centred{.mask = LLE_PARA_ALIGNMENT, .alignment = LLE_ALIGN_CENTRE},
        bullets{.mask = LLE_PARA_BULLETS, .bullets = {.kind = LLE_LIST_BULLET}},
        numbers{.mask = LLE_PARA_BULLETS, .bullets = {.kind = LLE_LIST_DECIMAL, .start = 1}};
    static const LLEParaStyle heading{.name = u"Heading", .format = centred};
    static const LLECharStyle strong{.name = u"Strong", .format = bold};
    static const LLEBorderAttr border{.changed = LLE_BORDER_FILL, .fill = RGB(9, 9, 9)};
    static const LLETableAttr sizes{.rowHeights = {300}, .columnWidths = {500}};
    static const LLECrossRefAttr link{.address = u"there"};
    static const std::string richText = "{\\rtf1 new}";
    // The arguments are captured by value, so a pointer stays a pointer and what it points to has
    // to live as long as the command.
    const auto send = [](auto... arguments) {
        return [=](Editor& editor) { return editor.DoCommand(arguments...); };
    };
    // LLE_KEYSTATE_KEY marks the code as a key. The letter x below goes through the same LLC_TYPE
    // without that bit.
    const auto key = [&](int code, int state = 0) { return send(LLC_TYPE, code, state | LLE_KEYSTATE_KEY); };
    static const std::vector<Command> all{
        {"font", send(LLC_FONT, &font)},
        {"character format", send(LLC_CHARFORMAT, &bold)},
        {"bold", send(LLC_STYLEBIT, LLE_STYLE_BOLD, TRUE)},
        {"centred", send(LLC_PARAFORMAT, &centred)},
        {"bullets", send(LLC_PARAFORMAT, &bullets)},
        {"numbering", send(LLC_PARAFORMAT, &numbers)},
        {"paragraph style", [](Editor& editor) { return editor.DoCommand(LLC_PARASTYLE, &heading); }},
        {"character style", [](Editor& editor) { return editor.DoCommand(LLC_CHARSTYLE, &strong); }},
        {"cell borders", send(LLC_BORDERS, &border)},
        {"table size", send(LLC_TABLESIZE, &sizes)},
        {"merge", send(LLC_MERGECELLS)},
        {"split", send(LLC_SPLITCELLS)},
        {"cell alignment", send(LLC_CELLALIGN, LLE_CELL_BOTTOM)},
        {"link", send(LLC_LINK, &link)},
        {"no link", send(LLC_UNLINK)},
        {"mark", send(LLC_MARK, LLE_MARK_REDACTION)},
        {"redact", send(LLC_REDACT, LLE_REDACT_SELECTION)},
        {"redact as listed", send(LLC_REDACT, LLE_REDACT_LISTED)},
        {"correct", send(LLC_CORRECT, u"other")},
        {"delete", send(LLC_DELETE), ""},
        {"Backspace", key(LLE_KEY_BACKSPACE), ""},
        {"Delete", key(LLE_KEY_DELETE), ""},
        {"Ctrl+Delete", key(LLE_KEY_DELETE, LLE_KEYSTATE_CONTROL), ""},
        {"Enter", key(LLE_KEY_ENTER), "\n"},
        {"letter", send(LLC_TYPE, int('x'), LLE_KEYSTATE_OVERTYPE), "x"},
        {"text", send(LLC_TEXT, u"new", 3), "new"},
        {"rich text", send(LLC_RTF, richText.data(), int(richText.size())), "new"}};
    return all;
}

TextRef pageOf(std::string_view nodes) {
    PageDraft draft;
    int top = 0;
    for (const char node : nodes) {
        // The initializers run from left to right, so top has already grown when the bottom edge
        // is computed: the first node lies from 2000 to 3000, the second from 4000 to 5000, and
        // none overlap.
        const RECT place{1000, top += 2000, 9000, top + 1000};
        if (node == 'P')
            draft.picture(place);
        else if (node == 'L')
            draft.rule({place.left, place.top, place.right, place.top + 20});
        else
            draft.text(place, u"some text\nmore");
    }
    return draft.finish();
}

// Collects the places where a selection can start or end: pictures, rule lines and check boxes,
// then the objects at both ends of each paragraph. A selection from a paragraph's end onto an
// element may still hold no text.
std::vector<LLEObject> elementsAndLetters(const Editor& editor) {
    std::vector<LLEObject> objects;
    for (const engine::NodePlace& place : editor.tree().nodes())
        if (place.node->kind == LayoutKind::Picture || place.node->kind == LayoutKind::RuleLine ||
            place.node->field == FormKind::CheckBox)
            objects.push_back(
                {place.node->kind == LayoutKind::Picture ? LLE_OBJECT_PICTURE : LLE_OBJECT_FIELD, 0, 0,
                 place.node->id.second});
    for (const engine::ParagraphPlace& place : editor.tree().paragraphs())
        for (const int position : {place.start, place.end()})
            objects.push_back(editor.tree().objectAt(position));
    return objects;
}

// The text without what was typed, behind which the caret stands.
std::string without(const Editor& editor, const std::string& typed) {
    // With "new" typed and the caret at 5, the letters from 2 to 5 are checked and taken out. The
    // clamp to 0 keeps a caret too near the start from becoming a huge size_t, on which substr
    // would throw.
    const int caret = editor.session().selection().range.start, count = int(typed.size());
    std::string text = editor.text();
    EXPECT_EQ(text.substr(size_t(std::max(caret - count, 0)), typed.size()), typed);
    return text.erase(size_t(std::max(caret - count, 0)), typed.size());
}

} // namespace

TEST(SelectedElements, LeaveTheTextBesideThemAlone) {
    int tried = 0;
    for (const TextRef& page : {pageOf("PLT"), pageOf("TPL"), pageOf("TPLT"), pageOf("PL"), mixedPage()})
        for (const DWORD format : {0u, 0x10u, 0x30u}) {
            Editor editor({page});
            const LLEParaStyle heading{.name = u"Heading", .format = {.alignment = LLE_ALIGN_CENTRE}};
            const LLECharStyle strong{.name = u"Strong", .format = {.style = LLE_STYLE_BOLD}};
            ASSERT_TRUE(editor.DoCommand(LLC_ADDPARASTYLE, &heading) &&
                        editor.DoCommand(LLC_ADDCHARSTYLE, &strong));
            LLEProperties properties = editor.GetProperties();
            // Both bits are cleared first, so that the round with 0 runs with neither, whatever
            // the editor starts with.
            properties.flags = (properties.flags & ~0x30u) | format;
            editor.SetProperties(properties);
            // Taken after the styles were added and the properties set: this is the state each
            // command starts from and each undo must return to.
            const TextRef former = editor.tree().root();
            const std::string words = editor.text();
            const std::vector<LLEObject> objects = elementsAndLetters(editor);
            for (const LLEObject& anchor : objects)
                for (const LLEObject& cursor : objects)
                    for (const Command& command : commands()) {
                        ASSERT_TRUE(editor.selection().SetRange(anchor, cursor));
                        // The break leaves only the loop over the commands. Whether a pair holds
                        // text doesn't depend on the command, so the next pair is taken.
                        if (editor.selection().GetType() == LLE_SELECTION_CARET ||
                            !editor.selection().GetText().IsEmpty())
                            break;
                        ++tried;
                        editor.selection().GetContext();
                        const BOOL done = command.run(editor);
                        editor.selection().GetContext();
                        if (done && command.typed)
                            EXPECT_EQ(without(editor, *command.typed), words) << command.name;
                        else
                            EXPECT_TRUE(editor.tree().root() == former) << command.name;
                        // Undo only where the tree has changed, as after a command without effect
                        // it could take back an earlier step instead.
                        if (editor.tree().root() != former)
                            ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
                        ASSERT_TRUE(editor.tree().root() == former) << command.name;
                    }
        }
    // Guards against passing because the pairs were skipped: with 27 commands for each pair, more
    // than 1000 tries need at least 38 selections without text.
    EXPECT_GT(tried, 1000);
}
