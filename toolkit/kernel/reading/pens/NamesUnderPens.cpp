/*
 * Tells whether one of the given names is printed where a signature runs through it. Shapes of
 * letters learned from the read words are laid over the unread ink around the signatures, once for
 * each print size, scaled so that its letters match the alphabet's height. The scores of single
 * letters are then chained along a row to a score for the whole name. It must be high in itself,
 * or clearly above what the same letters reach in other orders. The first name found ends the
 * search.
 */
#include "toolkit/kernel/reading/pens/NamesUnderPens.h"

#include "toolkit/kernel/reading/ink/Groups.h"
#include "toolkit/kernel/reading/pens/Alphabet.h"
#include "toolkit/kernel/reading/pens/PrintSizes.h"

#include <cmath>
#include <map>
#include <random>

namespace reading {
namespace {

using Step = Alphabet::Step;

RECT scaled(const RECT& place, double scale) {
    const auto times = [&](LONG value) { return LONG(std::lround(value * scale)); };
    return {times(place.left), times(place.top), times(place.right), times(place.bottom)};
}

std::vector<ReadWord> scaled(std::vector<ReadWord> words, double scale) {
    for (ReadWord& word : words)
        for (RECT& place : word.places)
            place = scaled(place, scale);
    return words;
}

Pixels inkOf(const Cutout& sheet, double scale) {
    const SIZE size{LONG(sheet.grey.width() * scale), LONG(sheet.grey.height() * scale)};
    // The grey sheet is scaled, not the ink, so that the shades of the edges still count when it
    // turns black and white.
    return scale == 1 ? sheet.ink : sheet.grey.scaled(size).blackWhite();
}

struct Name {
    // The steps point into the shapes of the alphabet, which must outlive them.
    std::vector<Step> steps;
    std::vector<std::vector<Step>> shuffled; // its letters in other orders
};

// Where a pen has been.
class PennedPlace {
public:
    PennedPlace(const Pixels& unread, const Alphabet& alphabet)
        : ink(unread), size{unread.width(), unread.height()}, alphabet(alphabet) {}

    // A pen that hides much of a name hides as much of the same letters in another order.
    bool has(const Name& name) {
        // On letters and contracts with pens across them, 3 of 1,000 names that weren't there reached these.
        constexpr double enough = 0.48, least = 0.3, lead = 0.25;
        // Rows that can't exceed the least are skipped, so a hopeless name comes back as -1.
        const double likeness = likenessOf(name.steps, least);
        return likeness >= enough ||
               (likeness >= least && std::ranges::none_of(name.shuffled, [&](const std::vector<Step>& other) {
                    // A name with 0.40 is refused as soon as one other order exceeds 0.15.
                    return likenessOf(other, likeness - lead) > likeness - lead;
                }));
    }

private:
    // A missing letter takes away as much as a perfect one adds.
    static constexpr float absent = -1;

    struct Matches {                  // by the left edge and the baseline
        std::vector<float> all, best; // the best on each row
    };

    // From -1, without any of its letters, to 1. Nothing below the least is looked for.
    double likenessOf(const std::vector<Step>& name, double least) {
        double best = absent;
        // Never zero, as namesOf lets only names with six known letters through, and other orders
        // have the same letters.
        const ptrdiff_t known =
            std::ranges::count_if(name, [](const Step& step) { return !step.shapes.empty(); });
        // Has to be done for all letters first, since the sums below look them up without
        // checking.
        for (const Step& step : name)
            find(step);
        // mostOn adds the best of each letter wherever it stands on the row, so bestOn can't
        // exceed it. It is cheap and spares most of the costly chaining: with 8 known letters and
        // a best of 0.5, a row needs more than 4.
        for (int y = 0; y < size.cy; ++y)
            if (mostOn(y, name) > std::max(best, least) * double(known))
                best = std::max(best, double(bestOn(y, name)) / double(known));
        return best;
    }

    // Wherever a letter stands on a page, it has all of this ink. A pen takes none, but a thick one leaves
    // little of the paper.
    float likenessAt(POINT corner, const LetterShape& shape) const {
        // Of 300 pixels of ink 6 may be lost, of fewer than 50 none. Any amount of paper may be
        // covered.
        const auto flaws = shape.flawsAt(ink, corner, {shape.inked / 50, shape.blank});
        // Complete ink with 55% of the paper blank gives 0.5, halfway between 0.2 and 0.9.
        return flaws ? float(shape.likeness(*flaws, {0.98, 1}, {0.2, 0.9})) : absent;
    }

    void find(const Step& letter) {
        // The matches are kept by sign, so the other names and orders at this place reuse them.
        if (letter.shapes.empty() || found.contains(letter.sign))
            return;
        const auto width = size_t(size.cx);
        std::vector<float> exact(width * size_t(size.cy), absent);
        // An anchor has ink in its shape, so only pixels with ink are tried for it.
        ink.eachPixel([&](POINT pixel) {
            for (const LetterShape& shape : letter.shapes) {
                const POINT corner = shape.cornerAt(pixel);
                // The edge of the letter itself, without the margin, since the advances are
                // counted between such edges.
                const int left = corner.x + alphabet.margin, baseline = shape.baselineAt(corner);
                if (left >= 0 && left < size.cx && baseline >= 0 && baseline < size.cy) {
                    float& best = exact[size_t(baseline) * width + size_t(left)];
                    best = std::max(best, likenessAt(corner, shape));
                }
            }
        });
        found[letter.sign] = spread(exact);
    }

    // Lines slant a little.
    Matches spread(const std::vector<float>& exact) const {
        const int slant = std::max(1, alphabet.height / 10);
        const auto width = size_t(size.cx);
        Matches matches{std::vector<float>(exact.size(), absent),
                        std::vector<float>(size_t(size.cy), absent)};
        // At height 20 a letter may stand 2 rows above or below the row of the name.
        for (int y = 0; y < size.cy; ++y)
            for (int from = std::max(0, y - slant); from <= std::min(int(size.cy) - 1, y + slant); ++from)
                for (size_t x = 0; x < width; ++x) {
                    float& best = matches.all[size_t(y) * width + x];
                    best = std::max(best, exact[size_t(from) * width + x]);
                    matches.best[size_t(y)] = std::max(matches.best[size_t(y)], best);
                }
        return matches;
    }

    double mostOn(int y, const std::vector<Step>& name) const {
        double most = 0;
        for (const Step& step : name)
            if (!step.shapes.empty())
                most += double(found.at(step.sign).best[size_t(y)]);
        return most;
    }

    // The sum of all letters, wherever the name may begin.
    float bestOn(int y, const std::vector<Step>& name) const {
        // So low that the letters that follow, each worth 1 at most, can't make up for an
        // impossible start.
        constexpr float nowhere = -1000;
        // All zero, so that the name may begin at any column.
        std::vector<float> sums(size_t(size.cx), 0);
        for (const Step& step : name) {
            std::vector<float> next(sums.size(), nowhere);
            const float* const own =
                step.shapes.empty() ? nullptr : &found.at(step.sign).all[size_t(y) * sums.size()];
            for (int x = 0; x < size.cx; ++x) {
                float& sum = next[size_t(x)];
                const int last = std::min(int(size.cx) - 1, x - step.advance + step.slack);
                // With an advance of 12 and a slack of 2, a letter at column 50 follows one at 36
                // to 40.
                for (int from = std::max(0, x - step.advance - step.slack); from <= last; ++from)
                    sum = std::max(sum, sums[size_t(from)]);
                // An unknown letter adds nothing, but still moves the name on.
                sum += own ? own[x] : 0;
            }
            sums = std::move(next);
        }
        return std::ranges::max(sums);
    }

    const InkRows ink;
    const SIZE size;
    const Alphabet& alphabet;
    std::map<char16_t, Matches> found;
};

std::vector<std::vector<Step>> shuffledStepsOf(const std::u16string& name, const Alphabet& alphabet) {
    constexpr int orders = 12;
    std::u16string letters = name;
    std::erase(letters, u' ');
    std::minstd_rand random; // always the same orders
    std::vector<std::vector<Step>> all;
    for (int i = 0; i < orders; ++i) {
        std::ranges::shuffle(letters, random);
        // Spaces keep their places, so the words of the other order are as long as those of the
        // name.
        std::u16string other = name;
        auto next = letters.begin();
        for (char16_t& sign : other)
            if (sign != u' ')
                sign = *next++;
        all.push_back(alphabet.stepsOf(other));
    }
    return all;
}

// Those of which enough letters are known.
std::vector<Name> namesOf(const std::vector<std::u16string>& names, const Alphabet& alphabet) {
    constexpr ptrdiff_t fewestLetters = 6;
    std::vector<Name> all;
    for (const std::u16string& name : names) {
        std::vector<Step> steps = alphabet.stepsOf(name);
        // Repeated letters count each time, and spaces make no steps.
        if (std::ranges::count_if(steps, [](const Step& step) { return !step.shapes.empty(); }) >=
            fewestLetters)
            all.push_back({std::move(steps), shuffledStepsOf(name, alphabet)});
    }
    return all;
}

Pixels unreadInkOf(const Pixels& ink, const std::vector<ReadWord>& words, double scale, int margin) {
    std::vector<RECT> read;
    // Words that could be read aren't hidden. Without them, the pen and the letters it spoiled
    // remain.
    for (const ReadWord& word : words)
        for (const RECT& place : word.places)
            read.push_back(grown(scaled(place, scale), margin));
    return ink.whitened(read);
}

// Where the print is that a signature has run through. Its parts may stand apart, and one name below them
// all.
std::vector<RECT> placesAround(const std::vector<RECT>& signatures, double scale, int height) {
    std::vector<RECT> places;
    for (const RECT& signature : signatures) {
        places.push_back(scaled(signature, scale));
        // At height 20 this adds 100 pixels at either side and 40 above and below.
        InflateRect(&places.back(), 5 * height, 2 * height);
    }
    return groupsOf(places, [](const RECT&, const RECT&) { return 0; });
}

} // namespace

bool hasNameUnderPen(const Cutout& unredacted, const Pens& pens, const std::vector<ReadWord>& words,
                     const std::vector<std::u16string>& names, const std::function<bool()>& goesOn) {
    constexpr int mostHeight = 20; // tells letters apart
    const PrintSizes sizes(words);
    if (pens.signatures.empty() || sizes.all.empty())
        return false;
    // Print 40 pixels high is searched at half its size, while smaller print than the limit is
    // never enlarged here.
    const int height = std::min(pens.height, mostHeight);
    const double scale = double(height) / pens.height;
    const Pixels ink = inkOf(unredacted, scale);
    const Alphabet alphabet(ink, scaled(sizes.wordsOfUsualSize(words), scale), height);
    const std::vector<Name> wanted = namesOf(names, alphabet);
    if (wanted.empty())
        return false;
    for (const double size : sizes.all) {
        // With a scale of 0.5 and sizes of 40 and 20, the second is searched at scale 1, so that
        // one alphabet serves both.
        const double own = scale * sizes.all[0] / size;
        const Pixels unread =
            unreadInkOf(own == scale ? ink : inkOf(unredacted, own), words, own, height / 4);
        // One PennedPlace serves all names, which share the letters found in it.
        for (const RECT& around : placesAround(pens.signatures, own, height)) {
            PennedPlace place(unread.part(around), alphabet);
            // Asked before each name, as a search can take long. Stopping early gives the same
            // answer as finding nothing.
            for (const Name& name : wanted)
                if (!goesOn())
                    return false;
                else if (place.has(name))
                    return true;
        }
    }
    return false;
}

} // namespace reading
