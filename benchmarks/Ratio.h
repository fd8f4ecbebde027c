// Benchmarks compare two ways to do the same work, measured by turns in one run, so that the result says
// something on any machine. Each file registers what it measures with one static Benchmark.
#pragma once

#include <functional>

// Runs both by turns and prints `ratio NAME VALUE LIMIT`, the best time of `measured` over the best of
// `reference`.
void ratio(const char* name, double limit, const std::function<void()>& measured,
           const std::function<void()>& reference);

struct Benchmark {
    explicit Benchmark(void (*run)());
};
