// Opening files, programs and addresses the way the desktop does, and what it shows for a file.
#pragma once

#include "platform/core/Types.h"

#include <string>

namespace platform {

struct Launch {
    std::u16string verb; // "open", "edit", "print"
    std::u16string file; // a document, a program or an address
    std::u16string arguments;
    std::u16string folder;
    HWND owner = nullptr;
    int show = 0;
};

// Opens the file or address. The default one starts programs directly and hands everything else to the
// desktop; no command shell reads any of it.
class Launcher {
public:
    virtual ~Launcher() = default;
    // On success `process` is a handle to what was started: it can be waited for and closed; it stays null
    // where there is nothing to wait for.
    virtual bool launch(const Launch& launch, HANDLE& process) = 0;
};
// Null restores the default. Returns the previous launcher, null for the default.
Launcher* setLauncher(Launcher* launcher);

} // namespace platform

struct SHELLEXECUTEINFOW {
    DWORD cbSize;
    DWORD fMask;
    HWND hwnd;
    LPCWSTR lpVerb;
    LPCWSTR lpFile;
    LPCWSTR lpParameters;
    LPCWSTR lpDirectory;
    int nShow;
    HINSTANCE hInstApp;
    void* lpIDList;
    LPCWSTR lpClass;
    HKEY hkeyClass;
    DWORD dwHotKey;
    HANDLE hIcon;
    HANDLE hProcess; // with SEE_MASK_NOCLOSEPROCESS
};
using SHELLEXECUTEINFO = SHELLEXECUTEINFOW;
inline constexpr DWORD SEE_MASK_NOCLOSEPROCESS = 0x40;
inline constexpr DWORD SEE_MASK_FLAG_NO_UI = 0x400;

BOOL ShellExecuteExW(SHELLEXECUTEINFOW* request);
inline BOOL ShellExecuteEx(SHELLEXECUTEINFOW* request) { return ShellExecuteExW(request); }
// Above 32 when it worked.
HINSTANCE ShellExecuteW(HWND owner, LPCWSTR verb, LPCWSTR file, LPCWSTR arguments, LPCWSTR folder, int show);
inline HINSTANCE ShellExecute(HWND owner, LPCWSTR verb, LPCWSTR file, LPCWSTR arguments, LPCWSTR folder,
                              int show) {
    return ShellExecuteW(owner, verb, file, arguments, folder, show);
}

// Whether opening the file would start it as a program, also through a link. `type` is always 0.
BOOL GetBinaryTypeW(LPCWSTR path, DWORD* type);
inline BOOL GetBinaryType(LPCWSTR path, DWORD* type) { return GetBinaryTypeW(path, type); }

struct SHFILEINFOW {
    HICON hIcon;
    int iIcon;
    DWORD dwAttributes;
    WCHAR szDisplayName[260];
    WCHAR szTypeName[80];
};
using SHFILEINFO = SHFILEINFOW;
inline constexpr UINT SHGFI_SMALLICON = 0x1, SHGFI_USEFILEATTRIBUTES = 0x10, SHGFI_ICON = 0x100,
                      SHGFI_DISPLAYNAME = 0x200, SHGFI_TYPENAME = 0x400;
// 0 when there is no such file. Icons are small ones.
DWORD_PTR SHGetFileInfoW(LPCWSTR path, DWORD attributes, SHFILEINFOW* info, UINT size, UINT flags);
inline DWORD_PTR SHGetFileInfo(LPCWSTR path, DWORD attributes, SHFILEINFOW* info, UINT size, UINT flags) {
    return SHGetFileInfoW(path, attributes, info, size, flags);
}

// Completes what the user typed as an address ("www.example.org") to one with a protocol. S_FALSE when it is
// complete already, and `result` is null then; else the caller frees it with CoTaskMemFree.
inline constexpr DWORD TRANSLATEURL_FL_GUESS_PROTOCOL = 1;
inline constexpr DWORD TRANSLATEURL_FL_USE_DEFAULT_PROTOCOL = 2;
HRESULT TranslateURLW(LPCWSTR url, DWORD flags, LPWSTR* result);
inline HRESULT TranslateURL(LPCWSTR url, DWORD flags, LPWSTR* result) {
    return TranslateURLW(url, flags, result);
}
