#include "frame/pages/PageMoves.h"

#include <algorithm>

namespace {

// The order stays as it is.
bool IsDropInPlace(const std::vector<int>& pages, int drop) {
    return pages.empty() || (pages.back() - pages.front() < int(pages.size()) && drop >= pages.front() &&
                             drop <= pages.back() + 1);
}

} // namespace

std::vector<PageMove> MovesForDrop(const std::vector<int>& pages, int drop) {
    std::vector<PageMove> moves;
    if (IsDropInPlace(pages, drop)) { // to and fro would leave a step to undo that shows nothing
        for (const int page : pages)
            moves.push_back({page, page});
        return moves;
    }
    int fromBefore = 0; // they leave the insertion index where it is
    for (const int page : pages) {
        const int done = int(moves.size());
        if (page < drop) {
            moves.push_back({page - done, drop});
            ++fromBefore;
        } else {
            moves.push_back({page, drop + done - fromBefore});
        }
    }
    return moves;
}

std::vector<PageMove> MovesForPaste(const std::vector<int>& pages, int target, PastedPages kind,
                                    bool sameDocument) {
    target = std::max(target, 0);
    std::vector<PageMove> moves;
    if (sameDocument && kind == PastedPages::Moved) {
        for (const PageMove& move : MovesForDrop(pages, target))
            moves.push_back({move.from, move.to > move.from ? move.to - 1 : move.to});
        return moves;
    }
    for (const int page : pages) {
        const int done = int(moves.size());
        if (kind == PastedPages::Moved)
            moves.push_back({page - done, target + done});
        else
            moves.push_back({sameDocument && page >= target ? page + done : page, target + done});
    }
    return moves;
}
