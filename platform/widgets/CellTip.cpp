/*
 * Shows a cell's text through a tooltip window. An offer replaces the tool if the cell or its text
 * has changed, then relays the mouse position, from which the tooltip times the hovering.
 * Withdrawing removes the tool and keeps the window for the next offer.
 */
#include "platform/widgets/CellTip.h"

#include "platform/core/Machine.h"
#include "platform/user/Message.h"
#include "platform/user/Window.h"

#include <utility>

namespace platform {

constexpr int widestTip = 600; // on a screen of 96 dpi

void CellTip::offer(const RECT& cell, std::u16string text, POINT mouse) {
    if (!tips) {
        tips =
            CreateWindowExW(WS_EX_TOPMOST, TOOLTIPS_CLASSW, nullptr, WS_POPUP | TTS_NOPREFIX | TTS_ALWAYSTIP,
                            0, 0, 0, 0, control, nullptr, nullptr, nullptr);
        SendMessageW(tips, TTM_SETMAXTIPWIDTH, 0, onThisScreen(widestTip));
    }
    if (text != offeredText || !EqualRect(&cell, &offeredCell)) {
        withdraw();
        offeredCell = cell;
        offeredText = std::move(text);
        // Without a uId the tool is known by `control` and 0, the pair by which withdraw() deletes
        // it.
        TOOLINFOW tool{.cbSize = sizeof tool, .hwnd = control, .rect = cell, .lpszText = offeredText.data()};
        SendMessageW(tips, TTM_ADDTOOLW, 0, LPARAM(&tool));
    }
    const MSG move{control, WM_MOUSEMOVE, 0, MAKELPARAM(mouse.x, mouse.y), 0, {}};
    SendMessageW(tips, TTM_RELAYEVENT, 0, LPARAM(&move));
}

void CellTip::withdraw() {
    // Emptying the text first makes a second call return here.
    if (std::exchange(offeredText, {}).empty())
        return;
    TOOLINFOW tool{.cbSize = sizeof tool, .hwnd = control};
    SendMessageW(tips, TTM_DELTOOLW, 0, LPARAM(&tool));
}

void CellTip::destroy() {
    withdraw();
    if (tips)
        DestroyWindow(std::exchange(tips, nullptr));
}

} // namespace platform
