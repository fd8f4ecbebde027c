/*
 * Decides which UTF-16 units the kernel works with, sorts them into kinds and converts them to and
 * from single-byte Windows code pages. Two tables carry this. The readable ranges stand behind the
 * conversions to and from internal codes, the enabled test and the character lists; the code pages
 * are searched from the top by the functions that deal with them. Which letters are enabled
 * depends on the languages of the current settings as well, and their alphabets are looked up once
 * and then kept.
 */
#include "toolkit/kernel/Characters.h"

#include "platform/core/Lasting.h"
#include "platform/core/Text.h"
#include "platform/core/Unicode.h"
#include "platform/core/Utf8.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/store/ZoneContent.h"

#include <algorithm>
#include <map>
#include <string>

using namespace platform;

namespace {

struct UnitRange {
    char16_t first, last;
};
// The ranges must not overlap, or KernelCharactersOf would list a character twice. None may end at
// 0xFFFF, where its 16-bit counter would wrap round and never stop.
constexpr UnitRange readable[] = {
    {0x0020, 0x007E}, {0x00A0, 0x024F}, {0x0259, 0x0259}, {0x1E00, 0x1EFF}, // Latin
    {0x0386, 0x03CE},                                                       // Greek
    {0x0400, 0x04FF},                                                       // Cyrillic
    {0x2010, 0x2026}, {0x2030, 0x2033}, {0x2039, 0x203A},                   // dashes, quotes, bullets
    {0x20AC, 0x20AC}, {0x2116, 0x2116}, {0x2122, 0x2122},                   // euro, numero, trade mark
};

constexpr ChrConfusion confusions[] = {
    {u"rn", u"m"}, {u"l", u"1"},  {u"l", u"I"},  {u"I", u"1"},  {u"O", u"0"},  {u"o", u"0"},
    {u"c", u"e"},  {u"l", u"i"},  {u"i", u"1"},  {u"cl", u"d"}, {u"li", u"h"}, {u"b", u"h"},
    {u"n", u"u"},  {u"vv", u"w"}, {u"in", u"m"}, {u"ni", u"m"}, {u"ri", u"n"}, {u"ii", u"u"},
    {u"f", u"t"},  {u"S", u"5"},  {u"s", u"5"},  {u"B", u"8"},  {u"Z", u"2"},  {u"G", u"6"},
    {u"g", u"9"},  {u"VV", u"W"}, {u"l", u"|"},  {u"I", u"|"},  {u"ii", u"ü"}, {u"u", u"ü"},
    {u"a", u"ä"},  {u"o", u"ö"},  {u"B", u"ß"},  {u"U", u"Ü"},  {u"A", u"Ä"},  {u"O", u"Ö"},
};

struct CodePage {
    std::string_view name;
    int number;
    BYTE charset;

    std::string encoding() const { return "windows-" + std::to_string(number); }
};
// The order matters: ChrConvUnicode_2_8O takes the first page that has the character.
constexpr CodePage codePages[] = {
    {"Windows ANSI", 1252, 0},      {"Windows Eastern", 1250, 238}, {"Windows Greek", 1253, 161},
    {"Windows Turkish", 1254, 162}, {"Windows Baltic", 1257, 186},  {"Windows Cyrillic", 1251, 204},
};

bool isReadable(char16_t unit) {
    // The ranges also span unassigned units, such as U+03A2 among the Greek capitals. Units below
    // 0x100 need no class, because digits are neither letters nor signs; the ranges still keep
    // control characters out.
    const bool isAssigned = unit < 0x100 || isLetter(unit) || isPunctuation(unit) || isSymbol(unit);
    return isAssigned && std::any_of(std::begin(readable), std::end(readable), [&](const UnitRange& range) {
               return unit >= range.first && unit <= range.last;
           });
}

} // namespace

WCHAR U2I(WCHAR unit) { return unit != 0 ? unit : replacementCharacter; }

int ChrConvUnicode2Internal(WCHAR unit, WCHAR* code) {
    if (!code || !isReadable(unit))
        return KERNEL_FAILED;
    *code = unit;
    return 0;
}

// Code and unit are the same number, so the value stays in place and is only checked.
int ChrConvInternal2Unicode(WCHAR* codeAndUnit) {
    return codeAndUnit && isReadable(*codeAndUnit) ? 0 : KERNEL_FAILED;
}

BOOL ChrUIsSpace(WCHAR unit) { return isWhiteSpace(unit); }
BOOL ChrUIsPunct(WCHAR unit) { return isPunctuation(unit); }
// An unreadable letter is part of its word, although Unicode counts its replacement among the signs.
BOOL ChrUIsMisc(WCHAR unit) { return isSymbol(unit) && unit != replacementCharacter; }

BOOL ChrIsEnabled(WCHAR code) { return ChrUIsEnabled(code); }

BOOL ChrUIsEnabled(WCHAR unit) {
    if (!isReadable(unit))
        return FALSE;
    // With no language in the settings no letter is enabled, while readable signs and digits still
    // are.
    const std::vector<int> languages = KernelLanguagesOf(kGetSID());
    return !isLetter(unit) || std::any_of(languages.begin(), languages.end(),
                                          [&](int language) { return KernelUsesLetter(language, unit); });
}

BOOL KernelUsesLetter(int language, WCHAR letter) {
    static auto& alphabets = lasting<std::map<int, std::u16string>>();
    // The first question about a language adds an empty entry, which is then filled with small and
    // capital letters. An unknown alphabet stays empty and is not looked up again.
    const auto [entry, isNew] = alphabets.try_emplace(language);
    if (isNew) {
        const std::u16string small = alphabetOf(KernelFindLanguage(language)->locale);
        entry->second = small + upper(small);
    }
    constexpr char16_t lastLatin = 0x024F;
    // Without an alphabet é (U+00E9) counts and α (U+03B1) does not.
    return entry->second.empty() ? letter <= lastLatin : entry->second.find(letter) != std::u16string::npos;
}

std::u16string KernelCharactersOf(LONG kinds) {
    constexpr std::u16string_view ofNumbers = u"+-.,:/%"; // digits alone would make 104725 of 1,047.25
    const auto kindOf = [](char16_t unit) {
        // Capitals must be asked for before letters in general; a letter without case thus counts
        // as lowercase.
        return unit >= u'0' && unit <= u'9' ? HM::ZFILTER_DIGIT
               : isCapital(unit)            ? HM::ZFILTER_UPPERCASE
               : isLetter(unit)             ? HM::ZFILTER_LOWERCASE
               : isPunctuation(unit)        ? HM::ZFILTER_PUNCTUATION
                                            : HM::ZFILTER_MISCELLANEOUS;
    };
    std::u16string characters;
    // Digits together with ZFILTER_PLUS give %+,-./0123456789: in the order of their units.
    for (const UnitRange& range : readable)
        for (char16_t unit = range.first; unit <= range.last; ++unit)
            if (isReadable(unit) && !isWhiteSpace(unit) &&
                ((kindOf(unit) & kinds) != 0 ||
                 ((kinds & HM::ZFILTER_PLUS) && ofNumbers.find(unit) != ofNumbers.npos)))
                characters += unit;
    return characters;
}

int ChrFindCodePage(const char* name, int* codePage) {
    std::string_view wanted = name ? name : "";
    // For nothing but blanks the search gives npos, and npos + 1 is 0, which leaves an empty name
    // that matches no page.
    wanted = wanted.substr(0, wanted.find_last_not_of(' ') + 1);
    for (const CodePage& page : codePages)
        if (codePage && page.name == wanted) {
            *codePage = page.number;
            return 0;
        }
    return KERNEL_FAILED;
}

int ChrConvCP2Unicode(int codePage, BYTE code, WCHAR* unit) {
    for (const CodePage& page : codePages)
        if (unit && page.number == codePage)
            if (const auto text = decodeText(std::string(1, char(code)), page.encoding().c_str())) {
                *unit = *text->c_str();
                return 0;
            }
    return KERNEL_FAILED;
}

int ChrConvUnicode_2_8O(WCHAR unit, BYTE* code, BYTE* charset) {
    if (!code || !charset)
        return KERNEL_FAILED;
    // A page that can't encode the character, or not in one byte, is passed over. Greek α is in
    // neither 1252 nor 1250, so it comes out as 0xE1 of 1253 with character set 161.
    for (const CodePage& page : codePages)
        if (const auto bytes = encodeText({&unit, 1}, page.encoding().c_str()); bytes && bytes->size() == 1) {
            *code = BYTE(bytes->front());
            *charset = page.charset;
            return 0;
        }
    return KERNEL_FAILED;
}

// The table is constant and static, so the span stays valid as long as the program runs.
std::span<const ChrConfusion> ChrConfusions() { return confusions; }
