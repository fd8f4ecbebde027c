// What Unicode says about characters and texts: classes, order, line breaks, alphabets, 8-bit code pages.
// Unicode.cpp is the only file that knows ICU; it also holds `upper` and `lower` of Text.h.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

bool isLetter(char32_t character);
bool isCapital(char32_t character);
bool isDigit(char32_t character);
bool isWhiteSpace(char32_t character); // also tabs, line ends and no-break spaces
bool isPunctuation(char32_t character);
bool isSymbol(char32_t character); // currency, mathematical and other signs
bool isCombiningMark(char32_t character);

std::u16string digitsOf(std::u16string_view text); // without all that stands between them

// The positions at which a new line may begin, ascending. White space stays with the word before it. The
// text's length is the last position; 0 is never one, so an empty text has none.
std::vector<int> lineBreaks(std::u16string_view text);

// Below 0, 0 or above 0, as lists are sorted: by letters first, then by accents. Case is ignored.
int collateNoCase(std::u16string_view one, std::u16string_view other);
// The same for the names of files: "scan 2" comes before "scan 10". 0 for equal names only.
int collateNumbers(std::u16string_view one, std::u16string_view other);

// For comparing letters: ligatures and accents apart, without invisible characters.
std::u16string decomposed(std::u16string_view text, bool ignoreCase);

// The small letters in which a language is written. `locale` looks like "de_DE"; empty for an unknown one.
std::u16string alphabetOf(const char* locale);
// The 16-bit language id (0x0407 for "de_DE"); 0 for a language without one.
uint16_t languageIdOf(const char* locale);

// Through any 8-bit encoding, by its usual name ("windows-1250", "ISO8859-2", "UTF-8"). Nothing when the
// encoding is unknown or lacks one of the characters.
std::optional<std::u16string> decodeText(std::string_view bytes, const char* encoding);
std::optional<std::string> encodeText(std::u16string_view text, const char* encoding);

} // namespace platform
