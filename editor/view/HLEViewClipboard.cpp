// Cut, copy and paste, and dragging text. Whatever is inserted, and a move as a whole, is one undo step.
#include "editor/layout/HLELayoutEditor.h"
#include "editor/view/HLEDropTarget.h"
#include "editor/view/HLEOleDataSource.h"
#include "editor/view/HLEView.h"
#include "editor/view/InsertionBar.h"
#include "frame/control/Platform.h"
#include "frame/control/ScopedValue.h"
#include "platform/core/Files.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {

// Moves content between the document and other places in several formats, by the clipboard and by
// OLE drag and drop. On the way out, the document creates the data under an id and a
// CHLEOleDataSource offers it; on the way in, ReadRichest copies one block and Insert hands it to
// an engine command. During a drag that began in this view m_dragStart holds its starting point,
// and OnDrop sets m_bDroppedHere, from which DragSelection learns that it must not delete the
// source again.
constexpr int INSERTED_FORMATS[] = {LLE_PAGESTREAM, LLE_RTF, LLE_UTF16, LLE_ANSI}; // the richest first

struct Content {
    int nFormat;
    std::string bytes;
};

// The first available format decides: if its block cannot be read, the result is empty and no
// poorer format is tried.
std::optional<Content> ReadRichest(COleDataObject& data) {
    for (const int nFormat : INSERTED_FORMATS) {
        if (!data.IsDataAvailable(GetClipFormat(nFormat)))
            continue;
        // GetGlobalData hands the block over to the caller, so the bytes are copied out and the
        // block is freed here.
        const HGLOBAL hBlock = data.GetGlobalData(GetClipFormat(nFormat));
        std::optional<Content> content;
        if (const void* pBytes = hBlock ? ::GlobalLock(hBlock) : nullptr) {
            content = {nFormat, std::string(static_cast<const char*>(pBytes), ::GlobalSize(hBlock))};
            ::GlobalUnlock(hBlock);
        }
        ::GlobalFree(hBlock);
        return content;
    }
    return {};
}

// Any program may have written the block: the text ends at its terminator or with the block.
CString TextOf(const Content& content) {
    if (content.nFormat == LLE_ANSI)
        return CString(content.bytes.c_str());
    // An odd last byte is dropped, so 7 bytes give 3 characters. The string adds its own
    // terminator, which ends a text that fills the whole block.
    std::u16string text(content.bytes.size() / sizeof(WCHAR), 0);
    std::memcpy(text.data(), content.bytes.data(), text.size() * sizeof(WCHAR));
    return CString(text.c_str());
}

BOOL Insert(CHLEView& view, const Content& content) {
    if (content.nFormat == LLE_PAGESTREAM || content.nFormat == LLE_RTF)
        return view.DoCommand(content.nFormat == LLE_RTF ? LLC_RTF : LLC_PAGESTREAM, content.bytes.data(),
                              int(content.bytes.size()));
    const CString text = TextOf(content);
    // The length is in characters here, but in bytes for the two formats above. Empty text counts
    // as a failure.
    return !text.IsEmpty() && view.DoCommand(LLC_TEXT, LPCWSTR(text), text.GetLength());
}

bool MayDrop(const CHLEView& view) {
    return view.IsDragDropEnabled() && view.IsEditingAllowed() && !view.HasProperty(LLE_PROPERTY_READONLY);
}

// Empty also for a letter inside the selection, so that text cannot be dropped into itself.
// OnDragOver and OnDrop share this, so the bar shows where the drop will go.
std::optional<LLEObject> GetDropPosition(CHLEView& view, CPoint point) {
    if (!MayDrop(view))
        return {};
    view.ClientToDoc(&point);
    LLEObjectList objects = view.GetLLEDocument().ObjectFromPoint(point, FALSE);
    const LLEObject* pLetter = objects.GetPrevObject(LLE_OBJECT_LETTER);
    if (!pLetter || view.GetSelection()->IsObjectIncluded(*pLetter))
        return {};
    return *pLetter;
}

} // namespace

// ---- the clipboard ----

BOOL CHLEView::CanCopy(int nSelectionTypes) const {
    return IsPageReady() && m_pSelection->GetCopiedTypes() & nSelectionTypes &&
           m_pSelection->GetTypeEx() != LLE_SELECTION_REDACTED;
}

BOOL CHLEView::CanCopy() const {
    return CanCopy(LLE_SELECTION_TEXT | LLE_SELECTION_CELLS | LLE_SELECTION_PICTURE);
}

BOOL CHLEView::CanCut() const {
    // Pictures are left out, so a selection that can be copied only as a picture cannot be cut.
    return CanCopy(LLE_SELECTION_TEXT | LLE_SELECTION_CELLS) && !HasProperty(LLE_PROPERTY_READONLY);
}

BOOL CHLEView::CanPaste() {
    return m_document.IsCommandEnabled(LLC_TYPE) && std::ranges::any_of(INSERTED_FORMATS, [](int nFormat) {
               return ::IsClipboardFormatAvailable(GetClipFormat(nFormat));
           });
}

BOOL CHLEView::SetClipboardData(UINT nDataID) {
    // SetClipboard passes the creator's reference to the clipboard; if nothing was offered,
    // InternalRelease has to give it up instead.
    auto* pSource = new CHLEOleDataSource(this, nDataID);
    const BOOL bOffered = pSource->OfferFormats(~DWORD(0));
    if (bOffered)
        pSource->SetClipboard();
    else
        pSource->InternalRelease();
    return bOffered;
}

BOOL CHLEView::Copy() {
    return CanCopy() && Guarded(HLE_PROCESS_EDIT, [&] {
               return SetClipboardData(m_document.CreateClipboardData(LLE_DATA_FOR_COPY));
           });
}

// Nothing is deleted unless the copy has succeeded.
BOOL CHLEView::Cut() { return CanCut() && Copy() && DeleteSelectionAs(LLC_CUT); }

BOOL CHLEView::DeleteSelectionAs(int nLabel) {
    CUndoGroup group(this, nLabel);
    return group.IsOpen() && Erase() && group.End() && ShowTypedText();
}

BOOL CHLEView::Paste() {
    COleDataObject clipboard;
    const std::optional<Content> content =
        CanPaste() && clipboard.AttachClipboard() ? ReadRichest(clipboard) : std::nullopt;
    if (!content)
        return FALSE;
    CUndoGroup group(this, LLC_PASTE);
    return group.IsOpen() && Insert(*this, *content) && group.End() && ShowTypedText();
}

// ---- dragging from here ----

// TRUE when the selection was dropped somewhere.
BOOL CHLEView::DragSelection(CPoint ptDoc) {
    if (const LLEObject picture = m_pSelection->GetBeginPos(FALSE); IsPictureSelected())
        m_pSelection->SetRange(picture, picture); // without those that were selected with it
    auto* pSource = new CHLEOleDataSource(this, m_document.CreateClipboardData(LLE_DATA_FOR_DRAG));
    // DoDragDrop handles messages until the drag ends, so another page may be open afterwards. The
    // selection is then no longer the dragged one and must not be deleted.
    const _LS_OBJID page = GetOpenedPageID();
    DROPEFFECT effect = DROPEFFECT_NONE;
    m_bDroppedHere = FALSE;
    if (pSource->OfferFormats(~DWORD(LLE_CSV))) {
        // Holds a value while the drag runs; IsPictureMoved and OnDrop take it as the sign that
        // the data comes from this view.
        const CScopedValue dragging(m_dragStart, ptDoc);
        effect = pSource->DoDragDrop(DROPEFFECT_COPY | DROPEFFECT_MOVE);
    }
    pSource->InternalRelease();
    if (!IsPageReady() || GetOpenedPageID() != page)
        return TRUE;
    // After a move to another place the source is deleted here; for a move within this view OnDrop
    // has already dealt with it.
    if (effect == DROPEFFECT_MOVE && !m_bDroppedHere)
        DeleteSelectionAs(LLC_DROPMOVE);
    return effect != DROPEFFECT_NONE;
}

// ---- dropping here ----

void CHLEView::SetDragDropEnabled(BOOL bOn) {
    if (!bOn) {
        m_pDropTarget.reset();
    } else if (!m_pDropTarget) {
        m_pDropTarget = std::make_unique<CHLEDropTarget>();
        m_pDropTarget->Register(this);
    }
}

DROPEFFECT CHLEView::OnDragEnter(COleDataObject* pData, DWORD dwKeys, CPoint point) {
    return OnDragOver(pData, dwKeys, point);
}

// On the faithful page, a picture comes to lie where it is put, and not in the text.
BOOL CHLEView::IsPictureMoved(DROPEFFECT effect) const {
    // m_dragStart is tested here because GetDragOffset, which callers use next, dereferences it.
    return effect == DROPEFFECT_MOVE && m_dragStart && m_pLayoutEditor && IsPictureSelected() &&
           MayDrop(*this);
}

CSize CHLEView::GetDragOffset(CPoint point) {
    ClientToDoc(&point);
    return point - *m_dragStart;
}

DROPEFFECT CHLEView::OnDragOver(COleDataObject* pData, DWORD dwKeys, CPoint point) {
    const DROPEFFECT effect = dwKeys & MK_CONTROL ? DROPEFFECT_COPY : DROPEFFECT_MOVE;
    if (IsPictureMoved(effect)) {
        constexpr int NEARBY = 5; // at 96 dpi: a hand moves a little while it clicks
        const CSize offset = GetDragOffset(point);
        // The larger of the two distances counts: at 96 dpi an offset of (3, -4) shows no bar,
        // while (3, -5) does.
        if (std::max(std::abs(offset.cx), std::abs(offset.cy)) < ground::onThisScreen(NEARBY)) {
            CHLEView::OnDragLeave();
            return DROPEFFECT_NONE;
        }
        const LLEObject picture = m_pSelection->GetBeginPos(FALSE);
        m_pDropTarget->ShowBar(m_pLayoutEditor->GetMovedBounds(picture, offset) + GetOrigin());
        return effect;
    }
    // RTF alone is not accepted, but with UTF-16 text beside it the drag is, and ReadRichest then
    // takes the RTF.
    const bool bHasText = std::ranges::any_of(INSERTED_FORMATS, [&](int nFormat) {
        return nFormat != LLE_RTF && pData->IsDataAvailable(GetClipFormat(nFormat));
    });
    const std::optional<LLEObject> position = bHasText ? GetDropPosition(*this, point) : std::nullopt;
    CRect rect;
    if (!position || (dwKeys & MK_SHIFT && dwKeys & MK_CONTROL) ||
        !m_document.GetObjectRect(*position, rect)) {
        CHLEView::OnDragLeave();
        return DROPEFFECT_NONE;
    }
    const LLETextAttr* pText = m_document.GetTextAttr(*position);
    m_pDropTarget->ShowBar(
        GetInsertionBar(*position, rect + GetOrigin(), pText ? pText->shown : LLE_DIRECTION_HORIZONTAL));
    return effect;
}

void CHLEView::OnDragLeave() {
    if (m_pDropTarget)
        m_pDropTarget->ShowBar({});
}

BOOL CHLEView::OnDrop(COleDataObject* pData, DROPEFFECT effect, CPoint point) {
    const CLifeGuard guard(this);
    CHLEView::OnDragLeave();
    if (IsPictureMoved(effect)) {
        m_bDroppedHere = TRUE;
        const auto pLayoutEditor = m_pLayoutEditor;
        CUndoGroup group(this, LLC_DROPMOVE);
        const BOOL bMoved =
            group.IsOpen() &&
            pLayoutEditor->MoveElement(m_pSelection->GetBeginPos(FALSE), GetDragOffset(point)) && group.End();
        RefreshAfterChange();
        return bMoved;
    }
    const std::optional<LLEObject> position = GetDropPosition(*this, point);
    const std::optional<Content> content = position ? ReadRichest(*pData) : std::nullopt;
    if (!content)
        return FALSE;
    // Set before the undo group is opened, so that DragSelection keeps the text even if the group
    // or the insertion fails.
    m_bDroppedHere = TRUE;
    CUndoGroup group(this, effect == DROPEFFECT_MOVE ? LLC_DROPMOVE : LLC_DROPCOPY);
    if (!group.IsOpen())
        return FALSE;

    // The place follows the deletion of text that stands before it.
    const int nPosition = m_pSelection->GetTextPosition(*position);
    // Dragging five characters from position 10 to position 40 leaves place.start at 35 after the
    // deletion. The document is given the address of this local, so RemoveRange must come before
    // it goes out of scope.
    LLERange place{nPosition, nPosition};
    m_document.AddRange(&place);
    const bool bMoves = m_dragStart && effect == DROPEFFECT_MOVE;
    const bool bDeleted = bMoves && DoCommand(LLC_DELETE);
    m_document.RemoveRange(&place);

    const LLEObject target = m_pSelection->GetLLEObject(place.start);
    // The two are equal when a needed deletion succeeded or none was needed. A move whose deletion
    // failed inserts nothing, or the text would be doubled.
    const BOOL bInserted =
        bDeleted == bMoves && m_pSelection->SetRange(target, target) && Insert(*this, *content);
    // The group is closed first, so that a single undo brings back the deleted text when the
    // insertion failed.
    if (group.End() && bDeleted && !bInserted)
        DoCommand(LLC_UNDO);
    RefreshAfterChange();
    return bInserted;
}
