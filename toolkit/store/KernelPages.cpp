/*
 * Keeps a table from tokens to pages, whose lock guards the one strong picture reference. A page
 * made by createKernelPage holds its picture strongly from the start, while a picture's own token
 * holds it weakly and adds a strong reference only while an edited picture waits to be taken.
 * Lookups prefer the edited picture.
 */
#include "toolkit/store/KernelPages.h"

#include "platform/core/Handle.h"
#include "platform/core/Lasting.h"

#include <utility>

namespace store {
namespace {

struct KernelPage {
    KernelPage(std::weak_ptr<Picture> original, bool created)
        : original(std::move(original)), created(created) {}

    const std::weak_ptr<Picture> original;
    const bool created;
    std::mutex lock;
    std::shared_ptr<Picture> edited;
};

platform::HandleTable<KernelPage>& pages() {
    static auto& table = platform::lasting<platform::HandleTable<KernelPage>>(platform::tokenHandles);
    return table;
}

// Returns the old picture, so setEditedPicture lets go of it only after the lock is released.
std::shared_ptr<Picture> exchangeEdited(KernelPage& page, std::shared_ptr<Picture> picture) {
    const std::lock_guard guard(page.lock);
    return std::exchange(page.edited, std::move(picture));
}

} // namespace

HPAGE createKernelPage(std::shared_ptr<Picture> picture) {
    const auto page = std::make_shared<KernelPage>(std::weak_ptr<Picture>(), true);
    page->edited = std::move(picture);
    return platform::handleFrom<HPAGE>(pages().add(page));
}

bool freeKernelPage(HPAGE token) {
    const auto page = pages().find(token);
    return page && page->created && pages().remove(token);
}

bool setEditedPicture(HPAGE token, std::shared_ptr<Picture> picture) {
    const auto page = pages().find(token);
    if (!page || !picture)
        return false;
    exchangeEdited(*page, std::move(picture));
    return true;
}

std::shared_ptr<Picture> takeEditedPicture(HPAGE token) {
    // A created page keeps the picture it hands out here, but a picture's own token gives the
    // edited one away.
    const auto page = pages().find(token);
    return !page ? nullptr : page->created ? Picture::find(token) : exchangeEdited(*page, nullptr);
}

HPAGE addPictureToken(std::weak_ptr<Picture> picture) {
    return platform::handleFrom<HPAGE>(pages().add(std::make_shared<KernelPage>(std::move(picture), false)));
}

void removePictureToken(HPAGE token) { pages().remove(token); }

std::shared_ptr<Picture> Picture::find(HPAGE token) {
    const auto page = pages().find(token);
    if (!page)
        return nullptr;
    const std::lock_guard guard(page->lock);
    // Null when the original has died or the page was created without a picture.
    return page->edited ? page->edited : page->original.lock();
}

} // namespace store
