/*
 * Runs the view's sheet for finding, replacing and marking text. Sheet and pages share one record,
 * m_search: UpdateControls shows it on a page, ReadControls reads it back, and the command buttons
 * go through OnButton to an operation. An operation begins with BeginOperation, which sets the
 * flags and, while m_bFreshStart is set, starts a new search from the view's selection. A sheet
 * opened by ShowFindOnly or ShowReplaceOnly carries out no search itself; it closes with the
 * pressed button as its result.
 */
#include "editor/dialogs/HLEFindReplaceDlg.h"

#include "editor/dialogs/ResourceIds.h"
#include "editor/view/CommandIds.h"
#include "editor/view/HLEView.h"
#include "editor/view/controls/EditorFonts.h"
#include "frame/control/ScopedValue.h"
#include "frame/pickers/SwatchComboBox.h"
#include "toolkit/store/LLEText.h"

namespace {

// clang-format off
constexpr DWORD findTopics[] = {
    IDC_FIND_TEXT, 9271, IDC_FIND_DIRECTION, 9274, IDC_FIND_MATCHCASE, 9275, IDC_FIND_WHOLEWORD, 9276,
    IDC_FIND_SIMILAR, 9277, IDC_FIND_NEXT, 9278, IDCANCEL, 9279, 0, 0};
constexpr DWORD replaceTopics[] = {
    IDC_FIND_TEXT, 9291, IDC_FIND_REPLACEMENT, 9293, IDC_FIND_DIRECTION, 9295, IDC_FIND_MATCHCASE, 9296,
    IDC_FIND_WHOLEWORD, 9297, IDC_FIND_SIMILAR, 9277, IDC_FIND_REPLACE, 9298, IDC_FIND_REPLACEALL, 9299,
    IDC_FIND_NEXT, 9300, IDCANCEL, 9301, 0, 0};
constexpr DWORD markTopics[] = {
    IDC_FIND_TEXT, 9521, IDC_FIND_DIRECTION, 9524, IDC_FIND_MATCHCASE, 9525, IDC_FIND_WHOLEWORD, 9526,
    IDC_FIND_SIMILAR, 9277, IDC_FIND_HIGHLIGHT, 9527, IDC_FIND_STRIKEOUT, 9528, IDC_FIND_MARKREDACT, 9529,
    IDC_FIND_REDACT, 9530, IDC_FIND_NEXT, 9531, IDCANCEL, 9532, 0, 0};
// clang-format on

constexpr std::pair<int, DWORD> options[] = {{IDC_FIND_MATCHCASE, LLE_FIND_MATCHCASE},
                                             {IDC_FIND_WHOLEWORD, LLE_FIND_WHOLEWORD},
                                             {IDC_FIND_SIMILAR, LLE_FIND_SIMILAR}};

// Limits both the text typed into the find field and the text taken over from the selection.
constexpr int longestText = 256;

// Asks the view whether a command is enabled, without a menu item or button behind the question.
// The overrides only note the answer, as there is no control to change.
class CEnabledQuery : public CCmdUI {
public:
    void Enable(BOOL bEnable) override {
        m_bEnabled = bEnable;
        // DoUpdate looks at this to see whether an update handler has decided. Left FALSE, it
        // would call Enable again, going only by whether the command has a handler.
        m_bEnableChanged = TRUE;
    }
    void SetCheck(int) override {}
    void SetText(LPCWSTR) override {}

    BOOL m_bEnabled = FALSE;
};

} // namespace

// ---- the find page, on which the others build ----

BEGIN_MESSAGE_MAP(CHLEFindPage, CHLEPropertyPage)
ON_EN_CHANGE(IDC_FIND_TEXT, &CHLEFindPage::OnSearchChanged)
ON_CBN_SELCHANGE(IDC_FIND_DIRECTION, &CHLEFindPage::OnSearchChanged)
ON_BN_CLICKED(IDC_FIND_MATCHCASE, &CHLEFindPage::OnSearchChanged)
ON_BN_CLICKED(IDC_FIND_WHOLEWORD, &CHLEFindPage::OnSearchChanged)
ON_BN_CLICKED(IDC_FIND_SIMILAR, &CHLEFindPage::OnSearchChanged)
ON_EN_SETFOCUS(IDC_FIND_TEXT, &CHLEFindPage::OnEditFocused)
ON_EN_SETFOCUS(IDC_FIND_REPLACEMENT, &CHLEFindPage::OnEditFocused)
END_MESSAGE_MAP()

CHLEFindPage::CHLEFindPage() : CHLEFindPage(IDD_HLE_FIND, {9270, findTopics}) {}

// Goes by the parent window, so it may be called only while the page's window exists.
CHLEFindReplaceDlg& CHLEFindPage::GetSheet() const { return GetSheetAs<CHLEFindReplaceDlg>(); }

BOOL CHLEFindPage::OnInitDialog() {
    CHLEPropertyPage::OnInitDialog();
    m_comboDirection.SubclassDlgItem(IDC_FIND_DIRECTION, this);
    // The data 0 of the last entry means neither direction bit, that is, a search through
    // everything.
    HLEFillChoices(m_comboDirection,
                   {{IDS_FIND_DOWN, LLE_FIND_DOWN}, {IDS_FIND_UP, LLE_FIND_UP}, {IDS_FIND_ALL, 0}});
    CreateDialogUnicodeFont(m_font, GetFont());
    InitEdit(m_editFind, IDC_FIND_TEXT);
    m_editFind.LimitText(longestText);
    return TRUE;
}

// m_font must exist by now: the find page creates it first, and the replace page calls the base's
// OnInitDialog before its own InitEdit. Without ENM_CHANGE the control would send no EN_CHANGE,
// and the record would miss what is typed.
void CHLEFindPage::InitEdit(CHLEUnicodeEdit& edit, int nID) {
    edit.SubclassDlgItem(UINT(nID), this);
    edit.SetFont(&m_font);
    edit.SetEventMask(edit.GetEventMask() | ENM_CHANGE);
}

BOOL CHLEFindPage::OnSetActive() {
    // The record may have changed while another page was in front, so a page shows it anew each
    // time it becomes active.
    UpdateControls();
    return TRUE;
}

void CHLEFindPage::ShowText(CHLEUnicodeEdit& edit, const LLEString& text) {
    // SetText can cause an EN_CHANGE, which the handlers ignore while m_bUpdating is set. Equal
    // text is not set again, because this also runs after each keystroke and would disturb the
    // typing.
    const CScopedValue updating(m_bUpdating, true);
    if (edit.GetText() != text)
        edit.SetText(text);
}

void CHLEFindPage::UpdateControls() {
    const LLEFindReplace& search = GetSheet().m_search;
    // The down bit wins if both are set; with neither, the data is 0 and the entry for all is
    // selected.
    SelectComboItemByData(m_comboDirection,
                          int(search.flags & LLE_FIND_DOWN ? LLE_FIND_DOWN : search.flags & LLE_FIND_UP));
    for (const auto& [nID, dwBit] : options)
        CheckDlgButton(nID, (search.flags & dwBit) != 0);
    HLEEnableItems(*this, {IDC_FIND_MATCHCASE}, !(search.flags & LLE_FIND_SIMILAR));
    ShowText(m_editFind, search.findText);
    HLEEnableItems(*this, {IDC_FIND_NEXT}, !search.findText.IsEmpty());
}

void CHLEFindPage::ReadControls() {
    LLEFindReplace& search = GetSheet().m_search;
    // Only the operation bits survive. The options and the direction are built anew from the
    // controls, and BeginOperation adds the mark bits again.
    search.flags &= LLE_FIND_OPERATIONS;
    for (const auto& [nID, dwBit] : options)
        search.flags |= IsDlgButtonChecked(nID) ? dwBit : 0;
    // A search for similar text excludes matching case: with both boxes ticked, only
    // LLE_FIND_SIMILAR stays, and UpdateControls then clears and disables the other box.
    if (search.flags & LLE_FIND_SIMILAR)
        search.flags &= ~LLE_FIND_MATCHCASE;
    // A negative value, as when nothing is selected, would set nearly all the flag bits; std::max
    // makes it 0, which means all directions.
    search.flags |= DWORD(std::max(GetComboSelItemData(m_comboDirection), 0));
    search.findText = m_editFind.GetText();
    UpdateControls();
}

void CHLEFindPage::OnSearchChanged() {
    if (m_bUpdating)
        return;
    // Copied before ReadControls overwrites it. Changed options also arrive here, but only a
    // changed text sets m_bRedacting, and nothing here clears it.
    const LLEString former = GetSheet().m_search.findText;
    ReadControls();
    GetSheet().m_bFreshStart = true;
    GetSheet().m_bRedacting |= GetSheet().m_search.findText != former;
}

// Makes Find Next the default button again after another button may have taken that over.
void CHLEFindPage::OnEditFocused() { GetSheet().SendMessage(DM_SETDEFID, IDC_FIND_NEXT); }

BOOL CHLEFindPage::OnCommand(WPARAM wParam, LPARAM lParam) {
    // The sheet gets each click first. Those it doesn't know, such as clicks on the check boxes,
    // go on to the message map.
    if (HIWORD(wParam) != BN_CLICKED || !GetSheet().OnButton(LOWORD(wParam)))
        return CHLEPropertyPage::OnCommand(wParam, lParam);
    // The operation may have closed the sheet, and without a window GetSheet() has no parent to go
    // by.
    if (m_hWnd)
        UpdateControls();
    return TRUE;
}

// ---- the replace page ----

BEGIN_MESSAGE_MAP(CHLEReplacePage, CHLEFindPage)
ON_EN_CHANGE(IDC_FIND_REPLACEMENT, &CHLEReplacePage::OnReplacementChanged)
END_MESSAGE_MAP()

CHLEReplacePage::CHLEReplacePage() : CHLEFindPage(IDD_HLE_REPLACE, {9290, replaceTopics}) {}

BOOL CHLEReplacePage::OnInitDialog() {
    CHLEFindPage::OnInitDialog();
    InitEdit(m_editReplace, IDC_FIND_REPLACEMENT);
    return TRUE;
}

void CHLEReplacePage::UpdateControls() {
    const LLEFindReplace& search = GetSheet().m_search;
    const CHLEView* pView = GetSheet().GetView();
    const bool bText = !search.findText.IsEmpty();
    ShowText(m_editReplace, search.replaceText);
    HLEEnableItems(*this, {IDC_FIND_REPLACE}, bText);
    HLEEnableItems(*this, {IDC_FIND_REPLACEALL}, bText && pView && !pView->IsZoneValidationMode());
    CHLEFindPage::UpdateControls();
}

void CHLEReplacePage::ReadControls() {
    // Has to come before the base's version, which ends with UpdateControls: that would put the
    // record's old replacement back into the field.
    GetSheet().m_search.replaceText = m_editReplace.GetText();
    CHLEFindPage::ReadControls();
}

void CHLEReplacePage::OnReplacementChanged() {
    // A new replacement doesn't change what is searched for, so m_bFreshStart stays as it is and
    // the search goes on from its place.
    if (!m_bUpdating)
        ReadControls();
}

// ---- the mark page ----

BEGIN_MESSAGE_MAP(CHLEMarkTextPage, CHLEFindPage)
ON_BN_CLICKED(IDC_FIND_MARKPAGES, &CHLEMarkTextPage::OnMarkPagesClicked)
END_MESSAGE_MAP()

CHLEMarkTextPage::CHLEMarkTextPage() : CHLEFindPage(IDD_HLE_MARK, {9520, markTopics}) {}

void CHLEMarkTextPage::UpdateControls() {
    HLEEnableItems(*this, {IDC_FIND_HIGHLIGHT, IDC_FIND_STRIKEOUT, IDC_FIND_MARKREDACT, IDC_FIND_REDACT},
                   !GetSheet().m_search.findText.IsEmpty());
    // Redacting what is already marked doesn't depend on the search text, so the view's own
    // command state decides. Without a view the answer stays FALSE.
    CEnabledQuery query;
    query.m_nID = ID_TEC_MARKTEXT_REDACTDOCUMENT;
    if (CHLEView* pView = GetSheet().GetView())
        query.DoUpdate(pView, TRUE);
    HLEEnableItems(*this, {IDC_FIND_REDACTMARKED}, query.m_bEnabled);
    CHLEFindPage::UpdateControls();
}

void CHLEMarkTextPage::OnMarkPagesClicked() {
    GetSheet().m_bMarkPages = IsDlgButtonChecked(IDC_FIND_MARKPAGES);
}

// ---- opening the sheet ----

BEGIN_MESSAGE_MAP(CHLEFindReplaceDlg, CHLEPropertySheet)
ON_WM_CLOSE()
END_MESSAGE_MAP()

CHLEFindReplaceDlg::CHLEFindReplaceDlg(UINT nCaptionID, CHLEView* pView)
    : CHLEPropertySheet(nCaptionID, pView, 0) {
    // The order gives the page numbers of ShowPage: 0 is find, 1 replace, and 2 mark if the
    // document allows marking.
    AddPage(&m_pageFind);
    AddPage(&m_pageReplace);
    if (pView && pView->GetLLEDocument().IsCommandEnabled(LLC_MARK))
        AddPage(&m_pageMark);
}

int CHLEFindReplaceDlg::ShowPage(BOOL bShow, int nPage) {
    if (!bShow && m_hWnd)
        DestroyWindow();
    // A sheet that is already open isn't opened a second time. For a closed one, a number without
    // a page, such as 2 when there is no mark page, opens the find page.
    if (!bShow || m_hWnd)
        return Closed;
    return Run(nPage >= 0 && nPage < GetPageCount() ? *static_cast<CHLEFindPage*>(GetPage(nPage))
                                                    : m_pageFind);
}

int CHLEFindReplaceDlg::ShowFindOnly() { return ShowOnly(m_pageFind); }
int CHLEFindReplaceDlg::ShowReplaceOnly() { return ShowOnly(m_pageReplace); }

int CHLEFindReplaceDlg::ShowOnly(CHLEFindPage& page) {
    // The pages are members of the sheet, so RemovePage only takes them out of its list.
    // Afterwards the sheet has just this page, and m_bOneShot stays set.
    while (GetPageCount() > 0)
        RemovePage(0);
    AddPage(&page);
    m_bOneShot = true;
    return Run(page);
}

int CHLEFindReplaceDlg::Run(CHLEFindPage& first) {
    if (!GetView())
        return Closed;
    SetActivePage(&first);
    m_bFreshStart = m_bRedacting = true;
    return GetView()->ShowModal([this] {
        // Must come before DoModal, so that the first page finds the selected text in the record
        // when it fills its controls. A failed DoModal returns -1, which std::max turns into
        // Closed.
        TakeSelectedText();
        return std::max<INT_PTR>(DoModal(), Closed);
    });
}

void CHLEFindReplaceDlg::TakeSelectedText() {
    GetView()->Guarded(HLE_PROCESS_EDIT, [this] {
        const LLESelection& selection = *GetView()->GetSelection();
        CString strText = selection.GetType() & LLE_SELECTION_TEXT ? selection.GetText() : LLEString();
        strText.Remove(LLE_SOFT_HYPHEN); // the search passes over those in the page
        // Trim changes strText itself, so a selected " word " is searched for as "word". A
        // selection that is blank or has a line break leaves the former search text in place.
        if (strText.FindOneOf(u"\r\n") < 0 && !strText.Trim().IsEmpty())
            m_search.findText = strText.Left(longestText);
    });
}

BOOL CHLEFindReplaceDlg::OnInitDialog() {
    CHLEPropertySheet::OnInitDialog();
    // Comes first because it makes the sheet lower, and the two steps after it place the sheet by
    // its size.
    RemoveButtons();
    CenterWindow(GetView());
    MoveAwayFromSelection();
    // With TRUE as lParam, wParam is the window that gets the focus. The FALSE result then keeps
    // the dialog from moving the focus elsewhere.
    SendMessage(WM_NEXTDLGCTL, WPARAM(::GetDlgItem(*GetActivePage(), IDC_FIND_TEXT)), TRUE);
    return FALSE;
}

// The pages have all the buttons.
void CHLEFindReplaceDlg::RemoveButtons() {
    constexpr int margin = 8;
    for (const int nID : {IDOK, IDCANCEL, ID_APPLY_NOW, IDHELP})
        ::DestroyWindow(::GetDlgItem(m_hWnd, nID));
    CRect sheet, client, tabs;
    GetWindowRect(sheet);
    GetClientRect(client);
    GetDlgItem(AFX_IDC_TAB_CONTROL)->GetWindowRect(tabs);
    ScreenToClient(tabs);
    // Takes away the strip where the buttons were, except for the margin: with the client area
    // ending at 400 and the tabs at 350, the sheet gets 42 pixels lower.
    SetWindowPos(nullptr, 0, 0, sheet.Width(), sheet.Height() - (client.bottom - tabs.bottom - margin),
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

bool CHLEFindReplaceDlg::GetCoveredSelection(CRect& selection, CRect& sheet) const {
    CHLEView* pView = GetView();
    if (!m_hWnd || !pView || !pView->GetSelectionRect(selection))
        return false;
    // The selection is in document coordinates, so the sheet is converted to them before the two
    // are compared. Callers get it back in that form.
    GetWindowRect(sheet);
    pView->ScreenToClient(sheet);
    pView->ClientToDoc(sheet);
    return !(sheet & selection).IsRectEmpty();
}

// Who goes on from place to place has the mouse on a button, so the text moves rather than the sheet.
void CHLEFindReplaceDlg::ShowOccurrence() {
    CRect selection, sheet;
    // Scrolling is tried first. Only when that fails does the sheet move, and the pointer's place
    // is then noted for IsPressAfterMove.
    if (!GetCoveredSelection(selection, sheet) || GetView()->ScrollOutFrom(selection, sheet))
        return;
    MoveAwayFromSelection();
    CPoint pointer;
    ::GetCursorPos(&pointer);
    m_pointerAtMove = pointer;
}

void CHLEFindReplaceDlg::MoveAwayFromSelection() {
    CRect selection, sheet;
    if (!GetCoveredSelection(selection, sheet))
        return;
    GetView()->DocToClient(selection);
    GetView()->ClientToScreen(selection);
    // Read again, because GetCoveredSelection left the sheet in document coordinates.
    GetWindowRect(sheet);
    const int cyScreen = HLEScreen().Height();
    const bool bMoreRoomBelow = selection.top < cyScreen - selection.bottom;
    // On a screen 1000 high with a sheet of 400, a selection from 200 to 260 puts the sheet at
    // 260, below it; one from 700 to 750 puts it at 300, so that it ends where the selection
    // begins.
    const int nBeside = bMoreRoomBelow ? selection.bottom : selection.top - sheet.Height(),
              nLowest = std::max(0, cyScreen - sheet.Height()); // a whole page leaves no room beside it
    SetWindowPos(nullptr, sheet.left, std::clamp(nBeside, 0, nLowest), 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

// One that was meant for what lay there before: nobody has moved the mouse since, however long that is ago.
bool CHLEFindReplaceDlg::IsPressAfterMove(const MSG& message) {
    constexpr int nStill = 3; // pixels
    // Looks at each message, not only at presses, so that a pointer that has really moved makes
    // presses count again.
    if (m_pointerAtMove && (std::abs(message.pt.x - m_pointerAtMove->x) > nStill ||
                            std::abs(message.pt.y - m_pointerAtMove->y) > nStill))
        m_pointerAtMove.reset();
    if (message.message != WM_LBUTTONDOWN && message.message != WM_LBUTTONDBLCLK)
        return false;
    // A press on the same window as the last accepted one still counts, so repeated clicks on a
    // button work if it lies under the pointer after the move.
    if (m_pointerAtMove && message.hwnd != m_hPressed)
        return true;
    m_hPressed = message.hwnd;
    return false;
}

// ---- keys and buttons ----

BOOL CHLEFindReplaceDlg::PreTranslateMessage(MSG* pMessage) {
    if (IsPressAfterMove(*pMessage))
        return TRUE;
    if (pMessage->message == WM_KEYDOWN && pMessage->wParam == VK_RETURN) {
        const int nFocus = ::GetDlgCtrlID(pMessage->hwnd);
        if (nFocus == IDC_FIND_TEXT || nFocus == IDC_FIND_REPLACEMENT)
            return OnButton(IDC_FIND_NEXT);
    }
    if (pMessage->message == WM_SYSCHAR && ActivateTabByKey(WCHAR(pMessage->wParam)))
        return TRUE;
    return CHLEPropertySheet::PreTranslateMessage(pMessage);
}

bool CHLEFindReplaceDlg::ActivateTabByKey(WCHAR key) {
    // The key "R" becomes "&r", which is found in a label such as "&Replace" once that is in lower
    // case too.
    const CString strMnemonic = (u"&" + CString(key)).MakeLower();
    for (int nPage = 0; nPage < GetPageCount(); ++nPage) {
        WCHAR label[64] = {};
        TCITEMW tab{};
        tab.mask = TCIF_TEXT;
        tab.pszText = label;
        tab.cchTextMax = int(std::size(label));
        SendDlgItemMessage(AFX_IDC_TAB_CONTROL, TCM_GETITEMW, WPARAM(nPage), reinterpret_cast<LPARAM>(&tab));
        if (CString(label).MakeLower().Find(strMnemonic) >= 0)
            return SetActivePage(nPage), true;
    }
    return false;
}

// Escape and Enter arrive here as commands.
BOOL CHLEFindReplaceDlg::OnCommand(WPARAM wParam, LPARAM lParam) {
    // IDOK is swallowed here, as the base would close the sheet on it.
    if (HIWORD(wParam) == BN_CLICKED && (LOWORD(wParam) == IDOK || OnButton(LOWORD(wParam))))
        return TRUE;
    return CHLEPropertySheet::OnCommand(wParam, lParam);
}

bool CHLEFindReplaceDlg::OnButton(UINT nID) {
    switch (nID) {
    case IDC_FIND_NEXT:
        // Enter gets here even while the button is disabled, so an empty text is caught here and
        // the command still counts as handled.
        if (!m_search.findText.IsEmpty())
            m_bOneShot ? Close(FindNextPressed) : FindNext();
        return true;
    case IDC_FIND_REPLACE:
        m_bOneShot ? Close(ReplacePressed) : Replace();
        return true;
    case IDC_FIND_REPLACEALL:
        m_bOneShot ? Close(ReplaceAllPressed) : ReplaceAll();
        return true;
    case IDC_FIND_HIGHLIGHT:
    case IDC_FIND_STRIKEOUT:
    case IDC_FIND_MARKREDACT:
    case IDC_FIND_REDACT:
        MarkAndGoOn(nID);
        return true;
    case IDC_FIND_REDACTMARKED:
        // Posted rather than sent, so the sheet is told to close before the view starts on the
        // command.
        if (CHLEView* pView = GetView())
            pView->PostMessage(WM_COMMAND, ID_TEC_MARKTEXT_REDACTDOCUMENT);
        [[fallthrough]];
    case IDCANCEL:
        Close(Closed);
        return true;
    }
    return false;
}

void CHLEFindReplaceDlg::Close(Result result) {
    if (CHLEView* pView = GetView())
        pView->ExitFindReplace();
    EndDialog(result);
}

// ---- the operations; any of them may show a message, during which the view can go ----

void CHLEFindReplaceDlg::InitSearch(BOOL bContinue) {
    // Callers must have checked the view. The search starts at the selection on the page in view,
    // and the page taken with GetPage is released after its last use.
    CHLEView& view = *GetView();
    view.GetSelectionTextRange(m_search.start, m_search.end);
    m_search.pageIndex = view.GetViewingPageIndex();
    const HLEPAGE page = view.GetPage(m_search.pageIndex);
    m_search.pageId = view.GetPageID(page);
    m_search.replacements = 0;
    view.InitFindReplace(m_search, bContinue);
    view.ReleasePage(page);
    m_bFreshStart = false;
}

// Returns the view; null when there is nothing to search in.
CHLEView* CHLEFindReplaceDlg::BeginOperation(DWORD dwOperation) {
    if (!GetView() || !GetView()->IsPageReady())
        return nullptr;
    // Only the mark page adds these bits. The flags below lose the former ones first, so none are
    // left over after a change to another page.
    const DWORD dwToMark = GetActivePage() != &m_pageMark ? 0
                           : m_bRedacting                 ? LLE_FIND_TOMARK | LLE_FIND_TOREDACT
                                                          : LLE_FIND_TOMARK;
    m_search.flags = (m_search.flags & ~(LLE_FIND_OPERATIONS | LLE_FIND_TOMARK | LLE_FIND_TOREDACT)) |
                     dwOperation | dwToMark;
    // Comes after the flags are set, as InitSearch passes the record to the view.
    if (m_bFreshStart)
        InitSearch(FALSE);
    return GetView();
}

void CHLEFindReplaceDlg::FindNext() {
    if (CHLEView* pView = BeginOperation(LLE_FIND); pView && pView->FindReplace(m_search))
        ShowOccurrence();
}

void CHLEFindReplaceDlg::Replace() {
    if (CHLEView* pView = BeginOperation(LLE_FIND_REPLACE))
        pView->FindReplaceText(m_search);
    // Goes through BeginOperation again, which checks the view anew and turns the operation from
    // replacing into finding.
    FindNext();
}

void CHLEFindReplaceDlg::ReplaceAll() {
    if (CHLEView* pView = BeginOperation(LLE_FIND_REPLACEALL))
        pView->ReplaceAll(m_search);
    m_bFreshStart = true; // the count and the place of this run are used up
}

// The selected occurrence, or else the next one on this page. The engine searches beyond the record's range,
// so that shrinks to the selection's near edge.
BOOL CHLEFindReplaceDlg::SelectOccurrence(CHLEView& view) {
    // Works on a copy, so a failed try leaves the record as it was.
    LLEFindReplace step = m_search;
    view.GetSelectionTextRange(step.start, step.end);
    // With 10 to 15 selected, a downward search starts at 10 and an upward one at 15, so the
    // selected occurrence itself is found first.
    step.start = step.end = step.flags & LLE_FIND_UP ? step.end : step.start;
    if (step.pageIndex != view.GetViewingPageIndex() || !view.FindReplaceText(step))
        return FALSE;
    m_search = step;
    return view.SetSelectionByTextPos(step.start, step.end, TRUE);
}

// By Find Next, and still the same.
bool CHLEFindReplaceDlg::IsOccurrenceSelected() const {
    CHLEView* pView = GetView();
    LLERange selected;
    // After a fresh start was asked for, the range in the record belongs to an earlier search and
    // proves nothing.
    if (m_bFreshStart || !pView || m_search.pageIndex != pView->GetViewingPageIndex())
        return false;
    pView->GetSelectionTextRange(selected.start, selected.end);
    return selected == LLERange{m_search.start, m_search.end};
}

void CHLEFindReplaceDlg::MarkAndGoOn(UINT nID) {
    const bool bRedact = nID == IDC_FIND_REDACT, bToRedact = bRedact || nID == IDC_FIND_MARKREDACT;
    // BeginOperation derives LLE_FIND_TOREDACT from this. An occurrence that Find Next found with
    // that bit and that is still selected has to be found again under the same condition, even if
    // it is only to be highlighted. Afterwards the pressed button alone decides for the search
    // that follows.
    m_bRedacting = bToRedact || (m_bRedacting && IsOccurrenceSelected());
    CHLEView* pView = BeginOperation(LLE_FIND_STEP);
    m_bRedacting = bToRedact;
    if (pView && SelectOccurrence(*pView)) {
        // The ids of the mark buttons must be in the order of the LLE_MARK kinds, since their
        // distance from the highlight button is added to LLE_MARK_HIGHLIGHT.
        const BOOL bDone = bRedact ? pView->RedactMatch(m_search)
                                   : pView->MarkText(LLE_MARK_HIGHLIGHT + int(nID - IDC_FIND_HIGHLIGHT));
        // GetView() is asked again before each further use of pView, as the step before may have
        // outlasted the view.
        if (bDone && m_bMarkPages && GetView())
            pView->OnBookmarkPage(m_search.pageIndex);
        // After a redaction the record is set up anew from the present selection; TRUE tells the
        // view that the search continues.
        if (bDone && bRedact && GetView())
            InitSearch(TRUE);
    }
    // Runs even if nothing was marked, so the button then acts like Find Next.
    FindNext();
}
