// A trace scope for shared code, which writes its lines in the name of the class that uses it.
#pragma once

#include "frame/control/TraceScope.h"

class CNamedTraceScope : public CTraceScope {
public:
    // "Tvc", ".get_", "Zoom". The name is put together only while the log is on.
    CNamedTraceScope(CLogName owner, const char* separator, const char* method)
        : CTraceScope{g_RecLogModules[int(owner.channel)], nullptr, TRACE_FILE, __LINE__} {
        if (!m_pStream)
            return;
        m_strName.Format("%s%s%s", owner.name, separator, method);
        m_szName = m_strName;
    }
    CNamedTraceScope(const CNamedTraceScope&) = delete;
    CNamedTraceScope& operator=(const CNamedTraceScope&) = delete;

    template <class... Values>
    void Enter(LPCSTR format, Values... values) const {
        if (m_pStream)
            LogEnter(format, values...);
    }

private:
    CStringA m_strName;
};
