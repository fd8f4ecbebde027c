// The preview of the borders and shading sheet: blocks of text with lines, shading, corners and shadow. A
// click on a side is sent to the parent as that side's button; a click on a corner rounds or squares it.
#pragma once

#include "frame/text/HLEColors.h"
#include "frame/text/HLELineDesc.h"
#include "platform/mfc/Wnd.h"

#include <vector>

class CHLEGridLineCtrl : public CWnd {
public:
    enum Zone {
        Nothing = -1,
        Left,
        Right,
        Top,
        Bottom,
        InnerVertical,
        InnerHorizontal,
        SideCount,
        FirstCorner // four, in the order of the LLE_CORNER_ bits
    };

    CHLEGridLineCtrl();

    void SetLine(int nSide, const CHLELineDesc& line) { Change(m_sides[nSide], line); }
    void SetFillColor(COLORREF color) { Change(m_clrFill, color); }
    void SetRoundCorners(int nCorners) { Change(m_nCorners, nCorners); } // LLE_CORNER_ bits
    void SetShadow(int nCorner) { Change(m_nShadowCorner, nCorner); }
    void SetPattern(const _LS_PATTERN& pattern) { Change(m_pattern, pattern); }
    void SetScope(int nScope); // LLE_SCOPE_: which inner lines exist
    void UpdateRegion();       // after a change of the corners or the mode

    const CHLELineDesc& GetLine(int nSide) const { return m_sides[nSide]; }
    bool IsPresent(int nSide) const { return m_sides[nSide].style > LLE_LINE_NONE; }
    bool HasSide(int nSide) const;
    int GetRoundCorners() const { return m_nCorners; }
    CRect GetSideRect(int nSide) const;
    int HitTest(CPoint point) const;

    bool m_bRounded = false; // the outline stands further out, and its corners can be clicked

protected:
    afx_msg void OnPaint();
    afx_msg BOOL OnEraseBkgnd(CDC* pDC);
    afx_msg void OnLButtonDown(UINT nFlags, CPoint point);
    afx_msg void OnLButtonDblClk(UINT nFlags, CPoint point) { OnLButtonDown(nFlags, point); }
    DECLARE_MESSAGE_MAP()

private:
    template <class Value>
    void Change(Value& member, const Value& value) {
        if (std::exchange(member, value) != value && m_hWnd)
            Invalidate(FALSE);
    }
    CRect GetInnerRect() const;
    CRect GetOutlineRect() const;
    int GetWidth(int nSide) const;
    bool IsRounded(int nCorner) const { return m_bRounded && (m_nCorners & nCorner); }
    std::vector<CRect> GetBlocks() const;

    void Draw(CDC& dc);
    void DrawCropMarks(CDC& dc) const;
    void DrawBlock(CDC& dc, const CRect& block) const;
    void DrawShadow(CDC& dc) const;
    void DrawOuterLines(CDC& dc) const;

    CRgn m_region; // the outline with its rounded corners
    CHLELineDesc m_sides[SideCount];
    bool m_bInnerVertical = false, m_bInnerHorizontal = false;
    COLORREF m_clrFill = HLE_AUTO_BACKGROUND;
    int m_nCorners = 0xFF;
    int m_nShadowCorner = 0;
    _LS_PATTERN m_pattern{0, 0};
};
