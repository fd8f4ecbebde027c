// What a person sees of a window and of the named things in it: rows, tabs, buttons, texts. Nothing here
// changes a window, except that a thing out of sight is scrolled into view before it is pointed at.
#pragma once

#include "platform/core/Types.h"
#include "platform/gdi/Surface.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// A place to point at. A window means its middle.
class Spot {
public:
    Spot(POINT onScreen) : point(onScreen) {}
    Spot(HWND window);
    Spot(HWND window, POINT inClient);
    Spot(HWND window, const RECT& inClient); // the middle of it

    POINT onScreen() const { return point; }
    operator POINT() const { return point; }

private:
    POINT point;
};

class Seen {
public:
    Seen(HWND window) : window(window) {}
    operator HWND() const { return window; }
    operator Spot() const { return Spot(window); }

    Seen item(int id) const; // a control in a dialog, or a child by its id, at any depth
    Seen child(std::u16string_view className, int index = 0) const; // at any depth

    std::u16string text() const;
    std::u16string className() const;
    bool exists() const;
    bool visible() const;
    bool enabled() const;
    bool checked() const; // a check box, radio button or push-like button
    bool focused() const;
    RECT rectangle() const; // on the screen
    SIZE size() const;      // of the client area

    struct Scroll {
        int minimum, maximum, page, position;
        bool shown;
    };
    Scroll scroll(int bar) const; // SB_HORZ or SB_VERT of the window, SB_CTL of a scroll bar control

    // Painting: what waits to be painted, how often that was done, and how it looks.
    RECT invalid() const; // in the client area; empty when all is painted
    int paints() const;
    std::shared_ptr<Surface> picture() const; // with frame and children, as if nothing covered it
    COLORREF pixel(int x, int y) const;       // in the client area

    // Lists of any kind: list view, list box, combo box, tree (all items, top to bottom) and tabs.
    std::vector<std::u16string> rows() const;
    std::u16string cell(int row, int column) const;
    int selected() const; // the first selected row, -1 without one
    std::vector<int> selection() const;
    bool ticked(std::u16string_view row) const; // its check box

    // Where a named thing is. A name that isn't there fails the test and says what is.
    Spot at(int x, int y) const { return Spot(window, POINT{x, y}); }
    Spot row(std::u16string_view text) const; // of a list or tree, a tab, or an entry of an open menu
    Spot row(int index) const;
    Spot cellAt(int row, int column) const;
    Spot box(std::u16string_view row) const;      // its check box
    Spot expander(std::u16string_view row) const; // the small button before a tree item
    Spot divider(int column) const;               // right edge of a column's header
    Spot button(int command) const;               // on a tool bar

private:
    HWND window;
};

} // namespace platform
