// Text fields with formats: which format new text gets, what the parent hears, protection, and the look.
#include "platform/widgets/RichEdit.h"
#include "platform/core/Modules.h"
#include "tests/platform/widgets/Panel.h"

#include <gtest/gtest.h>

namespace {

constexpr COLORREF red = RGB(200, 0, 1), yellow = RGB(255, 255, 0);

struct Rich : Panel {
    explicit Rich(LPCWSTR text, DWORD style = ES_AUTOHSCROLL)
        : field(add(RICHEDIT_CLASS, text, style, {10, 10, 210, 70})) {
        SetFocus(field);
        told();
    }
    LRESULT ask(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
        return SendMessage(field, message, wParam, lParam);
    }
    // Both colours stand in each record, but just the parts named in the mask are taken. The range
    // stays selected afterwards, so a caret set before is lost.
    void format(int first, int last, DWORD mask, DWORD effects = 0) {
        const CHARFORMAT2 record{
            {.cbSize = sizeof record, .dwMask = mask, .dwEffects = effects, .crTextColor = red}, yellow};
        ask(EM_SETSEL, WPARAM(first), last);
        ask(EM_SETCHARFORMAT, SCF_SELECTION, reinterpret_cast<LPARAM>(&record));
    }
    // Moves the selection too. An empty range reads the format at the caret; for a mixed range the
    // mask that comes back lacks the bits on which the characters differ.
    CHARFORMAT2 formatOf(int first, int last) {
        CHARFORMAT2 record{{.cbSize = sizeof record}};
        ask(EM_SETSEL, WPARAM(first), last);
        ask(EM_GETCHARFORMAT, SCF_SELECTION, reinterpret_cast<LPARAM>(&record));
        return record;
    }
    // Goes character by character, because a longer range with mixed colours has no single colour
    // to compare. The selection moves along, so set the caret again before typing.
    std::u16string redText() {
        std::u16string result;
        for (int i = 0; i < int(field.text().size()); ++i)
            if (formatOf(i, i + 1).crTextColor == red)
                result += field.text()[size_t(i)];
        return result;
    }
    int x(int position) { return GET_X_LPARAM(ask(EM_POSFROMCHAR, WPARAM(position))); }
    Seen field;
};

TEST(RichEdit, NewTextTakesTheFormatOfItsPlace) {
    const struct {
        const char* name;
        int first, last;
        std::u16string redText;
    } cases[] = {{"before the run", 2, 2, u"cd"},
                 {"behind the run", 4, 4, u"cdxy"},
                 {"replacing from inside", 3, 5, u"cxy"},
                 {"replacing from outside", 1, 3, u"d"}};
    // Typed text takes after the character before the caret: 2 follows the plain b, 4 the red d.
    // In place of a selection it takes after the first character replaced: d in 3 to 5, b in 1 to
    // 3.
    for (const auto& each : cases) {
        Rich rich(u"abcdef");
        rich.format(2, 4, CFM_COLOR);
        rich.ask(EM_SETSEL, WPARAM(each.first), each.last);
        rich.robot.type(u"xy");
        EXPECT_EQ(rich.redText(), each.redText) << each.name;
        // One step takes back both letters and the deletion of what they replaced.
        rich.ask(EM_UNDO);
        EXPECT_EQ(rich.redText(), u"cd") << each.name;
    }
}

TEST(RichEdit, ReadsTheFormatOfCaretAndSelection) {
    Rich rich(u"abcdef");
    rich.format(2, 4, CFM_COLOR | CFM_BOLD, CFE_BOLD);
    EXPECT_EQ(rich.formatOf(4, 4).crTextColor, red);
    EXPECT_EQ(rich.formatOf(2, 2).crTextColor, GetSysColor(COLOR_WINDOWTEXT));
    // b is plain and c is red and bold, so the bits for colour and weight are cleared; neither is
    // hidden, so that bit stays.
    EXPECT_EQ(rich.formatOf(1, 3).dwMask & (CFM_COLOR | CFM_BOLD | CFM_HIDDEN), CFM_HIDDEN);
    // With nothing selected the format waits for the next letter typed at the caret.
    rich.format(6, 6, CFM_COLOR);
    rich.robot.type(u"g");
    EXPECT_EQ(rich.redText(), u"cdg");
}

TEST(RichEdit, TextRoundTripsAndOnlyWantedChangesAreTold) {
    Rich rich(u"", ES_MULTILINE);
    const std::u16string text = u"\u03B1\u0416\r\n\U0001F600\t.";
    const SETTEXTEX set{ST_DEFAULT, CP_UTF16};
    rich.ask(EM_SETTEXTEX, WPARAM(&set), LPARAM(text.c_str()));
    // EN_CHANGE has to be asked for through the event mask, which does not contain it at first.
    EXPECT_EQ(rich.told(), Panel::Codes{});
    rich.ask(EM_SETEVENTMASK, 0, ENM_CHANGE);
    rich.ask(EM_SETTEXTEX, WPARAM(&set), LPARAM(text.c_str()));
    EXPECT_EQ(rich.told(), Panel::Codes{EN_CHANGE});

    WCHAR buffer[20];
    GETTEXTEX get{sizeof buffer, GT_DEFAULT, CP_UTF16};
    rich.ask(EM_GETTEXTEX, WPARAM(&get), LPARAM(buffer));
    EXPECT_EQ(buffer, text);
    // cb counts bytes: 6 make three units, two for text and one for the closing zero.
    get.cb = 6;
    EXPECT_EQ(rich.ask(EM_GETTEXTEX, WPARAM(&get), LPARAM(buffer)), 2);
}

TEST(RichEdit, TheParentDecidesAboutProtectedTextAndKeys) {
    Rich rich(u"(12");
    rich.format(1, 3, CFM_PROTECTED, CFE_PROTECTED);
    rich.ask(EM_SETEVENTMASK, 0, ENM_PROTECTED | ENM_KEYEVENTS);
    rich.answer = [](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
        const auto* record = reinterpret_cast<const MSGFILTER*>(lParam);
        if (message != WM_NOTIFY)
            return {};
        // Nonzero refuses the change or swallows the key; 0 lets it through.
        return record->nmhdr.code == EN_PROTECTED || (record->msg == WM_CHAR && record->wParam == 'q');
    };
    rich.ask(EM_SETSEL, 3, 3);
    // The backspace would delete the protected 2 and is refused, q is swallowed, and ) goes in
    // behind the protected text. The x below fails between 1 and 2.
    rich.robot.type(u"\bq)");
    rich.ask(EM_SETSEL, 2, 2);
    rich.robot.type(u"x");
    EXPECT_EQ(rich.field.text(), u"(12)");
    // Unlike a colour, protection is not taken over from the character before.
    EXPECT_FALSE(rich.formatOf(3, 4).dwEffects & CFE_PROTECTED);
}

TEST(RichEdit, FormatsShow) {
    Rich rich(u"one two three four five six seven eight nine ten eleven", ES_MULTILINE);
    // Position 13 is the end of "three", so bold type on "two" in 4 to 7 pushes it to the right.
    const int plainEnd = rich.x(13);
    rich.format(4, 7, CFM_BOLD | CFM_COLOR | CFM_BACKCOLOR, CFE_BOLD);
    EXPECT_GT(rich.x(13), plainEnd);
    rich.format(8, 14, CFM_HIDDEN, CFE_HIDDEN);
    // Hidden text takes no width, so both ends of it fall together.
    EXPECT_EQ(rich.x(8), rich.x(14));
    rich.ask(EM_SETBKGNDCOLOR, 0, RGB(230, 240, 250));
    rich.robot.idle();
    EXPECT_EQ(rich.field.pixel(rich.x(5), 1), yellow);
    EXPECT_EQ(rich.field.pixel(190, 55), RGB(230, 240, 250));
    EXPECT_EQ(rich.ask(EM_GETLINECOUNT), 2);
}

TEST(RichEdit, ItsLibraryHasTheVersionThatSpeaksUtf16) {
    WCHAR path[260];
    ASSERT_TRUE(GetModuleFileNameW(LoadLibraryW(u"riched20.dll"), path, 260));
    VS_FIXEDFILEINFO version;
    ASSERT_TRUE(GetFileVersionInfoW(path, 0, sizeof version, &version));
    // The low word holds the second part of the file version, the one after the first point.
    EXPECT_EQ(LOWORD(version.dwFileVersionMS), 30);
}

} // namespace
