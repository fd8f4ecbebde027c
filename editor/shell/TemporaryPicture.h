// The bitmap file in which a picture goes to another program. It lies in a new folder that only this user can
// enter, and goes with that folder.
#pragma once

#include "frame/control/Platform.h"
#include "platform/core/Text.h"

class CTemporaryPicture {
public:
    CTemporaryPicture();
    ~CTemporaryPicture();
    CTemporaryPicture(const CTemporaryPicture&) = delete;
    CTemporaryPicture& operator=(const CTemporaryPicture&) = delete;

    const CString& GetFolder() const { return m_strFolder; } // empty when none could be made
    const CString& GetPath() const { return m_strPath; }
    void Keep(bool bKeep) { m_bKept = bKeep; } // beyond this object's life

    void SetKnown(); // what the file holds now is nothing new
    bool HasNewVersion() const { return IsNew(GetStamp()); }
    // TRUE once for each version, when it isn't being written any more: two calls in a row find the same
    // then.
    bool TakeNewVersion();

private:
    ground::FileStamp GetStamp() const { return ground::stampOf(LPCWSTR(m_strPath)); }
    bool IsNew(const ground::FileStamp& stamp) const { return stamp && stamp != m_known; }

    CString m_strFolder, m_strPath;
    bool m_bKept = false;
    ground::FileStamp m_seen, m_known;
};
