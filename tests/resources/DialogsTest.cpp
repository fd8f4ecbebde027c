// The library's dialog templates in every language, for what an open dialog does not show: the controls that
// its code hides, and the texts that it replaces. The open dialogs are in tests/sample/EveryDialogTest.cpp.
#include "platform/dialogs/Dialog.h"
#include "tests/resources/CutTexts.h"

using namespace platform;

struct Dialogs : LanguageTest {
    // The dialog stands alone, also if it is a page.
    template <class Check>
    void forEachTemplate(Check check) {
        const auto dialogs = language.dialogs();
        ASSERT_FALSE(dialogs.empty());
        for (auto [id, description] : dialogs) {
            description.style = (description.style & ~(WS_CHILD | WS_VISIBLE)) | WS_POPUP;
            const HWND dialog = createDialog(description, language.handle, nullptr, nullptr, 0);
            ASSERT_TRUE(dialog) << id;
            check(Seen(dialog), "dialog " + std::to_string(id));
            DestroyWindow(dialog);
        }
    }

    Robot robot;
};

TEST_P(Dialogs, HaveRoomForTheTextsOfAllControlsAlsoHiddenOnes) {
    forEachTemplate([&](Seen dialog, const std::string& name) {
        const TextWatch watch([&](const DrawnText& drawn) {
            if (const int missing = missingPixels(drawn))
                ADD_FAILURE() << name << " " << inQuotes(dialog.text()) << ", control " << rowOf(drawn.window)
                              << ": " << inQuotes(drawn.text) << " lacks " << missing << " pixels";
        });
        for (const Seen control : childrenOf(dialog))
            ShowWindow(control, SW_SHOWNA);
        ShowWindow(dialog, SW_SHOW);
        robot.idle();
    });
}

TEST_P(Dialogs, HaveDistinctMnemonics) {
    forEachTemplate([](Seen dialog, const std::string& name) {
        std::vector<std::u16string> labels{dialog.text()}; // a page's tab may have a mnemonic
        for (const Seen control : childrenOf(dialog))
            if (GetWindowLongW(control, GWL_STYLE) & WS_VISIBLE)
                labels.push_back(labelOf(control));
        expectDistinctMnemonics(name, labels);
    });
}

INSTANTIATE_TEST_SUITE_P(, Dialogs, testing::ValuesIn(UI_LANGUAGES), testing::PrintToStringParamName());
