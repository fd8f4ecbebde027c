// Text for documents, whose lines must break alike at every zoom and on every device. Unlike the fonts of
// Font.h, a scalable face measures letters as they were designed, and draws them at any fractional size and
// at places between pixels.
#pragma once

#include "platform/core/Types.h"
#include "platform/gdi/TextFrame.h"

#include <memory>
#include <span>
#include <string>
#include <string_view>

namespace platform {

struct PlacedLetter {
    char32_t character;
    float x; // pixels along the base line
};

class ScalableFace {
public:
    // Lives until the process ends. `pitchAndFamily` (FF_x) chooses a substitute for a face without a name.
    static ScalableFace& find(std::u16string_view name, int pitchAndFamily, bool bold, bool italic);
    ScalableFace(const std::string& family, bool bold, bool italic);
    ~ScalableFace();

    // All measures are fractions of the font size.
    float ascent = 0.9f; // with the gap between lines
    float descent = 0.2f;
    // Of the letter in this face, or else in an installed face that has it.
    float advance(char32_t character);
    struct Ink {
        float above, below; // how far the letter reaches from the base line
    };
    Ink ink(char32_t character);
    bool has(char32_t character);     // in this face itself
    bool canDraw(char32_t character); // in any installed face

    struct Size {
        float width, height; // of the em square, in pixels
    };
    // `frame` is in logical points; the base line lies at y = `baseLine` of it.
    void draw(HDC context, const TextFrame& frame, int baseLine, Size size,
              std::span<const PlacedLetter> letters, COLORREF colour);

private:
    class Letters;
    const std::unique_ptr<Letters> letters;
};

} // namespace platform
