/*
 * Divides the window's area by cutting strips off a rectangle that shrinks: the bar from the top,
 * the documents from the left, the page list from the bottom, and the rest for picture and text.
 * Arrange also notes the gaps and the rectangles from which GapAt and MoveGap work, so it must
 * have run before them. MoveGap changes only a wanted size, which shows at the next Arrange.
 */
#include "sample/Layout.h"

#include "platform/core/Machine.h"
#include "sample/Settings.h"

#include <algorithm>

namespace {

constexpr int wholeShare = 1000;
int gapSize() { return platform::onThisScreen(5); }
int leastSize() { return platform::onThisScreen(80); }
constexpr LPCWSTR documentsSetting = u"DocumentsWidth", pageListSetting = u"PageListHeight",
                  imageSetting = u"ImageShare";

// Leaves both sides of the gap some room, as long as there is any.
int limited(int size, int room) {
    // With a gap of 5 and a least size of 80, a room of 600 allows 80 to 515. A room of 105 leaves
    // 50 for each side. The max keeps the upper bound from falling below the lower one, which
    // std::clamp doesn't allow.
    const int least = std::clamp((room - gapSize()) / 2, 0, leastSize());
    return std::clamp(size, least, std::max(least, room - gapSize() - least));
}

// Each returns the part that it takes away from the area.
RECT takeLeft(RECT& area, int width) {
    const RECT part{area.left, area.top, std::min(area.right, area.left + width), area.bottom};
    area.left = part.right;
    return part;
}
RECT takeTop(RECT& area, int height) {
    const RECT part{area.left, area.top, area.right, std::min(area.bottom, area.top + height)};
    area.top = part.bottom;
    return part;
}
RECT takeBottom(RECT& area, int height) {
    const RECT part{area.left, std::max(area.top, area.bottom - height), area.right, area.bottom};
    area.bottom = part.top;
    return part;
}

} // namespace

Layout::Layout()
    : documentsWidth(platform::onThisScreen(ReadSetting(documentsSetting, 166))),
      pageListHeight(platform::onThisScreen(ReadSetting(pageListSetting, 128))),
      imageShare(ReadSetting(imageSetting, wholeShare / 2)) {}

void Layout::Save() const {
    WriteSetting(documentsSetting, platform::onUsualScreen(documentsWidth));
    WriteSetting(pageListSetting, platform::onUsualScreen(pageListHeight));
    WriteSetting(imageSetting, imageShare);
}

std::map<Place, RECT> Layout::Arrange(RECT area, const std::set<Place>& used) {
    using enum Place;
    std::map<Place, RECT> places;
    gaps.clear();
    // MoveGap uses only the left and bottom edges of this, which the bar at the top doesn't
    // change.
    whole = area;
    if (used.contains(WorkflowBar))
        places[WorkflowBar] = takeTop(area, workflowBarHeight);
    if (used.contains(Documents)) {
        // Only the part is limited, not the wanted width, so a window that was small for a while
        // gets its old division back when it grows.
        places[Documents] = takeLeft(area, limited(documentsWidth, area.right - area.left));
        gaps[Documents] = takeLeft(area, gapSize());
    }
    if (used.contains(PageList)) {
        places[PageList] = takeBottom(area, limited(pageListHeight, area.bottom - area.top));
        gaps[PageList] = takeBottom(area, gapSize());
    }
    shared = area;
    if (const int room = area.right - area.left; used.contains(Image) && used.contains(Text)) {
        places[Image] = takeLeft(area, limited(MulDiv(room, imageShare, wholeShare), room));
        gaps[Image] = takeLeft(area, gapSize());
    }
    // Whichever is alone gets the full width, without a gap.
    places[used.contains(Text) ? Text : Image] = area;
    return places;
}

std::optional<Place> Layout::GapAt(POINT point) const {
    for (const auto& [place, gap] : gaps)
        if (PtInRect(&gap, point))
            return place;
    return {};
}

// The pointer counts as the middle of the gap, hence the half gap. With a shared area from 200 to
// 1000, a gap of 5 and the pointer at 602, the share is 400 of 800, or 500 thousandths. Nothing is
// limited here, since Arrange does that.
void Layout::MoveGap(Place gap, POINT to) {
    if (gap == Place::Documents)
        documentsWidth = to.x - whole.left - gapSize() / 2;
    else if (gap == Place::PageList)
        pageListHeight = whole.bottom - to.y - gapSize() / 2;
    else
        imageShare = MulDiv(to.x - shared.left - gapSize() / 2, wholeShare, shared.right - shared.left);
}
