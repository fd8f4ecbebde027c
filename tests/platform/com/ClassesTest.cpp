/*
 * Creates COM classes by way of the registry, from the script that registers them to the library
 * that is loaded and let go again. The helper fills the script with the class identifier and the
 * name of a module, so each test chooses which library the registry points to. A working library,
 * one that doesn't exist and an empty one are tried. The last test covers the text form of
 * identifiers, on which the registry keys depend.
 */
#include "platform/atl/Registrar.h"
#include "platform/core/Modules.h"
#include "tests/platform/com/Greeter.h"

#include <gtest/gtest.h>

namespace {

// CLSID is marked NoRemove because other classes share that key; only the key of this class below
// it is taken back.
constexpr auto script =
    u"HKCR { Test.Greeter = s 'Greeter' { CLSID = s '%CLSID%' } NoRemove CLSID { ForceRemove '%CLSID%' "
    u"= s 'Greeter' { InprocServer32 = s '%MODULE%' { val ThreadingModel = s 'Apartment' } } } }";

CRegObject registrar(LPCWSTR module) {
    // 38 characters, made of 32 digits, four hyphens and two braces, plus the closing zero.
    WCHAR clsid[39];
    StringFromGUID2(CLSID_Greeter, clsid, 39);
    CRegObject registrar;
    registrar.AddReplacement(u"CLSID", clsid);
    registrar.AddReplacement(u"MODULE", module);
    return registrar;
}

} // namespace

TEST(Classes, RegisteredByScriptAreCreatedThroughTheRegistry) {
    CComPtr<IGreeter> greeter;
    EXPECT_EQ(greeter.CoCreateInstance(CLSID_Greeter), REGDB_E_CLASSNOTREG);

    ASSERT_EQ(registrar(u"test-platform-com-library.dll").StringRegister(script), S_OK);
    CLSID clsid{};
    EXPECT_EQ(CLSIDFromProgID(u"Test.Greeter", &clsid), S_OK);
    // Uses the identifier found through the name, so both halves of the script are needed.
    ASSERT_EQ(greeter.CoCreateInstance(clsid), S_OK);
    CComBSTR greeting;
    EXPECT_EQ(greeter->Greet(CComBSTR(u"World"), &greeting), S_OK);
    EXPECT_TRUE(greeting == u"Hello World");

    // The library stays as long as it has objects.
    CoFreeUnusedLibraries();
    EXPECT_NE(GetModuleHandle(u"test-platform-com-library.dll"), nullptr);
    // Gives up the last object. The library doesn't go at once, but with the next
    // CoFreeUnusedLibraries.
    greeter.Release();
    CoFreeUnusedLibraries();
    EXPECT_EQ(GetModuleHandle(u"test-platform-com-library.dll"), nullptr);

    EXPECT_EQ(registrar(u"").StringUnregister(script), S_OK);
    // Neither the class nor its library may be remembered from the earlier success.
    EXPECT_EQ(greeter.CoCreateInstance(CLSID_Greeter), REGDB_E_CLASSNOTREG);
}

TEST(Classes, SayWhatIsMissing) {
    CComPtr<IGreeter> greeter;
    ASSERT_EQ(registrar(u"nowhere.dll").StringRegister(script), S_OK);
    EXPECT_EQ(greeter.CoCreateInstance(CLSID_Greeter), CO_E_DLLNOTFOUND);

    // This module can be found, but has nothing except a name, so no class can be asked of it.
    // That is a different error from a missing library.
    platform::registerModule({.name = u"empty.dll"});
    ASSERT_EQ(registrar(u"empty.dll").StringRegister(script), S_OK);
    EXPECT_EQ(greeter.CoCreateInstance(CLSID_Greeter), CO_E_ERRORINDLL);
}

TEST(Classes, IdentifiersAsText) {
    const GUID guid = __uuidof(IGreeter);
    WCHAR text[39];
    // One character too few for the closing zero gives 0 instead of a shortened text. The count
    // returned on success includes that zero.
    EXPECT_EQ(StringFromGUID2(guid, text, 38), 0);
    EXPECT_EQ(StringFromGUID2(guid, text, 39), 39);
    EXPECT_EQ(std::u16string(text), u"{2F1D7A60-90A4-4D3E-8A51-0C8A7F5F1B01}");
    GUID back{};
    EXPECT_EQ(CLSIDFromString(u"{2f1d7a60-90a4-4d3e-8a51-0c8a7f5f1b01}", &back), S_OK);
    EXPECT_EQ(back, guid);
    // Among these are a missing last digit, a missing hyphen, a space after the brace and a name
    // that isn't registered. Small letters, as above, are no mistake.
    for (const LPCWSTR wrong :
         {u"{2f1d7a60-90a4-4d3e-8a51-0c8a7f5f1b0}", u"{2f1d7a6090a4-4d3e-8a51-0c8a7f5f1b01}",
          u"{2f1d7a60-90a4-4d3e-8a51-0c8a7f5f1b01} ", u"No.Such.Name", u""})
        EXPECT_EQ(CLSIDFromString(wrong, &back), CO_E_CLASSSTRING);
}
