// Buttons are laid out when they change; their places are kept with them.
#include "platform/widgets/ToolBar.h"

#include "platform/core/Text.h"
#include "platform/gdi/ImageList.h"
#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/System.h"
#include "platform/widgets/Classes.h"
#include "platform/widgets/Control.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace platform {

namespace {

// Keeps a row of buttons, lays them out, paints them and reports clicks to the parent as
// WM_COMMAND. Messages that alter buttons or sizes end in changed(), which computes all places
// anew and redraws; painting, hit testing and the rectangle messages then read those stored
// places. The mouse works in two steps: a press holds a button and captures the mouse, and a
// release over the same button chooses it. Buttons are addressed by index inside, while many
// messages name them by command, which is looked up first.
constexpr int usualSeparator = 8;
// Layout, painting and the press all divide a drop-down button by this width and must agree on it.
int arrowWidth() { return onThisScreen(12); }

// State and style live in the caller's own record, so TB_GETBUTTON can hand it back as it stands.
struct ToolButton {
    TBBUTTON data{};
    std::u16string text;
    int width = 0; // 0: the usual one
    RECT place{};

    // All the given bits must be set, which matters for styles made of several, such as
    // TBSTYLE_CHECKGROUP. in() is content with one of them.
    bool is(BYTE style) const { return (data.fsStyle & style) == style; }
    bool in(BYTE state) const { return data.fsState & state; }
    bool separates() const { return data.fsStyle & TBSTYLE_SEP; }
    // A separator with a command is laid out like a button but never painted.
    bool isGap() const { return separates() && !data.idCommand; } // else it keeps the place of a window
};

class ToolBar : public Control {
public:
    using Control::Control;
    LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    bool known(int index) const { return index >= 0 && index < int(buttons.size()); }
    // Without an image list, or with a negative number, a button has no picture and takes no space
    // for one.
    bool shows(const ToolButton& button) const { return images && button.data.iBitmap >= 0; }
    int indexOf(int command) const;
    int hit(POINT point) const; // -1 outside and on what can't be pressed
    bool add(int index, const TBBUTTON* data, int count, bool wide);
    void changed();

    void layout() override;
    int widthOf(HDC context, const ToolButton& button) const;
    void paint(HDC context) override;
    void paintButton(HDC context, int index);
    void paintSeparator(HDC context, const ToolButton& separator);
    void paintPicture(HDC context, const ToolButton& button, const RECT& area, bool enabled);
    SIZE pictureSize() const;

    void press(POINT point);
    void release(POINT point);
    void choose(int index);
    LRESULT setState(int command, BYTE bit, bool on);
    bool setInfo(int which, const TBBUTTONINFOW& info);
    LRESULT ask(UINT message, WPARAM wParam, LPARAM lParam);

    std::vector<ToolButton> buttons;
    HIMAGELIST images = nullptr;
    // The least width of a button with no width of its own, and the height of a row without text
    // below.
    SIZE buttonSize{23, 22};
    // The size before any growing for the screen; an image list that can tell its size replaces
    // it.
    SIZE imageSize{16, 15};
    // Index under the mouse or -1. Deleting a button resets this and `held`, since the indices
    // behind it shift.
    int hovered = -1;
    int held = -1; // by the mouse
};

// The first match counts when several buttons share a command; -1 if there is none.
int ToolBar::indexOf(int command) const {
    const auto found =
        std::ranges::find(buttons, command, [](const ToolButton& b) { return b.data.idCommand; });
    return found == buttons.end() ? -1 : int(found - buttons.begin());
}

// Disabled buttons are found too; it is press() that turns them away.
int ToolBar::hit(POINT point) const {
    for (int i = 0; i < int(buttons.size()); ++i)
        if (const ToolButton& button = buttons[size_t(i)];
            !button.separates() && !button.in(TBSTATE_HIDDEN) && PtInRect(&button.place, point))
            return i;
    return -1;
}

// A text may be given, or the number of one, or none (-1).
bool ToolBar::add(int index, const TBBUTTON* data, int count, bool wide) {
    // An index out of range inserts at the nearer end.
    index = std::clamp(index, 0, int(buttons.size()));
    for (int i = 0; i < count; ++i) {
        ToolButton button;
        button.data = data[i];
        // A value up to 0xFFFF isn't an address, so the button gets no text of its own. A real
        // text is copied, after widening if the message was the narrow one.
        if (const auto text = reinterpret_cast<const void*>(data[i].iString); data[i].iString > 0xFFFF)
            button.text = wide ? static_cast<LPCWSTR>(text) : widen(static_cast<LPCSTR>(text));
        // Adding `i` keeps the given order when inserting in the middle.
        buttons.insert(buttons.begin() + index + i, button);
    }
    changed();
    return true;
}

void ToolBar::changed() {
    layout();
    redraw();
}

// ---- places and painting --------------------------------------------------------------------------------

// Pictures grow on a fine screen where the buttons do.
SIZE ToolBar::pictureSize() const {
    const SIZE grown = onThisScreen(imageSize);
    // On a screen of double scale 16 by 15 would grow to 32 by 30. A button of 23 by 22 has no
    // room for that, so the original size stays; one of 46 by 44 takes the grown picture.
    return grown.cx <= buttonSize.cx && grown.cy <= buttonSize.cy ? grown : imageSize;
}

int ToolBar::widthOf(HDC context, const ToolButton& button) const {
    // A width that was set wins over everything and already includes the arrow.
    if (button.width)
        return button.width;
    // A separator has no picture; its `iBitmap` is its width instead.
    if (button.separates())
        return button.data.iBitmap > 0 ? button.data.iBitmap : usualSeparator;
    // In a list-style bar, a text 40 wide beside a picture 16 wide makes 40 + 10 + 20 = 70. A
    // short text can't make a button narrower than the usual width.
    int wide = buttonSize.cx;
    if (!button.text.empty())
        wide = std::max(wide, textWidth(context, button.text) + 10 +
                                  (has(TBSTYLE_LIST) && shows(button) ? int(pictureSize().cx) + 4 : 0));
    return wide + (button.is(TBSTYLE_DROPDOWN) ? arrowWidth() : 0);
}

void ToolBar::layout() {
    const Measure context(window, font());
    // One button with picture and text is enough to make all rows higher, so that they stay even.
    // In a list-style bar the text stands beside the picture and needs no extra height.
    const bool both = std::ranges::any_of(
        buttons, [this](const ToolButton& button) { return shows(button) && !button.text.empty(); });
    const int high = buttonSize.cy + (both && !has(TBSTYLE_LIST) ? lineHeight(context) : 0);
    const int room = width(client());
    int x = 0, y = 0;
    for (size_t i = 0; i < buttons.size(); ++i) {
        ToolButton& button = buttons[i];
        // Hidden buttons stay in the row with no width, so indices need no translation.
        const int wide = button.in(TBSTATE_HIDDEN) ? 0 : widthOf(context, button);
        // The test of `x` keeps a button wider than the bar from leaving an empty row before it. A
        // gap may stand over the edge and doesn't begin a row.
        if (has(TBSTYLE_WRAPABLE) && x > 0 && x + wide > room && !button.isGap())
            x = 0, y += high;
        button.place = {x, y, x + wide, y + high};
        x += wide;
        // The state ends the row after this button, whether or not the bar wraps by itself.
        if (button.in(TBSTATE_WRAP)) {
            x = 0;
            y += high;
            // Its width turns into a height: with rows of 22, a gap of 8 lies from 22 to 30 across
            // the whole bar, and the next row begins at 30.
            if (button.isGap()) { // it lies between the lines
                button.place = {0, y, room, y + wide};
                y += wide;
            }
        }
    }
}

void ToolBar::paint(HDC context) {
    fill(context, client(), GetSysColor(COLOR_3DFACE));
    for (int i = 0; i < int(buttons.size()); ++i)
        if (!buttons[size_t(i)].in(TBSTATE_HIDDEN))
            paintButton(context, i);
}

void ToolBar::paintSeparator(HDC context, const ToolButton& separator) {
    // In a bar that isn't flat, and where a window is to stand, the space stays empty.
    if (!has(TBSTYLE_FLAT) || !separator.isGap())
        return;
    const RECT& place = separator.place;
    const int x = (place.left + place.right) / 2, y = (place.top + place.bottom) / 2;
    const COLORREF line = mixed(GetSysColor(COLOR_3DFACE), GetSysColor(COLOR_3DSHADOW), 60);
    // Lying between rows, the gap gets a horizontal line, else a vertical one, provided it is at
    // least three pixels wide.
    if (separator.in(TBSTATE_WRAP))
        fill(context, {place.left + 3, y, place.right - 3, y + 1}, line);
    else if (width(place) >= 3)
        fill(context, {x, place.top + 3, x + 1, place.bottom - 3}, line);
}

void ToolBar::paintPicture(HDC context, const ToolButton& button, const RECT& area, bool enabled) {
    const SIZE size = pictureSize();
    const RECT spot = centred(area, size);
    IMAGELISTDRAWPARAMS parameters{};
    parameters.cbSize = sizeof parameters;
    parameters.himl = images;
    parameters.i = button.data.iBitmap;
    parameters.hdcDst = context;
    parameters.x = spot.left;
    parameters.y = spot.top;
    parameters.rgbBk = CLR_NONE;
    // Scaling is asked for just when pictureSize() chose the grown size; otherwise the picture is
    // drawn as it is in the list.
    parameters.fStyle = ILD_TRANSPARENT | (size.cx > imageSize.cx ? ILD_DPISCALE : 0);
    parameters.fState = enabled ? ILS_NORMAL : ILS_SATURATE;
    ImageList_DrawIndirect(&parameters);
}

void ToolBar::paintButton(HDC context, int index) {
    const ToolButton& button = buttons[size_t(index)];
    if (button.separates())
        return paintSeparator(context, button);
    RECT place = button.place;
    const bool enabled = this->enabled() && button.in(TBSTATE_ENABLED);
    // Pressed by its state, or held by the mouse while the pointer is over it. Moving off lets the
    // button come up, moving back pushes it down again.
    const bool down = button.in(TBSTATE_PRESSED) || (held == index && hovered == index);
    UINT state = DFCS_BUTTONPUSH | (has(TBSTYLE_FLAT) ? DFCS_FLAT : 0);
    state |= enabled ? 0 : DFCS_INACTIVE;
    // While one button is held, no other lights up under the pointer.
    state |= down ? DFCS_PUSHED : hovered == index && hot() && held < 0 ? DFCS_HOT : 0;
    // One of the two states suffices, so an undecided button looks like a checked one.
    state |= button.in(TBSTATE_CHECKED | TBSTATE_INDETERMINATE) ? DFCS_CHECKED : 0;
    RECT face = inflated(place, 0, -1);
    DrawFrameControl(context, &face, DFC_BUTTON, state);

    if (button.is(TBSTYLE_DROPDOWN)) {
        RECT arrow = place;
        // One edge for both parts: in a button from 0 to 60 with an arrow of 12, the rest ends at
        // 48, and picture and text below are placed in that rest.
        arrow.left = place.right = place.right - arrowWidth();
        DrawFrameControl(context, &arrow, DFC_SCROLL,
                         DFCS_SCROLLDOWN | DFCS_TRANSPARENT | (enabled ? 0 : DFCS_INACTIVE));
    }
    // Both start with the whole space, which is right when just one of them is there.
    RECT picture = place, text = place;
    const bool both = shows(button) && !button.text.empty(), beside = both && has(TBSTYLE_LIST);
    if (beside) {
        picture.right = text.left = place.left + pictureSize().cx + 8;
    } else if (both) {
        // The picture gets the height of a plain button, the text the line that layout() added
        // below, beginning three pixels higher to stand closer.
        picture.bottom = place.top + buttonSize.cy;
        text.top = picture.bottom - 3;
    }
    if (shows(button))
        paintPicture(context, button, picture, enabled);
    SetTextColor(context, GetSysColor(enabled ? COLOR_BTNTEXT : COLOR_GRAYTEXT));
    if (!button.text.empty())
        drawText(context, button.text, text, DT_SINGLELINE | DT_VCENTER | (beside ? DT_LEFT : DT_CENTER));
}

// ---- mouse ----------------------------------------------------------------------------------------------

void ToolBar::press(POINT point) {
    const int index = hit(point);
    if (index < 0 || !buttons[size_t(index)].in(TBSTATE_ENABLED))
        return;
    const ToolButton& button = buttons[size_t(index)];
    // The arrow reports at once on the press, with the button's rectangle for the parent to place
    // a menu by. Nothing is held or captured, so the release that follows chooses nothing.
    if (button.is(TBSTYLE_DROPDOWN) && point.x >= button.place.right - arrowWidth()) {
        NMTOOLBARW record{};
        record.iItem = button.data.idCommand;
        record.tbButton = button.data;
        record.rcButton = button.place;
        notify(TBN_DROPDOWN, record);
        return;
    }
    // `hovered` is set as well, so the button appears pushed without waiting for a mouse move.
    held = hovered = index;
    // Brings the release here even if it happens outside the window.
    SetCapture(window);
    redraw();
}

void ToolBar::release(POINT point) {
    // Taken out before the capture is released, because WM_CAPTURECHANGED clears `held` and the
    // index would be lost.
    const int index = std::exchange(held, -1);
    if (GetCapture() == window)
        ReleaseCapture();
    redraw();
    // A release elsewhere cancels the click. The index is -1 when no button was held.
    if (known(index) && hit(point) == index)
        choose(index);
}

void ToolBar::choose(int index) {
    ToolButton& button = buttons[size_t(index)];
    // Copied, since the parent may add or delete buttons while it handles the command, and
    // `button` would then refer to nothing.
    const int id = button.data.idCommand;
    // Has to be tested before TBSTYLE_CHECK, whose bit such a button has too. It can be clicked on
    // but not off; a plain check button toggles.
    if (button.is(TBSTYLE_CHECKGROUP))
        setState(id, TBSTATE_CHECKED, true);
    else if (button.is(TBSTYLE_CHECK))
        button.data.fsState ^= TBSTATE_CHECKED;
    // After the state has changed, so that the parent reads the new one.
    SendMessageW(parent(), WM_COMMAND, MAKEWPARAM(id, 0), reinterpret_cast<LPARAM>(window));
}

// ---- messages -------------------------------------------------------------------------------------------

LRESULT ToolBar::setState(int command, BYTE bit, bool on) {
    const int index = indexOf(command);
    if (index < 0)
        return FALSE;
    BYTE& state = buttons[size_t(index)].data.fsState;
    state = BYTE(on ? state | bit : state & ~bit);
    // Neighbours are cleared in both directions up to the first button outside a group. With 2, 3
    // and 4 grouped between separators, checking 3 clears 2 and 4. Switching one off checks no
    // other.
    if (on && bit == TBSTATE_CHECKED && buttons[size_t(index)].is(TBSTYLE_GROUP)) {
        // The others of the unbroken row of such buttons come up.
        for (const int step : {-1, 1})
            for (int i = index + step; known(i) && buttons[size_t(i)].is(TBSTYLE_GROUP); i += step)
                buttons[size_t(i)].data.fsState &= BYTE(~TBSTATE_CHECKED);
    }
    // A new layout too, because hiding a button moves those behind it.
    changed();
    return TRUE;
}

// `which` is an index or a command, depending on the mask. Fields not named in the mask keep their
// values, and an unknown button changes nothing.
bool ToolBar::setInfo(int which, const TBBUTTONINFOW& info) {
    const int index = info.dwMask & TBIF_BYINDEX ? which : indexOf(which);
    if (!known(index))
        return false;
    ToolButton& button = buttons[size_t(index)];
    if (info.dwMask & TBIF_COMMAND)
        button.data.idCommand = info.idCommand;
    if (info.dwMask & TBIF_IMAGE)
        button.data.iBitmap = info.iImage;
    if (info.dwMask & TBIF_STATE)
        button.data.fsState = info.fsState;
    if (info.dwMask & TBIF_STYLE)
        button.data.fsStyle = info.fsStyle;
    // 0 returns to the width computed from text and picture.
    if (info.dwMask & TBIF_SIZE)
        button.width = info.cx;
    if (info.dwMask & TBIF_LPARAM)
        button.data.dwData = info.lParam;
    if (info.dwMask & TBIF_TEXT)
        button.text = info.pszText ? info.pszText : u"";
    changed();
    return true;
}

LRESULT ToolBar::handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const POINT point{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
    switch (message) {
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        return press(point), 0;
    case WM_LBUTTONUP:
        return release(point), 0;
    case WM_MOUSEMOVE:
        // Redraws when the pointer reaches another button, not with every move. While the mouse is
        // captured this also keeps a held button's look up to date.
        if (const int now = hit(point); now != hovered) {
            hovered = now;
            redraw();
        }
        break;
    case WM_MOUSELEAVE:
        hovered = -1;
        break;
    // The press is given up without a command, also when another window took the capture.
    case WM_CAPTURECHANGED:
        held = -1;
        redraw();
        return 0;
    }
    // Mouse moves and leaving go on to the base class this way too.
    return ask(message, wParam, lParam);
}

LRESULT ToolBar::ask(UINT message, WPARAM wParam, LPARAM lParam) {
    // The same value under two names: the message decides whether it is a position or a command.
    const int index = int(wParam), command = int(wParam);
    // Four states with the same handling: one message sets the bit, the other asks for it.
    static constexpr struct {
        UINT set, get;
        BYTE state;
    } states[] = {{TB_ENABLEBUTTON, TB_ISBUTTONENABLED, TBSTATE_ENABLED},
                  {TB_CHECKBUTTON, TB_ISBUTTONCHECKED, TBSTATE_CHECKED},
                  {TB_PRESSBUTTON, TB_ISBUTTONPRESSED, TBSTATE_PRESSED},
                  {TB_HIDEBUTTON, TB_ISBUTTONHIDDEN, TBSTATE_HIDDEN}};
    for (const auto& each : states) {
        // The low word of lParam is the switch; the high word is ignored.
        if (message == each.set)
            return setState(command, each.state, LOWORD(uint64_t(lParam)) != 0);
        // -1 tells an unknown command from a state that is off, which gives 0.
        if (message == each.get)
            return indexOf(command) < 0 ? -1 : buttons[size_t(indexOf(command))].in(each.state);
    }

    switch (message) {
    case TB_BUTTONSTRUCTSIZE:
        return 0;
    // The two messages differ in nothing but how a text is encoded.
    case TB_ADDBUTTONSA:
    case TB_ADDBUTTONSW:
        return add(int(buttons.size()), reinterpret_cast<const TBBUTTON*>(lParam), int(wParam),
                   message == TB_ADDBUTTONSW);
    case TB_INSERTBUTTONW:
        return add(index, reinterpret_cast<const TBBUTTON*>(lParam), 1, true);
    case TB_DELETEBUTTON:
        if (!known(index))
            return FALSE;
        buttons.erase(buttons.begin() + index);
        // Buttons behind the deleted one have moved down by one, so the kept indices would point
        // at the wrong ones.
        hovered = held = -1;
        changed();
        return TRUE;
    case TB_BUTTONCOUNT:
        return LRESULT(buttons.size());
    case TB_GETBUTTON:
        return known(index) && (*reinterpret_cast<TBBUTTON*>(lParam) = buttons[wParam].data, true);
    case TB_COMMANDTOINDEX:
        return indexOf(command);
    case TB_GETSTATE:
        return indexOf(command) < 0 ? -1 : buttons[size_t(indexOf(command))].data.fsState;
    case TB_SETBUTTONINFOW:
        return setInfo(int(wParam), *reinterpret_cast<const TBBUTTONINFOW*>(lParam));

    case TB_GETITEMRECT:
    case TB_GETRECT: {
        const int which = message == TB_GETRECT ? indexOf(command) : index;
        // A hidden button has no rectangle to give, and the caller's stays untouched.
        if (!known(which) || buttons[size_t(which)].in(TBSTATE_HIDDEN))
            return FALSE;
        *reinterpret_cast<RECT*>(lParam) = buttons[size_t(which)].place;
        return TRUE;
    }
    case TB_HITTEST: {
        // Below 0 on a separator and outside.
        const POINT point = *reinterpret_cast<const POINT*>(lParam);
        // With five buttons, a separator at 2 gives -3 and a point outside gives -6. The extra 1
        // keeps a separator at 0 apart from button 0. Hidden buttons have empty places and are
        // never hit.
        for (int i = 0; i < int(buttons.size()); ++i)
            if (PtInRect(&buttons[size_t(i)].place, point))
                return buttons[size_t(i)].separates() ? -i - 1 : i;
        return -int(buttons.size()) - 1;
    }
    case TB_SETBUTTONSIZE:
    case TB_SETBITMAPSIZE: {
        SIZE& size = message == TB_SETBUTTONSIZE ? buttonSize : imageSize;
        // Width and height are packed into lParam; neither may fall below 1.
        size = {std::max(GET_X_LPARAM(lParam), 1), std::max(GET_Y_LPARAM(lParam), 1)};
        changed();
        return TRUE;
    }
    case TB_SETIMAGELIST: {
        const HIMAGELIST former = std::exchange(images, reinterpret_cast<HIMAGELIST>(lParam));
        int wide = 0, high = 0;
        // Fails when there is no list, for instance after it was taken away, and the size stays as
        // it was.
        if (ImageList_GetIconSize(images, &wide, &high))
            imageSize = {wide, high};
        changed();
        // The caller gets the former list back; the bar destroys neither.
        return reinterpret_cast<LRESULT>(former);
    }
    }
    return Control::handle(message, wParam, lParam);
}

} // namespace

LRESULT toolBarProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return controlProcedure<ToolBar>(window, message, wParam, lParam);
}

} // namespace platform
