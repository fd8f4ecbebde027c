// Holds the source, process and target buttons with their boxes. While one of these steps runs alone, the
// workflow view stands in the place of its pair.
#pragma once

#include "controls/workflow/bar/ItemBox.h"

#include <array>

class CBarButtonHost : public CWindowImpl<CBarButtonHost> {
public:
    CBarButton& GetButton(UINT id) { return m_buttons[id - IDC_SOURCEBUTTON]; }
    CItemBox& GetBox(UINT id) { return m_boxes[id - IDC_SOURCEBOX]; }
    bool HasStep(UINT id) const { return id != IDC_PROCESSBUTTON || m_eMode == WBC_MODE_123; }

    void SetButtonWidth(LONG lWidth, BOOL bCompact, WBCMODE eMode);
    // `iPos` is the id of the button that gives way. The former substitute is hidden.
    void SetChild(HWND hWnd, UINT iPos);

    DECLARE_WND_CLASS(u"BarButtonHost")

    BEGIN_MSG_MAP(CBarButtonHost)
    MESSAGE_HANDLER(WM_CREATE, OnCreate)
    MESSAGE_HANDLER(WM_PAINT, OnPaint)
    ATL_MAP_ROW(uMsg == WM_ERASEBKGND, TRUE)
    END_MSG_MAP()

private:
    LRESULT OnCreate(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnPaint(UINT uMsg, WPARAM context, LPARAM lParam, BOOL& bHandled);

    void ShowChildren();

    std::array<CBarButton, 3> m_buttons{CBarButton(), CBarButton(), CBarButton()};
    std::array<CItemBox, 3> m_boxes;
    WBCMODE m_eMode = WBC_MODE_123;
    CWindow m_wndSubstitute;
    UINT m_nReplaced = 0;
};
