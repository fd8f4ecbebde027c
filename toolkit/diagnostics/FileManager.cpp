/*
 * Answers questions about compound files with HRESULTs. A storage holds an open reader, while a
 * stream keeps only the size found when it was made.
 */
#include "toolkit/diagnostics/FileManager.h"

#include "toolkit/support/Outputs.h"

HRESULT CFMStorage::Open(LPCWSTR path, DWORD, DWORD) {
    // The former file goes first, so a failed call leaves the storage closed.
    Close();
    if (!path)
        return E_POINTER;
    const toolkit::StreamPath where(path);
    toolkit::CompoundReader opened(where.file);
    // A storage counts as found when there are names below it: "file|Document" looks for names
    // that start with "Document|". The root needs only a readable file.
    if (!opened || (!where.stream.empty() && opened.names(where.stream + toolkit::streamSeparator).empty()))
        return STG_E_FILENOTFOUND;
    file = std::move(opened);
    return S_OK;
}

CFMStream::CFMStream(LPCWSTR path, DWORD, DWORD) : size(path ? toolkit::streamSize(path) : std::nullopt) {}

HRESULT CFMStream::GetStreamSize(ULONGLONG* bytes) const {
    return size ? toolkit::give(bytes, *size) : STG_E_FILENOTFOUND;
}

BOOL CFMUtil::IsItCompoundStream(LPCWSTR path) { return path && !toolkit::StreamPath(path).stream.empty(); }
