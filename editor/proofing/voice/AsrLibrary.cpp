/*
 * Loads a library, keeps the addresses of its functions by name and logs the results of calls.
 */
#include "editor/proofing/voice/AsrLibrary.h"

#include "frame/control/TraceScope.h"

#include <utility>

constexpr LogChannel traceChannel = LogChannel::Editor;

bool CAsrLibrary::Load(const char* pszFolder, LPCWSTR pszName, std::span<const VqrEntryPoint> entryPoints) {
    Free();
    const CString strFile = PathFromUtf8(pszFolder);
    // Keeps the text up to and including the last separator; without one, npos + 1 is 0 and the
    // folder is empty.
    const CString strFolder(strFile.view().substr(0, strFile.view().find_last_of(u"\\/") + 1));
    // The flag makes Windows look for the library's own dependencies in its folder first.
    m_hModule = LoadLibraryExW(strFolder + pszName, nullptr, LOAD_WITH_ALTERED_SEARCH_PATH);
    if (!m_hModule)
        return false;
    // A missing function is stored as null and does not fail the load; Has tells the difference
    // later.
    for (const VqrEntryPoint& entryPoint : entryPoints)
        m_entryPoints[entryPoint.name] = GetProcAddress(m_hModule, entryPoint.exportName().c_str());
    return true;
}

void CAsrLibrary::Free() {
    m_entryPoints.clear();
    if (m_hModule)
        FreeLibrary(std::exchange(m_hModule, nullptr));
}

FARPROC CAsrLibrary::Find(const VqrEntryPoint& entryPoint) const {
    const auto found = m_entryPoints.find(entryPoint.name);
    return found == m_entryPoints.end() ? nullptr : found->second;
}

int CAsrLibrary::LogResult(const char* pszFunction, int nResult) {
    TRACE_MESSAGE(Detail, pszFunction, " ---> ", nResult);
    return nResult;
}

CString PathFromUtf8(const char* pszPath) {
    CString strPath;
    // The length -1 makes the size include the closing null, by which ReleaseBuffer finds the end.
    const int nSize = MultiByteToWideChar(CP_UTF8, 0, pszPath, -1, nullptr, 0);
    MultiByteToWideChar(CP_UTF8, 0, pszPath, -1, strPath.GetBuffer(nSize), nSize);
    strPath.ReleaseBuffer();
    return strPath;
}
