// Changing words: the one that the proofreader chose, its equals, and those that were misread the same way.
#include "toolkit/engine/LLECommands.h"
#include "toolkit/engine/proofing/LetterTrust.h"
#include "toolkit/engine/proofing/Misreadings.h"
#include "toolkit/engine/proofing/Proofreader.h"
#include "toolkit/learn/Reading.h"

#include <algorithm>

namespace engine {

namespace {

// The new letters of some words, in the order of the page, to be written in one edit.
class Corrections {
public:
    void add(const PageWord& word, std::vector<LLELetter> letters) {
        // The range refers to the page before the edit, so words must be added in page order for
        // the shift in write() to come out right.
        replacements.push_back({word.range, std::move(letters)});
    }
    // One that the engine made by itself; `kind` is an LLE_RECORD_ value.
    void addRecorded(int kind, const PageWord& word, std::vector<LLELetter> letters) {
        // This has to precede add(): the size is then the index that the replacement is about to
        // get, and the letters have not been moved away yet.
        records.push_back(
            {{kind, CString(word.spelling()), CString(spellingOf(letters))}, replacements.size()});
        add(word, std::move(letters));
    }

    void write(Change& change) const {
        change.replaceAll(replacements);
        LLEDebugSettings& debug = LLEDebugSettings::GetDebugSettings();
        // The records of the previous edit go even when recording is off, so that they are not
        // taken for those of this one.
        debug.records.clear();
        if (!(debug.flags & LLE_DEBUG_RECORDING))
            return;
        std::vector<LLERange> written;
        int shift = 0;
        // Turns ranges of the old page into ranges of the new one. If 10 to 14 gets six letters
        // and 20 to 23 gets three, the first becomes 10 to 16, the shift is then 2, and the second
        // becomes 22 to 25.
        for (const auto& [range, letters] : replacements) {
            written.push_back({range.start + shift, range.start + shift + int(letters.size())});
            shift += int(letters.size()) - range.length();
        }
        for (auto [record, index] : records) {
            // The tree has already been changed at this point, which is why the shifted ranges are
            // needed to find the objects.
            record.begin = change.tree().objectAt(written[index].start);
            record.end = change.tree().objectAt(written[index].end);
            debug.records.push_back(record);
        }
    }

private:
    std::vector<PageEditor::Replacement> replacements;
    std::vector<std::pair<LLEDebugSettings::Record, size_t>> records; // with the index of their replacement
};

// A word that the proofreader has written is right, even if no dictionary has it.
std::vector<LLELetter> approved(const PageWord& word, std::u16string_view text) {
    std::vector<LLELetter> letters = respelled(word.letters, text);
    // The mark also makes correct() pass over the word when a later change runs through the page.
    for (LLELetter& letter : letters)
        letter.flags |= LETTER_IGNORED;
    return letters;
}

// `text` without the punctuation that stands for the word's own.
std::u16string coreFor(const WordParts& word, std::u16string_view text) {
    // Punctuation in `text` is dropped on a side where the word has its own and kept where it has
    // none: for "teh," the text "the," gives "the", but for "teh" it stays "the,". If either has
    // no core, the text is taken whole.
    const WordParts parts(text);
    if (word.core.empty() || parts.core.empty())
        return std::u16string(text);
    return (word.before.empty() ? parts.before : u"") + parts.core + (word.after.empty() ? parts.after : u"");
}

// The counterpart of coreFor(): the core goes between the word's own punctuation, or replaces the
// whole word if that has no core.
std::u16string withCore(const WordParts& word, std::u16string_view core) {
    return word.core.empty() ? std::u16string(core) : word.with(core);
}

// Writes the chosen word and whatever follows from it in one edit. Without a lesson and without
// equal words only the chosen word is touched; otherwise the whole page is walked.
void correct(Change& change, const PageWord& chosen, std::u16string_view text, bool toEqualWords,
             const Lesson& lesson) {
    require(!chosen.has(LETTER_REDACTED));
    const std::u16string key = chosen.key(), core = coreFor(WordParts(chosen.spelling()), text);

    Corrections corrections;
    for (const PageWord& word : toEqualWords || lesson ? wordsOf(change.tree()) : std::vector{chosen}) {
        // The chosen word is known by its position and is tested first, so it is changed even if
        // it was marked as ignored, and it gets the text exactly as given. It is not recorded,
        // being no work of the engine.
        if (word.range.start <= chosen.range.start && chosen.range.start < word.range.end)
            corrections.add(chosen, approved(chosen, text));
        else if (word.has(LETTER_IGNORED | LETTER_REDACTED))
            continue;
        else if (toEqualWords && word.key() == key)
            corrections.addRecorded(LLE_RECORD_CHANGEALL, word,
                                    approved(word, withCore(WordParts(word.spelling()), core)));
        else if (lesson && suspectKinds(word.letters))
            if (auto letters = lesson(word))
                corrections.addRecorded(LLE_RECORD_AUTOMATIC, word, std::move(*letters));
    }
    corrections.write(change);
}

} // namespace

// Returns an action that lists the word when called with true and restores the earlier state when
// called with false. That state is read here, so this must be called before the list is changed.
OutsideAction Proofreader::listingAsChanged(std::u16string key, std::u16string replacement) {
    LLEString former;
    const bool wasListed = changeAll.Find(key.c_str(), former) >= 0;
    return [=, this](bool redo) {
        if (redo || wasListed)
            changeAll.Add(key.c_str(), redo ? replacement.c_str() : former.GetString());
        else
            changeAll.Remove(key.c_str());
    };
}

bool Proofreader::change(int position, std::u16string_view text, bool train, bool all) {
    OutsideAction listing;
    const auto make = [&](Change& change) {
        const auto chosen = wordAt(change.tree(), position);
        require(chosen.has_value());
        const WordParts parts(chosen->spelling());
        const std::u16string key = chosen->key();
        // The change-all list holds words without punctuation: one taken from there keeps what this word has.
        LLEString listed;
        // If the list has "the" for this word and the word is "teh,", the text "the" becomes
        // "the,". A text that is not the listed one is used as typed, so punctuation can be
        // changed on purpose.
        const bool isFromList = !all && changeAll.Find(key.c_str(), listed) >= 0 && listed.view() == text;
        const std::u16string whole = isFromList ? withCore(parts, text) : std::u16string(text);
        const auto& picture = session.page()->picture;
        // Learning from the ink needs the page's picture; without it an empty lesson is passed and
        // no similar words are sought.
        correct(change, *chosen, whole, all,
                train && picture ? lessonOfInk(*chosen, coreFor(parts, whole), *picture, wordList)
                                 : Lesson());
        // The action is kept twice: with the edit, and in `listing` for the call below.
        if (all)
            change.actions.push_back(listing = listingAsChanged(key, coreFor(parts, whole)));
    };
    if (!session.isEditable() || !session.edit(all ? LLC_CHANGEALL : LLC_CHANGEWORD, make))
        return false;
    // The list is changed only after the edit has succeeded, so a refused edit leaves it as it
    // was.
    if (all)
        listing(true);
    return true;
}

// Equal words are not changed as such. Other words are reached only through the lesson drawn from
// the difference between the old and the new spelling, and only if they are doubtful.
bool Proofreader::correctAtCaret(std::u16string_view text) {
    return session.edit(LLC_CORRECT, [&](Change& change) {
        require(!session.selection().ranges(change.tree()).empty());
        const auto chosen = wordAt(change.tree(), session.selection().range.start, WordKind::Edited);
        require(chosen.has_value());
        const std::u16string core = coreFor(WordParts(chosen->spelling()), text);
        correct(change, *chosen, text, false, lessonOfSpelling(*chosen, core, wordList));
    });
}

// A page that nobody has opened yet has no dictionary marks, which are one of the doubts.
bool Proofreader::rereadDoubtfulWords() {
    markUnknownWords({0, 0});
    return session.edit(LLC_CORRECTPAGE, [&](Change& change) {
        Corrections corrections;
        if (const auto& picture = session.page()->picture) {
            // One finder serves all words of the page, so it is made before the loop.
            const learn::ShapeFinder finder(*picture->blackWhite(), learn::currentSet());
            for (const PageWord& word : wordsOf(change.tree())) {
                if (!suspectKinds(word.letters) || word.has(LETTER_REDACTED))
                    continue;
                // A word at position 300 of 1200 reports 25. Corrections are written only after
                // the loop, so stopping here leaves the page's words unchanged.
                require(session.reportProgress(MulDiv(word.range.start, 100, change.tree().length())));
                auto letters = learn::reread(word.letters, trustIn(word.letters, wordList), *picture, finder);
                // A new reading loses its doubts only if the word list accepts it in the word's
                // language; any other is written too, but keeps the doubts that came with it.
                if (letters && wordList.accepts(spellingOf(*letters), word.language()))
                    dropDoubts(*letters);
                if (letters)
                    corrections.addRecorded(LLE_RECORD_AUTOMATIC, word, std::move(*letters));
            }
        }
        corrections.write(change);
    });
}

} // namespace engine
