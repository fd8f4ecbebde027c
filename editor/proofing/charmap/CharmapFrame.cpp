#include "editor/proofing/charmap/CharmapFrame.h"

#include "editor/proofing/ToolHelpers.h"
#include "editor/proofing/charmap/ResourceIds.h"

namespace {

class CNoEffectDockContext : public CDockContext {
public:
    using CDockContext::CDockContext;
    void StartDrag(CPoint point) override {}
    void StartResize(int nHitTest, CPoint point) override {}
    void ToggleDocking() override {}
};

} // namespace

BOOL CCharmapFrame::Create(CWnd* pParent, const CRect& rect, CCharMapBar& bar, DWORD dwBorders) {
    constexpr DWORD dwChild = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN;
    if (!CFrameWnd::Create(nullptr, nullptr, dwChild, rect, pParent))
        return FALSE;
    ModifyStyleEx(WS_EX_CLIENTEDGE, 0, SWP_FRAMECHANGED);
    if (!bar.Create(this, IDD_CHARMAPBAR, dwChild | CBRS_TOP | CBRS_FLYBY, IDD_CHARMAPBAR)) {
        DestroyWindow();
        return FALSE;
    }
    m_pBar = &bar;
    EnableDocking(CBRS_ALIGN_TOP);
    bar.EnableDocking(CBRS_ALIGN_TOP);
    delete std::exchange(bar.m_pDockContext, new CNoEffectDockContext(&bar));
    DockControlBar(&bar, AFX_IDW_DOCKBAR_TOP);
    bar.SetBarStyle((bar.GetBarStyle() & ~CBRS_BORDER_ANY) | dwBorders);
    bar.m_pDockBar->SetBarStyle(bar.m_pDockBar->GetBarStyle() & ~CBRS_BORDER_ANY);
    RecalcLayout();
    return TRUE;
}

int CCharmapFrame::GetBarHeight() const { return m_pBar->CalcDynamicLayout(-1, LM_HORZ | LM_HORZDOCK).cy; }

CRect CCharmapFrame::FitRows(const CRect& rect) {
    MoveWindow(rect, FALSE);
    int nRows = 0;
    for (int nFormerHeight = 0;; nFormerHeight = GetBarHeight()) {
        ++nRows;
        m_pBar->AdviseSize(0, nRows, 0, nRows);
        if (GetBarHeight() >= rect.Height() || GetBarHeight() <= nFormerHeight)
            break;
    }
    m_pBar->AdviseSize(0, nRows - 1, 0, nRows - 1);
    return ShrinkToBar();
}

CRect CCharmapFrame::ShrinkToBar() {
    CRect rect = GetChildRect(*this);
    rect.bottom = rect.top + GetBarHeight();
    MoveWindow(rect);
    return rect;
}
