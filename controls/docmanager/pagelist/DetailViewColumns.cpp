// Which columns the list has. A column has an id, a display position among all 21, and, while it is shown, a
// sub-item of the list control. Only the order goes by position: another list of the process may change it at
// any time.
#include "controls/docmanager/pagelist/DetailView.h"

#include <algorithm>

namespace {

constexpr LogChannel traceChannel = LogChannel::DocumentManager;

template <class T>
std::array<T, _DMListViewColumnCount> DefaultsOf(T CDetailColumn::*member) {
    std::array<T, _DMListViewColumnCount> values;
    for (int i = 0; i < _DMListViewColumnCount; ++i)
        values[i] = GetDetailColumn(DMLV_CPAGE + i).*member;
    return values;
}

// All page lists of the process take their order and widths from here when they make their columns.
auto _DMListViewColumns = DefaultsOf(&CDetailColumn::id);                 // by position
auto _DMListViewColumnWidths = DefaultsOf(&CDetailColumn::nDefaultWidth); // by id

} // namespace

void CDetailView::SetCheckedColumns(const CColumnInfos& infos) {
    TRACE_MESSAGE(Detail, "DetailView.SetCheckedColumns.");
    std::ranges::transform(infos, &m_bColumnVisible[DMLV_CSTATUS - 1], &tagCOLUMNINFO::show);
}

void CDetailView::SetWidthColumns(const CColumnInfos& infos) {
    std::ranges::transform(infos, &_DMListViewColumnWidths[DMLV_CSTATUS - 1], &tagCOLUMNINFO::width);
}

void CDetailView::SetOrderColumns(const CColumnInfos& infos) {
    TRACE_MESSAGE(Detail, "DetailView.SetOrderColumns.");
    LONG id = DMLV_CSTATUS;
    for (const tagCOLUMNINFO& info : infos)
        _DMListViewColumns.at(size_t(info.order - 1)) = DMLVCOLUMN(id++);
}

void CDetailView::createColumns() {
    TRACE_MESSAGE(Detail, "DetailView.createColumns.");
    for (; !m_arrShownColumns.empty(); m_arrShownColumns.pop_back())
        DeleteColumn(0);
    for (const DMLVCOLUMN id : _DMListViewColumns) {
        if (!m_bColumnVisible[id - 1])
            continue;
        const int format = id == DMLV_CIMAGESOURCE ? LVCFMT_LEFT | ground::columnOfFiles : LVCFMT_LEFT;
        InsertColumn(int(m_arrShownColumns.size()), GetDMLVColumnTitle(id), format,
                     _DMListViewColumnWidths[id - 1]);
        m_arrShownColumns.push_back(&GetDetailColumn(id));
    }
    m_headerTips.UpdateToolTip(*this);
}

const CDetailColumn* CDetailView::GetDMLVColumn(int iSubItem) const {
    if (size_t(iSubItem) >= m_arrShownColumns.size())
        return nullptr;
    const CDetailColumn* const pColumn = m_arrShownColumns[size_t(iSubItem)];
    TRACE_MESSAGE(Detail, "DetailView.GetDMLVColumn: <DMLV_", pColumn->id, ">");
    return pColumn;
}

// The rows are in page order and are never sorted.
void CDetailView::OnColumnClick(NMHDR* pNMHDR, LRESULT* pResult) {
    TRACE_MESSAGE(Detail, "DetailView.OnColumnClick.");
    *pResult = 0;
}

BOOL CDetailView::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* pResult) {
    const UINT code = reinterpret_cast<const NMHDR*>(lParam)->code;
    if (code == HDN_BEGINTRACKW)
        m_pEditNote->Close();
    const bool bFitted = code == HDN_DIVIDERDBLCLICKW;
    if (bFitted)
        *pResult = Default(); // asks for all cells of the column, and then sets its width
    if (bFitted || code == HDN_ENDTRACKW) {
        m_bHeaderChanged = TRUE;
        Invalidate(FALSE); // the control takes the widths when the next cell is asked for
    }
    return bFitted || CListCtrl::OnNotify(wParam, lParam, pResult);
}

std::vector<std::pair<DMLVCOLUMN, int>> CDetailView::TakeChangedWidths() {
    std::vector<std::pair<DMLVCOLUMN, int>> widths;
    m_bHeaderChanged = FALSE;
    for (size_t i = 0; i < m_arrShownColumns.size(); ++i) {
        const DMLVCOLUMN id = m_arrShownColumns[i]->id;
        const int nWidth = GetColumnWidth(int(i));
        _DMListViewColumnWidths[id - 1] = nWidth;
        widths.emplace_back(id, nWidth);
    }
    m_headerTips.UpdateToolTip(*this);
    return widths;
}
