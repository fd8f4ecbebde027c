// What a method pays for its trace lines while its log channel is off, against the same method without them.
#include "benchmarks/Ratio.h"

#include "frame/control/TraceScope.h"

#include <algorithm>

namespace {

constexpr LogChannel traceChannel = LogChannel::Thumbnails;
constexpr int repeats = 1000; // a single call is too short for the clock

struct Layout {
    int width = 300, tileWidth = 100, tileHeight = 120;

    [[gnu::noinline]] int heightFor(int count) const {
        const int columns = std::max(1, width / tileWidth);
        return (count + columns - 1) / columns * tileHeight;
    }
    [[gnu::noinline]] int heightForTraced(int count) const {
        TRACE_SCOPE("Layout.HeightFor", "Count = %i", count);
        const int columns = std::max(1, width / tileWidth);
        return trace.LogReturn((count + columns - 1) / columns * tileHeight);
    }
};

volatile int result;

const Benchmark traceOff([] {
    const Layout layout;
    ratio(
        "trace-off", 1.5,
        [&] {
            for (int i = 0; i < repeats; ++i)
                result = layout.heightForTraced(i);
        },
        [&] {
            for (int i = 0; i < repeats; ++i)
                result = layout.heightFor(i);
        });
});

} // namespace
