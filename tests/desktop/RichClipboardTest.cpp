// The clipboard of an X server, with xclip as the other program.
#include "desktop/RichClipboard.h"
#include "platform/com/Clipboard.h"
#include "platform/core/Text.h"
#include "platform/gdi/Bitmap.h"
#include "tests/ScratchFolder.h"
#include "tests/desktop/Server.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <sstream>

using namespace desktop;

namespace {

// Every test starts from an empty clipboard on both sides: the constructor empties the one here
// and Give passes that on before the test copies anything.
struct RichClipboardTest : testing::Test {
    RichClipboardTest() {
        copyHere({}); // what the last test has left
        clipboard.Give();
    }

    const UINT rich = RegisterClipboardFormat(u"Rich Text Format"), table = RegisterClipboardFormat(u"Csv");

    // Meanwhile this thread answers, as it does in a message loop.
    std::string run(const std::string& command) {
        bool done = false;
        int result = -1;
        // std::system blocks until the command ends, and an xclip that asks for contents owned by
        // this process ends only when they have been delivered. Run on this thread, the two would
        // wait for each other.
        std::thread thread([&] {
            result = std::system((command + " >" + output).c_str());
            const platform::Change change;
            done = true;
        });
        platform::wait([&] { return done; });
        thread.join();
        // A nonzero exit status becomes "refused", which keeps a type that nobody offers apart
        // from one whose data is empty.
        return result == 0 ? (std::ostringstream() << std::ifstream(output).rdbuf()).str() : "refused";
    }
    std::string outside(const std::string& type) { return run("xclip -selection clipboard -o -t " + type); }
    void copyOutside(const std::string& type, const std::string& data) {
        // The temporary stream is closed at the end of this statement, so the file is complete
        // before xclip reads it.
        std::ofstream(input) << data;
        run("xclip -selection clipboard -i -t " + type + " " + input);
        // Reading the data back shows that the new owner answers. After 100 vain tries the loop
        // ends silently, and the test's own expectations have to fail.
        for (int tries = 0; tries < 100 && outside(type) != data; ++tries) // it goes on in the background
            ;
    }
    static void copyHere(std::initializer_list<std::pair<UINT, std::string>> contents) {
        ASSERT_TRUE(OpenClipboard(nullptr));
        EmptyClipboard();
        // Exactly size() bytes are stored. A format that needs a terminating zero must have it
        // inside the string, as with the 13 bytes of "{\\rtf1 rich}\0".
        for (const auto& [format, data] : contents)
            SetClipboardData(
                format, platform::makeGlobal({reinterpret_cast<const uint8_t*>(data.data()), data.size()}));
        CloseClipboard();
    }
    // Reads through OLE, as a paste would; the tests expect an empty string for a format that is
    // not there.
    static std::string here(UINT format) {
        CComPtr<IDataObject> data;
        OleGetClipboard(&data);
        const Bytes bytes = platform::bytesOf(*data.p, format);
        return {bytes.begin(), bytes.end()};
    }

    // Members are built in this order and destroyed in reverse: the server has set DISPLAY before
    // `clipboard` exists, and outlives it.
    const Server server;
    const ScratchFolder folder;
    const std::string output = platform::toUtf8(folder.file(u"output")),
                      input = platform::toUtf8(folder.file(u"input"));
    RichClipboard clipboard;
};

TEST_F(RichClipboardTest, OtherProgramsGetRichTextTablesAndPictures) {
    constexpr int side = 600; // large enough to go piece by piece
    const BITMAPINFOHEADER header{
        .biSize = sizeof header, .biWidth = side, .biHeight = side, .biPlanes = 1, .biBitCount = 24};
    // A row takes 600 * 3 = 1800 bytes, already a multiple of four, so the 1,080,000 bytes of
    // pixels need no padding.
    const std::string bitmap = std::string(reinterpret_cast<const char*>(&header), sizeof header) +
                               std::string(side * side * 3, 'b');
    // Explicit lengths keep the zeros that a plain literal would lose. The table's literal is
    // split because the escape \xBF would otherwise take the following 'a' as another hex digit.
    copyHere({{rich, std::string("{\\rtf1 rich}\0", 13)},
              {table, std::string("\xEF\xBB\xBF"
                                  "a,é") +
                          '\0'},
              {CF_TEXT, std::string("caf\xE9\r\nbar\0", 10)},
              {CF_DIB, bitmap}});
    clipboard.Give();
    EXPECT_EQ(outside("text/rtf"), "{\\rtf1 rich}");
    EXPECT_EQ(outside("application/rtf"), "{\\rtf1 rich}");
    // The byte order mark and the closing zero stay behind.
    EXPECT_EQ(outside("text/csv"), "a,é");
    EXPECT_EQ(outside("UTF8_STRING"), "café\nbar");
    // A BMP file puts a header of 14 bytes before the DIB.
    EXPECT_EQ(outside("image/bmp").substr(14), bitmap);
    EXPECT_EQ(outside("image/png").substr(1, 3), "PNG");
    EXPECT_EQ(outside("audio/midi"), "refused");
    EXPECT_NE(outside("TARGETS").find("text/csv"), std::string::npos);
}

TEST_F(RichClipboardTest, RichAndLongTextsComeFromOtherPrograms) {
    const std::string longText(1'500'000, 'x');
    copyOutside("text/rtf", "{\\rtf1 " + longText + "}");
    clipboard.Take();
    // xclip sent no terminating zero; Take has added it.
    EXPECT_EQ(here(rich), "{\\rtf1 " + longText + "}" + '\0');
    copyOutside("UTF8_STRING", "two\nlines");
    clipboard.Take();
    EXPECT_EQ(here(CF_TEXT), std::string("two\r\nlines\0", 11));
    EXPECT_EQ(here(rich), "");
}

TEST_F(RichClipboardTest, TheNewerContentsWinAndAClipboardManagerTakesNoFormats) {
    copyOutside("UTF8_STRING", "older");
    copyHere({{rich, "{\\rtf1 here}"}, {CF_TEXT, "here"}});
    // Nothing has been given yet, so this Take meets "older" outside and must leave the newer
    // contents here alone.
    clipboard.Take();
    clipboard.Give();
    EXPECT_EQ(outside("text/rtf"), "{\\rtf1 here}");
    copyOutside("UTF8_STRING", "here"); // a manager keeps the text alive, and only that
    clipboard.Take();
    EXPECT_EQ(here(rich), "{\\rtf1 here}");
    copyOutside("UTF8_STRING", "newer");
    clipboard.Take();
    EXPECT_EQ(here(CF_TEXT), std::string("newer\0", 6));
}

// Thumbnails are copied in a format that nobody else knows.
TEST_F(RichClipboardTest, PagesAreNewerThanATextThatWasCopiedElsewhereBefore) {
    const UINT pages = RegisterClipboardFormat(u"Pages");
    copyOutside("UTF8_STRING", "older");
    clipboard.Take();
    copyHere({{pages, "page 3"}});
    // No outside type matches this format, so there is nothing to offer, yet "older" must not come
    // back with the next Take.
    clipboard.Give();
    clipboard.Take(); // as before each paste
    EXPECT_EQ(here(pages), "page 3");
    EXPECT_EQ(outside("UTF8_STRING"), "refused");
    copyOutside("UTF8_STRING", "newer");
    clipboard.Take();
    EXPECT_EQ(here(pages), "");
    EXPECT_EQ(here(CF_TEXT), std::string("newer\0", 6));
}

TEST_F(RichClipboardTest, WhatCannotBeTakenStillReplacesWhatWasCopiedHere) {
    copyHere({{CF_TEXT, "here"}});
    clipboard.Give();
    // These seven letters are no PNG, so no picture results; the old text must go all the same, or
    // a paste would insert it.
    copyOutside("image/png", "picture");
    clipboard.Take();
    EXPECT_EQ(here(CF_TEXT), "");
}

} // namespace
