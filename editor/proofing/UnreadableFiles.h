// Training files and dictionaries that the editor was told to use and could not read. The person is told once
// about each, although the editor tries them again for every page.
#pragma once

#include "platform/core/Text.h"

#include <deque>
#include <map>
#include <optional>

class CUnreadableFiles {
public:
    struct NOTICE {
        UINT nIDText; // one for each kind of file
        CString strFile;
    };

    // Records the outcome of reading a file. Returns true when that leaves a new notice to be shown.
    bool Note(UINT nIDText, const CString& strFile, bool bRead);
    std::optional<NOTICE> TakeNotice();

private:
    std::map<UINT, CString> m_refused; // of each kind, the file named last, if it could not be read
    std::deque<NOTICE> m_notices;
};
