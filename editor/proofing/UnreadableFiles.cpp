#include "editor/proofing/UnreadableFiles.h"

#include <utility>

bool CUnreadableFiles::Note(UINT nIDText, const CString& strFile, bool bRead) {
    const CString strFormer = std::exchange(m_refused[nIDText], bRead ? CString() : strFile);
    if (bRead || strFile == strFormer)
        return false;
    m_notices.push_back({nIDText, strFile});
    return true;
}

std::optional<CUnreadableFiles::NOTICE> CUnreadableFiles::TakeNotice() {
    if (m_notices.empty())
        return std::nullopt;
    const NOTICE notice = m_notices.front();
    m_notices.pop_front();
    return notice;
}
