/*
 * Keeps the layout of the open page current on demand and works out which part of the window has
 * to be painted again. Each request for the layout compares the session with what was remembered
 * at the previous one, and sets the page anew only if the text, the setup or the depth needed
 * calls for it. The repaint side compares the present layout, look and selection with the state
 * stored at its last call, then stores the present state in its place. Layouts are measured in
 * twips; pixels come in only when the changed area is handed out.
 */
#include "toolkit/engine/layout/PageView.h"

#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/layout/RedactionBars.h"
#include "toolkit/engine/tree/Words.h"
#include "toolkit/store/Document.h"

#include <algorithm>

using namespace store;

namespace engine {

namespace {

constexpr int paintMargin = 4; // pixels that handles, thin lines and rounding may add

// UnionRect passes over an empty rectangle, so a sum that starts as all zeros doesn't drag in the
// page's corner.
void add(RECT& sum, const RECT& more) { UnionRect(&sum, &sum, &more); }

// Two different node objects can still look the same, so their contents are compared when the
// pointers differ. For one and the same node an equal rectangle is enough.
bool looksAlike(const ShownNode& a, const ShownNode& b) {
    const TextNode &one = *a.node, &other = *b.node;
    return same(a.rect, b.rect) &&
           (&one == &other ||
            (one.kind == other.kind && one.field == other.field && one.border == other.border &&
             one.pixels == other.pixels && same(one.placeOnPicture().bound, other.placeOnPicture().bound) &&
             std::ranges::equal(partsOf(one.shape), partsOf(other.shape), same) &&
             one.formData == other.formData && one.inputLine == other.inputLine));
}

// Containers and text boxes grow with their text in a flow, but paint nothing of their own without a border.
bool paintsSomething(const ShownNode& shown) {
    return shown.table || shown.isPicture() || shown.node->kind == LayoutKind::Form || shown.isLine() ||
           shown.node->border != LLEBorderAttr();
}

// Calls `differs(side, index)` for the items of two lists that lie between their common start and end.
template <class Alike, class Differs>
void compareLists(int formerCount, int presentCount, const Alike& alike, const Differs& differs) {
    // For A B C D against A X D, the common start is A and the common end D, so B and C are
    // reported for side 0 and X for side 1.
    int first = 0;
    while (first < std::min(formerCount, presentCount) && alike(first, first))
        ++first;
    // The bound keeps the common end from running into the common start: for A A against A, the
    // second A of the longer list is still reported.
    while (first < std::min(formerCount, presentCount) && alike(formerCount - 1, presentCount - 1)) {
        --formerCount;
        --presentCount;
    }
    for (int i = first; i < formerCount; ++i)
        differs(0, i);
    for (int i = first; i < presentCount; ++i)
        differs(1, i);
}

// Returns twips, and an empty rectangle when nothing differs. Items of both sides are added, since
// the old place must be cleared and the new one painted.
RECT differenceOf(const PageLayout& former, const PageLayout& present) {
    const PageLayout* const sides[] = {&former, &present};
    RECT changed{0, 0, 0, 0};
    compareLists(
        int(former.paragraphs.size()), int(present.paragraphs.size()),
        [&](int i, int j) {
            const ShownParagraph &a = former.paragraph(i), &b = present.paragraph(j);
            // A paragraph without a block has no frame to compare, so this is settled before
            // blockOf is asked.
            if (a.block < 0 || b.block < 0)
                return a.block == b.block;
            // Layouts are compared by identity: a paragraph that was set again counts as changed
            // even if its lines came out the same.
            return a.layout == b.layout && a.top == b.top && a.height == b.height &&
                   former.blockOf(i).frame == present.blockOf(j).frame;
        },
        [&](int side, int i) {
            if (sides[side]->paragraph(i).block >= 0)
                add(changed, sides[side]->reachOf(i));
        });
    compareLists(
        int(former.nodes.size()), int(present.nodes.size()),
        [&](int i, int j) {
            const ShownNode &a = former.nodes[size_t(i)], &b = present.nodes[size_t(j)];
            // Nodes that paint nothing may change their size without causing a repaint, as long as
            // they belong to the same part.
            return a.part == b.part && ((!paintsSomething(a) && !paintsSomething(b)) || looksAlike(a, b));
        },
        [&](int side, int i) { add(changed, grown(sides[side]->nodes[size_t(i)].reach(), 1)); });

    const RECT both = spanning(former.document, present.document);
    // If the right edge moves from 12000 to 11000, the strip between the two is added over the
    // full height of both pages.
    if (former.document.right != present.document.right)
        add(changed,
            {std::min(former.document.right, present.document.right), both.top, both.right, both.bottom});
    if (former.document.bottom != present.document.bottom)
        add(changed,
            {both.left, std::min(former.document.bottom, present.document.bottom), both.right, both.bottom});
    return changed;
}

} // namespace

PageView& Session::view() {
    if (!pageView)
        pageView = std::make_shared<PageView>(*this);
    return *pageView;
}

// While a printer is set, its page replaces the document's in the formats that flow; the faithful
// format keeps the document's page.
LayoutSetup PageView::presentSetup() const {
    const LLEPageAttr page = session.owner.GetPageAttr();
    return {session.format(),
            session.has(LLE_PROPERTY_WORDWRAP),
            session.has(LLE_PROPERTY_NONPRINTING),
            LLEFormatNumber({session.globals.forcedFont, session.globals.forcedFormat}),
            sheets && session.format() != ViewFormat::Faithful ? sheets->flowPage(page) : page,
            session.hiddenZones};
}

void PageView::setPrinter(std::optional<Printer> printer) {
    sheets = std::move(printer);
    // The mismatch makes the next layout() build the setup again; the page is set anew only if
    // that setup really differs.
    setupRevision = -1; // a text may flow otherwise on paper
}

const PageLayout& PageView::layout(Needed needed) {
    const _LS_OBJID presentPage = session.page() ? session.page()->id : _LS_OBJID{0, 0};
    // No open page counts as the id {0, 0}, so closing a page drops its layout too.
    if (presentPage != page) {
        page = presentPage;
        dropLayout();
    }
    bool outdated = !current || current->text != session.tree().root();
    // These comparisons are cheap and come first. The full setup is built only when one of them
    // fails, and a property that leaves the setup equal keeps the layout.
    if (outdated || setupProperties != session.properties.flags || setupRevision != session.globalsRevision ||
        setup.hiddenZones != session.hiddenZones) {
        setupProperties = session.properties.flags;
        setupRevision = session.globalsRevision;
        if (LayoutSetup present = presentSetup(); present != setup) {
            setup = std::move(present);
            neededSoFar = {};
            outdated = true;
        }
    }
    // What was needed once stays needed, so that an edit never turns an exact height into an estimate.
    neededSoFar = {std::max(neededSoFar.y, needed.y), std::max(neededSoFar.paragraph, needed.paragraph)};
    // The test for outdated must come first, because it also covers a missing layout, which the
    // other two would dereference.
    if (outdated || current->estimatedFrom <= needed.y || current->firstEstimated <= needed.paragraph)
        current = engine.layOut(session.tree(), setup, neededSoFar);
    // A page that was once laid out to its end is laid out whole after later edits as well.
    if (current->isComplete())
        neededSoFar = Needed::all();
    return *current;
}

// Uses the same engine but leaves the current layout and its setup alone. Hidden zones are
// cleared, so their text takes part here.
std::shared_ptr<const PageLayout> PageView::faithfulLayout(const PageTree& tree, int paragraph) {
    LayoutSetup faithful = presentSetup();
    faithful.format = ViewFormat::Faithful;
    faithful.hiddenZones.clear();
    return engine.layOut(tree, faithful, {.paragraph = paragraph});
}

void PageView::dropLayout() {
    current = nullptr;
    neededSoFar = {};
    engine.clear();
    pictures.clear();
    // Without a painted layout, the next takeInvalidRect returns the whole page.
    invalidateAll();
}

std::optional<RECT> PageView::rectOf(const LLEObject& object) {
    const PageTree& tree = session.tree();
    const auto letter = shownLetterOf(tree, object);
    if (!letter)
        return {};
    // Exact down to the letter's paragraph, since an estimate above it would give a wrong
    // position.
    const PageLayout& shown = layout({.paragraph = letter->paragraph});
    if (object.kind & (LLE_OBJECT_LETTER | LLE_OBJECT_LINK | LLE_OBJECT_SUSPECTWORD)) {
        const ShownParagraph& paragraph = shown.paragraph(letter->paragraph);
        if (!paragraph.layout)
            return {};
        RECT rect = paragraph.layout->rectOf(letter->letter);
        if (object.side != LLE_BEFORE && !letter->after) // the caret goes to the right edge
            rect.right = rect.left;
        return shown.onPage(letter->paragraph, rect);
    }
    const bool isWhole = object.kind & (LLE_OBJECT_PICTURE | LLE_OBJECT_FIELD);
    const ShownNode* node = shown.find(isWhole ? tree.find(object.node)->node : tree.cellOf(object));
    return node ? std::optional(ordered(node->rect)) : std::nullopt;
}

// Reads the current layout without updating it, so layout() must have run for the present tree
// first.
RECT PageView::reachOfSelection(const Selection& selection) const {
    RECT reach{0, 0, 0, 0};
    const PageTree& tree = session.tree();
    std::vector<const NodePlace*> nodes = selection.elements(tree);
    if (selection.type & LLE_SELECTION_CELLS)
        nodes.push_back(tree.find(selection.node));
    for (const NodePlace* place : nodes)
        if (const ShownNode* shown = current->find(place->node))
            add(reach, grown(shown->reach(), 1));
    if (selection.type & LLE_SELECTION_TEXT) {
        const int last = tree.paragraphIndexAt(selection.range.end);
        for (int index = tree.paragraphIndexAt(selection.range.start); index <= last; ++index)
            if (current->paragraph(index).block >= 0)
                add(reach, current->reachOf(index));
    }
    return reach;
}

RECT PageView::takeInvalidRect() {
    // Has to come first: everything below reads the current layout.
    layoutDownTo(viewRect.bottom);
    const Look look{scale, session.properties.flags, session.globalsRevision, suspectThreshold(),
                    session.page() ? session.page()->picture.get() : nullptr};
    const SelectionLook selection{session.selectionShown ? session.selection() : Selection(), focused};
    const RECT selectionReach = reachOfSelection(selection.selection),
               document = scale.toPixels(current->document);

    // The whole of the old and the new page, which stands unless the last painted layout and the
    // same look allow a finer answer.
    RECT invalid = spanning(painted.document, document);
    if (painted.layout && painted.look == look) {
        RECT changed{0, 0, 0, 0};
        if (painted.layout != current)
            changed = withTouchedBars(*current, differenceOf(*painted.layout, *current));
        if (selection != painted.selection || !same(selectionReach, painted.selectionReach)) {
            // The former reach is added as well, or the old highlight would stay on the screen.
            add(changed, painted.selectionReach);
            add(changed, selectionReach);
        }
        invalid = IsRectEmpty(&changed) ? changed : grown(scale.toPixels(changed), paintMargin);
    }
    // Holding the layout here keeps it alive for the next comparison, even after the current one
    // has been replaced.
    painted = {current, document, look, selection, selectionReach};
    return invalid;
}

} // namespace engine
