// The characters that the kernel can read, their classes and code pages, and which of them recognition
// confuses. The internal code of such a character is its UTF-16 unit. 0 is success, failures are negative.
#pragma once

#include "toolkit/kernel/Languages.h"

#include <span>
#include <string>
#include <string_view>

// Codes from here on stand for learned texts of several letters (toolkit/learn).
inline constexpr WCHAR FIRST_TEXT_CODE = 0xE000, LAST_TEXT_CODE = 0xF8FF;

// Never 0, and different for different units, also those that the kernel can't read.
WCHAR U2I(WCHAR unit);
// Both fail for a character that the kernel can't read.
int ChrConvUnicode2Internal(WCHAR unit, WCHAR* code);
int ChrConvInternal2Unicode(WCHAR* codeAndUnit);

BOOL ChrUIsSpace(WCHAR unit);
BOOL ChrUIsPunct(WCHAR unit);
BOOL ChrUIsMisc(WCHAR unit); // signs such as $, + and ©
// Readable with the current settings: signs and digits always, letters when one of the languages has them.
BOOL ChrIsEnabled(WCHAR code);
BOOL ChrUIsEnabled(WCHAR unit);

// Whether texts in that language are written with it; all Latin letters count where its alphabet is unknown.
BOOL KernelUsesLetter(int language, WCHAR letter);

// The readable characters of some kinds, HM::ZFILTER_…; all languages' letters.
std::u16string KernelCharactersOf(LONG kinds);

// `name` is "Windows ANSI", "… Eastern", "… Greek", "… Turkish", "… Baltic" or "… Cyrillic", with or without
// blanks behind it.
int ChrFindCodePage(const char* name, int* codePage);
int ChrConvCP2Unicode(int codePage, BYTE code, WCHAR* unit);
// The character's code in the first of those code pages that has it, and the character set of its fonts.
int ChrConvUnicode_2_8O(WCHAR unit, BYTE* code, BYTE* charset);

// Two spellings that look alike on paper; recognition takes either for the other.
struct ChrConfusion {
    std::u16string_view one, other;
};
std::span<const ChrConfusion> ChrConfusions(); // the most frequent first
