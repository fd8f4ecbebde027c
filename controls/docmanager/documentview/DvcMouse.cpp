// The mouse on the headers: hovering, tips, clicks, and pages that are dragged across them.
#include "controls/docmanager/documentview/Dvc.h"

#include "controls/docmanager/documentview/ResourceIds.h"
#include "frame/pages/PagesDataSource.h"

constexpr LogChannel traceChannel = LogChannel::DocumentView;

// ---- hovering ---------------------------------------------------------------------------------------------

LRESULT CDvc::OnMouseMove(UINT uMsg, WPARAM wParam, LPARAM point, BOOL& bHandled) {
    FollowPointer(CPoint(point));
    return 0;
}

// Serves mouse moves and drags alike. TME_LEAVE yields one WM_MOUSELEAVE and is then spent, so it
// is requested again each time; if the pointer is already outside, the message comes at once and
// clears the hot part.
void CDvc::FollowPointer(POINT point) {
    TRACKMOUSEEVENT track{sizeof track, TME_LEAVE, m_hWnd};
    TrackMouseEvent(&track);
    SetHotPart(HitTest(point));
}

LRESULT CDvc::OnMouseLeave(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    SetHotPart({});
    return 0;
}

void CDvc::SetHotPart(const DVCHITINFO& hit) {
    // A move within the same part ends here, without a repaint or a change to the tip.
    if (hit == m_hitHot)
        return;
    // The new part is stored before either header is invalidated. Going from header 0 to header 1
    // repaints both, so that the old one loses its highlight.
    InvalidateHeader(std::exchange(m_hitHot, hit).lIndex);
    InvalidateHeader(hit.lIndex);
    // A title gets an empty rectangle, in which no tip can appear.
    AdjustToolTip(hit.nPart == DVC_IS_SELECT ? CRect(0, 0, 0, 0) : GetRects(hit), hit.nPart);
}

// ---- the tip: one tool, which moves to the button under the pointer ---------------------------------------

void CDvc::CreateToolTip() {
    if (!m_wndToolTip.Create(TOOLTIPS_CLASSW, nullptr, nullptr, nullptr, TTS_ALWAYSTIP))
        return;
    m_wndToolTip.SetWindowPos(HWND_TOPMOST, 0, 0, 0, 0,
                              SWP_NOMOVE | SWP_NOSIZE | SWP_NOREDRAW | SWP_NOACTIVATE);
    // TTF_SUBCLASS lets the tip watch this window's mouse messages by itself. The rectangle starts
    // empty, and the text is fetched on demand through OnGetDispInfo.
    TOOLINFO tool{
        .cbSize = sizeof tool, .uFlags = TTF_SUBCLASS, .hwnd = m_hWnd, .lpszText = LPSTR_TEXTCALLBACKW};
    m_wndToolTip.SendMessage(TTM_ADDTOOLW, 0, LPARAM(&tool));
}

void CDvc::AdjustToolTip(const RECT& rect, LPARAM part) {
    TOOLINFO tool{.cbSize = sizeof tool, .hwnd = m_hWnd};
    if (!m_wndToolTip.m_hWnd || !m_wndToolTip.SendMessage(TTM_GETTOOLINFOW, 0, LPARAM(&tool)))
        return;
    tool.rect = rect;
    tool.lParam = part;
    // TTM_SETTOOLINFOW sets the text as well, so the callback marker has to be given again.
    tool.lpszText = LPSTR_TEXTCALLBACKW;
    m_wndToolTip.SendMessage(TTM_SETTOOLINFOW, 0, LPARAM(&tool));
}

LRESULT CDvc::OnGetDispInfo(int idCtrl, NMHDR* pNMHDR, BOOL& bHandled) {
    // Makes LoadString look in this module's resources and not in those of the host application.
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    NMTTDISPINFOW& info = *reinterpret_cast<NMTTDISPINFOW*>(pNMHDR);
    if (info.lParam != DVC_IS_DROP && info.lParam != DVC_IS_CLOSE)
        return 0;
    CString text;
    text.LoadString(info.lParam == DVC_IS_DROP ? IDS_DVC_DROPTIP : IDS_DVC_CLOSETIP);
    // Cuts a longer text to 79 characters and the terminating null.
    lstrcpynW(info.szText, text, int(std::size(info.szText)));
    return 0;
}

// ---- clicking ---------------------------------------------------------------------------------------------

LRESULT CDvc::OnLButtonDown(UINT uMsg, WPARAM wParam, LPARAM point, BOOL& bHandled) {
    // While a press is under way, another one must not replace the part that OnLButtonUp compares
    // with.
    if (GetCapture() == m_hWnd)
        return 0;
    m_hitPressed = HitTest(CPoint(point));
    if (m_hitPressed.lIndex >= 0) {
        SetCapture();
        InvalidateHeader(m_hitPressed.lIndex);
    }
    return 0;
}

LRESULT CDvc::OnLButtonUp(UINT uMsg, WPARAM wParam, LPARAM point, BOOL& bHandled) {
    // Cleared before the capture test, so that a press whose capture was lost leaves nothing
    // behind.
    const DVCHITINFO pressed = std::exchange(m_hitPressed, {});
    if (GetCapture() != m_hWnd)
        return 0;
    ReleaseCapture();
    InvalidateHeader(pressed.lIndex);
    const EntryRef entry = GetEntry(pressed.lIndex);
    // Header and part must both match: pressing the close button of header 2 and letting go on its
    // title does nothing.
    if (!entry || HitTest(CPoint(point)) != pressed)
        return 0;
    switch (pressed.nPart) {
    case DVC_IS_SELECT:
        entry->spDocument->put_Active(VARIANT_TRUE);
        break;
    case DVC_IS_DROP:
        Activate(pressed.lIndex);
        break;
    case DVC_IS_CLOSE:
        Fire_CloseDocument(pressed.lIndex, entry->spDocument);
    }
    return 0;
}

// ---- dragged pages: the window gets no mouse messages meanwhile -------------------------------------------

HRESULT CDvc::DragEnter(IDataObject* pDataObject, DWORD grfKeyState, POINTL pt, DWORD* pdwEffect) {
    if (!pDataObject || !pdwEffect) {
        TRACE_MESSAGE(Error, "Dvc.DragEnter: invalid parameter!");
        return E_POINTER;
    }
    // The test is for S_OK because S_FALSE, which means no, would also pass SUCCEEDED.
    // DROPEFFECT_SCROLL promises neither copy nor move; it tells DragOver that pages are being
    // dragged.
    FORMATETC pages{GetRunPagesClipFormat(), nullptr, DVASPECT_CONTENT, -1, TYMED_HGLOBAL};
    *pdwEffect = m_dwDropEffect =
        pDataObject->QueryGetData(&pages) == S_OK ? DROPEFFECT_SCROLL : DROPEFFECT_NONE;
    return S_OK;
}

HRESULT CDvc::DragOver(DWORD grfKeyState, POINTL pt, DWORD* pdwEffect) {
    if (!pdwEffect)
        return E_POINTER;
    *pdwEffect = m_dwDropEffect;
    if (m_dwDropEffect != DROPEFFECT_NONE) {
        // OLE passes screen coordinates, while HitTest works with client ones. Hovering over a
        // header during a drag is enough to do what its drop button does on a click.
        POINT point{pt.x, pt.y};
        ScreenToClient(&point);
        Activate(HitTest(point).lIndex);
        FollowPointer(point);
    }
    return S_OK;
}

HRESULT CDvc::DragLeave() {
    m_dwDropEffect = DROPEFFECT_NONE;
    // DragLeave brings no position, so the cursor is asked for it.
    POINT point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    FollowPointer(point); // a drag that ends on a header leaves the pointer there
    return S_OK;
}

// A header takes no pages: every drop is answered with DROPEFFECT_NONE, which tells the source
// that nothing was copied or moved. The stored effect is reset as well, since OLE doesn't call
// DragLeave after a drop.
HRESULT CDvc::Drop(IDataObject* pDataObject, DWORD grfKeyState, POINTL pt, DWORD* pdwEffect) {
    if (!pdwEffect) {
        TRACE_MESSAGE(Error, "Dvc.Drop: invalid parameter!");
        return E_POINTER;
    }
    *pdwEffect = m_dwDropEffect = DROPEFFECT_NONE;
    return S_OK;
}
