// The view of a workflow: one station a step, with the files and pages that the last run brought to it.
#pragma once

#include "toolkit/framework/Workflow.h"

namespace HM {

// SetViewerMode. The mixed mode lists each station's objects under it; the others show stations alone.
inline constexpr LONG WFVMODE_MIXED = 0, WFVMODE_ROW = 1, WFVMODE_ROW_NOLABEL = 2, WFVMODE_COLUMN = 3,
                      WFVMODE_COLUMN_NOLABEL = 4, WFVMODE_ROW_COMPACT = 5;
inline constexpr LONG WFVSIZE_COMPACT = 0, WFVSIZE_WITHBOX = 3; // the flags of SetStationSize
inline constexpr LONG WFV_RESERVED = 1;                         // for the reserved arguments of SetViewerMode
inline constexpr char WFV_DATASET[] = "default_ds";             // the name for InsertWFDesc

// HitTest: in come x and y, in the view's client coordinates. `item` is a station's number, from 1; `subItem`
// a node's id.
struct WFVHitTest {
    LONG x, y;
    LONG result, item, subItem;
};
inline constexpr LONG WFVHIT_NOWHERE = 0, WFVHIT_CLIENT = 1, WFVHIT_STATIONHEAD = 2, WFVHIT_STATIONLABEL = 4,
                      WFVHIT_STATIONBUTTON = 8, WFVHIT_STATIONGRIPPER = 16, WFVHIT_OBJECTICON = 32,
                      WFVHIT_OBJECTLABEL = 64, WFVHIT_SCROLLUP = 128, WFVHIT_SCROLLDOWN = 256,
                      WFVHIT_SCROLLLEFT = 512, WFVHIT_SCROLLRIGHT = 1024;

inline constexpr LONG WFVINFO_INPUTFILE = 0, WFVINFO_OUTPUTFILE = 1, WFVINFO_LABEL = 2, WFVINFO_TEXT = 3;
inline constexpr LONG WFVNODE_LEAF = 0, WFVNODE_COLLAPSED = 1, WFVNODE_EXPANDED = 2;

// GetResults gives a vector of vectors, each with these five values. No id is used twice in a process.
inline constexpr LONG WFRESULT_ID = 0, WFRESULT_FLAGS = 1, WFRESULT_OBJECT = 2, WFRESULT_ACTION = 3,
                      WFRESULT_MESSAGE = 4;
inline constexpr LONG WFSEVERITY_WARNING = 0x10, WFSEVERITY_ERROR = 0x20, WFSEVERITY_INFO = 0x40,
                      WFSEVERITY_ALL = 0x70;
// An information that a person should see. Nothing is missing, so the run is complete, but the step has done
// nothing by it either.
inline constexpr LONG WFSEVERITY_NOTICE = WFSEVERITY_INFO | 0x80;

// What the user does in the view. Coordinates are the view's client coordinates, `message` is the mouse or
// key message; stations count from 1. With FALSE in `defaultProcessing` the view does nothing more.
struct IFireWFVCEvents {
    virtual HRESULT OnFireWorkflowChanged() = 0;
    virtual HRESULT OnFireStationEvent(LONG station, LONG x, LONG y, LONG message,
                                       BOOL* defaultProcessing) = 0;
    // `object` is for IWFDescription::GetObject, `node` for the view's own operations.
    virtual HRESULT OnFireObjectEvent(LONG object, LONG node, LONG x, LONG y, LONG message, LONG nodeState,
                                      BOOL* defaultProcessing) = 0;
    virtual HRESULT OnFireKeyPressed(LONG key, LONG message, LONG node, BOOL* defaultProcessing) = 0;
    virtual HRESULT OnFireViewerModeChanged(LONG mode) = 0;

protected:
    ~IFireWFVCEvents() = default;
};

// Class CLSID_WFView. Without a sink, clicks on stations fire EN_WFVSCLICK on the root.
INTERFACE_ID(IWFView, "58942b44-2cfe-4f76-bc80-7fe6afbe9ca9")
inline constexpr const IID& IID_WFView = IID_IWFView;
struct IWFView : IUnknown {
    virtual HRESULT Initialize(IP<IHollowmere> root, IP<IHollowmere> eventRoot) = 0;
    virtual HRESULT CreateViewWindow(HWND parent, const RECT& place, DWORD style, LONG id) = 0;
    virtual HRESULT DestroyViewWindow() = 0; // also forgets the sink
    virtual HRESULT InsertWFDesc(IP<IWFDescription> description, const char* dataSet) = 0; // replaces
    virtual HRESULT RemoveWFDesc() = 0;
    virtual HRESULT PostCreate(LONG reserved1, LONG reserved2) = 0;
    virtual HRESULT SetViewerMode(LONG reserved1, LONG reserved2, LONG mode, LONG reserved3) = 0;
    // Stations in a row become as large as a bar's buttons; with WFVSIZE_WITHBOX their progress stands below
    // them, in the size of its boxes.
    virtual HRESULT SetStationSize(SIZE button, SIZE box, LONG flags) = 0;
    virtual HRESULT EnsureStationVisible(LONG index, BYTE partial, LONG reserved) = 0; // from 0
    virtual HRESULT ToggleNode(LONG node) = 0;
    virtual HRESULT CollapseAllNodes() = 0;
    virtual HRESULT ExpandAllNodes() = 0;
    virtual HRESULT PopupToolTip(LONG node) = 0;
    virtual HRESULT SysColorChanged() = 0;
    virtual HRESULT HitTest(WFVHitTest* test) = 0;
    virtual HRESULT SetProcessObjectEventsMode(BOOL process) = 0; // FALSE: objects take no clicks
    virtual HRESULT GetProcessObjectEventsMode(BOOL* process) = 0;
    virtual HRESULT QueryNodeInfo(LONG node, LONG kind, BSTR* text) = 0;
    virtual HRESULT GetStationWidth(LONG* pixels) = 0;
    virtual HRESULT GetStationHeight(LONG* pixels) = 0;
    virtual HRESULT GetWorkflowWidth(LONG* pixels) = 0;
    virtual HRESULT GetWorkflowHeight(LONG* pixels) = 0;
    virtual HRESULT GetStationCount(LONG* count) = 0;
    virtual HRESULT SetElasticMode(BOOL elastic) = 0; // stations stretch to fill the window
    virtual HRESULT UpdateLanguage() = 0;
    virtual HRESULT Refresh() = 0;
    virtual HRESULT SetViewBKClr(COLORREF colour) = 0;
    virtual HRESULT SetGridLineClr(COLORREF colour) = 0;
    virtual HRESULT SetTooltipTextClr(COLORREF colour) = 0;
    virtual HRESULT SetTooltipBKClr(COLORREF colour) = 0;
    virtual HRESULT SetStationPipeClr(COLORREF colour) = 0;
    virtual HRESULT SetStationTextClr(COLORREF colour) = 0;
    virtual HRESULT SetStationProgressClr(COLORREF colour) = 0;
    virtual HRESULT SetStationProgressTextClr(COLORREF colour) = 0;
    virtual HRESULT SetObjectProgressClr(COLORREF colour) = 0;
    virtual HRESULT SetObjectProgressTextClr(COLORREF colour) = 0;
    virtual HRESULT SetObjectTextClr(COLORREF colour) = 0;
    virtual HRESULT SetSelectedObjectTextClr(COLORREF colour) = 0;
    virtual HRESULT SetArrowClr(COLORREF colour) = 0;
    // What the description's run has reported with any of these severities. Needs no window; `unused` may be
    // null.
    virtual HRESULT GetResults(IP<IWFDescription> description, LONG severities, IDSC_Vector** results,
                               IUnknown** unused) = 0;
    virtual HRESULT SetEventSink(IFireWFVCEvents* sink) = 0; // not counted
};

} // namespace HM
