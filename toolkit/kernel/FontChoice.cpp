/*
 * Replaces the fonts of recognised letters by the ones the user allows. The constructor gathers
 * the allowed and installed faces with their kinds; applyTo then maps each format number to a new
 * one, choosing a face by kind and shrinking the size if a measured sample line comes out wider.
 * After construction nothing in the object changes.
 */
#include "toolkit/kernel/FontChoice.h"

#include "platform/gdi/Context.h"
#include "platform/gdi/Font.h"
#include "platform/user/Paint.h"
#include "toolkit/kernel/RecognitionSettings.h"

#include <algorithm>

namespace {

using Kinds = std::map<std::u16string, int>;

// Called once for each font that is listed. A face can be reported several times, and emplace
// keeps its first kind. The low bits hold the pitch and are masked off: 0x12 becomes 0x10,
// FF_ROMAN. A return value of 0 would end the listing.
int noteKind(const LOGFONTW* font, const TEXTMETRICW* metrics, DWORD type, LPARAM kinds) {
    constexpr int familyBits = 0xF0;
    reinterpret_cast<Kinds*>(kinds)->emplace(font->lfFaceName, font->lfPitchAndFamily & familyBits);
    return TRUE;
}

Kinds installedKinds() {
    Kinds kinds;
    LOGFONTW any{};
    any.lfCharSet = DEFAULT_CHARSET;
    const HDC screen = GetDC(nullptr);
    EnumFontFamiliesExW(screen, &any, noteKind, reinterpret_cast<LPARAM>(&kinds), 0);
    ReleaseDC(nullptr, screen);
    return kinds;
}

int widthOfProse(const LLELetterFormat& format) {
    constexpr std::u16string_view prose =
        u"There is no better measure of a font than one line of plain text.";
    LOGFONTW description{};
    // A negative height sets the character height without internal leading, so fonts are compared
    // at the same nominal size.
    description.lfHeight = -100;
    description.lfWeight = format.character.style & LLE_STYLE_BOLD ? FW_BOLD : FW_NORMAL;
    description.lfItalic = (format.character.style & LLE_STYLE_ITALIC) != 0;
    description.lfCharSet = DEFAULT_CHARSET;
    // One unit less than the array holds, so the zero from the initialisation still ends the name.
    format.font.name.view().copy(description.lfFaceName, LF_FACESIZE - 1);
    const HDC context = CreateCompatibleDC(nullptr);
    const HFONT font = CreateFontIndirectW(&description);
    SelectObject(context, font);
    SIZE size{};
    GetTextExtentPoint32W(context, prose.data(), int(prose.size()), &size);
    // The context goes first, since a font can't be deleted while it is selected into one.
    DeleteDC(context);
    DeleteObject(font);
    return size.cx;
}

} // namespace

FontChoice::FontChoice(int sid) : chosen(KernelFontNames(sid)) {
    if (!chosen.empty())
        kinds = installedKinds();
    // This may leave the choice empty, which then counts as no limit.
    std::erase_if(chosen, [&](const std::u16string& face) { return !kinds.contains(face); });
}

int FontChoice::kindOf(const std::u16string& face) const {
    // A face that isn't installed has no known kind, so it usually ends up with the first chosen
    // font.
    return kinds.contains(face) ? kinds.at(face) : FF_DONTCARE;
}

// Needs a choice that isn't empty, because front() is the last resort; applyTo sees to that. The
// returned reference points into `chosen`.
const std::u16string& FontChoice::substituteFor(const std::u16string& face) const {
    auto found = std::ranges::find(chosen, face);
    if (found == chosen.end())
        found =
            std::ranges::find_if(chosen, [&](const auto& other) { return kindOf(other) == kindOf(face); });
    return found == chosen.end() ? chosen.front() : *found;
}

LLELetterFormat FontChoice::substituted(LLELetterFormat format) const {
    constexpr int halfPoint = 50;
    const int before = widthOfProse(format);
    format.font.name = substituteFor(format.font.name.GetString()).c_str();
    // Both divisions round down, so the size never exceeds the proportional one. Size 1200 with
    // widths 3000 before and 3500 after gives 1028, then 20 half points, so 1000. The minimum
    // keeps at least one half point. A narrower font keeps its size.
    if (const int after = widthOfProse(format); after > before)
        format.character.size = std::max(1, format.character.size * before / after / halfPoint) * halfPoint;
    return format;
}

void FontChoice::applyTo(std::span<LLELetter> letters) const {
    if (chosen.empty())
        return;
    std::map<int, int> newNumbers; // of each format, measured once
    for (LLELetter& letter : letters) {
        if (!newNumbers.contains(letter.format))
            newNumbers[letter.format] = LLEFormatNumber(substituted(LLEFormatOf(letter.format)));
        letter.format = newNumbers[letter.format];
    }
}
