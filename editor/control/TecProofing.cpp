// Proofreading word by word. The proof bar does it through these same methods.
#include "editor/control/BitPairs.h"
#include "editor/control/Tec.h"
#include "editor/proofing/LetterTexts.h"
#include "editor/shell/EditorFrame.h"
#include "editor/shell/EditorView.h"
#include "editor/view/CommandIds.h"
#include "toolkit/engine/LLEProofing.h"
#include "toolkit/engine/LLESelection.h"
#include "toolkit/kernel/RecognitionSettings.h"

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

// `*pResult` need not be initialised. False without memory.
template <class Element>
bool MakeVector(VARTYPE type, size_t nCount, VARIANT* pResult, Element*& pElements) {
    // Emptied first, so the caller gets a valid VT_EMPTY variant even when the array can't be
    // made.
    VariantInit(pResult);
    // A vector has one dimension with lower bound 0, so host indices match C++ ones; nCount 0
    // gives an array without elements, not a failure.
    SAFEARRAY* const pArray = SafeArrayCreateVector(type, 0, ULONG(nCount));
    if (!pArray)
        return false;
    pResult->vt = VT_ARRAY | type;
    pResult->parray = pArray;
    // Written through pvData without locking, as nobody else holds the array yet. Element has to
    // fit the VARTYPE: LONG for VT_I4, BSTR for VT_BSTR.
    pElements = static_cast<Element*>(pArray->pvData);
    return true;
}

// As the host gets to see a word with unreadable letters.
LLEString WithRejectionChar(LLEString strWord, int nSID) {
    // The tilde stays in use when the kernel puts no other character here.
    WCHAR rejection = u'~';
    KernelGetRejectionChar(nSID, &rejection);
    LLEProofing::ReplaceRejectedChar(strWord, rejection);
    return strWord;
}

// Deals with a word that the person has chosen to ignore or to change everywhere. False for any other word,
// and when the editor refuses.
bool SettleListedWord(CEditorView& view, LLERange range, const LLELetterArray& letters) {
    LLEProofing& proofing = *view.GetProofing();
    LLEString strKey = GetLettersText(letters), strReplacement;
    // Both lists are searched with this stripped key, so punctuation around a word doesn't keep it
    // from being found.
    LLEProofing::StripPunctuations(strKey);
    // The ignore list is asked first: a word on both lists is ignored, not changed.
    if (proofing.GetIgnoreAllList().Find(strKey) >= 0)
        return view.IgnoreSuspectWord(range, FALSE);
    // Find also fills strReplacement, so it has to come before the change that uses it.
    return proofing.GetChangeAllList().Find(strKey, strReplacement) >= 0 &&
           view.ChangeSuspectWord(range, strReplacement, FALSE, FALSE);
}

} // namespace

// ---- the found word ----

void CTec::PROOFDATA::Clear() {
    TRACE_MESSAGE(Detail, "Tec::PROOFDATA.Clear.");
    strWord.Empty();
    range = {0, 0};
    letters.clear();
    suggestions.RemoveAll();
}

// KeepFoundWord gave the document the address of m_proof.range, and the same address takes it back
// here. Without a view only the stored data is cleared.
void CTec::ForgetFoundWord() {
    m_proof.Clear();
    if (m_pView)
        m_pView->GetLLEDocument().RemoveRange(&m_proof.range);
}

// Returns the word's kind.
LONG CTec::KeepFoundWord(LLERange range, const LLELetterArray& letters, DWORD dwKinds) {
    ForgetFoundWord(); // the host may have searched as well, on hearing of the selection
    // Kept with the rejection character in place; ProofChange compares the present text in that
    // same form.
    m_proof.strWord = WithRejectionChar(GetLettersText(letters), GetDocumentSID());
    m_proof.range = range;
    m_pView->GetProofing()->GetSuggestions(range, m_proof.suggestions);
    // The document gets the address of the member, not of the parameter, which is gone after this
    // call. ForgetFoundWord has to withdraw it.
    m_pView->GetLLEDocument().AddRange(&m_proof.range);

    // The first matching entry wins, so the order of proofKindBits decides which kind a word with
    // several gets.
    const auto* kind =
        std::ranges::find_if(proofKindBits, [&](const CBitPair& pair) { return dwKinds & pair.dwEngine; });
    // No match gives 0. Letter indices count from 0 and are gathered just for the two letter
    // kinds: a rejected letter at the start of a word gives index 0, while a word of another kind
    // gives none.
    const LONG lKind = kind != std::end(proofKindBits) ? kind->lHost : 0;
    for (LONG i = 0; i < letters.GetSize(); ++i)
        if ((lKind == TEC_PROOF_REJECTCHAR && letters[i].unit == LLE_REJECTED) ||
            (lKind == TEC_PROOF_SUSPECTCHAR && letters[i].doubt() >= m_lSuspectCharConfidenceThreshold))
            m_proof.letters.push_back(i);
    return lKind;
}

// Without a found word the host still gets S_OK, with an empty string and an empty array.
HRESULT CTec::ProofGetFoundWord(BSTR* Word, VARIANT* CharIndices) {
    TRACE_SCOPE("Tec.ProofGetFoundWord", "Word = 0x%x, CharIndices = 0x%x", Word, CharIndices);
    if (!Word || !CharIndices)
        return RefuseArgument(trace, E_POINTER);
    *Word = m_proof.strWord.AllocSysString();
    LONG* pIndices = nullptr;
    if (!MakeVector(VT_I4, m_proof.letters.size(), CharIndices, pIndices)) {
        TRACE_MESSAGE(Error, "Tec.ProofGetFoundWord: out of memory!");
        return trace.LogReturn(E_OUTOFMEMORY);
    }
    std::ranges::copy(m_proof.letters, pIndices);
    return trace.LogReturn(S_OK);
}

HRESULT CTec::ProofGetSuggestions(VARIANT* Suggestions) {
    TRACE_SCOPE("Tec.ProofGetSuggestions", "Suggestions = 0x%x", Suggestions);
    if (!Suggestions)
        return RefuseArgument(trace, E_POINTER);
    BSTR* pTexts = nullptr;
    if (!MakeVector(VT_BSTR, size_t(m_proof.suggestions.GetSize()), Suggestions, pTexts)) {
        TRACE_MESSAGE(Error, "Tec.ProofGetSuggestions: out of memory!");
        return trace.LogReturn(E_OUTOFMEMORY);
    }
    // The array owns these strings from now on; they are freed with it when the host clears the
    // variant.
    for (int i = 0; i < m_proof.suggestions.GetSize(); ++i)
        pTexts[i] = m_proof.suggestions[i].AllocSysString();
    return trace.LogReturn(S_OK);
}

// ---- finding and changing ----

void CTec::UpdateProofing() {
    // Sent, not posted, so the view has handled it before the caller goes on.
    if (m_pView && m_pView->GetProofing()->IsUpdateProofingRequired())
        m_pView->SendMessage(WM_IDLEUPDATECMDUI);
}

// Returns the kind of the word, 0 when there is none. A listed word that can't be settled, or that is still
// flagged afterwards, is reported like any other; so the search ends.
LONG CTec::FindFlaggedWord() {
    // No real place equals this, so the first word always gets its chance to be settled.
    std::pair<int, int> settled(-1, -1); // page and start of the last one
    for (;;) {
        // Repeated on each turn, because settling the previous word may have changed the text. The
        // view is tested after it, as the message has been handled by then.
        UpdateProofing();
        LLERange range;
        LLELetterArray letters;
        DWORD dwKinds = 0;
        if (!m_pView || !m_pView->ProofFindNext(ToEngineBits(proofKindBits, m_lProofStopOn), &range) ||
            !HasOpenPage() || !m_pView->GetProofing()->GetSuspectWordInfo(range, 0, range, letters, dwKinds))
            return 0;
        // The start alone won't do, as the same position can occur on two pages. When the search
        // comes back to the place just settled, the second visit reports the word instead of
        // settling it again.
        const std::pair place(m_pView->GetViewingPageIndex(), range.start);
        if (place == std::exchange(settled, place) || !SettleListedWord(*m_pView, range, letters))
            return HasOpenPage() ? KeepFoundWord(range, letters, dwKinds) : 0;
    }
}

HRESULT CTec::ProofFindNext(BSTR* Word, VARIANT* CharIndices, LONG* Result) {
    TRACE_SCOPE("Tec.ProofFindNext", "Word = 0x%x, CharIndices = 0x%x, Result = 0x%x", Word, CharIndices,
                Result);
    if (!Word || !CharIndices || !Result)
        return RefuseArgument(trace, E_POINTER);
    const CEditorCall call(*this);
    // Forgotten before the conditions are tested, so a search that finds nothing, or isn't
    // allowed, hands back an empty word and not the previous one.
    ForgetFoundWord();
    *Result = m_pView && m_lProofStopOn != 0 && m_pView->IsProofFindNextEnabled() ? FindFlaggedWord() : 0;
    return trace.LogReturn(ProofGetFoundWord(Word, CharIndices));
}

HRESULT CTec::ProofChange(BSTR ChangeTo, VARIANT_BOOL ChangeAll, VARIANT_BOOL* Result) {
    TRACE_SCOPE("Tec.ProofChange", "ChangeTo = %ws, ChangeAll = %i, Result = 0x%x", ChangeTo, ChangeAll,
                Result);
    if (!Result)
        return RefuseArgument(trace, E_POINTER);
    const CEditorCall call(*this);
    *Result = VARIANT_FALSE;
    // Selecting can make the host search again, which replaces or clears m_proof. That is why the
    // view and the word are tested once more below.
    if (m_pView && !m_proof.strWord.IsEmpty() && GetSelectionRange() != m_proof.range)
        m_pView->SetSelectionByTextPos(m_proof.range.start, m_proof.range.end, TRUE);
    if (!m_pView || m_proof.strWord.IsEmpty())
        return trace.LogReturn(S_OK);

    // Both sides carry the rejection character: a word kept as "c~t" still matches its selected
    // text, whose unreadable letter is replaced in the same way.
    if (WithRejectionChar(m_pView->GetSelection()->GetText(), GetDocumentSID()) !=
        m_proof.strWord) // edited since
        return trace.LogReturn(S_OK);
    // The kept word given back unchanged means it is right: it is accepted, and ChangeAll plays no
    // part. Any other text replaces it.
    const CString strChangeTo(ChangeTo);
    *Result = ToVariantBool(strChangeTo == m_proof.strWord
                                ? m_pView->AcceptSuspectWord(m_proof.range, FALSE)
                                : m_pView->ChangeSuspectWord(m_proof.range, strChangeTo,
                                                             m_bEnableSkillgraft == VARIANT_TRUE,
                                                             ChangeAll == VARIANT_TRUE));
    UpdateProofing();
    return trace.LogReturn(S_OK);
}

// ---- the proof bar and the dialog ----

HRESULT CTec::ProofGetChangeTo(BSTR* Word) {
    TRACE_SCOPE("Tec.ProofGetChangeTo", "Word = 0x%x", Word);
    if (!Word)
        return RefuseArgument(trace, E_POINTER);
    const CEditorCall call(*this);
    *Word = nullptr;
    // Word stays a null BSTR, which counts as an empty string, when there is no frame or the bar
    // has no text to give.
    if (LLEString strWord; m_pFrame && m_pFrame->GetProofBar().GetChangeToString(strWord)) {
        *Word = strWord.AllocSysString();
        TRACE_MESSAGE(Detail, "Tec.ProofGetChangeTo: <Word = ", strWord, ">");
    }
    return trace.LogReturn(S_OK);
}

HRESULT CTec::ProofSetChangeTo(BSTR Word) {
    TRACE_SCOPE("Tec.ProofSetChangeTo", "Word = %ws", Word);
    const CEditorCall call(*this);
    if (m_pFrame)
        m_pFrame->GetProofBar().SetChangeToString(CString(Word));
    PostUpdateCmdUI();
    return trace.LogReturn(S_OK);
}

HRESULT CTec::StartProofing(VARIANT_BOOL UseProofingDlg) {
    TRACE_SCOPE("Tec.StartProofing", "UseProofingDlg = %i", UseProofingDlg);
    const CEditorCall call(*this);
    // Anything but 0 asks for the dialog. That way doesn't ask whether a search is possible; the
    // bar's way does.
    if (m_pView && UseProofingDlg) {
        m_pView->SendMessage(WM_COMMAND, ID_TEC_PROOFREADDLG);
    } else if (m_pView && m_pView->IsProofFindNextEnabled()) {
        // The bar is shown before it is told to search, and the frame is tested only after that.
        put_ProofingBarVisible(VARIANT_TRUE);
        if (m_pFrame)
            m_pFrame->GetProofBar().OnFindNext();
        PostUpdateCmdUI();
    }
    return trace.LogReturn(S_OK);
}
