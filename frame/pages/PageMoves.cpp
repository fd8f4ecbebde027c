#include "frame/pages/PageMoves.h"

#include <algorithm>

std::vector<PageMove> MovesForDrop(const std::vector<int>& pages, int drop) {
    std::vector<PageMove> moves;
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
    int fromBefore = 0;
    for (const int page : pages) {
        const int done = int(moves.size());
        if (!sameDocument)
            moves.push_back({kind == PastedPages::Moved ? page - done : page, target + done});
        else if (kind == PastedPages::Copied)
            moves.push_back({page >= target ? page + done : page, target + done});
        else if (page <= target)
            moves.push_back({page - fromBefore++, target});
        else
            moves.push_back({page, target + done - fromBefore + (fromBefore > 0)});
    }
    return moves;
}
