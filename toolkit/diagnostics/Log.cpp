/*
 * Collects log messages by channel and prints them, keeps them in memory, or both. A message is
 * put together piece by piece in a buffer of the calling thread and reaches its channel at the End
 * token; entry and exit lines go there directly. One mutex guards the channels' flags and lines
 * and the running state. Each change of a flag is followed by connect(), which sets the public
 * pointers anew.
 */
#include "toolkit/diagnostics/Log.h"

#include "platform/core/Lasting.h"
#include "platform/core/Text.h"

#include <array>
#include <cstdio>
#include <fstream>
#include <mutex>
#include <utility>

ILogModule* g_RecLogModules[logChannelCount];

namespace {

std::mutex lock;
bool running = false;

// A thread writes one message at a time, piece by piece.
struct Message {
    toolkit::LogLine line;
    // Location sets 2, the next narrow text is taken as the file and leaves 1, the next signed
    // number is taken as the line and leaves 0. After that, both are ordinary text again.
    int places = 0; // how many parts of the location are still to come
};
// The channels share this buffer, so a thread must end its message on one channel before it begins
// one on another.
thread_local Message message;

class Channel final : public ILogModule {
public:
    bool kept = false;
    bool printed = false;
    std::vector<toolkit::LogLine> lines;

    void TraceEntry(LPCSTR pattern, int number, LPCSTR name, LPCWSTR arguments, LPCSTR suffix, int level,
                    LPCSTR file, int line) override {
        // Only the number and the name go through the pattern. The arguments are appended
        // afterwards, so a percent sign in them is not read as a format.
        CStringA start;
        start.Format(pattern, number, name);
        write({uint32_t(level), file, line, start.text() + platform::toUtf8(arguments) + suffix});
    }
    void TraceExit(LPCSTR pattern, int number, LPCSTR name, uint32_t result, int level, LPCSTR file,
                   int line) override {
        CStringA text;
        text.Format(pattern, number, name, result);
        write({uint32_t(level), file, line, text.text()});
    }

    // Begin also clears what an unfinished message left behind. A token that is not one of the
    // three named here sets the level, so Error gives 101.
    ILogModule& operator<<(LogToken token) override {
        if (token == LogToken::Begin)
            message = {};
        else if (token == LogToken::Location)
            message.places = 2;
        else if (token == LogToken::End)
            write(message.line);
        else
            message.line.level = uint32_t(token);
        return *this;
    }
    ILogModule& operator<<(uint32_t value) override { return add(std::to_string(value)); }
    ILogModule& operator<<(int32_t value) override {
        // Only this overload can supply the line: an unsigned number is added to the text even
        // while the line is awaited.
        if (message.places != 1)
            return add(std::to_string(value));
        message.line.line = value;
        message.places = 0;
        return *this;
    }
    ILogModule& operator<<(bool value) override { return add(value ? "true" : "false"); }
    ILogModule& operator<<(LPCWSTR text) override { return add(text ? platform::toUtf8(text) : "(null)"); }
    ILogModule& operator<<(LPCSTR text) override {
        if (message.places != 2)
            return add(text ? text : "(null)");
        message.line.file = text;
        message.places = 1;
        return *this;
    }
    void ReportFailedCheck() override {
        std::lock_guard guard(lock);
        if (!lines.empty())
            lines.back().reported = true;
    }

private:
    ILogModule& add(const std::string& text) {
        message.line.text += text;
        return *this;
    }
    void write(toolkit::LogLine line) {
        std::lock_guard guard(lock);
        // Printing comes first because push_back moves the strings away.
        if (printed)
            std::fprintf(stderr, "%s(%d): %s\n", line.file.c_str(), line.line, line.text.c_str());
        if (kept)
            lines.push_back(std::move(line));
    }
};

std::array<Channel, logChannelCount>& channels() {
    static auto& all = platform::lasting<std::array<Channel, logChannelCount>>();
    return all;
}

// The caller must hold the lock, which cannot be taken twice. A channel that is kept before the
// log runs gets its pointer only when VantlogInit calls this.
void connect() {
    for (int i = 0; i < logChannelCount; ++i) {
        Channel& channel = channels()[size_t(i)];
        g_RecLogModules[i] = running && (channel.kept || channel.printed) ? &channel : nullptr;
    }
}

} // namespace

BOOL VantlogInit(LPCSTR settingsFile) {
    std::lock_guard guard(lock);
    if (running)
        return FALSE;
    std::ifstream settings(settingsFile);
    // Reading stops at the end or at the first thing that is no number, and a missing file gives
    // none. Of 3, 200 and 5, channels 3 and 5 are switched on, as 200 is beyond the last channel.
    for (size_t number = 0; settings >> number;)
        if (number < channels().size())
            channels()[number].printed = true;
    running = true;
    connect();
    return TRUE;
}

void VantlogRelease() {
    std::lock_guard guard(lock);
    running = false;
    // The next VantlogInit starts from its own file alone. What is kept, and the lines themselves,
    // outlast the release.
    for (Channel& channel : channels())
        channel.printed = false;
    connect();
}

namespace toolkit {

void keepLog(int channel, bool keep) {
    std::lock_guard guard(lock);
    // at() throws for a number out of range; a negative one becomes huge in the cast and throws
    // too.
    channels().at(size_t(channel)).kept = keep;
    connect();
}

std::vector<LogLine> takeLog(int channel) {
    std::lock_guard guard(lock);
    return std::exchange(channels().at(size_t(channel)).lines, {});
}

} // namespace toolkit
