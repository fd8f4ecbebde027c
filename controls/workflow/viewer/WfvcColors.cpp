// The thirteen colours: the control keeps them, the view paints with them.
#include "controls/workflow/viewer/Wfvc.h"
#include "frame/control/ScopedValue.h"
#include "platform/core/Machine.h"

constexpr LogChannel traceChannel = LogChannel::WorkflowViewer;

namespace {

// Row i belongs to m_colors[i] and m_colorRecords[i], so all three must keep the same order and
// length.
constexpr struct ColorRow {
    DISPID id;
    const char* name; // of the property, without "Clr"
    HRESULT (HM::IWFView::*set)(COLORREF);
    // Either the number of a system colour or an RGB value, as presetIsSysColor says. COLOR_WINDOW
    // is 5: with the flag it means the window colour, without it the nearly black 0x000005.
    // GridLine has false because its 0xE3E3E3 is a colour itself.
    DWORD preset;
    bool presetIsSysColor = true;
} colorRows[CWfvc::colorCount] = {
    {DISPID_WFVC_VIEWBKCLR, "ViewBK", &HM::IWFView::SetViewBKClr, COLOR_WINDOW},
    {DISPID_WFVC_GRIDLINECLR, "GridLine", &HM::IWFView::SetGridLineClr, RGB(227, 227, 227), false},
    {DISPID_WFVC_TOOLTIPTEXTCLR, "TooltipText", &HM::IWFView::SetTooltipTextClr, COLOR_INFOTEXT},
    {DISPID_WFVC_TOOLTIPBKCLR, "TooltipBK", &HM::IWFView::SetTooltipBKClr, COLOR_INFOBK},
    {DISPID_WFVC_STATIONPIPECLR, "StationPipe", &HM::IWFView::SetStationPipeClr, COLOR_BTNFACE},
    {DISPID_WFVC_STATIONTEXTCLR, "StationText", &HM::IWFView::SetStationTextClr, COLOR_BTNTEXT},
    {DISPID_WFVC_STATIONPROGRESSCLR, "StationProgress", &HM::IWFView::SetStationProgressClr, COLOR_BTNFACE},
    {DISPID_WFVC_STATIONPROGRESSTEXTCLR, "StationProgressText", &HM::IWFView::SetStationProgressTextClr,
     COLOR_BTNTEXT},
    {DISPID_WFVC_OBJECTPROGRESSCLR, "ObjectProgress", &HM::IWFView::SetObjectProgressClr, COLOR_HIGHLIGHT},
    {DISPID_WFVC_OBJECTPROGRESSTEXTCLR, "ObjectProgressText", &HM::IWFView::SetObjectProgressTextClr,
     COLOR_BTNTEXT},
    {DISPID_WFVC_OBJECTTEXTCLR, "ObjectText", &HM::IWFView::SetObjectTextClr, COLOR_BTNTEXT},
    {DISPID_WFVC_SELECTEDOBJECTTEXTCLR, "SelectedObjectText", &HM::IWFView::SetSelectedObjectTextClr,
     COLOR_WINDOW},
    {DISPID_WFVC_ARROWCLR, "Arrow", &HM::IWFView::SetArrowClr, COLOR_HIGHLIGHT},
};

// An unknown id gives colorCount, because find then returns the end of the table.
// DISPID_WFVC_TOOLTIPTEXTCLR gives 2.
size_t IndexOf(DISPID id) { return size_t(std::ranges::find(colorRows, id, &ColorRow::id) - colorRows); }

} // namespace

void CWfvc::SetColorDefaults() {
    for (size_t i = 0; i < colorCount; ++i)
        m_colors[i].SetDefault(colorRows[i].preset, colorRows[i].presetIsSysColor);
}

// Null for an id that is not a colour. The methods that take dispColor from outside test for that;
// GetColor and PutColor do not, and need an id from colorRows.
CCustomColor* CWfvc::FindColor(DISPID id) {
    return IndexOf(id) < colorCount ? &m_colors[IndexOf(id)] : nullptr;
}

HRESULT CWfvc::GetColor(DISPID id, OLE_COLOR* color) {
    const char* const name = colorRows[IndexOf(id)].name;
    const CAccessorTrace trace({logName, logChannel}, ".get_", CStringA(name) + "Clr");
    trace.EnterGet(name, color);
    if (!color) {
        trace.InvalidPointer(name);
        return trace.Return(E_INVALIDARG);
    }
    *color = FindColor(id)->GetColor();
    return trace.Return(S_OK);
}

HRESULT CWfvc::PutColor(DISPID id, OLE_COLOR color) {
    const ColorRow& row = colorRows[IndexOf(id)];
    const CAccessorTrace trace({logName, logChannel}, ".put_", CStringA(row.name) + "Clr");
    trace.EnterPut(row.name, LONG(color));
    // The control's own value comes first and holds without a view. What the view's setter returns
    // is not looked at, so listeners are told in any case.
    FindColor(id)->SetColor(color);
    if (m_ipWFView)
        (m_ipWFView.get()->*row.set)(color);
    // Until the view is created it is the control's own window that has to be painted again.
    if (m_hWnd && !m_bViewCreated)
        Invalidate();
    NotifyChange(id);
    return trace.Return(S_OK);
}

// Through the setters, so that listeners hear of each. Those make a colour custom, which is taken back.
void CWfvc::UpdateColors() {
    TRACE_MESSAGE(Detail, "Wfvc.UpdateColors.");
    // Each setter may call listeners, and one of them may release the control in the middle of the
    // list.
    const CComPtr<IUnknown> hold(GetUnknown());
    put_TabStop(m_bTabStop);
    put_ViewerMode(m_eViewerMode);
    put_BorderVisible(m_bBorderVisible);
    put_ElasticStations(m_bElasticMode);
    for (size_t i = 0; i < colorCount; ++i) {
        // Asked before PutColor, whose SetColor changes the answer.
        const bool automatic = m_colors[i].IsDefault();
        PutColor(colorRows[i].id, m_colors[i].GetColor());
        if (automatic)
            m_colors[i].Reset();
    }
}

HRESULT CWfvc::IsColorAuto(LONG dispColor, VARIANT_BOOL* bAuto) {
    TRACE_SCOPE("Wfvc.IsColorAuto", "dispColor = %i", dispColor);
    const CCustomColor* const color = FindColor(dispColor);
    // With both arguments wrong, the null pointer is the one named in the trace.
    if (!bAuto || !color) {
        TRACE_MESSAGE(Error, "Wfvc.IsColorAuto: ", bAuto ? "dispColor" : "Auto", " parameter is invalid!");
        return trace.LogReturn(E_FAIL);
    }
    *bAuto = ToVariantBool(color->IsDefault());
    return trace.LogReturn(S_OK);
}

HRESULT CWfvc::SetColorAuto(LONG dispColor, VARIANT_BOOL bAuto) {
    TRACE_SCOPE("Wfvc.SetColorAuto", "dispColor = %i, bAuto = %i", dispColor, bAuto);
    CCustomColor* const color = FindColor(dispColor);
    if (!color) {
        TRACE_MESSAGE(Error, "Wfvc.SetColorAuto: dispColor parameter is invalid!");
        return trace.LogReturn(E_FAIL);
    }
    color->Reset();
    return trace.LogReturn(S_OK);
}

HRESULT CWfvc::GetColorAutoValue(LONG dispColor, OLE_COLOR* clrRet) {
    TRACE_SCOPE("Wfvc.GetColorAutoValue", "dispColor = %i", dispColor);
    const CCustomColor* const color = FindColor(dispColor);
    if (!clrRet || !color) {
        TRACE_MESSAGE(Error, "Wfvc.GetColorAutoValue: ", clrRet ? "dispColor" : "Ret",
                      " parameter is invalid!");
        return trace.LogReturn(clrRet ? E_FAIL : E_INVALIDARG);
    }
    *clrRet = color->GetDefaultColor();
    // Asking for the value is itself told to listeners. One that asks again from its handler finds
    // the flag set and gets the value without another notice; otherwise the two would call each
    // other without end. `hold` is declared before `telling` and so is let go last.
    if (!m_bTellingAutoValue) { // a listener may ask again
        const CComPtr<IUnknown> hold(GetUnknown());
        const CScopedValue telling(m_bTellingAutoValue, true);
        NotifyChange(dispColor);
    }
    return trace.LogReturn(S_OK);
}
