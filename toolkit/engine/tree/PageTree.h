// One state of a page's text with an index over it: which paragraph holds a position, which node has a
// number. Building it costs one step a node and paragraph, none a letter. Its pointers hold as long as it
// does; an unchanged paragraph or node has the same address in the next state, so caches can be keyed by it.
#pragma once

#include "toolkit/engine/LLERecords.h"

#include <span>
#include <string>
#include <vector>

namespace engine {

struct ParagraphPlace {
    const store::Paragraph* paragraph;
    const store::TextNode* box;   // the text box, cell or field that holds it
    const store::TextNode* table; // when `box` is a cell
    store::LayoutKind part;       // body, header or footer
    LONG zone;
    int inBox;          // index in box->paragraphs
    int start;          // position of its first letter
    char16_t separator; // what follows it: '\n', '\t' before the next cell of a row, 0 at the page's end
    int number;         // in its numbered list, else 0
    int former;         // index of the item before it in that list, or -1

    int length() const { return int(paragraph->letters.size()); }
    int end() const { return start + length(); } // position of the separator
    const store::ParagraphRef& shared() const { return box->paragraphs[size_t(inBox)]; }
    bool endsBox() const { return size_t(inBox) + 1 == box->paragraphs.size(); }
};

struct NodePlace {
    const store::TextNode* node;
    const store::TextNode* parent; // null for a part
    store::LayoutKind part;
    LONG zone;
    int firstParagraph, endParagraph; // of all below it; equal without text
};

class PageTree {
public:
    explicit PageTree(store::TextRef text = nullptr); // null: an empty page
    explicit PageTree(const store::PageText& text);   // which must outlive the tree

    const store::TextRef& root() const { return page; } // never null
    const store::PageText& text() const { return *page; }
    int length() const { return flow.empty() ? 0 : flow.back().end(); }
    LLERange clamped(LLERange range) const;

    // ---- paragraphs and letters. An open page has at least one paragraph; only then may …At be called. ----
    const std::vector<ParagraphPlace>& paragraphs() const { return flow; }
    int paragraphIndexAt(int position) const; // a separator belongs to the paragraph that it ends
    const ParagraphPlace& paragraphAt(int position) const { return flow[size_t(paragraphIndexAt(position))]; }
    bool endsList(const ParagraphPlace& item) const; // no item of the same list follows directly
    std::span<const ParagraphPlace> paragraphsIn(LLERange range) const; // that hold a position of start..end
    LLELetter letterAt(int position) const;                             // separators too; unit 0 outside
    std::vector<LLELetter> letters(LLERange range) const;
    std::u16string string(LLERange range) const;
    bool splitsPair(int position) const; // it lies inside a surrogate pair
    LLERange linkAt(int position) const; // the run of letters with the link of that letter; {-1, -1}
    LLERange zoneRange(LONG zone) const; // {-1, -1} without text

    // ---- nodes ----
    const std::vector<NodePlace>& nodes() const { return all; } // depth first, parents before children
    const NodePlace* find(LONG number) const; // by the second word of its id; null when gone
    const NodePlace* find(_LS_OBJID id) const;
    const NodePlace& placeOf(const store::TextNode& node) const; // which must be of this tree
    LLERange rangeOf(const store::TextNode& node) const; // without text: empty, where its text would begin

    // ---- objects ----
    LLEObject objectAt(int position) const;        // before that letter; at the page's end after the last one
    int positionOf(const LLEObject& object) const; // -1 when it is gone
    // The cell that a letter lies in, or that a cell, edge or border names; null for other objects.
    const store::TextNode* cellOf(const LLEObject& object) const;

private:
    void index(const store::TextNode& node, const store::TextNode* parent, store::LayoutKind part, LONG zone);
    void numberLists();

    store::TextRef page;
    std::vector<ParagraphPlace> flow;
    std::vector<NodePlace> all;
};

} // namespace engine
