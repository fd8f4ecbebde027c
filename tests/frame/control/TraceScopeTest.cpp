/*
 * Checks the trace macros by running a small traced function and reading back the lines kept for
 * its channel. A counter in the traced arguments shows whether the macros evaluate them. Keeping a
 * channel comes first, then the log is started through Running, then the traced code runs, and
 * takeLog collects its lines.
 */
#include "frame/control/TraceScope.h"

#include <gtest/gtest.h>

namespace {

// The macros pick up this name from the scope they stand in, so an inner constant of the same name
// redirects them.
constexpr LogChannel traceChannel = LogChannel::Thumbnails;
constexpr int thumbnails = 67;

int evaluations = 0;
int evaluate(int value) {
    ++evaluations;
    return value;
}

// With its channel on, a count of 2 evaluates the argument three times: on entry, in the check and
// in the message.
HRESULT attach(void* document, LPCWSTR name, int count) {
    TRACE_SCOPE("Tvc.Int_Attach", "LPUNKNOWN = 0x%x, Name = %ws, Count = %i", document, name,
                evaluate(count));
    TRACE_CHECK(evaluate(count) > 0);
    if (count < 0) {
        TRACE_MESSAGE(Error, "Tvc.Int_Attach: function X failed! HRESULT = ", E_FAIL);
        return trace.LogReturn(E_FAIL);
    }
    TRACE_MESSAGE(Detail, "Tvc.Int_Attach: <Name = ", name, "> <Count = ", evaluate(count), ">");
    return trace.LogReturn(S_OK);
}

struct Running {
    Running() { VantlogInit(""); }
    ~Running() {
        VantlogRelease();
        toolkit::keepLog(thumbnails, false);
    }
};

// Puts level, text and a mark for reported lines into one string, such as "104 evaluate(count) > 0
// !" for a failed check.
std::vector<std::string> texts(int channel) {
    std::vector<std::string> result;
    for (const auto& line : toolkit::takeLog(channel))
        result.push_back(std::to_string(line.level) + " " + line.text + (line.reported ? " !" : ""));
    return result;
}

} // namespace

TEST(TraceScope, WritesWhatAMethodDoes) {
    toolkit::keepLog(thumbnails);
    const Running log;
    EXPECT_EQ(attach(reinterpret_cast<void*>(0x1234), u"größer", 2), S_OK);
    EXPECT_EQ(texts(thumbnails),
              (std::vector<std::string>{
                  "6 [0]-> Tvc.Int_Attach( LPUNKNOWN = 0x1234, Name = größer, Count = 2 );",
                  "105 Tvc.Int_Attach: <Name = größer> <Count = 2>",
                  "6 [0]<  Tvc.Int_Attach Return 0x0",
              }));
    // The same E_FAIL shows up twice: as signed decimal -2147467259 in the message and as
    // 0x80004005 in the return line.
    EXPECT_EQ(attach(nullptr, u"", -1), E_FAIL);
    EXPECT_EQ(texts(thumbnails), (std::vector<std::string>{
                                     "6 [0]-> Tvc.Int_Attach( LPUNKNOWN = 0x0, Name = , Count = -1 );",
                                     "104 evaluate(count) > 0 !",
                                     "101 Tvc.Int_Attach: function X failed! HRESULT = -2147467259",
                                     "6 [0]<  Tvc.Int_Attach Return 0x80004005",
                                 }));

    // Without LogReturn no line is written on leaving. The line number expected below is counted
    // back five lines from its own check, so nothing may be inserted between here and there.
    [] { TRACE_SCOPE("Tvc.Detach"); }();
    const auto lines = toolkit::takeLog(thumbnails);
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_EQ(lines[0].text, "[0]-> Tvc.Detach(  );");
    EXPECT_EQ(lines[0].file, ".\\TraceScopeTest.cpp");
    EXPECT_EQ(lines[0].line, __LINE__ - 5);
}

TEST(TraceScope, LooksAtNothingWhileItsChannelIsOff) {
    toolkit::keepLog(66);
    const Running log;
    evaluations = 0;
    EXPECT_EQ(attach(nullptr, nullptr, -1), E_FAIL);
    EXPECT_EQ(attach(nullptr, nullptr, 1), S_OK);
    EXPECT_EQ(evaluations, 0);
    {
        // Hides the constant of the file, so this message goes to the channel kept as 66.
        constexpr LogChannel traceChannel = LogChannel::Module;
        TRACE_MESSAGE(Info, "DlgGotoPage.", 1);
    }
    EXPECT_EQ(texts(66), std::vector<std::string>{"102 DlgGotoPage.1"});
    EXPECT_TRUE(texts(thumbnails).empty());
    toolkit::keepLog(66, false);
}
