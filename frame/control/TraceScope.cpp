/*
 * Writes the exit and failed-check lines of the log; callers test the stream first and must not
 * pass null.
 */
#include "frame/control/TraceScope.h"

namespace trace {

void WriteExit(ILogModule* stream, LPCSTR name, LPCSTR file, int line, uint32_t result) {
    stream->TraceExit("[%i]<  %s Return 0x%x", 0, name, result, logTraceLevel, file, line);
}

void WriteFailedCheck(ILogModule* stream, LPCSTR file, int line, LPCSTR condition) {
    WriteMessage(stream, file, line, LogToken::FailedCheck, condition);
    stream->ReportFailedCheck();
}

} // namespace trace
