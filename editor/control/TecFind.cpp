// Finding and replacing for the host: silently, with the editor's dialog, or with a dialog that only asks.
#include "editor/control/BitPairs.h"
#include "editor/control/Tec.h"
#include "editor/shell/EditorView.h"
#include "editor/view/CommandIds.h"
#include "frame/control/ScopedValue.h"

// Carries out the host's searches in the view, starting from the current selection. The request
// that goes to the view keeps the operation and the options in one flags word, so the operation
// can be switched between steps while the options stay. The silent methods run inside
// SearchSilently, which keeps the view's messages off and reports success as a VARIANT_BOOL. The
// dialogs with Ex in their names search for nothing themselves: they return the texts, the options
// and the button pressed, and the host acts on them.
constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

// Read in both directions: towards the engine when a search begins, and back to the host after a
// dialog.
constexpr CBitPair optionBits[] = {
    {TEC_FIND_WHOLEWORD, LLE_FIND_WHOLEWORD},
    {TEC_FIND_MATCHCASE, LLE_FIND_MATCHCASE},
    {TEC_FIND_UP, LLE_FIND_UP},
    {TEC_FIND_DOWN, LLE_FIND_DOWN},
};

// Exchanges the operation and leaves the other flags: match case with replace becomes match case
// with find. It changes the caller's request and returns that same object, so it can stand inside
// a call.
LLEFindReplace& As(DWORD dwOperation, LLEFindReplace& search) {
    search.flags = (search.flags & ~LLE_FIND_OPERATIONS) | dwOperation;
    return search;
}

} // namespace

// Begins a search at the selection. `search` comes with its operation.
BOOL CTec::InitFindReplace(LPCWSTR pszFindWhat, LPCWSTR pszReplaceWith, LONG lOptions,
                           LLEFindReplace& search) {
    // Refuses before touching `search`, so after this the caller's request still holds only its
    // operation.
    if (!m_pView || !m_pView->IsFindReplaceEnabled())
        return FALSE;
    TRACE_MESSAGE(Detail, "Tec.InitFindReplace.");
    // Up and down together contradict each other, so both are dropped: up, down and match case
    // leave just match case. One direction alone is kept.
    if (constexpr LONG both = TEC_FIND_UP | TEC_FIND_DOWN; (lOptions & both) == both)
        lOptions &= ~both;
    // Added to the flags, not assigned, because the operation is already in them.
    search.flags |= ToEngineBits(optionBits, lOptions);
    search.findText = pszFindWhat;
    search.replaceText = pszReplaceWith;
    search.replacements = 0;
    m_pView->GetSelectionTextRange(search.start, search.end);
    search.pageIndex = m_pView->GetViewingPageIndex();
    // The page is needed only for its id and has to be released again straight after.
    const HLEPAGE page = m_pView->GetPage(search.pageIndex);
    search.pageId = m_pView->GetPageID(page);
    m_pView->ReleasePage(page);
    return m_pView->InitFindReplace(search, FALSE);
}

// ---- without any message box ----

template <class Search>
VARIANT_BOOL CTec::SearchSilently(Search search) {
    const CEditorCall call(*this);
    // The searches passed in may use m_pView through InitFindReplace, which tests it as well;
    // without a view they are not called at all.
    if (!m_pView)
        return VARIANT_FALSE;
    const CScopedValue silence(m_pView->m_bFindMessages, FALSE);
    LLEFindReplace request;
    const bool bDone = search(request);
    // Done after a failed search too, as even that may have moved the selection.
    PostUpdateCmdUI();
    return ToVariantBool(bDone);
}

// A text that is not found is no error: the call returns S_OK and Result is VARIANT_FALSE. The two
// replacing methods do the same.
HRESULT CTec::FindText(BSTR FindWhat, LONG Options, VARIANT_BOOL* Result) {
    TRACE_SCOPE("Tec.FindText", "FindWhat = %ws, Options = %i, Result = 0x%x", FindWhat, Options, Result);
    if (!Result)
        return RefuseArgument(trace, E_POINTER, "Result");
    *Result = SearchSilently([&](LLEFindReplace& search) {
        return InitFindReplace(FindWhat, nullptr, Options, As(LLE_FIND, search)) &&
               m_pView->FindReplace(search);
    });
    return trace.LogReturn(S_OK);
}

// The selected occurrence, or else the next one.
HRESULT CTec::ReplaceText(BSTR FindWhat, BSTR ReplaceWith, LONG Options, VARIANT_BOOL* Result) {
    TRACE_SCOPE("Tec.ReplaceText", "FindWhat = %ws, ReplaceWith = %ws, Options = %i, Result = 0x%x", FindWhat,
                ReplaceWith, Options, Result);
    if (!Result)
        return RefuseArgument(trace, E_POINTER, "Result");
    *Result = SearchSilently([&](LLEFindReplace& search) {
        // Both steps set their operation anew, since they share one request, and test the view
        // again, since it may have gone during the step before.
        const auto replace = [&] {
            return m_pView && m_pView->FindReplaceText(As(LLE_FIND_REPLACE, search));
        };
        const auto find = [&] { return m_pView && m_pView->FindReplace(As(LLE_FIND, search)); };
        // With the caret in front of "cat", the first replace fails, find selects "cat" and the
        // second replace exchanges it. If "cat" is selected already, the first replace is enough
        // and no search follows. If find fails, nothing is replaced.
        return InitFindReplace(FindWhat, ReplaceWith, Options, As(LLE_FIND_REPLACE, search)) &&
               (replace() || (find() && replace()));
    });
    return trace.LogReturn(S_OK);
}

HRESULT CTec::ReplaceAllText(BSTR FindWhat, BSTR ReplaceWith, LONG Options, LONG* Replaced,
                             VARIANT_BOOL* Result) {
    TRACE_SCOPE("Tec.ReplaceAllText",
                "FindWhat = %ws, ReplaceWith = %ws, Options = %i, Replaced = 0x%x, Result = 0x%x", FindWhat,
                ReplaceWith, Options, Replaced, Result);
    if (!Replaced || !Result)
        return RefuseArgument(trace, E_POINTER);
    *Replaced = 0;
    *Result = SearchSilently([&](LLEFindReplace& search) {
        // Replaced stays 0 when the search cannot begin or ReplaceAll fails. InitFindReplace sets
        // the request's counter to zero, so the number belongs to this call alone.
        if (!InitFindReplace(FindWhat, ReplaceWith, Options, As(LLE_FIND_REPLACEALL, search)) ||
            !m_pView->ReplaceAll(search))
            return false;
        *Replaced = search.replacements;
        return true;
    });
    return trace.LogReturn(S_OK);
}

// ---- with the dialog ----

HRESULT CTec::ShowFindDialog() { return SendViewCommand("Tec.ShowFindDialog", ID_TEC_FINDDLG); }
HRESULT CTec::ShowReplaceDialog() { return SendViewCommand("Tec.ShowReplaceDialog", ID_TEC_REPLACEDLG); }

// The arguments go in and come out. Without `pReplaceWith` it is the page for finding.
TECFINDREPLACEBUTTONS CTec::AskWhatToFind(BSTR* pFindWhat, BSTR* pReplaceWith, LONG* pOptions) {
    const CEditorCall call(*this);
    // Stands if the search cannot begin. No dialog appears then, the texts and options stay as
    // they were, and the host sees the same answer as for a closed dialog.
    int nButton = TEC_BTN_CLOSE;
    LLEFindReplace search;
    if (InitFindReplace(*pFindWhat, pReplaceWith ? *pReplaceWith : nullptr, *pOptions,
                        As(pReplaceWith ? LLE_FIND_REPLACE : LLE_FIND, search))) {
        if (pReplaceWith) {
            m_pView->ShowReplaceDialog(search, &nButton);
            SysReAllocString(pReplaceWith, search.replaceText);
        } else {
            m_pView->ShowFindDialog(search, &nButton);
        }
        // The old string is freed and a new one put in its place, so the host goes on owning
        // whatever its pointer holds.
        SysReAllocString(pFindWhat, search.findText);
        *pOptions = ToHostBits(optionBits, search.flags);
    }
    PostUpdateCmdUI();
    // Anything outside the range from TEC_BTN_CLOSE to TEC_BTN_REPLACEALL counts as closing. A new
    // button has to lie between these two, or it would be lost here.
    return nButton >= TEC_BTN_CLOSE && nButton <= TEC_BTN_REPLACEALL ? TECFINDREPLACEBUTTONS(nButton)
                                                                     : TEC_BTN_CLOSE;
}

HRESULT CTec::ShowFindDialogEx(BSTR* FindWhat, LONG* Options, TECFINDREPLACEBUTTONS* Result) {
    TRACE_SCOPE("Tec.ShowFindDialogEx", "FindWhat = 0x%x, Options = 0x%x, Result = 0x%x", FindWhat, Options,
                Result);
    if (!FindWhat || !Options || !Result)
        return RefuseArgument(trace, E_POINTER);
    *Result = AskWhatToFind(FindWhat, nullptr, Options);
    return trace.LogReturn(S_OK);
}

HRESULT CTec::ShowReplaceDialogEx(BSTR* FindWhat, BSTR* ReplaceWith, LONG* Options,
                                  TECFINDREPLACEBUTTONS* Result) {
    TRACE_SCOPE("Tec.ShowReplaceDialogEx", "FindWhat = 0x%x, Options = 0x%x, Result = 0x%x", FindWhat,
                Options, Result);
    if (!FindWhat || !ReplaceWith || !Options || !Result)
        return RefuseArgument(trace, E_POINTER);
    *Result = AskWhatToFind(FindWhat, ReplaceWith, Options);
    return trace.LogReturn(S_OK);
}
