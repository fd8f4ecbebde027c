// Where windows are, how large, in which order, and whether they show. All changes go through one function,
// which sends the messages and keeps the pixels that are still right.
#include "platform/core/Machine.h"
#include "platform/core/Rectangles.h"
#include "platform/user/Input.h"
#include "platform/user/InputState.h"
#include "platform/user/Message.h"
#include "platform/user/Paint.h"
#include "platform/user/Painting.h"
#include "platform/user/Window.h"
#include "platform/user/WindowClass.h"
#include "platform/user/WindowFrame.h"

namespace platform {

namespace {

// Applies changes of position, size, order and visibility, and converts between client and screen
// points. SetWindowPos, which MoveWindow and BringWindowToTop use, ends in setPlace on the
// window's own thread; ShowWindow calls setPlace when visibility changes. setPlace records a Look
// of the old state, alters the record, repaints what differs and then tells the window. `place` is
// relative to the parent's client area and `client` to the corner of `place`, so screen rectangles
// are found by walking up the parents. Messages may destroy the window, so `alive` is tested again
// between the steps.
bool sameCorner(const RECT& one, const RECT& other) { return one.left == other.left && one.top == other.top; }
bool sameSize(const RECT& one, const RECT& other) {
    return widthOf(one) == widthOf(other) && heightOf(one) == heightOf(other);
}

using Siblings = std::vector<std::shared_ptr<Window>>;

// The highest place open to the window. Children and topmost windows get 0; an ordinary top-level
// window goes below the leading run of topmost ones, so with two of them in front it gets 2. It
// reads the window's own WS_EX_TOPMOST, so that must be up to date.
size_t firstPlace(const Siblings& siblings, const Window& window) {
    size_t place = 0;
    if (!window.parent && !(window.exStyle & WS_EX_TOPMOST))
        while (place < siblings.size() && (siblings[place]->exStyle & WS_EX_TOPMOST))
            ++place;
    return place;
}

// Dialogs and palettes stay above the window that owns them. Returns whether one had to move.
bool raiseOwned(Siblings& siblings) {
    // An owner at a smaller index lies above its owned window, which is the wrong way round. Only
    // one window moves per call, because the rotation shifts the indices being scanned; reorder
    // repeats the call until nothing moves.
    for (size_t owner = 0; owner < siblings.size(); ++owner) {
        for (size_t owned = owner + 1; owned < siblings.size(); ++owned) {
            if (siblings[owned]->owner != siblings[owner].get())
                continue;
            // Puts the owned window directly in front of its owner and keeps the order of the
            // rest: in A, B, C with C owned by A, the result is C, A, B.
            const auto first = siblings.begin();
            std::rotate(first + ptrdiff_t(owner), first + ptrdiff_t(owned), first + ptrdiff_t(owned) + 1);
            return true;
        }
    }
    return false;
}

// Everything that decides which pixels survive a change of place.
struct Look {
    RECT place, client; // on the screen
    Region whole, inner;

    // Takes a snapshot at the moment of construction. setPlace needs one before it touches order,
    // place or style; keepPixels makes the second one afterwards.
    explicit Look(const Window& window)
        : place(windowRectangle(window)), client(clientRectangle(window)),
          whole(drawnRegion(window, Area::Whole, false)), inner(drawnRegion(window, Area::Client, false)) {}
};

// Finds the pixels that are valid both before and after the change, moves them if they must move,
// and invalidates the rest of the window.
void keepPixels(Window& window, const Look& before, const WINDOWPOS& change) {
    const Look now(window);
    const bool sized = !sameSize(before.place, now.place), clientSized = !sameSize(before.client, now.client);
    const bool framed = sized || clientSized || (change.flags & SWP_FRAMECHANGED);
    const UINT style = window.windowClass->style;
    // Leaves `kept` empty, so that the whole window is painted anew. The class styles ask for this
    // only when the client area changes in their own direction.
    const bool redrawn = (change.flags & SWP_NOCOPYBITS) ||
                         ((style & CS_HREDRAW) && widthOf(before.client) != widthOf(now.client)) ||
                         ((style & CS_VREDRAW) && heightOf(before.client) != heightOf(now.client));

    // A window that only moved takes its frame along; otherwise the client area alone, held at its corner.
    const RECT &from = framed ? before.client : before.place, &to = framed ? now.client : now.place;
    int dx = to.left - from.left, dy = to.top - from.top;
    Region kept;
    if (!redrawn) {
        kept = framed ? before.inner : before.whole;
        kept.move(dx, dy);
        // Pixels that were covered before are not in the old region, and those that land outside
        // the new one are cut off here.
        kept &= framed ? now.inner : now.whole;
        // A top-level window moved by 10 has dx = 10 and a place that is also 10 further on, which
        // leaves 0: nothing to copy within the surface. A child draws into the surface of its
        // top-level window, so its pixels do have to move by 10.
        if (isTopLevel(window)) { // its surface went along
            dx -= now.place.left - before.place.left;
            dy -= now.place.top - before.place.top;
        }
        if (dx || dy)
            movePixels(window, kept, dx, dy);
    }
    // When the frame changed, `kept` holds client pixels only, so the borders and caption fall
    // into this difference and are redrawn.
    invalidate(window, now.whole - kept, {.erase = true, .frame = true, .children = Invalidate::All});
    if (window.parent)
        uncover(*window.parent, before.whole - now.whole);
}

void showChange(const std::shared_ptr<Window>& window, const Look& before, const WINDOWPOS& change,
                bool shows, bool hides) {
    // A window that just appeared has no earlier pixels worth keeping, so all of it is invalidated
    // without comparing the two states.
    if (shows) {
        invalidate(*window, drawnRegion(*window, Area::Whole, false),
                   {.erase = true, .frame = true, .children = Invalidate::All});
        eraseNow(window); // at once, so that whoever draws next draws on it
    } else if (!hides) {
        keepPixels(*window, before, change);
    } else if (window->parent) {
        uncover(*window->parent, before.whole);
    }
}

// {10, 10, 110, 60} with x = 20, y = 10, cx = 50, cy = -5 first shifts to {20, 10, 120, 60} and
// then becomes {20, 10, 70, 10}: a negative size counts as 0. Moving first lets the size be
// measured from the new corner.
RECT placeAfter(const WINDOWPOS& change, RECT place) {
    if (!(change.flags & SWP_NOMOVE))
        OffsetRect(&place, change.x - place.left, change.y - place.top);
    if (!(change.flags & SWP_NOSIZE)) {
        place.right = place.left + std::max(0, change.cx);
        place.bottom = place.top + std::max(0, change.cy);
    }
    return place;
}

// Returns whether the window still lives.
bool setPlace(const std::shared_ptr<Window>& window, WINDOWPOS change) {
    if (!(change.flags & SWP_NOSENDCHANGING)) {
        // The handler gets the address of this copy and may edit it, so everything below is worked
        // out only after it returns.
        deliver(*window, WM_WINDOWPOSCHANGING, 0, reinterpret_cast<LPARAM>(&change));
        if (!window->alive)
            return false;
    }
    const RECT former = window->place, place = placeAfter(change, former);
    const bool wasShown = window->style & WS_VISIBLE;
    // Both flags mean a real transition: SWP_SHOWWINDOW on a window that is already visible gives
    // neither.
    const bool shows = (change.flags & SWP_SHOWWINDOW) && !wasShown;
    const bool hides = (change.flags & SWP_HIDEWINDOW) && wasShown;
    const bool activates = !window->parent && !(change.flags & (SWP_NOACTIVATE | SWP_HIDEWINDOW)) &&
                           (wasShown || shows) && !(window->exStyle & WS_EX_NOACTIVATE);

    const Look before(*window);
    const RECT formerClient = window->client;
    // From here on the flag says that the order did not change, whether the caller forbade it or
    // the window already stood there.
    if (change.flags & SWP_NOZORDER || !reorder(window, change.hwndInsertAfter))
        change.flags |= SWP_NOZORDER;
    // Likewise a move to the same corner or a resize to the same size is marked as none. The test
    // for `changed` below relies on this.
    change.flags |= (sameCorner(place, former) ? SWP_NOMOVE : 0) | (sameSize(place, former) ? SWP_NOSIZE : 0);
    window->place = place;
    // Filled in even where the caller's numbers were to be ignored, since the window reads this
    // structure in the messages that follow.
    change.x = place.left, change.y = place.top;
    change.cx = widthOf(place), change.cy = heightOf(place);
    // A mere move needs no new client rectangle, as that is stored relative to the window's
    // corner.
    if (!(change.flags & SWP_NOSIZE) || (change.flags & SWP_FRAMECHANGED)) {
        calculateClient(*window, &change);
        if (!window->alive)
            return false;
    }
    if (shows)
        window->style |= WS_VISIBLE;
    if (hides)
        window->style &= ~WS_VISIBLE;
    fitSurface(*window);

    if (!(change.flags & SWP_NOREDRAW))
        showChange(window, before, change, shows, hides);
    if (!window->alive)
        return false;
    if (hides) {
        leaveInput(*window, window->parent);
        if (!window->alive)
            return false;
    }

    // With all three flags set and no other reason the window hears nothing; if only the order
    // changed, SWP_NOZORDER is missing and the message goes out.
    const bool changed =
        shows || hides || (change.flags & SWP_FRAMECHANGED) ||
        (change.flags & (SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER)) != (SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER);
    if (changed) {
        // The client area moves on the screen when the window does, or when its offset within the
        // window changes.
        const bool clientMoved = !sameCorner(place, former) || !sameCorner(window->client, formerClient);
        change.flags |= (clientMoved ? 0 : SWP_NOCLIENTMOVE) |
                        (sameSize(window->client, formerClient) ? SWP_NOCLIENTSIZE : 0);
        deliver(*window, WM_WINDOWPOSCHANGED, 0, reinterpret_cast<LPARAM>(&change));
    }
    // Comes last, so that the window knows its new place before it hears of its activation.
    if (activates && window->alive)
        activate(window, WA_ACTIVE);
    return window->alive;
}

} // namespace

bool reorder(const std::shared_ptr<Window>& window, HWND after) {
    Change change;
    auto& siblings = siblingsOf(*window);
    // A copy, because `siblings` refers to the live list that is changed below.
    const Siblings former = siblings;
    const bool wasTopmost = window->exStyle & WS_EX_TOPMOST;
    if (after == HWND_NOTOPMOST && !wasTopmost)
        return false;
    // The style must be set before firstPlace reads it. HWND_TOP or a sibling's handle leaves it
    // as it is.
    if (after == HWND_TOPMOST)
        window->exStyle |= WS_EX_TOPMOST;
    else if (after == HWND_BOTTOM || after == HWND_NOTOPMOST)
        window->exStyle &= ~WS_EX_TOPMOST;

    // Removed first, so that the indices below count the other windows only. To put A behind B in
    // A, B, C: the rest is B, C, B is at 0, A goes to 1, giving B, A, C. A handle that matches no
    // sibling leaves the default place.
    std::erase(siblings, window);
    size_t place = after == HWND_BOTTOM ? siblings.size() : firstPlace(siblings, *window);
    for (size_t i = 0; i < siblings.size(); ++i)
        if (siblings[i]->handle == after)
            place = i + 1;
    siblings.insert(siblings.begin() + ptrdiff_t(place), window);
    while (!window->parent && raiseOwned(siblings)) {
    }
    // Compares the whole lists, so it also notices owned windows that were raised along with their
    // owner.
    return siblings != former;
}

POINT clientOrigin(const Window& window) {
    const RECT client = clientRectangle(window);
    return {client.left, client.top};
}

// Calls itself through clientOrigin and clientRectangle until it reaches a window without a
// parent. With a top-level window at (100, 50), its client area at (4, 24) and a child at (10,
// 10), the child's corner is (114, 84).
RECT windowRectangle(const Window& window) {
    RECT place = window.place;
    if (window.parent) {
        const POINT origin = clientOrigin(*window.parent);
        OffsetRect(&place, origin.x, origin.y);
    }
    return place;
}

RECT clientRectangle(const Window& window) {
    const RECT place = windowRectangle(window);
    RECT client = window.client;
    OffsetRect(&client, place.left, place.top);
    return client;
}

} // namespace platform

using namespace platform;

BOOL SetWindowPos(HWND handle, HWND after, int x, int y, int width, int height, UINT flags) {
    const auto window = findWindow(handle);
    if (!window || window.get() == &desktop()) {
        SetLastError(ERROR_INVALID_WINDOW_HANDLE);
        return FALSE;
    }
    // The lambda copies the shared pointer, which keeps the record in memory even if a handler
    // destroys the window meanwhile. The result is then FALSE.
    return atHome(*window, [=]() -> BOOL {
        return setPlace(window, {handle, after, x, y, width, height, flags});
    });
}

BOOL MoveWindow(HWND handle, int x, int y, int width, int height, BOOL repaint) {
    return SetWindowPos(handle, nullptr, x, y, width, height,
                        SWP_NOZORDER | SWP_NOACTIVATE | (repaint ? 0 : SWP_NOREDRAW));
}

// Returns whether the window was visible before, not whether the call succeeded.
BOOL ShowWindow(HWND handle, int command) {
    const auto window = findWindow(handle);
    if (!window || window.get() == &desktop())
        return FALSE;
    return atHome(*window, [=]() -> BOOL {
        const bool wasShown = window->style & WS_VISIBLE, show = command != SW_HIDE;
        const bool wasMinimised = window->style & WS_MINIMIZE;
        // Any command that shows the window first drops both states, and the next lines set one
        // again if asked. Hiding leaves them, so they outlast it.
        window->style &= ~(show ? WS_MINIMIZE | WS_MAXIMIZE : 0);
        if (command == SW_MINIMIZE || command == SW_SHOWMINIMIZED || command == SW_SHOWMINNOACTIVE)
            window->style |= WS_MINIMIZE;
        else if (command == SW_SHOWMAXIMIZED)
            window->style |= WS_MAXIMIZE;
        const bool quiet = !show || window->parent || command == SW_SHOWNA || command == SW_SHOWNOACTIVATE ||
                           command == SW_MINIMIZE || command == SW_SHOWMINNOACTIVE;
        // Visibility stays as it is, so neither WM_SHOWWINDOW nor setPlace is needed. A window
        // that leaves the minimised state is still repainted, and commands such as SW_RESTORE
        // activate it, while SW_SHOW does not.
        if (show == wasShown) {
            if (wasMinimised && !(window->style & WS_MINIMIZE))
                RedrawWindow(handle, nullptr, nullptr,
                             RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
            if (!quiet && command != SW_SHOW)
                activate(window, WA_ACTIVE);
            return wasShown;
        }
        deliver(*window, WM_SHOWWINDOW, WPARAM(show));
        if (window->alive)
            setPlace(window, {handle, nullptr, 0, 0, 0, 0,
                              SWP_NOSIZE | SWP_NOMOVE | (show ? SWP_SHOWWINDOW : SWP_HIDEWINDOW) |
                                  (quiet ? SWP_NOACTIVATE | SWP_NOZORDER : 0)});
        return wasShown;
    });
}

BOOL BringWindowToTop(HWND handle) {
    return SetWindowPos(handle, HWND_TOP, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE);
}

// AW_HIDE wins over AW_ACTIVATE; with neither the window is shown without activation. The flags
// are stored first, so they are in the record while ShowWindow runs.
BOOL AnimateWindow(HWND handle, DWORD, DWORD flags) {
    const auto window = findWindow(handle);
    if (!window)
        return FALSE;
    window->animation = flags;
    ShowWindow(handle, flags & AW_HIDE ? SW_HIDE : flags & AW_ACTIVATE ? SW_SHOW : SW_SHOWNA);
    return TRUE;
}

BOOL GetWindowRect(HWND handle, RECT* rectangle) {
    const auto window = findWindow(handle);
    if (!window || !rectangle) {
        SetLastError(ERROR_INVALID_WINDOW_HANDLE);
        return FALSE;
    }
    *rectangle = windowRectangle(*window);
    return TRUE;
}

BOOL GetClientRect(HWND handle, RECT* rectangle) {
    const auto window = findWindow(handle);
    if (!window || !rectangle) {
        SetLastError(ERROR_INVALID_WINDOW_HANDLE);
        return FALSE;
    }
    *rectangle = {0, 0, widthOf(window->client), heightOf(window->client)};
    return TRUE;
}

// A null or unknown handle stands for the screen, with origin (0, 0). From origin (100, 50) to
// (104, 74) the shift is (-4, -24), so (10, 30) becomes (6, 6). A RECT can be passed as two
// points.
int MapWindowPoints(HWND fromHandle, HWND toHandle, POINT* points, UINT count) {
    const auto from = findWindow(fromHandle), to = findWindow(toHandle);
    const POINT fromOrigin = from ? clientOrigin(*from) : POINT{0, 0},
                toOrigin = to ? clientOrigin(*to) : POINT{0, 0};
    const int dx = fromOrigin.x - toOrigin.x, dy = fromOrigin.y - toOrigin.y;
    for (UINT i = 0; i < count; ++i)
        points[i] = {points[i].x + dx, points[i].y + dy};
    // The low word holds the horizontal shift and the high word the vertical one, each cut to 16
    // bits.
    return int(MAKELONG(uint64_t(dx), uint64_t(dy)));
}

// With an unknown handle the shift is zero, so the point stays as it was and the result is FALSE.
BOOL ClientToScreen(HWND handle, POINT* point) {
    MapWindowPoints(handle, nullptr, point, 1);
    return IsWindow(handle);
}

BOOL ScreenToClient(HWND handle, POINT* point) {
    MapWindowPoints(nullptr, handle, point, 1);
    return IsWindow(handle);
}

// Goes from a wanted client rectangle to the window rectangle. With insets of 4, 24, 4, 4 and a
// menu height of 20, {0, 0, 100, 100} becomes {-4, -44, 104, 104}. Scroll bars are not counted.
BOOL AdjustWindowRectEx(RECT* rectangle, DWORD style, BOOL menu, DWORD exStyle) {
    const Insets insets = frameInsets(style, exStyle);
    rectangle->left -= insets.left;
    rectangle->top -= insets.top + (menu ? machine().menuHeight : 0);
    rectangle->right += insets.right;
    rectangle->bottom += insets.bottom;
    return TRUE;
}
