// Finding the next word to stop at, and showing it: in the editor, in its line and on the scan.
#include "editor/proofing/dialog/DlgProof.h"

#include "editor/proofing/LetterTexts.h"
#include "editor/proofing/ResourceIds.h"
#include "editor/proofing/ToolHelpers.h"
#include "editor/shell/EditorView.h"
#include "editor/shell/verifier/ImageFragment.h"
#include "frame/control/DialogTexts.h"
#include "frame/control/ScopedValue.h"
#include "frame/control/TraceScope.h"
#include "frame/pages/DocumentPages.h"
#include "frame/text/HLEColors.h"
#include "platform/mfc/App.h"
#include "toolkit/engine/LLEProofing.h"
#include "toolkit/engine/LLESelection.h"
#include "toolkit/engine/LLEUtils.h"

#include <algorithm>

// Walks from one doubtful word to the next and sets up the dialog for it. SearchForNextWord lets
// FindWordToShow deal with the words that need no decision, selects the one it stops at, and has
// SelectNewWord fill the line, the suggestions and the scan images; if there is none, OnDone ends
// the page. The word's colour in the edit field is the mark by which GetCorrectWord finds it again
// after typing. FollowShownWord checks against the tracked ranges that the document still has the
// shown line. Calls into the view may end the dialog, so a life guard is asked before members are
// used again.
constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

// One kind of doubt and how it is shown. The colour is a pointer to member, so it is read from the
// document's settings at the time of drawing.
struct WORDKIND {
    DWORD dwFlag;
    UINT nIDLabel;
    COLORREF LLEGlobals::*pColor;
    bool bColorsText, bColorsImage; // the page preview always has the colour
};

// The first row that fits a word counts; the last one fits every word.
constexpr WORDKIND wordKinds[] = {
    {LLE_SUSPECT_WORD, IDS_PROOF_SUSPECTWORD, &LLEGlobals::suspectWordColour, true, true},
    {LLE_SUSPECT_NONDICTIONARY, IDS_PROOF_NONDICTIONARY, &LLEGlobals::nonDictionaryWordColour, true, true},
    {LLE_SUSPECT_REJECTED, IDS_PROOF_REJECTED, &LLEGlobals::rejectedCharColour, true, false},
    {LLE_SUSPECT_CHAR, IDS_PROOF_SUSPECTCHAR, &LLEGlobals::suspectCharColour, false, false}};

// The search stops before the last row, and find_if returns that end when nothing fits, so the
// last row is the fallback. A word flagged both LLE_SUSPECT_NONDICTIONARY and LLE_SUSPECT_CHAR
// gets the former's row, which stands earlier.
const WORDKIND& KindOf(DWORD dwKinds) {
    return *std::find_if(wordKinds, std::end(wordKinds) - 1,
                         [&](const WORDKIND& kind) { return kind.dwFlag & dwKinds; });
}

COLORREF DefaultTextColor(const CRichEditCtrl& edit) {
    CHARFORMAT2 format{};
    edit.GetDefaultCharFormat(format);
    return format.crTextColor;
}

// Both colours get the same value; dwMask decides which of them counts. The selection is left on
// the formatted range, so callers that care must set it again.
void Format(CRichEditCtrl& edit, int nStart, int nEnd, DWORD dwMask, DWORD dwEffects, COLORREF color = 0) {
    CHARFORMAT2 format{};
    format.dwMask = dwMask;
    format.dwEffects = dwEffects;
    format.crTextColor = format.crBackColor = color;
    edit.SetSel(nStart, nEnd);
    edit.SetSelectionCharFormat(format);
}

_LS_OBJID OpenPageOf(const LLEDocument& document) {
    return document.GetPageID(document.GetOpenedPageIndex());
}

// A letter typed beside the line would belong to its first or last word.
LLEString TextWithNeighbours(const LLEDocument& document, LLERange line) {
    // A line from 10 to 20 is read as 12 letters from position 9.
    return document.GetPageText(line.start - 1, line.length() + 2);
}

constexpr DWORD CFM_LOOK = CFM_BOLD | CFM_COLOR | CFM_BACKCOLOR | CFM_HIDDEN;

} // namespace

LLEProofing& CProofDlg::Proofing() const { return *m_pView->GetProofing(); }

// ---- finding ----

LRESULT CProofDlg::OnFindFirst(WPARAM, LPARAM) {
    TRACE_SCOPE("ProofDlg.OnFindFirst");
    SearchAnew();
    return trace.LogReturn(1);
}

// Also the way out for the buttons when FollowShownWord fails: the page may have changed, so the
// search begins again as if the dialog had just opened.
void CProofDlg::SearchAnew() {
    ShowPageNumber();
    SearchForNextWord(TRUE);
}

void CProofDlg::ShowPageNumber() {
    // Pages count from 0 here and from 1 in the title; without a document the title shows page 0.
    LONG nPage = -1;
    if (m_ipDocument)
        m_ipDocument->GetActivePageNum(&nPage);
    CString strNumber, strCount, strPage, strFormer;
    strNumber.Format(u"%d", nPage + 1);
    strCount.Format(u"%d", CountPages(m_ipDocument));
    AfxFormatString2(strPage, IDS_PROOF_PAGE, strNumber, strCount);
    const CString strTitle = HLELoadString(IDS_PROOF_TITLE) + u" - " + strPage;
    GetWindowText(strFormer);
    if (strTitle != strFormer)
        SetWindowText(strTitle);
}

void CProofDlg::SearchForNextWord(BOOL bFirst) {
    TRACE_SCOPE("ProofDlg.SearchForNextWord", "bFirst = %i", bFirst);
    // Calls into the view can lead back here while a search is still running.
    if (m_bSearching)
        return;
    const CLifeGuard guard(this);
    const CWaitCursor wait;
    m_bSearching = TRUE;
    m_bTyped = m_bSuggestionPending = FALSE;
    m_tracked.reset();
    m_lstSuggestions.RemoveAllSuggestions();
    const BOOL bFound = FindWordToShow(guard);
    // The dialog may be gone, so not even m_bSearching may be reset here.
    if (!guard.IsAlive())
        return;
    if (!bFound)
        return OnDone(FALSE);

    m_pView->GetLLEDocument().GetObjectsFromRange(m_rngWord, m_objBegin, m_objEnd);
    Proofing().GetSuggestions(m_rngWord, m_arrSuggestions);
    // SelectNewWord and ReadContext read the text direction and positions through the view's
    // selection, so the word must be selected first.
    m_pView->SetSelection(m_objBegin, m_objEnd, TRUE);
    if (!guard.IsAlive())
        return;
    if (bFirst) {
        SetFocus();
        SetResume(FALSE);
        m_nTotalSuspects = Proofing().GetSuspectWordCount();
    }
    SelectNewWord();
    // Cleared after SelectNewWord, because selecting the first suggestion there notifies
    // OnSuggestionItemChanged. Were the flag down already, that handler would put the suggestion
    // into the line at once instead of leaving it pending.
    m_bSearching = FALSE;
}

// Deals with the words that need no decision. Each call into the view may reach the host, which may end the
// dialog.
BOOL CProofDlg::FindWordToShow(const CLifeGuard& guard) {
    // Held in a local, since the member can't be read once the dialog has ended.
    CEditorView* const pView = m_pView;
    LLEProofing& proofing = Proofing();
    for (LLERange passed; guard.IsAlive();) {
        // The message is sent, not posted, so its handler has returned before the engine is asked
        // for a word.
        if (proofing.IsUpdateProofingRequired())
            pView->SendMessage(WM_IDLEUPDATECMDUI);
        // The search starts from position 0 on each round. It gets further because the words
        // before have been changed, accepted or ignored.
        if (!guard.IsAlive() || !proofing.FindFirstSuspectWord(0, m_strWord, m_rngWord) ||
            !proofing.GetSuspectWordInfo(m_rngWord, 0, m_rngWord, m_arrWordLetters, m_nWordKind))
            return FALSE;
        if (m_rngWord == passed) // the engine has refused to ignore it
            return FALSE;
        passed = m_rngWord;

        // Words of kinds outside the stop mask go straight to IgnoreSuspectWord below, without
        // being shown.
        if (m_nWordKind & pView->m_nProofStopMask) {
            ReadWordTexts();
            if (proofing.GetIgnoreAllList().Find(m_strWordStripped) < 0) {
                LLEString strReplacement;
                if (proofing.GetChangeAllList().Find(m_strWordStripped, strReplacement) < 0)
                    return TRUE;
                // A changed word counts as accepted; after a deletion the range would name the next word.
                if (pView->ChangeSuspectWord(passed, strReplacement, FALSE, FALSE)) {
                    // If the word at 5 to 9 is deleted, the next suspect word may come to stand at
                    // 5 to 9 too, and the test above would take it for a refusal and end the
                    // search.
                    if (strReplacement.IsEmpty())
                        passed = {};
                    continue;
                }
            }
        }
        // Also reached when the stored replacement was refused; the word is then ignored so that
        // the walk goes on.
        if (guard.IsAlive())
            pView->IgnoreSuspectWord(passed, FALSE);
    }
    return FALSE;
}

void CProofDlg::ReadWordTexts() {
    // The stripped text is copied before the unreadable letters get their display sign, so it
    // keeps the engine's own code for them. The ignore and change lists are searched with this
    // form.
    m_strWord = m_strWordStripped = GetLettersText(m_arrWordLetters);
    m_nRejected = LLEProofing::ReplaceRejectedChar(m_strWord, m_chRejected);
    LLEProofing::StripPunctuations(m_strWordStripped);

    // A copy, because m_arrWordLetters must keep its soft hyphens for later use.
    LLELetterArray letters = m_arrWordLetters;
    m_nSoftHyphens = LLEProofing::RemoveSoftHyphen(letters);
    m_strWordNoHyphen = m_strWordNoHyphenStripped = GetLettersText(letters);
    LLEProofing::StripPunctuations(m_strWordNoHyphenStripped);
    // This form is compared with what stands in the edit field, so it needs the same display sign
    // there.
    LLEProofing::ReplaceRejectedChar(m_strWordNoHyphen, m_chRejected);
}

// ---- showing ----

// The editor has the word selected already.
void CProofDlg::SelectNewWord() {
    TRACE_SCOPE("ProofDlg.SelectNewWord");
    const LLETextAttr* const pAttr = m_pView->GetSelection()->GetTextAttr();
    m_nTextDirection = pAttr ? pAttr->image : LLE_DIRECTION_HORIZONTAL;
    ShowKind();
    ReadContext();
    // Needs the line's bounds from ReadContext, and must run before the person can act, as
    // FollowShownWord fails without it.
    TrackShownWord();
    ShowContext();
    // ShowContext blocks the field's own change notice while it sets the text, so the buttons are
    // brought up to date by this call.
    OnUpdateChangeTo();
    ShowWordImage();

    AddSuggestions();
    m_bTyped = FALSE;
    // The first suggestion is selected but the line still shows the word as it is; ChangeAndGoOn
    // puts the suggestion in when the person presses Change without having typed.
    m_bSuggestionPending = m_lstSuggestions.GetItemCount() > 0 && !m_bResume;
    if (m_bSuggestionPending) {
        m_lstSuggestions.SetItemState(0, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
        m_lstSuggestions.EnsureVisible(0, FALSE);
        SetButtonStates(BUTTONS_PLAIN, BUTTONS_DEFAULT | BUTTONS_ENABLE);
    }
    ShowWindow(SW_SHOWNORMAL);
    if (!m_bResume)
        m_edtContext.SetFocus();
}

void CProofDlg::ShowKind() { SetDialogLabel(m_stcKind, KindOf(m_nWordKind).nIDLabel); }

// The lines on which the word stands, widened to whole words at both ends.
void CProofDlg::ReadContext() {
    const LLEDocument& document = m_pView->GetLLEDocument();
    const LLESelection& selection = *m_pView->GetSelection();
    const LLEMoveTo& moveTo = *m_pView->GetMoveTo();

    LLEObject begin = m_objBegin, end = m_objEnd;
    if (end.index > begin.index && end.side == LLE_BEFORE) { // else it could stand for the next line
        --end.index;
        end.side = LLE_AFTER;
    }
    moveTo.FirstChar(begin);
    moveTo.LastChar(end);
    // Kept as a fallback in case the widened start turns out not to lie before the end.
    const int nLineBegin = selection.GetTextPosition(begin);
    moveTo.BeginOfWord(begin, LLE_WORD_RECOGNISED);
    m_nContextBegin = selection.GetTextPosition(begin);
    const auto readUpToEnd = [&] {
        m_nContextEnd = std::max(selection.GetTextPosition(end), m_rngWord.end);
        if (m_nContextBegin >= m_nContextEnd)
            m_nContextBegin = nLineBegin;
        // Together with the maximum above, this makes the context contain the whole word, whatever
        // the moves have returned.
        m_nContextBegin = std::clamp(m_nContextBegin, 0, m_rngWord.start);
        document.GetPageLetters(m_nContextBegin, m_nContextEnd - m_nContextBegin, m_arrContextLetters);
    };
    readUpToEnd();
    const LLEString strLast = GetLLEString(m_arrContextLetters).Right(1);
    // A line that ends in a hyphen may break a word in two, so the context goes on to that word's
    // end.
    if (strLast == u"-" || strLast[0] == NOT_SIGN) {
        moveTo.EndOfWord(end, LLE_WORD_RECOGNISED);
        readUpToEnd();
    }

    int nLead = 0, nTrail = 0;
    StripWhiteSpaces(m_arrContextLetters, &nLead, &nTrail);
    // The bounds follow the stripped blanks, so that an index into m_strContext plus
    // m_nContextBegin is a text position. Edits of the line are carried to the document by that
    // sum.
    m_nContextBegin += nLead;
    m_nContextEnd -= nTrail;
    m_strContext = GetLLEString(m_arrContextLetters);
    LLEProofing::ReplaceRejectedChar(m_strContext, m_chRejected);
    // With the line at 40 and the word from 47 to 52, the word is 7 to 12 in the line.
    m_nWordStart = std::clamp(m_rngWord.start - m_nContextBegin, 0, m_strContext.GetLength());
    m_nWordEnd = std::clamp(m_rngWord.end - m_nContextBegin, m_nWordStart, m_strContext.GetLength());
}

void CProofDlg::TrackShownWord() {
    LLEDocument& document = m_pView->GetLLEDocument();
    const LLERange line{m_nContextBegin, m_nContextEnd};
    // The order matters: FollowShownWord reads the word as range 0 and the line as range 1.
    m_tracked.emplace(document, std::vector{m_rngWord, line});
    m_shownPage = OpenPageOf(document);
    m_strShown = TextWithNeighbours(document, line);
}

BOOL CProofDlg::IsShownPageOpen() const { return OpenPageOf(m_pView->GetLLEDocument()) == m_shownPage; }

// Returns FALSE when the word no longer stands in the line that is shown.
BOOL CProofDlg::FollowShownWord() {
    if (!m_tracked || !IsShownPageOpen())
        return FALSE;
    const LLERange line = (*m_tracked)[1];
    // An edit elsewhere on the page passes this test and just moves the ranges; one in the line or
    // right beside it does not.
    if (TextWithNeighbours(m_pView->GetLLEDocument(), line) != m_strShown)
        return FALSE;
    // If ten letters were inserted further up, the word goes from 47 to 57 and the line from 40 to
    // 50. m_nWordStart and m_nWordEnd count from the line's start and stay valid.
    m_rngWord = (*m_tracked)[0];
    m_nContextBegin = line.start;
    m_nContextEnd = line.end;
    return TRUE;
}

void CProofDlg::ShowContext() {
    const CScopedValue setting(m_bSettingContext, TRUE);
    m_edtContext.SetRedraw(FALSE);
    m_edtContext.SetText(m_strContext);
    Format(m_edtContext, 0, -1, CFM_LOOK, CFE_AUTOCOLOR | CFE_AUTOBACKCOLOR);
    // Must come before the highlights, since it resets the background of the whole word.
    FormatAsWord(m_nWordStart, m_nWordEnd);
    const COLORREF highlight = GetDrawnColor(m_pView->GetLLEDocument().GetGlobals().suspectCharColour);
    for (const int i : FindSuspectLetters())
        Format(m_edtContext, i, i + 1, CFM_BACKCOLOR, 0, highlight);
    // Soft hyphens are hidden rather than removed, so indexes into the field and into m_strContext
    // stay the same.
    if (!m_pView->HasProperty(LLE_PROPERTY_NONPRINTING))
        for (int i = 0; i < m_strContext.GetLength(); ++i)
            if (m_strContext[i] == NOT_SIGN)
                Format(m_edtContext, i, i + 1, CFM_HIDDEN, CFE_HIDDEN);
    m_edtContext.SetSel(m_nWordEnd, m_nWordEnd);
    // Otherwise undo in the field could bring back the line of the word before.
    m_edtContext.EmptyUndoBuffer();
    m_edtContext.SetRedraw(TRUE);
    m_edtContext.SendMessage(EM_SCROLLCARET);
    m_edtContext.Invalidate();
}

COLORREF CProofDlg::GetKindColor() const {
    return GetDrawnColor(m_pView->GetLLEDocument().GetGlobals().*KindOf(m_nWordKind).pColor);
}

// The colour is what tells the word from its line, so it must differ from the line's, if only invisibly.
void CProofDlg::FormatAsWord(int nStart, int nEnd) {
    const COLORREF plain = DefaultTextColor(m_edtContext);
    COLORREF color = KindOf(m_nWordKind).bColorsText ? GetKindColor() : plain;
    // Black text becomes RGB(0, 0, 1), which GetCorrectWord can tell from RGB(0, 0, 0). A blue of
    // 255 wraps to 0 and differs as well.
    if (color == plain)
        color = RGB(GetRValue(plain), GetGValue(plain), BYTE(GetBValue(plain) + 1));
    Format(m_edtContext, nStart, nEnd, CFM_LOOK, CFE_BOLD | CFE_AUTOBACKCOLOR, color);
}

// Returns indexes into the context.
std::vector<int> CProofDlg::FindSuspectLetters() const {
    std::vector<int> indexes;
    for (int i = m_nWordStart; i < m_nWordEnd; ++i) {
        const LLELetter& letter = m_arrContextLetters[i];
        // Letters without a place on the scan and blanks are left out, however doubtful.
        if (!IsRectEmpty(&letter.place) && letter.unit != u' ' &&
            letter.doubt() >= Proofing().GetSuspectCharThreshold())
            indexes.push_back(i);
    }
    return indexes;
}

void CProofDlg::ShowWordImage() {
    const auto horizontal = [this](int i) {
        CRect rect = m_arrContextLetters[i].place;
        LLEUtils::ORIGINALtoHORIZONTAL(m_nTextDirection, rect);
        return rect;
    };
    CRect rcWord;
    for (int i = m_nWordStart; i < m_nWordEnd; ++i)
        rcWord |= horizontal(i);
    std::vector<CRect> highlights;
    for (const int i : FindSuspectLetters()) {
        // As high as the whole word, not the letter: in a word from 100 to 130, a letter 210 to
        // 220 wide is marked from 100 to 130.
        RECT rect{horizontal(i).left, rcWord.top, horizontal(i).right, rcWord.bottom};
        LLEUtils::HORIZONTALtoORIGINAL(m_nTextDirection, rect);
        highlights.push_back(rect);
    }

    m_ipImage = GetActivePageImage(m_ipDocument);
    CArray<RECT, RECT&> rects;
    GetImageRect(m_arrWordLetters, rects);
    // A word broken over lines gets the second fragment. Its visibility must be set before
    // PlaceFragments, which divides the width by it; from a third line on, nothing is shown.
    m_pFragment2->ShowWindow(rects.GetSize() > 1 ? SW_SHOWNA : SW_HIDE);
    PlaceFragments(0);
    const COLORREF color = KindOf(m_nWordKind).bColorsImage ? GetKindColor() : 0;
    const COLORREF highlight = GetDrawnColor(m_pView->GetLLEDocument().GetGlobals().suspectCharColour);
    for (int i = 0; CImageFragment * pFragment : {m_pFragment, m_pFragment2}) {
        if (i < rects.GetSize() && !IsRectEmpty(&rects[i]))
            pFragment->SetImageFragment(m_ipImage, rects[i], highlights, color, highlight);
        else
            pFragment->ClearImageFragment();
        ++i;
    }
}

void CProofDlg::AddSuggestions() {
    m_lstSuggestions.RemoveAllSuggestions();
    for (const LLEString& strSuggestion : m_arrSuggestions)
        if (strSuggestion.CompareNoCase(m_strWordNoHyphen) != 0)
            m_lstSuggestions.AddSuggestion(strSuggestion);
    RefreshVoice();
}

// ---- the change-to text ----

// `pRange` receives its start and end in the edit field.
LLEString CProofDlg::GetCorrectWord(int* pRange, BOOL bRemoveNotSign) {
    // The word is the first run of coloured letters. To read the colours the caret has to walk
    // through the field, so the selection is saved and redrawing stopped meanwhile.
    const LLEString strLine = m_edtContext.GetText();
    const COLORREF plain = DefaultTextColor(m_edtContext);
    const auto isColored = [&](int i) {
        CHARFORMAT2 format{};
        m_edtContext.SetSel(i + 1, i + 1); // a caret has the format of the character before it
        m_edtContext.GetSelectionCharFormat(format);
        return format.crTextColor != plain;
    };
    CHARRANGE selection{};
    m_edtContext.GetSel(selection);
    m_edtContext.SetRedraw(FALSE);
    int nStart = 0;
    while (nStart < strLine.GetLength() && !isColored(nStart))
        ++nStart;
    int nEnd = nStart;
    while (nEnd < strLine.GetLength() && isColored(nEnd))
        ++nEnd;
    m_edtContext.SetSel(selection);
    m_edtContext.SetRedraw(TRUE);
    m_edtContext.Invalidate();

    // A word that was deleted and then typed anew has the colour of its neighbours.
    const CString strBefore = m_strContext.Left(m_nWordStart), strAfter = m_strContext.Mid(m_nWordEnd);
    if (nStart == nEnd) {
        // For "the qick fox" retyped as "the quick fox", both sides match and the word is 4 to 13
        // - 4 = 9. The end is compared from m_nWordStart on so that one blank can't serve both
        // sides: "the fox" has no word left, and the range is empty.
        const bool bOnlyWordDiffers = strLine.view().starts_with(strBefore.view()) &&
                                      strLine.Mid(m_nWordStart).view().ends_with(strAfter.view());
        nStart = bOnlyWordDiffers ? m_nWordStart : 0;
        nEnd = bOnlyWordDiffers ? strLine.GetLength() - strAfter.GetLength() : 0;
    }
    while (nStart < nEnd && strLine[nStart] == u' ')
        ++nStart;
    while (nStart < nEnd - 1 && strLine[nEnd - 1] == u' ')
        --nEnd;

    // The range is that of the field, soft hyphens included, so it can be longer than the text
    // returned.
    pRange[0] = nStart;
    pRange[1] = nEnd;
    LLEString strWord = strLine.Mid(nStart, nEnd - nStart);
    if (bRemoveNotSign && m_nSoftHyphens)
        strWord.Remove(NOT_SIGN);
    return strWord;
}

// Compares the field with the recognised word, not with the suggestions.
BOOL CProofDlg::SameSuggestion(BOOL bIgnorePunctuation) {
    int range[2];
    return GetCorrectWord(range, TRUE) ==
           (bIgnorePunctuation ? m_strWordNoHyphenStripped : m_strWordNoHyphen);
}

// ---- the end ----

void CProofDlg::OnPageDone() {
    // Another page may have been opened meanwhile; without this test that one would be marked as
    // done.
    if (m_tracked && !m_bResume && !IsShownPageOpen()) // the person speaks of the page of the shown word
        return SearchAnew();
    OnDone(FALSE);
}

void CProofDlg::OnDocumentDone() { OnDone(TRUE); }

void CProofDlg::OnDone(BOOL bDocument) {
    TRACE_SCOPE("ProofDlg.OnDone", "bDocument = %i", bDocument);
    const CLifeGuard guard(this);
    {
        const CWaitCursor wait;
        int nBegin = 0, nEnd = 0;
        m_pView->GetSelectionTextRange(nBegin, nEnd);
        // Drops the selection to its end, so the last word doesn't stay selected.
        m_pView->SetSelectionByTextPos(nEnd, nEnd, TRUE);
        if (!guard.IsAlive())
            return;
        Proofing().IgnoreAllSuspectWords();
        m_pView->RedrawWindow();
        ClearWord();
    }
    // Reset before the view is told, or a search started from there would return at once. Nothing
    // of the dialog is used after that call, as it may end it.
    m_bSearching = FALSE;
    m_pView->OnProofDone(bDocument ? PROOFDONE_DOCUMENT : PROOFDONE_PAGE);
}

void CProofDlg::ClearWord() {
    // With nothing tracked, FollowShownWord returns FALSE, so no action can reach a word that is
    // no longer shown.
    m_tracked.reset();
    const CScopedValue setting(m_bSettingContext, TRUE);
    m_edtContext.SetWindowText(u"");
    m_lstSuggestions.RemoveAllSuggestions();
    EnableControls(FALSE);
    m_pFragment->ClearImageFragment();
    m_pFragment2->ClearImageFragment();
    // Hidden before PlaceFragments, so that the first fragment takes the full width again.
    m_pFragment2->ShowWindow(SW_HIDE);
    PlaceFragments(0);
    m_ipImage = {};
    m_stcPagePreview.Invalidate();
    for (CButton* pButton :
         {&m_btnIgnore, &m_btnIgnoreAll, &m_btnAddToUserDict, &m_btnChange, &m_btnChangeAll})
        pButton->EnableWindow(FALSE);
}
