// All that a workflow view shows and how: shared by the view's object, its window, its layout and its
// painter.
#pragma once

#include "platform/core/Machine.h"
#include "toolkit/framework/workflow/Description.h"

#include <optional>
#include <set>

namespace HM {

struct ViewColours {
    COLORREF background, gridLine, tipText, tipBackground, station, stationText, stationProgress,
        stationProgressText, objectProgress, objectProgressText, objectText, selectedObjectText, arrow;

    static ViewColours ofSystem();
};

struct ViewModel {
    CComPtr<Description> description; // may be null
    CComPtr<IHollowmere> eventRoot;
    IFireWFVCEvents* sink = nullptr;

    LONG mode = WFVMODE_MIXED;
    bool elastic = false;
    bool objectsTakeClicks = true;
    struct BarSizes {
        SIZE button;
        int boxHeight;
    };
    std::optional<BarSizes> barSizes;              // when the view stands among a bar's buttons
    int columnWidth = platform::onThisScreen(150); // in the mixed mode; the user drags it
    ViewColours colours = ViewColours::ofSystem();

    // Items are named by their ids in the description.
    std::set<LONG> expanded;
    LONG selected = 0;
    int scrolled = 0;                 // pixels along the stations
    bool mayLeaveRoom = false;        // behind the last station, where scrolling otherwise ends
    std::map<size_t, int> hiddenRows; // by station: objects scrolled out at the top

    size_t stationCount() const { return description ? description->activities.size() : 0; }
    WorkItem* findItem(LONG id) const { return description ? description->findItem(id) : nullptr; }
    bool isColumn() const { return mode == WFVMODE_COLUMN || mode == WFVMODE_COLUMN_NOLABEL; }
    bool hasLabels() const { return mode != WFVMODE_ROW_NOLABEL && mode != WFVMODE_COLUMN_NOLABEL; }
    LONG nodeState(LONG id) const;
    std::vector<LONG> rowsOf(size_t station) const; // without the pages of collapsed files
    std::u16string textOf(const WorkItem& item) const;
    std::u16string progressText(const Activity& activity) const;
};

// Nodes are numbered apart from stations, so that a host can't mistake one for the other.
inline constexpr LONG firstNode = 1000;
constexpr LONG nodeOf(LONG item) { return item ? firstNode + item : 0; }
constexpr LONG itemOf(LONG node) { return node > firstNode ? node - firstNode : 0; }

} // namespace HM
