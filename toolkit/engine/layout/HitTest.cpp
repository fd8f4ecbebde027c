/*
 * Finds what lies under a pixel of the open page and lists it from the outside inwards: picture or
 * field, table cell with its border, letter, suspect word, link. The page is laid out as far down
 * as the point; then the nearest line of text and the topmost object are found separately, and
 * run() weighs them against each other. Hits on objects and borders are judged in pixels, so that
 * their reach is the same at every zoom, distances to text in twips.
 */
#include "toolkit/engine/layout/HitTest.h"

#include "toolkit/engine/layout/PageView.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/tree/Words.h"

#include <cmath>
#include <tuple>

using namespace store;

namespace engine {

namespace {

// Pixels: on either side of a border or line, and outside a table for selecting rows and columns.
constexpr int borderReach = 2, edgeReach = 10;

// The line of one block that is nearest to a point.
struct NearestLine {
    const TextBlock* block = nullptr;
    int paragraph = 0;
    const Line* line = nullptr;
    int x = 0; // of the point, along the line
    bool onLetter = false, pastEnd = false, inBox = false;
    int64_t distance = 0;
    int beside = 0, above = 0; // how far the point lies outside of the text's box, across and down
    bool isForeign = false;    // the point lies in the space of another column

    // Compared from left to right, and the smaller one wins: a letter that is hit beats a box that
    // holds the point, which beats mere closeness. The negations are there because false sorts
    // before true.
    auto rank() const { return std::tuple(!onLetter, !inBox, distance); }
};

class HitTest {
public:
    // Members are initialised in the order of their declaration, so `scale` must stay declared
    // before `point`. The layout has to reach one pixel below the point to include its row.
    HitTest(Session& session, POINT pixel)
        : session(session), tree(session.tree()), scale(session.view().scale),
          page(session.view().layoutDownTo(pixel.y + 1)), pixel(pixel), point(scale.toTwips(pixel)) {}

    LLEObjectList run(bool exact) {
        const NearestLine text = nearestLine();
        const ShownNode* object = topmostObject();
        const bool holdsText =
            object && text.block && (text.inBox || text.onLetter) && holds(*object, page.nodeOf(*text.block));
        // An object that does not hold the nearest text is the whole answer, unless a letter is
        // hit directly; then the letter wins and the object is not reported. An object that holds
        // the text is listed before it.
        if (object && !holdsText && !text.onLetter) {
            addObject(*object);
            return found;
        }
        if (holdsText)
            addObject(*object);
        if (addTableParts(text))
            return found;
        if (text.block && (text.onLetter || !exact))
            addLetter(text);
        return found;
    }

private:
    static bool holds(const ShownNode& outer, const ShownNode& inner) {
        return outer.node == inner.node ||
               (outer.node->field == FormKind::Table && inner.node->kind == LayoutKind::Form);
    }

    NearestLine nearestLineOf(const TextBlock& block) const {
        // Everything along and across the lines is measured in the block's own frame, which may be
        // turned; the distances to the box further down use the page's point.
        const POINT own = block.frame.find(point);
        NearestLine near{&block, page.paragraphAt(block, own.y)};
        const ShownParagraph& paragraph = page.paragraph(near.paragraph);
        // Without a layout there are no lines to compare; the null block makes nearestLine() skip
        // this result.
        if (!paragraph.layout)
            return {};
        const ParagraphLayout& layout = *paragraph.layout;
        const int y = own.y - paragraph.top;
        near.line = &layout.lines[size_t(layout.lineIndexAt(y))];
        near.x = own.x;
        const int left = layout.rectOf(near.line->start).left;
        // An empty line has no last letter, so its right end is its left end.
        const int right = near.line->end > near.line->start ? layout.rectOf(near.line->end - 1).right : left;
        // A letter's rectangle is rounded to pixels.
        const int rounding = scale.toTwips(POINT{1, 0}).x / 2;
        // Half a pixel of tolerance: where a pixel is 15 twips, 7 on either side.
        near.pastEnd = own.x > right + rounding;
        near.onLetter = own.x >= left - rounding && !near.pastEnd &&
                        !distanceOutside(y, near.line->top, near.line->bottom());

        // Beside a column the line at that height is meant, not a nearer one above or below.
        constexpr int64_t verticalWeight = 8;
        // In a table only the cell's own rectangle counts, so text that overflows a cell does not
        // claim its neighbours. Elsewhere the box also covers text that reaches beyond its node.
        const RECT box = spanning(ordered(page.nodeOf(block).rect),
                                  page.nodeOf(block).table ? page.nodeOf(block).rect : block.extent);
        near.beside = distanceOutside(point.x, box.left, box.right);
        near.above = distanceOutside(point.y, box.top, box.bottom);
        // A block 300 twips to the side scores 300, one 50 twips above or below scores 400, so the
        // one at the side is nearer.
        near.distance = near.beside + verticalWeight * near.above;
        near.inBox = near.distance == 0;
        // Text rarely fills its lines: the space behind them is its column's, that before them another one's.
        constexpr int gutter = 200;
        const int alignment = layout.paragraph->format.alignment;
        // The other column's space lies left of text that starts at the left and right of
        // right-aligned text; centred text has no such side. A point 300 twips off on that side
        // scores 300 + 8 * 100 = 1100.
        near.isForeign = near.beside > gutter && alignment != LLE_ALIGN_CENTRE &&
                         (alignment == LLE_ALIGN_RIGHT) != (point.x < box.left);
        if (near.isForeign)
            near.distance += verticalWeight * (near.beside - gutter);
        // Inside the box the distance to the line itself decides, for boxes that overlap.
        if (near.inBox)
            near.distance = distanceOutside(y, near.line->top, near.line->bottom());
        return near;
    }

    NearestLine nearestLine() const {
        // Collected first, because both passes below compare the same results and keep pointers
        // into the vector, which must not grow any more by then.
        std::vector<NearestLine> all;
        for (const TextBlock& block : page.blocks)
            if (const NearestLine near = nearestLineOf(block); near.block)
                all.push_back(near);
        const NearestLine* best = nullptr;
        for (const NearestLine& near : all)
            if (!best || near.rank() <= best->rank())
                best = &near;
        // The nearest line stands if a letter is hit, or if it is level with the point and not
        // foreign. Otherwise a second pass looks for a better one.
        if (!best || best->onLetter || (best->above == 0 && !best->isForeign))
            return best ? *best : NearestLine();

        // A heading is shorter than the text above or below it in its column, and often ends nearer to the
        // next column's text than to its own edge.
        const auto isMeant = [best](const NearestLine& near) {
            // Only blocks level with the point qualify. If the nearest one is level too, it was
            // foreign, and a block that is not foreign is wanted; if it lies above or below, a
            // block that overlaps it across, and so shares its column. Of these the one least far
            // to the side wins.
            const RECT &own = near.block->extent, &column = best->block->extent;
            return near.above == 0 &&
                   (best->above == 0 ? !near.isForeign : own.left < column.right && column.left < own.right);
        };
        const NearestLine* meant = nullptr;
        for (const NearestLine& near : all)
            if (isMeant(near) && (!meant || near.beside < meant->beside))
                meant = &near;
        return meant ? *meant : *best;
    }

    bool liesOn(const ShownNode& shown) const {
        // `r` keeps its corners unordered, since they tell which way a line slants. A level line
        // has no height, so its box is grown or no pixel could lie in it.
        const RECT r = scale.toPixels(shown.rect),
                   box = grown(ordered(r), shown.isLine() ? borderReach + 1 : 0);
        if (!PtInRect(&box, pixel))
            return false;
        if (shown.node->field == FormKind::Line) {
            const double cross =
                double(pixel.x - r.left) * heightOf(r) - double(pixel.y - r.top) * widthOf(r);
            return std::abs(cross) <= (borderReach + 1) * std::hypot(widthOf(r), heightOf(r));
        }
        return !shown.isIrregular() || shown.shape().PtInShape(point);
    }

    const ShownNode* topmostObject() const {
        // Backwards, so that of several objects at one place the last in the list is found.
        for (auto shown = page.nodes.rbegin(); shown != page.nodes.rend(); ++shown)
            if ((shown->isPicture() || shown->isField()) && liesOn(*shown))
                return &*shown;
        return nullptr;
    }

    void addObject(const ShownNode& shown) {
        found.Add({shown.isPicture() ? LLE_OBJECT_PICTURE : LLE_OBJECT_FIELD, 0, 0, shown.node->id.second});
    }

    // The cell under the point with its borders, or an edge that selects cells; true for an edge.
    bool addTableParts(const NearestLine& text) {
        const bool hasEdges = session.format() != ViewFormat::Plain && !text.onLetter;
        // First without any reach: otherwise an earlier neighbour, extended to the right and down,
        // would take a pixel that lies in this cell.
        const ShownNode* cell = cellWithin(0, 0, 0);
        if (!cell && hasEdges)
            cell = cellWithin(0, 0, borderReach);
        if (!cell)
            return hasEdges && (addEdge(cellWithin(edgeReach, 0, 0), LLE_OBJECT_ROWEDGE) ||
                                addEdge(cellWithin(0, edgeReach, 0), LLE_OBJECT_COLUMNEDGE));

        const CellBlock span = CellBlock::of(*cell->node);
        const LONG table = cell->table->id.second;
        found.Add({LLE_OBJECT_CELL, span.top, span.left, table});
        if (session.format() == ViewFormat::Plain)
            return false;
        const RECT r = scale.toPixels(cell->rect);
        const auto borderAt = [&](int at, int first, int last, int firstIndex, int lastIndex) {
            const int reach = text.onLetter ? 0 : borderReach;
            // 0 means no border, so the outer left and top borders, whose index is 0, are not
            // reported. On a letter only the exact pixel of the border counts, which keeps the
            // text beside it clickable.
            return std::abs(at - last) <= reach ? lastIndex : std::abs(at - first) <= reach ? firstIndex : 0;
        };
        // Where two borders cross, the column's wins. Further in, a place before the start of the
        // text selects the cell.
        if (const int column = borderAt(pixel.x, r.left, r.right, span.left, span.right))
            found.Add({LLE_OBJECT_COLUMNBORDER, 0, column, table});
        else if (const int row = borderAt(pixel.y, r.top, r.bottom, span.top, span.bottom))
            found.Add({LLE_OBJECT_ROWBORDER, row, 0, table});
        else if (hasEdges && text.block && !text.block->frame.turned() && text.x < 0)
            return addEdge(cell, LLE_OBJECT_CELLEDGE);
        return false;
    }

    // The first cell that holds the point when it is extended to the left, upwards, and to the right and
    // down.
    const ShownNode* cellWithin(int left, int up, int rightAndDown) const {
        for (const ShownNode& shown : page.nodes) {
            if (!shown.table)
                continue;
            // PtInRect leaves out the right and bottom edges, so a reach of 2 needs one more to
            // take in the pixel 2 beyond the edge.
            const RECT r = scale.toPixels(shown.rect),
                       reach{r.left - left, r.top - up, r.right + rightAndDown + !!rightAndDown,
                             r.bottom + rightAndDown + !!rightAndDown};
            if (PtInRect(&reach, pixel))
                return &shown;
        }
        return nullptr;
    }

    bool addEdge(const ShownNode* cell, int kind) {
        // Null is allowed, so that the caller can try one kind of edge after the other.
        if (cell)
            found.Add({kind, cell->node->cell.row, cell->node->cell.column, cell->table->id.second});
        return cell;
    }

    void addLetter(const NearestLine& text) {
        const ParagraphLayout& layout = *page.paragraph(text.paragraph).layout;
        const ParagraphLayout::Place place = layout.placeAt(*text.line, text.x);
        found.Add(objectOf(tree, text.paragraph, place));
        if (text.pastEnd)
            found.SetPastLineEnd();
        // Behind the last letter there is no letter to look up a word or link for.
        if (!text.onLetter || place.letter == layout.length())
            return;
        const int start = tree.paragraphs()[size_t(text.paragraph)].start;
        const Letters letters = layout.paragraph->letters;
        if (!isSpace(letters[size_t(place.letter)].unit)) {
            const LLERange word = wordAt(letters, place.letter, WordKind::Recognised);
            const DWORD unmarked = // as in TextPainter
                session.has(LLE_PROPERTY_NONDICTIONARY) ? 0 : LLE_SUSPECT_NONDICTIONARY;
            if (suspectKinds(letters.subspan(size_t(word.start), size_t(word.length()))) & ~unmarked)
                found.Add({LLE_OBJECT_SUSPECTWORD, start + word.start});
        }
        // Letters are counted from the start of their paragraph, links from the start of the
        // page's text, hence the sum.
        if (const LLERange link = tree.linkAt(start + place.letter); link.start >= 0)
            found.Add({LLE_OBJECT_LINK, link.start});
    }

    Session& session;
    const PageTree& tree;
    const Scale scale;
    const PageLayout& page;
    const POINT pixel, point;
    LLEObjectList found;
};

} // namespace

LLEObjectList objectsAt(Session& session, POINT pixel, bool exact) {
    return HitTest(session, pixel).run(exact);
}

} // namespace engine
