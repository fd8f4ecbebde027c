/*
 * Applies one control word at a time to the running formats of the letters and of the paragraph.
 * Both apply() methods return false for a word that is not theirs, which lets the reader offer it
 * to the letters, then to the paragraph, then to the table. Colours and styles are looked up in
 * the definitions at once, while the font stays a number. Sizes and lengths are clamped before
 * they are stored or multiplied.
 */
#include "toolkit/engine/formats/RichTextState.h"

#include "toolkit/engine/formats/RichTextWords.h"

#include <algorithm>

namespace engine::rtf {

namespace {

constexpr int defaultHalfPoints = 24, mostHalfPoints = 3276;
constexpr int twipsOfQuarterPoint = 5;
constexpr int mostPercent = 600;
constexpr size_t mostTabs = 64;

int sizeOf(int halfPoints) { return std::clamp(halfPoints, 2, mostHalfPoints) * hundredthsOfHalfPoint; }
int offsetOf(const Item& word) { return std::clamp(word.value(), -longestLength, longestLength); }

// Indents may be negative, the space before and after a paragraph may not: \fi-360 stays -360,
// \sb-100 becomes 0.
struct LengthWord {
    std::string_view word;
    int LLEParaFormat::*length;
    int least;
};
constexpr LengthWord lengthWords[] = {{"fi", &LLEParaFormat::firstLine, -longestLength},
                                      {"li", &LLEParaFormat::left, -longestLength},
                                      {"ri", &LLEParaFormat::right, -longestLength},
                                      {"sb", &LLEParaFormat::before, 0},
                                      {"sa", &LLEParaFormat::after, 0}};

constexpr Meaning styleBits[] = {{"b", LLE_STYLE_BOLD}, {"i", LLE_STYLE_ITALIC}};

} // namespace

LetterState::LetterState(const Definitions& definitions)
    : font(definitions.defaultFont), format{.size = sizeOf(defaultHalfPoints),
                                            .language = definitions.defaultLanguage} {}

bool LetterState::apply(const Item& word, const Definitions& definitions) {
    const std::string_view name = word.text;
    if (name == "plain") {
        *this = LetterState(definitions);
    } else if (name == "s") {
        // Only font and size are taken from a style; what it leaves open keeps the value from
        // before this word.
        const Definitions::Style style = definitions.style(word.value());
        font = style.font.value_or(font);
        format.size = style.halfPoints ? sizeOf(*style.halfPoints) : format.size;
    } else if (name == "f") {
        font = word.value();
    } else if (name == "fs") {
        format.size = sizeOf(word.parameter.value_or(defaultHalfPoints));
    } else if (const auto bit = valueOf(styleBits, name)) {
        format.style = word.isOn() ? format.style | *bit : format.style & ~*bit;
    } else if (const auto underline = valueOf(underlines, name)) {
        format.underline = word.isOn() ? *underline : LLE_UNDERLINE_NONE;
    } else if (const auto position = valueOf(positions, name)) {
        format.position = word.isOn() ? *position : LLE_POSITION_NORMAL;
    } else if (name == "strike" || name == "striked") {
        format.strikeOut = word.isOn();
    } else if (name == "scaps") {
        format.smallCapitals = word.isOn();
    } else if (name == "cf") {
        format.textColour = int(definitions.colour(word.value(), LLE_COLOUR_AUTO));
    } else if (name == "chcbpat" || name == "highlight" || name == "cb") {
        // Number 0 means no background, even if the colour table defines a colour there.
        format.background =
            int(word.value() ? definitions.colour(word.value(), LLE_COLOUR_NONE) : LLE_COLOUR_NONE);
    } else if (name == "lang") {
        format.language = languageOf(word.value());
    } else if (name == "expndtw" || name == "expnd") {
        // \expnd counts in quarter points and \expndtw in twips: \expnd4 gives 4 * 5 = 20 twips.
        format.spacing = offsetOf(word) * (name == "expnd" ? twipsOfQuarterPoint : 1);
    } else if (name == "charscalex") {
        format.scale = 10 * std::clamp(word.value(), 1, mostPercent);
    } else if (name == "caps" || name == "v" || name == "deleted") {
        (name == "caps" ? capitals : name == "v" ? hidden : deleted) = word.isOn();
    } else {
        return false;
    }
    return true;
}

bool ParagraphState::apply(const Item& word) {
    const std::string_view name = word.text;
    const auto length = std::ranges::find(lengthWords, name, &LengthWord::word);
    if (name == "pard") {
        *this = {};
    } else if (length != std::end(lengthWords)) {
        format.*length->length = std::max(offsetOf(word), length->least);
    } else if (const auto alignment = valueOf(alignments, name)) {
        format.alignment = *alignment;
    } else if (name == "sl") {
        // \sl and \slmult may come in either order, so the raw number is kept and the spacing is
        // worked out anew after each of them.
        lineSpacing = offsetOf(word);
        updateLineSpacing();
    } else if (name == "slmult") {
        spacingIsMultiple = word.isOn();
        updateLineSpacing();
    } else if (const auto type = valueOf(tabTypes, name)) {
        // Type and leader come before the \tx that they belong to, and wait in nextTab until it
        // takes them.
        nextTab.type = *type;
    } else if (const auto leader = valueOf(tabLeaders, name)) {
        nextTab.leader = *leader;
    } else if (name == "tx") {
        nextTab.position = offsetOf(word);
        // A tab at the same position is replaced, and the insertion keeps the tabs sorted. Once
        // there are 64, a further one is dropped, but nextTab is cleared all the same, so its type
        // does not pass to the next tab.
        std::erase_if(format.tabs, [&](const LLETab& tab) { return tab.position == nextTab.position; });
        if (format.tabs.size() < mostTabs)
            format.tabs.insert(std::ranges::upper_bound(format.tabs, nextTab.position, {}, &LLETab::position),
                               nextTab);
        nextTab = {};
    } else if (name == "ls") {
        list = word.value();
    } else if (name == "ilvl") {
        // ListCounter and listLevel() use the level as an index, so it has to stay within the
        // range here.
        listLevel = std::clamp(word.value(), 0, int(listLevels) - 1);
    } else if (name == "intbl") {
        inTable = true;
    } else {
        return false;
    }
    return true;
}

void ParagraphState::updateLineSpacing() {
    LLELineSpacing& spacing = format.lineSpacing;
    // A negative \sl is an exact height: -300 gives exactly 300. A positive one without \slmult is
    // a minimum. What is left is 0, which is single, or a multiple of singleLine: one and a
    // quarter times that gives LLE_SPACING_MULTIPLE with 125.
    if (lineSpacing < 0)
        spacing = {LLE_SPACING_EXACTLY, -lineSpacing};
    else if (lineSpacing > 0 && !spacingIsMultiple)
        spacing = {LLE_SPACING_ATLEAST, lineSpacing};
    else if (lineSpacing == 0 || lineSpacing == singleLine)
        spacing = {LLE_SPACING_SINGLE};
    else if (lineSpacing == singleLine * 3 / 2)
        spacing = {LLE_SPACING_ONEANDAHALF};
    else if (lineSpacing == singleLine * 2)
        spacing = {LLE_SPACING_DOUBLE};
    else
        spacing = {LLE_SPACING_MULTIPLE, 0, MulDiv(lineSpacing, 100, singleLine)};
}

} // namespace engine::rtf
