// Keeps the entries and draws them for the owner-drawn combo box inside.
#include "platform/widgets/ComboBoxEx.h"

#include "platform/core/Text.h"
#include "platform/gdi/ImageList.h"
#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/widgets/Classes.h"
#include "platform/widgets/Control.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

namespace platform {

namespace {

// Wraps an owner-drawn combo box in an outer window and keeps an Entry with text, images, indent
// and data for each row. The entries and the rows of the inner box must stay in step, so
// inserting, deleting and resetting change both. handle() takes window messages and what the inner
// box sends its parent; the rest goes to ask(), which answers entry messages, forwards other CB_
// messages and leaves what remains to Control.
constexpr int margin = 2, gap = 4, indentStep = 10;

struct Entry {
    std::optional<std::u16string> text = u""; // none: the parent is asked each time
    int image = -1;
    std::optional<int> selectedImage;
    int indent = 0;
    LPARAM data = 0;

    void set(const COMBOBOXEXITEMW& item) {
        // The callback marker is not a readable string, so it is tested before any text is copied.
        // A null pointer gives an empty text.
        if (item.mask & CBEIF_TEXT && item.pszText == LPSTR_TEXTCALLBACKW)
            text.reset();
        else if (item.mask & CBEIF_TEXT)
            text = item.pszText ? item.pszText : u"";
        if (item.mask & CBEIF_IMAGE)
            image = item.iImage;
        if (item.mask & CBEIF_SELECTEDIMAGE)
            selectedImage = item.iSelectedImage;
        if (item.mask & CBEIF_INDENT)
            indent = item.iIndent;
        if (item.mask & CBEIF_LPARAM)
            data = item.lParam;
    }
};

class ComboBoxEx : public Control {
public:
    using Control::Control;
    LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    LRESULT ofCombo(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return SendMessageW(combo, message, wParam, lParam);
    }
    bool known(INT_PTR row) const { return row >= 0 && row < INT_PTR(entries.size()); }
    std::u16string textOf(int row) const;
    int insert(const COMBOBOXEXITEMW& item);
    bool get(COMBOBOXEXITEMW& item) const;
    void fitRows();
    void draw(const DRAWITEMSTRUCT& item) const;
    LRESULT ask(UINT message, WPARAM wParam, LPARAM lParam);

    HWND combo = nullptr;
    HIMAGELIST images = nullptr; // stays the caller's
    std::vector<Entry> entries;
};

std::u16string ComboBoxEx::textOf(int row) const {
    if (!known(row))
        return {};
    const Entry& entry = entries[size_t(row)];
    if (entry.text)
        return *entry.text;
    // The parent may fill this buffer, up to 259 characters and the terminator, or point pszText
    // at a string of its own, so the result is read through the record. An untouched buffer gives
    // an empty text.
    WCHAR text[260] = {};
    NMCOMBOBOXEXW record{.ceItem = {.mask = CBEIF_TEXT,
                                    .iItem = row,
                                    .pszText = text,
                                    .cchTextMax = int(std::size(text)),
                                    .lParam = entry.data}};
    notify(CBEN_GETDISPINFOW, record);
    return record.ceItem.pszText ? record.ceItem.pszText : u"";
}

// An iItem that is not an existing row appends: with 3 entries, 1 inserts before the second, while
// -1, 3 and 7 all become row 3.
int ComboBoxEx::insert(const COMBOBOXEXITEMW& item) {
    const int row = known(item.iItem) ? int(item.iItem) : int(entries.size());
    // The entry goes in first: textOf(row) below reads it, and so does any drawing of the new row.
    entries.emplace(entries.begin() + row)->set(item);
    // The inner box needs the text only to find the entry whose name is typed.
    ofCombo(CB_INSERTSTRING, WPARAM(row), reinterpret_cast<LPARAM>(textOf(row).c_str()));
    // CB_GETITEMDATA is forwarded to the inner box, so that needs the value too.
    ofCombo(CB_SETITEMDATA, WPARAM(row), item.mask & CBEIF_LPARAM ? item.lParam : 0);
    return row;
}

// Image, indent and data are given whatever the mask says; only the text depends on it. Row -1
// means the selection, and the result is false if there is none.
bool ComboBoxEx::get(COMBOBOXEXITEMW& item) const {
    const int row = item.iItem == -1 ? int(ofCombo(CB_GETCURSEL)) : int(item.iItem);
    if (!known(row))
        return false;
    const Entry& entry = entries[size_t(row)];
    item.iImage = entry.image;
    item.iSelectedImage = entry.selectedImage.value_or(entry.image);
    item.iIndent = entry.indent;
    item.lParam = entry.data;
    if (item.mask & CBEIF_TEXT)
        giveText(textOf(row), WPARAM(item.cchTextMax), reinterpret_cast<LPARAM>(item.pszText));
    return true;
}

// Must run after a change of font or images, once the inner box exists. With a text line of 16
// pixels, icons 32 high give rows of 32, icons 16 high give rows of 18.
void ComboBoxEx::fitRows() {
    const int high = std::max<int>(lineHeight(Measure(window, font())) + 2, iconSize(images).cy);
    ofCombo(CB_SETITEMHEIGHT, 0, high);
    // Row -1 is the closed field; row 0 stands for all rows of the list, which share one height
    // under CBS_OWNERDRAWFIXED.
    ofCombo(CB_SETITEMHEIGHT, WPARAM(-1), high);
    // The closed size follows from the row height, so it is measured only now and passed on to the
    // outer window.
    RECT closed{};
    GetWindowRect(combo, &closed);
    resizeTo(width(closed), height(closed));
}

void ComboBoxEx::draw(const DRAWITEMSTRUCT& item) const {
    const bool selected = item.itemState & ODS_SELECTED, usable = !(item.itemState & ODS_DISABLED);
    const ItemColours plain = itemColours(Highlight::Off, usable, windowColours());
    if (usable)
        fill(item.hDC, item.rcItem, plain.ground);
    if (!known(int(item.itemID)))
        return;
    const Entry entry = entries[item.itemID];
    RECT place = item.rcItem;
    // In the list, an indent of 2 starts at 2 + 2 * 10 = 22 pixels; the closed field shows the
    // same entry without its indent.
    place.left += margin + (item.itemState & ODS_COMBOBOXEDIT ? 0 : entry.indent * indentStep);
    if (const SIZE icon = iconSize(images); icon.cx) {
        IMAGELISTDRAWPARAMS picture{.cbSize = sizeof picture,
                                    .himl = images,
                                    .i = selected ? entry.selectedImage.value_or(entry.image) : entry.image,
                                    .hdcDst = item.hDC,
                                    .x = place.left,
                                    .y = centred(place, icon).top,
                                    .rgbBk = CLR_NONE,
                                    .rgbFg = CLR_NONE,
                                    .fStyle = ILD_TRANSPARENT | ILD_DPISCALE,
                                    .fState = usable ? ILS_NORMAL : ILS_SATURATE};
        ImageList_DrawIndirect(&picture);
        place.left += icon.cx + margin;
    }
    const ItemColours colours = selected ? itemColours(Highlight::Focused, usable, plain) : plain;
    if (selected)
        fill(item.hDC, place, colours.ground);
    SetTextColor(item.hDC, colours.text);
    SetBkMode(item.hDC, TRANSPARENT);
    place.left += gap / 2;
    drawText(item.hDC, textOf(int(item.itemID)), place,
             DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

LRESULT ComboBoxEx::handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_NCCREATE: // scroll bars belong to the list
        SetWindowLongW(window, GWL_STYLE, LONG((style() & ~(WS_VSCROLL | WS_HSCROLL)) | WS_CLIPCHILDREN));
        break;
    case WM_CREATE: {
        const auto* description = reinterpret_cast<const CREATESTRUCTW*>(lParam);
        // The kind, in the two lowest style bits, and WS_DISABLED carry over. CBS_OWNERDRAWFIXED
        // makes the box send WM_DRAWITEM to this window, its parent.
        combo = CreateWindowExW(0, WC_COMBOBOXW, nullptr,
                                WS_CHILD | WS_VISIBLE | (style() & (CBS_DROPDOWNLIST | WS_DISABLED)) |
                                    CBS_OWNERDRAWFIXED | CBS_HASSTRINGS,
                                0, 0, description->cx, description->cy, window,
                                reinterpret_cast<HMENU>(uintptr_t(id())), nullptr, nullptr);
        return fitRows(), 0;
    }
    case WM_WINDOWPOSCHANGING: // the given height is that of the dropped list
        // `combo` is null until WM_CREATE. The inner box takes the full height for its list, then
        // reports its closed one: given 200 with a closed height of 24, the outer window becomes
        // 24 high.
        if (auto& place = *reinterpret_cast<WINDOWPOS*>(lParam); combo && !(place.flags & SWP_NOSIZE)) {
            RECT closed{};
            MoveWindow(combo, 0, 0, place.cx, place.cy, TRUE);
            GetWindowRect(combo, &closed);
            place.cy = height(closed);
        }
        break;
    case WM_SETFONT:
        // The default procedure keeps the font that font() reads back, so it has to run before
        // fitRows() measures.
        DefWindowProcW(window, message, wParam, lParam);
        ofCombo(message, wParam, lParam);
        return fitRows(), 0;
    case WM_ENABLE:
        EnableWindow(combo, wParam != 0);
        break;
    case WM_SETFOCUS:
        return SetFocus(combo), 0;
    case WM_GETDLGCODE:
        return ofCombo(message, wParam, lParam);
    case WM_GETTEXTLENGTH:
        return LRESULT(textOf(int(ofCombo(CB_GETCURSEL))).size());
    case WM_GETTEXT:
        return giveText(textOf(int(ofCombo(CB_GETCURSEL))), wParam, lParam);
    case WM_COMMAND:
        // The notification goes on to the outer window's parent with the outer window's id and
        // handle; only the code is kept.
        return reinterpret_cast<HWND>(lParam) == combo ? command(HIWORD(wParam)) : 0;
    case WM_DRAWITEM:
        return draw(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam)), TRUE;
    }
    return ask(message, wParam, lParam);
}

// Cases that break have updated the entries and go on to the forwarding below, so that the inner
// box changes too; cases that return keep the message from it.
LRESULT ComboBoxEx::ask(UINT message, WPARAM wParam, LPARAM lParam) {
    const int row = int(wParam);
    switch (message) {
    case CBEM_GETCOMBOCONTROL:
        return reinterpret_cast<LRESULT>(combo);
    case CBEM_SETIMAGELIST: {
        const HIMAGELIST former = std::exchange(images, reinterpret_cast<HIMAGELIST>(lParam));
        fitRows();
        InvalidateRect(combo, nullptr, FALSE);
        return reinterpret_cast<LRESULT>(former);
    }
    case CBEM_INSERTITEMW:
        return insert(*reinterpret_cast<const COMBOBOXEXITEMW*>(lParam));
    case CBEM_GETITEMW:
        return get(*reinterpret_cast<COMBOBOXEXITEMW*>(lParam));
    case CB_SETITEMDATA:
        if (known(row))
            entries[wParam].data = lParam;
        break;
    // This has the number of CB_DELETESTRING and so lies in the forwarded range: the inner box
    // drops its row as well.
    case CBEM_DELETEITEM:
        if (known(row))
            entries.erase(entries.begin() + row);
        break;
    case CB_RESETCONTENT:
        entries.clear();
        break;
    case CB_GETLBTEXTLEN:
        // Answered from the entry, because the inner box's copy of a callback text dates from the
        // insertion.
        return known(row) ? LRESULT(textOf(row).size()) : CB_ERR;
    case CB_GETLBTEXT:
        // The message carries no buffer size; the caller must have room for CB_GETLBTEXTLEN + 1
        // characters.
        return known(row) ? giveText(textOf(row), INT32_MAX, lParam) : CB_ERR;
    case CB_ADDSTRING:
    case CB_INSERTSTRING:
        return CB_ERR; // entries come by CBEM_INSERTITEMW only
    }
    const bool forCombo = message >= CB_GETEDITSEL && message <= CB_GETCOMBOBOXINFO;
    return forCombo ? ofCombo(message, wParam, lParam) : Control::handle(message, wParam, lParam);
}

} // namespace

LRESULT comboBoxExProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return controlProcedure<ComboBoxEx>(window, message, wParam, lParam);
}

} // namespace platform
