/*
 * Checks how makeMnemonicsDistinct gives texts that belong together different letters after their
 * &. One test runs plain lists from a table through it and compares the whole texts. The others
 * build real menus, hand over the handle and read the items back, which shows two more rules: a
 * menu without a single mnemonic stays as it is, and a submenu is treated apart from its parent.
 */
#include "platform/user/Mnemonic.h"

#include "platform/user/Menu.h"

#include <gtest/gtest.h>

using namespace platform;
using Texts = std::vector<std::u16string>;

// In the third case c belongs to Cut and o is still wanted by Open, so Copy ends up with p. In the
// fourth, "a" has no other letter, so the earlier "ab" gives way and takes b.
TEST(Mnemonics, AreMadeDistinct) {
    const struct {
        const char* what;
        Texts given, expected;
    } cases[] = {
        {"distinct ones stay", {u"&Copy", u"Cu&t", u"Plain"}, {u"&Copy", u"Cu&t", u"Plain"}},
        {"the later one moves to a word's beginning", {u"&Save", u"&save as"}, {u"&Save", u"save &as"}},
        {"it avoids those still to come", {u"&Cut", u"&Copy", u"&Open"}, {u"&Cut", u"Co&py", u"&Open"}},
        {"a holder makes way", {u"&ab", u"&a"}, {u"a&b", u"&a"}},
        {"without a free letter there is none", {u"&a", u"&a\tCtrl+B"}, {u"&a", u"a\tCtrl+B"}},
        {"a doubled & is a character", {u"R&&D", u"&Run", u"&R&&D"}, {u"R&&D", u"&Run", u"R&&&D"}},
        {"any alphabet", {u"&Файл", u"&формат"}, {u"&Файл", u"ф&ормат"}},
    };
    for (const auto& each : cases) {
        Texts texts = each.given;
        makeMnemonicsDistinct(texts);
        EXPECT_EQ(texts, each.expected) << each.what;
    }
}

TEST(Mnemonics, ReachEveryLineOfAMenuThatHasSome) {
    // With &Mark Text in the menu, Move To needs a letter too. M is taken, so it gets the T that
    // begins its next word.
    for (const bool underlined : {false, true}) {
        const HMENU menu = CreatePopupMenu();
        for (const char16_t* text : {u"Move To", u"", underlined ? u"&Mark Text" : u"Mark Text"})
            AppendMenuW(menu, *text ? MF_STRING : MF_SEPARATOR, 1, text);
        makeMnemonicsDistinct(menu);
        WCHAR text[10];
        GetMenuStringW(menu, 0, text, 10, MF_BYPOSITION);
        EXPECT_EQ(std::u16string(text), underlined ? u"Move &To" : u"Move To");
        DestroyMenu(menu);
    }
}

TEST(Mnemonics, OfEachSubmenuAreSeparate) {
    const HMENU menu = CreatePopupMenu(), submenu = CreatePopupMenu();
    AppendMenuW(submenu, MF_STRING, 1, u"&Zoom");
    AppendMenuW(submenu, MF_STRING, 2, u"&Zone");
    // This item shares its Z with Zoom in the submenu, and Zoom keeps it all the same. Only Zone,
    // in the same submenu, has to move on to o.
    AppendMenuW(menu, MF_POPUP, reinterpret_cast<UINT_PTR>(submenu), u"&Zones");
    makeMnemonicsDistinct(menu);

    WCHAR text[10];
    GetMenuStringW(menu, 1, text, 10, MF_BYCOMMAND);
    EXPECT_EQ(std::u16string(text), u"&Zoom");
    GetMenuStringW(menu, 2, text, 10, MF_BYCOMMAND);
    EXPECT_EQ(std::u16string(text), u"Z&one");
    DestroyMenu(menu);
}
