/*
 * Turns a picture of a known line of text into files through ExportPictures() and checks the
 * return value, the bytes written and the messages. The fixture composes the picture anew for each
 * test in a folder of its own, which its destructor removes. The tests pin down three rules: the
 * output's extension selects the format, an output that is a scan or an input is refused with 1,
 * and an unreadable input gives a failure without stopping the others.
 */
#include "sample/Export.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/ImageFiles.h"
#include "toolkit/kernel/PageDraft.h"
#include "toolkit/support/CompoundFile.h"

#include <gtest/gtest.h>

#include <unistd.h>

#include <filesystem>
#include <fstream>

namespace {

namespace fs = std::filesystem;

class Export : public testing::Test {
protected:
    Export() {
        fs::create_directory(folder);
        PageDraft draft({5000, 1200});
        draft.text({400, 400, 4800, 1000}, u"A café in the harbour", {12, false, false, u"Arial"});
        std::shared_ptr<store::Picture> picture;
        KernelComposePage(*draft.finish(), 200, picture);
        krnSaveImgF(0, scan.u16string().c_str(), FF_BMP, picture->token(), II_PAGE, 0);
    }
    ~Export() override { fs::remove_all(folder); }

    static int exportTo(std::initializer_list<fs::path> files, const fs::path& output) {
        std::vector<std::u16string> names;
        for (const fs::path& file : files)
            names.push_back(file.u16string());
        return ExportPictures(names, output.u16string());
    }
    // A missing file gives an empty string, so a comparison with the expected text fails then too.
    std::string contentsOf(const char* name) const {
        std::ifstream file(folder / name);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    // The process id keeps test programs that run side by side apart. scan is built from folder,
    // so folder has to be declared first.
    const fs::path folder = fs::temp_directory_path() / ("export" + std::to_string(getpid()));
    const fs::path scan = folder / "scan.bmp";
};

TEST_F(Export, TheNameChoosesTheFormat) {
    EXPECT_EQ(exportTo({scan}, folder / "out.txt"), 0);
    EXPECT_TRUE(contentsOf("out.txt").starts_with("A café in the harbour")) << contentsOf("out.txt");
    EXPECT_EQ(exportTo({scan}, folder / "out.RTF"), 0);
    EXPECT_TRUE(contentsOf("out.RTF").starts_with("{\\rtf"));
    EXPECT_EQ(exportTo({scan}, folder / "out.csv"), 0);
    // A byte order mark comes first and the line ends in CR LF. The literal is in two parts
    // because A is a hexadecimal digit and would be read as part of \xBF.
    EXPECT_EQ(contentsOf("out.csv"), "\xEF\xBB\xBF"
                                     "A café in the harbour\r\n");
    EXPECT_NE(exportTo({scan}, folder / "nowhere" / "out.txt"), 0);
    for (const char* other : {"out.docx", "taught.tre"}) {
        EXPECT_EQ(exportTo({scan}, folder / other), 1);
        EXPECT_FALSE(fs::exists(folder / other));
    }
    std::ofstream(folder / "out") << "an older text";
    EXPECT_EQ(exportTo({scan}, folder / "out"), 0);
    EXPECT_EQ(contentsOf("out"), contentsOf("out.txt"));
}

TEST_F(Export, NoScanIsReplacedWhateverItsName) {
    const fs::path other = folder / "other", damaged = folder / "damaged.txt", saved = folder / "saved";
    fs::copy(scan, other);
    fs::create_symlink(other, folder / "link.txt");
    std::ofstream(damaged) << "no picture";
    ASSERT_TRUE(toolkit::writeStream(saved.u16string() + toolkit::streamSeparator + u"page", {}));
    // The damaged file is protected as an input although it is no picture, and also when its path
    // is spelt with a dot.
    for (const fs::path& output :
         {scan, other, folder / "link.txt", damaged, folder / "." / "damaged.txt", saved})
        EXPECT_EQ(exportTo({damaged, scan}, output), 1) << output;
    EXPECT_TRUE(contentsOf("scan.bmp").starts_with("BM"));
    EXPECT_TRUE(contentsOf("other").starts_with("BM"));
    EXPECT_EQ(contentsOf("damaged.txt"), "no picture");
}

TEST_F(Export, ABadFileIsNamedAndTheOthersAreRead) {
    testing::internal::CaptureStderr();
    EXPECT_NE(exportTo({folder / "missing.png", scan}, folder / "out.txt"), 0);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "missing.png: The file does not exist.\n");
    EXPECT_NE(contentsOf("out.txt").find("harbour"), std::string::npos);
}

} // namespace
