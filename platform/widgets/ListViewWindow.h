// The list view as its files see it: ListView.cpp handles messages, ListViewDrawing.cpp knows where things
// are and paints them, ListViewInput.cpp follows mouse and keyboard.
#pragma once

#include "platform/gdi/ImageList.h"
#include "platform/user/Drawing.h"
#include "platform/widgets/CellTip.h"
#include "platform/widgets/Control.h"
#include "platform/widgets/LabelEditor.h"
#include "platform/widgets/ListRows.h"
#include "platform/widgets/ListView.h"
#include "platform/widgets/Scroller.h"
#include "platform/widgets/TypeAhead.h"

#include <span>
#include <vector>

namespace platform {

class ListView : public Control {
public:
    using Control::Control;
    LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    // The meaning of the rows, by style.
    bool several() const { return !has(LVS_SINGLESEL); }
    bool hasBoxes() const { return exStyle & LVS_EX_CHECKBOXES; }
    bool ownerData() const { return has(LVS_OWNERDATA); }
    bool report() const { return (style() & LVS_TYPEMASK) == LVS_REPORT; }
    bool largeIcons() const { return (style() & LVS_TYPEMASK) == LVS_ICON && images[LVSIL_NORMAL]; }
    HIMAGELIST shownImages() const { return images[largeIcons() ? LVSIL_NORMAL : LVSIL_SMALL]; }
    LVITEMW askOwner(LVITEMW request) const;
    std::u16string textOf(int row, int column) const;
    int imageOf(int row, int column) const;
    int insert(const LVITEMW& item);
    bool set(const LVITEMW& item);
    bool get(LVITEMW& item) const;
    void setCell(ListCell& cell, const LVITEMW& item) const;
    bool remove(int row);
    bool removeAll();
    void setStates(const std::vector<ListRows::Change>& changes);
    void setState(const ListRows::Change& change);
    void setSelectionOfRun(std::span<const ListRows::Change> run);
    void setStateOfAll(UINT mask, UINT state);
    void select(const Selection& wanted);
    void toggleBox(int row);
    NMLISTVIEW about(int row) const;

    // Columns live in the header.
    int columnCount() const;
    int insertColumn(int index, const LVCOLUMNW& column);
    bool setColumn(int index, const LVCOLUMNW& column);
    bool getColumn(int index, LVCOLUMNW& column) const;
    void setColumnWidth(int index, int width);
    LRESULT headerTold(NMHDR& header);
    LRESULT ofHeader(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return SendMessageW(header, message, wParam, lParam);
    }
    // Each handles some of the list's own messages, and returns `unknownMessage` for the others.
    static constexpr LRESULT unknownMessage = INTPTR_MIN;
    LRESULT askColumns(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT askRows(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT askPlaces(UINT message, WPARAM wParam, LPARAM lParam);

    // Where things are, in client points.
    struct Parts {
        RECT bounds, box, icon, label;
    };
    struct Hit {
        int row = -1;
        int column = -1;
        UINT where = LVHT_NOWHERE;
    };
    void layout() override;
    RECT rowsArea() const;
    RECT cellPlace(int row, int column) const;
    Parts partsOf(int row) const;
    RECT labelOf(int row) const; // no wider than its text
    std::u16string shownText(int row, int column) const;
    bool isCutOff(int row, int column) const; // the cell doesn't show its whole text
    Hit hit(POINT point) const;
    int rowAt(POINT point) const; // -1 where there is none
    int topRow() const { return down.position() * perLine; }
    void redrawRow(int row) const;
    void reveal(int row);
    int widthFor(int column, bool withHeading) const;

    void paint(HDC context) override;
    void paintRow(HDC context, int row, bool parentWants, NMLVCUSTOMDRAW& stage);
    void paintCell(HDC context, int row, int column, const RECT& place, ItemColours colours,
                   Highlight highlight);

    // User input.
    void press(UINT message, WPARAM keys, POINT point);
    bool key(UINT key);
    LRESULT tellClick(UINT code, POINT point, WPARAM keys);
    HWND editLabel(int row);
    void offerTip(POINT point);

    ListRows rows;
    HWND header = nullptr;
    DWORD exStyle = 0;
    HIMAGELIST images[3] = {}; // by LVSIL_
    Scroller down{window, SB_VERT};
    Scroller across{window, SB_HORZ}; // in pixels
    int rowHeight = 17;
    SIZE spacing{0, 0}; // of tiles, as far as it was given
    int tileWidth = 1;
    int perLine = 1; // tiles side by side; `down` counts lines
    int boxWidth = 0;
    SIZE icon{0, 0};
    COLORREF background = CLR_DEFAULT;
    COLORREF textColour = CLR_DEFAULT;
    COLORREF textBackground = CLR_DEFAULT;
    TypeAhead typeAhead;
    LabelEditor labelEditor;
    CellTip cellTip{window};

    static constexpr UINT_PTR editTimer = 0xED17; // a slow second click edits the label
};

} // namespace platform
