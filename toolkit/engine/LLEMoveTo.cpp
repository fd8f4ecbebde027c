// The moves that need only the text, not its lines.
#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/LLESelection.h"
#include "toolkit/engine/editing/Session.h"
#include "toolkit/engine/tree/Words.h"

#include <algorithm>

using namespace engine;
using store::TextNode;

namespace {

// Positions count from 0, so -1 is free to tell that a move has no goal. `move` turns it into
// FALSE.
constexpr int nowhere = -1;

// `target` is given the object's position and its paragraph, and returns the new position.
template <class Target>
BOOL move(const Session& session, LLEObject& object, Target target) {
    // The object is replaced only once a new position is known, so a failed move leaves it as it
    // was. A target that returns `from` counts as a success.
    const PageTree& tree = session.tree();
    const int from = session.isPageOpen() ? tree.positionOf(object) : nowhere;
    const int to = from == nowhere ? nowhere : target(from, tree.paragraphAt(from));
    if (to == nowhere)
        return FALSE;
    object = tree.objectAt(to);
    return TRUE;
}

BOOL goTo(const Session& session, LLEObject& object, int position) {
    if (session.isPageOpen())
        object = session.tree().objectAt(position);
    return session.isPageOpen();
}

// Takes the first of these nodes that shows anything, unless that is text.
BOOL takeIfElement(LLEObject& object, auto place, auto end) {
    // The walk ends at the first node with paragraphs, and the object then stays where goTo has
    // put it. Nodes without paragraphs that are neither picture nor rule line are passed over. The
    // iterators may be forward or reverse, which serves both FirstObject and LastObject. The
    // result is TRUE in either case, so that it can close the callers' && chain.
    for (; place != end && place->node->paragraphs.empty(); ++place) {
        const auto kind = place->node->kind;
        const bool isPicture = kind == store::LayoutKind::Picture || kind == store::LayoutKind::Unrecognised;
        if (isPicture || kind == store::LayoutKind::RuleLine) {
            object = {isPicture ? LLE_OBJECT_PICTURE : LLE_OBJECT_FIELD, 0, 0, place->node->id.second};
            break;
        }
    }
    return TRUE;
}

WordKind kindOf(int wordKind) { return wordKind == LLE_WORD_USER ? WordKind::Edited : WordKind::Recognised; }

// Places of a paragraph at which a move stops, ascending, from its first letter.
using Stops = std::function<std::vector<int>(Letters)>;

// An empty paragraph has this stop too, so NextPara does not skip it.
std::vector<int> paragraphStart(Letters) { return {0}; }

Stops wordStarts(int wordKind) {
    // The word kind is captured by value because the returned function is used after wordStarts
    // has returned.
    return [=](Letters letters) {
        std::vector<int> starts;
        for (const LLERange word : wordsOf(letters, kindOf(wordKind)))
            starts.push_back(word.start);
        return starts;
    };
}

// The search begins in the object's own paragraph and takes the first stop strictly behind `from`;
// with >= an object already on a stop would not move. In a paragraph that starts at 10 with stops
// 0 and 6, position 10 leads to 16, and position 16 leads on to a later paragraph.
BOOL toNextStop(const Session& session, LLEObject& object, const Stops& stops) {
    return move(session, object, [&](int from, const ParagraphPlace&) {
        for (const ParagraphPlace& place : session.tree().paragraphsIn({from, session.tree().length()}))
            for (const int stop : stops(place.paragraph->letters))
                if (place.start + stop > from)
                    return place.start + stop;
        return nowhere;
    });
}

BOOL toFormerStop(const Session& session, LLEObject& object, const Stops& stops) {
    return move(session, object, [&](int from, const ParagraphPlace&) {
        const auto paragraphs = session.tree().paragraphsIn({0, from});
        for (auto place = paragraphs.rbegin(); place != paragraphs.rend(); ++place) {
            const std::vector<int> all = stops(place->paragraph->letters);
            // lower_bound finds the first stop at or behind the object, so the one before it lies
            // strictly ahead of the object. This needs ascending stops. In a paragraph that starts
            // at 20 with stops 0, 4 and 9, position 26 leads to 24 and position 24 to 20. If there
            // is no such stop, the paragraph before is tried.
            if (const auto behind = std::ranges::lower_bound(all, from - place->start); behind != all.begin())
                return place->start + *(behind - 1);
        }
        return nowhere;
    });
}

// A picture, field or rule line has a place in the text, but no word around it.
BOOL toEdgeOfWord(const Session& session, LLEObject& object, int wordKind, int LLERange::*edge) {
    // wordAt works with places inside the paragraph, so the paragraph's start is taken off before
    // the call and added again after it. `edge` picks the start or the end of the word found.
    return !(object.kind & (LLE_OBJECT_PICTURE | LLE_OBJECT_FIELD)) &&
           move(session, object, [&](int from, const ParagraphPlace& place) {
               const LLERange word = wordAt(place.paragraph->letters, from - place.start, kindOf(wordKind));
               return word.start < 0 ? nowhere : place.start + word.*edge;
           });
}

// `target` is given the table and the object's cell, and returns the new cell or null.
template <class Target>
BOOL moveToCell(const Session& session, LLEObject& object, Target target) {
    const PageTree& tree = session.tree();
    const TextNode* from = session.isPageOpen() ? tree.cellOf(object) : nullptr;
    // A cell's parent is taken to be its table and is used without a check for null.
    const TextNode* to = from ? target(*tree.placeOf(*from).parent, *from) : nullptr;
    if (!to)
        return FALSE;
    // A letter moves to the first position of the new cell. Another kind of object becomes the
    // cell itself and keeps its node.
    object = object.kind == LLE_OBJECT_LETTER
                 ? tree.objectAt(tree.rangeOf(*to).start)
                 : LLEObject{LLE_OBJECT_CELL, to->cell.row, to->cell.column, object.node};
    return TRUE;
}

const TextNode* neighbour(const TextNode& table, const TextNode& cell, int step) {
    const auto own = std::ranges::find(table.children, cell.id, &TextNode::id);
    // One step back from the first cell wraps round to a huge unsigned index, so the single
    // comparison below catches both ends of the table.
    const size_t index = size_t(own - table.children.begin() + step);
    return index < table.children.size() ? table.children[index].get() : nullptr;
}

} // namespace

LLEMoveTo::LLEMoveTo(LLEDocument* document) : session(document->session()) {}

BOOL LLEMoveTo::FirstObject(LLEObject& object) const {
    const auto& nodes = session.tree().nodes();
    // goTo must come first: it refuses when no page is open and sets the place in the text that
    // holds if no element comes before the text.
    return goTo(session, object, 0) && takeIfElement(object, nodes.begin(), nodes.end());
}
BOOL LLEMoveTo::LastObject(LLEObject& object) const {
    const auto& nodes = session.tree().nodes();
    return goTo(session, object, session.tree().length()) &&
           takeIfElement(object, nodes.rbegin(), nodes.rend());
}

BOOL LLEMoveTo::PrevObject(LLEObject& object) const {
    return move(session, object, [&](int from, const ParagraphPlace&) {
        // A step must not end between the two halves of a surrogate pair. With a pair at 3 and 4,
        // position 5 would lead to 4, so one more is taken off and the result is 3. At position 0
        // the object stays and the move still succeeds.
        return from == 0 ? from : from - 1 - session.tree().splitsPair(from - 1);
    });
}

BOOL LLEMoveTo::NextObject(LLEObject& object) const {
    return move(session, object, [&](int from, const ParagraphPlace&) {
        // The mirror of PrevObject: with a pair at 3 and 4, position 3 leads to 5. At the end of
        // the text the object stays and the move succeeds.
        return from == session.tree().length() ? from : from + 1 + session.tree().splitsPair(from + 1);
    });
}

// While header and footer are edited, the body is only shown behind them.
BOOL LLEMoveTo::FirstPara(LLEObject& object) const {
    const auto& paragraphs = session.tree().paragraphs();
    const auto first = std::ranges::find_if(paragraphs, [&](const ParagraphPlace& place) {
        return !session.has(LLE_PROPERTY_HEADERFOOTER) || place.part != store::LayoutKind::Body;
    });
    // If header and footer are edited but have no paragraph, the start of the text is taken.
    return goTo(session, object, first == paragraphs.end() ? 0 : first->start);
}

BOOL LLEMoveTo::LastPara(LLEObject& object) const {
    return goTo(session, object, session.tree().length()) &&
           move(session, object, [](int, const ParagraphPlace& place) { return place.start; });
}

BOOL LLEMoveTo::PrevPara(LLEObject& object) const {
    // Going to the element before `place` works only because the reference points into the tree's
    // contiguous row of paragraphs; a copy would break it. The test for start 0 keeps the first
    // paragraph from reaching before that row. From the middle of a paragraph this leads to the
    // paragraph before, not to the start of its own.
    return move(session, object, [](int, const ParagraphPlace& place) {
        return place.start == 0 ? nowhere : (&place - 1)->start;
    });
}

BOOL LLEMoveTo::NextPara(LLEObject& object) const { return toNextStop(session, object, paragraphStart); }

BOOL LLEMoveTo::BeginOfWord(LLEObject& object, int wordKind) const {
    return toEdgeOfWord(session, object, wordKind, &LLERange::start);
}

BOOL LLEMoveTo::EndOfWord(LLEObject& object, int wordKind) const {
    const BOOL found = toEdgeOfWord(session, object, wordKind, &LLERange::end);
    if (found) // behind the last letter, in its line
        object = {LLE_OBJECT_LETTER, object.index + object.side - 1, LLE_AFTER};
    return found;
}

// From inside a word this leads to the start of that same word, since it is the nearest stop
// before the object.
BOOL LLEMoveTo::PrevWord(LLEObject& object, int wordKind) const {
    return toFormerStop(session, object, wordStarts(wordKind));
}
BOOL LLEMoveTo::NextWord(LLEObject& object, int wordKind) const {
    return toNextStop(session, object, wordStarts(wordKind));
}
BOOL LLEMoveTo::PrevSentence(LLEObject& object) const {
    return toFormerStop(session, object, sentenceStarts);
}
BOOL LLEMoveTo::NextSentence(LLEObject& object) const { return toNextStop(session, object, sentenceStarts); }

BOOL LLEMoveTo::PrevCell(LLEObject& object) const {
    return moveToCell(session, object,
                      [](const TextNode& table, const TextNode& cell) { return neighbour(table, cell, -1); });
}
BOOL LLEMoveTo::NextCell(LLEObject& object) const {
    return moveToCell(session, object,
                      [](const TextNode& table, const TextNode& cell) { return neighbour(table, cell, 1); });
}
BOOL LLEMoveTo::FirstCell(LLEObject& object) const {
    return moveToCell(session, object, [](const TextNode& table, const TextNode& from) {
        return cellAt(table, from.cell.row, 0);
    });
}
BOOL LLEMoveTo::LastCell(LLEObject& object) const {
    return moveToCell(session, object, [](const TextNode& table, const TextNode& from) {
        // The grid counts columns from 1 and cells are numbered from 0, hence the -1.
        return cellAt(table, from.cell.row, Grid(table).columns() - 1);
    });
}
BOOL LLEMoveTo::TopmostCell(LLEObject& object) const {
    return moveToCell(session, object, [](const TextNode& table, const TextNode& from) {
        return cellAt(table, 0, from.cell.column);
    });
}
BOOL LLEMoveTo::LowestCell(LLEObject& object) const {
    return moveToCell(session, object, [](const TextNode& table, const TextNode& from) {
        return cellAt(table, Grid(table).rows() - 1, from.cell.column);
    });
}
