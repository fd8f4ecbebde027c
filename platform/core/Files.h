// Files, paths and movable memory.
// Paths are the system's own ("/home/me/scan.png"). Everything here takes '/' and '\' alike, so that texts
// joined with either work.
#pragma once

#include "platform/core/Types.h"

#include <cstddef>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Further values of GetLastError.
inline constexpr DWORD ERROR_WRITE_PROTECT = 19;  // the disk is
inline constexpr DWORD ERROR_FILE_INVALID = 1006; // another has taken its place
inline constexpr DWORD ERROR_FILE_READ_ONLY = 6009;

namespace platform {

struct PathParts {
    std::u16string folder;    // with its separator at the end
    std::u16string name;      // without folder and extension
    std::u16string extension; // with its dot
};
PathParts splitPath(std::u16string_view path);
std::u16string fileName(std::u16string_view path); // name with extension
std::u16string joinPath(std::u16string_view folder, std::u16string_view name);
bool isAbsolutePath(std::u16string_view path);
// Whether both name the same file, as far as the text shows: separators and "." don't matter.
bool samePath(std::u16string_view one, std::u16string_view other);
// As the operating system wants it, in UTF-8.
std::string nativePath(std::u16string_view path);
// The opposite, for any file's name. What a path can't hold as text (a byte that isn't UTF-8, a backslash)
// becomes an unpaired surrogate, which `nativePath` turns back.
std::u16string fromNativePath(std::string_view path);

// Tells whether a file is still the one that was read or written. Not by the number that the system gives it:
// memory sticks and network shares change that from time to time.
struct FileStamp {
    bool exists = false;
    uint64_t size = 0;
    int64_t changed = 0;   // nanoseconds
    uint64_t checksum = 0; // of its contents, where whoever has read or written them knows one
    bool operator==(const FileStamp& other) const {
        return exists == other.exists && size == other.size && changed == other.changed;
    }
    // Also after it was touched, or copied back.
    bool hasSameContents(const FileStamp& other) const {
        return checksum != 0 && checksum == other.checksum && size == other.size;
    }
    explicit operator bool() const { return exists; }
};
FileStamp stampOf(const std::u16string& path);

std::optional<std::vector<std::byte>> readFile(const std::u16string& path);
// As FileReplacement (FileParts.h) does: the file has either its previous contents or all of the new ones,
// whatever happens meanwhile.
bool replaceFile(const std::u16string& path, std::span<const std::byte> contents);

} // namespace platform

struct FILETIME {
    DWORD dwLowDateTime;
    DWORD dwHighDateTime;
};
struct SYSTEMTIME {
    WORD wYear;
    WORD wMonth;
    WORD wDayOfWeek;
    WORD wDay;
    WORD wHour;
    WORD wMinute;
    WORD wSecond;
    WORD wMilliseconds;
};
struct WIN32_FILE_ATTRIBUTE_DATA {
    DWORD dwFileAttributes;
    FILETIME ftCreationTime;
    FILETIME ftLastAccessTime;
    FILETIME ftLastWriteTime;
    DWORD nFileSizeHigh;
    DWORD nFileSizeLow;
};
inline constexpr DWORD FILE_ATTRIBUTE_READONLY = 0x01;
inline constexpr DWORD FILE_ATTRIBUTE_DIRECTORY = 0x10;
inline constexpr DWORD FILE_ATTRIBUTE_NORMAL = 0x80;
inline constexpr DWORD INVALID_FILE_ATTRIBUTES = 0xFFFFFFFF;
inline constexpr int GetFileExInfoStandard = 0;

// With a separator at the end. The length without the terminating null, or the size that is needed.
DWORD GetTempPathW(DWORD size, LPWSTR path);
inline DWORD GetTempPath(DWORD size, LPWSTR path) { return GetTempPathW(size, path); }
// With the number 0 the name is new and the file is created, empty. `path` has room for MAX_PATH characters.
UINT GetTempFileNameW(LPCWSTR folder, LPCWSTR prefix, UINT number, LPWSTR path);
inline UINT GetTempFileName(LPCWSTR folder, LPCWSTR prefix, UINT number, LPWSTR path) {
    return GetTempFileNameW(folder, prefix, number, path);
}
UINT GetSystemDirectoryW(LPWSTR path, UINT size);
inline UINT GetSystemDirectory(LPWSTR path, UINT size) { return GetSystemDirectoryW(path, size); }
BOOL DeleteFileW(LPCWSTR path);
inline BOOL DeleteFile(LPCWSTR path) { return DeleteFileW(path); }
BOOL CreateDirectoryW(LPCWSTR path, void* security);
inline BOOL CreateDirectory(LPCWSTR path, void* security) { return CreateDirectoryW(path, security); }
DWORD GetFileAttributesW(LPCWSTR path);
inline DWORD GetFileAttributes(LPCWSTR path) { return GetFileAttributesW(path); }
BOOL GetFileAttributesExW(LPCWSTR path, int level, void* data); // a WIN32_FILE_ATTRIBUTE_DATA
BOOL FileTimeToSystemTime(const FILETIME* time, SYSTEMTIME* parts);
BOOL FileTimeToLocalFileTime(const FILETIME* time, FILETIME* local);

inline constexpr UINT GMEM_MOVEABLE = 2;
inline constexpr UINT GMEM_ZEROINIT = 0x40;
inline constexpr UINT GMEM_SHARE = 0x2000;
inline constexpr UINT GHND = GMEM_MOVEABLE | GMEM_ZEROINIT;

// Memory is always identified by a handle, never by its address. Its size is exactly the requested one.
HGLOBAL GlobalAlloc(UINT flags, size_t size);
void* GlobalLock(HGLOBAL memory);
BOOL GlobalUnlock(HGLOBAL memory); // TRUE while it is still locked
size_t GlobalSize(HGLOBAL memory);
HGLOBAL GlobalFree(HGLOBAL memory); // null, or `memory` if it is not a valid handle
