// Words of which recognition was sure, and wrong: with one figure misread, a date is another date, and "want"
// becomes "wart". Those that are nearly a listed text are read again.
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/proofing/PageWord.h"
#include "toolkit/engine/redaction/BareText.h"
#include "toolkit/engine/redaction/InkFinder.h"
#include "toolkit/engine/redaction/NameWords.h"
#include "toolkit/kernel/WordReader.h"

#include <algorithm>
#include <map>

using namespace store;

namespace engine {
namespace {

struct NearWord {
    LLERange range; // on one line
    std::u16string wanted;
};

// The picture as it lies when that text is level, made at the first word that runs that way.
class WordReaders {
public:
    WordReaders(const Picture& picture, const std::vector<std::string>& languages)
        : picture(picture), languages(languages) {}

    std::u16string read(const RECT& place, int direction, int larger) {
        const int quarters = direction == LLE_DIRECTION_DOWNWARDS ? 3 : direction == LLE_DIRECTION_UPWARDS;
        Reader& own = readers[quarters];
        if (!own.reader) {
            own.turned = quarters > 0 ? picture.turned(quarters, false) : nullptr;
            own.reader = std::make_unique<KernelWordReader>(own.turned ? *own.turned : picture, languages);
        }
        return own.reader->read(Turn::quarters(quarters, false, picture.sizeInTwips()).of(place), larger);
    }

private:
    struct Reader {
        std::shared_ptr<Picture> turned;
        std::unique_ptr<KernelWordReader> reader;
    };
    const Picture& picture;
    const std::vector<std::string>& languages;
    std::map<int, Reader> readers; // by the quarters that make the text level
};

std::vector<NearWord> nearWordsOn(const PageTree& tree, const std::vector<std::u16string>& texts,
                                  DWORD findFlags) {
    const BareText page(tree, LETTER_REDACTED, findFlags);
    std::vector<NearWord> words;
    for (const std::u16string& wanted : texts) {
        const BareText bare(wanted, findFlags);
        for (const LLERange range : page.nearlyAs(bare, mostMisreadSigns(bare.letters), findFlags, tree)) {
            const RECT first = levelPlaceOf(tree, range.start), last = levelPlaceOf(tree, range.end - 1);
            // Pieces that lie far apart have other words between them, which reading them again would find.
            const int widest = 2 * heightOf(first) * int(wanted.size());
            if (isOnLineOf(last, first) && last.right - first.left <= widest)
                words.push_back({range, wanted});
        }
    }
    std::ranges::stable_sort(words, {}, [](const NearWord& word) { return word.range.start; });
    return words;
}

// What stands at one place: as the page's text has it, and as it was read again.
class Readings {
public:
    Readings(const std::u16string& listed, const std::u16string& first, DWORD findFlags)
        : listed(listed), flags(findFlags), isNumber(hasFigure(listed)),
          wanted(compared(listed)), all{compared(first)} {}

    void add(const std::u16string& reading) {
        if (reading.empty())
            return;
        all.push_back(compared(reading));
        isWanted |= haveItsSigns() || // perhaps beside a piece of its neighbour
                    LLEContains(reading, listed, flags | LLE_FIND_WHOLEWORD);
    }

    bool haveWanted() const { return isWanted; }
    // Words are read as the nearest one that is known, so that only figures tell.
    bool areInDoubt() const {
        return isNumber && all.size() > 1 && std::ranges::count(all, all[0]) == 1 &&
               distanceBetween(all[0], wanted) == 1;
    }

private:
    std::u16string compared(const std::u16string& reading) const {
        const std::u16string letters = BareText(reading, flags).letters;
        return isNumber ? asNumber(letters, flags) : letters;
    }
    // Each in one reading or another.
    bool haveItsSigns() const {
        for (size_t i = 0; i < wanted.size(); ++i)
            if (std::ranges::none_of(all, [&](const std::u16string& reading) {
                    return reading.size() == wanted.size() && reading[i] == wanted[i];
                }))
                return false;
        return true;
    }

    const std::u16string& listed;
    const DWORD flags;
    const bool isNumber;
    const std::u16string wanted;     // to be compared, like the others
    std::vector<std::u16string> all; // the page's text first
    bool isWanted = false;
};

// "Christopher Wood" and "Wood" are one. They come in the order of the page.
void addTo(std::vector<LLERange>& ranges, LLERange range) {
    if (!ranges.empty() && range.start < ranges.back().end)
        ranges.back().end = std::max(ranges.back().end, range.end);
    else
        ranges.push_back(range);
}

} // namespace
} // namespace engine

using namespace engine;

LLEMisreadText LLEFindMisreadTexts(const std::vector<std::u16string>& texts, DWORD findFlags,
                                   const PageText& text, const Picture& picture,
                                   const std::vector<std::string>& languages,
                                   const std::function<bool()>& goesOn) {
    const DWORD how = findFlags | LLE_FIND_TOREDACT;
    const PageTree tree(text);
    const std::vector<NearWord> words = nearWordsOn(tree, texts, how);
    WordReaders readers(picture, languages);
    LLEMisreadText misread;
    std::vector<LLERange> found;
    const auto wordAt = [&](LLERange range) {
        std::u16string word = tree.string(range);
        std::ranges::replace_if(word, isSpace, u' ');
        return word;
    };
    const auto readAgain = [&](LLERange range, const std::u16string& wanted) {
        Readings readings(wanted, wordAt(range), how);
        for (int larger = 2; larger <= 3 && !readings.haveWanted() && goesOn(); ++larger)
            readings.add(readers.read(placeOf(tree.letters(range)),
                                      tree.paragraphAt(range.start).box->direction, larger));
        return readings;
    };
    // Of "Howard X Lindqvist", the X may stand on the printed "Lindqvist": then the next one isn't listed.
    const auto withoutOthers = [&](LLERange range, const std::u16string& wanted) {
        const std::u16string word = wordAt(range);
        const size_t first = word.find(u' '), last = word.rfind(u' ');
        for (const LLERange part : {LLERange{range.start, range.start + int(last)},
                                    LLERange{range.start + int(first) + 1, range.end}})
            if (first != last && readAgain(part, wanted).haveWanted())
                return part;
        return range;
    };
    for (const auto& [range, wanted] : words) {
        std::u16string word = wordAt(range);
        const Readings readings = readAgain(range, wanted);
        if (readings.haveWanted()) {
            addTo(found, withoutOthers(range, wanted));
            if (!std::ranges::count(misread.words, wanted))
                misread.words.push_back(wanted);
        } else if (readings.areInDoubt()) {
            misread.doubts.push_back({std::move(word), wanted});
        }
    }
    if (!found.empty())
        misread.places = inkOf(tree, found, picture);
    return misread;
}
