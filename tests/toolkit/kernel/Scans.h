// Pages of our own, composed as scans without a text, and what reading makes of them.
#pragma once

#include "platform/core/Text.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"
#include "toolkit/kernel/ReadPage.h"
#include "toolkit/kernel/reading/words/Findings.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>

namespace scans {

using namespace store;

constexpr int dpi = 200;
constexpr PageDraft::Look arial{12, false, false, u"Arial"};

inline const std::u16string prose =
    u"The second volume is more delicate than the first. Its paper has turned brown at the edges, and "
    u"some of the pages carry notes in pencil that nobody has read for many years.";

// Hands out the page as pixels only. Clearing drawnFrom cuts the link to the composed text, so
// that reading has to find the words in the ink. A test that wants to compare gets that text
// through `drawn`.
inline std::shared_ptr<Picture> scanOf(const PageDraft& draft, TextRef* drawn = nullptr) {
    std::shared_ptr<Picture> picture;
    const TextRef text = KernelComposePage(*draft.finish(), dpi, picture);
    if (drawn)
        *drawn = text;
    picture->drawnFrom = nullptr;
    return picture;
}

// With other greys.
inline std::shared_ptr<Picture> painted(const Picture& scan,
                                        const std::function<int(int x, int y, int grey)>& paint) {
    // At 8 bits, and with rows as long as the page is wide, an index gives the place directly: at
    // a width of 1600, index 3205 is x 5, y 2.
    const Pixels page = scan.pixels().inDepth(8);
    const auto width = size_t(page.width());
    std::vector<uint8_t> rows(width * size_t(page.height()));
    page.toRows(rows.data(), width);
    // Results below 0 are held at 0, but `paint` must not go above 255: the cast keeps the low
    // eight bits, so that 256 would turn black.
    for (size_t i = 0; i < rows.size(); ++i)
        rows[i] = uint8_t(std::max(0, paint(int(i % width), int(i / width), rows[i])));
    return Picture::from(Pixels::fromRows(rows.data(), {page.width(), page.height()}, 8, width), dpi, dpi);
}

inline ReadingJob jobFor(std::shared_ptr<Picture> picture, std::vector<ZoneData> zones = {},
                         bool background = false) {
    ReadingJob job(std::move(picture), {}, background, 0);
    // Zones are numbered from 1 in the order given, as the size is taken before the zone is added.
    for (const ZoneData& zone : zones)
        job.zones.push_back({LONG(job.zones.size() + 1), zone});
    return job;
}

inline ZoneData zone(LONG type, const LLEShape& shape) { return {.type = type, .shape = shape}; }

inline NodeRef read(const ReadingJob& job) {
    const ReadingResult result = KernelReadPage(job, [](int) { return true; });
    // A result without a text becomes an empty node, so that callers can look into it without
    // asking for null.
    return result.text ? result.text->body : std::make_shared<TextNode>();
}

// Paragraphs and children, parted by '|'.
inline std::string wordsOf(const NodeRef& node) {
    // Children come before the node's own paragraphs, whatever their places on the page. Each
    // piece ends in '|' and the last one is dropped at the end, so paragraphs "a" and "b" give
    // "a|b". For an empty node the size less one wraps to the largest number, and substr still
    // returns an empty string.
    std::string text = node->kind == LayoutKind::Picture ? "(picture)|" : "";
    for (const NodeRef& child : node->children)
        text += wordsOf(child) + "|";
    for (const ParagraphRef& paragraph : node->paragraphs) {
        for (const LLELetter& letter : paragraph->letters)
            text += platform::toUtf8({&letter.unit, 1});
        text += "|";
    }
    return text.substr(0, text.size() - 1);
}

inline const LLECharFormat& lookOf(const NodeRef& node) {
    // Only the first letter is asked. A node without paragraphs or letters makes at() throw, which
    // fails the test instead of reading beyond the vector.
    return LLEFormatOf(node->paragraphs.at(0)->letters.at(0).format).character;
}

// Lines as they are printed, from the left.
inline void drawLines(PageDraft& draft, int left, int& top, const std::vector<std::u16string>& lines,
                      int pitch = 280) {
    for (const std::u16string& line : lines) {
        draft.text({left, top, 12900, top + 300}, line, arial);
        // The caller's `top` moves along, so that a second call goes on below the first: two lines
        // from 400 leave it at 960.
        top += pitch;
    }
}

inline const std::vector<std::u16string> paragraph{
    u"The second volume is more delicate than the first. Its paper has turned brown at the edges,",
    u"and some of the pages carry notes in pencil that nobody has read for many years."};
// The two lines joined by a blank, as they should come back when reading takes them for one
// paragraph.
inline const std::string wholeParagraph = platform::toUtf8(paragraph[0] + u" " + paragraph[1]);

// Each column of the rows begins at its own place.
inline void drawList(PageDraft& draft, int top, const std::vector<std::vector<std::u16string>>& rows,
                     const std::vector<int>& columns) {
    for (const auto& row : rows) {
        // `columns` needs a place for each entry of the longest row, since the index isn't
        // checked.
        for (size_t i = 0; i < row.size(); ++i)
            draft.text({columns[i], top, 11800, top + 300}, row[i], arial);
        top += 400;
    }
}

// What `shade` makes of a grey, at a place given by its share of the width and height.
inline std::shared_ptr<Picture> shaded(const Pixels& pixels,
                                       const std::function<COLORREF(int, double, double)>& shade) {
    const auto surface =
        platform::Surface::create(pixels.width(), pixels.height(), platform::PixelFormat::Rgb32);
    for (int y = 0; y < pixels.height(); ++y)
        for (int x = 0; x < pixels.width(); ++x)
            surface->setPixel(x, y,
                              shade(GetRValue(pixels.colourAt(x, y)), double(x) / pixels.width(),
                                    double(y) / pixels.height()));
    return Picture::from(Pixels(*surface), dpi, dpi);
}

inline std::u16string textOf(const reading::Line& line) {
    std::u16string text;
    for (const reading::Word& word : line.words)
        text += (text.empty() ? u"" : u" ") + word.text();
    return text;
}

} // namespace scans
