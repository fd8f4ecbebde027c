/*
 * Examines the picture of a page for names or passages that should be hidden but can still be
 * seen. It gathers letters that the text doesn't account for, reads the page again where there is
 * cause, and joins what the different searches have missed. From this come a picture with those
 * places blackened, a verdict whether something remains unreadable, and the text without what is
 * black. The order matters: letters are judged unreadable only after those explained by the new
 * reading or by the new black have been dropped. A failed or stopped reading leaves as a thrown
 * ReadFailure.
 */
#include "toolkit/host/SecondLook.h"

#include "platform/core/Rectangles.h"
#include "toolkit/kernel/TurnedPrint.h"
#include "toolkit/store/PictureCache.h"

#include <algorithm>

namespace {

using store::TextRef;
using PictureRef = std::shared_ptr<store::Picture>;

// A letter goes when more than half of its area lies in a single place. Of an area of 100, 51
// covered is enough, but 50 isn't, and shares in two places aren't added up.
void dropWithin(const std::vector<RECT>& places, std::vector<RECT>& letters) {
    std::erase_if(letters, [&](const RECT& letter) {
        return std::ranges::any_of(places, [&](const RECT& place) {
            return 2 * platform::areaOf(platform::common(letter, place)) > platform::areaOf(letter);
        });
    });
}

// Each word is kept once, in the order of its first appearance. Places are all kept, as the same
// word may stand in several.
LLEMissedText joined(std::initializer_list<LLEMissedText> parts) {
    LLEMissedText all;
    for (const LLEMissedText& part : parts) {
        for (const std::u16string& word : part.words)
            if (!std::ranges::count(all.words, word))
                all.words.push_back(word);
        std::ranges::copy(part.places, std::back_inserter(all.places));
    }
    return all;
}

// What the picture shows and no reading surely has.
struct UnreadPrint {
    const std::vector<std::u16string>& names;
    UnreadLetters letters;
    std::vector<RECT> others = {}; // words that stay: their letters don't count as unread

    // May be called for several readings. `others` grows with each, and hasUnreadableWords() needs
    // the whole collection afterwards.
    void dropOtherWords(const store::PageText& read) {
        if (!names.empty())
            std::ranges::copy(LLEFindOtherWords(names, read), std::back_inserter(others));
        dropWithin(others, letters.touched);
    }
    bool hasHalfOfAName(const TextRef& read) const {
        return read && LLEHasHalfOfAName(names, *read, letters.strokes);
    }
};

class Finder {
public:
    Finder(const RedactedPicture& given, const HiddenTexts& hidden, const std::function<bool(int)>& progress)
        : given(given), hidden(hidden), progress(progress), text(given.redacted.after),
          now(given.job.picture), former(given.redacted.picture ? given.redacted.picture : now) {}

    SecondLook find() const {
        UnreadPrint unread{hidden.texts, LLEFindUnreadLetters(*text, *now)};
        unread.dropOtherWords(*text);
        const bool hadHalfOfAName = unread.hasHalfOfAName(given.redacted.before);
        // Without any of these signs the page isn't read again. `shownNow` is then null, which the
        // steps below take as nothing seen rather than as a failure.
        const bool mustRead =
            given.isUnchecked || given.isEdited || hadHalfOfAName || LLELacksWords(*text, unread.letters);
        const TextRef shownNow = mustRead ? read(now, true) : nullptr;
        // Beside black bars some names are misread, and some are read only there. In the former picture,
        // names stand whole of which the text had a part.
        const bool showsMore = former != now || unread.letters.hasBlackBars;
        // Stays null when the former picture would show nothing new: it is the same as the present
        // one and has no black bars.
        const TextRef shownBefore = given.isEdited && showsMore ? read(former, false) : nullptr;

        const LLEMisreadText misread =
            LLEFindMisreadTexts(hidden.texts, hidden.findFlags, *text, *now, given.job.languages, goesOn);
        const LLEMissedText missed = withRestsOfNames(
            joined({missedNow(shownNow), missedBefore(shownBefore), misread, missedTurned(unread.letters)}));
        const PictureRef mended = withBlack(missed);

        // Needs the missed places, so it comes after they are joined, and before the unread
        // letters are judged.
        if (shownNow)
            dropSeen(unread, *shownNow, missed.places);
        // Half a name in the text from before the redaction settles this, whatever the new reading
        // shows.
        const bool isUnreadable = hadHalfOfAName || hasUnreadableWords(unread, shownNow, mended);
        // The searches above also get goesOn and may have ended early. Their results must not be
        // returned as if they were complete.
        if (!goesOn())
            throw ReadFailure::Stopped;

        std::vector<RECT> black = listedBefore(shownBefore);
        if (mended)
            std::ranges::copy(missed.places, std::back_inserter(black));
        // The reading in which the black places are looked up: the former picture's if there is
        // one, else the present one's, else the text at hand.
        const TextRef blackRead = shownBefore ? shownBefore : shownNow ? shownNow : text;
        const TextRef left = LLEWithoutTextAt(text, black, *blackRead);
        return {.missed = missed,
                .mended = mended,
                .doubts = misread.doubts,
                .shown = shownNow ? LLEWithoutTextAt(shownNow, black, *shownNow) : nullptr,
                .isUnreadable = isUnreadable,
                .black = std::move(black),
                .blackRead = blackRead,
                .left = left};
    }

private:
    // Works on a copy of the job, so `given`, and with it `now`, stays as it is. Only a whole
    // page, without zones, is read with `background` set. A failure is thrown, so callers get a
    // text only from a reading that succeeded.
    TextRef read(const PictureRef& picture, bool blackBars, std::vector<ReadingJob::Zone> zones = {}) const {
        ReadingJob job = given.job;
        job.picture = picture;
        job.background = zones.empty();
        job.zones = std::move(zones);
        job.expected.blackBars = blackBars;
        const ReadingResult result = KernelReadPage(job, progress);
        if (result.failure != ReadFailure::NoFailure)
            throw result.failure;
        return result.text;
    }

    LLEMissedText missedNow(const TextRef& shown) const {
        if (!shown)
            return {};
        // Without names to look for, the new reading is compared with the redacted page itself.
        return hidden.texts.empty() ? LLEFindMissedPassages(given.redacted, *shown, *now)
                                    : LLEFindMissedTexts(hidden.texts, hidden.findFlags, *shown, *now);
    }
    LLEMissedText missedBefore(const TextRef& shown) const {
        // The present picture goes along so that what is already black there doesn't count as
        // missed.
        return shown ? LLEFindMissedTexts(hidden.texts, hidden.findFlags, *shown, *former, now.get())
                     : LLEMissedText();
    }
    // Papers may lie sideways or upside down beside others.
    LLEMissedText missedTurned(const UnreadLetters& letters) const {
        LLEMissedText missed;
        if (!hidden.texts.empty())
            for (const TurnedPrint& print : KernelFindTurnedPrint(
                     *now, LLEFindUnsurePieces(*text, letters), letters.pieces, given.job.languages, goesOn))
                missed = joined({missed, missedIn(print)});
        return missed;
    }
    // In the former picture: where the step has found a name in spoilt print, it may have blackened only a
    // part of it, and some of its neighbours.
    LLEMissedText missedIn(const TurnedPrint& print) const {
        const RECT area = former->inPixels(print.place);
        const auto upright = [&](const PictureRef& page) {
            const PictureRef part = page->withPixels(page->pixels().part(area));
            if (!part)
                throw ReadFailure::NoMemory;
            return part->turned(print.quarters, false);
        };
        const PictureRef whole = upright(former), left = upright(now);
        const SIZE size = whole->sizeInTwips();
        const TextRef shown =
            read(whole, false, {{1, {.type = HM::ZT_TEXT, .shape = RECT{0, 0, size.cx, size.cy}}}});
        LLEMissedText missed = LLEFindMissedTexts(hidden.texts, hidden.findFlags, *shown, *whole, left.get());
        const RECT corner = former->inTwips(area);
        // Completes the circle: print turned by 1 quarter goes back by 3 more. The shift then
        // moves the places from the cut-out to the page. It uses the corner of the pixels that
        // were cut, not that of print.place, which may differ by rounding.
        const store::Turn back = store::Turn::quarters(4 - print.quarters, false, size)
                                     .followedBy(store::Turn::shift(corner.left, corner.top));
        for (RECT& place : missed.places)
            place = back.of(place);
        return missed;
    }
    std::vector<RECT> listedBefore(const TextRef& shown) const { // also what is black now
        return shown ? LLEFindMissedTexts(hidden.texts, hidden.findFlags, *shown, *former).places
                     : std::vector<RECT>();
    }
    // Needs the picture from before the redaction; without it, the findings are returned
    // unchanged.
    LLEMissedText withRestsOfNames(const LLEMissedText& found) const {
        return given.redacted.picture
                   ? joined({found, LLEFindRestsOfNames(hidden.texts, hidden.findFlags, given.redacted,
                                                        found.places, given.job.languages, goesOn)})
                   : found;
    }
    // Null when no word was missed, so that find() reports no mended picture and adds no black
    // places.
    PictureRef withBlack(const LLEMissedText& missed) const {
        const PictureRef black = missed.words.empty() ? nullptr : now->blackened(missed.places);
        if (!black || hidden.isOnlyMarked) // which is only looked at
            return black;
        return black->withoutOriginal();
    }

    void dropSeen(UnreadPrint& unread, const store::PageText& shown, const std::vector<RECT>& missed) const {
        // These places are to be blackened, so letters in them are no longer a question of
        // readability.
        dropWithin(missed, unread.letters.touched);
        dropWithin(missed, unread.letters.slanting);
        LLEDropOtherLetters(unread.names, shown, unread.letters.slanting);
        unread.dropOtherWords(shown);
        LLEDropLettersWithoutRoom(unread.names, {text.get(), &shown}, *now, unread.letters.touched);
    }
    // Any one of three signs is enough. The last is examined only if there are pen strokes, and
    // then in the mended picture if there is one, since the names blackened there can't be under a
    // pen any more.
    bool hasUnreadableWords(const UnreadPrint& unread, const TextRef& shown, const PictureRef& mended) const {
        return LLEHasUnreadableWords(
                   *text, shown.get(), unread.letters, *now, unread.others,
                   LLEFindOtherWordsAgain(unread.names, *text, *now, given.job.languages, goesOn)) ||
               unread.hasHalfOfAName(shown) ||
               (!unread.letters.strokes.empty() &&
                LLEHasNameUnderPen(unread.names, *text,
                                   mended ? *KernelFindPens(*mended) : *unread.letters.print, goesOn));
    }

    const RedactedPicture& given;
    const HiddenTexts& hidden;
    const std::function<bool(int)>& progress;
    // For searches that only ask whether to go on: each question reports 100 percent, and just the
    // answer counts. It captures `this`, so a Finder must stay where it was made.
    const std::function<bool()> goesOn = [this] { return progress(100); };
    // This and `now` refer into `given`, so the RedactedPicture must outlive the Finder.
    const TextRef& text;
    const PictureRef& now;
    const PictureRef former; // before the redaction, if there was one
};

} // namespace

SecondLook SecondLook::at(RedactedPicture picture, const HiddenTexts& hidden,
                          const std::function<bool(int)>& progress) {
    LLERedactedPage& page = picture.redacted;
    if (page.before == page.after && hidden.texts.empty())
        throw ReadFailure::Stopped; // nobody knows any more what was marked
    const store::PictureCache::Work work;
    // Comes before the Finder is built, because that takes its text and pictures from this record.
    // `page` belongs to the function's own copy of it, as the picture is passed by value.
    if (hidden.isOnlyMarked && !LLERedactMarks(page.after, picture.job.picture))
        throw ReadFailure::NoMemory;
    return Finder(picture, hidden, progress).find();
}
