/*
 * Puts a buffered C stream on a descriptor opened with exactly the wanted creation flags; without
 * a stream, reading gives 0 and writing FALSE.
 */
#include "platform/mfc/File.h"

#include "platform/core/Files.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <utility>

BOOL CFile::GetStatus(LPCWSTR path, CFileStatus& status) {
    struct stat facts {};
    if (stat(platform::nativePath(path).c_str(), &facts) != 0)
        return FALSE;
    status = {facts.st_mtime, uint64_t(facts.st_size)};
    return TRUE;
}

BOOL CFile::Open(LPCWSTR path, UINT flags) {
    Close();
    const bool writes = flags & (modeWrite | modeReadWrite);
    // modeNoTruncate counts only together with modeCreate; without modeCreate a missing file is an
    // error.
    const int creation = !(flags & modeCreate) ? 0 : flags & modeNoTruncate ? O_CREAT : O_CREAT | O_TRUNC;
    const int file =
        open(platform::nativePath(path).c_str(), (writes ? O_RDWR : O_RDONLY) | creation | O_CLOEXEC, 0666);
    // Neither mode creates or empties anything, as open has already settled that.
    m_pStream = file < 0 ? nullptr : fdopen(file, writes ? "r+b" : "rb");
    return m_pStream != nullptr;
}

UINT CFile::Read(void* bytes, UINT count) {
    return m_pStream ? UINT(std::fread(bytes, 1, count, m_pStream)) : 0;
}

BOOL CFile::Write(const void* bytes, UINT count) {
    // Flushed each time, so that a full disk shows up here and not at closing.
    return m_pStream && std::fwrite(bytes, 1, count, m_pStream) == count && std::fflush(m_pStream) == 0;
}

void CFile::SeekToEnd() {
    if (m_pStream)
        std::fseek(m_pStream, 0, SEEK_END);
}

void CFile::Close() {
    if (m_pStream)
        std::fclose(std::exchange(m_pStream, nullptr));
}
