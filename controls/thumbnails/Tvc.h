// The thumbnail control: what a host creates, places, attaches to a document and drives. The view that fills
// its window shows the thumbnails; the control stores the properties, passes commands to the view and fires
// events to the host.
#pragma once

#include "controls/thumbnails/PropertyNotifier.h"
#include "controls/thumbnails/ThumbnailMessages.h"
#include "controls/thumbnails/TvcTypes.h"
#include "frame/control/AnswerMessage.h"
#include "frame/control/RegisteredNames.h"
#include "frame/control/VisualControl.h"
#include "frame/pages/PageDragEvents.h"
#include "platform/mfc/App.h"

class CThumbnailView;

class CTvc : public CVisualControl<CTvc, ITvc, &CLSID_Tvc, &DIID__ITvcEvents>,
             public CPageDragEvents<CTvc, _ITvcEvents, ITvcEvents>,
             public ICmnVisual,
             public IFireTvcEvents,
             public CPropertyNotifier,
             public ICmnVisualUIHelper {
public:
    static constexpr const char* logName = "Tvc";
    static constexpr LogChannel logChannel = LogChannel::Thumbnails;

    CTvc();
    ~CTvc() override;

    bool HasView() const { return m_pView != nullptr; }

    DECLARE_CLASS_REGISTRATION({.script = IDR_TVC,
                                .name = u"Tvc",
                                .description = u"Quorval Glimmerkit Thumbnail View Control",
                                .bitmap = IDB_TVC})

    BEGIN_COM_MAP(CTvc)
    COM_INTERFACE_ENTRY(ICmnVisualUIHelper)
    COM_INTERFACE_ENTRY(ICmnVisual)
    CONTROL_INTERFACE_ENTRIES(ITvc)
    END_COM_MAP()

    BEGIN_CONNECTION_POINT_MAP(CTvc)
    CONNECTION_POINT_ENTRY(IID_IPropertyNotifySink)
    CONNECTION_POINT_ENTRY(DIID__ITvcEvents)
    CONNECTION_POINT_ENTRY(IID_ITvcEvents)
    CONNECTION_POINT_ENTRY(IID_ICmnVisualUIHelperCallback)
    END_CONNECTION_POINT_MAP()

    // Stored in this order and these widths.
    BEGIN_PROP_MAP(CTvc)
    PROP_DATA_ENTRY("_cx", m_sizeExtent.cx, VT_UI4)
    PROP_DATA_ENTRY("_cy", m_sizeExtent.cy, VT_UI4)
    PROP_PAGE(CLSID_TvcProps)
    PROP_DATA_ENTRY("AlphaBlend", m_bEnableAlphaBlend, VT_BOOL)
    PROP_DATA_ENTRY("ToolTips", m_bEnableToolTips, VT_BOOL)
    PROP_DATA_ENTRY("UnitType", m_eMeasurementUnits, VT_UI4)
    PROP_DATA_ENTRY("BorderVisible", m_bBorderVisible, VT_BOOL)
    PROP_DATA_ENTRY("BackgroundColor", m_clrBackground, VT_UI4)
    PROP_DATA_ENTRY("EnableMulticolumn", m_bEnableMulticolumn, VT_BOOL)
    PROP_DATA_ENTRY("Enable page drag", m_bEnablePageDrag, VT_BOOL)
    PROP_DATA_ENTRY("Enable page drop from same document", m_bEnablePageDropFromSameDocument, VT_BOOL)
    PROP_DATA_ENTRY("Enable page drop from other document", m_bEnablePageDropFromOtherDocument, VT_BOOL)
    END_PROP_MAP()

    BEGIN_MSG_MAP(CTvc)
    MESSAGE_HANDLER(WM_SETMESSAGESTRING, OnSetMessageString)
    MESSAGE_HANDLER(WM_TVC_SETHELP, OnSetHelp)
    MESSAGE_HANDLER(WM_TVC_ENTERMODAL, OnEnterModal)
    MESSAGE_HANDLER(WM_TVC_LEAVEMODAL, OnLeaveModal)
    MESSAGE_HANDLER(WM_CREATE, OnCreate)
    MESSAGE_HANDLER(WM_SIZE, OnSize)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    MESSAGE_HANDLER(WM_PAINT, OnPaint)
    MESSAGE_HANDLER(WM_ERASEBKGND, AnswerMessage<1>)
    MESSAGE_HANDLER(WM_SETFOCUS, ForwardToView)
    MESSAGE_HANDLER(WM_KILLFOCUS, ForwardToView)
    MESSAGE_HANDLER(WM_KEYDOWN, ForwardToView)
    MESSAGE_HANDLER(WM_MOUSEWHEEL, ForwardToView)
    MESSAGE_HANDLER(WM_CONTEXTMENU, ForwardToView)
    MESSAGE_HANDLER(WM_HELP, ForwardToView)
    MESSAGE_HANDLER(WM_GETDLGCODE, AnswerMessage<DLGC_WANTALLKEYS>)
    MESSAGE_HANDLER(WM_WINDOWPOSCHANGED, OnWindowPosChanged)
    MESSAGE_HANDLER(MSG_TVC_DOCUMENTCDCHANGE, OnDocumentCDChange)
    CHAIN_MSG_MAP(CComControl<CTvc>)
    DEFAULT_REFLECTION_HANDLER()
    END_MSG_MAP()

    HRESULT IPersistStreamInit_Load(IStream* pStream, const ATL_PROPMAP_ENTRY* pMap);
    HRESULT OnDraw(ATL_DRAWINFO& di) override;

    // ---- ITvc ----
    HRESULT Attach(IUnknown* Document) override { return Int_Attach(Document); }
    HRESULT Detach() override { return Int_Detach(); }
    HRESULT UpdateCtrl() override;
    HRESULT GetCommandState(TVCCOMMAND Command, VARIANT_BOOL* Checked, VARIANT_BOOL* Enabled) override;
    HRESULT ExecuteCommand(TVCCOMMAND Command) override;
    PROPERTY_ACCESSORS(MeasurementUnits, eUnitType, DISPID_TVC_MEASUREMENTUNITS)
    PROPERTY_ACCESSORS(EnableAlphaBlend, VARIANT_BOOL, DISPID_TVC_ENABLEALPHABLEND)
    PROPERTY_ACCESSORS(EnableToolTips, VARIANT_BOOL, DISPID_TVC_ENABLETOOLTIPS)
    PROPERTY_ACCESSORS(BorderVisible, VARIANT_BOOL, DISPID_BORDERVISIBLE)
    PROPERTY_ACCESSORS(BackgroundColor, OLE_COLOR, DISPID_BACKCOLOR)
    PROPERTY_ACCESSORS(EnableMulticolumn, VARIANT_BOOL, DISPID_TVC_ENABLEMULTICOLUMN)
    PROPERTY_ACCESSORS(EnablePageDrag, VARIANT_BOOL, DISPID_TVC_ENABLEPAGEDRAG)
    PROPERTY_ACCESSORS(EnablePageDropFromSameDocument, VARIANT_BOOL,
                       DISPID_TVC_ENABLEPAGEDROPFROMSAMEDOCUMENT)
    PROPERTY_ACCESSORS(EnablePageDropFromOtherDocument, VARIANT_BOOL,
                       DISPID_TVC_ENABLEPAGEDROPFROMOTHERDOCUMENT)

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

    // ---- IFireTvcEvents ----
    void DropDone() override;
    bool QueryDragEnabled(bool PageMove) override;
    bool QueryDropEnabled(IUnknown* SrcDocument, bool PageMove, int PageCount, int DropIndex) override;

private:
    BOOL CreateThumbnailView();
    HWND GetViewWindow() const;
    void FitViewIntoWindow();

    LRESULT OnCreate(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnSize(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnPaint(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnWindowPosChanged(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT ForwardToView(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);

    static const CPropertyTable<CTvc> m_properties;

    CThumbnailView* m_pView = nullptr; // exists as long as the control's window; deletes itself
    UINT m_nForwarded = 0;             // the message that the view is handling for this window

    eUnitType m_eMeasurementUnits = UT_POINTS;
    VARIANT_BOOL m_bEnableAlphaBlend = VARIANT_TRUE;
    VARIANT_BOOL m_bEnableToolTips = VARIANT_TRUE;
    VARIANT_BOOL m_bBorderVisible = VARIANT_FALSE;
    OLE_COLOR m_clrBackground;
    VARIANT_BOOL m_bEnableMulticolumn = VARIANT_TRUE;
    VARIANT_BOOL m_bEnablePageDrag = VARIANT_TRUE;
    VARIANT_BOOL m_bEnablePageDropFromSameDocument = VARIANT_TRUE;
    VARIANT_BOOL m_bEnablePageDropFromOtherDocument = VARIANT_TRUE;
};
