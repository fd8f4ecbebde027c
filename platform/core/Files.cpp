/*
 * Converts paths between UTF-16 and the system's bytes, reads and replaces whole files, and
 * provides Windows-style calls for files, times and movable memory on top of Linux ones. Paths go
 * through nativePath before they reach the system, and failed system calls pass their errno to
 * GetLastError. Memory blocks live in one table, and each call looks its block up by handle.
 */
#include "platform/core/Files.h"

#include "platform/core/FileParts.h"
#include "platform/core/Handle.h"
#include "platform/core/Lasting.h"
#include "platform/core/Machine.h"
#include "platform/core/Text.h"
#include "platform/core/Utf8.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <filesystem>

#include <fcntl.h>
#include <sys/stat.h>
#include <time.h>
#include <unistd.h>

namespace platform {

static constexpr std::u16string_view separators = u"/\\";

namespace {

// Byte 0xE4 is kept as 0xDCE4.
constexpr char16_t firstOddByte = 0xDC00; // with the byte added

// Never a separator or a null, which a path from outside could smuggle in.
bool isOddByte(char16_t unit) {
    return unit == (firstOddByte | u'\\') || (unit >= (firstOddByte | 0x80) && unit <= (firstOddByte | 0xFF));
}

} // namespace

// Alternates between runs of text, converted to UTF-8, and single odd bytes, copied as they are.
std::string nativePath(std::u16string_view path) {
    std::string result;
    while (!path.empty()) {
        size_t text = 0;
        // A surrogate pair is skipped whole, since its second half may look like an odd byte:
        // U+1F480 is D83D DC80.
        while (text < path.size() && !isOddByte(path[text]))
            text += text + 1 < path.size() && (path[text] & 0xFC00) == 0xD800 ? 2 : 1;
        std::string plain = toUtf8(path.substr(0, text));
        // Done on the text only; a backslash that belongs to a file's name comes in as an odd byte
        // below and stays.
        std::replace(plain.begin(), plain.end(), '\\', '/');
        result += plain;
        path.remove_prefix(std::min(text, path.size()));
        if (!path.empty()) {
            result += char(path[0]);
            path.remove_prefix(1);
        }
    }
    return result;
}

std::u16string fromNativePath(std::string_view path) {
    std::u16string result;
    while (!path.empty()) {
        size_t length = 1;
        std::u16string character;
        // Tries 1 to 4 bytes until they decode. `length` stays at the one that worked, or ends at
        // 5 if none did.
        for (bool valid = false; !valid && length <= 4; length += !valid)
            character = decodeUtf8(path.substr(0, length), valid = true);
        // One byte is stored as odd and decoding starts again at the next. A backslash is treated
        // so too, as nativePath would otherwise make it a separator.
        if (length > 4 || character == u"\\") {
            character = char16_t(firstOddByte | uint8_t(path[0]));
            length = 1;
        }
        result += character;
        path.remove_prefix(std::min(length, path.size()));
    }
    return result;
}

PathParts splitPath(std::u16string_view path) {
    // Without a separator the search gives npos, and adding 1 wraps to 0, so the whole path is the
    // name.
    const size_t name = path.find_last_of(separators) + 1;
    // "/home/me/scan.tar.gz" gives "/home/me/", "scan.tar" and ".gz". A dot in a folder's name
    // lies before `name` and doesn't count.
    size_t dot = path.rfind(u'.');
    if (dot == path.npos || dot <= name) // also the names of hidden files
        dot = path.size();
    return {std::u16string(path.substr(0, name)), std::u16string(path.substr(name, dot - name)),
            std::u16string(path.substr(dot))};
}

std::u16string fileName(std::u16string_view path) {
    return std::u16string(path.substr(path.find_last_of(separators) + 1));
}

// An empty folder gives the name alone, not a path from the root.
std::u16string joinPath(std::u16string_view folder, std::u16string_view name) {
    std::u16string result(folder);
    if (!result.empty() && separators.find(result.back()) == separators.npos)
        result += u'/';
    return result += name;
}

// Only a leading separator counts; "C:\scan.png" is relative here.
bool isAbsolutePath(std::u16string_view path) {
    return !path.empty() && separators.find(path[0]) != separators.npos;
}

// Compares text without asking the disk: links are not followed, ".." is resolved by text, and
// "/a/" differs from "/a".
bool samePath(std::u16string_view one, std::u16string_view other) {
    const auto plain = [](std::u16string_view path) {
        return std::filesystem::path(nativePath(path)).lexically_normal();
    };
    return plain(one) == plain(other);
}

namespace {

class File {
public:
    File(const std::string& path, int flags, mode_t mode = 0666)
        : number(open(path.c_str(), flags | O_CLOEXEC, mode)) {
        if (number < 0)
            keepSystemError();
    }
    ~File() {
        if (number >= 0)
            close(number);
    }
    File(const File&) = delete;
    File& operator=(const File&) = delete;
    explicit operator bool() const { return number >= 0; }

    // Empty at the end of the file, nothing on failure.
    std::optional<std::span<const std::byte>> read(std::span<std::byte> buffer) {
        // One call may give less than the buffer holds, so callers go on until the part is empty.
        // On failure errno is left for them to convert.
        ssize_t count = 0;
        do
            count = ::read(number, buffer.data(), buffer.size());
        while (count < 0 && errno == EINTR);
        if (count < 0)
            return std::nullopt;
        return buffer.first(size_t(count));
    }

private:
    const int number;
};

// Copies at most `size` units with the terminating null; returns the length, or the size that is needed.
DWORD deliver(std::u16string_view text, LPWSTR target, DWORD size) {
    // The null needs room too: "/tmp/" with a size of 5 writes nothing and returns 6, with a size
    // of 6 it is copied and returns 5.
    if (!target || size <= text.size())
        return DWORD(text.size()) + 1;
    lstrcpynW(target, std::u16string(text).c_str(), int(size));
    return DWORD(text.size());
}

// A null pointer becomes an empty path, which the system refuses as not found.
std::string pathOf(LPCWSTR path) { return path ? nativePath(path) : std::string(); }

} // namespace

// Reads until the end instead of relying on a size asked for beforehand. An empty file gives an
// empty vector, a failure gives nothing; if opening failed, the constructor has already set the
// error.
std::optional<std::vector<std::byte>> readFile(const std::u16string& path) {
    File file(nativePath(path), O_RDONLY);
    std::vector<std::byte> contents;
    std::vector<std::byte> buffer(1 << 16);
    while (file) {
        const auto part = file.read(buffer);
        if (!part) {
            keepSystemError();
            break;
        }
        if (part->empty())
            return contents;
        contents.insert(contents.end(), part->begin(), part->end());
    }
    return std::nullopt;
}

// Stops at the first failure, and the destructor then discards the unfinished file, leaving the
// former one in place.
bool replaceFile(const std::u16string& path, std::span<const std::byte> contents) {
    FileReplacement file(path);
    return file && file.write(contents) && file.finish();
}

} // namespace platform

using namespace platform;

DWORD GetTempPathW(DWORD size, LPWSTR path) { return deliver(machine().temporaryFolder, path, size); }

UINT GetTempFileNameW(LPCWSTR folder, LPCWSTR prefix, UINT number, LPWSTR path) {
    // Shared by all threads. Processes start at different places to collide less: process 4711
    // begins at 301504, whose low 16 bits are 0x99C0.
    static std::atomic<uint32_t> next = uint32_t(getpid()) * 64;
    const std::u16string_view start =
        prefix ? std::u16string_view(prefix).substr(0, 3) : std::u16string_view();
    for (int attempt = 0; attempt < 0x10000; ++attempt) {
        const UINT chosen = number ? number & 0xFFFF : next++ & 0xFFFF;
        // 0 is the return value for failure, so it can't be a number in use.
        if (chosen == 0)
            continue;
        // At most three characters of the prefix are used: "scan" with 0x99C0 gives "sca99C0.tmp".
        const auto name =
            joinPath(folder ? folder : u"", std::u16string(start) + format(u"%X.tmp", {chosen}));
        if (name.size() >= MAX_PATH) {
            SetLastError(ERROR_INVALID_PARAMETER);
            return 0;
        }
        // O_EXCL tests and creates in one step, so two processes can't get the same name. The file
        // is closed at once and stays, readable by its owner only. With a number given, nothing is
        // created or checked.
        if (number == 0 && !File(nativePath(name), O_WRONLY | O_CREAT | O_EXCL, 0600)) {
            if (GetLastError() == ERROR_ALREADY_EXISTS)
                continue;
            return 0;
        }
        lstrcpynW(path, name.c_str(), int(MAX_PATH));
        return chosen;
    }
    return 0;
}

UINT GetSystemDirectoryW(LPWSTR path, UINT size) { return deliver(machine().systemFolder, path, size); }

// The argument must be the result of the system call just made, since errno is read here.
static BOOL succeeded(bool success) {
    if (!success)
        keepSystemError();
    return success;
}

BOOL DeleteFileW(LPCWSTR path) { return succeeded(unlink(pathOf(path).c_str()) == 0); }

BOOL CreateDirectoryW(LPCWSTR path, void*) { return succeeded(mkdir(pathOf(path).c_str(), 0777) == 0); }

DWORD GetFileAttributesW(LPCWSTR path) {
    WIN32_FILE_ATTRIBUTE_DATA data;
    return GetFileAttributesExW(path, GetFileExInfoStandard, &data) ? data.dwFileAttributes
                                                                    : INVALID_FILE_ATTRIBUTES;
}

// FILETIME counts steps of 100 nanoseconds from the year 1601.
static constexpr int64_t stepsBefore1970 = 116444736000000000;

static FILETIME fileTime(int64_t steps) { return {DWORD(steps), DWORD(steps >> 32)}; }
// The upper half is widened before the shift, which would otherwise lose it.
static int64_t stepsOf(const FILETIME& time) {
    return int64_t(uint64_t(time.dwHighDateTime) << 32 | time.dwLowDateTime);
}

// Uses statx because stat gives no creation time. Links are followed, so the facts are those of
// the file behind.
BOOL GetFileAttributesExW(LPCWSTR path, int level, void* data) {
    struct statx facts;
    if (level != GetFileExInfoStandard || !data) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return FALSE;
    }
    if (statx(AT_FDCWD, pathOf(path).c_str(), 0, STATX_BASIC_STATS | STATX_BTIME, &facts) != 0)
        return succeeded(false);
    const auto time = [](const statx_timestamp& stamp) {
        // One second and 250 ns after 1970 add 10,000,002 steps; the remaining 50 ns are dropped.
        return fileTime(stepsBefore1970 + int64_t(stamp.tv_sec) * 10000000 + stamp.tv_nsec / 100);
    };
    auto& result = *static_cast<WIN32_FILE_ATTRIBUTE_DATA*>(data);
    // Read-only means that nobody has write permission: 0444 is, 0644 is not. That says nothing
    // about whether this process may write.
    result.dwFileAttributes = (S_ISDIR(facts.stx_mode) ? FILE_ATTRIBUTE_DIRECTORY : 0) |
                              (facts.stx_mode & 0222 ? 0 : FILE_ATTRIBUTE_READONLY);
    // FILE_ATTRIBUTE_NORMAL stands only when no other attribute does.
    if (result.dwFileAttributes == 0)
        result.dwFileAttributes = FILE_ATTRIBUTE_NORMAL;
    // Not every file system records the creation; the last change takes its place then.
    result.ftCreationTime = time(facts.stx_mask & STATX_BTIME ? facts.stx_btime : facts.stx_mtime);
    result.ftLastAccessTime = time(facts.stx_atime);
    result.ftLastWriteTime = time(facts.stx_mtime);
    result.nFileSizeHigh = DWORD(facts.stx_size >> 32);
    result.nFileSizeLow = DWORD(facts.stx_size);
    return TRUE;
}

BOOL FileTimeToSystemTime(const FILETIME* time, SYSTEMTIME* parts) {
    if (!time || !parts || stepsOf(*time) < 0)
        return FALSE;
    using namespace std::chrono;
    // 10,000 steps make a millisecond. The result is negative for times between 1601 and 1970.
    const sys_time<milliseconds> moment{milliseconds((stepsOf(*time) - stepsBefore1970) / 10000)};
    // Rounding down keeps the clock positive: 1 ms before 1970 is 31 December 1969, 23:59:59.999.
    const auto day = floor<days>(moment);
    const year_month_day date(day);
    const hh_mm_ss clock(moment - day);
    *parts = {WORD(int(date.year())),        WORD(unsigned(date.month())),    WORD(weekday(day).c_encoding()),
              WORD(unsigned(date.day())),    WORD(clock.hours().count()),     WORD(clock.minutes().count()),
              WORD(clock.seconds().count()), WORD(clock.subseconds().count())};
    return TRUE;
}

BOOL FileTimeToLocalFileTime(const FILETIME* time, FILETIME* local) {
    if (!time || !local)
        return FALSE;
    // The offset is looked up for this moment, not for today, so a date in summer gets summer time
    // even when asked for in winter.
    const time_t seconds = (stepsOf(*time) - stepsBefore1970) / 10000000;
    tm parts{};
    localtime_r(&seconds, &parts);
    *local = fileTime(stepsOf(*time) + int64_t(parts.tm_gmtoff) * 10000000);
    return TRUE;
}

// ---- movable memory ----

namespace {

// Nothing resizes `bytes` after GlobalAlloc, so the address from GlobalLock stays the same between
// locks.
struct Memory {
    std::vector<std::byte> bytes;
    std::atomic<int> locks = 0;
};

HandleTable<Memory>& memories() {
    static auto& only = lasting<HandleTable<Memory>>(memoryHandles);
    return only;
}

// The shared pointer keeps the block alive while the caller works with it, even if another thread
// frees the handle.
std::shared_ptr<Memory> findMemory(HGLOBAL handle) {
    auto memory = memories().find(handle);
    if (!memory)
        SetLastError(ERROR_INVALID_HANDLE);
    return memory;
}

} // namespace

// The flags are ignored: every block is movable and filled with zeros, as resize does. It stays
// within the reserved room, so nothing is moved.
HGLOBAL GlobalAlloc(UINT, size_t size) {
    const auto memory = std::make_shared<Memory>();
    memory->bytes.reserve(size + 1); // so that a size of 0 has an address too
    memory->bytes.resize(size);
    return handleFrom<HGLOBAL>(memories().add(memory));
}

void* GlobalLock(HGLOBAL handle) {
    const auto memory = findMemory(handle);
    if (!memory)
        return nullptr;
    ++memory->locks;
    return memory->bytes.data();
}

// After two locks the first call returns TRUE and the second FALSE. As FALSE also stands for
// failure, the error is cleared to mark the last unlock as a success.
BOOL GlobalUnlock(HGLOBAL handle) {
    const auto memory = findMemory(handle);
    if (!memory || memory->locks == 0)
        return FALSE;
    SetLastError(ERROR_SUCCESS);
    return --memory->locks > 0;
}

// 0 may be an empty block or an invalid handle; only the latter sets ERROR_INVALID_HANDLE.
size_t GlobalSize(HGLOBAL handle) {
    const auto memory = findMemory(handle);
    return memory ? memory->bytes.size() : 0;
}

// Doesn't look at the lock count: a block that is still locked leaves the table too, so its
// address must no longer be used.
HGLOBAL GlobalFree(HGLOBAL handle) { return !handle || memories().remove(handle) ? nullptr : handle; }
