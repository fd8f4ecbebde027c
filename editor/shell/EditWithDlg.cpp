/*
 * Lists installed programs with their icons and returns the path of the one chosen. OnInitDialog
 * fills the list and selects the current program; OnChooseOther can add a row for a file picked by
 * the user. Each row's item data leads to its complete path in m_arrAppPaths, and OnOK copies that
 * path to m_strCurAppPath. The OK button follows the selection.
 */
#include "editor/shell/EditWithDlg.h"

#include "editor/shell/EditorViewIds.h"
#include "editor/view/HLEView.h"
#include "frame/control/Platform.h"
#include "frame/control/TraceScope.h"
#include "platform/dialogs/Shell.h"
#include "platform/mfc/MessageRows.h"
#include "toolkit/framework/Dialogs.h"
#include "toolkit/framework/Ids.h"
#include "toolkit/support/AppUtils.h"

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

constexpr DWORD controlTopics[] = {
    IDC_EDITWITH_LIST, 1001, IDC_EDITWITH_OTHER, 1002, IDOK, 1003, IDCANCEL, 1004, 0, 0};
constexpr HLEHelpTopics help{1000, controlTopics};
constexpr WCHAR OWN_APPLICATION[] = u"quorval.exe"; // it opens pictures, but can't edit them
constexpr int ICON_SIZE = 16;

// The file must exist, and either end in .exe in any case or be recognised by GetBinaryType. An
// empty path, as from a cancelled file dialog, fails at the first test.
bool IsProgram(const CString& strPath) {
    DWORD nType = 0;
    return GetFileAttributes(strPath) != INVALID_FILE_ATTRIBUTES &&
           (strPath.Right(4).CompareNoCase(u".exe") == 0 || GetBinaryType(strPath, &nType));
}

} // namespace

BEGIN_MESSAGE_MAP(CEditWithDlg, CHLEDialog)
ON_BN_CLICKED(IDC_EDITWITH_OTHER, &CEditWithDlg::OnChooseOther)
ON_NOTIFY(NM_DBLCLK, IDC_EDITWITH_LIST, &CEditWithDlg::OnAppListDblClk)
ON_NOTIFY(LVN_ITEMCHANGED, IDC_EDITWITH_LIST, &CEditWithDlg::OnAppListItemChanged)
END_MESSAGE_MAP()

CEditWithDlg::CEditWithDlg(CHLEView* pView, HM::IP<HM::IHollowmere> pHollowmere, const CString& strCurAppPath)
    : CHLEDialog(IDD_EDITWITH, help, pView, pView), m_strCurAppPath(strCurAppPath),
      m_pHollowmere(std::move(pHollowmere)) {}

CString CEditWithDlg::GetDefaultAppPath() { return CAppUtils::GetTargetAppFromExtension(u".bmp"); }

// An empty or absolute path comes back unchanged. With the system folder /sys, draw.exe becomes
// /sys/draw.exe; a folder that already ends in a slash doesn't get a second one.
CString CEditWithDlg::CompleteAppPath(const CString& strPath) {
    if (strPath.IsEmpty() || ground::isAbsolutePath(LPCWSTR(strPath)))
        return strPath;
    WCHAR szSystem[MAX_PATH] = {};
    GetSystemDirectory(szSystem, MAX_PATH);
    const CString strFolder = szSystem;
    return strFolder + (strFolder.Right(1) == u"/" ? u"" : u"/") + strPath;
}

void CEditWithDlg::DoDataExchange(CDataExchange* pDX) { DDX_Control(pDX, IDC_EDITWITH_LIST, m_AppList); }

BOOL CEditWithDlg::OnInitDialog() {
    CHLEDialog::OnInitDialog();
    CRect client;
    m_AppList.GetClientRect(client);
    // The width of a vertical scroll bar is left out, so that its appearance doesn't make the
    // column too wide for the list.
    m_AppList.InsertColumn(0, u"", LVCFMT_LEFT, client.Width() - GetSystemMetrics(SM_CXVSCROLL));
    const BOOL bSuccess = m_ImageList.Create(ICON_SIZE, ICON_SIZE, ILC_COLOR16 | ILC_MASK, 0, 4);
    TRACE_CHECK(bSuccess == TRUE);
    m_AppList.SetImageList(&m_ImageList, LVSIL_SMALL);
    // This selects the first row as a fallback. The current program, selected afterwards, takes
    // over if it has a row or can get one.
    InitAppNameList();
    TRACE_CHECK(!m_strCurAppPath.IsEmpty());
    if (!m_strCurAppPath.IsEmpty())
        SelectProgram(m_strCurAppPath);
    // Set here explicitly, because an empty list sends no change of an item that would disable the
    // button.
    GetDlgItem(IDOK)->EnableWindow(GetSelectedItem() != -1);
    return TRUE;
}

void CEditWithDlg::InitAppNameList() {
    CStringArray paths;
    CAppUtils::GetFullAppExeNameList(paths);
    for (INT_PTR i = 0; i < paths.GetSize(); ++i) {
        // The path is lowered for the search only, as OWN_APPLICATION is in lower case; the row
        // gets the path as it was listed.
        CString strLower = paths[i];
        strLower.MakeLower();
        if (strLower.Find(OWN_APPLICATION) < 0)
            InsertItem(paths[i]);
    }
    SetSelectedItem(0);
}

// A program without a name for people gets no row.
int CEditWithDlg::InsertItem(const CString& strPath) {
    const CString strComplete = CompleteAppPath(strPath);
    const CString strName = CAppUtils::GetFriendlyAppName(strComplete);
    if (strName.IsEmpty())
        return -1;
    SHFILEINFO sfi{};
    SHGetFileInfo(strComplete, 0, &sfi, sizeof sfi, SHGFI_ICON | SHGFI_SMALLICON);
    TRACE_CHECK(sfi.hIcon != NULL);
    const int nImage = m_ImageList.Add(sfi.hIcon);
    // The image list has its own copy of the picture, and the icon from SHGetFileInfo belongs to
    // the caller.
    DestroyIcon(sfi.hIcon);
    const int nItem = m_AppList.InsertItem(m_AppList.GetItemCount(), strName, nImage);
    // The size before push_back is the index that the path is about to get: 0 for the first row.
    // Skipped programs take neither a row nor an index, and entries must not be removed from the
    // vector while rows refer to it.
    m_AppList.SetItemData(nItem, m_arrAppPaths.size());
    m_arrAppPaths.push_back(strComplete);
    return nItem;
}

// The path is completed as in InsertItem, so a bare name finds the row of the same program in the
// system folder. Case doesn't matter.
int CEditWithDlg::FindItem(const CString& strPath) const {
    const CString strComplete = CompleteAppPath(strPath);
    for (int nItem = 0; nItem < m_AppList.GetItemCount(); ++nItem)
        if (m_arrAppPaths[m_AppList.GetItemData(nItem)].CompareNoCase(strComplete) == 0)
            return nItem;
    return -1;
}

void CEditWithDlg::SetSelectedItem(int nItem) {
    TRACE_CHECK(nItem != -1);
    // InsertItem gives -1 for a program without a name; the former selection then stays.
    if (nItem == -1)
        return;
    m_AppList.SetItemState(nItem, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    m_AppList.EnsureVisible(nItem, TRUE);
}

// Looks for an existing row first, so choosing a listed program again doesn't add it twice.
void CEditWithDlg::SelectProgram(const CString& strPath) {
    const int nItem = FindItem(strPath);
    SetSelectedItem(nItem != -1 ? nItem : InsertItem(strPath));
}

void CEditWithDlg::OnAppListItemChanged(NMHDR*, LRESULT* pResult) {
    GetDlgItem(IDOK)->EnableWindow(GetSelectedItem() != -1);
    *pResult = 0;
}

void CEditWithDlg::OnAppListDblClk(NMHDR*, LRESULT* pResult) {
    *pResult = 0;
    OnOK();
}

void CEditWithDlg::OnOK() {
    // A double click can land beside the rows and still get here, so the selection is checked
    // again although the button would be disabled.
    if (GetSelectedItem() == -1)
        return;
    m_strCurAppPath = m_arrAppPaths[m_AppList.GetItemData(GetSelectedItem())];
    CHLEDialog::OnOK();
}

void CEditWithDlg::OnChooseOther() {
    // The file dialog runs its own message loop, during which this dialog may be destroyed; m_hWnd
    // is therefore tested after it returns.
    if (const CString strPath = AskForProgram(); m_hWnd && IsProgram(strPath))
        SelectProgram(strPath);
}

// Returns an empty text when there is no root, when the file dialog can't be made, or when the
// user cancels.
CString CEditWithDlg::AskForProgram() {
    HM::IP<HM::IDLMManager> factory;
    HM::IP<HM::_IFileDlg> dialog;
    if (!m_pHollowmere || FAILED(m_pHollowmere->GetDLMManager(factory.Out())) ||
        FAILED(factory->CreateInstance(HM::CLSID_QVSteps, __uuidof(HM::_IFileDlg),
                                       reinterpret_cast<void**>(dialog.Out()))))
        return {};
    const CString strFilter =
        HLELoadString(IDS_FILTER_PROGRAMS) + u"|" + HLELoadString(IDS_FILTER_ALLFILES) + u"||";
    dialog->Initialize(m_pHollowmere, TRUE, nullptr, nullptr,
                       OFN_EXPLORER | OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, strFilter, m_hWnd);
    dialog->SetTitle(HLEGetText(*this));
    HM::IP<HM::IDSVar> result;
    const WCHAR* pszPath = u"";
    if (dialog->DoModal() == IDOK && SUCCEEDED(dialog->GetResult(result.Out())))
        result->GetWide(&pszPath);
    // The text is copied into the returned CString before result is released.
    return pszPath;
}
