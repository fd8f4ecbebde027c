/*
 * Runs a dialog in which a short text is typed or picked from an embedded character map.
 * OnInitDialog binds the controls, fits the bar into a placeholder and makes the edit field its
 * target, then loads m_strText. Changes to the field go through KeepLearnableText, and OnOK copies
 * the field back to m_strText.
 */
#include "editor/proofing/charmap/CharMapBarDlg.h"

#include "editor/proofing/ToolHelpers.h"
#include "editor/proofing/charmap/ResourceIds.h"
#include "editor/view/controls/EditorFonts.h"

namespace {

// clang-format off
constexpr DWORD controlTopics[] = {
    IDC_CHARMAP_PLACE, 1101, IDC_CHARMAP_RECENT, 1101, IDC_CHARMAP_RECENTLEFT, 1101,
    IDC_CHARMAP_RECENTRIGHT, 1101, IDC_CHARMAP_MAP, 1101, IDC_CHARMAP_EDIT, 1102, IDOK, 1103, IDCANCEL, 1104,
    0, 0};
// clang-format on

} // namespace

BEGIN_MESSAGE_MAP(CCharMapBarDlg, CHLEDialog)
ON_EN_CHANGE(IDC_CHARMAP_EDIT, &CCharMapBarDlg::OnChangeEdit)
END_MESSAGE_MAP()

CCharMapBarDlg::CCharMapBarDlg(CHLEView* pView, CWnd* pParent)
    : CHLEDialog(IDD_CHARMAP_DIALOG, {1100, controlTopics}, pView, pParent) {}

void CCharMapBarDlg::DoDataExchange(CDataExchange* pDX) {
    DDX_Text(pDX, IDC_CHARMAP_LABEL, m_strLabel);
    DDX_Control(pDX, IDC_CHARMAP_EDIT, m_edit);
}

BOOL CCharMapBarDlg::OnInitDialog() {
    CHLEDialog::OnInitDialog();
    const CRect rcPlace = GetChildRect(*GetDlgItem(IDC_CHARMAP_PLACE));
    if (!m_frame.Create(this, rcPlace, m_bar, CBRS_BORDER_LEFT | CBRS_BORDER_TOP | CBRS_BORDER_BOTTOM)) {
        EndDialog(IDABORT);
        return TRUE;
    }
    m_frame.FitRows(rcPlace);
    // The edit field has its window only since the base OnInitDialog ran DoDataExchange, so this
    // cannot come earlier.
    m_bar.SetEditor(&m_edit);

    CreateDialogUnicodeFont(m_font, GetFont());
    m_edit.SetFont(&m_font);
    // A rich edit control sends EN_CHANGE only when asked. Asking before SetText lets OnChangeEdit
    // see the initial text too.
    m_edit.SetEventMask(m_edit.GetEventMask() | ENM_CHANGE);
    m_edit.SetText(m_strText);
    return TRUE;
}

void CCharMapBarDlg::OnChangeEdit() { KeepLearnableText(m_edit, m_nMaxLength); }

void CCharMapBarDlg::OnOK() {
    m_strText = m_edit.GetText();
    CHLEDialog::OnOK();
}

BOOL CCharMapBarDlg::PreTranslateMessage(MSG* pMsg) {
    if (!m_bAllowRepeats && pMsg->message == WM_CHAR && m_edit.GetText().Find(WCHAR(pMsg->wParam)) >= 0)
        return TRUE;
    return CHLEDialog::PreTranslateMessage(pMsg);
}
