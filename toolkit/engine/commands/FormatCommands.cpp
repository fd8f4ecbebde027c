// Formats of letters and paragraphs, and styles.
#include "toolkit/engine/commands/Commands.h"

#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/editing/Context.h"
#include "toolkit/engine/tree/Lists.h"

#include <algorithm>

using namespace store;

namespace engine {

namespace {

// Changes the format of a letter that stands in a paragraph of the given style.
using FormatChange = std::function<void(LLELetterFormat& format, int paragraphStyle)>;

// Works out the new number once for each old one.
class Reformatter {
public:
    explicit Reformatter(FormatChange change) : change(std::move(change)) {}

    int operator()(int number, int paragraphStyle) {
        const auto [entry, isNew] = known.try_emplace({number, paragraphStyle});
        if (isNew) {
            LLELetterFormat format = LLEFormatOf(number);
            change(format, paragraphStyle);
            entry->second = LLEFormatNumber(format);
        }
        return entry->second;
    }
    // Letters first..end of the paragraph, or the paragraph itself when it is empty.
    void apply(Paragraph& paragraph, int first = 0, int end = INT32_MAX) {
        for (int i = std::max(first, 0); i < std::min(end, int(paragraph.letters.size())); ++i)
            paragraph.letters[size_t(i)].format =
                (*this)(paragraph.letters[size_t(i)].format, paragraph.style);
        if (paragraph.letters.empty())
            paragraph.emptyFormat = (*this)(paragraph.emptyFormat, paragraph.style);
    }

private:
    const FormatChange change;
    std::map<std::pair<int, int>, int> known;
};

// The plain format shows all text in one forced format, and it is that which changes there.
void formatLetters(Call& call, const FormatChange& changeFormat) {
    Session& session = call.session;
    if (session.format() == ViewFormat::Plain) {
        LLEGlobals globals = session.globals;
        LLELetterFormat forced{globals.forcedFont, globals.forcedFormat};
        changeFormat(forced, 0);
        globals.forcedFont = forced.font;
        globals.forcedFormat = forced.character;
        session.owner.SetGlobals(globals);
        return;
    }
    Reformatter reformat(changeFormat);
    const Selection& selection = session.selection();
    if (selection.type == LLE_SELECTION_CARET)
        session.typingFormat =
            reformat(session.typingFormat.value_or(modelLetter(session.tree(), selection.range).format),
                     session.tree().paragraphAt(selection.range.start).paragraph->style);
    call.edit([&](Change& change) {
        for (const LLERange range : selection.ranges(session.tree()))
            change.changeParagraphs(range, [&](Paragraph& paragraph, const ParagraphPlace& place) {
                reformat.apply(paragraph, range.start - place.start, range.end - place.start);
            });
    });
}

// The paragraphs of the ranges, and the one that a person sees right below them.
std::vector<ParagraphPlace> placesAt(const Change& change, const std::vector<LLERange>& ranges) {
    const PageTree& tree = change.tree();
    std::vector<ParagraphPlace> places;
    for (const LLERange& range : ranges)
        std::ranges::copy(tree.paragraphsIn(range), std::back_inserter(places));
    const ParagraphPlace *last = &tree.paragraphAt(ranges.back().end), *next = last + 1;
    if (last->separator && (next->box == last->box || (change.inOneFlow && !next->table && !last->table)))
        places.push_back(*next);
    return places;
}

// Chooses the list of paragraphs that get that format: their own if it stays as it is; with a start number
// one that begins so further down, without one the last before them that looks like it; else a new one.
void chooseList(Change& change, const std::vector<ParagraphPlace>& places, _LS_BULLETS& given) {
    const auto isAlike = [&](const ParagraphPlace& place) {
        return looksAlike(given, place.paragraph->format.bullets);
    };
    const auto item = std::ranges::find_if(places, isAlike);
    given.character = 0;
    if (item != places.end() && given.start == reportedFormat(*item).bullets.start &&
        (given.start > 0 || item == places.begin()))
        return joinList(given, item->paragraph->format.bullets);
    const int first = change.tree().paragraphIndexAt(places.front().start);
    const auto before = std::span(change.tree().paragraphs()).first(size_t(first));
    const auto last = std::find_if(before.rbegin(), before.rend(), isAlike);
    if (given.start == 0 && last != before.rend())
        return joinList(given, last->paragraph->format.bullets);
    given.start = std::max(given.start, 1);
    given.character = -change.newId().second;
}

// `list`: the list format that they get. The items that count on behind them go along into another list.
void formatParagraphs(Call& call, const std::function<void(Paragraph&)>& changeParagraph,
                      _LS_BULLETS* list = nullptr) {
    call.edit([&](Change& change) {
        const std::vector<LLERange> ranges = call.session.selection().paragraphRanges(call.session.tree());
        if (ranges.empty()) // only pictures or lines are selected
            return;
        _LS_BULLETS former;
        if (list && list->IsNumbered()) {
            former = change.tree().paragraphAt(ranges.back().end).paragraph->format.bullets;
            chooseList(change, placesAt(change, ranges), *list);
        }
        for (const LLERange& range : ranges)
            change.changeParagraphs(
                range, [&](Paragraph& paragraph, const ParagraphPlace&) { changeParagraph(paragraph); });
        if (former.IsNumbered() && looksAlike(former, *list))
            change.changeParagraphs({ranges.back().end + 1, change.tree().length()},
                                    [&](Paragraph& item, const ParagraphPlace&) {
                                        if (isSameList(item.format.bullets, former))
                                            joinList(item.format.bullets, *list);
                                    });
    });
}

// ---- what styles ask for ----

LLEParaFormat formatOf(const StyleSheet& sheet, int paragraphStyle) {
    LLEParaFormat format;
    if (const LLEParaStyle* style = sheet.paragraph(paragraphStyle))
        format.CopyEx(style->format);
    return format;
}

// The rest stays: an italic style makes large text no smaller.
void takeWhatItNames(LLELetterFormat& format, const LLECharStyle& style) {
    format.character.CopyEx(style.format);
    if (!style.font.name.IsEmpty())
        format.font = style.font;
}

// A character style other than the default one goes before the paragraph's.
LLELetterFormat formatOf(const StyleSheet& sheet, int paragraphStyle, int characterStyle) {
    const LLEParaStyle* paragraph = sheet.paragraph(paragraphStyle);
    LLELetterFormat format{.style = characterStyle};
    for (const LLECharStyle* style : {paragraph ? &paragraph->character : nullptr,
                                      characterStyle ? sheet.character(characterStyle) : nullptr})
        if (style)
            takeWhatItNames(format, *style);
    return format;
}

// Only that in which two styles differ is taken over, so that a bold word in a changed style stays bold, also
// when that becomes italic.
void takeDifferences(LLELetterFormat& format, const LLELetterFormat& from, const LLELetterFormat& to) {
    const int own = format.character.style, changed = from.character.style ^ to.character.style;
    format.character.CopyEx(to.character, ~from.character.Differences(to.character));
    format.character.style = (own & ~changed) | (to.character.style & changed);
    if (from.font != to.font)
        format.font = to.font;
}

void restyle(PageEditor& editor, const StyleSheet& from, const StyleSheet& to) {
    Reformatter reformat([&](LLELetterFormat& format, int paragraphStyle) {
        takeDifferences(format, formatOf(from, paragraphStyle, format.style),
                        formatOf(to, paragraphStyle, format.style));
    });
    editor.changeParagraphs({0, editor.tree().length()}, [&](Paragraph& paragraph, const ParagraphPlace&) {
        const LLEParaFormat wanted = formatOf(to, paragraph.style);
        paragraph.format.CopyEx(wanted, ~wanted.Differences(formatOf(from, paragraph.style)));
        reformat.apply(paragraph);
    });
}

// ---- the style sheet ----

bool isValid(const LLECharStyle& style) { return style.format.IsValid(); }
bool isValid(const LLEParaStyle& style) { return style.format.IsValid() && isValid(style.character); }

template <class Style>
void requireUsable(const Style& style, const std::vector<Style>& styles) {
    require(isValid(style) && !style.name.IsEmpty());
    for (const Style& other : styles)
        require(other.id == style.id || other.name.CompareNoCase(style.name) != 0);
}

template <class Style>
void addStyle(Call& call, std::vector<Style> StyleSheet::*list) {
    auto sheet = std::make_shared<StyleSheet>(*call.session.styles());
    Style style = call.record<Style>();
    style.id = 0;
    for (const Style& other : *sheet.*list) {
        require(other.id < INT32_MAX);
        style.id = std::max(style.id, other.id + 1);
    }
    requireUsable(style, *sheet.*list);
    (*sheet.*list).push_back(style);
    call.edit([&](Change& change) { change.styles = sheet; });
}

template <class Style>
StyleSheet withEditedStyle(Call& call, std::vector<Style> StyleSheet::*list) {
    StyleSheet sheet = *call.session.styles();
    const auto old = std::ranges::find(sheet.*list, call.number(), &Style::id);
    require(old != (sheet.*list).end());
    Style style = call.record<Style>();
    style.id = old->id;
    requireUsable(style, sheet.*list);
    *old = style;
    return sheet;
}

// The text of every page follows.
void replaceSheet(Call& call, const StyleSheet& sheet) {
    const Session& session = call.session;
    const auto old = session.styles();
    require(session.document());
    if (sheet == *old)
        return;
    call.edit([&](Change& change) {
        change.styles = std::make_shared<StyleSheet>(sheet);
        const PageList pages = session.document()->pages;
        for (size_t i = 0; i < pages.size(); ++i) {
            require(session.reportProgress(int(i * 100 / pages.size())));
            if (pages[i] == session.page() || !pages[i]->text)
                continue;
            NodeIds none;
            PageEditor editor(PageTree(pages[i]->text), none);
            restyle(editor, *old, sheet);
            if (editor.tree().root() != pages[i]->text)
                change.otherPages.push_back(
                    {pages[i]->id, pages[i]->text, editor.tree().root(), pages[i]->poses.present()});
        }
        restyle(change, *old, sheet);
    });
}

// A style that was just added has not been told its id, so the name goes first.
template <class Style>
int idOf(const Style& given, const std::vector<Style>& styles) {
    auto style = std::ranges::find(styles, given.name, &Style::name);
    if (given.name.IsEmpty())
        style = std::ranges::find(styles, given.id, &Style::id);
    require(style != styles.end());
    return style->id;
}

} // namespace

void setFont(Call& call) {
    const auto& font = call.record<LLEFontAttr>();
    require(!font.name.IsEmpty());
    formatLetters(call, [&](LLELetterFormat& format, int) { format.font = font; });
}

void setCharFormat(Call& call) {
    const auto& given = call.record<LLECharFormat>();
    require(given.IsValid());
    formatLetters(call, [&](LLELetterFormat& format, int) { format.character.CopyEx(given); });
}

void setStyleBit(Call& call) {
    const int bit = call.number(LLE_STYLE_BOLD, LLE_STYLE_ITALIC);
    const bool on = call.number();
    formatLetters(call, [&](LLELetterFormat& format, int) {
        format.character.style = on ? format.character.style | bit : format.character.style & ~bit;
    });
}

void setParaFormat(Call& call) {
    LLEParaFormat given = call.record<LLEParaFormat>();
    require(given.IsValid());
    std::ranges::stable_sort(given.tabs, {}, &LLETab::position);
    formatParagraphs(
        call,
        [&](Paragraph& paragraph) {
            paragraph.format.CopyEx(given);
            require(paragraph.format.IsValid()); // its own indents may have added up
        },
        given.mask & LLE_PARA_BULLETS ? &given.bullets : nullptr);
}

// Takes back what the former style asked for. The default style, given to letters that have no other, takes
// back their own formats, too.
void applyCharStyle(Call& call) {
    const auto sheet = call.session.styles();
    const int id = idOf(call.record<LLECharStyle>(), sheet->characters);
    formatLetters(call, [&](LLELetterFormat& format, int paragraphStyle) {
        const int language = format.character.language;
        const LLELetterFormat wanted = formatOf(*sheet, paragraphStyle, id);
        if (id == 0 && format.style == 0) {
            format = wanted;
        } else {
            takeDifferences(format, formatOf(*sheet, paragraphStyle, format.style), wanted);
            format.style = id;
            if (id != 0)
                takeWhatItNames(format, *sheet->character(id));
        }
        if (format.character.language == LLE_NO_LANGUAGE)
            format.character.language = language;
    });
}

// The style's font and size always count: recognised text has its own although it is in the normal style.
void applyParaStyle(Call& call) {
    const auto sheet = call.session.styles();
    const int id = idOf(call.record<LLEParaStyle>(), sheet->paragraphs);
    const LLECharStyle& letters = sheet->paragraph(id)->character;
    Reformatter reformat([&](LLELetterFormat& format, int formerStyle) {
        const LLELetterFormat wanted = formatOf(*sheet, id, format.style);
        takeDifferences(format, formatOf(*sheet, formerStyle, format.style), wanted);
        if (!letters.font.name.IsEmpty())
            format.font = wanted.font;
        if (letters.format.mask & LLE_CHAR_SIZE)
            format.character.size = wanted.character.size;
    });
    formatParagraphs(call, [&](Paragraph& paragraph) {
        reformat.apply(paragraph);
        const _LS_BULLETS list = paragraph.format.bullets;
        paragraph.format = formatOf(*sheet, id);
        if (list.IsNumbered() && looksAlike(list, paragraph.format.bullets)) // it stays an item of that
            joinList(paragraph.format.bullets, list);
        paragraph.style = id;
    });
    call.session.typingFormat.reset();
}

void addCharStyle(Call& call) { addStyle(call, &StyleSheet::characters); }
void addParaStyle(Call& call) { addStyle(call, &StyleSheet::paragraphs); }
void editParaStyle(Call& call) { replaceSheet(call, withEditedStyle(call, &StyleSheet::paragraphs)); }

void editCharStyle(Call& call) {
    const auto old = call.session.styles();
    StyleSheet sheet = withEditedStyle(call, &StyleSheet::characters);
    for (LLEParaStyle& style : sheet.paragraphs)
        if (const LLECharStyle* named = old->character(style.character.id);
            named && named->name == style.character.name)
            if (const LLECharStyle& now = *sheet.character(named->id); now != *named)
                style.character = now;
    replaceSheet(call, sheet);
}

} // namespace engine
