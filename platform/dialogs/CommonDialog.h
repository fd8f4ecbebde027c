// The dialogs that every program shares: open and save a file, choose a colour, print.
#pragma once

#include "platform/core/Types.h"

#include <string>

using LPOFNHOOKPROC = UINT_PTR (*)(HWND, UINT, WPARAM, LPARAM);

struct OPENFILENAMEW {
    DWORD lStructSize;
    HWND hwndOwner;
    HINSTANCE hInstance;
    LPCWSTR
    lpstrFilter; // pairs of text and patterns ("*.png;*.bmp"), each terminated by a null, two at the end
    LPWSTR lpstrCustomFilter;
    DWORD nMaxCustFilter;
    DWORD nFilterIndex; // from 1
    LPWSTR lpstrFile;   // the name to start with, then the one chosen
    DWORD nMaxFile;
    LPWSTR lpstrFileTitle;
    DWORD nMaxFileTitle;
    LPCWSTR lpstrInitialDir;
    LPCWSTR lpstrTitle;
    DWORD Flags;
    WORD nFileOffset;
    WORD nFileExtension;
    LPCWSTR lpstrDefExt;
    LPARAM lCustData;
    LPOFNHOOKPROC lpfnHook;
    LPCWSTR lpTemplateName;
    void* pvReserved;
    DWORD dwReserved;
    DWORD FlagsEx;
};
using OPENFILENAME = OPENFILENAMEW;
inline constexpr DWORD OFN_READONLY = 0x1, OFN_OVERWRITEPROMPT = 0x2, OFN_HIDEREADONLY = 0x4,
                       OFN_NOCHANGEDIR = 0x8, OFN_ENABLEHOOK = 0x20, OFN_ALLOWMULTISELECT = 0x200,
                       OFN_EXTENSIONDIFFERENT = 0x400, OFN_PATHMUSTEXIST = 0x800, OFN_FILEMUSTEXIST = 0x1000,
                       OFN_EXPLORER = 0x80000;

// FALSE when the user cancelled or the buffer is too small (see CommDlgExtendedError).
BOOL GetOpenFileNameW(OPENFILENAMEW* request);
inline BOOL GetOpenFileName(OPENFILENAMEW* request) { return GetOpenFileNameW(request); }
BOOL GetSaveFileNameW(OPENFILENAMEW* request);
inline BOOL GetSaveFileName(OPENFILENAMEW* request) { return GetSaveFileNameW(request); }

struct CHOOSECOLORW {
    DWORD lStructSize;
    HWND hwndOwner;
    HWND hInstance;
    COLORREF rgbResult;
    COLORREF* lpCustColors; // 16, kept by the caller
    DWORD Flags;
    LPARAM lCustData;
    LPOFNHOOKPROC lpfnHook;
    LPCWSTR lpTemplateName;
};
using CHOOSECOLOR = CHOOSECOLORW;
inline constexpr DWORD CC_RGBINIT = 0x1, CC_FULLOPEN = 0x2, CC_PREVENTFULLOPEN = 0x4, CC_SHOWHELP = 0x8,
                       CC_SOLIDCOLOR = 0x80, CC_ANYCOLOR = 0x100;
BOOL ChooseColorW(CHOOSECOLORW* request);
inline BOOL ChooseColor(CHOOSECOLORW* request) { return ChooseColorW(request); }

// Names of a printer, as they lie in the global memory of `hDevNames`: offsets in characters from its start.
struct DEVNAMES {
    WORD wDriverOffset;
    WORD wDeviceOffset;
    WORD wOutputOffset;
    WORD wDefault; // 1: the default printer
};
struct PRINTDLGW {
    DWORD lStructSize;
    HWND hwndOwner;
    HGLOBAL hDevMode;
    HGLOBAL hDevNames;
    HDC hDC;
    DWORD Flags;
    WORD nFromPage;
    WORD nToPage;
    WORD nMinPage;
    WORD nMaxPage;
    WORD nCopies;
    HINSTANCE hInstance;
    LPARAM lCustData;
    LPOFNHOOKPROC lpfnPrintHook;
    LPOFNHOOKPROC lpfnSetupHook;
    LPCWSTR lpPrintTemplateName;
    LPCWSTR lpSetupTemplateName;
    HGLOBAL hPrintTemplate;
    HGLOBAL hSetupTemplate;
};
using PRINTDLG = PRINTDLGW;
inline constexpr DWORD PD_ALLPAGES = 0x0, PD_SELECTION = 0x1, PD_PAGENUMS = 0x2, PD_NOSELECTION = 0x4,
                       PD_NOPAGENUMS = 0x8, PD_COLLATE = 0x10, PD_PRINTTOFILE = 0x20, PD_NOWARNING = 0x80,
                       PD_RETURNDC = 0x100, PD_RETURNDEFAULT = 0x400, PD_SHOWHELP = 0x800,
                       PD_USEDEVMODECOPIES = 0x40000, PD_HIDEPRINTTOFILE = 0x100000;
// With PD_RETURNDEFAULT nothing is shown and the default printer is returned. Without any printer the dialog
// opens all the same; OK then gives no device context.
BOOL PrintDlgW(PRINTDLGW* request);
inline BOOL PrintDlg(PRINTDLGW* request) { return PrintDlgW(request); }

namespace platform {
// The names of one of the machine's printers as `hDevNames` has them; null for any other name.
HGLOBAL printerNames(const std::u16string& printer);
// The folder that the dialogs for files open in when the request names none.
std::u16string fileDialogFolder();
} // namespace platform

inline constexpr DWORD FNERR_BUFFERTOOSMALL = 0x3003;
inline constexpr DWORD PDERR_NODEFAULTPRN = 0x1008;
DWORD CommDlgExtendedError(); // 0 when the user cancelled
