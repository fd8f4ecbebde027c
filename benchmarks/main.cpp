// `bench [NAME]` runs the benchmarks, or those ratios whose names contain NAME. Ends with an error when a
// ratio is above its limit, or when there is none of that name.
#include "benchmarks/Ratio.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <string>
#include <vector>

namespace {

// The list is made on the first call, since `Benchmark` objects in other sources register
// themselves during static initialization, in an order that isn't fixed between sources. A plain
// global might not exist yet.
std::vector<void (*)()>& benchmarks() {
    static std::vector<void (*)()> all;
    return all;
}
std::string wanted;
std::vector<std::string> results;
bool beyondLimit = false;

// Returns the mean time of one call, not the total.
double seconds(const std::function<void()>& work, int repeats) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < repeats; ++i)
        work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count() / repeats;
}

// So many repeats that one measurement takes about 20 ms.
int repeatsFor(const std::function<void()>& work) {
    // Doubles until the total is long enough: work of 3 ms takes 3, 6, 12 and then 24 ms, so it
    // stops at 8 repeats.
    int repeats = 1;
    while (seconds(work, repeats) * repeats < 0.02)
        repeats *= 2;
    return repeats;
}

} // namespace

Benchmark::Benchmark(void (*run)()) { benchmarks().push_back(run); }

// Without an argument `wanted` stays empty, and an empty text is found in every name, so
// everything runs.
bool isWanted(std::initializer_list<const char*> names) {
    return std::ranges::any_of(names,
                               [](std::string name) { return name.find(wanted) != std::string::npos; });
}

void ratio(const char* name, double limit, const std::function<void()>& measured,
           const std::function<void()>& reference) {
    if (!isWanted({name}))
        return;
    const int measuredRepeats = repeatsFor(measured), referenceRepeats = repeatsFor(reference);
    // Interruptions only ever add time, so the shortest of 15 turns comes closest to the true
    // cost. Measuring both sides in turn lets a slow phase of the machine touch both.
    double best = 1e9, bestReference = 1e9;
    for (int turn = 0; turn < 15; ++turn) {
        best = std::min(best, seconds(measured, measuredRepeats));
        bestReference = std::min(bestReference, seconds(reference, referenceRepeats));
    }
    const double value = best / bestReference;
    std::printf("%-24s %10.2f us against %10.2f us\n", name, best * 1e6, bestReference * 1e6);
    std::fflush(stdout);
    char line[200];
    std::snprintf(line, sizeof line, "ratio %s %.2f %g", name, value, limit);
    results.push_back(line);
    // Once set it stays set, so one ratio above its limit fails the whole run. A value equal to
    // the limit passes.
    beyondLimit |= value > limit;
}

int main(int count, char** arguments) {
    if (count > 1)
        wanted = arguments[1];
    for (auto run : benchmarks())
        run();
    for (const auto& line : results)
        std::puts(line.c_str());
    return beyondLimit || results.empty() ? 1 : 0;
}
