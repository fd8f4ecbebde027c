#include "platform/user/FileIcon.h"

#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/gdi/Bitmap.h"

#include <array>
#include <filesystem>
#include <iterator>

#include <unistd.h>

namespace platform {
namespace {

constexpr int side = 16;

// One letter a pixel, see `colourOf`.
constexpr const char* pictures[][side] = {
    {"................", //
     "................", //
     ".yyyyyy.........", //
     "yYYYYYYy........", //
     "yYYYYYYYyyyyyyy.", //
     "yYYYYYYYYYYYYYYy", //
     "ylllllllllllllly", //
     "yLLLLLLLLLLLLLLy", //
     "yLLLLLLLLLLLLLLy", //
     "yLLLLLLLLLLLLLLy", //
     "yLLLLLLLLLLLLLLy", //
     "yLLLLLLLLLLLLLLy", //
     "yLLLLLLLLLLLLLLy", //
     ".yyyyyyyyyyyyyy.", //
     "................", //
     "................"},
    {"................", //
     "................", //
     ".yyyyyy.........", //
     "yYYYYYYy........", //
     "yYYYYYYYyyyyyyy.", //
     "yYYYYYYYYYYYYYYy", //
     "yllllllbblllllly", //
     "yLLLLLbbbbLLLLLy", //
     "yLLLLbbbbbbLLLLy", //
     "yLLLLLLbbLLLLLLy", //
     "yLLLLLLbbLLLLLLy", //
     "yLLLLLLbbLLLLLLy", //
     "yLLLLLLLLLLLLLLy", //
     ".yyyyyyyyyyyyyy.", //
     "................", //
     "................"},
    {"..gggggggggg....", //
     "..gwwwwwwwwgg...", //
     "..gwwwwwwwwgwg..", //
     "..gwwwwwwwwgggg.", //
     "..gwwwwwwwwwwwg.", //
     "..gwsssssswwwwg.", //
     "..gwwwwwwwwwwwg.", //
     "..gwssssssssswg.", //
     "..gwwwwwwwwwwwg.", //
     "..gwssssssssswg.", //
     "..gwwwwwwwwwwwg.", //
     "..gwsssssssswwg.", //
     "..gwwwwwwwwwwwg.", //
     "..gwwwwwwwwwwwg.", //
     "..ggggggggggggg.", //
     "................"},
    {"................", //
     ".gggggggggggggg.", //
     ".gwwwwwwwwwwwwg.", //
     ".gwccccccccccwg.", //
     ".gwcccccccYYcwg.", //
     ".gwcccccccYYcwg.", //
     ".gwccccccccccwg.", //
     ".gwcccecccccewg.", //
     ".gwcceeecceeewg.", //
     ".gwceeeeeeeeewg.", //
     ".gweeeeeeeeeewg.", //
     ".gweeeeeeeeeewg.", //
     ".gwwwwwwwwwwwwg.", //
     ".gggggggggggggg.", //
     "................", //
     "................"},
    {"................", //
     ".gggggggggggggg.", //
     ".gbbbbbbbbbbbbg.", //
     ".gbbbbbbbwbwbbg.", //
     ".gggggggggggggg.", //
     ".gwwwwwwwwwwwwg.", //
     ".gwswwwwwwwwwwg.", //
     ".gwwswwwwwwwwwg.", //
     ".gwwwswwwwwwwwg.", //
     ".gwwswwwwwwwwwg.", //
     ".gwswwwssssswwg.", //
     ".gwwwwwwwwwwwwg.", //
     ".gwwwwwwwwwwwwg.", //
     ".gggggggggggggg.", //
     "................", //
     "................"},
};

COLORREF colourOf(char letter) {
    switch (letter) {
    case 'y': // a folder's edge, back, front and its light
        return RGB(190, 140, 40);
    case 'Y':
        return RGB(250, 205, 95);
    case 'L':
        return RGB(255, 220, 130);
    case 'l':
        return RGB(255, 236, 175);
    case 'g':
        return RGB(115, 125, 140);
    case 's':
        return RGB(160, 170, 185);
    case 'b':
        return RGB(35, 100, 180);
    case 'c':
        return RGB(150, 205, 245);
    case 'e':
        return RGB(85, 155, 80);
    default:
        return RGB(255, 255, 255);
    }
}

HICON draw(const char* const (&rows)[side]) {
    const auto icon = std::make_shared<Icon>();
    icon->shared = true;
    icon->picture = Surface::create(side, side, PixelFormat::Rgb32);
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            uint8_t* const pixel = icon->picture->row(y) + 4 * x;
            const bool solid = rows[y][x] != '.';
            const COLORREF colour = solid ? colourOf(rows[y][x]) : 0;
            pixel[0] = GetBValue(colour);
            pixel[1] = GetGValue(colour);
            pixel[2] = GetRValue(colour);
            pixel[3] = solid ? 255 : 0;
        }
    return addIcon(icon);
}

} // namespace

HICON fileIcon(FileKind kind) {
    static const auto icons = [] {
        std::array<HICON, std::size(pictures)> made;
        for (size_t i = 0; i < made.size(); ++i)
            made[i] = draw(pictures[i]);
        return made;
    }();
    return icons[size_t(kind)];
}

const char16_t* fileTypeName(FileKind kind) {
    constexpr const char16_t* names[] = {u"Folder", u"Folder", u"File", u"Picture", u"Program"};
    return names[size_t(kind)];
}

FileKind fileKindByName(std::u16string_view name) {
    const std::u16string extension = splitPath(name).extension;
    for (const char16_t* picture :
         {u".png", u".bmp", u".jpg", u".jpeg", u".tif", u".tiff", u".gif", u".webp"})
        if (sameText(extension, picture))
            return FileKind::Picture;
    return FileKind::Sheet;
}

FileKind fileKind(std::u16string_view path) {
    const std::string native = nativePath(path);
    std::error_code failure;
    if (std::filesystem::is_directory(native, failure))
        return FileKind::Folder;
    const FileKind kind = fileKindByName(path);
    return kind == FileKind::Sheet && access(native.c_str(), X_OK) == 0 ? FileKind::Program : kind;
}

} // namespace platform
