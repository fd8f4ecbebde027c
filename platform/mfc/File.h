// Files that are read or written piece by piece. To read or replace a whole file, see platform/core/Files.h.
#pragma once

#include "platform/core/Text.h"

#include <cstdio>

struct CFileStatus {
    int64_t m_mtime = 0; // seconds since 1970
    uint64_t m_size = 0;
};

class CFile {
public:
    enum OpenFlags : UINT {
        modeRead = 0,
        modeWrite = 1,
        modeReadWrite = 2,
        modeCreate = 0x1000,
        modeNoTruncate = 0x2000
    };

    CFile() = default;
    virtual ~CFile() { Close(); }
    CFile(const CFile&) = delete;
    CFile& operator=(const CFile&) = delete;

    static BOOL GetStatus(LPCWSTR path, CFileStatus& status);

    BOOL Open(LPCWSTR path, UINT flags);
    UINT Read(void* bytes, UINT count);        // returns how many there were
    BOOL Write(const void* bytes, UINT count); // FALSE when not all of them reached the file
    void SeekToEnd();
    void Close();

protected:
    std::FILE* m_pStream = nullptr;
};
