/*
 * Draws a table of texts into rectangles on a memory context and compares the shortfall that a
 * TextWatch reports with the expected one. The rooms are computed from measured widths and line
 * heights, so the cases don't depend on the font. Every case has a watch and a list of its own.
 */
#include "platform/gdi/TextWatch.h"
#include "platform/user/Drawing.h"

#include <gtest/gtest.h>

using namespace platform;

TEST(TextWatch, TellsByHowMuchARectangleIsTooNarrow) {
    const HDC context = CreateCompatibleDC(nullptr);
    const int line = lineHeight(context), word = textWidth(context, u"word"),
              both = textWidth(context, u"word word");
    const struct {
        const char* name;
        const char16_t* text;
        UINT format;
        SIZE room;
        // Width where a line is too long, but 1 where a line is missing below. Wrapped out of
        // sight gives both - word, the widening that would bring both words onto the one visible
        // line.
        int missing;
    } cases[] = {
        {"it just fits", u"&word", DT_SINGLELINE, {word, line}, 0},
        {"clipped", u"word", DT_SINGLELINE, {word - 3, line}, 3},
        {"shortened", u"word word", DT_SINGLELINE | DT_END_ELLIPSIS, {both - 1, line}, 1},
        {"not clipped", u"word", DT_SINGLELINE | DT_NOCLIP, {1, line}, 0},
        {"wrapped", u"word word", DT_WORDBREAK, {word, 2 * line}, 0},
        {"wrapped out of sight", u"word word", DT_WORDBREAK, {word, line}, both - word},
        {"a word too long to wrap", u"word word", DT_WORDBREAK, {word - 2, 2 * line}, 2},
        {"a line too many", u"word\nword", 0, {both, line}, 1},
    };
    for (const auto& each : cases) {
        std::vector<int> reported;
        const TextWatch watch([&](const DrawnText& drawn) { reported.push_back(drawn.missing); });
        textSize(context, each.text, each.format); // measuring is not drawing
        drawText(context, each.text, {0, 0, each.room.cx, each.room.cy}, each.format);
        // Comparing lists demands exactly one report for each drawing, even when nothing is
        // missing and the number is 0.
        EXPECT_EQ(reported, std::vector{each.missing}) << each.name;
    }
    EXPECT_EQ(TextWatch::current(), nullptr);
    DeleteDC(context);
}
