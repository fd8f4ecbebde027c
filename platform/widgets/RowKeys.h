// Keyboard navigation in a list of rows.
#pragma once

#include "platform/user/Input.h"

#include <algorithm>
#include <optional>

namespace platform {

// From row `at`, -1 for none, with `page` rows in view. Nothing for other keys, and in an empty list.
inline std::optional<int> rowByKey(UINT key, int at, int count, int page) {
    const int step = std::max(page - 1, 1); // one row stays in view
    int to = 0;
    switch (key) {
    case VK_UP:
        to = at - 1;
        break;
    case VK_DOWN:
        to = at + 1;
        break;
    case VK_PRIOR:
        to = at - step;
        break;
    case VK_NEXT:
        to = at + step;
        break;
    case VK_HOME:
        break;
    case VK_END:
        to = count - 1;
        break;
    default:
        return {};
    }
    if (count == 0)
        return {};
    return std::clamp(to, 0, count - 1);
}

// The same for tiles, of which `perLine` lie side by side.
inline std::optional<int> tileByKey(UINT key, int at, int count, int page, int perLine) {
    if (key == VK_LEFT || key == VK_RIGHT)
        return rowByKey(key == VK_LEFT ? VK_UP : VK_DOWN, at, count, page);
    if (key == VK_HOME || key == VK_END || at < 0)
        return rowByKey(key, at, count, page);
    const auto line = rowByKey(key, at / perLine, (count + perLine - 1) / perLine, page);
    return line ? std::optional(std::min(*line * perLine + at % perLine, count - 1)) : std::nullopt;
}

} // namespace platform
