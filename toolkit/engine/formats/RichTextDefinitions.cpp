/*
 * Turns the tables at the head of a parsed rich text document into maps that are keyed by the
 * numbers the text uses. The constructor settles the document's code page first, because font
 * entries start with it and list texts are decoded with it, then reads fonts, colours, styles and
 * lists. After that nothing changes: the reader asks by number while it walks the text, and a
 * number without an entry gets a default instead of an error.
 */
#include "toolkit/engine/formats/RichTextDefinitions.h"

#include "toolkit/engine/formats/RichTextWords.h"

#include <algorithm>
#include <utility>

namespace engine::rtf {

namespace {

constexpr size_t longestFontName = 100;
constexpr int longestStyleChain = 20; // also ends a circle
constexpr int noStyle = -1;
constexpr char16_t bullet = u'•';

constexpr std::pair<int, int> codePageOfCharacterSet[] = {
    {77, 10000}, {128, 932},  {129, 949},  {134, 936},  {136, 950}, {161, 1253}, {162, 1254}, {163, 1258},
    {177, 1255}, {178, 1256}, {186, 1257}, {204, 1251}, {222, 874}, {238, 1250}, {254, 437},  {255, 850}};
constexpr Meaning codePageOfDocument[] = {{"mac", 10000}, {"pc", 437}, {"pca", 850}};
constexpr Meaning oldStyleKinds[] = {{"pndec", LLE_LIST_DECIMAL},          {"pnlcrm", LLE_LIST_SMALLROMAN},
                                     {"pnucrm", LLE_LIST_CAPITALROMAN},    {"pnlcltr", LLE_LIST_SMALLLETTERS},
                                     {"pnucltr", LLE_LIST_CAPITALLETTERS}, {"pnlvlblt", LLE_LIST_BULLET}};

// \ansicpg wins over the character set words, which only supply the fallback: \pca alone gives
// 850, \pca\ansicpg1252 gives 1252.
int codePageOf(const Item& document) {
    int preset = westernCodePage;
    for (const Meaning& set : codePageOfDocument)
        if (document.word(set.word))
            preset = set.value;
    return document.valueOf("ansicpg", preset);
}

// The last of that name counts.
std::optional<int> lastValue(const Item& group, std::string_view name) {
    std::optional<int> value;
    for (const Item& item : group.items)
        if (item.isWord() && item.text == name)
            value = item.value();
    return value;
}

// Symbol fonts have their bullets at the middle dot or in the private area, where other fonts have none.
int bulletOf(std::u16string_view text) {
    // The upper bound shuts out surrogates and the private area, so a bullet at U+F0B7 becomes the
    // ordinary one, while a hyphen stays a hyphen.
    const bool usable = !text.empty() && text[0] > u' ' && text[0] != 0xB7 && text[0] < 0xD800;
    return usable ? text[0] : bullet;
}

// At most three units are copied and no terminator is written, so the array must be zero before
// the call.
void setAffix(WCHAR (&affix)[4], std::u16string_view text) { text.copy(affix, std::size(affix) - 1); }

int startNumber(int number) { return std::clamp(number, 1, largestListNumber); }

} // namespace

Definitions::Definitions(const Item& document)
    : codePage(codePageOf(document)), defaultFont(document.valueOf("deff")),
      defaultLanguage(languageOf(document.valueOf("deflang"))) {
    for (const Item* table : document.groups("fonttbl"))
        readFonts(*table);
    for (const Item* table : document.groups("colortbl"))
        readColours(*table);
    // A style without \sbasedon gets noStyle as its base, which ends the walk in style(). Font and
    // size stay empty unless the entry sets them, so that style() can tell an inherited format
    // from one of its own.
    for (const Item* sheet : document.groups("stylesheet"))
        for (const Item& entry : sheet->items)
            if (entry.isGroup() && !entry.starred) // the starred ones are not for paragraphs
                styles[entry.valueOf("s")] = {{lastValue(entry, "f"), lastValue(entry, "fs")},
                                              entry.valueOf("sbasedon", noStyle)};
    readLists(document);
}

// Each entry ends with a semicolon, and may or may not be a group of its own.
void Definitions::readFonts(const Item& group) {
    // Stays null until an \f word opens an entry, so what comes before that is ignored. Entries in
    // groups of their own are read by the recursive call with its own `font` and `name`; in a flat
    // table, each \f starts the next entry here.
    Font* font = nullptr;
    std::u16string name;
    for (const Item& item : group.items) {
        if (item.isGroup()) {
            if (!item.starred)
                readFonts(item);
        } else if (item.isWord() && item.text == "f") {
            font = &(fonts[item.value()] = {{}, codePage});
            name.clear();
        } else if (!font) {
            continue;
        } else if (!item.isWord()) {
            // A name can arrive in pieces, so they are joined and the part before the semicolon is
            // taken anew each time. A piece is decoded with the code page known so far, so
            // \fcharset and \cpg count only for text after them.
            name = (name + item.characters(font->codePage)).substr(0, longestFontName);
            if (CString trimmed = name.substr(0, name.find(u';')); !trimmed.Trim().IsEmpty())
                font->attributes.name = trimmed;
        } else if (item.text == "fcharset") {
            for (const auto& [set, page] : codePageOfCharacterSet)
                font->codePage = set == item.value() ? page : font->codePage;
        } else if (item.text == "cpg") {
            font->codePage = item.value();
        } else if (item.text == "fprq") {
            font->attributes.pitch = std::clamp<int>(item.value(), DEFAULT_PITCH, VARIABLE_PITCH);
        } else if (const auto family = valueOf(fontFamilies, item.text)) {
            font->attributes.family = *family;
        }
    }
}

// An entry without components is the automatic colour.
void Definitions::readColours(const Item& group) {
    constexpr Meaning shifts[] = {{"red", 0}, {"green", 8}, {"blue", 16}};
    // Empty and black are different: \red0\green0\blue0; stores 0, while a lone semicolon stores
    // no value, which colour() turns into the caller's automatic colour. \red255\green128\blue0;
    // gives 255 + 128 * 256 = 33023.
    std::optional<COLORREF> colour;
    for (const Item& item : group.items) {
        if (const auto shift = item.isWord() ? valueOf(shifts, item.text) : std::nullopt)
            colour = colour.value_or(0) | COLORREF(std::clamp(item.value(), 0, 255)) << *shift;
        else if (item.kind == Item::Kind::Bytes)
            for (auto entries = std::ranges::count(item.text, ';'); entries > 0; --entries)
                colours.push_back(std::exchange(colour, std::nullopt));
    }
}

// Paragraphs name an override, which names a list and may give its levels other start numbers.
void Definitions::readLists(const Item& document) {
    std::map<int, std::vector<_LS_BULLETS>> byId;
    for (const Item* table : document.groups("listtable"))
        for (const Item* list : table->groups("list")) {
            auto& levels = byId[list->valueOf("listid")];
            for (const Item* level : list->groups("listlevel"))
                if (levels.size() < listLevels)
                    levels.push_back(readListLevel(*level));
        }
    for (const Item* table : document.groups("listoverridetable"))
        for (const Item* use : table->groups("listoverride")) {
            // A copy, so that start numbers changed here leave the list itself and its other
            // overrides alone. An unknown list id yields no levels.
            auto& levels = lists[use->valueOf("ls")] = byId[use->valueOf("listid")];
            const auto changes = use->groups("lfolevel");
            // Changes go by position: the first \lfolevel is for the first level. One without
            // \levelstartat keeps the start that the list gave.
            for (size_t i = 0; i < std::min(changes.size(), levels.size()); ++i)
                levels[i].start = startNumber(changes[i]->valueOf("levelstartat", levels[i].start));
        }
}

_LS_BULLETS Definitions::readListLevel(const Item& level) const {
    const auto format = std::ranges::find(numberFormatOfList, level.valueOf("levelnfc"));
    _LS_BULLETS list{.kind = format == std::end(numberFormatOfList) ? LLE_LIST_DECIMAL
                                                                    : int(format - numberFormatOfList)};

    // The text has its length before it; characters below listLevels stand for the numbers of the levels.
    const auto texts = level.groups("leveltext");
    std::u16string text = texts.empty() ? u"" : texts.front()->characters(codePage);
    // The count drops the closing semicolon: the units 3, '(', 0, ')', ';' become '(', 0, ')'. A
    // count that reaches beyond the end is cut by substr.
    text = text.empty() ? text : text.substr(1, text.front());
    const auto isNumber = [](char16_t unit) { return unit < listLevels; };
    if (list.kind == LLE_LIST_BULLET) {
        list.character = bulletOf(text);
    } else if (list.IsNumbered()) {
        list.start = startNumber(level.valueOf("levelstartat"));
        setAffix(list.before, {text.begin(), std::ranges::find_if(text, isNumber)});
        // The units 0, '.', 1, '.' give nothing before and "." after; what stands between the
        // first and the last number is dropped.
        setAffix(list.after, {std::find_if(text.rbegin(), text.rend(), isNumber).base(), text.end()});
    }
    return list;
}

_LS_BULLETS Definitions::oldStyleList(const Item& group) const {
    const auto textOf = [&](std::string_view name) {
        const auto texts = group.groups(name);
        return texts.empty() ? u"" : texts.front()->characters(codePage);
    };
    _LS_BULLETS list;
    for (const Meaning& kind : oldStyleKinds)
        if (group.word(kind.word) && !group.word("pnlvlcont"))
            list.kind = kind.value;
    if (list.kind == LLE_LIST_BULLET) {
        list.character = bulletOf(textOf("pntxtb"));
    } else if (list.IsNumbered()) {
        list.start = startNumber(group.valueOf("pnstart"));
        setAffix(list.before, textOf("pntxtb"));
        setAffix(list.after, textOf("pntxta"));
    }
    return list;
}

Definitions::Font Definitions::font(int number) const {
    const auto found = fonts.find(number);
    return found == fonts.end() ? Font{{}, codePage} : found->second;
}

COLORREF Definitions::colour(int number, COLORREF automatic) const {
    // A negative number turns into a huge size_t, so one comparison covers both ends.
    return size_t(number) < colours.size() ? colours[size_t(number)].value_or(automatic) : automatic;
}

Definitions::Style Definitions::style(int number) const {
    Style inherited;
    // The nearest style wins, for font and size separately: if style 2 has \fs28 and is based on
    // style 1 with \f3\fs24, the result is font 3 and 28 half points.
    for (int step = 0; step < longestStyleChain && styles.contains(number); ++step) {
        const auto& [own, base] = styles.at(number);
        inherited = {inherited.font ? inherited.font : own.font,
                     inherited.halfPoints ? inherited.halfPoints : own.halfPoints};
        number = base;
    }
    return inherited;
}

_LS_BULLETS Definitions::listLevel(int list, int level) const {
    const auto found = lists.find(list);
    return found != lists.end() && size_t(level) < found->second.size() ? found->second[size_t(level)]
                                                                        : _LS_BULLETS();
}

} // namespace engine::rtf
