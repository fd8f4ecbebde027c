/*
 * Edits a note in a dialog whose text is exchanged with m_strNote, and hands the text over through
 * a callback when the Windows session ends.
 */
#include "controls/docmanager/pagelist/EditNoteDlg.h"

#include "controls/docmanager/pagelist/ResourceIds.h"
#include "toolkit/support/NotifyHandler.h"

static constexpr int dialogTopic = 1410;
// Pairs of control id and help topic, closed by two zeros.
static constexpr DWORD controlTopics[] = {IDC_DMC_NOTE_TEXT, 1411, IDOK, 1412, IDCANCEL, 1413, 0, 0};

BEGIN_MESSAGE_MAP(CEditNoteDlg, CHelpDialog)
ON_MESSAGE(WM_ENDSESSION, &CEditNoteDlg::OnEndSession)
END_MESSAGE_MAP()

CEditNoteDlg::CEditNoteDlg(CWnd* pParentWnd)
    : CHelpDialog(IDD_DMC_NOTE, pParentWnd, {HELPCODE_PAGELIST, dialogTopic, controlTopics}) {}

void CEditNoteDlg::DoDataExchange(CDataExchange* pDX) {
    CHelpDialog::DoDataExchange(pDX);
    DDX_Text(pDX, IDC_DMC_NOTE_TEXT, m_strNote);
}

LRESULT CEditNoteDlg::OnEndSession(WPARAM wEnds, LPARAM) {
    // wEnds is zero when the shutdown was cancelled.
    if (wEnds && UpdateData(TRUE))
        m_fnSessionEnds();
    return 0;
}
