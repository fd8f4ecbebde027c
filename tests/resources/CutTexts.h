// The one measure for "cut off": a text that is drawn into a rectangle too small for it, or beyond the edge
// of its window. It is taken where the text is drawn, so it holds for owner-drawn controls too.
#pragma once

#include "platform/gdi/TextWatch.h"
#include "platform/robot/Robot.h"
#include "platform/user/Drawing.h"
#include "platform/user/ScrollBar.h"
#include "platform/user/Window.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/Static.h"
#include "tests/resources/Languages.h"

#include <algorithm>

// 0 when all of the text can be read, if need be after scrolling.
inline int missingPixels(const platform::DrawnText& drawn) {
    const auto scrolls = [](HWND window) { return window && platform::Seen(window).scroll(SB_HORZ).shown; };
    const bool reachable = !drawn.outside || scrolls(drawn.window) || scrolls(GetParent(drawn.window));
    return std::max(drawn.missing, reachable ? 0 : drawn.outside);
}

inline std::vector<platform::Seen> childrenOf(HWND parent) {
    std::vector<platform::Seen> children;
    for (HWND child = GetWindow(parent, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
        children.emplace_back(child);
    return children;
}

// Its place among the children of its parent, which is also its row in the template.
inline size_t rowOf(HWND control) {
    const auto siblings = childrenOf(GetParent(control));
    return size_t(std::ranges::find(siblings, control, [](HWND each) { return each; }) - siblings.begin());
}

inline bool isOfClass(platform::Seen control, LPCWSTR name) {
    return platform::sameText(control.className(), name);
}

// The text of a control that can have a mnemonic; otherwise empty.
inline std::u16string labelOf(platform::Seen control) {
    const bool isLabel =
        isOfClass(control, WC_STATICW) && !(GetWindowLongW(control, GWL_STYLE) & SS_NOPREFIX);
    return isLabel || isOfClass(control, WC_BUTTONW) ? control.text() : u"";
}
