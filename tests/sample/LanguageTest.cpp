// The running sample in other languages: switching reaches every control, and no menu has a mnemonic twice.
#include "controls/scanner/ResourceIds.h"
#include "platform/user/MenuRecord.h"
#include "sample/Menus.h"
#include "sample/SampleDocument.h"
#include "sample/Tools.h"
#include "tests/resources/Languages.h"
#include "tests/sample/SampleRig.h"
#include "toolkit/kernel/Languages.h"

#include <algorithm>
#include <map>

namespace {

// What a control shows now, and the texts of its windows, hidden ones too.
struct Look {
    std::shared_ptr<platform::Surface> picture;
    std::vector<std::string> texts;

    bool showsSameAs(const Look& other) const { return encodePng(*picture) == encodePng(*other.picture); }
};

void appendTexts(HWND parent, std::vector<std::string>& texts) {
    for (HWND child = GetWindow(parent, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        if (const std::u16string text = Seen(child).text(); !text.empty())
            texts.push_back(platform::toUtf8(text));
        appendTexts(child, texts);
    }
}

void checkMnemonics(const std::string& where, HMENU menu) {
    std::vector<std::u16string> texts;
    for (const platform::MenuItem& item : platform::findMenuRecord(menu)->items) {
        texts.push_back(item.text);
        if (item.submenu)
            checkMnemonics(where + " > " + platform::toUtf8(item.text), item.submenu);
    }
    expectDistinctMnemonics(where, texts);
}

struct SampleLanguage : SampleRig {
    SampleLanguage() {
        OpenSampleDocuments(session);
        open();
    }

    void switchTo(LONG language) {
        window->SetLanguage(language);
        robot.idle();
    }

    std::map<std::string, Look> looks() {
        robot.click(pane(Place::Text)); // the same caret and command states each time
        SetFocus(nullptr);              // without blinking
        robot.pass(2000);
        std::map<std::string, Look> all;
        for (const PaneRow& row : PaneRows()) {
            Look& look = all[platform::toUtf8(row.title)];
            look.picture = pane(row.place).picture();
            appendTexts(pane(row.place), look.texts);
            std::ranges::sort(look.texts);
        }
        return all;
    }

    void checkNextMenu(const std::string& where) {
        robot.next(Robot::Menu, [=, this](Seen menu) {
            checkMnemonics(where, reinterpret_cast<HMENU>(SendMessageW(menu, MN_GETHMENU, 0, 0)));
            robot.key(VK_ESCAPE);
        });
    }
};

} // namespace

TEST_F(SampleLanguage, SwitchedControlsLookAsIfStartedInThatLanguage) {
    const auto before = looks();
    switchTo(LANGUAGE_GERMAN);
    const auto switched = looks();
    window->DestroyWindow();
    open();
    const auto started = looks();

    for (const auto& [control, look] : switched) {
        const Look& expected = started.at(control);
        EXPECT_EQ(look.texts, expected.texts) << control;
        EXPECT_TRUE(look.showsSameAs(expected))
            << Robot::save(*look.picture, "switched " + control) << " and "
            << Robot::save(*expected.picture, "started " + control);
    }
    for (const char* showsWords : {"Workflow Bar", "Page List"})
        EXPECT_FALSE(switched.at(showsWords).showsSameAs(before.at(showsWords))) << showsWords;
}

TEST_F(SampleLanguage, EveryControlDescribesItsCommandsInTheNewLanguage) {
    const auto descriptions = [&] {
        constexpr LONG commandsAsked = 400; // every control has some below that
        std::map<std::string, std::u16string> all;
        for (const Pane& each : window->panes)
            for (LONG command = 0; each.commands && command < commandsAsked; ++command)
                if (CComBSTR text;
                    SUCCEEDED(each.commands->GetMessageString(command, &text)) && text.Length())
                    all[platform::toUtf8(each.row.title) + " " + std::to_string(command)] = text.m_str;
        return all;
    };
    const auto before = descriptions();
    ASSERT_FALSE(before.empty());
    switchTo(LANGUAGE_GERMAN);
    for (const auto& [command, text] : descriptions())
        EXPECT_NE(text, before.at(command)) << command;
}

// It is made in code, so no template shows it.
TEST_F(SampleLanguage, TheScannerSheetsDefaultButtonGrowsWithItsText) {
    switchTo(LANGUAGE_RUSSIAN);
    robot.next(Robot::Dialog, [&](Seen sheet) {
        const RECT button = sheet.item(IDC_SPC_DEFAULT).rectangle(), ok = sheet.item(IDOK).rectangle();
        EXPECT_GT(button.right - button.left, ok.right - ok.left);
        EXPECT_LT(button.right, ok.left);
        robot.key(VK_ESCAPE);
    });
    ShowScannerSettings(*window, session);
}

TEST_F(SampleLanguage, MenusPutTogetherAtRunTimeHaveDistinctMnemonics) {
    for (const LONG language :
         {LANGUAGE_ENGLISH, LANGUAGE_GERMAN, LANGUAGE_FRENCH, LANGUAGE_DUTCH, LANGUAGE_ITALIAN,
          LANGUAGE_BRAZILIAN, LANGUAGE_SWEDISH, LANGUAGE_SPANISH, LANGUAGE_RUSSIAN}) {
        SCOPED_TRACE(language);
        switchTo(language);
        expectDistinctMnemonics("the menu bar", MenuTitles());
        for (const std::u16string& title : MenuTitles()) {
            checkNextMenu(platform::toUtf8(title));
            window->PostMessage(WM_SYSCHAR, platform::mnemonicIn(title));
            robot.idle();
        }
        for (const Place place : {Place::Image, Place::Text}) {
            checkNextMenu("the context menu of " + platform::toUtf8(window->PaneAt(place).row.title));
            robot.rightClick(pane(place));
        }
    }
}
