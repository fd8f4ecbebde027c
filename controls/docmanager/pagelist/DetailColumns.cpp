/*
 * Looks up the page list's columns in one constant table and reads their settings from a control.
 * GetDetailColumn finds a row by id, and the title lookup and ReadColumns both build on it.
 * ReadColumns fetches each optional column's values through the IDmc member pointers in its row,
 * then clamps the widths and checks the order as a whole.
 */
#include "controls/docmanager/pagelist/DetailColumns.h"

#include "controls/docmanager/pagelist/ResourceIds.h"
#include "frame/control/TraceScope.h"
#include "platform/mfc/App.h"

#include <algorithm>
#include <set>

namespace {

constexpr LogChannel traceChannel = LogChannel::DocumentManager;

constexpr CDetailCell Text(CString tagITEMINFO::*text) { return {text}; }
constexpr CDetailCell Icon(LONG lState, StatusImage image) { return {nullptr, lState, image}; }

// Name is pasted into the IDmc accessor names and NAME into the column and string ids, so both
// spellings have to match existing declarations.
#define COLUMN(slot, Name, NAME, place, width, cell)                                                         \
    {DMLV_C##NAME,                                                                                           \
     IDS_DMC_##NAME,                                                                                         \
     width,                                                                                                  \
     cell,                                                                                                   \
     place,                                                                                                  \
     {&IDmc::get_Show##Name, &IDmc::put_Show##Name},                                                         \
     {&IDmc::get_Width##Name, &IDmc::put_Width##Name},                                                       \
     {&IDmc::get_Order##Name, &IDmc::put_Order##Name}},

// The page column is written out by hand because it has no accessors. Its member pointers stay
// null, so it must not be passed to GetColumnProps.
constexpr CDetailColumn columns[_DMListViewColumnCount] = {
    {DMLV_CPAGE, IDS_DMC_PAGE, 100, Text(&tagITEMINFO::csPage)}, DMC_COLUMNS(COLUMN)};

} // namespace

const CDetailColumn& GetDetailColumn(LONG id) {
    // The result of the search is dereferenced unchecked, so the id must be in the table.
    return *std::ranges::find(columns, DMLVCOLUMN(id), &CDetailColumn::id);
}

CString GetDMLVColumnTitle(LONG id) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    CString title;
    if (id >= DMLV_CPAGE && id <= _DMListViewColumnCount)
        title.LoadString(GetDetailColumn(id).nTitle);
    return title;
}

static tagCOLUMNINFO GetColumnProps(IDmc& control, const CDetailColumn& column) {
    tagCOLUMNINFO info{.name = GetDMLVColumnTitle(column.id)};
    // The results of the getters aren't examined. One that fails without writing leaves the
    // initial value, and an order of 0 is then refused by ReadColumns.
    VARIANT_BOOL show = VARIANT_FALSE;
    (control.*column.show.get)(&show);
    (control.*column.width.get)(&info.width);
    (control.*column.order.get)(&info.order);
    info.show = show == VARIANT_TRUE;
    TRACE_MESSAGE(Detail, "DmcPropsBasic.GetColumnProps: <nIndex = ", column.id - DMLV_CPAGE,
                  "> <name = ", info.name, "> <width = ", info.width, "> <order = ", info.order,
                  "> <show = ", info.show, ">");
    return info;
}

CColumnInfos ReadColumns(IDmc& control) {
    TRACE_MESSAGE(Detail, "DmcPropsBasic.ReadColumns.");
    CColumnInfos infos;
    std::set<LONG> positions;
    LONG id = DMLV_CSTATUS;
    for (tagCOLUMNINFO& info : infos) {
        info = GetColumnProps(control, GetDetailColumn(id++));
        // A width of -5 becomes 0, and 40000 becomes 32767.
        info.width = std::clamp<LONG>(info.width, 0, DMC_MAXCOLUMNWIDTH);
        if (info.order > DMLV_CPAGE && info.order <= _DMListViewColumnCount)
            positions.insert(info.order);
    }
    // The set drops duplicates and holds only valid positions, so equal sizes mean that each
    // position occurs exactly once. If two columns both claim position 5, one is missing and all
    // columns fall back to position = id. Widths and visibility are kept.
    if (positions.size() != infos.size()) {
        TRACE_MESSAGE(Error, "DmcPropsBasic.ReadColumns: invalid column order, the default order is used!");
        id = DMLV_CSTATUS;
        for (tagCOLUMNINFO& info : infos)
            info.order = id++;
    }
    return infos;
}
