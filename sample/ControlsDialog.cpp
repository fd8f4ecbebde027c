/*
 * Shows a modal dialog that fills its controls with sample data and plays a pretended scan.
 * ShowControlsDialog loads the template from a resource library, and WM_INITDIALOG fills every
 * control once. The Scan command then starts a timer, whose ticks move the progress bar until
 * scanStep stops it and reports the end. The small send helpers carry nearly all messages to the
 * controls by their ids.
 */
#include "sample/ControlsDialog.h"

#include "platform/core/Modules.h"
#include "platform/dialogs/Dialog.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/user/Message.h"
#include "platform/user/ScrollBar.h"
#include "platform/user/Timer.h"
#include "platform/user/Window.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/ComboBox.h"
#include "platform/widgets/ListBox.h"
#include "platform/widgets/ListView.h"
#include "platform/widgets/ProgressBar.h"
#include "platform/widgets/StatusBar.h"
#include "platform/widgets/Tab.h"
#include "platform/widgets/ToolBar.h"
#include "platform/widgets/TrackBar.h"
#include "platform/widgets/TreeView.h"
#include "platform/widgets/UpDown.h"
#include "sample/ids.h"

#include <string>

namespace {

constexpr UINT_PTR scanTimer = 1;

LRESULT send(HWND dialog, int control, UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
    return SendMessageW(GetDlgItem(dialog, control), message, wParam, lParam);
}
// Takes structures, strings and item handles alike, and spares the callers the cast to LPARAM.
template <class Record>
LRESULT send(HWND dialog, int control, UINT message, WPARAM wParam, const Record* record) {
    return send(dialog, control, message, wParam, reinterpret_cast<LPARAM>(record));
}

// The Windows structures want a writable pointer even where the message only reads the text. Use
// it for inserting and setting, not for messages that write into the buffer.
LPWSTR text(const char16_t* literal) { return const_cast<LPWSTR>(literal); }

void fillPages(HWND dialog) {
    const struct {
        const char16_t* title;
        int width;
        int format;
    } columns[] = {{u"Page", 50, LVCFMT_LEFT}, {u"Source", 120, LVCFMT_LEFT}, {u"Words", 60, LVCFMT_RIGHT}};
    int index = 0;
    for (const auto& column : columns) {
        LVCOLUMNW entry{LVCF_TEXT | LVCF_WIDTH | LVCF_FMT, column.format, column.width, text(column.title)};
        // The columns come first, as the cells of the rows below refer to them by index.
        send(dialog, IDC_PAGES, LVM_INSERTCOLUMNW, WPARAM(index++), &entry);
    }
    send(dialog, IDC_PAGES, LVM_SETEXTENDEDLISTVIEWSTYLE, 0,
         LPARAM(LVS_EX_FULLROWSELECT | LVS_EX_CHECKBOXES));
    for (int row = 0; row < 24; ++row) {
        // The product is taken before the remainder: row 7 gives 259 % 250 = 9, so 129 words. The
        // counts stay between 120 and 369.
        const std::string number = std::to_string(row + 1), words = std::to_string(120 + row * 37 % 250);
        const std::u16string cells[] = {std::u16string(number.begin(), number.end()),
                                        row % 3 ? u"letter.png" : u"invoice.png",
                                        std::u16string(words.begin(), words.end())};
        LVITEMW item{LVIF_TEXT, row};
        for (const auto& cell : cells) {
            item.pszText = text(cell.c_str());
            // The first cell creates the row; the others set the text of a column in it, which
            // needs the row to exist.
            send(dialog, IDC_PAGES, item.iSubItem == 0 ? LVM_INSERTITEMW : LVM_SETITEMTEXTW, WPARAM(row),
                 &item);
            ++item.iSubItem;
        }
    }
}

void fillOutline(HWND dialog) {
    const struct {
        const char16_t* title;
        const char16_t* parts[3];
    } chapters[] = {{u"Letter", {u"Address", u"Subject", u"Text"}},
                    {u"Invoice", {u"Number", u"Items", u"Sum"}}};
    for (const auto& chapter : chapters) {
        // A new entry for each chapter puts the parent back to the root.
        TVINSERTSTRUCTW entry{TVI_ROOT, TVI_LAST, {TVIF_TEXT}};
        entry.item.pszText = text(chapter.title);
        // The returned handle becomes the parent of the parts inserted next through the same
        // structure.
        entry.hParent = reinterpret_cast<HTREEITEM>(send(dialog, IDC_OUTLINE, TVM_INSERTITEMW, 0, &entry));
        for (const auto* part : chapter.parts) {
            entry.item.pszText = text(part);
            send(dialog, IDC_OUTLINE, TVM_INSERTITEMW, 0, &entry);
        }
        // Comes after the parts, because an item without children cannot be expanded.
        send(dialog, IDC_OUTLINE, TVM_EXPAND, TVE_EXPAND, entry.hParent);
    }
}

void fill(HWND dialog) {
    SetDlgItemTextW(dialog, IDC_NAME, u"Letters of December");
    SetDlgItemTextW(dialog, IDC_NOTES,
                    u"Two letters and an invoice.\r\nThe second page is faint: scan it a little darker.");
    for (const auto* kind : {u"Letter", u"Invoice", u"Form", u"Book page", u"Photograph"})
        send(dialog, IDC_KIND, CB_ADDSTRING, 0, kind);
    send(dialog, IDC_KIND, CB_SETCURSEL, 0);
    for (const auto* size : {u"A3", u"A4", u"A5", u"Legal", u"Letter"})
        send(dialog, IDC_SIZE, CB_ADDSTRING, 0, size);
    SetDlgItemTextW(dialog, IDC_SIZE, u"A4");
    for (const auto* folder :
         {u"Archive", u"Contracts", u"Inbox", u"Invoices", u"Letters", u"Receipts", u"Taxes"})
        send(dialog, IDC_FOLDERS, LB_ADDSTRING, 0, folder);
    // Selects the third folder, Inbox. The names are given in alphabetical order, so the index
    // holds whether or not the list sorts. LB_SETSEL works only on a list with multiple selection.
    send(dialog, IDC_FOLDERS, LB_SETSEL, TRUE, LPARAM(2));
    // Clears every button with an id from the first to the second before checking the third, so
    // the ids of the group must be consecutive.
    CheckRadioButton(dialog, IDC_COLOUR, IDC_BLACKWHITE, IDC_GREY);
    CheckDlgButton(dialog, IDC_STRAIGHTEN, BST_CHECKED);
    CheckDlgButton(dialog, IDC_KEEP, BST_INDETERMINATE);

    send(dialog, IDC_BRIGHTNESS, TBM_SETRANGE, TRUE, MAKELPARAM(0, 10));
    send(dialog, IDC_BRIGHTNESS, TBM_SETPOS, TRUE, LPARAM(6));
    // The up-down control takes its upper limit in the low word, unlike the track bar above: this
    // is 1 to 99.
    send(dialog, IDC_COPIES_SPIN, UDM_SETRANGE, 0, MAKELPARAM(99, 1));
    send(dialog, IDC_COPIES_SPIN, UDM_SETPOS, 0, LPARAM(1));
    send(dialog, IDC_PROGRESS, PBM_SETPOS, 40);
    // Range 0 to 99, page 20, position 30. The page takes part of the range, so the last position
    // to reach is 99 - 20 + 1 = 80.
    SCROLLINFO scroll{sizeof(SCROLLINFO), SIF_ALL, 0, 99, 20, 30, 0};
    SetScrollInfo(GetDlgItem(dialog, IDC_SCROLL), SB_CTL, &scroll, TRUE);

    for (const auto* title : {u"Pages", u"Output"}) {
        TCITEMW tab{TCIF_TEXT};
        tab.pszText = text(title);
        // The index lies past the last tab, so the titles keep their order.
        send(dialog, IDC_TABS, TCM_INSERTITEMW, 99, &tab);
    }
    const struct {
        int command;
        const char16_t* title;
        BYTE style;
    } buttons[] = {{IDC_SCAN, u"Scan", TBSTYLE_BUTTON},
                   {0, nullptr, TBSTYLE_SEP},
                   {IDC_STRAIGHTEN, u"Straighten", TBSTYLE_CHECK},
                   {IDCANCEL, u"Close", TBSTYLE_BUTTON}};
    // The toolbar must know the size of the structure before it is given a button.
    send(dialog, IDC_TOOLS, TB_BUTTONSTRUCTSIZE, sizeof(TBBUTTON));
    for (const auto& button : buttons) {
        // -2 stands for a button without an image. The commands are the ids that the dialog
        // procedure handles, so Scan and Close need no code of their own.
        TBBUTTON entry{-2, button.command, TBSTATE_ENABLED, BYTE(button.style | TBSTYLE_AUTOSIZE)};
        entry.iString = reinterpret_cast<INT_PTR>(button.title);
        send(dialog, IDC_TOOLS, TB_ADDBUTTONSW, 1, &entry);
    }
    send(dialog, IDC_STATUS, SB_SETTEXTW, 0, u"24 pages");
    fillPages(dialog);
    fillOutline(dialog);
}

void scroll(HWND dialog, HWND bar, int code) {
    SCROLLINFO info{sizeof(SCROLLINFO), SIF_ALL};
    GetScrollInfo(bar, SB_CTL, &info);
    // Indexed by the scroll code, from SB_LINEUP, 0, to SB_PAGEDOWN, 3. The page size is unsigned
    // and is cast before it is negated.
    const int steps[] = {-1, 1, -int(info.nPage), int(info.nPage)};
    if (code == SB_THUMBTRACK || code == SB_THUMBPOSITION)
        info.nPos = info.nTrackPos;
    else if (code >= SB_LINEUP && code <= SB_PAGEDOWN)
        info.nPos += steps[code];
    info.fMask = SIF_POS;
    // The system limits the position to the range: with a page of 20, paging down from 70 asks for
    // 90 and ends at 80.
    SetScrollInfo(bar, SB_CTL, &info, TRUE);
}

void scanStep(HWND dialog) {
    // PBM_DELTAPOS returns the position before the step, hence the added 5. From 0, the twentieth
    // tick finds 95 and ends the scan, after about two seconds.
    if (send(dialog, IDC_PROGRESS, PBM_DELTAPOS, 5) + 5 < 100)
        return;
    // Must come before the message box, whose own message loop would go on delivering ticks and
    // open further boxes.
    KillTimer(dialog, scanTimer);
    send(dialog, IDC_STATUS, SB_SETTEXTW, 0, u"Done");
    MessageBoxW(dialog, u"The document has been scanned.", u"Scan a document", MB_OK | MB_ICONINFORMATION);
}

INT_PTR dialogProcedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_INITDIALOG:
        fill(dialog);
        return TRUE;
    case WM_COMMAND:
        if (LOWORD(wParam) == IDC_SCAN) {
            send(dialog, IDC_PROGRESS, PBM_SETPOS, 0);
            send(dialog, IDC_STATUS, SB_SETTEXTW, 0, u"Scanning …");
            // Starting again during a scan replaces the timer of the same id, so there is never a
            // second one.
            SetTimer(dialog, scanTimer, 100, nullptr);
        } else if (LOWORD(wParam) == IDCANCEL) {
            EndDialog(dialog, IDCANCEL);
        }
        return TRUE;
    case WM_TIMER:
        scanStep(dialog);
        return TRUE;
    case WM_HSCROLL:
        // The track bar sends WM_HSCROLL too, but moves its own thumb; a scroll bar control has to
        // be moved by the program.
        if (const HWND bar = reinterpret_cast<HWND>(lParam); bar == GetDlgItem(dialog, IDC_SCROLL))
            scroll(dialog, bar, LOWORD(wParam));
        return TRUE;
    }
    return FALSE;
}

} // namespace

void ShowControlsDialog(HWND owner) {
    const HMODULE texts = LoadLibraryW(u"Controls.res.dll");
    // Returns only when the dialog has ended, so the library with the template stays loaded until
    // then.
    DialogBoxParamW(texts, MAKEINTRESOURCE(IDD_CONTROLS), owner, dialogProcedure, 0);
    FreeLibrary(texts);
}
