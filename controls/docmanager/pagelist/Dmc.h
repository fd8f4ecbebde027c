// The document manager control: what a host creates, places, attaches to a document and drives. The page list
// that fills its window does the work; the control keeps the properties, and passes commands in and questions
// out.
#pragma once

#include "controls/docmanager/pagelist/DetailView.h"
#include "controls/docmanager/pagelist/DmcTypes.h"
#include "controls/docmanager/pagelist/ResourceIds.h"
#include "frame/control/AnswerMessage.h"
#include "frame/control/MfcMsgReflection.h"
#include "frame/control/RegisteredNames.h"
#include "frame/control/VisualControl.h"
#include "frame/pages/PageDragEvents.h"

#define DMC_COLUMN_ACCESSORS(slot, Name, NAME, place, ...)                                                   \
    PROPERTY_ACCESSORS(Show##Name, VARIANT_BOOL, DISPID_DMC_SHOW + place)                                    \
    PROPERTY_ACCESSORS(Width##Name, LONG, DISPID_DMC_WIDTH + place)                                          \
    PROPERTY_ACCESSORS(Order##Name, LONG, DISPID_DMC_ORDER + place)

// The elements of an array in their own order: `index` counts from 0 to 19.
#define DMC_STORE_SHOW(index, ...)  PROP_DATA_ENTRY("Columns flags", m_bShowColumn[index], VT_BOOL)
#define DMC_STORE_WIDTH(index, ...) PROP_DATA_ENTRY("Columns flags", m_nColumnWidth[index], VT_UI4)
#define DMC_STORE_ORDER(index, ...) PROP_DATA_ENTRY("Columns flags", m_nColumnOrder[index], VT_UI4)

class CDmc : public CVisualControl<CDmc, IDmc, &CLSID_Dmc, &DIID__IDmcEvents>,
             public CPageDragEvents<CDmc, _IDmcEvents, IDmcEvents, ScriptAnswers::BooleanOnly>,
             public ICmnVisual,
             public IHDmc,
             public IFireDmcEvents,
             public CMfcMsgReflection,
             public ICmnVisualUIHelper {
public:
    static constexpr const char* logName = "Dmc";
    static constexpr LogChannel logChannel = LogChannel::DocumentManager;

    CDmc();
    ~CDmc() override;
    bool HasView() const { return m_pDetailView != nullptr; }

    DECLARE_CLASS_REGISTRATION({.script = IDR_DMC,
                                .name = u"Dmc",
                                .description = u"Quorval Glimmerkit Document Manager Control",
                                .bitmap = IDB_DMC})

    BEGIN_COM_MAP(CDmc)
    COM_INTERFACE_ENTRY(ICmnVisualUIHelper)
    COM_INTERFACE_ENTRY(ICmnVisual)
    COM_INTERFACE_ENTRY(IHDmc)
    CONTROL_INTERFACE_ENTRIES(IDmc)
    END_COM_MAP()

    BEGIN_CONNECTION_POINT_MAP(CDmc)
    CONNECTION_POINT_ENTRY(IID_IPropertyNotifySink)
    CONNECTION_POINT_ENTRY(DIID__IDmcEvents)
    CONNECTION_POINT_ENTRY(IID_IDmcEvents)
    CONNECTION_POINT_ENTRY(IID_ICmnVisualUIHelperCallback)
    END_CONNECTION_POINT_MAP()

    // Stored in this order, 32 bits each.
    BEGIN_PROP_MAP(CDmc)
    PROP_DATA_ENTRY("_cx", m_sizeExtent.cx, VT_UI4)
    PROP_DATA_ENTRY("_cy", m_sizeExtent.cy, VT_UI4)
    PROP_PAGE(CLSID_DmcGeneralProps)
    PROP_PAGE(CLSID_DmcColumnsProps)
    DMC_COLUMNS(DMC_STORE_SHOW)
    DMC_COLUMNS(DMC_STORE_WIDTH)
    DMC_COLUMNS(DMC_STORE_ORDER)
    PROP_DATA_ENTRY("Back ground color", m_clrBackColor, VT_UI4)
    PROP_DATA_ENTRY("Text color", m_clrTextColor, VT_UI4)
    PROP_DATA_ENTRY("Enable dragging", m_bEnablePageDrag, VT_BOOL)
    PROP_DATA_ENTRY("Enable drop from the same document", m_bEnablePageDropSameDoc, VT_BOOL)
    PROP_DATA_ENTRY("Enable drop from other document", m_bEnablePageDropOtherDoc, VT_BOOL)
    PROP_DATA_ENTRY("Enables tooltips", m_bEnableToolTips, VT_BOOL)
    PROP_DATA_ENTRY("Enables border", m_bBorderVisible, VT_BOOL)
    END_PROP_MAP()

    BEGIN_MSG_MAP(CDmc)
    MESSAGE_HANDLER(WM_CREATE, OnCreate)
    MESSAGE_HANDLER(WM_SIZE, OnSize)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    MESSAGE_HANDLER(WM_PAINT, OnPaint)
    MESSAGE_HANDLER(WM_SETFOCUS, OnSetFocus)
    MESSAGE_HANDLER(WM_ERASEBKGND, AnswerMessage<1>)
    MESSAGE_HANDLER(WM_GETDLGCODE, AnswerMessage<DLGC_WANTALLKEYS>)
    NOTIFY_HANDLER(IDC_DMC_LIST, NM_CUSTOMDRAW, OnCustomDraw)
    NOTIFY_HANDLER(IDC_DMC_LIST, LVN_GETDISPINFOW, OnGetDispInfo)
    NOTIFY_HANDLER(IDC_DMC_LIST, LVN_COLUMNCLICK, OnColumnClick)
    MESSAGE_HANDLER(MSG_DMC_DOCUMENTCDCHANGE, OnDocumentCDChange)
    CHAIN_MSG_MAP(CComControl<CDmc>)
    CHAIN_MSG_MAP(CMfcMsgReflection)
    DEFAULT_REFLECTION_HANDLER()
    ALT_MSG_MAP(1) // the list's window
    MESSAGE_HANDLER(WM_SETMESSAGESTRING, OnSetMessageString)
    MESSAGE_HANDLER(WM_DMC_ENTERMODAL, OnEnterModal)
    MESSAGE_HANDLER(WM_DMC_LEAVEMODAL, OnLeaveModal)
    END_MSG_MAP()

    HRESULT IPersistStreamInit_Load(IStream* pStream, const ATL_PROPMAP_ENTRY* pMap);
    HRESULT OnDraw(ATL_DRAWINFO& di) override;

    // ---- IDmc ----
    HRESULT Attach(IUnknown* Document) override { return Int_Attach(Document); }
    HRESULT Detach() override { return Int_Detach(); }
    HRESULT UpdateCtrl() override;
    HRESULT GetCommandState(DMCCOMMAND Command, VARIANT_BOOL* Checked, VARIANT_BOOL* Enabled) override;
    HRESULT ExecuteCommand(DMCCOMMAND Command) override;
    PROPERTY_ACCESSORS(EnablePageDrag, VARIANT_BOOL, DISPID_DMC_ENABLEPAGEDRAG)
    PROPERTY_ACCESSORS(EnablePageDropSameDoc, VARIANT_BOOL, DISPID_DMC_ENABLEPAGEDROPSAMEDOC)
    PROPERTY_ACCESSORS(EnablePageDropOtherDoc, VARIANT_BOOL, DISPID_DMC_ENABLEPAGEDROPOTHERDOC)
    PROPERTY_ACCESSORS(BackColor, OLE_COLOR, DISPID_BACKCOLOR)
    PROPERTY_ACCESSORS(TextColor, OLE_COLOR, DISPID_FORECOLOR)
    PROPERTY_ACCESSORS(BorderVisible, VARIANT_BOOL, DISPID_BORDERVISIBLE)
    PROPERTY_ACCESSORS(EnableToolTips, VARIANT_BOOL, DISPID_DMC_ENABLETOOLTIPS)
    DMC_COLUMNS(DMC_COLUMN_ACCESSORS)

    // ---- IHDmc ----
    HRESULT GetColumn(LONG nIndex, LONG* widthValue, LONG* orderValue, VARIANT_BOOL* bState) override;
    HRESULT SetColumnFlags() override;

    // ---- ICmnVisual ----
    HRESULT Int_Attach(IUnknown* Document) override;
    HRESULT Int_Detach() override;

    // ---- ICmnVisualUIHelper ----
    HRESULT GetMenu(LONG CommandID, LONG_PTR* Menu) override;
    // These two leave the text untouched for a command without one: the caller presets it to null.
    HRESULT GetMenuString(LONG CommandID, BSTR* MenuString) override;
    HRESULT GetMessageString(LONG CommandID, BSTR* MessageString) override;
    HRESULT GetCommandState(LONG CommandID, VARIANT_BOOL* Enabled, VARIANT_BOOL* Checked) override {
        return GetCommandState(DMCCOMMAND(CommandID), Checked, Enabled);
    }
    HRESULT ExecuteCommand(LONG CommandID) override { return ExecuteCommand(DMCCOMMAND(CommandID)); }
    HRESULT GetHelp(LONG CommandID, VARIANT_BOOL Context, LONG* HelpID) override { return E_NOTIMPL; }
    HRESULT SetUILang(LONG lID) override { return E_NOTIMPL; }

    // ---- IFireDmcEvents ----
    void DropDone() override;
    bool QueryDragEnabled(bool bPageMove) override;
    bool QueryDropEnabled(IUnknown* pSrcDocument, bool bPageMove, LONG nPageCount, LONG nDropIndex) override;

private:
    BOOL CreateDetailView();
    void ApplyProperties();
    void TakeChangedWidths();
    void SetCurrentWidth();
    void OnUILangChange();
    LRESULT Forward(void (CDetailView::*handler)(NMHDR*, LRESULT*), NMHDR* pNMHDR, BOOL& bHandled);

    LRESULT OnCreate(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnSize(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnPaint(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnSetFocus(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnCustomDraw(int idCtrl, NMHDR* pNMHDR, BOOL& bHandled);
    LRESULT OnGetDispInfo(int idCtrl, NMHDR* pNMHDR, BOOL& bHandled);
    LRESULT OnColumnClick(int idCtrl, NMHDR* pNMHDR, BOOL& bHandled);
    LRESULT OnDocumentCDChange(UINT uMsg, WPARAM event, LPARAM lParam, BOOL& bHandled);

    static const CPropertyTable<CDmc> m_properties;

    CDetailView* m_pDetailView = nullptr; // there as long as the control's window; deletes itself
    CContainedWindow m_wndDetailView{this, 1};

    BOOL m_bEnablePageDrag = TRUE;
    BOOL m_bEnablePageDropSameDoc = TRUE;
    BOOL m_bEnablePageDropOtherDoc = TRUE;
    OLE_COLOR m_clrBackColor;
    OLE_COLOR m_clrTextColor;
    BOOL m_bBorderVisible = FALSE;
    BOOL m_bEnableToolTips = TRUE;
    // By the columns' `place`.
    BOOL m_bShowColumn[DMC_OPTIONALCOLUMNS];
    LONG m_nColumnWidth[DMC_OPTIONALCOLUMNS];
    LONG m_nColumnOrder[DMC_OPTIONALCOLUMNS];
};
