/*
 * Redacts marked pages in three steps, so that the slow work on pictures can run beside the
 * application's thread. The constructor notes each page's text and picture, `prepare` computes
 * results from these notes alone, and `store` puts them into the document. Pages that merely have
 * a source file take part as well, because their pictures must lose its name.
 */
#include "toolkit/engine/LLERedaction.h"

#include "toolkit/engine/LLEPages.h"
#include "toolkit/support/AllCores.h"
#include "toolkit/support/OrNothing.h"

#include <algorithm>

using namespace engine;
using namespace store;

LLERedaction::LLERedaction(const Document& document, const PageList& pages) {
    for (const PageRef& page : document.pages) {
        const bool isMarked =
            page->text && std::ranges::count(pages, page) && LLEHasRedactionMarks(*page->text);
        // This holds even for pages that are not among the given ones.
        if (isMarked || !page->sourceFile.empty())
            parts.push_back({page, {page->text, page->picture}, isMarked, page->sourceFile, {}});
    }
}

bool LLERedaction::isNeeded() const { return std::ranges::any_of(parts, &Part::isMarked); }

bool LLERedaction::prepare(size_t threads, const std::function<bool(int)>& progress) {
    const auto work = [this](size_t index, const std::function<bool(int)>&) {
        // Each index writes only to its own part, so the threads need no lock.
        Part& part = parts[index];
        part.result = toolkit::orNothing([&]() -> std::optional<PageContent> {
            if (part.isMarked)
                return withoutMarkedText(part.content);
            return PageContent{part.content.text, withoutFileName(part.content.picture, part.file)};
        });
    };
    return toolkit::onAllCores(parts.size(), threads, work, progress);
}

std::vector<LLERedactedPage> LLERedaction::store(Document& document) {
    std::vector<LLERedactedPage> redacted;
    NamelessPictures nameless;
    for (Part& part : parts) {
        const PageRef& page = part.page;
        if (page->document != &document)
            continue;
        // The page may have been edited since the constructor ran. The prepared result would then
        // undo that edit, so it is made anew from the present content.
        const PageContent now{page->text, page->picture};
        if (part.isMarked && now != part.content)
            part.result = withoutMarkedText(now);
        // Such a page stays as it is and is absent from the returned list.
        if (!part.result)
            continue;
        // Maps a picture to its nameless form; that of a redacted page, already final, maps to
        // itself.
        nameless[part.isMarked ? part.result->picture : part.content.picture] = part.result->picture;
        if (!part.isMarked)
            continue;
        // Must come before the assignments, while the page still has its former text.
        redacted.push_back({page, page->text, part.result->text});
        page->text = part.result->text;
        page->picture = part.result->picture;
    }
    // Without a redacted page the document stays untouched, and the nameless pictures are dropped.
    if (!redacted.empty()) {
        document.modified = true;
        forgetOrigins(document, nameless);
    }
    return redacted;
}
