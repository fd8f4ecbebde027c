/*
 * A message to a tool bar first reaches WindowProc, which switches MFC to this library's module
 * state and then lets the message map dispatch it. The two text handlers share one source, the
 * title of the bar's command group, and look it up again at each request, so the length reported
 * and the text copied agree. Destruction and help requests are passed on to the image frame, if
 * there is one.
 */
#include "controls/imageviewer/ImageToolBar.h"

#include "controls/imageviewer/ImageFrame.h"
#include "platform/mfc/App.h"

IMPLEMENT_DYNAMIC(CIVCToolBar, CTearOffToolBar)

BEGIN_MESSAGE_MAP(CIVCToolBar, CTearOffToolBar)
ON_WM_DESTROY()
ON_MESSAGE(WM_HELPHITTEST, &CIVCToolBar::OnHelpHitTest)
ON_MESSAGE(WM_GETTEXT, &CIVCToolBar::OnGetText)
ON_MESSAGE(WM_GETTEXTLENGTH, &CIVCToolBar::OnGetTextLength)
END_MESSAGE_MAP()

// Titles and tips come from this library, whoever asks.
LRESULT CIVCToolBar::WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    return CTearOffToolBar::WindowProc(nMessage, wParam, lParam);
}

void CIVCToolBar::OnDestroy() {
    // The cast gives null for a bar without a dock site or with one of another class; then nothing
    // is saved.
    if (auto* frame = DYNAMIC_DOWNCAST(CImageFrame, m_pDockSite))
        frame->SaveBars();
    CTearOffToolBar::OnDestroy();
}

LRESULT CIVCToolBar::OnGetText(WPARAM nMaxCount, LPARAM pszBuffer) {
    // With no room at all, length would be -1 below and the terminator would land in front of the
    // buffer.
    if (nMaxCount == 0)
        return 0;
    const CString title = GetCommandTitle(m_nGroupID);
    // One place is kept for the terminator: a title of 12 characters with nMaxCount 10 gives 9
    // characters, a zero at buffer[9] and the result 9.
    const int length = std::min(title.GetLength(), int(nMaxCount) - 1);
    auto* buffer = reinterpret_cast<LPWSTR>(pszBuffer);
    std::copy_n(title.GetString(), length, buffer);
    buffer[length] = 0;
    return length;
}

LRESULT CIVCToolBar::OnGetTextLength(WPARAM, LPARAM) { return GetCommandTitle(m_nGroupID).GetLength(); }

LRESULT CIVCToolBar::OnHelpHitTest(WPARAM wParam, LPARAM lParam) {
    const auto hit = CTearOffToolBar::OnHelpHitTest(wParam, lParam);
    const auto* frame = DYNAMIC_DOWNCAST(CImageFrame, GetOwner());
    return frame ? frame->GetHelpID(LOWORD(uint64_t(hit))) : -1;
}

IMPLEMENT_DYNCREATE(CIVCMiniDockFrameWnd, CTearOffMiniDockFrameWnd)
