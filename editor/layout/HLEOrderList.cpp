/*
 * Keeps a sequence of shapes that picks by mouse or keyboard rearrange, and draws their outlines
 * and numbers. An entry's number is its index plus one, and the first m_nPlaced entries show
 * theirs, so giving a number means moving the entry within m_entries. PlaceAt and PlaceAtCursor
 * find an index and leave the move to PlaceOrderItem, which records the new index in m_nLastPlaced
 * for the next pick. The cursor is kept as an id, so it stays with its entry through these moves.
 */
#include "editor/layout/HLEOrderList.h"

#include "frame/control/Platform.h"
#include "frame/text/HLEGlobals.h"
#include "platform/user/System.h"

#include <algorithm>

namespace {

void DrawPolyOutline(CDC& dc, const LLEPolyShape& shape) {
    const int nCount = shape.GetNodeCount();
    const LLEShapeNode* pNodes = shape.GetNodeArray();
    // Starting from the last node lets the first LineTo close the outline.
    if (nCount > 0)
        dc.MoveTo(pNodes[nCount - 1].x, pNodes[nCount - 1].y);
    for (int i = 0; i < nCount; ++i)
        dc.LineTo(pNodes[i].x, pNodes[i].y);
}

} // namespace

void CHLEOrderList::Fill(std::vector<Entry> entries) {
    m_entries = std::move(entries);
    m_nPlaced = GetCount();
    m_nLastPlaced = -1;
    m_cursor.reset();
}

void CHLEOrderList::RestartNumbering() {
    m_nPlaced = 0;
    m_nLastPlaced = -1;
}

void CHLEOrderList::PlaceOrderItem(int nIndex) {
    // GetCursorIndex gives -1 without a cursor and the entry count for an id that is no longer
    // listed; both stop here.
    if (nIndex < 0 || nIndex >= GetCount())
        return;
    int nPlace = nIndex;
    // With 2 of 5 numbered, picking index 4 raises the count to 3 and moves the entry to index 2,
    // as number 3. Picking index 0, which has a number already, leaves the count at 2 and makes
    // the entry number 2.
    if (m_nPlaced < GetCount()) {
        m_nPlaced += nIndex >= m_nPlaced;
        nPlace = m_nPlaced - 1;
    } else if (m_nLastPlaced >= 0) {
        // With the last place at 1, index 4 goes to 2. Index 0 goes to 1, because taking it out
        // first shifts the marked entry down to 0.
        nPlace = m_nLastPlaced + (nIndex > m_nLastPlaced);
    }
    const Entry entry = m_entries[size_t(nIndex)];
    m_entries.erase(m_entries.begin() + nIndex);
    m_entries.insert(m_entries.begin() + nPlace, entry);
    m_nLastPlaced = nPlace;
}

BOOL CHLEOrderList::PlaceAt(CPoint point) {
    std::vector<int> hits;
    for (int i = 0; i < GetCount(); ++i)
        if (m_entries[size_t(i)].shape.PtInShape(point))
            hits.push_back(i);
    // Yielding entries drop out while another hit remains, so where all of them yield the last one
    // is still found.
    for (size_t i = 0; i < hits.size() && hits.size() > 1;)
        if (m_entries[size_t(hits[i])].bYields)
            hits.erase(hits.begin() + ptrdiff_t(i));
        else
            ++i;
    if (hits.empty()) {
        // A pick beside all entries ends the line-up: once all are numbered, the next pick marks a
        // new place.
        m_nLastPlaced = -1;
        return FALSE;
    }
    const auto last = std::ranges::find(hits, m_nLastPlaced);
    PlaceOrderItem(last == hits.end() || last + 1 == hits.end() ? hits.front() : last[1]);
    return TRUE;
}

BOOL CHLEOrderList::HasEntryAt(CPoint point) const {
    return std::ranges::any_of(m_entries, [&](const Entry& entry) { return entry.shape.PtInShape(point); });
}

void CHLEOrderList::SetShape(_LS_OBJID id, const LLEShape& shape) {
    if (const auto entry = std::ranges::find(m_entries, id, &Entry::id); entry != m_entries.end())
        entry->shape = shape;
}

int CHLEOrderList::GetCursorIndex() const {
    return m_cursor ? int(std::ranges::find(m_entries, *m_cursor, &Entry::id) - m_entries.begin()) : -1;
}

const CHLEOrderList::Entry* CHLEOrderList::MoveCursor(BOOL bBack) {
    if (m_entries.empty() || (m_cursor && GetCount() == 1))
        return nullptr;
    // Adding the count less one steps back without a negative remainder: from 0 of 4 entries, (0 +
    // 3) % 4 is 3.
    const int nIndex = m_cursor ? (GetCursorIndex() + (bBack ? GetCount() - 1 : 1)) % GetCount() : 0;
    m_cursor = m_entries[size_t(nIndex)].id;
    return &m_entries[size_t(nIndex)];
}

void CHLEOrderList::PlaceAtCursor() { PlaceOrderItem(GetCursorIndex()); }

std::vector<_LS_OBJID> CHLEOrderList::GetIDs() const {
    std::vector<_LS_OBJID> ids;
    for (const Entry& entry : m_entries)
        ids.push_back(entry.id);
    return ids;
}

void CHLEOrderList::Draw(CDC& dc) const {
    CPen thin(PS_SOLID, 0, ::GetSysColor(COLOR_HIGHLIGHT)),
        thick(PS_SOLID, ground::onThisScreen(3), ::GetSysColor(COLOR_HIGHLIGHT));
    const int nSaved = dc.SaveDC();
    for (const Entry& entry : m_entries) {
        dc.SelectObject(entry.id == m_cursor ? &thick : &thin);
        DrawPolyOutline(dc, entry.shape);
    }
    // Takes the pens out of the device context before they are destroyed.
    dc.RestoreDC(nSaved);
    DrawOrderNumbers(dc);
}

// A label hangs from its shape's top right corner.
void CHLEOrderList::DrawOrderNumbers(CDC& dc) const {
    constexpr int POINTS = 9, TOP_RIGHT = 1;
    const int nMargin = ground::onThisScreen(2);
    CFont font;
    if (!font.CreateFont(-::MulDiv(POINTS, HLEGlobals().m_nDpiY, 72), 0, 0, 0, FW_BOLD, FALSE, FALSE, FALSE,
                         DEFAULT_CHARSET, 0, 0, 0, VARIABLE_PITCH | FF_SWISS, _T("Arial")))
        font.CreateStockObject(SYSTEM_FONT);
    const int nSaved = dc.SaveDC();
    dc.SelectObject(&font);
    dc.SetBkColor(::GetSysColor(COLOR_HIGHLIGHT));
    dc.SetTextColor(::GetSysColor(COLOR_HIGHLIGHTTEXT));
    for (int i = 0; i < m_nPlaced; ++i) {
        const LLEPolyShape& shape = m_entries[size_t(i)].shape;
        CPoint corner(shape.bound.right, shape.bound.top);
        shape.GetCornerPoint(TOP_RIGHT, corner);
        CString strNumber;
        strNumber.Format(_T("%d"), i + 1);
        const CSize size = dc.GetTextExtent(strNumber) + CSize(2 * nMargin, 2 * nMargin);
        const CRect label(corner - CSize(size.cx, 0), size);
        dc.ExtTextOut(label.left + nMargin, label.top + nMargin, ETO_OPAQUE, label, strNumber,
                      UINT(strNumber.GetLength()), nullptr);
    }
    dc.RestoreDC(nSaved);
}
