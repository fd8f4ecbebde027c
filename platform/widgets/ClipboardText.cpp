// Text on the clipboard is a block of UTF-16 units that ends with a null.
#include "platform/widgets/ClipboardText.h"

#include "platform/com/Clipboard.h"
#include "platform/core/Files.h"

#include <algorithm>
#include <cstring>

namespace platform {

bool copyText(HWND owner, std::u16string_view text) {
    if (!OpenClipboard(owner))
        return false;
    EmptyClipboard();
    const HGLOBAL block = GlobalAlloc(GHND, (text.size() + 1) * sizeof(char16_t));
    std::memcpy(GlobalLock(block), text.data(), text.size() * sizeof(char16_t));
    GlobalUnlock(block);
    const bool taken = SetClipboardData(CF_UNICODETEXT, block) != nullptr;
    CloseClipboard();
    return taken;
}

std::u16string clipboardText(HWND reader) {
    std::u16string text;
    if (!OpenClipboard(reader))
        return text;
    if (const HGLOBAL block = GetClipboardData(CF_UNICODETEXT)) {
        // Whoever wrote the block may have forgotten the terminating null.
        const auto* first = static_cast<const char16_t*>(GlobalLock(block));
        const char16_t* end = first + GlobalSize(block) / sizeof(char16_t);
        if (first)
            text.assign(first, std::find(first, end, u'\0'));
        GlobalUnlock(block);
    }
    CloseClipboard();
    return text;
}

} // namespace platform
