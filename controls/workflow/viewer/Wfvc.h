// The workflow viewer control. The framework's workflow view fills its window and does all the drawing; the
// control gives it the document's workflow, keeps its properties, and passes what the user does on to the
// host.
#pragma once

#include "controls/workflow/viewer/CustomColor.h"
#include "controls/workflow/viewer/ResourceIds.h"
#include "controls/workflow/viewer/WfvcEvents.h"
#include "frame/control/EventBridge.h"
#include "frame/control/RegisteredNames.h"
#include "frame/control/VisualControl.h"
#include "toolkit/framework/WorkflowView.h"

#include <array>

// wParam is an event of the framework.
inline constexpr UINT WM_WFVC_NEWINSTWF = 0x80C8, WM_WFVC_WFCHANGED = 0x80C9, WM_WFVC_WFBEGIN = 0x80CB;

// Writes the put_ and get_ pair for one colour property; the DISPID is the key under which
// PutColor and GetColor find the colour. Because of override, a name that IWfvc does not have
// fails to compile.
#define COLOR_ACCESSORS(Name, dispid)                                                                        \
    HRESULT put_##Name(OLE_COLOR color) override { return PutColor(dispid, color); }                         \
    HRESULT get_##Name(OLE_COLOR* color) override { return GetColor(dispid, color); }

// Control flows in two directions. Documents come in through Attach, and framework events arrive
// as window messages; both end in a description handed to the view. What the user does comes back
// from the view through HM::IFireWFVCEvents. Hosts can connect to the dispatch interface
// DIID__IWfvcEvents or to IID_IWfvcEvents, each with its own proxy base and connection point.
class CWfvc : public CVisualControl<CWfvc, IWfvc, &CLSID_Wfvc, &DIID__IWfvcEvents>,
              public CProxy_IWfvcEvents<CWfvc>,
              public CProxyIWfvcEvents<CWfvc>,
              public IPerPropertyBrowsingImpl<CWfvc>,
              public ICmnVisual,
              public HM::IFireWFVCEvents,
              public IHWfvcColorHelper,
              public IHWfvc {
public:
    static constexpr const char* logName = "Wfvc";
    static constexpr LogChannel logChannel = LogChannel::WorkflowViewer;
    // Sizes both m_colors and m_colorRecords. The records are stored as one block of the property
    // map, so another count also changes the length of the stored data.
    static constexpr size_t colorCount = 13;

    CWfvc();
    ~CWfvc() override;

    DECLARE_CLASS_REGISTRATION({.script = IDR_WFVC,
                                .name = u"Wfvc",
                                .description = u"Quorval Glimmerkit Workflow Viewer Control",
                                .bitmap = IDB_WFVC})

    BEGIN_COM_MAP(CWfvc)
    COM_INTERFACE_ENTRY(ICmnVisual)
    CONTROL_INTERFACE_ENTRIES(IWfvc)
    COM_INTERFACE_ENTRY(IPerPropertyBrowsing)
    COM_INTERFACE_ENTRY(IHWfvcColorHelper)
    COM_INTERFACE_ENTRY(IHWfvc)
    END_COM_MAP()

    BEGIN_CONNECTION_POINT_MAP(CWfvc)
    CONNECTION_POINT_ENTRY(DIID__IWfvcEvents)
    CONNECTION_POINT_ENTRY(IID_IWfvcEvents)
    CONNECTION_POINT_ENTRY(IID_IPropertyNotifySink)
    END_CONNECTION_POINT_MAP()

    // Stored in this order and these widths.
    BEGIN_PROP_MAP(CWfvc)
    PROP_DATA_ENTRY("_cx", m_sizeExtent.cx, VT_UI4)
    PROP_DATA_ENTRY("_cy", m_sizeExtent.cy, VT_UI4)
    PROP_PAGE(CLSID_WfvGeneralProps)
    PROP_PAGE(CLSID_WfvColorProps)
    PROP_DATA_ENTRY("Viewer Mode", m_eViewerMode, VT_UI4)
    PROP_DATA_ENTRY("Border Visible", m_bBorderVisible, VT_BOOL)
    PROP_DATA_ENTRY("Tab Stop", m_bTabStop, VT_BOOL)
    PROP_DATA_ENTRY("Elastic Mode", m_bElasticMode, VT_BOOL)
    PROP_DATA_ENTRY("Process Object Events", m_bProcessObjectEvents, VT_BOOL)
    PROP_DATA_ENTRY("", m_colorRecords, VT_RECORD)
    END_PROP_MAP()

    BEGIN_MSG_MAP(CWfvc)
    MESSAGE_HANDLER(WM_CREATE, OnCreate)
    MESSAGE_HANDLER(WM_SIZE, OnSize)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    MESSAGE_HANDLER(WM_PAINT, OnPaint)
    MESSAGE_HANDLER(WM_ERASEBKGND, OnEraseBackground)
    MESSAGE_HANDLER(WM_SYSCOLORCHANGE, OnSysColorChange)
    MESSAGE_HANDLER(WM_THEMECHANGED, OnSysColorChange)
    MESSAGE_HANDLER(WM_SHOWWINDOW, OnShowWindow)
    MESSAGE_HANDLER(WM_ACTIVATE, OnActivateWindow)
    MESSAGE_HANDLER(WM_SETFOCUS, OnSetFocus)
    COMMAND_ID_HANDLER(ID_WFVC_OPENFILE, OnOpenFile)
    COMMAND_ID_HANDLER(ID_WFVC_COLLAPSE, OnToggleNode)
    COMMAND_ID_HANDLER(ID_WFVC_EXPAND, OnToggleNode)
    COMMAND_ID_HANDLER(ID_WFVC_TOOLTIP, OnPopupToolTip)
    MESSAGE_HANDLER(WM_WFVC_NEWINSTWF, OnNewInstWF)
    MESSAGE_HANDLER(WM_WFVC_WFCHANGED, OnWFChanged)
    MESSAGE_HANDLER(WM_WFVC_WFBEGIN, OnWFBegin)
    MESSAGE_HANDLER(MSG_WFVC_DOCUMENTCDCHANGE, OnDocumentCDChange)
    CHAIN_MSG_MAP(CComControl<CWfvc>)
    DEFAULT_REFLECTION_HANDLER()
    END_MSG_MAP()

    HRESULT IPersistStreamInit_Load(IStream* pStream, const ATL_PROPMAP_ENTRY* pMap);
    // ATL calls this method and IPersistStreamInit_Load by name through the derived class, not as
    // virtual methods. A changed name or signature would therefore compile and quietly bring back
    // ATL's own versions.
    HRESULT IPersistStreamInit_Save(IStream* pStream, BOOL fClearDirty, const ATL_PROPMAP_ENTRY* pMap);
    HRESULT OnDraw(ATL_DRAWINFO& di) override;

    // ---- IWfvc ----
    HRESULT Attach(IUnknown* Document) override { return Int_Attach(Document); }
    // Does the same as the WM_DESTROY handler, so a host may detach first and destroy the window
    // later.
    HRESULT Detach() override { return Int_Detach(); }
    HRESULT UpdateCtrl() override;
    HRESULT SetDefaultColors() override;
    HRESULT EnsureStationVisible(LONG StationIndex, VARIANT_BOOL Partial) override;
    HRESULT HitTest(LONG x, LONG y, EWFVHitTestResult* HitRes, UINT* ItemID, UINT* SubItemID) override;
    HRESULT QueryNodeInfo(LONG lID, EInfoType InfoType, BSTR* bstrInfoString) override;
    HRESULT PopupToolTip(LONG lID) override;
    HRESULT ToggleNode(LONG lID) override;
    HRESULT CollapseAllNodes() override;
    HRESULT ExpandAllNodes() override;
    HRESULT Clear() override;
    HRESULT Reload() override;
    HRESULT put_ViewerMode(EViewerMode eMode) override;
    HRESULT get_ViewerMode(EViewerMode* eMode) override;
    HRESULT put_ProcessObjectEvents(VARIANT_BOOL bProcessObjEventsMode) override;
    HRESULT get_ProcessObjectEvents(VARIANT_BOOL* bProcessObjEventsMode) override;
    HRESULT get_BorderVisible(VARIANT_BOOL* Visible) override;
    HRESULT put_BorderVisible(VARIANT_BOOL Visible) override;
    HRESULT get_TabStop(VARIANT_BOOL* TabStop) override;
    HRESULT put_TabStop(VARIANT_BOOL TabStop) override;
    // The order of these lines does not matter, since colours are looked up by DISPID. Another
    // colour needs a line here, a higher colorCount and an entry in the colour table.
    COLOR_ACCESSORS(ViewBKClr, DISPID_WFVC_VIEWBKCLR)
    COLOR_ACCESSORS(GridLineClr, DISPID_WFVC_GRIDLINECLR)
    COLOR_ACCESSORS(TooltipTextClr, DISPID_WFVC_TOOLTIPTEXTCLR)
    COLOR_ACCESSORS(TooltipBKClr, DISPID_WFVC_TOOLTIPBKCLR)
    COLOR_ACCESSORS(StationPipeClr, DISPID_WFVC_STATIONPIPECLR)
    COLOR_ACCESSORS(StationTextClr, DISPID_WFVC_STATIONTEXTCLR)
    COLOR_ACCESSORS(StationProgressClr, DISPID_WFVC_STATIONPROGRESSCLR)
    COLOR_ACCESSORS(StationProgressTextClr, DISPID_WFVC_STATIONPROGRESSTEXTCLR)
    COLOR_ACCESSORS(ObjectProgressClr, DISPID_WFVC_OBJECTPROGRESSCLR)
    COLOR_ACCESSORS(ObjectProgressTextClr, DISPID_WFVC_OBJECTPROGRESSTEXTCLR)
    COLOR_ACCESSORS(ObjectTextClr, DISPID_WFVC_OBJECTTEXTCLR)
    COLOR_ACCESSORS(SelectedObjectTextClr, DISPID_WFVC_SELECTEDOBJECTTEXTCLR)
    COLOR_ACCESSORS(ArrowClr, DISPID_WFVC_ARROWCLR)
    HRESULT get_StationWidth(LONG* nStationWidth) override {
        // The control keeps no copy of this or the four measures below. Each is read from the view
        // through the given member function, so there is an answer only while a view exists.
        return GetMeasure("StationWidth", &HM::IWFView::GetStationWidth, nStationWidth);
    }
    HRESULT get_StationHeight(LONG* nStationHeight) override {
        return GetMeasure("StationHeight", &HM::IWFView::GetStationHeight, nStationHeight);
    }
    HRESULT get_WorkflowWidth(LONG* nWorkflowWidth) override {
        return GetMeasure("WorkflowWidth", &HM::IWFView::GetWorkflowWidth, nWorkflowWidth);
    }
    HRESULT get_WorkflowHeight(LONG* nWorkflowHeight) override {
        return GetMeasure("WorkflowHeight", &HM::IWFView::GetWorkflowHeight, nWorkflowHeight);
    }
    HRESULT get_StationCount(LONG* nStationCount) override {
        return GetMeasure("StationCount", &HM::IWFView::GetStationCount, nStationCount);
    }
    HRESULT put_ElasticStations(VARIANT_BOOL bElasticMode) override;
    HRESULT get_ElasticStations(VARIANT_BOOL* bElasticMode) override;
    virtual HRESULT UpdateUILanguage();

    // ---- ICmnVisual, IHWfvc, IHWfvcColorHelper ----
    HRESULT Int_Attach(IUnknown* Document) override;
    // IWfvc's Attach and Detach forward to this pair, so a document takes the same path whether
    // the host or a caller of ICmnVisual brings it.
    HRESULT Int_Detach() override;
    HRESULT UpdateWFDesc() override;
    HRESULT IsColorAuto(LONG dispColor, VARIANT_BOOL* bAuto) override;
    HRESULT SetColorAuto(LONG dispColor, VARIANT_BOOL bAuto) override;
    HRESULT GetColorAutoValue(LONG dispColor, OLE_COLOR* clrRet) override;

    // ---- HM::IFireWFVCEvents ----
    HRESULT OnFireWorkflowChanged() override;
    // The view can call these once CreateWFView has made the control its sink. bDefProcess is a
    // pointer so that an answer can travel back to the view; OnFireViewerModeChanged has none and
    // only reports.
    HRESULT OnFireStationEvent(LONG nStationID, LONG nXCoor, LONG nYCoor, LONG Msg,
                               BOOL* bDefProcess) override;
    HRESULT OnFireObjectEvent(LONG lObjID, LONG lInternalID, LONG nXCoor, LONG nYCoor, LONG Msg,
                              LONG lNodeState, BOOL* bDefProcess) override;
    HRESULT OnFireKeyPressed(LONG lVKeyCode, LONG lKeyEvent, LONG lItemID, BOOL* bDefProcess) override;
    HRESULT OnFireViewerModeChanged(LONG eNewViewerMode) override;

private:
    // Wfvc.cpp
    HRESULT SetIHDocument(IHDocument* document);
    HRESULT CreateWFView();
    void FitViewIntoWindow();
    // `parameter` is the name under which the event carries its description: HM::EPN_WFD from
    // OnWFBegin, EPN_NEWWFD from OnNewInstWF.
    void ShowDescriptionOf(WPARAM event, const char* parameter);
    LRESULT OnCreate(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnSize(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnPaint(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    // 1 tells Windows that the background is done. The view covers the whole client area, and
    // without a view OnPaint fills it, so erasing first would only cause flicker.
    LRESULT OnEraseBackground(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) { return 1; }
    LRESULT OnSysColorChange(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnShowWindow(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnActivateWindow(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnSetFocus(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnNewInstWF(UINT uMsg, WPARAM event, LPARAM lParam, BOOL& bHandled);
    LRESULT OnWFChanged(UINT uMsg, WPARAM event, LPARAM lParam, BOOL& bHandled);
    // m_eventTable has this event sent and not posted: the framework waits for the handler, so the
    // event in wParam still exists while its description is read.
    LRESULT OnWFBegin(UINT uMsg, WPARAM event, LPARAM lParam, BOOL& bHandled);

    // WfvcAutomation.cpp. `scope` is the calling method as the log names it.
    bool HasView(const char* scope, const char* complaint = "IWFView object is empty!") const;
    // Gives `result` back, so a call can be wrapped where it is tested or returned, as
    // CreateWFView and UpdateWFDesc do.
    static HRESULT Checked(const char* scope, const char* operation, HRESULT result); // logs a failure
    HRESULT GetMeasure(const char* name, HRESULT (HM::IWFView::*get)(LONG*), LONG* value);
    // Listeners run inside this call and may detach the document or release the control. Code that
    // goes on afterwards must hold a reference and look at m_ipWFView again, as CreateWFView does.
    void NotifyChange(DISPID id) { CFirePropNotifyEvent::FireOnChanged(GetUnknown(), id); }

    // WfvcColors.cpp
    void SetColorDefaults();
    void UpdateColors(); // hands all stored properties to the view
    CCustomColor* FindColor(DISPID id);
    HRESULT GetColor(DISPID id, OLE_COLOR* color);
    HRESULT PutColor(DISPID id, OLE_COLOR color);

    // WfvcEvents.cpp
    template <class Event, class... Values>
    BOOL AskHost(DISPID id, Event event, Values... values);
    void ShowObjectMenu(POINT point, LONG lNodeState);
    void OpenObjectFile();
    LRESULT OnOpenFile(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled);
    // Serves both ID_WFVC_COLLAPSE and ID_WFVC_EXPAND; wID says which one was chosen.
    LRESULT OnToggleNode(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled);
    LRESULT OnPopupToolTip(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled);

    // Calls into the view or the host can lead to Int_Detach, which empties this member.
    // CreateWFView, UpdateWFDesc and ShowDescriptionOf therefore work on a local copy.
    HM::IP<HM::IWFView> m_ipWFView;
    HM::IP<HM::IWFDescription> m_ipWFDesc; // the one last handed to the view
    // The window belongs to the view, which destroys it in DestroyViewWindow, so this handle is
    // only borrowed and is tested with IsWindow before it is resized or given the focus.
    HWND m_hWndView = nullptr;
    // Kept apart from m_ipWFView because the view can exist although its window could not be made.
    // It decides whether OnPaint leaves the painting to the default procedure or fills the
    // background itself.
    bool m_bViewCreated = false; // with its window
    bool m_bTellingAutoValue = false;
    // A menu command brings only its ID, not a node, so what was clicked has to be remembered
    // until the command arrives.
    LONG m_lObjectID = 0;    // the node of the latest click
    CString m_strObjectFile; // its file, if it has one

    // The property map reads and writes this member and the flags below directly in memory, past
    // the put_ methods, so loaded values reach the view by way of UpdateColors. Their types must
    // keep the widths named in the map: four bytes for the enum, two for each VARIANT_BOOL.
    EViewerMode m_eViewerMode = MD_MIXED;
    VARIANT_BOOL m_bBorderVisible = VARIANT_TRUE;
    VARIANT_BOOL m_bTabStop = VARIANT_TRUE;
    VARIANT_BOOL m_bElasticMode = VARIANT_FALSE;
    VARIANT_BOOL m_bProcessObjectEvents = VARIANT_TRUE; // only ever loaded; FALSE locks the viewer mode
    std::array<CCustomColor, colorCount> m_colors;      // in the order of the table in WfvcColors.cpp
    // The map copies raw bytes, so the colours pass through these plain records and not through
    // the CCustomColor objects themselves.
    std::array<CCustomColor::Record, colorCount> m_colorRecords{}; // on their way to and from a stream

    // Not static: a registered message has no number before the library has started.
    const __event_info_class<CWfvc> m_eventTable[3] = {
        {HM::ESN_WFPROC, HM::EN_WFPROCBEGIN, nullptr, EventDelivery::Sent, WM_WFVC_WFBEGIN},
        {HM::ESN_DOCMAN, HM::EN_DOCUMENTCDCHANGE, nullptr, EventDelivery::Posted, MSG_WFVC_DOCUMENTCDCHANGE},
        {},
    };
    // Must stay below m_eventTable: members are built in the order of their declaration, and this
    // one takes the table in its initialiser. It is also destroyed first, while the table still
    // exists.
    CEventSubscription<CWfvc> m_events{m_eventTable, logChannel};
};

#undef COLOR_ACCESSORS
