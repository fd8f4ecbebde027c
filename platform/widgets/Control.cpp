// What every control does alike: its object, painting, colours, notifications.
#include "platform/widgets/Control.h"

#include "platform/gdi/Draw.h"
#include "platform/gdi/Font.h"
#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/Paint.h"
#include "platform/user/System.h"
#include "platform/user/Timer.h"
#include "platform/user/WindowProperties.h"

namespace platform {

namespace {

// The first extra bytes of the window hold the object.
using Slot = std::shared_ptr<Control>;
// Null while the window has no object: before WM_NCCREATE and after WM_NCDESTROY. The extra bytes
// hold only the address of a shared_ptr on the heap.
Slot* slotOf(HWND window) { return reinterpret_cast<Slot*>(GetWindowLongPtrW(window, 0)); }

constexpr UINT_PTR repeatTimer = 0xD7A6;

} // namespace

bool isDown(int key) { return GetKeyState(key) < 0; }

void attachControl(std::shared_ptr<Control> control) {
    // Read before the move below, which leaves `control` empty.
    const HWND window = control->window;
    delete slotOf(window);
    SetWindowLongPtrW(window, 0, reinterpret_cast<LONG_PTR>(new Slot(std::move(control))));
}

LRESULT handleControl(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    Slot* slot = slotOf(window);
    if (!slot)
        return DefWindowProcW(window, message, wParam, lParam);
    // Each call holds its own reference. If a notification makes the parent destroy the window,
    // the nested WM_NCDESTROY deletes the slot, while this copy keeps the object for the handler
    // still running.
    const Slot control = *slot;
    // The slot is emptied first, so later messages get default handling, yet the object still
    // receives this one through the copy.
    if (message == WM_NCDESTROY) {
        SetWindowLongPtrW(window, 0, 0);
        delete slot;
    }
    return control->handle(message, wParam, lParam);
}

LRESULT Control::handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_PAINT:
        // A given context is painted into directly; without BeginPaint the window's update region
        // stays as it is.
        if (const HDC given = reinterpret_cast<HDC>(wParam)) {
            paintInto(given);
        } else {
            PAINTSTRUCT record;
            paintInto(BeginPaint(window, &record));
            EndPaint(window, &record);
        }
        return 0;
    case WM_PRINTCLIENT:
        paintInto(reinterpret_cast<HDC>(wParam));
        return 0;
    case WM_NCPAINT: {
        const LRESULT result = DefWindowProcW(window, message, wParam, lParam);
        if (GetWindowLongW(window, GWL_EXSTYLE) & WS_EX_CLIENTEDGE)
            paintRing();
        return result;
    }
    case WM_ERASEBKGND:
        return 1; // painting covers everything
    case WM_MOUSEMOVE:
        // One WM_MOUSELEAVE uses up the request for it, so it is made again at the first move
        // after each. If it fails, mouseOver stays false and the next move tries again.
        if (!mouseOver) {
            TRACKMOUSEEVENT tracking{sizeof tracking, TME_LEAVE, window, 0};
            mouseOver = TrackMouseEvent(&tracking);
            redraw();
        }
        break;
    case WM_MOUSELEAVE:
        mouseOver = false;
        redraw();
        return 0;
    case WM_TIMER:
        if (wParam == repeatTimer) {
            POINT mouse;
            GetCursorPos(&mouse);
            ScreenToClient(window, &mouse);
            // Positions outside the client area can be negative and travel in 16 bits: y = -5
            // becomes 0xFFFB, so the receiver must extend the sign.
            SendMessageW(window, WM_MOUSEMOVE, MK_LBUTTON, MAKELPARAM(mouse.x, mouse.y));
            return 0;
        }
        break;
    case WM_CAPTURECHANGED:
        KillTimer(window, repeatTimer);
        return 0;
    case WM_SETFONT:
    case WM_SIZE:
    case WM_STYLECHANGED: {
        // font() reads through DefWindowProcW, so the default handling must have stored a new font
        // before layout() runs.
        const LRESULT result = DefWindowProcW(window, message, wParam, lParam);
        layout();
        redraw();
        return result;
    }
    case WM_ENABLE:
        // ringBrush() depends on enabled(), so the frame is redrawn along with the client area.
        redrawFrame();
        break;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
    case WM_SYSCOLORCHANGE:
    case WM_THEMECHANGED:
        redraw();
        break;
    }
    return DefWindowProcW(window, message, wParam, lParam);
}

// paintRing() does not delete the brush, so an override must return one that is owned elsewhere,
// as system brushes are.
HBRUSH Control::ringBrush(HDC) const { return enabled() ? nullptr : GetSysColorBrush(COLOR_3DFACE); }

// Works in window coordinates: a window of 100 by 24 gives (0, 0, 100, 24) wherever it stands,
// shrunk to (1, 1, 99, 23). FrameRect draws one pixel wide there, which is the second pixel from
// the edge.
void Control::paintRing() const {
    RECT ring{};
    GetWindowRect(window, &ring);
    OffsetRect(&ring, -ring.left, -ring.top);
    InflateRect(&ring, -1, -1);
    const HDC context = GetWindowDC(window);
    if (const HBRUSH brush = ringBrush(context))
        FrameRect(context, &ring, brush);
    ReleaseDC(window, context);
}

void Control::paintInto(HDC context) {
    const SavedContext saved(context);
    SelectObject(context, font());
    SetBkMode(context, TRANSPARENT);
    paint(context);
}

bool Control::focused() const { return GetFocus() == window; }

RECT Control::client() const {
    RECT area{};
    GetClientRect(window, &area);
    return area;
}

HFONT Control::font() const {
    const LRESULT set = DefWindowProcW(window, WM_GETFONT, 0, 0);
    return set ? reinterpret_cast<HFONT>(set) : static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT));
}

std::u16string Control::text() const { return windowText(window); }

void Control::askForMenu(POINT inClient) const {
    ClientToScreen(window, &inClient);
    SendMessageW(window, WM_CONTEXTMENU, reinterpret_cast<WPARAM>(window),
                 MAKELPARAM(inClient.x, inClient.y));
}

void Control::redraw(const RECT* area) const { InvalidateRect(window, area, FALSE); }

void Control::redrawFrame() const {
    RedrawWindow(window, nullptr, nullptr, RDW_INVALIDATE | RDW_FRAME | RDW_NOERASE);
}

void Control::resizeTo(int width, int height) const {
    SetWindowPos(window, nullptr, 0, 0, width, height, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

// SetTimer with the same id restarts the one timer, so repeated calls do not pile up. It ticks
// every 50 ms until a call finds the mouse inside or the capture gone. The right and bottom edges
// count as outside.
void Control::repeatOutside(POINT mouse) const {
    const RECT area = client();
    if (PtInRect(&area, mouse) || GetCapture() != window)
        KillTimer(window, repeatTimer);
    else
        SetTimer(window, repeatTimer, 50, nullptr);
}

LRESULT Control::command(UINT code) const {
    return SendMessageW(parent(), WM_COMMAND, MAKEWPARAM(id(), code), reinterpret_cast<LPARAM>(window));
}

LRESULT Control::notify(UINT code) const {
    NMHDR header{};
    return notify(code, &header);
}

// Every record passed through the template must begin with its NMHDR, which is filled in here. The
// parent has answered when this returns, so the record may live on the stack and carry the answer
// back.
LRESULT Control::notify(UINT code, NMHDR* header) const {
    *header = {window, id(), code};
    return SendMessageW(parent(), WM_NOTIFY, id(), reinterpret_cast<LPARAM>(header));
}

void Control::drawByOwner(HDC context, UINT type, const RECT& area, UINT state, int item,
                          UINT_PTR data) const {
    DRAWITEMSTRUCT record{.CtlType = type,
                          .CtlID = id(),
                          .itemID = UINT(item),
                          .itemAction = ODA_DRAWENTIRE,
                          .itemState = state,
                          .hwndItem = window,
                          .hDC = context,
                          .rcItem = area,
                          .itemData = data};
    SendMessageW(parent(), WM_DRAWITEM, id(), reinterpret_cast<LPARAM>(&record));
}

// `size` counts the terminator: "Combo" with size 4 gives "Com" and returns 3. Zero is caught
// first, since size - 1 would wrap round to a huge count.
LRESULT Control::giveText(std::u16string_view text, WPARAM size, LPARAM buffer) {
    const auto target = reinterpret_cast<LPWSTR>(buffer);
    if (!size || !target)
        return 0;
    const size_t length = text.copy(target, size - 1);
    target[length] = u'\0';
    return LRESULT(length);
}

HBRUSH Control::parentColours(HDC context, UINT message) const {
    const WPARAM wParam = reinterpret_cast<WPARAM>(context);
    const LPARAM lParam = reinterpret_cast<LPARAM>(window);
    LRESULT brush = SendMessageW(parent(), message, wParam, lParam);
    if (!brush)
        brush = DefWindowProcW(window, message, wParam, lParam);
    return reinterpret_cast<HBRUSH>(brush);
}

// Asking for the brush also lets the parent set text colours in the context, so a control with
// colours of its own must set them afterwards.
void Control::paintBackground(HDC context, const RECT& area, UINT message) const {
    FillRect(context, &area, parentColours(context, message));
}

} // namespace platform
