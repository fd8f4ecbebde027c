/*
 * Turns the state of a workflow into what the view needs to show: default colours, the rows
 * beneath a station and the texts for items and progress. Nothing is cached, so the answers follow
 * the description and the set of expanded files at the time of the call. Items are found by
 * consecutive ids from 1, on which both the tree and the row order rest.
 */
#include "toolkit/framework/workflow/ViewModel.h"

#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/user/System.h"

#include <algorithm>

using platform::tr;

namespace HM {

// A snapshot: when the system's colours change, it has to be taken again.
ViewColours ViewColours::ofSystem() {
    const COLORREF text = GetSysColor(COLOR_BTNTEXT), face = GetSysColor(COLOR_BTNFACE),
                   window = GetSysColor(COLOR_WINDOW), highlight = GetSysColor(COLOR_HIGHLIGHT);
    return {.background = window,
            .gridLine = RGB(227, 227, 227),
            .tipText = GetSysColor(COLOR_INFOTEXT),
            .tipBackground = GetSysColor(COLOR_INFOBK),
            .station = face,
            .stationText = text,
            .stationProgress = face,
            .stationProgressText = text,
            .objectProgress = highlight,
            .objectProgressText = text,
            .objectText = text,
            .selectedObjectText = window,
            .arrow = highlight};
}

// A file's pages follow it directly.
LONG ViewModel::nodeState(LONG id) const {
    // One look at the following id is enough, and a missing one makes the last item a leaf.
    const WorkItem* const next = findItem(id + 1);
    if (!next || next->parent != id)
        return WFVNODE_LEAF;
    return expanded.contains(id) ? WFVNODE_EXPANDED : WFVNODE_COLLAPSED;
}

std::vector<LONG> ViewModel::rowsOf(size_t station) const {
    std::vector<LONG> rows;
    // Ends at the first id without an item, so ids must have no gaps. A parent of 0 marks an item
    // at the top; a page is listed only while its file's id is in `expanded`.
    for (LONG id = 1; const WorkItem* item = findItem(id); ++id)
        if (item->step == station && (!item->parent || expanded.contains(item->parent)))
            rows.push_back(id);
    return rows;
}

// Needs a description, and an item whose step is a valid index in it. Empty lines are left out.
std::u16string ViewModel::textOf(const WorkItem& item) const {
    std::u16string text = tr(description->activities[item.step]->type.name) + (u": " + item.label());
    for (const std::u16string* line : {&item.path, &item.message})
        if (!line->empty())
            text += u"\n" + *line;
    return text;
}

std::u16string ViewModel::progressText(const Activity& activity) const {
    const std::u16string count =
        activity.total > 1
            ? platform::format(tr(u"%d of %d"), {std::min(activity.done + 1, activity.total), activity.total})
            : u"";
    switch (activity.state) {
    case ACT_WORKING:
        return count.empty() ? tr(u"Working") : count;
    case ACT_USERSTURN:
        return count.empty() ? tr(u"Your turn") : platform::format(tr(u"Your turn, %s"), {count});
    case ACT_DONE:
        // Errors come before an interruption, so a stopped activity with errors reads as the
        // latter's cause of concern: the errors.
        if (activity.severities & WFSEVERITY_ERROR)
            return tr(u"Errors");
        return activity.interrupted ? tr(u"Stopped") : tr(u"Done");
    default:
        return {};
    }
}

} // namespace HM
