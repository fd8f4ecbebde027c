// The log channel of all scanner files, and a trace scope for their many methods without a result.
#pragma once

#include "frame/control/TraceScope.h"

constexpr LogChannel traceChannel = LogChannel::Scanner;

struct CTraceExit {
    const CTraceScope& scope;
    const int nLine;
    ~CTraceExit() { scope.LogReturn(0, nLine); }
};

// Like TRACE_SCOPE, and writes the exit line wherever the method returns.
#define TRACE_CALL(...)                                                                                      \
    TRACE_SCOPE(__VA_ARGS__);                                                                                \
    const CTraceExit traceExit { trace, __LINE__ }
