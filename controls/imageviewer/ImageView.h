// The image of the active page with its zones, in the middle of the image frame.
#pragma once

#include "controls/imageviewer/ImageCommands.h"
#include "platform/mfc/View.h"

#include <array>

class CImageView : public CScrollView {
    DECLARE_DYNCREATE(CImageView)
public:
    BOOL m_bMenuVisible = TRUE; // whether there is a context menu

    // What a group holds in the context menu. FALSE when `iGroup` is no group.
    BOOL SetMenuGroup(int iGroup, const CCommandItems& items);

    void OnDraw(CDC* pDC) override;

protected:
    afx_msg void OnContextMenu(CWnd* pWnd, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    using CMenuGroup = std::vector<UINT>; // commands, groups, and -1 for separators
    void MakeMenuTree(const CMenu& texts, CMenu& menu, const CMenuGroup& group);

    std::array<CMenuGroup, IMAGE_GROUP_COUNT> m_aMenuGroups;
    std::array<bool, IMAGE_GROUP_COUNT> m_aInMenu{}; // groups that MakeMenuTree is inside of
};
