// The diagnostics log of one component, kept while this object lives.
#pragma once

#include "frame/control/TraceScope.h"

class KeptLog {
public:
    explicit KeptLog(LogChannel channel) : channel(int(channel)) {
        toolkit::keepLog(this->channel);
        toolkit::takeLog(this->channel);
    }
    ~KeptLog() { toolkit::keepLog(channel, false); }

    bool has(const std::string& part) {
        for (const auto& line : toolkit::takeLog(channel))
            lines += line.text + "\n";
        return lines.find(part) != std::string::npos;
    }

private:
    const int channel;
    std::string lines;
};
