#pragma once

#include <algorithm>
#include <vector>

namespace reading {

template <class Number>
Number median(std::vector<Number> values) {
    std::ranges::sort(values);
    return values.empty() ? Number() : values[values.size() / 2];
}

} // namespace reading
