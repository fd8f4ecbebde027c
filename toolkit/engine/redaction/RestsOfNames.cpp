// Names of which only a part was hidden: in bad print "Howard Lindqvist" was read as "Howand Lindqvist", and
// the surname had to go by itself. Or a sign between was misread, as in "O* Halloran".
#include "toolkit/engine/LLEPages.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/proofing/PageWord.h"
#include "toolkit/engine/proofing/WordList.h"
#include "toolkit/engine/redaction/BareText.h"
#include "toolkit/engine/redaction/InkFinder.h"
#include "toolkit/engine/redaction/NameWords.h"
#include "toolkit/kernel/WordReader.h"

#include <algorithm>

using namespace store;

namespace engine {
namespace {

constexpr size_t leastLetters = 3;        // initials tell little
constexpr size_t fewMisread = 2;          // letters of which reading was sure
constexpr char16_t strokeAtTheEnd = u'!'; // "Danie!" is "Daniel"

// Counts in bare letters, with `end` one past the last; rangeOf turns it into positions of the
// tree. Where start equals end, nothing was found.
struct Passage { // of a page's letters
    size_t start, end;
};

// A page's letters as they were before, and which of them are hidden now.
class PartlyHidden {
public:
    // Those in `places` are hidden, too, since they turned out to be misread names.
    PartlyHidden(const PageTree& before, const PageTree& after, const std::vector<RECT>& places,
                 DWORD findFlags)
        : tree(before), text(before, LETTER_REDACTED, findFlags) {
        // Both trees must have the same positions, since a letter's place comes from the one and
        // its flag from the other.
        for (const int position : text.positions) {
            const RECT letter = tree.letterAt(position).place;
            const POINT middle{(letter.left + letter.right) / 2, (letter.top + letter.bottom) / 2};
            const auto holdsIt = [&](const RECT& place) { return PtInRect(&place, middle); };
            // The flag is asked first, so a letter that is flagged and also lies in one of the
            // places counts as Hidden, and its word must then match the name exactly.
            states.push_back(after.letterAt(position).flags & LETTER_REDACTED ? Hidden
                             : std::ranges::any_of(places, holdsIt)           ? HiddenAsMisread
                                                                              : Open);
        }
        // A word is listed by its first letter. One that begins open is missing here, even when
        // later letters of it are hidden.
        for (size_t i = 0; i < states.size(); ++i)
            if (text.partings[i] && states[i] != Open)
                words.push_back(i);
    }

    const std::vector<size_t>& hiddenWords() const { return words; } // where they begin
    bool isMisread(size_t i) const { return states[i] == HiddenAsMisread; }

    std::u16string_view lettersOf(Passage passage) const {
        return std::u16string_view(text.letters).substr(passage.start, passage.end - passage.start);
    }
    // The passage must not be empty, as its last letter is looked up. The range also covers what
    // stands between its letters and has no entry among the bare ones.
    LLERange rangeOf(Passage passage) const {
        return {text.positions[passage.start], text.positions[passage.end - 1] + 1};
    }
    bool areWords(Passage passage) const { return text.partings[passage.start] && text.endsAt(passage.end); }
    // The bound is tested first, since hiddenPartAt also tries ends beyond the last letter. Of the
    // states, that of the last letter is enough here: the start comes from hiddenWords, where it
    // was found hidden.
    bool areHiddenWords(Passage passage) const {
        return passage.end <= states.size() && areWords(passage) && states[passage.end - 1] != Open;
    }
    bool fillParagraph(Passage words) const { // or a cell
        return (words.start == 0 || text.partings[words.start] == BareText::InNextParagraph) &&
               (words.end == states.size() || text.partings[words.end] == BareText::InNextParagraph);
    }

    // Within paragraphs.
    std::vector<Passage> passagesOf(std::u16string_view letters) const {
        // `letters` must not be empty. Each search goes on one letter behind the last find, so
        // finds that overlap are seen as well.
        std::vector<Passage> found;
        for (size_t i = text.letters.find(letters); i != text.letters.npos;
             i = text.letters.find(letters, i + 1)) {
            // The partings inside the passage: for five letters found at 10, those at 11 to 14.
            // The one at 10 may well begin a paragraph.
            const std::span gaps = std::span(text.partings).subspan(i + 1, letters.size() - 1);
            if (areWords({i, i + letters.size()}) && !std::ranges::count(gaps, BareText::InNextParagraph))
                found.push_back({i, i + letters.size()});
        }
        return found;
    }
    Passage openPartOf(Passage passage) const {
        // Hidden letters are cut off at both ends, but those between open ones stay in. When all
        // are hidden, the passage comes out empty.
        while (passage.start < passage.end && states[passage.start] != Open)
            ++passage.start;
        while (passage.start < passage.end && states[passage.end - 1] != Open)
            --passage.end;
        return passage;
    }
    // The open words before (`step` -1) or behind a passage: the next one, the next two, and so on.
    std::vector<Passage> openWordsBeside(Passage passage, int step, size_t mostLetters) const {
        // Begins empty at the edge of the passage and takes in one letter a turn. It is noted
        // whenever it consists of whole words, so each passage found contains the ones before it.
        Passage beside{step < 0 ? passage.start : passage.end, step < 0 ? passage.start : passage.end};
        std::vector<Passage> found;
        while (beside.end - beside.start < mostLetters) {
            // At the very start of the text, `start - 1` wraps round to the largest size_t, which
            // the test against the number of letters catches. `gap` is the parting between the
            // next letter and those already taken.
            const size_t next = step < 0 ? beside.start - 1 : beside.end,
                         gap = step < 0 ? beside.start : beside.end;
            if (next >= states.size() || states[next] != Open || !text.letters[next] ||
                text.partings[gap] == BareText::InNextParagraph)
                break;
            step < 0 ? --beside.start : ++beside.end;
            if (areWords(beside))
                found.push_back(beside);
        }
        return found;
    }

private:
    enum State : char { Open, Hidden, HiddenAsMisread };

    const PageTree& tree;
    const BareText text;
    std::vector<State> states; // of its letters
    std::vector<size_t> words;
};

// What may be the open rest of a name.
struct Rest {
    LLERange range;
    LLERange whole;        // with the hidden part
    std::u16string wanted; // its letters; empty where only the whole can tell
};

// Proposes rests of one name in two ways: the whole name stands there with other signs between its
// words, or one part is hidden and something like the other stands beside it. RestReader decides
// afterwards which of them are real.
class RestFinder {
public:
    RestFinder(const PageTree& tree, const PartlyHidden& page, const std::u16string& name, DWORD findFlags)
        : tree(tree), page(page), name(name), flags(findFlags), wanted(name, findFlags) {}

    std::vector<Rest> find() {
        const std::u16string& letters = wanted.letters;
        if (letters.size() < leastLetters || hasFigure(letters))
            return {};
        findPartedOtherwise();
        // Both parts keep at least three letters. "Howard Lindqvist" has 15, so i runs from 3 to
        // 12 and meets the parting at 6. A name of three words is tried at each parting that
        // leaves enough on both sides.
        for (size_t i = leastLetters; i + leastLetters <= letters.size(); ++i) {
            if (!wanted.partings[i])
                continue;
            const std::u16string first = letters.substr(0, i), second = letters.substr(i);
            for (const size_t start : page.hiddenWords()) {
                findBeside(hiddenPartAt(start, second), first, wanted.partings[i], -1);
                findBeside(hiddenPartAt(start, first), second, wanted.partings[i], 1);
            }
        }
        // The member is moved out, so a finder is good for one call.
        return std::move(rests);
    }

private:
    void findPartedOtherwise() {
        for (const Passage whole : page.passagesOf(wanted.letters)) {
            const Passage open = page.openPartOf(whole);
            const LLERange range = page.rangeOf(whole);
            if (open.start == open.end || isFoundBySearch(range))
                continue;
            // A name that fills its cell has no neighbours it could belong to. The open letters,
            // just as they were read, become `wanted`, so that isOf can agree without reading the
            // ink again. Elsewhere `wanted` stays empty, and the whole has to be read once more.
            if (open.end - open.start < wanted.letters.size() &&
                page.fillParagraph(whole)) // a cell of a list
                rests.push_back({page.rangeOf(open), range, std::u16string(page.lettersOf(open))});
            else if (!mayEndSentence(tree.string(range)))
                rests.push_back({page.rangeOf(open), range, {}});
        }
    }

    // Then it should have been hidden, and the step says that it wasn't.
    bool isFoundBySearch(LLERange range) const {
        return LLEContains(tree.string(range), name, flags | LLE_FIND_WHOLEWORD);
    }

    // Empty unless it is that part of the name.
    Passage hiddenPartAt(size_t start, const std::u16string& part) const {
        // A word that was hidden as it stands must equal the part. One that was hidden as misread
        // may differ from it by as many signs as mostMisreadSigns grants.
        const size_t misread = page.isMisread(start) ? mostMisreadSigns(part) : 0;
        const auto isPart = [&](std::u16string_view read) {
            return read == part || (misread > 0 && distanceBetween(read, part) <= misread);
        };
        // If 2 misread signs are granted, a part of 9 letters is tried at lengths 7 to 11. The
        // shortest that fits is taken, not the most similar.
        for (size_t end = start + part.size() - misread; end <= start + part.size() + misread; ++end)
            if (page.areHiddenWords({start, end}) && isPart(page.lettersOf({start, end})))
                return {start, end};
        return {start, start};
    }

    // Words that surely are others stay.
    void findBeside(Passage hidden, const std::u16string& own, BareText::Parting parting, int step) {
        if (hidden.start == hidden.end)
            return;
        const auto misread = [&](Passage words) { return distanceBetween(page.lettersOf(words), own); };
        // For "Howard" the words beside may have up to 8 letters together, so longer phrases are
        // not weighed at all.
        const std::vector<Passage> beside = page.openWordsBeside(hidden, step, own.size() + fewMisread);
        // Of passages that are equally near, the first wins, which is the one with the fewest
        // words.
        const auto nearest = std::ranges::min_element(beside, {}, misread);
        if (nearest == beside.end())
            return;
        LLERange range = page.rangeOf(*nearest);
        // The bare letters may end before such a sign, and it has to be hidden with them. This
        // comes before `gap` is cut out, where the sign would pass for the end of a sentence.
        if (tree.letterAt(range.end).unit == strokeAtTheEnd)
            ++range.end;
        const LLERange gone = page.rangeOf(hidden);
        const std::u16string gap =
            tree.string(step < 0 ? LLERange{range.end, gone.start} : LLERange{gone.end, range.start});
        // When the signs between are of another kind than in the name, the right letters alone
        // don't prove enough. `wanted` is left empty then, and the whole must be read again.
        const bool isPartedAlike = BareText(gap, 0).hasSigns == (parting == BareText::FarApart);
        // Exact letters on both sides are what findPartedOtherwise has already dealt with.
        const bool isFoundAbove = misread(*nearest) == 0 && !page.isMisread(hidden.start);
        // Each doubtful letter allows one more difference: a word with one of them may be 3 away
        // from the part, a word without them 2.
        if (!isFoundAbove && misread(*nearest) <= fewMisread + size_t(countDoubtful(tree.letters(range))) &&
            !mayEndSentence(gap))
            rests.push_back({range,
                             {std::min(range.start, gone.start), std::max(range.end, gone.end)},
                             isPartedAlike ? own : std::u16string()});
    }

    // "They met Lindqvist. Howard left." isn't about "Lindqvist, Howard", though it may be misread as that.
    bool mayEndSentence(const std::u16string& gap) const {
        // A sign that the name has itself proves nothing: in "Howard J. Lindqvist" the full stop
        // is to be expected.
        return std::ranges::any_of(std::u16string_view(u".!?"), [&](char16_t sign) {
            return gap.find(sign) != gap.npos && name.find(sign) == name.npos;
        });
    }

    const PageTree& tree;
    const PartlyHidden& page;
    const std::u16string& name;
    const DWORD flags;
    const BareText wanted;
    std::vector<Rest> rests;
};

// Judges the rests in order of cost: by the letters at hand, by reading the ink again at two
// sizes, and at last by how doubtful the first reading was.
class RestReader {
public:
    RestReader(const PageTree& tree, const Picture& picture, const std::vector<std::string>& languages,
               DWORD findFlags, const std::function<bool()>& goesOn)
        : tree(tree), flags(findFlags), goesOn(goesOn), reader(picture, languages),
          dictionaries(LLELanguagesOf(tree.text())) {}

    bool isOf(const std::u16string& name, const Rest& rest) {
        const auto& [range, whole, wanted] = rest;
        const std::u16string read = lettersOf(tree.string(range));
        // The rest itself was read well then, and the fault lay in the hidden part. An empty
        // `wanted` doesn't match here, as a rest has letters.
        if (read == wanted)
            return true;
        bool isConfirmed = false;
        // goesOn is asked before each round. When it says no, the verdict at the end is given on
        // what is known so far.
        for (int larger = 2; larger <= 3 && goesOn(); ++larger) {
            if (LLEContains(readAgain(whole, larger), name, flags | LLE_FIND_WHOLEWORD))
                return true;
            if (wanted.empty())
                continue;
            const std::u16string again = lettersOf(readAgain(range, larger));
            if (again == wanted)
                return true;
            // A reading that repeats the first one makes it credible, which rules out the guess
            // below.
            isConfirmed |= again == read;
        }
        // The guess needs all three: no reading repeated the first, the letters that differ were
        // doubtful, and the word read isn't in a dictionary. With `wanted` empty the lengths
        // differ, so the answer is no.
        return !isConfirmed && differsWhereDoubtful(range, wanted) &&
               !dictionaries.isListed(tree.string(range), LANGUAGE_NONE);
    }

private:
    std::u16string lettersOf(std::u16string text) const {
        // Has to happen before the bare letters are taken, or "Danie!" could end up a letter
        // short.
        std::ranges::replace(text, strokeAtTheEnd, u'l');
        return BareText(text, flags).letters;
    }
    std::u16string readAgain(LLERange range, int larger) {
        // The place around letters on two lines would take in other text as well. The empty string
        // returned instead counts as no reading.
        const bool isOnOneLine =
            isOnLineOf(tree.letterAt(range.end - 1).place, tree.letterAt(range.start).place);
        return isOnOneLine ? reader.read(placeOf(tree.letters(range)), larger) : u"";
    }
    bool differsWhereDoubtful(LLERange range, const std::u16string& wanted) const {
        const std::vector<LLELetter> letters = tree.letters(range);
        const std::u16string read = lettersOf(tree.string(range));
        // The lengths must agree so that `i` means the same letter in all three; a range with a
        // blank in it fails here. For "Howand" and "Howard", it is letter 4 that must be doubtful.
        if (read.size() != wanted.size() || read.size() != letters.size() || !areAlike(read, wanted))
            return false;
        for (size_t i = 0; i < read.size(); ++i)
            if (read[i] != wanted[i] && !isDoubtful(letters[i]))
                return false;
        return true;
    }

    const PageTree& tree;
    const DWORD flags;
    const std::function<bool()>& goesOn;
    KernelWordReader reader;
    const WordList dictionaries;
};

} // namespace
} // namespace engine

using namespace engine;

LLEMissedText LLEFindRestsOfNames(const std::vector<std::u16string>& names, DWORD findFlags,
                                  const LLERedactedPage& page, const std::vector<RECT>& places,
                                  const std::vector<std::string>& languages,
                                  const std::function<bool()>& goesOn) {
    const DWORD how = findFlags | LLE_FIND_TOREDACT;
    const PageTree before(page.before);
    // The tree of the page as it is now may be a temporary, since the constructor takes the states
    // from it and keeps no reference. `before` is kept by reference and has to outlive both
    // helpers.
    const PartlyHidden letters(before, PageTree(page.after), places, how);
    RestReader reader(before, *page.picture, languages, how, goesOn);
    LLEMissedText missed;
    std::vector<LLERange> found;
    for (const std::u16string& name : names)
        for (const Rest& rest : RestFinder(before, letters, name, how).find()) {
            // The cheap test comes first, for isOf may read the picture up to four times. A place
            // accepted for one name isn't tried again for another, but a refused one is.
            if (std::ranges::count(found, rest.range.start, &LLERange::start) || !reader.isOf(name, rest))
                continue;
            found.push_back(rest.range);
            if (!std::ranges::count(missed.words, name))
                missed.words.push_back(name);
        }
    // `page.picture` must not be null, here as for the reader above. Without finds, `places` stays
    // empty.
    if (!found.empty())
        missed.places = inkOf(before, found, *page.picture);
    return missed;
}
