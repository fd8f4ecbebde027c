// The end of a program that has kept in a static object what it uses.
#include "platform/core/Machine.h"
#include "platform/core/Modules.h"
#include "platform/gdi/Draw.h"
#include "platform/gdi/ImageList.h"
#include "platform/user/Menu.h"
#include "tests/ScratchFolder.h"
#include "tests/editor/RecognisedDocument.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <optional>

namespace {

// A static object of the host. It is older than all that the library and the ground make at their first use,
// so it is destroyed after them.
struct KeptToTheEnd {
    HMODULE library = nullptr;
    std::optional<RecognisedDocument> document;
    HDC context = nullptr;
    HBRUSH brush = nullptr;
    HIMAGELIST images = nullptr;
    HMENU menu = nullptr;

    void fill() {
        library = LoadLibrary(u"Lumeric.dll");
        document.emplace().add(u"unsaved");
        context = CreateCompatibleDC(nullptr);
        brush = CreateSolidBrush(RGB(1, 2, 3));
        images = ImageList_Create(16, 16, ILC_COLOR32, 1, 1);
        menu = CreatePopupMenu();
    }

    ~KeptToTheEnd() {
        const bool isWhole = SUCCEEDED(document->host->Close()) && DeleteDC(context) && DeleteObject(brush) &&
                             ImageList_Destroy(images) && DestroyMenu(menu);
        document.reset();
        std::fputs(isWhole && FreeLibrary(library) ? "all is closed" : "something was gone", stderr);
    }
};

} // namespace

TEST(Host, MayCloseEverythingAfterTheEndOfMain) {
    const ScratchFolder folder; // for the unsaved pages
    const auto useAndExit = [&] {
        platform::changeMachine([&](platform::Machine& now) { now.temporaryFolder = folder.file(u""); });
        static KeptToTheEnd host;
        host.fill();
        std::exit(0);
    };
    EXPECT_EXIT(useAndExit(), testing::ExitedWithCode(0), "all is closed");
    EXPECT_EQ(folder.fileCount(), 1);
}
