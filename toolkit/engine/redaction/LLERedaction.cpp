/*
 * Redacts marked pages in steps: the constructor notes the text and picture of the pages
 * concerned, prepare works out their new contents on several threads, and store puts these into
 * the document. The steps share the parts, so prepare has to run before store. Pages that have a
 * source file but no marks to carry out go along to get a picture without the file's name, which
 * store uses only if some page was redacted.
 */
#include "toolkit/engine/LLERedaction.h"

#include "toolkit/engine/LLEPages.h"
#include "toolkit/engine/redaction/Origins.h"
#include "toolkit/engine/redaction/Redaction.h"
#include "toolkit/support/AllCores.h"
#include "toolkit/support/OrNothing.h"

#include <algorithm>

using namespace engine;
using namespace store;

struct LLERedaction::Part {
    PageRef page;
    // As it was at construction; store compares the page with it to notice changes made since.
    PageContent content;
    bool isMarked, isStraightened;
    std::u16string file;
    std::optional<PageContent> result = {};
};

LLERedaction::LLERedaction(const Document& document, const PageList& pages) {
    for (const PageRef& page : document.pages) {
        const bool isMarked =
            page->text && std::ranges::count(pages, page) && LLEHasRedactionMarks(*page->text);
        if (isMarked || !page->sourceFile.empty())
            parts.push_back(
                {page, {page->text, page->picture}, isMarked, wasStraightened(*page), page->sourceFile});
    }
}

LLERedaction::~LLERedaction() = default;

bool LLERedaction::isNeeded() const { return std::ranges::any_of(parts, &Part::isMarked); }

bool LLERedaction::prepare(const std::function<bool(int)>& progress) {
    // Each call writes only to the part at its own index, so the threads need no lock.
    const auto work = [this](size_t index, const std::function<bool(int)>&) {
        Part& part = parts[index];
        part.result = toolkit::orNothing([&]() -> std::optional<PageContent> {
            if (part.isMarked)
                return withoutMarkedText(part.content, part.isStraightened);
            return PageContent{part.content.text, withoutFileName(part.content.picture, part.file)};
        });
    };
    std::vector<std::shared_ptr<Picture>> pictures;
    for (const Part& part : parts)
        pictures.push_back(part.content.picture);
    return toolkit::onAllCores(parts.size(), threadsToRepack(pictures), work, progress);
}

std::vector<LLERedactedPage> LLERedaction::store(Document& document) {
    std::erase_if(parts, [&](const Part& part) { return part.page->document != &document; });
    std::vector<LLERedactedPage> redacted;
    PageList pages;
    for (Part& part : parts) {
        Page& page = *part.page;
        if (!part.isMarked)
            continue;
        // The prepared result comes from the old content and would undo a change made since, so
        // the work is done again on what the page has now.
        if (const PageContent now{page.text, page.picture}; now != part.content)
            part.result = withoutMarkedText(now, part.isStraightened);
        if (!part.result)
            continue;
        // Has to come before the assignments below, as it takes the page's old text and picture.
        redacted.push_back({part.page, page.text, part.result->text, page.picture});
        pages.push_back(part.page);
        page.text = part.result->text;
        if (page.picture != part.result->picture)
            page.sourceFile.clear(); // the new picture can't name it
        page.picture = part.result->picture;
    }
    if (redacted.empty())
        return redacted;
    // A picture that was replaced meanwhile stays, and so does its file name, which gives the page
    // a part again next time.
    for (const Part& part : parts)
        if (!part.isMarked && part.result && part.page->picture == part.content.picture) {
            part.page->picture = part.result->picture;
            part.page->sourceFile.clear(); // so that it isn't searched again
        }
    LLEFinishRedaction(document, pages);
    return redacted;
}

BOOL LLERedactPage(_LS_OBJID id) {
    const PageRef page = findPage(id);
    if (!page)
        return FALSE;
    Document& document = *findDocument(id);
    // Only this page can be marked, but the document's other pages with a source file get parts
    // too.
    LLERedaction redaction(document, {page});
    return redaction.isNeeded() && redaction.prepare([](int) { return true; }) &&
           !redaction.store(document).empty();
}
