/*
 * Makes the stock objects once and gives out their handles by index. The first call of stockObject
 * runs make() for the indexes from 0 to stockBitmap, marks what comes back as stock and registers
 * it. Later calls only read the finished array.
 */
#include "platform/gdi/Stock.h"

#include "platform/core/Machine.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Draw.h"
#include "platform/gdi/Font.h"
#include "platform/gdi/Surface.h"

#include <algorithm>
#include <array>

namespace platform {

namespace {

std::shared_ptr<DrawingObject> brush(UINT style, COLORREF colour) {
    auto object = std::make_shared<Brush>();
    object->style = style;
    object->colour = colour;
    return object;
}
std::shared_ptr<DrawingObject> pen(UINT style, COLORREF colour) {
    auto object = std::make_shared<Pen>();
    object->style = style;
    object->colour = colour;
    return object;
}
// All stock fonts have the size of a dialog's text, so that text drawn without choosing a font looks right
// too.
std::shared_ptr<DrawingObject> font(std::u16string_view face, BYTE pitchAndFamily) {
    auto object = std::make_shared<Font>();
    // A negative height asks for the size of the letters themselves, without the space above them
    // that a cell includes. It is worked out once, when the stock is made.
    object->description.lfHeight = -onThisScreen(11);
    object->description.lfWeight = FW_NORMAL;
    object->description.lfPitchAndFamily = pitchAndFamily;
    // The longest name used here has 13 characters; lfFaceName has room for 32.
    std::copy(face.begin(), face.end(), object->description.lfFaceName);
    return object;
}

// Null for an index without a case, such as DEFAULT_PALETTE; its place in the array then stays
// null.
std::shared_ptr<DrawingObject> make(int index) {
    switch (index) {
    case WHITE_BRUSH:
        return brush(BS_SOLID, RGB(255, 255, 255));
    case LTGRAY_BRUSH:
        return brush(BS_SOLID, RGB(192, 192, 192));
    case GRAY_BRUSH:
        return brush(BS_SOLID, RGB(128, 128, 128));
    case DKGRAY_BRUSH:
        return brush(BS_SOLID, RGB(64, 64, 64));
    case BLACK_BRUSH:
        return brush(BS_SOLID, RGB(0, 0, 0));
    // Still a real object, so that it can be selected like the others to fill nothing.
    case NULL_BRUSH:
        return brush(BS_NULL, 0);
    case WHITE_PEN:
        return pen(PS_SOLID, RGB(255, 255, 255));
    case BLACK_PEN:
        return pen(PS_SOLID, RGB(0, 0, 0));
    case NULL_PEN:
        return pen(PS_NULL, 0);
    // These indexes share a description, but each gets an object and a handle of its own.
    case OEM_FIXED_FONT:
    case ANSI_FIXED_FONT:
    case SYSTEM_FIXED_FONT:
        return font(u"Courier New", FIXED_PITCH | FF_MODERN);
    case ANSI_VAR_FONT:
    case DEVICE_DEFAULT_FONT:
    case SYSTEM_FONT:
        return font(u"MS Sans Serif", VARIABLE_PITCH | FF_SWISS);
    case DEFAULT_GUI_FONT:
        return font(u"MS Shell Dlg", VARIABLE_PITCH | FF_SWISS);
    case stockBitmap: {
        auto object = std::make_shared<Bitmap>();
        // One pixel is well within the limits of Surface::create, so the surface exists for the
        // next line.
        object->surface = Surface::create(1, 1, PixelFormat::Mono);
        object->surface->usesContextColours = true;
        return object;
    }
    }
    return nullptr;
}

} // namespace

HGDIOBJ stockObject(int index) {
    // C++ runs the initialiser of a local static once, even if several threads arrive together.
    // The array has stockBitmap + 1 = 22 places, so stockBitmap must remain the highest index.
    static const auto handles = [] {
        std::array<HGDIOBJ, stockBitmap + 1> all{};
        for (int i = 0; i < int(all.size()); ++i)
            if (auto object = make(i)) {
                // Set before the object is moved into the table, so that no handle to an unmarked
                // one exists.
                object->stock = true;
                all[size_t(i)] = addObject(std::move(object));
            }
        return all;
    }();
    // Negative indexes must be caught before the cast to size_t.
    return index >= 0 && index < int(handles.size()) ? handles[size_t(index)] : nullptr;
}

} // namespace platform
