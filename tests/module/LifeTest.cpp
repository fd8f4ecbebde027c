// The library comes, works, goes and comes again, all in one process.
#include "controls/auxiliary/VisualHelp.h"
#include "frame/control/RegisteredNames.h"
#include "platform/com/DataObject.h"
#include "platform/user/Message.h"
#include "tests/LoadedLibrary.h"
#include "toolkit/diagnostics/Log.h"

using namespace platform;

constexpr int moduleChannel = 66;

// Goes through three full rounds, because anything that one round left behind would upset the
// checks of the next. The replaced language module serves as a probe: its start and stop record
// what else is up at that moment.
TEST(Life, StartsAndEndsInOrderEachTime) {
    toolkit::keepLog(moduleChannel);
    for (int round = 0; round < 3; ++round) {
        // Takes the place of the English module and looks around when it comes and goes.
        std::vector<std::string> steps;
        // There may be no application object yet when this runs, so AfxGetApp() is tested before
        // its profile name is read.
        const auto look = [&](const char* step) {
            const bool logs = g_RecLogModules[moduleChannel] != nullptr;
            const bool hasProfile = AfxGetApp() && AfxGetApp()->m_pszProfileName;
            steps.push_back(std::string(step) + (logs ? ", log on" : ", log off") +
                            (hasProfile ? ", profile" : ""));
        };
        // Both functions refer to look and steps of the current round. The module must therefore
        // be removed at the end of the round, after the library has let go of it.
        registerModule({.name = u"LmResEng.dll",
                        .start =
                            [&] {
                                look("texts come");
                                return true;
                            },
                        .stop = [&] { look("texts go"); }});
        {
            const LoadedLibrary library;
            // The order of loading is profile name, then texts, then log. The log is off when the
            // texts come, yet the line about loading is there afterwards.
            EXPECT_EQ(steps, std::vector<std::string>{"texts come, log off, profile"});
            EXPECT_EQ(GetLumericModule().GetUILangID(), 0u);
            EXPECT_NE(findType(IID_ICmnVisual), nullptr);

            // Taking the lines also empties the channel, which is why the second call below finds
            // only the line about unloading.
            const auto lines = toolkit::takeLog(moduleChannel);
            ASSERT_EQ(lines.size(), 1u);
            EXPECT_EQ(lines[0].text, "Lumeric has been loaded.");
            EXPECT_EQ(lines[0].level, 102u);
            EXPECT_EQ(lines[0].file, ".\\Lumeric.cpp");
        }
        // Unloading runs the other way: the texts go while the log and the profile name are still
        // there. Two steps in all mean that the module was started once and stopped once.
        EXPECT_EQ(steps.back(), "texts go, log on, profile");
        EXPECT_EQ(steps.size(), 2u);
        const auto lines = toolkit::takeLog(moduleChannel);
        ASSERT_EQ(lines.size(), 1u);
        EXPECT_EQ(lines[0].text, "Lumeric has been unloaded.");

        // Nothing of the library may remain in the process: no log channel, no registered type, no
        // resource handle and no module.
        EXPECT_EQ(g_RecLogModules[moduleChannel], nullptr);
        EXPECT_EQ(findType(IID_ICmnVisual), nullptr);
        EXPECT_EQ(_AtlBaseModule.GetResourceInstance(), nullptr);
        EXPECT_EQ(GetModuleHandle(u"Lumeric.dll"), nullptr);
        removeModule(u"LmResEng.dll");
    }
}

// Live objects and server locks each keep the library loaded, and the test takes them away one at
// a time to see that either is enough by itself.
TEST(Life, CanUnloadOnlyWhenNothingIsLeft) {
    const LoadedLibrary library;
    const auto canUnload = [&] { return library.call("DllCanUnloadNow"); };
    const auto getClass = library.entry<HRESULT(REFCLSID, REFIID, void**)>("DllGetClassObject");
    EXPECT_EQ(canUnload(), S_OK);

    CComPtr<IClassFactory> factory;
    ASSERT_EQ(getClass(CLSID_VisualHelp, IID_IClassFactory, reinterpret_cast<void**>(&factory)), S_OK);
    CComPtr<IVisualHelp> help;
    ASSERT_EQ(factory->CreateInstance(nullptr, IID_IVisualHelp, reinterpret_cast<void**>(&help)), S_OK);
    factory->LockServer(TRUE);
    factory.Release();
    // Both the object and the lock hold the library here, though the factory is gone.
    EXPECT_EQ(canUnload(), S_FALSE);
    help.Release();
    EXPECT_EQ(canUnload(), S_FALSE); // still locked

    // The lock belongs to the library and not to the factory that set it, so a new factory can
    // lift it.
    ASSERT_EQ(getClass(CLSID_VisualHelp, IID_IClassFactory, reinterpret_cast<void**>(&factory)), S_OK);
    factory->LockServer(FALSE);
    factory.Release();
    EXPECT_EQ(canUnload(), S_OK);

    // AfxOleLockApp counts in the current module state, so the library's own must be in force for
    // DllCanUnloadNow to notice.
    const AFX_MAINTAIN_STATE2 inside(library.state());
    AfxOleLockApp();
    EXPECT_EQ(canUnload(), S_FALSE);
    AfxOleUnlockApp();
    EXPECT_EQ(canUnload(), S_OK);

    // Starts out as something other than null, so the last check proves that a refused request
    // clears the pointer. An interface's identifier is used as the class, which the library does
    // not offer.
    void* nothing = &factory;
    EXPECT_EQ(getClass(IID_IVisualHelp, IID_IClassFactory, &nothing), CLASS_E_CLASSNOTAVAILABLE);
    EXPECT_EQ(nothing, nullptr);
}

TEST(Life, NamesAreRegisteredBeforeTheFirstControl) {
    const LoadedLibrary library;
    // A set drops duplicates, so five entries mean that the five numbers differ. Zero is what
    // RegisterWindowMessage returns on failure.
    const std::set<UINT> documentMessages{MSG_TVC_DOCUMENTCDCHANGE, MSG_DMC_DOCUMENTCDCHANGE,
                                          MSG_WFVC_DOCUMENTCDCHANGE, MSG_TEC_DOCUMENTCDCHANGE,
                                          MSG_IVC_DOCUMENTCDCHANGE};
    EXPECT_EQ(documentMessages.size(), 5u);
    EXPECT_FALSE(documentMessages.contains(0));
    // Registering the same text again yields the same number, so these comparisons check the exact
    // names, which other programs must share to understand the messages and formats.
    EXPECT_EQ(MSG_TVC_DOCUMENTCDCHANGE, RegisterWindowMessage(u"CTvc::MSG_DOCUMENTCDCHANGE"));
    EXPECT_EQ(MSG_UNICODECHAR, RegisterWindowMessage(u"CHLEUnicodeEdit::MSG_UNICODECHAR"));
    EXPECT_EQ(MSG_LEAVEMODAL, RegisterWindowMessage(u"MSG_LEAVEMODAL"));
    EXPECT_EQ(CF_RTF, RegisterClipboardFormat(u"Rich Text Format"));
    EXPECT_EQ(CF_CSV, RegisterClipboardFormat(u"Csv"));
}
