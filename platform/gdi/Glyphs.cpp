#include "platform/gdi/Glyphs.h"

#include "platform/core/Text.h"

#include <fontconfig/fontconfig.h>
#include FT_MODULE_H
#include FT_TRUETYPE_TABLES_H

#include <algorithm>
#include <cstdlib>
#include <map>
#include <tuple>

namespace platform {

namespace {

// Names that programs ask for, and the installed family that stands in. Anything else is looked for by its
// own name.
constexpr const char* sans = "Liberation Sans";
constexpr const char* serif = "Liberation Serif";
constexpr const char* mono = "Liberation Mono";
constexpr std::pair<std::u16string_view, const char*> knownFaces[] = {
    {u"Arial", sans},     {u"Courier", mono},          {u"Courier New", mono},
    {u"Fixedsys", mono},  {u"Helvetica", sans},        {u"MS Sans Serif", sans},
    {u"MS Serif", serif}, {u"MS Shell Dlg", sans},     {u"MS Shell Dlg 2", sans},
    {u"System", sans},    {u"Tahoma", sans},           {u"Terminal", mono},
    {u"Times", serif},    {u"Times New Roman", serif}, {u"Verdana", "DejaVu Sans"},
};

std::u16string_view faceOf(const LOGFONTW& description) {
    const WCHAR* const name = description.lfFaceName;
    return {name, size_t(std::find(name, name + LF_FACESIZE, 0) - name)};
}

std::string familyOf(const LOGFONTW& description) {
    const std::u16string_view face = faceOf(description);
    for (const auto& [name, family] : knownFaces)
        if (sameText(name, face))
            return family;
    if (!face.empty() && std::all_of(face.begin(), face.end(), [](char16_t unit) { return unit < 0x80; }))
        return std::string(face.begin(), face.end());
    const int style = description.lfPitchAndFamily & 0xF0;
    return style == FF_ROMAN ? serif : style == FF_MODERN ? mono : sans;
}

} // namespace

class FontLibrary {
public:
    FontLibrary() {
        FcInit();
        FT_Init_FreeType(&freetype);
        // This version of the interpreter fits stems to whole pixels in both directions: crisp at small
        // sizes.
        FT_UInt version = 35;
        FT_Property_Set(freetype, "truetype", "interpreter-version", &version);
    }
    ~FontLibrary() {
        FT_Done_FreeType(freetype);
        FcFini();
    }

    // The installed font that comes nearest, and has the character if one is given.
    FT_Face open(const std::string& family, bool bold, bool italic, char32_t character = 0) {
        FcPattern* pattern = FcPatternCreate();
        FcPatternAddString(pattern, FC_FAMILY, reinterpret_cast<const FcChar8*>(family.c_str()));
        FcPatternAddInteger(pattern, FC_WEIGHT, bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
        FcPatternAddInteger(pattern, FC_SLANT, italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
        FcPatternAddBool(pattern, FC_SCALABLE, FcTrue);
        if (character) {
            FcCharSet* wanted = FcCharSetCreate();
            FcCharSetAddChar(wanted, character);
            FcPatternAddCharSet(pattern, FC_CHARSET, wanted);
            FcCharSetDestroy(wanted);
        }
        FcConfigSubstitute(nullptr, pattern, FcMatchPattern);
        FcDefaultSubstitute(pattern);
        FcResult result;
        FcPattern* match = FcFontMatch(nullptr, pattern, &result);
        FcChar8* file = nullptr;
        int index = 0;
        FT_Face face = nullptr;
        if (match && FcPatternGetString(match, FC_FILE, 0, &file) == FcResultMatch) {
            FcPatternGetInteger(match, FC_INDEX, 0, &index);
            if (FT_New_Face(freetype, reinterpret_cast<const char*>(file), index, &face) != 0)
                face = nullptr;
        }
        if (match)
            FcPatternDestroy(match);
        FcPatternDestroy(pattern);
        return face;
    }

private:
    FT_Library freetype = nullptr;
};

std::unique_lock<std::recursive_mutex> lockGlyphs() {
    static std::recursive_mutex mutex;
    return std::unique_lock(mutex);
}

char32_t nextCharacter(std::u16string_view text, size_t& index) {
    const char16_t first = text[index++];
    if (first >= 0xD800 && first < 0xDC00 && index < text.size() && text[index] >= 0xDC00 &&
        text[index] < 0xE000)
        return 0x10000 + (char32_t(first - 0xD800) << 10) + char32_t(text[index++] - 0xDC00);
    return first;
}

std::shared_ptr<Typeface> Typeface::find(const LOGFONTW& description) {
    const auto lock = lockGlyphs();
    // Letters outlive this table where a font still holds them, and the library outlives the letters.
    static const auto library = std::make_shared<FontLibrary>();
    static std::map<std::tuple<std::string, int, bool, bool>, std::shared_ptr<Typeface>> known;
    const std::string family = familyOf(description);
    int height = description.lfHeight ? std::clamp<int>(description.lfHeight, -2000, 2000) : -12;
    // Programs ask this one for less than they want: it is a bitmap font, and has nothing smaller.
    constexpr int smallestLine = 13;
    if (height > 0 && height < smallestLine && sameText(faceOf(description), u"MS Sans Serif"))
        height = smallestLine;
    const bool bold = description.lfWeight >= FW_SEMIBOLD, italic = description.lfItalic != 0;
    auto& typeface = known[{family, height, bold, italic}];
    if (!typeface)
        typeface = std::make_shared<Typeface>(library, family.c_str(), height, bold, italic);
    return typeface;
}

Typeface::Typeface(std::shared_ptr<FontLibrary> source, const char* family, int height, bool bold,
                   bool italic)
    : library(std::move(source)), family(family), bold(bold), italic(italic) {
    const FT_Face face = library->open(family, bold, italic);
    emHeight = std::abs(height);
    if (!face) {
        ascent = emHeight;
        return;
    }
    faces.push_back(face);
    const auto* table = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2));
    const int above = table ? table->usWinAscent : face->ascender,
              below = table ? table->usWinDescent : -face->descender;
    if (height > 0)
        emHeight = std::max(1, MulDiv(height, face->units_per_EM, above + below));
    FT_Set_Pixel_Sizes(face, 0, FT_UInt(emHeight));
    ascent = MulDiv(above, emHeight, face->units_per_EM);
    descent = (below * emHeight + face->units_per_EM - 1) / face->units_per_EM;
    // Fitted to pixels, a ring on a capital may need the row that nothing uses below.
    const int whole = ascent + descent, tail = glyph('|').height - glyph('|').top;
    ascent = std::max(ascent, std::min(glyph(u'\u00C5').top, whole - tail));
    descent = whole - ascent;
    averageWidth = table ? MulDiv(table->xAvgCharWidth, emHeight, face->units_per_EM) : emHeight / 2;
    maximumWidth = MulDiv(face->max_advance_width, emHeight, face->units_per_EM);
    fixedPitch = FT_IS_FIXED_WIDTH(face);
}

Typeface::~Typeface() {
    for (FT_Face face : faces)
        FT_Done_Face(face);
}

const Glyph& Typeface::glyph(char32_t character) {
    if (character < common.size()) {
        auto& kept = common[character];
        if (!kept)
            kept = std::make_unique<Glyph>(draw(character));
        return *kept;
    }
    const auto found = others.find(character);
    return found != others.end() ? found->second : others.emplace(character, draw(character)).first->second;
}

int Typeface::measure(std::u16string_view text, int* advances) {
    int sum = 0;
    for (size_t index = 0; index < text.size();) {
        const size_t first = index;
        const int advance = glyph(nextCharacter(text, index)).advance;
        sum += advance;
        if (advances) {
            std::fill(advances + first, advances + index, 0);
            advances[first] = advance;
        }
    }
    return sum;
}

FT_Face Typeface::faceWith(char32_t character) {
    for (FT_Face face : faces)
        if (FT_Get_Char_Index(face, character))
            return face;
    const FT_Face other = library->open(family, bold, italic, character);
    if (!other)
        return faces.front();
    if (!FT_Get_Char_Index(other, character)) {
        FT_Done_Face(other);
        return faces.front(); // which draws its sign for a missing letter
    }
    FT_Set_Pixel_Sizes(other, 0, FT_UInt(emHeight));
    faces.push_back(other);
    return other;
}

Glyph Typeface::draw(char32_t character) {
    Glyph glyph;
    if (character < 0x20 || faces.empty())
        return glyph;
    const FT_Face face = faceWith(character);
    if (FT_Load_Char(face, character, FT_LOAD_RENDER | FT_LOAD_TARGET_NORMAL) != 0)
        return glyph;
    const FT_GlyphSlot slot = face->glyph;
    const FT_Bitmap& bitmap = slot->bitmap;
    glyph.advance = int((slot->advance.x + 32) >> 6);
    glyph.left = slot->bitmap_left;
    glyph.top = slot->bitmap_top;
    if (bitmap.pixel_mode != FT_PIXEL_MODE_GRAY)
        return glyph;
    glyph.width = int(bitmap.width);
    glyph.height = int(bitmap.rows);
    for (int y = 0; y < glyph.height; ++y)
        glyph.opacity.insert(glyph.opacity.end(), bitmap.buffer + y * bitmap.pitch,
                             bitmap.buffer + y * bitmap.pitch + glyph.width);
    return glyph;
}

} // namespace platform
