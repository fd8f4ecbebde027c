/*
 * Opens a property frame on a home-made page and checks which calls the page gets. The test first
 * registers a module and a registry key that lead from the page's class id to Factory, which hands
 * out the global page. OleCreatePropertyFrame then runs a modal sheet, while the callback queued
 * with the robot plays the user. The page notes its main calls in events, and their order is
 * compared after the frame has closed.
 */
#include "platform/com/Ole.h"
#include "platform/core/Modules.h"
#include "platform/core/Registry.h"
#include "platform/dialogs/PropertySheet.h"
#include "platform/robot/Robot.h"
#include "platform/user/Window.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

CLASS_ID(SizePage, "6c9a3b52-5c1e-4b8d-8f0f-5ad3b1b4de01")

std::vector<std::string> events;

// Holds one push button that makes the page dirty.
class PageObject final : public Object<IPropertyPage> {
public:
    HRESULT SetPageSite(IPropertyPageSite* value) override {
        site = value;
        return S_OK;
    }
    HRESULT Activate(HWND parent, const RECT* place, BOOL) override {
        events.push_back("activate");
        // The button sits at 0, 0 of the parent, so the rectangle's right and bottom serve as its
        // width and height.
        window = CreateWindowExW(0, u"Button", u"Size", WS_CHILD | WS_TABSTOP, 0, 0, place->right,
                                 place->bottom, parent, nullptr, nullptr, nullptr);
        return window ? S_OK : E_FAIL;
    }
    HRESULT Deactivate() override {
        events.push_back("deactivate");
        return DestroyWindow(window) ? S_OK : E_FAIL;
    }
    HRESULT GetPageInfo(PROPPAGEINFO* info) override {
        const std::u16string title = u"Sizes";
        // Whoever asks for the page info frees the title, so it comes from the COM allocator.
        // "Sizes" needs six units, the last for the closing zero.
        info->pszTitle = static_cast<LPWSTR>(CoTaskMemAlloc((title.size() + 1) * sizeof(WCHAR)));
        title.copy(info->pszTitle, title.size());
        info->pszTitle[title.size()] = 0;
        info->size = {240, 130};
        return S_OK;
    }
    HRESULT SetObjects(ULONG count, IUnknown**) override {
        events.push_back("objects " + std::to_string(count));
        return S_OK;
    }
    HRESULT Show(UINT command) override {
        ShowWindow(window, int(command));
        return S_OK;
    }
    HRESULT Move(const RECT*) override { return S_OK; }
    HRESULT IsPageDirty() override { return dirty ? S_OK : S_FALSE; }
    HRESULT Apply() override {
        events.push_back("apply");
        // From here on IsPageDirty answers S_FALSE, until the next change.
        dirty = false;
        return S_OK;
    }
    HRESULT TranslateAccelerator(tagMSG*) override { return S_FALSE; }

    void change() {
        // Set before the site is told, because the site may ask IsPageDirty from within the call.
        dirty = true;
        site->OnStatusChange(PROPPAGESTATUS_DIRTY);
    }

    CComPtr<IPropertyPageSite> site;
    HWND window = nullptr;
    bool dirty = false;
};
// Global so that the test can look into the same object that the frame gets from the factory. It
// must be set before the frame opens.
CComPtr<PageObject> page;

class Factory final : public Object<IClassFactory> {
public:
    HRESULT CreateInstance(IUnknown*, REFIID iid, void** object) override {
        return page->QueryInterface(iid, object);
    }
    HRESULT LockServer(BOOL) override { return S_OK; }
};
HRESULT getClassObject(REFCLSID, REFIID iid, void** object) {
    return make<Factory>()->QueryInterface(iid, object);
}

} // namespace

TEST(PropertyFrame, ShowsPageObjectsAndAppliesWhatChanged) {
    registerModule(
        {.name = u"pages.dll", .entries = {{"DllGetClassObject", reinterpret_cast<void*>(&getClassObject)}}});
    // A GUID in braces has 38 characters, and one more is the closing zero.
    WCHAR text[39];
    StringFromGUID2(CLSID_SizePage, text, 39);
    CRegKey key;
    key.Create(HKEY_CLASSES_ROOT, (u"CLSID\\" + std::u16string(text) + u"\\InprocServer32").c_str());
    key.SetStringValue(nullptr, u"pages.dll");

    page = make<PageObject>();
    Robot robot;
    // Queued beforehand, since the frame call below returns only once the sheet is closed.
    robot.next(Robot::Dialog, [&](Seen sheet) {
        EXPECT_EQ(sheet.text(), u"Control");
        EXPECT_FALSE(sheet.item(ID_APPLY_NOW).enabled());
        EXPECT_EQ(Seen(page->window).size().cx, 240);
        page->change();
        EXPECT_TRUE(sheet.item(ID_APPLY_NOW).enabled());
        robot.click(sheet.item(IDOK));
    });
    CLSID pages[] = {CLSID_SizePage};
    IUnknown* objects[] = {page};
    EXPECT_EQ(OleCreatePropertyFrame(nullptr, 0, 0, u"Control", 1, objects, 1, pages, 0, 0, nullptr), S_OK);
    EXPECT_EQ(events,
              (std::vector<std::string>{"objects 1", "activate", "apply", "deactivate", "objects 0"}));
    // The page holds a reference to its site, so the frame has to take it back with a null site.
    EXPECT_FALSE(page->site);
    page.Release();
}
