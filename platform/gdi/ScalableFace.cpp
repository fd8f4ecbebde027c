/*
 * Measures letters in the units of their design and draws them at fractional sizes and places.
 * ScalableFace::find keeps one object for each family and style, whose Letters choose a face for a
 * character, remember its index and advance, and cache its rendered pictures. Measures are divided
 * by the units of the em square, so they don't depend on the zoom. The caches and the FreeType
 * faces are shared state, which the public methods touch only under the lock of lockGlyphs().
 */
#include "platform/gdi/ScalableFace.h"

#include "platform/core/Lasting.h"
#include "platform/gdi/Glyphs.h"
#include "platform/gdi/Painter.h"

#include FT_ADVANCES_H
#include FT_OUTLINE_H
#include FT_SYNTHESIS_H

#include <cmath>
#include <map>
#include <tuple>
#include <utility>
#include <vector>

namespace platform {

namespace {

constexpr int phases = 4;                 // places between two pixels at which a letter is rendered
constexpr size_t cacheLimit = 64'000'000; // bytes of rendered letters of all faces
// In sixteenths of a pixel this is 64000, which still fits the 16 bits that a size gets in the
// cache key.
constexpr float largestSize = 4000;       // pixels

// The defaults hold if the family yields no face at all: nothing is drawn, and the letter is half
// an em wide.
struct LetterFacts {
    FT_Face face = nullptr;
    FT_UInt index = 0;
    bool installed = false; // else an empty box stands for it
    float advance = 0.5f;
};

} // namespace

class ScalableFace::Letters {
public:
    Letters(const std::string& family, bool bold, bool italic)
        : faces(family, bold, italic), bold(bold), italic(italic) {}

    FaceSet faces;

    const LetterFacts& facts(char32_t character) {
        // A character is looked up in the fonts only once. The map doesn't move its entries when
        // it grows, so references to them stay good.
        const auto [entry, added] = known.try_emplace(character);
        LetterFacts& letter = entry->second;
        if (added && faces.own()) {
            letter.face = faces.with(character);
            letter.installed = FT_Get_Char_Index(letter.face, character) != 0;
            // If the face lacks the box as well, the index is 0, the font's own sign for a missing
            // letter.
            letter.index = FT_Get_Char_Index(letter.face, letter.installed ? character : U'\u25A1');
            FT_Fixed units = 0;
            FT_Get_Advance(letter.face, letter.index, FT_LOAD_NO_SCALE, &units);
            // Unscaled advances are in font units: 1024 of 2048 make 0.5.
            letter.advance = float(units) / float(letter.face->units_per_EM);
        }
        return letter;
    }

    // Valid until the next call.
    const Glyph& glyph(char32_t character, int phase, Size size) {
        // Sizes are rounded to sixteenths, so that nearly equal ones share pictures: 12.3 pixels
        // become 197.
        const auto sixteenths = [](float pixels) {
            return int(std::clamp(pixels, 1.0f, largestSize) * 16 + 0.5f);
        };
        const int width = sixteenths(size.width), height = sixteenths(size.height);
        // Width and height take the upper 32 bits, character and phase the lower: 'A' (65) at
        // phase 2 gives 65 * 4 + 2 = 262.
        const uint64_t key =
            uint64_t(width) << 48 | uint64_t(height) << 32 | (uint64_t(character) * phases + uint64_t(phase));
        if (const auto found = rendered.find(key); found != rendered.end())
            return found->second;
        static auto& used = lasting<std::vector<Letters*>>(); // faces with rendered letters
        static size_t bytes = 0;
        // The limit is checked before a picture is added, so the one returned survives, while
        // those returned earlier may go.
        if (bytes > cacheLimit) {
            // The list is emptied as well, so that a face enters it again with its next picture.
            for (Letters* const face : std::exchange(used, {}))
                face->rendered.clear();
            bytes = 0;
        }
        // Must follow the clearing above: an empty cache means that this face isn't in the list.
        if (rendered.empty())
            used.push_back(this);
        // A failure is stored as an empty picture, too, and isn't tried again at this size and
        // phase.
        const Glyph& glyph = rendered[key] = render(facts(character), phase, width, height);
        bytes += sizeof glyph + glyph.opacity.size();
        return glyph;
    }

private:
    // Light hinting fits only heights to the pixels, so that base line and x-height are sharp while the
    // letter keeps its designed width.
    Glyph render(const LetterFacts& letter, int phase, int width, int height) {
        // At 72 dots per inch a point is a pixel, and FreeType counts in 64ths: 12 pixels are 192
        // sixteenths, times 4 is 768. The zero width means the same as the height.
        if (!letter.face || FT_Set_Char_Size(letter.face, 0, height * 4, 72, 72) != 0 ||
            FT_Load_Glyph(letter.face, letter.index, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP) != 0)
            return {};
        const FT_GlyphSlot slot = letter.face->glyph;
        // The steps below change outlines, so other kinds of glyphs are left out.
        if (slot->format != FT_GLYPH_FORMAT_OUTLINE)
            return {};
        // Bold and slant are imitated only where the face found doesn't have them by design, or
        // they would be applied twice.
        if (bold && !(letter.face->style_flags & FT_STYLE_FLAG_BOLD))
            FT_GlyphSlot_Embolden(slot);
        if (italic && !(letter.face->style_flags & FT_STYLE_FLAG_ITALIC))
            FT_GlyphSlot_Oblique(slot);
        // Stretches only sideways, so the heights fitted by hinting stay on the pixels. Width 240
        // and height 192 give a factor of 1.25. The shift comes afterwards, or it would be
        // stretched, too.
        const FT_Matrix stretch{FT_DivFix(width, height), 0, 0, 0x10000};
        FT_Outline_Transform(&slot->outline, &stretch);
        // In 64ths of a pixel: phase 1 moves by 16, a quarter.
        FT_Outline_Translate(&slot->outline, phase * 64 / phases, 0);
        const Glyph glyph = FT_Render_Glyph(slot, FT_RENDER_MODE_LIGHT) == 0 ? glyphOf(slot) : Glyph{};
        FT_Load_Glyph(letter.face, letter.index, FT_LOAD_NO_SCALE); // or the face would keep the pixels, too
        return glyph;
    }

    const bool bold, italic;
    std::unordered_map<char32_t, LetterFacts> known;
    std::unordered_map<uint64_t, Glyph> rendered;
};

ScalableFace& ScalableFace::find(std::u16string_view name, int pitchAndFamily, bool bold, bool italic) {
    const auto lock = lockGlyphs();
    static auto& known = lasting<std::map<std::tuple<std::string, bool, bool>, ScalableFace>>();
    const std::string family = familyOf(name, pitchAndFamily);
    constexpr size_t mostFaces = 1000; // a forged text may name any number, and each takes memory for good
    // Once the table is full, new names share the face without a name. The second call passes an
    // empty name, which skips this test, so it goes no deeper.
    if (known.size() >= mostFaces && !name.empty() && !known.contains({family, bold, italic}))
        return find(u"", pitchAndFamily, bold, italic);
    // A map's entries keep their address, so the reference stays good as others are added.
    return known.try_emplace({family, bold, italic}, family, bold, italic).first->second;
}

ScalableFace::ScalableFace(const std::string& family, bool bold, bool italic)
    : letters(std::make_unique<Letters>(family, bold, italic)) {
    if (const FT_Face face = letters->faces.own()) {
        const int below = letters->faces.below();
        // The gap between lines goes to the ascent: with 1000 units, 800 above, 200 below and a
        // height of 1150, it is 950 / 1000 = 0.95.
        ascent = float(std::max(letters->faces.above(), face->height - below)) / float(face->units_per_EM);
        descent = float(below) / float(face->units_per_EM);
    }
}

// Stands here because Letters must be complete where its unique_ptr is destroyed.
ScalableFace::~ScalableFace() = default;

float ScalableFace::advance(char32_t character) {
    const auto lock = lockGlyphs();
    return letters->facts(character).advance;
}

ScalableFace::Ink ScalableFace::ink(char32_t character) {
    const auto lock = lockGlyphs();
    const LetterFacts& letter = letters->facts(character);
    if (!letter.face || FT_Load_Glyph(letter.face, letter.index, FT_LOAD_NO_SCALE) != 0)
        return {};
    const FT_Glyph_Metrics& metrics = letter.face->glyph->metrics;
    const float size = float(letter.face->units_per_EM), above = float(metrics.horiBearingY) / size;
    // For a letter that ends above the base line `below` is negative: top at 0.7 and height 0.3
    // give -0.4.
    return {above, float(metrics.height) / size - above};
}

// The lock is taken again in canDraw, so it must let the same thread in twice. Comparing the faces
// excludes letters borrowed from another one.
bool ScalableFace::has(char32_t character) {
    const auto lock = lockGlyphs();
    return canDraw(character) && letters->facts(character).face == letters->faces.own();
}

bool ScalableFace::canDraw(char32_t character) {
    const auto lock = lockGlyphs();
    return letters->facts(character).installed;
}

void ScalableFace::draw(HDC handle, const TextFrame& frame, int baseLine, Size size,
                        std::span<const PlacedLetter> placed, COLORREF colour) {
    const auto context = findContext(handle);
    if (!context)
        return;
    const TextFrame onDevice{context->toDevice(frame.origin), frame.escapement};
    const auto lock = lockGlyphs();
    paint(*context, [&](Painter& painter) {
        for (const PlacedLetter& letter : placed) {
            // Rounds to quarters: 10.6 gives 42 steps, so pixel 10 and phase 2. Rounding down
            // keeps the phase from 0 to 3 left of zero, too: -0.3 gives -1 step, pixel -1 and
            // phase 3.
            const float steps = std::round(letter.x * phases), pixel = std::floor(steps / phases);
            drawGlyph(painter, letters->glyph(letter.character, int(steps - pixel * phases), size), onDevice,
                      {LONG(pixel), baseLine}, colour);
        }
    });
}

} // namespace platform
