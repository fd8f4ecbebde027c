// The library's entry points, its start and its end.
#include "frame/control/LumericModule.h"
#include "frame/control/Platform.h"
#include "frame/control/RegistrationIds.h"
#include "frame/control/TraceScope.h"
#include "frame/control/UILanguageTypes.h"
#include "module/ObjectMap.h"
#include "module/SharedObjects.h"
#include "module/TypeLibrary.h"
#include "platform/core/Machine.h"

constexpr LogChannel traceChannel = LogChannel::Module;

// ---- start and end ----

namespace {

class CLumericApp : public CWinApp {
public:
    BOOL InitInstance() override;
    int ExitInstance() override;

    DECLARE_MESSAGE_MAP()

private:
    void SetProfile(); // the settings of all controls lie below a key of the host's own
};

// Members are constructed in this order when the library is loaded, and destroyed in reverse. Static objects
// would guarantee neither, and a host may load the library again.
struct Library {
    struct Types {
        Types() { RegisterTypeLibrary(); }
        ~Types() { ForgetTypeLibrary(); }
    } types;
    CLumericModule module{g_ObjectMap};
    CLumericApp app;
    struct SharedObjects {
        SharedObjects() { StartSharedObjects(); }
        ~SharedObjects() { EndSharedObjects(); }
    } sharedObjects;
};
Library* g_pLibrary = nullptr; // left alone when the process ends without unloading

} // namespace

extern "C" BOOL DllMain(HINSTANCE instance, DWORD reason, void*) {
    if (reason == DLL_PROCESS_ATTACH)
        g_pLibrary = new Library;
    const BOOL done = AfxDllMain(AfxGetStaticModuleState(), instance, reason);
    if (reason == DLL_PROCESS_DETACH || !done)
        delete std::exchange(g_pLibrary, nullptr);
    return done;
}

BEGIN_MESSAGE_MAP(CLumericApp, CWinApp)
END_MESSAGE_MAP()

BOOL CLumericApp::InitInstance() {
    SetProfile();
    for (const UILanguage& language : UI_LANGUAGES) // English, or the first that is installed
        if (GetLumericModule().LoadUIResourceModule(UINT(language.id)))
            break;
    VantlogInit(ground::nativePath((GetLibraryFolder() + u"vantlog_log.ini").view()).c_str());
    TRACE_MESSAGE(Info, "Lumeric has been loaded.");
    return CWinApp::InitInstance();
}

int CLumericApp::ExitInstance() {
    GetLumericModule().FreeUIResourceModule();
    TRACE_MESSAGE(Info, "Lumeric has been unloaded.");
    VantlogRelease();
    return CWinApp::ExitInstance();
}

void CLumericApp::SetProfile() {
    SetRegistryKey(u"Tavorin");
    constexpr size_t longest = 242; // with the product's part the whole name stays below 260 characters
    const auto host = ground::splitPath(GetModulePath(nullptr).view()).name.substr(0, longest);
    free(const_cast<LPWSTR>(m_pszProfileName));
    m_pszProfileName = _wcsdup((u"PELK16.0.Lumeric\\" + host).c_str());
}

// ---- classes and registration ----

namespace {

// Scripts are read and written the same way whatever language the calling thread has chosen.
class SystemLocale {
public:
    SystemLocale() : m_former(GetThreadLocale()) { SetThreadLocale(LOCALE_SYSTEM_DEFAULT); }
    ~SystemLocale() { SetThreadLocale(m_former); }
    SystemLocale(const SystemLocale&) = delete;
    SystemLocale& operator=(const SystemLocale&) = delete;

private:
    const LCID m_former;
};

} // namespace

extern "C" HRESULT DllRegisterServer() {
    const SystemLocale locale;
    ground::RegistryTransaction changes; // half a registration would be worse than none
    HRESULT result = GetLumericModule().UpdateRegistryFromResource(IDR_LUMERIC, TRUE);
    if (SUCCEEDED(result))
        result = GetLumericModule().DllRegisterServer(TRUE);
    if (SUCCEEDED(result))
        changes.keep();
    return result;
}

extern "C" HRESULT DllUnregisterServer() {
    const SystemLocale locale;
    ground::RegistryTransaction changes;
    HRESULT result = GetLumericModule().DllUnregisterServer(TRUE);
    if (SUCCEEDED(result))
        result = GetLumericModule().UpdateRegistryFromResource(IDR_LUMERIC, FALSE);
    if (SUCCEEDED(result))
        changes.keep();
    return result;
}

extern "C" HRESULT DllGetClassObject(REFCLSID clsid, REFIID iid, void** object) {
    return GetLumericModule().DllGetClassObject(clsid, iid, object);
}

extern "C" HRESULT DllCanUnloadNow() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    return AfxDllCanUnloadNow() == S_OK ? GetLumericModule().DllCanUnloadNow() : S_FALSE;
}
