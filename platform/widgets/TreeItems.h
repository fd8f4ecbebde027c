// The items of a tree view and their hierarchy. No windows here.
#pragma once

#include "platform/core/Types.h"
#include "platform/widgets/TreeView.h"

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace platform {

struct TreeItem {
    HTREEITEM handle = nullptr; // null: the root, which isn't shown
    TreeItem* parent = nullptr;
    std::vector<std::unique_ptr<TreeItem>> children;
    std::u16string text;
    int textWidth = -1; // as measured for the view; -1: not yet
    bool asked = false; // the parent window gives the text each time
    int image = 0;
    int selectedImage = 0;
    bool looksParental = false; // shown as having children before it has any
    UINT state = 0;             // TVIS_ without SELECTED and DROPHILITED, which are the view's
    LPARAM data = 0;

    bool expanded() const { return !parent || state & TVIS_EXPANDED; }
    bool hasChildren() const { return !children.empty() || looksParental; }
    int level() const { return parent ? parent->level() + 1 : -1; }
};

class TreeItems {
public:
    TreeItem& root() { return top; }
    // TVI_ROOT and null name the root; null for what is no item (any more).
    TreeItem* find(HTREEITEM handle);
    int count() const { return int(known.size()); }
    void forgetWidths() {
        for (const auto& [handle, item] : known)
            item->textWidth = -1;
    }

    // `after` is a child of `parent`, or TVI_FIRST, TVI_LAST, TVI_SORT.
    TreeItem& insert(TreeItem& parent, HTREEITEM after, std::u16string text);
    void remove(TreeItem& item); // with all below it

    static TreeItem* next(const TreeItem& item);
    static TreeItem* previous(const TreeItem& item);
    static bool isWithin(const TreeItem* item, const TreeItem& branch);
    // Those whose ancestors are all open, top to bottom.
    std::vector<TreeItem*> visible();

private:
    void forget(const TreeItem& item);
    static size_t place(const TreeItem& item);

    TreeItem top;
    std::unordered_map<HTREEITEM, TreeItem*> known;
};

} // namespace platform
