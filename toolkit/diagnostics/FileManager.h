// Compound files as the diagnostics library offers them: storages and streams named "file|storage|stream".
// The file format is in toolkit/support/CompoundFile.h.
#pragma once

#include "platform/com/Streams.h"
#include "toolkit/support/CompoundFile.h"

// Open modes and flags. Everything here only reads, so they are accepted and change nothing.
inline constexpr DWORD FM_OPEN_STREAM = 2, FM_OPEN_STORAGE = 8, FM_SHARE_READ = 0x2000000;

class CFMStorage {
public:
    // "file|" is the file's root, "file|Document" a storage in it. STG_E_FILENOTFOUND when there is none.
    HRESULT Open(LPCWSTR path, DWORD mode, DWORD flags);
    void Close() { file.reset(); }

private:
    std::optional<toolkit::CompoundReader> file;
};

// A plain file or a stream in a compound file.
class CFMStream {
public:
    CFMStream(LPCWSTR path, DWORD mode, DWORD flags);
    HRESULT GetStreamSize(ULONGLONG* bytes) const; // fails when the stream could not be opened or is closed
    void Close() { size.reset(); }

private:
    std::optional<uint64_t> size;
};

class CFMUtil {
public:
    // Whether the path points into a compound file; the stream need not exist yet.
    static BOOL IsItCompoundStream(LPCWSTR path);
};
