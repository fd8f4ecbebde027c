// The stored form: the property map, then the arrays of custom tool tips, menus and tool bars. Loading tells
// neither the editor nor any listener.
#include "editor/control/Tec.h"
#include "editor/view/CommandIds.h"
#include "frame/customise/RecordStream.h"

constexpr LogChannel traceChannel = LogChannel::Editor;

std::vector<CRecordSlot> CTec::GetArrays() {
    TRACE_MESSAGE(Detail, "Tec.GetArrays.");
    std::vector<CRecordSlot> slots{m_custom.GetTooltipSlot()};
    for (const auto place : {CCustomCommands::MENU, CCustomCommands::TOOLBAR})
        for (UINT nGroupID = ID_TEC_GRP_FIRST; nGroupID <= ID_TEC_GRP_LAST; ++nGroupID)
            slots.push_back(m_custom.GetGroupSlot(place, nGroupID));
    return slots;
}

HRESULT CTec::IPersistStreamInit_Load(IStream* pStream, const ATL_PROPMAP_ENTRY* pMap) {
    TRACE_MESSAGE(Detail, "Tec.IPersistStreamInit_Load.");
    const HRESULT result = IPersistStreamInitImpl<CTec>::IPersistStreamInit_Load(pStream, pMap);
    if (FAILED(result))
        TRACE_MESSAGE(Error, "Tec.IPersistStreamInit_Load: failed! HRESULT = ", result);
    else
        LoadRecordArrays(pStream, GetArrays());
    return result;
}

// The control is clean only when all has been written.
HRESULT CTec::IPersistStreamInit_Save(IStream* pStream, BOOL fClearDirty, const ATL_PROPMAP_ENTRY* pMap) {
    TRACE_MESSAGE(Detail, "Tec.IPersistStreamInit_Save.");
    HRESULT result = IPersistStreamInitImpl<CTec>::IPersistStreamInit_Save(pStream, FALSE, pMap);
    if (FAILED(result)) {
        TRACE_MESSAGE(Error, "Tec.IPersistStreamInit_Save: failed! HRESULT = ", result);
        return result;
    }
    result = SaveRecordArrays(pStream, GetArrays());
    if (SUCCEEDED(result) && fClearDirty)
        SetDirty(FALSE);
    return result;
}
