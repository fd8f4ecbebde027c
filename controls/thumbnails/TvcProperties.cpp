// The control's properties: its own copies, which the view learns whenever there is one.
#include "controls/thumbnails/ThumbnailView.h"
#include "controls/thumbnails/Tvc.h"

constexpr LogChannel traceChannel = LogChannel::Thumbnails;

#define KEPT_PROPERTY(Name, Type, member, dispid, show)                                                      \
    PROPERTY_PUT(CTvc, Name, Type, member, dispid, if (m_pView) show)                                        \
    PROPERTY_GET(CTvc, Name, Type, member, E_FAIL)

KEPT_PROPERTY(MeasurementUnits, eUnitType, m_eMeasurementUnits, DISPID_TVC_MEASUREMENTUNITS,
              m_pView->m_nMeasurementUnits = newVal)
KEPT_PROPERTY(EnableAlphaBlend, VARIANT_BOOL, m_bEnableAlphaBlend, DISPID_TVC_ENABLEALPHABLEND,
              m_pView->m_bEnableAlphaBlend = newVal != 0)
KEPT_PROPERTY(EnableToolTips, VARIANT_BOOL, m_bEnableToolTips, DISPID_TVC_ENABLETOOLTIPS,
              m_pView->m_bEnableToolTips = newVal == VARIANT_TRUE)
KEPT_PROPERTY(BorderVisible, VARIANT_BOOL, m_bBorderVisible, DISPID_BORDERVISIBLE, ShowBorder())
KEPT_PROPERTY(BackgroundColor, OLE_COLOR, m_clrBackground, DISPID_BACKCOLOR, ShowBackground())
KEPT_PROPERTY(EnableMulticolumn, VARIANT_BOOL, m_bEnableMulticolumn, DISPID_TVC_ENABLEMULTICOLUMN,
              m_pView->PutEnableMulticolumn(newVal))
KEPT_PROPERTY(EnablePageDrag, VARIANT_BOOL, m_bEnablePageDrag, DISPID_TVC_ENABLEPAGEDRAG,
              m_pView->m_bEnablePageDrag = newVal == VARIANT_TRUE)
KEPT_PROPERTY(EnablePageDropFromSameDocument, VARIANT_BOOL, m_bEnablePageDropFromSameDocument,
              DISPID_TVC_ENABLEPAGEDROPFROMSAMEDOCUMENT,
              m_pView->m_bEnablePageDropFromSameDocument = newVal == VARIANT_TRUE)
KEPT_PROPERTY(EnablePageDropFromOtherDocument, VARIANT_BOOL, m_bEnablePageDropFromOtherDocument,
              DISPID_TVC_ENABLEPAGEDROPFROMOTHERDOCUMENT,
              m_pView->m_bEnablePageDropFromOtherDocument = newVal == VARIANT_TRUE)

void CTvc::ShowBorder() {
    const DWORD border = m_bBorderVisible == VARIANT_TRUE ? WS_EX_CLIENTEDGE : 0;
    m_pView->ModifyStyleEx(WS_EX_CLIENTEDGE, border, SWP_FRAMECHANGED);
}

void CTvc::ShowBackground() {
    m_pView->m_clrBackground = m_clrBackground;
    if (m_pView->m_hWnd)
        m_pView->Invalidate();
}

void CTvc::PutAllProperties() {
    put_MeasurementUnits(m_eMeasurementUnits);
    put_EnableAlphaBlend(m_bEnableAlphaBlend);
    put_EnableToolTips(m_bEnableToolTips);
    put_BorderVisible(m_bBorderVisible);
    put_BackgroundColor(m_clrBackground);
    put_EnableMulticolumn(m_bEnableMulticolumn);
    put_EnablePageDrag(m_bEnablePageDrag);
    put_EnablePageDropFromSameDocument(m_bEnablePageDropFromSameDocument);
    put_EnablePageDropFromOtherDocument(m_bEnablePageDropFromOtherDocument);
}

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
    PutAllProperties();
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
