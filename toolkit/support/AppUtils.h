// The programs installed on this computer that open files: their paths, the names by which people know them,
// and which of them opens what.
#pragma once

#include "platform/core/Text.h"
#include "platform/mfc/Object.h"

#include <string>
#include <vector>

class CAppUtils {
public:
    static BOOL GetFullAppExeNameList(CStringArray& paths); // replaces the array's contents
    // For an existing file that is not in the table, its name without extension; for a missing one, empty.
    static CString GetFriendlyAppName(LPCWSTR path);
    static CString GetTargetAppFromExtension(LPCWSTR extension); // ".bmp"; empty when no program opens it
};

namespace toolkit {

struct Program {
    std::u16string path;
    std::u16string name;                    // empty: not to be offered
    std::vector<std::u16string> extensions; // with their dots
};

// Replaces the table, which otherwise comes from the desktop's application entries: they are read again
// whenever the whole list is asked for.
void setPrograms(std::vector<Program> programs);
// The programs that the ".desktop" files of a folder describe, without those that need a terminal or take no
// file.
std::vector<Program> readDesktopEntries(const std::string& folder);

} // namespace toolkit
