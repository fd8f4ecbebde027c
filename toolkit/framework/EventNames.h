// The names of the framework's event sources, their events and the events' parameters.
#pragma once

#include "platform/core/Types.h"

#include <span>

namespace HM {

// ---- sources ----
inline constexpr char ESN_DOCMAN[] = "DocMan";
// Like the other names here, this is an inline array: one object in the whole program, alive until
// the program ends, so a table can keep a plain pointer to it. Sources and handlers exchange the
// text and not the constant, so a changed text no longer meets code that was built with the former
// one.
inline constexpr char ESN_WFPROC[] = "WFProc";
inline constexpr char ESN_WFACTHOST[] = "WFActHost";
inline constexpr char ESN_WFSTEPHOST[] = "WFStepHost";
// From here on some texts repeat the constant's own name and others are short words, such as
// ActExportImg two lines below. The text can't be derived from the constant, so use the constant
// and don't type the text.
inline constexpr char ESN_ACT_IMGPREPROC[] = "ESN_ACT_IMGPREPROC";
inline constexpr char ESN_ACT_ZONING[] = "ESN_ACT_ZONING";
inline constexpr char ESN_ACTEXPORTIMG[] = "ActExportImg";
inline constexpr char ESN_ACT_SAVEKWY[] = "ESN_ACT_SAVEKWY";
inline constexpr char ESN_ACT_PROOF[] = "ESN_ACT_PROOF";
inline constexpr char ESN_ACT_RECIMG[] = "ESN_ACT_RECIMG";
inline constexpr char ESN_ACT_TEXTMARK[] = "ESN_ACT_TEXTMARK";
inline constexpr char ESN_WFMGR[] = "WFMgr";
// The text is in capitals, unlike WFMgr above.
inline constexpr char ESN_WFVIEW[] = "WFVIEW";
inline constexpr char ESN_WORKFLOWASSISTANT[] = "WorkflowAssistant";
inline constexpr char ESN_TVC[] = "ESN_TVC";
inline constexpr char ESN_DMC[] = "ESN_DMC";
inline constexpr char ESN_TEC[] = "ESN_TEC";
inline constexpr char ESN_STEP_PREPROCESS[] = "ESN_STEP_PREPROCESS";
inline constexpr char ESN_STEP_ZONETEMP[] = "ESN_STEP_ZONETEMP";
inline constexpr char ESN_STEP_RCI[] = "ESN_STEP_RCI";
inline constexpr char ESN_STEP_PRO[] = "ESN_STEP_PRO";

// ---- events; knownEvents says which source fires them ----
inline constexpr char EN_NEWDOC[] = "NewDoc";
inline constexpr char EN_BEGINLOAD[] = "BeginLoad";
inline constexpr char EN_ENDLOAD[] = "EndLoad";
inline constexpr char EN_BEGINCLOSEDOC[] = "BeginCloseDoc";
inline constexpr char EN_ENDCLOSEDOC[] = "EndCloseDoc";
inline constexpr char EN_BEGINSAVE[] = "BeginSave";
inline constexpr char EN_ENDSAVE[] = "EndSave";
inline constexpr char EN_NEWPAGE[] = "NewPage";
// The forms for one page and for several are separate events, though RemovePage and RemovePages
// differ by a single letter. A handler row that names one of them isn't called for the other, so a
// handler that follows all removals needs rows for both. The same goes for MovePage and MovePages.
inline constexpr char EN_BEGINREMOVEPAGE[] = "BeginRemovePage";
inline constexpr char EN_BEGINREMOVEPAGES[] = "BeginRemovePages";
inline constexpr char EN_REMOVEPAGE[] = "RemovePage";
inline constexpr char EN_REMOVEPAGES[] = "RemovePages";
inline constexpr char EN_MOVEPAGE[] = "MovePage";
inline constexpr char EN_MOVEPAGES[] = "MovePages";
inline constexpr char EN_CLEARPAGE[] = "ClearPage";
inline constexpr char EN_ACTPCHANGED[] = "ActPChanged";
inline constexpr char EN_PSCHANGED[] = "PSChanged";
inline constexpr char EN_PIMAGECHANGED[] = "PImageChanged";
inline constexpr char EN_PSTATISTICSCHANGED[] = "PStatisticsChanged";
inline constexpr char EN_THUMBIMGCHANGED[] = "ThumbImgChanged";
inline constexpr char EN_BEGINPFPROGRESS[] = "BeginPFProgress";
inline constexpr char EN_PFPROGRESS[] = "PFProgress";
inline constexpr char EN_ENDPFPROGRESS[] = "EndPFProgress";
inline constexpr char EN_PREPAREZONESCHANGED[] = "PrepareZonesChanged";
inline constexpr char EN_ZONESCHANGED[] = "ZonesChanged";
// Its parameters are EPN_SENDERNAME and EPN_CHANGETYPE; the latter holds one of the CD_ numbers
// near the end of this file.
inline constexpr char EN_DOCUMENTCDCHANGE[] = "DocumentCDChange";
inline constexpr char EN_WFPROCBEGIN[] = "WFProcBegin";
inline constexpr char EN_WFPROCEND[] = "WFProcEnd";
inline constexpr char EN_WFA_INITDONE[] = "WFA_InitDone";
inline constexpr char EN_WFA_OPB[] = "WFA_OPB";
inline constexpr char EN_WFA_OPE[] = "WFA_OPE";
inline constexpr char EN_WFA_OBJPROG[] = "WFA_ObjProg";
inline constexpr char EN_WFA_UTENTER[] = "WFA_UTEnter";
inline constexpr char EN_WFA_UTLEAVE[] = "WFA_UTLeave";
inline constexpr char EN_ACTSTATEXCHG[] = "ActStateXChg";
inline constexpr char EN_WFS_OPE[] = "WFS_OPE";
inline constexpr char EN_IMGPREPROC[] = "EN_IMGPREPROC";
inline constexpr char EN_IMGPREPROCTEMPLATE[] = "EN_IMGPREPROCTEMPLATE";
inline constexpr char EN_MANUALZONE[] = "EN_MANUALZONE";
inline constexpr char EN_EXPORTDOC_BEGIN[] = "EN_EXPORTDOC_BEGIN";
inline constexpr char EN_EXPORTDOC_END[] = "EN_EXPORTDOC_END";
inline constexpr char EN_SAVEKWY_FILENAME[] = "EN_SAVEKWY_FILENAME";
inline constexpr char EN_PROOF_QUERYEDITOR[] = "EN_PROOF_QUERYEDITOR";
inline constexpr char EN_RECIMG_QUERYEDITOR[] = "EN_RECIMG_QUERYEDITOR";
inline constexpr char EN_TM_QUERYEDITOR[] = "EN_TM_QUERYEDITOR";
inline constexpr char EN_TEXTMARK[] = "EN_TEXTMARK";
// Its EPN_WFCHANGETYPE is numbered by the WFCHANGE_ constants, not by the CD_ ones.
inline constexpr char EN_WFCHG[] = "WFChg";
inline constexpr char EN_WFVSCLICK[] = "WFVSClick";
inline constexpr char EN_VALIDATEWORKFLOW[] = "ValidateWorkflow";
inline constexpr char EN_TVC_PAGESPASTED[] = "EN_TVC_PAGESPASTED";
inline constexpr char EN_DMC_PAGESPASTED[] = "EN_DMC_PAGESPASTED";
inline constexpr char EN_TEC_DRAWPOS[] = "EN_TEC_DRAWPOS";
inline constexpr char EN_TEC_DRAWRECT[] = "EN_TEC_DRAWRECT";
inline constexpr char EN_GETDEFAULTPARAMS[] = "GetDefaultParams";
inline constexpr char EN_PREPROCESS_FILENAME[] = "EN_PREPROCESS_FILENAME";
inline constexpr char EN_PREPROCESS_INITDIR[] = "EN_PREPROCESS_INITDIR";
inline constexpr char EN_ZONETEMP_FILENAME[] = "EN_ZONETEMP_FILENAME";
inline constexpr char EN_ZONETEMP_INITDIR[] = "EN_ZONETEMP_INITDIR";

// ---- parameters ----
inline constexpr char EPN_DOCUMENT[] = "Document";
// A parameter is found by its text at run time, through GetEventParam. A wrong name is therefore
// no compile error but a failed call, whose result has to be checked before the value is used.
inline constexpr char EPN_INDEX[] = "Index";
inline constexpr char EPN_PAGE[] = "Page";
inline constexpr char EPN_INDEXVECTOR[] = "IndexVector";
inline constexpr char EPN_PAGEVECTOR[] = "PageVector";
inline constexpr char EPN_OLDINDEX[] = "OldIndex";
inline constexpr char EPN_NEWINDEX[] = "NewIndex";
inline constexpr char EPN_FORCEFLAG[] = "ForceFlag";
inline constexpr char EPN_OLDSTATE[] = "OldState";
inline constexpr char EPN_NEWSTATE[] = "NewState";
inline constexpr char EPN_THUMBIMGWIDTH[] = "ThumbImgWidth";
inline constexpr char EPN_THUMBIMGHEIGHT[] = "ThumbImgHeight";
inline constexpr char EPN_THUMBIMGBGCOLOR[] = "ThumbImgBGColor";
inline constexpr char EPN_PROGRESSVALUE[] = "ProgressValue";
// The v in the middle is small, unlike in IndexVector and PageVector, so a text typed by analogy
// would be another name.
inline constexpr char EPN_MODZONEVECTOR[] = "ModZonevector";
inline constexpr char EPN_SENDERNAME[] = "SenderName";
inline constexpr char EPN_CHANGETYPE[] = "ChangeType";
// Three texts lie close together: wfd here, wfdesc for EPN_CHANGEDWFDESC and WFDesc for
// EPN_WFDESC. The last two differ only in capitals, so a comparison that ignored case would take
// one for the other.
inline constexpr char EPN_WFD[] = "wfd";
inline constexpr char EPN_ACTINDEX[] = "ActIndex";
inline constexpr char EPN_PROG[] = "prog";
inline constexpr char EPN_UTRES[] = "UTRes";
inline constexpr char EPN_PROCESSEDPAGE[] = "EPN_PROCESSEDPAGE";
inline constexpr char EPN_PERPROCTEMPLATENAME[] = "EPN_PERPROCTEMPLATENAME";
// The prefix is EP_ in the constant and in its text, although the neighbours have EPN_.
inline constexpr char EP_SAVEKWY_FILENAME[] = "EP_SAVEKWY_FILENAME";
inline constexpr char EPN_PROOF_EDITORHWND[] = "EPN_PROOF_EDITORHWND";
inline constexpr char EPN_RECIMG_EDITORHWND[] = "EPN_RECIMG_EDITORHWND";
inline constexpr char EPN_TM_EDITORHWND[] = "EPN_TM_EDITORHWND";
inline constexpr char EPN_TM_PARAMS[] = "EPN_TM_PARAMS";
inline constexpr char EPN_TM_PAGE[] = "EPN_TM_PAGE";
inline constexpr char EPN_TM_ACTION[] = "EPN_TM_ACTION";
inline constexpr char EPN_TM_RESULT[] =
    "EPN_TM_RESULT"; // the editor's answer: S_OK, or text is left readable
// Not to be confused with EPN_CHANGETYPE, whose text is ChangeType and whose numbers have another
// meaning: 1 is WFCHANGE_OPENED here, but CD_PROFDICTIONARIES there.
inline constexpr char EPN_WFCHANGETYPE[] = "chgType";
inline constexpr char EPN_CHANGEDWFDESC[] = "wfdesc";
inline constexpr char EPN_STATIONIDX[] = "StationIdx";
inline constexpr char EPN_CLICKTYPE[] = "ClickType";
inline constexpr char EPN_POSITIONX[] = "PositionX";
inline constexpr char EPN_POSITIONY[] = "PositionY";
inline constexpr char EPN_WFSTEP[] = "WFStep";
inline constexpr char EPN_WFDESC[] = "WFDesc";
inline constexpr char EPN_VALID[] = "Valid";
inline constexpr char EPN_PREPROCESS_PARAMS[] = "EPN_PREPROCESS_PARAMS";
inline constexpr char EPN_ZONETEMP_PARAMS[] = "EPN_ZONETEMP_PARAMS";
inline constexpr char EPN_RCI_PARAMS[] = "EPN_RCI_PARAMS";
inline constexpr char EPN_PRO_PARAMS[] = "EPN_PRO_PARAMS";
inline constexpr char EPN_TEC_X[] = "EPN_TEC_X";
inline constexpr char EPN_TEC_Y[] = "EPN_TEC_Y";
inline constexpr char EPN_TEC_CX[] = "EPN_TEC_CX";
inline constexpr char EPN_TEC_CY[] = "EPN_TEC_CY";

// EPN_SENDERNAME and EPN_CHANGETYPE of EN_DOCUMENTCDCHANGE: which settings of the document have changed.
inline constexpr char SENDER_DOCUMENT[] = "DORVDocument";
// These are plain numbers and not flags: CD_PROFDICTIONARIES combined with CD_TRAINING, 1 | 2,
// would be 3, which is CD_LANGUAGE. Several changed settings therefore can't be put into one
// value. Since 0 is CD_USERDICTIONARY, it can't serve to say that nothing has changed.
inline constexpr LONG CD_USERDICTIONARY = 0, CD_PROFDICTIONARIES = 1, CD_TRAINING = 2, CD_LANGUAGE = 3,
                      CD_LANGUAGES = 4, CD_DISPLAY = 5, CD_DISPLAY2 = 6, CD_UILANGUAGE = 7, CD_PROCESSING = 8;
inline constexpr LONG WFCHANGE_OPENED = 1; // EPN_WFCHANGETYPE of EN_WFCHG

// The events that every root knows from the start.
struct EventName {
    // The pair of source and event is what identifies an event. Both pointers are borrowed, so
    // they have to lead to text that outlives the row, as the constants above do.
    const char* source;
    const char* event;
};
// The span only refers to the rows, so they need storage that outlasts the call. An event that has
// no template can't be created by its source; one that isn't listed here has to be announced with
// RegisterEventTemplate first.
std::span<const EventName> knownEvents();

} // namespace HM
