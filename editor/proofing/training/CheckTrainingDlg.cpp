#include "editor/proofing/training/CheckTrainingDlg.h"

#include "editor/proofing/ResourceIds.h"
#include "editor/proofing/ToolHelpers.h"
#include "editor/proofing/training/PageArea.h"
#include "editor/view/HLEView.h"
#include "editor/view/controls/EditorFonts.h"
#include "frame/control/TraceScope.h"
#include "platform/user/System.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

constexpr COLORREF CHANGED_LETTER = RGB(0, 0, 255);

// clang-format off
constexpr DWORD controlTopics[] = {
    IDC_CHECK_LIST_LABEL, 1061, IDC_CHECK_LIST, 1061, IDC_CHECK_PICTURE_LABEL, 1062, IDC_CHECK_PICTURE, 1062,
    IDC_CHECK_WORD_LABEL, 1063, IDC_CHECK_WORD, 1063, IDC_CHECK_CONTEXT_LABEL, 1064, IDC_CHECK_CONTEXT, 1064,
    IDC_CHECK_TRAIN_AGAIN, 1065, IDOK, 1066, IDCANCEL, 1067, 0, 0};
// clang-format on

} // namespace

// ---- the list ----

void CTrainListBox::MeasureItem(LPMEASUREITEMSTRUCT lpMIS) {
    lpMIS->itemHeight = UINT(MeasureFont(GetFont()).tmHeight + 2);
}

void CTrainListBox::DrawItem(LPDRAWITEMSTRUCT lpDIS) {
    TRACE_CHECK(lpDIS->CtlType == ODT_LISTBOX);
    CDC& dc = *CDC::FromHandle(lpDIS->hDC);
    const bool bSelected = lpDIS->itemState & ODS_SELECTED && IsWindowEnabled();
    dc.FillSolidRect(&lpDIS->rcItem, GetSysColor(bSelected ? COLOR_WINDOW : COLOR_BTNFACE));
    if (lpDIS->itemState & ODS_FOCUS)
        dc.DrawFocusRect(&lpDIS->rcItem);
    const auto* const pRecord = reinterpret_cast<const CRecTrain*>(lpDIS->itemData);
    if (lpDIS->itemID == UINT(-1) || !pRecord)
        return;

    const int nSaved = dc.SaveDC();
    dc.SetBkMode(TRANSPARENT);
    const LLELetterExArray& letters = pRecord->m_arrLetters;
    for (int i = 0, x = lpDIS->rcItem.left + 2; i < letters.GetSize();) {
        const BOOL bChanged = letters[i].m_bChanged;
        CString strRun;
        for (; i < letters.GetSize() && letters[i].m_bChanged == bChanged; ++i)
            strRun += letters[i].unit;
        dc.SetTextColor(bChanged ? CHANGED_LETTER : GetSysColor(COLOR_WINDOWTEXT));
        dc.TextOut(x, lpDIS->rcItem.top + 1, strRun);
        x += dc.GetTextExtent(strRun).cx;
    }
    dc.RestoreDC(nSaved);
}

// ---- the dialog ----

BEGIN_MESSAGE_MAP(CCheckTrainingDlg, CHLEDialog)
ON_WM_CTLCOLOR()
ON_BN_CLICKED(IDC_CHECK_TRAIN_AGAIN, &CCheckTrainingDlg::OnTrainCont)
ON_LBN_SELCHANGE(IDC_CHECK_LIST, &CCheckTrainingDlg::OnSelChangeTrainList)
ON_EN_SETFOCUS(IDC_CHECK_WORD, &CCheckTrainingDlg::OnSetFocusEdit)
END_MESSAGE_MAP()

CCheckTrainingDlg::CCheckTrainingDlg(CHLEView* pView)
    : CHLEDialog(IDD_CHECKTRAINING, {1060, controlTopics}, pView, pView) {}

void CCheckTrainingDlg::SetHPAGE(HPAGE hPage) {
    TRACE_CHECK(hPage != NULL);
    m_hPage = hPage;
}

void CCheckTrainingDlg::SetTrainList(const CRecTrainList* pTrainList) {
    TRACE_CHECK(pTrainList != NULL);
    m_pTrainList = pTrainList;
}

void CCheckTrainingDlg::SetCurSel(int nIndex, int nIndexTop, int nSel, int nSelLength) {
    TRACE_CHECK(m_pTrainList != NULL);
    if (m_pTrainList) {
        TRACE_CHECK(0 <= nIndex && nIndex < m_pTrainList->GetCount());
        TRACE_CHECK(0 <= nIndexTop && nIndexTop < m_pTrainList->GetCount());
    }
    m_nIndex = nIndex;
    m_nIndexTop = nIndexTop;
    m_nSel = nSel;
    m_nSelLength = nSelLength;
}

void CCheckTrainingDlg::GetCurSel(int* pnIndex, int* pnIndexTop, int* pnSel, int* pnSelLength) const {
    *pnIndex = m_nIndex;
    *pnIndexTop = m_nIndexTop;
    *pnSel = m_nSel;
    *pnSelLength = m_nSelLength;
}

BOOL CCheckTrainingDlg::OnInitDialog() {
    TRACE_SCOPE("CheckTrainingDlg.OnInitDialog");
    CHLEDialog::OnInitDialog();
    CenterWindow();
    m_btnWord.SubclassDlgItem(IDC_CHECK_PICTURE, this);
    m_listTrain.SubclassDlgItem(IDC_CHECK_LIST, this);
    m_editWord.SubclassDlgItem(IDC_CHECK_WORD, this);
    m_stcContext.SubclassDlgItem(IDC_CHECK_CONTEXT, this);
    m_editWord.SetOptions(ECOOP_OR, ECO_NOHIDESEL);
    CreateDialogUnicodeFont(m_font, GetFont());
    for (CWnd* pControl : std::initializer_list<CWnd*>{&m_editWord, &m_listTrain, &m_stcContext})
        pControl->SetFont(&m_font, FALSE);
    if (m_pTrainList && !m_pTrainList->empty())
        FillList();
    if (m_listTrain.GetCount() == 1)
        GetDlgItem(IDC_CHECK_TRAIN_AGAIN)->ShowWindow(SW_HIDE);
    m_listTrain.SetFocus();
    return trace.LogReturn(FALSE);
}

// Below its last item the list is as grey as the items themselves.
HBRUSH CCheckTrainingDlg::OnCtlColor(CDC* pDC, CWnd* pWnd, UINT nCtlColor) {
    return pWnd == &m_listTrain ? GetSysColorBrush(COLOR_BTNFACE)
                                : CHLEDialog::OnCtlColor(pDC, pWnd, nCtlColor);
}

void CCheckTrainingDlg::FillList() {
    for (const CRecTrain& record : *m_pTrainList)
        m_listTrain.SendMessage(LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(&record));
    m_listTrain.SetCurSel(m_nIndex);
    m_listTrain.SetTopIndex(m_nIndexTop);
    m_btnWord.SetBitmap(&m_bmpWord);
    UpdateControls(m_nIndex);
    m_editWord.SetReadOnly();

    CWnd& again = *GetDlgItem(IDC_CHECK_TRAIN_AGAIN);
    CRect rect = GetChildRect(again);
    rect.MoveToY(GetChildRect(m_listTrain).bottom - rect.Height());
    again.MoveWindow(rect);
}

// The word's picture, its new text and its line stand one above the other, the word at the same place.
void CCheckTrainingDlg::UpdateControls(int nIndex) {
    if (nIndex < 0 || nIndex >= m_pTrainList->GetCount())
        return;
    const CRecTrain& record = (*m_pTrainList)[size_t(nIndex)];
    const LLELetterExArray& letters = record.m_arrLetters;
    const int cxBorder2 = 2 * GetSystemMetrics(SM_CXBORDER);
    const int x = GetChildRect(m_stcContext).left + ShowContext(record) - cxBorder2;

    // At its full width the field does not scroll, so that positions in it are widths.
    CRect rcWord = GetChildRect(m_editWord);
    m_editWord.MoveWindow(x, rcWord.top, GetChildRect(m_stcContext).Width(), rcWord.Height(), FALSE);
    m_editWord.SetText(GetLettersExText(letters));
    const int nWidth = m_editWord.PosFromChar(UINT(letters.GetSize())).x + 3 * cxBorder2 + 1;
    m_editWord.MoveWindow(x, rcWord.top, nWidth, rcWord.Height());
    CreateWordBitmap(record.m_rcWord, {nWidth, rcWord.Height()});
    m_btnWord.MoveWindow(x, GetChildRect(m_btnWord).top, nWidth, rcWord.Height());
    Invalidate();
    m_btnWord.Invalidate();

    const auto isChanged = [](const LLELetterEx& letter) { return letter.m_bChanged; };
    const auto first = std::find_if(letters.begin(), letters.end(), isChanged);
    m_nSel = int(first - letters.begin());
    m_nSelLength = int(std::find_if_not(first, letters.end(), isChanged) - first);
    OnSetFocusEdit();
}

// Cuts the line on the left, then on the right, until it fits. Returns the word's distance from the left.
int CCheckTrainingDlg::ShowContext(const CRecTrain& record) {
    CClientDC dc(&m_stcContext);
    CFont* const pFormer = dc.SelectObject(&m_font);
    const int nRoom = GetChildRect(m_stcContext).Width();
    CString strLeft = record.m_strLeft, strRight = record.m_strRight;
    while (!strLeft.IsEmpty() && dc.GetTextExtent(strLeft + record.m_strWord).cx >= nRoom)
        strLeft.Delete(0);
    while (!strRight.IsEmpty() && dc.GetTextExtent(strLeft + record.m_strWord + strRight).cx >= nRoom)
        strRight.Delete(strRight.GetLength() - 1);
    dc.SelectObject(pFormer);

    m_stcContext.SetText(strLeft + record.m_strWord + strRight);
    CRect rcWord;
    m_stcContext.GetCharsRect(strLeft.GetLength(), record.m_strWord.GetLength(), rcWord);
    return rcWord.left;
}

void CCheckTrainingDlg::CreateWordBitmap(const CRect& rectWord, CSize size) {
    TRACE_SCOPE("CheckTrainingDlg.CreateWordBitmap");
    const CSize sizeDest = size - CSize(2 * CPictureButton::FRAME, 2 * CPictureButton::FRAME);
    TRACE_MESSAGE(Detail, "CheckTrainingDlg.CreateWordBitmap: krnGetImgArea <rectWord.left = ", rectWord.left,
                  "> <rectWord.top = ", rectWord.top, "> <rectWord.right = ", rectWord.right,
                  "> <rectWord.bottom = ", rectWord.bottom, "> <sizeDest.cx = ", sizeDest.cx,
                  "> <sizeDest.cy = ", sizeDest.cy, ">");
    if (!trace.LogReturn(CopyPageArea(m_hPage, rectWord, &sizeDest, m_bmpWord)))
        TRACE_MESSAGE(Error, "CheckTrainingDlg.CreateWordBitmap: function krnGetImgArea failed!");
}

void CCheckTrainingDlg::OnSelChangeTrainList() { UpdateControls(m_listTrain.GetCurSel()); }

void CCheckTrainingDlg::OnSetFocusEdit() { m_editWord.SetSel(m_nSel, m_nSel + m_nSelLength); }

void CCheckTrainingDlg::OnTrainCont() {
    if (m_listTrain.GetCurSel() < 0)
        return;
    CHARRANGE selection{};
    m_editWord.GetSel(selection);
    SetCurSel(m_listTrain.GetCurSel(), m_listTrain.GetTopIndex(), selection.cpMin,
              selection.cpMax - selection.cpMin);
    m_nResult = CHECK_TRAIN_AGAIN;
    EndDialog(IDCANCEL);
}

void CCheckTrainingDlg::OnOK() {
    m_nResult = CHECK_ACCEPT;
    EndDialog(IDOK);
}

void CCheckTrainingDlg::OnCancel() {
    m_nResult = CHECK_DISCARD;
    EndDialog(IDCANCEL);
}
