// A host that knows the library only through the registry, so that it really comes and goes.
#include "platform/com/TypeTable.h"
#include "platform/core/Registry.h"
#include "tests/LoadedLibrary.h"

#include <fstream>

namespace {

bool isMapped() {
    std::ifstream maps("/proc/self/maps");
    for (std::string line; std::getline(maps, line);)
        if (line.ends_with("/Lumeric.dll"))
            return true;
    return false;
}

std::vector<CString> registeredClasses() {
    std::vector<CString> names;
    WCHAR name[100];
    DWORD length = 100;
    for (DWORD i = 0; RegEnumKeyExW(HKEY_CLASSES_ROOT, i, name, &length, nullptr, nullptr, nullptr,
                                    nullptr) == ERROR_SUCCESS;
         ++i, length = 100)
        if (CString(name).Left(8) == u"Lumeric." &&
            CRegKey().Open(HKEY_CLASSES_ROOT, CString(name) + u"\\CLSID") == ERROR_SUCCESS)
            names.push_back(name);
    return names;
}

} // namespace

TEST(Host, MakesEveryClassAgainAndAgain) {
    {
        const LoadedLibrary library;
        ASSERT_EQ(library.call("DllRegisterServer"), S_OK);
    }
    const auto classes = registeredClasses();
    EXPECT_GE(classes.size(), 2u); // a name with and one without a version each
    for (int round = 0; round < 3; ++round) {
        ASSERT_FALSE(isMapped());
        for (const CString& name : classes) {
            SCOPED_TRACE(platform::toUtf8(name.view()));
            CLSID clsid;
            ASSERT_EQ(CLSIDFromProgID(name, &clsid), S_OK);
            CComPtr<IUnknown> object;
            EXPECT_EQ(object.CoCreateInstance(clsid), S_OK);
            if (const CComQIPtr<IDispatch> calls(object); calls) {
                CComPtr<ITypeInfo> description;
                EXPECT_EQ(calls->GetTypeInfo(0, 0, &description), S_OK);
            }
        }
        EXPECT_TRUE(isMapped());
        CoFreeUnusedLibraries();
    }
    EXPECT_FALSE(isMapped());
}
