/*
 * Runs the question before a redaction and turns the chosen radio button into the result of the
 * dialog. OnInitDialog sets the choice that OnOK later reads from the buttons themselves, and help
 * requests go to one shared table.
 */
#include "editor/control/TECRedactDocumentDlg.h"

#include "editor/control/ResourceIds.h"
#include "frame/control/DialogHelp.h"
#include "frame/control/TraceScope.h"
#include "platform/dialogs/MessageBox.h"
#include "toolkit/support/AppHelper.h"
#include "toolkit/support/NotifyHandler.h"

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

// Pairs of a control's id and its help topic, ended by a pair of zeros.
constexpr DWORD controlTopics[] = {
    IDC_TEC_REDACT_COPY, 1111, IDC_TEC_REDACT_NOCOPY, 1112, IDOK, 1113, IDCANCEL, 1114, 0, 0};
constexpr CDialogHelp help{HELPCODE_EDITOR, 1110, controlTopics};

} // namespace

BEGIN_MESSAGE_MAP(CTECRedactDocumentDlg, CDialog)
ON_WM_HELPINFO()
ON_WM_CONTEXTMENU()
ON_WM_SYSCOMMAND()
END_MESSAGE_MAP()

CTECRedactDocumentDlg::CTECRedactDocumentDlg(CWnd* pParent) : CDialog(IDD_TEC_REDACT, pParent) {}

void CTECRedactDocumentDlg::DoDataExchange(CDataExchange* pDX) {
    DDX_Control(pDX, IDC_TEC_REDACT_ICON, m_wndIcon);
}

BOOL CTECRedactDocumentDlg::OnInitDialog() {
    TRACE_MESSAGE(Detail, "TECRedactDocumentDlg.OnInitDialog.");
    // The base class comes first: its data exchange attaches m_wndIcon, which the next line uses.
    CDialog::OnInitDialog();
    m_wndIcon.SendMessage(STM_SETICON, reinterpret_cast<WPARAM>(LoadIcon(nullptr, IDI_QUESTION)));
    // Keeping a copy is the default, so OK without a click returns IDC_TEC_REDACT_COPY.
    CheckDlgButton(IDC_TEC_REDACT_COPY, BST_CHECKED);
    return TRUE;
}

void CTECRedactDocumentDlg::OnOK() {
    TRACE_MESSAGE(Detail, "TECRedactDocumentDlg.OnOK.");
    // The base class isn't called, as it would end the dialog with IDOK and lose the choice.
    EndDialog(IsDlgButtonChecked(IDC_TEC_REDACT_COPY) == BST_CHECKED ? IDC_TEC_REDACT_COPY
                                                                     : IDC_TEC_REDACT_NOCOPY);
}

void CTECRedactDocumentDlg::OnCancel() {
    TRACE_MESSAGE(Detail, "TECRedactDocumentDlg.OnCancel.");
    EndDialog(IDCANCEL);
}

BOOL CTECRedactDocumentDlg::OnHelpInfo(HELPINFO* pInfo) {
    TRACE_MESSAGE(Detail, "TECRedactDocumentDlg.OnHelpInfo.");
    return help.OnHelpInfo(*this, *pInfo);
}

void CTECRedactDocumentDlg::OnContextMenu(CWnd* pWnd, CPoint) { help.OnContextMenu(*this, pWnd); }

void CTECRedactDocumentDlg::OnSysCommand(UINT nID, LPARAM lParam) {
    // Outside that mode the title bar's help button shows the dialog's topic at once; otherwise
    // the base class handles it.
    if (nID == SC_CONTEXTHELP && !CAppHelper::m_this.m_bWhatsThisMode)
        help.ShowTopic(*this);
    else
        CDialog::OnSysCommand(nID, lParam);
}
