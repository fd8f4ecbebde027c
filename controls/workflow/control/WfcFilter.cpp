// The step flags: as properties, as stored, and as answers to the assistant.
#include "controls/workflow/control/Wfc.h"
#include "frame/control/EventParameters.h"

constexpr LogChannel traceChannel = LogChannel::Workflow;

namespace {

// In the order of their ids.
constexpr struct StepFlag {
    // The row number is also the index into m_bShowStep, so swapping two rows would tie each of
    // the two properties to the other's stored value.
    DISPID id;
    const char* name;
    // IsStepTypeShown searches by this and stops at the first match, so a type listed twice would
    // leave the later flag without effect.
    GUID type;
} stepFlags[CWfc::stepFlagCount] = {
    {DISPID_WFC_SHOWLOADFILES, "ShowLoadFiles", HM::STEPTYPE_LoadFiles},
    {DISPID_WFC_SHOWSCANIMAGES, "ShowScanImages", HM::STEPTYPE_ScanImages},
    {DISPID_WFC_SHOWLOADFROMSHAREPOINT, "ShowLoadFromSharePoint", HM::STEPTYPE_LoadFromSharePoint},
    {DISPID_WFC_SHOWLOADFROMFTP, "ShowLoadFromFTP", HM::STEPTYPE_LoadFromFTP},
    {DISPID_WFC_SHOWOPENKWY, "ShowOpenKWY", HM::STEPTYPE_OpenKWY},
    {DISPID_WFC_SHOWENHANCEIMAGES, "ShowEnhanceImages", HM::STEPTYPE_EnhanceImages},
    {DISPID_WFC_SHOWZONEIMAGES, "ShowZoneImages", HM::STEPTYPE_ZoneImages},
    {DISPID_WFC_SHOWRECOGNIZE, "ShowRecognize", HM::STEPTYPE_Recognize},
    {DISPID_WFC_SHOWCORRECTRESULT, "ShowCorrectResult", HM::STEPTYPE_CorrectResult},
    {DISPID_WFC_SHOWSAVETOSHAREPOINT, "ShowSaveToSharePoint", HM::STEPTYPE_SaveToSharePoint},
    {DISPID_WFC_SHOWSENDINMAIL, "ShowSendInMail", HM::STEPTYPE_SendInMail},
    {DISPID_WFC_SHOWSAVETOFTP, "ShowSaveToFTP", HM::STEPTYPE_SaveToFTP},
    {DISPID_WFC_SHOWSAVE, "ShowSave", HM::STEPTYPE_Save},
    {DISPID_WFC_SHOWSAVEASKWY, "ShowSaveAsKWY", HM::STEPTYPE_SaveAsKWY},
    {DISPID_WFC_SHOWSAVETOCLIPBOARD, "ShowSaveToClipboard", HM::STEPTYPE_SaveToClipboard},
    {DISPID_WFC_SHOWSAVETOODMA, "ShowSaveToODMA", HM::STEPTYPE_SaveToODMA},
    {DISPID_WFC_SHOWLOADFROMODMA, "ShowLoadFromODMA", HM::STEPTYPE_LoadFromODMA},
    {DISPID_WFC_SHOWLOADFROMLOTUSNOTES, "ShowLoadFromLotusNotes", HM::STEPTYPE_LoadFromLotusNotes},
    {DISPID_WFC_SHOWLOADDIGITALCAMERAFILES, "ShowLoadDigitalCameraFiles",
     HM::STEPTYPE_LoadDigitalCameraFiles},
    {DISPID_WFC_SHOWLOADFROMHUMMINGBIRD, "ShowLoadFromHummingBird", HM::STEPTYPE_LoadFromHummingBird},
    {DISPID_WFC_SHOWSAVETOHUMMINGBIRD, "ShowSaveToHummingBird", HM::STEPTYPE_SaveToHummingBird},
    {DISPID_WFC_SHOWLOADFROMIMANAGE, "ShowLoadFromIManage", HM::STEPTYPE_LoadFromIManage},
    {DISPID_WFC_SHOWSAVETOIMANAGE, "ShowSaveToIManage", HM::STEPTYPE_SaveToIManage},
    {DISPID_WFC_SHOWMARKTEXT, "ShowMarkText", HM::STEPTYPE_MarkText},
    {DISPID_WFC_SHOWEXTRACTFORMDATA, "ShowExtractFormData", HM::STEPTYPE_ExtractFormData},
};

// Works in two steps: FindStep turns the step's id and type into a position, and GetStepEntry must
// then find an entry there. The second call has to return exactly S_OK, so S_FALSE counts as not
// held. The entry itself is dropped; only its presence matters.
bool ContainsStep(HM::IWFDescription& description, REFGUID step, REFGUID type) {
    LONG position = -1;
    HM::IP<IUnknown> entry;
    return SUCCEEDED(description.FindStep(step, type, &position)) &&
           description.GetStepEntry(HM::STEPENTRY_SELECTOR1, HM::STEPENTRY_SELECTOR2, position,
                                    entry.Reset()) == S_OK;
}

} // namespace

// Stored takes the element's index as a template argument, which a loop variable can't supply. The
// lambda is therefore called at once with the indices 0 to 24, and each one expands to a row that
// joins stepFlags[i] to m_bShowStep[i].
const CPropertyTable<CWfc> CWfc::m_properties(
    {.nullPointerResult = E_INVALIDARG}, []<size_t... index>(std::index_sequence<index...>) {
        std::vector<CProperty<CWfc>> rows{
            {DISPID_WFC_EDITMODE, "EditMode", Stored<&CWfc::m_lEditMode>, nullptr, nullptr, "lEditMode"},
            {stepFlags[index].id, stepFlags[index].name, Stored<&CWfc::m_bShowStep, index>, nullptr, nullptr,
             "bEnable"}...};
        // The edit mode was listed first above; by its id of 79 it moves between 78 and 80.
        std::ranges::sort(rows, {}, &CProperty<CWfc>::id); // listeners hear of a load in this order
        return rows;
    }(std::make_index_sequence<stepFlagCount>()));

// ATL's Load calls this method through the derived class, so it takes the place of the base's
// version, which still does the reading.
HRESULT CWfc::IPersistStreamInit_Load(IStream* pStream, const ATL_PROPMAP_ENTRY* pMap) {
    TRACE_SCOPE("Wfc.IPersistStreamInit_Load");
    if (const HRESULT result = IPersistStreamInitImpl::IPersistStreamInit_Load(pStream, pMap);
        FAILED(result)) {
        // The caller learns only E_FAIL; the real cause goes to the log. Values read before the
        // failure stay in the members, and they are not put again.
        TRACE_MESSAGE(Error, "Wfc.IPersistStreamInit_Load: failed! HRESULT = ", result);
        return trace.LogReturn(E_FAIL);
    }
    // The base has written the raw entries directly into the members, past the put methods.
    // Without this call nobody would hear that the values have changed.
    m_properties.PutAllAgain(*this);
    return trace.LogReturn(S_OK);
}

bool CWfc::IsStepTypeShown(REFGUID type) {
    const auto flag = std::ranges::find(stepFlags, type, &StepFlag::type);
    // A type that has no flag can't be switched off by the host, so it is allowed, with
    // STEPTYPE_UnflaggedStep as the one exception.
    if (flag == std::end(stepFlags))
        return type != HM::STEPTYPE_UnflaggedStep;
    // Starts as false, so a flag that can't be read hides its step.
    VARIANT_BOOL shown = VARIANT_FALSE;
    m_properties.Get(*this, flag->id, &shown);
    // VARIANT_TRUE is -1, so a flag that holds 1 counts as off.
    return shown == VARIANT_TRUE;
}

// A step that the workflow holds already stays allowed, whatever its flag says.
void CWfc::OnValidateWF(const CFrameworkEvent& event) {
    TRACE_MESSAGE(Detail, "Wfc.OnValidateWF.");
    const auto step = EventObject<HM::IWFStep>(event, HM::EPN_WFSTEP);
    const auto description = EventObject<HM::IWFDescription>(event, HM::EPN_WFDESC);
    // The event's own value is the fallback: it goes back unchanged when there is no step or its
    // ids can't be read.
    bool valid = EventLong(event, HM::EPN_VALID, FALSE);
    // The flag is asked first, so the description is searched only for a type that is not shown.
    // Without a description such a step is refused.
    if (GUID id, type; step && SUCCEEDED(step->GetIds(&id, &type)))
        valid = IsStepTypeShown(type) || (description && ContainsStep(*description.get(), id, type));
    if (HM::IP<HM::IDSVar> answer; SUCCEEDED(event->CreateEventParam(HM::EPN_VALID, answer.Out())))
        answer->SetAsBool(valid);
}
