// What the library leaves in the registry, and where its settings lie.
#include "controls/auxiliary/VisualHelp.h"
#include "module/TypeLibrary.h"
#include "platform/core/Files.h"
#include "platform/core/Machine.h"
#include "tests/LoadedLibrary.h"
#include "tests/RegistryText.h"

using namespace platform;

namespace {

// A key that cannot be opened for whatever reason counts as absent. The temporary CRegKey closes
// the key again at once.
bool exists(HKEY root, const CString& path) { return CRegKey().Open(root, path) == ERROR_SUCCESS; }

const CString scriptedKey = u"Software\\Halvero\\PELK16.0.Lumeric";

} // namespace

// Registers, plants a leftover, registers again and compares the entries, then unregisters twice.
// The second registration must clear out its own key first, and unregistering must succeed even
// with nothing left to remove.
TEST(Registration, TwiceThenTakenBack) {
    const LoadedLibrary library;
    // Set to a known value so that the checks below can tell whether registering and unregistering
    // give the thread its locale back.
    SetThreadLocale(0x407);
    ASSERT_EQ(library.call("DllRegisterServer"), S_OK);
    CRegKey left;
    // Create makes the keys on the way too, so Left holds a subkey and can go only if the whole
    // branch is deleted.
    left.Create(HKEY_CURRENT_USER, scriptedKey + u"\\Left\\Over");
    ASSERT_EQ(library.call("DllRegisterServer"), S_OK);
    EXPECT_EQ(GetThreadLocale(), 0x407u);

    EXPECT_TRUE(exists(HKEY_CURRENT_USER, scriptedKey));
    EXPECT_FALSE(exists(HKEY_CURRENT_USER, scriptedKey + u"\\Left"));
    // The entry for the file name leads to the identifier, under which the library's name is
    // stored. The identifier is read here and not written out, and the class must carry the same
    // one.
    const CString appId = registryText(HKEY_CLASSES_ROOT, u"AppID\\Lumeric.DLL", u"AppID");
    EXPECT_EQ(registryText(HKEY_CLASSES_ROOT, u"AppID\\" + appId), u"Lumeric");

    const CString clsid = GuidText(CLSID_VisualHelp), classKey = u"CLSID\\" + clsid;
    const CString libraryId = GuidText(LIBID_LumericLib);
    // A row without a name means the default value of the key.
    const struct {
        CString key;
        LPCWSTR name;
        CString value;
    } rows[] = {
        {u"Lumeric.VisualHelp.16", nullptr, u"VisualHelp Class"},
        {u"Lumeric.VisualHelp.16\\CLSID", nullptr, clsid},
        {u"Lumeric.VisualHelp\\CurVer", nullptr, u"Lumeric.VisualHelp.16"},
        {classKey, nullptr, u"VisualHelp Class"},
        {classKey, u"AppID", appId},
        {classKey + u"\\ProgID", nullptr, u"Lumeric.VisualHelp.16"},
        {classKey + u"\\VersionIndependentProgID", nullptr, u"Lumeric.VisualHelp"},
        {classKey + u"\\InprocServer32", nullptr, GetModulePath(library.module)},
        {classKey + u"\\InprocServer32", u"ThreadingModel", u"Apartment"},
        {classKey + u"\\TypeLib", nullptr, libraryId},
    };
    for (const auto& row : rows)
        EXPECT_EQ(registryText(HKEY_CLASSES_ROOT, row.key, row.name), row.value) << toUtf8(row.key.view());
    // The class is marked as programmable but not as a control.
    EXPECT_TRUE(exists(HKEY_CLASSES_ROOT, classKey + u"\\Programmable"));
    EXPECT_FALSE(exists(HKEY_CLASSES_ROOT, classKey + u"\\Control"));
    EXPECT_TRUE(exists(HKEY_CLASSES_ROOT, u"TypeLib\\" + libraryId + u"\\6.0"));

    ASSERT_EQ(library.call("DllUnregisterServer"), S_OK);
    EXPECT_EQ(GetThreadLocale(), 0x407u);
    for (const CString& gone : {classKey, CString(u"Lumeric.VisualHelp"), CString(u"Lumeric.VisualHelp.16"),
                                u"TypeLib\\" + libraryId})
        EXPECT_FALSE(exists(HKEY_CLASSES_ROOT, gone)) << toUtf8(gone.view());
    EXPECT_FALSE(exists(HKEY_CURRENT_USER, scriptedKey));
    // Only the library's own key goes; the parent may hold the settings of other products.
    EXPECT_TRUE(exists(HKEY_CURRENT_USER, u"Software\\Halvero"));
    EXPECT_TRUE(exists(HKEY_CLASSES_ROOT, u"AppID")); // which others share
    EXPECT_FALSE(exists(HKEY_CLASSES_ROOT, u"AppID\\" + appId));
    EXPECT_FALSE(exists(HKEY_CLASSES_ROOT, u"AppID\\Lumeric.DLL"));
    EXPECT_EQ(library.call("DllUnregisterServer"), S_OK);
}

// The type library is entered last; without its descriptions that fails.
TEST(Registration, AFailureLeavesNoHalf) {
    // The name and the scripted key must be absent after the failure, although the type library's
    // turn comes only after theirs. So a failed registration has to take back what it has already
    // written.
    const LoadedLibrary library;
    ForgetTypeLibrary();
    SetThreadLocale(0x407);
    EXPECT_TRUE(FAILED(library.call("DllRegisterServer")));
    EXPECT_EQ(GetThreadLocale(), 0x407u);
    EXPECT_FALSE(exists(HKEY_CLASSES_ROOT, u"Lumeric.VisualHelp"));
    EXPECT_FALSE(exists(HKEY_CURRENT_USER, scriptedKey));
}

// The registry entries outlast the library that wrote them. The first scope only registers and
// then unloads, so the object created later can come only from a library that COM found and loaded
// through those entries.
TEST(Registration, HostsCreateByNameAndTheLibraryLeavesWhenUnused) {
    {
        const LoadedLibrary library;
        ASSERT_EQ(library.call("DllRegisterServer"), S_OK);
    }
    EXPECT_EQ(GetModuleHandle(u"Lumeric.dll"), nullptr);
    CLSID clsid;
    ASSERT_EQ(CLSIDFromProgID(u"Lumeric.VisualHelp", &clsid), S_OK);
    CComPtr<IVisualHelp> help;
    ASSERT_EQ(help.CoCreateInstance(clsid), S_OK);
    // COM asks the library whether it can go. The living object makes it refuse, and after the
    // release the same call unloads it.
    CoFreeUnusedLibraries();
    EXPECT_NE(GetModuleHandle(u"Lumeric.dll"), nullptr);
    help.Release();
    CoFreeUnusedLibraries();
    EXPECT_EQ(GetModuleHandle(u"Lumeric.dll"), nullptr);
}

// Each pass pretends that another program is the host and writes 75 under its own name. The next
// pass must still read the default of 100, which it would not if the hosts shared a key.
TEST(Profile, EachHostHasItsOwnSettings) {
    const std::u16string folder = splitPath(machine().hostFile).folder;
    // Longer than the 260 characters that the profile name must stay below, so the name has to be
    // shortened.
    const std::u16string longName(300, u'x');
    for (const std::u16string& host : {std::u16string(u"Scan"), std::u16string(u"Read.It"), longName}) {
        // Must come before the library is loaded, since the profile name is already set during
        // loading.
        changeMachine([&](Machine& machine) { machine.hostFile = folder + host + u".exe"; });
        const LoadedLibrary library;
        const AFX_MAINTAIN_STATE2 inside(library.state());
        EXPECT_EQ(AfxGetApp()->GetProfileInt(u"Lumeric.TEC", u"Zoom", 100), 100u) << "another host's";
        EXPECT_TRUE(AfxGetApp()->WriteProfileInt(u"Lumeric.TEC", u"Zoom", 75));
        EXPECT_LT(lstrlen(AfxGetApp()->m_pszProfileName), 260);
    }
    // Only the extension is cut from the host's name: Read.It.exe gives Read.It, with its inner
    // dot kept.
    for (const CString host : {u"Scan", u"Read.It"})
        EXPECT_TRUE(
            exists(HKEY_CURRENT_USER, u"Software\\Tavorin\\PELK16.0.Lumeric\\" + host + u"\\Lumeric.TEC"));
}
