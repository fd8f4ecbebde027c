/*
 * Gathers what a page shows but its read words don't cover. The page is first prepared in steps
 * that build on one another: dark print, then the same without rules, without redaction bars, and
 * last the pens found on what is left. The searches then run on whichever of these suits them, in
 * pixels. Places come in as twips of the page and go back as such at the very end. The prepared
 * print can be kept and asked later about names under pens.
 */
#include "toolkit/kernel/UnreadLetters.h"

#include "toolkit/kernel/reading/cutouts/LeftOver.h"
#include "toolkit/kernel/reading/ink/BlackBars.h"
#include "toolkit/kernel/reading/ink/RuleLines.h"
#include "toolkit/kernel/reading/ink/Shades.h"
#include "toolkit/kernel/reading/pens/LightLines.h"
#include "toolkit/kernel/reading/pens/NamesUnderPens.h"
#include "toolkit/kernel/reading/pens/SlantingPrint.h"
#include "toolkit/kernel/reading/pens/TouchedPrint.h"
#include "toolkit/store/Leptonica.h"

using namespace reading;

// The header only declares it, so callers hold it through a shared pointer and needn't know the
// types of reading. The order of the fields is that of the braces in print().
struct PennedPrint {
    Cutout sheet; // with the rules: flat strokes of a pen look like them and would take the letters away
    Pixels redacted;
    Pens pens;
};

namespace {

// One place alone must cover more than half of the letter: of 100 pixels, 51 are enough and 50 are
// not. Halves covered by two places don't add up.
bool isWithin(const RECT& letter, const std::vector<RECT>& places) {
    return std::ranges::any_of(
        places, [&](const RECT& place) { return 2 * areaOf(common(place, letter)) > areaOf(letter); });
}

// Rules and the bars of a redaction would hide what pens have drawn.
struct PennedPage {
    explicit PennedPage(const Cutout& page)
        : printed(page.withDarkPrintEverywhere()),
          withoutRules(printed.without(
              RuleLines(printed.grey, printed.ink, printed.dpi).maskBesideStrokes(printed.ink, printed.dpi))),
          redacted(blackBarsOn(printed)), unredacted(withoutRules.without(redacted)), pens(unredacted) {}

    std::shared_ptr<const PennedPrint> print() const {
        return std::make_shared<PennedPrint>(PennedPrint{printed, redacted, pens});
    }

    // These are initialised in the order in which they stand here, and each is made from earlier
    // ones. Moving one up would make it read a member that isn't there yet.
    const Cutout printed, withoutRules;
    const Pixels redacted;
    const Cutout unredacted; // without rules, too
    const Pens pens;
};

// Coloured pens are paler than print where colours are pale.
std::vector<RECT> lettersUnderColouredPens(const store::Picture& picture) {
    const PennedPage pale(Cutout(picture, Cutout::Colours::Pale));
    return DarkerPrint(pale.unredacted, pale.pens, true).letters;
}

// What hangs together with a frame, a table or a rule counts without these.
std::vector<RECT> piecesOf(const Pixels& ink, const Pixels& withoutRules) {
    // A piece with ink on less than a tenth of its box counts as a frame: 1500 inked pixels in a
    // box of 200 by 100 do, 2000 don't.
    std::vector<RECT> pieces, frames;
    for (const RECT& piece : blobsOf(ink))
        (10 * ink.countInk(piece) < areaOf(piece) ? frames : pieces).push_back(piece);
    // The pieces taken already are whitened before the ink without rules is searched, so that none
    // is listed twice.
    const Pixels others = ink.whitened(blobsWith(ink, frames));
    std::ranges::copy(blobsOf(withoutRules.whitened(others)), std::back_inserter(pieces));
    return pieces;
}

// pixEqual returns 0 when it succeeds. A failed comparison counts as a difference, which costs no
// more than a second search for bars.
bool areEqual(const Pixels& one, const Pixels& other) {
    l_int32 same = 0;
    return pixEqual(store::LentPix(one), store::LentPix(other), &same) == 0 && same;
}

} // namespace

UnreadLetters KernelFindUnreadLetters(const store::Picture& picture, const std::vector<RECT>& words,
                                      const std::vector<RECT>& guesses) {
    const Cutout page(picture);
    const PennedPage print(page);
    const Cutout& sheet = print.withoutRules;
    // Without light print, as on most pages, both have the same bars.
    const bool isPlain = areEqual(print.printed.grey, page.grey) && areEqual(print.printed.ink, page.ink);
    const Pixels blackBars = isPlain ? print.redacted : blackBarsOn(page);
    OpticalReader::Block text{OpticalReader::Block::Kind::Text, sheet.frame, {Line{}}};
    // Besides turning places into pixels of the sheet, this enters them as words of `text`. So it
    // must have run for words and guesses before the leftover letters are looked for.
    const auto fromPage = [&](std::vector<RECT> places) {
        for (RECT& place : places) {
            place = sheet.fromPage(place);
            text.lines[0].words.push_back({.box = place});
        }
        return places;
    };
    const std::vector<RECT> read = fromPage(words), guessed = fromPage(guesses);
    TouchedPrint touched(print.unredacted, print.pens, blobsOf(print.redacted), read, guessed);
    // `known` is a copy made at the start of each call, so letters of one call aren't compared
    // with one another. Guesses aren't asked either: a letter under a mere guess is still added.
    const auto addDarker = [&](const std::vector<RECT>& letters) {
        std::ranges::copy_if(letters, std::back_inserter(touched.letters),
                             [&, known = touched.letters](const RECT& letter) {
                                 return !isWithin(letter, read) && !isWithin(letter, known);
                             });
    };
    // Preparing the page a second time is slow, so it's done only where there are signatures and
    // colours. The plain search that follows adds just what this one hasn't found.
    if (!print.pens.signatures.empty() && hasColours(picture.pixels()))
        addDarker(lettersUnderColouredPens(picture));
    addDarker(DarkerPrint(print.unredacted, print.pens).letters);
    UnreadLetters unread{.all = lettersLeftOver({&text, 1}, sheet),
                         .lightLines = LightLines(page, blackBars).places,
                         .pieces = piecesOf(print.printed.ink, sheet.ink),
                         .touched = std::move(touched.letters),
                         .strokes = std::move(touched.strokes),
                         .hasBlackBars = print.redacted.countInk(print.redacted.bounds()) > 0,
                         .print = print.print()};
    for (const SlantingPrint& stamp : findSlantingPrint(picture, page, blackBars))
        std::ranges::copy(stamp.letters, std::back_inserter(unread.slanting));
    // Until here the lists are in pixels. A new list of places must be named here too, or it would
    // leave in the wrong unit.
    for (std::vector<RECT>* places : {&unread.all, &unread.lightLines, &unread.pieces, &unread.touched,
                                      &unread.strokes, &unread.slanting})
        for (RECT& place : *places)
            place = page.onPage(place);
    return unread;
}

std::shared_ptr<const PennedPrint> KernelFindPens(const store::Picture& picture) {
    return PennedPage(Cutout(picture)).print();
}

// The words are taken by value because their places are changed to pixels of the sheet.
bool KernelHasNameUnderPen(const PennedPrint& print, std::vector<ReadWord> words,
                           const std::vector<std::u16string>& names, const std::function<bool()>& goesOn) {
    for (ReadWord& word : words)
        for (RECT& place : word.places)
            place = print.sheet.fromPage(place);
    return hasNameUnderPen(print.sheet.without(print.redacted), print.pens, words, names, goesOn);
}
