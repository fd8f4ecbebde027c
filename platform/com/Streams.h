// Streams of bytes and storages (named streams), both in memory.
#pragma once

#include "platform/com/Unknown.h"

#include <span>
#include <vector>

union LARGE_INTEGER {
    struct {
        DWORD LowPart;
        LONG HighPart;
    };
    LONGLONG QuadPart;
};
union ULARGE_INTEGER {
    struct {
        DWORD LowPart;
        DWORD HighPart;
    };
    ULONGLONG QuadPart;
};

inline constexpr HRESULT STG_E_INVALIDFUNCTION = HRESULT(0x80030001);
inline constexpr HRESULT STG_E_FILENOTFOUND = HRESULT(0x80030002);
inline constexpr HRESULT STG_E_ACCESSDENIED = HRESULT(0x80030005);
inline constexpr HRESULT STG_E_INVALIDPOINTER = HRESULT(0x80030009);
inline constexpr HRESULT STG_E_WRITEFAULT = HRESULT(0x8003001D);
inline constexpr HRESULT STG_E_READFAULT = HRESULT(0x8003001E);
inline constexpr HRESULT STG_E_FILEALREADYEXISTS = HRESULT(0x80030050);
inline constexpr HRESULT STG_E_MEDIUMFULL = HRESULT(0x80030070);

inline constexpr DWORD STREAM_SEEK_SET = 0, STREAM_SEEK_CUR = 1, STREAM_SEEK_END = 2;
inline constexpr DWORD STGM_READ = 0, STGM_WRITE = 1, STGM_READWRITE = 2, STGM_SHARE_EXCLUSIVE = 0x10,
                       STGM_CREATE = 0x1000;

INTERFACE_ID(ISequentialStream, "0c733a30-2a1c-11ce-ade5-00aa0044773d")
struct ISequentialStream : IUnknown {
    // A read past the end is short and still returns S_OK: check `done`.
    virtual HRESULT Read(void* data, ULONG size, ULONG* done) = 0;
    virtual HRESULT Write(const void* data, ULONG size, ULONG* done) = 0;
};

INTERFACE_ID(IStream, "0000000c-0000-0000-c000-000000000046")
struct IStream : ISequentialStream {
    virtual HRESULT Seek(LARGE_INTEGER move, DWORD origin, ULARGE_INTEGER* position) = 0;
    virtual HRESULT Commit(DWORD flags) = 0;
};
using LPSTREAM = IStream*;

INTERFACE_ID(IStorage, "0000000b-0000-0000-c000-000000000046")
struct IStorage : IUnknown {
    virtual HRESULT CreateStream(LPCWSTR name, DWORD mode, DWORD reserved1, DWORD reserved2,
                                 IStream** stream) = 0;
    virtual HRESULT OpenStream(LPCWSTR name, void* reserved1, DWORD mode, DWORD reserved2,
                               IStream** stream) = 0;
    virtual HRESULT DestroyElement(LPCWSTR name) = 0;
    // Fails with STG_E_FILEALREADYEXISTS when the new name is taken.
    virtual HRESULT RenameElement(LPCWSTR name, LPCWSTR newName) = 0;
};
using LPSTORAGE = IStorage*;

namespace platform {

CComPtr<IStream> makeStream(std::span<const uint8_t> contents = {});
CComPtr<IStorage> makeStorage();
// All bytes of a stream, whatever its position, which is preserved.
std::vector<uint8_t> contents(IStream* stream);
// Reads exactly `size` bytes; STG_E_READFAULT when the stream ends before.
HRESULT readFully(IStream* stream, void* data, ULONG size);
HRESULT writeFully(IStream* stream, const void* data, ULONG size);

} // namespace platform
