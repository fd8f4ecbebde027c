/*
 * Attaches C++ objects to dialogs made from templates, to property sheets with their pages, and to
 * the system's file, colour and print dialogs. Windows are created inside bindWindow, or for a
 * page after an announcement through atNextCreation, and their messages then arrive in the
 * object's handlers. Values travel between members and controls through the DDX functions, which
 * share one CDataExchange whose flag gives the direction; a bad entry leaves the exchange by an
 * exception. Sheets and common dialogs keep a Windows structure as a member, which callers may
 * adjust before DoModal passes it on.
 */
#include "platform/mfc/Dialog.h"

#include "platform/core/Files.h"
#include "platform/mfc/App.h"
#include "platform/user/Resource.h"
#include "platform/widgets/Edit.h"
#include "platform/widgets/Tab.h"

IMPLEMENT_DYNAMIC(CDialog, CWnd)

BEGIN_MESSAGE_MAP(CDialog, CWnd)
ON_MESSAGE(WM_INITDIALOG, &CDialog::HandleInitDialog)
ON_COMMAND(IDOK, &CDialog::OnOK)
ON_COMMAND(IDCANCEL, &CDialog::OnCancel)
END_MESSAGE_MAP()

namespace {

// Everything beyond a dialog's default behaviour is in its object.
INT_PTR noProcedure(HWND, UINT, WPARAM, LPARAM) { return 0; }

// The main window replaces only a missing parent. A parent that was given but has no window yet
// leads directly to the active window, which may be null as well.
HWND ownerOf(const CWnd* parent) {
    if (!parent)
        parent = AfxGetMainWnd();
    return parent && parent->m_hWnd ? parent->m_hWnd : ::GetActiveWindow();
}

// Only these messages are offered to IsDialogMessageW, which dispatches whatever it handles
// itself; all others keep to the normal dispatch.
bool isInput(const MSG& message) { return isKeyMessage(message.message) || isMouseMessage(message.message); }

} // namespace

CDialog::~CDialog() {
    // The derived part of the object is already gone here, so virtual calls made during this
    // destruction end in CDialog's versions and no longer reach a derived override.
    if (m_hWnd)
        DestroyWindow();
}

HWND CDialog::make(HWND owner) {
    // WM_INITDIALOG is sent before CreateDialogParamW returns, so attaching the object to the
    // returned handle would come too late for OnInitDialog.
    return bindWindow([&] {
        return ::CreateDialogParamW(AfxFindResourceHandle(m_lpszTemplateName, RT_DIALOG), m_lpszTemplateName,
                                    owner, &noProcedure, 0);
    });
}

// Keeps the pointer and not a copy of the name, so a name that is real text must stay valid until
// the window is made. Returns as soon as the window exists, without waiting for it to close.
BOOL CDialog::Create(LPCWSTR templateName, CWnd* parent) {
    m_lpszTemplateName = templateName;
    m_pParentWnd = parent;
    return make(ownerOf(parent)) != nullptr;
}

INT_PTR CDialog::DoModal() {
    platform::ModalDialog modal;
    modal.owner = ownerOf(m_pParentWnd);
    // The callbacks hold `modal` by reference, which works because it lives until runModal has
    // returned.
    modal.create = [&] { return make(modal.owner); };
    modal.translate = [this](MSG& message) { return AfxWalkPreTranslateTree(m_hWnd, &message) != 0; };
    modal.templateId = int(platform::resourceId(m_lpszTemplateName));
    return platform::runModal(modal);
}

void CDialog::EndDialog(int result) {
    // A running modal loop is told the result first; ::EndDialog follows in either case.
    if (m_continueModal)
        EndModalLoop(result);
    ::EndDialog(m_hWnd, result);
}

// The result answers WM_INITDIALOG: nonzero lets the system focus the first control, zero leaves
// the focus where OnInitDialog put it.
LRESULT CDialog::HandleInitDialog(WPARAM, LPARAM) { return OnInitDialog(); }

BOOL CDialog::OnInitDialog() {
    if (UpdateData(FALSE))
        return TRUE;
    // The controls couldn't be filled, so the dialog ends with the same -1 that reports a dialog
    // that couldn't be made.
    EndDialog(-1);
    return FALSE;
}

void CDialog::OnOK() {
    // When the exchange fails the dialog stays open, so the user can correct the entry.
    if (UpdateData(TRUE))
        EndDialog(IDOK);
}

BOOL CDialog::PreTranslateMessage(MSG* message) {
    // The object's own translation comes first; only what it leaves over is used for Tab, arrow
    // keys, Enter and Escape.
    return CWnd::PreTranslateMessage(message) || (isInput(*message) && ::IsDialogMessageW(m_hWnd, message));
}

// Commands of the application, unlike those of the dialog's own controls, go on to its parent.
BOOL CDialog::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* info) {
    if (CWnd::OnCmdMsg(id, code, extra, info))
        return TRUE;
    // The range includes 0x8000 and excludes SC_SIZE, which is 0xF000. IDOK, with the value 1,
    // therefore stops at this dialog, while 0x8001 may travel on.
    constexpr UINT firstCommand = 0x8000, firstSystemCommand = SC_SIZE;
    if ((code != CN_COMMAND && code != CN_UPDATE_COMMAND_UI) || id < firstCommand || id >= firstSystemCommand)
        return FALSE;
    // The parent is asked before the thread object, so its handler wins when both have one.
    if (CWnd* parent = GetParent(); parent && parent->OnCmdMsg(id, code, extra, info))
        return TRUE;
    CWinThread* application = AfxGetThread();
    return application && application->OnCmdMsg(id, code, extra, info);
}

// ---- data exchange ----------------------------------------------------------------------------------------

HWND CDataExchange::PrepareCtrl(int id) {
    // Forgets the edit control of the previous item, so that a later failure of some other control
    // doesn't move the focus to it.
    m_lastEdit = nullptr;
    const HWND control = ::GetDlgItem(*m_pDlgWnd, id);
    if (!control)
        AfxThrowNotSupportedException();
    return control;
}

// The assignment runs after PrepareCtrl has cleared m_lastEdit, so the new control is what remains
// in it.
HWND CDataExchange::PrepareEditCtrl(int id) { return m_lastEdit = PrepareCtrl(id); }

void CDataExchange::Fail() {
    // Only while reading from the controls is there an entry to correct; the range 0 to -1 selects
    // the whole text, so that typing replaces it.
    if (m_bSaveAndValidate && m_lastEdit) {
        ::SetFocus(m_lastEdit);
        ::SendMessageW(m_lastEdit, EM_SETSEL, 0, -1);
    }
    AfxThrowUserException();
}

void DDX_Control(CDataExchange* exchange, int id, CWnd& control) {
    const HWND window = exchange->PrepareCtrl(id);
    // The exchange runs several times in a dialog's life, but the control is subclassed only the
    // first time; afterwards its m_hWnd is set.
    if (!control.m_hWnd && !control.SubclassWindow(window))
        AfxThrowNotSupportedException();
}

void DDX_Text(CDataExchange* exchange, int id, CString& value) {
    exchange->PrepareEditCtrl(id);
    if (exchange->m_bSaveAndValidate)
        exchange->m_pDlgWnd->GetDlgItemText(id, value);
    else
        exchange->m_pDlgWnd->SetDlgItemText(id, value);
}

namespace {

constexpr UINT enterInteger = 0xF110, enterPositive = 0xF112; // strings of the framework

template <class Number>
void exchangeNumber(CDataExchange* exchange, int id, Number& value) {
    // Chosen at compile time from the member's type, it decides whether a minus sign is shown and
    // accepted.
    constexpr bool isSigned = std::is_signed_v<Number>;
    exchange->PrepareEditCtrl(id);
    if (!exchange->m_bSaveAndValidate) {
        // The cast keeps the bits: -5 becomes 4294967291, which the signed form shows as -5 again.
        exchange->m_pDlgWnd->SetDlgItemInt(id, UINT(value), isSigned);
        return;
    }
    BOOL valid = FALSE;
    const UINT entered = exchange->m_pDlgWnd->GetDlgItemInt(id, &valid, isSigned);
    // An empty field, text that is no number and a number out of range all arrive here as not
    // valid.
    if (!valid) {
        AfxMessageBox(isSigned ? enterInteger : enterPositive);
        // Fail throws, so the assignment below is skipped and the member keeps its former value.
        exchange->Fail();
    }
    value = Number(entered);
}

} // namespace

void DDX_Text(CDataExchange* exchange, int id, int& value) { exchangeNumber(exchange, id, value); }

// ---- property pages ---------------------------------------------------------------------------------------

IMPLEMENT_DYNAMIC(CPropertyPage, CDialog)

CPropertyPage::CPropertyPage(UINT templateId, UINT captionId) : CDialog(templateId) {
    m_psp.dwSize = sizeof(m_psp);
    m_psp.dwFlags = PSP_USECALLBACK;
    m_psp.pszTemplate = m_lpszTemplateName;
    m_psp.pfnDlgProc = &noProcedure;
    m_psp.pfnCallback = &CPropertyPage::prepare;
    // Gives `prepare`, a static function, its way back to this object.
    m_psp.lParam = reinterpret_cast<LPARAM>(this);
    if (captionId) {
        m_strCaption.LoadString(captionId);
        // Points into the member string, which must therefore stay unchanged for as long as the
        // structure is in use. Copies of the structure share this pointer.
        m_psp.pszTitle = m_strCaption;
        m_psp.dwFlags |= PSP_USETITLE;
    }
}

// PSPCB_CREATE comes just before the page's window is created, so the next window created is the
// one this object takes. The nonzero result allows the creation.
UINT CPropertyPage::prepare(HWND, UINT message, PROPSHEETPAGE* page) {
    if (message == PSPCB_CREATE)
        platform::atNextCreation(
            [object = reinterpret_cast<CPropertyPage*>(page->lParam)](HWND window) { object->take(window); });
    return TRUE;
}

void CPropertyPage::SetModified(BOOL changed) {
    // The sheet is the page's parent and enables or disables its Apply button; before the page has
    // a window there is nothing to tell.
    if (m_hWnd)
        ::SendMessageW(::GetParent(m_hWnd), changed ? PSM_CHANGED : PSM_UNCHANGED, WPARAM(m_hWnd), 0);
}

BOOL CPropertyPage::OnKillActive() { return UpdateData(TRUE); }

// The sheet sends PSN_KILLACTIVE to the active page before PSN_APPLY, so OnKillActive has already
// read its controls by now.
BOOL CPropertyPage::OnApply() {
    OnOK();
    return TRUE;
}

// The sheet, whose loop this runs in, knows the keys.
BOOL CPropertyPage::PreTranslateMessage(MSG* message) { return CWnd::PreTranslateMessage(message); }

BOOL CPropertyPage::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) {
    const NMHDR* notification = reinterpret_cast<NMHDR*>(lParam);
    // Only the sheet's notifications are handled below; those of the page's own controls take the
    // usual way of a dialog.
    if (notification->hwndFrom != ::GetParent(m_hWnd))
        return CDialog::OnNotify(wParam, lParam, result);
    // The answer is left in *result and stored in DWLP_MSGRESULT after the switch, because that is
    // where a sheet looks for a page's reply. PSN_RESET needs none and leaves *result as it was.
    switch (notification->code) {
    case PSN_SETACTIVE:
        *result = OnSetActive() ? 0 : -1;
        break;
    // The sheet expects nonzero to keep the page, the reverse of what OnKillActive returns.
    case PSN_KILLACTIVE:
        *result = !OnKillActive();
        break;
    case PSN_APPLY:
        *result = OnApply() ? PSNRET_NOERROR : PSNRET_INVALID_NOCHANGEPAGE;
        break;
    case PSN_RESET:
        OnReset();
        break;
    case PSN_QUERYCANCEL:
        *result = !OnQueryCancel();
        break;
    default:
        return CDialog::OnNotify(wParam, lParam, result);
    }
    ::SetWindowLongPtrW(m_hWnd, DWLP_MSGRESULT, *result);
    return TRUE;
}

// ---- property sheets --------------------------------------------------------------------------------------

IMPLEMENT_DYNAMIC(CPropertySheet, CWnd)

BEGIN_MESSAGE_MAP(CPropertySheet, CWnd)
ON_MESSAGE(WM_INITDIALOG, &CPropertySheet::HandleInitDialog)
END_MESSAGE_MAP()

CPropertySheet::CPropertySheet(LPCWSTR caption, CWnd* parent, UINT firstPage)
    : m_pParentWnd(parent), m_strCaption(caption) {
    m_psh.dwSize = sizeof(m_psh);
    m_psh.nStartPage = firstPage;
}

CPropertySheet::CPropertySheet(UINT captionId, CWnd* parent, UINT firstPage)
    : CPropertySheet(LPCWSTR(nullptr), parent, firstPage) {
    m_strCaption.LoadString(captionId);
}

// Stores only the pointer, so the page must outlive its stay in the list. A sheet that is already
// shown isn't told.
void CPropertySheet::AddPage(CPropertyPage* page) { m_pages.push_back(page); }

void CPropertySheet::RemovePage(int index) {
    if (index >= 0 && index < GetPageCount())
        m_pages.erase(m_pages.begin() + index);
}

int CPropertySheet::GetPageIndex(CPropertyPage* page) const {
    const auto found = std::find(m_pages.begin(), m_pages.end(), page);
    return found == m_pages.end() ? -1 : int(found - m_pages.begin());
}

int CPropertySheet::GetActiveIndex() const {
    // Before the run, the page that will open first counts as the active one; afterwards the tab
    // control knows.
    if (!m_hWnd)
        return int(m_psh.nStartPage);
    return int(::SendMessageW(HWND(SendMessage(PSM_GETTABCONTROL)), TCM_GETCURSEL, 0, 0));
}

BOOL CPropertySheet::SetActivePage(int index) {
    if (m_hWnd)
        return BOOL(SendMessage(PSM_SETCURSEL, WPARAM(index)));
    // Only noted here, for the sheet to open with this page.
    m_psh.nStartPage = UINT(index);
    return TRUE;
}

INT_PTR CPropertySheet::DoModal() {
    std::vector<PROPSHEETPAGE> pages;
    for (CPropertyPage* page : m_pages) {
        // Copies the structure now, so changes to a page's flags count up to this call. The module
        // handle is set only in the copy.
        pages.push_back(page->m_psp);
        pages.back().hInstance = AfxFindResourceHandle(page->m_psp.pszTemplate, RT_DIALOG);
    }
    m_psh.dwFlags |= PSH_PROPSHEETPAGE;
    m_psh.hwndParent = ownerOf(m_pParentWnd);
    m_psh.pszCaption = m_strCaption;
    m_psh.nPages = UINT(pages.size());
    // Taken after the loop because push_back may move the elements; the vector then lives until
    // the sheet has closed.
    m_psh.ppsp = pages.data();
    return bindWindow([&] {
        return platform::runSheet(
            m_psh, [this](MSG& message) { return AfxWalkPreTranslateTree(m_hWnd, &message) != 0; });
    });
}

LRESULT CPropertySheet::HandleInitDialog(WPARAM, LPARAM) {
    // The sheet's own procedure sets itself up first, so OnInitDialog can work with a finished
    // sheet.
    const LRESULT focus = Default();
    return OnInitDialog() && focus;
}

BOOL CPropertySheet::PreTranslateMessage(MSG* message) {
    return CWnd::PreTranslateMessage(message) || (isInput(*message) && ::IsDialogMessageW(m_hWnd, message));
}

// ---- dialogs that every program shares --------------------------------------------------------------------

IMPLEMENT_DYNAMIC(CFileDialog, CDialog)
IMPLEMENT_DYNAMIC(CColorDialog, CDialog)
IMPLEMENT_DYNAMIC(CPrintDialog, CDialog)

CFileDialog::CFileDialog(BOOL open, LPCWSTR defaultExtension, LPCWSTR fileName, DWORD flags, LPCWSTR filter,
                         CWnd* parent)
    : m_open(open), m_filter(filter ? filter : u""), m_extension(defaultExtension ? defaultExtension : u""),
      m_file(open && (flags & OFN_ALLOWMULTISELECT) ? 0x8000 : 0x1000) {
    m_pParentWnd = parent;
    // Turns "Text|*.txt||" into "Text\0*.txt\0\0", the list with a double null at its end that
    // lpstrFilter requires.
    std::replace(m_filter.begin(), m_filter.end(), u'|', u'\0');
    // Cuts a name that is too long and always ends it with a null: 4095 characters fit into the
    // buffer of 0x1000. Without a name the buffer stays all zeros.
    if (fileName)
        ::lstrcpynW(m_file.data(), fileName, int(m_file.size()));
    m_ofn.lStructSize = sizeof(m_ofn);
    m_ofn.lpstrFilter = filter ? m_filter.c_str() : nullptr;
    m_ofn.lpstrDefExt = defaultExtension ? m_extension.c_str() : nullptr;
    m_ofn.lpstrFile = m_file.data();
    m_ofn.nMaxFile = DWORD(m_file.size());
    m_ofn.Flags = flags | OFN_EXPLORER;
}

INT_PTR CFileDialog::DoModal() {
    m_ofn.hwndOwner = ownerOf(m_pParentWnd);
    // IDCANCEL stands for a cancelled dialog as well as for one that failed.
    return (m_open ? ::GetOpenFileNameW(&m_ofn) : ::GetSaveFileNameW(&m_ofn)) ? IDOK : IDCANCEL;
}

COLORREF* CColorDialog::GetSavedCustomColors() {
    // Filled with white at the first call and shared by all colour dialogs, which write the user's
    // custom colours back into it.
    static std::array<COLORREF, 16> colours = [] {
        std::array<COLORREF, 16> white;
        white.fill(RGB(255, 255, 255));
        return white;
    }();
    return colours.data();
}

CColorDialog::CColorDialog(COLORREF initial, DWORD flags, CWnd* parent) {
    m_pParentWnd = parent;
    m_cc.lStructSize = sizeof(m_cc);
    m_cc.lpCustColors = GetSavedCustomColors();
    m_cc.rgbResult = initial;
    // Black is 0 and sets no flag, but the dialog starts with black in that case too.
    m_cc.Flags = flags | (initial ? CC_RGBINIT : 0);
}

INT_PTR CColorDialog::DoModal() {
    m_cc.hwndOwner = ownerOf(m_pParentWnd);
    return ::ChooseColorW(&m_cc) ? IDOK : IDCANCEL;
}

CPrintDialog::CPrintDialog(BOOL, DWORD flags, CWnd* parent) {
    m_pParentWnd = parent;
    m_pd.lStructSize = sizeof(m_pd);
    m_pd.Flags = flags | PD_RETURNDC;
    m_pd.nCopies = 1;
}

INT_PTR CPrintDialog::DoModal() {
    m_pd.hwndOwner = ownerOf(m_pParentWnd);
    return ::PrintDlgW(&m_pd) ? IDOK : IDCANCEL;
}

BOOL CPrintDialog::GetDefaults() {
    // Set for this one call only, so that a later DoModal shows the dialog again. With this flag
    // PrintDlgW requires hDevMode and hDevNames to be null.
    m_pd.Flags |= PD_RETURNDEFAULT;
    const BOOL found = ::PrintDlgW(&m_pd);
    m_pd.Flags &= ~PD_RETURNDEFAULT;
    return found;
}

HDC CPrintDialog::CreatePrinterDC() {
    const DEVMODE settings = platform::printerSettings(m_pd.hDevMode);
    // The temporary strings with the names live until the end of this statement, long enough for
    // the call.
    return m_pd.hDC = ::CreateDCW(GetDriverName(), GetDeviceName(), GetPortName(), &settings);
}

CString CPrintDialog::name(WORD DEVNAMES::*offset) const {
    const auto* names = static_cast<const DEVNAMES*>(::GlobalLock(m_pd.hDevNames));
    if (!names)
        return {};
    // The offsets count characters, not bytes, hence the cast before the addition: offset 4 is
    // byte 8, just behind the four WORDs of DEVNAMES. The text is copied before the memory is
    // unlocked.
    const CString text(reinterpret_cast<LPCWSTR>(names) + names->*offset);
    ::GlobalUnlock(m_pd.hDevNames);
    return text;
}
