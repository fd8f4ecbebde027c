/*
 * Carries a page's text and marks along when its picture is turned, and finds documents and pages
 * by id. Documents enter a shared table when they are made and leave it when destroyed; a page is
 * found through its document, whose id is the first part of its own.
 */
#include "toolkit/store/Document.h"

#include "platform/core/Lasting.h"

#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>
#include <utility>

namespace store {

namespace {

struct LivingDocuments {
    std::mutex lock;
    std::map<LONG, Document*> byId;
    std::atomic<LONG> lastId = 0;
};
LivingDocuments& living() {
    static auto& instance = platform::lasting<LivingDocuments>();
    return instance;
}

} // namespace

void Page::goToPose(int pose) {
    const int former = poses.present();
    // Must be asked before setText replaces the text; otherwise the statistics would seem to
    // belong to an older text after a mere turn.
    const bool isCounted = countedText.lock() == text;
    poses.goTo(pose);
    for (RECT& ink : markedInk)
        ink = poses.since(former).boundsOf(ink);
    setText(text, former);
    if (isCounted)
        countedText = text;
}

void Page::setText(const TextRef& taken, int pose) {
    const TextRef former = taken; // may be the page's own
    text = poses.since(pose).of(former);
    if (text == former)
        return;
    // The chain goes on only if it ends in the former text. Turning A into B and then C gives {A,
    // B, C}; turning an unrelated D into E starts again with {D, E}.
    if (turnedTexts.empty() || turnedTexts.back().lock() != former)
        turnedTexts = {former};
    turnedTexts.push_back(text);
}

bool Page::holdsText(const TextRef& known) const {
    const auto is = [](const TextRef& wanted) {
        return [&](const std::weak_ptr<const PageText>& turned) { return turned.lock() == wanted; };
    };
    // The chain counts only while it ends in the present text. The null checks matter, since an
    // expired entry locks to null and would otherwise match a missing text.
    return text == known || (text && known && !turnedTexts.empty() && is(text)(turnedTexts.back()) &&
                             std::ranges::any_of(turnedTexts, is(known)));
}

Document::Document() : id(++living().lastId) {
    std::lock_guard guard(living().lock);
    living().byId[id] = this;
}

Document::~Document() {
    // Pages are shared and may outlive the document. One that has moved to another document
    // already points there and is left alone.
    for (const PageRef& page : pages)
        if (page->document == this)
            page->document = nullptr;
    std::lock_guard guard(living().lock);
    living().byId.erase(id);
}

int Document::indexOf(const Page& page) {
    if (page.document != this)
        return -1;
    const auto stands = [&](int index) {
        return index >= 0 && index < count() && pages[size_t(index)].get() == &page;
    };
    // The cached index is believed if the page really stands there. If not, all pages are
    // renumbered, but once only until orderChanged; after that, a page that still isn't in its
    // place gives -1.
    if (!stands(page.index) && !std::exchange(numbered, true))
        for (int i = 0; i < count(); ++i)
            pages[size_t(i)]->index = i;
    return stands(page.index) ? page.index : -1;
}

Document* findDocument(_LS_OBJID id) {
    std::lock_guard guard(living().lock);
    const auto found = living().byId.find(id.first);
    return found == living().byId.end() ? nullptr : found->second;
}

PageRef findPage(_LS_OBJID id) {
    if (const Document* document = findDocument(id))
        for (const PageRef& page : document->pages)
            if (page->id == id)
                return page;
    return nullptr;
}

} // namespace store
