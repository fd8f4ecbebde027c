// A window that writes down what it is sent and lets a test answer, for the tests of the window system.
#pragma once

#include "platform/user/Message.h"
#include "platform/user/Procedure.h"
#include "platform/user/System.h"
#include "platform/user/Window.h"

#include <functional>
#include <optional>
#include <ostream>
#include <string>
#include <utility>
#include <vector>

// The window's procedure layer keeps the address of this object, so the object must stay where it
// was made for as long as the window lives.
struct Watched {
    struct Options {
        DWORD style = WS_POPUP;
        DWORD exStyle = 0;
        HWND parent = nullptr;
        RECT place{100, 100, 300, 250};
        UINT classStyle = 0;
        int id = 0;
    };
    using Answer = std::function<std::optional<LRESULT>(HWND, UINT, WPARAM, LPARAM)>;

    HWND window = nullptr;
    std::vector<UINT> seen;
    // Asked about each message after it is noted in seen. A value ends the handling with that
    // result; an empty one passes the message on. It can be replaced at any time between messages.
    Answer answer;

    Watched() : Watched(Options{}) {}
    explicit Watched(const Options& options, Answer answer = {}) : answer(std::move(answer)) {
        // The style is part of the name, as in Watched0 or Watched2 for CS_HREDRAW, because
        // windows of one class share its style.
        const std::u16string name = u"Watched" + std::u16string(1, char16_t('0' + options.classStyle));
        WNDCLASS description{};
        description.style = options.classStyle;
        description.lpfnWndProc = DefWindowProcW;
        description.hbrBackground = reinterpret_cast<HBRUSH>(uintptr_t(COLOR_WINDOW + 1));
        description.lpszClassName = name.c_str();
        RegisterClass(&description);
        // Must come right before the creation it is meant for. The layer is in place before
        // CreateWindowEx returns, so seen includes the creation messages, but window is still null
        // during them and an answer has to use the handle it is given.
        platform::atNextCreation([this](HWND made) { layer.enter(made, handle, this); });
        const RECT& place = options.place;
        window = CreateWindowEx(options.exStyle, name.c_str(), u"Watched", options.style, place.left,
                                place.top, place.right - place.left, place.bottom - place.top, options.parent,
                                reinterpret_cast<HMENU>(uintptr_t(options.id)), nullptr, nullptr);
    }
    ~Watched() { DestroyWindow(window); }

    // What came since the last look.
    std::vector<UINT> take() { return std::exchange(seen, {}); }

private:
    static LRESULT handle(void* object, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        auto& self = *static_cast<Watched*>(object);
        self.seen.push_back(message);
        // Fetched before the answer runs, since the answer may destroy the window.
        const WNDPROC next = self.layer.below();
        if (self.answer)
            if (const auto answer = self.answer(window, message, wParam, lParam))
                return *answer;
        return CallWindowProc(next, window, message, wParam, lParam);
    }
    platform::ProcedureLayer layer;
};

// These stand in the global namespace, as RECT does, so that comparing vectors and printing
// failures in gtest find them.
inline bool operator==(const RECT& one, const RECT& other) { return EqualRect(&one, &other); }
inline std::ostream& operator<<(std::ostream& out, const RECT& r) {
    return out << "{" << r.left << ", " << r.top << ", " << r.right << ", " << r.bottom << "}";
}
