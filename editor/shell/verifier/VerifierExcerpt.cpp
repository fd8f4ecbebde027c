#include "editor/shell/verifier/VerifierExcerpt.h"

#include <algorithm>
#include <span>

namespace {

constexpr int GAP_WIDTH = 10, GAP_OFFSET = 4; // for letters without a place, where no neighbour tells more
constexpr int MIN_MARK_WIDTH = 4;

using Letters = std::span<CExcerptLetter>;

// A letter that lies against the direction of reading is on the same line only if both share their ink. One
// that stands right beside the other need not share a row with it: a quotation mark beside a full stop.
bool IsOnLineOf(const CRect& letter, const CRect& current, bool bAgainstDirection) {
    if (bAgainstDirection)
        return DoMostlyOverlap(letter, current);
    const int dx = std::max(letter.left, current.left) - std::min(letter.right, current.right);
    const int dy = std::max(letter.top, current.top) - std::min(letter.bottom, current.bottom);
    const int nNear = 2 * std::max(letter.Height(), current.Height());
    return dy < 0 || (dy < nNear && dx < nNear && 2 * dx > -std::min(letter.Width(), current.Width()));
}

// Walks from the first selected letter to the left (-1) or right (1). Returns the last letter with ink that
// is still shown, or -1. The room never cuts the selection off.
int Walk(const CExcerptRequest& request, int nStep) {
    const bool bRight = nStep > 0;
    const auto reach = [&](const CRect& rect) { return bRight ? rect.right : -rect.left; };
    int64_t nRoom = bRight ? request.nRightRoom : request.nLeftRoom;
    int nGaps = 0, nLast = -1;
    for (int i = request.nFirstSelected; i >= 0 && i < int(request.letters.size()); i += nStep) {
        const auto& [rect, bSpace] = request.letters[size_t(i)];
        if (bSpace || rect.IsRectEmpty()) {
            if (i != request.nFirstSelected && ++nGaps == request.nGapLimit)
                break;
            continue;
        }
        if (nLast >= 0) {
            const CRect& current = request.letters[size_t(nLast)].rect;
            const int nAdvance = reach(rect) - reach(current);
            nRoom -= IsOnLineOf(rect, current, nAdvance < 0) ? nAdvance : rect.Width();
        }
        if (bRight ? nRoom <= 0 && i > request.nLastSelected : nRoom < 0)
            break;
        nLast = i;
    }
    return nLast;
}

// Gives each letter without a place the room between its neighbours, as high as its line is so far.
void FillGaps(Letters letters) {
    const auto hasPlace = [](const CExcerptLetter& letter) { return !letter.rect.IsRectEmpty(); };
    CRect line = std::ranges::find_if(letters, hasPlace)->rect;
    const CRect* pCurrent = nullptr;
    for (auto at = letters.begin(); at != letters.end(); ++at) {
        CRect& rect = at->rect;
        if (hasPlace(*at)) {
            if (pCurrent && IsOnLineOf(rect, *pCurrent, rect.left <= pCurrent->left))
                line |= rect;
            else
                line = rect;
            pCurrent = &rect;
            continue;
        }
        const auto next = std::find_if(at, letters.end(), hasPlace);
        const int x = pCurrent ? pCurrent->right : std::max(line.left - GAP_OFFSET, std::min(line.left, 0));
        const bool bUpToNext = next != letters.end() && next->rect.left >= x;
        rect.SetRect(x, line.top, bUpToNext ? next->rect.left : x + GAP_WIDTH, line.bottom);
    }
}

CRect MarkOf(const CRect& first, const CRect& last, const CRect& fragment, int nImageWidth) {
    const auto rightOf = [&](const CRect& rect) {
        return rect.Width() > 0 ? rect.right : std::min(rect.left + MIN_MARK_WIDTH, nImageWidth);
    };
    return {std::min(first.left, last.left), fragment.top, std::max(rightOf(first), rightOf(last)),
            fragment.bottom};
}

} // namespace

bool DoMostlyOverlap(CRect one, CRect other) {
    const auto area = [](const CRect& rect) { return int64_t(rect.Width()) * rect.Height(); };
    one.NormalizeRect();
    other.NormalizeRect();
    return (std::min(area(one), area(other)) * 6 + 5) / 10 < area(one & other);
}

CExcerpt ChooseExcerpt(CExcerptRequest request) {
    const int nLeft = Walk(request, -1), nRight = Walk(request, 1);
    if (nLeft < 0 && nRight < 0)
        return {};
    const int nFirst = nLeft < 0 ? request.nFirstSelected : nLeft;
    const int nLast = nRight < 0 ? request.nFirstSelected : nRight;
    FillGaps(Letters(request.letters).subspan(size_t(nFirst), size_t(nLast - nFirst + 1)));

    const auto rectOf = [&](int i) -> const CRect& { return request.letters[size_t(i)].rect; };
    CExcerpt excerpt;
    for (int nBegin = nFirst, nEnd = 0; nBegin <= nLast; nBegin = nEnd) {
        CRect fragment = rectOf(nBegin);
        for (nEnd = nBegin + 1; nEnd <= nLast; ++nEnd) {
            if (!IsOnLineOf(rectOf(nEnd), rectOf(nEnd - 1), rectOf(nEnd).left < rectOf(nEnd - 1).left))
                break;
            fragment |= rectOf(nEnd);
        }
        if (fragment.IsRectEmpty())
            continue;
        const int nFrom = std::max(nBegin, request.nFirstSelected),
                  nTo = std::min(nEnd - 1, request.nLastSelected);
        excerpt.fragments.push_back(fragment);
        excerpt.words.push_back(nFrom <= nTo
                                    ? MarkOf(rectOf(nFrom), rectOf(nTo), fragment, request.nImageWidth)
                                    : CRect(0, 0, 0, 0));
    }
    return excerpt;
}
