/*
 * Switches log channels on from a file of numbers, checks that just these have a log, and reads a
 * line back from the error stream. Each VantlogInit that succeeds is paired with a VantlogRelease.
 */
#include "toolkit/diagnostics/Log.h"

#include <gtest/gtest.h>

#include <fstream>

// A person switches channels on by a file and reads along.
TEST(Log, PrintsTheChannelsThatItsFileNames) {
    const std::string settings = testing::TempDir() + "log-test.ini";
    std::ofstream(settings) << "67\n900\n69\n";
    EXPECT_TRUE(VantlogInit(settings.c_str()));
    EXPECT_FALSE(VantlogInit(settings.c_str()));
    ASSERT_NE(g_RecLogModules[67], nullptr);
    EXPECT_NE(g_RecLogModules[69], nullptr);
    EXPECT_EQ(g_RecLogModules[68], nullptr);

    testing::internal::CaptureStderr();
    *g_RecLogModules[67] << LogToken::Begin << LogToken::Location << ".\\Tvc.cpp" << 12 << LogToken::Info
                         << "Pages: " << 3 << LogToken::End;
    EXPECT_EQ(testing::internal::GetCapturedStderr(), ".\\Tvc.cpp(12): Pages: 3\n");
    EXPECT_TRUE(toolkit::takeLog(67).empty()); // printed, not kept

    VantlogRelease();
    EXPECT_EQ(g_RecLogModules[67], nullptr);
    // Succeeds because the release came first; a file that can't be found leaves the channels off.
    EXPECT_TRUE(VantlogInit("no such file"));
    EXPECT_EQ(g_RecLogModules[67], nullptr);
    VantlogRelease();
    std::remove(settings.c_str());
}
