// Suspect words: changing and ignoring them, and the commands of the menu of suggestions.
#include "editor/view/CommandIds.h"
#include "editor/view/HLEView.h"
#include "platform/mfc/App.h"
#include "toolkit/engine/LLEProofing.h"
#include "toolkit/kernel/Characters.h"

namespace {

// Without the hyphen of a line end, and without the signs around it.
CString GetBareWord(const LLELetterArray& letters) {
    // Letters flagged LETTER_HYPHEN are left out wherever they stand, then signs are cut from both
    // ends: (exam-ple), with a flagged hyphen becomes example. A sign inside, as in don't, stays,
    // and a word of nothing but signs ends up empty.
    std::u16string word;
    for (int i = 0; i < letters.GetSize(); ++i)
        if (!(letters[i].flags & LETTER_HYPHEN))
            word += letters[i].unit;
    const auto isSign = [](WCHAR unit) { return ChrUIsPunct(unit) || ChrUIsMisc(unit); };
    while (!word.empty() && isSign(word.back()))
        word.pop_back();
    while (!word.empty() && isSign(word.front()))
        word.erase(0, 1);
    return CString(word);
}

} // namespace

BOOL CHLEView::IgnoreSuspectWord(LLERange range, BOOL bAll) {
    if (!Guarded(HLE_PROCESS_EDIT, [&] { return GetProofing()->IgnoreSuspectWord(range, bAll); }))
        return FALSE;
    CheckSuspectWordCount();
    RefreshAfterChange();
    return TRUE;
}

BOOL CHLEView::AcceptSuspectWord(LLERange range, BOOL bAll) {
    // IgnoreSuspectWord refreshes the view, which may be destroyed meanwhile; the guard tells
    // before a member is used again.
    const CLifeGuard guard(this);
    const BOOL bAccepted = IgnoreSuspectWord(range, bAll);
    if (bAccepted && guard.IsAlive())
        OnWordsAccepted();
    return bAccepted;
}

BOOL CHLEView::ChangeSuspectWord(LLERange range, LPCWSTR pszText, BOOL bTrain, BOOL bAll) {
    const CWaitCursor wait;
    // Zone validation doesn't train, whatever the caller asks for.
    bTrain = bTrain && !IsZoneValidationMode();
    if (!Guarded(HLE_PROCESS_EDIT,
                 [&] { return GetProofing()->ChangeSuspectWord(range, pszText, bTrain, bAll); }))
        return FALSE;
    CheckSuspectWordCount();
    RefreshAfterChange();
    return TRUE;
}

void CHLEView::OnRecheckPage() {
    const CWaitCursor wait;
    if (!Guarded(HLE_PROCESS_EDIT, [&] { return GetProofing()->RecheckPage(); }))
        return;
    CheckSuspectWordCount();
    RefreshAfterChange();
}

void CHLEView::OnSuggestionCommand(UINT nID) {
    const size_t nIndex = nID - ID_TEC_SUGGESTION_FIRST;
    // IDs up to ID_TEC_SUGGESTION_LAST are indexes into texts: with three texts, 0 to 2 pass and 3
    // is refused. The commands to ignore and to add must lie above that ID, or this test would
    // apply to them too.
    if (!m_suggestions || (nID <= ID_TEC_SUGGESTION_LAST && nIndex >= m_suggestions->texts.size()))
        return;
    // Taken out of the member, so the same menu can't act twice, and a page that closes meanwhile
    // doesn't take the texts away.
    const Suggestions suggestions = *std::exchange(m_suggestions, {});
    if (nID == ID_TEC_SUGGESTION_IGNORE)
        AcceptSuspectWord(suggestions.word, TRUE);
    else if (nID == ID_TEC_SUGGESTION_ADD)
        AddSuspectWordToDictionary(suggestions.word);
    else
        ChangeSuspectWord(suggestions.word, suggestions.texts[nIndex], IsSkillgraftEnabled(), FALSE);
}

void CHLEView::AddSuspectWordToDictionary(LLERange range) {
    LLELetterArray letters;
    if (DWORD dwKinds = 0; !GetProofing()->GetSuspectWordInfo(range, 0, range, letters, dwKinds))
        return;
    const CLifeGuard guard(this);
    CUndoGroup group(this, LLC_ADDWORD, LLE_GROUP_KEEPS_ACTION);
    if (!group.IsOpen())
        return;
    // The dictionary gets the bare word, while the range that is accepted keeps its signs. Both
    // happen inside the undo group.
    if (AddToUserDictionary(GetBareWord(letters))) {
        AcceptSuspectWord(range, TRUE);
    } else if (guard.IsAlive()) {
        group.End(); // the message lets others work
        OnWordNotAdded();
    }
}
