// What the recent strip and the map have in common: framed cells in a window that never takes the focus.
#pragma once

#include "editor/proofing/charmap/CharMapBar.h"
#include "platform/mfc/View.h"
#include "platform/user/System.h"
#include "toolkit/kernel/Characters.h"

inline constexpr UINT charMapTextFormat = DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX;

template <class View>
class CCharMapBar::CPane : public View {
public:
    explicit CPane(CCharMapBar& bar) : m_bar(bar) {}

    bool HasMoreBefore() const { return m_nFirst > 0; }
    void PostNcDestroy() override {} // the bar owns it

    LRESULT WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) override {
        switch (nMessage) {
        case WM_MOUSEACTIVATE:
            return MA_NOACTIVATE;
        case WM_SETFOCUS:
            return 0;
        case WM_GETDLGCODE:
            return DLGC_STATIC;
        case WM_PRINTCLIENT:
            return OnPrintClient(HDC(wParam));
        default:
            return View::WindowProc(nMessage, wParam, lParam);
        }
    }

protected:
    // Draws an empty cell for 0. A character that the kernel's current settings exclude is grey.
    void DrawCell(CDC& dc, CPoint ptCell, WCHAR ch) const {
        CRect rcCell(ptCell, CSize(m_bar.m_nCellSize, m_bar.m_nCellSize));
        ::FrameRect(dc, rcCell, ::GetSysColorBrush(COLOR_BTNSHADOW));
        if (!ch)
            return;
        dc.SetBkMode(TRANSPARENT);
        dc.SetTextColor(ChrUIsEnabled(ch) ? RGB(0, 0, 0) : ::GetSysColor(COLOR_GRAYTEXT));
        m_bar.DrawChar(dc, ch, rcCell, charMapTextFormat, FALSE);
    }

    void ScrollTo(int nFirst) {
        m_nFirst = nFirst;
        this->RedrawWindow();
    }

    // The magnified cell keeps its place on the screen while the characters move under it.
    LRESULT FollowWheel(int nFormerFirst) {
        m_nCurrent = std::max(0, m_nCurrent + nFormerFirst - m_nFirst);
        m_bar.UpdateControls();
        return m_nFirst == nFormerFirst;
    }

    CCharMapBar& m_bar;
    int m_nFirst = 0;   // the character in the first cell of a strip
    int m_nCurrent = 0; // the one under the magnified cell

private:
    LRESULT OnPrintClient(HDC hDC) {
        if (CDC* pDC = hDC ? CDC::FromHandle(hDC) : nullptr) {
            if constexpr (std::is_same_v<View, CScrollView>)
                pDC->SetViewportOrg(pDC->GetViewportOrg() - CSize(this->GetDeviceScrollPosition()));
            this->OnDraw(pDC);
        }
        return 0;
    }
};
