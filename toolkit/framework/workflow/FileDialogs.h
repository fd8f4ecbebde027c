// Asking the user for files: for the steps of a run, and as the framework's two file dialogs.
#pragma once

#include "toolkit/framework/Dialogs.h"

#include <string>
#include <vector>

namespace HM {

struct FileQuestion {
    HWND owner = nullptr;
    bool saving = false;
    std::u16string title = {};
    std::u16string filter = {}; // "text|patterns|text|patterns|"
    size_t chosenFilter = 0;    // in and out
    std::u16string folder = {}, name = {};
    std::u16string extension = {}; // for names typed without one; without its dot
    DWORD flags = 0;               // OFN_
};
// None when the user cancels.
std::vector<std::u16string> askForFiles(FileQuestion& question);

// These return an empty path when the user cancels.
std::u16string askForFile(FileQuestion& question);
std::u16string askForWorkflowFile(FileQuestion question); // supplies filter and extension
// `converter` is the one offered first, and becomes the one that fits the user's choice.
std::u16string askForExportFile(HWND owner, const std::u16string& name, std::u16string& converter);
std::u16string askForDocumentFile(HWND owner, bool saving, const std::u16string& path);
inline constexpr WCHAR DOCUMENT_EXTENSION[] = u".kwy";
// The name of its file, without that extension. Whatever else follows a point belongs to the name.
std::u16string documentTitle(const std::u16string& path);

// Whether the path ends in a file's name, not in a folder's separator, "." or "..".
bool namesFile(std::u16string_view path);

// A name that is safe as a file's name: no separators, not hidden.
std::u16string fileNameFor(std::u16string name);

CComPtr<_IFileDlg> makeFileDialog();
CComPtr<_IImportDlg> makeImportDialog();

} // namespace HM
