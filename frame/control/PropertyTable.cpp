#include "frame/control/PropertyTable.h"

CAccessorTrace::CAccessorTrace(CLogName control, const char* prefix, const char* property)
    : m_scope{g_RecLogModules[int(control.channel)], nullptr, TRACE_FILE, __LINE__} {
    if (!m_scope.m_pStream)
        return;
    m_strName.Format("%s%s%s", control.name, prefix, property);
    m_scope.m_szName = m_strName;
}

void CAccessorTrace::EnterPut(const char* argument, LONG value) const {
    if (m_scope.m_pStream)
        m_scope.LogEnter(CStringA(argument ? argument : "newVal") + " = %i", value);
}

void CAccessorTrace::EnterGet(const char* argument, const void* place) const {
    if (m_scope.m_pStream)
        m_scope.LogEnter(CStringA(argument ? argument : "pVal") + " = 0x%x", place);
}

void CAccessorTrace::InvalidPointer(const char* argument) const {
    if (m_scope.m_pStream)
        trace::WriteMessage(m_scope.m_pStream, TRACE_FILE, __LINE__, LogToken::Error, m_scope.m_szName, ": ",
                            argument ? argument : "",
                            argument ? " parameter is invalid!" : "invalid parameter!");
}

void CAccessorTrace::Value(LogToken level, const char* label, LONG value) const {
    if (m_scope.m_pStream && label)
        trace::WriteMessage(m_scope.m_pStream, TRACE_FILE, __LINE__, level, m_scope.m_szName, ": <", label,
                            " = ", value, ">");
}
