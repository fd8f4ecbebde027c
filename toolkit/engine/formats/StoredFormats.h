// The stored form of the formats of letters, paragraphs and borders, for page streams and for the styles in
// document files.
#pragma once

#include "toolkit/engine/formats/Archive.h"
#include "toolkit/store/LLEFormats.h"

namespace engine {

// The same function reads and writes, here and below, so the order of the arguments is the order
// in the stream. A field moved or put in between would make stored data unreadable.
template <class Archive>
void transferFont(Archive& archive, Stored<Archive, LLEFontAttr> font) {
    archive(font.name, font.family, font.pitch);
}

template <class Archive>
void transferCharFormat(Archive& archive, Stored<Archive, LLECharFormat> format) {
    archive(format.mask, format.size, format.style, format.underline, format.strikeOut, format.position,
            format.textColour, format.background, format.language, format.spacing, format.scale,
            format.smallCapitals);
    // What was read is checked as if the mask named all fields, since a bad value would be drawn
    // even where the mask leaves it out. Only the copy gets the full mask; `format` keeps the one
    // from the stream.
    if constexpr (Archive::reads) {
        LLECharFormat unmasked = format; // drawing looks at no mask
        unmasked.mask = LLE_CHAR_ALL;
        archive.require(unmasked.IsValid());
    }
}

template <class Archive>
void transferParaFormat(Archive& archive, Stored<Archive, LLEParaFormat> format) {
    auto& list = format.bullets;
    archive(format.mask, format.alignment, format.firstLine, format.left, format.right, format.before,
            format.after);
    archive(format.lineSpacing.rule, format.lineSpacing.amount, format.lineSpacing.multiple);
    archive(list.character, list.kind, list.before, list.after, list.start, list.distance);
    archive(format.dropCap.kind, format.dropCap.lines, format.dropCap.distance, format.dropCap.letters);
    archive.list(format.tabs, [&](auto& tab) { archive(tab.position, tab.type, tab.leader); });
    // Checked on a copy with the full mask, as for letters, and only after the tabs, which belong
    // to the format too.
    if constexpr (Archive::reads) {
        LLEParaFormat unmasked = format;
        unmasked.mask = LLE_PARA_ALL;
        archive.require(unmasked.IsValid());
    }
}

template <class Archive>
void transferBorder(Archive& archive, Stored<Archive, LLEBorderAttr> border) {
    archive(border.scope, border.fill, border.roundedCorners, border.radius, border.shadowCorner,
            border.shadowDistance, border.pattern.number, border.pattern.colour);
    archive.list(border.lines, [&](auto& line) { archive(line.style, line.width, line.colour); });
    // Unlike the formats above, a border is checked when it is written as well as when it is read.
    archive.require(border.IsValid());
}

// The id is checked before the font and format are transferred. Paragraph styles hold a whole
// style of this kind after their own format.
template <class Archive>
void transferCharStyle(Archive& archive, Stored<Archive, LLECharStyle> style) {
    archive(style.id, style.name);
    archive.require(isIdentifier(style.id));
    transferFont(archive, style.font);
    transferCharFormat(archive, style.format);
}

template <class Archive>
void transferStyles(Archive& archive, Stored<Archive, store::StyleSheet> styles) {
    archive.list(styles.characters, [&](auto& style) { transferCharStyle(archive, style); });
    archive.list(styles.paragraphs, [&](auto& style) {
        archive(style.id, style.name);
        archive.require(isIdentifier(style.id));
        transferParaFormat(archive, style.format);
        transferCharStyle(archive, style.character);
    });
    // Both kinds need a style 0, so a sheet without either is refused, in writing too.
    archive.require(styles.character(0) && styles.paragraph(0));
}

// At the end of a stream, and only where there is some: an older version passes over it.
inline constexpr uint32_t markedInkMark = 0x31'4B'4E'49;   // "INK1"
// The marks are spelled from the lowest byte up: 0x49, 0x4E, 0x4B, 0x32 are I, N, K, 2.
inline constexpr uint32_t unmarkedInkMark = 0x32'4B'4E'49; // "INK2"
inline constexpr uint32_t asReadMark = 0x32'44'45'52;      // "RED2"; the former was also said of zones
template <class Archive>
void transferInk(Archive& archive, uint32_t mark, Stored<Archive, std::vector<RECT>> places) {
    // In reading, `places` stays as it was if the mark isn't there. In writing, an empty list
    // leaves neither mark nor count, so the stream ends as it would without it.
    if constexpr (Archive::reads) {
        if (archive.takeMark(mark))
            archive(places);
    } else if (!places.empty()) {
        transferMark(archive, mark);
        archive(places);
    }
}

} // namespace engine
