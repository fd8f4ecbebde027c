// From the host's groups to the buttons on the tool bars.
#include "controls/imageviewer/ImageFrame.h"

#include "frame/control/TraceScope.h"
#include "platform/mfc/App.h"

namespace {
constexpr LogChannel traceChannel = LogChannel::ImageViewer;
constexpr int SEPARATOR_WIDTH = 6;
} // namespace

void CImageFrame::SetToolGroup(int iGroup, const CCommandItems& buttons) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ImageFrame.SetToolGroup: <iGroup = ", iGroup, ">");
    const int group = GetImageGroupIndex(UINT(iGroup));
    if (group < 0)
        return;
    std::vector<UINT>& commands = m_aGroups[size_t(group)];
    commands.clear();
    for (const CCommandItem& button : buttons) {
        m_mapToolEnabled[button.nID] = button.bEnabled;
        commands.push_back(button.nID);
    }
    if (m_hWnd)
        RebuildBars();
}

void CImageFrame::SetLargeButton(bool bLarge) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ImageFrame.SetLargeButton: <bLarge = ", bLarge, ">");
    if (std::exchange(m_bLargeButtons, bLarge) == bLarge || !m_hWnd)
        return;
    CTearOffDockState state;
    GetDockState(state);
    RebuildBars();
    SetDockState(state);
}

void CImageFrame::RebuildBars() {
    CButtonTree tree;
    MakeTree(tree, m_aGroups[0]);
    m_bRebuilding = true;
    SetBars(tree);
    m_bRebuilding = false;
    RecalcLayout();
}

void CImageFrame::MakeTree(CButtonTree& tree, const std::vector<UINT>& group) {
    TRACE_MESSAGE(Detail, "ImageFrame.MakeTree.");
    for (const UINT id : group) {
        BARBUTTON node{id, 0, {}};
        if (const int inner = GetImageGroupIndex(id); inner >= 0) {
            // A group that leads back to itself is left out there: the host may name any group in any other.
            bool& inside = m_aInTree[size_t(inner)];
            if (inner == 0 || inside)
                continue;
            inside = true;
            MakeTree(node.children, m_aGroups[size_t(inner)]);
            inside = false;
            if (node.children.empty())
                continue;
        } else if (const auto button = m_mapButtons.find(id); button != m_mapButtons.end()) {
            node.nImage = button->second.nImage;
        } else if (id != ID_IVC_SEPARATOR) {
            continue;
        }
        tree.push_back(std::move(node));
    }
}

void CImageFrame::SetBars(CButtonTree& tree) {
    TRACE_MESSAGE(Detail, "ImageFrame.SetBars.");
    CIVCToolBar& main = m_aBars[0];
    // While it is empty it is hidden, but nobody has hidden it.
    const bool visible = main.GetCount() > 0 ? main.IsVisible() : m_bToolbarEnabled;
    for (CIVCToolBar& bar : m_aBars)
        ResetBar(&bar);
    main.ShowBar(FALSE);
    SetBar(tree, &main);
    for (CIVCToolBar& bar : m_aBars)
        HideUnusedBar(&bar);
    main.ShowBar(visible && main.GetCount() > 0);
    main.PostMessage(WM_IDLEUPDATECMDUI, TRUE);
}

void CImageFrame::SetBar(CButtonTree& buttons, CIVCToolBar* pBar) {
    TRACE_MESSAGE(Detail, "ImageFrame.SetBar.");
    int image = 0, position = 0;
    for (BARBUTTON& node : buttons) {
        const int group = GetImageGroupIndex(node.nID);
        if (group >= 0 && !node.children.empty()) {
            CIVCToolBar& bar = m_aBars[size_t(group)];
            SetBar(node.children, &bar);
            pBar->DockControlBar(&bar, position);
            CRect place;
            pBar->GetItemRect(position, place);
            bar.m_pDockContext->m_uMRUDockID = UINT(pBar->GetDlgCtrlID());
            bar.m_pDockContext->m_rectMRUDockPos = place - CPoint(place.Width() / 2, place.Height() / 2);
        } else {
            TBBUTTON button{};
            button.fsState = TBSTATE_ENABLED;
            button.iString = -1;
            if (node.nID == ID_IVC_SEPARATOR) {
                button.fsStyle = TBSTYLE_SEP;
                button.iBitmap = SEPARATOR_WIDTH;
            } else {
                pBar->AddBitmap(AfxGetResourceHandle(), MAKEINTRESOURCE(int(node.nImage)),
                                MAKEINTRESOURCE(int(node.nImage + 1)));
                button.fsStyle = TBSTYLE_BUTTON;
                button.idCommand = int(node.nID);
                button.iBitmap = image++;
            }
            pBar->SendMessage(TB_ADDBUTTONSA, 1, reinterpret_cast<LPARAM>(&button));
        }
        ++position;
    }
    if (pBar->IsFloating())
        pBar->GetDockingFrame()->RecalcLayout();
}

void CImageFrame::ResetBar(CIVCToolBar* pBar) {
    TRACE_MESSAGE(Detail, "ImageFrame.ResetBar.");
    pBar->UndockControlBar();
    pBar->DeleteBitmaps();
    for (int count = pBar->GetCount(); count > 0; --count)
        pBar->SendMessage(TB_DELETEBUTTON, 0);
    pBar->SetLargeButtons(m_bLargeButtons);
}

void CImageFrame::HideUnusedBar(CIVCToolBar* pBar) {
    TRACE_MESSAGE(Detail, "ImageFrame.HideUnusedBar.");
    if (pBar->GetCount() == 0 && pBar->IsVisible())
        OnBarCheck(UINT(pBar->GetDlgCtrlID()));
}
