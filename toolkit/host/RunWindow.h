// What a person sees of a run that somebody waits for: the program's windows go on being painted, and after a
// moment a window shows how far the run is, and takes Stop. Nothing else is dispatched.
#pragma once

#include "platform/user/Message.h"

#include <functional>
#include <string>

class RunWindow {
public:
    // `owner` may be null: then there is no window, since nobody would see it.
    RunWindow(HWND owner, std::u16string title, std::function<void()> stop);
    ~RunWindow();
    RunWindow(const RunWindow&) = delete;
    RunWindow& operator=(const RunWindow&) = delete;

    void serve(const std::u16string& task, int percent); // to be called about sixty times a second
    void close();                                        // until the next call of `serve`

private:
    void open();
    void takeInput();
    bool take(MSG& message, UINT first, UINT last) const;
    static LRESULT procedure(void* object, HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);

    const HWND owner;
    const std::u16string title;
    const std::function<void()> stop;
    const DWORD start;
    WNDPROC token = nullptr;
    HWND dialog = nullptr;
    bool isNew = false; // so what waits was meant for others
    bool disabledOwner = false;
};
