// Where everything of one state of a page is shown, in twips from the page's top left corner. TextLayout
// makes it; painting, hit tests and moves read it.
#pragma once

#include "platform/gdi/TextFrame.h"
#include "toolkit/engine/layout/ParagraphLayout.h"
#include "toolkit/engine/tree/PageTree.h"

#include <memory>
#include <optional>
#include <vector>

namespace engine {

inline std::span<const RECT> partsOf(const LLEShape& shape) {
    return {shape.GetRectArray(), size_t(shape.GetRectCount())};
}

struct ShownNode {
    const store::TextNode* node;
    const store::TextNode* table = nullptr; // of a cell
    store::LayoutKind part;
    RECT rect;                 // a form line runs from its first corner to its last
    std::vector<int> rowEdges; // of a table
    bool keepsShape = false;   // it may have been moved, but was not fitted into a flow

    bool isPicture() const;
    bool isLine() const;
    bool isField() const;     // a form field or rule line that is selected as a whole
    bool isIrregular() const; // else it fills `rect`
    LLEShape shape() const;
    RECT reach() const; // with borders and shadow
};

// The paragraphs of one text box, cell or field, one below the other in the coordinates of `frame`.
struct TextBlock {
    int shownNode; // index
    platform::TextFrame frame;
    int firstParagraph, endParagraph;
    int width = 0, height = 0;
    RECT extent{0, 0, 0, 0}; // of its letters, on the page
    int spill = 0;           // the greatest of its paragraphs
};

struct ShownParagraph {
    int block = -1; // none: hidden
    int top = 0, height = 0;
    std::shared_ptr<const ParagraphLayout> layout; // null while the height is estimated
};

struct ShownLetter {
    int paragraph; // index
    int letter;    // in it; its length: the paragraph's end
    bool after;
};

struct PageLayout {
    store::TextRef text; // keeps the nodes alive
    RECT page{0, 0, 0, 0}, document{0, 0, 0, 0};
    RECT content{0, 0, 0, 0};     // from the page's corner as far as any element or letter reaches
    std::vector<ShownNode> nodes; // parents before children, in the order of painting
    std::vector<TextBlock> blocks;
    std::vector<ShownParagraph> paragraphs; // as PageTree::paragraphs
    // The first paragraph, and the topmost place, that are only estimated.
    int firstEstimated = INT32_MAX, estimatedFrom = INT32_MAX;

    bool isComplete() const { return firstEstimated == INT32_MAX; }
    const ShownNode* find(const store::TextNode* node) const;
    const ShownParagraph& paragraph(int index) const { return paragraphs[size_t(index)]; }
    const TextBlock& blockOf(int paragraph) const {
        return blocks[size_t(paragraphs[size_t(paragraph)].block)];
    }
    const ShownNode& nodeOf(const TextBlock& block) const { return nodes[size_t(block.shownNode)]; }

    RECT onPage(int paragraph, const RECT& inParagraph) const;
    RECT reachOf(int paragraph) const;                    // of all that is painted for it
    int paragraphAt(const TextBlock& block, int y) const; // the nearest; y in the block's frame
};

// The letter whose line and rectangle an object has; none when the object is gone. Things without letters
// stand where their text begins.
std::optional<ShownLetter> shownLetterOf(const PageTree& tree, const LLEObject& object);
LLEObject objectOf(const PageTree& tree, int paragraph, ParagraphLayout::Place place);

} // namespace engine
