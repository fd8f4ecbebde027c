// The state behind an LLEProofing, and what it does to the open page. What is known about a word lies in the
// flags of its letters, so it is stored, undone and drawn with them.
#pragma once

#include "toolkit/engine/LLEProofing.h"
#include "toolkit/engine/editing/Session.h"
#include "toolkit/engine/proofing/PageWord.h"
#include "toolkit/engine/proofing/SuspectIndex.h"
#include "toolkit/engine/proofing/WordList.h"

namespace engine {

class Proofreader {
public:
    explicit Proofreader(Session& session);
    ~Proofreader();

    Session& session;
    LLESortedStringArray ignoreAll;
    LLESortedStringPairArray changeAll;

    const WordList& words() const { return wordList; }
    // Returns what `change` does. If other words are right now, the open page is checked again.
    bool changeWords(const std::function<bool(WordList& words)>& change);

    // ---- finding suspect words (Proofreader.cpp) ----
    int suspectCount();
    std::optional<PageWord> firstSuspect();
    std::optional<PageWord> nextSuspect();
    LLERange foundWord() const; // by the last of these two; {-1, -1} on another page
    bool wouldFind(const store::PageText& closedPage, DWORD kinds) const; // once it is opened

    // ---- marks (Proofreader.cpp). The first three return whether marks changed ----
    bool update(bool full);
    bool markUnknownWords(LLERange range);
    bool recheck(); // forgets what was ignored
    bool isUpdateRequired();
    bool ignore(int position, bool all);
    bool ignoreSuspects();
    bool unmarkAddedWord(std::u16string_view word);

    // ---- changing words (Corrections.cpp) ----
    bool change(int position, std::u16string_view text, bool train, bool all);
    bool correctAtCaret(std::u16string_view text);
    bool rereadDoubtfulWords();

private:
    struct NewFlags {
        DWORD set = 0, clear = 0;
    };
    using MarkRule = std::function<NewFlags(const PageWord& word)>;

    SuspectIndex& index(); // brought up to date with the open page
    bool marksUnknownWords() const { return session.has(LLE_PROPERTY_NONDICTIONARY); }
    bool isUnknown(const PageWord& word) const;
    NewFlags renewed(const PageWord& word, bool mayMark) const;
    // Both return what puts the entry on its list, and takes it off again when the step is undone.
    OutsideAction listingAsIgnored(std::u16string key);
    OutsideAction listingAsChanged(std::u16string key, std::u16string replacement);
    std::vector<int> paragraphsIn(LLERange range);
    bool applyMarks(int label, std::span<const int> paragraphs, const MarkRule& rule,
                    const OutsideAction& action = {});
    bool renew(std::span<const int> paragraphs, const MarkRule& rule);

    WordList wordList;
    SuspectIndex suspects;
    // What the index was made for.
    std::weak_ptr<store::Page> indexedPage;
    int indexedThreshold = 0;
    bool checkedWithMarking = false;
    int reportedThreshold = suspectThreshold();

    LLERange lastFound{0, 0};      // follows the edits
    KernelWords ignoredEverywhere; // to tell which words have left `ignoreAll`
};

} // namespace engine
