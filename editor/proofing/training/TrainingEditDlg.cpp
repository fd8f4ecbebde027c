/*
 * Hosts the grid of learned shapes in a modal dialog and keeps the caption up to date.
 * OnInitDialog puts the grid in place of a template control, loads it and works out the caption's
 * parts. Each TGN_ITEMCHANGED from the grid leads at most to a new caption, since the edits stay
 * in the grid's items. They reach the training data in OnOK, so leaving the dialog by another way
 * applies nothing here.
 */
#include "editor/proofing/training/TrainingEditDlg.h"

#include "editor/proofing/ResourceIds.h"
#include "editor/view/HLEView.h"
#include "editor/view/controls/HLEUnicodeEdit.h"
#include "frame/control/Platform.h"
#include "frame/control/TraceScope.h"
#include "toolkit/engine/LLEProofing.h"

constexpr LogChannel traceChannel = LogChannel::Editor;
constexpr UINT IDS_UNTITLED = 0xF003; // a text of the application framework
constexpr DWORD controlTopics[] = {
    IDC_TRAININGEDIT_GRID, 1081, IDC_TRAININGEDIT_OK, 1082, IDCANCEL, 1083, 0, 0};

BEGIN_MESSAGE_MAP(CTrainingEditDlg, CHLEDialog)
ON_BN_CLICKED(IDC_TRAININGEDIT_OK, &CTrainingEditDlg::OnOK)
ON_NOTIFY(TGN_ITEMCHANGED, IDC_TRAININGEDIT_GRID, &CTrainingEditDlg::OnItemChangedGrid)
END_MESSAGE_MAP()

CTrainingEditDlg::CTrainingEditDlg(CHLEView* pView, CWnd* pParent)
    : CHLEDialog(IDD_TRAININGEDIT, {1080, controlTopics}, pView, pParent) {}

CTrainingEditDlg::~CTrainingEditDlg() = default;

BOOL CTrainingEditDlg::OnInitDialog() {
    TRACE_SCOPE("TrainingEditDlg.OnInitDialog");
    CHLEDialog::OnInitDialog();
    ReplaceDialogItem(IDC_TRAININGEDIT_GRID, this, [this](DWORD, DWORD, const CRect& rect) {
        return m_grid.Create(this, WS_CHILD | WS_VISIBLE | WS_TABSTOP, WS_EX_CLIENTEDGE, rect,
                             IDC_TRAININGEDIT_GRID);
    });
    m_grid.LoadItems();
    m_grid.SetFocus();

    // Data that lies inside a document has a path with '|' in it, and no name of its own.
    LLETrainingDataHandler& data = *GetView()->GetTrainingDataHandler();
    const CString strPath = data.GetFriendlyName();
    m_strName = strPath.IsEmpty() || strPath.Find(u'|') >= 0 ? HLELoadString(IDS_UNTITLED)
                : strPath.FindOneOf(u"\\/") >= 0             ? CString(ground::splitPath(strPath.view()).name)
                                                             : strPath;
    GetWindowText(m_strTitle);
    // Data that was already modified before the dialog opened gets its star at once.
    m_bModified = data.IsModified();
    RefreshDlgTitle();
    // FALSE keeps the focus that was just given to the grid; TRUE would let the dialog move it to
    // the first control.
    return trace.LogReturn(FALSE);
}

void CTrainingEditDlg::RefreshDlgTitle() {
    SetWindowText(m_strTitle + (m_strName.IsEmpty() ? u"" : u" - ") + m_strName +
                  (m_bModified ? u" *" : u""));
}

void CTrainingEditDlg::OnItemChangedGrid(NMHDR*, LRESULT* pResult) {
    *pResult = 0;
    // The old value decides, so the caption is rewritten at the first change and not at later
    // ones.
    if (!std::exchange(m_bModified, TRUE))
        RefreshDlgTitle();
}

// Both the OK button and IDOK, which Enter may send, lead here.
void CTrainingEditDlg::OnOK() {
    m_grid.UnloadItems(TRUE);
    CHLEDialog::OnOK();
}
