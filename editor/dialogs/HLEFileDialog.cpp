/*
 * Gives the system's file dialog the editor's labels through a hook procedure. DoModal installs
 * the static Hook and passes the object's address along as custom data. Hook stores that address
 * with the window on WM_INITDIALOG and from then on forwards messages to the virtual methods,
 * through which CBrowseFileDlg adds its help.
 */
#include "editor/dialogs/HLEFileDialog.h"

#include "editor/dialogs/ResourceIds.h"

namespace {

// The controls of the system's dialog.
enum : int {
    parentButton = 1024,
    typeLabel = 1089,
    nameLabel = 1090,
    folderLabel = 1091,
    fileList = 1121,
    typeCombo = 1136,
    folderCombo = 1137,
    nameField = 1152
};

// clang-format off
constexpr DWORD controlTopics[] = {
    folderCombo, 9341, folderLabel, 9341, fileList, 9342, parentButton, 9342, nameField, 9343, nameLabel, 9343,
    typeCombo, 9344, typeLabel, 9344, IDOK, 9345, IDCANCEL, 9346, 0, 0};
// clang-format on

} // namespace

INT_PTR CHLEFileDialog::DoModal() {
    m_ofn.Flags |= OFN_ENABLEHOOK;
    m_ofn.lpfnHook = &Hook;
    m_ofn.lCustData = reinterpret_cast<LPARAM>(this);
    return CFileDialog::DoModal();
}

UINT_PTR CHLEFileDialog::Hook(HWND hDialog, UINT nMessage, WPARAM wParam, LPARAM lParam) {
    // On WM_INITDIALOG, lParam is the OPENFILENAME that DoModal filled in. Messages that come
    // earlier find no stored pointer and are left to the system.
    if (nMessage == WM_INITDIALOG)
        SetWindowLongPtr(hDialog, DWLP_USER, reinterpret_cast<const OPENFILENAME*>(lParam)->lCustData);
    auto* pDialog = reinterpret_cast<CHLEFileDialog*>(GetWindowLongPtr(hDialog, DWLP_USER));
    if (!pDialog || nMessage == WM_NCDESTROY)
        return FALSE;
    if (nMessage == WM_INITDIALOG)
        pDialog->OnInitDone(*FromHandle(hDialog));
    // WM_INITDIALOG comes here too, after OnInitDone. A nonzero result tells the system's dialog
    // to skip its own handling of the message.
    return pDialog->OnDialogMessage(*FromHandle(hDialog), nMessage, wParam, lParam);
}

void CHLEFileDialog::OnInitDone(CWnd& dialog) {
    dialog.SetDlgItemText(folderLabel, HLELoadString(IDS_FILEDLG_FOLDER));
    dialog.SetDlgItemText(nameLabel, HLELoadString(IDS_FILEDLG_NAME));
    dialog.SetDlgItemText(typeLabel, HLELoadString(IDS_FILEDLG_TYPE));
    dialog.SetDlgItemText(IDCANCEL, HLELoadString(IDS_SHEET_CANCEL));
    dialog.CenterWindow();
}

CBrowseFileDlg::CBrowseFileDlg(CHLEView* pView, LPCWSTR pszFile, CWnd* pParent)
    : CHLEFileDialog(TRUE, nullptr, pszFile, OFN_HIDEREADONLY, HLELoadString(IDS_FILEDLG_ALL_FILES) + u"||",
                     pParent),
      m_link(pView), m_strTitle(HLELoadString(IDS_LINK_FILE_TITLE)) {
    // m_ofn keeps only the pointer, so the title has to be a member that lives as long as the
    // dialog.
    m_ofn.lpstrTitle = m_strTitle;
}

void CBrowseFileDlg::OnInitDone(CWnd& dialog) {
    CHLEFileDialog::OnInitDone(dialog);
    dialog.ModifyStyleEx(0, WS_EX_CONTEXTHELP);
    dialog.SetDlgItemText(IDOK, HLELoadString(IDS_FILEDLG_OK));
}

bool CBrowseFileDlg::OnDialogMessage(CWnd& dialog, UINT nMessage, WPARAM wParam, LPARAM lParam) {
    return m_link.AnswerHelp(dialog, {9340, controlTopics}, nMessage, wParam, lParam);
}
