// The control's plain properties. While there is a view it has the true values, and the control's own ones
// follow it; without one they wait for the next.
#include "controls/imageviewer/ImageFrame.h"
#include "controls/imageviewer/ImageView.h"
#include "controls/imageviewer/Ivc.h"
#include "frame/customise/RecordStream.h"

constexpr LogChannel traceChannel = LogChannel::ImageViewer;

static constexpr VARIANT_BOOL ToVariantBool(BOOL value) { return value ? VARIANT_TRUE : VARIANT_FALSE; }

// `argument` and `value` are what the log calls it. `look` is the value that the view shows now, `show` gives
// it `newVal`.
#define LIVE_PROPERTY(Name, Type, member, dispid, argument, value, look, show)                               \
    PROPERTY_PUT_AS(argument, CIvc, Name, Type, member, dispid, if (m_pView) show)                           \
    PROPERTY_GET_AS(argument, CIvc, Name, Type, member, E_POINTER, if (m_pView) member = look;               \
                    TRACE_MESSAGE(Detail, "Ivc.get_" #Name ": <" value " = ", member, ">"))

// ---- colours ----------------------------------------------------------------------------------------------

// Of zones, by the number of their tint.
#define ZONE_COLOR(Name, member, dispid, tint, argument)                                                     \
    LIVE_PROPERTY(Name, OLE_COLOR, member, dispid, argument, "clr" argument,                                 \
                  m_pView->m_render.GetMask(tint),                                                           \
                  (m_pView->m_render.SetMask(tint, newVal), m_pView->Invalidate()))

LIVE_PROPERTY(BackColor, OLE_COLOR, m_clrBackground, DISPID_BACKCOLOR, "BackColor", "clrBackColor",
              m_pView->m_render.m_crBackColor,
              (m_pView->m_render.m_crBackColor = newVal, m_pView->Invalidate()))
ZONE_COLOR(TextZoneColor, m_clrTextZone, DISPID_IVC_TEXTZONECOLOR, 5, "TextZoneColor")
ZONE_COLOR(ImageZoneColor, m_clrImageZone, DISPID_IVC_IMAGEZONECOLOR, 7, "ImageZoneColor")
ZONE_COLOR(TableZoneColor, m_clrTableZone, DISPID_IVC_TABLEZONECOLOR, 6, "TableZoneColor")
ZONE_COLOR(FormZoneColor, m_clrFormZone, DISPID_IVC_FORMZONECOLOR, 11, "FormZoneColor")
ZONE_COLOR(AutoZoneColor, m_clrAutoZone, DISPID_IVC_AUTOZONECOLOR, 8, "AutoZoneColor")
ZONE_COLOR(IgnoreZoneColor, m_clrIgnoreZone, DISPID_IVC_IGNOREZONECOLOR, 9, "IgnoreZoneColor")
ZONE_COLOR(VerticalTextZoneColor, m_clrVerticalTextZone, DISPID_IVC_VERTICALTEXTZONECOLOR, 13,
           "TextZoneColor")
ZONE_COLOR(LeftVerticalTextZoneColor, m_clrLeftVerticalTextZone, DISPID_IVC_LEFTVERTICALTEXTZONECOLOR, 14,
           "TextZoneColor")
ZONE_COLOR(RightVerticalTextZoneColor, m_clrRightVerticalTextZone, DISPID_IVC_RIGHTVERTICALTEXTZONECOLOR, 15,
           "TextZoneColor")

// ---- switches ---------------------------------------------------------------------------------------------

// Only VARIANT_TRUE switches something on.
#define SWITCH(Name, member, dispid, argument, value, look, show)                                            \
    LIVE_PROPERTY(Name, VARIANT_BOOL, member, dispid, argument, value, ToVariantBool(look), show)
#define RENDER_SWITCH(Name, member, dispid, value)                                                           \
    SWITCH(Name, member, dispid, "Visible", value, m_pView->m_render.member,                                 \
           (m_pView->m_render.member = newVal == VARIANT_TRUE, m_pView->Invalidate()))

RENDER_SWITCH(ZonesVisible, m_bZonesVisible, DISPID_IVC_ZONESVISIBLE, "bVisible")
RENDER_SWITCH(RecommendedZoneVisible, m_bRecommendedZoneVisible, DISPID_IVC_RECOMMENDEDZONEVISIBLE,
              "bVisible")
RENDER_SWITCH(ArrowsVisible, m_bArrowsVisible, DISPID_IVC_ARROWSVISIBLE, "Visible")
SWITCH(EnableZoneCreating, m_bEnableZoneCreating, DISPID_IVC_ENABLEZONECREATING, "Visible", "bEnable",
       m_pView->IsCreateEnabled(), m_pView->EnableCreate(newVal == VARIANT_TRUE))
SWITCH(EnableZoneChange, m_bEnableZoneChange, DISPID_IVC_ENABLEZONECHANGE, "Visible", "bEnable",
       m_pView->IsChangeEnabled(), m_pView->EnableChange(newVal == VARIANT_TRUE))
SWITCH(ToolbarVisible, m_bToolbarVisible, DISPID_IVC_TOOLBARVISIBLE, "Visible", "bVisible",
       m_pFrame->ToolbarEnabled(), m_pFrame->EnableToolbar(newVal == VARIANT_TRUE))
SWITCH(OverviewVisible, m_bOverviewVisible, DISPID_IVC_OVERVIEWVISIBLE, "Visible", "bVisible",
       m_pView->IsOverviewEnabled(), m_pView->EnableOverview(newVal == VARIANT_TRUE))
SWITCH(ProgressIndicationVisible, m_bProgressIndicationVisible, DISPID_IVC_PROGRESSINDICATIONVISIBLE,
       "Visible", "bVisible", m_pView->IsProgressEnabled(), m_pView->EnableProgress(newVal == VARIANT_TRUE))
SWITCH(LargeToolbarButtons, m_bLargeToolbarButtons, DISPID_IVC_LARGETOOLBARBUTTONS, "Large", "bLarge",
       m_pFrame->LargeButton(), m_pFrame->SetLargeButton(newVal == VARIANT_TRUE))

// These read back as they were given.
LIVE_PROPERTY(MenuVisible, VARIANT_BOOL, m_bMenuVisible, DISPID_IVC_MENUVISIBLE, "Visible", "bVisible",
              m_bMenuVisible, m_pView->m_bMenuVisible = newVal == VARIANT_TRUE)
LIVE_PROPERTY(EnablePrintDialog, VARIANT_BOOL, m_bEnablePrintDialog, DISPID_IVC_ENABLEPRINTDIALOG, "Enable",
              "bEnable", m_bEnablePrintDialog, m_pView->m_bPrintDialog = newVal == VARIANT_TRUE)
PROPERTY_GET_AS("Enable", CIvc, EnableCustomDrawing, VARIANT_BOOL, m_bEnableCustomDrawing, E_POINTER,
                TRACE_MESSAGE(Detail, "Ivc.get_EnableCustomDrawing: <bEnable = ", m_bEnableCustomDrawing,
                              ">"))

HRESULT CIvc::put_EnableCustomDrawing(VARIANT_BOOL newVal) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_SCOPE("Ivc.put_EnableCustomDrawing", "Enable = %i", int(newVal));
    m_bEnableCustomDrawing = newVal;
    const HRESULT result = m_pView ? S_OK : S_FALSE;
    if (m_pView) {
        m_pView->m_render.m_bCustomDraw = newVal == VARIANT_TRUE;
        m_pView->Invalidate();
    }
    CFirePropNotifyEvent::FireOnChanged(GetUnknown(), DISPID_IVC_ENABLECUSTOMDRAWING);
    return trace.LogReturn(result);
}

PROPERTY_GET_AS("Visible", CIvc, BorderVisible, VARIANT_BOOL, m_bBorderVisible, E_POINTER,
                if (m_pView) m_bBorderVisible = ToVariantBool(m_pView->GetExStyle() & WS_EX_CLIENTEDGE);
                TRACE_MESSAGE(Detail, "Ivc.get_BorderVisible: <bVisible = ", m_bBorderVisible, ">"))

HRESULT CIvc::put_BorderVisible(VARIANT_BOOL newVal) {
    TRACE_SCOPE("Ivc.put_BorderVisible", "Visible = %i", int(newVal));
    VARIANT_BOOL visible = VARIANT_FALSE;
    get_BorderVisible(&visible);
    if (newVal == visible)
        return trace.LogReturn(S_OK);
    m_bBorderVisible = newVal;
    if (m_pView) {
        m_pView->ModifyStyleEx(WS_EX_CLIENTEDGE, newVal == VARIANT_TRUE ? WS_EX_CLIENTEDGE : 0);
        // The frame lays its windows out anew only when its size changes.
        CRect place;
        m_pFrame->GetWindowRect(place);
        constexpr UINT sizeOnly = SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE;
        m_pFrame->SetWindowPos(nullptr, 0, 0, 0, 0, sizeOnly | SWP_NOREDRAW);
        m_pFrame->SetWindowPos(nullptr, 0, 0, place.Width(), place.Height(), sizeOnly);
    }
    CFirePropNotifyEvent::FireOnChanged(GetUnknown(), DISPID_BORDERVISIBLE);
    return trace.LogReturn(S_OK);
}

// ---- zoom and view ----------------------------------------------------------------------------------------

LIVE_PROPERTY(Zoom, IVCSPECZOOMFACTORS, m_eZoom, DISPID_IVC_ZOOM, "Zoom", "IVCSPECZOOMFACTORS",
              IVCSPECZOOMFACTORS(m_pView->m_render.GetScaleFactor()), ShowZoom())

void CIvc::ShowZoom() {
    const auto* zoom = std::ranges::find(ZOOM_COMMANDS, int(m_eZoom), &CZoomCommand::nScaleFactor);
    if (zoom == std::end(ZOOM_COMMANDS))
        zoom = std::ranges::find(ZOOM_COMMANDS, IVC_FIT_IN_WINDOW, &CZoomCommand::nScaleFactor);
    if (m_pView->GetActivePage() && m_pView->m_render.HasImage())
        m_pView->SendMessage(WM_COMMAND, zoom->nID);
    else // the first page will come with it
        m_pView->m_render.SetScaleFactor(zoom->nScaleFactor);
}

// They have no value without a view.
#define VIEW_MEASURE(Name, argument, value, look)                                                            \
    HRESULT CIvc::get_##Name(LONG* pVal) {                                                                   \
        AFX_MANAGE_STATE(AfxGetStaticModuleState())                                                          \
        TRACE_SCOPE("Ivc.get_" #Name, argument " = 0x%x", pVal);                                             \
        if (!pVal) {                                                                                         \
            TRACE_MESSAGE(Error, "Ivc.get_" #Name ": invalid parameter!");                                   \
            return trace.LogReturn(E_POINTER);                                                               \
        }                                                                                                    \
        *pVal = m_pView ? look : 0;                                                                          \
        TRACE_MESSAGE(Detail, "Ivc.get_" #Name ": <" value " = ", *pVal, ">");                               \
        return trace.LogReturn(m_pView ? S_OK : S_FALSE);                                                    \
    }
VIEW_MEASURE(ViewWidth, "Width", "lWidth", m_pView->m_render.GetScaledImageSize().cx)
VIEW_MEASURE(ViewHeight, "Height", "lHeight", m_pView->m_render.GetScaledImageSize().cy)
VIEW_MEASURE(ScrollXPos, "Position", "lPosition", m_pView->GetScrollPosition().x)
VIEW_MEASURE(ScrollYPos, "Position", "lPosition", m_pView->GetScrollPosition().y)

// ---- all at once ------------------------------------------------------------------------------------------

void CIvc::PutAllProperties() {
    put_BackColor(m_clrBackground);
    put_TextZoneColor(m_clrTextZone);
    put_ImageZoneColor(m_clrImageZone);
    put_TableZoneColor(m_clrTableZone);
    put_FormZoneColor(m_clrFormZone);
    put_AutoZoneColor(m_clrAutoZone);
    put_IgnoreZoneColor(m_clrIgnoreZone);
    put_VerticalTextZoneColor(m_clrVerticalTextZone);
    put_LeftVerticalTextZoneColor(m_clrLeftVerticalTextZone);
    put_RightVerticalTextZoneColor(m_clrRightVerticalTextZone);
    put_BorderVisible(m_bBorderVisible);
    put_Zoom(m_eZoom);
    put_ZonesVisible(m_bZonesVisible);
    put_RecommendedZoneVisible(m_bRecommendedZoneVisible);
    put_EnableZoneCreating(m_bEnableZoneCreating);
    put_EnableZoneChange(m_bEnableZoneChange);
    put_ArrowsVisible(m_bArrowsVisible);
}

// ---- storing ----------------------------------------------------------------------------------------------

// Properties first, then the arrays.
HRESULT CIvc::IPersistStreamInit_Save(IStream* pStream, BOOL fClearDirty, const ATL_PROPMAP_ENTRY* pMap) {
    TRACE_MESSAGE(Detail, "Ivc.IPersistStreamInit_Save.");
    HRESULT result = IPersistStreamInitImpl<CIvc>::IPersistStreamInit_Save(pStream, fClearDirty, pMap);
    if (FAILED(result)) {
        TRACE_MESSAGE(Error,
                      "Ivc.IPersistStreamInit_Save: IPersistStreamInitImpl<CIvc>::IPersistStreamInit_Save "
                      "failed! HRESULT = ",
                      result);
        return result;
    }
    result = SaveRecordArrays(pStream, GetArrays());
    if (FAILED(result))
        TRACE_MESSAGE(Error, "Ivc.IPersistStreamInit_Save: failed! HRESULT = ", result);
    return result;
}

HRESULT CIvc::IPersistStreamInit_Load(IStream* pStream, const ATL_PROPMAP_ENTRY* pMap) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "Ivc.IPersistStreamInit_Load.");
    const HRESULT result = IPersistStreamInitImpl<CIvc>::IPersistStreamInit_Load(pStream, pMap);
    if (FAILED(result)) {
        TRACE_MESSAGE(Error,
                      "Ivc.IPersistStreamInit_Load: IPersistStreamInitImpl<CIvc>::IPersistStreamInit_Load "
                      "failed! HRESULT = ",
                      result);
        return result;
    }
    LoadRecordArrays(pStream, GetArrays());
    if (!m_pView) {
        TRACE_MESSAGE(Info, "Ivc.IPersistStreamInit_Load: ImageFrame is NULL!");
        return result;
    }
    ApplyToolbars();
    ApplyMenus();
    SetUpBars();
    SetUpView();
    PutAllProperties();
    return result;
}
