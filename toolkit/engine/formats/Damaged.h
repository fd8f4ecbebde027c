// How the readers of this folder give up, and the limits that all of them apply.
#pragma once

#include "platform/core/Types.h"

namespace engine {

// Thrown while reading, and caught by the function that began it.
struct Damaged {};
inline void checkInput(bool condition) {
    if (!condition)
        throw Damaged();
}

// No coordinate is further from 0, so sums and differences of a few cannot overflow.
inline constexpr int largestCoordinate = 1 << 26;
// No identifier is larger, so counting on from it cannot overflow.
inline constexpr LONG largestIdentifier = 1 << 30;
inline constexpr int mostTableRows = 10000, mostTableColumns = 1000;

constexpr bool isWithin(int value, int least, int most) { return value >= least && value <= most; }
constexpr bool isCoordinate(int value) { return isWithin(value, -largestCoordinate, largestCoordinate); }
constexpr bool isIdentifier(LONG value) { return isWithin(value, 0, largestIdentifier); }

} // namespace engine
