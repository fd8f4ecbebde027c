// The moves of LLEMoveTo that depend on where the lines break.
#include "toolkit/engine/LLESelection.h"
#include "toolkit/engine/layout/PageView.h"
#include "toolkit/engine/layout/Rectangles.h"

#include <optional>

using namespace engine;

namespace {

// One line of the open page.
class LineCursor {
public:
    // On the line of an object; none when that is hidden or gone.
    static std::optional<LineCursor> at(Session& session, const LLEObject& object, bool needsAll = false) {
        // Without an open page the session's tree is not asked for the letter at all, so every
        // move that starts here fails then and leaves its object as it was.
        const auto letter = session.page() ? shownLetterOf(session.tree(), object) : std::nullopt;
        if (!letter)
            return {};
        // A move within the paragraph needs only that paragraph laid out. A vertical one may end
        // in any other block and reads the cells' rectangles on the way, so it asks for
        // everything.
        const PageLayout& page =
            session.view().layout(needsAll ? Needed::all() : Needed{.paragraph = letter->paragraph});
        const auto& layout = page.paragraph(letter->paragraph).layout;
        if (!layout)
            return {};
        return LineCursor(session, page, letter->paragraph, layout->lineIndexOf(letter->letter));
    }

    // Callers may set this, but it has to lie from 0 to lineCount() - 1 before begin(), end() or
    // nearestTo() is called, since present() indexes without a check.
    int line;

    int lineCount() const { return int(layout().lines.size()); }
    LLEObject begin() const { return objectOf(session.tree(), paragraph, {present().start, false}); }
    LLEObject end() const { return objectOf(session.tree(), paragraph, layout().endOf(present())); }
    // Only the x of the converted point counts, because the line itself already fixes the height
    // in the block's frame.
    LLEObject nearestTo(int column) const {
        return objectOf(session.tree(), paragraph,
                        layout().placeAt(present(), page.blockOf(paragraph).frame.find(pointAt(column)).x));
    }

    // One line down (1) or up (-1); false when there is none.
    bool step(int direction, int column) {
        if (line + direction >= 0 && line + direction < lineCount()) {
            line += direction;
            return true;
        }
        const TextBlock& block = page.blockOf(paragraph);
        if (paragraph + direction >= block.firstParagraph && paragraph + direction < block.endParagraph)
            paragraph += direction;
        else if (const TextBlock* next = neighbourOf(block, direction, column))
            paragraph = direction > 0 ? next->firstParagraph : next->endParagraph - 1;
        else
            return false;
        // This has to follow the change of paragraph, since lineCount() now reads the new one:
        // going down enters at its first line, going up at its last.
        line = direction > 0 ? 0 : lineCount() - 1;
        return true;
    }

private:
    LineCursor(Session& session, const PageLayout& page, int paragraph, int line)
        : line(line), session(session), page(page), paragraph(paragraph) {}

    const ParagraphLayout& layout() const { return *page.paragraph(paragraph).layout; }
    const Line& present() const { return layout().lines[size_t(line)]; }
    // A column is an x for horizontal text and a y for vertical text.
    POINT pointAt(int column) const { return session.view().scale.toTwips(POINT{column, column}); }

    // The next block in reading order; in a table, the cell of the next row that lies at the column.
    const TextBlock* neighbourOf(const TextBlock& block, int direction, int column) const {
        const ShownNode& own = page.nodeOf(block);
        if (own.table) {
            // The bottom of a span is the row after its last one. For a cell over rows 1 and 2 it
            // is 3, so down looks in row 3 and up in row 0.
            const CellBlock span = CellBlock::of(*own.node);
            if (const TextBlock* cell =
                    cellInRow(*own.table, direction > 0 ? span.bottom : span.top - 1, column))
                return cell;
        }
        // The index comes from the block's address, so `block` must be an element of page.blocks
        // and not a copy.
        for (int index = int(&block - page.blocks.data()) + direction;
             index >= 0 && index < int(page.blocks.size()); index += direction) {
            const TextBlock& next = page.blocks[size_t(index)];
            const store::TextNode* table = page.nodeOf(next).table;
            if (!table)
                return &next;
            // Other cells of the own table are passed over, as the row next to the cell has been
            // tried above. Another table is entered in its first row from above and in its last
            // from below.
            if (table != own.table)
                return cellInRow(*table, direction > 0 ? 0 : Grid(*table).rows() - 1, column);
        }
        return nullptr;
    }

    // Null when no shown cell covers the row, which is how a move finds the edge of its table. A
    // cell that spans several rows is found in each of them.
    const TextBlock* cellInRow(const store::TextNode& table, int row, int column) const {
        const TextBlock* nearest = nullptr;
        int least = INT32_MAX;
        for (const TextBlock& block : page.blocks) {
            const ShownNode& cell = page.nodeOf(block);
            const CellBlock span = CellBlock::of(*cell.node);
            if (cell.table != &table || row < span.top || row >= span.bottom)
                continue;
            // The comparison is strict, so of two cells equally far from the column the earlier
            // block wins.
            if (const int distance = distanceOutside(pointAt(column).x, cell.rect.left, cell.rect.right);
                distance < least) {
                least = distance;
                nearest = &block;
            }
        }
        return nearest;
    }

    Session& session;
    const PageLayout& page;
    int paragraph;
};

BOOL moveVertically(Session& session, LLEObject& object, int direction, int column) {
    if (auto cursor = LineCursor::at(session, object, true); cursor && cursor->step(direction, column)) {
        object = cursor->nearestTo(column);
        return TRUE;
    }
    // With no line to go to, the move still succeeds for an object whose position is the very end
    // of the text (or its start, going up). It then becomes whatever objectAt() gives there;
    // elsewhere it stays unchanged.
    const int textEnd = direction > 0 ? session.tree().length() : 0;
    if (!session.isPageOpen() || session.tree().positionOf(object) != textEnd)
        return FALSE;
    object = session.tree().objectAt(textEnd);
    return TRUE;
}

// To the start of the paragraph's line that `choose` returns for the present one and their number.
BOOL moveToLine(Session& session, LLEObject& object, int (*choose)(int line, int count)) {
    auto cursor = LineCursor::at(session, object);
    // Only the upper limit is checked, so `choose` must not return a negative line. For the last
    // of four lines NextLine chooses 4, which is not below the count, and the move fails.
    if (!cursor || (cursor->line = choose(cursor->line, cursor->lineCount())) >= cursor->lineCount())
        return FALSE;
    object = cursor->begin();
    return TRUE;
}

} // namespace

BOOL LLEMoveTo::AboveObject(LLEObject& object, int column) const {
    return moveVertically(session, object, -1, column);
}
BOOL LLEMoveTo::BelowObject(LLEObject& object, int column) const {
    return moveVertically(session, object, 1, column);
}

BOOL LLEMoveTo::FirstChar(LLEObject& object) const {
    return moveToLine(session, object, [](int line, int) { return line; });
}

// This doesn't go through moveToLine because it wants the end of the line, which objectOf may
// express as the side after a letter.
BOOL LLEMoveTo::LastChar(LLEObject& object) const {
    const auto cursor = LineCursor::at(session, object);
    if (cursor)
        object = cursor->end();
    return cursor.has_value();
}

BOOL LLEMoveTo::FirstLine(LLEObject& object) const {
    return moveToLine(session, object, [](int, int) { return 0; });
}

BOOL LLEMoveTo::LastLine(LLEObject& object) const {
    return moveToLine(session, object, [](int, int count) { return count - 1; });
}

// Unlike BelowObject this never leaves the paragraph: on its last line it returns FALSE.
BOOL LLEMoveTo::NextLine(LLEObject& object) const {
    return moveToLine(session, object, [](int line, int) { return line + 1; });
}
