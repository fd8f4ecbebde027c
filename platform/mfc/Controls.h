// Wrappers of the common controls. Owner-drawn ones draw themselves: their virtual functions are called when
// the parent reflects the request to the control.
#pragma once

#include "platform/mfc/Wnd.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/ComboBox.h"
#include "platform/widgets/Edit.h"
#include "platform/widgets/Header.h"
#include "platform/widgets/ListBox.h"
#include "platform/widgets/ListView.h"
#include "platform/widgets/ProgressBar.h"
#include "platform/widgets/RichEdit.h"
#include "platform/widgets/Static.h"
#include "platform/widgets/Tab.h"
#include "platform/widgets/ToolBar.h"
#include "platform/widgets/TrackBar.h"
#include "platform/widgets/TreeView.h"
#include "platform/widgets/UpDown.h"

namespace platform {

// Wraps the platform's control windows in classes whose methods largely pack their arguments into
// a window message and unpack its answer. The shared base offers tell for yes-or-no answers, ask
// for numbers and pointer for addresses, while handles and item data go through SendMessage
// directly because they can be wider than an int. The window holds the state and these classes add
// no instance data, so a control must be created or attached before its methods are of use.
// Owner-draw requests come in the opposite direction, through OnChildNotify.
class OwnerDrawnControl : public CWnd {
public:
    // The empty bodies let a derived class override just the requests that its style makes the
    // control send.
    virtual void DrawItem(LPDRAWITEMSTRUCT) {}
    virtual void MeasureItem(LPMEASUREITEMSTRUCT) {}
    // Zero means that the two items rank as equal, so a sorted owner-drawn control needs an
    // override to get a real order.
    virtual int CompareItem(LPCOMPAREITEMSTRUCT) { return 0; }
    virtual void DeleteItem(LPDELETEITEMSTRUCT) {}

protected:
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    // Creates the window of that class, without adding any style.
    BOOL make(LPCWSTR className, LPCWSTR text, DWORD style, const RECT& place, CWnd* parent, UINT id) {
        // The qualified name calls the CWnd version directly, even if a derived class overrides
        // it.
        return CWnd::Create(className, text, style, place, parent, id);
    }
    // Turns any nonzero answer into TRUE, so an answer of 7 gives 1. An error code of -1 also
    // gives TRUE, which is why methods that return an index or a count use ask.
    BOOL tell(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return SendMessage(message, wParam, lParam) != 0;
    }
    // Cuts the answer to an int. That keeps -1 as -1, but would lose the upper half of a 64-bit
    // handle or pointer.
    int ask(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return int(SendMessage(message, wParam, lParam));
    }
    // Also accepts pointers to const, whose constness is lost in the number, so the message sent
    // must be one that does not write through it.
    template <class T>
    static LPARAM pointer(T* value) {
        return reinterpret_cast<LPARAM>(value);
    }
};

} // namespace platform

class CStatic : public platform::OwnerDrawnControl {
    DECLARE_DYNCREATE(CStatic)
public:
    // Statics created without an id share 0xFFFF and cannot be told apart by it.
    BOOL Create(LPCWSTR text, DWORD style, const RECT& place, CWnd* parent, UINT id = 0xFFFF) {
        return make(WC_STATICW, text, style, place, parent, id);
    }
    // The answer is the icon shown before. Nothing is destroyed here, so both icons stay the
    // caller's concern.
    HICON SetIcon(HICON icon) { return HICON(SendMessage(STM_SETICON, WPARAM(icon))); }
};

class CButton : public platform::OwnerDrawnControl {
    DECLARE_DYNCREATE(CButton)
public:
    BOOL Create(LPCWSTR text, DWORD style, const RECT& place, CWnd* parent, UINT id) {
        return make(WC_BUTTONW, text, style, place, parent, id);
    }
    UINT GetState() const { return UINT(ask(BM_GETSTATE)); }
    // Changes the pressed look without touching the check mark, which SetCheck handles.
    void SetState(BOOL pressed) { tell(BM_SETSTATE, WPARAM(pressed)); }
    int GetCheck() const { return ask(BM_GETCHECK); }
    void SetCheck(int check) { tell(BM_SETCHECK, WPARAM(check)); }
    // The redraw flag travels in lParam; with FALSE the new style shows at the next repaint.
    void SetButtonStyle(UINT style, BOOL redraw = TRUE) { tell(BM_SETSTYLE, style, redraw); }
};

class CEdit : public platform::OwnerDrawnControl {
    DECLARE_DYNCREATE(CEdit)
public:
    BOOL Create(DWORD style, const RECT& place, CWnd* parent, UINT id) {
        return make(WC_EDITW, nullptr, style, place, parent, id);
    }
    void SetSel(int first, int last, BOOL noScroll = FALSE);
    // The positions come back through the two addresses because the message's own answer packs
    // them into 16 bits each, too few for a position such as 70000.
    void GetSel(int& first, int& last) const { tell(EM_GETSEL, WPARAM(&first), pointer(&last)); }
    void SetLimitText(UINT limit) { tell(EM_SETLIMITTEXT, limit); }
    // A limit of 0 asks for the largest size the control supports, not for an empty text.
    void LimitText(int limit = 0) { tell(EM_LIMITTEXT, WPARAM(limit)); }
    BOOL GetModify() const { return ask(EM_GETMODIFY); }
    void Clear() { tell(WM_CLEAR); }
};

inline BOOL AfxInitRichEdit() { return TRUE; } // the window class exists from the start

// Not a CEdit: programs tell the two apart by their run-time classes.
class CRichEditCtrl : public platform::OwnerDrawnControl {
    DECLARE_DYNCREATE(CRichEditCtrl)
public:
    void SetSel(LONG first, LONG last) { SetSel(CHARRANGE{first, last}); }
    // The range is read during the call, so the temporary made by the overload above lives long
    // enough.
    void SetSel(const CHARRANGE& range) { tell(EM_EXSETSEL, 0, pointer(&range)); }
    void GetSel(CHARRANGE& range) const { tell(EM_EXGETSEL, 0, pointer(&range)); }
    WORD GetSelectionType() const { return WORD(ask(EM_SELECTIONTYPE)); }
    void ReplaceSel(LPCWSTR text, BOOL canUndo = FALSE) {
        tell(EM_REPLACESEL, WPARAM(canUndo), pointer(text));
    }
    LONG GetTextLength() const { return GetWindowTextLength(); }
    // The limit goes in lParam here, unlike the wParam that CEdit uses.
    void LimitText(LONG limit = 0) { tell(EM_EXLIMITTEXT, 0, limit); }
    LONG GetLimitText() const { return ask(EM_GETLIMITTEXT); }
    // Uses the form of the message that takes the index in wParam and packs x and y into the
    // answer.
    CPoint PosFromChar(UINT character) const { return CPoint(SendMessage(EM_POSFROMCHAR, character)); }

    // These take a CHARFORMAT or a CHARFORMAT2, and fill in its size.
    DWORD GetDefaultCharFormat(auto& format) const { return exchange(EM_GETCHARFORMAT, SCF_DEFAULT, format); }
    // The answer is a mask of attributes; in a mixed selection, those that vary within it are not
    // reported as valid.
    DWORD GetSelectionCharFormat(auto& format) const {
        return exchange(EM_GETCHARFORMAT, SCF_SELECTION, format);
    }
    // The caller must set dwMask to the attributes to change, since just the size is filled in
    // here.
    BOOL SetSelectionCharFormat(auto& format) {
        return BOOL(exchange(EM_SETCHARFORMAT, SCF_SELECTION, format));
    }
    // A nonzero system flag selects the system window colour and makes the colour argument
    // irrelevant.
    void SetBackgroundColor(BOOL system, COLORREF colour) { tell(EM_SETBKGNDCOLOR, WPARAM(system), colour); }

    DWORD GetEventMask() const { return DWORD(ask(EM_GETEVENTMASK)); }
    // Returns the previous mask, so a caller can switch notifications off, change the text and put
    // the old mask back.
    DWORD SetEventMask(DWORD mask) { return DWORD(ask(EM_SETEVENTMASK, 0, mask)); }
    // The operation says how the options combine with the current ones: set, or, and, or exclusive
    // or.
    void SetOptions(WPARAM operation, DWORD options) { tell(EM_SETOPTIONS, operation, options); }
    BOOL SetReadOnly(BOOL readOnly = TRUE) { return tell(EM_SETREADONLY, WPARAM(readOnly)); }
    void EmptyUndoBuffer() { tell(EM_EMPTYUNDOBUFFER); }
    void Copy() { tell(WM_COPY); }
    void Paste() { tell(WM_PASTE); }
    void Clear() { tell(WM_CLEAR); }

private:
    // Shared by the getters and the setter. The format stays non-const because its size is written
    // and, for a getter, the control fills in the rest.
    DWORD exchange(UINT message, WPARAM scope, auto& format) const {
        // The control tells CHARFORMAT from the larger CHARFORMAT2 by this size, so it must be set
        // before sending.
        format.cbSize = sizeof format;
        return DWORD(ask(message, scope, pointer(&format)));
    }
};

// Items are counted from zero. Methods that return an index or a count give a negative number on
// failure, so test for that before using it.
class CListBox : public platform::OwnerDrawnControl {
    DECLARE_DYNCREATE(CListBox)
public:
    BOOL Create(DWORD style, const RECT& place, CWnd* parent, UINT id) {
        return make(WC_LISTBOXW, nullptr, style, place, parent, id);
    }
    int GetCount() const { return ask(LB_GETCOUNT); }
    int GetCurSel() const { return ask(LB_GETCURSEL); }
    // Passing -1 clears the selection; the answer is then -1 as well, although nothing failed.
    int SetCurSel(int item) { return ask(LB_SETCURSEL, WPARAM(item)); }
    // In a sorted list the new item may land anywhere, so use the returned index to attach data to
    // it.
    int AddString(LPCWSTR text) { return ask(LB_ADDSTRING, 0, pointer(text)); }
    // Later items move up by one, so a loop that deletes several should run from the end.
    int DeleteString(UINT item) { return ask(LB_DELETESTRING, item); }
    void ResetContent() { tell(LB_RESETCONTENT); }
    // Sent directly to keep the full width of the data. Stored data equal to -1 cannot be told
    // from an error.
    DWORD_PTR GetItemData(int item) const { return DWORD_PTR(SendMessage(LB_GETITEMDATA, WPARAM(item))); }
    int SetItemData(int item, DWORD_PTR data) { return ask(LB_SETITEMDATA, WPARAM(item), LPARAM(data)); }
    void* GetItemDataPtr(int item) const { return reinterpret_cast<void*>(GetItemData(item)); }
    // Stores just the address; the list does not own what it points to.
    int SetItemDataPtr(int item, void* data) { return SetItemData(item, reinterpret_cast<DWORD_PTR>(data)); }
    UINT ItemFromPoint(CPoint point, BOOL& outside) const {
        // Both coordinates are packed into 16 bits each.
        const DWORD found = DWORD(ask(LB_ITEMFROMPOINT, 0, MAKELPARAM(point.x, point.y)));
        // The high word says whether the point lies outside the client area and the low word holds
        // the nearest item: 0x00010004 gives outside 1 and item 4.
        outside = HIWORD(found);
        return LOWORD(found);
    }
    int GetTextLen(int item) const { return ask(LB_GETTEXTLEN, WPARAM(item)); }
    // The buffer must hold GetTextLen characters plus the terminator; no size is passed that could
    // stop the copy.
    int GetText(int item, LPWSTR text) const { return ask(LB_GETTEXT, WPARAM(item), pointer(text)); }
    void GetText(int item, CString& text) const;
    // The search begins with the item following the given one and wraps round, so -1 searches from
    // the top.
    int FindStringExact(int after, LPCWSTR text) const {
        return ask(LB_FINDSTRINGEXACT, WPARAM(after), pointer(text));
    }
    // The item matters for lists with variable heights; otherwise the height applies to the whole
    // list.
    int SetItemHeight(int item, UINT height) { return ask(LB_SETITEMHEIGHT, WPARAM(item), LPARAM(height)); }
    int GetItemHeight(int item) const { return ask(LB_GETITEMHEIGHT, WPARAM(item)); }
    int GetTopIndex() const { return ask(LB_GETTOPINDEX); }
    int SetTopIndex(int item) { return ask(LB_SETTOPINDEX, WPARAM(item)); }
};

// Repeats the list box interface with the CB_ messages, and adds the edit field and the drop-down
// part.
class CComboBox : public platform::OwnerDrawnControl {
    DECLARE_DYNCREATE(CComboBox)
public:
    BOOL Create(DWORD style, const RECT& place, CWnd* parent, UINT id) {
        return make(WC_COMBOBOXW, nullptr, style, place, parent, id);
    }
    int GetCount() const { return ask(CB_GETCOUNT); }
    int GetCurSel() const { return ask(CB_GETCURSEL); }
    int SetCurSel(int item) { return ask(CB_SETCURSEL, WPARAM(item)); }
    int AddString(LPCWSTR text) { return ask(CB_ADDSTRING, 0, pointer(text)); }
    // Puts the text at the given index even in a sorted list; -1 appends it.
    int InsertString(int item, LPCWSTR text) { return ask(CB_INSERTSTRING, WPARAM(item), pointer(text)); }
    int DeleteString(UINT item) { return ask(CB_DELETESTRING, item); }
    void ResetContent() { tell(CB_RESETCONTENT); }
    // Bypasses ask for the same reason as in the list box: the data may be a pointer.
    DWORD_PTR GetItemData(int item) const { return DWORD_PTR(SendMessage(CB_GETITEMDATA, WPARAM(item))); }
    int SetItemData(int item, DWORD_PTR data) { return ask(CB_SETITEMDATA, WPARAM(item), LPARAM(data)); }
    void* GetItemDataPtr(int item) const { return reinterpret_cast<void*>(GetItemData(item)); }
    int SetItemDataPtr(int item, void* data) { return SetItemData(item, reinterpret_cast<DWORD_PTR>(data)); }
    int GetLBTextLen(int item) const { return ask(CB_GETLBTEXTLEN, WPARAM(item)); }
    // Needs room for GetLBTextLen characters and the terminator.
    int GetLBText(int item, LPWSTR text) const { return ask(CB_GETLBTEXT, WPARAM(item), pointer(text)); }
    void GetLBText(int item, CString& text) const;
    // Matches items that begin with the text, while FindStringExact wants the whole string to
    // agree.
    int FindString(int after, LPCWSTR text) const { return ask(CB_FINDSTRING, WPARAM(after), pointer(text)); }
    int FindStringExact(int after, LPCWSTR text) const {
        return ask(CB_FINDSTRINGEXACT, WPARAM(after), pointer(text));
    }
    BOOL SetEditSel(int first, int last) {
        // Each end keeps its low 16 bits: 0 and -1 become 0xFFFF0000, which selects the whole
        // text.
        return tell(CB_SETEDITSEL, 0, MAKELPARAM(uint64_t(first), uint64_t(last)));
    }
    BOOL LimitText(int limit) { return tell(CB_LIMITTEXT, WPARAM(limit)); }
    // Item -1 stands for the selection field, and 0 for the rows of a list with equal heights.
    int SetItemHeight(int item, UINT height) { return ask(CB_SETITEMHEIGHT, WPARAM(item), LPARAM(height)); }
    int GetItemHeight(int item) const { return ask(CB_GETITEMHEIGHT, WPARAM(item)); }
    void ShowDropDown(BOOL show = TRUE) { tell(CB_SHOWDROPDOWN, WPARAM(show)); }
    BOOL GetDroppedState() const { return ask(CB_GETDROPPEDSTATE); }
    int GetDroppedWidth() const { return ask(CB_GETDROPPEDWIDTH); }
    // Calls the system function with the caller's structure as it is; cbSize is not filled in
    // here, so the caller must do so.
    BOOL GetComboBoxInfo(COMBOBOXINFO* info) const { return ::GetComboBoxInfo(m_hWnd, info); }
    int SetDroppedWidth(UINT width) { return ask(CB_SETDROPPEDWIDTH, width); }
    // Success is reported as 0, so do not read the answer as a BOOL.
    int SetExtendedUI(BOOL extended = TRUE) { return ask(CB_SETEXTENDEDUI, WPARAM(extended)); }
};

class CScrollBar : public platform::OwnerDrawnControl {
    DECLARE_DYNCREATE(CScrollBar)
public:
    BOOL Create(DWORD style, const RECT& place, CWnd* parent, UINT id) {
        return make(u"ScrollBar", nullptr, style, place, parent, id);
    }
    // SB_CTL asks for the position of the control itself, not of a bar on a window's border.
    int GetScrollPos() const { return ::GetScrollPos(m_hWnd, SB_CTL); }
};

class CSliderCtrl : public platform::OwnerDrawnControl {
    DECLARE_DYNCREATE(CSliderCtrl)
public:
    int GetPos() const { return ask(TBM_GETPOS); }
    // TRUE in wParam makes the control redraw with the thumb at the new position.
    void SetPos(int position) { tell(TBM_SETPOS, TRUE, position); }
    int GetRangeMin() const { return ask(TBM_GETRANGEMIN); }
    int GetRangeMax() const { return ask(TBM_GETRANGEMAX); }
    void SetRange(int minimum, int maximum, BOOL redraw = FALSE) {
        // Two messages carry the bounds as full integers, where a single packed one would leave 16
        // bits for each. Between them the new minimum is paired with the old maximum.
        tell(TBM_SETRANGEMIN, WPARAM(redraw), minimum);
        tell(TBM_SETRANGEMAX, WPARAM(redraw), maximum);
    }
    // Takes effect on sliders that place their tick marks automatically.
    void SetTicFreq(int distance) { tell(TBM_SETTICFREQ, WPARAM(distance)); }
};

class CSpinButtonCtrl : public platform::OwnerDrawnControl {
    DECLARE_DYNCREATE(CSpinButtonCtrl)
public:
    CWnd* GetBuddy() const { return FromHandle(HWND(SendMessage(UDM_GETBUDDY))); }
};

class CProgressCtrl : public platform::OwnerDrawnControl {
    DECLARE_DYNCREATE(CProgressCtrl)
public:
    int GetPos() const { return ask(PBM_GETPOS); }
    // Returns the position before the change, not the new one.
    int SetPos(int position) { return ask(PBM_SETPOS, WPARAM(position)); }
    // Uses the 32-bit range message, so bounds beyond 65535 are kept whole.
    void SetRange(int lower, int upper) { tell(PBM_SETRANGE32, WPARAM(lower), upper); }
};

class CHeaderCtrl : public platform::OwnerDrawnControl {
    DECLARE_DYNCREATE(CHeaderCtrl)
public:
    int GetItemCount() const { return ask(HDM_GETITEMCOUNT); }
    using OwnerDrawnControl::DeleteItem;
    // Works on the index of the item, which can differ from its place on screen once columns have
    // been reordered.
    BOOL GetItemRect(int index, LPRECT rectangle) const {
        return tell(HDM_GETITEMRECT, WPARAM(index), pointer(rectangle));
    }
};

// Raw overloads take a structure prepared by the caller; the easier ones fill in that structure
// themselves. Rows and columns count from zero, and column 0 is the item itself.
class CListCtrl : public platform::OwnerDrawnControl {
    DECLARE_DYNCREATE(CListCtrl)
public:
    BOOL Create(DWORD style, const RECT& place, CWnd* parent, UINT id) {
        return make(WC_LISTVIEWW, nullptr, style, place, parent, id);
    }
    int InsertColumn(int column, const LVCOLUMN* data) {
        return ask(LVM_INSERTCOLUMNW, WPARAM(column), pointer(data));
    }
    int InsertColumn(int column, LPCWSTR title, int format = LVCFMT_LEFT, int width = -1, int subItem = -1);
    // The caller sets the mask first, and for text also the buffer and its size.
    BOOL GetColumn(int column, LVCOLUMN* data) const {
        return tell(LVM_GETCOLUMNW, WPARAM(column), pointer(data));
    }
    BOOL DeleteColumn(int column) { return tell(LVM_DELETECOLUMN, WPARAM(column)); }
    int GetColumnWidth(int column) const { return ask(LVM_GETCOLUMNWIDTH, WPARAM(column)); }
    // The width passes unchanged, so the negative LVSCW_ values for automatic sizing work too.
    BOOL SetColumnWidth(int column, int width) { return tell(LVM_SETCOLUMNWIDTH, WPARAM(column), width); }
    // The array lists count column indexes from left to right; 2, 0, 1 shows the third column
    // first.
    BOOL SetColumnOrderArray(int count, int* order) {
        return tell(LVM_SETCOLUMNORDERARRAY, WPARAM(count), pointer(order));
    }
    CHeaderCtrl* GetHeaderCtrl() const; // a temporary wrapper of the window

    int GetItemCount() const { return ask(LVM_GETITEMCOUNT); }
    int InsertItem(const LVITEM* item) { return ask(LVM_INSERTITEMW, 0, pointer(item)); }
    // The image of -1 makes the longer overload leave the image out of its mask.
    int InsertItem(int row, LPCWSTR text) { return InsertItem(row, text, -1); }
    int InsertItem(int row, LPCWSTR text, int image);
    // Declaring this would hide the owner-draw DeleteItem of the base; the using declaration keeps
    // both callable.
    BOOL DeleteItem(int row) { return tell(LVM_DELETEITEM, WPARAM(row)); }
    using OwnerDrawnControl::DeleteItem;
    BOOL DeleteAllItems() { return tell(LVM_DELETEALLITEMS); }
    // On entry the item must name the row, the column and, in its mask, the fields wanted.
    BOOL GetItem(LVITEM* item) const { return tell(LVM_GETITEMW, 0, pointer(item)); }
    BOOL SetItem(const LVITEM* item) { return tell(LVM_SETITEMW, 0, pointer(item)); }
    CString GetItemText(int row, int column) const;
    int GetItemText(int row, int column, LPWSTR text, int size) const;
    BOOL SetItemText(int row, int column, LPCWSTR text);
    DWORD_PTR GetItemData(int row) const;
    BOOL SetItemData(int row, DWORD_PTR data);
    UINT GetItemState(int row, UINT mask) const {
        return UINT(ask(LVM_GETITEMSTATE, WPARAM(row), LPARAM(mask)));
    }
    BOOL SetItemState(int row, UINT state, UINT mask);
    // The check box is a state image whose index sits in bits 12 to 15: 1 is unchecked and 2
    // checked. A state of 0x2000 gives 2 and so TRUE; a row without a box gives 0 and so FALSE.
    BOOL GetCheck(int row) const { return (GetItemState(row, LVIS_STATEIMAGEMASK) >> 12) == 2; }
    BOOL SetCheck(int row, BOOL check = TRUE) {
        // Index 2 becomes 0x2000 and index 1 becomes 0x1000; the mask keeps selection and focus
        // unchanged.
        return SetItemState(row, INDEXTOSTATEIMAGEMASK(check ? 2 : 1), LVIS_STATEIMAGEMASK);
    }
    // Start with -1 and pass each answer back in to walk the matching rows, until -1 comes back.
    int GetNextItem(int after, int flags) const { return ask(LVM_GETNEXTITEM, WPARAM(after), flags); }
    UINT GetSelectedCount() const { return UINT(ask(LVM_GETSELECTEDCOUNT)); }
    // The answer is the previous mark, or -1 if there was none.
    int SetSelectionMark(int row) { return ask(LVM_SETSELECTIONMARK, 0, row); }

    BOOL GetItemRect(int row, LPRECT rectangle, int part) const;
    BOOL GetSubItemRect(int row, int column, int part, CRect& rectangle) const;
    int HitTest(LVHITTESTINFO* info) const { return ask(LVM_HITTEST, 0, pointer(info)); }
    int HitTest(CPoint point, UINT* flags = nullptr) const;
    // Also fills in iSubItem, so the caller learns the column as well as the row.
    int SubItemHitTest(LVHITTESTINFO* info) { return ask(LVM_SUBITEMHITTEST, 0, pointer(info)); }
    // With partly set, a row that is already partly in view causes no scrolling.
    BOOL EnsureVisible(int row, BOOL partly) { return tell(LVM_ENSUREVISIBLE, WPARAM(row), partly); }
    BOOL RedrawItems(int first, int last) { return tell(LVM_REDRAWITEMS, WPARAM(first), last); }
    void SetIconSpacing(int width, int height) { tell(LVM_SETICONSPACING, 0, MAKELPARAM(width, height)); }
    int GetTopIndex() const { return ask(LVM_GETTOPINDEX); }
    int GetCountPerPage() const { return ask(LVM_GETCOUNTPERPAGE); }
    int GetStringWidth(LPCWSTR text) const { return ask(LVM_GETSTRINGWIDTHW, 0, pointer(text)); }

    DWORD GetExtendedStyle() const { return DWORD(ask(LVM_GETEXTENDEDLISTVIEWSTYLE)); }
    // The zero wParam means that the whole extended style is replaced. To add one bit, combine it
    // with GetExtendedStyle first, or the others are cleared.
    DWORD SetExtendedStyle(DWORD style) { return DWORD(ask(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LPARAM(style))); }
    CImageList* SetImageList(CImageList* images, int kind) {
        // A null list is sent as a null handle, which detaches the current one; the answer wraps
        // the list that was set before.
        return CImageList::FromHandle(HIMAGELIST(
            SendMessage(LVM_SETIMAGELIST, WPARAM(kind), LPARAM(images ? images->m_hImageList : nullptr))));
    }
    BOOL SetBkColor(COLORREF colour) { return tell(LVM_SETBKCOLOR, 0, LPARAM(colour)); }
    BOOL SetTextColor(COLORREF colour) { return tell(LVM_SETTEXTCOLOR, 0, LPARAM(colour)); }
    BOOL SetTextBkColor(COLORREF colour) { return tell(LVM_SETTEXTBKCOLOR, 0, LPARAM(colour)); }
    CEdit* EditLabel(int row) {
        return reinterpret_cast<CEdit*>(FromHandle(HWND(SendMessage(LVM_EDITLABELW, WPARAM(row)))));
    }

private:
};

class CTreeCtrl : public platform::OwnerDrawnControl {
    DECLARE_DYNCREATE(CTreeCtrl)
public:
    // Sent directly because the new item's handle is as wide as a pointer.
    HTREEITEM InsertItem(TVINSERTSTRUCT* item) {
        return HTREEITEM(SendMessage(TVM_INSERTITEMW, 0, pointer(item)));
    }
    HTREEITEM InsertItem(LPCWSTR text, HTREEITEM parent = TVI_ROOT, HTREEITEM after = TVI_LAST);
    HTREEITEM InsertItem(LPCWSTR text, int image, int selectedImage, HTREEITEM parent = TVI_ROOT,
                         HTREEITEM after = TVI_LAST);
    // The owner-draw overload takes a pointer too, so a bare nullptr would be ambiguous; pass a
    // typed handle.
    BOOL DeleteItem(HTREEITEM item) { return tell(TVM_DELETEITEM, 0, LPARAM(item)); }
    BOOL GetItem(TVITEM* item) const { return tell(TVM_GETITEMW, 0, pointer(item)); }
    BOOL SetItem(TVITEM* item) { return tell(TVM_SETITEMW, 0, pointer(item)); }
    CString GetItemText(HTREEITEM item) const;
    DWORD_PTR GetItemData(HTREEITEM item) const;
    BOOL SetItemData(HTREEITEM item, DWORD_PTR data);
    UINT GetItemState(HTREEITEM item, UINT mask) const {
        return UINT(ask(TVM_GETITEMSTATE, WPARAM(item), LPARAM(mask)));
    }
    BOOL SetItemState(HTREEITEM item, UINT state, UINT mask);
    // Reads the same state image bits as the list: 0x2000 is checked, 0x1000 unchecked.
    BOOL GetCheck(HTREEITEM item) const { return (GetItemState(item, TVIS_STATEIMAGEMASK) >> 12) == 2; }
    BOOL SetCheck(HTREEITEM item, BOOL check = TRUE) {
        // Shifts the index into place by hand, so 2 becomes 0x2000; the mask leaves expansion and
        // selection alone.
        return SetItemState(item, UINT(check ? 2 : 1) << 12, TVIS_STATEIMAGEMASK);
    }
    // The basis of the tree walk: which names the relation to follow, and a null handle says that
    // there is no such item.
    HTREEITEM GetNextItem(HTREEITEM item, UINT which) const {
        return HTREEITEM(SendMessage(TVM_GETNEXTITEM, which, LPARAM(item)));
    }
    HTREEITEM GetRootItem() const { return GetNextItem(nullptr, TVGN_ROOT); }
    // To visit the children, call this once and then GetNextSiblingItem until it returns null.
    HTREEITEM GetChildItem(HTREEITEM item) const { return GetNextItem(item, TVGN_CHILD); }
    HTREEITEM GetNextSiblingItem(HTREEITEM item) const { return GetNextItem(item, TVGN_NEXT); }
    HTREEITEM GetPrevSiblingItem(HTREEITEM item) const { return GetNextItem(item, TVGN_PREVIOUS); }
    HTREEITEM GetParentItem(HTREEITEM item) const { return GetNextItem(item, TVGN_PARENT); }
    HTREEITEM GetSelectedItem() const { return GetNextItem(nullptr, TVGN_CARET); }
    CImageList* GetImageList(int kind) const {
        return CImageList::FromHandle(HIMAGELIST(SendMessage(TVM_GETIMAGELIST, WPARAM(kind))));
    }
    // The same message moves the selection or the drop highlight, depending on which; a null item
    // removes it.
    BOOL Select(HTREEITEM item, UINT which) { return tell(TVM_SELECTITEM, which, LPARAM(item)); }
    BOOL SelectItem(HTREEITEM item) { return Select(item, TVGN_CARET); }
    BOOL SelectDropTarget(HTREEITEM item) { return Select(item, TVGN_DROPHILITE); }
    BOOL Expand(HTREEITEM item, UINT how) { return tell(TVM_EXPAND, how, LPARAM(item)); }
    BOOL GetItemRect(HTREEITEM item, LPRECT rectangle, BOOL textOnly) const;
    HTREEITEM HitTest(TVHITTESTINFO* info) const {
        return HTREEITEM(SendMessage(TVM_HITTEST, 0, pointer(info)));
    }
    HTREEITEM HitTest(CPoint point, UINT* flags = nullptr) const;
    CImageList* SetImageList(CImageList* images, int kind) {
        // As in the list, null detaches the images and the previous list is returned.
        return CImageList::FromHandle(HIMAGELIST(
            SendMessage(TVM_SETIMAGELIST, WPARAM(kind), LPARAM(images ? images->m_hImageList : nullptr))));
    }
    using OwnerDrawnControl::DeleteItem;
};

class CToolTipCtrl : public platform::OwnerDrawnControl {
    DECLARE_DYNCREATE(CToolTipCtrl)
public:
    using CWnd::Create;
    // The using declaration above keeps the longer Create of CWnd callable, which this shorter one
    // would otherwise hide.
    BOOL Create(CWnd* parent, DWORD style = 0);
};
