// Where the keyboard leads in a list of rows.
#pragma once

#include "platform/user/Input.h"

#include <algorithm>
#include <optional>

namespace platform {

// From row `at`, -1 for none, with `page` rows in view. Nothing for keys that lead nowhere, and in an empty
// list.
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

} // namespace platform
