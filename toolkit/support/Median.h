#pragma once

#include <algorithm>
#include <vector>

namespace toolkit {

// The upper one of two in the middle; 0 without values.
template <class Number>
Number median(std::vector<Number> values) {
    if (values.empty())
        return Number();
    const auto middle = values.begin() + std::ssize(values) / 2;
    std::ranges::nth_element(values, middle);
    return *middle;
}

} // namespace toolkit
