// The resource compiler as the build calls it: scripts in, one checked file or errors with their place out.
#include "platform/core/ResourceFile.h"
#include "platform/core/Templates.h"
#include "platform/core/Translation.h"
#include "platform/dialogs/Dialog.h"
#include "platform/gdi/Surface.h"
#include "platform/user/Accelerator.h"
#include "platform/user/Menu.h"
#include "platform/user/Window.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/Edit.h"

#include <gtest/gtest.h>

#include <unistd.h>

using namespace platform;

namespace {

// A fixture that drives the compiler from outside. A test writes its scripts with write(), starts
// the program with run(), which leaves the exit code in `code`, and reads the result back through
// ResourceFile; compile() does these steps in one go for a script that must succeed.
class Compiler : public testing::Test {
protected:
    // The process id keeps test processes that run side by side apart. Tests within one process
    // get the same folder name one after the other, so the destructor has to clear the folder or
    // files would leak into the next test.
    Compiler() : folder(std::filesystem::temp_directory_path() / ("rc-" + std::to_string(getpid()))) {
        std::filesystem::create_directories(folder);
    }
    ~Compiler() override { std::filesystem::remove_all(folder); }

    std::string path(const std::string& name) const { return (folder / name).string(); }
    // Binary mode brings line ends and invalid UTF-8 to the disk unchanged. The stream is a
    // temporary, so the file is closed at the end of the statement, before a program can be
    // started on it.
    void write(const std::string& name, const std::string& content) const {
        std::ofstream(folder / name, std::ios::binary) << content;
    }
    // Answers what the program said; `code` gets how it ended.
    std::string run(const std::string& arguments) {
        // Changing into the folder lets scripts be named without a path, so that messages begin
        // with plain "a.rc:4:". Errors are folded into the one pipe that is read here.
        const std::string command = "cd " + folder.string() + " && " + program + " " + arguments + " 2>&1";
        FILE* output = popen(command.c_str(), "r");
        std::string text;
        char part[512];
        // A short read is still appended; the loop ends when fread returns 0 at the end of the
        // output.
        while (const size_t count = fread(part, 1, sizeof part, output))
            text.append(part, count);
        // pclose waits for the command and returns a wait status, not the exit code itself, which
        // WEXITSTATUS takes out of it.
        code = WEXITSTATUS(pclose(output));
        return text;
    }
    // For scripts without errors: any output fails the test. The check is an EXPECT because ASSERT
    // cannot be used in a function that returns a value, so loading is tried even after a failure
    // and callers test the pointer.
    std::shared_ptr<const ResourceFile> compile(const std::string& script) {
        write("a.rc", script);
        const std::string said = run("-o a.res a.rc");
        EXPECT_EQ(said, "");
        return ResourceFile::load(path("a.res"));
    }
    // T and `type` have to be chosen to match by the caller; nothing here ties one to the other.
    template <class T>
    T get(const ResourceFile& file, ResourceType type, uint32_t id) {
        return readTemplate<T>(file.find(type, id)).value();
    }

    const std::filesystem::path folder;
    // Made absolute because run() changes the folder before it starts the program. The tests must
    // therefore be started from the folder that holds rc.
    const std::string program = (std::filesystem::current_path() / "rc").string();
    int code = 0;
};

// The stored bytes are UTF-16 units without a terminator: "a" takes 2 bytes and gives a length of
// 1. The result is a copy, so it may outlive the file. No bytes give an empty text.
std::u16string textOf(const ResourceFile& file, uint32_t id) {
    const auto bytes = file.find(ResourceType::String, id);
    return {reinterpret_cast<const char16_t*>(bytes.data()), bytes.size() / 2};
}

} // namespace

TEST_F(Compiler, ErrorsNameFileAndLine) {
    write("ids.h", "#pragma once\nint notAConstant;\n");
    write("text.png", "not a picture");
    const struct {
        const char* script;
        const char* error;
    } cases[] = {
        {"STRINGTABLE\nBEGIN\n  1 \"a\"\n  1 \"b\"\nEND", "a.rc:4: error: id 1 is already used at a.rc:3"},
        {"STRINGTABLE\nBEGIN\n  ID_WHAT \"a\"\nEND", "a.rc:3: error: unknown constant 'ID_WHAT'"},
        {"STRINGTABLE\nBEGIN\n  1 \"a\n", "a.rc:3: error: text without closing quotation mark"},
        {"STRINGTABLE\nBEGIN\n  1 \"a\"\n", "a.rc:3: error: END is missing"},
        {"STRINGTABLE BEGIN 70000 \"a\" END", "a.rc:1: error: id 70000 is out of range"},
        {"STRINGTABLE BEGIN 1 \"\\q\" END", "a.rc:1: error: unknown escape \\q"},
        {"STRINGTABLE BEGIN 1 \"\xC0\xAF\" END", "a.rc:1: error: text is not UTF-8"},
        {"/* \n */ 5 SOUND \"x\"", "a.rc:2: error: unknown kind of resource 'SOUND'"},
        {"/* never", "a.rc:1: error: comment without end"},
        {"\n5 BITMAP \"gone.png\"", "a.rc:2: error: no file 'gone.png'"},
        {"5 BITMAP \"text.png\"", "a.rc:1: error: 'text.png' is neither a sound PNG nor a BMP file"},
        {"#include \"ids.h\"", "ids.h:2: error: expected 'constexpr', not 'int'"},
        {"#if 1",
         "a.rc:1: error: only #include \"file\", #define NAME value and #pragma are understood here"},
        {"#define A 1\n#define A 2", "a.rc:2: error: 'A' already stands for 1"},
        {"#define A 1 / 0", "a.rc:1: error: division by zero"},
        {"1 DIALOG 0, 0, 10, 10\nBEGIN\n  BUTTON \"x\"\nEND", "a.rc:3: error: expected a control or END"},
        {"1 DIALOG 0, 0, 10\nBEGIN END", "a.rc:2: error: expected ',', not 'BEGIN'"},
        {"1 MENU\nBEGIN\n  MENUITEM \"x\"\nEND", "a.rc:4: error: expected ',', not 'END'"},
        {"1 ACCELERATORS BEGIN \"ab\", 1 END",
         "a.rc:1: error: a key is one character, or ^ and a capital letter"},
    };
    for (const auto& each : cases) {
        write("a.rc", each.script);
        // The whole output is compared, so one message and nothing after it is expected; the table
        // leaves out the line end added here.
        EXPECT_EQ(run("-o a.res a.rc"), std::string(each.error) + "\n") << each.script;
        EXPECT_EQ(code, 1) << each.script;
        // A failed run must leave no result behind that a build could take for a good one. No case
        // here succeeds, so a.res cannot be left over from an earlier one.
        EXPECT_FALSE(std::filesystem::exists(folder / "a.res")) << each.script;
    }
}

TEST_F(Compiler, ConstantsComeFromHeadersSharedWithCode) {
    // These give first = 100, second = 101, Hello = 202, World = 203, Last = 500 and, through the
    // macro, OLD = 499.
    write("ids.h", R"(// Commands.
#pragma once
namespace ids {
inline constexpr int first = 100, second = first + 1;
enum Texts : unsigned { Hello = second * 2, World, Last = 0x1F4 };
}
#define OLD (Last - 1)
)");
    const auto file = compile(R"(#include "ids.h"
#include "ids.h"
STRINGTABLE
{
    first "a"   second, "b\n\t\"c\" ""d"" \x20AC"
    Hello "Gr" "öße"   World "😀"   OLD & ~1 | 1 << 12 "e"
    IDOK ""
})");
    ASSERT_TRUE(file);
    EXPECT_EQ(textOf(*file, 100), u"a");
    EXPECT_EQ(textOf(*file, 101), u"b\n\t\"c\" \"d\" €");
    EXPECT_EQ(textOf(*file, 202), u"Größe");
    EXPECT_EQ(textOf(*file, 203), u"😀");
    // Operators bind as in C++: 499 & ~1 is 498, 1 << 12 is 4096, and the two together make 4594.
    EXPECT_EQ(textOf(*file, 498 | 4096), u"e");
    // IDOK is 1. An empty text must still be stored, and textOf() would give the same empty string
    // for a missing one, so the pointer is tested instead.
    EXPECT_NE(file->find(ResourceType::String, 1).data(), nullptr);
}

TEST_F(Compiler, DialogsKeepEveryField) {
    // The menu at the end has the dialog's number: ids need to be unique within one kind of
    // resource, not across kinds.
    const auto file = compile(R"(
7900 DIALOGEX 10, 20, 200, 100, 55
STYLE DS_MODALFRAME | WS_POPUP | WS_SYSMENU
EXSTYLE WS_EX_CONTEXTHELP
CAPTION "Options"
FONT 8, "MS Shell Dlg", 700, 1
BEGIN
    LTEXT           "&Name:", -1, 7, 9, 30, 8
    EDITTEXT        1001, 40, 7, 100, 14, ES_AUTOHSCROLL | NOT WS_TABSTOP, , 77
    CONTROL         "x", 1002, "SysTreeView32", WS_BORDER | WS_TABSTOP, -7, 30, 50, 40, WS_EX_CLIENTEDGE
    ICON            32, 1003, 1, 2, 20, 20
    DEFPUSHBUTTON   "OK", IDOK, 140, 79, 50, 14, WS_GROUP
END
7900 MENU BEGIN END
)");
    ASSERT_TRUE(file);
    const auto dialog = get<DialogTemplate>(*file, ResourceType::Dialog, 7900);
    EXPECT_EQ(dialog.helpId, 55u);
    // DS_SETFONT and WS_CAPTION are not in the STYLE line; the FONT and CAPTION statements bring
    // them in.
    EXPECT_EQ(dialog.style, DS_MODALFRAME | DS_SETFONT | WS_POPUP | WS_SYSMENU | WS_CAPTION);
    EXPECT_EQ(dialog.exStyle, WS_EX_CONTEXTHELP);
    EXPECT_EQ(dialog.title, u"Options");
    EXPECT_EQ(std::tuple(dialog.fontSize, dialog.fontWeight, int(dialog.fontItalic)), std::tuple(8, 700, 1));
    ASSERT_EQ(dialog.items.size(), 5u);
    // An id of -1 is kept as 32 bits, hence 0xFFFFFFFF and not 0xFFFF.
    EXPECT_EQ(dialog.items[0].id, 0xFFFFFFFFu);
    // An EDITTEXT starts with a border and a tab stop. NOT takes the tab stop away again, while
    // ES_AUTOHSCROLL is added to what remains. The extended style between the two commas is left
    // empty, and 77 still lands in the help id.
    EXPECT_EQ(dialog.items[1].style, WS_CHILD | WS_VISIBLE | WS_BORDER | ES_AUTOHSCROLL);
    EXPECT_EQ(dialog.items[1].helpId, 77u);
    EXPECT_EQ(dialog.items[2].className, u"SysTreeView32");
    EXPECT_EQ(dialog.items[2].x, -7);
    EXPECT_EQ(dialog.items[2].exStyle, WS_EX_CLIENTEDGE);
    // For an ICON the first value is the number of a picture rather than a text.
    EXPECT_EQ(dialog.items[3].image, 32);
    // WS_GROUP is added to the styles a default button has anyway; it does not replace them.
    EXPECT_EQ(dialog.items[4].style, WS_CHILD | WS_VISIBLE | BS_DEFPUSHBUTTON | WS_TABSTOP | WS_GROUP);
}

TEST_F(Compiler, MenusKeysAndToolBars) {
    const auto file = compile(R"(
1 MENU
BEGIN
    POPUP "&File"
    BEGIN
        MENUITEM "&Open\tCtrl+O", 10
        MENUITEM SEPARATOR
        MENUITEM "&Print", 11, GRAYED, CHECKED
    END
END
2 MENUEX
BEGIN
    POPUP "&View", 9208, MFT_STRING, MFS_ENABLED, 5 BEGIN MENUITEM "&Zoom", 20, MFT_RADIOCHECK, MFS_CHECKED END
    MENUITEM "", , MFT_SEPARATOR
END
3 ACCELERATORS BEGIN "O", 10, VIRTKEY, CONTROL   "^C", 12   VK_F1, 13, VIRTKEY, SHIFT, ALT END
4 TOOLBAR 16, 15 BEGIN BUTTON 10 SEPARATOR BUTTON 11 END
)");
    ASSERT_TRUE(file);
    const auto menu = get<MenuTemplate>(*file, ResourceType::Menu, 1);
    ASSERT_EQ(menu.items.at(0).items.size(), 3u);
    EXPECT_EQ(menu.items[0].items[0].text, u"&Open\tCtrl+O");
    EXPECT_EQ(menu.items[0].items[1].type, MFT_SEPARATOR);
    // Options after the id add up instead of the last one winning.
    EXPECT_EQ(menu.items[0].items[2].state, MFS_GRAYED | MFS_CHECKED);
    const auto extended = get<MenuTemplate>(*file, ResourceType::Menu, 2);
    EXPECT_EQ(extended.items.at(0).id, 9208u);
    EXPECT_EQ(extended.items[0].helpId, 5u);
    EXPECT_EQ(extended.items[0].items.at(0).type, MFT_RADIOCHECK);
    // The id is left empty between two commas, yet the value after it is still taken as the type.
    EXPECT_EQ(extended.items.at(1).type, MFT_SEPARATOR);

    const auto keys = get<AcceleratorTemplate>(*file, ResourceType::Accelerator, 3).keys;
    ASSERT_EQ(keys.size(), 3u);
    EXPECT_EQ(std::tuple(int(keys[0].flags), keys[0].key), std::tuple(FVIRTKEY | FCONTROL, 'O'));
    // "^C" becomes the control character itself: C is 0x43, less 0x40 gives 3. It needs no flags,
    // unlike "O" with CONTROL, which stays a virtual key.
    EXPECT_EQ(std::tuple(int(keys[1].flags), keys[1].key), std::tuple(0, 3));
    EXPECT_EQ(std::tuple(int(keys[2].flags), keys[2].key), std::tuple(FVIRTKEY | FSHIFT | FALT, 0x70));
    // A separator takes a place in the list as command 0.
    EXPECT_EQ(get<ToolBarTemplate>(*file, ResourceType::ToolBar, 4).commands,
              (std::vector<uint16_t>{10, 0, 11}));
}

TEST_F(Compiler, PicturesKeepTheirDepth) {
    const auto makePng = [this](const char* name, PixelFormat format, COLORREF colour) {
        const auto surface = Surface::create(9, 3, format);
        // With black as entry 0 and white as entry 1, a white pixel is a set bit. The pixel drawn
        // is the last one of the 9 x 3 picture, so a wrong row length would show.
        if (format == PixelFormat::Mono)
            surface->colours = {RGB(0, 0, 0), RGB(255, 255, 255)};
        surface->setPixel(8, 2, colour);
        EXPECT_TRUE(savePng(*surface, path(name)));
    };
    makePng("mono.png", PixelFormat::Mono, RGB(255, 255, 255));
    makePng("colour.png", PixelFormat::Rgb24, RGB(10, 20, 30));
    // 2 x 2, 4 bits, bottom row first: a red pixel at the bottom left, a green one at the top right.
    std::string bmp("BM\x7E\0\0\0\0\0\0\0\x76\0\0\0\x28\0\0\0\2\0\0\0\2\0\0\0\1\0\4\0", 30);
    // The 14 bytes of the file header and 40 of the picture header make 54; the 24 not spelled out
    // are zero.
    bmp.resize(54);
    // Sixteen colours of four bytes, in the order blue, green, red, unused. Byte 4 * 1 + 2 is thus
    // the red of entry 1, and 4 * 2 + 1 the green of entry 2.
    std::string palette(64, '\0');
    palette[4 * 1 + 2] = '\xFF';
    palette[4 * 2 + 1] = '\xFF';
    // Two pixels share a byte, the left one in the upper half, and rows are padded to 4 bytes:
    // 0x10 is entry 1 then 0, 0x02 is entry 0 then 2. The length is given because the text
    // contains zero bytes.
    bmp += palette + std::string("\x10\0\0\0\x02\0\0\0", 8);
    write("small.bmp", bmp);

    const auto file = compile(R"(1 BITMAP "mono.png"  2 BITMAP "colour.png"  3 BITMAP "small.bmp"
1 CURSOR "colour.png", 8, 2)");
    ASSERT_TRUE(file);
    const auto mono = get<ImageTemplate>(*file, ResourceType::Bitmap, 1);
    EXPECT_EQ(std::tuple(int(mono.bits), mono.width, mono.height), std::tuple(1, 9, 3));
    // Nine pixels need 2 bytes, padded to 4 per row. Row 2 starts at byte 8, and pixel 8 is the
    // top bit of the byte after that.
    EXPECT_EQ(mono.pixels[2 * 4 + 1], 0x80);
    const auto colour = get<ImageTemplate>(*file, ResourceType::Bitmap, 2);
    EXPECT_EQ(int(colour.bits), 24);
    // Bytes are stored blue first, so the first byte of pixel 8 is the 30 of RGB(10, 20, 30).
    EXPECT_EQ(colour.pixels[2 * colour.stride() + 8 * 3], 30);
    const auto small = get<ImageTemplate>(*file, ResourceType::Bitmap, 3);
    EXPECT_EQ(int(small.bits), 4);
    EXPECT_EQ(small.colours[1], RGB(255, 0, 0));
    // The rows have been turned round: the file has the bottom row first, the template the top
    // one.
    EXPECT_EQ(small.pixels, (std::vector<uint8_t>{0x02, 0, 0, 0, 0x10, 0, 0, 0}));
    EXPECT_EQ(get<ImageTemplate>(*file, ResourceType::Cursor, 1).hotX, 8);

    // The cuts fall in the headers (up to 54), in the palette (up to 118) and in the pixels (up to
    // 126).
    for (const size_t length : {30u, 60u, 120u}) {
        write("cut.bmp", bmp.substr(0, length));
        write("a.rc", "1 BITMAP \"cut.bmp\"");
        EXPECT_NE(run("-o b.res a.rc").find("a.rc:1: error: the BMP file "), std::string::npos) << length;
    }
}

TEST_F(Compiler, WritesWhatItReadAndJoinsScripts) {
    std::filesystem::create_directory(folder / "shared");
    write("shared/ids.h", "#define NAME 7\n");
    write("shared/class.rgs", "HKCR { }");
    write("a.rc", "#include \"shared/ids.h\"\nNAME REGISTRY \"shared/class.rgs\"");
    write("b.rc", "STRINGTABLE BEGIN 7 \"seven\" END");
    EXPECT_EQ(run("-I . -d a.d -o a.res a.rc b.rc"), "");
    std::ostringstream rule;
    rule << std::ifstream(path("a.d")).rdbuf();
    // A rule for make, with the scripts, the header and the file taken in by REGISTRY. The header
    // is read before class.rgs but listed after it, so the list does not follow the order of
    // reading.
    EXPECT_EQ(rule.str(), "a.res: \\\n  a.rc \\\n  b.rc \\\n  shared/class.rgs \\\n  shared/ids.h\n");
    const auto file = ResourceFile::load(path("a.res"));
    ASSERT_TRUE(file);
    // The eight characters of "HKCR { }" are stored as they are. The text with the same number 7
    // comes from the second script.
    EXPECT_EQ(file->find(ResourceType::Registry, 7).size(), 8u);
    EXPECT_EQ(textOf(*file, 7), u"seven");
}

TEST_F(Compiler, ComparesLanguages) {
    // Text 1 differs between the languages and must not be reported: what counts is which ids
    // exist. Ids 2 and 4 are each missing on one side.
    write("e.rc", "STRINGTABLE BEGIN 1 \"one\" 2 \"two\" END  3 MENU BEGIN END");
    write("g.rc", "STRINGTABLE BEGIN 1 \"eins\" 4 \"vier\" END  3 MENU BEGIN END");
    run("-o e.res e.rc");
    run("-o g.res g.rc");
    EXPECT_EQ(run("--compare e.res g.res"), "e.res: STRING 4 is missing, g.res has it\n"
                                            "g.res: STRING 2 is missing, e.res has it\n");
    EXPECT_EQ(code, 1);
    EXPECT_EQ(run("--compare e.res e.res"), "");
    EXPECT_EQ(code, 0);
    // A script is not a compiled file, so there is nothing to compare. Exit code 2 keeps this
    // apart from 1, which means differences were found.
    run("--compare e.res e.rc");
    EXPECT_EQ(code, 2);
}

TEST_F(Compiler, TranslatesMnemonicsByTheirMenuAndAddsTheTextsOfATemplate) {
    // The first menu is numbered through a constant, whose name serves as the context in the
    // catalogue; the second has a bare number and so no such name.
    write("a.rc", R"(#define IDR_FIRST 7
        IDR_FIRST MENU BEGIN MENUITEM "&Open", 1 END
        8 MENU BEGIN MENUITEM "&Open", 1 END
        STRINGTABLE BEGIN 1 "&Open" END)");
    write("sources.pot", "#: a.cpp\nmsgctxt \"state\"\nmsgid \"Open\"\nmsgstr \"\"\n");
    write("de.po", R"(msgctxt "IDR_FIRST"
msgid "&Open"
msgstr "Ö&ffnen"

msgid "&Open"
msgstr "Öff&nen"

msgctxt "state"
msgid "Open"
msgstr "Offen"
)");
    ASSERT_EQ(run("-t de.po -o a.res a.rc sources.pot"), "");
    const auto file = ResourceFile::load(path("a.res"));
    EXPECT_EQ(get<MenuTemplate>(*file, ResourceType::Menu, 7).items.at(0).text, u"Ö&ffnen");
    // The catalogue's entry without context is not used for this menu, since its mnemonic was not
    // chosen for it. The text with id 1 does take that entry.
    EXPECT_EQ(get<MenuTemplate>(*file, ResourceType::Menu, 8).items.at(0).text, u"&Open");
    EXPECT_EQ(textOf(*file, 1), u"Öff&nen");
    // Texts from a .pot file have no id in a script, so theirs is computed from text and context,
    // here as in the program.
    EXPECT_EQ(textOf(*file, translationId(u"Open", u"state")), u"Offen");
}

TEST_F(Compiler, AppliesACatalogueAndListsItsTexts) {
    write("a.rc", R"(STRINGTABLE BEGIN
        1 "Open"  2 "Open" CONTEXT "state"  3 "Two\n""lines"""  4 "Unsure"  5 "Untranslated"  6 "" END
        7 MENU BEGIN MENUITEM "Open", 1 END)");
    // Three entries must leave their text alone: the header, whose empty msgid would otherwise
    // match text 6, the one marked fuzzy, and the one with an empty msgstr. Quoted lines that
    // follow each other are joined into one text.
    write("de.po", R"(msgid ""
msgstr "Language: de\n"

msgid "Open"
msgstr "Öffnen"

#, fuzzy
msgid "Unsure"
msgstr "Unsicher"

#: a.rc
msgctxt "state"
msgid "Open"
msgstr "Offen"

msgid ""
"Two\n"
"\"lines\""
msgstr "Zwei\n"
"\"Zeilen\""

msgid "Untranslated"
msgstr ""
)");
    ASSERT_EQ(run("-t de.po -x a.pot -o a.res a.rc"), "");
    const auto file = ResourceFile::load(path("a.res"));
    uint32_t id = 0;
    // The texts stand in the order of ids 1 to 6; `id` is raised once per turn, before it is used.
    for (const char16_t* text : {u"Öffnen", u"Offen", u"Zwei\n\"Zeilen\"", u"Unsure", u"Untranslated", u""})
        EXPECT_EQ(textOf(*file, ++id), text) << id;
    EXPECT_EQ(get<MenuTemplate>(*file, ResourceType::Menu, 7).items.at(0).text, u"Öffnen");

    std::ifstream listed(path("a.pot"));
    const std::string messages(std::istreambuf_iterator<char>(listed), {});
    EXPECT_NE(messages.find("#: a.rc\nmsgctxt \"state\"\nmsgid \"Open\"\n"), messages.npos);
    EXPECT_NE(messages.find(R"(msgid "Two\n\"lines\"")"), messages.npos);
    // The list just written is itself a valid catalogue. Being read back without complaint is what
    // is checked here.
    EXPECT_EQ(run("-t a.pot -o a.res a.rc"), "");

    write("de.po", "msgid \"Open\"\nmsgstr Öffnen\n");
    EXPECT_EQ(run("-t de.po -o a.res a.rc"), "de.po:2: error: expected a text in quotation marks\n");
    EXPECT_EQ(code, 1);
}
