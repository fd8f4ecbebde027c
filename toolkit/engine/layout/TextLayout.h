// Lays a page out in one of the three formats. Breaking a paragraph into lines is the costly part and is
// cached by the paragraph's address; stacking the paragraphs is cheap and is done anew for every state of the
// page.
#pragma once

#include "toolkit/engine/editing/Session.h"
#include "toolkit/engine/layout/PageLayout.h"

#include <set>
#include <unordered_map>

namespace engine {

// All that a layout depends on besides the text.
struct LayoutSetup {
    ViewFormat format = ViewFormat::Formatted;
    bool wordWrap = true;
    bool showsSoftHyphens = false;
    int plainFormat = 0;
    LLEPageAttr page;
    std::set<LONG> hiddenZones;
    bool operator==(const LayoutSetup&) const = default;
};

// How much of the page is needed exactly: all down to `y`, and all up to `paragraph`. The heights of other
// paragraphs are estimated unless they are in the cache.
struct Needed {
    int y = 0;
    int paragraph = 0;
    static Needed all() { return {INT32_MAX - 1, INT32_MAX - 1}; }
};

class TextLayout {
public:
    std::shared_ptr<const PageLayout> layOut(const PageTree& tree, const LayoutSetup& setup, Needed needed);
    void clear() { cache.clear(); }

private:
    class Arranger;
    std::unordered_multimap<const store::Paragraph*, std::shared_ptr<const ParagraphLayout>> cache;
};

} // namespace engine
