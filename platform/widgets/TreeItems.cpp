// Items own their children; handles lead to them through one table.
#include "platform/widgets/TreeItems.h"

#include "platform/core/Text.h"

#include <algorithm>
#include <atomic>

namespace platform {

namespace {

// One counter for all trees: a handle is never reused, and is valid in only one tree.
HTREEITEM newHandle() {
    // Counting starts above 0x10000, so the first handle is 0x10001 and null is never given out.
    // The counter is atomic, so trees on different threads can share it.
    static std::atomic<uintptr_t> last = 0x10000;
    return reinterpret_cast<HTREEITEM>(++last);
}

} // namespace

TreeItem* TreeItems::find(HTREEITEM handle) {
    if (!handle || handle == TVI_ROOT)
        return &top;
    // A removed item has left the table, so its old handle gives null and not a dangling pointer.
    const auto found = known.find(handle);
    return found == known.end() ? nullptr : found->second;
}

// With TVI_SORT the new item goes before the first sibling that compares greater: "banana" lands
// between "apple" and "cherry", and equal texts keep their order of insertion. An `after` that
// isn't among the siblings leaves the item last.
TreeItem& TreeItems::insert(TreeItem& parent, HTREEITEM after, std::u16string text) {
    auto& siblings = parent.children;
    auto place = siblings.end();
    if (after == TVI_FIRST)
        place = siblings.begin();
    else if (after == TVI_SORT)
        place = std::ranges::find_if(
            siblings, [&](const auto& other) { return lstrcmpiW(other->text.c_str(), text.c_str()) > 0; });
    else if (after != TVI_LAST)
        if (const auto found = std::ranges::find(siblings, after, &TreeItem::handle); found != siblings.end())
            place = found + 1;
    auto item = std::make_unique<TreeItem>();
    item->handle = newHandle();
    item->parent = &parent;
    item->text = std::move(text);
    // The table's raw pointer stays good when the vector grows, because only the unique_ptr moves.
    known.emplace(item->handle, item.get());
    return **siblings.insert(place, std::move(item));
}

// Must run while the branch still exists, since it walks the children.
void TreeItems::forget(const TreeItem& item) {
    for (const auto& child : item.children)
        forget(*child);
    known.erase(item.handle);
}

// The root can't be erased from a parent, so removing it empties the tree.
void TreeItems::remove(TreeItem& item) {
    forget(item);
    if (!item.parent)
        item.children.clear();
    else
        item.parent->children.erase(item.parent->children.begin() + int(place(item)));
}

// A linear search; the item must have a parent.
size_t TreeItems::place(const TreeItem& item) {
    const auto& siblings = item.parent->children;
    return size_t(std::ranges::find(siblings, &item, &std::unique_ptr<TreeItem>::get) - siblings.begin());
}

TreeItem* TreeItems::next(const TreeItem& item) {
    if (!item.parent)
        return nullptr;
    const size_t after = place(item) + 1;
    return after < item.parent->children.size() ? item.parent->children[after].get() : nullptr;
}

TreeItem* TreeItems::previous(const TreeItem& item) {
    const size_t at = item.parent ? place(item) : 0;
    return at > 0 ? item.parent->children[at - 1].get() : nullptr;
}

// An item counts as within itself; null is within nothing.
bool TreeItems::isWithin(const TreeItem* item, const TreeItem& branch) {
    while (item && item != &branch)
        item = item->parent;
    return item != nullptr;
}

std::vector<TreeItem*> TreeItems::visible() {
    std::vector<TreeItem*> result;
    // Depth first; a closed item is listed, but nothing below it.
    const auto add = [&](const auto& self, TreeItem& item) -> void {
        for (const auto& child : item.children) {
            result.push_back(child.get());
            if (child->expanded())
                self(self, *child);
        }
    };
    add(add, top);
    return result;
}

} // namespace platform
