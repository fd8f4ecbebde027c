// From the host's groups to the buttons on the tool bars.
#include "controls/imageviewer/ImageFrame.h"

#include "frame/control/ScopedValue.h"
#include "frame/control/TraceScope.h"
#include "frame/customise/CommandBars.h"
#include "platform/mfc/App.h"

namespace {
constexpr LogChannel traceChannel = LogChannel::ImageViewer;
}

void CImageFrame::SetToolGroup(int iGroup, const CCommandItems& buttons) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ImageFrame.SetToolGroup: <iGroup = ", iGroup, ">");
    // Without a window the group is only kept; OnCreate builds the bars from it later.
    if (m_toolGroups.SetGroup(UINT(iGroup), buttons) && m_hWnd)
        RebuildBars();
}

void CImageFrame::SetLargeButton(bool bLarge) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ImageFrame.SetLargeButton: <bLarge = ", bLarge, ">");
    if (std::exchange(m_bLargeButtons, bLarge) == bLarge || !m_hWnd)
        return;
    const CLifeGuard guard(this);
    CTearOffDockState state;
    // Rebuilding empties and hides bars, so their arrangement is taken before and put back
    // afterwards, provided that the frame still exists.
    GetDockState(state);
    RebuildBars();
    if (guard.IsAlive())
        SetDockState(state);
}

void CImageFrame::RebuildBars() {
    const CLifeGuard guard(this);
    {
        // While this is set, RecalcLayout returns at once, so the many changes to the bars cause
        // no layout each. The block ends before the call below, which would otherwise do nothing
        // either.
        const CScopedValue rebuilding(m_bRebuilding, true);
        SetBars(MakeTree());
    }
    RecalcLayout();
}

CCommandTree CImageFrame::MakeTree() const {
    TRACE_MESSAGE(Detail, "ImageFrame.MakeTree.");
    // Admits groups and commands with a picture; SetBar can't place others.
    return m_toolGroups.MakeTree(
        [this](UINT nID) { return m_toolGroups.IsGroup(nID) || m_mapButtons.contains(nID); });
}

void CImageFrame::SetBars(const CCommandTree& tree) {
    TRACE_MESSAGE(Detail, "ImageFrame.SetBars.");
    CIVCToolBar& main = m_aBars[0];
    // An empty bar is hidden, although the user has not hidden it.
    const bool visible = main.GetCount() > 0 ? main.IsVisible() : m_bToolbarEnabled;
    for (CIVCToolBar& bar : m_aBars)
        ResetBar(&bar);
    // The main bar stays hidden while it is filled; its former visibility returns below if it has
    // got buttons.
    main.ShowBar(FALSE);
    SetBar(tree, &main);
    for (CIVCToolBar& bar : m_aBars)
        HideUnusedBar(&bar);
    main.ShowBar(visible && main.GetCount() > 0);
    // Posted, so the states of the new buttons are fetched only after the current call has
    // returned to the message loop.
    main.PostMessage(WM_IDLEUPDATECMDUI, TRUE);
}

void CImageFrame::SetBar(const CCommandTree& buttons, CIVCToolBar* pBar) {
    TRACE_MESSAGE(Detail, "ImageFrame.SetBar.");
    const auto barOf = [this](UINT nGroupID) -> CTearOffToolBar& {
        return m_aBars[nGroupID - ID_IVC_GRP_FIRST];
    };
    // at() throws for a command without an entry; the condition in MakeTree keeps such commands
    // out of the tree.
    const auto bitmapOf = [this](UINT nID) { return m_mapButtons.at(nID).nImage; };
    FillCommandBar(*pBar, buttons, {barOf, bitmapOf});
}

void CImageFrame::ResetBar(CIVCToolBar* pBar) {
    TRACE_MESSAGE(Detail, "ImageFrame.ResetBar.");
    EmptyCommandBar(*pBar);
    pBar->SetLargeButtons(m_bLargeButtons);
}

void CImageFrame::HideUnusedBar(CIVCToolBar* pBar) {
    TRACE_MESSAGE(Detail, "ImageFrame.HideUnusedBar.");
    // For an empty bar the toggle always means hiding.
    if (pBar->GetCount() == 0 && pBar->IsVisible())
        OnBarCheck(UINT(pBar->GetDlgCtrlID()));
}
