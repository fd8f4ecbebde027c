// The rows of anything that lists something: list view, list box, combo box, tree, tabs, menu. One reader a
// kind, found by the window's class.
#pragma once

#include "platform/core/Types.h"

#include <memory>
#include <string>

namespace platform {

class Rows {
public:
    virtual ~Rows() = default;
    virtual int count() = 0;
    virtual std::u16string text(int row) = 0;
    virtual RECT rectangle(int row) = 0; // in the client area
    virtual bool selected(int row) = 0;
    virtual void bringIntoView(int row) {}

    // Parts of a row that have no rectangle of their own are found by hit testing.
    enum class Part { CheckBox, Expander };
    virtual bool isAt(POINT point, Part part) { return false; }
    virtual bool ticked(int row) { return false; }
    virtual std::u16string cell(int row, int column) { return column == 0 ? text(row) : std::u16string(); }
    virtual RECT cellRectangle(int row, int column) { return rectangle(row); }
};

// Null for a window that lists nothing.
std::unique_ptr<Rows> rowsOf(HWND window);

} // namespace platform
