// Creating and destroying windows, and their relations. Every message sent on the way may destroy the window,
// its parent or its thread's other windows, so each step checks again before the next.
#include "platform/user/Window.h"

#include "platform/core/Handle.h"
#include "platform/core/Lasting.h"
#include "platform/core/Machine.h"
#include "platform/user/InputState.h"
#include "platform/user/Message.h"
#include "platform/user/Painting.h"
#include "platform/user/SystemChange.h"
#include "platform/user/WindowClass.h"
#include "platform/user/WindowFrame.h"

namespace platform {

namespace {

HandleTable<Window>& windows() {
    static auto& table = lasting<HandleTable<Window>>(windowHandles);
    return table;
}

thread_local std::function<void(HWND)> creationHook;

// Windows that are left when their thread ends are destroyed without any message.
struct Leftovers {
    ~Leftovers() {
        for (const auto& window : windows().all())
            if (window->thread.get() == &currentThread())
                forget(*window);
    }
    static void forget(Window& window) {
        Change change;
        window.alive = false;
        auto& siblings = siblingsOf(window);
        std::erase_if(siblings, [&](const auto& each) { return each.get() == &window; });
        for (const auto& child : window.children)
            child->parent = nullptr;
        windows().remove(window.handle);
    }
};

void insert(const std::shared_ptr<Window>& window) {
    Change change;
    auto& siblings = siblingsOf(*window);
    if (window->parent) {
        siblings.push_back(window);
        return;
    }
    auto place = siblings.begin();
    if (!(window->exStyle & WS_EX_TOPMOST))
        while (place != siblings.end() && ((*place)->exStyle & WS_EX_TOPMOST))
            ++place;
    siblings.insert(place, window);
}

void takeOut(Window& window) {
    Change change;
    std::erase_if(siblingsOf(window), [&](const auto& each) { return each.get() == &window; });
    window.parent = nullptr;
}

DWORD completeStyle(DWORD style) {
    if (style & WS_CHILD)
        return style;
    return style | WS_CLIPSIBLINGS | (style & WS_POPUP ? 0 : WS_CAPTION);
}

RECT placeFor(DWORD style, int x, int y, int width, int height) {
    if (!(style & (WS_CHILD | WS_POPUP))) {
        const RECT& area = machine().workArea;
        if (x == CW_USEDEFAULT) {
            x = area.left + 26;
            y = area.top + 26;
        }
        if (width == CW_USEDEFAULT) {
            width = (area.right - area.left) * 3 / 4;
            height = (area.bottom - area.top) * 3 / 4;
        }
    }
    const auto known = [](int value) { return value == CW_USEDEFAULT ? 0 : value; };
    x = known(x), y = known(y);
    return {x, y, x + std::max(0, known(width)), y + std::max(0, known(height))};
}

// WM_DESTROY, from the top down while all of them still live.
void announceEnd(const std::shared_ptr<Window>& window) {
    if (window->destroying)
        return;
    window->destroying = true;
    deliver(*window, WM_DESTROY);
    const auto children = window->children;
    for (const auto& child : children)
        if (child->alive && child->parent == window.get())
            announceEnd(child);
}

// WM_NCDESTROY, from the leaves up; then all that belongs to the window.
void end(const std::shared_ptr<Window>& window) {
    if (window->ending)
        return;
    window->ending = true;
    while (!window->children.empty()) {
        const auto child = window->children.front();
        announceEnd(child); // if it was made meanwhile
        end(child);
        if (child->parent == window.get()) // an outer call is already destroying it
            takeOut(*child);
    }
    deliver(*window, WM_NCDESTROY);

    Window* parent = window->parent;
    const Region covered =
        parent && !parent->destroying ? drawnRegion(*window, Area::Whole, false) : Region();
    takeOut(*window);
    window->alive = false;
    windows().remove(window->handle);
    if (!covered.empty())
        uncover(*parent, covered);

    {
        Change change;
        Queue& queue = queueOf(*window->thread);
        std::erase_if(queue.posted, [&](const MSG& message) { return message.hwnd == window->handle; });
        std::erase_if(queue.timers, [&](const Timer& timer) { return timer.window == window->handle; });
        for (const auto& other : desktop().children)
            if (other->owner == window.get())
                other->owner = nullptr;
    }
    for (const auto& rest : std::exchange(window->atEnd, {}))
        rest();
    for (WNDPROC token : std::exchange(window->passOn, {}))
        release(token);
    if (!parent || !parent->destroying)
        leaveInput(*window, parent);
}

std::shared_ptr<Window> ownedBy(const Window& owner) {
    Change change;
    for (const auto& each : desktop().children)
        if (each->owner == &owner && !each->destroying && isHome(*each))
            return each;
    return nullptr;
}

void destroy(const std::shared_ptr<Window>& window) {
    while (const auto popup = ownedBy(*window))
        destroy(popup);
    if (!window->alive)
        return;
    announceEnd(window);
    end(window);
}

// Creates the record, hidden, and links it to its relatives. `creation` is updated with the actual values.
std::shared_ptr<Window> makeWindow(const std::shared_ptr<WindowClass>& windowClass, Window* parent,
                                   CREATESTRUCTW& creation) {
    const DWORD style = DWORD(creation.style);
    const RECT place = placeFor(style, creation.x, creation.y, creation.cx, creation.cy);
    creation.style = LONG(completeStyle(style));
    creation.x = place.left, creation.y = place.top;
    creation.cx = place.right - place.left, creation.cy = place.bottom - place.top;

    const auto window = std::make_shared<Window>();
    window->thread = currentThread().shared_from_this();
    window->windowClass = windowClass;
    window->procedure = windowClass->procedure;
    window->extra.resize(size_t(windowClass->extraBytes));
    if (style & WS_CHILD)
        window->parent = parent;
    else if (parent)
        window->owner = &topLevelOf(*parent);
    window->style = DWORD(creation.style) & ~(WS_VISIBLE | WS_MINIMIZE | WS_MAXIMIZE);
    window->exStyle = creation.dwExStyle;
    window->id = reinterpret_cast<UINT_PTR>(creation.hMenu);
    window->place = place;
    window->client = {0, 0, creation.cx, creation.cy};
    if (creation.lpszName)
        window->text = creation.lpszName;
    window->handle = handleFrom<HWND>(windows().add(window));
    insert(window);
    fitSurface(*window);
    return window;
}

// A window's first messages. False when it was refused or has ended meanwhile.
bool greet(const std::shared_ptr<Window>& window, CREATESTRUCTW& creation) {
    const LPARAM about = reinterpret_cast<LPARAM>(&creation);
    if (!deliver(*window, WM_NCCREATE, 0, about)) {
        if (window->alive) {
            window->destroying = true; // it never got WM_CREATE, so it gets no WM_DESTROY
            end(window);
        }
        return false;
    }
    if (window->alive)
        calculateClient(*window);
    if (!window->alive)
        return false;
    if (deliver(*window, WM_CREATE, 0, about) == -1) {
        if (window->alive)
            destroy(window);
        return false;
    }
    tellSized(*window);
    tellMoved(*window);
    return window->alive;
}

HWND handleOf(const Window* window) { return window ? window->handle : nullptr; }

} // namespace

std::shared_ptr<Window> findWindow(HWND handle) { return windows().find(handle); }

Window& desktop() {
    static auto& only = lasting<std::shared_ptr<Window>>([] {
        const auto root = std::make_shared<Window>();
        root->windowClass = std::make_shared<WindowClass>();
        root->windowClass->name = u"#32769";
        root->procedure = DefWindowProcW;
        root->style = WS_VISIBLE;
        root->place = root->client = {0, 0, machine().screen.cx, machine().screen.cy};
        root->handle = handleFrom<HWND>(windows().add(root));
        return root;
    }());
    return *only;
}

std::vector<std::shared_ptr<Window>> topLevelWindows() {
    Change change;
    return desktop().children;
}

void atNextCreation(std::function<void(HWND)> hook) { creationHook = std::move(hook); }

std::vector<std::shared_ptr<Window>>& siblingsOf(Window& window) {
    return window.parent ? window.parent->children : desktop().children;
}

Window& topLevelOf(Window& window) {
    Window* top = &window;
    while (top->parent)
        top = top->parent;
    return *top;
}

bool isInside(const Window* window, const Window& ancestor) {
    while (window && window != &ancestor)
        window = window->parent;
    return window;
}

bool isVisible(const Window& window) {
    for (const Window* at = &window; at; at = at->parent)
        if (!(at->style & WS_VISIBLE))
            return false;
    return true;
}

bool isEnabled(const Window& window) {
    for (const Window* at = &window; at; at = at->parent)
        if (at->style & WS_DISABLED)
            return false;
    return true;
}

} // namespace platform

using namespace platform;

HWND CreateWindowExW(DWORD exStyle, LPCWSTR className, LPCWSTR text, DWORD style, int x, int y, int width,
                     int height, HWND parentHandle, HMENU menuOrId, HINSTANCE instance, LPVOID parameter) {
    const auto hook = std::exchange(creationHook, {});
    const auto windowClass = findClass(className, instance);
    if (!windowClass) {
        SetLastError(ERROR_CANNOT_FIND_WND_CLASS);
        return nullptr;
    }
    auto parent = findWindow(parentHandle);
    if (parentHandle && (!parent || parent->ending)) {
        SetLastError(ERROR_INVALID_WINDOW_HANDLE);
        return nullptr;
    }
    if (parent.get() == &desktop())
        parent = nullptr;
    const bool child = style & WS_CHILD;
    if (child && !parent) {
        SetLastError(ERROR_TLW_WITH_WSCHILD);
        return nullptr;
    }

    listenToSystem();
    static thread_local Leftovers leftovers;
    static_cast<void>(leftovers);
    CREATESTRUCTW creation{parameter, instance, menuOrId,    parentHandle, height,    width,
                           y,         x,        LONG(style), text,         className, exStyle};
    const auto window = makeWindow(windowClass, parent.get(), creation);
    if (hook)
        hook(window->handle);
    if (!greet(window, creation))
        return nullptr;
    if (style & WS_VISIBLE)
        ShowWindow(window->handle, SW_SHOW);
    return window->alive ? window->handle : nullptr;
}

BOOL DestroyWindow(HWND handle) {
    const auto window = findWindow(handle);
    if (!window) {
        SetLastError(ERROR_INVALID_WINDOW_HANDLE);
        return FALSE;
    }
    if (!isHome(*window) || window.get() == &desktop()) {
        SetLastError(ERROR_ACCESS_DENIED);
        return FALSE;
    }
    if (window->destroying)
        return FALSE;
    destroy(window);
    return TRUE;
}

BOOL IsWindow(HWND handle) { return findWindow(handle) != nullptr; }

HWND GetParent(HWND handle) {
    const auto window = findWindow(handle);
    if (!window)
        return nullptr;
    return window->parent             ? window->parent->handle
           : window->style & WS_POPUP ? handleOf(window->owner)
                                      : nullptr;
}

HWND SetParent(HWND handle, HWND parentHandle) {
    const auto window = findWindow(handle);
    auto parent = findWindow(parentHandle);
    if (parent.get() == &desktop())
        parent = nullptr;
    if (!window || (parentHandle && !parent && parentHandle != desktop().handle) ||
        (parent && isInside(parent.get(), *window))) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return nullptr;
    }
    const HWND former = window->parent ? window->parent->handle : desktop().handle;
    const bool shown = window->style & WS_VISIBLE;
    if (shown)
        ShowWindow(handle, SW_HIDE);
    if (!window->alive || (parent && !parent->alive))
        return nullptr;
    takeOut(*window);
    window->surface = nullptr;
    window->parent = parent.get();
    if (parent)
        window->owner = nullptr;
    insert(window);
    fitSurface(*window);
    if (shown)
        ShowWindow(handle, SW_SHOWNA);
    return former;
}

HWND GetAncestor(HWND handle, UINT which) {
    const auto window = findWindow(handle);
    if (!window || window.get() == &desktop())
        return nullptr;
    if (which == GA_PARENT)
        return window->parent ? window->parent->handle : desktop().handle;
    Window* root = &topLevelOf(*window);
    while (which == GA_ROOTOWNER && root->owner)
        root = &topLevelOf(*root->owner);
    return root->handle;
}

HWND GetWindow(HWND handle, UINT which) {
    const auto window = findWindow(handle);
    if (!window)
        return nullptr;
    if (which == GW_OWNER)
        return handleOf(window->owner);
    Change change;
    if (which == GW_CHILD)
        return window->children.empty() ? nullptr : window->children.front()->handle;
    const auto& siblings = siblingsOf(*window);
    const auto place = std::find(siblings.begin(), siblings.end(), window);
    if (place == siblings.end())
        return nullptr;
    switch (which) {
    case GW_HWNDFIRST:
        return siblings.front()->handle;
    case GW_HWNDLAST:
        return siblings.back()->handle;
    case GW_HWNDNEXT:
        return place + 1 == siblings.end() ? nullptr : place[1]->handle;
    case GW_HWNDPREV:
        return place == siblings.begin() ? nullptr : place[-1]->handle;
    }
    return nullptr;
}

HWND GetTopWindow(HWND handle) { return GetWindow(handle ? handle : desktop().handle, GW_CHILD); }

HWND GetDesktopWindow() { return desktop().handle; }

BOOL IsChild(HWND parentHandle, HWND handle) {
    const auto parent = findWindow(parentHandle), window = findWindow(handle);
    return parent && window && parent != window && isInside(window.get(), *parent);
}

BOOL EnumChildWindows(HWND parentHandle, WNDENUMPROC function, LPARAM argument) {
    const auto parent = findWindow(parentHandle ? parentHandle : desktop().handle);
    if (!parent)
        return FALSE;
    const auto children = parent.get() == &desktop() ? topLevelWindows() : parent->children;
    for (const auto& child : children) {
        if (!child->alive)
            continue;
        if (!function(child->handle, argument))
            return FALSE;
        if (child->alive && !child->children.empty() && !EnumChildWindows(child->handle, function, argument))
            return FALSE;
    }
    return TRUE;
}
