// What resources hold in a compiled file: dialogs, menus, accelerators, tool bars and pictures in parsed
// form, ready to be used. The compiler writes them, all other code only reads them.
#pragma once

#include "platform/core/Types.h"

#include <cstddef>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace platform {

struct DialogItem {
    uint32_t id = 0;
    uint32_t style = 0;
    uint32_t exStyle = 0;
    uint32_t helpId = 0;
    int16_t x = 0, y = 0, width = 0, height = 0; // in dialog units
    std::u16string className;
    std::u16string text;
    uint16_t image = 0; // the resource a picture control shows, instead of a text
};

struct DialogTemplate {
    uint32_t style = 0;
    uint32_t exStyle = 0;
    uint32_t helpId = 0;
    int16_t x = 0, y = 0, width = 0, height = 0;
    std::u16string className; // empty: the dialog class
    std::u16string title;
    std::u16string fontFace;
    uint16_t fontSize = 0; // in points; 0: the system's dialog font
    uint16_t fontWeight = 0;
    uint8_t fontItalic = 0;
    std::vector<DialogItem> items; // in the order of creation
};

struct MenuItemTemplate {
    uint32_t id = 0;
    uint32_t type = 0;  // MFT_
    uint32_t state = 0; // MFS_
    uint32_t helpId = 0;
    uint8_t popup = 0; // has a menu of its own, be it empty
    std::u16string text;
    std::vector<MenuItemTemplate> items;
};

struct MenuTemplate {
    uint32_t helpId = 0;
    std::vector<MenuItemTemplate> items;
};

struct AcceleratorKey {
    uint8_t flags = 0; // FVIRTKEY, FSHIFT, FCONTROL, FALT
    uint16_t key = 0;
    uint16_t command = 0;
};
struct AcceleratorTemplate {
    std::vector<AcceleratorKey> keys;
};

struct ToolBarTemplate {
    uint16_t width = 0, height = 0; // of a button's picture
    std::vector<uint16_t> commands; // 0 is a separator
};

// Bitmaps, cursors and icons. The depth is that of the source: 1, 4, 24 or 32 bits.
struct ImageTemplate {
    uint16_t width = 0, height = 0;
    uint8_t bits = 32;
    uint8_t hasAlpha = 0;          // the fourth byte of a 32-bit pixel is its opacity
    uint16_t hotX = 0, hotY = 0;   // of a cursor
    std::vector<uint32_t> colours; // COLORREF; 2 with 1 bit, 16 with 4 bits
    // Top row first, each padded to 4 bytes. The highest bits are the left pixel; colours lie as blue, green,
    // red.
    std::vector<uint8_t> pixels;
    size_t stride() const { return (size_t(width) * bits + 31) / 32 * 4; }
};

// Nothing when the bytes are damaged. T is one of the templates above.
template <class T>
std::optional<T> readTemplate(std::span<const std::byte> bytes);
template <class T>
std::vector<std::byte> writeTemplate(const T& value);

} // namespace platform
