// Small helpers for drawing that menus and all controls share.
#pragma once

#include "platform/core/Machine.h"
#include "platform/gdi/Draw.h"
#include "platform/gdi/Font.h"
#include "platform/user/Paint.h"

#include <string_view>

namespace platform {

// Saves the context's state, and restores it at the end of the scope.
class SavedContext {
public:
    explicit SavedContext(HDC context) : context(context), saved(SaveDC(context)) {}
    ~SavedContext() { RestoreDC(context, saved); }
    SavedContext(const SavedContext&) = delete;
    SavedContext& operator=(const SavedContext&) = delete;

private:
    HDC context;
    int saved;
};

// Makes text bold for the lifetime of this object.
class BoldText {
public:
    BoldText(HDC context, bool wanted);
    ~BoldText();
    BoldText(const BoldText&) = delete;
    BoldText& operator=(const BoldText&) = delete;

private:
    HDC context;
    HFONT font = nullptr;
    HGDIOBJ former = nullptr;
};

// A context to measure text in.
class Measure {
public:
    Measure(HWND window, HFONT font)
        : window(window), context(GetDC(window)), former(SelectObject(context, font)) {}
    ~Measure() {
        SelectObject(context, former);
        ReleaseDC(window, context);
    }
    Measure(const Measure&) = delete;
    Measure& operator=(const Measure&) = delete;
    operator HDC() const { return context; }

private:
    HWND window;
    HDC context;
    HGDIOBJ former;
};

inline int width(const RECT& area) { return area.right - area.left; }
inline int height(const RECT& area) { return area.bottom - area.top; }
inline RECT inflated(RECT area, int dx, int dy) {
    InflateRect(&area, dx, dy);
    return area;
}
inline RECT centred(const RECT& area, SIZE size) {
    const int left = area.left + (width(area) - size.cx) / 2, top = area.top + (height(area) - size.cy) / 2;
    return {left, top, left + size.cx, top + size.cy};
}

int textWidth(HDC context, std::u16string_view text);
int lineHeight(HDC context);
SIZE textSize(HDC context, std::u16string_view text, UINT format = 0, int width = 0); // DrawText's
void drawText(HDC context, std::u16string_view text, const RECT& area, UINT format);
void fill(HDC context, const RECT& area, COLORREF colour);
void frame(HDC context, const RECT& area, COLORREF colour);

// A bitmap or an icon, whichever the handle names; no size for any other. An icon grows on a fine screen, as
// texts do.
SIZE pictureSize(HANDLE picture);
void drawPicture(HDC context, HANDLE picture, const RECT& area);

// For what is drawn with ILD_DPISCALE; no size without a list.
SIZE iconSize(HIMAGELIST images);

// At the left of the place, in its vertical middle. On a highlighted background it gets a light border.
inline int checkBoxSize() { return onThisScreen(13); }
void drawCheckBox(HDC context, const RECT& place, bool ticked, bool enabled, bool highlighted);

// Text and background colours of an entry in any list.
struct ItemColours {
    COLORREF text;
    COLORREF ground;
};
// A selection stays visible, but muted, while the focus is elsewhere.
enum class Highlight { Off, Unfocused, Focused };
ItemColours itemColours(Highlight highlight, bool enabled, ItemColours plain);
ItemColours windowColours();

} // namespace platform
