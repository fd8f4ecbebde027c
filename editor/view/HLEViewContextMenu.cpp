// The context menu: that of an order mode, suggestions for a suspect word, or what suits the selection.
#include "editor/layout/HLEFormEditor.h"
#include "editor/layout/HLELayoutEditor.h"
#include "editor/view/CommandIds.h"
#include "editor/view/HLEView.h"
#include "editor/view/InsertionBar.h"
#include "editor/view/ViewResourceIds.h"
#include "editor/view/controls/EditorFonts.h"
#include "editor/view/controls/HLEUnicodeMenu.h"
#include "toolkit/engine/LLEProofing.h"

// Moves the entries of the resource's first popup to the end of pMenu and tells whether there was
// one to move. With a null pMenu, or a resource that can't be loaded, it returns FALSE before
// anything is appended, the separator included.
BOOL HLEAppendMenuResource(CMenu* pMenu, UINT nResourceID, BOOL bSeparator) {
    CMenu resource;
    CMenu* pItems = pMenu && resource.LoadMenu(nResourceID) ? resource.GetSubMenu(0) : nullptr;
    if (!pItems)
        return FALSE;
    if (bSeparator)
        pMenu->AppendMenu(MF_SEPARATOR);
    // The source is emptied from the front, so position 0 is the next entry in each round.
    // RemoveMenu detaches a popup without destroying it, unlike DeleteMenu, so the handle that
    // pMenu has just taken stays valid when the resource is destroyed on return.
    for (; pItems->GetMenuItemCount() > 0; pItems->RemoveMenu(0, MF_BYPOSITION)) {
        CString strText;
        pItems->GetMenuString(0, strText, MF_BYPOSITION);
        // A popup has no command ID of its own, so it has to be recognised before GetMenuItemID is
        // asked.
        if (const HMENU hPopup = ::GetSubMenu(*pItems, 0))
            pMenu->AppendMenu(MF_POPUP, UINT_PTR(hPopup), strText);
        else if (const UINT nID = pItems->GetMenuItemID(0); nID != ID_SEPARATOR)
            pMenu->AppendMenu(MF_STRING, nID, strText);
        else
            pMenu->AppendMenu(MF_SEPARATOR);
    }
    return TRUE;
}

void CHLEView::OnContextMenu(CWnd*, CPoint point) {
    if (!IsPageReady() || !m_bActive) {
        OnTrackPopupMenu(nullptr, TPM_RIGHTBUTTON, point.x, point.y, GetParent(), nullptr);
        return;
    }
    // Two points are kept apart: point, in screen coordinates, is where the menu opens, and ptDoc,
    // in document coordinates, is what the menu is about.
    CPoint ptDoc = point;
    if (point == CPoint(-1, -1)) { // from the keyboard
        const LLEObject begin = m_pSelection->GetBeginPos(FALSE);
        CRect rect;
        // If the position has no rectangle, the menu opens at the top left corner of the visible
        // part.
        point = ptDoc = m_document.GetObjectRect(begin, rect)
                            ? GetInsertionBar(begin, rect, LLE_DIRECTION_HORIZONTAL).TopLeft()
                            : GetViewRect().TopLeft();
        // The menu is about the word at which the selection begins, whose edge is also its neighbour's.
        if (LLEObject word = begin; m_pSelection->GetType() & (LLE_SELECTION_TEXT | LLE_SELECTION_CARET) &&
                                    m_pMoveTo->BeginOfWord(word, LLE_WORD_RECOGNISED) &&
                                    m_document.GetObjectRect(word, rect))
            ptDoc = rect.CenterPoint();
        DocToClient(&point);
        ClientToScreen(&point);
    } else {
        ScreenToClient(&ptDoc);
        ClientToDoc(&ptDoc);
    }

    CHLEUnicodeMenu menu;
    menu.CreatePopupMenu();
    // An order mode has a menu of its own, and nothing about the word or the selection is added to
    // it.
    if (IsOverlayTracking()) {
        HLEAppendMenuResource(&menu, IsLayoutTracking() ? IDR_HLE_MENU_REORDER : IDR_HLE_MENU_TABORDER,
                              FALSE);
        // The qualified name calls this class's handler directly, even where a derived class
        // overrides it.
        CHLEView::OnTrackPopupMenu(&menu, TPM_RIGHTBUTTON, point.x, point.y, GetParent(), nullptr);
        return;
    }
    // The first source that applies wins. FillSuggestionMenu returns FALSE only before it has
    // added an item, so the next one starts with an empty menu.
    if (!FillSuggestionMenu(menu, ptDoc) && !(m_pFormEditor && m_pFormEditor->BuildContextMenu(&menu, ptDoc)))
        FillContextMenu(menu, ptDoc);
    OnTrackPopupMenu(&menu, TPM_RIGHTBUTTON, point.x, point.y, GetParent(), nullptr);
}

BOOL CHLEView::FillSuggestionMenu(CHLEUnicodeMenu& menu, CPoint ptDoc) {
    constexpr int MOST_SUGGESTIONS = 5;
    LLEObjectList objects = m_document.ObjectFromPoint(ptDoc, FALSE);
    const LLEObject* pWord = objects.GetPrevObject(LLE_OBJECT_SUSPECTWORD);
    int nBegin = 0, nEnd = 0;
    GetSelectionTextRange(nBegin, nEnd);
    // The word at which a search has stopped is suspect also while words of its kind bear no mark.
    const LLERange found = GetProofing()->GetFoundWord();
    // The selection must be non-empty and lie within the found word. With a word at 10 to 15, a
    // selection of 11 to 14 counts, while 10 to 16 or a caret at 12 doesn't.
    const bool bFound = nBegin < nEnd && found.start <= nBegin && nEnd <= found.end;
    LLERange word;
    LLELetterArray letters;
    DWORD dwKinds = 0;
    // A marked word at the point goes before the found one. Its one-letter range is enough to ask
    // with, as GetSuspectWordInfo gives back the word's range.
    if (!(pWord || bFound) || m_pSelection->GetType() == LLE_SELECTION_NONE ||
        !GetProofing()->GetSuspectWordInfo(pWord ? LLERange{pWord->index, pWord->index + 1} : found, 0, word,
                                           letters, dwKinds))
        return FALSE;

    LOGFONT boldFont = GetSystemFonts().lfMenuFont;
    boldFont.lfWeight = FW_BOLD;

    CArray<LLEString> texts;
    GetProofing()->GetSuggestions(word, texts);
    // The texts are kept in the order of their command IDs, so ID_TEC_SUGGESTION_FIRST + 2 stands
    // for texts[2], and the word's range is kept with them.
    m_suggestions = {word, {}};
    for (int i = 0; i < texts.GetSize() && i < MOST_SUGGESTIONS; ++i) {
        m_suggestions->texts.push_back(texts[i]);
        menu.AddItem(UINT(ID_TEC_SUGGESTION_FIRST + i), texts[i], &boldFont);
    }
    HLEAppendMenuResource(&menu, IDR_HLE_MENU_SUGGESTIONS, FALSE);
    // The entry for having no suggestions stays only if the list is empty.
    if (texts.GetSize() > 0)
        menu.RemoveMenu(ID_TEC_SUGGESTION_NONE, MF_BYCOMMAND);
    return TRUE;
}

void CHLEView::FillContextMenu(CMenu& menu, CPoint ptDoc) {
    const auto appendIf = [&](bool bWanted, UINT nResourceID) {
        if (bWanted)
            HLEAppendMenuResource(&menu, nResourceID, TRUE);
    };
    const bool bInText = GetSelected() == HLE_SELECTED_TEXT;

    HLEAppendMenuResource(&menu, IDR_HLE_MENU_GENERAL, FALSE);
    HLEAppendMenuResource(&menu, IDR_HLE_MENU_CLIPBOARD, TRUE);
    // No separator here, so this joins the clipboard group above.
    HLEAppendMenuResource(&menu, IDR_HLE_MENU_SELECTALL, FALSE);
    appendIf(IsPictureSelected(), IDR_HLE_MENU_PICTURE);
    appendIf(bInText, IDR_HLE_MENU_SELECTION);
    appendIf(bInText && m_context.cell, IDR_HLE_MENU_CELLS);
    appendIf(bInText && m_context.cell, IDR_HLE_MENU_TABLE);
    appendIf(bInText, IDR_HLE_MENU_MARKING);
    // The same place in the menu offers either the existing link's commands or the insertion of a
    // new one.
    appendIf(bInText && m_document.IsCommandEnabled(LLC_LINK),
             m_context.link ? IDR_HLE_MENU_LINK : IDR_HLE_MENU_LINK_INSERT);
    if (m_pLayoutEditor)
        m_pLayoutEditor->BuildContextMenu(&menu, ptDoc);
    appendIf(IsZoneValidationMode(), IDR_HLE_MENU_ZONES);
}
