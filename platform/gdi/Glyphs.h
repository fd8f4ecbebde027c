// The glyphs of one font at one size, rendered once and cached. For this folder only.
#pragma once

#include "platform/gdi/Font.h"
#include "platform/gdi/TextFrame.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <array>
#include <memory>
#include <mutex>
#include <string>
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

// What FreeType has rendered into the slot.
Glyph glyphOf(FT_GlyphSlot slot);
class Painter;
// `pen` is the letter's place on the base line, in the frame's coordinates.
void drawGlyph(Painter& painter, const Glyph& glyph, const TextFrame& frame, POINT pen, COLORREF colour);

std::u16string_view faceOf(const LOGFONTW& description);
// The installed family for a face name; FF_x decides where the name doesn't.
std::string familyOf(std::u16string_view face, int pitchAndFamily);
int genericFamilyOf(std::u16string_view face); // FF_x of a known face name

// The installed font for a family and style, and the fallback fonts for the letters that it lacks.
class FaceSet {
public:
    FaceSet(std::string family, bool bold, bool italic);
    ~FaceSet();
    FaceSet(const FaceSet&) = delete;
    FaceSet& operator=(const FaceSet&) = delete;

    FT_Face own() const { return faces.empty() ? nullptr : faces.front(); } // null: no font is installed
    // The face that has the character. If no installed one does, the font's own face, which draws its
    // missing-glyph sign.
    FT_Face with(char32_t character);
    // Of the own face, in its design units.
    int above() const;
    int below() const;

private:
    const std::string family;
    const bool bold, italic;
    std::vector<FT_Face> faces;
};

class Typeface {
public:
    // Fonts that look the same share one typeface.
    static std::shared_ptr<Typeface> find(const LOGFONTW& description);
    Typeface(const std::string& family, int height, int width, bool bold, bool italic);

    const Glyph& glyph(char32_t character);
    // Fills in the advance of each UTF-16 unit (0 for a trailing surrogate) and returns their sum.
    int measure(std::u16string_view text, int* advances = nullptr);

    int ascent = 0;
    int descent = 0;
    int emHeight = 0;
    int averageWidth = 0;
    int maximumWidth = 0;
    bool fixedPitch = false;

private:
    Glyph draw(char32_t character);

    FaceSet faces;
    int emWidth = 0;
    std::array<std::unique_ptr<Glyph>, 0x250> common;
    std::unordered_map<char32_t, Glyph> others;
};

// Held while letters are drawn or measured: contexts of several threads share them.
std::unique_lock<std::recursive_mutex> lockGlyphs();

// Returns the character at `index`, and advances `index` past it.
char32_t nextCharacter(std::u16string_view text, size_t& index);

} // namespace platform
