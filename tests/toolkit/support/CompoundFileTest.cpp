/*
 * Writes streams into a file that holds a tree of them and reads them back, both through the
 * stream functions and through the diagnostics classes. A path names the file first and then,
 * after bars, the storages and the stream inside it. Every test starts from the same three streams
 * in a scratch folder; one of them damages the file byte by byte to see that reading notices.
 */
#include "toolkit/support/CompoundFile.h"

#include "platform/core/Files.h"
#include "tests/ScratchFolder.h"
#include "toolkit/diagnostics/FileManager.h"

#include <gtest/gtest.h>

#include <fstream>

namespace {

using namespace toolkit;

Bytes bytes(std::string_view text) {
    // A view of a literal leaves out the closing zero, so "pixels" gives 6 bytes.
    const auto view = std::as_bytes(std::span(text));
    return {view.begin(), view.end()};
}

struct CompoundFile : testing::Test {
    CompoundFile() {
        writeStream(file + u"|Document|Data", bytes("data"));
        writeStream(file + u"|Document|Page1|Image", bytes("pixels"));
        writeStream(file + u"|Empty", {});
    }
    // Must stay before file, whose path is made from it.
    ScratchFolder folder;
    const std::u16string file = folder.file(u"a.kwy");
};

TEST_F(CompoundFile, WritingOneStreamKeepsTheOthers) {
    ASSERT_TRUE(writeStream(file + u"|Document|Data", bytes("other data")));
    EXPECT_EQ(readStream(file + u"|Document|Data"), bytes("other data"));
    EXPECT_EQ(readStream(file + u"|Document|Page1|Image"), bytes("pixels"));
    // An empty stream is found and has no bytes, whereas asking for the storage "Document" as a
    // stream fails.
    EXPECT_EQ(readStream(file + u"|Empty"), Bytes());
    EXPECT_FALSE(readStream(file + u"|Document"));
    EXPECT_EQ(CompoundReader(file).names(u"Document|").size(), 2u);
}

TEST_F(CompoundFile, AStreamIsNeverWrittenOverAFileOfAnotherKind) {
    const auto letter = folder.file(u"letter.txt");
    // Without a bar the path means an ordinary file, and the refused write after it must leave
    // that as it was.
    ASSERT_TRUE(writeStream(letter, bytes("Dear Sir")));
    EXPECT_FALSE(writeStream(letter + u"|Stream", bytes("x")));
    EXPECT_EQ(readStream(letter), bytes("Dear Sir"));
}

TEST_F(CompoundFile, EveryChangedOrMissingByteIsNoticed) {
    const Bytes sound = *platform::readFile(file);
    const auto accepted = [&](const Bytes& contents) {
        // The temporary stream is closed at the end of this statement, so the contents are on disk
        // before the reader opens the file.
        std::ofstream(platform::nativePath(file), std::ios::binary)
            .write(reinterpret_cast<const char*>(contents.data()), std::streamsize(contents.size()));
        CompoundReader reader(file);
        // Opening alone is not enough for acceptance: copying makes the reader go through the
        // contents as well.
        return reader && CompoundWriter().copy(reader);
    };
    EXPECT_TRUE(accepted(sound));
    for (size_t at = 0; at < sound.size(); ++at) {
        Bytes changed = sound;
        // Flipping one bit makes the byte differ whatever it was. The line after next cuts the
        // file off before the same byte, starting with an empty file.
        changed[at] ^= std::byte(0x80);
        EXPECT_FALSE(accepted(changed)) << at;
        EXPECT_FALSE(accepted({sound.begin(), sound.begin() + ptrdiff_t(at)})) << at;
    }
}

TEST_F(CompoundFile, TheDiagnosticsLibraryOpensStoragesAndStreams) {
    const auto opens = [](const std::u16string& path) {
        return SUCCEEDED(CFMStorage().Open(path.c_str(), FM_OPEN_STORAGE, FM_SHARE_READ));
    };
    EXPECT_TRUE(opens(file + u"|"));
    EXPECT_TRUE(opens(file + u"|Document|Page1"));
    // "Page" is merely the beginning of "Page1", and names have to match whole.
    EXPECT_FALSE(opens(file + u"|Document|Page"));
    EXPECT_FALSE(opens(folder.file(u"missing.kwy|")));

    ULONGLONG size = 0;
    CFMStream stream((file + u"|Document|Page1|Image").c_str(), FM_OPEN_STREAM, FM_SHARE_READ);
    EXPECT_EQ(stream.GetStreamSize(&size), S_OK);
    EXPECT_EQ(size, 6u);
    stream.Close();
    // After closing, the stream must report failure and not the size it had.
    EXPECT_TRUE(FAILED(stream.GetStreamSize(&size)));
    EXPECT_TRUE(CFMUtil::IsItCompoundStream(u"a.kwy|Words"));
    EXPECT_FALSE(CFMUtil::IsItCompoundStream(u"words.txt"));
}

} // namespace
