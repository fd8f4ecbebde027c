// The toolkit's diagnostics log: a stream for each component, switched on one by one. A null pointer in
// g_RecLogModules means that the component's channel is off, so nothing is written and nothing needs to be
// prepared.
#pragma once

#include "platform/core/Types.h"

#include <string>
#include <vector>

// What a message on a stream is made of, besides its texts and numbers.
enum class LogToken : uint32_t {
    End = 1,
    Begin = 2,
    Location = 3, // a file and a line follow
    Error = 101,
    Info = 102,
    FailedCheck = 104,
    Detail = 105,
};
inline constexpr int logTraceLevel = 6; // of entry and exit lines

class ILogModule {
public:
    // `pattern` takes the number and the name; arguments and suffix follow as they are.
    virtual void TraceEntry(LPCSTR pattern, int number, LPCSTR name, LPCWSTR arguments, LPCSTR suffix,
                            int level, LPCSTR file, int line) = 0;
    virtual void TraceExit(LPCSTR pattern, int number, LPCSTR name, uint32_t result, int level, LPCSTR file,
                           int line) = 0;
    virtual ILogModule& operator<<(LogToken token) = 0;
    virtual ILogModule& operator<<(uint32_t value) = 0;
    virtual ILogModule& operator<<(int32_t value) = 0;
    virtual ILogModule& operator<<(bool value) = 0;
    virtual ILogModule& operator<<(LPCWSTR text) = 0;
    virtual ILogModule& operator<<(LPCSTR text) = 0;
    virtual void ReportFailedCheck() = 0; // the one that was just written

protected:
    ~ILogModule() = default;
};

inline constexpr int logChannelCount = 79;
extern ILogModule* g_RecLogModules[logChannelCount]; // filled from VantlogInit to VantlogRelease

// The file names the channels that are on, a number a line; their lines go to the standard error stream.
// Without the file they are off. Its name is in UTF-8. FALSE when the log runs already.
BOOL VantlogInit(LPCSTR settingsFile);
void VantlogRelease();

namespace toolkit {

struct LogLine {
    uint32_t level; // of a LogToken, or logTraceLevel
    std::string file;
    int line;
    std::string text;
    bool reported = false; // as a failed check

    bool operator==(const LogLine&) const = default;
};
// A channel that is kept is on while the log runs, and its lines can be read back, even after the end.
void keepLog(int channel, bool keep = true);
std::vector<LogLine> takeLog(int channel); // those since the last call

} // namespace toolkit
