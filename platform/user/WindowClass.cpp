// Window classes: one name may stand for a class of the system, known to everybody, and for one of a module.
#include "platform/user/WindowClass.h"
#include "platform/core/Lasting.h"
#include "platform/core/Text.h"
#include "platform/user/Window.h"

#include <mutex>

namespace platform {

namespace {

// The lock is recursive because classes() holds it while the system's classes are registered, and
// RegisterClassW takes it again on the same thread.
struct Classes {
    std::recursive_mutex lock;
    std::vector<std::shared_ptr<WindowClass>> all;
    // Raised before use, so the first class gets 0xC001.
    ATOM last = 0xC000;
    bool complete = false;
};

Classes& classes() {
    static Classes& only = lasting<Classes>();
    std::lock_guard guard(only.lock);
    if (!only.complete) {
        // Set before the two calls, since RegisterClassW comes back into classes(); set after
        // them, it would start the registration again without end.
        only.complete = true;
        registerDialogs();
        registerWidgets();
    }
    // The guard ends here, so callers lock again before they touch the list.
    return only;
}

bool isNamed(const WindowClass& windowClass, LPCWSTR name) {
    // An atom travels in the low 16 bits of the pointer and must not be read as text.
    return IS_INTRESOURCE(name) ? windowClass.atom == ATOM(reinterpret_cast<uintptr_t>(name))
                                : sameText(windowClass.name, name);
}

} // namespace

std::shared_ptr<WindowClass> findClass(LPCWSTR name, HINSTANCE instance) {
    if (!name)
        return nullptr;
    Classes& known = classes();
    std::lock_guard guard(known.lock);
    std::shared_ptr<WindowClass> found;
    for (const auto& each : known.all) {
        if (!isNamed(*each, name))
            continue;
        if (each->instance == instance)
            return each;
        // Kept only as a fallback while the search for the module's own class goes on; among
        // several, the last registered wins.
        found = each;
    }
    return found;
}

} // namespace platform

using namespace platform;

ATOM RegisterClassW(const WNDCLASSW* description) {
    if (!description || !description->lpszClassName || !description->lpfnWndProc) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return 0;
    }
    Classes& known = classes();
    std::lock_guard guard(known.lock);
    for (const auto& each : known.all) {
        if (each->instance == description->hInstance && isNamed(*each, description->lpszClassName)) {
            SetLastError(ERROR_CLASS_ALREADY_EXISTS);
            return 0;
        }
    }
    auto added = std::make_shared<WindowClass>();
    added->name = description->lpszClassName;
    added->atom = ++known.last;
    added->style = description->style;
    added->procedure = description->lpfnWndProc;
    added->instance = description->hInstance;
    added->icon = description->hIcon;
    added->cursor = description->hCursor;
    added->background = description->hbrBackground;
    // A numeric resource id is no address, so copying it as a string would read invalid memory.
    if (description->lpszMenuName && !IS_INTRESOURCE(description->lpszMenuName))
        added->menu = description->lpszMenuName;
    added->extraBytes = std::max(0, description->cbWndExtra);
    known.all.push_back(added);
    return added->atom;
}

// The name and menu pointers handed out lead into the registered class's own strings, so the
// caller must neither free nor change them.
BOOL GetClassInfoW(HINSTANCE instance, LPCWSTR name, WNDCLASSW* description) {
    const auto found = findClass(name, instance);
    if (!found || !description) {
        SetLastError(ERROR_CLASS_DOES_NOT_EXIST);
        return FALSE;
    }
    *description = {
        found->style,       found->procedure,  0,
        found->extraBytes,  found->instance,   found->icon,
        found->cursor,      found->background, found->menu.empty() ? nullptr : found->menu.c_str(),
        found->name.c_str()};
    return TRUE;
}
