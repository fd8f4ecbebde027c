/*
 * Shows and edits the paragraph's format on top of the column borders. UpdateParagraph turns the
 * engine's relative values into marks at absolute positions, HitTest and Draw work on those marks,
 * and MakeParaFormat turns them back into relative values for the view. A press goes from OnClick
 * to the tab button, to the base's border drag, or to TrackIndentOrTab, which lets PlanDrag choose
 * marks and limits and then runs the base's loop. The cell's edges come from m_marks and
 * m_nCurrentCell, so these must be current before UpdateParagraph runs.
 */
#include "editor/view/rulers/HLERulerTop.h"

#include "editor/view/FrameResourceIds.h"
#include "editor/view/HLEView.h"
#include "frame/control/Platform.h"
#include "frame/text/GrownCopy.h"
#include "platform/user/System.h"
#include "toolkit/support/PixelUtils.h"

namespace {

using ground::onThisScreen;

// Pixels on a screen of 96 dpi.
constexpr SIZE MARKER{11, 8};
// The indents at the left stack up: with a height of 8, first line, hanging and left cover rows 2
// to 9, 10 to 17 and 17 to 24.
constexpr int MARKER_TOPS[] = {10, 10, 10, 10, 2, 17, 10, 10, 7}; // by kind
constexpr int TAB_ZONE_TOP = 10, TAB_ZONE_BOTTOM = 24;

// Twips.
constexpr int DEFAULT_TAB_STEP = 720, COLUMN_GAP = 240;
constexpr int MIN_LINE = 720, MIN_LINE_IN_TABLE = 72; // between the indents

// The order has to match the first four values of Kind, as the table is read in both directions.
constexpr int TAB_TYPES[] = {LLE_TAB_LEFT, LLE_TAB_RIGHT, LLE_TAB_CENTRE, LLE_TAB_DECIMAL}; // by kind

int KindOfTab(int nType) {
    // A type not in the table is found at its end, 4, and 4 % 4 makes it a left tab.
    return int(std::ranges::find(TAB_TYPES, nType) - TAB_TYPES) % int(std::size(TAB_TYPES));
}

CSize GetMarkerSize() { return onThisScreen(MARKER); }
CRect GetTabButtonRect() { return {CPoint(onThisScreen(3), onThisScreen(4)), onThisScreen(SIZE{16, 16})}; }

bool IsInTabZone(CPoint point) {
    return point.y >= onThisScreen(TAB_ZONE_TOP) && point.y <= onThisScreen(TAB_ZONE_BOTTOM);
}

// The values of a paragraph format that dragging this kind of mark sets.
DWORD MaskOfKind(int nKind) {
    switch (nKind) {
    case CHLERulerTop::FIRST_LINE:
        return LLE_PARA_FIRSTLINE;
    case CHLERulerTop::LEFT_INDENT:
        return LLE_PARA_LEFT;
    case CHLERulerTop::HANGING_INDENT:
        // The first line is stored relative to the left indent. Dragging the left from 300 to 400
        // under a first line that stays at 500 changes that value too, from 200 to 100.
        return LLE_PARA_LEFT | LLE_PARA_FIRSTLINE;
    case CHLERulerTop::RIGHT_INDENT:
        return LLE_PARA_RIGHT;
    default:
        return LLE_PARA_TABS;
    }
}

} // namespace

BEGIN_MESSAGE_MAP(CHLERulerTop, CHLERulerBar)
ON_WM_SYSCOLORCHANGE()
END_MESSAGE_MAP()

CHLERulerTop::CHLERulerTop()
    : CHLERulerBar({.bHorizontal = true,
                    .nThickness = onThisScreen(24),
                    .nInsetStart = onThisScreen(23),
                    .nInsetEnd = 0,
                    .nBorderKind = COLUMN_BORDER,
                    .nFrameKind = FRAME_LEFT,
                    .nMarginKind = LEFT_MARGIN,
                    .nMinCell = 360,
                    .nFirstTipID = IDS_TOPRULER_MARKS}) {}

// ---- the paragraph's marks ----

bool CHLERulerTop::UpdateParagraph(const LLEContext& context) {
    CParagraph now;
    // Without a current cell, the span from the first mark to the last counts as the cell. With
    // borders 0, 1000, 2500 and the caret in column 1 it is 1000 to 2500.
    now.nCellLeft = m_marks[size_t(std::max(m_nCurrentCell, 0))].nPosition;
    now.nCellRight = (m_nCurrentCell < 0 ? m_marks.back() : m_marks[size_t(m_nCurrentCell) + 1]).nPosition;
    if (context.paraFormat && context.kind == LLE_CONTEXT_TEXT) {
        const LLEParaFormat& format = *context.paraFormat;
        // An indent missing from the mask differs within the selection and is shown as
        // indeterminate. Tab stops that differ get no marks at all.
        const auto place = [&](CItem& mark, int nPosition, DWORD dwBit) {
            mark = {mark.nKind, nPosition, true, !(format.mask & dwBit)};
        };
        // The first line counts from the left indent: with the cell at 1000, left 360 and first
        // line -360, the marks stand at 1360 and 1000.
        place(now.firstLine, now.nCellLeft + format.left + format.firstLine, LLE_PARA_FIRSTLINE);
        place(now.left, now.nCellLeft + format.left, LLE_PARA_LEFT);
        place(now.hanging, now.nCellLeft + format.left, LLE_PARA_LEFT);
        place(now.right, now.nCellRight - format.right, LLE_PARA_RIGHT);
        if (format.mask & LLE_PARA_TABS)
            for (const LLETab& tab : format.tabs)
                now.tabs.push_back({.nKind = KindOfTab(tab.type),
                                    .nPosition = now.nCellLeft + tab.position,
                                    .bVisible = true,
                                    .nLeader = tab.leader});
    }
    return std::exchange(m_paragraph, now) != now;
}

std::vector<CHLERulerBar::CItem*> CHLERulerTop::GetParagraphMarks() {
    // The order decides which of several overlapping marks HitTest finds. The pointers hold only
    // until the tab list grows or the paragraph is updated.
    std::vector<CItem*> marks{&m_paragraph.firstLine, &m_paragraph.left, &m_paragraph.hanging,
                              &m_paragraph.right};
    for (CItem& tab : m_paragraph.tabs)
        marks.push_back(&tab);
    std::erase_if(marks, [](const CItem* pMark) { return !pMark->bVisible; });
    return marks;
}

// The engine wants tab stops in order; of two in one place the later one stays.
LLEParaFormat CHLERulerTop::MakeParaFormat() const {
    LLEParaFormat format{.firstLine = m_paragraph.firstLine.nPosition - m_paragraph.left.nPosition,
                         .left = m_paragraph.left.nPosition - m_paragraph.nCellLeft,
                         .right = m_paragraph.nCellRight - m_paragraph.right.nPosition};
    std::map<int, LLETab> tabs;
    // A tab stop dragged out of the tab zone is invisible by now; leaving it out here is what
    // deletes it.
    for (const CItem& tab : m_paragraph.tabs)
        if (const int nPosition = tab.nPosition - m_paragraph.nCellLeft; tab.bVisible)
            tabs[nPosition] = {nPosition, TAB_TYPES[tab.nKind], tab.nLeader};
    for (const auto& [nPosition, tab] : tabs)
        format.tabs.push_back(tab);
    return format;
}

// ---- the mouse ----

CRect CHLERulerTop::GetMarkerRect(const CItem& mark) const {
    // MARKER_TOPS ends with COLUMN_BORDER, so marks of later kinds must not be passed in.
    const CSize size = GetMarkerSize();
    return {CPoint(TwipsToClient(mark.nPosition) - size.cx / 2, onThisScreen(MARKER_TOPS[mark.nKind])), size};
}

// The indent markers touch each other; each gives up a row of pixels. They may also lie on a column border,
// which can therefore be held anywhere in its dark gap.
CRect CHLERulerTop::GetHitRect(const CItem& mark) const {
    CRect rect = GetMarkerRect(mark);
    if (mark.nKind == FIRST_LINE)
        --rect.bottom;
    else if (mark.nKind >= LEFT_INDENT && mark.nKind <= HANGING_INDENT)
        ++rect.top;
    else if (mark.nKind == COLUMN_BORDER)
        rect.InflateRect(std::max(m_scale.ToPixels(COLUMN_GAP) - rect.Width() + 1, 0) / 2, onThisScreen(2));
    return rect;
}

CHLERulerBar::CItem* CHLERulerTop::HitTest(CPoint point) {
    if (GetTabButtonRect().PtInRect(point))
        return &m_tabButton;
    // A marker at the start of the scale reaches half its width into the inset and can be held
    // there too.
    if (point.x >= m_axis.nInsetStart - GetMarkerSize().cx / 2)
        for (CItem* pMark : GetParagraphMarks())
            if (GetHitRect(*pMark).PtInRect(point))
                return pMark;
    return HitBorder(point, [this](const CItem& mark) { return GetHitRect(mark); });
}

INT_PTR CHLERulerTop::OnToolHitTest(CPoint point, TOOLINFO* pInfo) const {
    const CItem* pMark = const_cast<CHLERulerTop*>(this)->HitTest(point);
    const INT_PTR nID = DescribeTool(pMark, pInfo);
    return pMark == &m_tabButton ? IDS_TOPRULER_TABBUTTON + m_tabButton.nKind : nID;
}

void CHLERulerTop::OnClick(UINT nFlags, CPoint point) {
    CItem* pMark = HitTest(point);
    const int nPosition = ClientToTwips(point.x);
    if (pMark == &m_tabButton) {
        m_tabButton.nKind = (m_tabButton.nKind + 1) % int(std::size(TAB_TYPES));
        InvalidateRect(GetTabButtonRect());
    } else if (pMark && pMark->nKind == COLUMN_BORDER) {
        TrackMark(*pMark);
    } else if (pMark) {
        TrackIndentOrTab(*pMark, false);
    } else if (m_paragraph.left.bVisible && IsInTabZone(point) && nPosition >= m_paragraph.nCellLeft &&
               nPosition <= m_marks.back().nPosition) {
        // The new mark is dragged at once, so one press can both place and move it. The reference
        // to it is taken after push_back, which may move the whole list.
        m_paragraph.tabs.push_back(
            {m_tabButton.nKind, Snap(nPosition, m_paragraph.nCellLeft, IsFineDrag(nFlags)), true});
        TrackIndentOrTab(m_paragraph.tabs.back(), true);
    }
}

CHLERulerBar::CDrag CHLERulerTop::PlanDrag(CItem& mark) {
    CParagraph& paragraph = m_paragraph;
    CDrag drag{{&mark}, {paragraph.nCellLeft, m_scale.nPageLength}};
    const int nMinLine = m_marks.size() > 2 || m_nCurrentCell >= 0 ? MIN_LINE_IN_TABLE : MIN_LINE;
    if (mark.nKind <= DECIMAL_TAB) {
        // Outside the zone the tab stop hides. Dropped there, an existing one is removed and a new
        // one is not added.
        drag.isKept = IsInTabZone;
        return drag;
    }
    if (mark.nKind == RIGHT_INDENT) {
        drag.limits.nLower = std::max(paragraph.firstLine.nPosition, paragraph.left.nPosition) + nMinLine;
        return drag;
    }
    if (mark.nKind == LEFT_INDENT)
        drag.marks.insert(drag.marks.end(), {&paragraph.firstLine, &paragraph.hanging});
    else if (mark.nKind == HANGING_INDENT)
        drag.marks.push_back(&paragraph.left);
    // All that move stay between the cell's edge and the right indent.
    const auto [pLeftmost, pRightmost] = std::ranges::minmax(drag.marks, {}, &CItem::nPosition);
    // With the cell at 0, first line at 100, left at 400, right at 5000 and a minimum of 720, the
    // left indent may go from 300, where the first line meets the cell's edge, to 4280.
    drag.limits = {paragraph.nCellLeft + mark.nPosition - pLeftmost->nPosition,
                   paragraph.right.nPosition - nMinLine - (pRightmost->nPosition - mark.nPosition)};
    return drag;
}

void CHLERulerTop::TrackIndentOrTab(CItem& mark, bool bNew) {
    // Copied before bPressed is set, and RunDrag clears that flag on the leader again, so the
    // comparison below sees only a changed place or visibility.
    const CItem former = mark;
    const CDrag drag = PlanDrag(mark);
    for (CItem* pMark : drag.marks)
        pMark->bPressed = true;
    if (RunDrag(drag) == DragResult::Accepted && (bNew ? mark.bVisible : mark != former)) {
        // Values in which the selected paragraphs differ stay as they are, unless they were dragged.
        constexpr DWORD dwShown = LLE_PARA_FIRSTLINE | LLE_PARA_LEFT | LLE_PARA_RIGHT | LLE_PARA_TABS;
        const auto& current = GetView()->GetSelectionContext().paraFormat;
        LLEParaFormat format = MakeParaFormat();
        format.mask = MaskOfKind(mark.nKind) | (current ? current->mask & dwShown : 0);
        GetView()->SetParaFormat(format);
    }
    UpdateLayout();
}

std::vector<CHLERulerBar::CItem*> CHLERulerTop::GetMarksFollowingBorder(size_t nIndex) {
    std::vector<CItem*> marks = GetParagraphMarks();
    // With the caret in column 2, moving border 2 takes all the paragraph's marks along, border 3
    // only the right indent, and border 4 none. Without a current cell nothing follows, as borders
    // count from 1.
    std::erase_if(marks, [&](const CItem* pMark) {
        return int(nIndex) > m_nCurrentCell + (pMark->nKind == RIGHT_INDENT ? 1 : 0);
    });
    return marks;
}

// ---- painting ----

void CHLERulerTop::OnSysColorChange() {
    // Draw loads the strips again when the mask is gone, and so maps them to the new system
    // colours. All three must go together, since it tests the mask alone.
    m_bmpNormal.DeleteObject();
    m_bmpAlternate.DeleteObject();
    m_bmpMask.DeleteObject();
    CHLERulerBar::OnSysColorChange();
}

void CHLERulerTop::Draw(CDC& dc) {
    if (!m_bmpMask.m_hObject) {
        m_bmpMask.LoadBitmap(IDB_RULER_MARKERS_MASK);
        m_bmpNormal.LoadMappedBitmap(IDB_RULER_MARKERS);
        m_bmpAlternate.LoadMappedBitmap(IDB_RULER_MARKERS_ALTERNATE);
    }
    {
        const CSaveClipRgn saved(&dc);
        dc.IntersectClipRect(GetContentRect());
        DrawBands(dc, m_scale.ToPixels(COLUMN_GAP));
        DrawScale(dc, m_paragraph.nCellLeft, m_paragraph.nCellRight);
        DrawDefaultTabs(dc);
        for (const CItem& mark : m_marks)
            if (mark.bVisible)
                DrawMarker(dc, mark, GetMarkerRect(mark).TopLeft());
    }
    DrawTabButton(dc);
    // Drawn after the clipped block, so that a marker at the start of the scale keeps the half
    // that lies over the inset.
    for (const CItem* pMark : GetParagraphMarks())
        if (TwipsToClient(pMark->nPosition) >= m_axis.nInsetStart)
            DrawMarker(dc, *pMark, GetMarkerRect(*pMark).TopLeft());
}

// They begin behind the last tab stop.
void CHLERulerTop::DrawDefaultTabs(CDC& dc) const {
    const int nTop = onThisScreen(19), nHeight = onThisScreen(3);
    int nStart = m_paragraph.nCellLeft;
    for (const CItem& tab : m_paragraph.tabs)
        nStart = std::max(nStart, tab.nPosition);
    // Goes to the next multiple of the step, counted from the cell's edge: a last tab at 1000
    // gives 1000 + 720 - 280 = 1440. One exactly on 720 also gives 1440, never its own place.
    nStart += DEFAULT_TAB_STEP - (nStart - m_paragraph.nCellLeft) % DEFAULT_TAB_STEP;
    for (int nPosition = nStart; nPosition < m_paragraph.nCellRight; nPosition += DEFAULT_TAB_STEP)
        dc.FillSolidRect(TwipsToClient(nPosition), nTop, 1, nHeight, ::GetSysColor(COLOR_WINDOWTEXT));
}

void CHLERulerTop::DrawTabButton(CDC& dc) {
    constexpr int SHIFTS[] = {-2, 2, 0, 0}; // by kind: the markers of left and right tabs are lopsided
    const CRect rect = GetTabButtonRect();
    const CSize marker = GetMarkerSize();
    const COLORREF light = ::GetSysColor(COLOR_BTNHIGHLIGHT), dark = ::GetSysColor(COLOR_BTNSHADOW);
    dc.Draw3dRect(rect.left + 1, rect.top + 1, rect.Width() - 1, rect.Height() - 1, light, light);
    dc.Draw3dRect(rect.left, rect.top, rect.Width() - 1, rect.Height() - 1, dark, dark);
    // The dark frame over the light one, a pixel apart, looks engraved. Neither covers this
    // corner.
    dc.FillSolidRect(rect.left, rect.bottom - 1, 1, 1, light);
    DrawMarker(dc, m_tabButton,
               {rect.CenterPoint().x - marker.cx / 2 + onThisScreen(SHIFTS[m_tabButton.nKind] - 1),
                rect.bottom - marker.cy - onThisScreen(5)});
}

void CHLERulerTop::DrawMarker(CDC& dc, const CItem& mark, CPoint point) {
    CDC source;
    source.CreateCompatibleDC(&dc);
    const CSaveClipRgn saved(&source);
    dc.SetTextColor(RGB(0, 0, 0));
    dc.SetBkColor(RGB(255, 255, 255));
    // The kind is also the cell in the strip: kind 8 starts at pixel 88. The source stays in
    // unscaled pixels, while the target point is already scaled.
    const auto copy = [&](CBitmap& strip, DWORD dwOperation) {
        source.SelectObject(&strip);
        CopyGrown(dc, point, source, {CPoint(mark.nKind * MARKER.cx, 0), MARKER}, dwOperation, false);
    };
    // The mask must come first: it blackens the marker's shape and keeps the rest, and the XOR
    // then puts the colours into the black.
    copy(m_bmpMask, SRCAND);
    copy(mark.bIndeterminate || mark.bPressed ? m_bmpAlternate : m_bmpNormal, SRCINVERT);
}
