#include "toolkit/kernel/reading/SecondTry.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/PageReader.h"
#include "toolkit/kernel/reading/cutouts/OpticalReader.h"
#include "toolkit/kernel/reading/ink/Askew.h"
#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Orientation.h"
#include "toolkit/kernel/reading/ink/Shades.h"
#include "toolkit/kernel/reading/words/Confidence.h"
#include "toolkit/store/ZoneKinds.h"

namespace reading {
namespace {

constexpr size_t fewestLetters = 30;
constexpr int halfIsSure = 50, littleIsSure = 25, nearlyNothingIsSure = 20; // per cent of the letters

struct Sureness {
    size_t letters = 0, sure = 0;
    double confidence = 0; // of all letters together

    explicit Sureness(const std::vector<Element>& elements) { add(elements); }

    bool isLow(int percent) const { return 100 * sure < size_t(percent) * letters; }
    double average() const { return letters ? confidence / double(letters) : 0; }

private:
    // A short word may be sure by chance.
    void add(const std::vector<Element>& elements) {
        constexpr size_t shortestJudged = 3;
        for (const Element& element : elements) {
            for (const Line& line : element.lines)
                for (const Word& word : line.words) {
                    letters += word.letters.size();
                    confidence += double(word.letters.size()) * word.confidence;
                    sure += word.letters.size() >= shortestJudged && word.confidence >= sureText
                                ? word.letters.size()
                                : 0;
                }
            add(element.cells);
        }
    }
};

// What is stopped finds little, which would lead to yet another try.
void endIfStopped(const std::function<bool(int)>& progress) {
    if (!progress(0))
        throw ReadFailure::Stopped;
}

std::vector<Element> read(const ReadingJob& job, const store::Picture& picture, const Cutout& page,
                          const std::function<bool(int)>& progress) {
    PageReader reader(picture, page, job.languages, progress, job.expected.blackBars);
    endIfStopped(progress);
    return reader.read(job.zones, job.background, job.expected);
}

// What the recognition library makes of it in one go. Where hardly anything can be read, PageReader takes
// much longer, since it has each doubtful word read again.
Sureness sureAtFirstSight(const Cutout& sheet, OpticalReader& library,
                          const std::function<bool(int)>& progress) {
    const Element text{
        .lines = library.readLines(sheet, OpticalReader::Layout::Page, [&](int) { return progress(0); })};
    endIfStopped(progress);
    return Sureness({text});
}

// A few lines tell, read both ways. To read all of them in vain takes longest: every word is in doubt.
bool liesUpsideDown(const Cutout& page, const std::vector<std::string>& languages,
                    const std::function<bool(int)>& progress) {
    if (!seemsUpsideDown(page.ink))
        return false;
    const Cutout lines = page.fewLines();
    OpticalReader library(languages);
    const Sureness turned = sureAtFirstSight(lines.turned(2), library, progress);
    return turned.sure >= fewestLetters && turned.sure > 3 * sureAtFirstSight(lines, library, progress).sure;
}

// The outlines of a few words don't tell, nor do those of capitals. But nearly each word is clear one way up,
// and hardly any the other way.
bool isNoteUpsideDown(const Cutout& page, const Sureness& asItLies, const std::vector<std::string>& languages,
                      const std::function<bool(int)>& progress) {
    constexpr size_t fewest = 4, most = 200;
    constexpr double clearlySurer = 10;
    if (asItLies.letters < fewest || asItLies.letters > most || asItLies.average() >= sureEntry)
        return false;
    OpticalReader library(languages);
    const Sureness turned = sureAtFirstSight(page.turned(2), library, progress);
    return turned.sure >= fewest && turned.average() >= sureEntry &&
           turned.average() >= asItLies.average() + clearlySurer;
}

// Specks and rules may come back as signs, the edge of a sheet as a letter.
bool hasWords(const std::vector<Element>& elements) {
    const auto saysSomething = [](const Word& word) {
        return (word.letters.size() > 1 || word.confidence >= sureText) &&
               std::ranges::any_of(word.letters, [](const Letter& letter) {
                   return platform::isLetter(letter.unit) || platform::isDigit(letter.unit);
               });
    };
    return std::ranges::any_of(elements, [&](const Element& element) {
        return hasWords(element.cells) || std::ranges::any_of(element.lines, [&](const Line& line) {
                   return std::ranges::any_of(line.words, saysSomething);
               });
    });
}

// Holes, staples and dirt are few, and a scanner's border lies at the edge.
bool isBlank(const Cutout& page) {
    constexpr size_t mostMarks = 10;
    const RECT inner = grown(page.frame, -page.dpi / 2);
    return countLetters(page.ink, page.dpi) <= mostMarks && 100 * page.ink.countInk(inner) <= areaOf(inner);
}

bool hasText(const ReadingJob::Zone& zone) {
    return zone.data.type != HM::ZT_IGNORE && zone.data.type != HM::ZT_PICTURE;
}

// Without the zones that hold no text, and what lies around the zones when that is ignored.
Cutout partToRead(const Cutout& page, const ReadingJob& job) {
    std::vector<RECT> text, others;
    for (const ReadingJob::Zone& zone : job.zones)
        std::ranges::copy(page.fromPage(zone.data.shape), std::back_inserter(hasText(zone) ? text : others));
    return job.background || job.zones.empty() ? page.without(others) : page.within(text);
}

std::vector<Element> readTurned(const ReadingJob& job, const std::function<bool(int)>& progress) {
    const auto turned = job.picture->turned(2, false);
    return read(job, *turned, Cutout(*turned), progress);
}

// What lies around a photographed sheet passes for pictures, and some would cover its text. The sheet's own
// stand between its margins.
void dropSurroundings(std::vector<Element>& elements) {
    std::vector<RECT> lines;
    RECT text{};
    forLines(elements, [&](const Line& line) {
        lines.push_back(line.place());
        text = united(text, lines.back());
    });
    const RECT sheet = grown(text, widthOf(text) / 20);
    std::erase_if(elements, [&](const Element& element) {
        const RECT& place = element.shape.bound;
        return element.kind == store::LayoutKind::Picture &&
               (place.left < sheet.left || place.right > sheet.right ||
                std::ranges::any_of(
                    lines, [&](const RECT& line) { return 2 * areaOf(common(line, place)) > areaOf(line); }));
    });
}

// Where that says more than the page has said as it lies.
std::optional<PageFindings> readStraightened(const ReadingJob& job, const Cutout& page,
                                             const Sureness& former,
                                             const std::function<bool(int)>& progress) {
    const auto isSurer = [&](const Sureness& now) {
        return now.sure >= fewestLetters && now.sure >= 2 * former.sure;
    };
    Straightened straight = straightened(*job.picture, page);
    endIfStopped(progress);
    if (!straight.picture)
        return std::nullopt;
    const Cutout level(*straight.picture);
    OpticalReader library(job.languages);
    const bool isUpsideDown = liesUpsideDown(level, job.languages, progress);
    if (!isUpsideDown && !isSurer(sureAtFirstSight(level, library, progress)))
        return std::nullopt;
    ReadingJob sheet = job;
    sheet.picture = straight.picture;
    std::vector<Element> elements =
        isUpsideDown ? readTurned(sheet, progress) : read(sheet, *sheet.picture, level, progress);
    const Sureness now(elements);
    if (!isSurer(now))
        return std::nullopt;
    dropSurroundings(elements);
    return PageFindings{.elements = std::move(elements),
                        .isUpsideDown = isUpsideDown,
                        .isDoubtful = now.isLow(nearlyNothingIsSure),
                        .straight = std::move(straight)};
}

} // namespace

PageFindings readPage(const ReadingJob& job, const std::function<bool(int)>& progress) {
    const Cutout asItLies(*job.picture);
    const bool mayTurn = job.mayTurn && job.zones.empty();
    if (mayTurn && liesUpsideDown(asItLies, job.languages, progress)) {
        std::vector<Element> turned = readTurned(job, progress);
        if (const Sureness sureness(turned); sureness.sure >= fewestLetters) {
            if (sureness.isLow(halfIsSure)) // photographed askew as well
                if (auto level = readStraightened(job, asItLies, sureness, progress))
                    return std::move(*level);
            return {std::move(turned), true, sureness.isLow(nearlyNothingIsSure)};
        }
    }
    PageFindings found{read(job, *job.picture, asItLies, progress)};
    Sureness sureness(found.elements);
    if (mayTurn && isNoteUpsideDown(asItLies, sureness, job.languages, progress))
        return {readTurned(job, progress), true};
    const auto takeIfSurer = [&](std::vector<Element> elements) {
        const Sureness other(elements);
        if (other.sure < fewestLetters || other.sure < 2 * sureness.sure)
            return false;
        found.elements = std::move(elements);
        sureness = other;
        return true;
    };

    if (mayTurn && (sureness.letters < fewestLetters || sureness.isLow(halfIsSure)))
        if (auto level = readStraightened(job, asItLies, sureness, progress))
            return std::move(*level);
    if (sureness.letters < fewestLetters) { // a title, a photograph, or print that drowns in the grain
        const auto smooth = job.picture->withPixels(smoothed(job.picture->pixels()));
        if (!smooth)
            return found;
        const Cutout whole(*smooth), page = partToRead(whole, job);
        const bool hasMore = looksPrinted(page.grey) &&
                             countLetters(page.ink, page.dpi) >= fewestLetters + 3 * sureness.letters;
        if (hasMore)
            takeIfSurer(read(job, *smooth, whole, progress));
        // When a sheet was laid in the wrong way round, the zones of a template miss its print.
        const auto isTurned = [&] {
            if (std::ranges::none_of(job.zones, hasText) || !seemsUpsideDown(whole.ink))
                return false;
            ReadingJob sheet = job;
            sheet.zones.clear();
            return Sureness(readTurned(sheet, progress)).sure >= fewestLetters;
        };
        found.isDoubtful = sureness.sure == 0 && (hasMore || isTurned());
        found.hasNoText = !hasWords(found.elements) && !isBlank(page);
        return found;
    }
    if (!sureness.isLow(halfIsSure))
        return found;
    if (mayTurn && (sureness.isLow(littleIsSure) || seemsUpsideDown(asItLies.ink))) {
        OpticalReader library(job.languages);
        if (sureAtFirstSight(asItLies.turned(2), library, progress).sure > sureness.sure)
            found.isUpsideDown = takeIfSurer(readTurned(job, progress));
    }
    found.isDoubtful = sureness.isLow(nearlyNothingIsSure);
    return found;
}

} // namespace reading
