/*
 * Lists the pairs of source and event name that an event manager accepts from its construction on.
 * EventManager copies them into its templates, and Source::CreateEvent returns E_FAIL for a pair
 * that is neither here nor added by RegisterEventTemplate. Handlers are matched by the same two
 * strings.
 */
#include "toolkit/framework/EventNames.h"

namespace HM {
namespace {

// Both strings count, with exact case: "NewPage" can be created from "DocMan" but not from
// "WFProc". The order of the rows means nothing, as they end up in a set, and a repeated row would
// change nothing.
const EventName names[] = {
    {"DocMan", "NewDoc"},
    {"DocMan", "BeginLoad"},
    {"DocMan", "EndLoad"},
    {"DocMan", "BeginCloseDoc"},
    {"DocMan", "EndCloseDoc"},
    {"DocMan", "BeginSave"},
    {"DocMan", "EndSave"},
    {"DocMan", "NewPage"},
    {"DocMan", "BeginRemovePage"},
    {"DocMan", "BeginRemovePages"},
    {"DocMan", "RemovePage"},
    {"DocMan", "RemovePages"},
    {"DocMan", "MovePage"}, // never fired, but views listen to it
    {"DocMan", "MovePages"},
    {"DocMan", "ClearPage"},
    {"DocMan", "ActPChanged"},
    {"DocMan", "PSChanged"},
    {"DocMan", "PImageChanged"},
    {"DocMan", "PStatisticsChanged"},
    {"DocMan", "ThumbImgChanged"},
    {"DocMan", "BeginPFProgress"},
    {"DocMan", "PFProgress"},
    {"DocMan", "EndPFProgress"},
    {"DocMan", "PrepareZonesChanged"},
    {"DocMan", "ZonesChanged"},
    {"DocMan", "DocumentCDChange"},
    {"WFProc", "WFProcBegin"},
    {"WFProc", "WFProcEnd"},
    {"WFActHost", "WFA_InitDone"},
    {"WFActHost", "WFA_OPB"},
    {"WFActHost", "WFA_OPE"},
    {"WFActHost", "WFA_ObjProg"},
    {"WFActHost", "WFA_UTEnter"},
    {"WFActHost", "WFA_UTLeave"},
    {"WFActHost", "ActStateXChg"},
    {"WFStepHost", "WFS_OPE"},
    {"ESN_ACT_IMGPREPROC", "EN_IMGPREPROC"},
    {"ESN_ACT_IMGPREPROC", "EN_IMGPREPROCTEMPLATE"},
    {"ActExportImg", "EN_EXPORTDOC_BEGIN"},
    {"ActExportImg", "EN_EXPORTDOC_END"},
    {"ESN_ACT_SAVEKWY", "EN_SAVEKWY_FILENAME"},
    {"ESN_ACT_PROOF", "EN_PROOF_QUERYEDITOR"},
    {"ESN_ACT_RECIMG", "EN_RECIMG_QUERYEDITOR"},
    {"ESN_ACT_TEXTMARK", "EN_TM_QUERYEDITOR"},
    {"ESN_ACT_TEXTMARK", "EN_TEXTMARK"},
    {"WFMgr", "WFChg"},
    {"WFVIEW", "WFVSClick"},
    {"WorkflowAssistant", "ValidateWorkflow"},
    {"ESN_TVC", "EN_TVC_PAGESPASTED"},
    {"ESN_DMC", "EN_DMC_PAGESPASTED"},
    {"ESN_TEC", "EN_TEC_DRAWPOS"},
    {"ESN_TEC", "EN_TEC_DRAWRECT"},
};

} // namespace

// The span refers to the static table itself, so it stays valid and nobody has to free it.
std::span<const EventName> knownEvents() { return names; }

} // namespace HM
