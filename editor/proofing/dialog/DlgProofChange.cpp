// What the person decides about the shown word, and how the edited line gets into the document.
#include "editor/proofing/dialog/DlgProof.h"

#include "editor/proofing/LetterTexts.h"
#include "editor/proofing/ResourceIds.h"
#include "editor/proofing/ToolHelpers.h"
#include "editor/proofing/TrackedRanges.h"
#include "editor/shell/EditorView.h"
#include "frame/control/Platform.h"
#include "frame/control/ScopedValue.h"
#include "frame/control/TraceScope.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/mfc/App.h"
#include "toolkit/diagnostics/FileManager.h"
#include "toolkit/engine/LLEProofing.h"
#include "toolkit/engine/LLESelection.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

using CHANGE = CProofDlg::CHANGE;

// `nOffset` is the text position at which `strSrc` stands.
void AppendChanges(const CString& strSrc, const CString& strDst, int nOffset, CArray<CHANGE>& arrChanges) {
    CArray<CHANGE> arrMore;
    CProofDlg::GetChanges(strSrc, strDst, arrMore);
    for (const CHANGE& change : arrMore)
        arrChanges.Add({change.nStart + nOffset, change.nEnd + nOffset, change.strText});
}

std::vector<LLERange> RangesOf(const CArray<CHANGE>& arrChanges) {
    std::vector<LLERange> ranges;
    for (const CHANGE& change : arrChanges)
        ranges.push_back({change.nStart, change.nEnd});
    return ranges;
}

int CountWords(const CString& strText) {
    int nWords = 0;
    for (int i = 0; i < strText.GetLength(); ++i)
        nWords += strText[i] != u' ' && (i == 0 || strText[i - 1] == u' ');
    return nWords;
}

CString WithoutBlanks(CString strText) {
    strText.Remove(u' ');
    return strText;
}

} // namespace

// ---- buttons ----

void CProofDlg::OnIgnore() {
    TRACE_SCOPE("ProofDlg.OnIgnore");
    if (m_bSearching)
        return;
    if (!m_bResume)
        return IgnoreAndGoOn(FALSE);
    SetResume(FALSE);
    LLESelection& selection = *m_pView->GetSelection();
    LLEObject begin, end;
    if (selection.GetRangeInOrder(begin, end) && begin == m_objBegin && end == m_objEnd)
        selection.SetRange(begin, begin);
    UpdateUserDictName();
    SearchAnew();
}

void CProofDlg::OnIgnoreAll() {
    TRACE_SCOPE("ProofDlg.OnIgnoreAll");
    if (!m_bSearching)
        IgnoreAndGoOn(TRUE);
}

void CProofDlg::IgnoreAndGoOn(BOOL bAll) {
    if (!FollowShownWord())
        return SearchAnew();
    const CLifeGuard guard(this), viewGuard(m_pView);
    // In a group it is an undo step of its own; the engine would join it with the ignores before it.
    CHLEView::CUndoGroup undo(m_pView, bAll ? LLC_IGNOREALL : LLC_IGNOREWORD);
    m_pView->AcceptSuspectWord(m_rngWord, bAll);
    undo.End();
    if (guard.IsAlive())
        SearchForNextWord(FALSE);
}

void CProofDlg::OnChange() {
    TRACE_SCOPE("ProofDlg.OnChange");
    ChangeAndGoOn(FALSE);
}

void CProofDlg::OnChangeAll() {
    TRACE_SCOPE("ProofDlg.OnChangeAll");
    ChangeAndGoOn(TRUE);
}

void CProofDlg::ChangeAndGoOn(BOOL bAll) {
    if (m_bSearching || m_bResume)
        return;
    if (!FollowShownWord())
        return SearchAnew();
    const CLifeGuard guard(this), viewGuard(m_pView);
    if (m_bSuggestionPending)
        ChangeToSuggestion();
    DoChange(bAll);
    if (guard.IsAlive())
        SearchForNextWord(FALSE);
}

// ---- suggestions and typing ----

void CProofDlg::OnSuggestionItemChanged(NMHDR*, LRESULT* pResult) {
    *pResult = 0;
    if (m_bSearching)
        return;
    m_bSuggestionPending = FALSE;
    ChangeToSuggestion();
}

// A click on the suggestion that is selected already changes no item.
void CProofDlg::OnSuggestionClick(NMHDR* pNMHDR, LRESULT* pResult) {
    *pResult = 0;
    int range[2];
    if (LLEString strSuggestion;
        GetSelectedSuggestion(strSuggestion) && GetCorrectWord(range, FALSE) != strSuggestion)
        OnSuggestionItemChanged(pNMHDR, pResult);
}

void CProofDlg::OnSuggestionDblclk(NMHDR* pNMHDR, LRESULT* pResult) {
    OnSuggestionItemChanged(pNMHDR, pResult);
    if (LLEString strSuggestion; GetSelectedSuggestion(strSuggestion))
        OnChange();
}

void CProofDlg::OnUpdateChangeTo() {
    if (m_bSettingContext)
        return;
    KeepOneLine();
    m_bTyped = m_bTyped || IsTypedCorrection();
    m_bSuggestionPending = FALSE;
    UpdateButtons();
}

// The field stands for a line of the page. Line breaks and tabs come with a text that was copied elsewhere.
void CProofDlg::KeepOneLine() {
    constexpr LPCWSTR BREAKS = u"\t\v\f\r\n";
    const CScopedValue setting(m_bSettingContext, TRUE);
    for (LLEString strLine; (strLine = m_edtContext.GetText()).FindOneOf(BREAKS) >= 0;) {
        const int nStart = strLine.FindOneOf(BREAKS);
        const int nEnd = nStart + strLine.Mid(nStart).SpanIncluding(BREAKS).GetLength();
        const CString strAfter = strLine.Mid(nEnd);
        const bool bNeedsBlank =
            nStart > 0 && strLine[nStart - 1] != u' ' && !strAfter.IsEmpty() && strAfter[0] != u' ';
        CHARRANGE caret{};
        m_edtContext.GetSel(caret);
        m_edtContext.SetSel(nStart, nEnd);
        m_edtContext.ReplaceSel(bNeedsBlank ? u" " : u"");
        const int nCaret = std::max(caret.cpMax - (nEnd - nStart) + bNeedsBlank, nStart);
        m_edtContext.SetSel(nCaret, nCaret);
    }
}

void CProofDlg::UpdateButtons() {
    if (m_edtContext.GetText() == m_strContext)
        SetButtonStates(BUTTONS_DEFAULT | BUTTONS_ENABLE, BUTTONS_PLAIN | BUTTONS_DISABLE);
    else
        SetButtonStates(BUTTONS_PLAIN | BUTTONS_ENABLE, BUTTONS_DEFAULT | BUTTONS_ENABLE);
}

BOOL CProofDlg::GetSelectedSuggestion(LLEString& strSuggestion) {
    strSuggestion = m_lstSuggestions.GetCurrSuggestion();
    return !strSuggestion.IsEmpty();
}

BOOL CProofDlg::IsTypedCorrection() {
    int range[2];
    const LLEString strChangeTo = GetCorrectWord(range, TRUE);
    LLEString strSuggestion;
    return strChangeTo != m_strWordNoHyphen &&
           (!GetSelectedSuggestion(strSuggestion) || strChangeTo != strSuggestion);
}

void CProofDlg::ChangeToSuggestion() {
    if (m_bResume)
        return;
    LLEString strSuggestion;
    if (!GetSelectedSuggestion(strSuggestion)) // what the person has typed can still be applied
        return UpdateButtons();
    int range[2];
    GetCorrectWord(range, FALSE);
    if (range[0] == range[1])
        return;
    m_bTyped = FALSE;
    m_edtContext.SetSel(range[0], range[1]);
    m_edtContext.ReplaceSel(strSuggestion);
    const int nEnd = range[0] + strSuggestion.GetLength();
    FormatAsWord(range[0], nEnd);
    m_edtContext.SetSel(nEnd, nEnd);
}

// ---- changing the document ----

void CProofDlg::DoChange(BOOL bChangeAll) {
    TRACE_SCOPE("ProofDlg.DoChange", "bChangeAll = %i", bChangeAll);
    const LLEString strLine = m_edtContext.GetText();
    int range[2];
    const LLEString strWord = GetCorrectWord(range, TRUE);
    const CString strBefore = strLine.Left(range[0]), strAfter = strLine.Mid(range[1]);
    const CString strSides = strBefore + strAfter,
                  strFormerSides = m_strContext.Left(m_nWordStart) + m_strContext.Mid(m_nWordEnd);
    // Typed over together with a neighbour, the word can't be told from it. Equal words then stay.
    const int nWords = CountWords(strSides), nFormerWords = CountWords(strFormerSides);
    if (strWord.IsEmpty() ? WithoutBlanks(strSides) != WithoutBlanks(strFormerSides) : nWords != nFormerWords)
        bChangeAll = FALSE;
    const CHLEView::CUndoGroup undo(m_pView, bChangeAll ? LLC_CHANGEALL : LLC_CHANGEWORD);
    if (strWord.IsEmpty())
        DeleteWord(strLine, bChangeAll);
    else if (nWords < nFormerWords)
        RetypeLine(strLine);
    else
        ReplaceWord(strWord, strBefore, strAfter, bChangeAll);
}

// `strBefore` and `strAfter` are the two sides of the line as the person has left them.
void CProofDlg::ReplaceWord(const LLEString& strWord, const CString& strBefore, const CString& strAfter,
                            BOOL bAll) {
    const CLifeGuard guard(this);
    CArray<CHANGE> arrChanges;
    AppendChanges(m_strContext.Left(m_nWordStart), strBefore, m_nContextBegin, arrChanges);
    AppendChanges(m_strContext.Mid(m_nWordEnd), strAfter, m_nContextBegin + m_nWordEnd, arrChanges);
    if (!DoChangesInEditor(arrChanges) || !guard.IsAlive())
        return;
    if (strWord == m_strWord && !m_nSoftHyphens) {
        if (arrChanges.IsEmpty())
            m_pView->AcceptSuspectWord(m_rngWord, FALSE);
        return;
    }

    // The edits have moved the word, and may have joined it with its neighbours. The engine replaces all
    // that stands between white space, so the joined parts go along.
    const int nStart = m_nContextBegin + strBefore.GetLength(), nEnd = nStart + m_rngWord.length();
    const int nJoinedBefore = strBefore.GetLength() - strBefore.ReverseFind(u' ') - 1;
    const int nJoinedAfter = strAfter.SpanExcluding(u" ").GetLength();
    const LLEDocument& document = m_pView->GetLLEDocument();
    LLEString strWhole = document.GetPageText(nStart - nJoinedBefore, nJoinedBefore) +
                         WithUnreadableLetters(strWord) + document.GetPageText(nEnd, nJoinedAfter);
    LLEProofing::RemoveSoftHyphen(strWhole);
    m_pView->ChangeSuspectWord({nStart - nJoinedBefore, nEnd + nJoinedAfter}, strWhole, m_bSkillgraft, bAll);
}

// The line shows a sign for each unreadable letter. Where the person has left that sign alone, the letter
// stays as it is, and keeps its place on the scan.
LLEString CProofDlg::WithUnreadableLetters(LLEString strWord) const {
    if (!m_nRejected)
        return strWord;
    LLELetterArray letters = m_arrWordLetters;
    LLEProofing::RemoveSoftHyphen(letters);
    int nIndex = 0, nInWord = 0; // the next letter of the shown word, and its counterpart
    const auto passEqual = [&](int nEnd) {
        for (; nIndex < nEnd; ++nIndex, ++nInWord)
            if (letters[nIndex].unit == LLE_REJECTED)
                strWord.SetAt(nInWord, LLE_REJECTED);
    };
    for (const TEXTDIFFERENCE& difference : AlignTexts(m_strWordNoHyphen, strWord)) {
        passEqual(difference.nStart);
        nIndex += difference.nCount;
        nInWord += difference.nOtherCount;
    }
    passEqual(m_strWordNoHyphen.GetLength());
    return strWord;
}

// Letter by letter, so that what the neighbours have, such as a mark for redaction, stays with them.
void CProofDlg::RetypeLine(const CString& strLine) {
    const CLifeGuard guard(this);
    CArray<CHANGE> arrChanges;
    AppendChanges(m_strContext, strLine, m_nContextBegin, arrChanges);
    const CTrackedRanges word(m_pView->GetLLEDocument(), {m_rngWord}),
        retyped(m_pView->GetLLEDocument(), RangesOf(arrChanges));
    if (!DoChangesInEditor(arrChanges) || !guard.IsAlive())
        return;
    for (INT_PTR i = 0; i < arrChanges.GetSize(); ++i)
        m_pView->IgnoreSuspectWord(retyped[size_t(i)], FALSE);
    m_pView->AcceptSuspectWord(word[0], FALSE);
}

// `strLine` is the edited line, which no longer has the word.
void CProofDlg::DeleteWord(const CString& strLine, BOOL bAll) {
    const CLifeGuard guard(this);
    CArray<CHANGE> arrChanges;
    AppendChanges(m_strContext.Left(m_nWordStart) + m_strContext.Mid(m_nWordEnd), strLine, m_nContextBegin,
                  arrChanges);
    // Equal words may go too and move the line: the engine tracks the places, as they are with the word.
    for (CHANGE& change : arrChanges)
        for (int* pPosition : {&change.nStart, &change.nEnd})
            if (*pPosition > m_rngWord.start)
                *pPosition += m_rngWord.length();
    {
        const CTrackedRanges ranges(m_pView->GetLLEDocument(), RangesOf(arrChanges));
        if (!m_pView->ChangeSuspectWord(m_rngWord, u"", FALSE, bAll) || !guard.IsAlive())
            return;
        for (size_t i = 0; CHANGE & change : arrChanges) {
            change.nStart = ranges[i].start;
            change.nEnd = ranges[i++].end;
        }
    }
    DoChangesInEditor(arrChanges);
}

void CProofDlg::GetChanges(LPCWSTR pszSrc, LPCWSTR pszDst, CArray<CHANGE>& arrChanges) {
    TRACE_MESSAGE(Detail, "ProofDlg.GetChanges: <Src = ", pszSrc, "> <Dst = ", pszDst, ">");
    arrChanges.RemoveAll();
    const CString strDst = pszDst;
    for (const TEXTDIFFERENCE& difference : AlignTexts(pszSrc, strDst))
        arrChanges.Add({difference.nStart, difference.nStart + difference.nCount,
                        strDst.Mid(difference.nOtherStart, difference.nOtherCount)});
}

// The changes are in text positions and in order. Returns FALSE when the engine has refused one.
BOOL CProofDlg::DoChangesInEditor(const CArray<CHANGE>& arrChanges) {
    if (arrChanges.IsEmpty())
        return TRUE;
    const CWaitCursor wait;
    CEditorView& view = *m_pView;
    LLEDocument& document = view.GetLLEDocument();
    const CTrackedRanges selected(document, {GetSelectedRange(view)});
    CHLEView::CUndoGroup undo(&view, LLC_PROOF);
    BOOL bDone = undo.IsOpen();
    // From the last to the first, so that none moves those still to come.
    for (INT_PTR i = arrChanges.GetUpperBound(); bDone && i >= 0; --i) {
        const CHANGE& change = arrChanges[i];
        const LLEObject begin = view.GetSelection()->GetLLEObject(change.nStart);
        bDone = view.DoCommand(LLC_PROOF, &begin, change.nEnd - change.nStart, change.strText.GetString(),
                               change.strText.GetLength());
    }
    undo.End();
    if (LLEObject begin, end; document.GetObjectsFromRange(selected[0], begin, end))
        view.GetSelection()->SetRange(begin, end);
    view.RedrawInvalidRect(TRUE);
    view.RefreshView();
    return bDone;
}

// ---- the user dictionary ----

void CProofDlg::OnAddToUserDict() {
    TRACE_SCOPE("ProofDlg.OnAddToUserDict");
    if (m_bSearching)
        return;
    if (!FollowShownWord())
        return SearchAnew();
    int range[2];
    const LLEString strAdd =
        m_bTyped ? StripPunctuations(GetCorrectWord(range, TRUE)) : m_strWordNoHyphenStripped;
    TRACE_CHECK(!strAdd.IsEmpty());
    const CLifeGuard guard(this), viewGuard(m_pView);
    const BOOL bAdded = AddWord(strAdd);
    if (!guard.IsAlive())
        return;
    if (bAdded)
        SearchForNextWord(FALSE);
    else if (m_pView->IsUserDictionaryAvailable())
        HLEMessageBoxID(IDS_PROOF_CANNOT_ADD, MB_ICONEXCLAMATION, UINT(-1));
}

BOOL CProofDlg::AddWord(const LLEString& strAdd) {
    const CLifeGuard guard(this);
    const CHLEView::CUndoGroup undo(m_pView, LLC_ADDWORD, LLE_GROUP_KEEPS_ACTION);
    if (!undo.IsOpen() || !m_pView->AddToUserDictionary(strAdd) || !guard.IsAlive())
        return FALSE;
    UpdateUserDictName(); // the host may just have supplied the dictionary, and edited the page
    if (!FollowShownWord())
        return TRUE;
    if (m_edtContext.GetText() == m_strContext)
        m_pView->AcceptSuspectWord(m_rngWord, FALSE);
    else
        DoChange(FALSE);
    if (!guard.IsAlive())
        return FALSE;
    m_pView->DoCommand(LLC_WORDADDED, strAdd.GetString());
    if (!m_bTyped && m_strWordStripped != strAdd)
        m_pView->DoCommand(LLC_WORDADDED, m_strWordStripped.GetString());
    return TRUE;
}

void CProofDlg::UpdateUserDictName() {
    const LLEString strPath = Proofing().GetUserDictionary();
    CString strName = ground::splitPath(strPath.view()).name;
    if (!strPath.IsEmpty() && CFMUtil::IsItCompoundStream(strPath))
        strName = HLELoadString(IDS_PROOF_EMBEDDED);
    else if (strName.IsEmpty())
        strName = HLELoadString(IDS_PROOF_NO_DICTIONARY);
    m_stcUserDict.SetWindowText(strName);
}
