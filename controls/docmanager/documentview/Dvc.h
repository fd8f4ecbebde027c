// The document view control: a stack of headers, one for each open document, with the thumbnails of one of
// them in a pane below its header.
//
// Two entries are special. The selected one is the collection's active document; the control never changes
// that itself, but asks the document and follows the collection's answer. The shown one has the pane. They
// differ after the user has opened another pane, or dragged pages over another header.
//
// The lock guards the list and the two indexes for readers on other threads. It is never held during a call
// to the host, which may remove any entry or end the control: callers keep the entry, and look its index up
// again.
#pragma once

#include "controls/docmanager/documentview/DocumentsListener.h"
#include "controls/docmanager/documentview/DvcEntry.h"
#include "controls/docmanager/documentview/DvcEvents.h"
#include "frame/control/AnswerMessage.h"
#include "frame/control/BasicControl.h"
#include "frame/control/UIHelperCallback.h"
#include "platform/com/DragDrop.h"
#include "platform/mfc/App.h"
#include "platform/widgets/ToolTips.h"

#include <vector>

// Posted by the control to itself when a workflow has ended. wParam: the window of that document's
// thumbnails.
inline constexpr UINT WM_DVC_CLOSEDOC = 0x8132;

struct DVCHITINFO {
    LONG lIndex = -1;
    LONG nPart = -1; // DVCITEMSPEC
    bool operator==(const DVCHITINFO&) const = default;
};

class CDvc : public CBasicControl<CDvc, IDvc, &CLSID_Dvc, CComControl<CDvc>, CComMultiThreadModel>,
             public IPerPropertyBrowsingImpl<CDvc>,
             public IProvideClassInfo2Impl<&CLSID_Dvc, &DIID__IDvcEvents>,
             public CDvcEvents<CDvc>,
             public CProxyICmnVisualUIHelperCallback<CDvc>,
             public ICmnVisual,
             public ICmnVisualUIHelper,
             public ICmnVisualUIHelperCallback,
             public IDropTarget,
             public IDocumentsEvents {
public:
    CDvc() { m_bWindowOnly = true; }
    void FinalRelease();

    DECLARE_CLASS_REGISTRATION({.script = IDR_DVC,
                                .name = u"Dvc",
                                .description = u"Quorval Glimmerkit Document View Control",
                                .bitmap = IDB_DVC})

    BEGIN_COM_MAP(CDvc)
    COM_INTERFACE_ENTRY(ICmnVisualUIHelper)
    COM_INTERFACE_ENTRY(ICmnVisualUIHelperCallback)
    COM_INTERFACE_ENTRY(ICmnVisual)
    BASIC_INTERFACE_ENTRIES(IDvc)
    COM_INTERFACE_ENTRY(IDropTarget)
    COM_INTERFACE_ENTRY(IPerPropertyBrowsing)
    COM_INTERFACE_ENTRY(IProvideClassInfo)
    COM_INTERFACE_ENTRY(IDocumentsEvents)
    END_COM_MAP()

    BEGIN_CONNECTION_POINT_MAP(CDvc)
    CONNECTION_POINT_ENTRY(DIID__IDvcEvents)
    CONNECTION_POINT_ENTRY(IID_IDvcEvents)
    CONNECTION_POINT_ENTRY(IID_ICmnVisualUIHelperCallback)
    CONNECTION_POINT_ENTRY(IID_IPropertyNotifySink)
    END_CONNECTION_POINT_MAP()

    BEGIN_PROP_MAP(CDvc)
    PROP_DATA_ENTRY("_cx", m_sizeExtent.cx, VT_UI4)
    PROP_DATA_ENTRY("_cy", m_sizeExtent.cy, VT_UI4)
    END_PROP_MAP()

    BEGIN_MSG_MAP(CDvc)
    MESSAGE_HANDLER(WM_SETFOCUS, OnSetFocus)
    MESSAGE_HANDLER(WM_SIZE, OnSize)
    MESSAGE_HANDLER(WM_CREATE, OnCreate)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    MESSAGE_HANDLER(WM_MOUSEMOVE, OnMouseMove)
    MESSAGE_HANDLER(WM_MOUSELEAVE, OnMouseLeave)
    MESSAGE_HANDLER(WM_LBUTTONDOWN, OnLButtonDown)
    MESSAGE_HANDLER(WM_LBUTTONUP, OnLButtonUp)
    MESSAGE_HANDLER(WM_PRINTCLIENT, OnPrintClient)
    MESSAGE_HANDLER(WM_HELPHITTEST, AnswerMessage<helpContext>)
    MESSAGE_HANDLER(WM_HELP, OnHelp)
    MESSAGE_HANDLER(WM_ERASEBKGND, AnswerMessage<1>)
    NOTIFY_CODE_HANDLER(TTN_GETDISPINFOW, OnGetDispInfo)
    MESSAGE_HANDLER(WM_DVC_CLOSEDOC, OnCloseDoc)
    CHAIN_MSG_MAP(CComControl<CDvc>)
    DEFAULT_REFLECTION_HANDLER()
    ALT_MSG_MAP(DVCENTRY::nViewMap)
    return ProcessViewMessage(hWnd, uMsg, wParam, lParam, lResult);
    END_MSG_MAP()

    HRESULT OnDraw(ATL_DRAWINFO& di) override;

    // ---- IDvc ----
    HRESULT Attach(IUnknown* Documents) override;
    HRESULT Detach(VARIANT_BOOL CloseAll) override;
    HRESULT Add(BSTR Name, IDispatch** Document) override;
    HRESULT Remove(VARIANT Document, VARIANT_BOOL Close) override;
    HRESULT Select(VARIANT Document) override;
    HRESULT get_Title(VARIANT Document, BSTR* Title) override;
    HRESULT put_Title(VARIANT Document, BSTR Title) override;
    HRESULT get_ThumbnailView(ITvc** ThumbnailView) override;
    HRESULT get_Count(LONG* Count) override;
    HRESULT get_Current(LONG* Current) override;

    // ---- ICmnVisual ----
    HRESULT Int_Attach(IUnknown* Document) override { return Attach(Document); }
    HRESULT Int_Detach() override { return Detach(VARIANT_TRUE); }

    // ---- IDocumentsEvents ----
    HRESULT DocumentAdded(IDispatch* document) override;
    HRESULT DocumentClosed(IDispatch* document) override;
    HRESULT FlashDocument(IDispatch* document) override;
    HRESULT DocumentRenamed(IDispatch* document, BSTR title) override;
    HRESULT DocumentDeactivated(IDispatch* document) override { return S_OK; }
    HRESULT DocumentActivated(IDispatch* document) override;

    // ---- ICmnVisualUIHelper: the commands are those of the shown thumbnails ----
    HRESULT GetMenu(LONG CommandID, LONG_PTR* Menu) override {
        return AskView(&ICmnVisualUIHelper::GetMenu, CommandID, Menu);
    }
    HRESULT GetMenuString(LONG CommandID, BSTR* MenuString) override {
        return AskView(&ICmnVisualUIHelper::GetMenuString, CommandID, MenuString);
    }
    HRESULT GetMessageString(LONG CommandID, BSTR* MessageString) override {
        return AskView(&ICmnVisualUIHelper::GetMessageString, CommandID, MessageString);
    }
    HRESULT GetCommandState(LONG CommandID, VARIANT_BOOL* Enabled, VARIANT_BOOL* Checked) override {
        return AskView(&ICmnVisualUIHelper::GetCommandState, CommandID, Enabled, Checked);
    }
    HRESULT ExecuteCommand(LONG CommandID) override {
        return AskView(&ICmnVisualUIHelper::ExecuteCommand, CommandID);
    }
    HRESULT GetHelp(LONG CommandID, VARIANT_BOOL Context, LONG* HelpID) override {
        return AskView(&ICmnVisualUIHelper::GetHelp, CommandID, Context, HelpID);
    }
    HRESULT SetUILang(LONG lID) override { return E_NOTIMPL; }

    // ---- ICmnVisualUIHelperCallback: what the thumbnails say goes on to the host ----
    HRESULT SetMessageString(BSTR MessageString) override;
    HRESULT SetHelp(VARIANT_BOOL Context, LONG ID) override;
    HRESULT SetToolTip(LONG ID, BSTR* ToolTip) override { return S_OK; }
    HRESULT EnterModal(VARIANT_BOOL* Cancel) override;
    HRESULT LeaveModal() override;

    // ---- IDropTarget: takes no drop, but opens the pane under whose header pages are dragged ----
    HRESULT DragEnter(IDataObject* pDataObject, DWORD grfKeyState, POINTL pt, DWORD* pdwEffect) override;
    HRESULT DragOver(DWORD grfKeyState, POINTL pt, DWORD* pdwEffect) override;
    HRESULT DragLeave() override;
    HRESULT Drop(IDataObject* pDataObject, DWORD grfKeyState, POINTL pt, DWORD* pdwEffect) override;

private:
    using EntryRef = std::shared_ptr<DVCENTRY>;

    static constexpr LRESULT helpContext = 485;
    static constexpr int m_nHeaderHeight = 20;

    template <class... Arguments>
    HRESULT AskView(HRESULT (ICmnVisualUIHelper::*method)(Arguments...), Arguments... arguments) {
        CComPtr<ITvc> thumbnails;
        get_ThumbnailView(&thumbnails);
        const CComQIPtr<ICmnVisualUIHelper> helper(thumbnails);
        return helper ? (helper.p->*method)(arguments...) : E_NOTIMPL;
    }

    // ---- entries ----
    std::vector<EntryRef> GetEntries();
    EntryRef GetEntry(LONG lIndex);        // null out of range
    LONG GetDocIndex(IUnknown* pDocument); // by the pointer itself; -1 without an entry
    LONG GetDocIndex(const VARIANT& document);
    CComPtr<IHDocument> GetDoc(LONG lIndex); // null out of range
    EntryRef FindEntryOfView(HWND hView);
    void AttachDocuments();
    void AppendEntry(IHDocument* pDocument);
    EntryRef TakeEntry(LONG lIndex);
    void Select(LONG lIndex);
    void Remove(LONG lIndex, bool bClose);
    void RemoveAll(bool bClose);
    bool CloseDocument(IHDocument& document);
    void AnnounceTitle(const DVCENTRY& entry, BSTR title);

    // ---- window and layout ----
    LRESULT OnCreate(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnSize(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnSetFocus(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnHelp(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    void CalcRects();
    void Activate(LONG lIndex); // gives it the pane
    bool ContainsFocus() const { return m_hWnd && (GetFocus() == m_hWnd || IsChild(GetFocus())); }
    DVCHITINFO HitTest(POINT pt);
    CRect GetRects(const DVCHITINFO& hit); // of that part; empty for none
    DVCITEMSPEC GetButtonPart(LONG lIndex) const {
        return lIndex == m_lSelected && lIndex == m_lShown ? DVC_IS_CLOSE : DVC_IS_DROP;
    }
    void InvalidateHeader(LONG lIndex);

    // ---- drawing ----
    LRESULT OnPrintClient(UINT uMsg, WPARAM hdc, LPARAM lParam, BOOL& bHandled);
    void DrawHeader(HDC hdc, const CRect& bounds, const DVCENTRY& entry, LONG lIndex);
    void DrawBackground(HDC hdc, const CRect& rect, DVCITEMSPEC part, UINT nState);

    // ---- mouse ----
    LRESULT OnMouseMove(UINT uMsg, WPARAM wParam, LPARAM point, BOOL& bHandled);
    LRESULT OnMouseLeave(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnLButtonDown(UINT uMsg, WPARAM wParam, LPARAM point, BOOL& bHandled);
    LRESULT OnLButtonUp(UINT uMsg, WPARAM wParam, LPARAM point, BOOL& bHandled);
    LRESULT OnGetDispInfo(int idCtrl, NMHDR* pNMHDR, BOOL& bHandled);
    void CreateToolTip();
    void FollowPointer(POINT point);
    void SetHotPart(const DVCHITINFO& hit);
    void AdjustToolTip(const RECT& rect, LPARAM part);

    // ---- messages of the hosted thumbnails ----
    BOOL ProcessViewMessage(HWND hView, UINT uMsg, WPARAM wParam, LPARAM lParam, LRESULT& lResult);
    void OnEndLoadSaveDoc(const DVCENTRY& entry, bool bLoaded);
    void OnEndCloseDoc(const DVCENTRY& entry);
    void OnWFEnd(HWND hView);
    void OnTitleChanged(const DVCENTRY& entry, WPARAM path);
    void OnTimer(DVCENTRY& entry);
    LRESULT OnCloseDoc(UINT uMsg, WPARAM hView, LPARAM lParam, BOOL& bHandled);

    CComPtr<IDocuments> m_spDocuments;
    CComPtr<CDocumentsListener> m_spListener; // there while m_spDocuments is
    std::vector<EntryRef> m_lstEntries;
    LONG m_lSelected = -1;
    LONG m_lShown = -1;

    CWindow m_wndToolTip;
    DVCHITINFO m_hitHot, m_hitPressed;
    DWORD m_dwDropEffect = DROPEFFECT_NONE;
};
