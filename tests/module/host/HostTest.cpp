// A host that knows the library only through the registry, so that it really comes and goes.
#include "platform/atl/Host.h"
#include "frame/control/CmnVisual.h"
#include "platform/com/TypeTable.h"
#include "platform/core/Registry.h"
#include "platform/robot/Robot.h"
#include "tests/LoadedLibrary.h"
#include "toolkit/host/HostObjects.h"

#include <fstream>

namespace {

// Uses each registered class as a program would that is not linked with the library, and checks
// after each that the library has left the process. The process's own memory map is read for this,
// so the answer does not rest on what COM or the library reports. The library registers itself
// once and is let go; after that each class is described, and shown if it is a control, by name
// alone. A second round proves that the library works again after it has been unloaded.
bool isMapped() {
    std::ifstream maps("/proc/self/maps");
    for (std::string line; std::getline(maps, line);)
        if (line.ends_with("/Lumeric.dll"))
            return true;
    return false;
}

bool hasKey(const CString& path) { return CRegKey().Open(HKEY_CLASSES_ROOT, path) == ERROR_SUCCESS; }

// By their names without a version.
std::vector<CString> registeredClasses() {
    std::vector<CString> names;
    WCHAR name[100];
    DWORD length = 100;
    // A key counts if it begins with "Lumeric." and has a CurVer subkey, which belongs to the name
    // without a version. The length is set back to 100 each time because the call overwrites it.
    for (DWORD i = 0; RegEnumKeyExW(HKEY_CLASSES_ROOT, i, name, &length, nullptr, nullptr, nullptr,
                                    nullptr) == ERROR_SUCCESS;
         ++i, length = 100)
        if (CString(name).Left(8) == u"Lumeric." && hasKey(CString(name) + u"\\CurVer"))
            names.push_back(name);
    return names;
}

bool isControl(const CString& name) {
    CLSID clsid;
    // A GUID in braces has 38 characters, and one more is needed for the closing zero.
    WCHAR id[39];
    return SUCCEEDED(CLSIDFromProgID(name, &clsid)) && StringFromGUID2(clsid, id, 39) &&
           hasKey(CString(u"CLSID\\") + id + u"\\Control");
}

void describe(const CString& name) {
    CLSID clsid;
    ASSERT_EQ(CLSIDFromProgID(name, &clsid), S_OK);
    CComPtr<IUnknown> object;
    ASSERT_EQ(object.CoCreateInstance(clsid), S_OK);
    CComPtr<ITypeInfo> description;
    // Classes without automation, such as property pages, are only created and released.
    if (const CComQIPtr<IDispatch> calls(object); calls)
        EXPECT_EQ(calls->GetTypeInfo(0, 0, &description), S_OK);
}

// In a window of the host, with a document where it takes one.
void show(const CString& name, IHDocument* document) {
    CAxWindow window;
    RECT place{0, 0, 300, 200};
    window.Create(nullptr, place, nullptr, WS_POPUP | WS_VISIBLE);
    ASSERT_EQ(window.CreateControl(name), S_OK);
    {
        // The block makes this pointer let go of the control before the window is destroyed. A
        // control without this interface, or one that refuses the document, is merely created and
        // closed.
        CComPtr<ICmnVisual> control;
        if (SUCCEEDED(window.QueryControl(IID_ICmnVisual, reinterpret_cast<void**>(&control))) &&
            SUCCEEDED(control->Int_Attach(document))) {
            // Paints at once, while the document is still attached.
            window.UpdateWindow();
            EXPECT_EQ(control->Int_Detach(), S_OK);
        }
    }
    window.DestroyWindow();
}

} // namespace

TEST(Host, UsesEveryClassAndUsesItAgain) {
    platform::Robot robot;
    {
        // The inner block gives the library back after the registration; the first check in the
        // rounds expects it to be gone.
        const LoadedLibrary library;
        ASSERT_EQ(library.call("DllRegisterServer"), S_OK);
    }
    const auto classes = registeredClasses();
    EXPECT_TRUE(std::ranges::any_of(classes, isControl));
    const auto document = CreateHostDocument(CreateHostApplication());
    for (int round = 0; round < 2; ++round) {
        EXPECT_FALSE(isMapped());
        for (const CString& name : classes) {
            SCOPED_TRACE(platform::toUtf8(name.view()));
            describe(name);
            if (isControl(name))
                show(name, document);
            // The objects are gone by now, but the library stays mapped until COM is told to free
            // what is unused. Any reference left behind by a class would show in the check after
            // that.
            EXPECT_TRUE(isMapped());
            CoFreeUnusedLibraries();
            EXPECT_FALSE(isMapped());
        }
    }
}
