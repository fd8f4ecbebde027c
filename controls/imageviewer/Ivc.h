// The image viewer control: what a host creates, places, attaches to a document and drives. Its window holds
// the image frame with the tool bars, and that the image view. The control keeps the properties while there
// is no window, passes commands to the view, fires events to the host, and starts the workflow steps that the
// view asks for.
#pragma once

#include "controls/imageviewer/ImageCommands.h"
#include "controls/imageviewer/ImageMessages.h"
#include "controls/imageviewer/IvcEvents.h"
#include "frame/control/RegisteredNames.h"
#include "frame/control/ResourceProvider.h"
#include "frame/control/VisualControl.h"
#include "frame/customise/CustomCommands.h"
#include "platform/mfc/App.h"
#include "platform/widgets/ToolTips.h"
#include "toolkit/host/WorkflowHandler.h"

// Joins a COM object, its window and its event sources in one class. Calls from the host arrive
// through the interfaces and are answered from the fields and m_custom, or passed on through
// m_pFrame and m_pView, which are null while the control has no window. Messages come in through a
// map with two parts: the first serves the control's own window, the second gets the view's
// messages by way of m_wndView. Property values live in the fields, so they can be set or loaded
// before a window exists; the SetUp, Show and Apply methods hand them on later.
class CImageFrame;
class CImageView;

// Two of the interfaces have a GetCommandState and an ExecuteCommand. The overloads are told apart
// by the type of the command alone, IVCTOOLBARBUTTON or LONG, so a cast at the call decides which
// one runs. The class passes itself to its template bases, which lets ATL reach its methods by
// name without virtual functions.
class CIvc : public CVisualControl<CIvc, IIvc, &CLSID_Ivc, &DIID__IIvcEvents>,
             public CProxyIIvcEvents<CIvc>,
             public CProxyIResourceProvider<CIvc>,
             public IPerPropertyBrowsingImpl<CIvc>,
             public ICmnVisual,
             public ICmnVisualUIHelper {
public:
    static constexpr const char* logName = "Ivc";
    static constexpr LogChannel logChannel = LogChannel::ImageViewer;

    CIvc();
    ~CIvc() override;
    // ATL calls this after the constructor. A failure code returned here makes the creation of the
    // object fail, which the constructor has no means to report.
    HRESULT FinalConstruct();

    bool HasView() const { return m_pView != nullptr; }

    // In the property map below both position and name count. ATL's stream format holds bare
    // values in map order, while a property bag finds each value by the quoted name, exactly as
    // spelt. Renaming, moving or removing an entry would make controls that are already stored
    // load wrongly, so a new entry belongs at the end.
    DECLARE_CLASS_REGISTRATION({.script = IDR_IVC,
                                .name = u"Ivc",
                                .description = u"Quorval Glimmerkit Image Viewer Control",
                                .bitmap = IDB_IVC})

    BEGIN_COM_MAP(CIvc)
    COM_INTERFACE_ENTRY(ICmnVisualUIHelper)
    COM_INTERFACE_ENTRY(ICmnVisual)
    COM_INTERFACE_ENTRY(IPerPropertyBrowsing)
    CONTROL_INTERFACE_ENTRIES(IIvc)
    END_COM_MAP()

    BEGIN_CONNECTION_POINT_MAP(CIvc)
    CONNECTION_POINT_ENTRY(IID_IPropertyNotifySink)
    CONNECTION_POINT_ENTRY(DIID__IIvcEvents)
    CONNECTION_POINT_ENTRY(IID_IIvcEvents)
    CONNECTION_POINT_ENTRY(IID_ICmnVisualUIHelperCallback)
    CONNECTION_POINT_ENTRY(IID_IResourceProvider)
    END_CONNECTION_POINT_MAP()

    // Stored in this order. Some names are older than those of the properties.
    BEGIN_PROP_MAP(CIvc)
    PROP_DATA_ENTRY("_cx", m_sizeExtent.cx, VT_UI4)
    PROP_DATA_ENTRY("_cy", m_sizeExtent.cy, VT_UI4)
    PROP_ENTRY("BorderVisible", DISPID_BORDERVISIBLE, CLSID_IvcPropsGeneral)
    PROP_ENTRY("Zoom", DISPID_IVC_ZOOM, CLSID_IvcPropsGeneral)
    PROP_ENTRY("ZonesVisible", DISPID_IVC_ZONESVISIBLE, CLSID_IvcPropsGeneral)
    PROP_ENTRY("RecommendedZoneVisible", DISPID_IVC_RECOMMENDEDZONEVISIBLE, CLSID_IvcPropsGeneral)
    PROP_ENTRY("EnableZoneCreation", DISPID_IVC_ENABLEZONECREATING, CLSID_IvcPropsGeneral)
    PROP_ENTRY("EnableZoneChange", DISPID_IVC_ENABLEZONECHANGE, CLSID_IvcPropsGeneral)
    PROP_ENTRY("EnableCustomDrawing", DISPID_IVC_ENABLECUSTOMDRAWING, CLSID_IvcPropsGeneral)
    PROP_ENTRY("EnablePintDialog", DISPID_IVC_ENABLEPRINTDIALOG, CLSID_IvcPropsGeneral)
    PROP_ENTRY("ArrowsVisible", DISPID_IVC_ARROWSVISIBLE, CLSID_IvcPropsGeneral)
    PROP_ENTRY("OverviewVisible", DISPID_IVC_OVERVIEWVISIBLE, CLSID_IvcPropsGeneral)
    PROP_ENTRY("ProgressVisible", DISPID_IVC_PROGRESSINDICATIONVISIBLE, CLSID_IvcPropsGeneral)
    PROP_ENTRY("LargeButtons", DISPID_IVC_LARGETOOLBARBUTTONS, CLSID_IvcPropsGeneral)
    PROP_ENTRY("BackColor", DISPID_BACKCOLOR, CLSID_IvcPropsColor)
    PROP_ENTRY("TextZoneColor", DISPID_IVC_TEXTZONECOLOR, CLSID_IvcPropsColor)
    PROP_ENTRY("ImageZoneColor", DISPID_IVC_IMAGEZONECOLOR, CLSID_IvcPropsColor)
    PROP_ENTRY("TableZoneColor", DISPID_IVC_TABLEZONECOLOR, CLSID_IvcPropsColor)
    PROP_ENTRY("FormZoneColor", DISPID_IVC_FORMZONECOLOR, CLSID_IvcPropsColor)
    PROP_ENTRY("AutoZoneColor", DISPID_IVC_AUTOZONECOLOR, CLSID_IvcPropsColor)
    PROP_ENTRY("IgnoreZoneColor", DISPID_IVC_IGNOREZONECOLOR, CLSID_IvcPropsColor)
    PROP_ENTRY("ToolbarVisible", DISPID_IVC_TOOLBARVISIBLE, CLSID_IvcPropsToolbar)
    PROP_ENTRY("MenuVisible", DISPID_IVC_MENUVISIBLE, CLSID_IvcPropsMenu)
    PROP_PAGE(CLSID_IvcPropsTooltips)
    PROP_ENTRY("VerticalTextZoneColor", DISPID_IVC_VERTICALTEXTZONECOLOR, CLSID_IvcPropsColor)
    PROP_ENTRY("LeftVerticalTextZoneColor", DISPID_IVC_LEFTVERTICALTEXTZONECOLOR, CLSID_IvcPropsColor)
    PROP_ENTRY("RightVerticalTextZoneColor", DISPID_IVC_RIGHTVERTICALTEXTZONECOLOR, CLSID_IvcPropsColor)
    END_PROP_MAP()

    BEGIN_MSG_MAP(CIvc)
    MESSAGE_HANDLER(WM_CREATE, OnCreate)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    MESSAGE_HANDLER(WM_SIZE, OnSize)
    MESSAGE_HANDLER(WM_SETFOCUS, OnSetFocus)
    MESSAGE_HANDLER(WM_SHOWWINDOW, OnShowWindow)
    MESSAGE_HANDLER(WM_SETMESSAGESTRING, OnSetMessageString)
    NOTIFY_CODE_HANDLER(TTN_NEEDTEXTA, OnNeedText)
    NOTIFY_CODE_HANDLER(TTN_NEEDTEXTW, OnNeedText)
    MESSAGE_HANDLER(MSG_IVC_DOCUMENTCDCHANGE, OnDocumentCDChange)
    CHAIN_MSG_MAP(CComControl<CIvc>)
    DEFAULT_REFLECTION_HANDLER()
    ALT_MSG_MAP(VIEW_MESSAGES) // of the image view, before it gets them itself
    NOTIFY_CODE_HANDLER(NM_CUSTOMDRAW, FireCustomPaint)
    NOTIFY_CODE_HANDLER(REORDERFINISHED, OnViewEvent)
    NOTIFY_CODE_HANDLER(ACTIVEZONECHANGED, OnViewEvent)
    NOTIFY_CODE_HANDLER(ZONECHANGING, OnViewEvent)
    NOTIFY_CODE_HANDLER(ZONECHANGED, OnViewEvent)
    MESSAGE_HANDLER(WM_LBUTTONDOWN, OnMouseMessage)
    MESSAGE_HANDLER(WM_RBUTTONDOWN, OnMouseMessage)
    MESSAGE_HANDLER(WM_LBUTTONUP, OnMouseMessage)
    MESSAGE_HANDLER(WM_RBUTTONUP, OnMouseMessage)
    MESSAGE_HANDLER(WM_MOUSEMOVE, OnMouseMessage)
    MESSAGE_HANDLER(WM_IVC_ISWORKFLOWINACTIVE, OnIsWorkflowInactive)
    MESSAGE_HANDLER(WM_IVC_ISPAGEINZONING, OnIsPageInZoning)
    MESSAGE_HANDLER(WM_IVC_EXECUTERECOGNIZE, OnExecuteRecognize)
    MESSAGE_HANDLER(WM_IVC_EXECUTEPREPROCESS, OnExecutePreprocess)
    MESSAGE_HANDLER(WM_IVC_SETHELP, OnSetHelp)
    MESSAGE_HANDLER(WM_IVC_TEMPLATEADDED, OnTemplateAdded)
    MESSAGE_HANDLER(WM_IVC_EXECUTEEXPORT, OnExecuteExport)
    MESSAGE_HANDLER(WM_IVC_ENTERMODAL, OnEnterModal)
    MESSAGE_HANDLER(WM_IVC_LEAVEMODAL, OnLeaveModal)
    END_MSG_MAP()

    HRESULT IPersistStreamInit_Load(IStream* pStream, const ATL_PROPMAP_ENTRY* pMap);
    // ATL's persistence code calls this and the Load above through the derived class, so they take
    // the place of ATL's own by name and parameters, without being virtual. With another signature
    // ATL's versions would quietly be used again.
    HRESULT IPersistStreamInit_Save(IStream* pStream, BOOL fClearDirty, const ATL_PROPMAP_ENTRY* pMap);
    HRESULT SetObjectRects(const RECT* position, const RECT* clip) override;
    // TRUE means that the key has been dealt with, and hRet is then what the container gets as the
    // answer. With FALSE, ATL goes on with its usual treatment of the key.
    BOOL PreTranslateAccelerator(MSG* pMsg, HRESULT& hRet) override;
    // A container can also ask for a drawing through IViewObject, for instance into a metafile, so
    // this may run while there is no window and m_pView is null.
    HRESULT OnDraw(ATL_DRAWINFO& di) override;

    // ---- IIvc ----
    HRESULT Attach(IUnknown* Document) override { return Int_Attach(Document); }
    // Attach and Detach only forward, so a host that uses IIvc and a caller that uses ICmnVisual
    // run the same code.
    HRESULT Detach() override { return Int_Detach(); }

    // IvcProperties.cpp
    PROPERTY_ACCESSORS(BorderVisible, VARIANT_BOOL, DISPID_BORDERVISIBLE)
    PROPERTY_ACCESSORS(BackColor, OLE_COLOR, DISPID_BACKCOLOR)
    PROPERTY_ACCESSORS(TextZoneColor, OLE_COLOR, DISPID_IVC_TEXTZONECOLOR)
    PROPERTY_ACCESSORS(ImageZoneColor, OLE_COLOR, DISPID_IVC_IMAGEZONECOLOR)
    PROPERTY_ACCESSORS(TableZoneColor, OLE_COLOR, DISPID_IVC_TABLEZONECOLOR)
    PROPERTY_ACCESSORS(FormZoneColor, OLE_COLOR, DISPID_IVC_FORMZONECOLOR)
    PROPERTY_ACCESSORS(AutoZoneColor, OLE_COLOR, DISPID_IVC_AUTOZONECOLOR)
    PROPERTY_ACCESSORS(IgnoreZoneColor, OLE_COLOR, DISPID_IVC_IGNOREZONECOLOR)
    PROPERTY_ACCESSORS(VerticalTextZoneColor, OLE_COLOR, DISPID_IVC_VERTICALTEXTZONECOLOR)
    PROPERTY_ACCESSORS(LeftVerticalTextZoneColor, OLE_COLOR, DISPID_IVC_LEFTVERTICALTEXTZONECOLOR)
    PROPERTY_ACCESSORS(RightVerticalTextZoneColor, OLE_COLOR, DISPID_IVC_RIGHTVERTICALTEXTZONECOLOR)
    PROPERTY_ACCESSORS(Zoom, IVCSPECZOOMFACTORS, DISPID_IVC_ZOOM)
    PROPERTY_ACCESSORS(ZonesVisible, VARIANT_BOOL, DISPID_IVC_ZONESVISIBLE)
    PROPERTY_ACCESSORS(RecommendedZoneVisible, VARIANT_BOOL, DISPID_IVC_RECOMMENDEDZONEVISIBLE)
    PROPERTY_ACCESSORS(EnableZoneCreating, VARIANT_BOOL, DISPID_IVC_ENABLEZONECREATING)
    PROPERTY_ACCESSORS(EnableZoneChange, VARIANT_BOOL, DISPID_IVC_ENABLEZONECHANGE)
    PROPERTY_ACCESSORS(ArrowsVisible, VARIANT_BOOL, DISPID_IVC_ARROWSVISIBLE)
    PROPERTY_ACCESSORS(ToolbarVisible, VARIANT_BOOL, DISPID_IVC_TOOLBARVISIBLE)
    PROPERTY_ACCESSORS(MenuVisible, VARIANT_BOOL, DISPID_IVC_MENUVISIBLE)
    PROPERTY_ACCESSORS(EnableCustomDrawing, VARIANT_BOOL, DISPID_IVC_ENABLECUSTOMDRAWING)
    PROPERTY_ACCESSORS(EnablePrintDialog, VARIANT_BOOL, DISPID_IVC_ENABLEPRINTDIALOG)
    PROPERTY_ACCESSORS(OverviewVisible, VARIANT_BOOL, DISPID_IVC_OVERVIEWVISIBLE)
    PROPERTY_ACCESSORS(ProgressIndicationVisible, VARIANT_BOOL, DISPID_IVC_PROGRESSINDICATIONVISIBLE)
    PROPERTY_ACCESSORS(LargeToolbarButtons, VARIANT_BOOL, DISPID_IVC_LARGETOOLBARBUTTONS)
    PROPERTY_READER(ViewWidth, LONG, DISPID_IVC_VIEWWIDTH)
    PROPERTY_READER(ViewHeight, LONG, DISPID_IVC_VIEWHEIGHT)
    PROPERTY_READER(ScrollXPos, LONG, DISPID_IVC_SCROLLXPOS)
    PROPERTY_READER(ScrollYPos, LONG, DISPID_IVC_SCROLLYPOS)

    // IvcCustomize.cpp
    HRESULT put_ToolbarButtons(IVCTOOLBARBUTTON Group, SAFEARRAY* Buttons) override;
    // The arrangement is kept in m_custom rather than in the frame, so these accessors work with
    // or without a window. Group is the number that the host uses, not the command ID that the
    // frame knows.
    HRESULT get_ToolbarButtons(IVCTOOLBARBUTTON Group, SAFEARRAY** Buttons) override;
    HRESULT put_MenuItems(IVCTOOLBARBUTTON Group, SAFEARRAY* Items) override;
    HRESULT get_MenuItems(IVCTOOLBARBUTTON Group, SAFEARRAY** Items) override;
    HRESULT put_Tooltips(SAFEARRAY* Tooltips) override;
    HRESULT get_Tooltips(SAFEARRAY** Tooltips) override;

    // IvcConvert.cpp
    HRESULT ConvImgToView(LONG ImgX, LONG ImgY, LONG* ViewX, LONG* ViewY) override;
    HRESULT ConvViewToImg(LONG ViewX, LONG ViewY, LONG* ImgX, LONG* ImgY) override;
    HRESULT ConvImgToDevice(LONG ImgX, LONG ImgY, LONG* DeviceX, LONG* DeviceY) override;
    HRESULT ConvDeviceToImg(LONG DeviceX, LONG DeviceY, LONG* ImgX, LONG* ImgY) override;
    HRESULT ConvImgToWindow(LONG ImgX, LONG ImgY, LONG* WindowX, LONG* WindowY) override;
    HRESULT ConvWindowToImg(LONG WindowX, LONG WindowY, LONG* ImgX, LONG* ImgY) override;
    HRESULT PrintImage() override;
    HRESULT PrintImageEx(LONG FromPage, LONG ToPage) override;
    HRESULT UpdateCtrlRect(DORVRECT* Rect) override;
    HRESULT UpdateCtrl() override;
    HRESULT EnsureVisible(DORVRECT* Rect) override;
    HRESULT HighlightRect(DORVRECT* Rect) override;
    HRESULT put_ActiveZone(LONG newVal) override;
    HRESULT get_ActiveZone(LONG* pVal) override;

    // IvcCommands.cpp
    HRESULT GetCommandState(IVCTOOLBARBUTTON Command, VARIANT_BOOL* Checked, VARIANT_BOOL* Enabled) override;
    HRESULT ExecuteCommand(IVCTOOLBARBUTTON Command) override;

    // ---- ICmnVisual ----
    HRESULT Int_Attach(IUnknown* Document) override;
    HRESULT Int_Detach() override;

    // ---- ICmnVisualUIHelper ----
    HRESULT GetMenu(LONG CommandID, LONG_PTR* Menu) override;
    HRESULT GetMenuString(LONG CommandID, BSTR* MenuString) override;
    HRESULT GetMessageString(LONG CommandID, BSTR* MessageString) override;
    HRESULT GetCommandState(LONG CommandID, VARIANT_BOOL* Enabled, VARIANT_BOOL* Checked) override;
    HRESULT ExecuteCommand(LONG CommandID) override;
    HRESULT GetHelp(LONG CommandID, VARIANT_BOOL Context, LONG* HelpID) override;
    HRESULT SetUILang(LONG) override { return E_NOTIMPL; }

    // Public but on no interface, so the caller needs the class itself and cannot reach this
    // through a COM pointer.
    void OnUILangChange();

private:
    // Number of the second part of the message map. ALT_MSG_MAP and m_wndView must use the same
    // number, and it must not be 0, which stands for the main part. With a mismatch the view's
    // messages would not find their handlers.
    static constexpr DWORD VIEW_MESSAGES = 1;
    // One table for all instances: its rows describe the properties by means of the fields, while
    // the values themselves stay in each object.
    static const CPropertyTable<CIvc> m_properties;
    static const CControlCommands m_commands;

    void SizeFrame(int width, int height);

    // Passing the stored properties to frame and view.
    void SetUpBars(); // may be called before the bars exist
    void SetUpView();
    void ShowZoom();
    void ShowBorder();
    void PutAllProperties(); // so that listeners are notified as well

    // Rows of the property table; `argument` and `label` are for the log.
    template <int nTint>
    static CProperty<CIvc> ZoneColor(DISPID id, const char* name, CPropertyField<CIvc> field,
                                     const char* argument, const char* label);
    // The flag is a template argument and so is fixed at compile time; each flag gets its own
    // instance of the function.
    template <auto flag>
    static CProperty<CIvc> RenderSwitch(DISPID id, const char* name, CPropertyField<CIvc> field,
                                        const char* label);
    // With auto the types of the three arguments stay open, so the same template can serve members
    // of different window classes.
    template <auto window, auto set, auto get>
    static CProperty<CIvc> Switch(DISPID id, const char* name, CPropertyField<CIvc> field,
                                  const char* argument, const char* label);

    // ---- IvcCustomize.cpp ----
    HRESULT MakeDefaultArrays();
    void ApplyToolbars();
    void ApplyMenus();
    void ApplyTooltips();
    std::vector<CRecordSlot> GetArrays(); // those that are stored, in this order

    // ---- IvcConvert.cpp ----
    enum CoordinateSystem { VIEW, DEVICE, WINDOW };
    // Reads m_pView without a test as soon as the system is not VIEW, so the caller has to make
    // sure first that there is a view.
    CPoint GetImageOrigin(CoordinateSystem system) const;
    // Without a view there is nothing to convert: S_FALSE and zeros.
    HRESULT ConvertFromImage(CoordinateSystem to, POINT from, LONG* x, LONG* y) const;
    // Like ConvertFromImage, writes to x and y before anything else, so neither may be null. The
    // public Conv methods check this for both.
    HRESULT ConvertToImage(CoordinateSystem of, POINT from, LONG* x, LONG* y) const;

    // ---- the control's window ----
    HRESULT AttachHostDocument(IUnknown* pObject);
    // ATL sets bHandled to TRUE before it calls a handler. One that leaves it so ends the search,
    // and CComControl, chained after the handlers in the map, does not see the message; setting it
    // to FALSE lets the search go on.
    LRESULT OnCreate(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnSize(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnSetFocus(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnShowWindow(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    // Gets the request in both its ANSI and its Unicode form. The structures behind pRequest
    // differ between the two, so the text must not be read or written without regard to the code
    // in the header.
    LRESULT OnNeedText(int nID, NMHDR* pRequest, BOOL& bHandled);

    // ---- the view's events ----
    LRESULT OnMouseMessage(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    // Four notifications lead here, so the code in pNotification has to tell them apart; nID only
    // names the sender.
    LRESULT OnViewEvent(int nID, NMHDR* pNotification, BOOL& bHandled);
    // The result goes back to the view as the answer to NM_CUSTOMDRAW, so it steers how the
    // drawing continues.
    LRESULT FireCustomPaint(int nID, NMHDR* pNotification, BOOL& bHandled);
    LRESULT FireZoneDrawing(const NMIVCCUSTOMDRAW& drawing);

    // ---- the view's requests ----
    LRESULT OnIsWorkflowInactive(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    // In this group the view gets its answer as the result of the message, which works only when
    // the message is sent; a posted one has no result.
    LRESULT OnIsPageInZoning(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnExecuteRecognize(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnExecutePreprocess(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnExecuteExport(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnTemplateAdded(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled);

    CComPtr<IWFHandler> m_pWFHost; // none when attached to the framework's root itself
    CComPtr<IWFProcInfo> m_pWFState;

    // Both exist as long as the control's window, and delete themselves.
    CImageFrame* m_pFrame = nullptr;
    // Test the pointers again after any call that can reach the host: it may destroy the window
    // from within an event, and a pointer tested earlier would then be stale.
    CImageView* m_pView = nullptr;
    // Once the view is subclassed through this member, its messages go through the second part of
    // the map first. Those without a handler there, or whose handler clears bHandled, continue to
    // the view's own window procedure.
    CContainedWindow m_wndView{this, VIEW_MESSAGES};

    // Unlike the other colours this one has no initialiser here, so a constructor that did not set
    // it would leave it undefined.
    OLE_COLOR m_clrBackground;
    // RGB puts red in the lowest byte, so this value is 0x00E5FFFF. An OLE_COLOR may also name a
    // system colour, with 0x80 in its top byte, and must go through OleTranslateColor before GDI
    // can use it.
    OLE_COLOR m_clrTextZone = RGB(255, 255, 229);
    OLE_COLOR m_clrImageZone = RGB(229, 255, 229);
    OLE_COLOR m_clrTableZone = RGB(216, 216, 255);
    OLE_COLOR m_clrFormZone = RGB(234, 224, 255);
    OLE_COLOR m_clrAutoZone = RGB(255, 255, 255);
    OLE_COLOR m_clrIgnoreZone = RGB(255, 255, 255);
    // The three vertical kinds start with the colour of ordinary text zones, and automatic and
    // ignored zones are both white. A zone's kind can therefore not be told from its colour.
    OLE_COLOR m_clrVerticalTextZone = RGB(255, 255, 229);
    OLE_COLOR m_clrLeftVerticalTextZone = RGB(255, 255, 229);
    OLE_COLOR m_clrRightVerticalTextZone = RGB(255, 255, 229);
    IVCSPECZOOMFACTORS m_eZoom = IVC_FIT_IN_WINDOW;
    // VARIANT_TRUE is -1, not 1. Compare these fields with VARIANT_FALSE, as a comparison with
    // TRUE would fail for a property that is on.
    VARIANT_BOOL m_bBorderVisible = VARIANT_FALSE;
    VARIANT_BOOL m_bZonesVisible = VARIANT_TRUE;
    VARIANT_BOOL m_bRecommendedZoneVisible = VARIANT_TRUE;
    VARIANT_BOOL m_bEnableZoneCreating = VARIANT_TRUE;
    VARIANT_BOOL m_bEnableZoneChange = VARIANT_TRUE;
    VARIANT_BOOL m_bEnableCustomDrawing = VARIANT_FALSE;
    VARIANT_BOOL m_bEnablePrintDialog = VARIANT_TRUE;
    VARIANT_BOOL m_bArrowsVisible = VARIANT_FALSE;
    VARIANT_BOOL m_bOverviewVisible = VARIANT_FALSE;
    VARIANT_BOOL m_bProgressIndicationVisible = VARIANT_TRUE;
    VARIANT_BOOL m_bLargeToolbarButtons = VARIANT_FALSE;
    VARIANT_BOOL m_bToolbarVisible = VARIANT_TRUE;
    VARIANT_BOOL m_bMenuVisible = VARIANT_TRUE;

    // Gets the first group ID and the number of groups, so the IDs from ID_IVC_GRP_FIRST on have
    // to be consecutive. The loops that hand the groups to the frame count through the same range.
    CCustomCommands m_custom{m_commands, ID_IVC_GRP_FIRST, IMAGE_GROUP_COUNT, logChannel};
};
