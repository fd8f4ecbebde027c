/*
 * Finds places on a page where the print lies turned, by trying whether the library reads them
 * more surely after a turn. Pieces that were read unsurely are reduced to those of a letter's size
 * and gathered into groups. The Finder takes the groups from the largest down, works out which way
 * the lines run, reads the fitting turns and compares how sure the library is of the letters. Work
 * is done in the pixels of the Cutout: rectangles are converted from the page's units at the start
 * and back at the end.
 */
#include "toolkit/kernel/TurnedPrint.h"

#include "toolkit/kernel/reading/cutouts/OpticalReader.h"
#include "toolkit/kernel/reading/ink/Groups.h"
#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Median.h"
#include "toolkit/kernel/reading/ink/Shades.h"

#include <algorithm>

using namespace reading;

namespace {

// What stands close together.
struct Group {
    RECT place;
    std::vector<RECT> letters;

    // The median keeps a few dots or joined letters from changing the size. The groups that
    // groupsAmong returns have at least four letters, so there is one.
    int letterSize() const {
        std::vector<int> sizes;
        std::ranges::transform(letters, std::back_inserter(sizes), longerSideOf);
        return median(std::move(sizes));
    }
};

// Specks below the lowest letter are dropped, and so is what is longer than an inch, which is
// `dpi` pixels.
std::vector<RECT> lettersAmong(const std::vector<RECT>& pieces, const Cutout& page) {
    std::vector<RECT> letters;
    for (const RECT& piece : pieces)
        if (const RECT own = page.fromPage(piece);
            longerSideOf(own) >= lowestLetter(page.dpi) && longerSideOf(own) <= page.dpi)
            letters.push_back(own);
    return letters;
}

// The largest first.
std::vector<Group> groupsAmong(const std::vector<RECT>& letters) {
    constexpr size_t fewestLetters = 4;
    // The distance goes by the larger of the two, so that a small sign still joins the big letter
    // beside it.
    const auto reach = [](const RECT& one, const RECT& other) {
        return std::max(longerSideOf(one), longerSideOf(other));
    };
    const PieceMap map(letters);
    std::vector<Group> groups;
    for (const RECT& place : groupsOf(letters, reach)) {
        Group group{place};
        // The letters are gathered by the group's rectangle, so one that merely lies within it
        // counts too.
        map.eachIn(place, [&](const RECT& letter) { group.letters.push_back(letter); });
        if (group.letters.size() >= fewestLetters)
            groups.push_back(std::move(group));
    }
    std::ranges::stable_sort(groups, std::greater(), [](const Group& group) { return group.letters.size(); });
    return groups;
}

// Letters stand closer to each other than lines.
bool runsDown(const Pixels& ink, int letterGap) {
    return blobsOf(dilated(ink, 1, letterGap)).size() < blobsOf(dilated(ink, letterGap, 1)).size();
}

// Reading may have been sure of other letters on the same lines.
RECT withWholeLines(RECT place, bool runDown, int blank, const PieceMap& letters) {
    // Each round reaches `blank` further along the lines, and a letter found there may bring the
    // next into reach. It ends when a round adds nothing. Letters are tested against `before`, not
    // the growing `place`, so their order within a round doesn't decide which are on the line.
    for (RECT before{}; !EqualRect(&before, &place);) {
        before = place;
        RECT beside = place;
        InflateRect(&beside, runDown ? 0 : blank, runDown ? blank : 0);
        letters.eachIn(beside, [&](const RECT& letter) {
            const POINT centre = centreOf(letter);
            const bool isOnLine = runDown ? before.left <= centre.x && centre.x < before.right
                                          : before.top <= centre.y && centre.y < before.bottom;
            if (isOnLine)
                place = united(place, letter);
        });
    }
    return place;
}

// `page` and `goesOn` are kept as references and must outlive the Finder; the letters are put into
// a map of its own.
class Finder {
public:
    Finder(const Cutout& page, const std::vector<RECT>& letters, const std::vector<std::string>& languages,
           const std::function<bool()>& goesOn)
        : page(page), letters(letters), library(languages), goesOn(goesOn) {}

    // In pixels, like the groups.
    std::vector<TurnedPrint> findAmong(const std::vector<Group>& groups) {
        constexpr int mostInVain = 30; // a page that can hardly be read has hundreds
        std::vector<TurnedPrint> found;
        int inVain = 0;
        for (const Group& group : groups) {
            // When the caller stops the search, what was found until then is still returned.
            if (inVain == mostInVain || !goesOn())
                break;
            // A group that lies wholly within a found place was covered when that place grew to
            // whole lines. Such groups and scattered ones don't count as tried in vain, since
            // nothing was read for them.
            const bool isFound = std::ranges::any_of(found, [&](const TurnedPrint& print) {
                return areaOf(common(print.place, group.place)) == areaOf(group.place);
            });
            if (isFound || isScattered(group))
                continue;
            if (const TurnedPrint print = printAt(group); print.quarters > 0)
                found.push_back(print);
            else
                ++inVain;
        }
        return found;
    }

private:
    // Over text that was read.
    bool isScattered(const Group& group) const {
        size_t all = 0;
        letters.eachIn(group.place, [&](const RECT&) { ++all; });
        return 4 * group.letters.size() < all;
    }

    // Margins and gaps follow the letter size. At 20 pixels the part read has a margin of 5,
    // letters are joined over 10, a line goes on across a blank of 30, and the result is widened
    // by 10. Only the group itself is read; the whole lines just give the place.
    TurnedPrint printAt(const Group& group) {
        const int size = group.letterSize();
        const Cutout part = page.within(grown(group.place, size / 4));
        if (mayBeGrain(part.ink))
            return {group.place, 0};
        const bool runDown = runsDown(part.ink, size / 2);
        const RECT lines = withWholeLines(group.place, runDown, 3 * size / 2, letters);
        return {grown(lines, size / 2), quartersUntilClear(part, runDown)};
    }

    // 0 when the text is as clear as it lies, or never.
    int quartersUntilClear(const Cutout& text, bool runDown) {
        constexpr double clear = 97.5, clearlySurer = 0.8;
        // Lines that run down can be righted by one or three quarters, lines that run across only
        // by two, so the other turns aren't tried.
        const double one = surenessAfter(runDown ? 1 : 2, text), other = runDown ? surenessAfter(3, text) : 0,
                     best = std::max(one, other);
        // The turned text must be clear and also beat the text as it lies: 98.2 against 97.0 is
        // enough, against 97.6 it isn't, as 98.4 would be needed. The reading without a turn is
        // made only if the first test is passed.
        if (best < clear || best < surenessAfter(0, text) + clearlySurer)
            return 0;
        return !runDown ? 2 : one > other ? 1 : 3;
    }

    // Of its letters, in per cent: 99 in clear print, at most 98 upside down. Of a word, the library may be
    // unsure only because it is a name. A few lines tell, and a few signs don't: they look like others
    // whichever way they lie.
    double surenessAfter(int quarters, const Cutout& text) {
        constexpr ptrdiff_t enoughLetters = 60;
        constexpr int fewestLetters = 4;
        int count = 0;
        double sum = 0;
        for (const Line& line :
             library.readLines(text.turned(quarters).fewLines(enoughLetters), OpticalReader::Layout::Block,
                               [&](int) { return goesOn(); }))
            for (const Word& word : line.words)
                for (const Letter& letter : word.letters) {
                    ++count;
                    sum += letter.confidence;
                }
        // Too few letters give 0, which fails the test for clearness; this also keeps the division
        // from meeting a count of 0.
        return count < fewestLetters ? 0 : sum / count;
    }

    const Cutout& page;
    const PieceMap letters; // of the whole page
    OpticalReader library;
    const std::function<bool()>& goesOn;
};

} // namespace

std::vector<TurnedPrint> KernelFindTurnedPrint(const store::Picture& picture, const std::vector<RECT>& unsure,
                                               const std::vector<RECT>& all,
                                               const std::vector<std::string>& languages,
                                               const std::function<bool()>& goesOn) {
    const Cutout page(picture);
    const std::vector<Group> groups = groupsAmong(lettersAmong(unsure, page));
    // Leaves before the reader is made and the other letters are converted, neither of which is
    // needed then.
    if (groups.empty())
        return {};
    // Groups come from the unsure letters alone, but lines are completed and scattered groups
    // recognised with all the letters of the page.
    const std::vector<RECT> letters = lettersAmong(all, page);
    std::vector<TurnedPrint> found = Finder(page, letters, languages, goesOn).findAmong(groups);
    for (TurnedPrint& print : found)
        print.place = page.onPage(print.place);
    return found;
}
