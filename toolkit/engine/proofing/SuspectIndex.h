// The suspect words of a page, paragraph by paragraph. Unchanged paragraphs keep their addresses, so after an
// edit only the letters of the changed ones are looked at again.
#pragma once

#include "toolkit/engine/tree/PageTree.h"

#include <optional>

namespace engine {

class SuspectIndex {
public:
    // Both take the paragraphs of that tree. Those that are new are unchecked; after `reset`, all are.
    void reset(const PageTree& tree);
    void follow(const PageTree& tree);

    // These two count in the tree that was followed last.
    int count();
    std::optional<LLERange> firstFrom(const PageTree& tree, int position);
    void forgetSuspects(); // when the threshold has changed

    // A paragraph is unchecked until its marks have been renewed.
    bool isChecked(int paragraph) const { return entries[size_t(paragraph)].isChecked; }
    void setChecked(int paragraph, bool checked) { entries[size_t(paragraph)].isChecked = checked; }
    bool hasUnchecked() const;
    void uncheckAll();

private:
    struct Entry {
        store::ParagraphRef paragraph; // held, so that no other can get its address
        bool isChecked = false;
        std::optional<std::vector<LLERange>> found;

        const std::vector<LLERange>& suspects();
    };

    store::TextRef root;
    std::vector<Entry> entries;
};

} // namespace engine
