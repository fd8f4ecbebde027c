// Benchmarks compare two ways to do the same work, measured by turns in one run, so that the result says
// something on any machine. Each file registers what it measures with one static Benchmark.
#pragma once

#include <functional>
#include <initializer_list>

// Runs both by turns and prints `ratio NAME VALUE LIMIT`, the best time of `measured` over the best of
// `reference`.
void ratio(const char* name, double limit, const std::function<void()>& measured,
           const std::function<void()>& reference);

// Whether the command line asks for any of these ratios; for benchmarks that take long to prepare.
bool isWanted(std::initializer_list<const char*> names);

struct Benchmark {
    explicit Benchmark(void (*run)());
};
