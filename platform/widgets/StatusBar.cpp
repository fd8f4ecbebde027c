// Panes side by side, along the lower edge of the parent.
#include "platform/widgets/StatusBar.h"

#include "platform/core/Text.h"
#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/System.h"
#include "platform/widgets/Classes.h"
#include "platform/widgets/Control.h"

#include <algorithm>
#include <vector>

namespace platform {

namespace {

// Keeps a row of text panes, places the bar in its parent and paints it. Messages change the panes
// and ask for a redraw; painting and SB_GETRECT both compute a pane's rectangle afresh from the
// stored right edges, so no layout has to be kept up to date. There is at least one pane from
// construction on, and the window's own text is that of pane 0. The size grip belongs to the frame
// around: hits on it are reported as a frame corner and the press is passed on.
constexpr int border = 2;
int gripSize() { return onThisScreen(14); }

struct Pane {
    // In client pixels, as SB_SETPARTS gave it; the left edge follows from the pane before.
    int right = -1; // -1: to the end
    std::u16string text;
    DWORD look = 0;  // SBT_
    LPARAM data = 0; // of a pane that the parent draws
};

class StatusBar : public Control {
public:
    using Control::Control;
    LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    bool known(size_t index) const { return index < panes.size(); }
    RECT placeOf(size_t index) const;
    Pane* paneOf(WPARAM index);
    void setText(WPARAM which, LPARAM text);
    void place();
    void paint(HDC context) override;

    std::vector<Pane> panes = std::vector<Pane>(1);
};

// The index must be known. With edges at 100, 200 and -1 in a client area 300 wide, the panes span
// 0 to 100, 102 to 200 and 202 to 300.
RECT StatusBar::placeOf(size_t index) const {
    RECT area = client();
    area.top += border;
    if (index > 0)
        area.left = panes[index - 1].right + border;
    if (panes[index].right >= 0)
        area.right = std::min(area.right, LONG(panes[index].right));
    // A pane that begins beyond the window's right edge becomes empty, not inverted: starting at
    // 202 in a width of 150, it gets 202 on both sides.
    area.right = std::max(area.left, area.right);
    return area;
}

Pane* StatusBar::paneOf(WPARAM index) { return known(index) ? &panes[index] : nullptr; }

// The low byte of `which` is the pane, the next one its look. The look is replaced as a whole, so
// WM_SETTEXT, which passes 0, also ends owner drawing in pane 0.
void StatusBar::setText(WPARAM which, LPARAM text) {
    Pane* pane = paneOf(which & 0xFF);
    if (!pane)
        return;
    pane->look = DWORD(which & 0xFF00);
    pane->data = text;
    // For an owner-drawn pane the value may be anything, so it is kept in `data` for the parent
    // and never read as a string.
    pane->text = text && !(which & SBT_OWNERDRAW) ? reinterpret_cast<LPCWSTR>(text) : u"";
    redraw();
}

// Along the parent's lower edge, unless the parent has it otherwise.
void StatusBar::place() {
    // With either style the parent decides about place and size itself.
    if (style() & (CCS_NORESIZE | CCS_NOPARENTALIGN))
        return;
    // The result depends on nothing but the font and the parent's client area, so placing the bar
    // again on WM_SIZE gives the same rectangle.
    const int high = lineHeight(Measure(window, font())) + 7;
    RECT room{};
    GetClientRect(parent(), &room);
    SetWindowPos(window, nullptr, 0, room.bottom - high, room.right, high, SWP_NOZORDER | SWP_NOACTIVATE);
}

void StatusBar::paint(HDC context) {
    const RECT area = client();
    const COLORREF line = mixed(GetSysColor(COLOR_3DFACE), GetSysColor(COLOR_3DSHADOW), 45);
    fill(context, area, GetSysColor(COLOR_3DFACE));
    fill(context, {area.left, area.top, area.right, area.top + 1}, line);
    SetTextColor(context, GetSysColor(COLOR_BTNTEXT));
    for (size_t i = 0; i < panes.size(); ++i) {
        const RECT place = placeOf(i);
        // The line stands in the gap of two pixels before the next pane; the last pane has none to
        // its right.
        if (i + 1 < panes.size() && !(panes[i].look & SBT_NOBORDERS))
            fill(context, {place.right, place.top + 2, place.right + 1, place.bottom - 3}, line);
        if (!(panes[i].look & SBT_OWNERDRAW)) {
            drawText(context, panes[i].text, inflated(place, -4, 0),
                     DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
            continue;
        }
        // Lives to the end of this turn of the loop and so spans just the owner's drawing.
        const SavedContext saved(context);
        drawByOwner(context, 0, place, 0, int(i), UINT_PTR(panes[i].data));
    }
    // Painted last, over the last pane. WM_NCHITTEST tests the same square, so the two must change
    // together.
    if (has(SBARS_SIZEGRIP)) {
        RECT grip{area.right - gripSize(), area.bottom - gripSize(), area.right, area.bottom};
        DrawFrameControl(context, &grip, DFC_SCROLL, DFCS_SCROLLSIZEGRIP);
    }
}

LRESULT StatusBar::handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_CREATE:
        // The caption given at creation goes straight into pane 0; nothing needs redrawing yet.
        if (const auto text = reinterpret_cast<const CREATESTRUCTW*>(lParam)->lpszName)
            panes[0].text = text;
        place();
        return 0;
    case WM_SIZE: // also sent by the parent when its own size changes
        place();
        break;
    case WM_NCHITTEST: {
        // The grip sizes the frame around.
        const LRESULT hit = DefWindowProcW(window, message, wParam, lParam);
        // The message brings screen coordinates, the grip is measured in client ones.
        POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
        ScreenToClient(window, &point);
        const RECT area = client();
        const bool onGrip = point.x >= area.right - gripSize() && point.y >= area.bottom - gripSize();
        return hit == HTCLIENT && has(SBARS_SIZEGRIP) && onGrip ? HTBOTTOMRIGHT : hit;
    }
    case WM_NCLBUTTONDOWN:
        // The bar is a child; the press must reach the outermost window for that one to be sized.
        if (wParam == HTBOTTOMRIGHT)
            return SendMessageW(GetAncestor(window, GA_ROOT), message, wParam, lParam);
        break;
    case WM_MOUSEMOVE:
        return 0;
    case WM_SETTEXT:
        return setText(0, lParam), TRUE;
    case WM_GETTEXTLENGTH:
        return LRESULT(panes[0].text.size());
    case WM_GETTEXT:
        return giveText(panes[0].text, wParam, lParam);

    case SB_SETPARTS: {
        // Zero would leave no pane 0, which the text messages read unchecked; more than 255
        // wouldn't fit the low byte of SB_SETTEXT. Panes that remain keep their text and look.
        if (wParam < 1 || wParam > 255)
            return FALSE;
        panes.resize(wParam);
        const auto* edges = reinterpret_cast<const INT*>(lParam);
        for (size_t i = 0; i < panes.size(); ++i)
            panes[i].right = edges[i];
        redraw();
        return TRUE;
    }
    case SB_GETRECT:
        return known(wParam) && (*reinterpret_cast<RECT*>(lParam) = placeOf(wParam), true);
    case SB_SETTEXTW:
        return setText(wParam, lParam), TRUE;
    case SB_GETTEXTLENGTHW:
    case SB_GETTEXTW: {
        const Pane* pane = paneOf(wParam);
        if (!pane)
            return 0;
        if (message == SB_GETTEXTW)
            std::copy_n(pane->text.c_str(), pane->text.size() + 1, reinterpret_cast<LPWSTR>(lParam));
        // Length in the low word, look in the high one: five characters without borders give
        // 0x01000005. An owner-drawn pane has length 0.
        return MAKELRESULT(pane->text.size(), pane->look);
    }
    }
    return Control::handle(message, wParam, lParam);
}

} // namespace

LRESULT statusBarProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return controlProcedure<StatusBar>(window, message, wParam, lParam);
}

} // namespace platform
