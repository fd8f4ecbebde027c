// Private window messages of the thumbnail view.
#pragma once

#include "platform/user/Message.h"

// From the view to its parent, the control's window.
inline constexpr UINT WM_TVC_SETHELP = 0x8064;    // wParam: whether it is context help, lParam: help id
inline constexpr UINT WM_TVC_ENTERMODAL = 0x8065; // the result 1 refuses the dialog
inline constexpr UINT WM_TVC_LEAVEMODAL = 0x8066;

// The document's events come as WM_APP + 200 and onwards, in the order of the view's event table, with the
// event in wParam. A window around the view may subclass it to see them; those marked * are sent for it
// alone.
enum : UINT {
    WM_TVC_ENDLOAD = WM_APP + 202,
    WM_TVC_ENDSAVE = WM_APP + 213,
    WM_TVC_ENDCLOSEDOC,   // *
    WM_TVC_SAVEDFILENAME, // * no event: wParam is the name of the saved file
    WM_TVC_SAVEKWYFILENAME,
    WM_TVC_SETWINDOWHANDLE, // no event: wParam is the window that gets WM_TVC_WFAOPBEGIN
    WM_TVC_WFAOPBEGIN,      // sent to that window before a step in which the user works on zones or text
    WM_TVC_WFPROCEND,       // *
    WM_TVC_WFSOPE,          // *
    WM_TVC_PAGESPASTED,
};
