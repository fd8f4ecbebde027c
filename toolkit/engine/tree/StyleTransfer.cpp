/*
 * Moves text between documents by renumbering its styles for the target's sheet. adopted walks the
 * paragraphs and asks paragraphStyle and letterFormat for the new numbers; these keep their
 * answers in maps, and place finds or adds a style the first time. Since `to` is replaced whenever
 * a style is added, sheet() is complete only after the texts were adopted. Two free functions
 * compare sheets with each other or with the styles a text uses.
 */
#include "toolkit/engine/tree/StyleTransfer.h"

#include "toolkit/engine/tree/PageEditor.h"

#include <algorithm>

using namespace store;

namespace engine {

namespace {

template <class Style>
const Style* named(const std::vector<Style>& styles, const CString& name) {
    // Names that differ only in case count as equal.
    const auto found =
        std::ranges::find_if(styles, [&](const Style& style) { return style.name.CompareNoCase(name) == 0; });
    return found == styles.end() ? nullptr : &*found;
}

template <class Style>
bool namesAll(const std::vector<Style>& styles, const std::vector<Style>& others) {
    return std::ranges::all_of(styles, [&](const Style& style) {
        // The number must agree too, since text refers to its styles by number alone.
        const Style* const other = named(others, style.name);
        return other && other->id == style.id;
    });
}

} // namespace

template <class Style>
int StyleTransfer::place(Style style, std::vector<Style> StyleSheet::*list) {
    const CString name = style.name;
    const std::vector<Style>& styles = *to.*list;
    // If "Body" is taken by another format, "Body 2" is tried, then "Body 3", built from the first
    // name each time. An equal style met on the way is used again, so a repeated transfer adds
    // nothing.
    for (int number = 2; const Style* other = named(styles, style.name); ++number) {
        // Number and name are taken over first so that they can't make the comparison fail.
        style.id = other->id;
        style.name = other->name;
        if (style == *other)
            return other->id;
        style.name = CString(platform::format(u"%s %d", {name.GetString(), number}));
    }
    // The lowest free number: 3 if 1, 2 and 4 are taken. 0 is left out because it means no style.
    for (style.id = 1; std::ranges::count(styles, style.id, &Style::id) > 0;)
        ++style.id;
    // A copy is extended because others may hold the old sheet. `styles` still refers to that one
    // and mustn't be used after the exchange.
    const auto extended = std::make_shared<StyleSheet>(*to);
    ((*extended).*list).push_back(style);
    to = extended;
    return style.id;
}

int StyleTransfer::characterStyle(int id) {
    // An id that the source doesn't know keeps the 0 entered here.
    const auto [entry, isNew] = characterStyles.try_emplace(id, 0);
    if (const LLECharStyle* const style = isNew ? from->character(id) : nullptr)
        entry->second = place(*style, &StyleSheet::characters);
    return entry->second;
}

int StyleTransfer::paragraphStyle(int id) {
    const auto [entry, isNew] = paragraphStyles.try_emplace(id, 0);
    if (const LLEParaStyle* const own = isNew ? from->paragraph(id) : nullptr) {
        LLEParaStyle style = *own;
        // Its letters may be in a character style, which then comes along.
        if (const LLECharStyle* const letters = from->character(style.character.id);
            letters && *letters == style.character && letters->id != 0)
            style.character = *to->character(characterStyle(letters->id));
        entry->second = place(style, &StyleSheet::paragraphs);
    }
    return entry->second;
}

int StyleTransfer::letterFormat(int number) {
    const auto [entry, isNew] = letterFormats.try_emplace(number, number);
    if (isNew) {
        LLELetterFormat format = LLEFormatOf(number);
        format.style = characterStyle(format.style);
        entry->second = LLEFormatNumber(format);
    }
    return entry->second;
}

TextRef StyleTransfer::adopted(const TextRef& text) {
    // With equal sheets the numbers are right already, and the same text goes back, not a copy.
    if (!text || from == to || *from == *to)
        return text;
    NodeIds none;
    PageEditor editor(PageTree(text), none);
    editor.changeParagraphs({0, editor.tree().length()},
                            [&](Paragraph& paragraph, const ParagraphPlace& place) {
                                paragraph.style = paragraphStyle(paragraph.style);
                                paragraph.emptyFormat = letterFormat(paragraph.emptyFormat);
                                for (LLELetter& letter : paragraph.letters)
                                    letter.format = letterFormat(letter.format);
                            });
    return editor.tree().root();
}

bool namesStylesOf(const StyleSheet& sheet, const StyleSheet& other) {
    return namesAll(sheet.characters, other.characters) && namesAll(sheet.paragraphs, other.paragraphs);
}

bool losesStyle(const PageText& text, const StyleSheet& former, const StyleSheet& next) {
    // The text is walked only when one of the lists got shorter.
    if (former.characters.size() <= next.characters.size() &&
        former.paragraphs.size() <= next.paragraphs.size())
        return false;
    // A number that the former sheet didn't know either is no loss.
    const auto isLost = [&](const LLELetter& letter) {
        const int style = LLEFormatOf(letter.format).style;
        return former.character(style) && !next.character(style);
    };
    return std::ranges::any_of(PageTree(text).paragraphs(), [&](const ParagraphPlace& place) {
        const int style = place.paragraph->style;
        return (former.paragraph(style) && !next.paragraph(style)) ||
               std::ranges::any_of(place.paragraph->letters, isLost);
    });
}

} // namespace engine
