// Hands the dictionaries and languages of a set of kernel settings to the engine's proofing, and stores the
// words that the person adds.
#include "editor/shell/EditorView.h"

#include "editor/dialogs/LanguageNames.h"
#include "editor/proofing/ResourceIds.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/mfc/App.h"
#include "toolkit/kernel/Characters.h"
#include "toolkit/kernel/Dictionaries.h"

#include <algorithm>
#include <map>

// Carries a set of kernel settings over into the engine's proofing. For each kind of dictionary,
// an overload that takes a settings identifier asks the kernel for names or codes and passes them
// to an overload that takes the values, which hands them to the engine and reports to NoteFileRead
// whether they could be read. A new word takes a longer way: AddToUserDictionary runs an engine
// command, and the engine calls OnAddToUserDictionary, which changes the kernel's dictionary,
// writes the file and has the engine load it again.
constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

// Nothing when the kernel fails.
std::optional<CString> UserDictionaryOf(int nSID) {
    WCHAR szFile[KERNEL_PATH_ROOM] = {};
    // A success with an empty name is a result of its own: callers see an empty string, not
    // nullopt.
    if (KernelGetUserDictionaryName(nSID, szFile, KERNEL_PATH_ROOM, nullptr, 0) != 0)
        return std::nullopt;
    return szFile;
}

// Punctuation counts only at the two ends, so "word." is refused while a mark inside the word
// passes; a space is refused anywhere.
bool IsDictionaryWord(std::u16string_view word) {
    return !word.empty() && !ChrUIsPunct(word.front()) && !ChrUIsPunct(word.back()) &&
           std::ranges::none_of(word, ChrUIsSpace);
}

// By file and word: how many steps, in all documents, have added a word that the dictionary lacked before
// them. Undoing the last one takes it out; a word that was there before, or that another program has added,
// stays.
std::map<std::pair<CString, CString>, int> addedWords;

} // namespace

int CEditorView::GetSID() {
    // While the proofing settings are saved, a working set stands in for them and takes precedence
    // over the workflow's property.
    if (m_proofingSettings.IsSaved())
        return m_proofingSettings.GetWorkingSID();
    return m_wfHelper.GetProperty(HM::PROP_SETTINGSID).value_or(kGetSID());
}

void CEditorView::UpdateProofingSettings() {
    TRACE_SCOPE("EditorView.UpdateProofingSettings");
    const int nSID = GetSID();
    SetUserDictionary(nSID);
    SetProfDictionary(nSID);
    SetLangDictionary(nSID);
    SetTrainingFile(nSID, FALSE);
}

void CEditorView::SetSuspectCharThreshold(int nThreshold) {
    const CWaitCursor wait;
    GetProofing()->SetSuspectCharThreshold(nThreshold);
    RefreshAfterChange();
    UpdateStatistics();
}

// ---- files that can't be read ----

// Files are read inside the framework's events, where no message box may open, so the notice is posted.
void CEditorView::NoteFileRead(UINT nIDFailure, const CString& strFile, bool bRead) {
    if (m_unreadableFiles.Note(nIDFailure, strFile, bRead) && m_hWnd)
        PostMessage(WM_UNREADABLEFILE);
}

LRESULT CEditorView::OnUnreadableFile(WPARAM, LPARAM) {
    if (const auto notice = m_unreadableFiles.TakeNotice())
        ShowEditorMessage(notice->nIDText, MB_ICONEXCLAMATION, notice->strFile, m_wfHelper.GetOleWindow());
    return 0;
}

// ---- languages ----

void CEditorView::SetLangDictionary(int nSID) {
    tagLANGUAGES language = LANGUAGE_NONE;
    if (KernelGetLanguage(nSID, &language) != 0)
        return;
    // LANGUAGE_SEVERAL is only a marker, so the codes are then fetched one by one; LANGUAGE_NONE
    // becomes an empty list.
    if (language != LANGUAGE_SEVERAL)
        return SetLangDictionary(&language, language == LANGUAGE_NONE ? 0 : 1);
    CLanguageSet languages;
    for (const int nCode : KernelLanguagesOf(nSID))
        languages.set(size_t(nCode));
    SetLangDictionarySet(languages);
}

void CEditorView::SetLangDictionary(const tagLANGUAGES* pLanguages, UINT nCount) {
    const bool bRead = GetProofing()->SetDefaultLanguages(pLanguages, int(nCount));
    CString strNames;
    // The names serve only the failure notice, so the loop doesn't run after a success.
    for (UINT i = 0; i < nCount && !bRead; ++i)
        strNames += (i > 0 ? u", " : u"") + GetLanguageName(pLanguages[i]);
    NoteFileRead(IDS_UNREADABLE_LANGDICTIONARY, strNames, bRead);
}

CLanguageSet CEditorView::GetLangDictionarySet() {
    CLanguageSet languages;
    // Codes that don't fit into the set are left out.
    for (const tagLANGUAGES language : GetProofing()->GetDefaultLanguages())
        if (size_t(language) < languages.size())
            languages.set(size_t(language));
    return languages;
}

void CEditorView::SetLangDictionarySet(const CLanguageSet& languages) {
    std::vector<tagLANGUAGES> codes;
    for (size_t nCode = 0; nCode < languages.size(); ++nCode)
        if (languages[nCode])
            codes.push_back(tagLANGUAGES(nCode));
    SetLangDictionary(codes.data(), UINT(codes.size()));
}

// ---- professional dictionaries ----

void CEditorView::SetProfDictionary(int nSID) {
    // The first call only fetches the count. Names "A" and "B" become "A;B;". If the kernel fails,
    // the list stays empty and is still passed on, which drops the professional dictionaries in
    // use.
    int nCount = 0;
    KernelGetProfDictionaries(nSID, nullptr, nCount);
    const auto names = std::make_unique<KernelDictionaryName[]>(size_t(std::max(nCount, 0)));
    CString strNames;
    if (nCount > 0 && KernelGetProfDictionaries(nSID, names.get(), nCount) == 0)
        for (size_t nName = 0; nName < size_t(nCount); ++nName)
            strNames += CString(names[nName]) + u";";
    SetProfDictionary(strNames);
}

void CEditorView::SetProfDictionary(LPCWSTR pszDictionaries) {
    const CString strNames = pszDictionaries ? pszDictionaries : u"";
    // The lists are compared as text without regard to case, so the same names in another order
    // are loaded again.
    if (strNames.CompareNoCase(GetProofing()->GetVerticalDictionaries()) != 0)
        NoteFileRead(IDS_UNREADABLE_PROFDICTIONARY, CString(strNames).TrimRight(u";"),
                     GetProofing()->SetVerticalDictionaries(strNames));
}

// ---- the user dictionary ----

void CEditorView::SetUserDictionary(int nSID) {
    // When the kernel fails, the engine keeps the dictionary it has.
    if (const auto file = UserDictionaryOf(nSID))
        SetUserDictionary(*file);
}

void CEditorView::SetUserDictionary(LPCWSTR pszFile) {
    // There is no test for an unchanged name: OnAddToUserDictionary passes the same file again
    // after rewriting it.
    NoteFileRead(IDS_UNREADABLE_USERDICTIONARY, pszFile, GetProofing()->SetUserDictionary(pszFile));
}

BOOL CEditorView::IsUserDictionaryAvailable() { return !UserDictionaryOf(GetSID()).value_or(u"").IsEmpty(); }

BOOL CEditorView::IsAddToUserDictionaryEnabled() {
    return IsUserDictionaryAvailable() || SendMessage(MSG_ISADDTOUSERDICTENABLED);
}

// Without one, the host gets the chance to supply it.
bool CEditorView::RequireUserDictionary() {
    if (!IsUserDictionaryAvailable())
        SendMessage(MSG_USERDICTREQUIRED);
    // The host's handler may have destroyed the window, so that is tested before the settings are
    // read again.
    return m_hWnd && IsUserDictionaryAvailable();
}

BOOL CEditorView::AddToUserDictionary(LPCWSTR pszWord) {
    TRACE_SCOPE("EditorView.AddToUserDictionary");
    const CLifeGuard guard(this);
    return trace.LogReturn(RequireUserDictionary() &&
                           DoCommand(LLC_ADDWORD, pszWord, &OnAddToUserDictionary, static_cast<void*>(this)));
}

void CEditorView::OnWordNotAdded() {
    if (IsUserDictionaryAvailable()) // otherwise the host was asked for one, and gave none
        ShowEditorMessage(IDS_PROOF_CANNOT_ADD, MB_ICONEXCLAMATION);
}

// The engine's callback. Undo calls it with `bAdd` clear.
BOOL CEditorView::OnAddToUserDictionary(BOOL bAdd, LPCWSTR pszWord, void* pView) {
    CEditorView* const pThis = static_cast<CEditorView*>(pView);
    // Undo can come long after the word was added, so the dictionary is required anew.
    if (!pThis || !pThis->RequireUserDictionary())
        return FALSE;
    const int nSID = pThis->GetSID();
    TRACE_MESSAGE(Detail, "EditorView.OnAddToUserDictionary: Check the current user dictionary");
    const CString strFile = UserDictionaryOf(nSID).value_or(u"");
    TRACE_MESSAGE(Detail, "EditorView.OnAddToUserDictionary: Check the word");
    if (!pszWord || !IsDictionaryWord(pszWord))
        return FALSE;
    int& nSteps = addedWords[{strFile, pszWord}];
    // With a count of 2, the first undo lowers it to 1 and leaves the word in; the second reaches
    // 0 and goes on to remove it. A count of 0 means that no step added the word, so it stays.
    if (!bAdd && (nSteps == 0 || --nSteps > 0))
        return TRUE;
    TRACE_MESSAGE(Detail, "EditorView.OnAddToUserDictionary: Add word to the current user dictionary");
    if (KernelOpenUserDictionary(nSID) != 0)
        return FALSE;
    const int nResult = bAdd ? KernelAddWord(nSID, 0, pszWord, 0) : KernelRemoveWord(nSID, 0, pszWord, 0);
    // A word already known when adding, or already absent when removing, is no failure, as the
    // dictionary is then as wanted.
    const bool bStored = (nResult == 0 || nResult == (bAdd ? KERNEL_WORD_KNOWN : KERNEL_WORD_ABSENT)) &&
                         KernelWriteUserDictionary(nSID, strFile, 1) == 0;
    // A known word with a count of 0 was there before, so it isn't counted and undo will leave it
    // alone.
    if (bStored && bAdd && (nResult == 0 || nSteps > 0))
        ++nSteps;
    if (bStored)
        pThis->SetUserDictionary(strFile);
    KernelCloseUserDictionary(nSID);
    return bStored;
}
