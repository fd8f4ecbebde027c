// Fonts, measures, and text on one line. Text in a rectangle: DrawText.cpp.
#include "platform/gdi/Font.h"

#include "platform/core/Machine.h"
#include "platform/gdi/Glyphs.h"
#include "platform/gdi/Painter.h"

#include <algorithm>
#include <cstring>
#include <numeric>
#include <utility>

using namespace platform;

namespace {

std::u16string_view viewOf(LPCWSTR text, int length) {
    return text && length > 0 ? std::u16string_view(text, size_t(length)) : std::u16string_view();
}

// Clips a context to a rectangle on top of its own clip, as long as this stands.
class ClipScope {
public:
    ClipScope(Context& context, const RECT& device) : context(context), former(context.state.clip) {
        const Region rectangle(device);
        context.state.clip = former ? *former & rectangle : rectangle;
    }
    ~ClipScope() { context.state.clip = std::move(former); }
    ClipScope(const ClipScope&) = delete;
    ClipScope& operator=(const ClipScope&) = delete;

private:
    Context& context;
    std::optional<Region> former;
};

void drawLetters(Painter& painter, Typeface& typeface, POINT base, std::u16string_view text,
                 const int* advances, COLORREF colour) {
    const RECT bounds = painter.bounds();
    for (size_t index = 0; index < text.size();) {
        const size_t first = index;
        const Glyph& glyph = typeface.glyph(nextCharacter(text, index));
        const int x = base.x + glyph.left, y = base.y - glyph.top;
        if (x < bounds.right && x + glyph.width > bounds.left)
            for (int row = std::max(0, bounds.top - y); row < std::min(glyph.height, bounds.bottom - y);
                 ++row)
                painter.cover({x, y + row, glyph.width}, &glyph.opacity[size_t(row * glyph.width)], colour);
        base.x = std::accumulate(advances + first, advances + index, base.x);
    }
}

} // namespace

int Font::describe(int size, void* target) const {
    if (!target)
        return sizeof description;
    const int written = std::min(size, int(sizeof description));
    std::memcpy(target, &description, size_t(std::max(0, written)));
    return written;
}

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
    for (int i = 0; faceName && faceName[i] && i < LF_FACESIZE - 1; ++i)
        description.lfFaceName[i] = faceName[i];
    return CreateFontIndirectW(&description);
}

UINT SetTextAlign(HDC handle, UINT alignment) {
    const auto context = findContext(handle);
    return context ? std::exchange(context->state.textAlign, alignment) : UINT(-1);
}
UINT GetTextAlign(HDC handle) {
    const auto context = findContext(handle);
    return context ? context->state.textAlign : UINT(-1);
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
    if (rectangle && (options & ETO_OPAQUE))
        paint(*context, [&](Painter& painter) { painter.fill(area, state.backgroundColour); });
    const std::u16string_view view = viewOf(text, int(length));
    if (view.empty())
        return TRUE;

    const auto lock = lockGlyphs();
    Typeface& typeface = state.font->typeface();
    std::vector<int> advances(view.size());
    typeface.measure(view, advances.data());
    if (givenAdvances)
        advances.assign(givenAdvances, givenAdvances + length);
    const int width = std::accumulate(advances.begin(), advances.end(), 0);
    const int height = typeface.ascent + typeface.descent;

    POINT corner = context->toDevice(state.textAlign & TA_UPDATECP ? state.position : POINT{x, y});
    const UINT across = state.textAlign & TA_CENTER, along = state.textAlign & TA_BASELINE;
    corner.x -= across == TA_CENTER ? width / 2 : across == TA_RIGHT ? width : 0;
    corner.y -= along == TA_BASELINE ? typeface.ascent : along == TA_BOTTOM ? height : 0;
    if ((state.textAlign & TA_UPDATECP) && across != TA_CENTER)
        state.position.x += across == TA_RIGHT ? -width : width;

    std::optional<ClipScope> clip;
    if (rectangle && (options & ETO_CLIPPED))
        clip.emplace(*context, area);
    const RECT cell{corner.x, corner.y, corner.x + width, corner.y + height};
    const int base = corner.y + typeface.ascent, thickness = std::max(1, typeface.emHeight / 14);
    const LOGFONTW& font = state.font->description;
    paint(*context, [&](Painter& painter) {
        if (state.backgroundMode == OPAQUE && !(options & ETO_OPAQUE))
            painter.fill(cell, state.backgroundColour);
        drawLetters(painter, typeface, {corner.x, base}, view, advances.data(), state.textColour);
        if (font.lfUnderline)
            painter.fill(RECT{cell.left, base + thickness, cell.right, base + 2 * thickness},
                         state.textColour);
        if (font.lfStrikeOut) {
            const int middle = base - typeface.emHeight * 3 / 10;
            painter.fill(RECT{cell.left, middle, cell.right, middle + thickness}, state.textColour);
        }
    });
    return TRUE;
}

BOOL GrayStringW(HDC handle, HBRUSH, GRAYSTRINGPROC output, LPARAM text, int length, int x, int y, int, int) {
    const auto context = findContext(handle);
    if (!context)
        return FALSE;
    const COLORREF former = SetTextColor(handle, systemColour(COLOR_GRAYTEXT));
    const auto* characters = reinterpret_cast<LPCWSTR>(text);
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
    if (!fit && !edges) {
        size->cx = typeface.measure(view);
        return TRUE;
    }
    std::vector<int> ends(view.size());
    size->cx = typeface.measure(view, ends.data());
    std::partial_sum(ends.begin(), ends.end(), ends.begin());
    const size_t fitting =
        fit ? size_t(std::upper_bound(ends.begin(), ends.end(), width) - ends.begin()) : ends.size();
    if (fit)
        *fit = int(fitting);
    if (edges)
        std::copy_n(ends.begin(), fitting, edges);
    return TRUE;
}

BOOL GetTextMetricsW(HDC handle, TEXTMETRICW* metrics) {
    const auto context = findContext(handle);
    if (!context || !metrics)
        return FALSE;
    const Typeface& typeface = context->state.font->typeface();
    const LOGFONTW& font = context->state.font->description;
    *metrics = {};
    metrics->tmHeight = typeface.ascent + typeface.descent;
    metrics->tmAscent = typeface.ascent;
    metrics->tmDescent = typeface.descent;
    metrics->tmInternalLeading = metrics->tmHeight - typeface.emHeight;
    metrics->tmAveCharWidth = typeface.averageWidth;
    metrics->tmMaxCharWidth = typeface.maximumWidth;
    metrics->tmWeight = font.lfWeight >= FW_SEMIBOLD ? FW_BOLD : FW_NORMAL;
    metrics->tmDigitizedAspectX = metrics->tmDigitizedAspectY = GetDeviceCaps(handle, LOGPIXELSY);
    metrics->tmFirstChar = metrics->tmBreakChar = ' ';
    metrics->tmLastChar = 0xFFFD;
    metrics->tmDefaultChar = '?';
    metrics->tmItalic = font.lfItalic;
    metrics->tmUnderlined = font.lfUnderline;
    metrics->tmStruckOut = font.lfStrikeOut;
    // The lowest bit says that the pitch varies; 6: outlines, scalable.
    metrics->tmPitchAndFamily = BYTE((font.lfPitchAndFamily & 0xF0) | 6 | (typeface.fixedPitch ? 0 : 1));
    metrics->tmCharSet = font.lfCharSet;
    return TRUE;
}

int GetTextFaceW(HDC handle, int size, LPWSTR name) {
    const auto context = findContext(handle);
    if (!context)
        return 0;
    const std::u16string_view face(context->state.font->description.lfFaceName);
    if (!name)
        return int(face.size()) + 1;
    const size_t copied = std::min(face.size(), size_t(std::max(1, size)) - 1);
    if (size > 0)
        *std::copy_n(face.begin(), copied, name) = 0;
    return int(copied) + 1;
}
