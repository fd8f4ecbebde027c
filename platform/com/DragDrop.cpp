/*
 * Keeps the drop targets registered for windows and runs a drag in a modal message loop.
 * DoDragDrop builds a Drag, and `run` feeds it mouse, key and timer messages. At each step the
 * source is asked whether to go on, and the target under the pointer is entered, crossed, left or
 * given the data. The registry is guarded by one mutex, which isn't held while a target is called.
 */
#include "platform/com/DragDrop.h"

#include "platform/com/OutsideTargets.h"
#include "platform/core/Lasting.h"
#include "platform/core/Thread.h"
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/Queue.h"
#include "platform/user/Timer.h"
#include "platform/user/Tracking.h"
#include "platform/user/Window.h"
#include "platform/user/WindowRecord.h"

#include <map>
#include <mutex>

using namespace platform;

// ---- targets ----

namespace {

struct Targets {
    std::mutex lock;
    std::map<HWND, CComPtr<IDropTarget>> all;
    platform::OutsideTargets outside;
};
Targets& targets() {
    static Targets& only = platform::lasting<Targets>();
    return only;
}

} // namespace

CComPtr<IDropTarget> platform::dropTarget(HWND window) {
    std::lock_guard guard(targets().lock);
    const auto found = targets().all.find(window);
    return found == targets().all.end() ? nullptr : found->second;
}

void platform::setOutsideTargets(OutsideTargets find) {
    std::lock_guard guard(targets().lock);
    // The former function ends up in the parameter, which is destroyed after the guard has gone.
    targets().outside.swap(find);
}

static CComPtr<IDropTarget> outsideTarget(POINT point) {
    std::unique_lock guard(targets().lock);
    // Works on a copy so that the function runs without the lock and can itself use the registry;
    // the mutex isn't recursive.
    const OutsideTargets find = targets().outside;
    guard.unlock();
    return find ? find(point) : nullptr;
}

HRESULT RegisterDragDrop(HWND window, IDropTarget* target) {
    const auto record = findWindow(window);
    if (!record)
        return DRAGDROP_E_INVALIDHWND;
    if (!target)
        return E_INVALIDARG;
    return answer([&]() -> HRESULT {
        {
            std::lock_guard guard(targets().lock);
            // emplace keeps an existing entry, so a second registration is refused and the first
            // stays in force.
            if (!targets().all.emplace(window, target).second)
                return DRAGDROP_E_ALREADYREGISTERED;
        }
        // If the target was revoked before this runs, RevokeDragDrop finds no entry and its error
        // is ignored.
        record->atEnd.push_back([window] { RevokeDragDrop(window); });
        return S_OK;
    });
}

HRESULT RevokeDragDrop(HWND window) {
    CComPtr<IDropTarget> former; // released outside the lock
    std::lock_guard guard(targets().lock);
    const auto found = targets().all.find(window);
    if (found == targets().all.end())
        return DRAGDROP_E_NOTREGISTERED;
    former = std::move(found->second);
    targets().all.erase(found);
    return S_OK;
}

// ---- the drag ----

namespace {

// How often a target is called while the pointer is still, so that it can scroll.
constexpr UINT restPeriod = 20;

// Captures the mouse during a drag, so that no other window gets its messages.
class Catcher {
public:
    Catcher() {
        WNDCLASSW description{};
        description.lpfnWndProc = DefWindowProcW;
        description.lpszClassName = u"DragCatcher";
        RegisterClassW(&description); // fails from the second time on
        window = CreateWindowExW(0, u"DragCatcher", nullptr, WS_POPUP, 0, 0, 0, 0, nullptr, nullptr, nullptr,
                                 nullptr);
        SetCapture(window);
        SetTimer(window, 1, restPeriod, nullptr);
    }
    ~Catcher() {
        // A drop releases the capture early, and another window may have taken it since.
        if (GetCapture() == window)
            ReleaseCapture();
        DestroyWindow(window);
    }
    Catcher(const Catcher&) = delete;
    Catcher& operator=(const Catcher&) = delete;

    HWND window = nullptr;
};

DWORD keysDown() {
    static constexpr struct {
        int key;
        WPARAM flag;
    } keys[] = {{VK_LBUTTON, MK_LBUTTON},
                {VK_RBUTTON, MK_RBUTTON},
                {VK_MBUTTON, MK_MBUTTON},
                {VK_SHIFT, MK_SHIFT},
                {VK_CONTROL, MK_CONTROL}};
    DWORD flags = 0;
    for (const auto& entry : keys)
        if (GetKeyState(entry.key) < 0)
            flags |= DWORD(entry.flag);
    return flags;
}

class Drag {
public:
    Drag(IDataObject* data, IDropSource* source, DWORD allowed)
        : data(data), source(source), allowed(allowed) {}

    // Updates the source and the target. Returns S_OK while the drag goes on.
    HRESULT step(POINT at, bool escape) {
        point = at;
        // Read once per step, so that source and target get the same keys.
        keys = keysDown();
        const HRESULT asked = source->QueryContinueDrag(escape, keys);
        if (asked == DRAGDROP_S_DROP) {
            ReleaseCapture(); // rendering may show a window that can be clicked
            follow();         // the target sees the final point before it gets the data
            return drop();
        }
        // Anything else but S_OK ends the drag, a failure included: the target hears DragLeave and
        // the source's answer becomes the result.
        if (asked != S_OK) {
            leave();
            effect = DROPEFFECT_NONE;
            return asked;
        }
        follow();
        if (source->GiveFeedback(effect) == DRAGDROP_S_USEDEFAULTCURSORS)
            SetCursor(LoadCursorW(nullptr, effect & ~DROPEFFECT_SCROLL ? IDC_ARROW : IDC_NO));
        return S_OK;
    }

    void leave() {
        onTarget([](IDropTarget& target) { target.DragLeave(); });
        forget();
    }

    DWORD effect = DROPEFFECT_NONE;

private:
    // The innermost registered window under the pointer.
    HWND windowBelow() const {
        // Climbs from the window at the point through its parents; shared_from_this keeps each
        // record alive while it is looked at.
        for (auto record = findWindow(WindowFromPoint(point)); record;
             record = record->parent ? record->parent->shared_from_this() : nullptr)
            if (dropTarget(record->handle))
                return record->handle;
        return nullptr;
    }

    void follow() {
        const CComPtr<IDropTarget> outside = outsideTarget(point);
        const HWND below = outside ? nullptr : windowBelow();
        const CComPtr<IDropTarget> next = outside ? outside : dropTarget(below);
        // The window is compared as well as the object, since a target registered for two windows
        // must be left and entered again between them. Outside targets have a null window, so only
        // the object tells them apart.
        if (below != window || !next.IsEqualObject(target)) {
            leave();
            window = below;
            target = next;
            // The value goes in and out: the target gets the allowed effects and replaces them
            // with its choice, so it is reset before each call.
            effect = allowed;
            onTarget([&](IDropTarget& entered) { check(entered.DragEnter(data, keys, point, &effect)); });
        } else {
            effect = allowed;
            onTarget([&](IDropTarget& crossed) { check(crossed.DragOver(keys, point, &effect)); });
        }
        if (!target)
            effect = DROPEFFECT_NONE;
        // Removes what the source did not allow: with copy and link allowed (5), an answer of move
        // (2) gives 0. The scroll bit survives.
        effect &= allowed | DROPEFFECT_SCROLL;
    }

    HRESULT drop() {
        // With no effect agreed, the target is left rather than given the data, yet the drag still
        // ends as a drop, with effect none.
        if (!(effect & ~DROPEFFECT_SCROLL)) {
            leave();
            effect = DROPEFFECT_NONE;
            return DRAGDROP_S_DROP;
        }
        effect = allowed;
        HRESULT done = S_OK;
        onTarget([&](IDropTarget& receiver) { check(done = receiver.Drop(data, keys, point, &effect)); });
        effect &= allowed;
        forget();
        return FAILED(done) ? done : DRAGDROP_S_DROP;
    }

    void check(HRESULT result) {
        if (FAILED(result))
            effect = DROPEFFECT_NONE;
    }
    void forget() {
        target.Release();
        window = nullptr;
    }

    // Targets of this program are called on their window's thread, and not at all once it is destroyed.
    template <class Function>
    void onTarget(Function function) {
        // Keeps the target alive during the call even if `target` changes meanwhile. The functions
        // passed in capture by reference and their results are read right afterwards, so they have
        // to finish before this returns.
        const CComPtr<IDropTarget> called = target;
        const auto record = findWindow(window);
        if (called && !window)
            function(*called.p);
        else if (called && record)
            call(*record->thread, [&] { function(*called.p); });
    }

    // Plain pointers: DoDragDrop holds the references to both for as long as the drag lives.
    IDataObject* const data;
    IDropSource* const source;
    const DWORD allowed;
    CComPtr<IDropTarget> target;
    HWND window = nullptr;
    POINT point{0, 0};
    DWORD keys = 0;
};

HRESULT run(Drag& drag) {
    ModalLoop loop;
    loop.kind = ModalLoop::Kind::Drag;
    // Has to come before the Catcher, which takes the capture itself.
    loop.window = GetCapture() ? GetCapture() : GetFocus(); // where it began
    const Catcher catcher;
    HRESULT state = S_OK;
    POINT point{0, 0};
    GetCursorPos(&point);
    loop.ended = [&] { return state != S_OK; };
    loop.translate = [&](MSG& message) {
        const bool moves = isMouseMessage(message.message);
        const bool rests = message.message == WM_TIMER && message.hwnd == catcher.window;
        if (!moves && !rests && !isKeyMessage(message.message))
            return false;
        // Key and timer messages reuse the last pointer position.
        if (moves)
            point = message.pt;
        // Once the drag has ended, further input is swallowed without another step.
        if (state == S_OK)
            state = drag.step(point, message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE);
        return true;
    };

    // The first step runs before any message, so a target under a resting pointer is entered at
    // once.
    state = drag.step(point, false);
    if (runLoop(loop))
        return state;
    // The loop stopped without a result from the drag, so the target still has to be left.
    drag.leave();
    return DRAGDROP_S_CANCEL;
}

} // namespace

HRESULT DoDragDrop(IDataObject* data, IDropSource* source, DWORD allowed, DWORD* effect) {
    if (!data || !source || !effect)
        return E_INVALIDARG;
    *effect = DROPEFFECT_NONE;
    return answer([&] {
        const CComPtr<IDataObject> heldData(data);
        const CComPtr<IDropSource> heldSource(source);
        Drag drag(data, source, allowed);
        // Only a drop reports an effect; after a cancel or failure the caller gets
        // DROPEFFECT_NONE.
        const HRESULT result = run(drag);
        *effect = result == DRAGDROP_S_DROP ? drag.effect : DROPEFFECT_NONE;
        return result;
    });
}
