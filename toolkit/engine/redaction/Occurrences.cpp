/*
 * Finds where a wanted text stands on a page, allowing for case, accents, divided words and
 * misread letters as the find flags ask. Reading turns the page and the wanted text alike into
 * folded letters, each with the gap before it. SearchedText indexes the page's letters in pairs;
 * Finder takes its candidates from there, compares letter by letter and turns matches back into
 * page positions. SearchedPage keeps this ready for many searches, and for redaction also searches
 * the lines on paper when they are torn. LLETextSearch and LLEContains always search as for
 * redaction.
 */
#include "toolkit/engine/redaction/Occurrences.h"

#include "platform/core/Text.h"
#include "platform/core/Unicode.h"
#include "toolkit/engine/proofing/WordList.h"
#include "toolkit/engine/redaction/DropCaps.h"
#include "toolkit/engine/redaction/InPrint.h"
#include "toolkit/engine/redaction/PaperLines.h"
#include "toolkit/engine/tree/Words.h"

#include <algorithm>
#include <optional>

using namespace store;

namespace engine {

namespace {

// What stands between two letters.
enum Gap : unsigned {
    // The values are bits, and one gap may hold several: a dividing hyphen with a blank after it
    // gives Divided | LineEnd.
    Nothing = 0,
    Sign = 1, // an apostrophe or hyphen
    Blank = 2,
    Divided = 4,       // a hyphen at the end of a line
    BoxEnd = 8,        // also of a cell, when the next one stands beside it; so does what follows a tab
    ParagraphEnd = 16, // any other
    LineEnd = 32,      // with a blank
    AfterDropCap = 64, // whatever recognition has put there; the word may go on
};

struct Letter {
    char16_t unit;    // 0 for a redacted one
    char16_t written; // as it stands there, with its accent
    unsigned before;
    // `end` is exclusive. One character may become several letters with the same position, such as
    // a base letter and its accent when accents are kept.
    int position, end;
};

// Letters of names that the language of reading doesn't have, and what is always read for them: "Petrovié".
bool isReadForForeign(char16_t read, char16_t wanted) {
    static constexpr std::pair<std::u16string_view, std::u16string_view> foreign[] = {
        {u"ćč", u"éë¢g"}, {u"ł", u"t"}, {u"ø", u"g@"}, {u"ő", u"6"}};
    const auto isIn = [](char16_t unit, std::u16string_view letters) {
        return letters.find(platform::lower(unit)) != letters.npos;
    };
    // ASCII letters leave at once. The list works one way only: a wanted "ć" accepts a read "é",
    // but a wanted "é" doesn't accept a read "ć".
    return wanted >= 0x80 && std::ranges::any_of(foreign, [&](const auto& letter) {
               return isIn(wanted, letter.first) && isIn(read, letter.second);
           });
}

// Letters are all characters that aren't part of a gap: digits and signs such as "%" too.
class Reading {
public:
    Reading(std::u16string_view text, DWORD findFlags) : findFlags(findFlags) {
        // Gaps before the first letter go into its `before`; those after the last stay in `gap`,
        // where endsWithGap finds them.
        for (size_t i = 0; i < text.size(); ++i)
            if (text[i] != LLE_SOFT_HYPHEN && !addGap(text[i]))
                add(text[i], int(i));
    }

    Reading(const PageTree& tree, DWORD findFlags) : findFlags(findFlags) {
        for (const ParagraphPlace& place : tree.paragraphs()) {
            Part& part = parts.emplace_back(Part{letters.size(), letters.size()});
            add(place);
            part.end = letters.size();
            part.isDivided = gap & Divided;
            // This waits for the first letter of the next paragraph, together with a Divided that
            // may already stand in `gap`.
            gap |= place.endsBox() && (!place.table || place.separator == u'\t') ? BoxEnd : ParagraphEnd;
        }
    }

    struct Part { // a paragraph
        size_t first, end;
        bool isDivided = false;
    };
    std::vector<Letter> letters;
    std::u16string signs; // the same letters, without accents, as they are written
    std::vector<Part> parts;

    char16_t unitAt(size_t i) const { return i < letters.size() ? letters[i].unit : u'\0'; }
    // Also answers for the place after the last letter, so the same test serves for the end of a
    // word. A dividing hyphen alone doesn't start a new one.
    bool startsWord(size_t i) const {
        return i == 0 || i == letters.size() || letters[i].before & (BoxEnd | ParagraphEnd) ||
               (letters[i].before && !(letters[i].before & Divided)) || !isWordLetter(unitAt(i - 1)) ||
               !isWordLetter(unitAt(i));
    }
    // The word with that letter, as far as only its end and beginning are parted.
    LLERange wordAt(size_t i) const {
        size_t first = i, end = i + 1;
        while (first > 0 && !letters[first].before)
            --first;
        while (end < letters.size() && !letters[end].before)
            ++end;
        return {int(first), int(end)};
    }
    bool isParted(size_t i) const { return i == 0 || i == letters.size() || letters[i].before; }
    bool endsWithGap() const { return gap; }
    // Past the end unitAt gives 0, so letters[i] is read only for a real letter. Without this test
    // a search for "e" would stop inside an "é" whose accent is kept.
    bool endsLetter(size_t i) const { return !platform::isCombiningMark(unitAt(i)) || letters[i].before; }

private:
    void add(const ParagraphPlace& place) {
        const Letters read = place.paragraph->letters;
        const auto blankFrom = [&](size_t i) {
            return std::all_of(read.begin() + ptrdiff_t(i), read.end(),
                               [](const LLELetter& letter) { return isSpace(letter.unit); });
        };
        for (size_t i = 0; i < read.size(); ++i) {
            const LLELetter& letter = read[i];
            const bool endsLine = letter.flags & LETTER_LINEEND || blankFrom(i + 1);
            // A soft hyphen divides wherever it stands, any other only at the end of a line after
            // a word letter; the hyphen within "Smith-Jones" stays a Sign.
            const bool isHyphen =
                isSoftHyphen(letter) || letter.unit == u'¬' || plainSign(letter.unit) == u'-';
            if (isSpace(letter.unit) && endsLine)
                gap |= LineEnd;
            // A redacted letter stays in as 0 and takes the gap before it, so that the text on its
            // two sides doesn't run together.
            if (letter.flags & LETTER_REDACTED)
                addLetter(u'\0', u'\0', place.start + int(i));
            else if (isSoftHyphen(letter) ||
                     (isHyphen && endsLine && i > 0 && isWordLetter(read[i - 1].unit)))
                gap |= Divided;
            else if (isSpace(letter.unit) && gap & Divided && endsLine)
                continue;
            else if (!addGap(letter.unit)) {
                // The gap becomes AfterDropCap alone, which isSameGap lets pass; it would refuse a
                // ParagraphEnd between the initial and the rest of its word.
                if (gap && initial && isDropCapOf(*initial, read.subspan(i)))
                    gap = AfterDropCap;
                // Must come before add(), which clears the gap. A letter inside a word sets it
                // back to null.
                initial = gap || letters.empty() ? &letter : nullptr;
                add(letter.unit, place.start + int(i));
            }
        }
    }

    bool addGap(char16_t unit) {
        const char16_t plain = plainSign(unit);
        const unsigned kind = plain == u'\'' || plain == u'-' ? Sign : isSpace(plain) ? Blank : Nothing;
        // The result is 0 for a letter, which the caller then has to add itself.
        gap |= kind | (unit == u'\t' ? BoxEnd : Nothing);
        return kind;
    }

    // Of an accent that stands apart nothing may be left; it belongs to the letter before.
    void add(char16_t unit, int position) {
        // When redacting, an accent on its own yields nothing. With "e" at 4 and its accent at 5,
        // the end of "e" moves from 5 to 6, so that a match covers both.
        const std::u16string parts = comparable({&unit, 1}, findFlags);
        if (parts.empty() && !letters.empty() && !gap)
            letters.back().end = position + 1;
        for (const char16_t part : parts)
            addLetter(part, unit, position);
    }
    void addLetter(char16_t unit, char16_t written, int position) {
        letters.push_back({unit, written, std::exchange(gap, 0u), position, position + 1});
        // One sign for each letter, so that `signs` and `letters` share their indices. The capital
        // is restored here because `unit` may have been lowered.
        signs += platform::isCapital(written) ? platform::upper(unit) : unit;
    }

    const DWORD findFlags;
    // What has been passed since the last letter; addLetter hands it to the next one and starts
    // again from 0.
    unsigned gap = 0;
    const LLELetter* initial = nullptr; // the letter before, if it began a word
};

// What all searches in a text need of it.
struct SearchedText {
    // `reading` is made from the member `tree`, as `searched` has been moved away, so `tree` must
    // be declared before it.
    SearchedText(PageTree searched, DWORD findFlags) : tree(std::move(searched)), reading(tree, findFlags) {
        const std::vector<Letter>& letters = reading.letters;
        // Each letter is filed together with the one after it, the last with an empty Sign. The
        // number kept is the index in `letters`, not the position on the page.
        for (size_t i = 0; i < letters.size(); ++i)
            places.add(signOf(letters[i]), i + 1 < letters.size() ? signOf(letters[i + 1]) : Sign(), int(i));
    }

    using Sign = std::pair<char16_t, char16_t>; // of a letter `unit` and `written`
    static Sign signOf(const Letter& letter) { return {letter.unit, letter.written}; }

    const PageTree tree;
    const Reading reading;
    SignPlaces<Sign> places;
};

// Serves a single search: it only refers to the SearchedText, which must outlive it, and find()
// gives `found` away.
class Finder {
public:
    // `flags` must be those the page was read with, since the folded letters of both are compared
    // one to one.
    Finder(const SearchedText& searched, std::u16string_view text, DWORD flags)
        : tree(searched.tree), page(searched.reading), places(searched.places), wanted(text, flags),
          flags(flags), wholeWords(flags & LLE_FIND_WHOLEWORD), toRedact(flags & LLE_FIND_TOREDACT),
          mayLookAlike(toRedact && isDistinctInPrint(wanted.signs)), hasAddress(isAddress(text)),
          isNumber(toRedact && wanted.letters.size() >= shortestNumber &&
                   hasFigure(wanted, 0, wanted.letters.size())) {}

    LLEOccurrences find() {
        const size_t count = wanted.letters.size();
        size_t next = 0;
        // The end of a match is the least beginning for the next, so that they don't overlap. A
        // match may take more than `count` letters of the page, when a figure was read twice, but
        // not fewer.
        for (const size_t i : beginnings())
            if (i >= next && i + count <= page.letters.size())
                if (const size_t end = endOfMatch(i, 0, count); end && hasBorders(i, end)) {
                    add(i, end);
                    next = end;
                }
        // An empty paragraph can inherit the Divided of the one before it, but has no letters to
        // follow.
        for (size_t part = 0; part < page.parts.size(); ++part)
            if (page.parts[part].isDivided && page.parts[part].first < page.parts[part].end)
                followDivided(part);
        return std::move(found);
    }

private:
    static constexpr size_t leastPart = 2;      // letters; nobody divides a word after the first
    static constexpr size_t shortestNumber = 5; // "15" must not take "is"

    static bool hasFigure(const Reading& text, size_t first, size_t count) {
        return std::any_of(text.letters.begin() + ptrdiff_t(first),
                           text.letters.begin() + ptrdiff_t(first + count),
                           [](const Letter& letter) { return platform::isDigit(letter.unit); });
    }

    // Where the first two letters stand, or others that `areAlike` may take for them.
    std::vector<int> beginnings() const {
        const auto mayBe = [&](size_t i) {
            return [this, letter = wanted.letters[i]](const SearchedText::Sign& sign) {
                const auto [unit, written] = sign;
                return unit == letter.unit || (toRedact && isReadForForeign(written, letter.written)) ||
                       (mayLookAlike && isStroke(letter.unit) && isStroke(unit)) ||
                       areSameFigure(letter.unit, unit);
            };
        };
        if (wanted.letters.empty())
            return {};
        return places.of(mayBe(0), [&](const SearchedText::Sign& second) {
            // With "05123" wanted and "0O5123" on the page, the second letter is "O" instead of
            // "5". The place must pass here, or endOfMatch wouldn't get to see it.
            const bool mayBeFigureAgain = isNumber && platform::isDigit(asFigure(second.first, flags));
            return wanted.letters.size() == 1 || mayBe(1)(second) || mayBeFigureAgain;
        });
    }

    // Also where the wanted word and the page's only look the same. One that begins so must be whole: there
    // is no "Ian" in "lantern".
    bool isSame(size_t i, size_t at) const {
        if (wanted.unitAt(i) == page.unitAt(at) || isForeign(i, at))
            return true;
        if (!mayLookAlike || !isStroke(wanted.unitAt(i)) || !isStroke(page.unitAt(at)))
            return false;
        const LLERange word = wanted.wordAt(i);
        const size_t first = size_t(word.start), length = size_t(word.length());
        // Letter 4 of a word that begins at 3, tried at 20, puts the beginning of the word at 19.
        // Tested before the subtraction, which would wrap round below 0; the word must also end
        // within the page.
        if (at + first < i || at + first + length - i > page.letters.size())
            return false;
        const size_t start = at + first - i;
        std::u16string read = page.signs.substr(start, length);
        // Letters read for foreign ones are replaced by the wanted ones first, so that the
        // comparison in print judges only the others.
        for (size_t k = 0; k < length; ++k)
            if (isForeign(first + k, start + k))
                read[k] = wanted.signs[first + k];
        return (!isStroke(wanted.unitAt(first)) ||
                (page.startsWord(start) && page.startsWord(start + length))) &&
               isSameInPrint(read, std::u16string_view(wanted.signs).substr(first, length), flags);
    }
    bool isForeign(size_t i, size_t at) const {
        // letters[at] has no fallback past the end as unitAt has, hence the test of `at`.
        return toRedact && at < page.letters.size() &&
               isReadForForeign(page.letters[at].written, wanted.letters[i].written);
    }
    bool areSameFigure(char16_t one, char16_t other) const {
        return isNumber && asFigure(one, flags) == asFigure(other, flags);
    }
    bool areAlike(size_t i, size_t at) const {
        return isSame(i, at) || areSameFigure(wanted.unitAt(i), page.unitAt(at));
    }

    // Recognition may make two signs of one figure: "GB0O5".
    bool isFigureAgain(size_t i) const {
        const char16_t unit = page.unitAt(i), former = page.unitAt(i - 1);
        // `i` must be above 0. Just one of the two may be a digit, so a real "55" isn't taken for
        // one figure.
        return isNumber && i < page.letters.size() && !page.letters[i].before &&
               platform::isDigit(unit) != platform::isDigit(former) && areSameFigure(unit, former);
    }

    // The wanted letters from `first` on, from this place of the page. Returns the end there, or 0.
    size_t endOfMatch(size_t at, size_t first, size_t count) const {
        bool isExact = true;
        size_t end = at;
        for (size_t i = 0; i < count; ++i, ++end) {
            // Only tried when the wanted letter doesn't fit. For "GB051" on "GB0O51" the "5" meets
            // "O", which repeats the "0"; `end` steps over it, and five wanted letters take six of
            // the page.
            if (i > 0 && !areAlike(first + i, end) && isFigureAgain(end))
                ++end;
            if (end >= page.letters.size() || !areAlike(first + i, end) ||
                (i > 0 && !isSameGap(first + i, page.letters[end].before)))
                return 0;
            isExact &= isSame(first + i, end);
        }
        // A match that rests on figures looking like letters needs a real digit on the page:
        // "15150" is found in "1S15O", but not in "isiso".
        return (isExact || hasFigure(page, at, end - at)) && page.endsLetter(end) ? end : 0;
    }
    bool matches(size_t at, size_t first, size_t count) const {
        // followDivided reckons its places from the counts, so a match that took an extra letter
        // is refused.
        return endOfMatch(at, first, count) == at + count;
    }

    // Whether the wanted letter `i` may follow the one before it with this gap.
    bool isSameGap(size_t i, unsigned found) const {
        const unsigned asked = wanted.letters[i].before;
        // Asked first, because the gap of a divided word may hold a ParagraphEnd too, which is
        // refused below.
        if (found & (Divided | AfterDropCap) ||
            (hasAddress && !asked && found & (LineEnd | BoxEnd | ParagraphEnd)))
            return true; // a long address goes on anywhere
        if (found & ParagraphEnd)
            return false;
        if (isNumber && !((asked | found) & ~unsigned(Sign | Blank | LineEnd)))
            return true; // "07700 900461" is also "07700900461"
        const bool isBesideSign = !isWordLetter(wanted.unitAt(i - 1)) || !isWordLetter(wanted.unitAt(i));
        if (isBesideSign && !((asked | found) & Sign))
            return true; // as in "J. R." and "J.R."
        if (!asked)
            return !found;
        // "Smith-Jones" is found in "Smith Jones", and when redacting also in "SmithJones"; "Ann
        // Lee" isn't found in "AnnLee".
        return found || (toRedact && !(asked & Blank)); // an apostrophe or hyphen is easily overlooked
    }

    // A text such as "pre-" isn't the beginning of "present".
    bool hasBorders(size_t first, size_t end) const {
        // letters[0] exists, since beginnings() offers no place for an empty text.
        return (!wanted.letters[0].before || page.isParted(first)) &&
               (!wanted.endsWithGap() || page.isParted(end)) &&
               (!wholeWords || (page.startsWord(first) && page.startsWord(end)));
    }

    // Cells are marked one by one: a selection that reaches over several takes them whole.
    void add(size_t first, size_t end) {
        const LLERange range{page.letters[first].position, page.letters[end - 1].end};
        const TextNode* former = nullptr;
        for (const ParagraphPlace& place : tree.paragraphsIn(range)) {
            // Paragraphs of the same cell or outside tables lengthen the range, another cell opens
            // a new one. The first paragraph has no former, so there is a range before back() is
            // used.
            const bool isSameRange = former && (former == place.box || !place.table);
            if (!isSameRange)
                found.ranges.push_back({std::max(range.start, place.start), 0});
            found.ranges.back().end = std::min(range.end, place.end());
            former = place.box;
        }
    }

    // The column goes on somewhere else when a picture, table or note lies in between.
    void followDivided(size_t part) {
        const size_t end = page.parts[part].end;
        // The longest beginning comes first. With "Samuel" wanted and "Sam-" at the end of the
        // paragraph, 5 and 4 letters fail, 3 fit, and "uel" is left to look for. For an empty text
        // `count` wraps round to a huge number, which the last condition stops.
        for (size_t count = wanted.letters.size() - 1; count >= leastPart && count < wanted.letters.size();
             --count) {
            const size_t start = end - count, rest = wanted.letters.size() - count;
            // `start` may have wrapped round if the paragraph is shorter than `count`, so the
            // length must be tested before it is used.
            if (count > end - page.parts[part].first || rest < leastPart || !matches(start, 0, count) ||
                !page.startsWord(start))
                continue;
            if (end + rest <= page.letters.size() && matches(end, count, rest))
                return; // has been found as a whole
            bool isFound = false;
            // More than one paragraph may begin with the rest of the word, and all that do are
            // marked.
            for (const auto& [first, last, isDivided] : page.parts)
                if (first != end && last - first >= rest && matches(first, count, rest) &&
                    page.startsWord(first + rest)) {
                    add(first, first + rest);
                    isFound = true;
                }
            // The beginning is marked only along with a continuation. Otherwise it is reported as
            // open, with the text up to the end of its paragraph, unless the next paragraph shows
            // that it is another word.
            if (isFound)
                add(start, end);
            else if (!goesOnAt(end))
                found.openParts.push_back(
                    {int(part), tree.string({page.letters[start].position, tree.paragraphs()[part].end()})});
            return;
        }
    }

    // Whether the next paragraph plainly continues the word, so that it is another one.
    bool goesOnAt(size_t next) const {
        if (next == page.letters.size())
            return false;
        const char16_t last = tree.letterAt(page.letters[next - 1].position).unit,
                       first = tree.letterAt(page.letters[next].position).unit;
        // After "Sam-" a paragraph that begins with "ple" goes on, small letter after small
        // letter; one that begins with "Chapter" doesn't, and the part stays open.
        return platform::isLetter(first) && platform::isCapital(first) == platform::isCapital(last);
    }

    const PageTree& tree;
    const Reading& page;
    const SignPlaces<SearchedText::Sign>& places;
    const Reading wanted;
    const DWORD flags;
    // Members are initialised in the order of declaration: `wanted` and `toRedact` must stand
    // before `mayLookAlike` and `isNumber`, which are worked out from them.
    const bool wholeWords, toRedact, mayLookAlike, hasAddress, isNumber;
    LLEOccurrences found;
};

// Accents of Latin, Greek and Cyrillic letters. Other scripts write vowels with such marks.
bool isAccent(char16_t unit) { return unit >= 0x0300 && unit <= 0x036F; }

// Unicode doesn't decompose these letters, so erasing accents leaves their strokes. The two
// strings go by the same index: a letter added to one needs its partner in the other.
char16_t withoutStroke(char16_t letter) {
    constexpr std::u16string_view with = u"łŁøØđĐðÐħĦŧŦı", without = u"lLoOdDdDhHtTi";
    const size_t i = with.find(letter);
    return i == with.npos ? letter : without[i];
}

} // namespace

std::u16string comparable(std::u16string_view text, DWORD findFlags) {
    const bool ignoresCase = !(findFlags & LLE_FIND_MATCHCASE);
    std::u16string result;
    // The result may be longer than the text, or empty for a lone accent when redacting, so an
    // index in one doesn't hold for the other.
    for (const char16_t unit : text)
        if (unit < 0x80 && unit != u'`') // most letters, and a page has thousands
            result += ignoresCase ? platform::lower(unit) : unit;
        else
            result += platform::decomposed(std::u16string(1, plainSign(unit)), ignoresCase);
    if (findFlags & LLE_FIND_TOREDACT) {
        // Works only after the decomposition, when accents are units of their own.
        std::erase_if(result, isAccent);
        std::ranges::transform(result, result.begin(), withoutStroke);
    }
    return result;
}

char16_t asFigure(char16_t unit, DWORD findFlags) {
    constexpr std::u16string_view figures = u"0115811";
    // When case is ignored, folded units are small already and small keys are enough. With case
    // kept, "O" counts as 0 but "o" doesn't. Digits aren't among the keys and come back unchanged.
    const size_t i = std::u16string_view(findFlags & LLE_FIND_MATCHCASE ? u"OIlSB|]" : u"oilsb|]").find(unit);
    return i < figures.size() ? figures[i] : unit;
}

// Other flags are masked out, so that suits() doesn't turn down a prepared page because of them.
static constexpr DWORD countingFlags = LLE_FIND_MATCHCASE | LLE_FIND_WHOLEWORD | LLE_FIND_TOREDACT;

struct SearchedPage::Prepared {
    Prepared(PageTree tree, DWORD findFlags) : findFlags(findFlags), text(std::move(tree), findFlags) {
        if (findFlags & LLE_FIND_TOREDACT)
            lines.emplace(text.tree, PaperLines::Gaps::OfWords);
        // `lines` is needed again after this: occurrencesOf uses it to turn ranges in the second
        // text back into ranges of the page.
        if (lines && !lines->areWhole())
            onPaper.emplace(PageTree(lines->textOf(text.tree)), findFlags);
        // Unlike `text.places`, these are the units as read, not folded, under their positions on
        // the page. A soft hyphen and the end of a paragraph count as 0.
        for (const ParagraphPlace& place : text.tree.paragraphs())
            for (int i = 0; i < place.length(); ++i)
                signs.add(unitAt(place, i), unitAt(place, i + 1), place.start + i);
    }

    static char16_t unitAt(const ParagraphPlace& place, int i) {
        const Letters letters = place.paragraph->letters;
        return i < place.length() && !isSoftHyphen(letters[size_t(i)]) ? letters[size_t(i)].unit : u'\0';
    }

    const DWORD findFlags;
    const SearchedText text;
    std::optional<PaperLines> lines;
    std::optional<SearchedText> onPaper; // when lines are torn
    SignPlaces<char16_t> signs;
    std::optional<std::pair<std::u16string, LLEOccurrences>>
        latest; // who goes from place to place asks again
};

SearchedPage::SearchedPage(PageTree tree, DWORD findFlags)
    : prepared(std::make_unique<Prepared>(std::move(tree), findFlags & countingFlags)) {}
SearchedPage::~SearchedPage() = default;

const PageTree& SearchedPage::tree() const { return prepared->text.tree; }
DWORD SearchedPage::findFlags() const { return prepared->findFlags; }
bool SearchedPage::suits(DWORD findFlags) const { return prepared->findFlags == (findFlags & countingFlags); }
const SignPlaces<char16_t>& SearchedPage::signs() const { return prepared->signs; }

// The reference points into `latest`, so it holds only until another text is asked for. Although
// const, this method writes there.
const LLEOccurrences& SearchedPage::occurrencesOf(std::u16string_view text) const {
    // The names are bound by the order of Prepared's fields: whoever adds or moves one there must
    // change this line too.
    auto& [findFlags, own, lines, onPaper, signs, latest] = *prepared;
    if (latest && latest->first == text)
        return latest->second;
    LLEOccurrences found = Finder(own, text, findFlags).find();
    // Only ranges are taken from the search on paper; the open parts remain those of the page's
    // own order.
    if (onPaper)
        for (const LLERange range : Finder(*onPaper, text, findFlags).find().ranges)
            std::ranges::copy(lines->rangesOf(range), std::back_inserter(found.ranges));
    // An occurrence may turn up in both searches. unique() compares only neighbours, hence the
    // sorting; ranges that overlap but differ both stay.
    std::ranges::sort(found.ranges, {}, &LLERange::start);
    found.ranges.erase(std::unique(found.ranges.begin(), found.ranges.end()), found.ranges.end());
    return latest.emplace(text, std::move(found)).second;
}

// Returns a copy, because the page that owns the result is gone after this statement. For several
// texts on one page a SearchedPage saves preparing it again.
LLEOccurrences occurrencesOf(const PageTree& tree, std::u16string_view text, DWORD findFlags) {
    return SearchedPage(tree, findFlags).occurrencesOf(text);
}

} // namespace engine

using namespace engine;

// "Zoë" becomes "zoe": without LLE_FIND_MATCHCASE letters are lowered, and LLE_FIND_TOREDACT drops
// the accents.
std::u16string LLEFoldForRedaction(std::u16string_view word) { return comparable(word, LLE_FIND_TOREDACT); }

// Copies of a search share one page through the pointer, and with it the latest result.
LLETextSearch::LLETextSearch(const TextRef& text, DWORD findFlags)
    : page(std::make_shared<SearchedPage>(PageTree(text), findFlags | LLE_FIND_TOREDACT)) {}

// Builds a page of a single paragraph, so that plain text is searched by the same rules. Line
// breaks in it don't make new paragraphs.
LLETextSearch::LLETextSearch(const std::u16string& text, DWORD findFlags) {
    const auto paragraph = std::make_shared<Paragraph>();
    for (const char16_t unit : text)
        paragraph->letters.push_back({.unit = unit});
    const auto box = std::make_shared<TextNode>();
    box->paragraphs = {paragraph};
    const auto body = std::make_shared<TextNode>();
    body->kind = LayoutKind::Body;
    body->children = {box};
    *this = LLETextSearch(std::make_shared<PageText>(PageText{.body = body}), findFlags);
}

LLEOccurrences LLETextSearch::occurrencesOf(const std::u16string& what) const {
    return page->occurrencesOf(what);
}
bool LLETextSearch::isReadable(const std::u16string& what, DWORD hidingFlag) const {
    return engine::isReadable(*page, what, hidingFlag);
}

// Prepares the text anew on each call; to look for several names in one text, keep an
// LLETextSearch.
bool LLEContains(const std::u16string& text, const std::u16string& wanted, DWORD findFlags) {
    return LLETextSearch(text, findFlags).has(wanted);
}
