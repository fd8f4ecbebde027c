// A library with an application object of its own, for the tests of module states.
#include "platform/mfc/App.h"

namespace {

class CLibraryApp : public CWinApp {
public:
    BOOL InitInstance() override {
        SetRegistryKey(u"Maker");
        WriteProfileInt(u"Life", u"Starts", int(GetProfileInt(u"Life", u"Starts", 0)) + 1);
        return CWinApp::InitInstance();
    }
    int ExitInstance() override {
        WriteProfileInt(u"Life", u"Ends", int(GetProfileInt(u"Life", u"Ends", 0)) + 1);
        return CWinApp::ExitInstance();
    }
} theApp;

} // namespace

extern "C" BOOL DllMain(HINSTANCE module, DWORD reason, void*) {
    return AfxDllMain(AfxGetStaticModuleState(), module, reason);
}

extern "C" CWinApp* application() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    return AfxGetApp();
}

// Takes resources from `module` and calls back.
extern "C" void work(HINSTANCE module, void (*back)()) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    AfxSetResourceHandle(module);
    AfxOleLockApp();
    back();
}

extern "C" HRESULT canUnload(bool unlock) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    if (unlock)
        AfxOleUnlockApp();
    return AfxDllCanUnloadNow();
}
