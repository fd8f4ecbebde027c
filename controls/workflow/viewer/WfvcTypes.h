// The workflow viewer control as its hosts know it: how they drive it, and what they hear from it.
#pragma once

#include "frame/control/CmnVisual.h"
#include "platform/com/Ole.h"
#include "platform/com/TypeTable.h"

// Defines the COM contract between the workflow viewer control and its hosts. A host drives the
// control through IWfvc, which derives from IDispatch, so the dispatch ids below stand for its
// properties in late-bound calls. IHWfvc and IHWfvcColorHelper are separate interfaces on
// IUnknown, and the second takes those same dispatch ids to say which colour is meant. News
// travels the other way through the event interface, where some calls carry a flag that lets the
// host answer. Since these are binary interfaces, the order of the virtual functions and the
// numbers of the enums are part of the contract.
enum EViewerMode : LONG {
    MD_MIXED = 0,
    MD_STATION_H = 1,
    MD_STATION_H_NOLABEL = 2,
    MD_STATION_V = 3,
    MD_STATION_V_NOLABEL = 4,
    MD_STATION_H_COMPACT = 5,
};
TYPE_ID(EViewerMode, "df545ee9-294f-40e4-a67b-c2bdb56603b1")

enum EWFVHitTestResult : LONG {
    // Apart from zero, the values are single bits, so several can be joined in one mask: 2 + 4 + 8
    // + 16 = 30 covers the four station parts. Zero has no bit, so this value has to be compared
    // with ==, not tested with &.
    WFVHT_NOWHERE = 0,
    WFVHT_ON_CLIENT = 1,
    WFVHT_ON_STATION_HEAD = 2,
    WFVHT_ON_STATION_LABEL = 4,
    WFVHT_ON_STATION_BTN = 8,
    WFVHT_ON_STATION_GRIPPER = 16,
    WFVHT_ON_OBJECT_ICON = 32,
    WFVHT_ON_OBJECT_LABEL = 64,
    WFVHT_ON_BTN_SCROLL_UP = 128,
    WFVHT_ON_BTN_SCROLL_DN = 256,
    WFVHT_ON_BTN_SCROLL_LT = 512,
    WFVHT_ON_BTN_SCROLL_RT = 1024,
};
TYPE_ID(EWFVHitTestResult, "a4c1edee-bb4b-42f6-aaea-ca78aa64ddc8")

enum EInfoType : LONG {
    INFOTYPE_FILENAME_INPUT = 0,
    INFOTYPE_FILENAME_OUTPUT = 1,
    INFOTYPE_INFOLABEL = 2,
    INFOTYPE_INFOTEXT = 3,
};
TYPE_ID(EInfoType, "5f0c7e92-c1f6-47f5-8b69-06da46b7a8bc")

enum : DISPID {
    DISPID_WFVC_VIEWERMODE = 50,
    DISPID_WFVC_PROCESSOBJECTEVENTS = 51,
    // Takes the stock number that OLE reserves for a background colour, so a container that knows
    // the stock properties finds this one too. The stock numbers are negative and can't meet the
    // control's own, which start at 50.
    DISPID_WFVC_VIEWBKCLR = DISPID_BACKCOLOR,
    DISPID_WFVC_GRIDLINECLR = 60,
    DISPID_WFVC_TOOLTIPTEXTCLR = 61,
    DISPID_WFVC_TOOLTIPBKCLR = 62,
    DISPID_WFVC_STATIONPIPECLR = 63,
    DISPID_WFVC_STATIONTEXTCLR = 64,
    DISPID_WFVC_STATIONPROGRESSCLR = 65,
    DISPID_WFVC_STATIONPROGRESSTEXTCLR = 66,
    DISPID_WFVC_OBJECTPROGRESSCLR = 67,
    DISPID_WFVC_OBJECTPROGRESSTEXTCLR = 68,
    // The stock foreground colour, for the same reason; that is why the run from 60 to 70 passes
    // over the object text.
    DISPID_WFVC_OBJECTTEXTCLR = DISPID_FORECOLOR,
    DISPID_WFVC_SELECTEDOBJECTTEXTCLR = 69,
    DISPID_WFVC_ARROWCLR = 70,
    DISPID_WFVC_ELASTICSTATIONS = 85,
};
enum : DISPID {
    // Events are numbered in an interface of their own, so these small numbers can't clash with
    // those of the properties. They follow the order of the functions in IWfvcEvents.
    DISPID_WFVC_ONWORKFLOWCHANGED = 1,
    DISPID_WFVC_ONSTATIONCLICKED = 2,
    DISPID_WFVC_ONOBJECTCLICKED = 3,
    DISPID_WFVC_ONKEYPRESSED = 4,
    DISPID_WFVC_ONVIEWERMODECHANGED = 5,
};

// Declares two pure virtual functions, first put and then get, so each use takes two neighbouring
// places in the function table. Swapping them here would move the places of all the colours at
// once and break hosts that were built against the old order.
#define WFVC_COLOR(Name, color)                                                                              \
    virtual HRESULT put_##Name(OLE_COLOR color) = 0;                                                         \
    virtual HRESULT get_##Name(OLE_COLOR* color) = 0;

INTERFACE_ID(IWfvc, "e2590bf4-2280-4e85-9faf-c2860a8abf99")
struct IWfvc : IDispatch {
    virtual HRESULT Attach(IUnknown* Document) = 0;
    virtual HRESULT Detach() = 0;
    virtual HRESULT UpdateCtrl() = 0;
    virtual HRESULT SetDefaultColors() = 0;
    virtual HRESULT EnsureStationVisible(LONG StationIndex, VARIANT_BOOL Partial) = 0;
    // Answers through three pointers at once, as the HRESULT can tell only whether the call
    // worked.
    virtual HRESULT HitTest(LONG x, LONG y, EWFVHitTestResult* HitRes, UINT* ItemID, UINT* SubItemID) = 0;
    // By the rule of COM the string that comes back belongs to the caller, who frees it with
    // SysFreeString.
    virtual HRESULT QueryNodeInfo(LONG lID, EInfoType InfoType, BSTR* bstrInfoString) = 0;
    virtual HRESULT PopupToolTip(LONG lID) = 0;
    virtual HRESULT ToggleNode(LONG lID) = 0;
    virtual HRESULT CollapseAllNodes() = 0;
    virtual HRESULT ExpandAllNodes() = 0;
    virtual HRESULT Clear() = 0;
    virtual HRESULT Reload() = 0;
    virtual HRESULT put_ViewerMode(EViewerMode eMode) = 0;
    virtual HRESULT get_ViewerMode(EViewerMode* eMode) = 0;
    virtual HRESULT put_ProcessObjectEvents(VARIANT_BOOL bProcessObjEventsMode) = 0;
    virtual HRESULT get_ProcessObjectEvents(VARIANT_BOOL* bProcessObjEventsMode) = 0;
    // Here get stands before put, unlike in the colour pairs and the two properties above. The
    // order is part of the function table, so it can't be evened out without breaking hosts.
    virtual HRESULT get_BorderVisible(VARIANT_BOOL* Visible) = 0;
    virtual HRESULT put_BorderVisible(VARIANT_BOOL Visible) = 0;
    virtual HRESULT get_TabStop(VARIANT_BOOL* TabStop) = 0;
    virtual HRESULT put_TabStop(VARIANT_BOOL TabStop) = 0;
    // Thirteen colours make twenty-six functions, in the same order as their dispatch ids above. A
    // new colour put in the middle would shift everything after it.
    WFVC_COLOR(ViewBKClr, clrViewBK)
    WFVC_COLOR(GridLineClr, clrGridLine)
    WFVC_COLOR(TooltipTextClr, clrTooltipText)
    WFVC_COLOR(TooltipBKClr, clrTooltipBK)
    WFVC_COLOR(StationPipeClr, clrStationPipe)
    WFVC_COLOR(StationTextClr, clrStationText)
    WFVC_COLOR(StationProgressClr, clrStationProgress)
    WFVC_COLOR(StationProgressTextClr, clrStationProgressText)
    WFVC_COLOR(ObjectProgressClr, clrObjectProgressStart)
    WFVC_COLOR(ObjectProgressTextClr, clrObjectProgressText)
    WFVC_COLOR(ObjectTextClr, clrObjectText)
    WFVC_COLOR(SelectedObjectTextClr, clrSelectedObjectText)
    WFVC_COLOR(ArrowClr, clrArrow)
    virtual HRESULT get_StationWidth(LONG* nStationWidth) = 0;
    // The measures and the station count have no put function, so a host can read them but not set
    // them.
    virtual HRESULT get_StationHeight(LONG* nStationHeight) = 0;
    virtual HRESULT get_WorkflowWidth(LONG* nWorkflowWidth) = 0;
    virtual HRESULT get_WorkflowHeight(LONG* nWorkflowHeight) = 0;
    virtual HRESULT get_StationCount(LONG* nStationCount) = 0;
    virtual HRESULT put_ElasticStations(VARIANT_BOOL bElasticMode) = 0;
    virtual HRESULT get_ElasticStations(VARIANT_BOOL* bElasticMode) = 0;
};
#undef WFVC_COLOR

INTERFACE_ID(IHWfvc, "dfdb1973-6a08-41d9-93ad-437a8a2215b9")
struct IHWfvc : IUnknown {
    virtual HRESULT UpdateWFDesc() = 0;
};

// Colours are named by the ids of their properties.
INTERFACE_ID(IHWfvcColorHelper, "8ac2def8-efba-4e1a-82c4-b334eb67cbbf")
struct IHWfvcColorHelper : IUnknown {
    // The colour is given as a signed LONG because the stock ids for background and foreground are
    // negative; the grid lines, for example, are 60.
    virtual HRESULT IsColorAuto(LONG dispColor, VARIANT_BOOL* bAuto) = 0;
    virtual HRESULT SetColorAuto(LONG dispColor, VARIANT_BOOL bAuto) = 0; // automatic, whatever `bAuto` says
    virtual HRESULT GetColorAutoValue(LONG dispColor, OLE_COLOR* clrRet) = 0;
};

// The same events twice: by number for automation clients, and as functions.
EVENTS_ID(_IWfvcEvents, "542792a3-1d47-4afc-a469-7b8ddb898f0a")
INTERFACE_ID(IWfvcEvents, "481e488d-e998-426b-abe8-e11e7c8b4b28")
struct IWfvcEvents : IUnknown {
    virtual HRESULT OnWorkflowChanged() = 0;
    // The last parameter is a pointer so that the handler can write its answer there for the
    // sender to read. A VARIANT_BOOL is true as -1, not as 1.
    virtual HRESULT OnStationClicked(LONG lPosX, LONG lPosY, LONG lClickEvent, LONG lStationID,
                                     VARIANT_BOOL* bEnableDefaultProcessing) = 0;
    virtual HRESULT OnObjectClicked(LONG lPosX, LONG lPosY, LONG lClickEvent, LONG lObjectID,
                                    VARIANT_BOOL* bEnableDefaultProcessing) = 0;
    virtual HRESULT OnKeyPressed(LONG lVKeyCode, LONG lKeyEvent, LONG lItemID,
                                 VARIANT_BOOL* bEnableDefaultProcessing) = 0;
    virtual HRESULT OnViewerModeChanged(EViewerMode eNewViewerMode) = 0;
};

CLASS_ID(Wfvc, "91b07a88-fa19-45e8-a7ef-e2d614e48298")
CLASS_ID(WfvGeneralProps, "f672776c-e335-4425-9646-51f95a24e38c")
CLASS_ID(WfvColorProps, "6f9f0fd4-d6ef-49fa-91a0-0a4b9973fddd")

DECLARE_TYPE_LIST(GetWfvcTypes)
