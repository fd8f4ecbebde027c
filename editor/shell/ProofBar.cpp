/*
 * Runs the proofing bar: it asks the control for the next doubtful word, shows its kind, text and
 * suggestions, and sends the user's replacement back. OnFindNext fills the fields, and Change
 * calls it again once a word has been changed, so the two form the proofing loop. The control's
 * calls can destroy the bar, so both test a life guard before they touch a member again. The rest
 * fits the buttons to the pane's width and keeps the keyboard focus and the default button in
 * order.
 */
#include "editor/shell/ProofBar.h"

#include "editor/control/TecTypes.h"
#include "editor/proofing/ToolHelpers.h"
#include "editor/shell/FrameResourceIds.h"
#include "editor/view/CommandIds.h"
#include "editor/view/HLEFrame.h"
#include "editor/view/HLEView.h"
#include "editor/view/controls/EditorFonts.h"
#include "frame/control/DialogTexts.h"
#include "frame/text/HLEColors.h"
#include "platform/com/Values.h"
#include "platform/mfc/Frame.h"

#include <utility>

namespace {

// m_places is filled in this order, and PlaceButtons relies on it for its indices 0 to 2.
constexpr int BUTTONS[] = {IDC_PROOFBAR_FINDNEXT, IDC_PROOFBAR_CHANGE, IDC_PROOFBAR_CHANGEALL};

// A result without a label, such as 0, gives 0, which ShowLabel shows as an empty text.
UINT GetKindLabel(LONG nResult) {
    constexpr std::pair<LONG, UINT> labels[] = {{TEC_PROOF_SUSPECTWORD, IDS_PROOFBAR_SUSPECTWORD},
                                                {TEC_PROOF_NONDICTWORD, IDS_PROOFBAR_NONDICTWORD},
                                                {TEC_PROOF_REJECTCHAR, IDS_PROOFBAR_REJECTCHAR},
                                                {TEC_PROOF_SUSPECTCHAR, IDS_PROOFBAR_SUSPECTCHAR}};
    for (const auto& [nKind, nID] : labels)
        if (nKind == nResult)
            return nID;
    return 0;
}

// They belong to the variant.
template <class T>
std::span<const T> GetElements(const VARIANT& value) {
    // Anything but a one-dimensional array with elements of T's size gives an empty span, so an
    // empty variant simply yields no suggestions or indices.
    const SAFEARRAY* pArray = value.vt & VT_ARRAY ? value.parray : nullptr;
    if (!pArray || pArray->cDims != 1 || pArray->cbElements != sizeof(T))
        return {};
    return {static_cast<const T*>(pArray->pvData), pArray->rgsabound[0].cElements};
}

} // namespace

BEGIN_MESSAGE_MAP(CProofBar, CDialogBar)
ON_COMMAND(IDC_PROOFBAR_FINDNEXT, &CProofBar::OnFindNext)
ON_COMMAND(IDC_PROOFBAR_CHANGE, &CProofBar::OnChange)
ON_COMMAND(IDC_PROOFBAR_CHANGEALL, &CProofBar::OnChangeAll)
ON_UPDATE_COMMAND_UI_RANGE(IDC_PROOFBAR_CHANGETOTEXT, IDC_PROOFBAR_CHANGEALL, &CProofBar::OnUpdateControls)
ON_UPDATE_COMMAND_UI(IDC_PROOFBAR_WORD, &CProofBar::OnUpdateControls)
ON_MESSAGE(WM_SIZEPARENT, &CProofBar::OnSizeParent)
END_MESSAGE_MAP()

BOOL CProofBar::Create(CWnd* pParent, UINT nTemplateID, UINT nStyle, UINT nID) {
    if (!CDialogBar::Create(pParent, nTemplateID, nStyle, nID) ||
        !m_word.ReplaceDlgItem(IDC_PROOFBAR_WORD, this) ||
        !m_changeTo.ReplaceDlgItem(IDC_PROOFBAR_CHANGETO, this))
        return FALSE;
    CreateDialogUnicodeFont(m_font, GetFont());
    m_word.SetFont(&m_font, FALSE);
    m_word.SetOptions(ECOOP_OR, ECO_READONLY);
    m_word.SetBackgroundColor(FALSE, ::GetSysColor(COLOR_BTNFACE));
    m_changeTo.SetEditMode(FALSE);
    RemoveDefaultLook();
    // Records the template's positions before anything moves; PlaceButtons returns to them when
    // the pane is wide again.
    for (const int nID : BUTTONS)
        m_places.push_back(GetChildRect(*GetDlgItem(nID)));
    return TRUE;
}

LRESULT CProofBar::OnSizeParent(WPARAM wParam, LPARAM pLayout) {
    const CRect rcRoom = reinterpret_cast<const AFX_SIZEPARENTPARAMS*>(pLayout)->rect;
    // Has to come before the base class, which lays the bar out by m_sizeDefault, whose height
    // PlaceButtons may change. Its width stays the same, so the threshold doesn't shift.
    PlaceButtons(rcRoom.Width() < m_sizeDefault.cx);
    return CDialogBar::OnSizeParent(wParam, pLayout);
}

// A narrow pane would cut them off beside the fields. Below, they stand in one row.
void CProofBar::PlaceButtons(bool bBelow) {
    // Nothing happens unless the arrangement changes; otherwise the height below would grow by a
    // row at each layout.
    if (std::exchange(m_bButtonsBelow, bBelow) == bBelow)
        return;
    const CRect &rcFind = m_places[0], &rcChange = m_places[1], &rcChangeAll = m_places[2];
    // The template's own spacing is reused. With Find Next at top 10 and Change at top 40, nRow is
    // 30 and the new row begins at 70. If Change ends at 80 and Change All begins at 86, the
    // buttons stand 6 apart.
    const int nRow = rcChange.top - rcFind.top, nGap = rcChangeAll.left - rcChange.right;
    CPoint ptBelow(GetChildRect(*GetDlgItem(IDC_PROOFBAR_KIND)).left, rcChange.top + nRow);
    for (size_t i = 0; i < m_places.size(); ++i) {
        const CSize size = m_places[i].Size();
        GetDlgItem(BUTTONS[i])->MoveWindow(bBelow ? CRect(ptBelow, size) : m_places[i]);
        ptBelow.x += size.cx + nGap;
    }
    GetDlgItem(IDC_PROOFBAR_DIVIDER)->ShowWindow(bBelow ? SW_HIDE : SW_SHOW);
    // Adds one row and later takes the same amount away, so switching back and forth restores the
    // height.
    m_sizeDefault.cy += bBelow ? nRow : -nRow;
}

// A bar has no default button, but the dialog manager makes one of any button that gets the focus.
void CProofBar::RemoveDefaultLook() {
    // BS_NOTIFY makes the buttons send BN_KILLFOCUS, on which OnCommand calls this again.
    // ModifyStyle returns nonzero only if a style changed, so an unchanged button isn't redrawn.
    for (const int nID : BUTTONS)
        if (CWnd* pButton = GetDlgItem(nID); pButton && pButton->ModifyStyle(BS_DEFPUSHBUTTON, BS_NOTIFY))
            pButton->Invalidate();
}

BOOL CProofBar::OnCommand(WPARAM wParam, LPARAM lParam) {
    if (HIWORD(wParam) == BN_KILLFOCUS)
        RemoveDefaultLook();
    return CDialogBar::OnCommand(wParam, lParam);
}

// Claims Tab, Return and Escape, and Alt with a letter that a child's label marks, if the message
// goes to a child of the bar.
bool CProofBar::IsOwnKey(const MSG& message) const {
    if (!::IsChild(m_hWnd, message.hwnd))
        return false;
    const WPARAM nKey = message.wParam;
    if (message.message == WM_KEYDOWN)
        return nKey == VK_TAB || nKey == VK_RETURN || nKey == VK_ESCAPE;
    if (message.message != WM_SYSCHAR)
        return false;
    // Both sides are in lower case: Alt+C gives "&c", which is found in a label "&Change".
    const CString strMnemonic = (u"&" + CString(WCHAR(nKey), 1)).MakeLower();
    for (const CWnd* pItem = GetWindow(GW_CHILD); pItem; pItem = pItem->GetWindow(GW_HWNDNEXT)) {
        CString strLabel;
        pItem->GetWindowText(strLabel);
        if (strLabel.MakeLower().Find(strMnemonic) >= 0)
            return true;
    }
    return false;
}

BOOL CProofBar::PreTranslateMessage(MSG* pMsg) {
    // Escape gives the focus back to the frame; the message still goes on to the base class.
    if (pMsg->message == WM_KEYDOWN && pMsg->wParam == VK_ESCAPE)
        GetParentFrame()->SetFocus();
    return CDialogBar::PreTranslateMessage(pMsg);
}

void CProofBar::OnUpdateControls(CCmdUI* pCmdUI) {
    const auto* pFrame = DYNAMIC_DOWNCAST(CHLEFrame, GetParentFrame());
    CHLEView* pView = pFrame ? pFrame->GetView() : nullptr;
    pCmdUI->Enable(m_pControl && pView && pView->GetLLEDocument().IsOpened());
}

void CProofBar::ReloadTexts() {
    ReloadTemplateTexts(m_hWnd, IDW_TEC_PROOFBAR);
    // The kind label depends on the last result and not on the template, so it is loaded again by
    // its remembered id.
    ShowLabel(m_nLabelID);
}

void CProofBar::ShowLabel(UINT nID) {
    CString label;
    // The assignment is meant: it remembers the id for ReloadTexts, and 0 skips the load and
    // leaves the label empty.
    if ((m_nLabelID = nID))
        label.LoadString(nID);
    SetDlgItemText(IDC_PROOFBAR_KIND, label);
}

void CProofBar::ResetContent() {
    if (!m_hWnd)
        return;
    ShowLabel(0);
    m_word.SetWindowText(_T(""));
    ShowChangeTo(_T(""));
}

// Without the colours and the suggestions of the former word.
void CProofBar::ShowChangeTo(LPCWSTR pszText) {
    CHARFORMAT2 plain{};
    plain.dwMask = CFM_COLOR | CFM_BACKCOLOR;
    plain.dwEffects = CFE_AUTOCOLOR | CFE_AUTOBACKCOLOR;
    CHLEUnicodeEdit& edit = m_changeTo.GetEdit();
    edit.SetWindowText(pszText);
    // Selects the whole text, so that the automatic colours replace any marks that MarkCharacters
    // has left.
    edit.SetSel(0, -1);
    edit.SetSelectionCharFormat(plain);
    m_changeTo.GetListBox().ResetContent();
    m_changeTo.SetEditMode(FALSE);
}

BOOL CProofBar::GetChangeToString(LLEString& text) {
    // With the field hidden, text stays untouched and FALSE tells the caller so.
    if (!m_changeTo.IsWindowVisible())
        return FALSE;
    text = m_changeTo.GetEdit().GetText();
    return TRUE;
}

BOOL CProofBar::SetChangeToString(LPCWSTR pszText) {
    if (!m_changeTo.IsWindowVisible())
        return FALSE;
    ShowChangeTo(pszText);
    return TRUE;
}

void CProofBar::OnFindNext() {
    if (!m_pControl)
        return;
    const CLifeGuard guard(this); // the search changes pages, which the host hears of
    CComBSTR word;
    CComVariant indices, suggestions;
    LONG nResult = 0;
    m_pControl->ProofFindNext(&word, &indices, &nResult);
    // The guard is tested first, because m_pControl is itself a member of the bar. Suggestions are
    // asked for only when something was found.
    if (guard.IsAlive() && nResult != 0)
        m_pControl->ProofGetSuggestions(&suggestions);
    if (!guard.IsAlive())
        return;

    ShowLabel(GetKindLabel(nResult));
    m_word.SetWindowText(word);
    ShowChangeTo(word);
    for (const BSTR suggestion : GetElements<BSTR>(suggestions))
        m_changeTo.GetListBox().AddString(suggestion);
    // Switched on only if there are suggestions to choose from; ShowChangeTo has just switched it
    // off.
    m_changeTo.SetEditMode(m_changeTo.GetListBox().GetCount() > 0);
    if (nResult == TEC_PROOF_REJECTCHAR || nResult == TEC_PROOF_SUSPECTCHAR)
        MarkCharacters(nResult, GetElements<LONG>(indices));
    m_changeTo.SetFocus();
}

// Leaves the first of them selected.
void CProofBar::MarkCharacters(LONG nResult, std::span<const LONG> indices) {
    OLE_COLOR rejected = 0, suspect = 0;
    m_pControl->get_RejectCharColor(&rejected);
    m_pControl->get_SuspectCharColor(&suspect);
    CHARFORMAT2 format{};
    // Both colours are filled in below, but the mask lets only one take effect: the text colour
    // for rejected characters, the background for suspect ones.
    format.dwMask = nResult == TEC_PROOF_REJECTCHAR ? CFM_COLOR : CFM_BACKCOLOR;
    ::OleTranslateColor(rejected, nullptr, &format.crTextColor);
    ::OleTranslateColor(suspect, nullptr, &format.crBackColor);
    // Runs backwards because the last selection remains. For indices 2 and 5 it marks 5, then 2,
    // and leaves character 2 selected.
    for (auto index = indices.rbegin(); index != indices.rend(); ++index) {
        m_changeTo.GetEdit().SetSel(*index, *index + 1);
        m_changeTo.GetEdit().SetSelectionCharFormat(format);
    }
}

// A word that could not be changed stays in the bar, with what the user typed.
void CProofBar::Change(bool bAll) {
    if (!m_pControl)
        return;
    const CLifeGuard guard(this);
    const CComBSTR text(m_changeTo.GetEdit().GetText().GetString());
    VARIANT_BOOL bChanged = VARIANT_FALSE;
    m_pControl->ProofChange(text, bAll ? VARIANT_TRUE : VARIANT_FALSE, &bChanged);
    if (!guard.IsAlive())
        return;
    // An empty word field means that there is no word to change yet, so Change then acts like Find
    // Next.
    if (bChanged || m_word.GetTextLength() == 0)
        return OnFindNext();
    ShowLabel(IDS_PROOFBAR_NOTCHANGED);
}
