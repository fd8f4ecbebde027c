// This program is linked with -rdynamic, as many hosts are: the loader prefers its functions to any of the
// same name that the library exports.
#include "controls/thumbnails/TvcTypes.h"
#include "frame/control/CmnVisual.h"
#include "platform/core/Modules.h"
#include "platform/core/Text.h"

#include <gtest/gtest.h>

#include <dlfcn.h>

// The library has a function of this name, by which it finds its language modules.
CString GetLibraryFolder() { return u"/nowhere/"; }

TEST(Host, WithAFunctionOfTheSameNameKeepsTheMenus) {
    Dl_info own{};
    ASSERT_TRUE(dladdr(reinterpret_cast<void*>(&GetLibraryFolder), &own) && own.dli_sname) << "not exported";

    const HMODULE library = LoadLibrary(u"Lumeric.dll");
    ASSERT_EQ(reinterpret_cast<HRESULT (*)()>(GetProcAddress(library, "DllRegisterServer"))(), S_OK);
    {
        CComPtr<ICmnVisualUIHelper> control;
        ASSERT_EQ(control.CoCreateInstance(CLSID_Tvc), S_OK);
        CComBSTR text;
        EXPECT_EQ(control->GetMenuString(TVC_COPY, &text), S_OK);
        EXPECT_GE(CString(text.m_str).Find(u"Copy"), 0);
    }
    CoFreeUnusedLibraries();
    FreeLibrary(library);
}
