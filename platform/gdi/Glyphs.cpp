/*
 * Turns a font description into rendered letters and paints them. Typeface::find reduces a
 * LOGFONTW to a key of family, height, width and style, and returns the Typeface shared under that
 * key. A Typeface works out its line metrics when built, then renders letters on demand: glyph()
 * looks in its caches, draw() asks the FaceSet for a face that has the character, and glyphOf()
 * copies FreeType's result. drawGlyph() later paints that copy row by row. The caches and the
 * FreeType library are shared between threads, so hold lockGlyphs() while using a Typeface.
 */
#include "platform/gdi/Glyphs.h"

#include "platform/core/Lasting.h"
#include "platform/core/Machine.h"
#include "platform/core/Text.h"
#include "platform/gdi/Painter.h"

#include <fontconfig/fontconfig.h>
#include FT_MODULE_H
#include FT_TRUETYPE_TABLES_H

#include <algorithm>
#include <cstdlib>
#include <map>
#include <tuple>

namespace platform {

namespace {

// Face names that programs ask for, and the installed family that replaces each. Any other is looked up by
// its own name.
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

} // namespace

std::u16string_view faceOf(const LOGFONTW& description) {
    const WCHAR* const name = description.lfFaceName;
    // The view ends at the first zero, or after LF_FACESIZE units if the name fills the whole
    // array. It points into the description and must not outlive it.
    return {name, size_t(std::find(name, name + LF_FACESIZE, 0) - name)};
}

std::string familyOf(std::u16string_view face, int pitchAndFamily) {
    for (const auto& [name, family] : knownFaces)
        if (sameText(name, face))
            return family;
    // An unlisted ASCII name goes to fontconfig unchanged. An empty name, or one with other
    // characters, falls through to the style bits, so an empty name with FF_ROMAN gives Liberation
    // Serif.
    if (!face.empty() && std::all_of(face.begin(), face.end(), [](char16_t unit) { return unit < 0x80; }))
        return std::string(face.begin(), face.end());
    // The FF_x value sits in the high four bits; the low ones hold the pitch and are masked off.
    const int style = pitchAndFamily & 0xF0;
    return style == FF_ROMAN ? serif : style == FF_MODERN ? mono : sans;
}

int genericFamilyOf(std::u16string_view face) {
    const std::string family = familyOf(face, FF_DONTCARE);
    const auto says = [&](const char* word) { return family.find(word) != family.npos; };
    // Tested first, because a name such as "DejaVu Sans Mono" also contains "Sans".
    if (says("Mono"))
        return FF_MODERN;
    // "Sans" overrules "Serif", since a name such as "Microsoft Sans Serif" contains both words.
    // "Times New Roman" arrives here as Liberation Serif and gives FF_ROMAN.
    return (says("Serif") && !says("Sans")) || says("Roman") ? FF_ROMAN : FF_SWISS;
}

class FontLibrary {
public:
    static FontLibrary& shared() {
        static FontLibrary& only = lasting<FontLibrary>();
        return only;
    }

    FontLibrary() {
        FcInit();
        FT_Init_FreeType(&freetype);
        // This version of the interpreter fits stems to whole pixels in both directions: crisp at small
        // sizes.
        FT_UInt version = 35;
        FT_Property_Set(freetype, "truetype", "interpreter-version", &version);
    }

    // The installed font that comes nearest, and has the character if one is given.
    FT_Face open(const std::string& family, bool bold, bool italic, char32_t character = 0) {
        FcPattern* pattern = FcPatternCreate();
        FcPatternAddString(pattern, FC_FAMILY, reinterpret_cast<const FcChar8*>(family.c_str()));
        FcPatternAddInteger(pattern, FC_WEIGHT, bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
        FcPatternAddInteger(pattern, FC_SLANT, italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
        FcPatternAddBool(pattern, FC_SCALABLE, FcTrue);
        // Zero means that no particular character is required. The pattern keeps its own reference
        // to the set, so the local one is released at once.
        if (character) {
            FcCharSet* wanted = FcCharSetCreate();
            FcCharSetAddChar(wanted, character);
            FcPatternAddCharSet(pattern, FC_CHARSET, wanted);
            FcCharSetDestroy(wanted);
        }
        // Fontconfig expects both substitutions before a match: the first applies the configured
        // rules, the second fills in what is still unset.
        FcConfigSubstitute(nullptr, pattern, FcMatchPattern);
        FcDefaultSubstitute(pattern);
        FcResult result;
        // This yields the nearest font, which may be of another family or lack the character.
        // FaceSet::with therefore checks the face that it gets.
        FcPattern* match = FcFontMatch(nullptr, pattern, &result);
        FcChar8* file = nullptr;
        int index = 0;
        FT_Face face = nullptr;
        // The file name belongs to the match, so the match is destroyed only after FreeType has
        // opened the file. The index selects a face in a file that holds several, and stays 0 if
        // the match names none.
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

// The mutex is recursive because Typeface::find takes it too, and may be called by a thread that
// already holds it.
std::unique_lock<std::recursive_mutex> lockGlyphs() {
    static std::recursive_mutex mutex;
    return std::unique_lock(mutex);
}

// The index must be inside the text. A surrogate without its partner is returned as it stands, so
// the index moves on by at least one. For D83D DE00 the sum is 0x10000 + (0x3D << 10) + 0x200 =
// 0x1F600, and the index moves by two.
char32_t nextCharacter(std::u16string_view text, size_t& index) {
    const char16_t first = text[index++];
    if (first >= 0xD800 && first < 0xDC00 && index < text.size() && text[index] >= 0xDC00 &&
        text[index] < 0xE000)
        return 0x10000 + (char32_t(first - 0xD800) << 10) + char32_t(text[index++] - 0xDC00);
    return first;
}

std::shared_ptr<Typeface> Typeface::find(const LOGFONTW& description) {
    const auto lock = lockGlyphs();
    using Typefaces = std::map<std::tuple<std::string, int, int, bool, bool>, std::shared_ptr<Typeface>>;
    static Typefaces& known = lasting<Typefaces>();
    const std::string family = familyOf(faceOf(description), description.lfPitchAndFamily);
    // The sign is kept, since the constructor reads a positive height as that of the whole line
    // and a negative one as that of the em. Zero becomes an em of 12.
    int height = description.lfHeight ? std::clamp<int>(description.lfHeight, -2000, 2000) : -12;
    // Programs request this face smaller than they want it: it is a bitmap font without smaller sizes.
    const int smallestLine = onThisScreen(13);
    if (height > 0 && height < smallestLine && sameText(faceOf(description), u"MS Sans Serif"))
        height = smallestLine;
    const bool bold = description.lfWeight >= FW_SEMIBOLD, italic = description.lfItalic != 0;
    // The lower limit comes before abs, which would overflow for the smallest int. The result lies
    // between 0 and 2000, where 0 asks for the font's own width.
    const int width = std::min(std::abs(std::max<int>(description.lfWidth, -2000)), 2000);
    constexpr size_t mostUnused = 200; // windows come and go, and their fonts with them
    // A count of 1 means that the map alone holds the typeface. Those in use stay, so the map can
    // grow beyond the limit.
    if (known.size() > mostUnused)
        std::erase_if(known, [](const auto& each) { return each.second.use_count() == 1; });
    // A new key gets an empty pointer here, which the next step fills.
    auto& typeface = known[{family, height, width, bold, italic}];
    if (!typeface)
        typeface = std::make_shared<Typeface>(family, height, width, bold, italic);
    return typeface;
}

FaceSet::FaceSet(std::string name, bool bold, bool italic)
    : family(std::move(name)), bold(bold), italic(italic) {
    // Without an installed font the vector stays empty and own() returns null, which callers have
    // to check.
    if (const FT_Face face = FontLibrary::shared().open(family, bold, italic))
        faces.push_back(face);
}

FaceSet::~FaceSet() {
    for (FT_Face face : faces)
        FT_Done_Face(face);
}

FT_Face FaceSet::with(char32_t character) {
    // The own face is at the front and is asked first, then the fallbacks in the order in which
    // they were found.
    for (FT_Face face : faces)
        if (FT_Get_Char_Index(face, character))
            return face;
    // Typeface::glyph keeps what it draws, so a Typeface gets here at most once for each missing
    // character unless drawing is interrupted by an exception.
    const FT_Face other = FontLibrary::shared().open(family, bold, italic, character);
    // The accepted fallback is kept for later characters, and the destructor closes it. One that
    // lacks the character is closed below.
    if (other && FT_Get_Char_Index(other, character))
        return faces.emplace_back(other);
    if (other)
        FT_Done_Face(other);
    return own();
}

static const TT_OS2* metricsTableOf(FT_Face face) {
    return static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2));
}
int FaceSet::above() const {
    const TT_OS2* table = metricsTableOf(own());
    // A font without an OS/2 table falls back to FreeType's own ascender.
    return table ? table->usWinAscent : own()->ascender;
}
int FaceSet::below() const {
    const TT_OS2* table = metricsTableOf(own());
    // FreeType counts the descender upwards, so it is usually negative. It is negated here to
    // match usWinDescent, which counts downwards.
    return table ? table->usWinDescent : -own()->descender;
}

Typeface::Typeface(const std::string& family, int height, int width, bool bold, bool italic)
    : faces(family, bold, italic) {
    const FT_Face face = faces.own();
    emHeight = std::abs(height);
    // With no font, the line is as high as the em and draw() returns empty glyphs.
    if (!face) {
        ascent = emHeight;
        return;
    }
    // A positive height covers ascent and descent together, so the em is smaller. With 2048 units
    // per em, 1854 above and 434 below, a height of 16 gives 16 * 2048 / 2288, rounded to 14.
    const int above = faces.above(), below = faces.below();
    if (height > 0)
        emHeight = std::max(1, MulDiv(height, face->units_per_EM, above + below));
    const TT_OS2* table = metricsTableOf(face);
    // The average width that the font has at this em height, or half the em if it states none. At
    // least 1, because it is a divisor below.
    const int designed =
        std::max(1, table ? MulDiv(table->xAvgCharWidth, emHeight, face->units_per_EM) : emHeight / 2);
    averageWidth = width ? width : designed;
    // A requested width stretches the em sideways: with an em height of 20 and a designed width of
    // 10, asking for 15 gives an em width of 30. Without a request both are equal. This must be
    // set before the first glyph() call below, since draw() uses it.
    emWidth = std::max(1, MulDiv(emHeight, averageWidth, designed));
    ascent = MulDiv(above, emHeight, face->units_per_EM);
    // Rounded up, so that no started row is cut off: 434 * 14 / 2048 is 2.97 and gives 3.
    descent = (below * emHeight + face->units_per_EM - 1) / face->units_per_EM;
    // Fitted to pixels, a ring on a capital may need the row that nothing uses below.
    const int whole = ascent + descent, tail = glyph('|').height - glyph('|').top;
    // The ascent grows to the top of the ringed capital, but leaves the rows that the bar needs
    // below the base line. The line height stays the same: with 13 + 3 rows, a ring at 14 and a
    // tail of 2, the split becomes 14 + 2.
    ascent = std::max(ascent, std::min(glyph(u'\u00C5').top, whole - tail));
    descent = whole - ascent;
    maximumWidth = MulDiv(face->max_advance_width, emWidth, face->units_per_EM);
    fixedPitch = FT_IS_FIXED_WIDTH(face);
}

const Glyph& Typeface::glyph(char32_t character) {
    if (character < common.size()) {
        auto& kept = common[character];
        if (!kept)
            kept = std::make_unique<Glyph>(draw(character));
        return *kept;
    }
    const auto found = others.find(character);
    // Growing the map doesn't move its elements, so references handed out earlier stay valid, as
    // do those to the separately allocated common glyphs.
    return found != others.end() ? found->second : others.emplace(character, draw(character)).first->second;
}

int Typeface::measure(std::u16string_view text, int* advances) {
    int sum = 0;
    for (size_t index = 0; index < text.size();) {
        const size_t first = index;
        const int advance = glyph(nextCharacter(text, index)).advance;
        sum += advance;
        if (advances) {
            // Zeroes the units of this character before the first of them gets the advance. A
            // surrogate pair 9 pixels wide is stored as 9, 0. The array needs room for one number
            // per unit of the text.
            std::fill(advances + first, advances + index, 0);
            advances[first] = advance;
        }
    }
    return sum;
}

Glyph Typeface::draw(char32_t character) {
    // Control characters take no room: the empty glyph has an advance of 0.
    if (character < 0x20 || !faces.own())
        return {};
    const FT_Face face = faces.with(character);
    // Fallback faces join later than the own face, so the size is set per face when it is first
    // used. The faces belong to this typeface alone, so it needs setting once.
    if (face->size->metrics.y_ppem == 0) // its first letter
        FT_Set_Pixel_Sizes(face, FT_UInt(emWidth), FT_UInt(emHeight));
    if (FT_Load_Char(face, character, FT_LOAD_RENDER | FT_LOAD_TARGET_NORMAL) != 0)
        return {};
    // The slot is overwritten by the next load on this face, so its contents are copied out now.
    return glyphOf(face->glyph);
}

Glyph glyphOf(FT_GlyphSlot slot) {
    Glyph glyph;
    const FT_Bitmap& bitmap = slot->bitmap;
    // FreeType measures advances in 64ths of a pixel. Adding 32 rounds to the nearest: 593 becomes
    // 625 >> 6 = 9.
    glyph.advance = int((slot->advance.x + 32) >> 6);
    glyph.left = slot->bitmap_left;
    glyph.top = slot->bitmap_top;
    // Without a grey bitmap the glyph still moves the pen, but its picture stays empty.
    if (bitmap.pixel_mode != FT_PIXEL_MODE_GRAY)
        return glyph;
    glyph.width = int(bitmap.width);
    glyph.height = int(bitmap.rows);
    glyph.opacity.reserve(size_t(bitmap.width) * bitmap.rows);
    // Rows in the bitmap are `pitch` bytes apart, which can be more than the width. The copy is
    // packed without gaps, and drawGlyph relies on that.
    for (int y = 0; y < glyph.height; ++y)
        glyph.opacity.insert(glyph.opacity.end(), bitmap.buffer + y * bitmap.pitch,
                             bitmap.buffer + y * bitmap.pitch + glyph.width);
    return glyph;
}

void drawGlyph(Painter& painter, const Glyph& glyph, const TextFrame& frame, POINT pen, COLORREF colour) {
    const int left = pen.x + glyph.left, top = pen.y - glyph.top;
    const RECT box = frame.place(RECT{left, top, left + glyph.width, top + glyph.height}),
               bounds = painter.bounds();
    if (box.left >= bounds.right || box.right <= bounds.left)
        return;
    // Turned text needs a buffer, because a row on the screen is then a column of the glyph. Level
    // text is passed straight from the glyph.
    std::vector<uint8_t> column(frame.turned() ? size_t(glyph.height) : 0);
    for (int y = std::max(box.top, bounds.top); y < std::min(box.bottom, bounds.bottom); ++y) {
        const int row = y - box.top;
        const bool upwards = frame.escapement == TextFrame::upwards;
        // For a glyph 5 wide and 8 high, the first row upwards takes 4, 9, 14 and so on: the right
        // edge from top to bottom. In the other direction it takes 35, 30, 25: the left edge from
        // bottom to top.
        for (int i = 0; i < int(column.size()); ++i)
            column[size_t(i)] = glyph.opacity[size_t(upwards ? i * glyph.width + glyph.width - 1 - row
                                                             : (glyph.height - 1 - i) * glyph.width + row)];
        painter.cover({box.left, y, box.right - box.left},
                      frame.turned() ? column.data() : glyph.opacity.data() + row * glyph.width, colour);
    }
}

} // namespace platform
