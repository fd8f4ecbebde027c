// Drawing that all controls share.
#include "platform/user/Drawing.h"

#include "platform/gdi/Copy.h"
#include "platform/gdi/ImageList.h"
#include "platform/gdi/Surface.h"
#include "platform/user/System.h"

namespace platform {

BoldText::BoldText(HDC context, bool wanted) : context(context) {
    if (!wanted)
        return;
    LOGFONTW description{};
    GetObjectW(GetCurrentObject(context, OBJ_FONT), sizeof description, &description);
    description.lfWeight = FW_BOLD;
    font = CreateFontIndirectW(&description);
    former = SelectObject(context, font);
}

BoldText::~BoldText() {
    if (!font)
        return;
    SelectObject(context, former);
    DeleteObject(font);
}

int textWidth(HDC context, std::u16string_view text) {
    SIZE size{};
    GetTextExtentPoint32W(context, text.data(), int(text.size()), &size);
    return size.cx;
}

int lineHeight(HDC context) {
    TEXTMETRICW metrics{};
    GetTextMetricsW(context, &metrics);
    return metrics.tmHeight;
}

SIZE textSize(HDC context, std::u16string_view text, UINT format, int width) {
    RECT area{0, 0, width, 0};
    DrawTextW(context, text.data(), int(text.size()), &area, format | DT_CALCRECT);
    return {area.right, area.bottom};
}

void drawText(HDC context, std::u16string_view text, const RECT& area, UINT format) {
    RECT place = area;
    DrawTextW(context, text.data(), int(text.size()), &place, format);
}

void fill(HDC context, const RECT& area, COLORREF colour) {
    const HBRUSH brush = CreateSolidBrush(colour);
    FillRect(context, &area, brush);
    DeleteObject(brush);
}

void frame(HDC context, const RECT& area, COLORREF colour) {
    const HBRUSH brush = CreateSolidBrush(colour);
    FrameRect(context, &area, brush);
    DeleteObject(brush);
}

SIZE pictureSize(HANDLE picture) {
    if (const auto bitmap = surfaceOf(static_cast<HBITMAP>(picture)))
        return {bitmap->width, bitmap->height};
    const auto icon = findIcon(static_cast<HICON>(picture));
    return icon && icon->picture ? onThisScreen(SIZE{icon->picture->width, icon->picture->height})
                                 : SIZE{0, 0};
}

void drawPicture(HDC context, HANDLE picture, const RECT& area) {
    if (!surfaceOf(static_cast<HBITMAP>(picture))) {
        DrawIconEx(context, area.left, area.top, static_cast<HICON>(picture), width(area), height(area), 0,
                   nullptr, DI_NORMAL);
        return;
    }
    const SIZE size = pictureSize(picture);
    const HDC source = CreateCompatibleDC(context);
    const HGDIOBJ former = SelectObject(source, picture);
    StretchBlt(context, area.left, area.top, width(area), height(area), source, 0, 0, size.cx, size.cy,
               SRCCOPY);
    SelectObject(source, former);
    DeleteDC(source);
}

SIZE iconSize(HIMAGELIST images) {
    int wide = 0, high = 0;
    ImageList_GetIconSize(images, &wide, &high);
    return onThisScreen(SIZE{wide, high});
}

void drawCheckBox(HDC context, const RECT& place, bool ticked, bool enabled, bool highlighted) {
    RECT box = centred(place, {checkBoxSize(), checkBoxSize()});
    OffsetRect(&box, place.left - box.left, 0);
    if (highlighted && ticked)
        fill(context, inflated(box, 1, 1), GetSysColor(COLOR_WINDOW));
    DrawFrameControl(context, &box, DFC_BUTTON,
                     DFCS_BUTTONCHECK | (ticked ? DFCS_CHECKED : 0) | (enabled ? 0 : DFCS_INACTIVE));
}

ItemColours itemColours(Highlight highlight, bool enabled, ItemColours plain) {
    if (!enabled)
        return {GetSysColor(COLOR_GRAYTEXT),
                highlight == Highlight::Off ? plain.ground : GetSysColor(COLOR_3DFACE)};
    switch (highlight) {
    case Highlight::Focused:
        return {GetSysColor(COLOR_HIGHLIGHTTEXT), GetSysColor(COLOR_HIGHLIGHT)};
    case Highlight::Unfocused:
        return {GetSysColor(COLOR_BTNTEXT),
                mixed(GetSysColor(COLOR_3DFACE), GetSysColor(COLOR_3DSHADOW), 25)};
    case Highlight::Off:
        break;
    }
    return plain;
}

ItemColours windowColours() { return {GetSysColor(COLOR_WINDOWTEXT), GetSysColor(COLOR_WINDOW)}; }

} // namespace platform
