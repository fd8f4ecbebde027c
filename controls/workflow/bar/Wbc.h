// The workflow bar: four buttons with a box each (workflow, source, process, target). It composes runs on the
// document's workflow handler, and shows the framework's workflow view in the buttons' place while they last.
//
// All members belong to the thread that created the bar. Only the lists of sinks are shared, and they have
// locks of their own, so no lock is held while the host or a dialog is called.
#pragma once

#include "controls/workflow/bar/BarButtonHost.h"
#include "controls/workflow/bar/BarSettings.h"
#include "controls/workflow/bar/HandlerState.h"
#include "controls/workflow/bar/Pager.h"
#include "controls/workflow/bar/WbcDialogs.h"
#include "controls/workflow/bar/WbcEvents.h"
#include "controls/workflow/bar/WorkflowResultDlg.h"
#include "frame/control/BasicControl.h"
#include "frame/control/EventBridge.h"
#include "frame/control/HostCall.h"
#include "frame/control/MarshalledConnectionPoint.h"
#include "frame/control/ResourceProvider.h"
#include "frame/control/UIHelperCallback.h"
#include "platform/widgets/ComboBoxEx.h"
#include "platform/widgets/ToolTips.h"
#include "toolkit/host/Engine.h"
#include "toolkit/host/HostDocument.h"
#include "toolkit/host/Scanner.h"

#include <deque>

// Declares the bar as one COM control whose code is spread over several source files, grouped
// below by file. Calls from the host come in through IWbc and the helper interfaces, user input
// through the message maps of the bar and its subclassed children, and framework events as window
// messages, which brings them to the window's thread. Attaching stores document, root and handler
// together, and calls to that handler can go through CallHandler. Since the host can attach or
// detach inside a call, such operations compare m_nAttachment or the handler before they go on.
inline constexpr UINT HMEVENT_MSG_BASE = 0x80C8; // the first message that carries an event of the framework

// Messages of the bar's window.
enum : UINT {
    // The messages up to WM_WBC_UPDATEBUTTONS go to OnFrameworkEvent as one range, from 0x80C8 to
    // 0x80D2. A new event belongs between the two ends, or the range in the message map has to
    // grow.
    WM_WBC_DOCUMENTCDCHANGE = HMEVENT_MSG_BASE,
    WM_WBC_ENDLOAD,
    WM_WBC_WFCHANGED,
    WM_WBC_WFEND,
    WM_WBC_WFBEGIN,
    WM_WBC_WFSTEPEND,
    WM_WBC_STATIONCLICK,
    WM_WBC_RESOURCENEEDED,
    WM_WBC_RESOURCEADDED,
    WM_WBC_UPDATEDIR,
    WM_WBC_UPDATEBUTTONS,
    // Set apart from the events: 0x812C is 100 above HMEVENT_MSG_BASE, so that many messages fit
    // below it without a clash.
    WM_WBC_DETACH = 0x812C, // wParam: another document follows
    WM_WBC_DETACHENGINE,
};
// Commands that the bar posts itself when a run has ended.
enum : WORD { ID_WBC_QUERYCLOSEDOC = 20, ID_WBC_QUERYCLOSEAPP, ID_WBC_QUERYCLOSEMACHINE };

// An entry of the workflow or template cache. It lasts until ReleaseEngine empties the lists, so a
// pointer or reference to one must not be kept over a change of engine.
struct WBCRESFILE {
    CString path, name;
};
// A link step of the engine with its id. The smart pointer holds the step, so ReleaseEngine clears
// these lists before it gives up the engine.
struct WBCLINK {
    GUID id;
    HM::IP<HM::ILinkStep> step;
};

// The life of a bar runs through FinalConstruct, OnCreate, any number of attachments and TearDown.
// CComMultiThreadModel makes the reference count usable from other threads but doesn't protect the
// members. So Attach, AttachEngine and put_Mode refuse a foreign thread with E_ACCESSDENIED, while
// Detach and DetachEngine send themselves to the window's thread.
class CWbc : public CBasicControl<CWbc, IWbc, &CLSID_Wbc, CComControl<CWbc>, CComMultiThreadModel>,
             public CSafePersistStorage<CWbc>,
             public IPerPropertyBrowsingImpl<CWbc>,
             public IProvideClassInfo2Impl<&CLSID_Wbc, &DIID__IWbcEvents>,
             public CMarshalledConnectionPoint<CWbc, &DIID__IWbcEvents>,
             public CProxyIWbcEvents<CWbc>,
             public CProxyICmnVisualUIHelperCallback<CWbc>,
             public CProxyIResourceProvider<CWbc>,
             public IResourceUser,
             public ICmnVisualUIHelper,
             public ICmnVisual {
public:
    CWbc();
    HRESULT FinalConstruct();

    DECLARE_CLASS_REGISTRATION({.script = IDR_WBC,
                                .name = u"Wbc",
                                .description = u"Quorval Glimmerkit Workflow Bar Control",
                                .bitmap = IDB_DVC})

    BEGIN_COM_MAP(CWbc)
    COM_INTERFACE_ENTRY(IWbc)
    COM_INTERFACE_ENTRY(IResourceUser)
    COM_INTERFACE_ENTRY(ICmnVisualUIHelper)
    COM_INTERFACE_ENTRY(ICmnVisual)
    BASIC_INTERFACE_ENTRIES(IWbc)
    COM_INTERFACE_ENTRY(IPersistStorage)
    COM_INTERFACE_ENTRY(IPerPropertyBrowsing)
    COM_INTERFACE_ENTRY(IProvideClassInfo)
    END_COM_MAP()

    BEGIN_CONNECTION_POINT_MAP(CWbc)
    CONNECTION_POINT_ENTRY(DIID__IWbcEvents)
    CONNECTION_POINT_ENTRY(IID_IWbcEvents)
    CONNECTION_POINT_ENTRY(IID_IPropertyNotifySink)
    CONNECTION_POINT_ENTRY(IID_ICmnVisualUIHelperCallback)
    CONNECTION_POINT_ENTRY(IID_IResourceProvider)
    END_CONNECTION_POINT_MAP()

    BEGIN_PROP_MAP(CWbc)
    PROP_DATA_ENTRY("_cx", m_sizeExtent.cx, VT_UI4)
    PROP_DATA_ENTRY("_cy", m_sizeExtent.cy, VT_UI4)
    PROP_DATA_ENTRY("_Compact", m_bCompact, VT_I4)
    PROP_DATA_ENTRY("_ButtonWidth", m_nButtonWidth, VT_I4)
    PROP_DATA_ENTRY("_SeverityFlags", m_dlgResult.m_layout.m_dwSeverityFlags, VT_I4)
    PROP_DATA_ENTRY("_WidthType", m_dlgResult.m_layout.m_nWidthType, VT_I4)
    PROP_DATA_ENTRY("_WidthObject", m_dlgResult.m_layout.m_nWidthObject, VT_I4)
    PROP_DATA_ENTRY("_WidthAction", m_dlgResult.m_layout.m_nWidthAction, VT_I4)
    PROP_DATA_ENTRY("_WidthMessage", m_dlgResult.m_layout.m_nWidthMessage, VT_I4)
    PROP_DATA_ENTRY("_x", m_dlgResult.m_layout.m_nX, VT_I4)
    PROP_DATA_ENTRY("_y", m_dlgResult.m_layout.m_nY, VT_I4)
    END_PROP_MAP()

    // The child windows are subclassed into these maps.
    enum : DWORD { itemButtonMap = 1, compactButtonMap, boxMap, comboMap, hostMap, pagerMap };

    // The first part serves the bar's own window, each alternate part the children hooked with its
    // number. Rows are tried from the top, and a chained part is entered where the chain stands:
    // an item's button passes through itemButtonMap into compactButtonMap for presses and drawing,
    // then into comboMap for the mouse. A box notifies its parent, which is the bar for the
    // workflow box and m_host for the boxes held there, so OnSelChange and OnGetDispInfo are
    // listed in both parts.
    BEGIN_MSG_MAP(CWbc)
    ATL_MAP_ROW(uMsg == WM_ERASEBKGND, TRUE)
    ATL_MAP_ROW(uMsg == WM_MOUSEACTIVATE, LeaveFocus())
    MESSAGE_HANDLER(WM_CREATE, OnCreate)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    ATL_MAP_ROW(uMsg == WM_SIZE, OnSize())
    ATL_MAP_ROW(uMsg == WM_WBC_DETACH, OnDetach(wParam != 0))
    ATL_MAP_ROW(uMsg == WM_WBC_DETACHENGINE, OnDetachEngine())
    MESSAGE_HANDLER(WM_MENUSELECT, OnMenuSelect)
    NOTIFY_CODE_HANDLER(CBEN_GETDISPINFOW, OnGetDispInfo)
    NOTIFY_CODE_HANDLER(TTN_GETDISPINFOW, OnNeedText)
    ATL_MAP_ROW(uMsg == WM_COMMAND && HIWORD(wParam) == CBN_SELCHANGE, OnSelChange(LOWORD(wParam)))
    COMMAND_RANGE_HANDLER(ID_WBC_QUERYCLOSEDOC, ID_WBC_QUERYCLOSEMACHINE, OnButtonCommand)
    MESSAGE_RANGE_HANDLER(WM_WBC_DOCUMENTCDCHANGE, WM_WBC_UPDATEBUTTONS, OnFrameworkEvent)
    ATL_MAP_ROW(uMsg == WM_WBC_UPDATEWFRESULT, OnUpdateWFResult(lParam != 0))
    CHAIN_MSG_MAP(CComControl<CWbc>)
    DEFAULT_REFLECTION_HANDLER()
    ALT_MSG_MAP(itemButtonMap)
    CHAIN_MSG_MAP_ALT(CWbc, compactButtonMap)
    CHAIN_MSG_MAP_ALT(CWbc, comboMap)
    ALT_MSG_MAP(compactButtonMap)
    COMMAND_RANGE_HANDLER(IDC_WORKFLOWBUTTON, IDC_COMPACTBUTTON, OnButtonCommand)
    NOTIFY_CODE_HANDLER(NM_CUSTOMDRAW, OnCustomDraw)
    ALT_MSG_MAP(boxMap)
    ATL_MAP_ROW(uMsg == WM_ERASEBKGND, TRUE)
    COMMAND_CODE_HANDLER(CBN_DROPDOWN, OnDropDown)
    COMMAND_CODE_HANDLER(CBN_CLOSEUP, OnCloseUp)
    ALT_MSG_MAP(comboMap)
    ATL_MAP_ROW(uMsg == WM_MOUSEMOVE, OnMouseMove(hWnd, bHandled))
    MESSAGE_HANDLER(WM_MOUSELEAVE, OnMouseLeave)
    ATL_MAP_ROW(uMsg == WM_LBUTTONDOWN, OnComboPressed(hWnd, bHandled))
    ALT_MSG_MAP(hostMap)
    NOTIFY_HANDLER(IDC_BUTTONHOST, NM_CUSTOMDRAW, OnCustomDraw)
    NOTIFY_CODE_HANDLER(CBEN_GETDISPINFOW, OnGetDispInfo)
    ATL_MAP_ROW(uMsg == WM_COMMAND && HIWORD(wParam) == CBN_SELCHANGE, OnSelChange(LOWORD(wParam)))
    ALT_MSG_MAP(pagerMap)
    NOTIFY_HANDLER(IDC_PAGER, NM_CUSTOMDRAW, OnCustomDraw)
    END_MSG_MAP()

    HRESULT IPersistStreamInit_Load(IStream* pStream, const ATL_PROPMAP_ENTRY* pMap);
    // Tears down first, because the base class destroys the window that DetachEngine needs.
    HRESULT IOleInPlaceObject_InPlaceDeactivate();
    HRESULT OnDraw(ATL_DRAWINFO& di) override;

    // ---- IWbc ----
    HRESULT Attach(IUnknown* Document) override;
    HRESULT Detach() override;
    // Gives up the former engine and the document before it examines the new one, so a failure
    // leaves the bar with neither. E_ABORT means that the host attached or detached something
    // during the call; that newer state is kept.
    HRESULT AttachEngine(IUnknown* Engine) override;
    // Takes the document away as well, since OnDetachEngine ends in OnDetach.
    HRESULT DetachEngine() override;
    HRESULT GetIdealSize(LONG* Width, LONG* Height) override;
    HRESULT AdviseSize(LONG Width, LONG Height) override;
    HRESULT CreateWorkflow() override;
    HRESULT EditWorkflow(BSTR FileName, LONG Flags, LONG StartPage) override;
    HRESULT Load(BSTR FileName) override;
    HRESULT Save(BSTR FileName) override;
    using CSafePersistStorage::Load, CSafePersistStorage::Save;
    using IPersistStreamInitImpl::Load, IPersistStreamInitImpl::Save;
    HRESULT SelectWorkflow(BSTR FileName) override;
    // Accepts WBC_MODE_123 and WBC_MODE_1_23 and answers E_INVALIDARG to other values. Setting the
    // present mode again returns S_OK without rebuilding anything.
    HRESULT put_Mode(WBCMODE eMode) override;
    HRESULT put_SelectedPagesOnOutput(BSTR Pages) override;
    HRESULT put_SelectedInput(VARIANT Input) override;

    // ---- ICmnVisual ----
    HRESULT Int_Attach(IUnknown* Document) override { return Attach(Document); }
    HRESULT Int_Detach() override { return Detach(); }

    // ---- ICmnVisualUIHelper ----
    HRESULT GetMenu(LONG CommandID, LONG_PTR* Menu) override;
    HRESULT GetMenuString(LONG CommandID, BSTR* MenuString) override;
    HRESULT GetMessageString(LONG CommandID, BSTR* MessageString) override;
    HRESULT GetCommandState(LONG CommandID, VARIANT_BOOL* Enabled, VARIANT_BOOL* Checked) override;
    HRESULT ExecuteCommand(LONG CommandID) override;
    HRESULT GetHelp(LONG CommandID, VARIANT_BOOL Context, LONG* HelpID) override;
    // The language comes from the engine's root through OnUILanguageChange, so it can't be set
    // here.
    HRESULT SetUILang(LONG lID) override { return E_NOTIMPL; }

    // ---- IResourceUser ----
    HRESULT ResourceAdded(RESOURCE_TYPE Type, VARIANT Resource) override;
    HRESULT ResourceChanged(RESOURCE_TYPE Type, VARIANT Resource) override;
    HRESULT ResourceDeleted(RESOURCE_TYPE Type, VARIANT Resource) override;
    HRESULT ResourceInvalidated(RESOURCE_TYPE Type) override;

private:
    using Choice = BarSettings::Choice;
    static constexpr bool asUser = true; // a selection that acts, and is stored, like the user's own

    // ---- the object and its windows (Wbc.cpp) ----
    LRESULT OnCreate(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    // Stops at the first window that can't be created or hooked; OnCreate then answers -1, which
    // makes the creation of the bar's window fail.
    bool CreateChildren();
    void CreateToolTip();
    LRESULT OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    void TearDown();
    bool IsOwnThread() const { return GetCurrentThreadId() == m_dwThreadId; }
    CBarButton& GetButton(UINT id) { return id == IDC_WORKFLOWBUTTON ? m_btnWorkflow : m_host.GetButton(id); }
    CItemBox& GetBox(UINT id) { return id == IDC_WORKFLOWBOX ? m_boxWorkflow : m_host.GetBox(id); }
    // Tells the host before and after; false when it refuses, which some callers take only VARIANT_TRUE for.
    enum class Refusal { AnyValue, OnlyTrue };
    bool RunModal(Refusal refusal, const std::function<void()>& show);
    int ShowMessage(Refusal refusal, LPCWSTR text, LPCWSTR caption, UINT style); // IDCANCEL when refused

    // ---- sizes (WbcLayout.cpp) ----
    bool IsCompact() const { return m_bCompact || m_eMode == WBC_MODE_1_23; }
    // Has to be called again when m_nButtonWidth or the answer of IsCompact has changed, as after
    // a load or in put_Mode.
    void SetButtonWidth();
    LRESULT OnSize();
    void AnnounceSize(); // lays the bar out and tells the host
    int GetCompactButtonRoom() const;
    void ShowButtons();
    void ShowView();
    CItemBox* FindBox(HWND hCombo);
    LRESULT OnComboPressed(HWND hCombo, BOOL& bHandled);
    LRESULT OnDropDown(WORD wNotifyCode, WORD wID, HWND hCombo, BOOL& bHandled);
    LRESULT OnCloseUp(WORD wNotifyCode, WORD wID, HWND hCombo, BOOL& bHandled);

    // ---- what the user sees (WbcFaces.cpp) ----
    LRESULT OnCustomDraw(int idCtrl, NMHDR* pHeader, BOOL& bHandled);
    void DrawButton(const NMCUSTOMDRAW& part);
    void EnableControls();
    int GetDescribedItem(HWND hChild);
    // The result answers WM_MOUSEACTIVATE and so decides whether a click activates the bar.
    LRESULT LeaveFocus();
    LRESULT OnMouseMove(HWND hChild, BOOL& bHandled);
    void UpdateStatusText();
    LRESULT OnMouseLeave(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    // The tools are registered with LPSTR_TEXTCALLBACK, so the tooltip asks here for its text when
    // it is about to show; a change of language needs no new registration.
    LRESULT OnNeedText(int idCtrl, NMHDR* pHeader, BOOL& bHandled);
    LRESULT OnMenuSelect(UINT uMsg, WPARAM item, LPARAM lParam, BOOL& bHandled);
    LRESULT OnGetDispInfo(int idCtrl, NMHDR* pHeader, BOOL& bHandled);

    // ---- document, engine and view (WbcAttach.cpp) ----
    // Whether the host has attached or detached something since, which it can do inside every call that
    // reaches it. That stays, and the rest of what was under way is left out.
    auto WatchAttachment() const {
        // The predicate compares the count from the time of the call with the present one: taken
        // at 4, it answers true once a nested detach has made it 5. Take it after the function's
        // own OnDetach, which counts too. It captures this, so the bar has to be kept alive for as
        // long as it is used.
        return [this, attachment = m_nAttachment] { return m_nAttachment != attachment; };
    }
    // Gathers document, root and handler in locals and stores them together, so a failure up to
    // there leaves the members empty, as OnDetach made them.
    HRESULT ConnectDocument(IUnknown* pDocument);
    HRESULT ShowAttached();
    LRESULT OnDetach(bool documentFollows);
    LRESULT OnDetachEngine();
    // Drops the caches too. Its callers go on to OnDetach or are inside it, since the view may
    // still stand on the engine's root.
    void ReleaseEngine();
    void OnUILanguageChange();
    // The document's root goes first, so the view follows the document and falls back to the
    // engine between documents. Null when neither is attached.
    HM::IHollowmere* GetViewRoot() const { return m_spRoot ? m_spRoot.get() : m_spEngineRoot.get(); }
    int GetSettingsId() const;
    LONG GetPageCount() const;
    CString GetApplicationName() const;
    // Sets m_spView as the last step, so other code can take a non-null m_spView for a finished
    // view.
    HRESULT CreateView();
    void DestroyView();
    HRESULT UpdateView(HM::IHollowmere* pRoot); // shows that root's workflow
    HRESULT SetViewMode(HM::IWFView& view) const;
    void SetViewSize();
    LONG GetViewStepCount();

    // ---- descriptions and boxes (WbcItems.cpp); position 0 stands for "none" ----
    const WBCITEMDESC& GetDescAt(int position) const;
    int GetTemplate(ItemType type) const;
    int GetDesc(ItemType type, LPCWSTR key = u"") const; // of a box's entry; whatever its case, if need be
    int GetExactDesc(ItemType type, const CString& key) const;
    const WBCITEMDESC& GetDesc(const CBarButton& button) const;
    const WBCITEMDESC& GetSelectedDesc(const CItemBox& box) const { return GetDescAt(box.GetSelected()); }
    int GetStockItem(LONG command);
    ItemType GetFace() const { return GetDesc(m_btnWorkflow).type; }
    Choice GetShown(UINT buttonId);
    CString GetString(ItemText which, int position) const;
    int AddDesc(ItemType type);
    void AddStockItem(ItemType type, UINT boxId, int row = -1);
    void AddItem(UINT boxId, ItemType type, const std::function<void(WBCITEMDESC&)>& describe);
    void AddFile(ItemType type, UINT boxId, const WBCRESFILE& file);
    void AddLinks(ItemType type, UINT boxId, const std::vector<WBCLINK>& links);
    void AddScanItems(IScanSource* pScanner, int row);
    void AddEmbeddedTemplate(const CString& name);
    void AddEmbeddedTemplates();
    void RemoveItem(UINT boxId, int position);
    ItemType GetBuiltInWorkflow() const {
        return m_eMode == WBC_MODE_123 ? ItemType::ThreeSteps : ItemType::TwoSteps;
    }
    void FillCombos();
    void FillWorkflowCombo();
    void FillSourceCombo();
    void FillProcessCombo();
    void FillTargetCombo();

    // ---- choices (WbcChoices.cpp) ----
    bool SelectItem(const Choice& choice, UINT boxId, bool bAsUser);
    bool SelectPosition(int position, UINT boxId, bool bAsUser);
    int ChangeSel(UINT boxId, int position);
    // Called with the control id from WM_COMMAND, both for the bar and for m_host, so the ids must
    // differ across the two.
    LRESULT OnSelChange(UINT boxId);
    void ChooseWorkflow(const Choice& choice, int formerPosition);
    bool OpenWorkflowFile(const CString& path);
    void ChooseSource(const Choice& choice);
    void ChooseProcess(const Choice& choice);
    void AttachWorkflow();
    bool RestoreWorkflowFile(const CHandlerState& handler); // false unless a listed file is stored
    bool ShowUnloadedFile(const CString& path);
    void FollowWorkflowFile(const CHandlerState& handler);
    void FollowBuiltInRun(const CHandlerState& handler);
    void LoadControls();
    void LoadProcess();

    // ---- running (WbcRun.cpp) ----
    LRESULT OnButtonCommand(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled);
    void PressButton(UINT id);
    void ExecuteStartStop();
    void StartThreeSteps();
    void StartWorkflowFile(const Choice& file);
    void StartSource(LONG loadKind, LONG scanKind, const CComBSTR& target, LONG mode);
    void ExecuteSource();
    void ExecuteProcess();
    void ExecuteTarget();
    std::optional<int> AskHowToStart(CStartChoiceDlg&& dialog);
    std::vector<LONG> GetRecognizedSelection() const;
    HRESULT AddNamedPages();
    HRESULT Compose(LONG kind, BSTR source = nullptr, BSTR target = nullptr);
    HRESULT SetParameter(const char* name, const CComVariant& value, LONG flag = 0);
    HRESULT Run(LONG mode = 0);
    // E_ABORT: the host has changed the document inside the call; the next call is not meant for that one.
    template <class... Parameters, class... Arguments>
    HRESULT CallHandler(HRESULT (IWFHandler::*method)(Parameters...), const Arguments&... arguments) {
        // Holds the handler while the host runs, because a nested detach releases m_spWFHandler.
        const CComPtr<IWFHandler> handler = m_spWFHandler;
        const HRESULT result = CallHost(handler, method, arguments...);
        // When a nested call has put handler B in place of A, the result of A is dropped, success
        // included, and E_ABORT tells the caller to end its sequence.
        return handler == m_spWFHandler ? result : E_ABORT;
    }

    // ---- input and scanner (WbcInput.cpp) ----
    HRESULT ComposeWithSource(LONG loadKind, LONG scanKind, BSTR target);
    HRESULT SetInput();
    HRESULT DeleteInput(LONG& mode);
    CComPtr<IScanSource> InitScanner() const;
    HRESULT SetScanner();
    bool EnsureScanner();
    void RunScannerWizard();
    HRESULT CheckScan();

    // ---- the host's commands (WbcInterface.cpp) ----
    void AppendGroup(HMENU hMenu, LONG group);
    void AppendBoxItems(HMENU hMenu, UINT boxId, bool executing,
                        const std::function<bool(ItemType)>& isListed);
    bool IsEnabled(LONG command);
    bool OffersSteps() const;
    bool IsItemCommandEnabled(const WBCSTOCKITEM& stock, LONG command);
    bool IsChecked(LONG command);
    bool& GetCloseRequest(LONG command);
    // OnDetach calls this so that a request made for one document isn't carried over to the next.
    void ClearCloseRequests() { m_bQueryCloseDoc = m_bQueryCloseApp = m_bQueryCloseMachine = false; }
    void ExecuteItemCommand(const WBCSTOCKITEM& stock, LONG command);
    void SignalWaitingStep(LONG result);
    void OpenAssistant();

    // ---- the framework's events (WbcUsesHM.cpp) ----
    HRESULT RegisterEvents(CEventSubscription<CWbc>& events, HM::IHollowmere* pRoot);
    void UnRegisterEvents(CEventSubscription<CWbc>& events);
    LRESULT OnFrameworkEvent(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnUpdateWFResult(bool inPlace);
    void OnDocumentCDChange(const CFrameworkEvent& event);
    void OnEndDocLoad(const CFrameworkEvent& event);
    void OnWFChanged(const CFrameworkEvent& event);
    void OnWFBegin(const CFrameworkEvent& event);
    void OnWFStepEnd(const CFrameworkEvent& event);
    void OnWFEnd(const CFrameworkEvent& event);
    void OnStationClick(const CFrameworkEvent& event);
    void OnUpdateButtons(const CFrameworkEvent& event);

    // ---- the host's files (WbcResources.cpp) ----
    void OnResourceNeeded(const CFrameworkEvent& event);
    void OnResourceAdded(const CFrameworkEvent& event);
    void OnUpdateDir(const CFrameworkEvent& event);
    std::vector<CString> AskForResources(RESOURCE_TYPE type);
    void EnsureResourceCache();
    void EnsureLinkCache();
    CString GetWorkflowName(const CString& path) const; // empty: it is no workflow
    static CString GetTemplateName(const CString& path);
    std::optional<WBCRESFILE> CacheFile(RESOURCE_TYPE type, const CString& path);
    std::vector<WBCRESFILE>& GetCache(RESOURCE_TYPE type);
    HRESULT TakeNotification(const std::function<void()>& react);
    void AddResource(RESOURCE_TYPE type, const CString& name);
    void ChangeWorkflow(const CString& path);
    void ChangeScanner();

    // ---- assistant and import (WbcFiles.cpp) ----
    HRESULT RunAssistant(const std::function<HRESULT(HM::IWFManager&)>& edit,
                         std::vector<WBCRESFILE>* pWritten = nullptr);
    void CreateWorkflow(bool bSelect);
    HRESULT ModifyWorkflow(CString path, LONG lMode, LONG lStepIndex);
    void ImportWorkflow(bool bSelect);
    const WBCRESFILE* FindWorkflow(const CString& path) const; // whatever its case, if need be
    CString GetWorkflowFolder() const;
    HRESULT EmbedStoppedWorkflow();

    static const __event_info_class<CWbc> m_eventTable[];
    // In pixels. The first size serves both m_alBar and m_alBarWork, which have to agree because
    // the second starts as a copy of the first.
    static constexpr SIZE barImageSize{40, 28}, stepMarkSize{13, 13};
    static constexpr int firstScanRow = 2; // of the source box, after files and camera

    // The fixed descriptions, then one for each entry that a box has had since the last refill.
    std::vector<WBCITEMDESC> m_lstDesc = MakeTemplates();
    SKIN::CAlphaImageList m_alBar{barImageSize};
    SKIN::CAlphaImageList m_alBarWork{barImageSize}; // a copy, and the pictures of links
    SKIN::CAlphaImageList m_alButton{stepMarkSize};  // the steps' numbers
    // These and the two lists of files below belong to the present engine: ReleaseEngine empties
    // them, and AttachEngine asks for them anew.
    std::vector<WBCLINK> m_lstInputLinks, m_lstOutputLinks;
    std::vector<WBCRESFILE> m_lstWorkflows, m_lstTemplates;

    // m_spRoot comes with the document and can be null while m_spEngineRoot is set. When a
    // document is attached without an engine, both are taken from that same object.
    HM::IP<HM::IHollowmere> m_spRoot, m_spEngineRoot;
    CComPtr<IHDocument> m_spDocument;
    CComPtr<IEngine> m_spEngine;
    bool m_bEngineBorrowed = false; // it is the document, and goes with it
    CComPtr<IWFHandler> m_spWFHandler;
    // Raised in each OnDetach, so one call of Attach without an engine raises it at least twice:
    // from 3 to 4 by its own OnDetach, and to 5 by the one inside AttachEngine. It is therefore
    // tested for a difference, not for a step of one.
    int m_nAttachment = 0; // counts what the host has attached and detached
    HM::IP<HM::IWFView> m_spView;
    // Follows the document's root, not the engine's: registered in ConnectDocument, dropped in
    // OnDetach before that root is released.
    CEventSubscription<CWbc> m_events{m_eventTable, LogChannel::WorkflowBar};

    WBCMODE m_eMode = WBC_MODE_123;
    CString m_strSelectedPages;
    CComVariant m_varSelectedInput;

    CBarButton m_btnWorkflow;
    CItemBox m_boxWorkflow;
    CBarButtonHost m_host;
    CPager m_pager;
    CBarButton m_btnCompact;
    // m_wndView is a plain handle to a window that the view destroys in DestroyViewWindow, so it
    // has to be cleared together with m_spView.
    CWindow m_wndView, m_wndToolTip;
    // A hooked CContainedWindow must stay at its address, because its window procedure points to
    // it. A deque leaves its elements in place when emplace_back adds another; a vector could move
    // them.
    std::deque<CContainedWindow> m_hooks;
    CWorkflowResultDlg m_dlgResult;

    DWORD m_dwThreadId = 0;
    BOOL m_bCompact = FALSE; // the choice for the long mode
    // A loaded value is held between narrowestStoredButton, 32, and widestBarButton: a stored 10
    // becomes 32.
    LONG m_nButtonWidth = 150;
    // What the host is asked to close when the run ends.
    bool m_bQueryCloseDoc = false, m_bQueryCloseApp = false, m_bQueryCloseMachine = false;
    LONG m_nUILangID = 0;
};
