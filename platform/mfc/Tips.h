// What windows remember while the pointer moves over their tools. A tool is found by `CWnd::OnToolHitTest`;
// the text it gives is memory from malloc for the caller to free, unless it is LPSTR_TEXTCALLBACK.
#pragma once

#include "platform/mfc/Wnd.h"

struct AFX_MODULE_THREAD_STATE {
    INT_PTR m_nLastHit = -1; // the tool whose tip was prepared last, and its window
    HWND m_hLastHit = nullptr;
    INT_PTR m_nLastStatus = -1; // the tool whose prompt is shown, and its bar
    HWND m_hLastStatus = nullptr;
};
AFX_MODULE_THREAD_STATE* AfxGetModuleThreadState(); // of the calling thread

namespace platform {

// Frees the text that a hit test gave, if it is the caller's.
void freeToolText(TOOLINFO& tool);

// Puts a text into a request of a tip, wide or narrow as the request asks; what doesn't fit is cut off.
void answerToolText(NMHDR* request, const CString& text);
CString toolText(const NMHDR* request); // what stands in it now
// The command that a request is about: the id of the tool or of the window that is the tool.
UINT toolCommand(const NMHDR* request);

} // namespace platform
