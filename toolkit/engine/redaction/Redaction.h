// Redaction takes text out of a page for good: out of its letters and out of its picture.
#pragma once

#include "toolkit/engine/tree/PageEditor.h"
#include "toolkit/store/Document.h"
#include "toolkit/store/PageState.h"

#include <optional>

namespace engine {

std::vector<LLERange> markedForRedaction(const PageTree& tree);
store::TextRef markedText(const PageTree& tree, const std::vector<LLERange>& ranges); // for redaction
inline bool wasStraightened(const store::Page& page) { return page.state & HM::PS_PREPROCESSED; }

// An older version left the letters of a straightened page beside their ink. False when no turn brings them
// there.
bool layOnInk(PageEditor& editor, const store::Picture& picture);

// `picture`, which may be null, is exchanged for one that is black where the letters stood. False when that
// cannot be made, or when the letters of a straightened page don't lie on their ink and no turn brings them
// there; nothing is changed then.
bool redact(PageEditor& editor, const std::vector<LLERange>& ranges, std::shared_ptr<store::Picture>& picture,
            bool isStraightened = false);

struct PageContent {
    store::TextRef text;
    std::shared_ptr<store::Picture> picture;
    bool operator==(const PageContent&) const = default;
};
// The page without its marked text, for good: the picture keeps nothing of the original. Nothing when no text
// is marked, or the picture cannot be made. For any thread.
std::optional<PageContent> withoutMarkedText(const PageContent& page, bool isStraightened);

} // namespace engine
