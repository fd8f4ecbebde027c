/*
 * Turns the calls a host makes about proofreading into calls on one Proofreader, and its optional
 * results into BOOLs and out parameters. Suspect words, marks and corrections are worked out
 * there, while this side checks arguments and converts strings. The sorted lists are kept here
 * too: the Proofreader looks words up in the ignore-all list that GetIgnoreAllList hands out, so
 * both sides work on the same data. A setting that changes the words or the threshold leads to a
 * new check of the open page.
 */
#include "toolkit/engine/LLEProofing.h"

#include "platform/core/Lasting.h"
#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/proofing/LetterTrust.h"
#include "toolkit/engine/proofing/Proofreader.h"
#include "toolkit/engine/proofing/Suggestions.h"
#include "toolkit/kernel/Characters.h"

#include <algorithm>

using namespace engine;

namespace {

// Soft hyphens are dropped from both stored and sought texts, so a word broken at the end of a
// line matches the same word in one piece.
LLEString keyOf(LPCWSTR text) {
    LLEString key = text;
    LLEProofing::RemoveSoftHyphen(key);
    return key;
}

// When nothing was found, word and range keep what the caller had in them.
BOOL report(const std::optional<PageWord>& found, LLEString& word, LLERange& range) {
    if (!found)
        return FALSE;
    // The letters are appended below, so whatever the string held must go first.
    word.Empty();
    for (const LLELetter& letter : found->letters)
        word += letter.unit;
    range = found->range;
    return TRUE;
}

// Only the start of the range counts, and the tree is not touched unless a page is open.
std::optional<PageWord> wordOfOpenPage(const Session& session, LLERange range) {
    return session.isPageOpen() ? wordAt(session.tree(), range.start) : std::nullopt;
}

} // namespace

// The closing 0 is part of the result, so an empty string gives a vector of one element.
std::vector<WCHAR> LLEString::GetInternalString() const {
    std::vector<WCHAR> codes;
    std::ranges::transform(view(), std::back_inserter(codes), U2I);
    codes.push_back(0);
    return codes;
}

// ---- the lists ----

int LLESortedStringArray::Find(LPCWSTR text) const {
    const LLEString key = keyOf(text);
    // lower_bound gives the first text not less than the key, which need not be equal: "cat"
    // sought in "bad", "dog" lands on 1, and only the comparison turns that into -1.
    const auto place = std::lower_bound(texts.begin(), texts.end(), key);
    return place != texts.end() && *place == key ? int(place - texts.begin()) : -1;
}

// A text that is already listed is not inserted again; its present index is returned.
int LLESortedStringArray::Add(LPCWSTR text) {
    const LLEString key = keyOf(text);
    if (Find(key) < 0)
        texts.insert(std::lower_bound(texts.begin(), texts.end(), key), key);
    return Find(key);
}

void LLESortedStringArray::Remove(LPCWSTR text) { std::erase(texts, keyOf(text)); }

// keys and replacements run in parallel, so an index in one is valid in the other. Without a
// match, replacement stays untouched.
int LLESortedStringPairArray::Find(LPCWSTR text, LLEString& replacement) const {
    const int index = keys.Find(text);
    if (index >= 0)
        replacement = replacements[size_t(index)];
    return index;
}

// Only a new key makes keys longer than replacements, and then a slot is opened at the same index.
// Adding "b" to "a", "c" gives index 1 and sizes 3 and 2, so the replacement of "c" moves to 2.
// For a known key the old replacement is overwritten.
int LLESortedStringPairArray::Add(LPCWSTR text, LPCWSTR replacement) {
    const int index = keys.Add(text);
    if (keys.GetSize() > std::ssize(replacements))
        replacements.emplace(replacements.begin() + index);
    replacements[size_t(index)] = replacement;
    return index;
}

// The index has to be found while the key is still there; afterwards the two lists could no longer
// be matched.
void LLESortedStringPairArray::Remove(LPCWSTR text) {
    if (const int index = keys.Find(text); index >= 0)
        replacements.erase(replacements.begin() + index);
    keys.Remove(text);
}

void LLESortedStringPairArray::RemoveAll() {
    keys.RemoveAll();
    replacements.clear();
}

// ---- suspect words ----

LLEProofing::LLEProofing(LLEDocument* document) : state(std::make_unique<Proofreader>(document->session())) {}
// Proofreader is a complete type here, which a unique_ptr needs in order to delete it.
LLEProofing::~LLEProofing() = default;

BOOL LLEProofing::IsUpdateProofingRequired() { return state->isUpdateRequired(); }
BOOL LLEProofing::UpdateProofing(BOOL full) { return state->update(full); }
BOOL LLEProofing::MarkNonDictionaryWords(LLERange range) { return state->markUnknownWords(range); }
BOOL LLEProofing::RecheckPage() { return state->recheck(); }

BOOL LLEProofing::FindFirstSuspectWord(int reserved, LLEString& word, LLERange& range) {
    return report(state->firstSuspect(), word, range);
}

BOOL LLEProofing::FindNextSuspectWord(int reserved, LLEString& word, LLERange& range) {
    return report(state->nextSuspect(), word, range);
}

// FALSE means that no word is there or that it is not suspect, and the out parameters are then
// left alone.
BOOL LLEProofing::GetSuspectWordInfo(LLERange range, int reserved, LLERange& word, LLELetterArray& letters,
                                     DWORD& kinds) {
    const auto found = wordOfOpenPage(state->session, range);
    if (!found || !suspectKinds(found->letters))
        return FALSE;
    word = found->range;
    kinds = suspectKinds(found->letters);
    letters.RemoveAll();
    for (const LLELetter& letter : found->letters)
        letters.Add(letter);
    return TRUE;
}

int LLEProofing::GetSuspectWordCount() { return state->suspectCount(); }

// Works on the stored text of a page that need not be open, and changes nothing in it. A page
// without text has no suspect words.
BOOL LLEProofing::HasSuspectWord(_LS_OBJID id, DWORD kinds) const {
    const store::PageRef page = store::findPage(id);
    return page && page->text && state->wouldFind(*page->text, kinds);
}

// The list is emptied first, so FALSE leaves it empty. TRUE says only that a word was found; it
// can come with no suggestions.
BOOL LLEProofing::GetSuggestions(LLERange range, CArray<LLEString>& suggestions) {
    suggestions.RemoveAll();
    const auto word = wordOfOpenPage(state->session, range);
    if (!word)
        return FALSE;
    const WordCounts nearby = wordsAround(state->session.tree(), range.start);
    for (const auto& text :
         suggestionsFor(word->spelling(), word->language(), state->words(), state->ignoreAll, nearby))
        suggestions.Add(CString(text));
    return TRUE;
}

// Judged by the word list alone, so the letters need not come from the open page and the
// ignore-all list plays no part.
std::vector<learn::Trust> LLEProofing::GetTrust(const LLELetterArray& letters) const {
    return trustIn({letters.begin(), letters.end()}, state->words());
}

LLERange LLEProofing::GetFoundWord() const { return state->foundWord(); }

// The range is empty unless a retyping is under way that has replaced something and has itself
// left text.
LLERange LLEProofing::GetCorrection() const {
    const auto& typed = state->session.retyping;
    return typed && !typed->replaced.empty() && typed->range.length() > 0 ? typed->range : LLERange();
}

BOOL LLEProofing::IgnoreSuspectWord(LLERange range, BOOL all) { return state->ignore(range.start, all); }
BOOL LLEProofing::IgnoreAllSuspectWords() { return state->ignoreSuspects(); }

BOOL LLEProofing::ChangeSuspectWord(LLERange range, LPCWSTR text, BOOL train, BOOL all) {
    return text && state->change(range.start, text, train, all);
}

// The caller gets the list itself. Changes count at the next lookup, but marks already on the page
// stay until its words are checked again.
LLESortedStringArray& LLEProofing::GetIgnoreAllList() { return state->ignoreAll; }
LLESortedStringPairArray& LLEProofing::GetChangeAllList() { return state->changeAll; }

// ---- settings ----

int LLEProofing::GetSuspectCharThreshold() const { return suspectThreshold(); }

// Both ends, 0 and LLE_DOUBT_MOST, are valid; a value beyond them changes nothing.
BOOL LLEProofing::SetSuspectCharThreshold(int threshold) {
    if (threshold < 0 || threshold > LLE_DOUBT_MOST)
        return FALSE;
    setSuspectThreshold(threshold);
    // Asked after the new threshold is set, because the answer compares it with the one last
    // reported.
    if (state->isUpdateRequired())
        state->session.requestUpdate();
    return TRUE;
}

LLEString LLEProofing::GetUserDictionary() const { return CString(state->words().userDictionary()); }

BOOL LLEProofing::SetUserDictionary(LPCWSTR path) {
    return state->changeWords([&](WordList& words) { return words.setUserDictionary(CString(path).text()); });
}

LLEString LLEProofing::GetVerticalDictionaries() const {
    return CString(state->words().professionalDictionaries());
}

BOOL LLEProofing::SetVerticalDictionaries(LPCWSTR names) {
    return state->changeWords(
        [&](WordList& words) { return words.setProfessionalDictionaries(CString(names).text()); });
}

std::vector<tagLANGUAGES> LLEProofing::GetDefaultLanguages() const {
    std::vector<tagLANGUAGES> languages;
    for (const int code : state->words().defaultLanguages())
        languages.push_back(tagLANGUAGES(code));
    return languages;
}

// No languages at all is a valid choice, so a null pointer is accepted with a count of 0. The
// count is tested before it is used in pointer arithmetic, and one language that is not found
// refuses the whole list.
BOOL LLEProofing::SetDefaultLanguages(const tagLANGUAGES* languages, int count) {
    if (count < 0 || (count > 0 && !languages) ||
        !std::all_of(languages, languages + count, KernelFindLanguage))
        return FALSE;
    return state->changeWords([&](WordList& words) {
        return words.setDefaultLanguages({languages, languages + count});
    });
}

// ---- texts ----

int LLEProofing::StripPunctuations(LLEString& text) {
    // The result counts what was cut off on both sides: "(end)." becomes "end" and gives 3.
    const WordParts parts(text.view());
    text = CString(parts.core);
    return int(parts.before.size() + parts.after.size());
}

int LLEProofing::ReplaceRejectedChar(LLEString& text, WCHAR replacement) {
    return text.Replace(LLE_REJECTED, replacement);
}

int LLEProofing::RemoveSoftHyphen(LLEString& text) { return text.Remove(LLE_SOFT_HYPHEN); }

int LLEProofing::RemoveSoftHyphen(LLELetterArray& letters) {
    const int count = int(letters.GetSize());
    // Runs backwards, so that a removal shifts only letters that were already looked at.
    for (int i = count; i-- > 0;)
        if (isSoftHyphen(letters[i]))
            letters.RemoveAt(i);
    return count - int(letters.GetSize());
}

LLEDebugSettings& LLEDebugSettings::GetDebugSettings() {
    // Fetched once; later calls return the same object, so a change made through it is seen by its
    // other users.
    static auto& settings = platform::lasting<LLEDebugSettings>();
    return settings;
}
