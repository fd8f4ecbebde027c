/*
 * Paints a workflow view from rectangles that are already laid out. paintView clears the
 * background and then draws stations, object rows and scroll buttons in that order, since later
 * parts lie over earlier ones. The small drawing functions know nothing of the model; Painter adds
 * its colours and states to them. Model and layout must belong together, because stations and rows
 * are looked up in the description without a check.
 */
#include "toolkit/framework/workflow/ViewPainter.h"

#include "platform/core/Machine.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/gdi/Bitmap.h"
#include "platform/user/Drawing.h"

#include <algorithm>

namespace HM {
namespace {

using platform::centred;
using platform::drawText;
using platform::fill;
using platform::height;
using platform::inflated;
using platform::mixed;
using platform::onThisScreen;
using platform::width;

// DT_NOPREFIX keeps an ampersand in a name from becoming an underline.
constexpr UINT oneLine = DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX;

// A filled box with a border whose corners are softened against `ground`.
void drawCard(HDC context, const RECT& area, COLORREF face, COLORREF border, COLORREF ground) {
    fill(context, area, face);
    platform::frame(context, area, border);
    // Right and bottom edges of a RECT are exclusive, so the last pixel is one before them.
    for (const int x : {area.left, area.right - 1})
        for (const int y : {area.top, area.bottom - 1})
            fill(context, {x, y, x + 1, y + 1}, mixed(ground, border, 25));
}

// The shades span the filled part, not the whole area: at 40 percent of 150 pixels, 60 columns run
// from `from` to `to`, and the last has exactly 100. At 0 percent the loop doesn't run, so nothing
// is divided by 0.
void fillGradient(HDC context, const RECT& area, int percent, COLORREF from, COLORREF to) {
    const int filled = width(area) * percent / 100;
    for (int x = 0; x < filled; ++x)
        fill(context, {area.left + x, area.top, area.left + x + 1, area.bottom},
             mixed(from, to, 100 * (x + 1) / filled));
}

// In the middle of `area`, `length` pixels from base to tip. `direction` is one of WFVHIT_SCROLL….
void drawTriangle(HDC context, const RECT& area, LONG direction, int length, COLORREF colour) {
    const bool sideways = direction == WFVHIT_SCROLLLEFT || direction == WFVHIT_SCROLLRIGHT;
    const bool tipFirst = direction == WFVHIT_SCROLLLEFT || direction == WFVHIT_SCROLLUP;
    // The odd breadth gives a tip of one pixel. With a length of 4 the base is 7 broad, and each
    // step takes one pixel off both sides: 7, 5, 3, 1.
    const RECT box = centred(area, sideways ? SIZE{length, 2 * length - 1} : SIZE{2 * length - 1, length});
    for (int i = 0; i < length; ++i) {
        const int inset = tipFirst ? length - 1 - i : i;
        fill(context,
             sideways ? RECT{box.left + i, box.top + inset, box.left + i + 1, box.bottom - inset}
                      : RECT{box.left + inset, box.top + i, box.right - inset, box.top + i + 1},
             colour);
    }
}

void drawIcon(HDC context, const RECT& place, Icon icon) {
    // With sizes of 0 and without DI_DEFAULTSIZE the icon is drawn in its own size, so the right
    // one is chosen by the width asked for.
    DrawIconEx(context, place.left, place.top, sharedIcon(icon, width(place)), 0, 0, 0, nullptr, DI_NORMAL);
}

// An error hides a warning; without either there is no icon.
std::optional<Icon> problemIcon(LONG severities) {
    if (severities & WFSEVERITY_ERROR)
        return Icon::Error;
    return severities & WFSEVERITY_WARNING ? std::optional(Icon::Warning) : std::nullopt;
}

bool isAtWork(const Activity& activity) {
    return activity.state == ACT_WORKING || activity.state == ACT_USERSTURN;
}

// Adds the progress of the current piece to the finished ones: 2 of 5 done and the third at 50
// percent give 250 / 5 = 50. A completed activity is full even with a total of 0, while an
// interrupted one stays where it stopped.
int percentOf(const Activity& activity) {
    if (activity.state == ACT_DONE && !activity.interrupted)
        return 100;
    return activity.total > 0 ? std::min(100, (100 * activity.done + activity.percent) / activity.total) : 0;
}

struct Painter {
    const HDC context;
    const ViewModel& model;
    // Must stay declared behind `model`, from which it is initialised.
    const ViewColours& colours = model.colours;

    void station(const ViewLayout::Station& place, const Activity& activity, bool hot) const {
        const COLORREF face = hot ? mixed(colours.station, colours.arrow, 10) : colours.station;
        const COLORREF border =
            isAtWork(activity) || hot ? colours.arrow : mixed(face, colours.stationText, 22);
        drawCard(context, place.head, face, border, colours.background);
        drawIcon(context, place.picture, activity.type.icon);
        std::optional<Icon> badge = problemIcon(activity.severities);
        // The mark for success gives way to a warning or error, and an interrupted activity
        // doesn't get it.
        if (!badge && activity.state == ACT_DONE && !activity.interrupted)
            badge = Icon::Done;
        // Half the picture, but not under 12, so that it stays legible on small cards: a picture
        // of 32 gets a badge of 16. It sticks out a little at the lower right.
        if (const int side = std::max(onThisScreen(12), width(place.picture) / 2); badge) {
            const POINT corner{place.picture.right + onThisScreen(3), place.picture.bottom + onThisScreen(1)};
            drawIcon(context, {corner.x - side, corner.y - side, corner.x, corner.y}, *badge);
        }
        label(place.label, activity);
        progress(place, activity, face);
        arrow(place.arrow);
    }

    // In two lines, where one is too short and there is room.
    void label(const RECT& area, const Activity& activity) const {
        // Set before measuring, so that the name is measured in the type it is drawn in.
        const platform::BoldText bold(context, isAtWork(activity));
        const std::u16string_view name = platform::tr(activity.type.name);
        const UINT wrapped = DT_WORDBREAK | DT_NOPREFIX;
        const SIZE size = platform::textSize(context, name, wrapped, width(area));
        SetTextColor(context, colours.stationText);
        // A single word broader than the area, or too many lines, leads to one line with an
        // ellipsis. DT_VCENTER works for single lines only, so wrapped text is centred by its
        // measured height.
        if (size.cx <= width(area) && size.cy <= height(area))
            drawText(context, name, centred(area, {width(area), size.cy}), wrapped);
        else
            drawText(context, name, area, oneLine);
    }

    void progress(const ViewLayout::Station& place, const Activity& activity, COLORREF face) const {
        // Told from the geometry alone: a strip ends inside the card, a field begins below it.
        const bool isStrip = place.progress.bottom <= place.head.bottom;
        // A waiting station shows no strip at all, whereas a field is drawn even when it has no
        // text.
        if (isStrip && activity.state == ACT_WAITING)
            return;
        if (isStrip) {
            fill(context, place.progress, mixed(face, colours.stationText, 12));
            fillGradient(context, place.progress, percentOf(activity),
                         mixed(colours.stationProgress, colours.arrow, 60), colours.arrow);
            return;
        }
        drawCard(context, place.progress, colours.background,
                 mixed(colours.background, colours.stationText, 18), colours.background);
        // One pixel less on each side spares the border just drawn; the text follows last, over
        // the gradient.
        fillGradient(context, inflated(place.progress, -1, -1), percentOf(activity), colours.stationProgress,
                     mixed(colours.stationProgress, colours.arrow, isAtWork(activity) ? 45 : 15));
        SetTextColor(context, colours.stationProgressText);
        drawText(context, model.progressText(activity), inflated(place.progress, -3, 0), oneLine | DT_CENTER);
    }

    void arrow(const RECT& gap) const {
        if (IsRectEmpty(&gap))
            return;
        // A gap of 20 would give 18 and is cut to 7 at 96 dpi; the gap of 5 in a bar gives 3, the
        // smallest allowed.
        const int length = std::clamp((model.isColumn() ? height(gap) : width(gap)) - 2, 3, onThisScreen(7));
        drawTriangle(context, gap, model.isColumn() ? WFVHIT_SCROLLDOWN : WFVHIT_SCROLLRIGHT, length,
                     colours.arrow);
    }

    void object(const ViewLayout::Row& row, bool hot, bool focused) const {
        const WorkItem& item = *model.findItem(row.item);
        // Starts just before the label, so toggle and picture keep the plain background.
        const RECT ground{row.label.left - onThisScreen(3), row.whole.top + 1, row.whole.right,
                          row.whole.bottom - 1};
        RECT label = row.label;
        COLORREF text = colours.objectText;
        // Selection comes first: a selected item at work shows neither gradient nor percentage.
        if (row.item == model.selected) {
            fill(context, ground, mixed(colours.objectProgress, colours.background, focused ? 0 : 30));
            text = colours.selectedObjectText;
        } else if (item.atWork) {
            // The progress is that of the item's activity, not of the item itself.
            const int percent = model.description->activities[item.step]->percent;
            fill(context, ground, mixed(colours.background, colours.objectProgress, 8));
            fillGradient(context, ground, percent, mixed(colours.background, colours.objectProgress, 50),
                         mixed(colours.background, colours.objectProgress, 25));
            SetTextColor(context, text = colours.objectProgressText);
            if (const std::u16string figure = platform::format(u"%d%%", {percent}); percent > 0) {
                drawText(context, figure, inflated(label, -onThisScreen(3), 0), oneLine | DT_RIGHT);
                // Makes the name end in an ellipsis before the figure: 3 for the figure's inset
                // and 3 between the two.
                label.right -= platform::textWidth(context, figure) + onThisScreen(6);
            }
        } else if (hot) {
            fill(context, ground, mixed(colours.background, colours.objectProgress, 10));
        }
        if (const LONG state = model.nodeState(row.item); state != WFVNODE_LEAF)
            drawTriangle(context, row.toggle,
                         state == WFVNODE_EXPANDED ? WFVHIT_SCROLLDOWN : WFVHIT_SCROLLRIGHT, onThisScreen(4),
                         mixed(colours.objectText, colours.background, 35));
        const Icon plain = item.kind == WorkItem::InputFile ? Icon::PictureFile
                           : item.kind == WorkItem::Page
                               ? Icon::Page
                               : model.description->activities[item.step]->type.icon;
        // A problem replaces the item's own icon, unlike at a station, where it is added as a
        // badge.
        drawIcon(context, row.picture, problemIcon(item.severities).value_or(plain));
        SetTextColor(context, text);
        drawText(context, item.label(), label, oneLine);
    }

    void scrollButton(const ViewLayout::ScrollButton& button, bool hot) const {
        drawCard(context, button.place, mixed(colours.station, colours.arrow, hot ? 20 : 0),
                 mixed(colours.station, colours.stationText, 22), colours.background);
        drawTriangle(context, button.place, button.direction, onThisScreen(4), colours.stationText);
    }
};

} // namespace

void paintView(HDC context, const RECT& client, const ViewModel& model, const ViewLayout& layout,
               const WFVHitTest& hot, bool focused) {
    const Painter painter{context, model};
    fill(context, client, model.colours.background);
    // The line separates the stations from the columns, just above where these begin.
    if (model.mode == WFVMODE_MIXED && !layout.stations.empty())
        fill(context, {client.left, layout.whole.cy - 2, client.right, layout.whole.cy - 1},
             model.colours.gridLine);
    for (size_t i = 0; i < layout.stations.size(); ++i) {
        const ViewLayout::Station& station = layout.stations[i];
        // hot.item counts stations from 1, so the index is compared with one added.
        painter.station(station, *model.description->activities[i],
                        (hot.result & WFVHIT_STATIONHEAD) && size_t(hot.item) == i + 1);
        if (!IsRectEmpty(&station.gripper))
            fill(context, centred(station.gripper, {1, height(station.gripper) + 2}), model.colours.gridLine);
    }
    for (const ViewLayout::Row& row : layout.rows)
        painter.object(row, model.objectsTakeClicks && hot.subItem == nodeOf(row.item), focused);
    for (const ViewLayout::ScrollButton& button : layout.buttons)
        painter.scrollButton(button, hot.result != WFVHIT_NOWHERE && PtInRect(&button.place, {hot.x, hot.y}));
}

} // namespace HM
