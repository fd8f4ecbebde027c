/*
 * Holds the control methods that need a filled-in structure, a text buffer or a second message,
 * plus the dispatch of owner-draw requests to the virtual functions. Convenience overloads build a
 * zeroed item structure and hand it to the raw overload or straight to the control. Text getters
 * size a CString buffer, from a length query or by doubling until the text fits, and release it
 * before returning. The structures can live on the stack because SendMessage returns after the
 * control has handled them.
 */
#include "platform/mfc/Controls.h"

#include <cstring>

// The run-time base is CWnd although the C++ base is OwnerDrawnControl, which declares no run-time
// class, so run-time class checks step straight from a control to CWnd.
IMPLEMENT_DYNCREATE(CStatic, CWnd)
IMPLEMENT_DYNCREATE(CButton, CWnd)
IMPLEMENT_DYNCREATE(CEdit, CWnd)
IMPLEMENT_DYNCREATE(CRichEditCtrl, CWnd)
IMPLEMENT_DYNCREATE(CListBox, CWnd)
IMPLEMENT_DYNCREATE(CComboBox, CWnd)
IMPLEMENT_DYNCREATE(CScrollBar, CWnd)
IMPLEMENT_DYNCREATE(CSliderCtrl, CWnd)
IMPLEMENT_DYNCREATE(CSpinButtonCtrl, CWnd)
IMPLEMENT_DYNCREATE(CProgressCtrl, CWnd)
IMPLEMENT_DYNCREATE(CHeaderCtrl, CWnd)
IMPLEMENT_DYNCREATE(CListCtrl, CWnd)
IMPLEMENT_DYNCREATE(CTreeCtrl, CWnd)
IMPLEMENT_DYNCREATE(CToolTipCtrl, CWnd)

BOOL platform::OwnerDrawnControl::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    switch (message) {
    case WM_DRAWITEM:
        DrawItem(reinterpret_cast<LPDRAWITEMSTRUCT>(lParam));
        break;
    case WM_MEASUREITEM:
        MeasureItem(reinterpret_cast<LPMEASUREITEMSTRUCT>(lParam));
        break;
    case WM_DELETEITEM:
        DeleteItem(reinterpret_cast<LPDELETEITEMSTRUCT>(lParam));
        break;
    case WM_COMPAREITEM:
        // The order from CompareItem may be negative, zero or positive, so this case returns at
        // once; falling to the shared end would overwrite it with TRUE.
        if (result)
            *result = CompareItem(reinterpret_cast<LPCOMPAREITEMSTRUCT>(lParam));
        return TRUE;
    default:
        // Other messages keep the answer of CWnd, including whether they count as handled.
        return CWnd::OnChildNotify(message, wParam, lParam, result);
    }
    if (result)
        *result = TRUE;
    return TRUE;
}

void CEdit::SetSel(int first, int last, BOOL noScroll) {
    // The pair 0 and -1 selects the whole text.
    tell(EM_SETSEL, WPARAM(first), last);
    // EM_SETSEL leaves the view where it was, so bringing the caret into sight takes a second
    // message.
    if (!noScroll)
        tell(EM_SCROLLCARET);
}

void CListBox::GetText(int item, CString& text) const {
    // An invalid item gives LB_ERR, which is -1; it fails the test below just like an empty
    // string, so both leave the text empty.
    const int length = GetTextLen(item);
    text.Empty();
    if (length > 0) {
        GetText(item, text.GetBufferSetLength(length));
        // Without an argument the length is measured up to the terminator, which matters because
        // the reported length may exceed the real one.
        text.ReleaseBuffer();
    }
}

void CComboBox::GetLBText(int item, CString& text) const {
    const int length = GetLBTextLen(item);
    text.Empty();
    // CB_ERR is negative too, so a bad index never reaches the buffer request.
    if (length > 0) {
        GetLBText(item, text.GetBufferSetLength(length));
        text.ReleaseBuffer();
    }
}

// ---- lists with columns -----------------------------------------------------------------------------------

int CListCtrl::InsertColumn(int column, LPCWSTR title, int format, int width, int subItem) {
    LVCOLUMN data{};
    data.mask = LVCF_TEXT | LVCF_FMT;
    data.pszText = const_cast<LPWSTR>(title);
    data.fmt = format;
    // The value -1 means not given: the field stays out of the mask and the control picks its
    // default. A width of 120 with no subItem gives the mask text, format and width.
    if (width != -1) {
        data.mask |= LVCF_WIDTH;
        data.cx = width;
    }
    if (subItem != -1) {
        data.mask |= LVCF_SUBITEM;
        data.iSubItem = subItem;
    }
    return InsertColumn(column, &data);
}

CHeaderCtrl* CListCtrl::GetHeaderCtrl() const {
    return static_cast<CHeaderCtrl*>(FromHandle(HWND(SendMessage(LVM_GETHEADER))));
}

int CListCtrl::InsertItem(int row, LPCWSTR text, int image) {
    // A negative image drops LVIF_IMAGE from the mask, so the -1 stored in iImage is ignored.
    const LVITEM item{.mask = LVIF_TEXT | (image < 0 ? 0 : LVIF_IMAGE),
                      .iItem = row,
                      .pszText = const_cast<LPWSTR>(text),
                      .iImage = image};
    return InsertItem(&item);
}

int CListCtrl::GetItemText(int row, int column, LPWSTR text, int size) const {
    // No mask is needed: the message takes the row from wParam and reads just the column, buffer
    // and size from the structure.
    LVITEM item{.iSubItem = column, .pszText = text, .cchTextMax = size};
    return ask(LVM_GETITEMTEXTW, WPARAM(row), pointer(&item));
}

CString CListCtrl::GetItemText(int row, int column) const {
    CString text;
    // A text of 300 characters first comes back as 255, which is not below 255, so the buffer
    // grows to 512; then 300 is below 511 and the text is returned.
    for (int size = 256;; size *= 2) {
        const int length = GetItemText(row, column, text.GetBufferSetLength(size), size);
        text.ReleaseBuffer(length);
        if (length < size - 1) // else there may be more
            return text;
    }
}

BOOL CListCtrl::SetItemText(int row, int column, LPCWSTR text) {
    const LVITEM item{.iSubItem = column, .pszText = const_cast<LPWSTR>(text)};
    return tell(LVM_SETITEMTEXTW, WPARAM(row), pointer(&item));
}

DWORD_PTR CListCtrl::GetItemData(int row) const {
    // The other fields start at zero, and the result of GetItem is dropped, so a failed read looks
    // like stored data of 0.
    LVITEM item{.mask = LVIF_PARAM, .iItem = row};
    GetItem(&item);
    return DWORD_PTR(item.lParam);
}

BOOL CListCtrl::SetItemData(int row, DWORD_PTR data) {
    const LVITEM item{.mask = LVIF_PARAM, .iItem = row, .lParam = LPARAM(data)};
    return SetItem(&item);
}

BOOL CListCtrl::SetItemState(int row, UINT state, UINT mask) {
    // The stateMask limits the change to the named bits; the rest of the row's state stays as it
    // was.
    const LVITEM item{.state = state, .stateMask = mask};
    return tell(LVM_SETITEMSTATE, WPARAM(row), pointer(&item));
}

// The rectangle carries the wanted part in, and the result out.
BOOL CListCtrl::GetItemRect(int row, LPRECT rectangle, int part) const {
    rectangle->left = part;
    return tell(LVM_GETITEMRECT, WPARAM(row), pointer(rectangle));
}

BOOL CListCtrl::GetSubItemRect(int row, int column, int part, CRect& rectangle) const {
    // The rectangle is input as well: top carries the column and left the wanted part, until the
    // control overwrites both with the result.
    rectangle.top = column;
    rectangle.left = part;
    // Naming RECT converts the CRect pointer to its base before it becomes a number.
    return tell(LVM_GETSUBITEMRECT, WPARAM(row), pointer<RECT>(&rectangle));
}

int CListCtrl::HitTest(CPoint point, UINT* flags) const {
    LVHITTESTINFO info{.pt = point};
    // The call must come before the flags are read, since it fills them in.
    const int row = HitTest(&info);
    if (flags)
        *flags = info.flags;
    return row;
}

// ---- outlines ---------------------------------------------------------------------------------------------

HTREEITEM CTreeCtrl::InsertItem(LPCWSTR text, HTREEITEM parent, HTREEITEM after) {
    TVINSERTSTRUCT insert{parent, after, {.mask = TVIF_TEXT, .pszText = const_cast<LPWSTR>(text)}};
    return InsertItem(&insert);
}

HTREEITEM CTreeCtrl::InsertItem(LPCWSTR text, int image, int selectedImage, HTREEITEM parent,
                                HTREEITEM after) {
    // Each image field needs its own mask bit, or the control would ignore it.
    TVINSERTSTRUCT insert{parent,
                          after,
                          {.mask = TVIF_TEXT | TVIF_IMAGE | TVIF_SELECTEDIMAGE,
                           .pszText = const_cast<LPWSTR>(text),
                           .iImage = image,
                           .iSelectedImage = selectedImage}};
    return InsertItem(&insert);
}

CString CTreeCtrl::GetItemText(HTREEITEM handle) const {
    CString text;
    for (int size = 256;; size *= 2) {
        // The item is built anew in each pass because enlarging the string can move its buffer.
        TVITEM item{
            .mask = TVIF_TEXT, .hItem = handle, .pszText = text.GetBufferSetLength(size), .cchTextMax = size};
        const BOOL found = GetItem(&item);
        // The tree reports success but no length, so -1 measures up to the terminator. On failure
        // 0 empties the text, which also ends the loop.
        text.ReleaseBuffer(found ? -1 : 0);
        if (text.GetLength() < size - 1)
            return text;
    }
}

DWORD_PTR CTreeCtrl::GetItemData(HTREEITEM handle) const {
    TVITEM item{.mask = TVIF_PARAM, .hItem = handle};
    GetItem(&item);
    return DWORD_PTR(item.lParam);
}

BOOL CTreeCtrl::SetItemData(HTREEITEM handle, DWORD_PTR data) {
    TVITEM item{.mask = TVIF_PARAM, .hItem = handle, .lParam = LPARAM(data)};
    return SetItem(&item);
}

BOOL CTreeCtrl::SetItemState(HTREEITEM handle, UINT state, UINT mask) {
    TVITEM item{.mask = TVIF_STATE, .hItem = handle, .state = state, .stateMask = mask};
    return SetItem(&item);
}

// The rectangle carries the item in, and the result out.
BOOL CTreeCtrl::GetItemRect(HTREEITEM item, LPRECT rectangle, BOOL textOnly) const {
    static_assert(sizeof(HTREEITEM) <= sizeof(RECT));
    // Copying the bytes avoids writing a handle through a RECT pointer; an 8-byte handle covers
    // left and top.
    std::memcpy(rectangle, &item, sizeof(item));
    return tell(TVM_GETITEMRECT, WPARAM(textOnly), pointer(rectangle));
}

HTREEITEM CTreeCtrl::HitTest(CPoint point, UINT* flags) const {
    TVHITTESTINFO info{.pt = point};
    const HTREEITEM item = HitTest(&info);
    if (flags)
        *flags = info.flags;
    return item;
}

// ---- tips -------------------------------------------------------------------------------------------------

BOOL CToolTipCtrl::Create(CWnd* parent, DWORD style) {
    // WS_POPUP is added whatever the caller passes, and the empty rectangle gives the window no
    // size at first.
    return CreateEx(WS_EX_TOPMOST | WS_EX_TOOLWINDOW, TOOLTIPS_CLASSW, nullptr, style | WS_POPUP, CRect(),
                    parent, 0);
}
