// Private window messages of the thumbnail view.
#pragma once

#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/Window.h"

// From the view to its parent, the control's window.
inline constexpr UINT WM_TVC_SETHELP = 0x8064;    // wParam: whether it is context help, lParam: help id
inline constexpr UINT WM_TVC_ENTERMODAL = 0x8065; // the answer 1 forbids the dialog
inline constexpr UINT WM_TVC_LEAVEMODAL = 0x8066;

// To the view. wParam: the index of the page to show, lParam: whether to prepare it even if it is shown
// already.
inline constexpr UINT WM_SETVIEWINGPAGE = WM_USER + 1005;

// Events of the document, with the event in wParam. A window around the view may subclass it to see them;
// those marked * are sent for it alone.
enum : UINT {
    WM_TVC_NEWDOC = WM_APP + 200,
    WM_TVC_BEGINLOAD,
    WM_TVC_ENDLOAD,
    WM_TVC_BEGINCLOSEDOC,
    WM_TVC_NEWPAGE,
    WM_TVC_REMOVEPAGE,
    WM_TVC_REMOVEPAGES,
    WM_TVC_MOVEPAGES,
    WM_TVC_ACTPCHANGED,
    WM_TVC_PSCHANGED,
    WM_TVC_PIMAGECHANGED,
    WM_TVC_IMGPREPROC,
    WM_TVC_THUMBIMGCHANGED,
    WM_TVC_ENDSAVE,
    WM_TVC_ENDCLOSEDOC,   // *
    WM_TVC_SAVEDFILENAME, // * no event: wParam is the name of the saved file
    WM_TVC_SAVEKWYFILENAME,
    WM_TVC_SETWINDOWHANDLE, // no event: wParam is the window that gets WM_TVC_WFAOPBEGIN
    WM_TVC_WFAOPBEGIN,      // sent to that window before a step in which the user works on zones or text
    WM_TVC_WFPROCEND,       // *
    WM_TVC_WFSOPE,          // *
    WM_TVC_PAGESPASTED,     // no event: another kind of page view has pasted pages
};

// Tells the host, through the parent of `view`, that a dialog opens, and at the end of the scope that it has
// gone; the focus is back then. The host may refuse the dialog.
class CModalNotice {
public:
    explicit CModalNotice(HWND view)
        : parent(GetParent(view)), focus(GetFocus()),
          allowed(!parent || !SendMessageW(parent, WM_TVC_ENTERMODAL, 0, 0)) {}
    ~CModalNotice() {
        if (!allowed)
            return;
        if (IsWindow(focus))
            SetFocus(focus);
        if (IsWindow(parent))
            SendMessageW(parent, WM_TVC_LEAVEMODAL, 0, 0);
    }
    CModalNotice(const CModalNotice&) = delete;
    CModalNotice& operator=(const CModalNotice&) = delete;

    bool IsAllowed() const { return allowed; }

private:
    const HWND parent;
    const HWND focus;
    const bool allowed;
};
