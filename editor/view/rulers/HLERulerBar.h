// What the two rulers share: bands, scale, table borders and the drag loop, each written once for both axes.
// "Along" is the ruler's own direction, "across" the other one.
#pragma once

#include "editor/view/rulers/RulerScale.h"
#include "platform/mfc/Bars.h"
#include "toolkit/engine/LLERecords.h"

#include <functional>
#include <optional>

class CHLEView;

class CHLERulerBar : public CControlBar {
    DECLARE_DYNAMIC(CHLERulerBar)
public:
    enum : WORD { THIN = 0x1, PAINT_DIRECTLY = 0x4 };

    // A mark on the ruler.
    struct CItem {
        int nKind = -1;
        int nPosition = 0;
        bool bVisible = false;
        bool bIndeterminate = false; // the selected paragraphs differ
        bool bPressed = false;
        int nLeader = 0; // of a tab stop
        bool operator==(const CItem&) const = default;
    };

    BOOL Create(CWnd* pParent, DWORD dwStyle, WORD wFlags, UINT nID);
    void SetView(CHLEView* pView);
    virtual void SetRulerFlags(WORD wFlags);

    BOOL UpdateLayout(); // follows the view; TRUE when anything changed
    int TwipsToClient(int nTwips) const { return m_scale.ToClient(nTwips); }
    int ClientToTwips(int nClient) const { return m_scale.ToTwips(nClient); }

    BOOL PreCreateWindow(CREATESTRUCT& cs) override;
    CSize CalcFixedLayout(BOOL bStretch, BOOL bHorizontal) override;
    void OnUpdateCmdUI(CFrameWnd*, BOOL) override {} // rulers follow the view, not commands

protected:
    // The band across the ruler.
    static int GetBandStart();
    static int GetBandWidth();

    // How the two rulers differ.
    struct CAxis {
        bool bHorizontal;
        int nThickness;
        int nInsetStart, nInsetEnd;  // along, where there is no scale
        int nBorderKind;             // of table borders
        int nFrameKind, nMarginKind; // of the first of two marks; the second has the next kind
        int nMinCell;                // twips
        UINT nFirstTipID;            // a mark's tip is this plus its kind
    };
    explicit CHLERulerBar(const CAxis& axis) : m_axis(axis) {}

    // A drag in which the first of the marks follows the mouse, and the others keep their distance to it.
    struct CDrag {
        std::vector<CItem*> marks;
        CRulerLimits limits;
        std::function<bool(CPoint)> isKept; // if set: the mark shows only while the mouse is where this says
    };
    enum class DragResult { Accepted, Cancelled, Destroyed }; // after the last, the ruler must not be used
    DragResult RunDrag(const CDrag& drag);
    void TrackBorder(size_t nIndex, bool bMoveFollowing);
    int Snap(int nPosition, int nOrigin, bool bFine) const;
    static bool IsFineDrag(UINT nFlags);
    int GetAutoScroll(int nClient) const;

    virtual bool UpdateParagraph(const LLEContext&) { return false; } // whether it changed
    virtual CItem* HitTest(CPoint point) = 0;
    virtual void OnClick(UINT nFlags, CPoint point) = 0;
    virtual std::vector<CItem*> GetMarksFollowingBorder(size_t /*nIndex*/) { return {}; }
    virtual void Draw(CDC& dc) = 0; // in client coordinates, on the background

    CHLEView* GetView() const; // null when it has gone
    CItem* HitBorder(CPoint point, const std::function<CRect(const CItem&)>& rectOf);
    int Along(CPoint point) const { return m_axis.bHorizontal ? point.x : point.y; }
    CRect MakeRect(int nAlongStart, int nAlongEnd, int nAcrossStart, int nAcrossEnd) const;
    CRect GetContentRect() const;
    void DrawBands(CDC& dc, int nGapAtBorder) const;
    void DrawScale(CDC& dc, int nOrigin, int nSkip) const;
    INT_PTR DescribeTool(const CItem* pMark, TOOLINFO* pInfo) const;

    void DoPaint(CDC* pDC) override;
    afx_msg LRESULT OnPrintClient(WPARAM hDC, LPARAM);
    afx_msg BOOL OnEraseBkgnd(CDC* pDC);
    afx_msg void OnSysColorChange();
    afx_msg BOOL OnSetCursor(CWnd* pWnd, UINT nHitTest, UINT nMessage);
    afx_msg void OnWindowPosChanged(WINDOWPOS* pPos);
    afx_msg void OnLButtonDown(UINT nFlags, CPoint point);
    afx_msg LRESULT OnIdleUpdateCmdUI(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

    const CAxis m_axis;
    CRulerScale m_scale;
    std::vector<CItem> m_marks; // margins, frame edges or table borders, in order; two at least once laid out
    int m_nCurrentCell = -1;    // the caret's row or column
    bool m_bLaidOut = false;

private:
    class CTrackLine;
    CRulerScale MeasureScale(CHLEView& view) const;
    std::vector<CItem> MakeMarks(CHLEView& view, const LLEContext& context) const;
    CRulerLimits GetTableBounds() const;
    void PaintAll(CDC& dc);
    bool FollowMouse(const CDrag& drag, int nStart, CPoint point, UINT nFlags, CTrackLine& line);

    HWND m_hView = nullptr;
    WORD m_wFlags = 0;
    bool m_bTracking = false; // no layout meanwhile, so that the marks stay
};
