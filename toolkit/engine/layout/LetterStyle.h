// A letter format as layout and painting need it: the face that is installed, and its measures in twips.
#pragma once

#include "platform/gdi/ScalableFace.h"
#include "toolkit/engine/tree/Words.h"
#include "toolkit/store/LLEFormats.h"
#include "toolkit/store/LLEText.h"

#include <span>

namespace engine {

// What is drawn for one letter.
struct Sign {
    char32_t character = 0; // 0: nothing
    float size = 1;         // relative to the style's; smaller for small capitals
};

struct LetterStyle {
    static const LetterStyle& of(int formatNumber); // cached
    explicit LetterStyle(const LLELetterFormat& format);

    const LLECharFormat& format;
    platform::ScalableFace& face;
    float size;    // of the letters; reduced for subscript and superscript
    float stretch; // of their width
    int ascent, descent;
    int rise; // of the base line

    // The first half of a surrogate pair stands for the whole character, the second for nothing.
    Sign signOf(std::span<const LLELetter> letters, int index) const;
    float advance(Sign sign) const;
};

// False for the second half of a surrogate pair and for an accent: no caret stands and no line breaks there.
bool beginsCharacter(std::span<const LLELetter> letters, int index);

} // namespace engine
