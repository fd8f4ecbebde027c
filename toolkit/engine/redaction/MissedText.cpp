// Comparing what a picture shows after redaction with what was to be hidden.
#include "platform/core/Unicode.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/LLEUtils.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/proofing/PageWord.h"
#include "toolkit/engine/proofing/WordList.h"
#include "toolkit/engine/redaction/BareText.h"
#include "toolkit/engine/redaction/InPrint.h"
#include "toolkit/engine/redaction/InkFinder.h"
#include "toolkit/engine/redaction/NameWords.h"
#include "toolkit/engine/redaction/Occurrences.h"
#include "toolkit/engine/redaction/Redaction.h"

#include <algorithm>
#include <map>

using namespace store;

namespace engine {
namespace {

constexpr size_t leastLetters = 3; // shorter words stand on a page by chance, or are misread

// The range counts positions in the tree that the word was taken from. Words of two readings can
// therefore be compared by key and place, not by range.
struct Word {
    std::u16string key; // equal for words that are the same to a reader
    LLERange range;
    RECT place{};
};
using WordsOfPage = std::vector<Word>; // in reading order

bool isRedacted(const LLELetter& letter) { return letter.flags & LETTER_REDACTED; }

// A soft hyphen is dropped, so that a word divided at the end of a line equals the undivided one.
// The key serves for comparing and isn't meant to be shown.
std::u16string keyOf(const PageTree& tree, LLERange range) {
    std::u16string text = tree.string(range);
    std::erase(text, char16_t(LLE_SOFT_HYPHEN));
    std::u16string key = LLEFoldForRedaction(text);
    std::ranges::replace_if(key, isStroke, u'l'); // two readings of one word may differ in it
    return key;
}

WordsOfPage wordsOn(const PageTree& tree) {
    WordsOfPage words;
    for (const ParagraphPlace& place : tree.paragraphs()) {
        const Letters letters = place.paragraph->letters;
        for (const LLERange range : wordsOf(letters, WordKind::User)) {
            const Letters own = lettersOf(letters, range);
            // Words are found within their paragraph, while the rest of the code counts from the
            // beginning of the page.
            const LLERange onPage{place.start + range.start, place.start + range.end};
            // One redacted letter is enough to leave out the whole word.
            if (isWordLetter(own.front().unit) && std::ranges::none_of(own, isRedacted))
                words.push_back({keyOf(tree, onPage), onPage, placeOf(own)});
        }
    }
    return words;
}

// What was redacted in one go, within one paragraph.
std::vector<LLERange> redactedPassages(const PageTree& before, const PageTree& after) {
    std::vector<LLERange> passages;
    // Both trees are asked for the same position, so redaction must have kept the count of
    // letters. Should the later text be shorter, what lies beyond its end is passed over.
    for (const ParagraphPlace& place : before.paragraphs())
        for (int position = place.start; position < std::min(place.end(), after.length()); ++position) {
            // What was already redacted before isn't part of this go, and it ends a passage.
            if (!isRedacted(after.letterAt(position)) || isRedacted(before.letterAt(position)))
                continue;
            // Paragraphs follow each other without a gap in the count, so their beginning has to
            // be tested, too: with one starting at 12, the letters 10 to 14 give the passages 10
            // to 12 and 12 to 15, ends not included.
            if (passages.empty() || passages.back().end != position || position == place.start)
                passages.push_back({position, position});
            passages.back().end = position + 1;
        }
    return passages;
}

// A capital at the beginning, no figure, and unknown both to the list without a language and to
// that of the first letter's language. The word mustn't be empty, as its first letter is looked
// at.
bool isName(const PageTree& tree, const Word& word, const WordList& dictionaries) {
    const std::vector<LLELetter> letters = tree.letters(word.range);
    const std::u16string spelling = spellingOf(letters);
    const int language = LLEFormatOf(letters.front().format).character.language;
    return platform::isLetter(spelling.front()) && platform::isCapital(spelling.front()) &&
           std::ranges::none_of(spelling, platform::isDigit) &&
           !dictionaries.isListed(spelling, LANGUAGE_NONE) && !dictionaries.isListed(spelling, language);
}

// Ends aren't included: 3 to 5 and 5 to 8 touch, but share nothing.
bool shareLetters(LLERange one, LLERange other) { return one.start < other.end && other.start < one.end; }
bool isIn(const std::vector<LLERange>& ranges, int position) {
    return std::ranges::any_of(ranges, [&](LLERange range) {
        return shareLetters(range, {position, position + 1});
    });
}

// Blanks are made alike before comparing, so that a passage broken across two lines isn't listed
// beside the same one on a single line.
void addOnce(std::vector<std::u16string>& texts, std::u16string text) {
    std::ranges::replace_if(text, isSpace, u' ');
    if (!std::ranges::count(texts, text))
        texts.push_back(std::move(text));
}

// Whether most words around that position, as far as both readings have them once, stand elsewhere in the
// picture than the text says: it was turned or moved, or reading has misplaced that line.
bool isMisplacedAt(int position, const WordsOfPage& left, const WordsOfPage& seen) {
    constexpr size_t witnesses = 5;
    // A word that stands there twice can't be a witness, as nobody could say which of the two
    // places belongs to which.
    const auto isOnce = [](const WordsOfPage& words, const std::u16string& key) {
        return std::ranges::count(words, key, &Word::key) == 1;
    };
    std::vector<const Word*> nearest;
    for (const Word& word : left)
        nearest.push_back(&word);
    // Counted in letters of the text, so `position` has to be one of the tree that `left` was made
    // from.
    std::ranges::sort(nearest, {}, [&](const Word* word) { return std::abs(word->range.start - position); });
    size_t found = 0, misplaced = 0;
    for (const Word* word : nearest) {
        if (found == witnesses)
            break;
        // Short words, those without a place and those not found exactly once in both readings are
        // skipped and don't use up one of the five.
        if (word->key.size() < leastLetters || IsRectEmpty(&word->place) || !isOnce(left, word->key) ||
            !isOnce(seen, word->key))
            continue;
        ++found;
        misplaced += !platform::overlap(word->place, std::ranges::find(seen, word->key, &Word::key)->place);
    }
    // Of five witnesses three must be misplaced, of two both. Without any witness the answer is
    // no, and the places are believed.
    return 2 * misplaced > found;
}

// A word that is only partly in the passage belongs to it as well.
WordsOfPage wordsIn(LLERange passage, const WordsOfPage& words) {
    WordsOfPage own;
    std::ranges::copy_if(words, std::back_inserter(own),
                         [&](const Word& word) { return shareLetters(word.range, passage); });
    return own;
}

// The passages, and names in them that no dictionary has: what may be read where nobody has marked it.
std::vector<std::u16string> textsOf(const PageTree& before, const std::vector<LLERange>& passages,
                                    const WordsOfPage& words, const WordList& dictionaries) {
    std::vector<std::u16string> texts;
    // The length counts all positions, blanks included. Shorter texts would be found all over a
    // page.
    const auto add = [&](LLERange range) {
        if (range.length() >= int(leastLetters))
            addOnce(texts, before.string(range));
    };
    for (const LLERange passage : passages) {
        // The passage comes before its names. A passage that is nothing but one name is listed
        // once, thanks to addOnce.
        add(passage);
        for (const Word& word : wordsIn(passage, words))
            if (isName(before, word, dictionaries))
                add(word.range);
    }
    return texts;
}

// Works with three readings: the text before redaction, what is left of it, and what was read from
// the picture afterwards. The first two share their positions and yield the passages; the third is
// related to them by places and keys. Where a passage's place can be relied on, its words are
// looked for there, otherwise its text is looked for on the whole page.
class MissedPassages {
public:
    MissedPassages(const LLERedactedPage& page, const PageText& shown)
        : before(page.before), left(page.after), seen(shown), passages(redactedPassages(before, left)),
          wordsBefore(wordsOn(before)), wordsLeft(wordsOn(left)), wordsSeen(wordsOn(seen)) {}

    // In what is shown. `former` is the picture before.
    std::vector<LLERange> find(const std::shared_ptr<Picture>& former) const {
        // Without a former picture the pixels stay empty, and what the text says about a letter's
        // ink has to do.
        const Pixels ink = former ? former->blackWhite()->pixels() : Pixels();
        const auto hasInk = [&](const LLELetter& letter) {
            return letter.hasInk() && (!ink || ink.countInk(former->inPixels(letter.place)) > 0);
        };
        std::vector<LLERange> found;
        for (const LLERange passage : passages) {
            std::vector<LLELetter> letters = before.letters(passage);
            std::erase_if(letters, [](const LLELetter& letter) { return isSpace(letter.unit); });
            // More than half of the letters must have had ink at their places in the former
            // picture; if the text lies beside its print, the places say nothing. A passage of
            // mere blanks has no letters to count and takes the other way, too.
            const bool isPlaceKnown = 2 * std::ranges::count_if(letters, hasInk) > std::ssize(letters) &&
                                      !isMisplacedAt(passage.start, wordsLeft, wordsSeen);
            // With InDoubt::None, since a text that stands legitimately elsewhere on the page
            // would otherwise be reported as missed.
            std::ranges::copy(isPlaceKnown ? wordsAtPlaceOf(passage)
                                           : beyondTheText(before.string(passage), InDoubt::None),
                              std::back_inserter(found));
        }
        return found;
    }

    // Returns the texts as the picture's reading spells them, which may differ from the passage.
    // Here a doubt counts as a find, provided there are more than the text accounts for.
    std::vector<std::u16string> elsewhere(const WordList& dictionaries) const {
        std::vector<std::u16string> found;
        for (const std::u16string& text : textsOf(before, passages, wordsBefore, dictionaries))
            for (const LLERange range : beyondTheText(text, InDoubt::All))
                addOnce(found, seen.string(range));
        return found;
    }

private:
    // Any of its words that the picture shows there, or touching it.
    std::vector<LLERange> wordsAtPlaceOf(LLERange passage) const {
        const WordsOfPage own = wordsIn(passage, wordsBefore);
        // Letters and words are both turned level by the direction of the passage's paragraph, so
        // that "left" and "right" below also hold for text that runs up or down.
        const int direction = before.paragraphAt(passage.start).box->direction;
        std::vector<RECT> letters;
        for (int position = passage.start; position < passage.end; ++position)
            letters.push_back(levelPlaceOf(before, position));
        const auto isThere = [&](const Word& word) {
            RECT place = word.place;
            LLEUtils::ORIGINALtoHORIZONTAL(direction, place);
            // A quarter of the word's height on either side: one 240 twips high may stand 60
            // beside a letter and still touch it.
            const int gap = heightOf(place) / 4;
            return std::ranges::any_of(letters, [&](const RECT& letter) {
                return isOnLineOf(place, letter) && letter.left < place.right + gap &&
                       place.left - gap < letter.right;
            });
        };
        std::vector<LLERange> found;
        // The word must be one of the passage, stand at it, and not be accounted for by the text
        // that is left.
        for (const Word& word : wordsSeen)
            if (std::ranges::count(own, word.key, &Word::key) && isThere(word) && !isLeft(word))
                found.push_back(word.range);
        return found;
    }
    // The same word may rightly remain right beside a redacted one. It is recognised by an equal
    // key and a place that overlaps.
    bool isLeft(const Word& shown) const {
        return std::ranges::any_of(wordsLeft, [&](const Word& word) {
            return word.key == shown.key && platform::overlap(word.place, shown.place);
        });
    }

    // Where the picture shows it and the text that is left doesn't have it. When places can't tell which ones
    // these are, `inDoubt` says whether it is all of them or none.
    enum class InDoubt { All, None };
    std::vector<LLERange> beyondTheText(const std::u16string& text, InDoubt inDoubt) const {
        constexpr DWORD how = LLE_FIND_TOREDACT | LLE_FIND_WHOLEWORD;
        const std::vector<LLERange> shown = occurrencesOf(seen, text, how).ranges,
                                    known = occurrencesOf(left, text, how).ranges;
        // Either reading may have one in several places that the other has in one.
        const auto onlyIn = [](const PageTree& tree, std::vector<LLERange> ranges, const PageTree& other,
                               const std::vector<LLERange>& others) {
            std::erase_if(ranges, [&](LLERange range) {
                return std::ranges::any_of(others, [&](LLERange there) {
                    return platform::overlap(placeOf(tree.letters(range)), placeOf(other.letters(there)));
                });
            });
            return ranges;
        };
        const std::vector<LLERange> beyond = onlyIn(seen, shown, left, known),
                                    misplaced = onlyIn(left, known, seen, shown);
        // If each one that the text still has was also seen at its place, the others must be
        // beyond it. If not, some of them may just be misplaced. With three unmatched in the
        // picture and two in the text at least one is too many, and All returns the three; with
        // two and two nothing is returned.
        const bool areTold =
            misplaced.empty() || (inDoubt == InDoubt::All && beyond.size() > misplaced.size());
        return areTold ? beyond : std::vector<LLERange>();
    }

    const PageTree before, left, seen;
    const std::vector<LLERange> passages;
    const WordsOfPage wordsBefore, wordsLeft, wordsSeen;
};

// Whether most of the ground between a letter's strokes is black now, so that nobody can read it any more.
class HiddenLetters {
public:
    // Keeps references to both pictures, which have to outlive it, even when it is moved into a
    // lambda.
    HiddenLetters(const Picture& before, const Picture& now) : before(before), now(now) {}
    bool operator()(const LLELetter& letter) const {
        // A letter is hidden when at most a quarter of its ground is left: of 400 pixels 100 or
        // fewer. Pixels are counted in each picture by itself, so the two need the same
        // resolution. Letters without ink show nothing and count as hidden, or a blank would keep
        // a hidden passage visible.
        return !letter.hasInk() || 4 * now.groundIn(letter.place) <= before.groundIn(letter.place);
    }

private:
    struct Sheet {
        // Black and white is made once here, not again for each letter.
        explicit Sheet(const Picture& picture) : picture(picture), ink(picture.blackWhite()->pixels()) {}
        int64_t groundIn(const RECT& place) const {
            const RECT area = picture.inPixels(place);
            return platform::areaOf(area) - ink.countInk(area);
        }
        const Picture& picture;
        const Pixels ink;
    };
    const Sheet before, now;
};

// Runs of letters of the picture. A blank goes only between two that do.
std::vector<LLERange> printedRanges(const PageTree& tree,
                                    const std::function<bool(const LLELetter& letter, int position)>& goes) {
    std::vector<LLERange> ranges;
    for (const ParagraphPlace& place : tree.paragraphs())
        for (int position = place.start; position < place.end(); ++position) {
            const LLELetter& letter = place.paragraph->letters[size_t(position - place.start)];
            // Any of these ends the run, so a redacted letter is never bridged.
            if (isRedacted(letter) || !letter.hasInk() || !goes(letter, position))
                continue;
            if (ranges.empty() || ranges.back().end != position)
                ranges.push_back({position, position});
            ranges.back().end = position + 1;
        }
    const auto isBlank = [&](int position) { return isSpace(tree.letterAt(position).unit); };
    for (LLERange& range : ranges) {
        // Blanks were let in like other letters. At the ends they are cut off, and a run of
        // nothing else becomes empty and is erased below.
        while (range.length() > 0 && isBlank(range.start))
            ++range.start;
        while (range.length() > 0 && isBlank(range.end - 1))
            --range.end;
    }
    std::erase_if(ranges, [](LLERange range) { return range.length() == 0; });
    return ranges;
}

// The places move into the function, which may thus outlive the caller's list. The middle of a
// letter decides, so one that only juts in from beside doesn't count. The position is taken
// because printedRanges hands it over.
auto liesIn(std::vector<RECT> places) {
    return [places = std::move(places)](const LLELetter& letter, int) {
        const POINT middle = platform::centreOf(letter.place);
        return std::ranges::any_of(places, [&](const RECT& area) { return PtInRect(&area, middle); });
    };
}

// Other words that a person has typed over printed ones, such as "Mr B." or "Thornton" for "Thornbury". One
// that only differs as if it was misread is none.
std::vector<LLERange> otherWordsOver(const WordsOfPage& printed, const PageTree& tree) {
    const auto isTyped = [](const LLELetter& letter) { return (letter.flags & LETTER_TYPED) != 0; };
    std::vector<POINT> typed;
    for (const LLELetter& letter : tree.letters({0, tree.length()}))
        if (isTyped(letter))
            typed.push_back(platform::centreOf(letter.place));
    // More than half of the letters must be typed, and the difference must exceed what misreading
    // explains. Both words are compared by their keys, so that case or a stroke doesn't make
    // another word.
    const auto isOther = [&](LLERange range, const std::u16string& key) {
        return 2 * std::ranges::count_if(tree.letters(range), isTyped) > range.length() &&
               distanceBetween(keyOf(tree, range), key) > mostMisreadSigns(key);
    };
    std::vector<LLERange> others;
    for (const Word& word : printed)
        if (std::ranges::any_of(typed, [&](POINT centre) { return PtInRect(&word.place, centre); }))
            for (const LLERange range : printedRanges(tree, liesIn({word.place})))
                if (isOther(range, word.key))
                    others.push_back(range);
    return others;
}

// Marks the ranges as redacted in a copy of the text and returns its root. The picture handed over
// is empty, as there is only text to change. Without ranges the text stays as it was.
TextRef without(const std::vector<LLERange>& ranges, const PageTree& tree) {
    NodeIds ids;
    PageEditor editor(tree, ids);
    std::shared_ptr<Picture> none;
    if (!ranges.empty())
        redact(editor, ranges, none);
    return editor.tree().root();
}

// Nobody takes "Howard" and "Lindqvist" for one name when another one lies black between them. Reading leaves
// such bars out. Between white words on a black ground lies nothing but that ground.
bool isPartedByBar(const std::vector<LLELetter>& letters, const Picture& picture, const Pixels& ink) {
    // More than half of the pixels. An empty area is never black.
    const auto isBlack = [&](const RECT& place) {
        const RECT area = picture.inPixels(place);
        return 2 * int64_t(ink.countInk(area)) > platform::areaOf(area);
    };
    RECT word{}, former{}; // that word's last letter
    bool isApart = false;
    for (const LLELetter& letter : letters) {
        // Remembers a blank until the next letter with ink, however many letters without ink come
        // between.
        isApart |= isSpace(letter.unit);
        if (isSpace(letter.unit) || !letter.hasInk())
            continue;
        const RECT& place = letter.place;
        if (std::exchange(isApart, false) && !IsRectEmpty(&word)) {
            // The gap between two letters: if one ends at 200 and the next begins at 500, the
            // larger left is 500 and the smaller right 200, which ordered() puts right to 200 and
            // 500. The same holds from top to bottom, so it also works across lines.
            const RECT between =
                ordered({std::max(former.left, place.left), std::max(former.top, place.top),
                         std::min(former.right, place.right), std::min(former.bottom, place.bottom)});
            // If the word before is mostly black itself, it is white on black, and the black gap
            // is its ground and no bar.
            if (isBlack(between) && !isBlack(word))
                return true;
            // Starts anew, so that the next gap is compared with the word right before it;
            // UnionRect ignores the empty rectangle.
            word = {};
        }
        UnionRect(&word, &word, &place);
        former = place;
    }
    return false;
}

// `parts`: by the beginnings of ranges that only have a part of a text, that text.
LLEMissedText missedText(const PageTree& seen, std::vector<LLERange> ranges, const Picture& picture,
                         const std::map<int, std::u16string>& parts = {}) {
    // Merging below looks at the last range only and needs them in order. Ranges found twice fall
    // together there, while ones that merely touch remain apart.
    std::ranges::sort(ranges, {}, &LLERange::start);
    std::vector<LLERange> whole; // "Ann Marlowe" and "Marlowe" are one
    for (const LLERange range : ranges)
        if (!whole.empty() && range.start < whole.back().end)
            whole.back().end = std::max(whole.back().end, range.end);
        else
            whole.push_back(range);
    LLEMissedText missed;
    for (const LLERange range : whole) {
        // Looked up by where the merged range starts. A part that was taken into a range with an
        // earlier beginning isn't found, and then the picture's own reading is used.
        const auto part = parts.find(range.start);
        addOnce(missed.words, part != parts.end() ? part->second : seen.string(range));
    }
    if (!whole.empty())
        missed.places = inkOf(seen, whole, picture);
    return missed;
}

} // namespace
} // namespace engine

using namespace engine;

// Both texts must have the same positions, as for redactedPassages. `sid` selects the dictionaries
// that decide what is a name.
std::vector<std::u16string> LLERedactedTexts(const PageText& before, const PageText& after, int sid) {
    const PageTree tree(before);
    return textsOf(tree, redactedPassages(tree, PageTree(after)), wordsOn(tree), wordListOf(sid));
}

LLEMissedText LLEFindMissedTexts(const std::vector<std::u16string>& texts, DWORD findFlags,
                                 const PageText& shown, const Picture& picture, const Picture* hiding) {
    const PageTree seen(shown);
    std::vector<LLERange> ranges;
    std::map<int, std::u16string> parts; // of those that are divided or torn
    for (const std::u16string& text : texts)
        for (const LLERange range : occurrencesOf(seen, text, findFlags | LLE_FIND_TOREDACT).ranges) {
            ranges.push_back(range);
            // What was found may be spelled in pieces; then the words are to name the listed text
            // and not the torn one. Of two texts that begin at the same position the first is
            // kept.
            if (!LLEContains(seen.string(range), text, findFlags))
                parts.emplace(range.start, text);
        }
    // Turning the picture black and white is spared when nothing was found; isPartedByBar isn't
    // called then.
    const Pixels ink = ranges.empty() ? Pixels() : picture.blackWhite()->pixels();
    std::erase_if(ranges, [&](LLERange range) { return isPartedByBar(seen.letters(range), picture, ink); });
    // Without `hiding` all finds stay. With it, one letter that can still be read keeps its whole
    // range.
    if (hiding)
        std::erase_if(ranges, [&, isHidden = HiddenLetters(picture, *hiding)](LLERange range) {
            return std::ranges::all_of(seen.letters(range), isHidden);
        });
    return missedText(seen, std::move(ranges), picture, parts);
}

// `shown` must have been read from `picture`, as its places are used to measure the ground in both
// pictures. Letters go one by one, so a word that is half covered keeps its readable half.
TextRef LLEWithoutHiddenText(const TextRef& shown, const Picture& picture, const Picture& hiding) {
    const PageTree tree(shown);
    const HiddenLetters isHidden(picture, hiding);
    return without(printedRanges(tree, [&](const LLELetter& letter, int) { return isHidden(letter); }), tree);
}

LLEMissedText LLEFindMissedPassages(const LLERedactedPage& page, const PageText& shown,
                                    const Picture& picture) {
    // The tree is made a second time from the same text, so the ranges that find() returns fit it.
    return missedText(PageTree(shown), MissedPassages(page, shown).find(page.picture), picture);
}

std::vector<std::u16string> LLEFindPassagesElsewhere(const LLERedactedPage& page, const PageText& shown,
                                                     const LLEWordList& words) {
    return MissedPassages(page, shown).elsewhere(*words);
}

// Takes out what lies at the places, except for words typed over different print: those are on top
// of what was printed and not a reading of it.
TextRef LLEWithoutTextAt(const TextRef& text, const std::vector<RECT>& places, const PageText& shown) {
    const PageTree tree(text);
    const WordsOfPage left = wordsOn(tree), seen = wordsOn(PageTree(shown));
    std::vector<LLERange> ranges =
        printedRanges(tree, [&, isThere = liesIn(places),
                             others = otherWordsOver(seen, tree)](const LLELetter& letter, int position) {
            return isThere(letter, position) && !isIn(others, position);
        });
    // Where most neighbours stand elsewhere in the picture, the places would hit the wrong
    // letters, so such runs are left in the text.
    std::erase_if(ranges, [&](LLERange range) { return isMisplacedAt(range.start, left, seen); });
    return without(ranges, tree);
}

// Leaves of `shown` what lies outside the words of `text`, judged by place and not by spelling.
// Words with a redacted letter aren't among them, so whatever is shown at a redacted place
// remains.
TextRef LLEOnlyBeyond(const PageText& text, const TextRef& shown) {
    const PageTree tree(shown);
    std::vector<RECT> places;
    for (const Word& word : wordsOn(PageTree(text)))
        places.push_back(word.place);
    return without(printedRanges(tree, liesIn(places)), tree);
}
