// The control's properties: its own copies, which the list learns whenever there is one.
#include "controls/docmanager/pagelist/Dmc.h"

namespace {

constexpr LogChannel traceChannel = LogChannel::DocumentManager;

// The property may name a system colour; the list needs the colour itself.
COLORREF Translated(LONG color) {
    // The masked value stays if the translation fails. Masking alone would not do: 0x80000005
    // would become 5, almost black, where OleTranslateColor gives the window colour. A plain
    // 0x00FF0000 comes back unchanged.
    COLORREF result = COLORREF(color) & 0xFFFFFF;
    OleTranslateColor(OLE_COLOR(color), nullptr, &result);
    return result;
}

} // namespace

// clang-format off
#define COLUMN_ROWS(slot, Name, NAME, place, ...)                                                                \
    {DISPID_DMC_SHOW + place, "Show" #Name, StoredFlag<&CDmc::m_bShowColumn, place>, {}, {}, "Show", "bShow"},   \
    {DISPID_DMC_WIDTH + place, "Width" #Name, Stored<&CDmc::m_nColumnWidth, place>, {}, {}, "Value", "Value"},   \
    {DISPID_DMC_ORDER + place, "Order" #Name, Stored<&CDmc::m_nColumnOrder, place>, {}, {}, "Value", "Value"},

// A row joins a property id with the member that stores it and, for the first seven, a function
// that passes the value to the list. These functions use m_pDetailView untested and so may run
// only while there is a view. The column rows have no such function: putting a column's show,
// width or order value changes the stored copy, and SetColumnFlags passes all of them on together.
const CPropertyTable<CDmc> CDmc::m_properties({.valueLevel = LogToken::Info}, {
    {DISPID_DMC_ENABLEPAGEDRAG, "EnablePageDrag", StoredFlag<&CDmc::m_bEnablePageDrag>,
     [](CDmc& c, LONG) { c.m_pDetailView->SetEnablePageDrag(c.m_bEnablePageDrag); }, {}, "Drag", "bDrag"},
    {DISPID_DMC_ENABLEPAGEDROPSAMEDOC, "EnablePageDropSameDoc", StoredFlag<&CDmc::m_bEnablePageDropSameDoc>,
     [](CDmc& c, LONG) { c.m_pDetailView->SetEnablePageDropSameDoc(c.m_bEnablePageDropSameDoc); }, {}, "Drop", "bDrop"},
    {DISPID_DMC_ENABLEPAGEDROPOTHERDOC, "EnablePageDropOtherDoc", StoredFlag<&CDmc::m_bEnablePageDropOtherDoc>,
     [](CDmc& c, LONG) { c.m_pDetailView->SetEnablePageDropOtherDoc(c.m_bEnablePageDropOtherDoc); }, {}, "Drop", "bDrop"},
    {DISPID_BACKCOLOR, "BackColor", Stored<&CDmc::m_clrBackColor>,
     [](CDmc& c, LONG color) { c.m_pDetailView->SetBackgroundColor(Translated(color)); }, {}, "BackColor", "clrBackColor"},
    {DISPID_FORECOLOR, "TextColor", Stored<&CDmc::m_clrTextColor>,
     [](CDmc& c, LONG color) { c.m_pDetailView->SetColorText(Translated(color)); }, {}, "TextColor", "clrTextColor"},
    {DISPID_BORDERVISIBLE, "BorderVisible", StoredFlag<&CDmc::m_bBorderVisible>,
     [](CDmc& c, LONG) {
         // The style is removed first and then added if wanted, so the border's former state
         // doesn't matter. SWP_FRAMECHANGED makes Windows work out the frame anew; otherwise the
         // old one would stay on screen.
         c.m_pDetailView->ModifyStyleEx(WS_EX_CLIENTEDGE, c.m_bBorderVisible ? WS_EX_CLIENTEDGE : 0, SWP_FRAMECHANGED);
     }, {}, "Visible", "bVisible"},
    {DISPID_DMC_ENABLETOOLTIPS, "EnableToolTips", StoredFlag<&CDmc::m_bEnableToolTips>,
     [](CDmc& c, LONG) { c.m_pDetailView->SetEnableTooltips(c.m_bEnableToolTips); }, {}, "Enable", "bEnable",
     0, nullptr, "EnableTooltips"},
    DMC_COLUMNS(COLUMN_ROWS)
});
// clang-format on

void CDmc::ApplyProperties() {
    // Keeps the control alive until the end, even if something called on the way releases the last
    // outside reference.
    const CComPtr<IUnknown> hold(GetUnknown());
    m_properties.PutAgain(*this, {DISPID_BACKCOLOR, DISPID_FORECOLOR, DISPID_BORDERVISIBLE,
                                  DISPID_DMC_ENABLEPAGEDRAG, DISPID_DMC_ENABLEPAGEDROPSAMEDOC,
                                  DISPID_DMC_ENABLEPAGEDROPOTHERDOC, DISPID_DMC_ENABLETOOLTIPS});
    // Brings the columns, which are absent from the list above, to the view with a single rebuild.
    SetColumnFlags();
}

HRESULT CDmc::IPersistStreamInit_Load(IStream* pStream, const ATL_PROPMAP_ENTRY* pMap) {
    TRACE_MESSAGE(Info, "Dmc.IPersistStreamInit_Load.");
    const HRESULT result = IPersistStreamInitImpl<CDmc>::IPersistStreamInit_Load(pStream, pMap);
    // Any failure of the base class is reported as E_FAIL, with the real code in the trace, and
    // the list is not given half-loaded values.
    if (FAILED(result)) {
        TRACE_MESSAGE(Error,
                      "Dmc.IPersistStreamInit_Load: loading the property map failed! HRESULT = ", result);
        return E_FAIL;
    }
    // Loading fills the control's own copies; this step makes an existing list follow them.
    ApplyProperties();
    return result;
}

// ---- columns ----------------------------------------------------------------------------------------------

HRESULT CDmc::GetColumn(LONG nIndex, LONG* widthValue, LONG* orderValue, VARIANT_BOOL* bState) {
    TRACE_SCOPE("Dmc.GetColumn", "Index = %i, widthValue = 0x%x, orderValue = 0x%x,State = 0x%x", nIndex,
                widthValue, orderValue, bState);
    if (!widthValue || !orderValue || !bState) {
        TRACE_MESSAGE(Error, "Dmc.GetColumn: invalid parameter!");
        return trace.LogReturn(E_POINTER);
    }
    if (nIndex >= 1 && nIndex <= DMC_OPTIONALCOLUMNS) {
        // Callers count the optional columns from 1, while GetDetailColumn counts differently:
        // index 1 asks it for column 2.
        const CDetailColumn& column = GetDetailColumn(nIndex + 1);
        (this->*column.show.get)(bState);
        (this->*column.width.get)(widthValue);
        (this->*column.order.get)(orderValue);
    }
    return trace.LogReturn(S_OK);
}

HRESULT CDmc::SetColumnFlags() {
    TRACE_SCOPE("Dmc.SetColumnFlags");
    if (!m_pDetailView) {
        TRACE_MESSAGE(Error, "Dmc.SetColumnFlags: DetailView parameter is NULL!");
        return trace.LogReturn(E_FAIL);
    }
    const CComPtr<IUnknown> hold(GetUnknown());
    // One snapshot serves the three calls below, so visibility, widths and order belong to the
    // same state.
    const CColumnInfos infos = ReadColumns(*this);
    m_pDetailView->SetCheckedColumns(infos);
    m_pDetailView->SetWidthColumns(infos);
    m_pDetailView->SetOrderColumns(infos);
    m_pDetailView->RebuildAll();
    // Fired last, when the list already shows the new columns, in case a listener looks at it. The
    // reference in hold also covers this call.
    CFirePropNotifyEvent::FireOnChanged(hold, DISPID_DMC_SETCOLUMNFLAGS);
    return trace.LogReturn(S_OK);
}

void CDmc::SetCurrentWidth() {
    TRACE_MESSAGE(Detail, "Dmc.SetCurrentWidth.");
    const CComPtr<IUnknown> hold(GetUnknown());
    // Works the other way round from SetColumnFlags: widths changed in the list go into the stored
    // properties. The page column is skipped, as it is not among the optional columns. The view
    // must exist.
    for (const auto& [id, nWidth] : m_pDetailView->TakeChangedWidths())
        if (id != DMLV_CPAGE)
            (this->*GetDetailColumn(id).width.put)(nWidth);
}
