#include "toolkit/engine/commands/Redaction.h"

#include "platform/core/Files.h"
#include "toolkit/engine/LLEProofing.h"
#include "toolkit/engine/commands/Commands.h"
#include "toolkit/engine/commands/InkFinder.h"
#include "toolkit/engine/formats/DocumentFile.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/learn/TrainingSet.h"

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
    return true;
}

// What a scan may say of its own name: often not the extension. Two or three letters stand in any picture by
// chance.
static std::u16string nameWithin(const std::u16string& scan) {
    const std::u16string name = platform::splitPath(scan).name;
    return name.size() > 3 ? name : platform::fileName(scan);
}

void forgetOrigins(Document& document) {
    document.isRedacted = true;
    for (const PageRef& page : document.pages) {
        if (page->sourceFile.empty())
            continue;
        if (page->picture && page->picture->mentions(nameWithin(page->sourceFile)))
            if (const auto plain = page->picture->withoutOriginal())
                page->picture = plain;
        page->sourceFile.clear();
        page->numberInFile = 0;
    }
    const std::u16string training =
        document.workingFile + toolkit::streamSeparator + std::u16string(trainingStorage);
    if (document.workingFile.empty())
        return;
    if (KernelTrainingFileOf(document.settingsId).starts_with(training))
        KernelSetTrainingFile(document.settingsId, u"");
    if (learn::currentSet().name.starts_with(training))
        LLETrainingDataHandler(nullptr).Load(nullptr);
    toolkit::CompoundReader former(document.workingFile);
    toolkit::CompoundWriter rest;
    if (former.names(trainingStorage).empty() || !rest.copy(former))
        return;
    rest.remove(trainingStorage);
    rest.save(document.workingFile);
}

void redactText(Call& call) {
    const Session& session = call.session;
    const bool ofSelection = call.number() != LLE_REDACT_MARKED;
    const auto rangesIn = [&](const PageTree& tree) {
        return ofSelection ? session.selection().ranges(tree) : markedForRedaction(tree);
    };
    // First, or undoing would bring back a picture that names its scan.
    if (Document* document = session.document(); document && !rangesIn(session.tree()).empty()) {
        forgetOrigins(*document);
        *session.page()->redacted = true;
    }
    call.edit([&](Change& change) {
        change.picture = session.page()->picture;
        if (!redact(change, rangesIn(change.tree()), change.picture))
            session.fail(LLE_ERROR_STORING);
    });
}

} // namespace engine
