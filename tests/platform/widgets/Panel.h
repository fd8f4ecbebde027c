// A window with controls on it that writes down what they tell it, for the tests of the controls.
#pragma once

#include "platform/dialogs/Dialog.h"
#include "platform/robot/Robot.h"
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/Paint.h"
#include "platform/user/ScrollBar.h"
#include "platform/user/System.h"
#include "platform/user/Window.h"
#include "platform/widgets/Notify.h"

#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

using platform::Robot;
using platform::Seen;

class Panel {
public:
    // Sees WM_COMMAND, WM_NOTIFY, owner draw and scroll messages before they are written down.
    using Answer = std::function<std::optional<LRESULT>(UINT message, WPARAM wParam, LPARAM lParam)>;
    Answer answer;

    Panel(int width = 400, int height = 300) {
        platform::atNextCreation([this](HWND made) { layer.enter(made, handle, this); });
        window = CreateWindowEx(WS_EX_CONTROLPARENT, WC_DIALOG, u"Panel", WS_POPUP | WS_VISIBLE, 50, 50,
                                width, height, nullptr, nullptr, nullptr, nullptr);
        robot.translate = [this](MSG& message) { return IsDialogMessage(window, &message) != FALSE; };
    }
    ~Panel() {
        answer = {};
        DestroyWindow(window);
    }

    Seen add(LPCWSTR className, LPCWSTR text, DWORD style, RECT place, DWORD exStyle = 0) {
        return CreateWindowEx(exStyle, className, text, style | WS_CHILD | WS_VISIBLE, place.left, place.top,
                              place.right - place.left, place.bottom - place.top, window,
                              reinterpret_cast<HMENU>(uintptr_t(++lastId)), nullptr, nullptr);
    }

    // The notification codes that came since the last look, in order. Those of painting and of the mouse's
    // whereabouts are left out.
    using Codes = std::vector<int>; // as they print best
    Codes told() { return std::exchange(codes, {}); }

    HWND window = nullptr;
    Robot robot;

private:
    static LRESULT handle(void* object, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        auto& self = *static_cast<Panel*>(object);
        const WNDPROC next = self.layer.below();
        if (message == WM_COMMAND)
            self.codes.push_back(HIWORD(wParam));
        if (message == WM_NOTIFY)
            if (const UINT code = reinterpret_cast<NMHDR*>(lParam)->code; code != NM_CUSTOMDRAW)
                self.codes.push_back(int(code));
        if (self.answer)
            if (const auto answer = self.answer(message, wParam, lParam))
                return *answer;
        return CallWindowProc(next, window, message, wParam, lParam);
    }

    platform::ProcedureLayer layer;
    Codes codes;
    int lastId = 100;
};
