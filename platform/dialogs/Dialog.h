// Dialogs: windows made from a template, with their own keyboard handling (Tab, arrows, Enter, Escape,
// mnemonics).
#pragma once

#include "platform/core/Templates.h"
#include "platform/core/Types.h"
#include "platform/user/Procedure.h"
#include "platform/user/Queue.h"
#include "platform/user/TabOrder.h"

#include <functional>

inline constexpr int IDOK = 1, IDCANCEL = 2, IDABORT = 3, IDRETRY = 4, IDIGNORE = 5, IDYES = 6, IDNO = 7,
                     IDCLOSE = 8, IDHELP = 9, IDC_STATIC = -1;

inline constexpr DWORD DS_ABSALIGN = 0x0001, DS_SYSMODAL = 0x0002, DS_3DLOOK = 0x0004, DS_FIXEDSYS = 0x0008,
                       DS_NOFAILCREATE = 0x0010, DS_LOCALEDIT = 0x0020, DS_SETFONT = 0x0040,
                       DS_MODALFRAME = 0x0080, DS_NOIDLEMSG = 0x0100, DS_SETFOREGROUND = 0x0200,
                       DS_CONTROL = 0x0400, DS_CENTER = 0x0800, DS_CENTERMOUSE = 0x1000,
                       DS_CONTEXTHELP = 0x2000, DS_SHELLFONT = DS_SETFONT | DS_FIXEDSYS;

inline constexpr UINT DM_GETDEFID = 0x0400, DM_SETDEFID = 0x0401, DM_REPOSITION = 0x0402;
inline constexpr WORD DC_HASDEFID = 0x534B;

// For Get/SetWindowLongPtr.
inline constexpr int DWLP_MSGRESULT = 0, DWLP_DLGPROC = int(sizeof(LRESULT)),
                     DWLP_USER = int(2 * sizeof(LRESULT));
inline constexpr int DLGWINDOWEXTRA = int(4 * sizeof(LRESULT));
inline constexpr LPCWSTR WC_DIALOG = u"#32770";

// Plain functions or tokens made by `platform::bind`.
using DLGPROC = INT_PTR (*)(HWND, UINT, WPARAM, LPARAM);

HWND CreateDialogParamW(HINSTANCE module, LPCWSTR name, HWND owner, DLGPROC procedure, LPARAM parameter);
INT_PTR DialogBoxParamW(HINSTANCE module, LPCWSTR name, HWND owner, DLGPROC procedure, LPARAM parameter);
inline HWND CreateDialog(HINSTANCE module, LPCWSTR name, HWND owner, DLGPROC procedure) {
    return CreateDialogParamW(module, name, owner, procedure, 0);
}
// Hides the dialog; its loop destroys it afterwards.
BOOL EndDialog(HWND dialog, INT_PTR result);
// FALSE for messages of windows outside the dialog.
BOOL IsDialogMessageW(HWND dialog, MSG* message);
inline BOOL IsDialogMessage(HWND dialog, MSG* message) { return IsDialogMessageW(dialog, message); }
LRESULT DefDlgProcW(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);

HWND GetDlgItem(HWND dialog, int id);
BOOL SetDlgItemTextW(HWND dialog, int id, LPCWSTR text);
UINT GetDlgItemTextW(HWND dialog, int id, LPWSTR text, int size);
inline BOOL SetDlgItemText(HWND dialog, int id, LPCWSTR text) { return SetDlgItemTextW(dialog, id, text); }
BOOL SetDlgItemInt(HWND dialog, int id, UINT value, BOOL isSigned);
// Blanks around the number are allowed, nothing else; `translated` says whether there was one.
UINT GetDlgItemInt(HWND dialog, int id, BOOL* translated, BOOL isSigned);
LRESULT SendDlgItemMessageW(HWND dialog, int id, UINT message, WPARAM wParam, LPARAM lParam);
inline LRESULT SendDlgItemMessage(HWND dialog, int id, UINT message, WPARAM wParam, LPARAM lParam) {
    return SendDlgItemMessageW(dialog, id, message, wParam, lParam);
}
BOOL CheckDlgButton(HWND dialog, int id, UINT check);
UINT IsDlgButtonChecked(HWND dialog, int id);
BOOL CheckRadioButton(HWND dialog, int first, int last, int checked);

BOOL MapDialogRect(HWND dialog, RECT* rectangle); // from dialog units to pixels

namespace platform {

// Makes the window hidden, then its controls, sends WM_INITDIALOG, and shows it when the template says so.
// The dialog is the first window that the call creates. Returns null when its creation was refused.
HWND createDialog(const DialogTemplate& description, HINSTANCE module, HWND owner, DLGPROC procedure,
                  LPARAM parameter);

// One modal run from beginning to end.
struct ModalDialog {
    HWND owner =
        nullptr; // its top-level window is disabled meanwhile, and enabled before the dialog is destroyed
    std::function<HWND()> create; // makes the dialog; it is shown if it isn't yet
    // Returns true when it has handled the message. If set, it replaces IsDialogMessageW.
    std::function<bool(MSG&)> translate;
    ModalLoop::Kind kind = ModalLoop::Kind::Dialog;
    int templateId = 0;
};
// Returns the value passed to EndDialog; -1 when the dialog couldn't be created or was destroyed from
// outside.
INT_PTR runModal(const ModalDialog& dialog);

// Keys that a dialog takes before IsDialogMessageW gives them their usual meaning.
void setDialogKeys(HWND dialog, std::function<bool(const MSG&)> keys);

// From dialog units, which are the same whatever the font.
SIZE dialogPixels(int width, int height);
SIZE dialogUnits(SIZE pixels); // the nearest ones

} // namespace platform
