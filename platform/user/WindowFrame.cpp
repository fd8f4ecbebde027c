/*
 * Lays out, paints and operates the part of a window around its client area: borders, caption with
 * its buttons, edges and scroll bars. Sizes follow from the style bits and the machine's measures,
 * and the rectangles are relative to the window's corner; painting and hit testing share the same
 * functions for them, so what is seen and what is hit agree. calculateClient has to run after a
 * change of place or frame, because the scroll bars and the hit test rely on window.client.
 * hitFrame turns a screen point into a hit code, pressFrame turns such a code into a command or a
 * tracking loop, and dragFrame moves or sizes the window until the button is released.
 */
#include "platform/user/WindowFrame.h"

#include "platform/core/Machine.h"
#include "platform/gdi/Draw.h"
#include "platform/gdi/Font.h"
#include "platform/user/Input.h"
#include "platform/user/Menu.h"
#include "platform/user/Message.h"
#include "platform/user/Paint.h"
#include "platform/user/Painting.h"
#include "platform/user/Queue.h"
#include "platform/user/System.h"
#include "platform/user/Window.h"

namespace platform {

namespace {

// WS_CAPTION is two bits, so the comparison is needed: a plain test would also accept a window
// with WS_BORDER alone.
bool hasCaption(DWORD style) { return (style & WS_CAPTION) == WS_CAPTION; }

// Caption, borders and sizing frames; the edges of the client area lie inside them.
int borderWidth(DWORD style, DWORD exStyle) {
    const Machine& facts = machine();
    if (style & WS_THICKFRAME)
        return facts.sizingFrame;
    // The widths do not add up; the first match decides. A caption includes the WS_BORDER bit, so
    // this test has to come before the one for the thin border.
    if (hasCaption(style) || (style & WS_DLGFRAME) || (exStyle & WS_EX_DLGMODALFRAME))
        return facts.dialogFrame;
    return style & WS_BORDER ? facts.border : 0;
}
// Unlike the borders, both edges can be present, and their widths then add up.
int edgeWidth(DWORD exStyle) {
    return (exStyle & WS_EX_STATICEDGE ? machine().border : 0) +
           (exStyle & WS_EX_CLIENTEDGE ? machine().edge : 0);
}
int captionHeight(DWORD style, DWORD exStyle) {
    return !hasCaption(style) ? 0 : exStyle & WS_EX_TOOLWINDOW ? machine().smallCaption : machine().caption;
}

// A window placed from 100, 50 to 300, 200 gives 0, 0, 200, 150, the coordinates that GetWindowDC
// draws in.
RECT wholeFrame(const Window& window) {
    return {0, 0, window.place.right - window.place.left, window.place.bottom - window.place.top};
}

RECT captionRectangle(const Window& window) {
    RECT caption = wholeFrame(window);
    const int border = borderWidth(window.style, window.exStyle);
    InflateRect(&caption, -border, -border);
    // Leaves out the caption's last line, which drawCaption fills in the button colour. With a
    // border of 3 and a caption height of 19 the rectangle runs from 3 to 21 and that line from 21
    // to 22.
    caption.bottom = caption.top + captionHeight(window.style, window.exStyle) - 1;
    return caption;
}

// Close and help, from the right.
RECT buttonRectangle(const Window& window, int hit) {
    const bool close = window.style & WS_SYSMENU, help = window.exStyle & WS_EX_CONTEXTHELP;
    // Both buttons need a caption and WS_SYSMENU, help its own style as well. An absent button is
    // an empty rectangle, which callers test for and which no point can hit.
    if (!hasCaption(window.style) || !close || (hit == HTHELP && !help))
        return {0, 0, 0, 0};
    const RECT caption = captionRectangle(window);
    // Two pixels stay free above and below. A caption from 3 to 21 with its right end at 197 gives
    // a button 14 high and 16 wide, from 179 to 195; help lies 18 further left, from 161 to 177.
    const int height = caption.bottom - caption.top - 4, width = height + 2;
    RECT button{caption.right - 2 - width, caption.top + 2, caption.right - 2, caption.top + 2 + height};
    if (hit == HTHELP)
        OffsetRect(&button, -width - 2, 0);
    return button;
}

struct CaptionColours {
    HBRUSH paper;
    COLORREF text;

    // The brush belongs to the system and must not be deleted.
    explicit CaptionColours(const Window& window)
        : paper(GetSysColorBrush(window.frameActive ? COLOR_ACTIVECAPTION : COLOR_INACTIVECAPTION)),
          text(GetSysColor(window.frameActive ? COLOR_CAPTIONTEXT : COLOR_INACTIVECAPTIONTEXT)) {}
};

// As its system menu says, which only those windows have that somebody has asked for it.
bool mayClose(const Window& window) {
    return !window.systemMenu ||
           !(GetMenuState(window.systemMenu, SC_CLOSE, MF_BYCOMMAND) & (MF_GRAYED | MF_DISABLED));
}

void drawButton(HDC context, const Window& window, int hit, bool pushed) {
    // drawCaption asks for both buttons whatever the style is; the empty rectangle makes the call
    // do nothing for one the window lacks.
    RECT button = buttonRectangle(window, hit);
    if (IsRectEmpty(&button))
        return;
    const CaptionColours colours(window);
    FillRect(context, &button, colours.paper);
    SetTextColor(context, colours.text);
    const UINT kind = hit == HTHELP      ? DFCS_CAPTIONHELP
                      : mayClose(window) ? DFCS_CAPTIONCLOSE
                                         : DFCS_CAPTIONCLOSE | DFCS_INACTIVE;
    DrawFrameControl(context, &button, DFC_CAPTION, kind | (pushed ? DFCS_PUSHED : 0));
}

HFONT captionFont(bool small) {
    // Both fonts are made at the first call and shared by all captions from then on, so no caller
    // may delete them.
    static const auto fonts = [] {
        NONCLIENTMETRICS metrics{};
        // The size tells the function which form of the structure it gets, so it has to be set
        // before the call.
        metrics.cbSize = sizeof metrics;
        SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0);
        return std::pair(CreateFontIndirectW(&metrics.lfCaptionFont),
                         CreateFontIndirectW(&metrics.lfSmCaptionFont));
    }();
    return small ? fonts.second : fonts.first;
}

void drawCaption(HDC context, const Window& window) {
    RECT caption = captionRectangle(window);
    const CaptionColours colours(window);
    FillRect(context, &caption, colours.paper);
    const RECT below{caption.left, caption.bottom, caption.right, caption.bottom + 1};
    FillRect(context, &below, GetSysColorBrush(COLOR_BTNFACE));
    drawButton(context, window, HTCLOSE, false);
    drawButton(context, window, HTHELP, false);

    const RECT close = buttonRectangle(window, HTCLOSE), help = buttonRectangle(window, HTHELP);
    caption.left += 4;
    // The title ends 2 before the leftmost button. Help lies left of close and is therefore asked
    // first: with help at 161 the text stops at 159, with close alone at 179 it stops at 177.
    caption.right = (!IsRectEmpty(&help) ? help.left : !IsRectEmpty(&close) ? close.left : caption.right) - 2;
    // Undoes the font, background mode and text colour set below, so that the shared caption font
    // does not stay selected in the context.
    const int state = SaveDC(context);
    SelectObject(context, captionFont(window.exStyle & WS_EX_TOOLWINDOW));
    SetBkMode(context, TRANSPARENT);
    SetTextColor(context, colours.text);
    DrawTextW(context, window.text.c_str(), int(window.text.size()), &caption,
              DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    RestoreDC(context, state);
}

// Shrinks the frame by the border's width as it draws, so that the caption and edges drawn
// afterwards start inside it.
void drawBorder(HDC context, const Window& window, RECT& frame) {
    int width = borderWidth(window.style, window.exStyle);
    if (width >= 2) {
        DrawEdge(context, &frame, EDGE_RAISED, BF_RECT | BF_ADJUST);
        // The raised edge is two pixels thick. The rest is filled in rings of one pixel: a border
        // of 4 gets the edge and two rings.
        width -= 2;
        for (; width > 0; --width, InflateRect(&frame, -1, -1))
            FrameRect(context, &frame, GetSysColorBrush(COLOR_BTNFACE));
    } else if (width) {
        FrameRect(context, &frame, GetSysColorBrush(COLOR_WINDOWFRAME));
        InflateRect(&frame, -1, -1);
    }
}

// Until the button is released; returns whether that was on the same part of the frame.
bool trackButton(Window& window, int hit) {
    // Messages handled while tracking may destroy the window. The handle is copied beforehand, and
    // window.alive is read afterwards, so the caller must keep the record itself in existence
    // throughout.
    const HWND handle = window.handle;
    bool pushed = false;
    const auto show = [&](bool now) {
        // Draws only when the state changes, not at every movement of the mouse.
        if (pushed != now) {
            pushed = now;
            const HDC context = GetWindowDC(handle);
            drawButton(context, window, hit, pushed);
            ReleaseDC(handle, context);
        }
    };
    show(true);
    trackMouse(handle, [&](const MSG& message) {
        RECT button = buttonRectangle(window, hit);
        const RECT place = windowRectangle(window);
        // The message has screen coordinates, the button window coordinates. The place is fetched
        // for each message, so a window moved meanwhile is still hit rightly.
        OffsetRect(&button, place.left, place.top);
        show(PtInRect(&button, message.pt));
        return message.message != WM_LBUTTONUP;
    });
    // Read before show(false) clears it. The release has passed through show as well, so this says
    // whether the button was let go over the same part.
    const bool chosen = pushed;
    if (window.alive)
        show(false);
    return chosen && window.alive;
}

// A corner moves two sides and leaves the others: HTTOPLEFT with 5, -3 adds 5 to left and takes 3
// from top, while right and bottom stay.
RECT dragged(RECT place, int hit, int dx, int dy) {
    if (hit == HTCAPTION) {
        OffsetRect(&place, dx, dy);
        return place;
    }
    if (hit == HTLEFT || hit == HTTOPLEFT || hit == HTBOTTOMLEFT)
        place.left += dx;
    if (hit == HTRIGHT || hit == HTTOPRIGHT || hit == HTBOTTOMRIGHT)
        place.right += dx;
    if (hit == HTTOP || hit == HTTOPLEFT || hit == HTTOPRIGHT)
        place.top += dy;
    if (hit == HTBOTTOM || hit == HTBOTTOMLEFT || hit == HTBOTTOMRIGHT)
        place.bottom += dy;
    return place;
}

} // namespace

// The top alone gets the caption added. Scroll bars are not counted here; insetClient takes them
// off itself.
Insets frameInsets(DWORD style, DWORD exStyle) {
    const int all = borderWidth(style, exStyle) + edgeWidth(exStyle);
    return {all, all + captionHeight(style, exStyle), all, all};
}

// Takes the window's rectangle in place and leaves the client rectangle there, in the same
// coordinates.
void insetClient(const Window& window, RECT& place) {
    const Insets insets = frameInsets(window.style, window.exStyle);
    const int bar = machine().scrollBar;
    RECT client{place.left + insets.left, place.top + insets.top, place.right - insets.right,
                place.bottom - insets.bottom};
    // A bar that does not fit takes no room: with a bar of 17 and a client width of 16 the client
    // keeps its 16, and scrollBarRectangle then finds no gap for the bar.
    if ((window.style & WS_VSCROLL) && client.right - client.left >= bar)
        client.right -= bar;
    if ((window.style & WS_HSCROLL) && client.bottom - client.top >= bar)
        client.bottom -= bar;
    // Keeps a window smaller than its frame from getting a negative size: 4 wide with insets of 3,
    // left is 3 and right 1, so right becomes 3 and the width 0.
    client.right = std::max(client.left, client.right);
    client.bottom = std::max(client.top, client.bottom);
    place = client;
}

void calculateClient(Window& window, WINDOWPOS* change) {
    // The copy fixes the corner that the message is sent with. The answer comes back in the same
    // coordinates, and the same corner must be taken off to make window.client relative to the
    // window.
    const RECT place = window.place;
    NCCALCSIZE_PARAMS parameters{{place, place, window.client}, change};
    // The window procedure has the last word on the client area, so a handler can make it cover
    // the caption or borders.
    deliver(window, WM_NCCALCSIZE, WPARAM(change != nullptr), reinterpret_cast<LPARAM>(&parameters));
    window.client = parameters.rgrc[0];
    OffsetRect(&window.client, -place.left, -place.top);
}

// Reports the client area's corner, not the window's. Each coordinate is cut to 16 bits, so -5
// arrives as 0xFFFB and has to be read as signed.
void tellMoved(Window& window) {
    deliver(window, WM_MOVE, 0,
            MAKELPARAM(uint64_t(window.place.left + window.client.left),
                       uint64_t(window.place.top + window.client.top)));
}
void tellSized(Window& window) {
    deliver(window, WM_SIZE, SIZE_RESTORED,
            MAKELPARAM(uint64_t(window.client.right - window.client.left),
                       uint64_t(window.client.bottom - window.client.top)));
}

// A scroll bar control is its own bar and uses its whole client area. For the others the bar is
// the gap between client area and edges, so it follows whatever WM_NCCALCSIZE left free and is
// empty when nothing was.
RECT scrollBarRectangle(const Window& window, int bar) {
    const RECT& client = window.client;
    if (bar == SB_CTL)
        return client;
    const int edge = borderWidth(window.style, window.exStyle) + edgeWidth(window.exStyle);
    RECT inner = wholeFrame(window);
    InflateRect(&inner, -edge, -edge);
    RECT result{0, 0, 0, 0};
    if (bar == SB_VERT && (window.style & WS_VSCROLL) && client.right < inner.right)
        result = {client.right, client.top, inner.right, client.bottom};
    if (bar == SB_HORZ && (window.style & WS_HSCROLL) && client.bottom < inner.bottom)
        result = {client.left, client.bottom, client.right, inner.bottom};
    return result;
}

int hitFrame(const Window& window, POINT onScreen) {
    const RECT place = windowRectangle(window), whole = wholeFrame(window);
    const POINT point{onScreen.x - place.left, onScreen.y - place.top};
    if (!PtInRect(&whole, point))
        return HTNOWHERE;
    // Tested before any part of the frame, so a client area that a handler has extended over the
    // border or caption gets the mouse there.
    if (PtInRect(&window.client, point))
        return HTCLIENT;
    const int border = borderWidth(window.style, window.exStyle);
    RECT inner = whole;
    InflateRect(&inner, -border, -border);
    if (!PtInRect(&inner, point)) {
        if (!(window.style & WS_THICKFRAME))
            return HTBORDER;
        // Corners reach further along the sides than the border is wide, which makes them easier
        // to catch. With a border of 4 and a caption of 19 that is 23: the point 10, 2 is
        // HTTOPLEFT, while 50, 2 in a wide window is HTTOP.
        const int corner = captionHeight(window.style, window.exStyle) + border;
        const int column = point.x < whole.left + corner ? 0 : point.x >= whole.right - corner ? 2 : 1;
        const int row = point.y < whole.top + corner ? 0 : point.y >= whole.bottom - corner ? 2 : 1;
        // The middle cell cannot come up, as a point outside the inner rectangle lies in an outer
        // row or column.
        constexpr int hits[3][3] = {{HTTOPLEFT, HTTOP, HTTOPRIGHT},
                                    {HTLEFT, HTBORDER, HTRIGHT},
                                    {HTBOTTOMLEFT, HTBOTTOM, HTBOTTOMRIGHT}};
        return hits[row][column];
    }
    for (const auto& [bar, hit] : {std::pair(SB_VERT, HTVSCROLL), std::pair(SB_HORZ, HTHSCROLL)}) {
        const RECT rectangle = scrollBarRectangle(window, bar);
        if (PtInRect(&rectangle, point))
            return hit;
    }
    // Has to come before the caption test, since the buttons lie within the caption.
    for (const int hit : {HTCLOSE, HTHELP}) {
        const RECT button = buttonRectangle(window, hit);
        if (PtInRect(&button, point))
            return hit;
    }
    // The comparison includes bottom itself, the separating line that captionRectangle leaves out.
    if (hasCaption(window.style) && point.y <= captionRectangle(window).bottom)
        return HTCAPTION;
    // What remains is the edges and the corner between the scroll bars, which serves as a size
    // grip if the window can be sized.
    return point.x >= window.client.right && point.y >= window.client.bottom && (window.style & WS_THICKFRAME)
               ? HTSIZE
               : HTBORDER;
}

void drawFrame(Window& window) {
    const HDC context = GetWindowDC(window.handle);
    // Works from the outside in: each step takes its own width off this rectangle, so the order
    // must match the sums in frameInsets.
    RECT frame = wholeFrame(window);
    drawBorder(context, window, frame);
    if (hasCaption(window.style)) {
        drawCaption(context, window);
        frame.top += captionHeight(window.style, window.exStyle);
    }
    if (window.exStyle & WS_EX_STATICEDGE)
        DrawEdge(context, &frame, BDR_SUNKENOUTER, BF_RECT | BF_ADJUST);
    if (window.exStyle & WS_EX_CLIENTEDGE)
        DrawEdge(context, &frame, EDGE_SUNKEN, BF_RECT | BF_ADJUST);
    const RECT down = scrollBarRectangle(window, SB_VERT), across = scrollBarRectangle(window, SB_HORZ);
    if (!IsRectEmpty(&down))
        drawScrollBar(context, window.scroll[SB_VERT], down, true);
    if (!IsRectEmpty(&across))
        drawScrollBar(context, window.scroll[SB_HORZ], across, false);
    // With both bars present neither covers the square where they meet, so it is filled
    // separately.
    if (!IsRectEmpty(&down) && !IsRectEmpty(&across)) {
        const RECT corner{down.left, across.top, down.right, across.bottom};
        FillRect(context, &corner, GetSysColorBrush(COLOR_BTNFACE));
    }
    ReleaseDC(window.handle, context);
}

// Sizing commands carry the side in the low bits of SC_SIZE, counted from 1: HTLEFT gives 1 and
// HTBOTTOMRIGHT 8, which the size grip uses too. Close and help send their command only if
// trackButton saw the release over the same button, and a disabled close is not tracked at all.
void pressFrame(Window& window, int hit, POINT onScreen) {
    const HWND handle = window.handle;
    const LPARAM point = MAKELPARAM(uint64_t(onScreen.x), uint64_t(onScreen.y));
    if (hit == HTVSCROLL || hit == HTHSCROLL)
        trackScrollBar(handle, hit == HTVSCROLL ? SB_VERT : SB_HORZ, onScreen);
    else if (hit == HTCAPTION)
        deliver(window, WM_SYSCOMMAND, SC_MOVE | WPARAM(HTCAPTION), point);
    else if (hit >= HTLEFT && hit <= HTBOTTOMRIGHT)
        deliver(window, WM_SYSCOMMAND, SC_SIZE | WPARAM(hit - HTLEFT + 1), point);
    else if (hit == HTSIZE)
        deliver(window, WM_SYSCOMMAND, SC_SIZE | WPARAM(HTBOTTOMRIGHT - HTLEFT + 1), point);
    else if (((hit == HTCLOSE && mayClose(window)) || hit == HTHELP) && trackButton(window, hit))
        deliver(window, WM_SYSCOMMAND, hit == HTCLOSE ? SC_CLOSE : SC_CONTEXTHELP, point);
}

void dragFrame(Window& window, int hit, POINT onScreen) {
    // A child window without a caption stays where its parent put it.
    if (window.parent && !hasCaption(window.style))
        return;
    const HWND handle = window.handle;
    // Every step is reckoned from this first place and the whole distance, not from the step
    // before, so corrections made by a handler do not pile up. Escape goes back to it.
    const RECT start = window.place;
    const auto moveTo = [&](const RECT& place) {
        SetWindowPos(handle, nullptr, place.left, place.top, place.right - place.left,
                     place.bottom - place.top, SWP_NOZORDER | SWP_NOACTIVATE);
    };
    deliver(window, WM_ENTERSIZEMOVE);
    trackMouse(handle, [&](const MSG& message) {
        if (message.message == WM_KEYDOWN && message.wParam == WPARAM(VK_ESCAPE)) {
            moveTo(start);
            return false;
        }
        if (message.message != WM_MOUSEMOVE && message.message != WM_LBUTTONUP)
            return true;
        // Pressed at 100, 100 with the mouse now at 130, 90, the distance is 30, -10.
        RECT place = dragged(start, hit, message.pt.x - onScreen.x, message.pt.y - onScreen.y);
        // The same count of sides from 1 to 8 as in pressFrame, with 0 for a move.
        const WPARAM edge = WPARAM(hit == HTCAPTION ? 0 : hit - HTLEFT + 1);
        // The handler may change the rectangle through the pointer, to snap or limit it, so the
        // message has to go out before moveTo applies it.
        deliver(window, hit == HTCAPTION ? WM_MOVING : WM_SIZING, edge, reinterpret_cast<LPARAM>(&place));
        moveTo(place);
        // The release is handled like a movement first, so the window ends where the button was
        // let go.
        return message.message != WM_LBUTTONUP;
    });
    // Sent after Escape as well, so a handler can rely on it to undo what it set up at
    // WM_ENTERSIZEMOVE.
    deliver(window, WM_EXITSIZEMOVE);
}

} // namespace platform
