/*
 * Runs the column editor as a modal dialog on top of the shared CDmcPropsBasic code. The handlers
 * forward the list, button and width messages to it and drop its "changed" results, because this
 * dialog keeps no dirty state. All edits go to a private copy of the columns, which OK writes to
 * the control and Cancel abandons. The base class's OnInitDialog must come first, since it
 * attaches the controls that the editor uses.
 */
#include "controls/docmanager/pagelist/DmcCustomDlg.h"

#include "controls/docmanager/pagelist/ResourceIds.h"
#include "frame/control/TraceScope.h"
#include "toolkit/support/NotifyHandler.h"

namespace {

constexpr LogChannel traceChannel = LogChannel::DocumentManager;

// The controls have their own numbers in the table below, as pairs of control id and topic; a pair
// of zeros ends it.
constexpr int dialogTopic = 1430;
// clang-format off
constexpr DWORD controlTopics[] = {
    IDC_DMC_CUSTOMIZE_LIST, 1431, IDC_DMC_CUSTOMIZE_WIDTH, 1432, IDC_DMC_CUSTOMIZE_UP, 1433,
    IDC_DMC_CUSTOMIZE_DOWN, 1434, IDOK, 1435, IDCANCEL, 1436, 0, 0,
};
// clang-format on

} // namespace

BEGIN_MESSAGE_MAP(CDmcCustomDlg, CHelpDialog)
ON_BN_CLICKED(IDOK, &CDmcCustomDlg::OnBnOKClicked)
ON_BN_CLICKED(IDCANCEL, &CDmcCustomDlg::OnBnCancelClicked)
ON_BN_CLICKED(IDC_DMC_CUSTOMIZE_UP, &CDmcCustomDlg::OnBnUpClicked)
ON_BN_CLICKED(IDC_DMC_CUSTOMIZE_DOWN, &CDmcCustomDlg::OnBnDnClicked)
ON_NOTIFY(NM_CLICK, IDC_DMC_CUSTOMIZE_LIST, &CDmcCustomDlg::OnListCtrlChange)
ON_NOTIFY(LVN_ITEMCHANGED, IDC_DMC_CUSTOMIZE_LIST, &CDmcCustomDlg::OnListCtrlItemChanged)
ON_EN_SETFOCUS(IDC_DMC_CUSTOMIZE_WIDTH, &CDmcCustomDlg::OnEditSetFocus)
ON_EN_UPDATE(IDC_DMC_CUSTOMIZE_WIDTH, &CDmcCustomDlg::OnEditUpdate)
ON_EN_KILLFOCUS(IDC_DMC_CUSTOMIZE_WIDTH, &CDmcCustomDlg::OnEditKillFocus)
ON_WM_HELPINFO()
ON_WM_CONTEXTMENU()
END_MESSAGE_MAP()

CDmcCustomDlg::CDmcCustomDlg(IDmc* pDmc, CWnd* pParentWnd)
    : CHelpDialog(IDD_DMC_CUSTOMIZE, pParentWnd, {HELPCODE_PAGELIST, dialogTopic, controlTopics}),
      m_pDmc(pDmc) {}

void CDmcCustomDlg::DoDataExchange(CDataExchange* pDX) {
    CHelpDialog::DoDataExchange(pDX);
    // Attaches the editor's list object to the dialog's window on the first exchange, so the later
    // calls on m_pList reach a real control.
    DDX_Control(pDX, IDC_DMC_CUSTOMIZE_LIST, *m_pList);
    DDX_Control(pDX, IDC_DMC_CUSTOMIZE_WIDTH, *m_pEdit);
}

BOOL CDmcCustomDlg::OnInitDialog() {
    TRACE_MESSAGE(Detail, "DmcCustomDlg.OnInitDialog.");
    // Triggers DoDataExchange; InitBasic would otherwise work on a list and a field without
    // windows.
    CHelpDialog::OnInitDialog();
    InitBasic(*m_pDmc, ::GetDlgItem(m_hWnd, IDC_DMC_CUSTOMIZE_UP),
              ::GetDlgItem(m_hWnd, IDC_DMC_CUSTOMIZE_DOWN));
    return TRUE;
}

void CDmcCustomDlg::OnBnOKClicked() {
    TRACE_MESSAGE(Detail, "DmcCustomDlg.OnBnOKClicked.");
    // Enter in the width field lands here without the field losing the focus. WriteColumns
    // therefore takes over the typed width itself before it writes.
    WriteColumns(*m_pDmc);
    EndDialog(IDOK);
}

void CDmcCustomDlg::OnBnCancelClicked() {
    TRACE_MESSAGE(Detail, "DmcCustomDlg.OnBnCancelClicked.");
    // Nothing has to be undone, as the control has not been touched so far.
    EndDialog(IDCANCEL);
}

void CDmcCustomDlg::OnBnUpClicked() {
    TRACE_MESSAGE(Detail, "DmcCustomDlg.OnBnUpClicked.");
    ButtonUpClicked();
}

void CDmcCustomDlg::OnBnDnClicked() {
    TRACE_MESSAGE(Detail, "DmcCustomDlg.OnBnDnClicked.");
    ButtonDnClicked();
}

void CDmcCustomDlg::OnListCtrlChange(NMHDR* pNMHDR, LRESULT* pResult) {
    TRACE_MESSAGE(Detail, "DmcCustomDlg.OnListCtrlChange.");
    ListCtrlOnChange();
    *pResult = 0;
}

void CDmcCustomDlg::OnListCtrlItemChanged(NMHDR* pNMHDR, LRESULT* pResult) {
    TRACE_MESSAGE(Detail, "DmcCustomDlg.OnListCtrlItemChanged.");
    // The cast holds because LVN_ITEMCHANGED delivers an NMLISTVIEW, whose first member is the
    // NMHDR.
    ListCtrlOnItemChanged(*reinterpret_cast<const NMLISTVIEW*>(pNMHDR));
    *pResult = 0;
}

void CDmcCustomDlg::OnEditSetFocus() {
    TRACE_MESSAGE(Detail, "DmcCustomDlg.OnEditSetFocus.");
    EditWidthSetFocus();
}

void CDmcCustomDlg::OnEditUpdate() {
    TRACE_MESSAGE(Detail, "DmcCustomDlg.OnEditUpdate.");
    EditWidthUpdate();
}

void CDmcCustomDlg::OnEditKillFocus() {
    TRACE_MESSAGE(Detail, "DmcCustomDlg.OnEditKillFocus.");
    // Stores the width in the column remembered when the field got the focus, and shows the value
    // that was really accepted.
    UpdateWidth();
}

BOOL CDmcCustomDlg::OnHelpInfo(HELPINFO* pHelpInfo) {
    TRACE_MESSAGE(Detail, "DmcCustomDlg.OnHelpInfo.");
    return CHelpDialog::OnHelpInfo(pHelpInfo);
}

void CDmcCustomDlg::OnContextMenu(CWnd* pWnd, CPoint point) {
    TRACE_MESSAGE(Detail, "DmcCustomDlg.OnContextMenu.");
    CHelpDialog::OnContextMenu(pWnd, point);
}
