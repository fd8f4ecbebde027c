/*
 * Forwards drag events to the notifier, provided that one is set and the window still exists, and
 * decides when a drag near the window's edge scrolls. OnDragScroll asks the notifier whether edge
 * scrolling is wanted, has FindScrollCode turn the pointer's place into a direction code, and
 * paces the steps by the tick count. The last code stays in m_nTimerID, which IsScrolling reads
 * too.
 */
#include "frame/pages/VisualDropTarget.h"

#include "frame/control/TraceScope.h"
#include "frame/pages/ResourceIds.h"
#include "platform/mfc/App.h"
#include "platform/user/Resource.h"

#include <algorithm>

namespace {

constexpr LogChannel traceChannel = LogChannel::Thumbnails;
constexpr BYTE noDirection = 0xFF;
constexpr WORD noScroll = MAKEWORD(noDirection, noDirection);

} // namespace

BOOL ScrollDuringDrag(CWnd& window, WORD code, BOOL scroll) {
    const auto scrollBar = [&](int nBar, UINT nMessage, UINT nCode) {
        SCROLLINFO bar{.cbSize = sizeof bar, .fMask = SIF_ALL};
        window.GetScrollInfo(nBar, &bar);
        // The last position that still fills the page: a range of 0 to 99 with a page of 20 ends
        // at 80. A page of 0 gives nMax itself.
        const int nLast = bar.nMax - std::max(int(bar.nPage) - 1, 0);
        // 0xFF, no direction, is greater than SB_LINEDOWN and so drops out here.
        if (nCode > SB_LINEDOWN || (nCode == SB_LINEUP ? bar.nPos <= bar.nMin : bar.nPos >= nLast))
            return false;
        if (scroll)
            window.SendMessage(nMessage, nCode);
        return true;
    };
    // Both bars are asked before the results are joined; a short-circuit would skip the vertical
    // one in a corner.
    const bool bHorizontal = scrollBar(SB_HORZ, WM_HSCROLL, LOBYTE(code));
    const bool bVertical = scrollBar(SB_VERT, WM_VSCROLL, HIBYTE(code));
    return bHorizontal || bVertical;
}

void SetPageDragCursor(DROPEFFECT effect, bool bSeveralPages) {
    // Makes AfxFindResourceHandle search this module's resources for the cursors.
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    if (!(effect & (DROPEFFECT_COPY | DROPEFFECT_MOVE))) {
        SetCursor(LoadCursorW(nullptr, IDC_NO));
        return;
    }
    const int nCopy = bSeveralPages ? IDC_COPYPAGES : IDC_COPYPAGE;
    const int nMove = bSeveralPages ? IDC_MOVEPAGES : IDC_MOVEPAGE;
    const LPCWSTR name = MAKEINTRESOURCE(effect & DROPEFFECT_COPY ? nCopy : nMove);
    SetCursor(LoadCursorW(AfxFindResourceHandle(name, RT_GROUP_CURSOR), name));
}

void CVisualDropTarget::SetDropTargetNotifier(CDropTargetNotifier* notifier) {
    TRACE_MESSAGE(Detail, "VisualDropTarget.SetDropTargetNotifier.");
    m_pNotifier = notifier;
}

DROPEFFECT CVisualDropTarget::OnDragEnter(CWnd* window, COleDataObject* data, DWORD keys, CPoint point) {
    TRACE_MESSAGE(Detail, "VisualDropTarget.OnDragEnter.");
    return CanForward(window) ? m_pNotifier->OnDragEnter(data, keys, point) : DROPEFFECT_NONE;
}

DROPEFFECT CVisualDropTarget::OnDragOver(CWnd* window, COleDataObject* data, DWORD keys, CPoint point) {
    TRACE_MESSAGE(Detail, "VisualDropTarget.OnDragOver.");
    return CanForward(window) ? m_pNotifier->OnDragOver(data, keys, point) : DROPEFFECT_NONE;
}

void CVisualDropTarget::OnDragLeave(CWnd* window) {
    TRACE_MESSAGE(Detail, "VisualDropTarget.OnDragLeave.");
    if (CanForward(window))
        m_pNotifier->OnDragLeave();
}

BOOL CVisualDropTarget::OnDrop(CWnd* window, COleDataObject* data, DROPEFFECT effect, CPoint point) {
    TRACE_MESSAGE(Detail, "VisualDropTarget.OnDrop.");
    return CanForward(window) ? m_pNotifier->OnDrop(data, effect, point) : FALSE;
}

DROPEFFECT CVisualDropTarget::OnDropEx(CWnd* window, COleDataObject* data, DROPEFFECT effect,
                                       DROPEFFECT effects, CPoint point) {
    TRACE_MESSAGE(Detail, "VisualDropTarget.OnDropEx.");
    return CanForward(window) ? m_pNotifier->OnDropEx(data, effect, effects, point) : DROPEFFECT_NONE;
}

WORD CVisualDropTarget::FindScrollCode(CWnd& window, CPoint point) {
    CRect client;
    window.GetClientRect(&client);
    CRect inner = client;
    inner.DeflateRect(nScrollInset, nScrollInset);
    // Only the band of nScrollInset pixels inside the client edge scrolls; a point outside the
    // client area does not.
    if (!client.PtInRect(point) || inner.PtInRect(point))
        return noScroll;
    // The right edge alone gives 0xFF01. The upper left corner gives 0, so 0 is a real direction
    // and can't stand for "none".
    const BYTE horizontal = point.x < inner.left     ? SB_LINELEFT
                            : point.x >= inner.right ? SB_LINERIGHT
                                                     : noDirection;
    const BYTE vertical = point.y < inner.top       ? SB_LINEUP
                          : point.y >= inner.bottom ? SB_LINEDOWN
                                                    : noDirection;
    const WORD code = MAKEWORD(horizontal, vertical);
    return m_pNotifier->OnScrollDragDrop(code, FALSE) ? code : noScroll;
}

// While the view scrolls nothing can be dropped: it gets a drag-leave now and a drag-enter afterwards.
DROPEFFECT CVisualDropTarget::OnDragScroll(CWnd* window, DWORD keys, CPoint point) {
    if (!CanForward(window))
        return DROPEFFECT_NONE;
    const DROPEFFECT answer = m_pNotifier->OnDragScroll(keys, point);
    if (answer != DROPEFFECT_SCROLL)
        return answer;

    const WORD code = FindScrollCode(*window, point);
    if (code == noScroll) {
        // The pointer has left the band after scrolling, so the view gets its drag-enter again.
        // IsScrolling is still true during that call, because the code is reset after it.
        if (m_nTimerID != noScroll) {
            COleDataObject data;
            // FALSE: the wrapper does not release the data object when it is destroyed.
            data.Attach(m_lpDataObject, FALSE);
            OnDragEnter(window, &data, keys, point);
            m_nTimerID = noScroll;
        }
        return DROPEFFECT_NONE;
    }

    const DWORD now = GetTickCount();
    // A new direction starts with the longer wait again; after the first step nScrollInterval sets
    // the pace.
    if (code != m_nTimerID) {
        m_dwLastTick = now;
        m_nScrollDelay = nScrollDelay;
    }
    // The unsigned difference stays right when the tick count wraps: from 0xFFFFFFF0 to 0x10 is 32
    // ms.
    if (now - m_dwLastTick > m_nScrollDelay) {
        m_pNotifier->OnScrollDragDrop(code, TRUE);
        m_dwLastTick = now;
        m_nScrollDelay = nScrollInterval;
    }
    // Stores the code in any case, but sends the drag-leave only on the change from not scrolling
    // to scrolling.
    if (std::exchange(m_nTimerID, code) == noScroll)
        OnDragLeave(window);
    return DROPEFFECT_SCROLL;
}
