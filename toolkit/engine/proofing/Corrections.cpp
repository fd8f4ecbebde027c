// Changing words: the one that the proofreader chose, its equals, and those that were misread the same way.
#include "toolkit/engine/LLECommands.h"
#include "toolkit/engine/proofing/LetterTrust.h"
#include "toolkit/engine/proofing/Proofreader.h"
#include "toolkit/learn/Alignment.h"
#include "toolkit/learn/Reading.h"

#include <algorithm>

namespace engine {

namespace {

// The new letters of some words, in the order of the page, to be written in one edit.
class Corrections {
public:
    void add(const PageWord& word, std::vector<LLELetter> letters) {
        replacements.push_back({word.range, std::move(letters)});
    }
    // One that the engine made by itself; `kind` is an LLE_RECORD_ value.
    void addRecorded(int kind, const PageWord& word, std::vector<LLELetter> letters) {
        records.push_back(
            {{kind, CString(word.spelling()), CString(spellingOf(letters))}, replacements.size()});
        add(word, std::move(letters));
    }

    void write(Change& change) const {
        change.replaceAll(replacements);
        LLEDebugSettings& debug = LLEDebugSettings::GetDebugSettings();
        debug.records.clear();
        if (!(debug.flags & LLE_DEBUG_RECORDING))
            return;
        std::vector<LLERange> written;
        int shift = 0;
        for (const auto& [range, letters] : replacements) {
            written.push_back({range.start + shift, range.start + shift + int(letters.size())});
            shift += int(letters.size()) - range.length();
        }
        for (auto [record, index] : records) {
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
    for (LLELetter& letter : letters)
        letter.flags |= LETTER_IGNORED;
    return letters;
}

// `text` without the punctuation that stands for the word's own.
std::u16string coreFor(const WordParts& word, std::u16string_view text) {
    const WordParts parts(text);
    if (word.core.empty() || parts.core.empty())
        return std::u16string(text);
    return (word.before.empty() ? parts.before : u"") + parts.core + (word.after.empty() ? parts.after : u"");
}

std::u16string withCore(const WordParts& word, std::u16string_view core) {
    return word.core.empty() ? std::u16string(core) : word.with(core);
}

// What one correction teaches: these letters were read where those stand.
struct Misreading {
    std::u16string read, meant;
};

std::vector<Misreading> misreadingsIn(const std::u16string& read, const std::u16string& meant) {
    std::vector<Misreading> found;
    for (const auto& [first, count, otherFirst, otherCount] : learn::differences(read, meant))
        if (count > 0 && otherCount > 0) // a letter too many or too few is no shape that recurs
            found.push_back({read.substr(size_t(first), size_t(count)),
                             meant.substr(size_t(otherFirst), size_t(otherCount))});
    return found;
}

// The known word that the fewest of these misreadings lead to. A word that is known as it stands is left
// alone: "rn" for "m" must not turn "modern" into "modem".
std::optional<std::u16string> correctedAlike(const PageWord& word, std::span<const Misreading> misreadings,
                                             const WordList& words) {
    constexpr size_t mostCandidates = 64;
    const WordParts parts(word.spelling());
    if (words.accepts(word.spelling(), word.language()))
        return std::nullopt;
    std::vector<std::u16string> candidates{parts.core};
    for (size_t next = 0; next < candidates.size() && next < mostCandidates; ++next)
        for (const auto& [read, meant] : misreadings)
            for (std::u16string& core : withOneReplaced(std::u16string(candidates[next]), read, meant)) {
                if (words.accepts(parts.with(core), word.language()))
                    return parts.with(core);
                candidates.push_back(std::move(core));
            }
    return std::nullopt;
}

struct Spread {
    bool toEqualWords, toLikeMisreadings;
};

void correct(const Proofreader& reader, Change& change, const PageWord& chosen, std::u16string_view text,
             Spread spread) {
    require(!chosen.has(LETTER_REDACTED));
    const WordParts parts(chosen.spelling());
    const std::u16string key = chosen.key(), core = coreFor(parts, text);
    const auto misreadings =
        spread.toLikeMisreadings ? misreadingsIn(parts.core, core) : std::vector<Misreading>();
    const bool spreads = spread.toEqualWords || !misreadings.empty();

    Corrections corrections;
    for (const PageWord& word : spreads ? wordsOf(change.tree()) : std::vector{chosen}) {
        if (word.range.start <= chosen.range.start && chosen.range.start < word.range.end)
            corrections.add(chosen, approved(chosen, text));
        else if (word.has(LETTER_IGNORED | LETTER_REDACTED))
            continue;
        else if (spread.toEqualWords && word.key() == key)
            corrections.addRecorded(LLE_RECORD_CHANGEALL, word,
                                    approved(word, withCore(WordParts(word.spelling()), core)));
        else if (!misreadings.empty() && suspectKinds(word.letters))
            if (const auto better = correctedAlike(word, misreadings, reader.words()))
                corrections.addRecorded(LLE_RECORD_AUTOMATIC, word,
                                        respelled(word.letters, *better, LETTER_TRAINED));
    }
    corrections.write(change);
}

} // namespace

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
        const bool isFromList = !all && changeAll.Find(key.c_str(), listed) >= 0 && listed.view() == text;
        const std::u16string whole = isFromList ? withCore(parts, text) : std::u16string(text);
        correct(*this, change, *chosen, whole, {.toEqualWords = all, .toLikeMisreadings = train});
        if (all)
            change.actions.push_back(listing = listingAsChanged(key, coreFor(parts, whole)));
    };
    if (!session.isEditable() || !session.edit(all ? LLC_CHANGEALL : LLC_CHANGEWORD, make))
        return false;
    if (all)
        listing(true);
    return true;
}

bool Proofreader::correctAtCaret(std::u16string_view text) {
    return session.edit(LLC_CORRECT, [&](Change& change) {
        const auto chosen = wordAt(change.tree(), session.selection().range.start, WordKind::User);
        require(chosen.has_value());
        correct(*this, change, *chosen, text, {.toEqualWords = false, .toLikeMisreadings = true});
    });
}

// A page that nobody has opened yet has no dictionary marks, which are one of the doubts.
bool Proofreader::rereadDoubtfulWords() {
    markUnknownWords({0, 0});
    return session.edit(LLC_CORRECTPAGE, [&](Change& change) {
        Corrections corrections;
        if (const auto& picture = session.page()->picture) {
            const learn::ShapeFinder finder(*picture->blackWhite(), learn::currentSet());
            for (const PageWord& word : wordsOf(change.tree())) {
                if (!suspectKinds(word.letters) || word.has(LETTER_REDACTED))
                    continue;
                require(session.reportProgress(MulDiv(word.range.start, 100, change.tree().length())));
                auto letters = learn::reread(word.letters, trustIn(word.letters, wordList), *picture, finder);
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
