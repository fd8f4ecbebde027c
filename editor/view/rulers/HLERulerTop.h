// The ruler above the view: the page's width, the paragraph's indents and tab stops, and the borders of table
// columns. All but the margins can be dragged.
#pragma once

#include "editor/view/rulers/HLERulerBar.h"

class CHLERulerTop : public CHLERulerBar {
public:
    enum Kind { // up to COLUMN_BORDER also the cells of the marker bitmaps
        LEFT_TAB,
        RIGHT_TAB,
        CENTRE_TAB,
        DECIMAL_TAB,
        FIRST_LINE,
        LEFT_INDENT,
        RIGHT_INDENT,
        HANGING_INDENT,
        COLUMN_BORDER,
        FRAME_LEFT,
        FRAME_RIGHT,
        LEFT_MARGIN,
        RIGHT_MARGIN
    };

    CHLERulerTop();
    // For a press on a border in the text: drags this one alone, until the button is released.
    void TrackColumnBorder(int nIndex) { TrackBorder(size_t(nIndex), false); }

    CItem* HitTest(CPoint point) override;
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* pInfo) const override;

protected:
    afx_msg void OnSysColorChange();
    DECLARE_MESSAGE_MAP()

private:
    struct CParagraph {
        int nCellLeft = 0, nCellRight = 0; // from where the indents count
        CItem firstLine{FIRST_LINE}, left{LEFT_INDENT}, hanging{HANGING_INDENT}, right{RIGHT_INDENT};
        std::vector<CItem> tabs;
        bool operator==(const CParagraph&) const = default;
    };

    bool UpdateParagraph(const LLEContext& context) override;
    std::vector<CItem*> GetParagraphMarks();
    CRect GetMarkerRect(const CItem& mark) const;
    CRect GetHitRect(const CItem& mark) const;

    void OnClick(UINT nFlags, CPoint point) override;
    void TrackMark(const CItem& mark) { TrackBorder(size_t(&mark - m_marks.data()), true); }
    void TrackIndentOrTab(CItem& mark, bool bNew);
    CDrag PlanDrag(CItem& mark);
    LLEParaFormat MakeParaFormat() const;
    std::vector<CItem*> GetMarksFollowingBorder(size_t nIndex) override;

    void Draw(CDC& dc) override;
    void DrawDefaultTabs(CDC& dc) const;
    void DrawTabButton(CDC& dc);
    void DrawMarker(CDC& dc, const CItem& mark, CPoint point);

    CParagraph m_paragraph;
    CItem m_tabButton{LEFT_TAB};                    // its kind is that of new tab stops
    CBitmap m_bmpMask, m_bmpNormal, m_bmpAlternate; // loaded for the first painting
};
