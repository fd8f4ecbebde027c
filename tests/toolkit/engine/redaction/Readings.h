// What a reading might have made of a picture, and a picture without any ink.
#pragma once

#include "platform/gdi/Surface.h"
#include "toolkit/store/Document.h"

// Each letter is as wide as it is high.
inline store::TextRef readingOf(const std::u16string& text) {
    using namespace store;
    const auto paragraph = std::make_shared<Paragraph>();
    int x = 0;
    for (const char16_t unit : text) {
        x += 100;
        paragraph->letters.push_back({.place = {x, 100, x + 100, 200}, .unit = unit});
    }
    const auto box = std::make_shared<TextNode>(), body = std::make_shared<TextNode>();
    box->paragraphs = {paragraph};
    body->kind = LayoutKind::Body;
    body->children = {box};
    return std::make_shared<PageText>(PageText{.size = {9000, 900}, .body = body});
}

inline std::shared_ptr<store::Picture> emptyPicture() {
    const auto paper = platform::Surface::create(1000, 400, platform::PixelFormat::Rgb24, true);
    for (int y = 0; y < paper->height; ++y)
        std::fill_n(paper->row(y), 3 * paper->width, uint8_t(255));
    return std::make_shared<store::Picture>(*paper, 144, 144);
}
