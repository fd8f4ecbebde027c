// Each seed is a test with a process of its own, so that the test can tell what happened however that one
// ends.
#pragma once

#include <cstdio>
#include <cstdlib>
#include <iostream>

#include <gtest/gtest.h>

// The first few, unless others are asked for.
inline auto seeds(unsigned last) {
    unsigned first = 1;
    if (const char* wanted = std::getenv("LUMERIC_SEEDS");
        wanted && std::sscanf(wanted, "%u-%u", &first, &last) == 1)
        last = first;
    return testing::Range(first, last + 1);
}

// In the seed's process, with the failures that it has found. Leaks are found when it exits.
[[noreturn]] inline void exitWithResult() {
    const testing::TestResult& result = *testing::UnitTest::GetInstance()->current_test_info()->result();
    for (int i = 0; i < result.total_part_count(); ++i)
        std::cerr << result.GetTestPartResult(i);
    std::exit(result.Failed());
}
