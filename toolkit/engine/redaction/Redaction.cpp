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
            if (!(letter.flags & LETTER_REDACTED))
                letter.flags |= LETTER_REDACTIONMARK;
        });
    return editor.tree().root();
}

bool redact(PageEditor& editor, const std::vector<LLERange>& ranges, std::shared_ptr<Picture>& picture,
            bool isStraightened) {
    const TextRef before = editor.tree().root();
    if (picture && isStraightened) {
        const std::optional<Turn> turn = fittingTurn(editor.tree(), *picture);
        if (!turn)
            return false;
        if (!turn->isNone())
            editor.changeLetters({0, editor.tree().length()}, [&](LLELetter& letter) {
                if (letter.hasInk())
                    letter.place = turn->of(letter.place);
            });
    }
    if (picture)
        if (const std::vector<RECT> ink = inkOf(editor.tree(), ranges, *picture); !ink.empty()) {
            const auto black = picture->blackened(ink);
            if (!black)
                return false;
            picture = black;
        }
    for (const LLERange range : ranges) {
        if (range.length() == 0)
            continue;
        // The address of a link often repeats its text, so the rest of a link that is cut loses it too.
        for (const int end : {range.start, range.end - 1})
            editor.changeLetters(editor.tree().linkAt(end), [](LLELetter& letter) { letter.link = 0; });
        editor.changeLetters(range, [](LLELetter& letter) {
            letter = {.unit = LLE_REDACTED,
                      .flags = LETTER_REDACTED | (letter.flags & LETTER_LINEEND),
                      .format = letter.format};
        });
    }
    redactFieldNames(editor, *before);
    return true;
}

std::optional<PageContent> withoutMarkedText(const PageContent& page, bool isStraightened) {
    if (!page.text)
        return {};
    NodeIds ids;
    PageEditor editor(PageTree(page.text), ids);
    const std::vector<LLERange> marked = markedForRedaction(editor.tree());
    PageContent result = page;
    const PictureCache::Work work; // the ink is looked for, then blackened, then packed
    if (marked.empty() || !redact(editor, marked, result.picture, isStraightened))
        return {};
    if (result.picture != page.picture && !(result.picture = result.picture->withoutOriginal()))
        return {};
    result.text = editor.tree().root();
    return result;
}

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
    const auto rangesIn = [&](const PageTree& tree) {
        return what == LLE_REDACT_MARKED ? markedForRedaction(tree) : session.selection().ranges(tree);
    };
    // First, or undoing would bring back a picture that names its scan.
    if (Document* document = session.document(); document && !rangesIn(session.tree()).empty())
        LLEFinishRedaction(*document, {session.page()});
    call.edit([&](Change& change) {
        change.picture = session.page()->picture;
        if (what == LLE_REDACT_LISTED)
            change.undone = markedText(change.tree(), rangesIn(change.tree()));
        if (!redact(change, rangesIn(change.tree()), change.picture, wasStraightened(*session.page())))
            refuse(session);
    });
}

} // namespace engine

std::u16string LLEObstacleToRedaction(Document& document, const Page& page) {
    if (!engine::wasStraightened(page) || !page.text || !page.picture ||
        engine::fittingTurn(engine::PageTree(page.text), *page.picture))
        return {};
    return platform::format(platform::tr(u"Page %d has to be read again before it can be redacted."),
                            {document.indexOf(page) + 1});
}

BOOL LLEHasRedactionMarks(const PageText& text) {
    return !engine::markedForRedaction(engine::PageTree(text)).empty();
}
