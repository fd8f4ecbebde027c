// The application object, the thread's current module, settings, message boxes and the state of a print job.
//
// Several libraries of this kind live in one process. Each has a module state: its application object and the
// module that its resources come from. AFX_MANAGE_STATE selects one for the calling thread until the end of
// the scope; every function that is called from outside the library begins with it.
#pragma once

#include "platform/core/Modules.h"
#include "platform/core/Registry.h"
#include "platform/core/Text.h"
#include "platform/dialogs/CommonDialog.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/mfc/Command.h"
#include "platform/mfc/Graphics.h"

class CPrintDialog;
class CWinApp;

struct AFX_MODULE_STATE {
    CWinApp* m_pCurrentWinApp = nullptr;
    HINSTANCE m_hCurrentInstanceHandle = nullptr;
    volatile LONG m_nObjectCount = 0;
    platform::ResourceSource m_resources;
};

namespace platform {
// The state of the program or shared object that holds this address.
AFX_MODULE_STATE* moduleState(const void* address);
} // namespace platform

// Of the program or shared object whose source calls it.
__attribute__((visibility("hidden"))) inline AFX_MODULE_STATE* AfxGetStaticModuleState() {
    static AFX_MODULE_STATE* const state = platform::moduleState(&state);
    return state;
}
AFX_MODULE_STATE* AfxGetModuleState(); // the selected one, else the host program's

class AFX_MAINTAIN_STATE2 {
public:
    explicit AFX_MAINTAIN_STATE2(AFX_MODULE_STATE* state);
    ~AFX_MAINTAIN_STATE2();
    AFX_MAINTAIN_STATE2(const AFX_MAINTAIN_STATE2&) = delete;
    AFX_MAINTAIN_STATE2& operator=(const AFX_MAINTAIN_STATE2&) = delete;

private:
    AFX_MODULE_STATE* const former;
    platform::ResourceSource* const formerSource;
};
#define AFX_MANAGE_STATE(state) const AFX_MAINTAIN_STATE2 _ctlState(state);

inline HINSTANCE AfxGetInstanceHandle() { return AfxGetModuleState()->m_hCurrentInstanceHandle; }
HINSTANCE AfxGetResourceHandle();
void AfxSetResourceHandle(HINSTANCE module);
// The module that has the resource: the current one, else the library itself; the current one when neither
// has it.
HINSTANCE AfxFindResourceHandle(LPCWSTR name, LPCWSTR type);

// What a shared object's DllMain calls: the start runs InitInstance of its application object, the end
// ExitInstance.
BOOL AfxDllMain(AFX_MODULE_STATE* state, HINSTANCE module, DWORD reason);
// Counts framework objects that must keep the library loaded.
void AfxOleLockApp();
void AfxOleUnlockApp();
HRESULT AfxDllCanUnloadNow(); // S_OK when there are none

class CWinThread : public CCmdTarget {
    DECLARE_DYNAMIC(CWinThread)
public:
    CWnd* m_pMainWnd = nullptr;
    CWnd* m_pActiveWnd = nullptr; // of an object being edited in place

    virtual BOOL InitInstance() { return TRUE; }
    virtual int ExitInstance() { return 0; }
    virtual BOOL PumpMessage(); // handles one message; FALSE for WM_QUIT
    virtual BOOL PreTranslateMessage(MSG* message);
    virtual CWnd* GetMainWnd() { return m_pMainWnd; }

    DECLARE_MESSAGE_MAP()
};

class CWinApp : public CWinThread {
    DECLARE_DYNAMIC(CWinApp)
public:
    // The second argument finds out which library the object belongs to.
    explicit CWinApp(LPCWSTR name = nullptr, AFX_MODULE_STATE* state = AfxGetStaticModuleState());
    ~CWinApp() override;

    LPCWSTR m_pszAppName;               // the title of message boxes; null takes the host program's name
    LPCWSTR m_pszRegistryKey = nullptr; // all three are freed with `free`
    LPCWSTR m_pszProfileName = nullptr;
    HINSTANCE m_hInstance;

    // Settings lie below HKEY_CURRENT_USER\Software\<registry key>\<profile name>, a key for each section;
    // "\" parts sections within sections.
    void SetRegistryKey(LPCWSTR key);
    HKEY GetAppRegistryKey(); // the caller closes it; null without a registry key
    UINT GetProfileInt(LPCWSTR section, LPCWSTR entry, int otherwise);
    BOOL WriteProfileInt(LPCWSTR section, LPCWSTR entry, int value);
    CString GetProfileString(LPCWSTR section, LPCWSTR entry, LPCWSTR otherwise = nullptr);
    // A null value deletes the entry, a null entry the whole section.
    BOOL WriteProfileString(LPCWSTR section, LPCWSTR entry, LPCWSTR value);
    // The caller frees `data` with delete[]. FALSE and null where there is no such entry.
    BOOL GetProfileBinary(LPCWSTR section, LPCWSTR entry, BYTE** data, UINT* size);
    BOOL WriteProfileBinary(LPCWSTR section, LPCWSTR entry, BYTE* data, UINT size);

    virtual int DoMessageBox(LPCWSTR text, UINT type, UINT help);
    virtual void DoWaitCursor(int change); // 1 shows it, -1 ends it, 0 shows it again while it is wanted

    // The printer that was chosen last, else the default one.
    BOOL GetPrinterDeviceDefaults(PRINTDLG* request);
    BOOL CreatePrinterDC(CDC& context);
    void SelectPrinter(HGLOBAL names, HGLOBAL settings); // takes ownership of both

    DECLARE_MESSAGE_MAP()

private:
    HKEY openSection(LPCWSTR section);

    AFX_MODULE_STATE* const m_state;
    HGLOBAL m_hDevNames = nullptr;
    HGLOBAL m_hDevMode = nullptr;
};

CWinApp* AfxGetApp(); // of the selected module; may be null
inline CWinThread* AfxGetThread() { return AfxGetApp(); }
// The calling thread's main window: that of the application object.
CWnd* AfxGetMainWnd();
namespace platform {}

int AfxMessageBox(LPCWSTR text, UINT type = MB_OK, UINT help = 0);
int AfxMessageBox(UINT textId, UINT type = MB_OK, UINT help = UINT(-1));

class CWaitCursor {
public:
    CWaitCursor();
    ~CWaitCursor();
    CWaitCursor(const CWaitCursor&) = delete;
    CWaitCursor& operator=(const CWaitCursor&) = delete;
};

// One print job, from its preparation to its last page.
struct CPrintInfo {
    CPrintInfo();
    ~CPrintInfo();
    CPrintInfo(const CPrintInfo&) = delete;
    CPrintInfo& operator=(const CPrintInfo&) = delete;

    CPrintDialog* m_pPD; // its record holds the range of pages
    BOOL m_bPreview = FALSE;
    BOOL m_bDirect = FALSE; // without the dialog
    BOOL m_bContinuePrinting = TRUE;
    UINT m_nCurPage = 1;
    UINT m_nNumPreviewPages = 1;
    int m_nJobNumber = 0;
    CString m_strPageDesc;
    CRect m_rectDraw;
    void* m_lpUserData = nullptr;

    static constexpr UINT unknownMaxPage = 0xFFFF; // until SetMaxPage is called

    void SetMinPage(UINT page);
    void SetMaxPage(UINT page);
    UINT GetMinPage() const;
    UINT GetMaxPage() const;
    UINT GetFromPage() const;
    UINT GetToPage() const;
};
