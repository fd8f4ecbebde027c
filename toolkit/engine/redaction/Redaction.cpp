/*
 * Removes marked or selected text from a page, both its letters and the ink in its picture. redact
 * does this for given ranges; redactMarked takes the ranges from the marks and adds the ink of
 * marked text that was deleted since. Ink comes before letters, because replaced letters no longer
 * have their places. Failure is reported as false and may leave text and picture half done, so
 * callers must go on only after true.
 */
#include "toolkit/engine/redaction/Redaction.h"

#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/commands/Commands.h"
#include "toolkit/engine/redaction/FieldNames.h"
#include "toolkit/engine/redaction/FittingTurn.h"
#include "toolkit/engine/redaction/InkFinder.h"
#include "toolkit/store/PictureCache.h"

using namespace store;

namespace engine {

// Neighbouring positions are merged: marks at 3, 4, 5 and 9 give {3, 6} and {9, 10}.
std::vector<LLERange> markedForRedaction(const PageTree& tree) {
    std::vector<LLERange> ranges;
    for (const ParagraphPlace& place : tree.paragraphs())
        for (int position = place.start; position < place.end(); ++position) {
            if (!(place.paragraph->letters[size_t(position - place.start)].flags & LETTER_REDACTIONMARK))
                continue;
            if (ranges.empty() || ranges.back().end != position)
                ranges.push_back({position, position});
            ++ranges.back().end;
        }
    return ranges;
}

TextRef markedText(const PageTree& tree, const std::vector<LLERange>& ranges) {
    NodeIds ids;
    PageEditor editor(tree, ids);
    for (const LLERange range : ranges)
        editor.changeLetters(range, [](LLELetter& letter) {
            // With a mark on a redacted letter, LLEHasRedactionMarks would report text that is
            // already gone.
            if (!(letter.flags & LETTER_REDACTED))
                letter.flags |= LETTER_REDACTIONMARK;
        });
    return editor.tree().root();
}

// False if no turn fits, so that nothing is blackened in the wrong place.
bool layOnInk(PageEditor& editor, const Picture& picture) {
    const std::optional<Turn> turn = fittingTurn(editor.tree(), picture);
    if (turn && !turn->isNone())
        editor.changeLetters({0, editor.tree().length()}, [&](LLELetter& letter) {
            if (letter.hasInk())
                letter.place = turn->of(letter.place);
        });
    return turn.has_value();
}

bool redact(PageEditor& editor, const std::vector<LLERange>& ranges, std::shared_ptr<Picture>& picture,
            bool isStraightened) {
    const TextRef before = editor.tree().root();
    // inkOf works from the letters' places, so these must lie on the picture first. Turning them
    // moves no letter within the text, and `ranges` stay valid.
    if (picture && isStraightened && !layOnInk(editor, *picture))
        return false;
    if (picture)
        if (const std::vector<RECT> ink = inkOf(editor.tree(), ranges, *picture); !ink.empty()) {
            const auto black = picture->blackened(ink);
            if (!black)
                return false;
            picture = black;
        }
    for (const LLERange range : ranges) {
        // An empty range has no last letter: `end - 1` would lie before its start.
        if (range.length() == 0)
            continue;
        // The address of a link often repeats its text, so the rest of a link that is cut loses it too.
        for (const int end : {range.start, range.end - 1})
            editor.changeLetters(editor.tree().linkAt(end), [](LLELetter& letter) { letter.link = 0; });
        // The whole letter is replaced, so its place, link and mark go, while line end and format
        // stay. It is one letter for one, so the ranges still to come keep their positions.
        editor.changeLetters(range, [](LLELetter& letter) {
            letter = {.unit = LLE_REDACTED,
                      .flags = LETTER_REDACTED | (letter.flags & LETTER_LINEEND),
                      .format = letter.format};
        });
    }
    redactFieldNames(editor, *before);
    return true;
}

// Also the ink of what was deleted after it had been marked.
static bool redactMarked(PageEditor& editor, std::shared_ptr<Picture>& picture, bool isStraightened) {
    if (!redact(editor, markedForRedaction(editor.tree()), picture, isStraightened))
        return false;
    // No letter has this ink any more, so the ranges above can't lead to it.
    const std::vector<RECT> ink = editor.tree().text().markedInk;
    if (ink.empty())
        return true;
    // A failure leaves `picture` null, so a caller must not use it after false.
    if (picture && !(picture = picture->blackened(ink)))
        return false;
    editor.changePage([](PageText& page) { page.markedInk.clear(); });
    return true;
}

// Empty if nothing is marked, and also on failure. `page` itself stays as it was, since the work
// is done on a copy.
std::optional<PageContent> withoutMarkedText(const PageContent& page, bool isStraightened) {
    if (!page.text || !LLEHasRedactionMarks(*page.text))
        return {};
    NodeIds ids;
    PageEditor editor(PageTree(page.text), ids);
    PageContent result = page;
    const PictureCache::Work work; // the ink is looked for, then blackened, then packed
    if (!redactMarked(editor, result.picture, isStraightened))
        return {};
    if (result.picture != page.picture && !(result.picture = result.picture->withoutOriginal()))
        return {};
    result.text = editor.tree().root();
    return result;
}

// An obstacle that can be named becomes the message; otherwise the failure is reported without
// one.
static void refuse(const Session& session) {
    if (Document* document = session.document())
        if (const std::u16string obstacle = LLEObstacleToRedaction(*document, *session.page());
            !obstacle.empty())
            throw new LLEException(LLE_ERROR_STORING, CString(obstacle.c_str()));
    session.fail(LLE_ERROR_STORING);
}

void redactText(Call& call) {
    const Session& session = call.session;
    const int what = call.number();
    const auto selectedIn = [&](const PageTree& tree) { return session.selection().ranges(tree); };
    // If nothing is marked or selected, the document must not count as redacted.
    const bool isNeeded = what == LLE_REDACT_MARKED ? LLEHasRedactionMarks(session.tree().text())
                                                    : !selectedIn(session.tree()).empty();
    // First, or undoing would bring back a picture that names its scan.
    if (Document* document = session.document(); document && isNeeded)
        LLEFinishRedaction(*document, {session.page()});
    call.edit([&](Change& change) {
        const bool isStraightened = wasStraightened(*session.page());
        // Read only here, because LLEFinishRedaction may have replaced the page's picture.
        change.picture = session.page()->picture;
        // Made before the letters are replaced. Undoing then leads back to the text with its
        // marks, not to the unmarked one.
        if (what == LLE_REDACT_LISTED)
            change.undone = markedText(change.tree(), selectedIn(change.tree()));
        if (what == LLE_REDACT_MARKED
                ? !redactMarked(change, change.picture, isStraightened)
                : !redact(change, selectedIn(change.tree()), change.picture, isStraightened))
            refuse(session);
    });
}

} // namespace engine

// Empty if nothing stands in the way. Only a straightened page with both text and picture needs a
// turn that fits; ink marked on the page itself is an obstacle in any case.
std::u16string LLEObstacleToRedaction(Document& document, const Page& page) {
    const bool hasPlaces = !engine::wasStraightened(page) || !page.text || !page.picture ||
                           engine::fittingTurn(engine::PageTree(page.text), *page.picture);
    if (hasPlaces && page.markedInk.empty())
        return {};
    return platform::format(platform::tr(u"Page %d has to be read again before it can be redacted."),
                            {document.indexOf(page) + 1});
}

// The letters' places are taken to lie on the picture already, so no turn is looked for. `text`
// changes only on success.
bool LLERedactMarks(TextRef& text, std::shared_ptr<Picture>& picture) {
    engine::NodeIds ids;
    engine::PageEditor editor(engine::PageTree(text), ids);
    if (!engine::redactMarked(editor, picture, false))
        return false;
    text = editor.tree().root();
    return true;
}

// Marked ink counts by itself, as the letters it belonged to may have been deleted.
BOOL LLEHasRedactionMarks(const PageText& text) {
    return !text.markedInk.empty() || !engine::markedForRedaction(engine::PageTree(text)).empty();
}
