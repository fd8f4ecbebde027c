/*
 * Writes the log lines of the property accessors and of methods that refuse an argument; while the
 * scope has no stream, nothing is formatted or written.
 */
#include "frame/control/PropertyTable.h"

// The argument name becomes part of the format string, so it must not contain a percent sign.
// "lZoom" with 150 gives "lZoom = 150".
void CAccessorTrace::EnterPut(const char* argument, LONG value) const {
    if (m_scope.m_pStream)
        m_scope.LogEnter(CStringA(argument ? argument : "newVal") + " = %i", value);
}

void CAccessorTrace::EnterGet(const char* argument, const void* place) const {
    if (m_scope.m_pStream)
        m_scope.LogEnter(CStringA(argument ? argument : "pVal") + " = 0x%x", place);
}

static void LogInvalid(const CTraceScope& scope, const char* argument) {
    if (scope.m_pStream)
        trace::WriteMessage(scope.m_pStream, scope.m_szFile, scope.m_nLine, LogToken::Error, scope.m_szName,
                            ": ", argument ? argument : "",
                            argument ? " parameter is invalid!" : "invalid parameter!");
}

HRESULT RefuseArgument(const CTraceScope& scope, HRESULT result, const char* argument) {
    LogInvalid(scope, argument);
    return scope.LogReturn(result);
}

void CAccessorTrace::InvalidPointer(const char* argument) const { LogInvalid(m_scope, argument); }

// Without a label no line is written, even while the log is on.
void CAccessorTrace::Value(LogToken level, const char* label, LONG value) const {
    if (m_scope.m_pStream && label)
        trace::WriteMessage(m_scope.m_pStream, TRACE_FILE, __LINE__, level, m_scope.m_szName, ": <", label,
                            " = ", value, ">");
}
