// The text field in which the user changes the name of an entry in place.
#pragma once

#include "platform/user/Procedure.h"

#include <functional>
#include <optional>
#include <string>

namespace platform {

class LabelEditor {
public:
    // `allowed` is called when the field exists but isn't shown yet; false cancels the editing. `end` gets
    // the new text when the user has accepted it (Enter, or a click elsewhere), and nothing after Escape. The
    // field is destroyed by then.
    using End = std::function<void(std::optional<std::u16string>)>;
    HWND open(HWND owner, HFONT font, const RECT& label, const std::u16string& text,
              const std::function<bool()>& allowed, End end);
    void close(bool accept);
    HWND field() const { return edit; }

private:
    static LRESULT handle(void* object, HWND, UINT message, WPARAM wParam, LPARAM lParam);
    void fit() const;

    HWND edit = nullptr;
    ProcedureLayer layer;
    End end;
};

} // namespace platform
