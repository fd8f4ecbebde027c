/*
 * Finds suspect words on the open page and keeps the marks on their letters up to date. Queries go
 * through index(), which first brings the index in line with the page, its text and the settings.
 * Changes of marks go through applyMarks(), which asks a rule what to set and clear for a word and
 * makes one edit of it. The ignore-all list takes part in deciding which words are unknown, and
 * ignoring or recalling words keeps it and the marks in step.
 */
#include "toolkit/engine/proofing/Proofreader.h"

#include "toolkit/engine/LLECommands.h"

#include <algorithm>
#include <utility>

namespace engine {

// The end is cut to the length of the text when the range is used.
constexpr LLERange wholePage{0, INT32_MAX};

Proofreader::Proofreader(Session& session) : session(session), wordList(KernelLanguagesOf(session.sid)) {}

// The session holds a pointer to this member, which would dangle if it stayed there.
Proofreader::~Proofreader() { std::erase(session.ranges, &lastFound); }

SuspectIndex& Proofreader::index() {
    // Needs an open page. A page that no longer exists locks to null and so differs from the open
    // one.
    if (indexedPage.lock() != session.page()) {
        suspects.reset(session.tree()); // other words may be right since the page was checked last
        indexedPage = session.page();
        checkedWithMarking = marksUnknownWords();
    }
    suspects.follow(session.tree());
    // The threshold decides which words are suspect, not whether their spelling was checked, so
    // the checks remain valid.
    if (std::exchange(indexedThreshold, suspectThreshold()) != suspectThreshold())
        suspects.forgetSuspects();
    // Only switching the marking on calls for a new check: paragraphs checked without it may hold
    // unknown words that were never marked. Switching it off leaves them as checked.
    if (!std::exchange(checkedWithMarking, marksUnknownWords()) && marksUnknownWords())
        suspects.uncheckAll();
    return suspects;
}

bool Proofreader::changeWords(const std::function<bool(WordList&)>& change) {
    const int revision = wordList.revision();
    const bool result = change(wordList);
    // The revision decides, not the result: a call that changes nothing costs no new check, and
    // one that fails halfway still gets it.
    if (wordList.revision() != revision && session.isPageOpen()) {
        index().uncheckAll();
        session.requestUpdate();
    }
    return result;
}

// ---- finding ----

int Proofreader::suspectCount() { return session.isPageOpen() ? index().count() : 0; }

std::optional<PageWord> Proofreader::firstSuspect() {
    lastFound = {0, 0};
    return nextSuspect();
}

std::optional<PageWord> Proofreader::nextSuspect() {
    if (!session.isPageOpen())
        return std::nullopt;
    if (!std::ranges::count(session.ranges, &lastFound)) { // another page was opened
        lastFound = {0, 0};
        session.ranges.push_back(&lastFound);
    }
    const PageTree& tree = session.tree();
    // Starts at the end of the last word found, so that the same word isn't found twice.
    const auto found = index().firstFrom(tree, tree.clamped(lastFound).end);
    // lastFound stays where it is, so asking again doesn't start over from the top.
    if (!found)
        return std::nullopt;
    lastFound = *found;
    return wordAt(tree, found->start);
}

LLERange Proofreader::foundWord() const {
    // Once the session no longer lists the range, its positions belong to another page.
    return std::ranges::count(session.ranges, &lastFound) ? lastFound : LLERange();
}

// Answers as if the page had been opened and updated: the marks are renewed on copies of the
// letters, and the stored page stays as it is.
bool Proofreader::wouldFind(const store::PageText& closedPage, DWORD kinds) const {
    const PageTree tree(closedPage);
    return std::ranges::any_of(wordsOf(tree), [&](const PageWord& word) {
        const NewFlags flags = renewed(word, marksUnknownWords());
        std::vector<LLELetter> letters(word.letters.begin(), word.letters.end());
        for (LLELetter& letter : letters)
            letter.flags = (letter.flags & ~flags.clear) | flags.set;
        return (suspectKinds(letters) & kinds) != 0;
    });
}

// ---- marks ----

// Follows the store first, so that the indexes still hold in the edit that comes next.
std::vector<int> Proofreader::paragraphsIn(LLERange range) {
    if (!session.isPageOpen())
        return {};
    if (!session.isNotifying())
        session.followStore();
    // Called for its effect: afterwards `suspects` matches the tree, and callers may use the
    // returned numbers with it.
    index();
    std::vector<int> indexes;
    const PageTree& tree = session.tree();
    // The places are elements of paragraphs() itself, so the distance from the first one is the
    // number; the fourth gives 3.
    for (const ParagraphPlace& place : tree.paragraphsIn(tree.clamped(range)))
        indexes.push_back(int(&place - tree.paragraphs().data()));
    return indexes;
}

// With LLC_NONE as its label the change is no undo step.
bool Proofreader::applyMarks(int label, std::span<const int> paragraphs, const MarkRule& rule,
                             const OutsideAction& action) {
    const auto mark = [&](Change& change) {
        std::map<int, store::ParagraphRef> marked;
        for (const int number : paragraphs) {
            const ParagraphPlace& place = change.tree().paragraphs()[size_t(number)];
            // The copy is made at the first letter whose flags really change. Paragraphs without a
            // change stay out of the edit, and renew() relies on that to tell whether anything
            // happened.
            std::shared_ptr<store::Paragraph> copy;
            for (const PageWord& word : wordsOf(place)) {
                const auto [set, clear] = rule(word);
                for (size_t i = 0; (set | clear) && i < word.letters.size(); ++i) {
                    // Clears before it sets, so a flag named in both ends up set.
                    const DWORD flags = (word.letters[i].flags & ~clear) | set;
                    if (flags != word.letters[i].flags && !copy)
                        marked[number] = copy = std::make_shared<store::Paragraph>(*place.paragraph);
                    // Word ranges count from the start of the page: with a paragraph at 100 and a
                    // word at 107, its third letter is 7 + 2 = 9 in the copy.
                    if (copy)
                        copy->letters[size_t(word.range.start - place.start) + i].flags = flags;
                }
            }
        }
        change.setParagraphs(marked);
        change.joins = label == LLC_IGNOREWORD;
        if (action)
            change.actions.push_back(action);

        // New marks are no reason to check a paragraph again.
        std::vector<bool> wasChecked;
        // Must be read before follow(), which sees the replaced paragraphs as changed. A renewal,
        // labelled LLC_NONE, has just looked at the words, so its paragraphs count as checked in
        // any case.
        for (const int number : paragraphs)
            wasChecked.push_back(suspects.isChecked(number));
        suspects.follow(change.tree());
        for (size_t i = 0; i < paragraphs.size(); ++i)
            suspects.setChecked(paragraphs[i], wasChecked[i] || label == LLC_NONE);
    };
    return session.edit(label, mark, label == LLC_NONE ? Effect::Quiet : Effect::Marks);
}

// Renews the marks outside the undo list; true when any changed.
bool Proofreader::renew(std::span<const int> paragraphs, const MarkRule& rule) {
    const store::TextRef before = session.tree().root();
    // applyMarks tells only whether the edit went through; the root shows whether it altered the
    // text.
    return applyMarks(LLC_NONE, paragraphs, rule) && session.tree().root() != before;
}

bool Proofreader::isUnknown(const PageWord& word) const {
    return ignoreAll.Find(word.key().c_str()) < 0 && word.isUnknown(wordList, word.language());
}

Proofreader::NewFlags Proofreader::renewed(const PageWord& word, bool mayMark) const {
    NewFlags flags;
    // A word that already has the mark is looked up even when no new marks are wanted, so a mark
    // that no longer holds can go.
    if (mayMark || word.has(LETTER_UNKNOWNWORD))
        (isUnknown(word) ? flags.set : flags.clear) = LETTER_UNKNOWNWORD;
    // Letters typed into a word make it another word: neither the recogniser's doubt nor the proofreader's
    // consent was meant for that.
    const auto hasTypedLetterWithout = [&](DWORD flag) {
        return std::ranges::any_of(word.letters, [&](const LLELetter& letter) {
            return !(letter.flags & flag) && !letter.hasPlace() && isWordLetter(letter.unit);
        });
    };
    // At least one letter must come from the scan; a word typed as a whole is left alone here.
    if (hasTypedLetterWithout(LETTER_SUSPECTWORD) && std::ranges::any_of(word.letters, &LLELetter::hasPlace))
        flags.clear |= LETTER_SUSPECTWORD;
    if (word.has(LETTER_IGNORED) && hasTypedLetterWithout(LETTER_IGNORED))
        flags.clear |= LETTER_IGNORED;
    return flags;
}

bool Proofreader::isUpdateRequired() {
    // index() needs an open page, hence the order.
    return session.isPageOpen() && (index().hasUnchecked() || reportedThreshold != suspectThreshold());
}

bool Proofreader::update(bool full) {
    // Also settles what isUpdateRequired() compares. A new threshold counts as a change even if no
    // mark differs, because other letters are now in doubt.
    bool changed = std::exchange(reportedThreshold, suspectThreshold()) != suspectThreshold();
    std::vector<int> paragraphs = paragraphsIn(wholePage);
    std::erase_if(paragraphs, [&](int number) { return !full && suspects.isChecked(number); });
    // The |= makes sure that the marks are renewed even when the result is already true.
    changed |= renew(paragraphs, [&](const PageWord& word) { return renewed(word, marksUnknownWords()); });
    session.updateRan();
    return changed;
}

bool Proofreader::markUnknownWords(LLERange range) {
    // An empty range at the very start stands for the whole page.
    if (range == LLERange{0, 0})
        range = wholePage;
    // Emptying the ignore-all list and checking again brings its words back.
    KernelWords recalled;
    // Splits the remembered words: with "foo" and "bar" remembered and only "bar" still listed,
    // "foo" is recalled and "bar" is kept. The exchange hands the old set to the loop while the
    // member is filled anew.
    for (const std::u16string& key : std::exchange(ignoredEverywhere, {}))
        (ignoreAll.Find(key.c_str()) < 0 ? recalled : ignoredEverywhere).insert(key);

    return renew(paragraphsIn(range), [&](const PageWord& word) {
        // For the range 10 to 20, a word at 5 to 10 lies outside and one at 19 to 25 inside. The
        // paragraphs reach beyond the range, so words outside it only have their existing marks
        // renewed.
        const bool isWithin = word.range.end > range.start && word.range.start < range.end;
        NewFlags flags = renewed(word, isWithin);
        if (isWithin && !recalled.empty() && recalled.contains(word.key()))
            flags.clear |= LETTER_IGNORED;
        return flags;
    });
}

// Takes back the consent for single words on this page as well as the list.
bool Proofreader::recheck() {
    ignoreAll.RemoveAll();
    ignoredEverywhere.clear();
    return renew(paragraphsIn(wholePage), [&](const PageWord& word) {
        NewFlags flags = renewed(word, true);
        flags.clear |= LETTER_IGNORED;
        return flags;
    });
}

OutsideAction Proofreader::listingAsIgnored(std::u16string key) {
    // Whether the word was listed is recorded now, so this must be called before the word is
    // added. Undoing then leaves a word on the list that was there before.
    return [this, key, wasListed = ignoreAll.Find(key.c_str()) >= 0](bool redo) {
        if (redo) {
            ignoreAll.Add(key.c_str());
            ignoredEverywhere.insert(key);
        } else if (!wasListed) {
            ignoreAll.Remove(key.c_str());
            ignoredEverywhere.erase(key);
        }
    };
}

bool Proofreader::ignore(int position, bool all) {
    // Comes before the word is sought, because following the store may replace the tree that the
    // word's letters point into.
    const std::vector<int> paragraphs = paragraphsIn(all ? wholePage : LLERange{position, position});
    const auto chosen = session.isPageOpen() ? wordAt(session.tree(), position) : std::nullopt;
    if (!chosen)
        return false;
    const std::u16string key = chosen->key();
    const LLERange range = chosen->range;
    // Ignoring all goes by the key, so "(foo" and "foo," are passed together; ignoring one goes by
    // its exact range.
    const auto rule = [&](const PageWord& word) {
        return NewFlags{.set = (all ? word.key() == key : word.range == range) ? LETTER_IGNORED : 0};
    };
    const OutsideAction listing = listingAsIgnored(key);
    // A listed word is passed as part of an Ignore All, maybe of another page. The action makes that a step
    // even on a page without any.
    if (!all)
        return applyMarks(LLC_IGNOREWORD, paragraphs, rule,
                          ignoreAll.Find(key.c_str()) >= 0 ? listing : OutsideAction());
    if (!applyMarks(LLC_IGNOREALL, paragraphs, rule, listing))
        return false;
    // The edit keeps the action for undo and redo and doesn't run it the first time, so the word
    // is listed here, and only once the edit has succeeded.
    listing(true);
    return true;
}

// The words are marked but not listed, so the same words on other pages remain suspect.
bool Proofreader::ignoreSuspects() {
    return applyMarks(LLC_IGNOREALL, paragraphsIn(wholePage), [](const PageWord& word) {
        return NewFlags{.set = suspectKinds(word.letters) ? LETTER_IGNORED : 0};
    });
}

bool Proofreader::unmarkAddedWord(std::u16string_view added) {
    std::u16string key = WordParts(added).core;
    // The key of a word on the page has no soft hyphens, so the added word must lose its own to be
    // found equal.
    std::erase(key, LLE_SOFT_HYPHEN);
    return applyMarks(LLC_WORDADDED, paragraphsIn(wholePage), [&](const PageWord& word) {
        return NewFlags{.clear = word.has(LETTER_UNKNOWNWORD) && word.key() == key ? LETTER_UNKNOWNWORD : 0};
    });
}

} // namespace engine
