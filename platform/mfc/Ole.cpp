/*
 * Carries data between programs through OLE, by clipboard and by drag. A source keeps a list of
 * entries, each a finished medium or only an offer, and its inner IDataObject looks up requests
 * there and renders offers through the source's virtual functions. The reader wraps such an
 * interface, owned or borrowed. Drop target and drop source each hold a counted COM object that
 * passes OLE's calls on to them; as OLE may keep that object longer, their destructors clear its
 * owner pointer. DoDragDrop prepares the drop source, waits for a real drag and then enters OLE's
 * loop.
 */
#include "platform/mfc/Ole.h"

#include "platform/core/Files.h"
#include "platform/mfc/App.h"
#include "platform/mfc/View.h"
#include "platform/user/Queue.h"

// ---- data sources -----------------------------------------------------------------------------------------

IMPLEMENT_DYNAMIC(COleDataSource, CCmdTarget)

// The IDataObject that others see. It shares its source's reference count.
class COleDataSource::DataObject : public IDataObject {
public:
    explicit DataObject(COleDataSource& source) : source(source) {}

    HRESULT QueryInterface(REFIID iid, void** object) override {
        if (!object)
            return E_POINTER;
        *object = nullptr;
        if (iid == IID_IUnknown || iid == IID_IDataObject) {
            *object = static_cast<IDataObject*>(this);
            AddRef();
            return S_OK;
        }
        IUnknown* other = source.GetInterfaceHook(&iid);
        if (!other)
            return E_NOINTERFACE;
        // The hook hands out its pointer without a reference, so the one the caller will release
        // is added here.
        other->AddRef();
        *object = other;
        return S_OK;
    }
    // Counting on the source ties both lifetimes together: the last Release deletes the source,
    // and with it this object, which the source holds in m_object.
    ULONG AddRef() override { return source.InternalAddRef(); }
    ULONG Release() override { return source.InternalRelease(); }

    HRESULT GetData(FORMATETC* format, STGMEDIUM* medium) override {
        *medium = {};
        return platform::answer([&]() -> HRESULT {
            HRESULT result = DV_E_FORMATETC;
            for (const Entry& entry : std::vector(source.m_entries)) { // rendering may add some
                const HRESULT match = platform::matches(entry.format, *format);
                if (match != S_OK) {
                    // An entry of the same clipboard format that fails on another point gives a
                    // more exact error than the general DV_E_FORMATETC.
                    if (entry.format.cfFormat == format->cfFormat)
                        result = match;
                    continue;
                }
                if (entry.medium.tymed != TYMED_NULL)
                    return give(entry.medium, *medium);
                // The renderer sees only media that both sides accept: if TYMED_HGLOBAL |
                // TYMED_ISTREAM (1 | 4) is asked of an entry offering TYMED_HGLOBAL (1), it gets
                // 1.
                FORMATETC asked = *format;
                asked.tymed &= entry.format.tymed;
                return source.OnRenderData(&asked, medium) ? S_OK : DV_E_FORMATETC;
            }
            return result;
        });
    }
    HRESULT QueryGetData(FORMATETC* format) override {
        HRESULT result = DV_E_FORMATETC;
        for (const Entry& entry : source.m_entries) {
            const HRESULT match = platform::matches(entry.format, *format);
            if (match == S_OK)
                return S_OK;
            if (entry.format.cfFormat == format->cfFormat)
                result = match;
        }
        return result;
    }
    HRESULT EnumFormatEtc(DWORD direction, IEnumFORMATETC** formats) override {
        *formats = nullptr;
        return platform::answer([&] {
            std::vector<FORMATETC> offered;
            if (direction == DATADIR_GET)
                for (const Entry& entry : source.m_entries)
                    offered.push_back(entry.format);
            *formats = platform::makeFormatList(std::move(offered)).Detach();
            return S_OK;
        });
    }

private:
    // Memory is copied; everything else stays the source's, which lives until the receiver is done with it.
    HRESULT give(const STGMEDIUM& kept, STGMEDIUM& given) {
        given = kept;
        if (kept.tymed == TYMED_HGLOBAL) {
            given.hGlobal = platform::copyGlobal(kept.hGlobal);
            return given.hGlobal ? S_OK : E_OUTOFMEMORY;
        }
        // ReleaseStgMedium on the receiver's side releases the object in pUnkForRelease, so this
        // reference keeps the source alive until then.
        AddRef();
        given.pUnkForRelease = this;
        return S_OK;
    }

    COleDataSource& source;
};

// The source last put on the clipboard, without a reference. Another program may have replaced it
// since, so GetClipboardOwner asks OLE before handing it out.
static COleDataSource* clipboardSource = nullptr;

COleDataSource::COleDataSource() : m_object(std::make_unique<DataObject>(*this)) {}

COleDataSource::~COleDataSource() {
    if (clipboardSource == this)
        clipboardSource = nullptr;
    Empty();
}

DWORD COleDataSource::InternalAddRef() { return DWORD(::InterlockedIncrement(&m_references)); }

// The count is kept in a local because m_references no longer exists after the deletion.
DWORD COleDataSource::InternalRelease() {
    const LONG left = ::InterlockedDecrement(&m_references);
    if (left == 0)
        delete this;
    return DWORD(left);
}

IDataObject* COleDataSource::GetInterface() { return m_object.get(); }

// The list is swapped for an empty one before the media are released. Delayed entries have
// TYMED_NULL, for which ReleaseStgMedium frees nothing.
void COleDataSource::Empty() {
    for (Entry& entry : std::exchange(m_entries, {}))
        ::ReleaseStgMedium(&entry.medium);
}

// Takes over the medium. A description goes before the default FORMATETC, and a nonzero format
// goes before the description's own. Without a description, a finished medium sets the offered
// tymed.
void COleDataSource::add(CLIPFORMAT format, const FORMATETC* description, const STGMEDIUM& medium) {
    FORMATETC offered = description ? *description : platform::globalFormat(format);
    if (!description && medium.tymed != TYMED_NULL)
        offered.tymed = medium.tymed;
    if (format)
        offered.cfFormat = format;
    // One entry per format, aspect and medium type: caching the same combination twice frees the
    // first handle and keeps the second in its place.
    for (Entry& entry : m_entries)
        if (entry.format.cfFormat == offered.cfFormat && entry.format.dwAspect == offered.dwAspect &&
            entry.format.tymed == offered.tymed) {
            ::ReleaseStgMedium(&entry.medium);
            entry.medium = medium;
            return;
        }
    m_entries.push_back({offered, medium});
}

void COleDataSource::CacheGlobalData(CLIPFORMAT format, HGLOBAL data, FORMATETC* description) {
    STGMEDIUM medium{};
    medium.tymed = TYMED_HGLOBAL;
    medium.hGlobal = data;
    add(format, description, medium);
}
void COleDataSource::DelayRenderData(CLIPFORMAT format, FORMATETC* description) {
    add(format, description, {});
}

// Serves only requests that accept global memory; an override can handle other media. The medium
// is filled in only on success.
BOOL COleDataSource::OnRenderData(FORMATETC* format, STGMEDIUM* medium) {
    if (!(format->tymed & TYMED_HGLOBAL))
        return FALSE;
    HGLOBAL data = nullptr;
    if (!OnRenderGlobalData(format, &data))
        return FALSE;
    medium->tymed = TYMED_HGLOBAL;
    medium->hGlobal = data;
    return TRUE;
}

// Gives up the creator's reference in both outcomes. If OLE refuses the data and nobody else holds
// a reference, the source is deleted here, so callers need a reference of their own to use it
// afterwards.
void COleDataSource::SetClipboard() {
    if (SUCCEEDED(::OleSetClipboard(GetInterface())))
        clipboardSource = this;
    InternalRelease(); // the clipboard keeps it, or nobody does
}

COleDataSource* COleDataSource::GetClipboardOwner() {
    return clipboardSource && ::OleIsCurrentClipboard(clipboardSource->GetInterface()) == S_OK
               ? clipboardSource
               : nullptr;
}

void COleDataSource::FlushClipboard() {
    if (GetClipboardOwner())
        ::OleFlushClipboard();
}

// ---- reading ----------------------------------------------------------------------------------------------

void COleDataObject::Attach(IDataObject* data, BOOL autoRelease) {
    // With autoRelease the caller's reference passes to this object; without it the pointer is
    // only borrowed. Nothing is added to the count in either case.
    Release();
    m_lpDataObject = data;
    m_autoRelease = autoRelease;
}

IDataObject* COleDataObject::Detach() {
    m_formats.Release();
    m_autoRelease = false;
    return std::exchange(m_lpDataObject, nullptr);
}

void COleDataObject::Release() {
    // Read before Detach, which resets the flag.
    const bool owned = m_autoRelease;
    if (IDataObject* data = Detach(); data && owned)
        data->Release();
}

BOOL COleDataObject::AttachClipboard() {
    IDataObject* data = nullptr;
    if (FAILED(::OleGetClipboard(&data)))
        return FALSE;
    // OleGetClipboard returned a reference, which Attach takes over by its default autoRelease.
    Attach(data);
    return TRUE;
}

static FORMATETC askedFor(CLIPFORMAT format, const FORMATETC* description, DWORD media) {
    if (description)
        return *description;
    FORMATETC asked = platform::globalFormat(format);
    asked.tymed = media;
    return asked;
}

BOOL COleDataObject::IsDataAvailable(CLIPFORMAT format, FORMATETC* description) {
    FORMATETC asked = askedFor(format, description, DWORD(-1));
    return m_lpDataObject && m_lpDataObject->QueryGetData(&asked) == S_OK;
}

BOOL COleDataObject::GetData(CLIPFORMAT format, STGMEDIUM* medium, FORMATETC* description) {
    FORMATETC asked = askedFor(format, description, DWORD(-1));
    return m_lpDataObject && SUCCEEDED(m_lpDataObject->GetData(&asked, medium));
}

HGLOBAL COleDataObject::GetGlobalData(CLIPFORMAT format, FORMATETC* description) {
    FORMATETC asked = askedFor(format, description, TYMED_HGLOBAL);
    STGMEDIUM medium{};
    if (!GetData(format, &medium, &asked))
        return nullptr;
    // Without pUnkForRelease the memory is the receiver's and can be passed on as it is. Otherwise
    // the caller gets a copy and the medium is released. A medium of another kind, possible when
    // the description asks for it, yields null.
    if (medium.tymed == TYMED_HGLOBAL && !medium.pUnkForRelease)
        return medium.hGlobal;
    const HGLOBAL copy = medium.tymed == TYMED_HGLOBAL ? platform::copyGlobal(medium.hGlobal) : nullptr;
    ::ReleaseStgMedium(&medium);
    return copy;
}

void COleDataObject::BeginEnumFormats() {
    m_formats.Release();
    if (m_lpDataObject)
        m_lpDataObject->EnumFormatEtc(DATADIR_GET, &m_formats);
}

BOOL COleDataObject::GetNextFormat(FORMATETC* format) {
    return m_formats && m_formats->Next(1, format, nullptr) == S_OK;
}

// ---- drop targets -----------------------------------------------------------------------------------------

IMPLEMENT_DYNAMIC(COleDropTarget, CCmdTarget)

class COleDropTarget::Target : public platform::Object<IDropTarget> {
public:
    explicit Target(COleDropTarget& owner) : owner(&owner) {}
    COleDropTarget* owner; // null when it has gone

    HRESULT DragEnter(IDataObject* data, DWORD keys, POINTL point, DWORD* effect) override {
        return handle(effect, [&](COleDropTarget& target, CWnd* window) {
            // OLE passes the data only on entry and on the drop, so it is held for the DragOver
            // calls between.
            hold(data);
            const CPoint at = inside(window, point);
            // Scrolling goes first: while its result has DROPEFFECT_SCROLL, the target is not
            // asked about the data.
            const DROPEFFECT scrolling = target.OnDragScroll(window, keys, at);
            if (scrolling & DROPEFFECT_SCROLL)
                return scrolling;
            COleDataObject object;
            object.Attach(data, FALSE);
            return target.OnDragEnter(window, &object, keys, at);
        });
    }
    HRESULT DragOver(DWORD keys, POINTL point, DWORD* effect) override {
        return handle(effect, [&](COleDropTarget& target, CWnd* window) {
            const CPoint at = inside(window, point);
            const DROPEFFECT scrolling = target.OnDragScroll(window, keys, at);
            return scrolling & DROPEFFECT_SCROLL ? scrolling : over(target, window, keys, at);
        });
    }
    HRESULT DragLeave() override {
        DWORD none = 0;
        return handle(&none, [&](COleDropTarget& target, CWnd* window) {
            target.m_nTimerID = notScrolling;
            target.OnDragLeave(window);
            // Let go only after OnDragLeave, which may still read the data through m_lpDataObject.
            hold(nullptr);
            return DROPEFFECT_NONE;
        });
    }
    HRESULT Drop(IDataObject* data, DWORD keys, POINTL point, DWORD* effect) override {
        return handle(effect, [&](COleDropTarget& target, CWnd* window) {
            const DROPEFFECT allowed = *effect;
            const CPoint at = inside(window, point);
            target.m_nTimerID = notScrolling;
            hold(data);
            COleDataObject object;
            object.Attach(data, FALSE);
            // OnDragOver is asked once more at the drop point. If it wants DROPEFFECT_MOVE (2)
            // where the source allows only DROPEFFECT_COPY (1), 2 & 1 leaves DROPEFFECT_NONE.
            DROPEFFECT wanted = over(target, window, keys, at) & allowed;
            // OnDropEx may do the whole drop and report its effect. On -1 the choice falls to the
            // wanted effect: none means leaving without a drop, otherwise OnDrop runs and its
            // refusal becomes DROPEFFECT_NONE.
            const DROPEFFECT done = target.OnDropEx(window, &object, wanted, allowed, at);
            if (done != DROPEFFECT(-1))
                wanted = done;
            else if (wanted == DROPEFFECT_NONE)
                target.OnDragLeave(window);
            else if (!target.OnDrop(window, &object, wanted, at))
                wanted = DROPEFFECT_NONE;
            hold(nullptr);
            return wanted;
        });
    }

    static constexpr UINT notScrolling = 0xFFFF;

private:
    // The frame around each OLE call: it refuses once the owner is gone, finds the window, and
    // limits the answer to what the source allows.
    template <class Call>
    HRESULT handle(DWORD* effect, Call call) {
        if (!owner) {
            *effect = DROPEFFECT_NONE;
            return E_UNEXPECTED;
        }
        return platform::answer([&] {
            const CComPtr<Target> self(this); // the call may end the window and the target with it
            // The scroll flag passes the limit: with DROPEFFECT_COPY allowed, DROPEFFECT_MOVE |
            // DROPEFFECT_SCROLL becomes DROPEFFECT_SCROLL alone.
            const DWORD allowed = *effect;
            const DROPEFFECT wanted = call(*owner, CWnd::FromHandle(owner->m_hWnd));
            *effect = wanted & (allowed | DROPEFFECT_SCROLL);
            return S_OK;
        });
    }
    static CPoint inside(const CWnd* window, POINTL point) {
        CPoint result(point);
        if (window)
            window->ScreenToClient(&result);
        return result;
    }
    static DROPEFFECT over(COleDropTarget& target, CWnd* window, DWORD keys, CPoint point) {
        COleDataObject object;
        object.Attach(target.m_lpDataObject, FALSE);
        return target.OnDragOver(window, &object, keys, point);
    }
    // The counted reference is here; the owner's m_lpDataObject is a plain copy and must change
    // together with it. The owner is tested again because a handler called just before may have
    // destroyed it.
    void hold(IDataObject* data) {
        held = data;
        if (owner)
            owner->m_lpDataObject = data;
    }

    CComPtr<IDataObject> held;
};

COleDropTarget::COleDropTarget() : m_target(new Target(*this)) {}

COleDropTarget::~COleDropTarget() {
    // Revoking first ends OLE's calls for the window; clearing the owner then silences the Target
    // for anyone still holding it.
    COleDropTarget::Revoke();
    m_target->owner = nullptr;
}

BOOL COleDropTarget::Register(CWnd* window) {
    if (FAILED(::RegisterDragDrop(*window, m_target)))
        return FALSE;
    // Set only on success, so that Revoke undoes only a registration made here.
    m_hWnd = *window;
    return TRUE;
}

void COleDropTarget::Revoke() {
    if (const HWND window = std::exchange(m_hWnd, nullptr))
        ::RevokeDragDrop(window);
}

DROPEFFECT COleDropTarget::OnDragEnter(CWnd* window, COleDataObject* data, DWORD keys, CPoint point) {
    CView* const view = DYNAMIC_DOWNCAST(CView, window);
    return view ? view->OnDragEnter(data, keys, point) : DROPEFFECT_NONE;
}
DROPEFFECT COleDropTarget::OnDragOver(CWnd* window, COleDataObject* data, DWORD keys, CPoint point) {
    CView* const view = DYNAMIC_DOWNCAST(CView, window);
    return view ? view->OnDragOver(data, keys, point) : DROPEFFECT_NONE;
}
void COleDropTarget::OnDragLeave(CWnd* window) {
    if (CView* const view = DYNAMIC_DOWNCAST(CView, window))
        view->OnDragLeave();
}
BOOL COleDropTarget::OnDrop(CWnd* window, COleDataObject* data, DROPEFFECT effect, CPoint point) {
    CView* const view = DYNAMIC_DOWNCAST(CView, window);
    return view && view->OnDrop(data, effect, point);
}
// For a window that is not a view, -1 makes Drop go on to OnDrop.
DROPEFFECT COleDropTarget::OnDropEx(CWnd* window, COleDataObject* data, DROPEFFECT effect, DROPEFFECT effects,
                                    CPoint point) {
    CView* const view = DYNAMIC_DOWNCAST(CView, window);
    return view ? view->OnDropEx(data, effect, effects, point) : DROPEFFECT(-1);
}
DROPEFFECT COleDropTarget::OnDragScroll(CWnd* window, DWORD keys, CPoint point) {
    CView* const view = DYNAMIC_DOWNCAST(CView, window);
    return view ? view->OnDragScroll(keys, point) : DROPEFFECT_NONE;
}

// ---- drop sources -----------------------------------------------------------------------------------------

IMPLEMENT_DYNAMIC(COleDropSource, CCmdTarget)

class COleDropSource::Source : public platform::Object<IDropSource> {
public:
    explicit Source(COleDropSource& owner) : owner(&owner) {}
    COleDropSource* owner; // null when it has gone

    HRESULT QueryContinueDrag(BOOL escape, DWORD keys) override {
        return owner ? platform::answer([&] { return owner->QueryContinueDrag(escape, keys); })
                     : DRAGDROP_S_CANCEL;
    }
    HRESULT GiveFeedback(DWORD effect) override {
        return owner ? platform::answer([&] { return owner->GiveFeedback(effect); })
                     : DRAGDROP_S_USEDEFAULTCURSORS;
    }
};

COleDropSource::COleDropSource() : m_source(new Source(*this)) {}
COleDropSource::~COleDropSource() { m_source->owner = nullptr; }

// Waits for the press to become a drag. Leaving the start rectangle or holding for 200 ms begins
// it; a button message or Escape ends the wait without one.
BOOL COleDropSource::OnBeginDrag(CWnd* window) {
    constexpr UINT heldLongEnough = 200;
    const HWND capturing = window ? window->m_hWnd : ::GetActiveWindow();
    bool begun = false;
    // Without a window the timer message goes to the thread's queue, where the tracking sees it,
    // and the returned id is needed to stop it.
    const UINT_PTR timer = ::SetTimer(nullptr, 0, heldLongEnough, nullptr);
    platform::trackMouse(capturing, [&](const MSG& message) {
        const bool button = message.message != WM_MOUSEMOVE && message.message != WM_MOUSEWHEEL &&
                            isMouseMessage(message.message);
        if (button || (message.message == WM_KEYDOWN && message.wParam == WPARAM(VK_ESCAPE)))
            return false;
        begun = message.message == WM_TIMER || !m_rectStartDrag.PtInRect(message.pt);
        return !begun;
    });
    ::KillTimer(nullptr, timer);
    return begun;
}

// Cancelling goes before dropping. In a left drag, keys with MK_LBUTTON (1) go on, 0 drops, and
// MK_LBUTTON | MK_RBUTTON (3) cancels.
SCODE COleDropSource::QueryContinueDrag(BOOL escape, DWORD keys) {
    if (escape || (keys & m_dwButtonCancel))
        return DRAGDROP_S_CANCEL;
    return keys & m_dwButtonDrop ? S_OK : DRAGDROP_S_DROP;
}

SCODE COleDropSource::GiveFeedback(DROPEFFECT) { return DRAGDROP_S_USEDEFAULTCURSORS; }

DROPEFFECT COleDataSource::DoDragDrop(DWORD effects, LPCRECT startDrag, COleDropSource* source) {
    COleDropSource plain;
    if (!source)
        source = &plain;
    if (!startDrag) {
        constexpr int nearby = 2; // allows for small movements of the hand
        CPoint point;
        ::GetCursorPos(&point);
        // In screen coordinates, like the point of a message. From (100, 100) the rectangle runs
        // from 98 to 103 with the far edge outside, so 102 still waits and 103 starts the drag.
        source->m_rectStartDrag = CRect(point, CSize(1, 1));
        source->m_rectStartDrag.InflateRect(nearby, nearby);
    } else {
        source->m_rectStartDrag = *startDrag;
    }
    // A right drag needs the right button down and the left one up; everything else counts as a
    // left drag. The other button then cancels.
    source->m_dwButtonDrop =
        ::GetKeyState(VK_RBUTTON) < 0 && ::GetKeyState(VK_LBUTTON) >= 0 ? MK_RBUTTON : MK_LBUTTON;
    source->m_dwButtonCancel = source->m_dwButtonDrop == MK_LBUTTON ? MK_RBUTTON : MK_LBUTTON;
    // A rectangle of four zeros skips the wait and starts the drag at once.
    source->m_bDragStarted = source->m_rectStartDrag.IsRectNull() || source->OnBeginDrag(AfxGetMainWnd());
    DWORD effect = DROPEFFECT_NONE;
    if (source->m_bDragStarted)
        ::DoDragDrop(GetInterface(), source->m_source, effects, &effect);
    return effect;
}
