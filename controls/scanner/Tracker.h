// The scan area as a rectangle with eight handles in the preview, and the mouse loops that change it.
#pragma once

#include "platform/mfc/Graphics.h"

#include <array>
#include <functional>

class CTracker {
public:
    // Clockwise from the top left corner; the even ones are the corners.
    enum Handle { TopLeft, Top, TopRight, Right, BottomRight, Bottom, BottomLeft, Left, NoHandle };
    enum Border { LeftBorder = 1, TopBorder, RightBorder, BottomBorder };

    CTracker();
    ~CTracker();

    const CRect& GetShapeRect() const { return m_rect; }
    void SetShapeRect(const CRect& rc);
    void SetBounds(const CRect& rcBounds) { m_rcBounds = rcBounds; } // of the edges that the next loop moves
    Handle HitHandle(CPoint point) const;
    void Draw(CDC& dc) const;

    // Each runs until the button is released, and returns false when it was cancelled by Escape or by a
    // release within the first moment. The window may be gone afterwards.
    bool TrackBorder(HWND hWnd, CPoint ptStart, Border nBorder);
    bool TrackNode(HWND hWnd, CPoint ptStart, Handle nNode);
    bool DragMove(HWND hWnd, CPoint ptStart);

private:
    using Offset = CSize (*)(CPoint ptCurrent, CPoint ptStart);
    // `follow` returns the rectangle for the pointer's offset from its start.
    bool Track(const char* name, HWND hWnd, CPoint ptStart, Offset calculate,
               const std::function<CRect(CSize)>& follow);
    CRect WithEdgesMoved(CSize offset, bool bLeft, bool bTop, bool bRight, bool bBottom) const;
    void DrawTracked(HWND hWnd, const CRect& rcTracked) const; // a second call erases it
    std::array<CRect, NoHandle> GetHandles() const;

    CRect m_rect;
    CRect m_rcBounds;
};
