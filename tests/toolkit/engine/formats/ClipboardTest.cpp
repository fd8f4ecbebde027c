/*
 * Checks what an opened document hands to the clipboard and what pasting it back does to the page.
 * The fixture keeps one page in memory and opens it by object ID, so no file takes part. A test
 * selects a range, creates clipboard data, and renders it by the ID it got, one format at a time.
 * That data outlives later edits and the closing of the document, until it is removed by its ID.
 */
#include "platform/gdi/Bitmap.h"
#include "tests/toolkit/engine/formats/SampleTexts.h"
#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/LLESelection.h"
#include "toolkit/engine/editing/Session.h"

#include <cstring>

namespace {

using namespace samples;

// Positions: "top secret" 0, Wide 11, Tall 16, a 21, b 23, end 25.
struct Clipboard : testing::Test {
    Clipboard() {
        // In twips, 1440 to the inch: two inches wide and one high. At the scan's 20 pixels to the
        // inch this is the 40 by 20 bitmap expected below.
        const TextNode photo{.kind = LayoutKind::Picture, .shape = RECT{3 * 1440, 0, 5 * 1440, 1440}};
        const auto text = page({box({paragraph(u"top secret")}), photo, table(), box({paragraph(u"end")})});
        stored.pages = {std::make_shared<Page>(Page{.id = {stored.id, 1},
                                                    .picture = picture(160, 220),
                                                    .text = std::make_shared<PageText>(text),
                                                    .document = &stored})};
        document.Open(_LS_OBJID{stored.id, 0});
        document.OpenPage(0);
    }
    void select(int start, int end) {
        selection().SetRange(selection().GetLLEObject(start), selection().GetLLEObject(end));
    }
    LLESelection& selection() { return *document.GetSelectionHandler(); }
    // Takes the first such node in the tree. The kind must be on the page, because the result of
    // the search is used without a check.
    LONG numberOf(LayoutKind kind) {
        const auto& nodes = document.session().tree().nodes();
        return std::ranges::find(nodes, kind, [](const auto& place) { return place.node->kind; })
            ->node->id.second;
    }
    std::string render(UINT id, int format) {
        DWORD size = 0;
        const void* data = nullptr;
        if (!document.RenderClipboardData(id, format, size, data))
            return "refused";
        // Copied before the buffer is freed, and by size, since the formats contain zero bytes
        // that would end a C string.
        const std::string bytes(static_cast<const char*>(data), size);
        document.FreeClipboardDataBuffer();
        return bytes;
    }

    Document stored;
    LLEDocument document;
};

TEST_F(Clipboard, KeepsTheSelectedTextThroughEditsAndClosing) {
    EXPECT_EQ(document.CreateClipboardData(LLE_DATA_FOR_COPY), 0u);
    select(0, 3);
    const UINT id = document.CreateClipboardData(LLE_DATA_FOR_COPY);
    ASSERT_TRUE(document.DoCommand(LLC_DELETE));
    document.Destroy();

    EXPECT_EQ(document.GetAvailableClipboardDataFormats(id),
              DWORD(LLE_PAGESTREAM | LLE_ANSI | LLE_UTF16 | LLE_RTF));
    // The closing zero is part of the data: three letters and a zero make 4 bytes, or 8 in UTF-16.
    EXPECT_EQ(render(id, LLE_ANSI), std::string("top\0", 4));
    EXPECT_EQ(render(id, LLE_UTF16), std::string("t\0o\0p\0\0\0", 8));
    EXPECT_EQ(engine::readPageStream(bytesOf(render(id, LLE_PAGESTREAM)))->origin, stored.pages[0]->id);
    EXPECT_EQ(render(id, LLE_CSV), "refused");
    document.RemoveClipboardData(id);
    EXPECT_EQ(render(id, LLE_ANSI), "refused");
}

TEST_F(Clipboard, ListItemsAreCopiedWithTheirNumbers) {
    const LLEParaFormat item = listItem(LLE_LIST_DECIMAL);
    stored.pages[0]->text = std::make_shared<PageText>(
        page({box({paragraph(u"one", {}, item), paragraph(u"two", {}, item), paragraph(u"end")})}));
    document.OpenPage(0);
    select(1, 11); // from within the first item
    // The copy starts within the first item, which therefore comes without its number, while the
    // second keeps its 2.
    EXPECT_STREQ(render(document.CreateClipboardData(LLE_DATA_FOR_COPY), LLE_ANSI).c_str(),
                 "ne\r\n2) two\r\nend");
}

TEST_F(Clipboard, CellsAreATableOfTheirOwn) {
    const LONG number = numberOf(LayoutKind::Table);
    ASSERT_TRUE(selection().SetRange({LLE_OBJECT_CELL, 1, 0, number}, {LLE_OBJECT_CELL, 1, 1, number}));
    const UINT id = document.CreateClipboardData(LLE_DATA_FOR_COPY);
    // The literal is split because the "a" would otherwise be read as a further digit of the
    // escape \xBF.
    EXPECT_STREQ(render(id, LLE_CSV).c_str(), "\xEF\xBB\xBF"
                                              "a,b\r\n");
    EXPECT_STREQ(render(id, LLE_ANSI).c_str(), "a\tb");
    EXPECT_EQ(outline(*engine::readPageStream(bytesOf(render(id, LLE_PAGESTREAM)))), "<0,0 a|0,1 b>");
}

TEST_F(Clipboard, APictureIsItsPartOfThePageAsABitmap) {
    const LLEObject photo{LLE_OBJECT_PICTURE, 0, 0, numberOf(LayoutKind::Picture)};
    ASSERT_TRUE(selection().SetRange(photo, photo));
    const std::string bitmap = render(document.CreateClipboardData(LLE_DATA_FOR_DRAG), LLE_DIB);
    BITMAPINFOHEADER header;
    // A row of 40 pixels takes 120 bytes, a multiple of 4, so there is no padding to count.
    ASSERT_EQ(bitmap.size(), sizeof header + 40 * 20 * 3);
    std::memcpy(&header, bitmap.data(), sizeof header);
    EXPECT_EQ(std::tuple(header.biWidth, header.biHeight, header.biBitCount), std::tuple(40, 20, 24));
    // Rows run from the bottom up, with the bytes in the order blue, green, red: the first pixel
    // is the red lower left corner, the last the blue upper right one.
    EXPECT_EQ(bitmap.substr(sizeof header, 3), std::string("\0\0\xFF", 3));
    EXPECT_EQ(bitmap.substr(bitmap.size() - 3), std::string("\xFF\0\0", 3));
}

// Pixels of its own would show what the page's picture loses by redaction.
TEST_F(Clipboard, APictureThatIsPastedOnItsPageIsStillAPartOfThePagesPicture) {
    const LLEObject photo{LLE_OBJECT_PICTURE, 0, 0, numberOf(LayoutKind::Picture)};
    ASSERT_TRUE(selection().SetRange(photo, photo));
    const std::string bytes = render(document.CreateClipboardData(LLE_DATA_FOR_COPY), LLE_PAGESTREAM);
    // With nothing selected, pasting adds a second picture instead of replacing the first.
    select(0, 0);
    ASSERT_TRUE(document.DoCommand(LLC_PAGESTREAM, bytes.data(), int(bytes.size())));
    int pictures = 0;
    for (const auto& place : document.session().tree().nodes())
        if (place.node->kind == LayoutKind::Picture) {
            ++pictures;
            EXPECT_FALSE(place.node->pixels);
            EXPECT_EQ(place.node->placeOnPicture().bound.left, 3 * 1440);
        }
    EXPECT_EQ(pictures, 2);
}

TEST_F(Clipboard, WhatIsCopiedPastesInBothFormatsAndDamageChangesNothing) {
    select(4, 27);
    const UINT id = document.CreateClipboardData(LLE_DATA_FOR_COPY);
    for (const auto& [format, command] :
         {std::pair(LLE_PAGESTREAM, LLC_PAGESTREAM), std::pair(LLE_RTF, LLC_RTF)}) {
        const std::string bytes = render(id, format);
        select(28, 28);
        const TextRef before = stored.pages[0]->text;
        EXPECT_FALSE(document.DoCommand(command, bytes.data(), int(bytes.size() / 2)));
        // Compares pointers: a refused paste must not even put an equal text in its place.
        EXPECT_EQ(stored.pages[0]->text, before);
        ASSERT_TRUE(document.DoCommand(command, bytes.data(), int(bytes.size())));
        const std::string after = outline(*stored.pages[0]->text);
        // The copy began inside a paragraph, so "secret" joins the "end" before it. It stopped at
        // 27, one letter short, hence "en".
        EXPECT_TRUE(after.ends_with("endsecret picture <0,0+1x2 Wide|0,2+2x1 Tall|1,0 a|1,1 b> en")) << after;
        // Makes 28 the end of the text again for the second format.
        document.DoCommand(LLC_UNDO);
    }
}

TEST_F(Clipboard, RedactedTextDoesNotLeaveThePage) {
    select(4, 10);
    ASSERT_TRUE(document.DoCommand(LLC_REDACT, LLE_REDACT_SELECTION));
    select(4, 10);
    EXPECT_EQ(document.CreateClipboardData(LLE_DATA_FOR_COPY), 0u);
    select(0, 10);
    EXPECT_STREQ(render(document.CreateClipboardData(LLE_DATA_FOR_COPY), LLE_ANSI).c_str(), "top ######");
}

} // namespace
