// The tip with the whole text of a cell that is too narrow for it. Its window is made when first needed.
#pragma once

#include "platform/widgets/ToolTips.h"

#include <string>

namespace platform {

class CellTip {
public:
    explicit CellTip(HWND control) : control(control) {}

    // Shown once the mouse has hovered over `cell`. Both places are in client coordinates.
    void offer(const RECT& cell, std::u16string text, POINT mouse);
    void withdraw();
    void destroy();

private:
    const HWND control;
    HWND tips = nullptr;
    RECT offeredCell{};
    std::u16string offeredText; // empty while nothing is offered
};

} // namespace platform
