// The control's properties. It stores them itself and passes them to the view whenever there is one.
#include "controls/thumbnails/ThumbnailView.h"
#include "controls/thumbnails/Tvc.h"

constexpr LogChannel traceChannel = LogChannel::Thumbnails;

// clang-format off
const CPropertyTable<CTvc> CTvc::m_properties({.nullPointerResult = E_FAIL}, {
    {DISPID_TVC_MEASUREMENTUNITS, "MeasurementUnits", Stored<&CTvc::m_eMeasurementUnits>,
     [](CTvc& c, LONG units) { c.m_pView->m_nMeasurementUnits = eUnitType(units); }},
    {DISPID_TVC_ENABLEALPHABLEND, "EnableAlphaBlend", Stored<&CTvc::m_bEnableAlphaBlend>,
     [](CTvc& c, LONG on) {
         c.m_pView->m_bEnableAlphaBlend = on != VARIANT_FALSE;
         if (c.m_pView->m_hWnd)
             c.m_pView->Invalidate();
     }},
    {DISPID_TVC_ENABLETOOLTIPS, "EnableToolTips", Stored<&CTvc::m_bEnableToolTips>,
     [](CTvc& c, LONG on) { c.m_pView->m_bEnableToolTips = on == VARIANT_TRUE; }},
    {DISPID_BORDERVISIBLE, "BorderVisible", Stored<&CTvc::m_bBorderVisible>,
     [](CTvc& c, LONG on) {
         c.m_pView->ModifyStyleEx(WS_EX_CLIENTEDGE, on == VARIANT_TRUE ? WS_EX_CLIENTEDGE : 0, SWP_FRAMECHANGED);
     }},
    {DISPID_BACKCOLOR, "BackgroundColor", Stored<&CTvc::m_clrBackground>,
     [](CTvc& c, LONG colour) {
         c.m_pView->m_clrBackground = COLORREF(colour);
         c.m_pView->Invalidate();
     }},
    {DISPID_TVC_ENABLEMULTICOLUMN, "EnableMulticolumn", Stored<&CTvc::m_bEnableMulticolumn>,
     [](CTvc& c, LONG on) { c.m_pView->PutEnableMulticolumn(VARIANT_BOOL(on)); }},
    {DISPID_TVC_ENABLEPAGEDRAG, "EnablePageDrag", Stored<&CTvc::m_bEnablePageDrag>,
     [](CTvc& c, LONG on) { c.m_pView->m_bEnablePageDrag = on == VARIANT_TRUE; }},
    {DISPID_TVC_ENABLEPAGEDROPFROMSAMEDOCUMENT, "EnablePageDropFromSameDocument",
     Stored<&CTvc::m_bEnablePageDropFromSameDocument>,
     [](CTvc& c, LONG on) { c.m_pView->m_bEnablePageDropFromSameDocument = on == VARIANT_TRUE; }},
    {DISPID_TVC_ENABLEPAGEDROPFROMOTHERDOCUMENT, "EnablePageDropFromOtherDocument",
     Stored<&CTvc::m_bEnablePageDropFromOtherDocument>,
     [](CTvc& c, LONG on) { c.m_pView->m_bEnablePageDropFromOtherDocument = on == VARIANT_TRUE; }},
});
// clang-format on

HRESULT CTvc::IPersistStreamInit_Load(IStream* pStream, const ATL_PROPMAP_ENTRY* pMap) {
    TRACE_MESSAGE(Detail, "Tvc.IPersistStreamInit_Load.");
    const HRESULT result = IPersistStreamInitImpl<CTvc>::IPersistStreamInit_Load(pStream, pMap);
    if (FAILED(result)) {
        TRACE_MESSAGE(Error,
                      "Tvc.IPersistStreamInit_Load: function "
                      "IPersistStreamInitImpl<CTvc>::IPersistStreamInit_Load failed! HRESULT = ",
                      result);
        return E_FAIL;
    }
    m_properties.PutAllAgain(*this);
    return result;
}

HRESULT CTvc::UpdateCtrl() {
    TRACE_SCOPE("Tvc.UpdateCtrl");
    const HWND view = GetViewWindow();
    if (!view) {
        TRACE_MESSAGE(Error, "Tvc.UpdateCtrl: invalid parameter!");
        return trace.LogReturn(E_FAIL);
    }
    ::InvalidateRect(view, nullptr, TRUE);
    return trace.LogReturn(S_OK);
}
