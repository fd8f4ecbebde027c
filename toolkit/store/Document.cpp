#include "toolkit/store/Document.h"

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
    static auto* const instance = new LivingDocuments; // documents may outlive static objects
    return *instance;
}

} // namespace

Document::Document() : id(++living().lastId) {
    std::lock_guard guard(living().lock);
    living().byId[id] = this;
}

Document::~Document() {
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
