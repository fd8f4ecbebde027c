/*
 * Writes texts as page streams and reads them back, expecting either the same text or a refusal.
 * Sound texts must survive whole, while streams that are cut, out of range or badly built must
 * give a null text. The last test damages a sound stream at random and passes whatever the reader
 * accepts on to the writers of several formats.
 */
#include "tests/toolkit/engine/formats/SampleTexts.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/engine/formats/Damaged.h"
#include "toolkit/engine/formats/TextWriter.h"

namespace {

using namespace samples;

// The writer has to accept badly built trees too, since the tests of refusal get their bytes from
// here; value() throws if nothing was written.
std::string streamOf(const PageText& text) { return engine::writePiece(text, LLE_PAGESTREAM, 0).value(); }
TextRef read(std::string_view bytes) { return engine::readPageStream(bytesOf(bytes)); }

TEST(PageStream, BringsBackEveryField) {
    const PageText text = everything();
    // Bytes after the end of the stream must not disturb the reader.
    const TextRef back = read(streamOf(text) + "padding");
    ASSERT_TRUE(back);
    expectSame(text, *back);
}

TEST(PageStream, WhatLiesBeyondTheLimitIsWrittenAtTheLimitAndNeverRead) {
    std::string bytes = streamOf(page({box({}, {0, 0, 100, INT32_MAX})}));
    const TextRef text = read(bytes);
    ASSERT_TRUE(text);
    EXPECT_EQ(text->body->children.at(0)->shape.bound.bottom, engine::largestCoordinate);

    const std::string_view limit(reinterpret_cast<const char*>(&engine::largestCoordinate), sizeof(int));
    // On a little-endian machine the first byte of the number is its lowest, so raising it pushes
    // the coordinate just past the limit. If the limit weren't in the bytes, at() would throw.
    ++bytes.at(bytes.find(limit));
    EXPECT_FALSE(read(bytes));
}

TEST(PageStream, IsRefusedWhereverItIsCut) {
    const std::string bytes = streamOf(page({table()}));
    for (size_t length = 0; length < bytes.size(); ++length)
        EXPECT_FALSE(read(bytes.substr(0, length))) << length;
}

TEST(PageStream, RefusesTreesThatTheEngineCannotWorkOn) {
    // Places are row and column, then the rows and columns spanned. {0, 0}, {0, 1}, {1, 0} leaves
    // 1, 1 empty, and {0, 0, 1, 2} already covers the 0, 1 that follows it.
    const auto tableOf = [](const std::vector<TextNode::Cell>& places) {
        std::vector<TextNode> cells;
        for (const auto& place : places)
            cells.push_back(cell(paragraph(u"x"), place));
        return parent(LayoutKind::Table, cells);
    };
    TextNode deep = box({});
    for (int depth = 0; depth < 150; ++depth)
        deep = parent(LayoutKind::Group, {deep});
    const std::pair<const char*, TextNode> cases[] = {
        {"no cells", tableOf({})},
        {"a gap", tableOf({{0, 0}, {0, 1}, {1, 0}})},
        {"an overlap", tableOf({{0, 0, 1, 2}, {0, 1}})},
        {"cells out of order", tableOf({{0, 1}, {0, 0}})},
        {"a huge span", tableOf({{0, 0, 100000, 1}})},
        {"too deep", deep},
        {"an unknown kind", {.kind = LayoutKind(99)}},
        {"an identifier that cannot be counted on", {.id = {1, INT32_MAX}}},
        {"a paragraph end among the letters", box({paragraph(u"a\nb")})},
        {"a size hidden by the mask", box({paragraph(u"a", {{}, {.mask = 0, .size = -5}})})},
        {"an unknown list", box({paragraph(u"a", {}, listItem(40))})}};
    for (const auto& [name, node] : cases)
        EXPECT_FALSE(read(streamOf(page({node})))) << name;
}

TEST(PageStream, WhatSurvivesMutationCanBeWrittenInEveryFormat) {
    const std::string sound = streamOf(everything());
    std::mt19937 random(1);
    int refused = 0;
    for (int round = 0; round < 500; ++round) {
        const TextRef text = read(mutated(sound, random));
        refused += !text;
        std::vector<BYTE> bytes;
        for (const int format : {LLE_PAGESTREAM, LLE_UTF16, LLE_RTF, LLE_CSV})
            if (text)
                LLEWriteText(*text, {}, format, bytes);
    }
    // Both outcomes must occur, or the loop would have tried the reader or the writers on nothing
    // useful.
    EXPECT_TRUE(refused > 0 && refused < 500) << refused;
}

} // namespace
