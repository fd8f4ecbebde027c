/*
 * Answers questions about characters and texts through ICU: classes come from category masks,
 * order from two shared collators, line breaks from an iterator kept for each thread, and code
 * pages from converters opened for each call. A chain of ICU calls shares one status: once it
 * holds a failure, the later calls do nothing, so it can be tested late. When ICU fails, callers
 * get a plainer answer, such as a simple comparison, the unchanged text or no result, and never an
 * exception from here.
 */
#include "platform/core/Unicode.h"

#include "platform/core/Text.h"

#include <unicode/ubrk.h>
#include <unicode/uchar.h>
#include <unicode/ucnv.h>
#include <unicode/ucol.h>
#include <unicode/uloc.h>
#include <unicode/ulocdata.h>
#include <unicode/unorm2.h>
#include <unicode/uset.h>

#include <algorithm>

namespace platform {

namespace {

bool isInCategory(char32_t character, uint32_t categories) {
    // Each category is one bit, so a single test covers a whole group of them.
    return (U_GET_GC_MASK(UChar32(character)) & categories) != 0;
}

// A converter that fails at a character which it lacks, instead of replacing it.
icu::LocalUConverterPointer strictConverter(const char* encoding, UErrorCode& status) {
    icu::LocalUConverterPointer converter(ucnv_open(encoding, &status));
    // If the encoding is unknown, the converter is null and the status already a failure, so these
    // calls return without using it. Callers need to test the status only after converting.
    ucnv_setToUCallBack(converter.getAlias(), UCNV_TO_U_CALLBACK_STOP, nullptr, nullptr, nullptr, &status);
    ucnv_setFromUCallBack(converter.getAlias(), UCNV_FROM_U_CALLBACK_STOP, nullptr, nullptr, nullptr,
                          &status);
    return converter;
}

} // namespace

// Maps one character to one, so lengths never change: the German sharp s has no single capital
// here and stays as it is.
char16_t lower(char16_t character) { return char16_t(u_tolower(character)); }
char16_t upper(char16_t character) { return char16_t(u_toupper(character)); }

bool isLetter(char32_t character) { return isInCategory(character, U_GC_L_MASK); }
// Title-case letters, such as the single character U+01C5, count as capitals too.
bool isCapital(char32_t character) { return isInCategory(character, U_GC_LU_MASK | U_GC_LT_MASK); }
// Decimal digits of every script, not only 0 to 9; superscripts and fractions aren't among them.
bool isDigit(char32_t character) { return isInCategory(character, U_GC_ND_MASK); }
bool isWhiteSpace(char32_t character) { return u_isUWhiteSpace(UChar32(character)); }
bool isPunctuation(char32_t character) { return isInCategory(character, U_GC_P_MASK); }
bool isSymbol(char32_t character) { return isInCategory(character, U_GC_S_MASK); }
bool isCombiningMark(char32_t character) { return isInCategory(character, U_GC_M_MASK); }

std::u16string digitsOf(std::u16string_view text) {
    std::u16string digits;
    std::ranges::copy_if(text, std::back_inserter(digits), isDigit);
    return digits;
}

std::vector<int> lineBreaks(std::u16string_view text) {
    if (text.empty())
        return {};
    UErrorCode status = U_ZERO_ERROR;
    // Opening an iterator costs far more than using it.
    thread_local const icu::LocalUBreakIteratorPointer iterator(
        ubrk_open(UBRK_LINE, "", nullptr, 0, &status));
    // Without an iterator the text counts as one piece that breaks only at its end.
    if (iterator.isNull())
        return {int(text.size())};
    // The iterator refers to the text without copying it. It is therefore walked to its end before
    // returning, and each call sets its own text first.
    ubrk_setText(iterator.getAlias(), text.data(), int32_t(text.size()), &status);
    std::vector<int> breaks;
    // The iterator moves before it reports, so the start is never listed: "ab cd" gives 3 and 5.
    for (int position = 0; (position = ubrk_next(iterator.getAlias())) != UBRK_DONE;)
        breaks.push_back(position);
    return breaks;
}

static int collate(std::u16string_view one, std::u16string_view other, const UCollator* collator) {
    if (!collator)
        return compareNoCase(one, other);
    return ucol_strcoll(collator, one.data(), int32_t(one.size()), other.data(), int32_t(other.size()));
}

// Collators are never closed: texts are still compared while static objects are destroyed.
static UCollator* openCollator(UColAttributeValue numbers) {
    UErrorCode status = U_ZERO_ERROR;
    UCollator* const opened = ucol_open("", &status);
    if (opened) {
        // The second level tells letters and accents apart but not case: "a" equals "A" and
        // differs from "ä".
        ucol_setStrength(opened, UCOL_SECONDARY);
        ucol_setAttribute(opened, UCOL_NUMERIC_COLLATION, numbers, &status);
    }
    return opened;
}

int collateNoCase(std::u16string_view one, std::u16string_view other) {
    // Opened at the first comparison and then shared; a failure is kept as well, and leaves the
    // simple comparison in use from then on.
    static const UCollator* const collator = openCollator(UCOL_OFF);
    return collate(one, other, collator);
}

int collateNumbers(std::u16string_view one, std::u16string_view other) {
    static const UCollator* const collator = openCollator(UCOL_ON);
    const int order = collate(one, other, collator);
    // To the collator "Scan" and "scan" are equal. Comparing the code units settles such ties, so
    // different names never count as the same and their order is definite.
    return order != 0 ? order : one.compare(other);
}

std::u16string decomposed(std::u16string_view text, bool ignoreCase) {
    UErrorCode status = U_ZERO_ERROR;
    const auto normalized = [&](const UNormalizer2* form, std::u16string_view given) {
        std::u16string result(18 * given.size() + 1, 0); // no character becomes longer
        result.resize(size_t(std::max(unorm2_normalize(form, given.data(), int32_t(given.size()),
                                                       result.data(), int32_t(result.size()), &status),
                                      0)));
        return result;
    };
    // Folding comes first because it composes characters; the second pass then splits letters from
    // their accents. "É" becomes "é" and then "e" with a combining accent.
    const std::u16string folded =
        ignoreCase ? normalized(unorm2_getNFKCCasefoldInstance(&status), text) : std::u16string(text);
    const std::u16string result = normalized(unorm2_getNFKDInstance(&status), folded);
    return U_SUCCESS(status) ? result : std::u16string(text);
}

std::u16string alphabetOf(const char* locale) {
    UErrorCode status = U_ZERO_ERROR;
    const icu::LocalULocaleDataPointer data(ulocdata_open(locale, &status));
    // For a locale that it doesn't know, ICU may fall back to other data and report only a
    // warning. Without this test the letters of another language would be returned.
    if (U_FAILURE(status) || status == U_USING_DEFAULT_WARNING)
        return {};
    const icu::LocalUSetPointer letters(
        ulocdata_getExemplarSet(data.getAlias(), nullptr, 0, ULOCDATA_ES_STANDARD, &status));
    std::u16string alphabet;
    // The set may also contain strings, such as pairs of letters, which count in its size; for
    // those the character is -1 and is skipped. Letters beyond 16 bits are left out.
    if (U_SUCCESS(status))
        for (int i = 0; i < uset_size(letters.getAlias()); ++i)
            if (const UChar32 letter = uset_charAt(letters.getAlias(), i); letter > 0 && letter <= 0xFFFF)
                alphabet += char16_t(letter);
    return alphabet;
}

uint16_t languageIdOf(const char* locale) { return uint16_t(uloc_getLCID(locale)); }

std::optional<std::u16string> decodeText(std::string_view bytes, const char* encoding) {
    UErrorCode status = U_ZERO_ERROR;
    const auto converter = strictConverter(encoding, status);
    // If the room were too small, ICU would report a failure and the result would be nothing, not
    // a shortened text. Empty input gives an empty text.
    std::u16string text(2 * bytes.size(), 0);
    const int32_t length = ucnv_toUChars(converter.getAlias(), text.data(), int32_t(text.size()),
                                         bytes.data(), int32_t(bytes.size()), &status);
    if (U_FAILURE(status))
        return std::nullopt;
    text.resize(size_t(length));
    return text;
}

std::optional<std::string> encodeText(std::u16string_view text, const char* encoding) {
    UErrorCode status = U_ZERO_ERROR;
    const auto converter = strictConverter(encoding, status);
    // Four bytes are enough for a UTF-16 unit in the usual 8-bit encodings and in UTF-8, where one
    // unit takes at most three.
    std::string bytes(4 * text.size(), 0);
    const int32_t length = ucnv_fromUChars(converter.getAlias(), bytes.data(), int32_t(bytes.size()),
                                           text.data(), int32_t(text.size()), &status);
    if (U_FAILURE(status))
        return std::nullopt;
    bytes.resize(size_t(length));
    return bytes;
}

} // namespace platform
