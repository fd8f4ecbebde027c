/*
 * Tests that a file is replaced as a whole or not at all. Each test starts with a small file in a
 * scratch folder, replaces it through replaceFile or a FileReplacement, and looks at what is then
 * on disk: contents, rights, owner and leftover names. A FileReplacement gets the stamp of the
 * file it expects, takes the new bytes with write, and puts them in place with finish, which fails
 * if the file has changed meanwhile.
 */
#include "platform/core/FileParts.h"
#include "tests/ScratchFolder.h"

#include <gtest/gtest.h>

#include <csignal>
#include <fstream>
#include <set>

#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace platform;

namespace {

std::vector<std::byte> bytes(std::string_view text) {
    const auto view = std::as_bytes(std::span(text));
    return {view.begin(), view.end()};
}

struct Replacing : testing::Test {
    Replacing() { EXPECT_TRUE(replaceFile(file, bytes("old"))); }

    std::set<std::string> names() const {
        std::set<std::string> found;
        for (const auto& entry : std::filesystem::directory_iterator(folder.path()))
            found.insert(entry.path().filename());
        return found;
    }
    mode_t modeNow() const {
        struct stat facts {};
        stat(path.c_str(), &facts);
        return facts.st_mode & 0777;
    }

    // The order matters: file is derived from the folder and path from file, and members are
    // initialised as declared.
    ScratchFolder folder;
    const std::u16string file = folder.file(u"report.kwy");
    const std::string path = nativePath(file);
};

TEST_F(Replacing, KeepsTheFilesRights) {
    for (const mode_t mode : {0600, 0660, 0644}) {
        ASSERT_EQ(chmod(path.c_str(), mode), 0);
        ASSERT_TRUE(replaceFile(file, bytes("new")));
        EXPECT_EQ(modeNow(), mode);
    }
    if (getuid() != 0)
        return; // only root can give a file to any group
    ASSERT_EQ(chown(path.c_str(), 12345, 23456), 0);
    ASSERT_TRUE(replaceFile(file, bytes("new")));
    struct stat facts {};
    stat(path.c_str(), &facts);
    EXPECT_TRUE(facts.st_uid == 12345 && facts.st_gid == 23456);
}

TEST_F(Replacing, RefusesWhatMayNotBeWritten) {
    // Root could open such a file for writing and the test makes no exception for root, so the
    // refusal has to come from the mode bits.
    ASSERT_EQ(chmod(path.c_str(), 0444), 0);
    EXPECT_FALSE(replaceFile(file, bytes("new")));
    EXPECT_EQ(GetLastError(), ERROR_FILE_READ_ONLY);
    EXPECT_EQ(readFile(file), bytes("old"));
    EXPECT_FALSE(replaceFile(folder.file(u""), bytes("new")));
    // Not a regular file: replacing it would put an ordinary file where the device was.
    EXPECT_FALSE(replaceFile(u"/dev/null", bytes("new")));
}

TEST_F(Replacing, NoticesAnotherFileInItsPlace) {
    const FileStamp opened = stampOf(file);
    // Returns the new file's stamp, or an empty one if any step fails.
    const auto replace = [&](const FileStamp& expected) {
        FileReplacement replacement(file, expected);
        return replacement && replacement.write(bytes("mine")) ? replacement.finish() : FileStamp();
    };
    const FileStamp saved = replace(opened);
    EXPECT_TRUE(saved && saved == stampOf(file));
    // The first stamp is out of date after the save, and the empty one expects no file where there
    // is one.
    for (const FileStamp& other : {opened, FileStamp()}) {
        EXPECT_FALSE(replace(other));
        EXPECT_EQ(GetLastError(), ERROR_FILE_INVALID);
    }

    // Another program is faster while this one writes.
    FileReplacement late(file, saved);
    ASSERT_TRUE(late.write(bytes("late")));
    ASSERT_TRUE(replaceFile(file, bytes("theirs")));
    EXPECT_FALSE(late.finish());
    EXPECT_EQ(readFile(file), bytes("theirs"));
    FileReplacement first(folder.file(u"fresh"), FileStamp());
    // The temporary stream closes at the end of the statement, so the file is there in full before
    // finish runs.
    std::ofstream(folder.path() + "/fresh") << "theirs";
    EXPECT_FALSE(first.finish());
    EXPECT_EQ(readFile(folder.file(u"fresh")), bytes("theirs"));
}

TEST_F(Replacing, RemovesOnlyWhatAnEndedProcessLeft) {
    const std::set<std::string> others = {"report.kwy.new", "report.kwy.mine.new", "other.kwy.1-2.new",
                                          "report.kwy"};
    for (const std::string& name : others)
        std::ofstream(folder.path() + "/" + name) << "x";
    // Has the form of a leftover for this file, with two numbers before the ending. The names
    // above lack the numbers or belong to another file, and must stay.
    std::ofstream(folder.path() + "/report.kwy.1-2.new") << "left";
    ASSERT_TRUE(replaceFile(file, bytes("new")));
    EXPECT_EQ(names(), others);
}

TEST_F(Replacing, AKilledProcessLeavesOneWholeFile) {
    // At 3 MiB the write takes long enough for a kill to fall into the middle of it.
    const std::vector<std::byte> large(3 << 20, std::byte('n')), old = bytes("old");
    int replaced = 0;
    for (int round = 0; round < 40; ++round) {
        ASSERT_TRUE(replaceFile(file, old));
        const pid_t child = fork();
        if (child == 0) {
            replaceFile(file, large);
            // Leaves without running destructors or exit handlers, since the fixture belongs to
            // the parent.
            _exit(0);
        }
        // The kill comes 0 to 15.6 ms after the fork, 0.4 ms later each round, to hit different
        // stages.
        usleep(useconds_t(round * 400));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        const auto found = readFile(file);
        EXPECT_TRUE(found == old || found == large) << round;
        replaced += found == large;
        // The next replacement also clears away what the killed child left, so one name remains.
        ASSERT_TRUE(replaceFile(file, old));
        EXPECT_EQ(names(), std::set<std::string>{"report.kwy"}) << round;
    }
    // If each child had finished before its kill, the rounds would have shown nothing about
    // interruption.
    EXPECT_LT(replaced, 40);
}

TEST_F(Replacing, TakesNamesOfAnyBytesAndLength) {
    // The first name isn't valid UTF-8 but must survive the way to UTF-16 and back. The one of 255
    // bytes is as long as Linux file systems commonly allow, which leaves no room for a suffix on
    // a temporary name.
    for (const std::string& name : {std::string("\xE4\xF6.png"), std::string("a\\b"), std::string(255, 'x'),
                                    std::string(" *?\" "), std::string("Łódź 𝄞")}) {
        const std::string path = folder.path() + "/" + name;
        std::ofstream(path) << "scan";
        const std::u16string text = fromNativePath(path);
        EXPECT_EQ(nativePath(text), path);
        EXPECT_EQ(nativePath(joinPath(splitPath(text).folder, fileName(text))), path);
        EXPECT_EQ(readFile(text), bytes("scan")) << name;
        EXPECT_TRUE(replaceFile(text, bytes("new"))) << name;
    }
    // What a file from outside names can't hide a separator.
    EXPECT_EQ(nativePath(u"\xDC2F\xDC00"), nativePath(u"\xFFFD\xFFFD"));
}

} // namespace
