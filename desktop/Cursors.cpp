/*
 * Shows the platform's cursors through SDL. Show does nothing when the wanted cursor is already
 * up; otherwise it looks up the icon and makes the SDL cursor at its first use, keeping it for
 * later. An icon with a picture becomes a colour cursor in the screen's scale, and one without
 * becomes the desktop's own cursor of the same kind. SharePixels lends a picture's memory to SDL
 * without copying it.
 */
#include "desktop/Cursors.h"

#include "platform/core/Machine.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Surface.h"
#include "platform/user/Input.h"

#include <utility>

namespace desktop {

namespace {

SDL_SystemCursor systemCursor(int id) {
    const std::pair<LPCWSTR, SDL_SystemCursor> same[] = {{IDC_IBEAM, SDL_SYSTEM_CURSOR_IBEAM},
                                                         {IDC_WAIT, SDL_SYSTEM_CURSOR_WAIT},
                                                         {IDC_CROSS, SDL_SYSTEM_CURSOR_CROSSHAIR},
                                                         {IDC_SIZENWSE, SDL_SYSTEM_CURSOR_SIZENWSE},
                                                         {IDC_SIZENESW, SDL_SYSTEM_CURSOR_SIZENESW},
                                                         {IDC_SIZEWE, SDL_SYSTEM_CURSOR_SIZEWE},
                                                         {IDC_SIZENS, SDL_SYSTEM_CURSOR_SIZENS},
                                                         {IDC_SIZEALL, SDL_SYSTEM_CURSOR_SIZEALL},
                                                         {IDC_NO, SDL_SYSTEM_CURSOR_NO},
                                                         {IDC_HAND, SDL_SYSTEM_CURSOR_HAND},
                                                         {IDC_APPSTARTING, SDL_SYSTEM_CURSOR_WAITARROW}};
    for (const auto& [name, cursor] : same)
        if (name == MAKEINTRESOURCE(id))
            return cursor;
    return SDL_SYSTEM_CURSOR_ARROW;
}

SDL_Cursor* makeCursor(const platform::Icon& icon) {
    if (!icon.picture)
        return SDL_CreateSystemCursor(systemCursor(icon.resourceId));
    const auto picture = platform::resized(
        *icon.picture, platform::onThisScreen(SIZE{icon.picture->width, icon.picture->height}));
    // The hot spot is scaled like the picture, or clicks would land beside the tip. SDL makes its
    // own copy of the pixels, so both the surface and the resized picture may go afterwards.
    return SDL_CreateColorCursor(SharePixels(*picture, SDL_PIXELFORMAT_ARGB8888).get(),
                                 platform::onThisScreen(icon.hotSpot.x),
                                 platform::onThisScreen(icon.hotSpot.y));
}

} // namespace

SharedPixels SharePixels(platform::Surface& picture, uint32_t format) {
    // In a bottom-up picture the next row lies before the current one in memory, so SDL steps
    // backwards. The picture has to outlive the surface.
    const int pitch = picture.bottomUp ? -int(picture.stride()) : int(picture.stride());
    return {
        SDL_CreateRGBSurfaceWithFormatFrom(picture.row(0), picture.width, picture.height, 32, pitch, format),
        SDL_FreeSurface};
}

void Cursors::Show(HCURSOR wanted) {
    if (std::exchange(shown, wanted) == wanted)
        return;
    const auto icon = platform::findIcon(wanted);
    SDL_ShowCursor(icon ? SDL_ENABLE : SDL_DISABLE);
    if (!icon)
        return;
    // A reference into the map: a new entry starts as null, and the cursor made below is stored
    // through it.
    SDL_Cursor*& cursor = made[wanted];
    if (!cursor)
        cursor = makeCursor(*icon);
    SDL_SetCursor(cursor);
}

} // namespace desktop
