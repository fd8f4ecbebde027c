/*
 * Describes the control's COM types as tables: the enumerations, the interfaces that hosts call,
 * the events they receive and the classes. TYPE_LIST at the end gathers the tables under
 * GetWfvcTypes, so a new table has to be entered there as well. The rows are tied to the code of
 * the control: a setter that calls NotifyChange passes the DISPID of its row, and the firing
 * methods use the ids and the argument order of the event rows. A change to either has to be made
 * on both sides.
 */
#include "controls/workflow/viewer/WfvcTypes.h"

#include "platform/com/TypeRows.h"

// put_ViewerMode hands these to the view, and OnViewerModeChanged gives them to the host. The
// event declares the enumeration itself; the ViewerMode property is a plain VT_I4.
ENUM_TABLE(EViewerMode, "Workflow Viewer Mode") = {
    VALUE(MD_MIXED, "Stations with their objects"),
    VALUE(MD_STATION_H, "A row of stations"),
    VALUE(MD_STATION_H_NOLABEL, "A row of stations without labels"),
    VALUE(MD_STATION_V, "A column of stations"),
    VALUE(MD_STATION_V_NOLABEL, "A column of stations without labels"),
    VALUE(MD_STATION_H_COMPACT, "A low row of stations"),
};

// HitTest casts the view's number straight to this type, with no check or mapping, so the values
// have to agree with those the view returns.
ENUM_TABLE(EWFVHitTestResult, "The available hit test results") = {
    VALUE(WFVHT_NOWHERE, "Outside the view"),
    VALUE(WFVHT_ON_CLIENT, "On the background"),
    VALUE(WFVHT_ON_STATION_HEAD, "On a station"),
    VALUE(WFVHT_ON_STATION_LABEL, "On a station's label"),
    VALUE(WFVHT_ON_STATION_BTN, "On a station's picture"),
    VALUE(WFVHT_ON_STATION_GRIPPER, "On the line between two stations"),
    VALUE(WFVHT_ON_OBJECT_ICON, "On an object's picture"),
    VALUE(WFVHT_ON_OBJECT_LABEL, "On an object's label"),
    VALUE(WFVHT_ON_BTN_SCROLL_UP, "On a button that scrolls up"),
    VALUE(WFVHT_ON_BTN_SCROLL_DN, "On a button that scrolls down"),
    VALUE(WFVHT_ON_BTN_SCROLL_LT, "On the button that scrolls left"),
    VALUE(WFVHT_ON_BTN_SCROLL_RT, "On the button that scrolls right"),
};

// QueryNodeInfo passes the value on to the view as it is, and the answer is a single string
// whatever the kind.
ENUM_TABLE(EInfoType, "The avaliable info types") = {
    VALUE(INFOTYPE_FILENAME_INPUT, "The file that was read"),
    VALUE(INFOTYPE_FILENAME_OUTPUT, "The file that was written"),
    VALUE(INFOTYPE_INFOLABEL, "The object's label"),
    VALUE(INFOTYPE_INFOTEXT, "The text of its tooltip"),
};

// The number in front is the dispatch id by which late-bound callers name a member, so one in use
// must keep its meaning. `result` marks the value a script gets back: QueryNodeInfo gives a
// string, while HitTest, with three answers, writes them through `out` pointers. The colours are
// VT_UI4, as wide as an OLE_COLOR, and their ids must also stand in colorRows, where the code
// looks them up.
INTERFACE_TABLE(IWfvc, "IWFVC Interface") = {
    METHOD(20, Attach, "Attaches this control to an DORV Plus Document", in(VT_UNKNOWN, u"Document")),
    METHOD(21, Detach, "Detaches this control from the previously attached DORV Plus Document"),
    METHOD(31, UpdateCtrl, "Forces control to redraw its contents"),
    METHOD(32, SetDefaultColors, "Forces the control to use system settings"),
    METHOD(33, EnsureStationVisible, "Ensures that station with specified index is visble",
           in(VT_I4, u"StationIndex"), in(VT_BOOL, u"Partial")),
    METHOD(34, HitTest, "Specifies where the station or object is under a given point", in(VT_I4, u"x"),
           in(VT_I4, u"y"), out(VT_I4, u"HitRes"), out(VT_UINT, u"ItemID"), out(VT_UINT, u"SubItemID")),
    METHOD(35, QueryNodeInfo, "Retrives additional object information for objectID", in(VT_I4, u"lID"),
           in(VT_I4, u"InfoType"), result(VT_BSTR, u"bstrInfoString")),
    METHOD(36, PopupToolTip, "Popup ToolTip for object with specified ID", in(VT_I4, u"lID")),
    METHOD(37, ToggleNode, "Toggles node state (collapsed or expanded) for object with specified ID",
           in(VT_I4, u"lID")),
    METHOD(38, CollapseAllNodes, "Collapses all nodes"),
    METHOD(39, ExpandAllNodes, "Expands all nodes"),
    METHOD(40, Clear, "Clears workflow description from the control"),
    METHOD(41, Reload, "Reloads last workflow result from attached document"),
    PROPERTY(DISPID_WFVC_VIEWERMODE, ViewerMode, "Sets/retrieves viewer mode", VT_I4),
    PROPERTY(DISPID_WFVC_PROCESSOBJECTEVENTS, ProcessObjectEvents,
             "Sets/retrives current object events processing mode", VT_BOOL),
    PROPERTY(DISPID_BORDERVISIBLE, BorderVisible, "Sets/returns border visibility", VT_BOOL),
    PROPERTY(DISPID_TABSTOP, TabStop, "Sets/returns the tabstop state of the control", VT_BOOL),
    PROPERTY(DISPID_WFVC_VIEWBKCLR, ViewBKClr, "Sets/retrives view's background color", VT_UI4),
    PROPERTY(DISPID_WFVC_GRIDLINECLR, GridLineClr, "Sets/retrives grid lines color", VT_UI4),
    PROPERTY(DISPID_WFVC_TOOLTIPTEXTCLR, TooltipTextClr, "Sets/retrives tooltip text color", VT_UI4),
    PROPERTY(DISPID_WFVC_TOOLTIPBKCLR, TooltipBKClr, "Sets/retrives tooltip background color", VT_UI4),
    PROPERTY(DISPID_WFVC_STATIONPIPECLR, StationPipeClr, "Sets/retrives station pipe color", VT_UI4),
    PROPERTY(DISPID_WFVC_STATIONTEXTCLR, StationTextClr, "Sets/retrives station label color", VT_UI4),
    PROPERTY(DISPID_WFVC_STATIONPROGRESSCLR, StationProgressClr,
             "Sets/retrives color for station progress gradient field", VT_UI4),
    PROPERTY(DISPID_WFVC_STATIONPROGRESSTEXTCLR, StationProgressTextClr,
             "Sets/retrive text color for station progress field", VT_UI4),
    PROPERTY(DISPID_WFVC_OBJECTPROGRESSCLR, ObjectProgressClr,
             "Sets/retrives starting color for object progress gradient field", VT_UI4),
    PROPERTY(DISPID_WFVC_OBJECTPROGRESSTEXTCLR, ObjectProgressTextClr,
             "Sets/retrive text color for object progress field", VT_UI4),
    PROPERTY(DISPID_WFVC_OBJECTTEXTCLR, ObjectTextClr, "Sets/retrives object label text color", VT_UI4),
    PROPERTY(DISPID_WFVC_SELECTEDOBJECTTEXTCLR, SelectedObjectTextClr,
             "Sets/retrives color for selected object text label", VT_UI4),
    PROPERTY(DISPID_WFVC_ARROWCLR, ArrowClr, "Sets/retrives color for arrow between stations", VT_UI4),
    READ_ONLY(80, StationWidth, "Retrives station width on pixels", VT_I4),
    READ_ONLY(81, StationHeight, "Retrives station height in pixels", VT_I4),
    READ_ONLY(82, WorkflowWidth, "Retrives workflow width", VT_I4),
    READ_ONLY(83, WorkflowHeight, "Retrives workflow height", VT_I4),
    READ_ONLY(84, StationCount, "Retrives station count", VT_I4),
    PROPERTY(DISPID_WFVC_ELASTICSTATIONS, ElasticStations, "Sets/retrives elastic station mode", VT_BOOL),
};

// The same UpdateWFDesc that Reload calls once it has found a view.
INTERFACE_TABLE(IHWfvc, "IHWfvc Interface") = {
    METHOD(100, UpdateWFDesc, "Forces control to update it contents"),
};

// dispColor is the dispatch id of a colour property, such as DISPID_WFVC_ARROWCLR; an id that is
// no colour is answered with E_FAIL. GetColorAutoValue gives the default colour, not the current
// one.
INTERFACE_TABLE(IHWfvcColorHelper, "IHWfvcColorHelper Interface") = {
    METHOD(90, IsColorAuto, "Ensures that color with that DISPID is auto.", in(VT_I4, u"dispColor"),
           result(VT_BOOL, u"bAuto")),
    METHOD(91, SetColorAuto, "Sets auto state for color property that is identified by DISPID",
           in(VT_I4, u"dispColor"), in(VT_BOOL, u"bAuto")),
    METHOD(92, GetColorAutoValue, "Retrives auto color for color property that is identified by DISPID",
           in(VT_I4, u"dispColor"), result(VT_UI4, u"clrRet")),
};

// `ROW` is EVENT or METHOD.
#define VIEWER_EVENTS(ROW)                                                                                   \
    ROW(DISPID_WFVC_ONWORKFLOWCHANGED, OnWorkflowChanged, "Fired when another workflow is shown"),           \
        ROW(DISPID_WFVC_ONSTATIONCLICKED, OnStationClicked, "Fired when a station is clicked",               \
            in(VT_I4, u"lPosX"), in(VT_I4, u"lPosY"), in(VT_I4, u"lClickEvent"), in(VT_I4, u"lStationID"),   \
            result(VT_BOOL, u"bEnableDefaultProcessing")),                                                   \
        ROW(DISPID_WFVC_ONOBJECTCLICKED, OnObjectClicked, "Fired when an object is clicked",                 \
            in(VT_I4, u"lPosX"), in(VT_I4, u"lPosY"), in(VT_I4, u"lClickEvent"), in(VT_I4, u"lObjectID"),    \
            result(VT_BOOL, u"bEnableDefaultProcessing")),                                                   \
        ROW(DISPID_WFVC_ONKEYPRESSED, OnKeyPressed, "Fired when a key is pressed or released",               \
            in(VT_I4, u"lVKeyCode"), in(VT_I4, u"lKeyEvent"), in(VT_I4, u"lItemID"),                         \
            result(VT_BOOL, u"bEnableDefaultProcessing")),                                                   \
        ROW(DISPID_WFVC_ONVIEWERMODECHANGED, OnViewerModeChanged, "Fired when the viewer mode has changed",  \
            in(enumOf<EViewerMode>, u"eNewViewerMode"))

// One list makes both event interfaces, so the two cannot drift apart. AskHost relies on that: it
// sends the same values to both, for a click x, y, message and id. Three of the events have a
// `result`, the host's answer; a VARIANT_FALSE that stands at the end makes bDefProcess false.
EVENTS_TABLE(_IWfvcEvents, "_IWfvcEvents Interface") = {VIEWER_EVENTS(EVENT)};
// As METHOD rows the events are functions of a custom interface, which CallCustomSinks calls
// through a member pointer; the EVENT rows above are reached by id through Fire.
INTERFACE_TABLE(IWfvcEvents, "IWfvcEvents Custom Interface") = {VIEWER_EVENTS(METHOD)};

// Script hosts connect to the default source, _IWfvcEvents; a host that wants IWfvcEvents has to
// ask for it by its IID. One that connects to both hears of each event twice.
CLASS_TABLE(Wfvc, "Quorval Glimmerkit Workflow Viewer Control 16.0", DEFAULT_INTERFACE(IWfvc),
            DEFAULT_SOURCE(_IWfvcEvents), OTHER_SOURCE(IWfvcEvents), OTHER_INTERFACE(ICmnVisual))
CLASS_TABLE(WfvGeneralProps, "WfvGeneralProps Class")
CLASS_TABLE(WfvColorProps, "WfvColorProps Class")

TYPE_LIST(GetWfvcTypes, EViewerMode, EWFVHitTestResult, EInfoType, IWfvc, IHWfvc, IHWfvcColorHelper,
          _IWfvcEvents, IWfvcEvents, Wfvc, WfvColorProps, WfvGeneralProps)
