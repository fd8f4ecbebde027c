// The engine's commands: the one entry that all changes take, what follows each, and undo.
#include "editor/layout/HLEFormEditor.h"
#include "editor/layout/HLELayoutEditor.h"
#include "editor/view/HLEFrame.h"
#include "editor/view/HLEView.h"
#include "editor/view/HLEZoneManager.h"
#include "editor/view/ViewResourceIds.h"
#include "platform/mfc/App.h"

// Variable arguments carry no types, so a caller must pass just what the command reads; InsertChar
// casts to int for that reason. The list is ended only after Guarded has returned, as the lambda
// reads it by reference.
BOOL CHLEView::DoCommandList(int nCommand, ...) {
    va_list arguments;
    va_start(arguments, nCommand);
    const BOOL bDone = Guarded(HLE_PROCESS_EDIT, [&] { return DoCommandV(nCommand, arguments); });
    va_end(arguments);
    return bDone;
}

// Runs the command and then the follow-up work, most of it even if the command failed.
BOOL CHLEView::DoCommandV(int nCommand, va_list arguments) {
    const BOOL bDone = m_document.DoCommandV(nCommand, arguments);
    m_bSelectionAnnounced = FALSE;
    m_nColumn.reset();
    const int nCount = m_document.GetDocLayerModifyCount();
    // Stores the new count in any case but reports only a rise: 3 to 4 calls OnDocLayerModified,
    // while 4 to 3, as after an undo, doesn't.
    if (std::exchange(m_nDocLayerModifyCount, nCount) < nCount)
        OnDocLayerModified();
    CheckSuspectWordCount();
    // Any other command that succeeds ends the marking mode.
    if (bDone && nCommand != LLC_MARK)
        m_nMarkMode = LLE_MARK_NONE;
    return bDone;
}

// Lets a menu or dialog vanish from the screen before the work starts. The page may go meanwhile.
BOOL CHLEView::PumpAndCheck(int nCommand) {
    if (!IsPageReady() || !m_document.IsCommandEnabled(nCommand))
        return FALSE;
    const _LS_OBJID page = GetOpenedPageID();
    // Kept in a local variable because a pumped message may destroy the view.
    const HWND hWnd = m_hWnd;
    PumpAllButInput();
    // IsWindow has to come first: the members are read only if the window still exists.
    return ::IsWindow(hWnd) && GetOpenedPageID() == page && m_document.IsCommandEnabled(nCommand);
}

// Runs a command and refreshes only if it succeeded; FALSE covers both a disabled and a failed
// one. Callers such as MergeCells, which don't go through PumpAndCheck, rely on the test here.
template <class... Arguments>
BOOL CHLEView::RunAndRefresh(int nCommand, Arguments... arguments) {
    if (!m_document.IsCommandEnabled(nCommand) || !DoCommand(nCommand, arguments...))
        return FALSE;
    RefreshAfterChange();
    return TRUE;
}

// ---- formats ----

// Plain text is shown in one font, which is a setting of the view.
BOOL CHLEView::SetFontAttr(const LLEFontAttr& font) {
    // A page that isn't ready also comes this way, and PumpAndCheck then returns FALSE.
    if (m_nViewFormat != HLE_VIEW_PLAINTEXT || !IsPageReady())
        return PumpAndCheck(LLC_FONT) && RunAndRefresh(LLC_FONT, &font);
    // The font is forced through the document's globals and not by a command. They are read,
    // changed in one field and written back, so the other settings survive.
    LLEGlobals globals = m_document.GetGlobals();
    globals.forcedFont = font;
    m_document.SetGlobals(globals);
    m_strPlainTextFont = font.name;
    RefreshAfterChange();
    return TRUE;
}

BOOL CHLEView::SetCharFormat(const LLECharFormat& format) {
    if (m_nViewFormat != HLE_VIEW_PLAINTEXT || !IsPageReady())
        return format.mask && PumpAndCheck(LLC_CHARFORMAT) && RunAndRefresh(LLC_CHARFORMAT, &format);
    if (!format.IsValid())
        return FALSE;
    LLEGlobals globals = m_document.GetGlobals();
    globals.forcedFormat.CopyEx(format);
    m_document.SetGlobals(globals);
    RefreshAfterChange();
    return TRUE;
}

BOOL CHLEView::SetSelStyle(int nStyleBit, BOOL bOn) {
    if (!IsPageReady() || !m_document.IsCommandEnabled(LLC_STYLEBIT))
        return FALSE;
    const auto& format = m_context.charFormat;
    // The two negations reduce both sides to true or false. With style 6, bit 4 and bOn TRUE, both
    // are false, so the style is already set. If the mask lacks LLE_CHAR_STYLE, the format doesn't
    // tell, and the command runs.
    const bool bAlready = format && format->mask & LLE_CHAR_STYLE && !(format->style & nStyleBit) == !bOn;
    if (!bAlready && PumpAndCheck(LLC_STYLEBIT))
        RunAndRefresh(LLC_STYLEBIT, nStyleBit, bOn);
    // TRUE means that the command was available, not that it changed something.
    return TRUE;
}

BOOL CHLEView::SetParaFormat(const LLEParaFormat& format) {
    return PumpAndCheck(LLC_PARAFORMAT) && RunAndRefresh(LLC_PARAFORMAT, &format);
}

BOOL CHLEView::ApplyParaStyle(const LLEParaStyle& style) {
    const LLEParaStyle copy = style; // a waiting message may refill the list that holds it
    return PumpAndCheck(LLC_PARASTYLE) && RunAndRefresh(LLC_PARASTYLE, &copy);
}

BOOL CHLEView::ApplyCharStyle(const LLECharStyle& style) {
    // Copied as in ApplyParaStyle, since PumpAndCheck dispatches messages before the style is
    // used.
    const LLECharStyle copy = style;
    return PumpAndCheck(LLC_CHARSTYLE) && RunAndRefresh(LLC_CHARSTYLE, &copy);
}

BOOL CHLEView::SetBorderAttr(const LLEBorderAttr& border) {
    // If none of these parts has changed, it returns before any message is pumped.
    return border.changed & (LLE_BORDER_LINES | LLE_BORDER_FILL | LLE_BORDER_PATTERN) &&
           PumpAndCheck(LLC_BORDERS) && RunAndRefresh(LLC_BORDERS, &border);
}

BOOL CHLEView::SetRulerGeometry(const LLETableAttr& table) {
    return PumpAndCheck(LLC_TABLESIZE) && RunAndRefresh(LLC_TABLESIZE, &table);
}

BOOL CHLEView::SetCellAlignment(int nAlignment) { return RunAndRefresh(LLC_CELLALIGN, nAlignment); }
BOOL CHLEView::MergeCells() { return RunAndRefresh(LLC_MERGECELLS); }
BOOL CHLEView::SplitCells() { return RunAndRefresh(LLC_SPLITCELLS); }
BOOL CHLEView::SetHyperlink(const LLECrossRefAttr& link) { return RunAndRefresh(LLC_LINK, &link); }
BOOL CHLEView::RemoveHyperlink() { return RunAndRefresh(LLC_UNLINK); }

// Adding a style doesn't refresh the view, unlike ModifyParaStyle, which can change how existing
// text looks.
BOOL CHLEView::AddParaStyle(const LLEParaStyle& style) {
    return m_document.IsCommandEnabled(LLC_ADDPARASTYLE) && DoCommand(LLC_ADDPARASTYLE, &style);
}

BOOL CHLEView::AddCharStyle(const LLECharStyle& style) {
    return m_document.IsCommandEnabled(LLC_ADDCHARSTYLE) && DoCommand(LLC_ADDCHARSTYLE, &style);
}

// The text that has the style changes with it.
BOOL CHLEView::ModifyParaStyle(int nStyleID, const LLEParaStyle& style) {
    return RunAndRefresh(LLC_EDITPARASTYLE, nStyleID, &style);
}

BOOL CHLEView::ModifyCharStyle(int nStyleID, const LLECharStyle& style) {
    return RunAndRefresh(LLC_EDITCHARSTYLE, nStyleID, &style);
}

// ---- text ----

BOOL CHLEView::ShowTypedText() {
    // Overlay shapes and context are brought up to date before the repaint, which may show them.
    UpdateSelectionContext();
    UpdateOverlayShapes(); // a table grows with its text
    RedrawInvalidRect(TRUE);
    return TRUE;
}

BOOL CHLEView::InsertChar(UINT nChar, UINT nKeyState) {
    // Only typed keys are offered to the zone manager; characters without LLE_KEYSTATE_KEY skip
    // that test.
    if (!m_document.IsCommandEnabled(LLC_TYPE) ||
        (nKeyState & LLE_KEYSTATE_KEY && m_pZoneManager && m_pZoneManager->JoinsHiddenZone(nChar)))
        return FALSE;
    // Typing ends the marking mode even if the command fails, whereas DoCommandV ends it only
    // after success.
    m_nMarkMode = LLE_MARK_NONE;
    if (!DoCommand(LLC_TYPE, int(LOWORD(nChar)), int(nKeyState)))
        return FALSE;
    ShowTypedText();
    if (!(nKeyState & LLE_KEYSTATE_KEY)) // the code of Delete is also that of a full stop
        SpeakCharacter(WCHAR(nChar));
    return TRUE;
}

BOOL CHLEView::ReplaceSelText(LPCWSTR pszText, int nCount) {
    return m_document.IsCommandEnabled(LLC_TEXT) && DoCommand(LLC_TEXT, pszText, nCount) && ShowTypedText();
}

// What is selected: elements as they are, all else as text. It doesn't repaint.
BOOL CHLEView::Erase() {
    if (GetSelected() != HLE_SELECTED_ELEMENTS)
        return DoCommand(LLC_DELETE);
    // The vector owns the array that the command gets a pointer to, so it has to live until
    // DoCommand returns.
    const std::vector<_LS_OBJID> ids = m_pSelection->GetElements();
    return DoCommand(LLC_ERASE, ids.data(), int(ids.size()));
}

BOOL CHLEView::DeleteSelection() {
    if (!Erase())
        return FALSE;
    RefreshAfterChange();
    return TRUE;
}

BOOL CHLEView::ApplyMendquill(LPCWSTR pszText) {
    const CWaitCursor wait;
    return RunAndRefresh(LLC_CORRECT, pszText);
}

BOOL CHLEView::ApplyMendquillToPage() {
    const CWaitCursor wait;
    return RunAndRefresh(LLC_CORRECTPAGE);
}

BOOL CHLEView::MarkText(int nKind) {
    if (nKind == LLE_MARK_NONE || !PumpAndCheck(LLC_MARK))
        return FALSE;
    const bool bHasPictures = m_pSelection->HasPictures();
    // The refresh may cost the view its life, so m_pFrame is read only after the guard has been
    // asked.
    const CLifeGuard guard(this);
    const BOOL bMarked = !IsPictureSelected() && RunAndRefresh(LLC_MARK, nKind);
    // Pictures get no redaction marks, so the message comes also when text beside them was marked.
    if (nKind == LLE_MARK_REDACTION && bHasPictures && guard.IsAlive() && m_pFrame)
        m_pFrame->SetMessageText(IDS_HLE_NO_PICTURE_MARKS);
    return bMarked;
}

template <class Redact>
BOOL CHLEView::RedactInOneStep(Redact redact) {
    if (!PumpAndCheck(LLC_MARK))
        return FALSE;
    // Whatever redact does becomes one undo step. It runs only if the group is open, but End is
    // called either way. If redact fails, the view is still refreshed, because part of its work
    // may have been done.
    CUndoGroup group(this, LLC_REDACT);
    const BOOL bRedacted = group.IsOpen() && redact();
    if (!group.End())
        return FALSE;
    RefreshAfterChange();
    return bRedacted;
}

BOOL CHLEView::RedactMarkedText(int nWhat) {
    return RedactInOneStep([&] { return DoCommand(LLC_REDACT, nWhat); });
}

// A name that is divided or torn stands in several places of the text. Once one of them is black, no search
// finds the others any more: what it has found before, and doesn't now, belongs to the match.
BOOL CHLEView::RedactMatch(const LLEFindReplace& match) {
    const auto findAll = [&] {
        std::vector<LLERange> places;
        // Searches a copy, forward and from no given position. The loop relies on FindReplaceText
        // to write each place into start and end and to go on from there.
        LLEFindReplace search = match;
        search.flags &= ~LLE_FIND_UP;
        search.start = search.end = -1;
        while (m_document.FindReplaceText(search))
            places.push_back({search.start, search.end});
        return places;
    };
    const auto dropFound = [](std::vector<LLERange>& places, const std::vector<LLERange>& found) {
        // Ranges are half open: 10 to 15 and 14 to 20 overlap, while 10 to 15 and 15 to 20 don't.
        std::erase_if(places, [&](LLERange place) {
            return std::ranges::any_of(
                found, [&](LLERange other) { return place.start < other.end && other.start < place.end; });
        });
    };
    return RedactInOneStep([&] {
        LLERange own;
        GetSelectionTextRange(own.start, own.end);
        // Suppose the search finds A, B and C, and A and B are parts of one name. Redacting A
        // leaves only C to be found, so B is lost and redacted next. Then C is still found,
        // nothing is lost, and the loop ends with C untouched. Lost places come from the list,
        // which shrinks in each such round. Positions are compared across rounds, so a redaction
        // must not shift the text.
        std::vector<LLERange> places = findAll(), lost{own};
        while (!lost.empty()) {
            if (!SetSelectionByTextPos(lost[0].start, lost[0].end, FALSE) ||
                !DoCommand(LLC_REDACT, LLE_REDACT_SELECTION))
                return FALSE;
            dropFound(places, {lost[0]});
            lost = places;
            dropFound(lost, findAll());
        }
        // Goes back to the place where the match was, since the loop has moved the selection.
        return SetSelectionByTextPos(own.start, own.end, FALSE);
    });
}

// ---- undo ----

BOOL CHLEView::Undo() { return UndoOrRedo(LLC_UNDO); }
BOOL CHLEView::Redo() { return UndoOrRedo(LLC_REDO); }

BOOL CHLEView::UndoOrRedo(int nCommand) {
    if (!m_document.IsCommandEnabled(nCommand))
        return FALSE;
    // Asked before the command runs, because undoing or redoing takes the step off the top of its
    // list.
    const int nStep = nCommand == LLC_UNDO ? m_document.GetUndoCommand(0) : m_document.GetRedoCommand(0);
    // Kinds of steps are told by ranges of command numbers, so a command added within a range is
    // treated like its neighbours.
    const auto isAmong = [&](int nFirst, int nLast) { return nStep >= nFirst && nStep <= nLast; };
    const bool bLayoutStep = isAmong(LLC_CONVERT, LLC_ELEMENTBORDER);
    const bool bFormStep = isAmong(LLC_ALIGNFIELDS, LLC_FIELDORDER) || nStep == LLC_RESHAPEFIELD ||
                           isAmong(LLC_PROPERTIES, LLC_LASTPROPERTIES) ||
                           isAmong(LLC_TEXTLINES, LLC_FIELDTABLE);
    // Set before DoCommand, since DoCommandV already checks the suspect words.
    m_bFullProofingUpdate = isAmong(LLC_CHANGEWORD, LLC_ADDWORD);

    std::optional<CWaitCursor> wait;
    if (nStep == LLC_REPLACE)
        wait.emplace();
    if (!DoCommand(nCommand))
        return FALSE;

    // The step may have moved the selection or removed what the editors had selected, so they are
    // brought into line before the refresh draws them.
    if (m_pZoneManager)
        m_pZoneManager->FollowSelection();
    if (bLayoutStep && m_pLayoutEditor)
        m_pLayoutEditor->ClearSelection();
    if (bFormStep && m_pFormEditor)
        m_pFormEditor->ClearSelection();
    RefreshAfterChange();
    // Layout and form steps needn't concern the text at the cursor, so the view doesn't scroll
    // there.
    if (!bLayoutStep && !bFormStep)
        EnsureObjectVisible(m_pSelection->GetEndPos(FALSE));
    if (isAmong(LLC_ADDPARASTYLE, LLC_EDITCHARSTYLE) && m_hWnd)
        PostMessage(MSG_DELAYED_UPDATE, HLE_DELAYED_STYLELISTS);
    // The wait cursor must be gone before ReportPagesLeftOut can open its message box.
    wait.reset();
    ReportPagesLeftOut();
    return TRUE;
}

void CHLEView::ReportPagesLeftOut() const {
    const int nPages = m_document.GetPagesLeftOut();
    // Silent if no page was left out or if the view's search messages are switched off.
    if (nPages == 0 || !m_bFindMessages)
        return;
    CString strCount, strText;
    strCount.Format(_T("%d"), nPages);
    AfxFormatString1(strText, IDS_HLE_PAGES_LEFTOUT, strCount);
    HLEMessageBox(strText, MB_OK, UINT(-1));
}
