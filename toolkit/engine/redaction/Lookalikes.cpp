// What is left of a text on a page after it was hidden, as far as a search can't tell: the same letters with
// other signs between them, the same words in another order, and words that recognition may have misread.
#include "platform/core/Unicode.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/proofing/PageWord.h"
#include "toolkit/engine/proofing/WordList.h"
#include "toolkit/engine/redaction/BareText.h"
#include "toolkit/engine/redaction/Confusions.h"
#include "toolkit/engine/redaction/InPrint.h"
#include "toolkit/engine/redaction/MisreadName.h"
#include "toolkit/engine/redaction/NameWords.h"
#include "toolkit/engine/redaction/Occurrences.h"
#include "toolkit/engine/redaction/PaperLines.h"

#include <algorithm>
#include <memory>
#include <optional>

using namespace store;

namespace engine {
namespace {

constexpr size_t shortestMisread = 5; // letters
constexpr size_t leastPart = 2;       // letters of a text whose rest is hidden
constexpr size_t longNumber = 10;     // signs; hardly another one differs by a single sign

size_t mostMisread(size_t letters) {
    constexpr size_t longWord = 9;
    return letters < longWord ? 1 : 2;
}

std::u16string bareWord(Letters word, DWORD findFlags) {
    std::u16string text = spellingOf(word);
    std::erase_if(text, [](char16_t unit) { return !isWordLetter(unit); });
    return comparable(text, findFlags);
}

// A mail address is one word: others have the same end.
std::vector<std::u16string> bareWordsOf(std::u16string_view text, DWORD findFlags) {
    std::vector<LLELetter> letters;
    for (const char16_t unit : text)
        letters.push_back({.unit = unit});
    if (text.find(u'@') != text.npos && std::ranges::none_of(text, isSpace))
        return {bareWord(letters, findFlags)};
    std::vector<std::u16string> words;
    for (const LLERange range : wordsOf(letters, WordKind::User))
        words.push_back(bareWord(lettersOf(letters, range), findFlags));
    return words;
}

// Where a figure of the number was read as a letter, whichever it is: "E 88 40" for "1 88 40". Nothing when
// that isn't all.
std::optional<size_t> letterForFigure(std::u16string_view read, std::u16string_view number) {
    const auto [letter, figure] = std::ranges::mismatch(read, number);
    if (letter == read.end() || figure == number.end() || !platform::isLetter(*letter) ||
        !platform::isDigit(*figure) || !std::equal(letter + 1, read.end(), figure + 1, number.end()))
        return std::nullopt;
    return size_t(letter - read.begin());
}

// "Mecllroy" has one wrong letter, not two.
std::u16string withSameStrokes(std::u16string word) {
    std::ranges::replace_if(word, isStroke, u'l');
    return word;
}

// A word as it was read.
struct ReadWord {
    Letters letters;
    LLERange range; // in its paragraph
    std::u16string bare, withSameStrokes;
    bool isHidden;
};

} // namespace

// What the searches for all texts need of a page.
struct ComparedPage {
    ComparedPage(const TextRef& text, const TextRef& before, DWORD findFlags, DWORD hidingFlag,
                 const LLEWordList& dictionaries, const PaperLines* torn = nullptr)
        : tree(text), before(before), flags(findFlags | LLE_FIND_TOREDACT),
          hidden(hidingFlag | LETTER_REDACTED), dictionaries(dictionaries), torn(torn),
          now(tree, hidden, flags), then(before ? BareText(PageTree(before), LETTER_REDACTED, flags) : now) {}

    // The lines that the text has in pieces.
    struct OnPaper {
        PaperLines lines;
        std::unique_ptr<ComparedPage> page; // null when there are none
    };
    const OnPaper& onPaper(PaperLines::Gaps gaps) {
        std::optional<OnPaper>& paper = papers[gaps == PaperLines::Gaps::Any];
        if (!paper) {
            const PageTree whole(before ? before : tree.root());
            paper.emplace(OnPaper{PaperLines(whole, gaps)});
            const PaperLines& lines = paper->lines;
            if (!lines.areWhole())
                paper->page =
                    std::make_unique<ComparedPage>(lines.textOf(tree), before ? lines.textOf(whole) : nullptr,
                                                   flags, hidden, dictionaries, &lines);
        }
        return *paper;
    }

    // Those of each paragraph twice, since recognition may have made a sign of a letter: "MAR_OWE".
    struct Passage {
        int start;
        std::vector<ReadWord> words;
    };
    const std::vector<Passage>& passages() {
        if (read.empty())
            for (const ParagraphPlace& place : tree.paragraphs())
                for (const WordKind kind : {WordKind::User, WordKind::Recognised})
                    read.push_back({place.start, wordsIn(place.paragraph->letters, kind)});
        return read;
    }

    bool isKnown(Letters word) const {
        const std::u16string spelling = spellingOf(word);
        const int language = LLEFormatOf(word.front().format).character.language;
        return dictionaries->isListed(spelling, LANGUAGE_NONE) || dictionaries->isListed(spelling, language);
    }

    const PageTree tree;
    const TextRef before;
    const DWORD flags, hidden;
    const LLEWordList dictionaries;
    const PaperLines* const torn; // when the text is theirs
    const BareText now, then;

private:
    std::vector<ReadWord> wordsIn(Letters all, WordKind kind) const {
        std::vector<ReadWord> words;
        for (const LLERange range : wordsOf(all, kind)) {
            const Letters letters = lettersOf(all, range);
            const std::u16string bare = bareWord(letters, flags);
            const bool isHidden =
                std::ranges::any_of(letters, [&](const auto& letter) { return letter.flags & hidden; });
            words.push_back({letters, range, bare, withSameStrokes(bare), isHidden});
        }
        return words;
    }

    std::vector<Passage> read;
    std::optional<OnPaper> papers[2];
};

namespace {

class LookalikeFinder {
public:
    LookalikeFinder(ComparedPage& page, std::u16string_view what)
        : page(page), tree(page.tree), what(what), flags(page.flags), hidden(page.hidden),
          wanted(what, flags), torn(page.torn) {}

    std::vector<std::u16string> find() {
        findPartedOtherwise(page.then);
        findMisread();
        if (hasFigure(wanted.letters)) {
            findMisreadNumber(page.now);
            findCutNumber(page.now);
        } else {
            findMisreadName();
            findInOtherOrder(page.now);
        }
        if (!torn)
            findOnPaper();
        return std::move(found);
    }

    std::vector<std::u16string> findNearest() {
        const size_t most = hasFigure(wanted.letters) ? mostMisreadSigns(wanted.letters) : 0;
        for (size_t misread = 1; misread <= most && found.empty(); ++misread)
            for (const LLERange range : page.now.nearlyAs(wanted, misread, flags, tree))
                add(range);
        return std::move(found);
    }

private:
    void findPartedOtherwise(const BareText& page) {
        const size_t count = wanted.letters.size();
        for (size_t i = page.letters.find(wanted.letters); count > 0 && i != page.letters.npos;
             i = page.letters.find(wanted.letters, i + 1)) {
            const LLERange range{page.positions[i], page.positions[i + count - 1] + 1};
            const bool isInWord =
                !wanted.hasSigns && std::equal(wanted.partings.begin() + 1, wanted.partings.end(),
                                               page.partings.begin() + ptrdiff_t(i) + 1);
            if ((page.endsAt(i) && page.endsAt(i + count)) || (isInWord && mayBeJoined(range)))
                addLeft(range);
        }
    }

    // Recognition or a person may have left out the blank: "Marlowesaid". There is no "Grace" in "graceful".
    bool mayBeJoined(LLERange range) {
        if (!(flags & LLE_FIND_WHOLEWORD))
            return true;
        const ParagraphPlace& place = tree.paragraphAt(range.start);
        const auto reachesBeyond = [&](LLERange word) {
            const int start = place.start + word.start, end = place.start + word.end;
            return start < range.end && range.start < end && (start < range.start || range.end < end);
        };
        const Letters all = place.paragraph->letters;
        return wanted.letters.size() >= shortestMisread &&
               std::ranges::none_of(wordsOf(all, WordKind::User), [&](LLERange word) {
                   return reachesBeyond(word) && page.isKnown(lettersOf(all, word));
               });
    }

    // The same search in lines that the text has in pieces. Neighbouring columns may read like a name, too,
    // by chance or since they were a table.
    void findOnPaper() {
        const bool acrossColumns = haveSeveralWords(page.then);
        const auto& [lines, paper] =
            page.onPaper(acrossColumns ? PaperLines::Gaps::Any : PaperLines::Gaps::OfWords);
        if (paper)
            for (std::u16string& words : LookalikeFinder(*paper, what).find())
                if (!std::ranges::count(found, words))
                    found.push_back(std::move(words));
    }

    // Whether the page has each word of the text, and there are more than one.
    bool haveSeveralWords(const BareText& page) const {
        size_t words = 0;
        for (size_t first = 0, end = 0; first < wanted.letters.size(); first = end, ++words) {
            while (!wanted.endsAt(++end))
                ;
            if (page.letters.find(wanted.letters.substr(first, end - first)) == page.letters.npos)
                return false;
        }
        return words > 1;
    }

    // What isn't hidden of it: a part may have been, since it was to be hidden by itself too.
    void addLeft(LLERange range) {
        if (isInOnePlace(range))
            return;
        for (int position = range.start; position < range.end; ++position) {
            LLERange part{position, position}; // from its first letter to behind its last one
            size_t letters = 0;
            for (; position < range.end && !(tree.letterAt(position).flags & hidden); ++position)
                if (isWordLetter(tree.letterAt(position).unit))
                    part = {letters++ == 0 ? position : part.start, position + 1};
            if (letters >= std::min(leastPart, wanted.letters.size()))
                name(part);
        }
    }

    // Numbers, dates and addresses count as a whole: of groups of figures, many are nearly the same. An
    // address may have one wrong letter beside the right figures.
    void findMisreadNumber(const BareText& page) {
        const size_t count = wanted.letters.size();
        const std::u16string number = asNumber(wanted.letters, flags),
                             figures = platform::digitsOf(wanted.letters);
        const bool hasWords = count >= figures.size() + shortestMisread;
        const auto isWanted = [&](std::u16string_view read) {
            if (!hasFigure(read) && !hasWords)
                return false;
            return asNumber(read, flags) == number ||
                   (count >= shortestMisread && isMisread(read, wanted.letters, mostMisread(count), true)) ||
                   (count >= longNumber && hasMisreadFigure(page, read)) ||
                   (count >= shortestMisread && differsWhereDoubtful(page, read)) ||
                   (hasWords && platform::digitsOf(read) == figures &&
                    isMisread(read, wanted.letters, 1, false));
        };
        addWordsThat(page, isWanted);
    }

    // "5/24/2012" for "9/24/2012", of which recognition was sure but for the first figure.
    bool differsWhereDoubtful(const BareText& page, std::u16string_view read) const {
        if (read.size() != wanted.letters.size())
            return false;
        const auto first = size_t(read.data() - page.letters.data());
        size_t different = 0;
        for (size_t i = 0; i < read.size(); ++i)
            if (read[i] != wanted.letters[i] && (++different > mostMisread(read.size()) ||
                                                 !isDoubtful(tree.letterAt(page.positions[first + i]))))
                return false;
        return true;
    }

    // Not in a series whose numbers have letters there: "88 A 10", "88 B 10".
    bool hasMisreadFigure(const BareText& page, std::u16string_view read) const {
        const std::optional<size_t> at = letterForFigure(read, wanted.letters);
        const auto isAlike = [](char16_t one, char16_t other) {
            return platform::isDigit(one) == platform::isDigit(other);
        };
        for (size_t first = 0; at && first + read.size() <= page.letters.size(); ++first) {
            const std::u16string_view other = std::u16string_view(page.letters).substr(first, read.size());
            if (page.partings[first] && page.endsAt(first + read.size()) && other[*at] != read[*at] &&
                platform::isLetter(other[*at]) && std::ranges::equal(other, read, isAlike))
                return false;
        }
        return at.has_value();
    }

    // Several words count as a whole, too: each may be too short to be told from others.
    void findMisreadName() {
        const size_t count = wanted.letters.size();
        const bool hasWords =
            std::ranges::count(wanted.partings, BareText::Joined) < std::ssize(wanted.partings) - 1;
        if (!hasWords || count < shortestMisread)
            return;
        const MisreadName name(wanted, tree, page.now,
                               [this](LLERange word) { return page.isKnown(tree.letters(word)); });
        addWordsThat(page.now, [&](std::u16string_view read) {
            return isMisread(read, wanted.letters, mostMisread(count), true) || name.isReadAs(read);
        });
    }

    // "Marlowe, Howard", as registers have it, or the other way round.
    void findInOtherOrder(const BareText& page) {
        const std::u16string& name = wanted.letters;
        for (size_t first = 1; first < name.size(); ++first) {
            if (!wanted.partings[first])
                continue;
            const std::u16string turned = name.substr(first) + name.substr(0, first);
            for (size_t i = page.letters.find(turned); i != page.letters.npos;
                 i = page.letters.find(turned, i + 1))
                if (page.partings[i] && page.partings[i + name.size() - first] &&
                    page.endsAt(i + name.size()))
                    add({page.positions[i], page.positions[i + name.size() - 1] + 1});
        }
    }

    template <class IsWanted>
    void addWordsThat(const BareText& page, const IsWanted& isWanted) {
        const size_t count = wanted.letters.size();
        for (const LLERange range :
             page.passagesThat(count, mostMisread(count), [&](std::u16string_view read) {
                 return read != wanted.letters && isWanted(read);
             }))
            add(range);
    }

    // A number that runs over the edge of its cell, or whose end was too faint: what stands on the edge is
    // misread, and what stands behind it is lost or the next cell's.
    void findCutNumber(const BareText& page) {
        constexpr size_t manyFigures = 6;
        const std::u16string& number = wanted.letters;
        const size_t count = number.size(), mostLost = count < longNumber ? 1 : 3;
        const auto endsPart = [&](size_t i) {
            return i == page.letters.size() ||
                   (i < page.letters.size() && page.partings[i] == BareText::InNextParagraph);
        };
        for (size_t first = 0; first < page.letters.size(); ++first) {
            size_t same = 0;
            while (same < count && first + same < page.letters.size() &&
                   asFigure(page.letters[first + same], flags) == asFigure(number[same], flags) &&
                   !(same > 0 && endsPart(first + same)))
                ++same;
            const size_t end = first + same, figures = platform::digitsOf(number.substr(0, same)).size();
            const bool isCut = endsPart(end) || (endsPart(end + 1) && !platform::isDigit(page.letters[end]));
            if (page.partings[first] && same >= shortestMisread && same < count && same + mostLost >= count &&
                figures > 0 && (figures >= manyFigures || hasFigure(number.substr(same))) && isCut)
                add({page.positions[first], page.positions[end - 1] + 1});
        }
    }

    void findMisread() {
        std::vector<std::u16string> wanted = bareWordsOf(what, flags);
        std::erase_if(wanted, hasFigure);
        if (wanted.empty())
            return;
        std::vector<std::u16string> strokes;
        std::ranges::transform(wanted, std::back_inserter(strokes), withSameStrokes);
        const bool isShort = !isDistinctInPrint(what); // "AI" may be "Al", but isn't always
        const auto isSimilar = [&](const ReadWord& word) {
            for (size_t i = 0; i < wanted.size(); ++i)
                if (resembles(word.bare, wanted[i]) || resembles(word.withSameStrokes, strokes[i]) ||
                    isGuessOf(wanted[i], word.bare, word.letters))
                    return true;
            return false;
        };
        const auto mayBeWanted = [&](const ReadWord& word) {
            return !word.isHidden &&
                   ((isSimilar(word) && !page.isKnown(word.letters)) ||
                    (isShort && isSameInPrint(spellingOf(word.letters), what, LLE_FIND_MATCHCASE)));
        };
        const auto isWanted = [&](const ReadWord& word) {
            return !word.isHidden && std::ranges::count(wanted, word.bare) > 0;
        };
        for (const auto& [start, words] : page.passages())
            for (auto word = words.begin(); word != words.end(); ++word) {
                if (!mayBeWanted(*word))
                    continue;
                auto first = word, last = word; // "Howard Marbowe", with the words that were read well
                while (first != words.begin() && isWanted(*std::prev(first)))
                    --first;
                while (std::next(last) != words.end() && isWanted(*std::next(last)))
                    ++last;
                add({start + first->range.start, start + last->range.end});
            }
    }

    static bool resembles(const std::u16string& read, const std::u16string& wanted) {
        const auto [shorter, longer] = std::minmax({read.size(), wanted.size()});
        const size_t misread = mostMisread(longer);
        // Of short names only the letters that recognition confuses count: "Lane" isn't "Lange".
        return read.size() >= shortestMisread && longer - shorter <= 2 * misread && read != wanted &&
               isMisread(read, wanted, misread, wanted.size() < shortestMisread);
    }

    // As many letters may be wrong as recognition doubted: "Marbewe" for "Marlowe".
    static bool isGuessOf(const std::u16string& wanted, const std::u16string& read, Letters word) {
        constexpr size_t fewestLetters = 4;
        const ptrdiff_t doubtful = countDoubtful(word);
        return doubtful > 0 && wanted.size() >= fewestLetters && read != wanted && areAlike(read, wanted) &&
               std::ssize(word) > doubtful && distanceBetween(read, wanted) <= size_t(doubtful);
    }

    void add(LLERange range) {
        if (!isInOnePlace(range))
            name(range);
    }
    // Then the search in the page's own text has judged it.
    bool isInOnePlace(LLERange range) const { return torn && torn->rangesOf(range).size() < 2; }

    // With the rest of its words, as somebody will look for it.
    void name(LLERange range) {
        const auto goesOnAt = [&](int position) {
            const LLELetter letter = tree.letterAt(position);
            return letter.unit && !isSpace(letter.unit) && !(letter.flags & hidden);
        };
        while (goesOnAt(range.start - 1))
            --range.start;
        while (goesOnAt(range.end))
            ++range.end;
        std::u16string text = WordParts(tree.string(range)).core;
        std::ranges::replace_if(text, isSpace, u' ');
        if (std::ranges::count(found, text) == 0)
            found.push_back(text);
    }

    ComparedPage& page;
    const PageTree& tree;
    const std::u16string_view what;
    const DWORD flags, hidden;
    const BareText wanted;
    const PaperLines* const torn;
    std::vector<std::u16string> found;
};

} // namespace
} // namespace engine

LLEWordList LLEWordListOf(int sid) {
    return std::make_shared<const engine::WordList>(engine::wordListOf(sid));
}

LLELookalikes::LLELookalikes(const TextRef& text, DWORD findFlags, DWORD hidingFlag, const LLEWordList& words,
                             const TextRef& before)
    : page(std::make_shared<engine::ComparedPage>(text, before, findFlags, hidingFlag, words)) {}

std::vector<std::u16string> LLELookalikes::find(const std::u16string& what) {
    return engine::LookalikeFinder(*page, what).find();
}

std::vector<std::u16string> LLELookalikes::findNearestNumbers(const std::u16string& what) {
    return engine::LookalikeFinder(*page, what).findNearest();
}
