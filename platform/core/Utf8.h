// Conversion between UTF-8 and UTF-16. Separate from Text.h, because the resource compiler is built without
// the rest of the platform.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace platform {

inline constexpr char16_t replacementCharacter = 0xFFFD;

// What isn't UTF-8 becomes the replacement character, and `valid` false.
inline std::u16string decodeUtf8(std::string_view text, bool& valid) {
    std::u16string result;
    // Enough in every case: no sequence yields more UTF-16 units than it has bytes.
    result.reserve(text.size());
    for (size_t at = 0; at < text.size();) {
        const auto first = uint8_t(text[at]);
        // 0xC0 and 0xC1 could only start overlong forms, and bytes from 0xF5 on only codes above
        // 0x10FFFF. They get length 0, as does a continuation byte without a start.
        const size_t length = first < 0x80                    ? 1
                              : first >= 0xC2 && first < 0xE0 ? 2
                              : (first & 0xF0) == 0xE0        ? 3
                              : first >= 0xF0 && first < 0xF5 ? 4
                                                              : 0;
        char32_t code = length == 1 ? first : first & (0x7F >> length);
        size_t used = 1;
        // Stops before a byte that doesn't continue the sequence, so that byte is decoded afresh.
        // At least one byte is used, so the outer loop always advances.
        while (used < length && at + used < text.size() && (uint8_t(text[at + used]) & 0xC0) == 0x80)
            code = code << 6 | (uint8_t(text[at + used++]) & 0x3F);
        constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
        // Refuses cut-off and overlong sequences, codes that are too large, and surrogates: 0xD800
        // to 0xDFFF shifted by 11 are 0x1B.
        if (length == 0 || used < length || code < smallest[length] || code > 0x10FFFF ||
            (code >> 11) == 0x1B) {
            // Only ever cleared here; the caller must set it to true beforehand.
            valid = false;
            result += replacementCharacter;
        } else if (code < 0x10000) {
            result += char16_t(code);
        } else {
            // 0xD7C0 is 0xD800 less the 0x40 that 0x10000 contributes: U+1F600 gives 0xD83D and
            // 0xDE00.
            result += char16_t(0xD7C0 + (code >> 10));
            result += char16_t(0xDC00 + (code & 0x3FF));
        }
        at += used;
    }
    return result;
}

// An unpaired surrogate becomes the replacement character.
inline std::string encodeUtf8(std::u16string_view text) {
    std::string result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t code = text[i];
        if ((code & 0xF800) == 0xD800) {
            const bool pair = code < 0xDC00 && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00;
            code = pair ? 0x10000 + ((code & 0x3FF) << 10) + (text[++i] & 0x3FF) : replacementCharacter;
        }
        if (code < 0x80) {
            result += char(code);
            continue;
        }
        const int more = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
        // The shift makes the marker bits: with two more bytes, 0xFF00 >> 3 ends in 0xE0.
        result += char((0xFF00 >> (more + 1)) | (code >> (6 * more)));
        for (int shift = 6 * (more - 1); shift >= 0; shift -= 6)
            result += char(0x80 | ((code >> shift) & 0x3F));
    }
    return result;
}

} // namespace platform
