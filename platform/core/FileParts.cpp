/*
 * Reads files by position, and replaces a file by writing an unfinished one in the same folder and
 * renaming it over the target. The constructor of a replacement follows links, checks the target
 * and opens the unfinished file; writing and copying fill it. Finishing then goes in a fixed
 * order: rights, flush to disk, lock on the target, second check, name, rename, flush of the
 * folder. An error travels from errno to GetLastError right after the call that failed.
 */
#include "platform/core/FileParts.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <filesystem>
#include <thread>
#include <utility>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr char accessList[] = "system.posix_acl_access";
// Write permission of owner, group and others; a file with none of the three counts as protected.
constexpr mode_t allWrite = 0222;

// Call it directly after the failed system call, since the next one may overwrite errno.
bool failed() {
    keepSystemError();
    return false;
}

// Leaves the checksum at 0, so such a stamp compares by size and time but never by contents. 2 s
// and 5 ns become 2,000,000,005.
FileStamp stampFrom(const struct stat& facts) {
    return {true, uint64_t(facts.st_size),
            int64_t(facts.st_mtim.tv_sec) * 1'000'000'000 + facts.st_mtim.tv_nsec};
}

// Calls it again after a signal.
template <class Call>
ssize_t repeated(const Call& call) {
    ssize_t result = 0;
    do
        result = call();
    while (result < 0 && errno == EINTR);
    return result;
}

// ---- names of unfinished files: "report.kwy.4711-1.new" ----

constexpr std::string_view unfinishedEnd = ".new";

// Shortened, since a name has 255 bytes at most.
std::string unfinishedStart(const std::string& target) {
    // The cut at 200 bytes leaves room for the dot, two numbers, the hyphen and the ending.
    // Targets that share their first 200 bytes share this start too.
    const fs::path path(target);
    return (path.parent_path() / path.filename().string().substr(0, 200)).string() + ".";
}

// The process number keeps processes apart, the counter keeps the replacements within one apart,
// also across threads.
std::string nextUnfinishedName(const std::string& target) {
    static std::atomic<uint32_t> count;
    return unfinishedStart(target) + std::to_string(getpid()) + "-" + std::to_string(++count) +
           std::string(unfinishedEnd);
}

// Whoever writes such a file holds a lock on it, which ends with the process.
void removeLeftovers(const std::string& target) {
    const std::string start = unfinishedStart(target);
    const auto isUnfinished = [&](std::string_view path) {
        if (!path.starts_with(start) || !path.ends_with(unfinishedEnd))
            return false;
        // What remains must be digits and a hyphen: "report.kwy.4711-1.new" leaves "4711-1".
        path.remove_prefix(start.size());
        // The dot of the start and the dot of the ending can be the same one: "report.kwy.new"
        // leaves just "new", shorter than the ending, so the length is limited. The empty rest is
        // then refused for want of a hyphen.
        path.remove_suffix(std::min(path.size(), unfinishedEnd.size()));
        return path.find('-') != path.npos && path.find_first_not_of("0123456789-") == path.npos;
    };
    // With an error code instead of exceptions, a folder that can't be listed merely ends the
    // search.
    std::error_code failure;
    for (fs::directory_iterator entry(fs::path(target).parent_path(), failure), end; !failure && entry != end;
         entry.increment(failure)) {
        const std::string path = entry->path().string();
        if (!isUnfinished(path))
            continue;
        // A link of that name is not followed, and a pipe of that name can't block the opening.
        const int file = open(path.c_str(), O_RDWR | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
        // The lock is refused at once while a living process still writes the file, which then
        // stays.
        if (file >= 0 && flock(file, LOCK_EX | LOCK_NB) == 0)
            unlink(path.c_str());
        if (file >= 0)
            close(file);
    }
}

// While one replacement is put in place, others of the same file wait, and then find it changed. A program
// that keeps a lock for its own reasons must not stop them for good. Network drives give this lock only for a
// file that is open for writing, and some give none.
class PlaceLock {
public:
    // Nothing is created here: for a target that doesn't exist yet there is no lock and no
    // waiting. After 100 pauses of 10 ms, about a second, it goes on without the lock.
    explicit PlaceLock(const std::string& path)
        : file(open(path.c_str(), O_WRONLY | O_NONBLOCK | O_CLOEXEC)) {
        // Asking also takes the lock if it is free. Other errors, such as a drive without locks,
        // don't count as taken.
        const auto isTaken = [&] { return flock(file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK; };
        for (int attempt = 0; file >= 0 && isTaken() && attempt < 100; ++attempt)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    ~PlaceLock() {
        if (file >= 0)
            close(file);
    }
    PlaceLock(const PlaceLock&) = delete;
    PlaceLock& operator=(const PlaceLock&) = delete;

private:
    const int file;
};

// Until then a power cut may bring the former file back. The new one is written all the same.
void syncFolderOf(const std::string& path) {
    const int folder = open(fs::path(path).parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder >= 0) {
        fsync(folder);
        close(folder);
    }
}

} // namespace

// Reads errno, so nothing that may change it can come before. Codes outside the table, such as
// EIO, become ERROR_INVALID_PARAMETER.
void keepSystemError() {
    const struct {
        int system;
        DWORD error;
    } errors[] = {
        {ENOENT, ERROR_FILE_NOT_FOUND}, {ENOTDIR, ERROR_PATH_NOT_FOUND}, {EACCES, ERROR_ACCESS_DENIED},
        {EPERM, ERROR_ACCESS_DENIED},   {EEXIST, ERROR_ALREADY_EXISTS},  {ENOSPC, ERROR_DISK_FULL},
        {EDQUOT, ERROR_DISK_FULL},      {EFBIG, ERROR_DISK_FULL},        {EROFS, ERROR_WRITE_PROTECT}};
    const auto found = std::ranges::find(errors, errno, &std::remove_reference_t<decltype(*errors)>::system);
    SetLastError(found == std::end(errors) ? ERROR_INVALID_PARAMETER : found->error);
}

// Follows links. A file that can't be examined gives the empty stamp, which is false; GetLastError
// is not set.
FileStamp stampOf(const std::u16string& path) {
    struct stat facts;
    return stat(nativePath(path).c_str(), &facts) == 0 ? stampFrom(facts) : FileStamp();
}

// ---- reading ----

FileReader::FileReader(const std::u16string& path)
    : descriptor(open(nativePath(path).c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC)) {
    // The facts come from the open descriptor, not from the path, so stamp and contents belong to
    // the same file even if the path gets another one meanwhile.
    struct stat status {};
    if (descriptor < 0 || fstat(descriptor, &status) != 0) {
        keepSystemError();
    } else if (!S_ISREG(status.st_mode)) {
        close(std::exchange(descriptor, -1));
        SetLastError(ERROR_INVALID_DATA);
    }
    if (descriptor >= 0)
        facts = stampFrom(status);
}

FileReader::~FileReader() {
    if (descriptor >= 0)
        close(descriptor);
}

// Fills the whole target or fails; a part may have been filled by then. pread leaves the shared
// position alone, which lets threads read side by side.
bool FileReader::read(uint64_t offset, std::span<std::byte> target) const {
    while (!target.empty()) {
        const ssize_t count =
            repeated([&] { return pread(descriptor, target.data(), target.size(), off_t(offset)); });
        // A count of 0 is the end of the file: 4 bytes from offset 8 of a 10-byte file give 2,
        // then 0, and so ERROR_INVALID_DATA.
        if (count <= 0)
            return count < 0 ? failed() : (SetLastError(ERROR_INVALID_DATA), false);
        target = target.subspan(size_t(count));
        offset += uint64_t(count);
    }
    return true;
}

// ---- replacing ----

FileReplacement::FileReplacement(const std::u16string& path, std::optional<FileStamp> expected)
    : expected(expected) {
    std::error_code failure;
    const std::string written = nativePath(path);
    // Behind a link, the file it leads to is replaced and the link stays. This fails for a file
    // that doesn't exist yet, which then gets its absolute path, so that the folder is known.
    const auto behindLinks = fs::canonical(written, failure);
    target = failure ? fs::absolute(written, failure).string() : behindLinks.string();
    if (!mayReplace())
        return;
    removeLeftovers(target);
    // A new file gets the rights that the system gives; one that replaces another gets that one's at the end.
    descriptor = open(fs::path(target).parent_path().c_str(), O_TMPFILE | O_WRONLY | O_CLOEXEC,
                      former.exists ? 0600 : 0666);
    // giveName links the file through this /proc path, so it is tried before anything is written.
    if (descriptor >= 0 && access(("/proc/self/fd/" + std::to_string(descriptor)).c_str(), F_OK) != 0)
        close(std::exchange(descriptor, -1)); // it could never be given a name
    // The unnamed file is locked as well: giveName later gives it a name that removeLeftovers in
    // another process would match.
    if (descriptor < 0)
        createNamed();
    else
        flock(descriptor, LOCK_EX);
}

void FileReplacement::createNamed() {
    struct stat status {};
    // The count of links starts at 0 to enter the loop, and is 0 again if the file was removed
    // before the lock was held; then a new name is tried.
    while (status.st_nlink == 0) { // another process may take it for a leftover before it is locked
        fresh = nextUnfinishedName(target);
        descriptor =
            open(fresh.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, former.exists ? 0600 : 0666);
        if (descriptor < 0) {
            keepSystemError();
            // Otherwise the destructor would unlink a file that this object didn't create.
            fresh.clear();
            return;
        }
        flock(descriptor, LOCK_EX);
        if (fstat(descriptor, &status) == 0 && status.st_nlink == 0)
            close(std::exchange(descriptor, -1));
    }
}

// Without a successful finish this discards everything: an unnamed file vanishes on closing, a
// named one is unlinked.
FileReplacement::~FileReplacement() {
    if (descriptor >= 0)
        close(descriptor);
    if (!fresh.empty())
        unlink(fresh.c_str());
}

// Runs in the constructor and again in finish under the lock, each time renewing `former`. A
// missing target is allowed whatever `expected` says; an empty stamp there refuses any file that
// exists.
bool FileReplacement::mayReplace() {
    struct stat status {};
    former.exists = stat(target.c_str(), &status) == 0;
    if (!former.exists)
        return true;
    former = {true, status.st_mode & 0777, status.st_uid, status.st_gid};
    const auto refuse = [](DWORD reason) { return SetLastError(reason), false; };
    if (!S_ISREG(status.st_mode))
        return refuse(ERROR_ACCESS_DENIED);
    if (expected && stampFrom(status) != *expected)
        return refuse(ERROR_FILE_INVALID);
    // Renaming needs rights to the folder only, so the file's own protection has to be asked for.
    // A read-only file system comes first, to get its own error.
    if (access(target.c_str(), W_OK) != 0 && errno == EROFS)
        return failed();
    // Root may write everything, but has protected the file all the same.
    return (former.mode & allWrite) && access(target.c_str(), W_OK) == 0 ? true
                                                                         : refuse(ERROR_FILE_READ_ONLY);
}

// Goes on after partial writes. It moves the file position, whereas writeAt doesn't, so a header
// can be filled in later without disturbing what is appended.
bool FileReplacement::write(std::span<const std::byte> bytes) {
    while (!bytes.empty()) {
        const ssize_t count = repeated([&] { return ::write(descriptor, bytes.data(), bytes.size()); });
        if (count < 0)
            return failed();
        bytes = bytes.subspan(size_t(count));
    }
    return true;
}

bool FileReplacement::writeAt(uint64_t offset, std::span<const std::byte> bytes) {
    while (!bytes.empty()) {
        const ssize_t count =
            repeated([&] { return pwrite(descriptor, bytes.data(), bytes.size(), off_t(offset)); });
        if (count < 0)
            return failed();
        bytes = bytes.subspan(size_t(count));
        offset += uint64_t(count);
    }
    return true;
}

bool FileReplacement::copy(const FileReader& source, uint64_t offset, uint64_t size) {
    while (size > 0) {
        // The source offset is passed along and leaves the reader's position alone; the null makes
        // the data go to this file's position, as with write.
        off_t from = off_t(offset);
        ssize_t count = repeated(
            [&] { return copy_file_range(source.descriptor, &from, descriptor, nullptr, size_t(size), 0); });
        // The fallback copies at most 1 MiB, then the fast way is tried again. If the source has
        // ended, its read fails and sets the error.
        if (count <= 0) { // not every pair of file systems can; else this finds the reason
            std::vector<std::byte> buffer(std::min<uint64_t>(size, 1 << 20));
            if (!source.read(offset, buffer) || !write(buffer))
                return false;
            count = ssize_t(buffer.size());
        }
        offset += uint64_t(count);
        size -= uint64_t(count);
    }
    return true;
}

bool FileReplacement::keepRights() {
    if (!former.exists)
        return true;
    mode_t mode = former.mode;
    std::byte list[4096];
    const ssize_t size = getxattr(target.c_str(), accessList, list, sizeof list);
    // Only a privileged process may give a file to another owner, so the group alone is tried
    // next.
    const bool sameGroup = fchown(descriptor, former.owner, former.group) == 0 ||
                           fchown(descriptor, uid_t(-1), former.group) == 0;
    const bool sameList =
        sameGroup && size > 0 && fsetxattr(descriptor, accessList, list, size_t(size), 0) == 0;
    if (!sameList)
        fremovexattr(descriptor, accessList); // may come from the folder
    // Mode 0664 becomes 0644 and 0640 becomes 0600. With an access list the group bits are its
    // mask, which would grant too much once the list is gone.
    if (!sameGroup || (size > 0 && !sameList))
        mode = (mode & ~070u) | (mode & 007u) << 3; // another group gets what everybody has
    return fchmod(descriptor, mode) == 0 || failed();
}

bool FileReplacement::giveName() {
    if (!fresh.empty())
        return true;
    const std::string own = "/proc/self/fd/" + std::to_string(descriptor);
    const std::string name = nextUnfinishedName(target);
    if (linkat(AT_FDCWD, own.c_str(), AT_FDCWD, name.c_str(), AT_SYMLINK_FOLLOW) != 0)
        return failed();
    // Set only after linking, so that the destructor removes the name if the rename fails.
    fresh = name;
    return true;
}

FileStamp FileReplacement::finish() {
    if (descriptor < 0 || !keepRights())
        return {};
    struct stat status {};
    // The contents must be on disk before the rename, or a power cut could leave the name on an
    // incomplete file.
    if (fsync(descriptor) != 0 || fstat(descriptor, &status) != 0)
        return failed(), FileStamp();
    // Held until the function returns, so the check and the rename below belong together.
    const PlaceLock lock(target);
    if (!mayReplace() || !giveName())
        return {};
    // An empty expected stamp demands that no file be there. The flag lets the kernel refuse one
    // that appears after mayReplace, reported as ERROR_FILE_INVALID.
    const bool mustBeNew = expected && !*expected;
    int result =
        renameat2(AT_FDCWD, fresh.c_str(), AT_FDCWD, target.c_str(), mustBeNew ? RENAME_NOREPLACE : 0);
    if (result != 0 && mustBeNew && errno == EINVAL) // the file system doesn't know the flag
        result = rename(fresh.c_str(), target.c_str());
    if (result != 0) {
        errno == EEXIST ? SetLastError(ERROR_FILE_INVALID) : keepSystemError();
        return {};
    }
    // The name is used up; the destructor has nothing to unlink.
    fresh.clear();
    syncFolderOf(target);
    return stampFrom(status);
}

} // namespace platform
