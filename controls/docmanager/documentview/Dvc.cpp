// The automation interface, and how the entries follow the collection of documents.
#include "controls/docmanager/documentview/Dvc.h"

#include <algorithm>

namespace {

constexpr LogChannel traceChannel = LogChannel::DocumentView;

// Both types can be read through punkVal. By-reference variants are not matched and go the way of
// the numbers in GetDocIndex.
bool IsObject(const VARIANT& value) { return value.vt == VT_UNKNOWN || value.vt == VT_DISPATCH; }

} // namespace

void CDvc::FinalRelease() {
    CBasicControl::FinalRelease();
    // A control that ends while attached closes its documents too. After an earlier Detach there
    // is normally nothing left to close.
    Detach(VARIANT_TRUE);
}

// ---- finding entries --------------------------------------------------------------------------------------

std::vector<CDvc::EntryRef> CDvc::GetEntries() {
    // Callers get a copy, so they can walk through it while the list changes; the shared
    // references keep removed entries alive.
    const ObjectLock lock(*this);
    return m_lstEntries;
}

CDvc::EntryRef CDvc::GetEntry(LONG lIndex) {
    const ObjectLock lock(*this);
    // The cast turns a negative index into a huge number, so -1 fails the same comparison as an
    // index past the end.
    return size_t(lIndex) < m_lstEntries.size() ? m_lstEntries[size_t(lIndex)] : nullptr;
}

CComPtr<IHDocument> CDvc::GetDoc(LONG lIndex) {
    const EntryRef entry = GetEntry(lIndex);
    return entry ? entry->spDocument : nullptr;
}

// Compares addresses without asking for an interface, so the caller's pointer must have the same
// address as the stored one. The index holds only until the list changes, so look it up again
// after any call that can reach the host.
LONG CDvc::GetDocIndex(IUnknown* pDocument) {
    const ObjectLock lock(*this);
    const auto found = std::ranges::find_if(
        m_lstEntries, [&](const EntryRef& entry) { return entry->spDocument.p == pDocument; });
    return found == m_lstEntries.end() ? -1 : LONG(found - m_lstEntries.begin());
}

LONG CDvc::GetDocIndex(const VARIANT& document) {
    if (IsObject(document))
        return GetDocIndex(document.punkVal);
    // Whatever converts to a number is taken as an index, even the text "2". With three entries 2
    // is accepted and 3 gives -1. An empty variant converts to 0 and so means the first entry.
    CComVariant index;
    return SUCCEEDED(VariantChangeType(&index, &document, 0, VT_I4)) && GetEntry(index.lVal) ? index.lVal
                                                                                             : -1;
}

// ---- attaching --------------------------------------------------------------------------------------------

HRESULT CDvc::Attach(IUnknown* Documents) {
    TRACE_SCOPE("Dvc.Attach", "Documents = 0x%x", Documents);
    const CComPtr<IUnknown> hold(GetUnknown());
    const CComQIPtr<IDocuments> documents(Documents);
    // The documents attached before leave the control but stay open. The new collection is already
    // held at this point, so attaching the same one again works, and attaching null amounts to a
    // detach.
    Detach(VARIANT_FALSE);
    if (!documents) {
        TRACE_MESSAGE(Error, "Dvc.Attach: IDocuments object is NULL!");
        return trace.LogReturn(S_OK);
    }
    const CComPtr<CDocumentsListener> listener(new CDocumentsListener(this));
    // Both members are set before Advise, so that a Detach from inside that call finds the
    // listener and cuts it off from the control.
    m_spDocuments = documents.p;
    m_spListener = listener;
    if (const HRESULT result = listener->Advise(documents); FAILED(result))
        TRACE_MESSAGE(Error, "Dvc.Attach: function Advise failed! HRESULT = ", result);
    // A Detach during Advise finds no cookie yet and can only clear the listener's owner. The
    // connection made afterwards must therefore be ended here, now that the cookie is known.
    if (m_spListener == listener)
        AttachDocuments();
    else
        listener->Unadvise(documents); // the host has detached it before it was advised
    return trace.LogReturn(S_OK);
}

// Each attaching has a listener of its own. When it is another one after a call, the host has attached other
// documents inside the call, or none.
void CDvc::AttachDocuments() {
    const CComPtr<IDocuments> documents = m_spDocuments;
    const CComPtr<CDocumentsListener> listener = m_spListener;
    CComPtr<IHDocument> activeDocument;
    LONG lCount = 0;
    documents->get_Count(&lCount);
    // The count is read once. An item that has gone or is no document yields a null pointer and is
    // skipped.
    for (LONG i = 0; i < lCount && m_spListener == listener; ++i) {
        CComPtr<IDispatch> item;
        documents->get_Item(i, &item);
        const CComQIPtr<IHDocument> document(item);
        if (!document || m_spListener != listener)
            continue;
        if (GetDocIndex(document) < 0) // the collection may have announced it meanwhile
            AppendEntry(document);
        VARIANT_BOOL active = VARIANT_FALSE;
        if (!activeDocument && SUCCEEDED(document->get_Active(&active)) && active == VARIANT_TRUE)
            activeDocument = document.p;
    }
    // The index is looked up, because entries need not match the collection's positions: if item 1
    // is skipped, item 2 has entry 1. Without an active document this selects nothing, and says so
    // to the host.
    if (m_spListener == listener)
        Select(GetDocIndex(activeDocument));
}

HRESULT CDvc::Detach(VARIANT_BOOL CloseAll) {
    TRACE_SCOPE("Dvc.Detach", "CloseAll = %i", int(CloseAll));
    const CComPtr<IUnknown> hold(GetUnknown());
    // The members are emptied before Unadvise, so a nested Detach finds nothing to disconnect a
    // second time.
    if (const CComPtr<IDocuments> documents = std::exchange(m_spDocuments, nullptr))
        std::exchange(m_spListener, nullptr)->Unadvise(documents);
    // The listener is cut off by now, so documents closed here do not come back through it as
    // DocumentClosed.
    RemoveAll(CloseAll == VARIANT_TRUE);
    return trace.LogReturn(S_OK);
}

// ---- adding -----------------------------------------------------------------------------------------------

HRESULT CDvc::Add(BSTR Name, IDispatch** Document) {
    TRACE_SCOPE("Dvc.Add", "Name = %ws, Document = 0x%x", Name ? Name : u"", Document);
    // The pointer must arrive as null, since a reference already in it would be overwritten and
    // lost.
    if (!Document || *Document) {
        TRACE_MESSAGE(Error, "Dvc.Add: invalid parameter!");
        return trace.LogReturn(E_POINTER);
    }
    const CComPtr<IDocuments> documents = m_spDocuments;
    if (!documents) {
        TRACE_MESSAGE(Error, "Dvc.Add: IDocuments object is NULL!");
        return trace.LogReturn(E_NOINTERFACE);
    }
    const CComPtr<IUnknown> hold(GetUnknown());
    const HRESULT result = documents->Add(Document); // the entry comes by DocumentAdded
    if (FAILED(result))
        return trace.LogReturn(result);
    // This finds the document only if its entry exists by now. A failure is traced, but the
    // document stays and Add still reports success.
    if (const HRESULT titled = put_Title(CComVariant(*Document), Name); FAILED(titled))
        TRACE_MESSAGE(Error, "Dvc.Add: function put_Title failed! HRESULT = ", titled);
    if (const CComQIPtr<IHDocument> document(*Document); document)
        document->Initialize();
    return trace.LogReturn(result);
}

// Serves both the collection and Remove, which brings a document back this way when it could not
// be closed. A document that already has an entry gets no second one, but is registered with the
// host again.
HRESULT CDvc::DocumentAdded(IDispatch* document) {
    TRACE_SCOPE("Dvc.DocumentAdded", "Document = 0x%x", document);
    const CComQIPtr<IHDocument> added(document);
    if (!added)
        return trace.LogReturn(S_OK);
    if (GetDocIndex(added) < 0) {
        AppendEntry(added);
        CalcRects();
        // Only a request: the selection changes when the collection answers with
        // DocumentActivated.
        added->put_Active(VARIANT_TRUE);
    }
    if (GetDocIndex(added) >= 0) // a listener may have closed it already
        Fire_RegisterDocument(*added);
    return trace.LogReturn(S_OK);
}

void CDvc::AppendEntry(IHDocument* pDocument) {
    const EntryRef entry = std::make_shared<DVCENTRY>(pDocument);
    m_hitHot = m_hitPressed = {};
    // The lock covers the insertion alone, because creating the control below calls the host.
    Lock();
    m_lstEntries.push_back(entry);
    Unlock();
    entry->CreateControl(m_hWnd, this, this); // which asks the host: it may remove the entry again
}

// ---- selecting --------------------------------------------------------------------------------------------

HRESULT CDvc::Select(VARIANT Document) {
    TRACE_SCOPE("Dvc.Select");
    if (!m_spDocuments) {
        TRACE_MESSAGE(Error, "Dvc.Select: IDocuments object is NULL!");
        return trace.LogReturn(E_INVALIDARG);
    }
    // An object need not be one of the control's documents.
    const CComQIPtr<IHDocument> document(IsObject(Document) ? Document.punkVal
                                                            : GetDoc(GetDocIndex(Document)).p);
    return trace.LogReturn(document ? document->put_Active(VARIANT_TRUE) : E_INVALIDARG);
}

HRESULT CDvc::DocumentActivated(IDispatch* document) {
    TRACE_SCOPE("Dvc.DocumentActivated", "Document = 0x%x", document);
    // A document without an entry gives -1, which clears the selection.
    Select(GetDocIndex(document));
    return trace.LogReturn(S_OK);
}

// Selecting nothing is announced every time.
void CDvc::Select(LONG lIndex) {
    const EntryRef entry = GetEntry(lIndex);
    if (!entry)
        lIndex = -1;
    // Index and comparison change in one step, so readers on other threads see either the old
    // selection or the new one.
    Lock();
    const bool bChanged = std::exchange(m_lSelected, lIndex) != lIndex;
    Unlock();
    if (entry)
        entry->StopFlashing();
    // If the entry already has the pane, a new layout is enough. Otherwise Activate moves the pane
    // to it, or away from all entries for -1.
    if (lIndex == m_lShown)
        CalcRects();
    else
        Activate(lIndex);
    if (bChanged || !entry)
        Fire_ActiveDocumentChanged(lIndex, entry ? entry->spDocument.p : nullptr);
}

HRESULT CDvc::FlashDocument(IDispatch* document) {
    TRACE_SCOPE("Dvc.FlashDocument", "Document = 0x%x", document);
    // Select stops an entry's flashing, so one that is already selected does not start, and
    // neither does a document without an entry.
    if (const LONG lIndex = GetDocIndex(document); lIndex >= 0 && lIndex != m_lSelected)
        GetEntry(lIndex)->StartFlashing();
    return trace.LogReturn(S_OK);
}

// ---- removing ---------------------------------------------------------------------------------------------

HRESULT CDvc::Remove(VARIANT Document, VARIANT_BOOL Close) {
    TRACE_SCOPE("Dvc.Remove", "Close = %i", int(Close));
    if (!m_spDocuments) {
        TRACE_MESSAGE(Error, "Dvc.Remove: IDocuments object is NULL!");
        return trace.LogReturn(E_INVALIDARG);
    }
    // Object and number both become an index here, so a document that is not in the list is
    // refused.
    const LONG lIndex = GetDocIndex(Document);
    if (lIndex < 0)
        return trace.LogReturn(E_INVALIDARG);
    Remove(lIndex, Close == VARIANT_TRUE);
    return trace.LogReturn(S_OK);
}

// The host has closed it without the control.
HRESULT CDvc::DocumentClosed(IDispatch* document) {
    TRACE_SCOPE("Dvc.DocumentClosed", "Document = 0x%x", document);
    // With false neither Close nor the UnregisterDocument event follows.
    if (const LONG lIndex = GetDocIndex(document); lIndex >= 0)
        Remove(lIndex, false);
    return trace.LogReturn(S_OK);
}

// Nothing is selected afterwards.
CDvc::EntryRef CDvc::TakeEntry(LONG lIndex) {
    // GetEntry takes the same lock again, so the lock must allow nested use by one thread.
    const ObjectLock lock(*this);
    const EntryRef entry = GetEntry(lIndex);
    if (!entry)
        return nullptr;
    m_lstEntries.erase(m_lstEntries.begin() + lIndex);
    // Removing the selected entry 0 makes its neighbour the new entry 0. Without this reset Select
    // would see the same index and not announce the change.
    m_lSelected = -1;
    // Keeps the pane with its entry: if entry 1 goes, a shown 3 becomes 2, a shown 0 stays 0, a
    // shown 1 becomes -1, and -1 stays -1.
    m_lShown = m_lShown == lIndex ? -1 : m_lShown - (m_lShown > lIndex);
    // These hold indexes too, which may now mean other entries.
    m_hitHot = m_hitPressed = {};
    return entry;
}

// The entry above it becomes active, for the first one the entry below.
void CDvc::Remove(LONG lIndex, bool bClose) {
    const CComPtr<IUnknown> hold(GetUnknown());
    // Remembered to tell, after the calls to the host, whether the control is still attached to
    // the same documents.
    const CComPtr<CDocumentsListener> listener = m_spListener;
    // Must be asked before the thumbnails are destroyed, as the focus may be in their window.
    const bool bHadFocus = ContainsFocus();
    const EntryRef entry = TakeEntry(lIndex);
    if (!entry)
        return;
    // The entry has left the list before its document is closed, so a DocumentClosed raised by
    // that closing finds nothing to remove.
    entry->DestroyControl();
    CalcRects();
    // The indexes are those after the removal: taking out 2 activates 1, taking out 0 activates
    // the former 1, now 0. If the list is empty, nothing is selected.
    if (const CComPtr<IHDocument> next = GetDoc(std::max<LONG>(lIndex - 1, 0)))
        next->put_Active(VARIANT_TRUE);
    else
        Select(-1);
    // Takes the focus back if it was lost with the destroyed window and the next pane has not
    // received it.
    if (bHadFocus && m_hWnd && !ContainsFocus())
        SetFocus();
    // A document that can't keep its unsaved pages stays open, and must stay within reach.
    if (bClose && !CloseDocument(*entry->spDocument) && listener && m_spListener == listener)
        DocumentAdded(entry->spDocument);
}

void CDvc::RemoveAll(bool bClose) {
    Lock();
    // The list is swapped out whole, so calls back from the host meet an empty control while the
    // local copy keeps the entries alive.
    const std::vector<EntryRef> entries = std::exchange(m_lstEntries, {});
    m_lSelected = m_lShown = -1;
    Unlock();
    m_hitHot = m_hitPressed = {};
    for (const EntryRef& entry : entries)
        entry->DestroyControl();
    // All windows are gone and the layout is renewed before the first document is closed.
    CalcRects();
    if (bClose)
        for (const EntryRef& entry : entries)
            CloseDocument(*entry->spDocument);
}

bool CDvc::CloseDocument(IHDocument& document) {
    // The host hears of it while the document is still open. If Close then fails, Remove goes
    // through DocumentAdded, which registers the document again.
    Fire_UnregisterDocument(document);
    const HRESULT result = document.Close();
    if (FAILED(result))
        TRACE_MESSAGE(Error, "Dvc.Remove: function IHDocument::Close failed! HRESULT = ", result);
    return SUCCEEDED(result);
}

// ---- titles -----------------------------------------------------------------------------------------------

HRESULT CDvc::get_Title(VARIANT Document, BSTR* Title) {
    TRACE_SCOPE("Dvc.get_Title", "Title = 0x%x", Title);
    if (!Title) {
        TRACE_MESSAGE(Error, "Dvc.get_Title: invalid parameter!");
        return trace.LogReturn(E_POINTER);
    }
    if (!m_spDocuments)
        return trace.LogReturn(E_INVALIDARG);
    // The string passes to the caller, who must free it. Without an entry the caller gets null and
    // E_INVALIDARG.
    const EntryRef entry = GetEntry(GetDocIndex(Document));
    *Title = entry ? entry->GetTitle().Detach() : nullptr;
    return trace.LogReturn(entry ? S_OK : E_INVALIDARG);
}

HRESULT CDvc::put_Title(VARIANT Document, BSTR Title) {
    TRACE_SCOPE("Dvc.put_Title", "Title = %ws", Title ? Title : u"");
    if (!m_spDocuments) {
        TRACE_MESSAGE(Error, "Dvc.put_Title: IDocuments object is NULL!");
        return trace.LogReturn(E_INVALIDARG);
    }
    const EntryRef entry = GetEntry(GetDocIndex(Document));
    if (!entry)
        return trace.LogReturn(E_INVALIDARG);
    const CComPtr<IUnknown> hold(GetUnknown());
    if (const HRESULT result = entry->spDocument->put_Title(Title); FAILED(result))
        TRACE_MESSAGE(Error, "Dvc.put_Title: function IHDocument::put_Title failed! HRESULT = ", result);
    AnnounceTitle(*entry, Title);
    return trace.LogReturn(S_OK);
}

void CDvc::AnnounceTitle(const DVCENTRY& entry, BSTR title) {
    // Looked up anew, since setting the title calls the document, and entries may have moved or
    // gone meanwhile.
    const LONG lIndex = GetDocIndex(entry.spDocument);
    if (lIndex < 0)
        return;
    InvalidateHeader(lIndex);
    Fire_DocumentTitleChanged(lIndex, entry.spDocument, title);
}

HRESULT CDvc::DocumentRenamed(IDispatch* document, BSTR title) {
    // Repaints without firing DocumentTitleChanged, so a title set by put_Title is not reported
    // twice when the collection announces it as well.
    InvalidateHeader(GetDocIndex(document));
    return S_OK;
}

// ---- other properties -------------------------------------------------------------------------------------

HRESULT CDvc::get_ThumbnailView(ITvc** ThumbnailView) {
    TRACE_SCOPE("Dvc.get_ThumbnailView", "ThumbnailView = 0x%x", ThumbnailView);
    if (!ThumbnailView || *ThumbnailView) {
        TRACE_MESSAGE(Error, "Dvc.get_ThumbnailView: invalid parameter!");
        return trace.LogReturn(E_POINTER);
    }
    // The entry with the pane counts here, not the selected one. AskView relies on this to send
    // commands to the thumbnails the user sees.
    const EntryRef entry = GetEntry(m_lShown);
    return trace.LogReturn(entry && entry->pHost.m_hWnd ? entry->pHost.QueryControl(ThumbnailView)
                                                        : E_NOINTERFACE);
}

HRESULT CDvc::get_Count(LONG* Count) {
    TRACE_SCOPE("Dvc.get_Count", "Count = 0x%x", Count);
    if (!Count) {
        TRACE_MESSAGE(Error, "Dvc.get_Count: invalid parameter!");
        return trace.LogReturn(E_POINTER);
    }
    const ObjectLock lock(*this);
    *Count = LONG(m_lstEntries.size());
    return trace.LogReturn(S_OK);
}

HRESULT CDvc::get_Current(LONG* Current) {
    TRACE_SCOPE("Dvc.get_Current", "Current = 0x%x", Current);
    if (!Current) {
        TRACE_MESSAGE(Error, "Dvc.get_Current: invalid parameter!");
        return trace.LogReturn(E_POINTER);
    }
    // The answer is -1 with S_OK when nothing is selected, which is also so for a moment while
    // Remove passes on to a neighbour.
    const ObjectLock lock(*this);
    *Current = m_lSelected;
    return trace.LogReturn(S_OK);
}
