#include "frame/customise/GroupToolBar.h"

void CGroupToolBar::UpdateButtons() {
    if (m_pDockSite)
        m_pDockSite->SendMessage(WM_IDLEUPDATECMDUI, TRUE);
}

void CGroupToolBar::DockControlBar(CTearOffToolBar* pBar, RECT rect) {
    CTearOffToolBar::DockControlBar(pBar, rect);
    UpdateButtons();
}

void CGroupToolBar::FloatControlBar(CPoint point, DWORD dwStyle) {
    CTearOffToolBar::FloatControlBar(point, dwStyle);
    if (m_pDockSite)
        m_pDockSite->RecalcLayout();
}

void CGroupToolBar::ShowPopup(CPoint point, BOOL bShow) {
    CTearOffToolBar::ShowPopup(point, bShow);
    if (bShow)
        UpdateButtons();
}

BEGIN_MESSAGE_MAP(CGroupMiniDockFrameWnd, CTearOffMiniDockFrameWnd)
ON_WM_CLOSE()
END_MESSAGE_MAP()

void CGroupMiniDockFrameWnd::OnClose() {
    if (auto* pBar = DYNAMIC_DOWNCAST(CControlBar, GetOwner()))
        ShowControlBar(pBar, FALSE, FALSE);
}
