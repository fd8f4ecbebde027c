/*
 * Makes a folder with a random name for one bitmap, watches the file for changes by its stamp, and
 * removes the folder at the end unless told to keep it. SetKnown marks the present content as old,
 * and TakeNewVersion then reports later ones.
 */
#include "editor/shell/TemporaryPicture.h"

#include <filesystem>
#include <random>

namespace fs = std::filesystem;

static fs::path NativePath(const CString& strPath) { return ground::nativePath(LPCWSTR(strPath)); }

CTemporaryPicture::CTemporaryPicture() {
    WCHAR szTemp[MAX_PATH] = {};
    GetTempPath(MAX_PATH, szTemp);
    CString strFolder;
    strFolder.Format(u"%spicture-%08x/", szTemp, std::random_device()());
    std::error_code error;
    // Also false when the folder exists already, so one made by somebody else is never taken over.
    // Both paths then stay empty, and the destructor has nothing to remove.
    if (!fs::create_directory(NativePath(strFolder), error))
        return;
    fs::permissions(NativePath(strFolder), fs::perms::owner_all, error);
    m_strFolder = strFolder;
    m_strPath = strFolder + u"image.bmp";
}

CTemporaryPicture::~CTemporaryPicture() {
    if (std::error_code error; !m_strFolder.IsEmpty() && !m_bKept)
        fs::remove_all(NativePath(m_strFolder), error);
}

// It is dated back: a quick program may need less time than the clock of files takes from tick to tick.
void CTemporaryPicture::SetKnown() {
    const fs::path file = NativePath(m_strPath);
    std::error_code error;
    if (const auto written = fs::last_write_time(file, error); !error)
        fs::last_write_time(file, written - std::chrono::seconds(1), error);
    // Read after the dating back, or that change itself would pass for a new version.
    m_known = m_seen = GetStamp();
}

bool CTemporaryPicture::TakeNewVersion() {
    const ground::FileStamp now = GetStamp();
    // The first call after a change only notes the stamp. If the next finds the same, the version
    // is taken and becomes the known one, so a third call returns false.
    if (now != std::exchange(m_seen, now) || !IsNew(now))
        return false;
    m_known = now;
    return true;
}
