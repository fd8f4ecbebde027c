/*
 * Turns a list of rows into a modal dialog and passes its messages to a derived class. A derived
 * class calls run, which builds the template, binds the window procedure to the object and stays
 * in the modal loop until end is called. The procedure calls begin once to fill the controls, then
 * command and notified, with the caller's hook asked before them. The dialog error kept at the
 * bottom is separate from the objects and belongs to the thread.
 */
#include "platform/dialogs/SharedDialog.h"

#include "platform/dialogs/DialogState.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/user/Message.h"
#include "platform/user/Window.h"
#include "platform/user/WindowProperties.h"
#include "platform/widgets/ComboBox.h"
#include "platform/widgets/Edit.h"

namespace platform {

INT_PTR SharedDialog::run(HWND owner, ModalLoop::Kind kind, const Description& description) {
    DialogTemplate parts;
    parts.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME | DS_CENTER;
    parts.title = description.title;
    parts.width = int16_t(description.width);
    parts.height = int16_t(description.height);
    for (const DialogRow& row : description.rows)
        parts.items.push_back({.id = uint32_t(row.id),
                               .style = row.style | WS_CHILD | WS_VISIBLE,
                               .x = int16_t(row.x),
                               .y = int16_t(row.y),
                               .width = int16_t(row.width),
                               .height = int16_t(row.height),
                               .className = row.className,
                               .text = row.text});
    // Has to be set before the window is created, since WM_INITDIALOG already uses it.
    hook = description.hook;
    const WNDPROC token = bind(&SharedDialog::procedure, this);
    ModalDialog modal;
    modal.owner = owner;
    modal.kind = kind;
    modal.create = [&] {
        return createDialog(parts, nullptr, owner, token, reinterpret_cast<LPARAM>(description.record));
    };
    const INT_PTR result = runModal(modal);
    // Only after the loop, as the window calls the procedure until it is gone.
    release(token);
    return result;
}

LRESULT SharedDialog::procedure(void* object, HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    auto& self = *static_cast<SharedDialog*>(object);
    if (message == WM_INITDIALOG) {
        // Stored before begin, because item, send and the other helpers work through it.
        self.dialog = dialog;
        const HWND focus = self.begin();
        // Runs after begin, so the hook finds the controls filled and can change them. Its result
        // is ignored here, and the focus stays the one begin chose.
        if (self.hook)
            self.hook(dialog, message, wParam, lParam);
        separateMnemonics(dialog); // the hook may have changed labels
        focusControl(focus);
        return FALSE;
    }
    // A nonzero answer ends the matter: command and notified don't see the message.
    if (self.hook && self.hook(dialog, message, wParam, lParam))
        return TRUE;
    if (message == WM_COMMAND)
        self.command(LOWORD(wParam), HIWORD(wParam));
    else if (message == WM_NOTIFY)
        self.notified(*reinterpret_cast<const NMHDR*>(lParam));
    else
        return FALSE;
    return TRUE;
}

std::u16string SharedDialog::textOf(int id) const { return windowText(item(id)); }

void SharedDialog::addEntry(int id, const std::u16string& text) const {
    send(id, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text.c_str()));
}

void SharedDialog::enable(int id, bool enabled) const { EnableWindow(item(id), enabled); }

void SharedDialog::labelsChanged() const { separateMnemonics(dialog); }

void SharedDialog::goTo(int id) const { focusControl(item(id)); }

void SharedDialog::complain(int id, const std::u16string& text) const {
    MessageBoxW(dialog, text.c_str(), windowText(dialog).c_str(), MB_OK | MB_ICONEXCLAMATION);
    // Comes after the message box has closed, since the box takes the focus while it is open.
    goTo(id);
}

// One per thread, so dialogs on different threads don't overwrite each other's error. Reading it
// doesn't reset it.
static thread_local DWORD dialogError = 0;
void setDialogError(DWORD error) { dialogError = error; }

} // namespace platform

DWORD CommDlgExtendedError() { return platform::dialogError; }
