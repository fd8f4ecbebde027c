#include "toolkit/kernel/reading/SecondTry.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/PageReader.h"
#include "toolkit/kernel/reading/cutouts/OpticalReader.h"
#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Orientation.h"
#include "toolkit/kernel/reading/ink/Shades.h"
#include "toolkit/kernel/reading/words/Confidence.h"
#include "toolkit/store/ZoneKinds.h"

namespace reading {
namespace {

struct Sureness {
    size_t letters = 0, sure = 0;

    explicit Sureness(const std::vector<Element>& elements) { add(elements); }

    bool isLow(int percent) const { return 100 * sure < size_t(percent) * letters; }

private:
    // A short word may be sure by chance.
    void add(const std::vector<Element>& elements) {
        constexpr size_t shortestJudged = 3;
        for (const Element& element : elements) {
            for (const Line& line : element.lines)
                for (const Word& word : line.words) {
                    letters += word.letters.size();
                    sure += word.letters.size() >= shortestJudged && word.confidence >= sureText
                                ? word.letters.size()
                                : 0;
                }
            add(element.cells);
        }
    }
};

std::vector<Element> read(const ReadingJob& job, store::Picture& picture,
                          const std::function<bool(int)>& progress) {
    PageReader reader(picture, job.languages, progress);
    if (!progress(0))
        throw ReadFailure::Stopped;
    return reader.read(job.zones, job.background, job.expected);
}

// What the recognition library makes of the whole picture in one go. A page of which hardly anything can be
// read takes long enough once.
Sureness sureAtFirstSight(const store::Picture& picture, const std::vector<std::string>& languages,
                          const std::function<bool(int)>& progress) {
    Element text;
    OpticalReader library(languages);
    for (OpticalReader::Block& block :
         library.read(Cutout(picture), OpticalReader::Layout::Page, [&](int) { return progress(0); }))
        std::ranges::move(block.lines, std::back_inserter(text.lines));
    return Sureness({text});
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

} // namespace

PageFindings readPage(const ReadingJob& job, const std::function<bool(int)>& progress) {
    constexpr size_t fewestLetters = 30;
    constexpr int halfIsSure = 50, littleIsSure = 25, nearlyNothingIsSure = 20;
    PageFindings found{read(job, *job.picture, progress)};
    Sureness sureness(found.elements);
    const auto takeIfSurer = [&](std::vector<Element> elements) {
        const Sureness other(elements);
        if (other.sure < fewestLetters || other.sure < 2 * sureness.sure)
            return false;
        found.elements = std::move(elements);
        sureness = other;
        return true;
    };

    if (sureness.letters < fewestLetters) { // a title, a photograph, or print that drowns in the grain
        const auto smooth = job.picture->withPixels(smoothed(job.picture->pixels()));
        if (!smooth)
            return found;
        const Cutout whole(*smooth), page = partToRead(whole, job);
        const bool hasMore = looksPrinted(page.grey) &&
                             countLetters(page.ink, page.dpi) >= fewestLetters + 3 * sureness.letters;
        if (hasMore)
            takeIfSurer(read(job, *smooth, progress));
        // When a sheet was laid in the wrong way round, the zones of a template miss its print.
        const auto isTurned = [&] {
            if (std::ranges::none_of(job.zones, hasText) || !seemsUpsideDown(whole.ink))
                return false;
            ReadingJob sheet = job;
            sheet.zones.clear();
            return Sureness(read(sheet, *job.picture->turned(2, false), progress)).sure >= fewestLetters;
        };
        found.isDoubtful = sureness.sure == 0 && (hasMore || isTurned());
        found.hasNoText = !hasWords(found.elements) && !isBlank(page);
        return found;
    }
    if (!sureness.isLow(halfIsSure))
        return found;
    if (job.mayTurn && job.zones.empty() &&
        (sureness.isLow(littleIsSure) || seemsUpsideDown(Cutout(*job.picture).ink))) {
        const auto turned = job.picture->turned(2, false);
        if (sureAtFirstSight(*turned, job.languages, progress).sure > sureness.sure)
            found.isUpsideDown = takeIfSurer(read(job, *turned, progress));
    }
    found.isDoubtful = sureness.isLow(nearlyNothingIsSure);
    return found;
}

} // namespace reading
