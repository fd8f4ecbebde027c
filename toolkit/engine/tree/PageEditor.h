// Makes new states of a page from old ones. Each operation copies what it changes and the path from there to
// the root, shares the rest, and writes down how positions have moved. An operation that changes nothing
// keeps the old root. After one, take tree() anew: pointers into the former state may be gone.
#pragma once

#include "toolkit/engine/tree/PageTree.h"

#include <functional>
#include <map>
#include <set>
#include <string_view>

namespace engine {

// Thrown to give up a command; the page stays as it was and the caller gets FALSE.
struct Refused {};
inline void require(bool condition) {
    if (!condition)
        throw Refused();
}

struct Edit {
    int position, removed, inserted;

    Edit reversed() const { return {position, inserted, removed}; }
    // A range over replaced text covers the new text. What is inserted at a range's start belongs to it, at
    // its end it doesn't.
    LLERange follow(LLERange range) const;
};

LLERange follow(LLERange range, std::span<const Edit> edits);
// Where the range's text is after a change if it lies in one box, whose text is as before. The box may have
// changed places with others, which no edit can tell.
std::optional<LLERange> followBox(LLERange range, const PageTree& before, const PageTree& after);

// Gives each node of a page a number that no other node of it has had.
struct NodeIds {
    LONG page = 0, last = 0;
    _LS_OBJID next() { return {page, ++last}; }
};

class PageEditor {
public:
    PageEditor(PageTree tree, NodeIds& ids) : current(std::move(tree)), ids(ids) {}

    const PageTree& tree() const { return current; }
    const std::vector<Edit>& edits() const { return made; } // each counts in the text that the former left
    _LS_OBJID newId() { return ids.next(); }
    const store::TextNode& node(_LS_OBJID id) const; // refused when it is gone

    // ---- how the page is shown while it is edited ----
    // In one flow nobody sees a box: deleting the paragraph end between two text boxes joins the paragraphs.
    bool inOneFlow = false;
    std::set<LONG> hiddenZones; // their text stays as it is
    int lineEnd = -1; // where the caret stands behind the last letter of a line, not before the next one

    // ---- letters ----
    // Deletes the range and inserts at its start; returns the position behind what was inserted. Letters
    // without a place take over those of the deleted ones. The letter '\n' ends a paragraph. What separates
    // cells stays, and so do boxes, unless they are in one flow.
    int replace(LLERange range, std::span<const LLELetter> letters);
    // Many at once, in ascending order, each within one paragraph and without '\n'.
    struct Replacement {
        LLERange range;
        std::vector<LLELetter> letters;
    };
    void replaceAll(std::span<const Replacement> replacements);
    // Inserts whole paragraphs: the first continues the text before the position, the last is continued by
    // the text behind it.
    int insert(int position, std::span<const store::ParagraphRef> paragraphs);
    bool canDeleteEnd(int position) const; // of the paragraph that ends there
    void changeLetters(LLERange range, const std::function<void(LLELetter&)>& change);
    // For what stands there now and replaced those letters.
    void takeOverPlaces(LLERange range, std::span<const LLELetter> replaced);
    // The same for a passage of which all was typed; what its letters took over before is forgotten.
    void retakePlaces(LLERange range, std::span<const LLELetter> replaced);

    // ---- paragraphs; their number of letters must stay ----
    using ParagraphChange = std::function<void(store::Paragraph& copy, const ParagraphPlace& place)>;
    void changeParagraphs(LLERange range, const ParagraphChange& change);
    void setParagraphs(const std::map<int, store::ParagraphRef>& byIndex);

    // ---- structure; refused for a node that is gone ----
    void changeNode(_LS_OBJID id, const std::function<void(store::TextNode&)>& change);
    void changePage(const std::function<void(store::PageText&)>& change);
    void widenToColumn(_LS_OBJID box);       // if it only fits its lines, before it takes up longer text
    store::NodeRef removeNode(_LS_OBJID id); // and the group that it was the last member of

private:
    int replaceInBox(LLERange range, std::span<const LLELetter> letters);
    int replaceInBox(LLERange range, std::vector<store::Paragraph> pieces);
    void moveLineEnd(LLERange range, std::vector<LLELetter>& head, std::vector<store::Paragraph>& pieces,
                     bool hasTail) const;
    bool isHidden(const ParagraphPlace& place) const;
    void joinBoxes(int paragraphEnd);
    void removeParagraph(const ParagraphPlace& place);
    void takeOverPlaces(LLERange range, std::vector<LLELetter> letters, std::span<const LLELetter> replaced);
    store::TextRef withNode(const store::TextNode& old, store::NodeRef node) const;
    void restructure(store::TextRef text);

    PageTree current;
    NodeIds& ids;
    std::vector<Edit> made;
    // Changes of structure in a row count as one edit, so that what is taken out and put back has not moved.
    struct Restructuring {
        PageTree before;
        size_t editsBefore;
    };
    std::optional<Restructuring> restructuring;
};

// Letters as if typed: without a place, in the format and link of `model`. CR LF, CR and LF become one '\n';
// other control characters but the tab are left out.
std::vector<LLELetter> typedLetters(std::u16string_view text, const LLELetter& model);

} // namespace engine
