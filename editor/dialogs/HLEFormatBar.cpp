/*
 * Runs a tool bar whose three boxes mirror the selection's style, font and size and send a choice
 * back to the view. OnUpdateCmdUI carries the state from the view into the boxes, but not while
 * one of them has the focus. In the other direction, a closed list or the Return key leads to
 * Apply, which calls the method for that box. The bar works without a view too, so the handlers
 * test m_pView before they use it. A timer shows a tip that describes the highlighted style while
 * the list is open.
 */
#include "editor/dialogs/HLEFormatBar.h"

#include "editor/dialogs/HLEStyleDlg.h"
#include "editor/dialogs/ResourceIds.h"
#include "editor/dialogs/UnitChecks.h"
#include "editor/view/CommandIds.h"
#include "editor/view/HLEView.h"
#include "frame/control/Platform.h"
#include "frame/text/HLEMeasure.h"
#include "platform/mfc/App.h"
#include "platform/mfc/Frame.h"
#include "platform/user/System.h"

#include <algorithm>

namespace {

constexpr int droppedHeight = 200, extraDroppedWidth = 50; // on a screen of 96 dpi
constexpr UINT tipTimer = 1, tipDelay = 1000;
using SizeCombo = CHLEFontSizeComboBox;

} // namespace

// The range entries reach the font box only as long as its ID lies between those of the style and
// size boxes.
BEGIN_MESSAGE_MAP(CHLEFormatBar, CEditorToolBar)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_LBUTTONDOWN()
ON_WM_TIMER()
ON_REGISTERED_MESSAGE(HLE_UPDATESTYLELIST, &CHLEFormatBar::OnUpdateStyleList)
ON_REGISTERED_MESSAGE(HLE_PRINTERCHANGED, &CHLEFormatBar::OnPrinterChanged)
ON_MESSAGE(WM_HLE_STYLEITEMDRAWN, &CHLEFormatBar::OnStyleDrawn)
ON_CBN_DROPDOWN(ID_TEC_FONTSIZE_BOX, &CHLEFormatBar::OnSizeDropDown)
ON_CONTROL_RANGE(CBN_SELENDOK, ID_TEC_STYLE_BOX, ID_TEC_FONTSIZE_BOX, &CHLEFormatBar::OnChoiceMade)
ON_CONTROL_RANGE(CBN_SELENDCANCEL, ID_TEC_STYLE_BOX, ID_TEC_FONTSIZE_BOX, &CHLEFormatBar::OnChoiceCancelled)
ON_CONTROL_RANGE(CBN_CLOSEUP, ID_TEC_STYLE_BOX, ID_TEC_FONTSIZE_BOX, &CHLEFormatBar::OnListClosed)
ON_NOTIFY_RANGE(NM_RETURN, ID_TEC_STYLE_BOX, ID_TEC_FONTSIZE_BOX, &CHLEFormatBar::OnReturn)
ON_NOTIFY_RANGE(HLEN_ESCAPE, ID_TEC_STYLE_BOX, ID_TEC_FONTSIZE_BOX, &CHLEFormatBar::OnEscape)
END_MESSAGE_MAP()

// ---- the window ----

std::array<CHLEFormatBar::Box, 3> CHLEFormatBar::GetBoxes() {
    // The order is also that of the bar's first three buttons: PlaceCombos and MoveCombos count
    // the button index along with it.
    return {{{m_comboStyle, ID_TEC_STYLE_BOX},
             {m_comboFont, ID_TEC_FONT_BOX},
             {m_comboSize, ID_TEC_FONTSIZE_BOX}}};
}

BOOL CHLEFormatBar::PreCreateWindow(CREATESTRUCT& create) {
    if (!CEditorToolBar::PreCreateWindow(create))
        return FALSE;
    m_dwStyle &= ~CBRS_BORDER_ANY;
    create.style |= WS_CLIPCHILDREN; // the boxes don't flicker
    return TRUE;
}

int CHLEFormatBar::OnCreate(LPCREATESTRUCT pCreate) {
    const auto create = [this](CHLELocalComboBox& combo, UINT nID, DWORD dwStyle, int nCharacters,
                               int nLimit) {
        // For a combo box the height given at creation includes the dropped list, so this is not
        // the height of the closed box.
        const CRect rect(0, 0, nCharacters * CHLELocalComboBox::GetAveCharWidth(),
                         ground::onThisScreen(droppedHeight));
        if (!combo.Create(WS_CHILD | WS_VISIBLE | WS_VSCROLL | WS_TABSTOP | dwStyle, rect, this, nID))
            return false;
        combo.LimitText(nLimit);
        if (dwStyle & CBS_OWNERDRAWVARIABLE)
            combo.SetDroppedWidth(UINT(rect.Width() + ground::onThisScreen(extraDroppedWidth)));
        return true;
    };
    constexpr DWORD names = CBS_OWNERDRAWVARIABLE | CBS_SORT | CBS_HASSTRINGS;
    // The bar must exist before its children. The first failure skips the rest, and -1 makes
    // Windows give up the bar.
    if (CEditorToolBar::OnCreate(pCreate) == -1 ||
        !create(m_comboStyle, ID_TEC_STYLE_BOX, CBS_DROPDOWNLIST | names, 20, 60) ||
        !create(m_comboFont, ID_TEC_FONT_BOX, CBS_DROPDOWN | CBS_AUTOHSCROLL | names, 32, LF_FACESIZE) ||
        !create(m_comboSize, ID_TEC_FONTSIZE_BOX, CBS_DROPDOWN, 12, 5))
        return -1;
    m_comboStyle.SetExtendedUI();
    FillFonts();
    const CRect borders = GetBorders();
    SetBorders(borders.left, 3, borders.right, 2);
    // The tip gets the bar's parent because it appears beside the list, outside the bar.
    // OnStyleDrawn works in that window's client coordinates.
    m_tip.Create(0, 0, GetParent(), 0);
    return 0;
}

void CHLEFormatBar::OnDestroy() {
    HideTip();
    m_tip.DestroyWindow();
    CEditorToolBar::OnDestroy();
}

// Each box lies on a separator of its width.
void CHLEFormatBar::PlaceCombos() {
    int nIndex = 0;
    for (const Box& box : GetBoxes()) {
        // Index -1 means the closed field, not the list entries. All boxes take the height of the
        // size box, so that they line up.
        box.combo.SetItemHeight(-1, UINT(m_comboSize.GetItemHeight(-1)));
        CRect combo;
        box.combo.GetWindowRect(combo);
        SetButtonInfo(nIndex++, box.nID, TBBS_SEPARATOR, combo.Width() + 2);
    }
    // Comes last, because the new separator widths shift the items that follow.
    MoveCombos();
}

void CHLEFormatBar::MoveCombos() {
    for (int nIndex = 0; const Box& box : GetBoxes()) {
        CRect combo, place;
        box.combo.GetWindowRect(combo);
        GetItemRect(nIndex++, place);
        // Centres the box on its separator. A box 24 high on a place 22 high at top 0 would start
        // at -1, so it is held at 0.
        const int y = std::max<int>(place.top + (place.Height() - combo.Height()) / 2, 0);
        box.combo.SetWindowPos(nullptr, place.left, y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
}

// May divide the buttons into other lines, also where the bar keeps its size.
CSize CHLEFormatBar::CalcDynamicLayout(int nLength, DWORD dwMode) {
    const CSize size = CEditorToolBar::CalcDynamicLayout(nLength, dwMode);
    // Before the buttons are loaded there are no separators to take a position from.
    if (GetCount() > 0)
        MoveCombos();
    return size;
}

// The focus of a box that can be typed in lies in its inner edit control. IsChild finds that too,
// as it accepts descendants at any depth.
bool CHLEFormatBar::HasFocusInBox() const { return ::IsChild(m_hWnd, ::GetFocus()); }

void CHLEFormatBar::OnLButtonDown(UINT nFlags, CPoint point) {
    if (m_pView && !HasFocusInBox())
        m_pView->SetFocus();
    CEditorToolBar::OnLButtonDown(nFlags, point);
}

// ---- filling the boxes ----

void CHLEFormatBar::FillFonts() {
    // A CDC can't take a new handle while it holds one, so the old printer DC goes first. The new
    // one stays open, as OnSizeDropDown needs it for the list of sizes.
    m_dcPrinter.DeleteDC();
    AfxGetApp()->CreatePrinterDC(m_dcPrinter);
    m_comboFont.FillFonts(&m_dcPrinter, DEFAULT_CHARSET);
}

LRESULT CHLEFormatBar::OnPrinterChanged(WPARAM, LPARAM) {
    FillFonts();
    return 0;
}

LRESULT CHLEFormatBar::OnUpdateStyleList(WPARAM, LPARAM) {
    // Without a ready page the list stays empty and the answer is 0; 1 means that it was filled.
    m_comboStyle.ResetContent();
    if (!m_pView || !m_pView->IsPageReady())
        return 0;
    for (const LLECharStyle& style : m_pView->GetLLEDocument().GetCharStyles())
        if (!style.name.IsEmpty())
            m_comboStyle.AddCharStyle(style);
    for (const LLEParaStyle& style : m_pView->GetLLEDocument().GetParaStyles())
        if (!style.name.IsEmpty())
            m_comboStyle.AddParaStyle(style);
    ShowStyle(m_pView->GetSelectionContext()); // the next update of the bar may be far off
    return 1;
}

void CHLEFormatBar::OnSizeDropDown() {
    // The sizes depend on the font, so the list is made anew at each opening from the name now in
    // the font box, chosen or just typed.
    CString strFace;
    m_comboFont.GetCurrentText(strFace);
    m_comboSize.Refill(m_comboFont.FindFont(strFace), &m_dcPrinter, m_comboSize.GetLastSize());
}

void CHLEFormatBar::OnUpdateCmdUI(CFrameWnd* pTarget, BOOL bDisableWithoutHandler) {
    CEditorToolBar::OnUpdateCmdUI(pTarget, bDisableWithoutHandler);
    if (!m_pView)
        return;
    const LLEContext& context = m_pView->GetSelectionContext();
    // Set before the test of the focus, so that GetTextFlow stays current even while someone types
    // in a box.
    m_nDirection = context.textAttr ? context.textAttr->shown : int(LLE_DIRECTION_HORIZONTAL);
    if (HasFocusInBox()) // what is being typed stays
        return;
    ShowSelection(context);
    for (const Box& box : GetBoxes()) {
        CCmdUI state;
        state.m_nID = box.nID;
        // CCmdUI acts on the control in m_pOther. With FALSE a box that has no update handler is
        // left as it is, not disabled.
        state.m_pOther = &box.combo;
        state.DoUpdate(pTarget, FALSE);
    }
}

void CHLEFormatBar::ShowStyle(const LLEContext& context) {
    if (context.charStyle && context.charStyle->id != 0) // 0 only says that the letters follow the paragraph
        m_comboStyle.FindStyle(context.charStyle->name, FALSE, TRUE);
    else if (context.paraStyle)
        m_comboStyle.FindStyle(context.paraStyle->name, TRUE, TRUE);
    else
        m_comboStyle.ClearSelection();
}

void CHLEFormatBar::ShowSelection(const LLEContext& context) {
    ShowStyle(context);
    m_comboFont.SelectFont(context.font ? context.font->name : CString(), DEFAULT_CHARSET);
    // The size is valid only with its bit in the mask; otherwise the box gets -1. The division
    // here undoes the multiplication in ApplySize, so 240 twips sent out come back as 240.
    const bool bSize = context.charFormat && (context.charFormat->mask & LLE_CHAR_SIZE);
    m_comboSize.SetSize(bSize ? context.charFormat->size / SizeCombo::EngineUnitsPerTwip : -1);
}

// ---- applying a choice ----

void CHLEFormatBar::OnChoiceMade(UINT) { m_bChosen = true; }
void CHLEFormatBar::OnChoiceCancelled(UINT) { m_bChosen = false; }

void CHLEFormatBar::OnListClosed(UINT nID) {
    HideTip();
    // The flag is cleared before Apply, which may run other message handlers, so one choice is
    // applied once. A list that closes without a choice applies nothing.
    if (std::exchange(m_bChosen, false))
        Apply(nID);
}

void CHLEFormatBar::OnReturn(UINT nID, NMHDR*, LRESULT*) { Apply(nID); }

// Back to the text; what was typed into the box is forgotten.
void CHLEFormatBar::OnEscape(UINT, NMHDR*, LRESULT*) {
    if (!m_pView)
        return;
    // Filled directly, because OnUpdateCmdUI passes over the boxes while the focus is still in
    // one.
    ShowSelection(m_pView->GetSelectionContext());
    m_pView->SetFocus();
}

void CHLEFormatBar::Apply(UINT nID) {
    if (!m_pView || !m_pView->IsPageReady())
        return;
    // The owner's handler runs inside SendMessage and may destroy the view, so the guard is asked
    // before m_pView is used again.
    const CLifeGuard guard(m_pView);
    NMHDR done{m_hWnd, UINT_PTR(GetDlgCtrlID()), NM_RETURN};
    GetOwner()->SendMessage(WM_NOTIFY, done.idFrom, reinterpret_cast<LPARAM>(&done));
    if (!guard.IsAlive())
        return;
    if (nID == ID_TEC_STYLE_BOX)
        ApplyStyle();
    else if (nID == ID_TEC_FONT_BOX)
        ApplyFont();
    else if (nID == ID_TEC_FONTSIZE_BOX)
        ApplySize();
}

// The view gets copies: applying a style may refill the list.
void CHLEFormatBar::ApplyStyle() {
    const CStyleDesc* pStyle = m_comboStyle.GetItemStyle(m_comboStyle.GetCurSel());
    if (pStyle && pStyle->IsParagraph())
        m_pView->OnFormatBarParaStyle(LLEParaStyle(*pStyle->m_pParaStyle));
    else if (pStyle)
        m_pView->OnFormatBarCharStyle(LLECharStyle(*pStyle->m_pCharStyle));
}

void CHLEFormatBar::ApplyFont() {
    const CString strFace = HLECompleteText(m_comboFont);
    if (strFace.IsEmpty())
        return;
    std::optional<LLEFontAttr> font;
    // A listed font supplies its own attributes. For any other name the person is asked, and a
    // refusal leaves the text unchanged. The lambda's answer is has_value, which is what lets the
    // font be read below.
    if (const HLEFontEntry* pListed = m_comboFont.FindFont(strFace))
        font = pListed->GetFontAttr();
    else if (!m_pView->ShowModal(
                 [&] { return (font = CHLEFontComboBox::AskForUnlisted(strFace)).has_value(); }))
        return;
    m_pView->OnFormatBarFont(*font);
}

void CHLEFormatBar::ApplySize() {
    if (const auto size = m_comboSize.GetValidSize()) {
        // The mask names the size alone, so the other fields of the format carry no change.
        m_pView->OnFormatBarCharFormat(
            {.mask = LLE_CHAR_SIZE, .size = *size * SizeCombo::EngineUnitsPerTwip});
        return;
    }
    // The message gives the permitted range in points. Afterwards the last size returns to the box
    // and is selected for another try.
    m_pView->ShowModal([&] {
        return HLERefuseField(m_comboSize, IDS_MSG_OUT_OF_RANGE,
                              HLEFormatMeasure(SizeCombo::MinSize, HLE_POINTS, 1),
                              HLEFormatMeasure(SizeCombo::MaxSize, HLE_POINTS, 1));
    });
    m_comboSize.SetSize(m_comboSize.GetLastSize());
    HLESelectField(m_comboSize);
}

// ---- the tip beside the open list of styles ----

CString CHLEFormatBar::DescribeStyle(int nItem) const {
    CString strText;
    // No view or no style gives an empty text, on which OnStyleDrawn shows no tip.
    const CStyleDesc* pStyle = m_pView ? m_comboStyle.GetItemStyle(nItem) : nullptr;
    if (pStyle && pStyle->IsParagraph())
        CHLEStyleDlg::BuildDescription(*pStyle->m_pParaStyle, m_pView->GetMeasurementUnit(), strText);
    else if (pStyle)
        CHLEStyleDlg::BuildDescription(*pStyle->m_pCharStyle, m_pView->GetMeasurementUnit(), strText);
    return strText;
}

LRESULT CHLEFormatBar::OnStyleDrawn(WPARAM, LPARAM item) {
    // The cast keeps the sign: an index of -1 arrives as 65535 in the low word and becomes -1
    // again.
    const int nItem = short(LOWORD(item));
    const UINT nState = HIWORD(item);
    // Only the highlighted entry of the open list counts. ODS_COMBOBOXEDIT marks the drawing of
    // the closed field, which has no tip.
    if (!m_tip.m_hWnd || !m_comboStyle.GetDroppedState() || !(nState & ODS_SELECTED) ||
        (nState & ODS_COMBOBOXEDIT))
        return 0;
    HideTip();
    const CString strText = DescribeStyle(nItem);
    if (strText.IsEmpty())
        return 0;

    m_rectTipItem = m_comboStyle.GetItemScreenRect(nItem);
    const CWnd& parent = *m_tip.GetParent();
    CRect client;
    parent.GetClientRect(client);
    CPoint corner(m_rectTipItem.left + m_comboStyle.GetDroppedWidth(), m_rectTipItem.top);
    parent.ScreenToClient(&corner);
    // The tip reaches from the list's right edge almost to that of the parent: with a client width
    // of 1000, a corner at 300 and a frame of 4 it is 696 wide. It is still hidden here; the timer
    // shows it.
    m_tip.SetWindowPos(&wndTop, corner.x, corner.y, client.right - corner.x - GetSystemMetrics(SM_CXFRAME), 0,
                       SWP_NOACTIVATE);
    m_tip.SetWindowText(strText);
    SetTimer(tipTimer, tipDelay);
    return 0;
}

void CHLEFormatBar::OnTimer(UINT_PTR nID) {
    if (nID != tipTimer)
        return CEditorToolBar::OnTimer(nID);
    CPoint cursor;
    GetCursorPos(&cursor);
    // The timer goes on ticking until HideTip, so the tip also vanishes within about a second
    // after the mouse leaves the entry, and returns with it. SW_SHOWNA shows it without activating
    // it, which leaves the focus with the open list.
    m_tip.ShowWindow(m_rectTipItem.PtInRect(cursor) ? SW_SHOWNA : SW_HIDE);
}

void CHLEFormatBar::HideTip() {
    KillTimer(tipTimer);
    m_tip.ShowWindow(SW_HIDE);
}
