/*
 * Opens the host's own windows: message boxes, property frames and popups around a floating
 * control. A floating window is later recognised by its window class alone, so FloatingControlOf
 * finds any root window of that class.
 */
#include "sample/Dialogs.h"

#include "platform/core/Machine.h"

#include <algorithm>

int Tell(HWND owner, const std::u16string& text, UINT style) {
    return MessageBoxW(owner, text.c_str(), programName, style);
}

void ShowPropertyPages(HWND owner, LPCWSTR title, IUnknown* control) {
    const CComQIPtr<ISpecifyPropertyPages> source = control;
    CAUUID pages{};
    if (!source || FAILED(source->GetPages(&pages)))
        return;
    OleCreatePropertyFrame(owner, 0, 0, title, 1, &control, pages.cElems, pages.pElems, 0, 0, nullptr);
    // GetPages leaves the array to its caller, who has to free it.
    CoTaskMemFree(pages.pElems);
}

HWND FloatingControlOf(HWND window) {
    const HWND root = GetAncestor(window, GA_ROOT);
    WCHAR className[32] = {};
    GetClassNameW(root, className, int(std::size(className)));
    return std::u16string_view(className) == CAxWindow::GetWndClassName() ? root : nullptr;
}

HWND ShowFloatingControl(HWND owner, LPCWSTR title, LPCWSTR className, SIZE size) {
    constexpr int margin = 40;
    size = platform::onThisScreen(size);
    RECT place;
    GetWindowRect(owner, &place);
    InflateRect(&place, -margin, -margin);
    // Right-aligned, but never wider than the shrunken owner: between 40 and 960, a width of 300
    // starts at 660 and one of 1200 at 40.
    place.left = std::max(place.left, place.right - size.cx);
    place.top = std::max(place.top, place.bottom - size.cy);
    CAxWindow window;
    window.Create(owner, place, nullptr, WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_VISIBLE,
                  WS_EX_TOOLWINDOW);
    window.CreateControl(className);
    window.SetWindowText(title);
    return window;
}
