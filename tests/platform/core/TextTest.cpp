/*
 * Checks the text functions: formatting, editing, splitting, letter case, sorting, code pages and
 * reading numbers. Each test feeds fixed texts through them and compares exact results, with most
 * weight on the edges: missing arguments, text assigned from itself, broken UTF-8 and numbers out
 * of range. The results must not depend on the locale of the C library. Only the machine's code
 * page changes one of them, and the test that changes it does so at its end.
 */
#include "platform/core/Text.h"
#include "platform/core/Machine.h"

#include <gtest/gtest.h>

#include <climits>
#include <clocale>

using namespace platform;

static void PrintTo(const CString& text, std::ostream* out) { *out << toUtf8(text.view()); }

TEST(Text, Formats) {
    // German writes a comma in decimals, so a formatter that relied on the C library would give
    // "0,500000" below.
    setlocale(LC_ALL, "de_DE.UTF-8"); // must not matter, where it exists
    CString s;
    const CString word(u"Wort");
    const CStringA narrowWord("schmal");
    HWND window = reinterpret_cast<HWND>(uintptr_t(0x7F000001));
    // Stands behind each Format after a comma, so that every format has its expected text beside
    // it.
    const auto is = [&](const char16_t* expected) { EXPECT_EQ(s, CString(expected)); };

    s.Format(u"%d %i %u", -5, 6, 0xFFFFFFFFu), is(u"-5 6 4294967295");
    s.Format(u"%x|%X|%#x|%08x", 0xAB12, 0xAB12, 255, 0x1F), is(u"ab12|AB12|0xff|0000001f");
    s.Format(u"%x", int64_t(0x123456789)), is(u"23456789"); // 32 bits
    s.Format(u"%I64x %lld", int64_t(0x123456789), int64_t(-1) << 40), is(u"123456789 -1099511627776");
    // The sign counts towards a width, so -42 in %05d gets two zeros. A precision counts digits
    // only, so 7 in %.3d becomes 007.
    s.Format(u"[%5d|%-5d|%05d|%+d|%.3d]", 42, 42, -42, 42, 7), is(u"[   42|42   |-0042|+42|007]");
    // The format is wide, so %s, %ws and %ls take wide text, while %S and %hs take narrow text.
    // String objects can be passed as they are.
    s.Format(u"%s %ws %ls %S %hs", word, u"a", u"b", "c", narrowWord), is(u"Wort a b c schmal");
    s.Format(u"[%6s|%-6s|%.2s]", word, word, word), is(u"[  Wort|Wort  |Wo]");
    s.Format(u"%s %s", static_cast<LPCWSTR>(nullptr), static_cast<LPCSTR>(nullptr)), is(u"(null) (null)");
    s.Format(u"%c%c %%", u'x', 0x416), is(u"xЖ %");
    // 2.675 and 1.005 are stored slightly below their written values and so round down. 2.5 is
    // exact and goes to the even neighbour, 2.
    s.Format(u"%f %.2f %6.3f %2.2f %.0f", 0.5, 2.675, 3.14159, -1.005, 2.5),
        is(u"0.500000 2.67  3.142 -1.00 2");
    // The type of the argument is known, so a whole number given to %f is converted instead of
    // having its bits misread.
    s.Format(u"%f", 7), is(u"7.000000");
    s.Format(u"%p", window), is(u"7F000001");
    s.Format(u"%d: %s", 1), is(u"1: %s"); // a mistake stays visible and reads nothing
    s.Format(u"%s", 12), is(u"12");
    s.Format(u"100%"), is(u"100%");
    // INT_MIN has no positive counterpart in an int, so negating it before printing the digits
    // would overflow.
    s.Format(u"%d", INT_MIN), is(u"-2147483648");
    // s is both target and argument, so its old text must be read before it is changed.
    s.Format(u"x"), s.AppendFormat(u"%d%s", 1, s), is(u"x1x");
}

TEST(Text, EditsInPlace) {
    CString s(u"  one two  two ");
    EXPECT_EQ(s.Trim(), u"one two  two");
    EXPECT_EQ(s.Replace(u"two", u"three"), 2);
    EXPECT_EQ(s, u"one three  three");
    // The word also begins at 4, but the search starts at 5 and finds the next one, at 11.
    EXPECT_EQ(s.Find(u"three", 5), 11);
    EXPECT_EQ(s.Find(u"four"), -1);
    EXPECT_EQ(s.ReverseFind(u'o'), 0);
    EXPECT_EQ(s.ReverseFind(u'x'), -1);
    EXPECT_EQ(s.Left(3) + u'|' + s.Mid(4, 5) + u'|' + s.Right(2), u"one|three|ee");
    EXPECT_EQ(s.Mid(50), u"");
    EXPECT_EQ(s.Right(500), s);
    EXPECT_EQ(s.Remove(u'e'), 5);
    // Five letters went from the 16 characters, which leaves 11, and deleting two leaves 9. The
    // result is the new length.
    EXPECT_EQ(s.Delete(0, 2), 9);
    EXPECT_EQ(s, u" thr  thr");
    s = s.Mid(1); // from itself
    // The source points into the string's own buffer, so the assignment must not free or overwrite
    // it before it has been copied.
    s = s.GetString() + 1;
    EXPECT_EQ(s, u"hr  thr");

    LPWSTR buffer = s.GetBuffer(20);
    // Copies five letters and the null. ReleaseBuffer without a length looks for that null to set
    // the new length.
    std::char_traits<char16_t>::copy(buffer, u"short", 6);
    s.ReleaseBuffer();
    EXPECT_EQ(s.GetLength(), 5);

    int start = 0;
    std::vector<CString> pieces;
    const CString list(u",a;;b,");
    // start becomes -1 once no piece is left. Separators at the ends or in a row give no empty
    // pieces.
    for (CString piece = list.Tokenize(u",;", start); start != -1; piece = list.Tokenize(u",;", start))
        pieces.push_back(piece);
    EXPECT_EQ(pieces, (std::vector<CString>{u"a", u"b"}));
}

TEST(Text, ExtractsFields) {
    const struct {
        const char16_t* text;
        int index;
        BOOL found;
        const char16_t* field;
    } cases[] = {{u"Prompt\nTip", 0, TRUE, u"Prompt"},
                 {u"Prompt\nTip", 1, TRUE, u"Tip"},
                 {u"Prompt\nTip", 2, FALSE, u""},
                 {u"Prompt\n", 1, TRUE, u""},
                 {u"", 0, TRUE, u""},
                 {nullptr, 0, FALSE, u""}};
    // Fields are divided by line breaks. What follows the last break is a field even if empty, and
    // an empty text has one empty field, but a null text has none. When nothing is found, the old
    // content is cleared.
    for (const auto& c : cases) {
        CString field(u"old");
        EXPECT_EQ(AfxExtractSubString(field, c.text, c.index), c.found);
        EXPECT_EQ(field, c.field);
    }
    // Placeholders count from 1. One without an argument stays as it is, and so does a percent
    // sign without a digit.
    EXPECT_EQ(formatNumbered(u"%2 of %1, 100%, %3", {u"ten", u"one"}), u"one of ten, 100%, %3");
}

TEST(Text, KnowsLettersOfItsLanguages) {
    // ß has no single capital and stays, so the length never changes. Both forms of sigma share
    // one capital.
    EXPECT_EQ(upper(std::u16string_view(u"straße äöü œuvre žluť ÿ привет ёж αβγς ώ ș ł")),
              u"STRAßE ÄÖÜ ŒUVRE ŽLUŤ Ÿ ПРИВЕТ ЁЖ ΑΒΓΣ Ώ Ș Ł");
    // × sits among the Latin capitals, 0x20 below ÷, so simply shifting the whole range would turn
    // it into ÷.
    EXPECT_EQ(lower(std::u16string_view(u"ÄÖÜ ŒUVRE ŽLUŤ Ÿ ПРИВЕТ ЁЖ ΑΒΓΣ Ώ × ĸ")),
              u"äöü œuvre žluť ÿ привет ёж αβγσ ώ × ĸ");
    // Nothing is lost on the way to capitals and back, but for second forms such as the final sigma.
    for (int unit = 0; unit < 0x10000; ++unit) {
        // unit is an int because a char16_t would wrap from 0xFFFF to 0 and the loop would never
        // end.
        const char16_t capital = upper(char16_t(unit));
        if (capital != unit) {
            EXPECT_EQ(upper(lower(capital)), capital);
        }
    }
    EXPECT_EQ(CString(u"ÉCOLE").CompareNoCase(u"école"), 0);
    EXPECT_EQ(_wcsnicmp(u"HTTP://a", u"http://b", 7), 0);
}

TEST(Text, SortsAsListsDo) {
    std::vector<CString> words{u"Zebra", u"über", u"apfel", u"Ähre", u"Apfel",
                               u"ober",  u"10",   u"Žaba",  u"zz"};
    // Accents count only after the letters: Ähre comes before apfel because h is before p, and
    // Žaba before Zebra because a is before e. Case decides last, with the small letter first.
    std::sort(words.begin(), words.end(),
              [](const CString& a, const CString& b) { return lstrcmpW(a, b) < 0; });
    EXPECT_EQ(words, (std::vector<CString>{u"10", u"Ähre", u"apfel", u"Apfel", u"ober", u"über", u"Žaba",
                                           u"Zebra", u"zz"}));
}

TEST(Text, ConvertsCodePages) {
    const CStringA narrowed(u"5 € ñ – Ж");
    EXPECT_STREQ(narrowed, "5 \x80 \xF1 \x96 ?");
    WCHAR wide[32];
    // A length of -1 includes the closing null: nine characters and the null make 10. Without a
    // buffer the call only returns that number, and with room for 9 it fails.
    EXPECT_EQ(MultiByteToWideChar(1252, 0, narrowed, -1, nullptr, 0), 10);
    EXPECT_EQ(MultiByteToWideChar(1252, 0, narrowed, -1, wide, 32), 10);
    EXPECT_EQ(CString(wide), u"5 € ñ – ?");
    EXPECT_EQ(MultiByteToWideChar(1252, 0, narrowed, -1, wide, 9), 0);
    EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER);
    EXPECT_EQ(MultiByteToWideChar(9999, 0, "a", -1, wide, 9), 0);

    EXPECT_EQ(fromUtf8(toUtf8(u"aж€\U0001F600")), u"aж€\U0001F600");
    // Cut short, overlong, a surrogate, beyond the last character, a stray byte: each one replaced, none read
    // past.
    const struct {
        const char* bytes;
        const char16_t* text;
    } damaged[] = {{"a\xE2\x82", u"a\uFFFD"},   {"\xC0\xAF", u"\uFFFD\uFFFD"},
                   {"\xED\xA0\x80", u"\uFFFD"}, {"\xF4\x90\x80\x80", u"\uFFFD"},
                   {"\x80x", u"\uFFFDx"},       {"\xE2x", u"\uFFFDx"}};
    // The same bytes are read in two ways: fromUtf8 replaces what is broken and goes on, while
    // MB_ERR_INVALID_CHARS makes the whole conversion fail.
    for (const auto& c : damaged) {
        EXPECT_EQ(fromUtf8(c.bytes), c.text);
        EXPECT_EQ(MultiByteToWideChar(CP_UTF8, MB_ERR_INVALID_CHARS, c.bytes, -1, wide, 32), 0);
    }
    // Half a surrogate pair has no UTF-8 form and becomes U+FFFD, the bytes EF BF BD.
    EXPECT_EQ(toUtf8(std::u16string(1, 0xD800)), "\xEF\xBF\xBD");

    changeMachine([](Machine& machine) { machine.codePage = CP_UTF8; });
    // Narrow text is read in the machine's code page at that moment. As UTF-8 these two bytes are
    // one letter; in code page 1252 they would be two.
    EXPECT_EQ(CString("\xC3\xA4"), u"ä");
}

TEST(Text, ReadsNumbersWithoutLocale) {
    // readReal takes blanks around a number and a leading plus, but the whole text must be one
    // finite decimal number. _wtoi below is lenient: it stops at the first character that doesn't
    // fit, and keeps to the limits of an int.
    EXPECT_EQ(readReal(u" 3.25 "), 3.25);
    EXPECT_EQ(readReal(u"+1e3"), 1000);
    for (const char16_t* text : {u"", u" ", u"3,25", u"1 2", u"+-1", u"0x10", u"inf", u"nan", u"1e999", u"٣"})
        EXPECT_EQ(readReal(text), std::nullopt) << toUtf8(text);
    EXPECT_EQ(_wtoi(u"  -12x"), -12);
    EXPECT_EQ(_wtoi(u"99999999999"), INT_MAX);
    EXPECT_EQ(_wtoi(u"-99999999999"), INT_MIN);
    EXPECT_EQ(_wtoi(u"x"), 0);
}
