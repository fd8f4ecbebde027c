// The base of every control: one object per window, its painting, its colours, its notifications, and whether
// the mouse is over it.
//
// The object lives until the outermost call into it returns, so a handler may destroy the window: members
// stay valid, and calls with the dead window do nothing.
#pragma once

#include "platform/core/Types.h"
#include "platform/user/Window.h"
#include "platform/widgets/Notify.h"

#include <memory>
#include <string>
#include <string_view>

namespace platform {

// The key's state as of the current message.
bool isDown(int key);

class Control {
public:
    explicit Control(HWND window) : window(window) {}
    virtual ~Control() = default;
    Control(const Control&) = delete;
    Control& operator=(const Control&) = delete;

    // Receives every message of the window. Controls handle what they know and pass the rest to their base
    // class.
    virtual LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam);

    const HWND window;

protected:
    // The whole client area; the context has the control's font and draws text without a background.
    virtual void paint(HDC) {}
    // For the inner ring of a sunken border, which belongs to the contents; null leaves it as it is.
    virtual HBRUSH ringBrush(HDC context) const;
    // Called when the size, the font or a style has changed. The control is repainted anyway.
    virtual void layout() {}

    DWORD style() const { return DWORD(GetWindowLongW(window, GWL_STYLE)); }
    bool has(DWORD bits) const { return (style() & bits) == bits; }
    bool enabled() const { return IsWindowEnabled(window); }
    bool focused() const;
    bool hot() const { return mouseOver && enabled(); }
    RECT client() const;
    HFONT font() const;
    std::u16string text() const; // as anybody would read it
    void redraw(const RECT* area = nullptr) const;
    void redrawFrame() const;                   // and all within
    void resizeTo(int width, int height) const; // with the frame
    // During a drag: repeats WM_MOUSEMOVE while the mouse stays outside, so that lists scroll.
    void repeatOutside(POINT mouse) const;

    void askForMenu(POINT inClient) const; // WM_CONTEXTMENU

    HWND parent() const { return GetParent(window); }
    UINT id() const { return UINT(GetDlgCtrlID(window)); }
    LRESULT command(UINT code) const; // WM_COMMAND
    LRESULT notify(UINT code) const;  // WM_NOTIFY with nothing but its header
    template <class Record>
    LRESULT notify(UINT code, Record& record) const {
        return notify(code, reinterpret_cast<NMHDR*>(&record));
    }
    // Lets the parent draw the area: the whole control, or one of its items. `type` is ODT_, `state` ODS_.
    void drawByOwner(HDC context, UINT type, const RECT& area, UINT state, int item = 0,
                     UINT_PTR data = 0) const;
    // Handles WM_GETTEXT with as much of the text as fits into a buffer of that size.
    static LRESULT giveText(std::u16string_view text, WPARAM size, LPARAM buffer);
    // Lets the parent choose the colours, by one of WM_CTLCOLOR..., and returns the brush for the background.
    HBRUSH parentColours(HDC context, UINT message) const;
    // Fills the area as the parent's own background.
    void paintBackground(HDC context, const RECT& area, UINT message) const;

private:
    LRESULT notify(UINT code, NMHDR* header) const;
    void paintInto(HDC context);
    void paintRing() const;

    bool mouseOver = false;
};

// Window procedure of a class whose windows are each a T.
LRESULT handleControl(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
void attachControl(std::shared_ptr<Control> control);
template <class T>
LRESULT controlProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_NCCREATE)
        attachControl(std::make_shared<T>(window));
    return handleControl(window, message, wParam, lParam);
}

} // namespace platform
