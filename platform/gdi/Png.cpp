// Reading and writing PNG files.
#include "platform/gdi/Surface.h"

#include <png.h>

#include <csetjmp>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <iterator>

namespace platform {

namespace {

// What one reading or writing shares with the library's callbacks. An error does a longjmp, so no object with
// a destructor may be created between the setjmp and the end of the work.
struct Work {
    // Set by setjmp in the function that owns this object and used by `fail`, so it is valid only
    // until that function returns.
    std::jmp_buf back;
    // Moves forward as `left` shrinks; `take` changes both together.
    const uint8_t* input = nullptr;
    size_t left = 0;
    std::vector<uint8_t> output;
    // The surface and the rows are allocated after the setjmp. As members of an object created
    // before it they are still released when an error jumps back.
    std::shared_ptr<Surface> surface;
    std::vector<uint8_t> wide; // rows of a byte per pixel
    // Set as the last step of the work. An error, or a surface that could not be created, leaves
    // it false, and the result is dropped.
    bool complete = false;
};

// The library requires that its error handler does not return, so this jumps back to the setjmp,
// which then yields 1 and skips the work.
[[noreturn]] void fail(png_structp png, png_const_charp) {
    std::longjmp(static_cast<Work*>(png_get_error_ptr(png))->back, 1);
}
// Warnings are dropped, so an image that causes nothing worse still loads.
void ignore(png_structp, png_const_charp) {}

void take(png_structp png, png_bytep bytes, size_t size) {
    auto& work = *static_cast<Work*>(png_get_io_ptr(png));
    // Checked before copying, so a file that ends early becomes an ordinary failure through `fail`
    // and nothing is read past the end of the input.
    if (size > work.left)
        png_error(png, "truncated");
    std::memcpy(bytes, work.input, size);
    work.input += size;
    work.left -= size;
}
void give(png_structp png, png_bytep bytes, size_t size) {
    auto& output = static_cast<Work*>(png_get_io_ptr(png))->output;
    output.insert(output.end(), bytes, bytes + size);
}

// Palettes of up to 16 colours and greys of up to 4 bits keep their colour table.
PixelFormat formatOf(png_structp png, png_infop info, bool keepDepth) {
    const int colour = png_get_color_type(png, info), depth = png_get_bit_depth(png, info);
    // Transparency, whether a channel or a tRNS chunk, needs a fourth byte per pixel, so it
    // overrules `keepDepth`.
    if (!keepDepth || (colour & PNG_COLOR_MASK_ALPHA) || png_get_valid(png, info, PNG_INFO_tRNS))
        return PixelFormat::Rgb32;
    png_colorp palette = nullptr;
    // True colour matches neither case below and keeps this count, which leads to Rgb24.
    int count = 256;
    if (colour == PNG_COLOR_TYPE_PALETTE)
        png_get_PLTE(png, info, &palette, &count);
    else if (colour == PNG_COLOR_TYPE_GRAY)
        count = 1 << depth;
    // A palette of 12 colours gives Indexed4 even when the file stores 8 bits per pixel, and one
    // of 17 gives Rgb24. Greys of 2 bits count as 4 colours, those of 8 bits as 256.
    return depth == 1 ? PixelFormat::Mono : count <= 16 ? PixelFormat::Indexed4 : PixelFormat::Rgb24;
}

// Fills the whole colour table of the surface, which may have more entries than the file has
// colours; the rest become black.
void takeColours(png_structp png, png_infop info, Surface& surface) {
    png_colorp palette = nullptr;
    int count = 0;
    const bool grey = png_get_PLTE(png, info, &palette, &count) != PNG_INFO_PLTE;
    if (grey)
        count = 1 << png_get_bit_depth(png, info);
    for (int i = 0; i < int(surface.colours.size()); ++i) {
        // Spreads the greys evenly from black to white: with 2 bits `count` is 4 and the levels
        // are 0, 85, 170 and 255.
        const int level = grey && i < count ? i * 255 / (count - 1) : 0;
        surface.colours[size_t(i)] = grey || i >= count
                                         ? RGB(level, level, level)
                                         : RGB(palette[i].red, palette[i].green, palette[i].blue);
    }
}

// Has the rows delivered as the surface stores them; but for Indexed4 a byte per pixel.
void transform(png_structp png, PixelFormat format) {
    // Mono rows already have eight pixels to a byte and pass unchanged. Packing, despite its name,
    // spreads smaller pixels to a byte each, which `joinPairs` then needs.
    if (hasColourTable(format)) {
        if (format == PixelFormat::Indexed4)
            png_set_packing(png);
        return;
    }
    // Palettes, small greys and tRNS become full channels of 8 bits or more, 16-bit channels are
    // cut to 8, and greys are tripled, so that each kind of file ends as blue, green, red.
    png_set_expand(png);
    png_set_strip_16(png);
    png_set_gray_to_rgb(png);
    png_set_bgr(png);
    // Adds an opaque fourth byte where the image has no alpha of its own.
    if (format == PixelFormat::Rgb32)
        png_set_filler(png, 0xFF, PNG_FILLER_AFTER);
}

// The left pixel of each pair goes into the high four bits. Pixels 3, 10, 5 become the bytes 0x3A
// and 0x50: with an odd width the last low half is 0.
void joinPairs(const uint8_t* pixels, uint8_t* row, int width) {
    for (int x = 0; x < width; x += 2)
        row[x / 2] = uint8_t(pixels[x] << 4 | (x + 1 < width ? pixels[x + 1] & 15 : 0));
}

} // namespace

// Returns null on any error, even one after the last row, so a caller never gets a partly read
// image.
std::shared_ptr<Surface> loadPng(const uint8_t* data, size_t size, bool keepDepth) {
    Work work;
    work.input = data;
    work.left = size;
    png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, &work, fail, ignore);
    png_infop info = png ? png_create_info_struct(png) : nullptr;
    if (info && setjmp(work.back) == 0) {
        png_set_read_fn(png, &work, take);
        // A wrong checksum is an error in optional chunks too, not just in those that carry the
        // image.
        png_set_crc_action(png, PNG_CRC_ERROR_QUIT, PNG_CRC_ERROR_QUIT);
        png_read_info(png, info);
        const int width = int(png_get_image_width(png, info)), height = int(png_get_image_height(png, info));
        const PixelFormat format = formatOf(png, info, keepDepth);
        if ((work.surface = Surface::create(width, height, format))) {
            Surface* const surface = work.surface.get();
            if (hasColourTable(format))
                takeColours(png, info, *surface);
            // The transformations and the interlace handling must be set before
            // png_read_update_info, as the row size asked for next depends on them.
            transform(png, format);
            const int passes = png_set_interlace_handling(png);
            png_read_update_info(png, info);
            const size_t rowBytes = png_get_rowbytes(png, info);
            // Interlaced rows are completed over several passes, so each keeps its place until the end.
            if (format == PixelFormat::Indexed4)
                work.wide.resize(rowBytes * size_t(height));
            // There is one pass unless the file is interlaced. Later passes add pixels to what the
            // row already holds, so each pass must get the same memory for the same row.
            for (int pass = 0; pass < passes; ++pass)
                for (int y = 0; y < height; ++y)
                    png_read_row(
                        png, work.wide.empty() ? surface->row(y) : work.wide.data() + rowBytes * size_t(y),
                        nullptr);
            // Reads the chunks after the image as well, so a file cut off there also fails.
            png_read_end(png, nullptr);
            for (int y = 0; y < height && !work.wide.empty(); ++y)
                joinPairs(work.wide.data() + rowBytes * size_t(y), surface->row(y), width);
            work.complete = true;
        }
    }
    // Reached on success and after a jump alike, and copes with structures that were never
    // created.
    png_destroy_read_struct(&png, &info, nullptr);
    return work.complete ? work.surface : nullptr;
}

// A file that can't be opened gives no bytes, so the first `take` fails and the result is null.
std::shared_ptr<Surface> loadPng(const std::string& path, bool keepDepth) {
    std::ifstream file(path, std::ios::binary);
    const std::vector<char> data{std::istreambuf_iterator<char>(file), {}};
    return loadPng(reinterpret_cast<const uint8_t*>(data.data()), data.size(), keepDepth);
}

// Returns an empty vector on failure. The palette is built before the setjmp because it has a
// destructor.
std::vector<uint8_t> encodePng(const Surface& surface) {
    Work work;
    std::vector<png_color> palette;
    for (COLORREF colour : surface.colours)
        palette.push_back({GetRValue(colour), GetGValue(colour), GetBValue(colour)});
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, &work, fail, ignore);
    png_infop info = png ? png_create_info_struct(png) : nullptr;
    if (info && setjmp(work.back) == 0) {
        png_set_write_fn(png, &work, give, nullptr);
        png_set_compression_level(png, 4);
        const bool indexed = hasColourTable(surface.format);
        // For formats with a colour table the value of the format is also its number of bits per
        // pixel, so the surface's rows can be written as they are.
        png_set_IHDR(png, info, png_uint_32(surface.width), png_uint_32(surface.height),
                     indexed ? int(surface.format) : 8, indexed ? PNG_COLOR_TYPE_PALETTE : PNG_COLOR_TYPE_RGB,
                     PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
        if (indexed)
            png_set_PLTE(png, info, palette.data(), int(palette.size()));
        png_write_info(png, info);
        // When writing, this drops the fourth byte of each pixel, so opacity is not saved. It has
        // to follow png_write_info, which has already described the file as three channels.
        if (surface.format == PixelFormat::Rgb32)
            png_set_filler(png, 0, PNG_FILLER_AFTER);
        if (!indexed)
            png_set_bgr(png);
        for (int y = 0; y < surface.height; ++y)
            png_write_row(png, surface.row(y));
        png_write_end(png, nullptr);
        work.complete = true;
    }
    png_destroy_write_struct(&png, &info);
    if (!work.complete)
        work.output.clear();
    // A member is not moved by a plain return; without std::move the whole file would be copied.
    return std::move(work.output);
}

bool savePng(const Surface& surface, const std::string& path) {
    const std::vector<uint8_t> bytes = encodePng(surface);
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
    // Written bytes may still wait in the stream's buffer, so only the flush shows whether they
    // could be stored.
    return !bytes.empty() && bool(file.flush());
}

} // namespace platform
