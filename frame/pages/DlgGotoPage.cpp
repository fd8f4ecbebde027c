#include "frame/pages/DlgGotoPage.h"

#include "frame/control/ResourceIds.h"
#include "frame/control/TraceScope.h"
#include "toolkit/support/NotifyHandler.h"

constexpr LogChannel traceChannel = LogChannel::Module;

namespace {

// clang-format off
constexpr DWORD controlTopics[] = {
    IDC_GOTO_FIRST, 1421,  IDC_GOTO_NUMBER, 1423,    IDC_GOTO_PAGE_EDIT, 1423,  IDC_GOTO_LAST, 1422,
    IDC_GOTO_NOTE, 1424,   IDC_GOTO_NOTE_EDIT, 1424, IDOK, 1425,                IDCANCEL, 1426,       0, 0};
// clang-format on
constexpr CDialogHelp help{.code = HELPCODE_PAGELIST, .topic = 1420, .controlTopics = controlTopics};

} // namespace

BEGIN_MESSAGE_MAP(CDlgGotoPage, CHelpDialog)
ON_EN_UPDATE(IDC_GOTO_PAGE_EDIT, &CDlgGotoPage::OnUpdateGotoPageEditBox)
ON_EN_CHANGE(IDC_GOTO_PAGE_EDIT, &CDlgGotoPage::OnChangeGotoPageEditBox)
ON_EN_CHANGE(IDC_GOTO_NOTE_EDIT, &CDlgGotoPage::OnChangeGotoNoteEditBox)
ON_CONTROL_RANGE(BN_CLICKED, IDC_GOTO_FIRST, IDC_GOTO_NOTE, &CDlgGotoPage::OnGotoOptionClicked)
END_MESSAGE_MAP()

CDlgGotoPage::CDlgGotoPage(UINT pageCount, UINT currentPage, CWnd* parent)
    : CHelpDialog(IDD_GOTOPAGE, parent, help), m_nPageCount(pageCount), m_nCurrentPage(currentPage) {
    TRACE_SCOPE("CDlgGotoPage.CDlgGotoPage", "pageCount = %i, currentPage = %i, parent = 0x%x", pageCount,
                currentPage, parent);
}

void CDlgGotoPage::DoDataExchange(CDataExchange* exchange) {
    CDialog::DoDataExchange(exchange);
    DDX_Control(exchange, IDC_GOTO_PAGE_EDIT, m_editPage);
    DDX_Control(exchange, IDC_GOTO_NOTE_EDIT, m_editNote);
    DDX_Text(exchange, IDC_GOTO_PAGE_EDIT, m_strPage);
    DDX_Text(exchange, IDC_GOTO_NOTE_EDIT, m_strNote);
    if (exchange->m_bSaveAndValidate)
        m_nOption = GetCheckedRadioButton(IDC_GOTO_FIRST, IDC_GOTO_NOTE) - IDC_GOTO_FIRST;
    else
        CheckRadioButton(IDC_GOTO_FIRST, IDC_GOTO_NOTE, IDC_GOTO_FIRST + m_nOption);
}

BOOL CDlgGotoPage::OnInitDialog() {
    TRACE_SCOPE("DlgGotoPage.OnInitDialog");
    TRACE_MESSAGE(Detail, "DlgGotoPage.OnInitDialog.");
    CDialog::OnInitDialog();
    if (m_nCurrentPage == 0)
        GetDlgItem(IDC_GOTO_FIRST)->EnableWindow(FALSE);
    else if (m_nCurrentPage == m_nPageCount - 1)
        GetDlgItem(IDC_GOTO_LAST)->EnableWindow(FALSE);
    m_editPage.ModifyStyle(0, ES_NUMBER);
    m_editPage.SetWindowText(u"");
    OnGotoOptionClicked(UINT(IDC_GOTO_FIRST + m_nOption));
    m_editPage.SetFocus();
    return trace.LogReturn(FALSE);
}

// Typed letters are refused by the field itself, pasted ones here: the previous text comes back.
void CDlgGotoPage::OnUpdateGotoPageEditBox() {
    TRACE_SCOPE("DlgGotoPage.OnUpdateGotoPageEditBox");
    CString text;
    m_editPage.GetWindowText(text);
    if (text.SpanIncluding(u"0123456789") == text)
        return;
    m_editPage.SetWindowText(m_strPage);
    m_editPage.SetSel(m_strPage.GetLength(), -1);
}

void CDlgGotoPage::OnChangeGotoPageEditBox() {
    TRACE_SCOPE("DlgGotoPage.OnChangeGotoPageEditBox");
    UpdateData();
    m_nPage = _wtoi(m_strPage);
    CheckRadioButton(IDC_GOTO_FIRST, IDC_GOTO_NOTE, IDC_GOTO_NUMBER);
    CWnd* const ok = GetDlgItem(IDOK);
    ok->EnableWindow(m_nPage >= 1 && UINT(m_nPage) <= m_nPageCount);
    ok->Invalidate();
}

void CDlgGotoPage::OnChangeGotoNoteEditBox() {
    TRACE_SCOPE("DlgGotoPage.OnChangeGotoNoteEditBox");
    UpdateData();
    CheckRadioButton(IDC_GOTO_FIRST, IDC_GOTO_NOTE, IDC_GOTO_NOTE);
    GetDlgItem(IDOK)->EnableWindow(!m_strNote.IsEmpty());
}

void CDlgGotoPage::OnGotoOptionClicked(UINT id) {
    TRACE_SCOPE("DlgGotoPage.OnGotoOptionClicked", "nID = %i", id);
    UpdateData();
    m_editPage.EnableWindow(m_nOption == PageNumber);
    m_editNote.EnableWindow(m_nOption == NoteText);
    switch (m_nOption) {
    case FirstPage:
    case LastPage:
        m_nPage = m_nOption == FirstPage ? 1 : int(m_nPageCount);
        GetDlgItem(IDOK)->EnableWindow();
        break;
    case PageNumber:
        FocusEdit(m_editPage);
        OnChangeGotoPageEditBox();
        break;
    case NoteText:
        FocusEdit(m_editNote);
        OnChangeGotoNoteEditBox();
        break;
    }
}

void CDlgGotoPage::FocusEdit(CEdit& edit) {
    edit.SetFocus();
    edit.SetSel(0, -1);
}
