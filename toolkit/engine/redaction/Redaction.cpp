#include "toolkit/engine/redaction/Redaction.h"

#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/commands/Commands.h"
#include "toolkit/engine/redaction/FieldNames.h"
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

bool redact(PageEditor& editor, const std::vector<LLERange>& ranges, std::shared_ptr<Picture>& picture) {
    const TextRef before = editor.tree().root();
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

std::optional<PageContent> withoutMarkedText(const PageContent& page) {
    if (!page.text)
        return {};
    NodeIds ids;
    PageEditor editor(PageTree(page.text), ids);
    const std::vector<LLERange> marked = markedForRedaction(editor.tree());
    PageContent result = page;
    const PictureCache::Work work; // the ink is looked for, then blackened, then packed
    if (marked.empty() || !redact(editor, marked, result.picture))
        return {};
    if (result.picture != page.picture && !(result.picture = result.picture->withoutOriginal()))
        return {};
    result.text = editor.tree().root();
    return result;
}

void redactText(Call& call) {
    const Session& session = call.session;
    const bool ofSelection = call.number() != LLE_REDACT_MARKED;
    const auto rangesIn = [&](const PageTree& tree) {
        return ofSelection ? session.selection().ranges(tree) : markedForRedaction(tree);
    };
    // First, or undoing would bring back a picture that names its scan.
    if (Document* document = session.document(); document && !rangesIn(session.tree()).empty())
        LLEFinishRedaction(*document, {session.page()});
    call.edit([&](Change& change) {
        change.picture = session.page()->picture;
        if (!redact(change, rangesIn(change.tree()), change.picture))
            session.fail(LLE_ERROR_STORING);
    });
}

} // namespace engine

BOOL LLEHasRedactionMarks(const PageText& text) {
    return !engine::markedForRedaction(engine::PageTree(text)).empty();
}
