// The base of the common dialogs and of the toolkit's: a modal dialog described by rows and run by an object.
// Not for the library, whose dialogs are resources.
#pragma once

#include "platform/dialogs/CommonDialog.h"
#include "platform/dialogs/Dialog.h"

#include <string>
#include <vector>

namespace platform {

// A control, in dialog units.
struct DialogRow {
    int id;
    LPCWSTR className;
    const char16_t* text;
    DWORD style; // besides WS_CHILD and WS_VISIBLE
    int x, y, width, height;
};

class SharedDialog {
public:
    virtual ~SharedDialog() = default;

protected:
    struct Description {
        std::u16string title;
        int width;
        int height;
        std::vector<DialogRow> rows;
        LPOFNHOOKPROC hook = nullptr; // sees every message first, and at the start the caller's record
        void* record = nullptr;
    };
    // Returns the value passed to `end`.
    INT_PTR run(HWND owner, ModalLoop::Kind kind, const Description& description);
    void end(INT_PTR result) { EndDialog(dialog, result); }

    virtual HWND begin() = 0; // fills the controls; returns the one that gets the focus
    virtual void command(int id, UINT code) = 0;
    virtual void notified(const NMHDR& notification) {}

    HWND item(int id) const { return GetDlgItem(dialog, id); }
    LRESULT send(int id, UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return SendDlgItemMessageW(dialog, id, message, wParam, lParam);
    }
    std::u16string textOf(int id) const;
    void setText(int id, const std::u16string& text) { SetDlgItemTextW(dialog, id, text.c_str()); }
    void addEntry(int id, const std::u16string& text) const; // to a combo box
    bool checked(int id) const { return IsDlgButtonChecked(dialog, id) == 1; }
    void enable(int id, bool enabled) const;
    void labelsChanged() const; // keeps their mnemonics distinct
    void goTo(int id) const;    // with all its text selected
    // Shows an error message and puts the focus back on the control.
    void complain(int id, const std::u16string& text) const;

    HWND dialog = nullptr;

private:
    static LRESULT procedure(void* object, HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);
    LPOFNHOOKPROC hook = nullptr;
};

void setDialogError(DWORD error); // what CommDlgExtendedError returns

} // namespace platform
