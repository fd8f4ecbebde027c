// An ordinary text field whose keys are looked at first.
#include "platform/widgets/LabelEditor.h"

#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/TabOrder.h"
#include "platform/user/Window.h"
#include "platform/user/WindowProperties.h"
#include "platform/widgets/Edit.h"

#include <algorithm>
#include <utility>

namespace platform {

// Runs a text field over a label, from its creation to the report of its result. open accepts a
// field that is still there, creates the new one hidden, asks `allowed`, and then puts `handle` in
// front of the field's own procedure and shows it. handle turns Enter and the loss of focus into
// acceptance and Escape into cancelling. These ways out lead through close, which clears `edit`
// first, so that a WM_KILLFOCUS sent during the destruction finds nothing left to end.
HWND LabelEditor::open(HWND owner, HFONT font, const RECT& label, const std::u16string& text,
                       const std::function<bool()>& allowed, End whenEnded) {
    close(true);
    const HWND field = CreateWindowExW(0, WC_EDITW, text.c_str(), WS_CHILD | WS_BORDER | ES_AUTOHSCROLL,
                                       label.left, label.top, std::max(width(label), 30), height(label),
                                       owner, reinterpret_cast<HMENU>(1), nullptr, nullptr);
    SendMessageW(field, WM_SETFONT, reinterpret_cast<WPARAM>(font), FALSE);
    edit = field;
    // `allowed` is the owner's code and may close this field or open another; `edit` is then no
    // longer `field`, and a newer field must stay in place.
    if (!allowed() || edit != field) {
        DestroyWindow(field);
        edit = edit == field ? nullptr : edit;
        return nullptr;
    }
    end = std::move(whenEnded);
    layer.enter(edit, handle, this);
    fit();
    SendMessageW(edit, EM_SETSEL, 0, -1);
    ShowWindow(edit, SW_SHOW);
    SetFocus(edit);
    return edit;
}

// As wide as its text, within the list.
void LabelEditor::fit() const {
    RECT place, room;
    GetWindowRect(edit, &place);
    const HWND owner = GetAncestor(edit, GA_PARENT);
    MapWindowPoints(nullptr, owner, reinterpret_cast<POINT*>(&place), 2);
    GetClientRect(owner, &room);
    const HFONT font = reinterpret_cast<HFONT>(SendMessageW(edit, WM_GETFONT, 0, 0));
    // Grows but doesn't shrink: with text 84 wide, a field of 60 and 90 left in the owner, 100 is
    // wanted and 90 is given.
    const int wanted = textWidth(Measure(edit, font), windowText(edit)) + 16;
    const int wide = std::min(std::max(wanted, width(place)), std::max(int(room.right - place.left), 20));
    SetWindowPos(edit, nullptr, 0, 0, wide, height(place), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void LabelEditor::close(bool accept) {
    const HWND field = std::exchange(edit, nullptr);
    if (!field)
        return;
    const std::u16string text = windowText(field);
    // Taken out before the call, so that the callback can open a new field with its own `end`.
    const End ended = std::exchange(end, {});
    const HWND owner = GetAncestor(field, GA_PARENT);
    const bool hadFocus = GetFocus() == field;
    layer.leave();
    DestroyWindow(field);
    if (hadFocus)
        SetFocus(owner);
    if (ended)
        ended(accept ? std::optional(text) : std::nullopt);
}

LRESULT LabelEditor::handle(void* object, HWND, UINT message, WPARAM wParam, LPARAM lParam) {
    auto& self = *static_cast<LabelEditor*>(object);
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_WANTALLKEYS | DLGC_HASSETSEL;
    case WM_KEYDOWN:
        if (wParam == VK_RETURN || wParam == VK_ESCAPE)
            return self.close(wParam == VK_RETURN), 0;
        break;
    case WM_KILLFOCUS:
        return self.close(true), 0;
    case WM_CHAR: {
        // WM_KEYDOWN has dealt with these keys; their characters mustn't reach the field.
        if (wParam == VK_RETURN || wParam == VK_ESCAPE)
            return 0;
        const LRESULT result = self.layer.next(message, wParam, lParam);
        // The owner may have ended the editing while the character was processed.
        if (self.edit)
            self.fit();
        return result;
    }
    }
    return self.layer.next(message, wParam, lParam);
}

} // namespace platform
