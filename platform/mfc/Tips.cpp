/*
 * Shows tips for the tools of a window, with a new tip window for each tool that the pointer
 * reaches. PreTranslateMessage hands messages to FilterToolTipMessage, which asks OnToolHitTest on
 * a mouse move what lies under the pointer and compares the answer with the last hit, kept per
 * thread. The helpers in the namespace read and fill the text requests that a tip sends, in their
 * narrow and wide forms.
 */
#include "platform/mfc/Tips.h"

#include "platform/widgets/ListView.h"

#include <cstdlib>

AFX_MODULE_THREAD_STATE* AfxGetModuleThreadState() {
    static thread_local AFX_MODULE_THREAD_STATE state;
    return &state;
}

namespace platform {

void freeToolText(TOOLINFO& tool) {
    // LPSTR_TEXTCALLBACKW is a marker and not an address, so it must not reach free.
    if (tool.lpszText && tool.lpszText != LPSTR_TEXTCALLBACKW)
        std::free(tool.lpszText);
    tool.lpszText = nullptr;
}

void answerToolText(NMHDR* request, const CString& text) {
    if (request->code == TTN_NEEDTEXTA) {
        auto* narrow = reinterpret_cast<TOOLTIPTEXTA*>(request);
        std::string bytes = platform::narrow(text.view());
        // One element stays reserved for the terminating zero, which is copied along with the
        // text.
        bytes.resize(std::min(bytes.size(), std::size(narrow->szText) - 1));
        std::copy_n(bytes.c_str(), bytes.size() + 1, narrow->szText);
        // The text lies within the request itself, so nobody has to free it.
        narrow->lpszText = narrow->szText;
        narrow->hinst = nullptr;
    } else {
        auto* wide = reinterpret_cast<TOOLTIPTEXTW*>(request);
        ::lstrcpynW(wide->szText, text, int(std::size(wide->szText)));
        wide->lpszText = wide->szText;
        wide->hinst = nullptr;
    }
}

CString toolText(const NMHDR* request) {
    return request->code == TTN_NEEDTEXTA ? CString(reinterpret_cast<const TOOLTIPTEXTA*>(request)->szText)
                                          : CString(reinterpret_cast<const TOOLTIPTEXTW*>(request)->szText);
}

UINT toolCommand(const NMHDR* request) {
    const UINT flags = request->code == TTN_NEEDTEXTA
                           ? reinterpret_cast<const TOOLTIPTEXTA*>(request)->uFlags
                           : reinterpret_cast<const TOOLTIPTEXTW*>(request)->uFlags;
    // With TTF_IDISHWND the field holds a window handle, and the command is that window's control
    // id.
    return flags & TTF_IDISHWND ? UINT(::GetDlgCtrlID(HWND(request->idFrom))) : UINT(request->idFrom);
}

} // namespace platform

// Each control is a tool; the window is asked for its text when the tip shows.
INT_PTR CWnd::OnToolHitTest(CPoint point, TOOLINFO* info) const {
    // The walk starts at the top of the Z order, so of overlapping controls the front one is
    // found.
    for (HWND child = ::GetTopWindow(m_hWnd); child; child = ::GetWindow(child, GW_HWNDNEXT)) {
        CRect place;
        ::GetWindowRect(child, place);
        ScreenToClient(place);
        if (!(::GetWindowLongW(child, GWL_STYLE) & LONG(WS_VISIBLE)) || !place.PtInRect(point))
            continue;
        // A structure that ends before lParam still has room for all the fields set here.
        if (info && info->cbSize >= offsetof(TOOLINFO, lParam)) {
            info->uFlags = TTF_IDISHWND;
            info->hwnd = m_hWnd;
            info->uId = UINT_PTR(child);
            info->rect = place;
            info->lpszText = LPSTR_TEXTCALLBACKW;
        }
        return ::GetDlgCtrlID(child);
    }
    return -1;
}

void CWnd::FilterToolTipMessage(MSG* message) {
    const bool mouse = isMouseMessage(message->message);
    const bool key = isKeyMessage(message->message);
    if (!m_tipsWanted || !(mouse || key))
        return;

    AFX_MODULE_THREAD_STATE& last = *AfxGetModuleThreadState();
    if (message->message == WM_MOUSEMOVE) {
        CPoint point = message->pt;
        ScreenToClient(&point);
        TOOLINFO tool{};
        tool.cbSize = sizeof(tool);
        const INT_PTR hit = OnToolHitTest(point, &tool);
        // The window is compared too, because two windows may use the same ids.
        if (hit != last.m_nLastHit || last.m_hLastHit != m_hWnd) {
            last.m_nLastHit = hit;
            last.m_hLastHit = m_hWnd;
            if (m_tips)
                ::DestroyWindow(std::exchange(m_tips, nullptr));
            if (hit != -1) {
                m_tips = ::CreateWindowExW(WS_EX_TOPMOST | WS_EX_TOOLWINDOW, TOOLTIPS_CLASSW, nullptr,
                                           WS_POPUP | TTS_ALWAYSTIP, 0, 0, 0, 0, m_hWnd, nullptr, nullptr,
                                           nullptr);
                tool.uFlags |= TTF_SUBCLASS; // a press hides the tip also where the loop relays nothing
                ::SendMessageW(m_tips, TTM_ADDTOOLW, 0, reinterpret_cast<LPARAM>(&tool));
            }
        }
        // A hit test may hand over allocated text on each move, so it is freed even if the hit is
        // unchanged, and only after the tip was given it.
        platform::freeToolText(tool);
    }
    // The move that made the tip is relayed as well, so the new tip learns of the pointer at once.
    if (m_tips)
        ::SendMessageW(m_tips, TTM_RELAYEVENT, 0, reinterpret_cast<LPARAM>(message));
}

BOOL CWnd::PreTranslateMessage(MSG* message) {
    FilterToolTipMessage(message);
    return FALSE;
}
