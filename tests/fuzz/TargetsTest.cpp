/*
 * Runs each target as an ordinary test: its seeds must all be accepted, and then the inputs kept
 * under its name are read once more.
 */
#include "tests/fuzz/Targets.h"

#include <gtest/gtest.h>

namespace fuzz {

// The test names are made from this text, so each must be unique and hold only letters, digits and
// underscores.
void PrintTo(const Target& target, std::ostream* output) { *output << target.name; }

struct Reader : testing::TestWithParam<Target> {
    Bench bench;
};

// Otherwise the fuzzer would never get past the reader's first check.
TEST_P(Reader, AcceptsItsSeedsAndSurvivesWhatOnceBrokeIt) {
    const Target& target = GetParam();
    const std::vector<Input> seeds = target.seeds(bench);
    ASSERT_FALSE(seeds.empty());
    for (size_t i = 0; i < seeds.size(); ++i)
        EXPECT_TRUE(target.read(bench, seeds[i])) << "seed " << i;
    // A refusal is fine here, so the result is dropped.
    for (const Input& input : inputsIn(std::string("fuzz/found/") + target.name))
        target.read(bench, input);
}

INSTANTIATE_TEST_SUITE_P(Fuzz, Reader, testing::ValuesIn(targets().begin(), targets().end()),
                         testing::PrintToStringParamName());

} // namespace fuzz
