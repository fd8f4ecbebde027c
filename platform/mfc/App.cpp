/*
 * Keeps one record for each module that is asked for and lets each thread select the current one,
 * through which the application object, the resources and the object count are found. A scope
 * guard switches the selection together with the resource source and puts both back, so guards
 * must end in reverse order. The application object enters itself in its module's record when it
 * is built. On top of this lie settings in the registry, a counted wait cursor and the choice of
 * printer.
 */
#include "platform/mfc/App.h"

#include "platform/core/Files.h"
#include "platform/core/Lasting.h"
#include "platform/core/Machine.h"
#include "platform/core/Thread.h"
#include "platform/gdi/Printer.h"
#include "platform/mfc/Dialog.h"
#include "platform/mfc/Wnd.h"
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/Resource.h"

#include <cstdlib>
#include <map>
#include <mutex>
#include <vector>

// ---- module state ----

static AFX_MODULE_STATE* stateOf(HMODULE module) {
    struct States {
        std::mutex lock;
        std::map<HMODULE, AFX_MODULE_STATE> all;
    };
    static States& states = platform::lasting<States>();
    // The lock covers finding and filling the entry. A std::map never moves its entries, so the
    // returned pointer stays good when other modules are added later.
    std::lock_guard guard(states.lock);
    AFX_MODULE_STATE& state = states.all[module];
    state.m_hCurrentInstanceHandle = module;
    state.m_resources.library = module;
    return &state;
}

AFX_MODULE_STATE* platform::moduleState(const void* address) { return stateOf(moduleAt(address)); }

// Null stands for the host program's state.
static thread_local AFX_MODULE_STATE* selectedState = nullptr;

static AFX_MODULE_STATE* hostState() {
    static AFX_MODULE_STATE* const state = stateOf(GetModuleHandleW(nullptr));
    return state;
}

AFX_MODULE_STATE* AfxGetModuleState() { return selectedState ? selectedState : hostState(); }

AFX_MAINTAIN_STATE2::AFX_MAINTAIN_STATE2(AFX_MODULE_STATE* state)
    : former(std::exchange(selectedState, state)),
      formerSource(platform::exchangeResourceSource(state ? &state->m_resources : nullptr)) {}

AFX_MAINTAIN_STATE2::~AFX_MAINTAIN_STATE2() {
    selectedState = former;
    platform::exchangeResourceSource(formerSource);
}

HINSTANCE AfxGetResourceHandle() {
    const HINSTANCE current = platform::resourceHandles().framework;
    return current ? current : AfxGetInstanceHandle();
}

void AfxSetResourceHandle(HINSTANCE module) { platform::setFrameworkResources(module); }

HINSTANCE AfxFindResourceHandle(LPCWSTR name, LPCWSTR type) {
    // The host program comes last: a library can use a resource it lacks, but its own wins where
    // both have one.
    for (const HINSTANCE module : {AfxGetResourceHandle(), AfxGetInstanceHandle(), GetModuleHandleW(nullptr)})
        if (FindResourceW(module, name, type))
            return module;
    return AfxGetResourceHandle();
}

BOOL AfxDllMain(AFX_MODULE_STATE* state, HINSTANCE module, DWORD reason) {
    // Selected before anything else, so that InitInstance and ExitInstance find their own
    // application object and resources.
    AFX_MANAGE_STATE(state)
    state->m_hCurrentInstanceHandle = module;
    CWinApp* const app = state->m_pCurrentWinApp;
    if (!app)
        return TRUE;
    if (reason == DLL_PROCESS_ATTACH && !app->InitInstance()) {
        app->ExitInstance();
        return FALSE;
    }
    if (reason == DLL_PROCESS_DETACH)
        app->ExitInstance();
    return TRUE;
}

// The count is that of the module selected at the call, so a lock and its unlock must run under
// the same module state.
void AfxOleLockApp() { InterlockedIncrement(&AfxGetModuleState()->m_nObjectCount); }
void AfxOleUnlockApp() { InterlockedDecrement(&AfxGetModuleState()->m_nObjectCount); }
HRESULT AfxDllCanUnloadNow() { return AfxGetModuleState()->m_nObjectCount == 0 ? S_OK : S_FALSE; }

// ---- messages ----

IMPLEMENT_DYNAMIC(CWinThread, CCmdTarget)
BEGIN_MESSAGE_MAP(CWinThread, CCmdTarget)
END_MESSAGE_MAP()

BOOL CWinThread::PumpMessage() {
    MSG message;
    if (!GetMessageW(&message, nullptr, 0, 0))
        return FALSE;
    // Comes first, so that a window can use up a key before it is turned into a character or
    // reaches its target.
    if (!PreTranslateMessage(&message)) {
        TranslateMessage(&message);
        DispatchMessageW(&message);
    }
    return TRUE;
}

BOOL CWinThread::PreTranslateMessage(MSG* message) {
    return AfxWalkPreTranslateTree(m_pMainWnd ? m_pMainWnd->m_hWnd : nullptr, message);
}

// ---- the application object ----

IMPLEMENT_DYNAMIC(CWinApp, CWinThread)
BEGIN_MESSAGE_MAP(CWinApp, CWinThread)
END_MESSAGE_MAP()

static void replaceText(LPCWSTR& text, LPCWSTR next) {
    // The copy is made before the old text is freed, so `next` may be the very text that is
    // replaced.
    std::free(const_cast<LPWSTR>(std::exchange(text, _wcsdup(next))));
}

CWinApp::CWinApp(LPCWSTR name, AFX_MODULE_STATE* state)
    : m_pszAppName(_wcsdup(name)), m_hInstance(state->m_hCurrentInstanceHandle), m_state(state) {
    m_state->m_pCurrentWinApp = this;
}

CWinApp::~CWinApp() {
    // A later application object of the same module may have taken the place, and its entry must
    // stay.
    if (m_state->m_pCurrentWinApp == this)
        m_state->m_pCurrentWinApp = nullptr;
    for (LPCWSTR* const text : {&m_pszAppName, &m_pszRegistryKey, &m_pszProfileName})
        replaceText(*text, nullptr);
    SelectPrinter(nullptr, nullptr);
}

CWinApp* AfxGetApp() { return AfxGetModuleState()->m_pCurrentWinApp; }

// A library has no main window of its own: it is in the host program's.
CWnd* AfxGetMainWnd() {
    for (const AFX_MODULE_STATE* const state : {AfxGetModuleState(), hostState()})
        if (CWnd* const main = state->m_pCurrentWinApp ? state->m_pCurrentWinApp->GetMainWnd() : nullptr)
            return main;
    return nullptr;
}

// ---- settings ----

static std::u16string hostName() { return platform::splitPath(platform::machine().hostFile).name; }

void CWinApp::SetRegistryKey(LPCWSTR key) {
    replaceText(m_pszRegistryKey, key);
    // A profile name that was set before is kept. Without a registry key openSection gives null:
    // reads then return their defaults and writes fail.
    if (!m_pszProfileName)
        replaceText(m_pszProfileName, m_pszAppName ? m_pszAppName : hostName().c_str());
}

HKEY CWinApp::GetAppRegistryKey() { return openSection(u""); }

HKEY CWinApp::openSection(LPCWSTR section) {
    if (!m_pszRegistryKey || !m_pszProfileName || !section)
        return nullptr;
    CString path(u"Software\\");
    // Key `Tools`, profile `Viewer` and section `View\Bars` give
    // `Software\Tools\Viewer\View\Bars`.
    path = path + m_pszRegistryKey + u"\\" + m_pszProfileName + u"\\" + section;
    CRegKey key;
    // Create opens the key or makes it, so even reading a setting leaves its section behind.
    // Detach keeps the destructor from closing the key, which now belongs to the caller.
    key.Create(HKEY_CURRENT_USER, path);
    return key.Detach();
}

UINT CWinApp::GetProfileInt(LPCWSTR section, LPCWSTR entry, int otherwise) {
    const CRegKey key(openSection(section));
    DWORD value = 0;
    // The value comes back unsigned: -1 is stored as 0xFFFFFFFF and returned as 4294967295, which
    // is -1 again once the caller converts it to int.
    return key && key.QueryDWORDValue(entry, value) == ERROR_SUCCESS ? value : UINT(otherwise);
}

BOOL CWinApp::WriteProfileInt(LPCWSTR section, LPCWSTR entry, int value) {
    CRegKey key(openSection(section));
    return key && key.SetDWORDValue(entry, DWORD(value)) == ERROR_SUCCESS;
}

CString CWinApp::GetProfileString(LPCWSTR section, LPCWSTR entry, LPCWSTR otherwise) {
    const CRegKey key(openSection(section));
    ULONG length = 0;
    // Without a buffer the query only asks for the length, terminating zero included. The second
    // query fills the buffer, and ReleaseBuffer finds the end of the text by that zero.
    if (!key || key.QueryStringValue(entry, nullptr, &length) != ERROR_SUCCESS)
        return otherwise;
    CString value;
    key.QueryStringValue(entry, value.GetBuffer(int(length)), &length);
    value.ReleaseBuffer();
    return value;
}

BOOL CWinApp::WriteProfileString(LPCWSTR section, LPCWSTR entry, LPCWSTR value) {
    // Without an entry the key above the section is opened, because the section is then deleted as
    // a subkey of it.
    CRegKey key(openSection(entry ? section : u""));
    if (!key || !section)
        return FALSE;
    if (!entry)
        return key.RecurseDeleteKey(section) == ERROR_SUCCESS;
    return (value ? key.SetStringValue(entry, value) : key.DeleteValue(entry)) == ERROR_SUCCESS;
}

BOOL CWinApp::GetProfileBinary(LPCWSTR section, LPCWSTR entry, BYTE** data, UINT* size) {
    *data = nullptr;
    *size = 0;
    const CRegKey key(openSection(section));
    ULONG length = 0;
    if (!key || key.QueryBinaryValue(entry, nullptr, &length) != ERROR_SUCCESS)
        return FALSE;
    *data = new BYTE[length];
    *size = length;
    // An empty value succeeds without a second query; `*data` is then an array of no bytes that
    // must still be freed.
    return length == 0 || key.QueryBinaryValue(entry, *data, &length) == ERROR_SUCCESS;
}

BOOL CWinApp::WriteProfileBinary(LPCWSTR section, LPCWSTR entry, BYTE* data, UINT size) {
    CRegKey key(openSection(section));
    return key && key.SetBinaryValue(entry, data, size) == ERROR_SUCCESS;
}

// ---- message boxes and the wait cursor ----

int CWinApp::DoMessageBox(LPCWSTR text, UINT type, UINT) {
    if (!(type & MB_ICONMASK))
        type |= MB_ICONEXCLAMATION;
    HWND owner = GetActiveWindow();
    if (!owner)
        if (const CWnd* const main = AfxGetMainWnd())
            owner = main->m_hWnd;
    return MessageBoxW(owner, text, m_pszAppName ? m_pszAppName : hostName().c_str(), type);
}

int AfxMessageBox(LPCWSTR text, UINT type, UINT help) {
    if (CWinApp* const app = AfxGetApp())
        return app->DoMessageBox(text, type, help);
    return MessageBoxW(GetActiveWindow(), text, hostName().c_str(), type);
}

int AfxMessageBox(UINT textId, UINT type, UINT help) {
    CString text;
    text.LoadString(textId);
    return AfxMessageBox(text, type, help == UINT(-1) ? textId : help);
}

static void changeWaitCursor(int change) {
    // The count lets wait cursors nest. The first +1 shows the hourglass and remembers the arrow;
    // a second +1 must not remember again, as it would replace the arrow with the hourglass. The
    // first -1 leaves a count of 1 and the hourglass, the next one brings the arrow back. Further
    // ones stay at 0 and change nothing.
    static thread_local int wanted = 0;
    static thread_local HCURSOR former = nullptr;
    const bool wasShown = wanted > 0;
    wanted = std::max(wanted + change, 0);
    if (wanted > 0) {
        const HCURSOR replaced = SetCursor(LoadCursorW(nullptr, IDC_WAIT));
        if (!wasShown)
            former = replaced;
    } else if (wasShown) {
        SetCursor(former);
    }
}

void CWinApp::DoWaitCursor(int change) { changeWaitCursor(change); }

static void tellWaitCursor(int change) {
    if (CWinApp* const app = AfxGetApp())
        app->DoWaitCursor(change);
    else
        changeWaitCursor(change);
}
CWaitCursor::CWaitCursor() { tellWaitCursor(1); }
CWaitCursor::~CWaitCursor() { tellWaitCursor(-1); }

// ---- printing ----

void CWinApp::SelectPrinter(HGLOBAL names, HGLOBAL settings) {
    // The handles held so far are freed, so the new ones must not be the same.
    GlobalFree(std::exchange(m_hDevNames, names));
    GlobalFree(std::exchange(m_hDevMode, settings));
}

BOOL CWinApp::GetPrinterDeviceDefaults(PRINTDLG* request) {
    // The default printer is looked up at the first need and then kept until SelectPrinter. The
    // request merely borrows both handles; the application goes on owning them.
    if (!m_hDevNames)
        m_hDevNames = platform::printerNames(platform::machine().defaultPrinter);
    request->hDevNames = m_hDevNames;
    request->hDevMode = m_hDevMode;
    return m_hDevNames != nullptr;
}

BOOL CWinApp::CreatePrinterDC(CDC& context) {
    PRINTDLG request{};
    if (!GetPrinterDeviceDefaults(&request))
        return FALSE;
    const auto* const names = static_cast<const DEVNAMES*>(GlobalLock(request.hDevNames));
    // The offsets count characters, not bytes, from the start of the block. The record takes 8
    // bytes, so a text right behind it has offset 4. The block must stay locked until CreateDCW
    // has read the texts.
    const auto* const text = reinterpret_cast<LPCWSTR>(names);
    const HDC created = names ? CreateDCW(text + names->wDriverOffset, text + names->wDeviceOffset,
                                          text + names->wOutputOffset, nullptr)
                              : nullptr;
    GlobalUnlock(request.hDevNames);
    return created && context.Attach(created);
}

CPrintInfo::CPrintInfo()
    : m_pPD(new CPrintDialog(FALSE, PD_ALLPAGES | PD_USEDEVMODECOPIES | PD_NOSELECTION)) {
    SetMinPage(1);
    SetMaxPage(unknownMaxPage);
}
CPrintInfo::~CPrintInfo() {
    DeleteDC(m_pPD->m_pd.hDC); // unless the job has taken it over
    GlobalFree(m_pPD->m_pd.hDevNames);
    GlobalFree(m_pPD->m_pd.hDevMode);
    delete m_pPD;
}
// The record holds 16 bits, so a page must be at most 65535; 65536 would become 0.
void CPrintInfo::SetMinPage(UINT page) { m_pPD->m_pd.nMinPage = WORD(page); }
void CPrintInfo::SetMaxPage(UINT page) { m_pPD->m_pd.nMaxPage = WORD(page); }
UINT CPrintInfo::GetMinPage() const { return m_pPD->m_pd.nMinPage; }
UINT CPrintInfo::GetMaxPage() const { return m_pPD->m_pd.nMaxPage; }
UINT CPrintInfo::GetFromPage() const { return m_pPD->m_pd.nFromPage; }
UINT CPrintInfo::GetToPage() const { return m_pPD->m_pd.nToPage; }
