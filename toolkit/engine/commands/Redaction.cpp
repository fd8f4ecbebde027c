/*
 * Replaces letters by redacted ones, blackens their ink in the page's picture and cuts the
 * document's ties to the files it was made from. Both ways in share redact(), which deals with the
 * picture before the letters, because the picture is the step that can fail. redactText works on
 * the open page: it calls forgetOrigins first and then redacts within an edit. withoutMarkedText
 * does the same to the marked letters of a copy of a page and hands back new content.
 */
#include "toolkit/engine/commands/Redaction.h"

#include "platform/core/Files.h"
#include "toolkit/engine/commands/Commands.h"
#include "toolkit/engine/commands/FieldNames.h"
#include "toolkit/engine/commands/InkFinder.h"
#include "toolkit/engine/formats/DocumentFile.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/learn/TrainingSet.h"
#include "toolkit/store/PictureCache.h"
#include "toolkit/support/AllCores.h"

#include <thread>

using namespace store;

namespace engine {

// Neighbouring marked letters are joined into one range. Marks at 4, 5, 6 and 9 give {4, 7} and
// {9, 10}. The ranges come in ascending order and are not empty.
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
    // Kept for redactFieldNames, which needs the text as it was before the letters are
    // overwritten.
    const TextRef before = editor.tree().root();
    // Without a picture, or without ink under the ranges, `picture` stays the same object.
    // withoutMarkedText relies on this when it compares the pointers.
    if (picture)
        if (const std::vector<RECT> ink = inkOf(editor.tree(), ranges, *picture); !ink.empty()) {
            // Returning here leaves everything untouched, as no letter has been changed yet.
            const auto black = picture->blackened(ink);
            if (!black)
                return false;
            picture = black;
        }
    for (const LLERange range : ranges) {
        // An empty range has no last letter, and range.end - 1 would lie before it.
        if (range.length() == 0)
            continue;
        // The address of a link often repeats its text, so the rest of a link that is cut loses it too.
        for (const int end : {range.start, range.end - 1})
            editor.changeLetters(editor.tree().linkAt(end), [](LLELetter& letter) { letter.link = 0; });
        // Each letter is built anew, so its link, its place and its other flags go; only the
        // format and the line end stay. One letter replaces one letter, so the ranges that follow
        // remain valid.
        editor.changeLetters(range, [](LLELetter& letter) {
            letter = {.unit = LLE_REDACTED,
                      .flags = LETTER_REDACTED | (letter.flags & LETTER_LINEEND),
                      .format = letter.format};
        });
    }
    redactFieldNames(editor, *before);
    return true;
}

// Works on a tree of its own, and `page` stays as it was. The result is empty if there is no text,
// if nothing is marked, or if the new picture cannot be made.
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

// ---- origins ----

// What a scan may say of its own name: often not the extension. Two or three letters stand in any picture by
// chance.
static std::u16string nameWithin(const std::u16string& scan) {
    // "invoice.tif" is looked for as "invoice", but "p1.tif" with its whole file name, since "p1"
    // is too short to mean anything.
    const std::u16string name = platform::splitPath(scan).name;
    return name.size() > 3 ? name : platform::fileName(scan);
}

std::shared_ptr<Picture> withoutFileName(std::shared_ptr<Picture> picture, const std::u16string& file) {
    if (picture && !file.empty() && picture->mentions(nameWithin(file)))
        if (auto plain = picture->withoutOriginal())
            return plain;
    return picture;
}

// Pictures that `nameless` already holds a replacement for are exchanged at once; the others are
// searched in parallel. After that the pages lose their source files, and the training data
// embedded in the working file is removed.
void forgetOrigins(Document& document, const NamelessPictures& nameless) {
    document.isRedacted = true;
    PageList left; // whose pictures are still to be searched, and maybe packed anew
    for (const PageRef& page : document.pages)
        if (const auto made = nameless.find(page->picture);
            !page->sourceFile.empty() && made != nameless.end())
            page->picture = made->second;
        else if (!page->sourceFile.empty())
            left.push_back(page);
    toolkit::onAllCores(
        left.size(), std::thread::hardware_concurrency(),
        [&](size_t index, const auto&) {
            // Each index stands for a page of its own, so no two threads write to the same one.
            Page& page = *left[index];
            page.picture = withoutFileName(page.picture, page.sourceFile);
        },
        [](int) { return true; });
    // Only now, because the search above reads sourceFile.
    for (const PageRef& page : document.pages) {
        page->sourceFile.clear();
        page->numberInFile = 0;
    }
    const std::u16string training =
        document.workingFile + toolkit::streamSeparator + std::u16string(trainingStorage);
    // Without a working file `training` would be a path without a file, and there is no storage to
    // remove.
    if (document.workingFile.empty())
        return;
    if (KernelTrainingFileOf(document.settingsId).starts_with(training))
        KernelSetTrainingFile(document.settingsId, u"");
    // What the person has taught the program stays in it, but nowhere else. It counts as unsaved, so that
    // replacing it asks first.
    if (learn::TrainingSet& inUse = learn::currentSet(); inUse.name.starts_with(training)) {
        inUse.name.clear();
        inUse.setModified(true);
    }
    toolkit::CompoundReader former(document.workingFile);
    toolkit::CompoundWriter rest;
    // A file without training data is not written again.
    if (former.names(trainingStorage).empty() || !rest.copy(former))
        return;
    rest.remove(trainingStorage);
    rest.save(document.workingFile);
}

void redactText(Call& call) {
    const Session& session = call.session;
    const bool ofSelection = call.number() != LLE_REDACT_MARKED;
    // Asked twice: of the session's tree, to learn whether there is anything to redact, and within
    // the edit of the tree being changed.
    const auto rangesIn = [&](const PageTree& tree) {
        return ofSelection ? session.selection().ranges(tree) : markedForRedaction(tree);
    };
    // First, or undoing would bring back a picture that names its scan.
    if (Document* document = session.document(); document && !rangesIn(session.tree()).empty()) {
        forgetOrigins(*document);
        *session.page()->redacted = true;
    }
    call.edit([&](Change& change) {
        // redact() exchanges the picture it is given, so the change must hold the page's present
        // one first.
        change.picture = session.page()->picture;
        if (!redact(change, rangesIn(change.tree()), change.picture))
            session.fail(LLE_ERROR_STORING);
    });
}

} // namespace engine
