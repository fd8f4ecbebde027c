// The control's plain properties. While there is a view, it has the true values and the control's copies
// follow it; without one the copies are kept for the next view.
#include "controls/imageviewer/ImageFrame.h"
#include "controls/imageviewer/ImageView.h"
#include "controls/imageviewer/Ivc.h"
#include "frame/customise/RecordStream.h"

// Ties the control's properties to its windows through one table, whose rows hold a dispatch id,
// the stored copy, a function that applies the value and one that reads it back. Three templates
// build the rows that differ just in a tint, a flag or a pair of methods; ShowBorder and ShowZoom
// do the work for two rows that need more than an assignment. Saving writes the property map and
// then the record arrays to the stream, and loading reads them in that order. If there is a view
// after loading, the bars and the view are set up anew and PutAllProperties runs last.
constexpr LogChannel traceChannel = LogChannel::ImageViewer;

// ---- rows that are alike ----------------------------------------------------------------------------------

template <int nTint>
CProperty<CIvc> CIvc::ZoneColor(DISPID id, const char* name, CPropertyField<CIvc> field, const char* argument,
                                const char* label) {
    // The tint is a template argument, so neither lambda captures anything and each instance of
    // the template has its own pair of functions.
    const auto apply = [](CIvc& c, LONG colour) {
        c.m_pView->m_render.SetMask(nTint, COLORREF(colour));
        // Invalidate just marks the window for painting. The mask is already set by the time
        // WM_PAINT arrives, so the zones come out in the new colour.
        c.m_pView->Invalidate();
    };
    // Reads the renderer's mask and not the control's copy, so a colour that was changed in the
    // renderer is seen as well.
    const auto refresh = [](CIvc& c) { return LONG(c.m_pView->m_render.GetMask(nTint)); };
    return {id, name, field, apply, refresh, argument, label};
}

// Only VARIANT_TRUE switches something on.
template <auto flag>
CProperty<CIvc> CIvc::RenderSwitch(DISPID id, const char* name, CPropertyField<CIvc> field,
                                   const char* label) {
    // The value arrives as a LONG holding a VARIANT_BOOL: -1 switches the flag on, while 0 and
    // also 1 switch it off.
    const auto apply = [](CIvc& c, LONG on) {
        c.m_pView->m_render.*flag = on == VARIANT_TRUE;
        c.m_pView->Invalidate();
    };
    // The LONG return type is written out so that the lambda has the same signature as those of
    // the colour rows, whatever type ToVariantBool yields.
    const auto refresh = [](CIvc& c) -> LONG { return ToVariantBool(c.m_pView->m_render.*flag); };
    return {id, name, field, apply, refresh, "Visible", label};
}

// Serves switches that are reached through a setter and a getter. The window is a template
// argument too, because some of these rows belong to the view and others to the frame; the pointer
// is looked up in the control at the time of the call, so a row stays valid when the control gets
// a new window.
template <auto window, auto set, auto get>
CProperty<CIvc> CIvc::Switch(DISPID id, const char* name, CPropertyField<CIvc> field, const char* argument,
                             const char* label) {
    const auto apply = [](CIvc& c, LONG on) {
        // The guard has to be in place before the setter starts, and it lasts until the setter has
        // returned.
        const CLifeGuard guard(c.*window);
        ((c.*window)->*set)(on == VARIANT_TRUE);
    };
    // Asks the window itself, so the answer follows a switch that was changed there and not
    // through the property.
    const auto refresh = [](CIvc& c) -> LONG { return ToVariantBool(((c.*window)->*get)()); };
    return {id, name, field, apply, refresh, argument, label};
}

// ---- the table --------------------------------------------------------------------------------------------

// clang-format off
const CPropertyTable<CIvc> CIvc::m_properties({}, {
    {DISPID_BACKCOLOR, "BackColor", Stored<&CIvc::m_clrBackground>,
     [](CIvc& c, LONG colour) {
         // The background is a plain member of the renderer and has no tint index, which is why
         // this row is written out and doesn't use ZoneColor.
         c.m_pView->m_render.m_crBackColor = COLORREF(colour);
         c.m_pView->Invalidate();
     },
     [](CIvc& c) { return LONG(c.m_pView->m_render.m_crBackColor); }, "BackColor", "clrBackColor"},
    ZoneColor<TINT_TEXT>(DISPID_IVC_TEXTZONECOLOR, "TextZoneColor",
        Stored<&CIvc::m_clrTextZone>, "TextZoneColor", "clrTextZoneColor"),
    ZoneColor<TINT_IMAGE>(DISPID_IVC_IMAGEZONECOLOR, "ImageZoneColor",
        Stored<&CIvc::m_clrImageZone>, "ImageZoneColor", "clrImageZoneColor"),
    ZoneColor<TINT_TABLE>(DISPID_IVC_TABLEZONECOLOR, "TableZoneColor",
        Stored<&CIvc::m_clrTableZone>, "TableZoneColor", "clrTableZoneColor"),
    ZoneColor<TINT_FORM>(DISPID_IVC_FORMZONECOLOR, "FormZoneColor",
        Stored<&CIvc::m_clrFormZone>, "FormZoneColor", "clrFormZoneColor"),
    ZoneColor<TINT_AUTO>(DISPID_IVC_AUTOZONECOLOR, "AutoZoneColor",
        Stored<&CIvc::m_clrAutoZone>, "AutoZoneColor", "clrAutoZoneColor"),
    ZoneColor<TINT_IGNORE>(DISPID_IVC_IGNOREZONECOLOR, "IgnoreZoneColor",
        Stored<&CIvc::m_clrIgnoreZone>, "IgnoreZoneColor", "clrIgnoreZoneColor"),
    ZoneColor<TINT_VERTICALTEXT>(DISPID_IVC_VERTICALTEXTZONECOLOR, "VerticalTextZoneColor",
        Stored<&CIvc::m_clrVerticalTextZone>, "TextZoneColor", "clrTextZoneColor"),
    ZoneColor<TINT_LEFTVERTICALTEXT>(DISPID_IVC_LEFTVERTICALTEXTZONECOLOR, "LeftVerticalTextZoneColor",
        Stored<&CIvc::m_clrLeftVerticalTextZone>, "TextZoneColor", "clrTextZoneColor"),
    ZoneColor<TINT_RIGHTVERTICALTEXT>(DISPID_IVC_RIGHTVERTICALTEXTZONECOLOR, "RightVerticalTextZoneColor",
        Stored<&CIvc::m_clrRightVerticalTextZone>, "TextZoneColor", "clrTextZoneColor"),

    RenderSwitch<&CImgRender::m_bZonesVisible>(DISPID_IVC_ZONESVISIBLE,
        "ZonesVisible", Stored<&CIvc::m_bZonesVisible>, "bVisible"),
    RenderSwitch<&CImgRender::m_bRecommendedZoneVisible>(DISPID_IVC_RECOMMENDEDZONEVISIBLE,
        "RecommendedZoneVisible", Stored<&CIvc::m_bRecommendedZoneVisible>, "bVisible"),
    RenderSwitch<&CImgRender::m_bArrowsVisible>(DISPID_IVC_ARROWSVISIBLE,
        "ArrowsVisible", Stored<&CIvc::m_bArrowsVisible>, "Visible"),
    Switch<&CIvc::m_pView, &CImageView::EnableCreate, &CImageView::IsCreateEnabled>(
        DISPID_IVC_ENABLEZONECREATING, "EnableZoneCreating",
        Stored<&CIvc::m_bEnableZoneCreating>, "Visible", "bEnable"),
    Switch<&CIvc::m_pView, &CImageView::EnableChange, &CImageView::IsChangeEnabled>(
        DISPID_IVC_ENABLEZONECHANGE, "EnableZoneChange",
        Stored<&CIvc::m_bEnableZoneChange>, "Visible", "bEnable"),
    Switch<&CIvc::m_pView, &CImageView::EnableOverview, &CImageView::IsOverviewEnabled>(
        DISPID_IVC_OVERVIEWVISIBLE, "OverviewVisible",
        Stored<&CIvc::m_bOverviewVisible>, "Visible", "bVisible"),
    Switch<&CIvc::m_pView, &CImageView::EnableProgress, &CImageView::IsProgressEnabled>(
        DISPID_IVC_PROGRESSINDICATIONVISIBLE, "ProgressIndicationVisible",
        Stored<&CIvc::m_bProgressIndicationVisible>, "Visible", "bVisible"),
    Switch<&CIvc::m_pFrame, &CImageFrame::EnableToolbar, &CImageFrame::ToolbarEnabled>(
        DISPID_IVC_TOOLBARVISIBLE, "ToolbarVisible",
        Stored<&CIvc::m_bToolbarVisible>, "Visible", "bVisible"),
    Switch<&CIvc::m_pFrame, &CImageFrame::SetLargeButton, &CImageFrame::LargeButton>(
        DISPID_IVC_LARGETOOLBARBUTTONS, "LargeToolbarButtons",
        Stored<&CIvc::m_bLargeToolbarButtons>, "Large", "bLarge"),

    // These read back as they were given.
    {DISPID_IVC_MENUVISIBLE, "MenuVisible", Stored<&CIvc::m_bMenuVisible>,
     [](CIvc& c, LONG on) { c.m_pView->m_bMenuVisible = on == VARIANT_TRUE; }, nullptr, "Visible", "bVisible"},
    {DISPID_IVC_ENABLEPRINTDIALOG, "EnablePrintDialog", Stored<&CIvc::m_bEnablePrintDialog>,
     [](CIvc& c, LONG on) { c.m_pView->m_bPrintDialog = on == VARIANT_TRUE; }, nullptr, "Enable", "bEnable"},
    {DISPID_IVC_ENABLECUSTOMDRAWING, "EnableCustomDrawing", Stored<&CIvc::m_bEnableCustomDrawing>,
     [](CIvc& c, LONG on) {
         c.m_pView->m_render.m_bCustomDraw = on == VARIANT_TRUE;
         // The two rows above just set a flag on the view. This flag belongs to the renderer, so
         // what is on the screen has to be painted again.
         c.m_pView->Invalidate();
     },
     nullptr, "Enable", "bEnable", PROPERTY_NEEDS_VIEW},

    {DISPID_BORDERVISIBLE, "BorderVisible", Stored<&CIvc::m_bBorderVisible>,
     [](CIvc& c, LONG) { c.ShowBorder(); },
     [](CIvc& c) -> LONG { return ToVariantBool(c.m_pView->GetExStyle() & WS_EX_CLIENTEDGE); },
     "Visible", "bVisible", PROPERTY_SKIP_UNCHANGED},
    {DISPID_IVC_ZOOM, "Zoom", Stored<&CIvc::m_eZoom>,
     [](CIvc& c, LONG) { c.ShowZoom(); },
     [](CIvc& c) -> LONG { return c.m_pView->m_render.GetScaleFactor(); }, "Zoom", "IVCSPECZOOMFACTORS"},

    {DISPID_IVC_VIEWWIDTH, "ViewWidth", {}, nullptr,
     [](CIvc& c) -> LONG { return c.m_pView->m_render.GetScaledImageSize().cx; }, "Width", "lWidth"},
    {DISPID_IVC_VIEWHEIGHT, "ViewHeight", {}, nullptr,
     [](CIvc& c) -> LONG { return c.m_pView->m_render.GetScaledImageSize().cy; }, "Height", "lHeight"},
    {DISPID_IVC_SCROLLXPOS, "ScrollXPos", {}, nullptr,
     [](CIvc& c) -> LONG { return c.m_pView->GetScrollPosition().x; }, "Position", "lPosition"},
    {DISPID_IVC_SCROLLYPOS, "ScrollYPos", {}, nullptr,
     [](CIvc& c) -> LONG { return c.m_pView->GetScrollPosition().y; }, "Position", "lPosition"},
});
// clang-format on

void CIvc::ShowBorder() {
    // The border is a style of the view, but the frame has to make room for it. The frame is kept
    // in a local so that the guard and the calls below deal with the same object, even if m_pFrame
    // changes on the way.
    CImageFrame* const pFrame = m_pFrame;
    const CLifeGuard guard(pFrame);
    // ModifyStyleEx removes first and adds afterwards. Removing the bit in both cases and adding
    // it just for VARIANT_TRUE lets one call serve showing and hiding.
    m_pView->ModifyStyleEx(WS_EX_CLIENTEDGE, m_bBorderVisible == VARIANT_TRUE ? WS_EX_CLIENTEDGE : 0);
    // The frame lays its windows out again only when its size changes.
    CRect place;
    // The size must be taken before the frame is shrunk, as it is needed to restore it. The
    // rectangle is in screen coordinates, which does no harm because its width and height are all
    // that is used.
    pFrame->GetWindowRect(place);
    // With SWP_NOMOVE the zero coordinates in the calls below are ignored and the frame stays
    // where it is.
    constexpr UINT sizeOnly = SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE;
    // Setting the present size again would change nothing, so the frame goes through an empty
    // size: 640 by 480 becomes 0 by 0 and then 640 by 480 again. The first step doesn't redraw,
    // which spares the user a flicker; the second does.
    pFrame->SetWindowPos(nullptr, 0, 0, 0, 0, sizeOnly | SWP_NOREDRAW);
    pFrame->SetWindowPos(nullptr, 0, 0, place.Width(), place.Height(), sizeOnly);
}

// Finds the command that belongs to the stored zoom and either runs it or leaves its factor for
// later. The projection makes the search compare m_eZoom with the nScaleFactor of the table's
// entries.
void CIvc::ShowZoom() {
    const auto* zoom = std::ranges::find(ZOOM_COMMANDS, int(m_eZoom), &CZoomCommand::nScaleFactor);
    // A factor without a command of its own becomes fit in window. ZOOM_COMMANDS must keep an
    // entry for that factor, because the result of this second search is used as it is.
    if (zoom == std::end(ZOOM_COMMANDS))
        zoom = std::ranges::find(ZOOM_COMMANDS, IVC_FIT_IN_WINDOW, &CZoomCommand::nScaleFactor);
    // With a page and its image present, the zoom takes the path of a user's command. SendMessage
    // returns when the command has been handled, so the new scale is in force when this method
    // ends.
    if (m_pView->GetActivePage() && m_pView->m_render.HasImage())
        m_pView->SendMessage(WM_COMMAND, zoom->nID);
    else // the first page will come with it
        m_pView->m_render.SetScaleFactor(zoom->nScaleFactor);
}

// Goes through the listed ids in the order given. A new row in the table is not included by
// itself: its id has to be added here if the value must be put again after loading. The switches
// for the tool bar, menu, overview, progress, print dialog and custom drawing are not in this
// list.
void CIvc::PutAllProperties() {
    m_properties.PutAgain(*this,
                          {DISPID_BACKCOLOR, DISPID_IVC_TEXTZONECOLOR, DISPID_IVC_IMAGEZONECOLOR,
                           DISPID_IVC_TABLEZONECOLOR, DISPID_IVC_FORMZONECOLOR, DISPID_IVC_AUTOZONECOLOR,
                           DISPID_IVC_IGNOREZONECOLOR, DISPID_IVC_VERTICALTEXTZONECOLOR,
                           DISPID_IVC_LEFTVERTICALTEXTZONECOLOR, DISPID_IVC_RIGHTVERTICALTEXTZONECOLOR,
                           DISPID_BORDERVISIBLE, DISPID_IVC_ZOOM, DISPID_IVC_ZONESVISIBLE,
                           DISPID_IVC_RECOMMENDEDZONEVISIBLE, DISPID_IVC_ENABLEZONECREATING,
                           DISPID_IVC_ENABLEZONECHANGE, DISPID_IVC_ARROWSVISIBLE});
}

// ---- storing ----------------------------------------------------------------------------------------------

// Properties first, then the arrays.
HRESULT CIvc::IPersistStreamInit_Save(IStream* pStream, BOOL fClearDirty, const ATL_PROPMAP_ENTRY* pMap) {
    TRACE_MESSAGE(Detail, "Ivc.IPersistStreamInit_Save.");
    // The base class writes the entries of the ATL property map. The arrays follow directly behind
    // them, so they can be found again only by a reader that has gone through the same entries.
    HRESULT result = IPersistStreamInitImpl<CIvc>::IPersistStreamInit_Save(pStream, fClearDirty, pMap);
    if (FAILED(result)) {
        TRACE_MESSAGE(Error,
                      "Ivc.IPersistStreamInit_Save: IPersistStreamInitImpl<CIvc>::IPersistStreamInit_Save "
                      "failed! HRESULT = ",
                      result);
        // Without complete properties, arrays behind them would be read from the wrong place, so
        // nothing more is written.
        return result;
    }
    // Saving and loading both take the list from GetArrays. Changing its order or its members
    // changes the layout of the stream, and streams stored before would no longer match.
    result = SaveRecordArrays(pStream, GetArrays());
    if (FAILED(result))
        TRACE_MESSAGE(Error, "Ivc.IPersistStreamInit_Save: failed! HRESULT = ", result);
    return result;
}

HRESULT CIvc::IPersistStreamInit_Load(IStream* pStream, const ATL_PROPMAP_ENTRY* pMap) {
    // Makes this module's MFC state current until the method returns. The host calls in from
    // outside, and without this MFC would look for resources and window maps in the state of the
    // caller.
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "Ivc.IPersistStreamInit_Load.");
    const HRESULT result = IPersistStreamInitImpl<CIvc>::IPersistStreamInit_Load(pStream, pMap);
    if (FAILED(result)) {
        TRACE_MESSAGE(Error,
                      "Ivc.IPersistStreamInit_Load: IPersistStreamInitImpl<CIvc>::IPersistStreamInit_Load "
                      "failed! HRESULT = ",
                      result);
        // After a failure the position in the stream is unknown, so the arrays are not tried and
        // the windows stay as they are.
        return result;
    }
    LoadRecordArrays(pStream, GetArrays());
    // A host may load the control before it has a window. This is a success: the values stay in
    // the members.
    if (!m_pView) {
        TRACE_MESSAGE(Info, "Ivc.IPersistStreamInit_Load: ImageFrame is NULL!");
        return result;
    }
    // These steps come after both reads so that they work with the loaded values, and after the
    // check above because they need the windows. PutAllProperties reaches through m_pView and
    // m_pFrame, so it follows the set-up.
    ApplyToolbars();
    ApplyMenus();
    SetUpBars();
    SetUpView();
    PutAllProperties();
    return result;
}
