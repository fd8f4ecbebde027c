// Fonts, measures, and text on one line. Text in a rectangle: DrawText.cpp.
#include "platform/gdi/Font.h"

#include "platform/core/Machine.h"
#include "platform/core/Text.h"
#include "platform/gdi/Glyphs.h"
#include "platform/gdi/Painter.h"

#include <algorithm>
#include <cstring>
#include <numeric>
#include <span>
#include <utility>

using namespace platform;

namespace {

// Creates and lists fonts, and measures and draws text on one line. Functions that take a handle
// look up its context and reach the glyphs through the Typeface of the selected font, which
// Font::typeface finds on first use. Extents and drawing share the same measure(), so they agree
// unless the caller passes advances of its own. TextOutW ends in ExtTextOutW, which does the
// drawing. Measuring and drawing hold lockGlyphs() while calling Font::typeface, which takes it
// again, so that lock must allow nesting on one thread.
std::u16string_view viewOf(LPCWSTR text, int length) {
    return text && length > 0 ? std::u16string_view(text, size_t(length)) : std::u16string_view();
}

// Clips a context to a rectangle on top of its own clip, for the lifetime of this object.
class ClipScope {
public:
    // Without a former clip the rectangle alone applies; otherwise their intersection does. The
    // context is held by reference and must outlive this object.
    ClipScope(Context& context, const RECT& device) : context(context), former(context.state.clip) {
        const Region rectangle(device);
        context.state.clip = former ? *former & rectangle : rectangle;
    }
    // Runs on every way out of the scope, so an exception while drawing does not leave the
    // narrowed clip behind.
    ~ClipScope() { context.state.clip = std::move(former); }
    ClipScope(const ClipScope&) = delete;
    ClipScope& operator=(const ClipScope&) = delete;

private:
    Context& context;
    std::optional<Region> former;
};

// The width of each unit with the context's extra spacing; returns their sum.
int measure(const DrawState& state, std::u16string_view text, int* advances) {
    int width = state.font->typeface().measure(text, advances);
    // Goes by character, not by unit: nextCharacter moves the index on, and the extra is added
    // once, to the character's first unit. Three characters of 7 with an extra of 2 make 27.
    for (size_t index = 0; state.characterExtra && index < text.size(); nextCharacter(text, index)) {
        width += state.characterExtra;
        if (advances)
            advances[index] += state.characterExtra;
    }
    return width;
}

// The strokes of underlined and struck-out text, as distances of their tops below the base line.
struct Strokes {
    // An em height of 28 gives strokes 2 thick, the underline starting 2 below the base line and
    // the strike-out 8 above it.
    explicit Strokes(const Typeface& typeface)
        : thickness(std::max(1, typeface.emHeight / 14)), underline(thickness),
          strikeOut(-typeface.emHeight * 3 / 10) {}
    // The order matters: `underline` is initialised from `thickness`, which must be declared
    // before it.
    const int thickness, underline, strikeOut;
};

} // namespace

// Without a target it returns the size to provide. A smaller buffer gets the beginning of the
// description, and a negative size copies nothing.
int Font::describe(int size, void* target) const {
    if (!target)
        return sizeof description;
    const int written = std::min(size, int(sizeof description));
    std::memcpy(target, &description, size_t(std::max(0, written)));
    return written;
}

// The result is kept, so the description has to be complete before the first call. The lock covers
// both the test and the assignment, so two threads cannot both do the lookup.
Typeface& Font::typeface() {
    const auto lock = lockGlyphs();
    if (!letters)
        letters = Typeface::find(description);
    return *letters;
}

HFONT CreateFontIndirectW(const LOGFONTW* description) {
    auto font = std::make_shared<Font>();
    font->description = *description;
    return static_cast<HFONT>(addObject(std::move(font)));
}

HFONT CreateFontW(int height, int width, int escapement, int orientation, int weight, DWORD italic,
                  DWORD underline, DWORD strikeOut, DWORD charSet, DWORD outPrecision, DWORD clipPrecision,
                  DWORD quality, DWORD pitchAndFamily, LPCWSTR faceName) {
    LOGFONTW description{height,
                         width,
                         escapement,
                         orientation,
                         weight,
                         BYTE(italic),
                         BYTE(underline),
                         BYTE(strikeOut),
                         BYTE(charSet),
                         BYTE(outPrecision),
                         BYTE(clipPrecision),
                         BYTE(quality),
                         BYTE(pitchAndFamily),
                         {}};
    // The empty braces above zeroed the name, so stopping one unit short of the array leaves it
    // terminated. Without a face name it stays empty.
    for (int i = 0; faceName && faceName[i] && i < LF_FACESIZE - 1; ++i)
        description.lfFaceName[i] = faceName[i];
    return CreateFontIndirectW(&description);
}

UINT SetTextAlign(HDC handle, UINT alignment) {
    const auto context = findContext(handle);
    return context ? std::exchange(context->state.textAlign, alignment) : UINT(-1);
}

// Returns the former value. INT32_MIN reports an unknown context, because 0 and small negative
// numbers are ordinary settings.
int SetTextCharacterExtra(HDC handle, int extra) {
    const auto context = findContext(handle);
    return context ? std::exchange(context->state.characterExtra, extra) : INT32_MIN;
}

BOOL TextOutW(HDC context, int x, int y, LPCWSTR text, int length) {
    return ExtTextOutW(context, x, y, 0, nullptr, text, UINT(std::max(0, length)), nullptr);
}

BOOL ExtTextOutW(HDC handle, int x, int y, UINT options, const RECT* rectangle, LPCWSTR text, UINT length,
                 const INT* givenAdvances) {
    const auto context = findContext(handle);
    if (!context)
        return FALSE;
    DrawState& state = context->state;
    const RECT area = rectangle ? context->toDevice(*rectangle) : RECT{0, 0, 0, 0};
    // Comes before the test for empty text, so a call without text can serve to fill a rectangle,
    // as drawLine in DrawText.cpp does for its mark.
    if (rectangle && (options & ETO_OPAQUE))
        paint(*context, [&](Painter& painter) { painter.fill(area, state.backgroundColour); });
    const std::u16string_view view = viewOf(text, int(length));
    if (view.empty())
        return TRUE;

    const auto lock = lockGlyphs();
    Typeface& typeface = state.font->typeface();
    std::vector<int> advances(view.size());
    measure(state, view, advances.data());
    // The caller's advances replace the measured ones, extra spacing included. There must be one
    // for each unit, not for each character.
    if (givenAdvances)
        advances.assign(givenAdvances, givenAdvances + length);
    const int width = std::accumulate(advances.begin(), advances.end(), 0);

    // From here on x runs along the text and y down from its base line, whichever way it is turned.
    const LOGFONTW& font = state.font->description;
    // Taken before the current position is moved below, so this text still starts from the old
    // one.
    const TextFrame frame{context->toDevice(state.textAlign & TA_UPDATECP ? state.position : POINT{x, y}),
                          font.lfEscapement};
    // TA_CENTER contains the bit of TA_RIGHT, and TA_BASELINE that of TA_BOTTOM, so they serve as
    // masks; testing single bits would confuse them.
    const UINT across = state.textAlign & TA_CENTER, along = state.textAlign & TA_BASELINE;
    // Extents relative to the reference point: a width of 41 runs from -20 to 21 when centred, and
    // from -41 to 0 when right-aligned.
    const int left = across == TA_CENTER  ? -(width / 2)
                     : across == TA_RIGHT ? -width
                                          : 0,
              right = left + width;
    // Distance from the reference point down to the base line: the ascent if the point is at the
    // top, and negative if it is at the bottom.
    const int base = along == TA_BASELINE ? 0 : along == TA_BOTTOM ? -typeface.descent : typeface.ascent;
    // The position moves to the end away from the anchor, so that a following call continues
    // there. Centred text has no such end and leaves it alone.
    if ((state.textAlign & TA_UPDATECP) && across != TA_CENTER)
        state.position = context->toLogical(frame.place(across == TA_RIGHT ? left : right, 0));

    // Declared outside the condition so that the clip lasts through the painting below.
    std::optional<ClipScope> clip;
    if (rectangle && (options & ETO_CLIPPED))
        clip.emplace(*context, area);
    const Strokes strokes(typeface);
    paint(*context, [&](Painter& painter) {
        // A bar along the whole text, with `top` counted from the base line. The frame turns it
        // together with the glyphs.
        const auto band = [&](int top, int height, COLORREF colour) {
            painter.fill(frame.place(RECT{left, base + top, right, base + top + height}), colour);
        };
        // Has to precede the glyphs, which it would otherwise cover. With ETO_OPAQUE the
        // background is left to the rectangle.
        if (state.backgroundMode == OPAQUE && !(options & ETO_OPAQUE))
            band(-typeface.ascent, typeface.ascent + typeface.descent, state.backgroundColour);
        int pen = left;
        for (size_t index = 0; index < view.size();) {
            // Remembered before nextCharacter moves the index. The pen then advances by the sum
            // over all units of the character, so two units with 9 and 0 move it by 9.
            const int* const first = advances.data() + index;
            drawGlyph(painter, typeface.glyph(nextCharacter(view, index)), frame, {pen, base},
                      state.textColour);
            pen = std::accumulate(first, std::as_const(advances).data() + index, pen);
        }
        if (font.lfUnderline)
            band(strokes.underline, strokes.thickness, state.textColour);
        if (font.lfStrikeOut)
            band(strokes.strikeOut, strokes.thickness, state.textColour);
    });
    return TRUE;
}

BOOL GrayStringW(HDC handle, HBRUSH, GRAYSTRINGPROC output, LPARAM text, int length, int x, int y, int, int) {
    const auto context = findContext(handle);
    if (!context)
        return FALSE;
    // A callback draws in grey through the context's text colour, which is put back afterwards.
    const COLORREF former = SetTextColor(handle, systemColour(COLOR_GRAYTEXT));
    const auto* characters = reinterpret_cast<LPCWSTR>(text);
    // Only without a callback is `text` known to be a string whose end can be looked for; a
    // callback receives it untouched.
    if (!output && length == 0)
        length = int(std::char_traits<WCHAR>::length(characters));
    const BOOL drawn = output ? output(handle, text, length) : TextOutW(handle, x, y, characters, length);
    SetTextColor(handle, former);
    return drawn;
}

BOOL GetTextExtentPoint32W(HDC handle, LPCWSTR text, int length, SIZE* size) {
    return GetTextExtentExPointW(handle, text, length, 0, nullptr, nullptr, size);
}

BOOL GetTextExtentExPointW(HDC handle, LPCWSTR text, int length, int width, INT* fit, INT* edges,
                           SIZE* size) {
    const auto context = findContext(handle);
    if (!context || !size)
        return FALSE;
    const std::u16string_view view = viewOf(text, length);
    const auto lock = lockGlyphs();
    Typeface& typeface = context->state.font->typeface();
    size->cy = typeface.ascent + typeface.descent;
    // The total alone needs no array of widths.
    if (!fit && !edges) {
        size->cx = measure(context->state, view, nullptr);
        return TRUE;
    }
    std::vector<int> ends(view.size());
    size->cx = measure(context->state, view, ends.data());
    // Turns widths into right edges: 7, 5, 6 become 7, 12, 18. For a width of 12 the search finds
    // 2 units, as an edge exactly on the limit still fits. It relies on edges that do not
    // decrease.
    std::partial_sum(ends.begin(), ends.end(), ends.begin());
    const size_t fitting =
        fit ? size_t(std::upper_bound(ends.begin(), ends.end(), width) - ends.begin()) : ends.size();
    if (fit)
        *fit = int(fitting);
    // Writes as many edges as fit, or one for each unit if `fit` was not asked for; the caller's
    // array needs that much room.
    if (edges)
        std::copy_n(ends.begin(), fitting, edges);
    return TRUE;
}

static TEXTMETRICW metricsOf(HDC handle, const LOGFONTW& font, const Typeface& typeface) {
    TEXTMETRICW metrics{};
    metrics.tmHeight = typeface.ascent + typeface.descent;
    metrics.tmAscent = typeface.ascent;
    metrics.tmDescent = typeface.descent;
    // What the line height has beyond the em height.
    metrics.tmInternalLeading = metrics.tmHeight - typeface.emHeight;
    metrics.tmAveCharWidth = typeface.averageWidth;
    metrics.tmMaxCharWidth = typeface.maximumWidth;
    // Reports two weights only: from FW_SEMIBOLD up it is bold, below that normal.
    metrics.tmWeight = font.lfWeight >= FW_SEMIBOLD ? FW_BOLD : FW_NORMAL;
    metrics.tmDigitizedAspectX = metrics.tmDigitizedAspectY = GetDeviceCaps(handle, LOGPIXELSY);
    metrics.tmFirstChar = metrics.tmBreakChar = ' ';
    metrics.tmLastChar = 0xFFFD;
    metrics.tmDefaultChar = '?';
    metrics.tmItalic = font.lfItalic;
    metrics.tmUnderlined = font.lfUnderline;
    metrics.tmStruckOut = font.lfStrikeOut;
    // The lowest bit says that the pitch varies; 6: outlines, scalable.
    metrics.tmPitchAndFamily = BYTE((font.lfPitchAndFamily & 0xF0) | 6 | (typeface.fixedPitch ? 0 : 1));
    metrics.tmCharSet = font.lfCharSet;
    return metrics;
}

BOOL GetTextMetricsW(HDC handle, TEXTMETRICW* metrics) {
    const auto context = findContext(handle);
    if (!context || !metrics)
        return FALSE;
    *metrics = metricsOf(handle, context->state.font->description, context->state.font->typeface());
    return TRUE;
}

UINT GetOutlineTextMetricsW(HDC handle, UINT size, OUTLINETEXTMETRICW* metrics) {
    const auto context = findContext(handle);
    // Without a buffer the call returns the size to provide; a buffer that is too small gives 0.
    if (!context || (metrics && size < sizeof *metrics))
        return 0;
    if (metrics) {
        Font& font = *context->state.font;
        // Strokes count downwards from the base line and these metrics upwards, hence the changed
        // signs: at an em height of 28, strike-out is at 8 and the underscore at -2.
        const Strokes strokes(font.typeface());
        *metrics = {.otmSize = sizeof *metrics,
                    .otmTextMetrics = metricsOf(handle, font.description, font.typeface()),
                    .otmsStrikeoutSize = UINT(strokes.thickness),
                    .otmsStrikeoutPosition = -strokes.strikeOut,
                    .otmsUnderscoreSize = strokes.thickness,
                    .otmsUnderscorePosition = -strokes.underline};
    }
    return sizeof *metrics;
}

// Returns the callback's last result, or 1 if no font matched. A 0 from the callback ends the
// listing at once.
int EnumFontFamiliesExW(HDC handle, const LOGFONTW* filter, FONTENUMPROCW callback, LPARAM data, DWORD) {
    if (!findContext(handle) || !filter || !callback)
        return 0;
    static constexpr int rasterPoints[] = {8, 10, 12, 14, 18, 24};
    const std::u16string_view wanted = faceOf(*filter);
    int result = 1;
    for (const FontFact& fact : machine().fonts) {
        // DEFAULT_CHARSET and an empty face name let every font through.
        if ((filter->lfCharSet != DEFAULT_CHARSET && filter->lfCharSet != fact.charset) ||
            (!wanted.empty() && !sameText(wanted, fact.face)))
            continue;
        ENUMLOGFONTEXW entry{};
        LOGFONTW& font = entry.elfLogFont;
        font.lfWeight = FW_NORMAL;
        font.lfCharSet = fact.charset;
        font.lfPitchAndFamily =
            BYTE(genericFamilyOf(fact.face) | (fact.fixedPitch ? FIXED_PITCH : VARIABLE_PITCH));
        // copy() adds no terminator; the zeroed entry and the limit of one less than the array
        // provide it.
        fact.face.copy(font.lfFaceName, LF_FACESIZE - 1);
        fact.face.copy(entry.elfFullName, LF_FULLFACESIZE - 1);
        fact.script.copy(entry.elfScript, LF_FACESIZE - 1);
        // A raster font is reported in each of the sizes only when asked for by name. In a general
        // listing, and for outline fonts, there is one call, with 8 points.
        for (int points :
             std::span(rasterPoints, fact.raster && !wanted.empty() ? std::size(rasterPoints) : 1)) {
            // A negative height means the em height: 8 points at 96 pixels per inch give -11.
            font.lfHeight = -MulDiv(points, GetDeviceCaps(handle, LOGPIXELSY), 72);
            const TEXTMETRICW metrics = metricsOf(handle, font, *Typeface::find(font));
            // `font` is the first member of `entry`, so the callback can read the full name and
            // script behind it.
            result = callback(&font, &metrics, fact.raster ? RASTER_FONTTYPE : TRUETYPE_FONTTYPE, data);
            if (result == 0)
                return 0;
        }
    }
    return result;
}
