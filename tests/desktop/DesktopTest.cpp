// What joins the platform to a desktop, fed with the events that SDL gives for real keyboards and clipboards.
#include "desktop/Clipboard.h"
#include "desktop/Keyboard.h"
#include "desktop/Printers.h"
#include "desktop/SoundDevice.h"
#include "platform/core/Text.h"
#include "platform/gdi/Copy.h"
#include "platform/gdi/Printer.h"
#include "platform/robot/Robot.h"
#include "platform/user/Input.h"
#include "platform/user/Window.h"
#include "platform/widgets/ClipboardText.h"
#include "toolkit/speech/SoundOutput.h"
#include "toolkit/speech/Speaker.h"

#include <gtest/gtest.h>

#include <fstream>
#include <functional>
#include <random>
#include <sstream>

using namespace desktop;

namespace {

// One key press in SDL's terms: the physical key, what the layout puts on it, and the text that
// SDL reports after it. A null text means that no text event follows, as for a dead key or Ctrl.
struct Stroke {
    SDL_Scancode place;
    SDL_Keycode label;
    const char* text = nullptr;
    Uint16 modifiers = KMOD_NONE;
};

TEST(Keyboard, CharactersComeFromTheTextAndShortcutsFromTheKeys) {
    // Ctrl's own press already carries its modifier. In the Russian case the key in A's place is
    // labelled ф, so the label can't reveal the shortcut. If ф were typed instead, the field
    // wouldn't end up empty.
    const Stroke control{SDL_SCANCODE_LCTRL, SDLK_LCTRL, nullptr, KMOD_LCTRL};
    const struct {
        const char* name;
        std::vector<Stroke> strokes;
        // The field's whole content afterwards, which also shows whether the "old" from the start
        // has survived.
        std::u16string text;
    } cases[] = {
        {"German dead key", {{SDL_SCANCODE_EQUALS, 0xB4}, {SDL_SCANCODE_E, SDLK_e, "é"}}, u"oldé"},
        {"German AltGr", {{SDL_SCANCODE_Q, SDLK_q, "@", KMOD_RALT}}, u"old@"},
        {"French top row", {{SDL_SCANCODE_1, SDLK_1, "&"}, {SDL_SCANCODE_2, SDLK_2, "é"}}, u"old&é"},
        {"Russian letter", {{SDL_SCANCODE_A, 0x444, "ф"}}, u"oldф"},
        {"Russian Ctrl+A",
         {control, {SDL_SCANCODE_A, 0x444, "ф", KMOD_LCTRL}, {SDL_SCANCODE_DELETE, SDLK_DELETE}},
         u""},
        {"input method", {{SDL_SCANCODE_SPACE, SDLK_SPACE, "日本"}}, u"old日本"},
    };
    for (const auto& each : cases) {
        platform::Robot robot;
        const platform::Seen field = CreateWindowEx(0, u"Edit", u"old", WS_POPUP | WS_VISIBLE, 0, 0, 99, 20,
                                                    nullptr, nullptr, nullptr, nullptr);
        SetFocus(field);
        // Puts the caret behind "old", where the expected texts have the new characters.
        robot.key(VK_END);
        // A new one for each case, so that no pending key passes from one layout to the next.
        Keyboard keyboard;
        for (const Stroke& stroke : each.strokes) {
            keyboard.TakeKey({.type = SDL_KEYDOWN, .keysym = {stroke.place, stroke.label, stroke.modifiers}});
            // SDL sends the text after its key. Both have to be in before the flush, or the key
            // would be judged without its characters.
            if (stroke.text)
                keyboard.TakeText(stroke.text);
            keyboard.Flush();
        }
        // The strokes are presses without releases, so Ctrl could still count as held when the
        // next case begins.
        robot.keyUp(VK_CONTROL);
        EXPECT_EQ(field.text(), each.text) << each.name;
        DestroyWindow(field);
    }
}

TEST(TextClipboard, TheNewerTextWinsAndLineEndsAreTranslated) {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    // SDL's clipboard belongs to its video part, which therefore has to run first. The dummy
    // driver needs no screen.
    ASSERT_EQ(SDL_VideoInit(nullptr), 0);
    TextClipboard clipboard;
    SDL_SetClipboardText("from\noutside");
    clipboard.Take();
    EXPECT_EQ(platform::clipboardText(nullptr), u"from\r\noutside");

    SDL_SetClipboardText("older");
    // Copied after "older", which hasn't been taken yet. Take must therefore leave this text
    // alone, and Give has to replace the older one outside.
    platform::copyText(nullptr, u"from\r\ninside");
    clipboard.Take();
    clipboard.Give();
    char* const text = SDL_GetClipboardText();
    EXPECT_STREQ(text, "from\ninside");
    // SDL returns a copy that the caller has to free.
    SDL_free(text);
    SDL_VideoQuit();
}

TEST(SoundDevice, SpeechReachesTheDeviceAndEndsWithoutOne) {
    const std::string recording = testing::TempDir() + "sound-" + std::to_string(getpid());
    // SDL's disk driver writes the samples to this file instead of playing them.
    setenv("SDL_DISKAUDIOFILE", recording.c_str(), 1);
    speech::Synthesizer& synthesizer = speech::loadSynthesizer();
    ASSERT_TRUE(synthesizer.start());
    // No driver has the first name, so no device opens, and the wait below must still come to an
    // end. The second run leaves the recording.
    for (const char* driver : {"none of them", "disk"}) {
        setenv("SDL_AUDIODRIVER", driver, 1);
        const SoundDevice device;
        speech::Speaker speaker(synthesizer);
        speaker.setManner(
            {.voiceFile = synthesizer.voices().front().file, .wordsPerMinute = 250, .volume = 100});
        speaker.say(u"One, two, three, four");
        speech::waitUntilSpoken();
    }
    // Closes the audio before the recording is read, so that the file is complete.
    SDL_AudioQuit();
    const std::string sound = (std::ostringstream() << std::ifstream(recording).rdbuf()).str();
    // An empty recording, or one of nothing but zero bytes, gives npos and fails.
    EXPECT_NE(sound.find_first_not_of('\0'), std::string::npos);
    std::remove(recording.c_str());
}

TEST(PdfFiles, WritesAJobAndSaysWhere) {
    std::u16string report;
    const Printers printers([&](std::u16string text) { report = std::move(text); });
    const auto print = [](const std::u16string& file) {
        const HDC context = CreateDCW(nullptr, u"PDF file", nullptr, nullptr);
        // The third member names the output file. It points into the caller's string, which
        // outlives the job.
        const DOCINFOW job{sizeof job, u"Letter", file.c_str()};
        StartDocW(context, &job);
        StartPage(context);
        EndPage(context);
        EndDoc(context);
        DeleteDC(context);
    };
    const HDC givenUp = CreateDCW(nullptr, u"PDF file", nullptr, nullptr); // leaves nothing to the next job
    const DOCINFOW draft{sizeof draft, u"Draft"};
    StartDocW(givenUp, &draft);
    StartPage(givenUp);
    EndPage(givenUp);
    // Ends the job in place of EndDoc. The report must stay empty, since nothing was printed.
    AbortDoc(givenUp);
    DeleteDC(givenUp);
    EXPECT_EQ(report, u"");

    const std::string path = testing::TempDir() + "print-" + std::to_string(getpid()) + ".pdf";
    print(platform::fromUtf8(path));
    EXPECT_EQ(report, u"The pages have been printed to\n" + platform::fromUtf8(path));
    const std::string pdf = (std::ostringstream() << std::ifstream(path).rdbuf()).str();
    // A4 in points of 1/72 inch: 210 mm / 25.4 * 72 = 595 and 297 mm gives 842.
    EXPECT_NE(pdf.find("/MediaBox[0 0 595 842]"), std::string::npos);
    // The first and the last match are the same, so there is no second picture, such as one left
    // by the draft.
    EXPECT_EQ(pdf.find("/Subtype/Image"), pdf.rfind("/Subtype/Image"));
    // A PDF ends with the byte offset of its cross-reference table. The 9 skips the word
    // "startxref", stoul skips the line break, and the offset must lead to "xref".
    EXPECT_EQ(pdf.substr(std::stoul(pdf.substr(pdf.rfind("startxref") + 9)), 4), "xref");
    std::remove(path.c_str());

    // Copies are sheets of their own, and share what they show.
    const DEVMODEW twice{DM_COPIES | DM_COLLATE, DMORIENT_PORTRAIT, 2, 1};
    const HDC context = CreateDCW(nullptr, u"PDF file", nullptr, &twice);
    const std::u16string file = platform::fromUtf8(path);
    const DOCINFOW job{sizeof job, u"Letter", file.c_str()};
    StartDocW(context, &job);
    // Two pages in two copies make the four sheets of "/Count 4".
    for (int page = 0; page < 2; ++page) {
        StartPage(context);
        EndPage(context);
    }
    EndDoc(context);
    DeleteDC(context);
    const std::string copies = (std::ostringstream() << std::ifstream(path).rdbuf()).str();
    EXPECT_NE(copies.find("/Count 4"), std::string::npos);
    const std::string picture = "/Subtype/Image";
    // Exactly two pictures may be found, one for each page. Four would mean that the second copy
    // had stored its own.
    const size_t first = copies.find(picture), second = copies.find(picture, first + 1);
    EXPECT_NE(second, std::string::npos);
    EXPECT_EQ(copies.find(picture, second + 1), std::string::npos);
    std::remove(path.c_str());

    // The folder doesn't exist, so the file can't be created, and the person must hear of it.
    print(u"/no/such/folder.pdf");
    EXPECT_TRUE(report.starts_with(u"The printed pages could not be written"));
}

// A scan as it comes from paper, whose every pixel differs from the next.
TEST(PdfFiles, PacksScansAsPhotographsAndNothingElse) {
    const Printers printers([](std::u16string) {});
    const std::string path = testing::TempDir() + "scan-" + std::to_string(getpid()) + ".pdf";
    const auto print = [&](const std::function<uint32_t(uint32_t random)>& colour) {
        // 1500 * 1500 pixels are 2.25 million, or 6.75 MB at three bytes each, which the size
        // limit below is to be measured against.
        constexpr int side = 1500;
        std::vector<uint32_t> pixels(side * side);
        // The default seed gives the same pixels in every run.
        std::minstd_rand random;
        for (uint32_t& pixel : pixels)
            pixel = colour(uint32_t(random() >> 8) % 256);
        const HDC context = CreateDCW(nullptr, u"PDF file", nullptr, nullptr);
        const std::u16string file = platform::fromUtf8(path);
        const DOCINFOW job{sizeof job, u"Scan", file.c_str()};
        StartDocW(context, &job);
        StartPage(context);
        BITMAPINFO format{};
        format.bmiHeader = {.biSize = sizeof(BITMAPINFOHEADER),
                            .biWidth = side,
                            .biHeight = side,
                            .biPlanes = 1,
                            .biBitCount = 32};
        StretchDIBits(context, 0, 0, side, side, 0, 0, side, side, pixels.data(), &format, DIB_RGB_COLORS,
                      SRCCOPY);
        EndPage(context);
        EndDoc(context);
        DeleteDC(context);
        const std::string pdf = (std::ostringstream() << std::ifstream(path).rdbuf()).str();
        // Removed at once, so that the second job can't be judged by the first one's file.
        std::remove(path.c_str());
        return pdf;
    };
    // Varies red alone: random / 8 is at most 31, so red runs from 0xC8 to 0xE7 and never carries
    // over into other bits. DCTDecode is JPEG.
    const std::string scan = print([](uint32_t random) { return 0xC8C8BE + (random / 8 << 16); });
    EXPECT_NE(scan.find("/Filter/DCTDecode"), std::string::npos);
    EXPECT_LT(scan.size(), 1'500'000u);
    // Just black and white, where JPEG would blur the edges. This must be packed without loss, as
    // FlateDecode does.
    const std::string fax = print([](uint32_t random) { return random > 127 ? 0xFFFFFF : 0; });
    EXPECT_NE(fax.find("/Filter/FlateDecode"), std::string::npos);
}

} // namespace
