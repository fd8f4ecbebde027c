// The view's commands, when each can be used, the context menu that offers them, and help.
#include "controls/thumbnails/ThumbnailView.h"

#include "controls/thumbnails/ResourceIds.h"
#include "frame/pages/DocumentPages.h"
#include "platform/mfc/App.h"
#include "toolkit/host/WorkflowHandler.h"
#include "toolkit/support/NotifyHandler.h"

#include <algorithm>

namespace {

constexpr LogChannel traceChannel = LogChannel::Thumbnails;

constexpr LRESULT helpContext = 485;
constexpr int helpRequestCode = 0x66, helpTopic = 1300;

// ---- selecting all pages that … ---------------------------------------------------------------------------

using PageTest = bool (*)(DWORD mask, HM::IPage& page);

bool HasState(HM::IPage& page, DWORD mask) {
    LONG state = 0;
    return SUCCEEDED(page.GetState(&state)) && (DWORD(state) & mask);
}
bool ByMask(DWORD mask, HM::IPage& page) {
    TRACE_MESSAGE(Detail, "ThumbnailView.ByMask: <mask = ", mask, ">");
    return HasState(page, mask);
}
bool ByParity(DWORD odd, HM::IPage& page) {
    TRACE_MESSAGE(Detail, "ThumbnailView.ByParity: <mask = ", odd, ">");
    LONG index = 0;
    return SUCCEEDED(page.GetIndex(&index)) && (index % 2 == 0) == (odd != 0);
}
// Does all the work itself, so that no page is left to select.
bool ByInversion(DWORD, HM::IPage& page) {
    BOOL selected = FALSE;
    if (SUCCEEDED(page.IsSelected(&selected)))
        selected ? page.Unselect() : page.Select();
    return false;
}
bool ByNotedFlag(DWORD, HM::IPage& page) {
    HM::IP<HM::IDSVar> note;
    const WCHAR* text = nullptr;
    return SUCCEEDED(page.GetNote(note.Out())) && SUCCEEDED(note->GetWide(&text)) && text && *text;
}

struct Command {
    UINT id;
    const char* name; // as the log has it
    DWORD mask = 0;   // page state that the command needs, or argument of the test
    PageTest selects = nullptr;
};
constexpr Command commands[] = {
    {ID_TVC_SELECTALL, "SelectAll", HM::PS_SELECTED},
    {ID_TVC_CLEAR, "EditClear"},
    {ID_TVC_UNSELECTALL, "UnselectAll", HM::PS_SELECTED},
    {ID_TVC_SELECTBOOKMARKED, "SelectBookmarked", HM::PS_BOOKMARKED, ByMask},
    {ID_TVC_SELECTRECOGNIZED, "SelectRecognized", HM::PS_RECOGNISED, ByMask},
    {ID_TVC_SELECTMODIFIED, "SelectModified", HM::PS_MODIFIED, ByMask},
    {ID_TVC_SELECTSAVED, "SelectSaved", HM::PS_SAVED, ByMask},
    {ID_TVC_SELECTPROOFED, "SelectProofed", HM::PS_PROOFED, ByMask},
    {ID_TVC_SELECTNOTED, "SelectNoted", 0, ByNotedFlag},
    {ID_TVC_SELECTODD, "SelectOdd", 1, ByParity},
    {ID_TVC_SELECTEVEN, "SelectEven", 0, ByParity},
    {ID_TVC_SELECTINVERT, "SelectInvert", 0, ByInversion},
    {ID_TVC_BOOKMARKPLACE, "BookmarkPlace", HM::PS_BOOKMARKED},
    {ID_TVC_BOOKMARKREMOVE, "BookmarkRemove", HM::PS_BOOKMARKED},
    {ID_TVC_COPY, "Copy", HM::PS_SELECTED},
    {ID_TVC_PASTE, "Paste"},
    {ID_TVC_GOTOPAGE, "GotoPage"},
    {ID_TVC_UNDO, "Undo"},
    {ID_TVC_REDO, "Redo"},
};
const Command& CommandOf(UINT id) { return commands[id - ID_TVC_SELECTALL]; }

template <class Test>
bool AnyPage(const HM::IP<HM::IDocument>& document, Test test) {
    bool found = false;
    ForEachPage(document, [&](const HM::IP<HM::IPage>& page, int) { return !(found = test(*page.get())); });
    return found;
}

HM::IP<HM::IPages> PagesOf(const HM::IP<HM::IDocument>& document) {
    HM::IP<HM::IPages> pages;
    if (document)
        document->GetPages(pages.Out());
    return pages;
}
HM::IP<HM::IUndoManager> UndoOf(const HM::IP<HM::IDocument>& document) {
    HM::IP<HM::IUndoManager> manager;
    if (document)
        document->GetUndoManager(manager.Out());
    return manager;
}

} // namespace

// ---- the state of the workflow ----------------------------------------------------------------------------

bool CThumbnailView::IsWFRunning() const {
    CComPtr<IWFHandler> handler;
    VARIANT_BOOL running = VARIANT_FALSE;
    if (m_pIHDocument && SUCCEEDED(m_pIHDocument->GetWorkflowHost(&handler)) && handler)
        handler->IsRunning(&running);
    return running == VARIANT_TRUE;
}

CComPtr<IWFProcInfo> CThumbnailView::GetWFProcInfo() const {
    CComPtr<IWFHandler> handler;
    CComPtr<IWFProcInfo> info;
    if (m_pIHDocument && SUCCEEDED(m_pIHDocument->GetWorkflowHost(&handler)) && handler)
        handler->GetProcInfo(&info);
    return info;
}

bool CThumbnailView::IsWFActBusy(const CComBSTR& clsid, const CComBSTR& iid) const {
    VARIANT_BOOL busy = VARIANT_FALSE;
    if (const auto info = GetWFProcInfo())
        info->IsBusy(clsid, iid, 0, &busy);
    return busy == VARIANT_TRUE;
}

bool CThumbnailView::IsWFActPageBusy(LONG nPageIndex) const {
    VARIANT_BOOL shown = VARIANT_FALSE;
    if (const auto info = GetWFProcInfo())
        info->IsPageInTask(nPageIndex, &shown);
    return shown == VARIANT_TRUE;
}

LONG CThumbnailView::GetWFActState() const {
    LONG state = 0;
    if (const auto info = GetWFProcInfo())
        info->GetState(&state);
    return state;
}

bool CThumbnailView::IsInputBlocked() const {
    return IsProofing() || IsWFActBusy(m_sCLSID_OtherUIA, m_sIID_OtherUIA);
}

// ---- what can be used now ---------------------------------------------------------------------------------

bool CThumbnailView::IsEnableMenuItem(DWORD mask, UINT nID) {
    const HM::IP<HM::IPages> pages = PagesOf(m_pQvIDocument);
    if (!pages || IsWFRunning())
        return false;
    const auto count = [&](DWORD state) {
        HM::IP<HM::IPageSet> set;
        LONG result = 0;
        if (SUCCEEDED(pages->GetPagesByState(LONG(state), set.Out())))
            set->Count(&result);
        return int(result);
    };
    const auto anySelected = [&](bool marked) {
        return AnyPage(m_pQvIDocument, [&](HM::IPage& page) {
            return HasState(page, HM::PS_SELECTED) && HasState(page, mask) == marked;
        });
    };
    const auto decide = [&] {
        switch (nID) {
        case ID_TVC_SELECTALL:
            return CountPages(m_pQvIDocument) > count(HM::PS_SELECTED);
        case ID_TVC_SELECTNOTED:
            return AnyPage(m_pQvIDocument, [](HM::IPage& page) { return ByNotedFlag(0, page); });
        case ID_TVC_SELECTODD:
        case ID_TVC_SELECTINVERT:
            return true;
        case ID_TVC_SELECTEVEN:
            return CountPages(m_pQvIDocument) > 1;
        case ID_TVC_BOOKMARKPLACE:
            return anySelected(false);
        case ID_TVC_BOOKMARKREMOVE:
            return anySelected(true);
        case ID_TVC_PASTE:
            return COleDataSource::GetClipboardOwner() &&
                   (IsClipboardFormatAvailable(GetRunPagesClipFormat()) ||
                    IsClipboardFormatAvailable(GetIndexedPagesClipFormat()));
        default:
            return count(mask) > 0;
        }
    };
    const bool bEnable = decide();
    TRACE_MESSAGE(Detail, "ThumbnailView.IsEnableMenuItem: <bEnable = ", bEnable, ">");
    return bEnable;
}

// Named after its first use: this is the rule of Clear.
bool CThumbnailView::IsEnableSelectAll() {
    const bool bEnable = GetWFActState() != RUN_STOPPED && IsEnableMenuItem(HM::PS_SELECTED, 0);
    TRACE_MESSAGE(Detail, "ThumbnailView.IsEnableSelectAll: <bEnable = ", bEnable, ">");
    return bEnable;
}

bool CThumbnailView::IsEnableGotoPage() {
    return CountPages(m_pQvIDocument) > 1 && !IsWFRunning() && !IsProofing();
}

bool CThumbnailView::IsEnableUndo() {
    BOOL can = FALSE;
    if (const auto manager = UndoOf(m_pQvIDocument); manager && !IsWFRunning())
        manager->CanUndo(&can, 0);
    return can;
}

bool CThumbnailView::IsEnableRedo() {
    BOOL can = FALSE;
    if (const auto manager = UndoOf(m_pQvIDocument); manager && !IsWFRunning())
        manager->CanRedo(&can, 0);
    return can;
}

void CThumbnailView::OnUpdateCommand(CCmdUI* pCmdUI) {
    const Command& command = CommandOf(pCmdUI->m_nID);
    TRACE_MESSAGE(Detail, "ThumbnailView.OnUpdate", command.name, ".");
    switch (command.id) {
    case ID_TVC_CLEAR:
        return pCmdUI->Enable(IsEnableSelectAll());
    case ID_TVC_GOTOPAGE:
        return pCmdUI->Enable(IsEnableGotoPage());
    case ID_TVC_UNDO:
        return pCmdUI->Enable(IsEnableUndo());
    case ID_TVC_REDO:
        return pCmdUI->Enable(IsEnableRedo());
    default:
        pCmdUI->Enable(IsEnableMenuItem(command.mask, command.id));
    }
}

// ---- selecting --------------------------------------------------------------------------------------------

void CThumbnailView::OnSelectAll() {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnSelectAll.");
    CComPtr<IPages> pages;
    if (m_pIHDocument && SUCCEEDED(m_pIHDocument->GetPages(&pages)))
        pages->SelectAll();
}

void CThumbnailView::OnUnselectAll() {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnUnselectAll.");
    if (const auto pages = PagesOf(m_pQvIDocument))
        pages->UnselectAll();
}

void CThumbnailView::OnSelectPages(UINT nID) {
    const Command& command = CommandOf(nID);
    TRACE_MESSAGE(Detail, "ThumbnailView.On", command.name, ".");
    const HM::IP<HM::IDocument> document = m_pQvIDocument; // events may take it away
    if (nID != ID_TVC_SELECTINVERT)
        OnUnselectAll();
    TRACE_MESSAGE(Detail, "ThumbnailView.SelectPages: <mask = ", command.mask, ">");
    ForEachPage(document, [&](const HM::IP<HM::IPage>& page, int) {
        return !command.selects(command.mask, *page.get()) || SUCCEEDED(page->Select());
    });
}

// ---- editing ----------------------------------------------------------------------------------------------

CString CThumbnailView::GetApplicationName() const {
    HM::IP<HM::IPropertyStore> properties;
    const WCHAR* name = u"";
    if (m_pIHM && SUCCEEDED(m_pIHM->GetPropertyStore(properties.Out())))
        properties->GetString(HM::PROP_APPNAME, &name);
    return name;
}

void CThumbnailView::OnEditClear() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ThumbnailView.OnEditClear.");
    const HM::IP<HM::IDocument> document = m_pQvIDocument;
    if (!document)
        return;
    CString prompt;
    prompt.LoadString(IDS_TVC_CLEARPROMPT);
    int answer = IDCANCEL;
    if (const CModalNotice notice(m_hWnd); notice.IsAllowed())
        answer = MessageBox(prompt, GetApplicationName(), MB_YESNOCANCEL | MB_ICONQUESTION);
    // The question was about this document: meanwhile the host may have attached another one.
    if (answer == IDYES && m_hWnd && m_pQvIDocument.get() == document.get())
        PagesOf(document)->Remove(TRUE, -1);
}

void CThumbnailView::OnBookmark(UINT nID) {
    TRACE_MESSAGE(Detail, "ThumbnailView.On", CommandOf(nID).name, ".");
    const HM::IP<HM::IDocument> document = m_pQvIDocument; // events may take it away
    const HM::IP<HM::IPages> pages = PagesOf(document);
    HM::IP<HM::IPageSet> selected;
    LONG nCount = 0;
    if (!pages || FAILED(pages->GetSelected(selected.Out())) || FAILED(selected->Count(&nCount)))
        return;
    HM::IP<HM::IPage> page;
    for (LONG i = 0; i < nCount; ++i) {
        LONG state = 0;
        if (FAILED(selected->GetItem(i, page.Out(), 0)) || FAILED(page->GetState(&state)))
            continue;
        const LONG wanted =
            nID == ID_TVC_BOOKMARKPLACE ? state | HM::PS_BOOKMARKED : state & ~HM::PS_BOOKMARKED;
        if (wanted != state)
            page->SetState(wanted, -1);
    }
    if (nCount > 0)
        document->SetModified(TRUE);
}

void CThumbnailView::OnCopy() {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnCopy.");
    DoCopyOrCut(RUN_SELECTED, TRUE);
}

void CThumbnailView::OnPaste() {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnPaste.");
    if (m_pQvIDocument)
        DoPaste(GetViewingPageNum_imp() - 1);
}

void CThumbnailView::OnUndo() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ThumbnailView.OnUndo.");
    if (const auto manager = UndoOf(m_pQvIDocument); manager && !IsWFRunning())
        manager->Undo();
}

void CThumbnailView::OnRedo() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ThumbnailView.OnRedo.");
    if (const auto manager = UndoOf(m_pQvIDocument); manager && !IsWFRunning())
        manager->Redo();
}

// ---- menu and help ----------------------------------------------------------------------------------------

void CThumbnailView::OnContextMenu(CWnd*, CPoint point) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ThumbnailView.OnContextMenu.");
    if (GetViewingPageNum_imp() <= 0 || m_bLButtonDown || IsProofing() || IsWFRunning())
        return;
    if (point == CPoint(-1, -1)) { // from the keyboard
        point = CPoint(10, 10);
        ClientToScreen(&point);
    }
    CMenu menu;
    if (!menu.LoadMenu(IDR_TVC_CONTEXTMENU))
        return;
    CMenu* const pPopup = menu.GetSubMenu(0);
    UpdateMenu(this, pPopup);
    pPopup->TrackPopupMenu(TPM_LEFTALIGN | TPM_RIGHTBUTTON, point.x, point.y, this);
}

void CThumbnailView::UpdateMenu(CCmdTarget* pTarget, CMenu* pMenu) {
    CCmdUI item;
    item.m_pMenu = pMenu;
    item.m_nIndexMax = pMenu->GetMenuItemCount();
    for (item.m_nIndex = 0; item.m_nIndex < item.m_nIndexMax; ++item.m_nIndex) {
        item.m_nID = pMenu->GetMenuItemID(int(item.m_nIndex));
        if (item.m_nID != UINT(-1))
            item.DoUpdate(pTarget, TRUE);
        else if (CMenu* const pSubMenu = pMenu->GetSubMenu(int(item.m_nIndex)))
            UpdateMenu(pTarget, pSubMenu);
    }
}

void CThumbnailView::OnMenuSelect(UINT nItemID, UINT nFlags, HMENU) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    CString text, status;
    if (!(nFlags & MF_POPUP)) // there it is a position
        text.LoadString(nItemID);
    AfxExtractSubString(status, text, 0);
    if (CWnd* const pParent = GetParent())
        pParent->SendMessage(WM_SETMESSAGESTRING, 0, reinterpret_cast<LPARAM>(LPCWSTR(status)));
}

LRESULT CThumbnailView::OnHelpHitTest(WPARAM, LPARAM) { return helpContext; }

BOOL CThumbnailView::OnHelpInfo(HELPINFO*) {
    if (GetKeyState(VK_F1) < 0 && GetKeyState(VK_SHIFT) >= 0)
        CNotifyHandler::GetInstance().Notify(0, helpRequestCode, m_hWnd, HH_HELP_CONTEXT, helpTopic);
    return TRUE;
}
