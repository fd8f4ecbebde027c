#include "platform/core/Files.h"

#include "platform/core/FileParts.h"
#include "platform/core/Handle.h"
#include "platform/core/Machine.h"
#include "platform/core/Text.h"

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

std::string nativePath(std::u16string_view path) {
    std::string result = toUtf8(path);
    std::replace(result.begin(), result.end(), '\\', '/');
    return result;
}

PathParts splitPath(std::u16string_view path) {
    const size_t name = path.find_last_of(separators) + 1;
    size_t dot = path.rfind(u'.');
    if (dot == path.npos || dot <= name) // also the names of hidden files
        dot = path.size();
    return {std::u16string(path.substr(0, name)), std::u16string(path.substr(name, dot - name)),
            std::u16string(path.substr(dot))};
}

std::u16string fileName(std::u16string_view path) {
    return std::u16string(path.substr(path.find_last_of(separators) + 1));
}

std::u16string joinPath(std::u16string_view folder, std::u16string_view name) {
    std::u16string result(folder);
    if (!result.empty() && separators.find(result.back()) == separators.npos)
        result += u'/';
    return result += name;
}

bool isAbsolutePath(std::u16string_view path) {
    return !path.empty() && separators.find(path[0]) != separators.npos;
}

bool samePath(std::u16string_view one, std::u16string_view other) {
    const auto plain = [](std::u16string_view path) {
        return std::filesystem::path(nativePath(path)).lexically_normal();
    };
    return plain(one) == plain(other);
}

namespace {

// Converts errno to a value of GetLastError.
void keepError() {
    SetLastError(errno == ENOENT                                        ? ERROR_FILE_NOT_FOUND
                 : errno == ENOTDIR                                     ? ERROR_PATH_NOT_FOUND
                 : errno == EACCES || errno == EPERM                    ? ERROR_ACCESS_DENIED
                 : errno == EEXIST                                      ? ERROR_ALREADY_EXISTS
                 : errno == ENOSPC || errno == EDQUOT || errno == EFBIG ? ERROR_DISK_FULL
                                                                        : ERROR_INVALID_PARAMETER);
}

class File {
public:
    File(const std::string& path, int flags, mode_t mode = 0666)
        : number(open(path.c_str(), flags | O_CLOEXEC, mode)) {
        if (number < 0)
            keepError();
    }
    ~File() { finish(); }
    File(const File&) = delete;
    File& operator=(const File&) = delete;
    explicit operator bool() const { return number >= 0; }

    bool write(std::span<const std::byte> bytes) {
        while (!bytes.empty()) {
            const ssize_t written = ::write(number, bytes.data(), bytes.size());
            if (written < 0 && errno != EINTR)
                return false;
            bytes = bytes.subspan(size_t(std::max<ssize_t>(written, 0)));
        }
        return true;
    }
    // Empty at the end of the file, nothing on failure.
    std::optional<std::span<const std::byte>> read(std::span<std::byte> buffer) {
        ssize_t count = 0;
        do
            count = ::read(number, buffer.data(), buffer.size());
        while (count < 0 && errno == EINTR);
        if (count < 0)
            return std::nullopt;
        return buffer.first(size_t(count));
    }
    bool finish(bool toDisk = false) {
        if (number < 0)
            return true;
        const bool kept = !toDisk || fsync(number) == 0;
        const bool closed = close(number) == 0;
        number = -1;
        return kept && closed;
    }

private:
    int number;
};

// Copies at most `size` units with the terminating null; returns the length, or the size that is needed.
DWORD deliver(std::u16string_view text, LPWSTR target, DWORD size) {
    if (!target || size <= text.size())
        return DWORD(text.size()) + 1;
    lstrcpynW(target, std::u16string(text).c_str(), int(size));
    return DWORD(text.size());
}

std::string pathOf(LPCWSTR path) { return path ? nativePath(path) : std::string(); }

} // namespace

std::optional<std::vector<std::byte>> readFile(const std::u16string& path) {
    File file(nativePath(path), O_RDONLY);
    std::vector<std::byte> contents;
    std::vector<std::byte> buffer(1 << 16);
    while (file) {
        const auto part = file.read(buffer);
        if (!part) {
            keepError();
            break;
        }
        if (part->empty())
            return contents;
        contents.insert(contents.end(), part->begin(), part->end());
    }
    return std::nullopt;
}

bool replaceFile(const std::u16string& path, std::span<const std::byte> contents) {
    return replaceFileWithParts(path, {&contents, 1});
}

bool replaceFileWithParts(const std::u16string& path, std::span<const std::span<const std::byte>> parts) {
    std::error_code failure;
    const std::string written = nativePath(path);
    const auto behindLinks = std::filesystem::canonical(written, failure);
    const std::string target = failure ? written : behindLinks.string();

    struct stat former;
    const mode_t mode = stat(target.c_str(), &former) == 0 ? former.st_mode & 0777 : 0666;
    static std::atomic<uint32_t> count;
    const std::string fresh =
        target + "." + std::to_string(getpid()) + "-" + std::to_string(++count) + ".new";
    File file(fresh, O_WRONLY | O_CREAT | O_EXCL, mode);
    if (!file)
        return false;
    const bool complete =
        std::all_of(parts.begin(), parts.end(), [&](auto part) { return file.write(part); });
    if (!complete || !file.finish(true) || rename(fresh.c_str(), target.c_str()) != 0) {
        keepError();
        unlink(fresh.c_str());
        return false;
    }
    return true;
}

} // namespace platform

using namespace platform;

DWORD GetTempPathW(DWORD size, LPWSTR path) { return deliver(machine().temporaryFolder, path, size); }

UINT GetTempFileNameW(LPCWSTR folder, LPCWSTR prefix, UINT number, LPWSTR path) {
    static std::atomic<uint32_t> next = uint32_t(getpid()) * 64;
    const std::u16string_view start =
        prefix ? std::u16string_view(prefix).substr(0, 3) : std::u16string_view();
    for (int attempt = 0; attempt < 0x10000; ++attempt) {
        const UINT chosen = number ? number & 0xFFFF : next++ & 0xFFFF;
        if (chosen == 0)
            continue;
        const auto name =
            joinPath(folder ? folder : u"", std::u16string(start) + format(u"%X.tmp", {chosen}));
        if (name.size() >= MAX_PATH) {
            SetLastError(ERROR_INVALID_PARAMETER);
            return 0;
        }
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

static BOOL succeeded(bool success) {
    if (!success)
        keepError();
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
static int64_t stepsOf(const FILETIME& time) {
    return int64_t(uint64_t(time.dwHighDateTime) << 32 | time.dwLowDateTime);
}

BOOL GetFileAttributesExW(LPCWSTR path, int level, void* data) {
    struct statx facts;
    if (level != GetFileExInfoStandard || !data) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return FALSE;
    }
    if (statx(AT_FDCWD, pathOf(path).c_str(), 0, STATX_BASIC_STATS | STATX_BTIME, &facts) != 0)
        return succeeded(false);
    const auto time = [](const statx_timestamp& stamp) {
        return fileTime(stepsBefore1970 + int64_t(stamp.tv_sec) * 10000000 + stamp.tv_nsec / 100);
    };
    auto& result = *static_cast<WIN32_FILE_ATTRIBUTE_DATA*>(data);
    result.dwFileAttributes = (S_ISDIR(facts.stx_mode) ? FILE_ATTRIBUTE_DIRECTORY : 0) |
                              (facts.stx_mode & 0222 ? 0 : FILE_ATTRIBUTE_READONLY);
    if (result.dwFileAttributes == 0)
        result.dwFileAttributes = FILE_ATTRIBUTE_NORMAL;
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
    const sys_time<milliseconds> moment{milliseconds((stepsOf(*time) - stepsBefore1970) / 10000)};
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
    const time_t seconds = (stepsOf(*time) - stepsBefore1970) / 10000000;
    tm parts{};
    localtime_r(&seconds, &parts);
    *local = fileTime(stepsOf(*time) + int64_t(parts.tm_gmtoff) * 10000000);
    return TRUE;
}

// ---- movable memory ----

namespace {

struct Memory {
    std::vector<std::byte> bytes;
    std::atomic<int> locks = 0;
};

HandleTable<Memory>& memories() {
    static HandleTable<Memory>& only = *new HandleTable<Memory>(memoryHandles);
    return only;
}

std::shared_ptr<Memory> findMemory(HGLOBAL handle) {
    auto memory = memories().find(handle);
    if (!memory)
        SetLastError(ERROR_INVALID_HANDLE);
    return memory;
}

} // namespace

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

BOOL GlobalUnlock(HGLOBAL handle) {
    const auto memory = findMemory(handle);
    if (!memory || memory->locks == 0)
        return FALSE;
    SetLastError(ERROR_SUCCESS);
    return --memory->locks > 0;
}

size_t GlobalSize(HGLOBAL handle) {
    const auto memory = findMemory(handle);
    return memory ? memory->bytes.size() : 0;
}

HGLOBAL GlobalFree(HGLOBAL handle) { return !handle || memories().remove(handle) ? nullptr : handle; }
