// The text field in which a person changes the name of an entry, right where it stands.
#pragma once

#include "platform/user/Procedure.h"

#include <functional>
#include <optional>
#include <string>

namespace platform {

class LabelEditor {
public:
    // `allowed` is asked while the field exists and isn't shown yet; without its consent nothing happens.
    // `end` gets the new text when the person has accepted it (Enter, or a click elsewhere), nothing after
    // Escape. The field is gone by then.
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
