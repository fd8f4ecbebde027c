#include "toolkit/store/Document.h"

#include <atomic>
#include <utility>

namespace store {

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

Document makeDocument() {
    static std::atomic<LONG> last = 0;
    Document document;
    document.id = ++last;
    return document;
}

} // namespace store
