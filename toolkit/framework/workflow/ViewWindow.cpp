/*
 * Turns mouse, keyboard and timer messages into changes of the shared ViewModel, and shows the
 * tool tip. No layout is stored: handlers work one out from the model and the client area when
 * they need it, so a layout taken before a change of the model is out of date after it. Button
 * messages go from `handle` to `clicked`, which finds what lies under the point and passes it to a
 * scroll button, the gripper, a station or an object. Two window timers run the tip, one to bring
 * it up and one to take it away.
 */
#include "toolkit/framework/workflow/ViewWindow.h"

#include "platform/core/Machine.h"
#include "platform/core/Translation.h"
#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/TabOrder.h"
#include "platform/user/Timer.h"
#include "platform/user/WindowClass.h"
#include "platform/user/WindowProperties.h"
#include "platform/widgets/ToolTips.h"
#include "toolkit/framework/workflow/ViewPainter.h"

#include <algorithm>

namespace HM {
namespace {

using platform::onThisScreen;

constexpr WCHAR className[] = u"WorkflowView";
constexpr UINT_PTR hoverTimer = 1, tipTimer = 2;
// In milliseconds. The hover time counts from the moment another target comes under the mouse, not
// from the last movement.
constexpr UINT hoverTime = 500, tipTime = 8000;
constexpr int rowsPerNotch = 3;
constexpr int narrowestColumn = 90, widestColumn = 600, widestTip = 420; // on a screen of 96 dpi

// Travels through lpCreateParams: the model goes in and the control comes out, since
// CreateWindowExW itself returns only the handle. It may live on the stack of `create`, because
// WM_NCCREATE is sent before that call returns.
struct Creation {
    std::shared_ptr<ViewModel> model;
    std::shared_ptr<ViewWindow> made;
};

// The control is attached during WM_NCCREATE, so this message and the later ones of the creation,
// such as WM_CREATE, already find it.
LRESULT procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_NCCREATE) {
        auto& creation = *static_cast<Creation*>(reinterpret_cast<CREATESTRUCTW*>(lParam)->lpCreateParams);
        creation.made = std::make_shared<ViewWindow>(window, creation.model);
        platform::attachControl(creation.made);
    }
    return platform::handleControl(window, message, wParam, lParam);
}

// The halves are signed: a mouse captured during a drag can be left of the window or above it. A
// low word of 0xFFFB must become -5, not 65531.
POINT pointOf(LPARAM lParam) { return {int16_t(LOWORD(lParam)), int16_t(HIWORD(lParam))}; }

// The tip control knows a tool by its window and id, so adding, updating, showing and hiding must
// all use this same pair. The flags leave the place to TTM_TRACKPOSITION instead of the mouse.
TOOLINFOW toolOf(HWND window) {
    return {sizeof(TOOLINFOW), TTF_TRACK | TTF_ABSOLUTE, window, 1, {}, nullptr, nullptr, 0};
}

} // namespace

std::shared_ptr<ViewWindow> ViewWindow::create(std::shared_ptr<ViewModel> model, HWND parent,
                                               const RECT& place, DWORD style, LONG id) {
    // The initialiser of a local static runs once, so the class is registered by the first call
    // and merely used by later ones.
    [[maybe_unused]] static const ATOM registered = [] {
        WNDCLASSW description{};
        // Without CS_DBLCLKS the second of two quick presses would arrive as another
        // WM_LBUTTONDOWN, and WM_LBUTTONDBLCLK would not come at all.
        description.style = CS_DBLCLKS | CS_GLOBALCLASS;
        description.lpfnWndProc = procedure;
        description.cbWndExtra = sizeof(void*);
        description.hCursor = LoadCursorW(nullptr, IDC_ARROW);
        description.lpszClassName = className;
        return RegisterClassW(&description);
    }();
    Creation creation{std::move(model), nullptr};
    // For a child window the menu argument carries the control's id.
    const HWND window = CreateWindowExW(0, className, u"", style, place.left, place.top,
                                        platform::width(place), platform::height(place), parent,
                                        reinterpret_cast<HMENU>(INT_PTR(id)), nullptr, &creation);
    return window ? creation.made : nullptr;
}

ViewLayout ViewWindow::currentLayout() const {
    const RECT area = client();
    return {*model, {area.right, area.bottom}};
}

void ViewWindow::paint(HDC context) {
    paintView(context, client(), *model, currentLayout(), underMouse, focused());
}

LRESULT ViewWindow::handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_MOUSEMOVE:
        mouseMoved(pointOf(lParam));
        break;
    // Station numbers start at 1, so with 0 here a button released after the mouse has left and
    // come back matches no station.
    case WM_MOUSELEAVE:
        underMouse = {};
        pressedStation = 0;
        hideTip();
        break;
    case WM_SETCURSOR:
        if (!drag && underMouse.result != WFVHIT_STATIONGRIPPER)
            break;
        // TRUE ends the processing here; otherwise the default would put back the arrow of the
        // window class.
        SetCursor(LoadCursorW(nullptr, IDC_SIZEWE));
        return TRUE;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONUP:
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONDOWN:
    case WM_RBUTTONUP:
        clicked(message, pointOf(lParam));
        return 0;
    // A drag ends here however the capture goes, whether `clicked` releases it or another window
    // takes it.
    case WM_CAPTURECHANGED:
        drag.reset();
        if (std::exchange(model->mayLeaveRoom, false))
            redraw();
        break;
    // WM_RBUTTONUP is answered above without the default processing that would turn it into this
    // message, so this serves the keyboard's menu key. The selection is revealed first so that the
    // layout taken next has a row for it, and the corner of its label stands in for the mouse.
    case WM_CONTEXTMENU:
        reveal(model->selected);
        if (const ViewLayout now = currentLayout(); const auto* row = now.findRow(model->selected))
            objectClicked(row->item, message, {row->label.right, row->label.bottom});
        return 0;
    case WM_MOUSEWHEEL: {
        // Unlike the other mouse messages, this one gives screen coordinates. The turn is signed:
        // -240 makes -2 notches.
        POINT point = pointOf(lParam);
        ScreenToClient(window, &point);
        wheelTurned(point, int16_t(HIWORD(wParam)) / WHEEL_DELTA);
        return 0;
    }
    // In a dialog the arrow keys would otherwise move the focus to another control.
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS;
    case WM_KEYDOWN:
    case WM_KEYUP:
        keyPressed(message, UINT(wParam));
        break;
    case WM_TIMER:
        if (wParam == hoverTimer)
            showTipUnderMouse();
        else if (wParam == tipTimer)
            hideTip();
        return 0;
    case WM_DESTROY:
        if (tip)
            DestroyWindow(std::exchange(tip, nullptr));
        break;
    }
    return Control::handle(message, wParam, lParam);
}

void ViewWindow::mouseMoved(POINT point) {
    if (drag) {
        // All columns have one width, so the line moves by the change of all those before it.
        model->columnWidth = std::clamp(drag->startWidth + (point.x - drag->startX) / drag->station,
                                        onThisScreen(narrowestColumn), onThisScreen(widestColumn));
        redraw();
        return;
    }
    // The new hit is stored even if the target is the same, so `underMouse` has the latest point
    // for the tip. Only a change of target hides the tip and starts the wait again.
    const WFVHitTest former = std::exchange(underMouse, currentLayout().hitTest(point));
    if (former.result == underMouse.result && former.item == underMouse.item &&
        former.subItem == underMouse.subItem)
        return;
    hideTip();
    SetTimer(window, hoverTimer, hoverTime, nullptr);
    redraw();
}

void ViewWindow::clicked(UINT message, POINT point) {
    hideTip();
    if (drag) {
        // Any button message ends a drag and does nothing else. ReleaseCapture sends
        // WM_CAPTURECHANGED, and that handler clears `drag`.
        ReleaseCapture();
        return;
    }
    if (message == WM_LBUTTONDOWN && model->mode == WFVMODE_MIXED)
        SetFocus(window);
    const ViewLayout now = currentLayout();
    const WFVHitTest hit = now.hitTest(point);
    // The press may have gone to a window that has uncovered this one.
    if (message == WM_LBUTTONUP && std::exchange(pressedStation, 0) != hit.item)
        return;
    // A double click replaces the second press, so it must be remembered too, or the release after
    // it would be dropped.
    if (message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK)
        pressedStation = hit.item;
    // Scroll buttons come before anything else at the point. They act on the press, and a double
    // click counts as one, so quick clicking loses no step.
    if (const auto* button = now.buttonAt(point)) {
        if (message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK)
            scroll(button->direction, button->station);
    } else if (hit.result == WFVHIT_STATIONGRIPPER && message == WM_LBUTTONDOWN) {
        SetCapture(window);
        // Starts from the width and the scroll position of the layout on screen, so nothing jumps
        // when the drag begins.
        drag = {point.x, now.stationSize.cx, hit.item};
        model->scrolled = now.scrolled;
        model->mayLeaveRoom = true; // or narrower columns would take the line away from the mouse
    } else if (hit.result & WFVHIT_STATIONHEAD) {
        stationClicked(hit.item, message, point);
    } else if (hit.subItem) {
        objectClicked(itemOf(hit.subItem), message, point);
    }
}

// The sink gets client coordinates. Only without a sink does the click go to the root as an event,
// and then in screen coordinates.
void ViewWindow::stationClicked(LONG station, UINT message, POINT point) {
    if (model->sink) {
        BOOL goOn = TRUE;
        model->sink->OnFireStationEvent(station, point.x, point.y, LONG(message), &goOn);
        // The count is read after the call because the sink may have replaced the description.
        // Stations count from 1 here but from 0 in the layout.
        if (goOn && message == WM_LBUTTONUP && size_t(station) <= model->stationCount()) {
            model->scrolled = currentLayout().scrollingTo(size_t(station) - 1, false);
            redraw();
        }
    } else if (const CComPtr<IHollowmere> root = model->eventRoot) {
        ClientToScreen(window, &point);
        fire(root, ESN_WFVIEW, EN_WFVSCLICK,
             {{EPN_STATIONIDX, station},
              {EPN_CLICKTYPE, LONG(message)},
              {EPN_POSITIONX, point.x},
              {EPN_POSITIONY, point.y}});
    }
}

void ViewWindow::objectClicked(LONG item, UINT message, POINT point) {
    if (!model->objectsTakeClicks)
        return;
    // Holding a reference keeps the address from being used again, so the comparison after the
    // sink's call can't take a new description for the old one.
    const CComPtr<Description> clickedIn = model->description;
    const ViewLayout before = currentLayout();
    // Tested before the sink is called, while the layout still fits the point. A leaf has no
    // triangle, so its row isn't looked up.
    const bool onToggle =
        model->nodeState(item) != WFVNODE_LEAF && PtInRect(&before.findRow(item)->toggle, point);
    // Two quick clicks on the triangle are two clicks: they must not open the file.
    if (onToggle && message == WM_LBUTTONDBLCLK)
        message = WM_LBUTTONDOWN;
    BOOL goOn = TRUE;
    if (model->sink)
        model->sink->OnFireObjectEvent(item, nodeOf(item), point.x, point.y, LONG(message),
                                       model->nodeState(item), &goOn);
    // Releases, double clicks and WM_CONTEXTMENU are only reported; just the two presses change
    // the selection. In another description the same number could mean another object.
    if (!goOn || model->description != clickedIn || (message != WM_LBUTTONDOWN && message != WM_RBUTTONDOWN))
        return;
    model->selected = item;
    if (onToggle && message == WM_LBUTTONDOWN)
        toggle(item);
    redraw();
}

void ViewWindow::keyPressed(UINT message, UINT key) {
    BOOL goOn = TRUE;
    if (model->sink)
        model->sink->OnFireKeyPressed(LONG(key), LONG(message), nodeOf(model->selected), &goOn);
    if (!goOn || message != WM_KEYDOWN)
        return;
    hideTip();
    // Each is -1, 0 or 1: VK_LEFT gives 0 - 1 = -1 across, VK_DOWN gives 1 down.
    const int across = (key == VK_RIGHT) - (key == VK_LEFT), down = (key == VK_DOWN) - (key == VK_UP);
    const LONG state = model->nodeState(model->selected);
    // Here no selection can be moved, so all four arrows scroll sideways: down acts like right and
    // up like left.
    if (model->mode != WFVMODE_MIXED || !model->objectsTakeClicks) {
        if (across + down != 0)
            scroll(across + down > 0 ? WFVHIT_SCROLLRIGHT : WFVHIT_SCROLLLEFT, {});
    } else if (across || down) {
        moveSelection(across, down);
    } else if (key == VK_SPACE || key == UINT(state == WFVNODE_EXPANDED ? VK_SUBTRACT : VK_ADD)) {
        // The plus key only opens and the minus key only closes, because the key that counts
        // depends on the present state; the space bar does both.
        toggle(model->selected);
    }
}

// Sideways, stations without objects are passed over.
void ViewWindow::moveSelection(int stations, int rows) {
    const WorkItem* const current = model->findItem(model->selected);
    if (!current) {
        model->selected = model->findItem(1) ? 1 : 0;
    } else {
        std::vector<LONG> items = model->rowsOf(current->step);
        // May lie outside the list, for instance -1 after moving up from the first row. The clamp
        // at the end brings it back.
        const int position = int(std::ranges::find(items, model->selected) - items.begin()) + rows;
        // Going left from station 0 wraps `next` to the largest size_t, which fails the comparison
        // and ends the loop with the old rows. With `stations` at 0 the loop must not run, as it
        // would never advance.
        for (size_t next = current->step + size_t(stations); stations && next < model->stationCount();
             next += size_t(stations))
            if (auto found = model->rowsOf(next); !found.empty()) {
                items = std::move(found);
                break;
            }
        // A sideways move keeps the row if it can: position 4 in a station of two rows becomes 1,
        // the last.
        model->selected = items[size_t(std::clamp(position, 0, int(items.size()) - 1))];
    }
    reveal(model->selected);
}

void ViewWindow::scroll(LONG direction, std::optional<size_t> station) {
    const ViewLayout now = currentLayout();
    const int sign = direction == WFVHIT_SCROLLUP || direction == WFVHIT_SCROLLLEFT ? -1 : 1;
    // Starts from the layout's figure, not the model's. A step is never more than a column shows:
    // with 2 rows to a column it is 2 instead of 3, so no row is passed unseen.
    if (station)
        model->hiddenRows[*station] =
            now.stations[*station].hiddenRows + sign * std::min(rowsPerNotch, now.rowsPerColumn);
    else
        model->scrolled = now.scrolled + sign * now.pitch;
    redraw();
}

void ViewWindow::wheelTurned(POINT point, int notches) {
    hideTip();
    const ViewLayout now = currentLayout();
    // Over a column the wheel scrolls that station; elsewhere `station` stays empty and the whole
    // view moves sideways, left for a turn upwards.
    std::optional<size_t> station;
    for (size_t i = 0; i < now.stations.size(); ++i)
        if (PtInRect(&now.stations[i].column, point))
            station = i;
    for (int i = 0; i < std::abs(notches); ++i)
        scroll(notches > 0 ? WFVHIT_SCROLLUP : WFVHIT_SCROLLDOWN, station);
}

void ViewWindow::toggle(LONG item) {
    if (model->nodeState(item) == WFVNODE_LEAF)
        return;
    // `erase` returns 0 if the item was closed, and then it is opened. On closing, a selected
    // child loses its row, so the selection passes to the parent.
    if (!model->expanded.erase(item))
        model->expanded.insert(item);
    else if (const WorkItem* selected = model->findItem(model->selected);
             selected && selected->parent == item)
        model->selected = item;
    redraw();
}

void ViewWindow::reveal(LONG id) {
    const WorkItem* const item = model->findItem(id);
    if (!item)
        return;
    // The parent must be open before the rows are listed, or the item would not be among them.
    if (item->parent)
        model->expanded.insert(item->parent);
    const ViewLayout now = currentLayout();
    const std::vector<LONG> items = model->rowsOf(item->step);
    const int position = int(std::ranges::find(items, id) - items.begin());
    // The row shows if the number hidden lies between these limits. For position 7 and 5 rows they
    // are 3 and 7: 0 hidden becomes 3, 9 becomes 7, and 4 stays. The 1 keeps the lower limit from
    // passing the upper, which clamp forbids.
    model->hiddenRows[item->step] = std::clamp(now.stations[item->step].hiddenRows,
                                               position - std::max(1, now.rowsPerColumn) + 1, position);
    model->scrolled = now.scrollingTo(item->step, false);
    redraw();
}

// ---- tips ----

void ViewWindow::showTip(LONG id) {
    reveal(id);
    const ViewLayout now = currentLayout();
    // The id must belong to the model: `reveal` ignores an unknown one, but here the result is
    // used at once.
    const WorkItem& item = *model->findItem(id);
    const ViewLayout::Row* const row = now.findRow(id);
    const RECT& place = row ? row->label : now.stations[item.step].progress;
    showTip(model->textOf(item), {place.left, place.bottom + 2});
    // The menu that asked for the tip has uncovered the pointer, which must not count as moving away.
    POINT pointer;
    GetCursorPos(&pointer);
    ScreenToClient(window, &pointer);
    // The next WM_MOUSEMOVE then finds its target unchanged, and `mouseMoved` returns before it
    // hides the tip.
    underMouse = now.hitTest(pointer);
}

void ViewWindow::showTipUnderMouse() {
    // A window timer repeats until it is killed. The hit is then tested again at the last known
    // point, since the view may have scrolled under a still mouse.
    KillTimer(window, hoverTimer);
    const WFVHitTest hit = currentLayout().hitTest({underMouse.x, underMouse.y});
    const POINT below{hit.x, hit.y + onThisScreen(22)};
    if (const WorkItem* item = model->findItem(itemOf(hit.subItem))) {
        showTip(model->textOf(*item), below);
    } else if (hit.result & WFVHIT_STATIONHEAD) {
        const Activity& activity = *model->description->activities[size_t(hit.item) - 1];
        const std::u16string progress = model->progressText(activity);
        showTip(platform::tr(activity.type.name) + (progress.empty() ? u"" : u": " + progress) + u"\n" +
                    platform::tr(activity.type.summary),
                below);
    }
}

void ViewWindow::showTip(const std::u16string& text, POINT below) {
    TOOLINFOW tool = toolOf(window);
    // The structure wants a pointer to non-const text, but the control makes its own copy, so the
    // text need only last for this call.
    tool.lpszText = const_cast<WCHAR*>(text.c_str());
    if (!tip) {
        tip =
            CreateWindowExW(WS_EX_TOPMOST, TOOLTIPS_CLASSW, nullptr, WS_POPUP | TTS_NOPREFIX | TTS_ALWAYSTIP,
                            0, 0, 0, 0, window, nullptr, nullptr, nullptr);
        SendMessageW(tip, TTM_ADDTOOLW, 0, reinterpret_cast<LPARAM>(&tool));
        // Without a greatest width the control would show the text on one line and ignore its line
        // breaks.
        SendMessageW(tip, TTM_SETMAXTIPWIDTH, 0, onThisScreen(widestTip));
    }
    ClientToScreen(window, &below);
    SendMessageW(tip, TTM_SETTIPTEXTCOLOR, model->colours.tipText, 0);
    SendMessageW(tip, TTM_SETTIPBKCOLOR, model->colours.tipBackground, 0);
    SendMessageW(tip, TTM_UPDATETIPTEXTW, 0, reinterpret_cast<LPARAM>(&tool));
    SendMessageW(tip, TTM_TRACKPOSITION, 0, MAKELPARAM(below.x, below.y));
    SendMessageW(tip, TTM_TRACKACTIVATE, TRUE, reinterpret_cast<LPARAM>(&tool));
    KillTimer(window, hoverTimer);
    // Setting a timer that is already running restarts it, so each new text gets its full time.
    SetTimer(window, tipTimer, tipTime, nullptr);
}

// Can be called without a tip or a running timer, as `clicked` and `mouseMoved` do; it also calls
// off a tip that is still waiting to appear.
void ViewWindow::hideTip() {
    KillTimer(window, hoverTimer);
    KillTimer(window, tipTimer);
    if (TOOLINFOW tool = toolOf(window); tip)
        SendMessageW(tip, TTM_TRACKACTIVATE, FALSE, reinterpret_cast<LPARAM>(&tool));
}

} // namespace HM
