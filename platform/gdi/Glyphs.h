// The letters of one font at one size, drawn once and kept. For the files of this folder.
#pragma once

#include "platform/gdi/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <array>
#include <memory>
#include <mutex>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace platform {

struct Glyph {
    int advance = 0;
    int left = 0; // of the picture, from the place of the letter
    int top = 0;  // above the base line
    int width = 0;
    int height = 0;
    std::vector<uint8_t> opacity;
};

class FontLibrary;

class Typeface {
public:
    // The same for all fonts that look the same.
    static std::shared_ptr<Typeface> find(const LOGFONTW& description);
    Typeface(std::shared_ptr<FontLibrary> library, const char* family, int height, bool bold, bool italic);
    ~Typeface();
    Typeface(const Typeface&) = delete;
    Typeface& operator=(const Typeface&) = delete;

    const Glyph& glyph(char32_t character);
    // Advances by 16-bit unit, the second half of a pair having none; answers their sum.
    int measure(std::u16string_view text, int* advances = nullptr);

    int ascent = 0;
    int descent = 0;
    int emHeight = 0;
    int averageWidth = 0;
    int maximumWidth = 0;
    bool fixedPitch = false;

private:
    Glyph draw(char32_t character);
    FT_Face faceWith(char32_t character);

    const std::shared_ptr<FontLibrary> library;
    const std::string family;
    const bool bold, italic;
    std::vector<FT_Face> faces; // the font's own, then those that stood in for missing letters
    std::array<std::unique_ptr<Glyph>, 0x250> common;
    std::unordered_map<char32_t, Glyph> others;
};

// Held while letters are drawn or measured: contexts of several threads share them.
std::unique_lock<std::recursive_mutex> lockGlyphs();

// The character at `index`, which moves behind it.
char32_t nextCharacter(std::u16string_view text, size_t& index);

} // namespace platform
