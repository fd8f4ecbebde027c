/*
 * Sorts a path into a FileKind and gives every kind a 16-pixel icon and a translated name. The
 * kind is found by asking the file system for a directory, then by the extension, and at last by
 * the right to execute. Its numeric value indexes both the table of pictures and the list of
 * names, so their order has to follow the enum. The icons are drawn from letters at the first
 * request and kept for later ones.
 */
#include "platform/dialogs/FileIcon.h"

#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Surface.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <iterator>
#include <utility>

#include <unistd.h>

namespace platform {
namespace {

constexpr int side = 16;

// One letter per pixel, see `pixels`.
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

// Opacity, red, green and blue.
constexpr std::pair<char, uint32_t> pixels[] = {
    {'y', 0xFFBE8C28}, {'Y', 0xFFFACD5F}, {'L', 0xFFFFDC82}, {'l', 0xFFFFECAF}, // a folder
    {'g', 0xFF737D8C}, {'s', 0xFFA0AAB9}, {'b', 0xFF2364B4}, {'c', 0xFF96CDF5},
    {'e', 0xFF559B50}, {'w', 0xFFFFFFFF},
};

// Looks the letter up in `pixels`; one without an entry there, such as '.', gets opacity 0.
uint32_t pixelOf(char letter) {
    for (const auto& [each, pixel] : pixels)
        if (each == letter)
            return pixel;
    return 0; // transparent
}

// Takes exactly 16 rows, and each row must have at least 16 letters because that many are read.
// For the letter 'w' the pixel written is 0xFFFFFFFF.
HICON draw(const char* const (&rows)[side]) {
    const auto icon = std::make_shared<Icon>();
    icon->shared = true;
    icon->picture = Surface::create(side, side, PixelFormat::Rgb32);
    for (int y = 0; y < side; ++y)
        std::transform(rows[y], rows[y] + side, reinterpret_cast<uint32_t*>(icon->picture->row(y)), pixelOf);
    return addIcon(icon);
}

} // namespace

HICON fileIcon(FileKind kind) {
    // The lambda runs once, at the first call, even when several threads call together. `made`
    // takes its length from `pictures`, so a new picture needs no other change here.
    static const auto icons = [] {
        std::array<HICON, std::size(pictures)> made;
        for (size_t i = 0; i < made.size(); ++i)
            made[i] = draw(pictures[i]);
        return made;
    }();
    return icons[size_t(kind)];
}

const char16_t* fileTypeName(FileKind kind) {
    // Folder and ParentFolder share a name but need an entry each, or the later kinds would shift:
    // Sheet is 2 and must find "File".
    const char16_t* const names[] = {tr(u"Folder"), tr(u"Folder"), tr(u"File"), tr(u"Picture"),
                                     tr(u"Program")};
    return names[size_t(kind)];
}

FileKind fileKindByName(std::u16string_view name) {
    const std::u16string extension = splitPath(name).extension;
    for (const char16_t* picture :
         {u".png", u".bmp", u".jpg", u".jpeg", u".tif", u".tiff", u".gif", u".webp"})
        if (sameText(extension, picture))
            return FileKind::Picture;
    // Also the result for a name without an extension.
    return FileKind::Sheet;
}

FileKind fileKind(std::u16string_view path) {
    const std::string native = nativePath(path);
    std::error_code failure;
    // With an error code this call doesn't throw; a missing path gives false and is then judged by
    // its name.
    if (std::filesystem::is_directory(native, failure))
        return FileKind::Folder;
    const FileKind kind = fileKindByName(path);
    // Only a sheet can turn into a program, so a picture with execute permission stays a picture.
    // `access` also fails for a missing file, which leaves it a sheet.
    return kind == FileKind::Sheet && access(native.c_str(), X_OK) == 0 ? FileKind::Program : kind;
}

} // namespace platform
