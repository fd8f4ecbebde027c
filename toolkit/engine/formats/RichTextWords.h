// The control words of rich text that stand for a value of ours, for the writer and the reader. The writer
// uses the first word that has a value.
#pragma once

#include "platform/gdi/Font.h"
#include "toolkit/store/PageText.h"

#include <optional>
#include <span>
#include <string_view>

namespace engine::rtf {

struct Meaning {
    std::string_view word;
    int value;
};
using Meanings = std::span<const Meaning>;

// Compares whole words and heeds case. Several words may share one value, so the reader
// understands more words than the writer uses.
constexpr std::optional<int> valueOf(Meanings meanings, std::string_view word) {
    for (const Meaning& meaning : meanings)
        if (meaning.word == word)
            return meaning.value;
    return std::nullopt;
}
// Empty for a value without a word.
constexpr std::string_view wordOf(Meanings meanings, int value) {
    for (const Meaning& meaning : meanings)
        if (meaning.value == value)
            return meaning.word;
    return {};
}

// The parser takes an escaped backslash or brace as a byte before it looks here, so those three
// entries serve the writer, which must not put them out bare.
inline constexpr Meaning characters[] = {{"tab", u'\t'},        {"~", 0xA0},        {"-", LLE_SOFT_HYPHEN},
                                         {"_", 0x2011},         {"\\", u'\\'},      {"{", u'{'},
                                         {"}", u'}'},           {"endash", 0x2013}, {"emdash", 0x2014},
                                         {"lquote", 0x2018},    {"rquote", 0x2019}, {"ldblquote", 0x201C},
                                         {"rdblquote", 0x201D}, {"bullet", 0x2022}, {"enspace", 0x2002},
                                         {"emspace", 0x2003}};

inline constexpr Meaning fontFamilies[] = {
    {"fnil", FF_DONTCARE}, {"froman", FF_ROMAN}, {"fswiss", FF_SWISS}, {"fmodern", FF_MODERN}};

inline constexpr Meaning underlines[] = {{"ul", LLE_UNDERLINE_SINGLE},   {"uldb", LLE_UNDERLINE_DOUBLE},
                                         {"ulnone", LLE_UNDERLINE_NONE}, {"ulw", LLE_UNDERLINE_SINGLE},
                                         {"uld", LLE_UNDERLINE_SINGLE},  {"uldash", LLE_UNDERLINE_SINGLE},
                                         {"ulth", LLE_UNDERLINE_SINGLE}, {"ulwave", LLE_UNDERLINE_SINGLE}};

inline constexpr Meaning positions[] = {{"sub", LLE_POSITION_SUBSCRIPT},
                                        {"super", LLE_POSITION_SUPERSCRIPT},
                                        {"nosupersub", LLE_POSITION_NORMAL},
                                        {"dn", LLE_POSITION_SUBSCRIPT},
                                        {"up", LLE_POSITION_SUPERSCRIPT}};

inline constexpr Meaning alignments[] = {
    {"ql", LLE_ALIGN_LEFT}, {"qc", LLE_ALIGN_CENTRE}, {"qr", LLE_ALIGN_RIGHT}, {"qj", LLE_ALIGN_JUSTIFIED}};

// A left tab has no word. `wordOf` then gives an empty name, for which the writer puts out
// nothing.
inline constexpr Meaning tabTypes[] = {
    {"tqc", LLE_TAB_CENTRE}, {"tqr", LLE_TAB_RIGHT}, {"tqdec", LLE_TAB_DECIMAL}};

inline constexpr Meaning tabLeaders[] = {{"tldot", LLE_LEADER_DOTS},
                                         {"tlhyph", LLE_LEADER_DASHES},
                                         {"tlul", LLE_LEADER_LINE},
                                         {"tlth", LLE_LEADER_THICKLINE}};

inline constexpr Meaning cellAlignments[] = {
    {"clvertalt", LLE_CELL_TOP}, {"clvertalc", LLE_CELL_MIDDLE}, {"clvertalb", LLE_CELL_BOTTOM}};

// Horizontal text has no word and is what a cell has without one.
inline constexpr Meaning cellDirections[] = {{"cltxtbrl", LLE_DIRECTION_DOWNWARDS},
                                             {"cltxbtlr", LLE_DIRECTION_UPWARDS}};

// The values index the lines of a border. A side word applies to the line words behind it, up to
// the next side or the end of the cell's definition.
inline constexpr Meaning cellSides[] = {{"clbrdrt", LLE_SIDE_TOP},
                                        {"clbrdrl", LLE_SIDE_LEFT},
                                        {"clbrdrb", LLE_SIDE_BOTTOM},
                                        {"clbrdrr", LLE_SIDE_RIGHT}};

// \brdrs stands first among the words for a single line, so that it is the one written; thick,
// hairline, inset and outset lines are read as single ones.
inline constexpr Meaning lineStyles[] = {
    {"brdrs", LLE_LINE_SINGLE},    {"brdrdb", LLE_LINE_DOUBLE},    {"brdrdash", LLE_LINE_DASHED},
    {"brdrdot", LLE_LINE_DOTTED},  {"brdrnone", LLE_LINE_NONE},    {"brdrth", LLE_LINE_SINGLE},
    {"brdrhair", LLE_LINE_SINGLE}, {"brdrinset", LLE_LINE_SINGLE}, {"brdroutset", LLE_LINE_SINGLE}};

// By pattern number.
inline constexpr Meaning hatches[] = {{"clbghoriz", 14}, {"clbgvert", 15},  {"clbgfdiag", 16},
                                      {"clbgbdiag", 17}, {"clbgcross", 18}, {"clbgdcross", 19},
                                      {"clbgdkhor", 20}, {"clbgdkvert", 21}};
// The index is the pattern number: number 6 is 25 percent and is written as \clshdng2500. The
// entries end at 13, just before the first hatch, so a number has either a percentage or a hatch
// word. A new entry here must not reach into the hatches.
inline constexpr int shadingPercentOfPattern[] = {0, 0, 100, 5, 10, 20, 25, 30, 40, 50, 60, 70, 80, 90};

// The parameter of \levelnfc, by kind of list.
inline constexpr int numberFormatOfList[] = {255, 23, 0, 2, 1, 4, 3};

inline constexpr size_t listLevels = 9;
inline constexpr int largestListNumber = 100000;
inline constexpr int longestLength = 22 * 1440; // the widest paper; longer indents and cells are cut to it
// The code page that the writer declares, and the reader's fallback for bytes it can't decode
// otherwise.
inline constexpr int westernCodePage = 1252;
// A size of 1200 is written as \fs24.
inline constexpr int hundredthsOfHalfPoint = 50; // the unit of \fs
inline constexpr int singleLine = 240;           // \sl with \slmult1

// The parameter of \lang for a language of the kernel, 0 for none; and back.
int languageIdOf(int language);
// LLE_NO_LANGUAGE for an identifier that matches neither exactly nor by its primary language.
int languageOf(int id);

} // namespace engine::rtf
