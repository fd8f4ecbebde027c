// Keys: those that move the selection, and those that the engine types.
#include "editor/layout/HLEFormEditor.h"
#include "editor/layout/HLELayoutEditor.h"
#include "editor/view/CommandIds.h"
#include "editor/view/HLEAltCode.h"
#include "editor/view/HLEView.h"

// One state for all views of the process, switched by the Insert key.
BOOL g_bOvertype = FALSE;

namespace {

// The high bit of the state says that the key is down, which makes the SHORT negative.
BOOL IsDown(int nKey) { return ::GetKeyState(nKey) < 0; }

UINT OvertypeState() { return g_bOvertype ? LLE_KEYSTATE_OVERTYPE : 0; }

// Goes with keys that are sent to the engine as keys. VK_DELETE has the same number as a typed
// full stop, 46, and OnChar sends that one without LLE_KEYSTATE_KEY.
UINT KeyState() {
    return LLE_KEYSTATE_KEY | (IsDown(VK_SHIFT) ? LLE_KEYSTATE_SHIFT : 0) |
           (IsDown(VK_CONTROL) ? LLE_KEYSTATE_CONTROL : 0) | (IsDown(VK_MENU) ? LLE_KEYSTATE_ALT : 0) |
           OvertypeState();
}

struct KeyMove {
    UINT nKey;
    HLE_MOVE nMove, nMoveWithControl;
};
// The arrows as they move through horizontal text.
constexpr KeyMove KEY_MOVES[] = {
    {VK_LEFT, HLE_MOVE_PREVOBJECT, HLE_MOVE_PREVWORD}, {VK_RIGHT, HLE_MOVE_NEXTOBJECT, HLE_MOVE_NEXTWORD},
    {VK_UP, HLE_MOVE_LINEUP, HLE_MOVE_PREVPARA},       {VK_DOWN, HLE_MOVE_LINEDOWN, HLE_MOVE_NEXTPARA},
    {VK_PRIOR, HLE_MOVE_PAGEUP, HLE_MOVE_TEXTSTART},   {VK_NEXT, HLE_MOVE_PAGEDOWN, HLE_MOVE_TEXTEND},
    {VK_HOME, HLE_MOVE_LINESTART, HLE_MOVE_TEXTSTART}, {VK_END, HLE_MOVE_LINEEND, HLE_MOVE_TEXTEND}};

// VK_CLEAR is the 5 of the number pad while Num Lock is off.
constexpr std::pair<UINT, HLE_MOVE> ALT_MOVES[] = {{VK_CLEAR, HLE_MOVE_WHOLETABLE},
                                                   {VK_PRIOR, HLE_MOVE_TOPMOSTCELL},
                                                   {VK_NEXT, HLE_MOVE_LOWESTCELL},
                                                   {VK_HOME, HLE_MOVE_FIRSTCELL},
                                                   {VK_END, HLE_MOVE_LASTCELL}};

// The arrow as a reader sees it who has turned the page to make the text horizontal.
UINT TurnArrow(UINT nKey, int nDirection) {
    constexpr UINT ARROWS = 4; // VK_LEFT to VK_DOWN run clockwise
    const UINT nTurns = nDirection == LLE_DIRECTION_DOWNWARDS ? 3
                        : nDirection == LLE_DIRECTION_UPWARDS ? 1
                                                              : 0;
    // In text that runs downwards, VK_DOWN is arrow 3, and (3 + 3) % 4 = 2 makes it VK_RIGHT, the
    // next object. The subtraction is unsigned, so keys below VK_LEFT become huge and come back
    // unchanged.
    return nKey - VK_LEFT < ARROWS ? VK_LEFT + (nKey - VK_LEFT + nTurns) % ARROWS : nKey;
}

} // namespace

// Gives no value for a key that moves nothing; OnKeyDown then tries its other meanings.
std::optional<int> CHLEView::GetMoveOfKey(UINT nKey, BOOL bShift, BOOL bControl) const {
    const int nType = m_pSelection->GetType();
    if (bShift && (nKey == VK_LEFT || nKey == VK_RIGHT) && nType & LLE_SELECTION_CELLS) {
        // Selected cells grow cell by cell, but whole rows can only grow by rows.
        if (!(nType & LLE_SELECTION_ROWS))
            return nKey == VK_LEFT ? HLE_MOVE_PREVCELL : HLE_MOVE_NEXTCELL;
        // Left leads back to the row before, except in text that runs downwards. There the rows
        // follow each other from right to left, so left leads on.
        const bool bBack = (nKey == VK_LEFT) != (GetTextDirection() == LLE_DIRECTION_DOWNWARDS);
        return bBack ? HLE_MOVE_LINEUP : HLE_MOVE_LINEDOWN;
    }
    for (const KeyMove& move : KEY_MOVES)
        if (move.nKey == TurnArrow(nKey, GetTextDirection()))
            return bControl ? move.nMoveWithControl : move.nMove;
    return {};
}

void CHLEView::OnKeyDown(UINT nKey, UINT nRepeat, UINT nFlags) {
    if (!IsPageReady() || !m_bActive)
        return CScrollView::OnKeyDown(nKey, nRepeat, nFlags);
    const BOOL bShift = IsDown(VK_SHIFT), bControl = IsDown(VK_CONTROL);

    // This does not use up the key: OnEscapePressed still follows below.
    if (nKey == VK_ESCAPE && m_pFormEditor)
        m_pFormEditor->CancelTool();

    Guarded(HLE_PROCESS_EDIT, [&] {
        // The order of the branches counts. Shift+Delete must be asked for before the plain
        // Delete, or it would delete without a copy on the clipboard.
        if (const std::optional<int> nMove = GetMoveOfKey(nKey, bShift, bControl))
            MoveSelection(*nMove, bShift);
        else if (nKey == VK_DELETE && bShift)
            Cut();
        else if ((nKey == VK_DELETE || nKey == VK_BACK) &&
                 GetSelected() == HLE_SELECTED_ELEMENTS) // fields: when Delete is released
            DeleteSelection();
        else if (nKey == VK_BACK || nKey == VK_RETURN || nKey == VK_DELETE)
            InsertChar(nKey, KeyState());
        else if (nKey == VK_OEM_MINUS && bControl)
            InsertChar(LLE_KEY_SOFTHYPHEN, KeyState());
        else if (nKey == VK_INSERT && (bControl || bShift))
            bControl ? Copy() : Paste();
        else if (nKey == VK_INSERT) {
            g_bOvertype = !g_bOvertype;
            PostFrameUpdate();
        } else if (nKey == VK_ESCAPE)
            OnEscapePressed();
        else
            CScrollView::OnKeyDown(nKey, nRepeat, nFlags);
    });
}

void CHLEView::OnSysKeyDown(UINT nKey, UINT nRepeat, UINT nFlags) {
    if (IsPageReady() && m_bActive) {
        // F10 arrives as a system key without Alt, so Alt has to be asked for.
        const BOOL bAlt = IsDown(VK_MENU);
        // Digits of the number pad are collected until OnChar takes them as one character. Any
        // other system key gives up what was begun.
        if (bAlt && nKey >= VK_NUMPAD0 && nKey <= VK_NUMPAD9)
            m_pAltCode->AddDigit(int(nKey - VK_NUMPAD0));
        else
            m_pAltCode->Clear();
        for (const auto& [nMoveKey, nMove] : ALT_MOVES)
            if (bAlt && nKey == nMoveKey)
                MoveSelection(nMove, FALSE);
    }
    CScrollView::OnSysKeyDown(nKey, nRepeat, nFlags);
}

void CHLEView::OnChar(UINT nChar, UINT nRepeat, UINT nFlags) {
    constexpr BYTE SCAN_CONTROL = 29, SCAN_LEFTSHIFT = 42, SCAN_RIGHTSHIFT = 54, SCAN_ALT = 56;
    constexpr UINT RUBOUT = 0x7F; // comes with Ctrl+Backspace

    const std::optional<WCHAR> altCode = m_pAltCode->Take();
    // The low byte of the flags is the scan code of the key that made the character.
    const BYTE nScanCode = LOBYTE(nFlags);
    // A character that comes from releasing Alt is replaced by the one collected in OnSysKeyDown.
    // If there is none, 0 is below VK_SPACE and types nothing.
    const UINT nTyped = nScanCode == SCAN_ALT ? altCode.value_or(0) : nChar;
    const bool bModifier =
        nScanCode == SCAN_CONTROL || nScanCode == SCAN_LEFTSHIFT || nScanCode == SCAN_RIGHTSHIFT;
    // OnKeyUp deals with these keys. Typing them here as well would make them act twice.
    const bool bForKeyUp =
        IsDown(VK_CONTROL) && (nTyped == VK_TAB || (nTyped == VK_SPACE && m_pLayoutEditor));

    if (IsPageReady() && m_bActive && !bModifier && !bForKeyUp) {
        // In a cell Tab moves on; Ctrl+Tab puts a tab into the text there, in OnKeyUp. Other
        // control characters are dropped below, among them Return and Backspace, which OnKeyDown
        // has already sent.
        if (nTyped == VK_TAB && IsInCell(m_pSelection->GetEndPos(FALSE)))
            MoveSelection(IsDown(VK_SHIFT) ? HLE_MOVE_PREVCELL : HLE_MOVE_NEXTCELL, FALSE);
        else if (nTyped == VK_TAB || (nTyped >= VK_SPACE && nTyped != RUBOUT))
            InsertChar(nTyped, OvertypeState());
    }
    CScrollView::OnChar(nChar, nRepeat, nFlags);
}

void CHLEView::OnKeyUp(UINT nKey, UINT nRepeat, UINT nFlags) {
    if (IsPageReady() && m_bActive) {
        const BOOL bShift = IsDown(VK_SHIFT), bControl = IsDown(VK_CONTROL);
        // The copies keep both editors alive even if the key makes the view drop them.
        const auto pFormEditor = m_pFormEditor;
        const auto pLayoutEditor = m_pLayoutEditor;
        // Outside this case the form editor is asked first, unless the layout editor is tracking.
        // The layout editor gets what the form editor leaves, but not while that one is tracking.
        if (nKey == VK_TAB && bControl && !bShift && IsInCell(m_pSelection->GetBeginPos(FALSE)))
            InsertChar(VK_TAB, OvertypeState());
        else if (pFormEditor && (IsLayoutTracking() || !pFormEditor->OnKey(nKey, bShift, bControl)) &&
                 !IsFormTracking())
            pLayoutEditor->OnKey(nKey, bShift, bControl);
    }
    CScrollView::OnKeyUp(nKey, nRepeat, nFlags);
}

LRESULT CHLEView::OnInputLanguageChanged(WPARAM nCharset, LPARAM) {
    m_pAltCode->SetCharset(UINT(nCharset));
    return 0;
}

// Asks about the same command that Clear would run: fields belong to the form editor, elements are
// erased, and all else is deleted as text.
BOOL CHLEView::CanClear() {
    if (!IsPageReady())
        return FALSE;
    if (GetSelected() == HLE_SELECTED_FIELDS)
        return m_pFormEditor && m_pFormEditor->IsCommandEnabled(ID_TEC_FORM_DELETE);
    return m_document.IsCommandEnabled(GetSelected() == HLE_SELECTED_ELEMENTS ? LLC_ERASE : LLC_DELETE);
}

void CHLEView::Clear() {
    // Without the focus here the command is meant for another window, and the document is left
    // alone.
    if (::GetFocus() != m_hWnd)
        return;
    // The temporary pointer holds the editor until the command is done, even if the view drops it
    // meanwhile.
    if (GetSelected() == HLE_SELECTED_FIELDS)
        std::shared_ptr(m_pFormEditor)->OnFormCommand(ID_TEC_FORM_DELETE);
    else
        DeleteSelection();
}
