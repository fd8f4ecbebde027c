// One class for all kinds of buttons: the type in the style decides how a press acts and how it looks.
#include "platform/widgets/Button.h"

#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/System.h"
#include "platform/user/TabOrder.h"
#include "platform/widgets/Classes.h"
#include "platform/widgets/Control.h"

#include <algorithm>
#include <utility>

namespace platform {

namespace {

// Turns mouse, keyboard and button messages into presses, check states and notifications to the
// parent, and paints the result. A press sets `held` and shows the button down; release ends it
// and, if it ended inside, calls click, which updates the automatic types before it sends
// BN_CLICKED. Losing the capture or the focus ends a press without a click. `pressed` is only what
// is shown, so it can change while `held` stays. Painting reads the same state and picks one of
// four ways by type and style.
class Button : public Control {
public:
    using Control::Control;
    LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void paint(HDC context) override;
    void paintPush(HDC context);
    void paintMark(HDC context);
    void paintGroup(HDC context);
    void paintContent(HDC context, RECT area, UINT format);

    DWORD type() const { return style() & BS_TYPEMASK; }
    bool isRadio() const { return type() == BS_RADIOBUTTON || type() == BS_AUTORADIOBUTTON; }
    bool isMark() const { return isRadio() || isCheckBox(); }
    bool isCheckBox() const {
        const DWORD t = type();
        return t == BS_CHECKBOX || t == BS_AUTOCHECKBOX || t == BS_3STATE || t == BS_AUTO3STATE;
    }
    bool tellsMore() const { return has(BS_NOTIFY) || type() == BS_OWNERDRAW || type() == BS_USERBUTTON; }
    LRESULT dialogCode() const;

    void press(bool down);
    void release(bool inside);
    void click();
    void setCheck(UINT state);
    void clearGroup();

    // 0, 1 or 2, as setCheck limits it. Stays 0 for types that are neither check box nor radio
    // button, unless BM_SETSTYLE changes the type later.
    UINT check = BST_UNCHECKED;
    bool pressed = false; // shown so
    bool held = false;    // by the mouse or the space bar, also while the mouse is outside
    // Only exchanged by BM_SETIMAGE, which hands the former one back to the sender; nothing here
    // deletes it.
    HANDLE picture = nullptr;
};

LRESULT Button::dialogCode() const {
    switch (type()) {
    case BS_PUSHBUTTON:
        return DLGC_BUTTON | DLGC_UNDEFPUSHBUTTON;
    case BS_DEFPUSHBUTTON:
        return DLGC_BUTTON | DLGC_DEFPUSHBUTTON;
    case BS_GROUPBOX:
        return DLGC_STATIC;
    }
    // The radio flag is also what clearGroup asks for, to recognise the other radio buttons of a
    // group.
    return isRadio() ? DLGC_BUTTON | DLGC_RADIOBUTTON : DLGC_BUTTON;
}

void Button::press(bool down) {
    // Mouse moves call this again and again during a press; only a real change is redrawn.
    if (pressed == down)
        return;
    pressed = down;
    redraw();
}

void Button::release(bool inside) {
    // Remembered before ReleaseCapture, whose WM_CAPTURECHANGED comes back into handle and clears
    // `held`. The click comes last, when the button is up and the mouse is free, because the
    // parent may do anything in answer.
    const bool wasHeld = held;
    held = false;
    press(false);
    if (GetCapture() == window)
        ReleaseCapture();
    if (wasHeld && inside)
        click();
}

void Button::click() {
    // The automatic types change first, so that a parent that asks for the state during BN_CLICKED
    // sees the new one. The plain types have no case: their check is left to the parent.
    switch (type()) {
    case BS_AUTOCHECKBOX:
        setCheck(check ? BST_UNCHECKED : BST_CHECKED);
        break;
    case BS_AUTO3STATE:
        // Goes round through unchecked, checked and indeterminate: 0, 1, 2 and back to 0.
        setCheck((check + 1) % 3);
        break;
    case BS_AUTORADIOBUTTON:
        clearGroup();
        setCheck(BST_CHECKED);
        break;
    }
    command(BN_CLICKED);
}

void Button::setCheck(UINT state) {
    if (!isMark())
        return;
    const bool three = type() == BS_3STATE || type() == BS_AUTO3STATE;
    // A two-state button turns 2 into 1; a three-state one turns 7 into 2.
    state = state > BST_CHECKED && !three ? BST_CHECKED : std::min(state, BST_INDETERMINATE);
    // Done even if the check stays the same, so that the tab stop agrees with it after every call.
    if (isRadio()) // Tab goes to the one that is checked
        SetWindowLongW(window, GWL_STYLE, LONG(state ? style() | WS_TABSTOP : style() & ~WS_TABSTOP));
    if (check != state) {
        check = state;
        redraw();
    }
}

void Button::clearGroup() {
    const HWND dialog = parent();
    HWND other = window;
    // The test stands at the end because the walk starts at this button. It goes round the group
    // until it is back here, or until there is no next item.
    do {
        other = GetNextDlgGroupItem(dialog, other, FALSE);
        if (other && other != window && (SendMessageW(other, WM_GETDLGCODE, 0, 0) & DLGC_RADIOBUTTON))
            SendMessageW(other, BM_SETCHECK, BST_UNCHECKED, 0);
    } while (other && other != window);
}

LRESULT Button::handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_NCHITTEST:
        // Lets the mouse through to what lies beneath, so a group box doesn't take clicks meant
        // for the controls it surrounds.
        return type() == BS_GROUPBOX ? HTTRANSPARENT : DefWindowProcW(window, message, wParam, lParam);
    case WM_GETDLGCODE:
        return dialogCode();

    case WM_LBUTTONDBLCLK:
        // These types report the double click in place of a second press. For the others it counts
        // as another press, so quick clicking on a check box toggles it each time.
        if (tellsMore() || type() == BS_RADIOBUTTON)
            return command(BN_DOUBLECLICKED), 0;
        [[fallthrough]];
    case WM_LBUTTONDOWN:
        // Set before SetFocus, because a focus that is lost again during that call runs
        // release(false) and clears it. The test below would otherwise not notice.
        held = true;
        SetFocus(window);
        if (held) { // whoever lost the focus may have taken it back
            SetCapture(window);
            press(true);
        }
        return 0;
    case WM_MOUSEMOVE:
        // The button rises when the mouse leaves it and goes down again when it returns, while
        // `held` remains. So a release outside does not click.
        if (held && GetCapture() == window) {
            const RECT area = client();
            press(PtInRect(&area, {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)}));
        }
        break;
    case WM_LBUTTONUP: {
        const RECT area = client();
        release(PtInRect(&area, {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)}));
        return 0;
    }
    case WM_CAPTURECHANGED:
        held = false;
        press(false);
        return 0;

    case WM_KEYDOWN:
        // Key repeat sends this message again while the space bar is down; `held` keeps it from
        // starting a new press.
        if (wParam == VK_SPACE && !held) {
            held = true;
            press(true);
            return 0;
        }
        break;
    case WM_KEYUP:
        if (wParam == VK_SPACE)
            return release(true), 0;
        break;
    case WM_SETFOCUS:
    case WM_KILLFOCUS: {
        const LRESULT result = Control::handle(message, wParam, lParam);
        // Must not click: the user went elsewhere with the button or the space bar still down.
        if (message == WM_KILLFOCUS)
            release(false);
        if (tellsMore())
            command(message == WM_SETFOCUS ? BN_SETFOCUS : BN_KILLFOCUS);
        return result;
    }

    case WM_SETTEXT: {
        const LRESULT result = DefWindowProcW(window, message, wParam, lParam);
        if (type() == BS_GROUPBOX) { // it paints no ground, so the parent must wipe out the former caption
            // The rectangle is mapped as two points, its corners, from this window to the parent.
            RECT place = client();
            MapWindowPoints(window, parent(), reinterpret_cast<POINT*>(&place), 2);
            InvalidateRect(parent(), &place, TRUE);
        }
        redraw();
        return result;
    }

    case BM_GETCHECK:
        return check;
    case BM_SETCHECK:
        return setCheck(UINT(wParam)), 0;
    case BM_GETSTATE:
        return check | (pressed ? BST_PUSHED : 0) | (focused() ? BST_FOCUS : 0);
    case BM_SETSTATE:
        // Changes the look alone. `held` is untouched, so a later button release does not click
        // because of it.
        return press(wParam != 0), 0;
    case BM_SETSTYLE:
        SetWindowLongW(window, GWL_STYLE, LONG((style() & ~BS_TYPEMASK) | (wParam & BS_TYPEMASK)));
        redraw();
        return 0;
    case BM_CLICK:
        // Plays a press and release at point (0, 0), which lies inside any client area that isn't
        // empty. Focus, capture, check state and notification thus follow the same path as for a
        // real mouse.
        SendMessageW(window, WM_LBUTTONDOWN, MK_LBUTTON, 0);
        SendMessageW(window, WM_LBUTTONUP, 0, 0);
        return 0;
    case BM_GETIMAGE:
        return reinterpret_cast<LRESULT>(picture);
    case BM_SETIMAGE: {
        const HANDLE former = std::exchange(picture, reinterpret_cast<HANDLE>(lParam));
        redraw();
        return reinterpret_cast<LRESULT>(former);
    }
    }
    return Control::handle(message, wParam, lParam);
}

// ---- painting -------------------------------------------------------------------------------------------

void Button::paint(HDC context) {
    // BS_PUSHLIKE sends check boxes and radio buttons to paintPush, where the check shows as
    // DFCS_CHECKED.
    if (type() == BS_OWNERDRAW) {
        parentColours(context, WM_CTLCOLORBTN);
        drawByOwner(context, ODT_BUTTON, client(),
                    (pressed ? ODS_SELECTED : 0) | (focused() ? ODS_FOCUS : 0) |
                        (enabled() ? 0 : ODS_DISABLED));
    } else if (type() == BS_GROUPBOX) {
        paintGroup(context);
    } else if (isMark() && !has(BS_PUSHLIKE)) {
        paintMark(context);
    } else {
        paintPush(context);
    }
}

void Button::paintContent(HDC context, RECT area, UINT format) {
    if (has(BS_BITMAP) || has(BS_ICON)) {
        drawPicture(context, picture, centred(area, pictureSize(picture)));
        return;
    }
    const std::u16string label = text();
    format |= has(BS_MULTILINE) ? DT_WORDBREAK : DT_SINGLELINE;
    // DrawText can't centre several lines vertically.
    const SIZE size = textSize(context, label, format, width(area));
    // BS_VCENTER is BS_TOP and BS_BOTTOM together, so it serves as the mask, and both bits or none
    // mean centred. Text 16 high in an area of 40 starts 12 lower.
    const DWORD vertical = style() & BS_VCENTER;
    if (vertical == BS_BOTTOM)
        area.top = area.bottom - size.cy;
    else if (vertical != BS_TOP)
        area.top += (height(area) - size.cy) / 2;
    drawText(context, label, area, format);
}

void Button::paintPush(HDC context) {
    RECT area = client();
    paintBackground(context, area, WM_CTLCOLORBTN);
    UINT state = DFCS_BUTTONPUSH;
    state |= enabled() ? 0 : DFCS_INACTIVE;
    // Pressed goes before hot, so only one of the two is passed on.
    state |= pressed ? DFCS_PUSHED : hot() ? DFCS_HOT : 0;
    state |= check ? DFCS_CHECKED : 0;
    state |= has(BS_FLAT) ? DFCS_FLAT : 0;
    state |= type() == BS_DEFPUSHBUTTON ? defaultButton : 0;
    DrawFrameControl(context, &area, DFC_BUTTON, state);

    SetTextColor(context, GetSysColor(enabled() ? COLOR_BTNTEXT : COLOR_GRAYTEXT));
    // BS_CENTER likewise combines the left and right bits; neither or both centre the label.
    const DWORD place = style() & BS_CENTER;
    const UINT format = place == BS_LEFT ? DT_LEFT : place == BS_RIGHT ? DT_RIGHT : DT_CENTER;
    paintContent(context, inflated(area, has(BS_BITMAP) || has(BS_ICON) ? -2 : -5, -2), format);
    if (focused()) {
        const RECT ring = inflated(area, -3, -3);
        DrawFocusRect(context, &ring);
    }
}

void Button::paintMark(HDC context) {
    const int size = checkBoxSize(), gap = onThisScreen(5);
    const RECT area = client();
    paintBackground(context, area, WM_CTLCOLORSTATIC);

    UINT state = isRadio() ? DFCS_BUTTONRADIO : DFCS_BUTTONCHECK;
    state |= check == BST_INDETERMINATE ? DFCS_BUTTON3STATE : 0;
    state |= check ? DFCS_CHECKED : 0;
    state |= enabled() ? 0 : DFCS_INACTIVE;
    state |= pressed ? DFCS_PUSHED : hot() ? DFCS_HOT : 0;
    const bool right = has(BS_LEFTTEXT);
    // In a width of 100 with a mark of 13 and a gap of 5, the mark takes 0 to 13 and the label 18
    // to 100. With BS_LEFTTEXT the label takes 0 to 82 and the mark 87 to 100.
    RECT mark = area, label = area;
    if (right) {
        mark.left = area.right - size;
        label.right = mark.left - gap;
    } else {
        mark.right = area.left + size;
        label.left = mark.right + gap;
    }
    // BS_VCENTER contains the BS_TOP bit, hence the second test. Only for top alignment is the
    // mark's rectangle cut to the first line; otherwise it keeps the full height.
    if (has(BS_TOP) && !has(BS_VCENTER))
        mark.bottom = mark.top + lineHeight(context);
    DrawFrameControl(context, &mark, DFC_BUTTON, state);

    if (!enabled())
        SetTextColor(context, GetSysColor(COLOR_GRAYTEXT));
    const UINT format = has(BS_RIGHT) && !has(BS_CENTER) ? DT_RIGHT : DT_LEFT;
    paintContent(context, label, format);
    if (focused() && !has(BS_BITMAP) && !has(BS_ICON)) {
        const SIZE extent =
            textSize(context, text(), has(BS_MULTILINE) ? DT_WORDBREAK : DT_SINGLELINE, width(label));
        RECT ring = centred(label, extent);
        OffsetRect(&ring, label.left - ring.left, 0);
        InflateRect(&ring, 2, 1);
        // The ring was widened beyond the text and could reach outside the client area.
        IntersectRect(&ring, &ring, &area);
        DrawFocusRect(context, &ring);
    }
}

// The frame alone: what it surrounds belongs to the parent, or to nobody where the parent leaves its children
// out.
void Button::paintGroup(HDC context) {
    const RECT area = client();
    const std::u16string label = text();
    const HBRUSH brush = parentColours(context, WM_CTLCOLORSTATIC);
    // Such a parent does not paint beneath its children, so the inside of the group would keep old
    // pixels. It is filled here, with the visible siblings cut out so that they aren't painted
    // over.
    if (DWORD(GetWindowLongW(parent(), GWL_STYLE)) & WS_CLIPCHILDREN) {
        // Restores the clipping at the end of this block; the border and caption below are drawn
        // without those holes.
        const SavedContext saved(context);
        for (HWND other = GetWindow(window, GW_HWNDFIRST); other; other = GetWindow(other, GW_HWNDNEXT)) {
            if (other == window || !IsWindowVisible(other))
                continue;
            RECT place;
            GetWindowRect(other, &place);
            MapWindowPoints(nullptr, window, reinterpret_cast<POINT*>(&place), 2);
            ExcludeClipRect(context, place.left, place.top, place.right, place.bottom);
        }
        FillRect(context, &area, brush);
    }
    constexpr int indent = 8, margin = 3;
    const int line = lineHeight(context);
    // The upper border runs through the middle of the caption line: with a line of 16 it starts 8
    // below the top.
    const RECT border{area.left, area.top + line / 2, area.right, area.bottom};
    frame(context, border, mixed(GetSysColor(COLOR_3DFACE), GetSysColor(COLOR_3DSHADOW), 60));
    if (label.empty())
        return;
    // Leaves the indent free on both sides: a box 100 wide gives the caption at most 84, and a
    // longer one ends in an ellipsis.
    const int wide = std::min(textSize(context, label, DT_SINGLELINE).cx, LONG(width(area) - 2 * indent));
    const RECT place{area.left + indent, area.top, area.left + indent + wide, area.top + line};
    const RECT ground = inflated(place, margin, 0);
    // Wipes out the border behind the caption, with a margin of 3 on each side, so it must come
    // after the frame and before the text.
    FillRect(context, &ground, brush);
    if (!enabled())
        SetTextColor(context, GetSysColor(COLOR_GRAYTEXT));
    drawText(context, label, place, DT_SINGLELINE | DT_END_ELLIPSIS);
}

} // namespace

LRESULT buttonProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return controlProcedure<Button>(window, message, wParam, lParam);
}

} // namespace platform
