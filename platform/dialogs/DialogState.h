// The state that a dialog keeps beside its window. For this folder only.
#pragma once

#include "platform/dialogs/Dialog.h"

#include <functional>
#include <memory>
#include <vector>

namespace platform {

struct DialogState {
    uint32_t templateId = 0; // see DialogOrigin.h
    int defaultId = 0;
    HWND focus = nullptr;       // gets the focus when the dialog becomes active
    bool selectFocused = false; // with all its text, the first time
    HWND disabledOwner = nullptr;
    std::vector<HWND> disabledTools; // floating bars and palettes that belong with the owner
    bool ended = false;
    INT_PTR result = -1;
    std::function<bool(const MSG&)> keys;
    std::vector<HGDIOBJ> objects; // fonts and pictures that are deleted with the dialog
    // The focus and default id for which the buttons' thick border was last updated.
    HWND shownFocus = nullptr;
    int shownDefault = 0;
};

std::shared_ptr<DialogState> findDialogState(HWND dialog); // null for other windows
void noteTemplate(HWND dialog, LPCWSTR name);
void releaseOwner(HWND dialog, DialogState& state);

void focusControl(HWND control); // and selects all of a field's text
void rememberFocus(HWND dialog, DialogState& state);
void restoreFocus(HWND dialog, DialogState& state);
// The push button with the focus is the default one; otherwise the one with the default id.
void showDefaultButton(HWND dialog);

// One size for a row of push buttons: the usual one, or wider where a language needs it.
SIZE buttonSizeIn(HWND dialog);
// Gives the visible labels and buttons distinct mnemonics. Those on a page have priority over the dialog's
// own.
void separateMnemonics(HWND dialog);

} // namespace platform
