// Accelerator tables and the translation of keys into commands.
#include "platform/user/Accelerator.h"

#include "platform/core/Handle.h"
#include "platform/core/Lasting.h"
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/Resource.h"

#include <algorithm>

namespace {

using namespace platform;

using Keys = std::vector<ACCEL>;

HandleTable<Keys>& tables() {
    static auto& table = lasting<HandleTable<Keys>>(acceleratorHandles);
    return table;
}

// GetKeyState is negative while a key is down. The bits are laid out as in ACCEL::fVirt, so
// matches can compare them directly: Ctrl and Shift held give 0x08 | 0x04 = 0x0C.
BYTE modifiers() {
    const auto flag = [](int key, BYTE bit) { return GetKeyState(key) < 0 ? bit : BYTE(0); };
    return flag(VK_SHIFT, FSHIFT) | flag(VK_CONTROL, FCONTROL) | flag(VK_MENU, FALT);
}

bool matches(const ACCEL& key, const MSG& message) {
    if (key.key != message.wParam)
        return false;
    switch (message.message) {
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
        // The held modifiers must be exactly those of the entry: one for Ctrl+S has 0x08 here and
        // isn't matched by Ctrl+Shift+S, which gives 0x0C. FNOINVERT is masked out, or entries
        // with it would never match.
        return key.fVirt & FVIRTKEY && (key.fVirt & (FSHIFT | FCONTROL | FALT)) == modifiers();
    // A character already reflects Shift, so that flag isn't looked at; Alt decides between
    // WM_CHAR and WM_SYSCHAR.
    case WM_CHAR:
        return !(key.fVirt & (FVIRTKEY | FALT));
    case WM_SYSCHAR:
        return !(key.fVirt & FVIRTKEY) && key.fVirt & FALT;
    default:
        return false;
    }
}

} // namespace

HACCEL CreateAcceleratorTableW(const ACCEL* keys, int count) {
    if (!keys || count <= 0)
        return nullptr;
    return handleFrom<HACCEL>(tables().add(std::make_shared<Keys>(keys, keys + count)));
}

HACCEL LoadAcceleratorsW(HINSTANCE module, LPCWSTR name) {
    const auto table =
        readTemplate<AcceleratorTemplate>(findResource(module, ResourceType::Accelerator, resourceId(name)));
    if (!table) {
        SetLastError(ERROR_RESOURCE_DATA_NOT_FOUND);
        return nullptr;
    }
    Keys keys;
    for (const AcceleratorKey& key : table->keys)
        keys.push_back({key.flags, key.key, key.command});
    return handleFrom<HACCEL>(tables().add(std::make_shared<Keys>(std::move(keys))));
}

int CopyAcceleratorTableW(HACCEL table, ACCEL* keys, int size) {
    const auto found = tables().find(table);
    if (!found)
        return 0;
    if (!keys)
        return int(found->size());
    // A negative size counts as 0, and a short buffer gets the first entries: of 5 keys, size 3
    // copies 3 and returns 3.
    const int count = std::clamp(int(found->size()), 0, std::max(size, 0));
    std::copy_n(found->begin(), count, keys);
    return count;
}

BOOL DestroyAcceleratorTable(HACCEL table) { return tables().remove(table) != nullptr; }

int TranslateAcceleratorW(HWND window, HACCEL table, MSG* message) {
    const auto keys = tables().find(table);
    if (!keys || !message)
        return 0;
    // The first match wins, so the order of the table decides between entries for the same key. A
    // result of 0 leaves the message to the caller's usual dispatch.
    const auto key = std::find_if(keys->begin(), keys->end(),
                                  [message](const ACCEL& key) { return matches(key, *message); });
    if (key == keys->end())
        return 0;
    SendMessageW(window, WM_COMMAND, MAKEWPARAM(key->cmd, 1), 0);
    return 1;
}
