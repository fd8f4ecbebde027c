// The elements or fields whose order a person is changing. Those at the front carry a number. While some
// have none, each pick gives the next number; once all have one, a first pick marks a place and the
// following picks line up behind it.
#pragma once

#include "platform/mfc/Graphics.h"
#include "toolkit/engine/LLERecords.h"

#include <optional>
#include <vector>

class CHLEOrderList {
public:
    struct Entry {
        _LS_OBJID id;
        LLEPolyShape shape;
        bool bYields = false; // to another entry at the same point
    };

    void Fill(std::vector<Entry> entries); // all are numbered
    void RestartNumbering();
    void PlaceOrderItem(int nIndex);
    BOOL PlaceAt(CPoint point); // repeated picks step through the entries that overlap there
    BOOL HasEntryAt(CPoint point) const;
    void SetShape(_LS_OBJID id, const LLEShape& shape);

    // The keyboard's cursor. Returns its new entry; null when it has stayed.
    const Entry* MoveCursor(BOOL bBack);
    void PlaceAtCursor();

    std::vector<_LS_OBJID> GetIDs() const;
    int GetPlacedCount() const { return m_nPlaced; }
    void Draw(CDC& dc) const;

private:
    int GetCount() const { return int(m_entries.size()); }
    int GetCursorIndex() const;
    void DrawOrderNumbers(CDC& dc) const;

    std::vector<Entry> m_entries;
    int m_nPlaced = 0;
    int m_nLastPlaced = -1;
    std::optional<_LS_OBJID> m_cursor;
};
