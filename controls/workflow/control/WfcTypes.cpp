/*
 * Describes to automation what WfcTypes.h declares in C++: the edit mode's bits, the members of
 * IWfc with their dispatch ids and argument types, and the two classes. GetWfcTypes gathers the
 * four tables in one list. Ids and types are given here apart from the C++ signatures, so a change
 * to one side has to be made on the other as well: VT_BOOL goes with VARIANT_BOOL, VT_I4 with LONG
 * and VT_BSTR with BSTR.
 */
#include "controls/workflow/control/WfcTypes.h"

#include "platform/com/TypeRows.h"

// The values are bits and can be added: a mode of 5 is 1 + 4, which forbids changing the steps and
// also reaching any but the first one shown.
ENUM_TABLE(AEMFlags, "What the workflow assistant does not let the user do") = {
    VALUE(AEMFLAG_DENY_NONE, "Everything is allowed"),
    VALUE(AEMFLAG_DENY_STEPCHANGE, "Steps cannot be added, removed or moved"),
    VALUE(AEMFLAG_DENY_SETTINGCHANGE, "Settings cannot be changed"),
    VALUE(AEMFLAG_DENY_NEXTBACK, "Only the first step shown can be reached"),
};

// The rows follow the order of the virtual methods in IWfc, with one PROPERTY row for each put and
// get pair. The ids don't run in that order: ShowLoadFromODMA, 77, stands before ShowOpenKWY, 65.
// Id 24 has no row. The parent window goes through SetParentWindow, because a client passes a
// VT_I4 while the virtual method takes a pointer. The four flags at the end of the interface have
// no row, which keeps them from automation clients.
INTERFACE_TABLE(IWfc, "IWfc Interface") = {
    METHOD(20, Attach, "Attaches this control to an DORV Plus Document", in(VT_UNKNOWN, u"Engine")),
    METHOD(21, Detach, "Detaches this control from the previously attached DORV Plus Document"),
    METHOD(22, CreateWorkflow, "Creates workflow", in(VT_BSTR, u"WFFile")),
    METHOD(23, ModifyWorkflow, "Modifies workflow", in(VT_BSTR, u"WFFile")),
    METHOD(25, ModifyWorkflowEx, "Modifies workflow and set first steps' index to display",
           in(VT_BSTR, u"WFFile"), in(VT_I4, u"lFirstStepIndex")),
    putOnly<&IWfc::SetParentWindow>(member(DISPID_WFC_PARENTWINDOWHANDLE, u"ParentWindowHandle",
                                           u"Sets parent window handle", in(VT_I4, u"Handle"))),
    PROPERTY(DISPID_WFC_SHOWLOADFILES, ShowLoadFiles, "Sets/retrieves Load File step", VT_BOOL),
    PROPERTY(DISPID_WFC_SHOWSCANIMAGES, ShowScanImages, "Sets/retrieves Scan Images step", VT_BOOL),
    PROPERTY(DISPID_WFC_SHOWLOADFROMSHAREPOINT, ShowLoadFromSharePoint, "Sets/retrieves SharePoint step",
             VT_BOOL),
    PROPERTY(DISPID_WFC_SHOWLOADFROMFTP, ShowLoadFromFTP, "Sets/retrieves Load from FTP step", VT_BOOL),
    PROPERTY(DISPID_WFC_SHOWLOADFROMODMA, ShowLoadFromODMA, "Sets/retrieves ODMA step", VT_BOOL),
    PROPERTY(DISPID_WFC_SHOWLOADFROMLOTUSNOTES, ShowLoadFromLotusNotes, "Sets/retrieves Lotus Notes step",
             VT_BOOL),
    PROPERTY(DISPID_WFC_SHOWOPENKWY, ShowOpenKWY, "Sets/retrieves Open KWY step", VT_BOOL),
    PROPERTY(DISPID_WFC_SHOWENHANCEIMAGES, ShowEnhanceImages, "Sets/retrieves Enhance Images step", VT_BOOL),
    PROPERTY(DISPID_WFC_SHOWZONEIMAGES, ShowZoneImages, "Sets/retrieves Zone Images step", VT_BOOL),
    PROPERTY(DISPID_WFC_SHOWRECOGNIZE, ShowRecognize, "Sets/retrieves Recognize step", VT_BOOL),
    PROPERTY(DISPID_WFC_SHOWCORRECTRESULT, ShowCorrectResult,
             "Sets/retrieves Correct Recognition Result step", VT_BOOL),
    PROPERTY(DISPID_WFC_SHOWSAVETOSHAREPOINT, ShowSaveToSharePoint, "Sets/retrieves Save to SharePoint step",
             VT_BOOL),
    PROPERTY(DISPID_WFC_SHOWSENDINMAIL, ShowSendInMail, "Sets/retrieves Send in Mail step", VT_BOOL),
    PROPERTY(DISPID_WFC_SHOWSAVETOFTP, ShowSaveToFTP, "Sets/retrieves Save to FTP step", VT_BOOL),
    PROPERTY(DISPID_WFC_SHOWSAVE, ShowSave, "Sets/retrieves Save step", VT_BOOL),
    PROPERTY(DISPID_WFC_SHOWSAVETOODMA, ShowSaveToODMA, "Sets/retrieves ODMA step", VT_BOOL),
    PROPERTY(DISPID_WFC_SHOWSAVETOCLIPBOARD, ShowSaveToClipboard, "Sets/retrieves Clipboard step", VT_BOOL),
    PROPERTY(DISPID_WFC_SHOWSAVEASKWY, ShowSaveAsKWY, "Sets/retrieves Save as KWY step", VT_BOOL),
    PROPERTY(DISPID_WFC_SHOWLOADDIGITALCAMERAFILES, ShowLoadDigitalCameraFiles,
             "Sets/retrieves Load Camera File step", VT_BOOL),
    PROPERTY(DISPID_WFC_SHOWMARKTEXT, ShowMarkText, "Sets/retrieves Mark Text step", VT_BOOL),
    PROPERTY(DISPID_WFC_SHOWEXTRACTFORMDATA, ShowExtractFormData, "Sets/retrieves Extract Form Data step",
             VT_BOOL),
    PROPERTY(DISPID_WFC_EDITMODE, EditMode, "Sets/retrieves WFAssistants edit mode", VT_I4),
};

// IWfc is the default interface, the one that a script client works with. The property page lists
// no interface of its own.
CLASS_TABLE(Wfc, "Quorval Glimmerkit Workflow Control 16.0", DEFAULT_INTERFACE(IWfc),
            OTHER_INTERFACE(ICmnVisual))
CLASS_TABLE(WfcProps, "WfcProps Class")

TYPE_LIST(GetWfcTypes, AEMFlags, IWfc, Wfc, WfcProps)
