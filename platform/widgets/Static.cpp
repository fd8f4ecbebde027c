// Texts, lines, frames and pictures; without SS_NOTIFY the mouse goes through them.
#include "platform/widgets/Static.h"

#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/System.h"
#include "platform/user/TabOrder.h"
#include "platform/widgets/Classes.h"
#include "platform/widgets/Control.h"

#include <utility>

namespace platform {

namespace {

// Draws a label, line, frame or picture, chosen by the type bits of the style. Input matters only
// with SS_NOTIFY, which makes the window visible to the mouse and sends clicks and enabling to the
// parent as commands. paint asks the parent for colours, lets an owner draw if wanted, handles
// shapes and pictures itself and leaves the remaining types to paintText. Messages that set a
// picture go through setPicture.
class Static : public Control {
public:
    using Control::Control;
    LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void paint(HDC context) override;
    void paintText(HDC context);
    HANDLE setPicture(HANDLE picture);

    DWORD type() const { return style() & SS_TYPEMASK; }

    // Not destroyed here: the handle remains the program's, and setPicture gives the former one
    // back.
    HANDLE picture = nullptr;
};

HANDLE Static::setPicture(HANDLE now) {
    const HANDLE former = std::exchange(picture, now);
    const SIZE size = pictureSize(now);
    // The window takes the size of the picture, unless a style fixes its size or the picture has
    // no width.
    if (size.cx && !has(SS_CENTERIMAGE) && !has(SS_REALSIZEIMAGE)) {
        RECT place{0, 0, size.cx, size.cy};
        // Adds the borders of the window's styles, so that the client area, not the window,
        // matches the picture.
        AdjustWindowRectEx(&place, style(), FALSE, DWORD(GetWindowLongW(window, GWL_EXSTYLE)));
        resizeTo(width(place), height(place));
    }
    redraw();
    return former;
}

LRESULT Static::handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_NCHITTEST:
        // HTTRANSPARENT lets the window underneath receive the mouse.
        return has(SS_NOTIFY) ? HTCLIENT : HTTRANSPARENT;
    case WM_GETDLGCODE:
        return DLGC_STATIC;
    case WM_SETTEXT: {
        // The default procedure stores the text but doesn't repaint the client area, hence the
        // redraw.
        const LRESULT result = DefWindowProcW(window, message, wParam, lParam);
        redraw();
        return result;
    }
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (has(SS_NOTIFY))
            command(message == WM_LBUTTONDOWN ? STN_CLICKED : STN_DBLCLK);
        return 0;
    case WM_ENABLE: {
        const LRESULT result = Control::handle(message, wParam, lParam);
        if (has(SS_NOTIFY))
            command(wParam ? STN_ENABLE : STN_DISABLE);
        return result;
    }
    case WM_MOUSEMOVE: // looks the same under the mouse
        return DefWindowProcW(window, message, wParam, lParam);

    // The icon's handle comes in wParam; STM_SETIMAGE has the image type there and the handle in
    // lParam.
    case STM_SETICON:
        return reinterpret_cast<LRESULT>(setPicture(reinterpret_cast<HANDLE>(wParam)));
    case STM_SETIMAGE:
        return reinterpret_cast<LRESULT>(setPicture(reinterpret_cast<HANDLE>(lParam)));
    }
    return Control::handle(message, wParam, lParam);
}

void Static::paint(HDC context) {
    const RECT area = client();
    const HBRUSH ground = parentColours(context, WM_CTLCOLORSTATIC);
    // Comes before the fill: the owner has to draw the background too, though the parent has
    // already been asked for colours.
    if (type() == SS_OWNERDRAW)
        return drawByOwner(context, ODT_STATIC, area, enabled() ? 0 : ODS_DISABLED);
    FillRect(context, &area, ground);
    const COLORREF line = mixed(GetSysColor(COLOR_3DFACE), GetSysColor(COLOR_3DSHADOW), 60);
    // Each case returns. Types not listed here are texts and go on to paintText.
    switch (type()) {
    case SS_BLACKRECT:
        return fill(context, area, GetSysColor(COLOR_WINDOWFRAME));
    case SS_GRAYRECT:
        return fill(context, area, GetSysColor(COLOR_3DSHADOW));
    case SS_WHITERECT:
        return fill(context, area, GetSysColor(COLOR_3DHIGHLIGHT));
    case SS_BLACKFRAME:
        return frame(context, area, GetSysColor(COLOR_WINDOWFRAME));
    case SS_GRAYFRAME:
        return frame(context, area, GetSysColor(COLOR_3DSHADOW));
    case SS_WHITEFRAME:
        return frame(context, area, GetSysColor(COLOR_3DHIGHLIGHT));
    case SS_ETCHEDHORZ:
        return fill(context, {area.left, area.top, area.right, area.top + 1}, line);
    case SS_ETCHEDVERT:
        return fill(context, {area.left, area.top, area.left + 1, area.bottom}, line);
    case SS_ETCHEDFRAME:
        return frame(context, area, line);
    case SS_ICON:
    case SS_BITMAP: {
        const SIZE size = pictureSize(picture);
        RECT place = centred(area, size);
        // Without SS_CENTERIMAGE the picture keeps its own size at the upper left, even if it is
        // larger than the area.
        if (!has(SS_CENTERIMAGE))
            place = {area.left, area.top, area.left + size.cx, area.top + size.cy};
        return drawPicture(context, picture, place);
    }
    }
    paintText(context);
}

void Static::paintText(HDC context) {
    const DWORD kind = type();
    UINT format = kind == SS_CENTER ? DT_CENTER : kind == SS_RIGHT ? DT_RIGHT : DT_LEFT;
    // DrawText centres vertically only with DT_SINGLELINE, so SS_CENTERIMAGE rules out wrapping.
    // The ellipsis styles also keep to one line.
    const bool oneLine = kind == SS_SIMPLE || has(SS_CENTERIMAGE) || style() & SS_ELLIPSISMASK;
    if (oneLine)
        format |= DT_SINGLELINE;
    else if (kind != SS_LEFTNOWORDWRAP)
        format |= DT_WORDBREAK;
    format |= DT_EXPANDTABS;
    format |= style() & SS_ELLIPSISMASK ? DT_END_ELLIPSIS : 0;
    format |= has(SS_CENTERIMAGE) ? DT_VCENTER : 0;
    format |= has(SS_NOPREFIX) ? DT_NOPREFIX : 0;
    // Follows the parent's choice of colours in paint and so overrides its text colour.
    if (!enabled())
        SetTextColor(context, GetSysColor(COLOR_GRAYTEXT));
    drawText(context, text(), client(), format);
}

} // namespace

LRESULT staticProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return controlProcedure<Static>(window, message, wParam, lParam);
}

} // namespace platform
