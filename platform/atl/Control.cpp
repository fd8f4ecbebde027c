// What a control does when its container activates, places, draws and closes it.
#include "platform/atl/Control.h"
#include "platform/com/Texts.h"
#include "platform/core/Machine.h"
#include "platform/gdi/Context.h"

// ---- ambient properties -----------------------------------------------------------------------------------

HRESULT CComControlBase::GetAmbientProperty(DISPID property, VARIANT& value) {
    // Fails when no container has offered its properties. The functions below then leave the
    // caller's variable alone, so a default set beforehand stays in force.
    return m_spAmbientDispatch ? platform::getProperty(m_spAmbientDispatch, property, &value) : E_FAIL;
}

HRESULT CComControlBase::GetAmbientUserMode(BOOL& userMode) {
    CComVariant value;
    const HRESULT done = GetAmbientProperty(DISPID_AMBIENT_USERMODE, value);
    // A value of any other type than VT_BOOL counts as false.
    if (SUCCEEDED(done))
        userMode = value.vt == VT_BOOL && value.boolVal;
    return done;
}

HRESULT CComControlBase::GetAmbientNumber(DISPID property, DWORD& number) {
    CComVariant value;
    HRESULT done = GetAmbientProperty(property, value);
    // A number such as 0x80000005 is negative as an I4, and ChangeType would refuse it as an
    // overflow. It is therefore read without conversion.
    if (SUCCEEDED(done) && value.vt != VT_UI4 && value.vt != VT_I4) // I4: the same bits
        done = value.ChangeType(VT_UI4);
    if (SUCCEEDED(done))
        number = value.ulVal;
    return done;
}

HRESULT CComControlBase::SetClientSite(IOleClientSite* site) {
    // The in-place site belonged to the former container. InPlaceActivate asks the new one when it
    // needs it. A null site clears all three pointers.
    m_spInPlaceSite.Release();
    m_spClientSite = site;
    m_spAmbientDispatch = site;
    return S_OK;
}

// ---- size and place ---------------------------------------------------------------------------------------

HRESULT CComControlBase::SetExtent(DWORD aspect, SIZEL* size) {
    if (aspect != DVASPECT_CONTENT)
        return DV_E_DVASPECT;
    if (!size)
        return E_POINTER;
    // The window isn't resized here. The container does that through SetObjectRects.
    if (m_sizeExtent.cx != size->cx || m_sizeExtent.cy != size->cy) {
        m_sizeExtent = *size;
        FireViewChange();
    }
    return S_OK;
}

HRESULT CComControlBase::GetExtent(DWORD aspect, SIZEL* size) {
    if (!size)
        return E_POINTER;
    if (aspect != DVASPECT_CONTENT)
        return DV_E_DVASPECT;
    *size = m_sizeExtent;
    return S_OK;
}

HRESULT CComControlBase::SetObjectRects(const RECT* place, const RECT*) {
    if (!place)
        return E_POINTER;
    // Kept even without a window, because activation and the property dialog use it later.
    m_rcPos = *place;
    if (m_hWndCD)
        SetWindowPos(m_hWndCD, nullptr, place->left, place->top, place->right - place->left,
                     place->bottom - place->top, SWP_NOZORDER | SWP_NOACTIVATE);
    return S_OK;
}

// ---- activation -------------------------------------------------------------------------------------------

bool CComControlBase::HasFocus() const {
    const HWND focus = GetFocus();
    // A child window with the focus counts as the control's own, so moving between its fields is
    // no loss of focus.
    return m_hWndCD && focus && (focus == m_hWndCD || IsChild(m_hWndCD, focus));
}

// Every call to the site may re-enter and deactivate the control, so the state is checked again after each.
HRESULT CComControlBase::InPlaceActivate(LONG verb) {
    // Without a container there is nowhere to activate, which isn't treated as an error.
    if (!m_spClientSite)
        return S_OK;
    // The container may drop its last reference during one of the calls below. This one keeps the
    // object alive until the function returns.
    const CComPtr<IUnknown> hold = query<IUnknown>();
    if (!m_spInPlaceSite)
        m_spInPlaceSite = CComQIPtr<IOleInPlaceSite>(m_spClientSite);
    // A copy, because Close or SetClientSite may release the member during a call to the site.
    const CComPtr<IOleInPlaceSite> site = m_spInPlaceSite;
    if (!site)
        return E_FAIL;

    if (!m_bInPlaceActive) {
        if (site->CanInPlaceActivate() != S_OK)
            return E_FAIL;
        // Set before the site is told: a nested activation then doesn't announce itself again, and
        // a nested deactivation can clear the flag, which the check below notices.
        m_bInPlaceActive = true;
        site->OnInPlaceActivate();
    }
    HWND parent = nullptr;
    CComPtr<IOleInPlaceFrame> frame;
    CComPtr<IOleInPlaceUIWindow> document;
    RECT clip{};
    OLEINPLACEFRAMEINFO info{.cb = sizeof info};
    if (!m_bInPlaceActive || FAILED(site->GetWindow(&parent)) ||
        FAILED(site->GetWindowContext(&frame, &document, &m_rcPos, &clip, &info)))
        return E_FAIL;

    // A control that Hide has hidden still has its window and only needs to show it.
    if (m_hWndCD) {
        ShowWindow(m_hWndCD, SW_SHOW);
    } else if (!CreateControlWindow(parent, m_rcPos)) {
        // The site has already heard of the activation, so it is taken back before failure is
        // reported.
        m_bInPlaceActive = false;
        site->OnInPlaceDeactivate();
        return E_FAIL;
    }
    // A window that existed before is still at its former place. This moves it to the one that the
    // container has just named.
    const RECT place = m_rcPos;
    SetObjectRects(&place, &clip);

    // Other verbs, such as OLEIVERB_SHOW, leave the control visible without taking over the focus.
    if (m_bInPlaceActive && (verb == OLEIVERB_UIACTIVATE || verb == OLEIVERB_PRIMARY))
        UIActivate(frame, document);
    if (m_spClientSite)
        m_spClientSite->ShowObject();
    return S_OK;
}

// Positive verbs are a class's own. One that it doesn't have stands for the primary verb.
HRESULT CComControlBase::DoUnknownVerb(LONG verb) {
    if (verb < 0)
        return E_INVALIDARG;
    // Verb 3 of a class without it, for example, activates the control as the primary verb would
    // and then returns a success code that says the verb was unknown. Negative verbs are refused
    // above.
    const HRESULT done = InPlaceActivate(OLEIVERB_PRIMARY);
    return FAILED(done) ? done : OLEOBJ_S_INVALIDVERB;
}

void CComControlBase::UIActivate(IOleInPlaceFrame* frame, IOleInPlaceUIWindow* document) {
    if (!m_bUIActive) {
        // Set first, because SetFocus below leads to OnSetFocus, which asks for the same verb
        // again. The nested call then skips this block and the site is told once.
        m_bUIActive = true;
        m_spInPlaceSite->OnUIActivate();
        const CComPtr<IOleInPlaceActiveObject> active = query<IOleInPlaceActiveObject>();
        if (m_bUIActive && frame)
            frame->SetActiveObject(active, nullptr);
        if (m_bUIActive && document)
            document->SetActiveObject(active, nullptr);
    }
    // Also done when the control was already active. HasFocus prevents the focus from being pulled
    // out of a child window.
    if (m_bUIActive && m_hWndCD && !HasFocus())
        SetFocus(m_hWndCD);
}

HRESULT CComControlBase::InPlaceDeactivate() {
    if (!m_bInPlaceActive)
        return S_OK;
    const CComPtr<IUnknown> hold = query<IUnknown>();
    // Called through the object's own interface, so that what the class exposes there is what
    // runs.
    if (m_bUIActive)
        if (const CComPtr<IOleInPlaceObject> self = query<IOleInPlaceObject>())
            self->UIDeactivate();
    // Cleared before the window is destroyed: the messages that this causes then find the control
    // inactive, and OnKillFocus doesn't report to the site.
    m_bInPlaceActive = false;
    if (m_hWndCD)
        DestroyWindow(m_hWndCD);
    if (const CComPtr<IOleInPlaceSite> site = m_spInPlaceSite)
        site->OnInPlaceDeactivate();
    return S_OK;
}

HRESULT CComControlBase::UIDeactivate() {
    if (!m_bUIActive)
        return S_OK;
    // Cleared first, so that a nested call from the container returns at once.
    m_bUIActive = false;
    const CComPtr<IOleInPlaceSite> site = m_spInPlaceSite;
    if (!site)
        return S_OK;
    CComPtr<IOleInPlaceFrame> frame;
    CComPtr<IOleInPlaceUIWindow> document;
    RECT place{}, clip{};
    OLEINPLACEFRAMEINFO info{.cb = sizeof info};
    // The result needs no check, since frame and document stay null on failure and are tested
    // below. The rectangles are not used, and m_rcPos keeps its value.
    site->GetWindowContext(&frame, &document, &place, &clip, &info);
    if (document)
        document->SetActiveObject(nullptr, nullptr);
    if (frame)
        frame->SetActiveObject(nullptr, nullptr);
    // FALSE says that the control has nothing to undo.
    site->OnUIDeactivate(FALSE);
    return S_OK;
}

HRESULT CComControlBase::Hide() {
    const CComPtr<IUnknown> hold = query<IUnknown>();
    // Only the active user interface ends here. The control stays active in place and keeps its
    // window, which InPlaceActivate shows again.
    if (const CComPtr<IOleInPlaceObject> self = query<IOleInPlaceObject>())
        self->UIDeactivate();
    if (m_hWndCD)
        ShowWindow(m_hWndCD, SW_HIDE);
    return S_OK;
}

HRESULT CComControlBase::Close() {
    const CComPtr<IUnknown> hold = query<IUnknown>();
    // The container hears that the window goes while there still is one.
    if (m_hWndCD && m_spClientSite)
        m_spClientSite->OnShowWindow(FALSE);
    if (m_bInPlaceActive)
        if (const CComPtr<IOleInPlaceObject> self = query<IOleInPlaceObject>())
            self->InPlaceDeactivate();
    // Released only now, because InPlaceDeactivate needs it to tell the site. The advise sinks are
    // told last, when the control is already inactive.
    m_spInPlaceSite.Release();
    SendOnClose();
    return S_OK;
}

// ---- drawing ----------------------------------------------------------------------------------------------

HRESULT CComControlBase::Draw(DWORD aspect, LONG index, HDC target, HDC context, const RECT* bounds,
                              const RECT* windowBounds) {
    if (aspect != DVASPECT_CONTENT)
        return DV_E_DVASPECT;
    if (!context || !bounds)
        return E_INVALIDARG;
    // The control draws in pixels, whatever origins the container has set.
    RECT place = *bounds;
    // Converted while the container's origins are still in force. With a viewport origin of (100,
    // 50) in MM_TEXT, the bounds (0, 0, 200, 80) become (100, 50, 300, 130), which is the same
    // spot once the origins are zero.
    LPtoDP(context, reinterpret_cast<POINT*>(&place), 2);
    // Restoring this state also undoes what OnDraw leaves selected in the context.
    const int saved = SaveDC(context);
    SetWindowOrgEx(context, 0, 0, nullptr);
    SetViewportOrgEx(context, 0, 0, nullptr);
    ATL_DRAWINFO info{sizeof info, aspect, index, target, context, &place, windowBounds};
    const HRESULT done = OnDraw(info);
    RestoreDC(context, saved);
    return done;
}

LRESULT CComControlBase::OnPaint(UINT, WPARAM wParam, LPARAM, BOOL&) {
    RECT client{};
    GetClientRect(m_hWndCD, &client);
    const auto draw = [&](HDC context) {
        ATL_DRAWINFO info{sizeof info, DVASPECT_CONTENT, -1, nullptr, context, &client, nullptr};
        OnDraw(info);
    };
    // A sender that passes its own context gets the picture there, without BeginPaint and
    // EndPaint, which would use the window's.
    if (wParam) {
        draw(reinterpret_cast<HDC>(wParam));
        return 0;
    }
    PAINTSTRUCT paint;
    // EndPaint has to get the same window as BeginPaint, even if drawing changes the member.
    const HWND window = m_hWndCD;
    if (const HDC context = BeginPaint(window, &paint)) {
        draw(context);
        EndPaint(window, &paint);
    }
    return 0;
}

HRESULT CComControlBase::FireViewChange() {
    // With a window, Windows asks for a new picture through WM_PAINT. Without one the container
    // shows the picture, so it has to be told to draw again.
    if (m_hWndCD)
        InvalidateRect(m_hWndCD, nullptr, TRUE);
    else if (m_spAdviseSink)
        m_spAdviseSink->OnViewChange(DVASPECT_CONTENT, -1);
    return S_OK;
}

// ---- focus ------------------------------------------------------------------------------------------------

LRESULT CComControlBase::OnSetFocus(UINT, WPARAM, LPARAM, BOOL& handled) {
    // Lets the message go on to the window's other handling.
    handled = FALSE;
    if (!m_bInPlaceActive)
        return 1;
    // However the focus arrived, the control's user interface becomes active with it. The
    // container may deactivate the control during the call, so the state is checked again before
    // the site is told.
    if (const CComPtr<IOleObject> self = query<IOleObject>())
        self->DoVerb(OLEIVERB_UIACTIVATE, nullptr, m_spClientSite, 0, m_hWndCD, &m_rcPos);
    const CComQIPtr<IOleControlSite> site(m_spClientSite);
    if (m_bInPlaceActive && site)
        site->OnFocus(TRUE);
    return 1;
}

LRESULT CComControlBase::OnKillFocus(UINT, WPARAM, LPARAM, BOOL& handled) {
    handled = FALSE;
    const CComQIPtr<IOleControlSite> site(m_spClientSite);
    // The site hears of the loss only when the focus has left the control and its child windows.
    if (m_bInPlaceActive && site && !HasFocus())
        site->OnFocus(FALSE);
    return 1;
}

LRESULT CComControlBase::OnMouseActivate(UINT, WPARAM, LPARAM, BOOL& handled) {
    handled = FALSE;
    // A container that doesn't say counts as running. While a form is being designed, a click must
    // not activate the control.
    BOOL userMode = TRUE;
    GetAmbientUserMode(userMode);
    if (userMode && m_bInPlaceActive && !HasFocus())
        if (const CComPtr<IOleObject> self = query<IOleObject>())
            self->DoVerb(OLEIVERB_UIACTIVATE, nullptr, m_spClientSite, 0, m_hWndCD, &m_rcPos);
    return 1;
}

// Keys that the control doesn't handle are offered to its site.
HRESULT CComControlBase::TranslateAccelerator(MSG* message) {
    if (!message)
        return E_POINTER;
    HRESULT result = S_OK;
    // When the control claims the key, its own result is returned and the site isn't asked.
    if (PreTranslateAccelerator(message, result))
        return result;
    const CComQIPtr<IOleControlSite> site(m_spClientSite);
    // S_FALSE tells the caller that the key is still unhandled.
    if (!site)
        return S_FALSE;
    // One bit for each key held down, for which GetKeyState returns a negative number. Ctrl and
    // Shift together give 3.
    DWORD modifiers = 0;
    for (const auto& [key, flag] :
         {std::pair(VK_SHIFT, 1u), std::pair(VK_CONTROL, 2u), std::pair(VK_MENU, 4u)})
        if (GetKeyState(key) < 0)
            modifiers |= flag;
    return site->TranslateAccelerator(message, modifiers);
}

// ---- the rest ---------------------------------------------------------------------------------------------

HRESULT CComControlBase::ShowProperties(HWND parent) {
    const CComPtr<ISpecifyPropertyPages> specify = query<ISpecifyPropertyPages>();
    CAUUID pages{};
    if (!specify || FAILED(specify->GetPages(&pages)))
        return E_FAIL;
    LPOLESTR title = nullptr;
    // If this fails the title stays null, which CoTaskMemFree accepts as well.
    if (const CComPtr<IOleObject> self = query<IOleObject>())
        self->GetUserType(0, &title);
    // Needs no reference of its own, since `specify` holds the object until the dialog has been
    // closed.
    IUnknown* object = specify;
    const HRESULT done =
        OleCreatePropertyFrame(parent, UINT(m_rcPos.left), UINT(m_rcPos.top), title, 1, &object, pages.cElems,
                               pages.pElems, LOCALE_USER_DEFAULT, 0, nullptr);
    CoTaskMemFree(title);
    CoTaskMemFree(pages.pElems);
    return done;
}

// Does in one call what a container otherwise does in several: site, sinks and status. `events` is
// null for a control without events.
HRESULT CComControlBase::QuickActivate(QACONTAINER* container, QACONTROL* control, REFCLSID clsid,
                                       const IID* events) {
    if (!container || !control)
        return E_POINTER;
    SetClientSite(container->pClientSite);
    if (container->pAdviseSink)
        m_spAdviseSink = container->pAdviseSink;
    const CComPtr<IUnknown> self = query<IUnknown>();
    // Zero tells the container that no connection was made. A failed connection doesn't make the
    // whole call fail.
    control->dwPropNotifyCookie = control->dwEventCookie = 0;
    if (container->pPropertyNotifySink)
        AtlAdvise(self, container->pPropertyNotifySink, IID_IPropertyNotifySink,
                  &control->dwPropNotifyCookie);
    if (container->pUnkEventSink && events)
        AtlAdvise(self, container->pUnkEventSink, *events, &control->dwEventCookie);
    control->dwViewStatus = VIEWSTATUS_OPAQUE;
    control->dwPointerActivationPolicy = 0;
    return platform::miscStatus(clsid, DVASPECT_CONTENT, &control->dwMiscStatus);
}

void CComControlBase::SendOnClose() {
    // Walks a copy, since a sink may disconnect while it is being told. The cast relies on the
    // array holding IAdviseSink pointers only.
    for (const auto& sink : m_adviseSinks.copy())
        if (sink)
            static_cast<IAdviseSink*>(sink.p)->OnClose();
}

namespace platform {
namespace {

// `subKey` begins with a backslash, or is empty for the class's own key, whose value is the
// class's name.
std::u16string classValue(REFCLSID clsid, const std::u16string& subKey) {
    return classesValue(u"CLSID\\" + guidText(clsid) + subKey);
}

} // namespace

// An inch has 2540 hundredths of a millimetre. At 96 dpi, 100 pixels give 2646, because MulDiv
// rounds to the nearest number; its wide intermediate product also avoids an overflow.
SIZE himetricFromPixels(SIZE pixels) {
    const int dpi = machine().dpi;
    return {MulDiv(pixels.cx, 2540, dpi), MulDiv(pixels.cy, 2540, dpi)};
}

HRESULT miscStatus(REFCLSID clsid, DWORD aspect, DWORD* status) {
    if (!status)
        return E_POINTER;
    // The aspect's own key comes before the class's default.
    std::u16string text = classValue(clsid, u"\\MiscStatus\\" + fromUtf8(std::to_string(aspect)));
    // For DVASPECT_CONTENT the key MiscStatus\1 has been tried by now. If this one has no value
    // either, the status is 0 and the call still succeeds.
    if (text.empty())
        text = classValue(clsid, u"\\MiscStatus");
    *status = DWORD(std::strtoul(toUtf8(text).c_str(), nullptr, 10));
    return S_OK;
}

// The text belongs to the caller, who frees it with CoTaskMemFree as ShowProperties does.
HRESULT userType(REFCLSID clsid, LPOLESTR* name) {
    if (!name)
        return E_POINTER;
    *name = taskText(classValue(clsid, u""));
    return *name ? S_OK : E_OUTOFMEMORY;
}

} // namespace platform
