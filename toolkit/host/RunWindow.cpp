/*
 * Shows the progress of a run that blocks the program's own message loop. The run calls `serve`
 * again and again; once the patience is over, that opens a dialog, disables the owner, and from
 * then on picks keys and mouse messages out of the queue itself. Painting is dispatched for the
 * thread's windows with or without the dialog. Stop, Escape and the end of the program all lead to
 * the `stop` callback, which may be called more than once. Closing undoes what opening did, in an
 * order that keeps the program active.
 */
#include "toolkit/host/RunWindow.h"

#include "platform/core/Thread.h"
#include "platform/core/Translation.h"
#include "platform/dialogs/Dialog.h"
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/Paint.h"
#include "platform/user/ScreenPlace.h"
#include "platform/user/Window.h"
#include "platform/user/WindowProperties.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/ProgressBar.h"
#include "platform/widgets/Static.h"

#include <span>
#include <utility>

namespace {

constexpr DWORD patience = 500; // milliseconds; a window that is gone at once would only flicker
constexpr int textId = 100, barId = 101;
constexpr SIZE extent{200, 56}; // in dialog units
constexpr int margin = 7, lineHeight = 8, barHeight = 10, buttonWidth = 50, buttonHeight = 14;

platform::DialogTemplate description(const std::u16string& title) {
    const auto item = [](int id, DWORD style, RECT place, LPCWSTR className, const char16_t* text) {
        return platform::DialogItem{.id = uint32_t(id),
                                    .style = WS_VISIBLE | style,
                                    .x = int16_t(place.left),
                                    .y = int16_t(place.top),
                                    .width = int16_t(place.right - place.left),
                                    .height = int16_t(place.bottom - place.top),
                                    .className = className,
                                    .text = text};
    };
    // In dialog units the bar reaches from 19 to 29 and the button from 35 to 49, which leaves the
    // margin of 7 below it.
    const int right = extent.cx - margin, bottom = extent.cy - margin, barTop = margin + lineHeight + 4;
    return {
        .style = WS_POPUP | WS_CAPTION | DS_MODALFRAME,
        .width = int16_t(extent.cx),
        .height = int16_t(extent.cy),
        .title = title,
        .items = {item(textId, SS_LEFT | SS_NOPREFIX, {margin, margin, right, margin + lineHeight},
                       WC_STATICW, u""),
                  item(barId, 0, {margin, barTop, right, barTop + barHeight}, PROGRESS_CLASSW, u""),
                  item(IDCANCEL, BS_PUSHBUTTON, {right - buttonWidth, bottom - buttonHeight, right, bottom},
                       WC_BUTTONW, platform::tr(u"Stop"))}};
}

} // namespace

RunWindow::RunWindow(HWND owner, std::u16string title, std::function<void()> stop)
    : owner(owner ? GetAncestor(owner, GA_ROOT) : nullptr), title(std::move(title)), stop(std::move(stop)),
      start(GetTickCount()) {}

RunWindow::~RunWindow() { close(); }

void RunWindow::serve(const std::u16string& task, int percent) {
    // The time counts from the constructor, so after `close` the window can be back at the next
    // call.
    if (!dialog && IsWindow(owner) && IsWindowVisible(owner) && GetTickCount() - start >= patience)
        open();
    if (dialog) {
        // Setting the same text sixty times a second would repaint it each time.
        if (platform::windowText(GetDlgItem(dialog, textId)) != task)
            SetDlgItemTextW(dialog, textId, task.c_str());
        SendDlgItemMessageW(dialog, barId, PBM_SETPOS, WPARAM(percent), 0);
        takeInput();
    }
    // WM_PAINT isn't removed by peeking; it ceases when the dispatched window has validated
    // itself.
    for (MSG message; take(message, WM_PAINT, WM_PAINT);)
        DispatchMessageW(&message);
}

// False without any, and when the program is to end, which its own loop must hear too.
bool RunWindow::take(MSG& message, UINT first, UINT last) const {
    if (!PeekMessageW(&message, nullptr, first, last, PM_REMOVE))
        return false;
    // WM_QUIT is delivered whatever range was asked for, so each caller can meet it. It is posted
    // anew because peeking has removed it.
    if (message.message != WM_QUIT)
        return true;
    PostQuitMessage(int(message.wParam));
    stop();
    return false;
}

void RunWindow::open() {
    token = platform::bind(&RunWindow::procedure, this);
    dialog = platform::createDialog(description(title), nullptr, owner, token, 0);
    if (!dialog)
        return platform::release(token);
    // EnableWindow tells whether the window was disabled before. If it was, somebody else did
    // that, and `close` must leave it so.
    disabledOwner = !EnableWindow(owner, FALSE);
    platform::centreWindow(dialog, owner);
    ShowWindow(dialog, SW_SHOWNORMAL);
    isNew = true;
}

void RunWindow::close() {
    if (!dialog)
        return;
    // The owner is enabled before the dialog goes: Windows can't activate a disabled window and
    // would turn to another program's instead.
    if (std::exchange(disabledOwner, false) && IsWindow(owner))
        EnableWindow(owner, TRUE);
    // `dialog` is null already while the window is being destroyed, and the token is released only
    // when no more messages can reach it.
    DestroyWindow(std::exchange(dialog, nullptr));
    platform::release(token);
    if (IsWindow(owner) && !GetActiveWindow())
        SetActiveWindow(owner);
}

// What was meant for other windows is dropped, and so are all keys but Escape: somebody may still be typing.
// But a drag that asked for the run goes on afterwards, with the moves that wait.
void RunWindow::takeInput() {
    constexpr std::pair<UINT, UINT> kinds[] = {
        {WM_KEYFIRST, WM_KEYLAST}, {WM_MOUSEFIRST, WM_MOUSELAST}, {WM_NCMOUSEMOVE, WM_NCMBUTTONDBLCLK}};
    const HWND captor = GetCapture();
    // During a drag in another window only the keys are taken; mouse messages stay in the queue
    // for the drag.
    const bool drags = captor && captor != dialog && !IsChild(dialog, captor);
    for (const auto& [first, last] : std::span(kinds).first(drags ? 1 : std::size(kinds)))
        for (MSG message; take(message, first, last);)
            if (isNew)
                continue;
            else if (message.message == WM_KEYDOWN && message.wParam == WPARAM(VK_ESCAPE))
                stop();
            else if (first == WM_MOUSEFIRST && (message.hwnd == dialog || IsChild(dialog, message.hwnd)))
                DispatchMessageW(&message);
    isNew = false;
}

LRESULT RunWindow::procedure(void* object, HWND, UINT message, WPARAM wParam, LPARAM) {
    if (message == WM_COMMAND && LOWORD(wParam) == IDCANCEL)
        static_cast<RunWindow*>(object)->stop();
    return message == WM_COMMAND;
}
