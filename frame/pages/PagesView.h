// The base of the views that show all pages of a document, as thumbnails or as a list: going to a page,
// removing pages, and dragging, copying or cutting them. Each view decides for itself where a drop lands.
#pragma once

#include "frame/control/CmnVisual.h"
#include "frame/control/LumericModule.h"
#include "frame/control/NamedTraceScope.h"
#include "frame/pages/DlgGotoPage.h"
#include "frame/pages/DocumentPages.h"
#include "frame/pages/DocumentView.h"
#include "frame/pages/PageChangeCursor.h"
#include "frame/pages/PageSelection.h"
#include "frame/pages/PagesDataSource.h"
#include "frame/pages/ResourceIds.h"
#include "frame/pages/SmrtPage.h"
#include "frame/pages/VisualDropTarget.h"
#include "platform/core/Machine.h"
#include "toolkit/framework/Ids.h"

// The options of CreatePagesDataSource.
struct DRAGDATA {
    IUnknown* image = nullptr;           // of a drag
    DROPEFFECT effect = DROPEFFECT_COPY; // of clipboard contents
    int eRunPages = RUN_SELECTED;
};

template <class View, class Window>
class CPagesView : public CDocumentView<View, Window>,
                   public CDropTargetNotifier,
                   public CDropSourceNotifier {
public:
    DROPEFFECT OnDragScroll(DWORD, CPoint) override { return DROPEFFECT_SCROLL; }
    BOOL OnScrollDragDrop(WORD code, BOOL scroll) override {
        const LogChannel traceChannel = m_log.channel;
        TRACE_MESSAGE(Detail, m_log.name, ".OnScrollDragDrop.");
        return ScrollDuringDrag(*this, code, scroll);
    }

    HRESULT CreatePagesDataSource(CPagesDataSource** ppDataSource, CLIPFORMAT cfDataSource,
                                  void* lpDragData) override {
        const LogChannel traceChannel = m_log.channel;
        const CNamedTraceScope trace(m_log, ".", "CreatePagesDataSource");
        trace.Enter("pDataSource = 0x%x, cfDataSource = %i, lpDragData = 0x%x", ppDataSource, cfDataSource,
                    lpDragData);
        if (!m_pIHDocument) {
            TRACE_MESSAGE(Error, m_log.name, ".CreatePagesDataSource: Document object is empty!");
            return trace.LogReturn(E_FAIL);
        }
        const DRAGDATA& data = *static_cast<const DRAGDATA*>(lpDragData);
        CPagesDataSourcePtr source(new CPagesDataSource);
        if (cfDataSource == GetRunPagesClipFormat()) {
            source->SetSourceRunPages(m_pIHDocument, data.eRunPages);
            if (data.image)
                source->SetImageOverlay(data.image);
            source->SetProcessID(GetCurrentProcessId());
            source->CacheRunPages();
        } else if (cfDataSource == GetIndexedPagesClipFormat()) {
            CDWordArray selected;
            Selection().GetPageIndexesBySelectionStatus(TRUE, selected);
            source->SetSourceIndexedPages(m_pIHDocument, selected);
            source->SetDropEffect(data.effect);
            source->CacheIndexedPages();
        } else {
            TRACE_MESSAGE(Error, m_log.name, ".CreatePagesDataSource: failed! HRESULT = ", E_FAIL);
            return trace.LogReturn(E_FAIL);
        }
        *ppDataSource = source.release();
        return trace.LogReturn(S_OK);
    }

protected:
    using Base = CDocumentView<View, Window>;
    using Base::m_log;
    using Base::m_pIHDocument;
    using Base::m_pQvIDocument;

    CPagesView(CLogName log, const __event_info_class<View>* eventTable, CModalMessages modalMessages)
        : Base(log, eventTable, modalMessages) {}

    CPageSelection Selection() const { return SelectionOf(m_pQvIDocument); }
    CPageSelection SelectionOf(const HM::IP<HM::IDocument>& document) const {
        return {document, m_log, View::logCountMark};
    }

    int GetActivePageIndex() const { // -1 without one
        LONG nIndex = -1;
        if (m_pQvIDocument)
            m_pQvIDocument->GetActivePageNum(&nIndex);
        return nIndex;
    }

    // The workflow waits for the user, who proofreads or draws zones in another view.
    bool IsProofing() const { return this->IsWFActBusy(m_sCLSID_QVUIA, m_sIID_Proof); }
    bool IsInputBlocked() const {
        return IsProofing() || this->IsWFActBusy(m_sCLSID_OtherUIA, m_sIID_OtherUIA);
    }

    // The framework's document behind a host's.
    HRESULT GetDocument(IUnknown* pUnknown, HM::IP<HM::IDocument>& pDocument) const {
        const LogChannel traceChannel = m_log.channel;
        const CNamedTraceScope trace(m_log, ".", "GetDocument");
        trace.Enter("IUnknown = 0x%x, HM::IDocument = 0x%x", pUnknown, pDocument.get());
        const HRESULT hr = GetFrameworkDocument(pUnknown, pDocument);
        if (FAILED(hr))
            TRACE_MESSAGE(Error, m_log.name, ".GetDocument: failed! HRESULT = ", hr);
        return trace.LogReturn(hr);
    }

    // ---- the viewing page ----

    bool SetViewingPage(int nViewingPage, bool bForce) {
        const LogChannel traceChannel = m_log.channel;
        const HM::IP<HM::IDocument> document = m_pQvIDocument; // an event handler may detach it
        if (!document)
            return false;
        const int Count = CountPages(document);
        TRACE_CHECK(nViewingPage < Count);
        TRACE_CHECK(nViewingPage > -1);
        const CPageChangeCursor::Shown cursor(m_pageChangeCursor);
        const CSmrtPage page(document, nViewingPage);
        if (!page.GetPage()) {
            TRACE_MESSAGE(Error, m_log.name, ".OnSetViewingPage: can't create CSmrtPage object!");
            return false;
        }
        // A page with text that nobody has laid out yet; the first page never needs it.
        HM::IP<HM::IPageProcessor> processor;
        if ((bForce || nViewingPage != GetActivePageIndex()) && nViewingPage > 0 && page.IsStateBit2() &&
            !page.IsStateBit3() && SUCCEEDED(document->GetPageProcessor(processor.Out())))
            processor->ProcessPages(nViewingPage, {});
        if (SUCCEEDED(document->SetActivePageNum(nViewingPage, 0)))
            return true;
        TRACE_MESSAGE(Error, m_log.name,
                      ".OnSetViewingPage: function HM::IDocument::SetActivePageNum failed!");
        return false;
    }

    // Returns the index of the page that the user wants to go to, or -1.
    int AskForPage() {
        CDlgGotoPage dialog(UINT(CountPages(m_pQvIDocument)), UINT(GetActivePageIndex()), this);
        if (this->ShowModal([&] { return dialog.DoModal(); }) != IDOK || !this->m_hWnd || !m_pQvIDocument)
            return -1;
        if (dialog.m_nOption != CDlgGotoPage::NoteText)
            return dialog.m_nPage - 1;
        int nIndex = -1;
        if (Selection().FindPageByNote(dialog.m_strNote, GetActivePageIndex(), nIndex) == S_FALSE)
            this->ShowMessage(IDS_NOTENOTFOUND, this->GetApplicationName(), MB_OK | MB_ICONEXCLAMATION);
        return nIndex;
    }

    // ---- pages that leave ----

    void ClearSelectedPages() { // asks first
        const HM::IP<HM::IDocument> document = m_pQvIDocument;
        if (!document)
            return;
        const int answer =
            this->ShowMessage(IDS_CLEARPROMPT, this->GetApplicationName(), MB_YESNOCANCEL | MB_ICONQUESTION);
        // The user confirmed for this document, but the host may have attached another one meanwhile.
        if (answer == IDYES && this->m_hWnd && m_pQvIDocument.get() == document.get())
            PagesOf(document)->Remove(TRUE, -1);
    }

    // The Delete key. A stopped workflow still needs its pages, and unlike a grey menu line a key that does
    // nothing looks like a fault.
    void ClearByKey(UINT nClearCommand) {
        if (this->GetWFActState() != RUN_STOPPED || !Selection().IsEnabled(PageCommand::Clear)) {
            this->SendMessage(WM_COMMAND, nClearCommand);
            return;
        }
        AFX_MANAGE_STATE(AfxGetStaticModuleState());
        CString reason;
        reason.LoadString(IDS_STOPPEDNOCLEAR);
        this->GetParent()->SendMessage(WM_SETMESSAGESTRING, 0, reinterpret_cast<LPARAM>(LPCWSTR(reason)));
    }

    // Returns when the drag has ended; S_FALSE when its target reports no effect.
    HRESULT DragPages(IUnknown* image, int eRunPages) {
        const LogChannel traceChannel = m_log.channel;
        // The host was asked for permission, maybe with a dialog. A drag without a button would drop at once.
        if (GetKeyState(VK_LBUTTON) >= 0)
            return S_FALSE;
        DRAGDATA data{.image = image, .eRunPages = eRunPages};
        CPagesDataSource* pDataSource = nullptr;
        if (const HRESULT hr = CreatePagesDataSource(&pDataSource, GetRunPagesClipFormat(), &data);
            FAILED(hr)) {
            TRACE_MESSAGE(Error, m_log.name, ".DoPagesDragDrop: failed! HRESULT = ", hr);
            return hr;
        }
        const CPagesDataSourcePtr source(pDataSource);
        CPagesDropSource dropSource;
        dropSource.m_pNotifier = this;
        const DROPEFFECT effect = source->DoDragDrop(DROPEFFECT_COPY | DROPEFFECT_MOVE, nullptr, &dropSource);
        return effect == DROPEFFECT_NONE ? S_FALSE : S_OK;
    }

    // The selected pages; cut ones stay until they are pasted. Returns what the clipboard holds now, null
    // after a failure.
    CPagesDataSourcePtr PutPagesOnClipboard(int eRunPages, BOOL bCopy) {
        const LogChannel traceChannel = m_log.channel;
        COleDataSource::FlushClipboard();
        DRAGDATA data{.effect = bCopy ? DROPEFFECT_COPY : DROPEFFECT_MOVE, .eRunPages = eRunPages};
        CPagesDataSource* pDataSource = nullptr;
        if (const HRESULT hr = CreatePagesDataSource(&pDataSource, GetIndexedPagesClipFormat(), &data);
            FAILED(hr)) {
            TRACE_MESSAGE(Error, m_log.name, ".DoCopyOrCut: failed! HRESULT = ", hr);
            return nullptr;
        }
        CPagesDataSourcePtr source(pDataSource);
        source->InternalAddRef();
        source->SetClipboard(); // takes one reference over
        this->SetFocus();
        return source;
    }

private:
    // The two tasks that block input, each by class and interface.
    const CComBSTR m_sCLSID_QVUIA{GuidText(HM::CLSID_QVUIA)};
    const CComBSTR m_sIID_Proof{GuidText(HM::IID_WFUIA_Proof)};
    const CComBSTR m_sCLSID_OtherUIA{GuidText(HM::CLSID_ZoneUIA)};
    const CComBSTR m_sIID_OtherUIA{GuidText(HM::IID_WFUIA_Zone)};
    CPageChangeCursor m_pageChangeCursor;
};
