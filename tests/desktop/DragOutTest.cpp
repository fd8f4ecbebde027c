// Dragging to another program on an X server. That is a thread with windows of its own.
#include "desktop/Display.h"
#include "desktop/SelectionReader.h"
#include "platform/mfc/Ole.h"
#include "platform/user/Window.h"
#include "tests/desktop/Server.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <thread>

using namespace desktop;

namespace {

// How the other program treats a drag: it accepts, answers with a refusal, sends no status at all,
// or accepts and reads the data on XdndEnter, before any drop.
enum class Manner { Takes, Refuses, SaysNothing, AsksAtOnce };

// In the corner of the screen, with another window that hears for the one that is seen.
class OtherProgram {
public:
    explicit OtherProgram(Manner manner) : manner(manner) {
        const xcb_screen_t* const screen = xcb_setup_roots_iterator(xcb_get_setup(own.connection)).data;
        xcb_create_window(own.connection, XCB_COPY_FROM_PARENT, seen, screen->root, 0, 0, 50, 50, 0,
                          XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT, 0, nullptr);
        // The seen window gets just XdndProxy, which sends the dragging program on to own.window.
        // That one names itself as its proxy, by which Xdnd knows a valid one, and declares
        // protocol version 5.
        xcb_map_window(own.connection, seen);
        set(seen, "XdndProxy", own.window);
        set(own.window, "XdndProxy", own.window);
        set(own.window, "XdndAware", 5);
        // xcb collects requests. They have to be on their way before a drag looks for its target.
        xcb_flush(own.connection);
        thread = std::thread([this] { serve(); });
    }
    // Has to be called before the strings are read and before the object goes, since destroying a
    // thread that wasn't joined ends the program. The message has no type, which is the sign for
    // serve to return.
    void End() {
        own.Send(own.window, {.window = own.window});
        thread.join();
    }

    std::string heard, rich, text; // to be read at the end

private:
    void set(xcb_window_t window, const char* property, uint32_t value) {
        xcb_change_property(own.connection, XCB_PROP_MODE_REPLACE, window, own.Atom(property), XCB_ATOM_ATOM,
                            32, 1, &value);
    }

    void serve() {
        while (const auto event = Own(xcb_wait_for_event(own.connection))) {
            const auto& message = reinterpret_cast<const xcb_client_message_event_t&>(*event);
            // The mask drops the top bit, which X sets on events that another program has sent, as
            // these are.
            if ((event->response_type & 0x7F) != XCB_CLIENT_MESSAGE)
                continue;
            if (!message.type)
                return;
            const std::string name = own.NameOf(message.type);
            // How often a position is reported depends on timing, so repeats in a row are noted
            // once.
            if (!heard.ends_with(name))
                heard += " " + name;
            if (name == "XdndEnter" && manner == Manner::AsksAtOnce) {
                SelectionReader data("XdndSelection");
                const std::string given = read(data, "UTF8_STRING");
                // The first answer is dropped, and the text is set from the second XdndEnter on. A
                // test that finds it filled has thus seen the source come in again.
                if (std::exchange(isKnown, true)) // the first one comes too late
                    text = given;
            }
            if (name == "XdndPosition" && manner != Manner::SaysNothing)
                answer(message, "XdndStatus");
            if (name == "XdndDrop" && manner == Manner::AsksAtOnce) {
                answer(message, "XdndFinished");
            } else if (name == "XdndDrop") {
                // Read before XdndFinished is sent, because the source may give up its data after
                // that.
                SelectionReader data("XdndSelection");
                rich = read(data, "text/rtf");
                text = read(data, "UTF8_STRING");
                answer(message, "XdndFinished");
            }
        }
    }
    static std::string read(SelectionReader& data, const char* type) {
        const Bytes bytes = data.Read(type);
        return {bytes.begin(), bytes.end()};
    }
    void answer(const xcb_client_message_event_t& message, const char* type) {
        // The first number of an Xdnd message is the sender's window, where the reply goes.
        xcb_client_message_event_t reply{.window = message.data.data32[0], .type = own.Atom(type)};
        // The reply names the seen window, as the source doesn't know its target by the proxy.
        reply.data.data32[0] = seen;
        // The lowest bit means "accepted" in XdndStatus and "succeeded" in XdndFinished.
        reply.data.data32[1] = manner == Manner::Takes || manner == Manner::AsksAtOnce;
        own.Send(reply.window, reply);
    }

    const Manner manner;
    bool isKnown = false;
    SelectionWindow own;
    // Needs the connection, so it has to stay declared after own.
    const xcb_window_t seen = xcb_generate_id(own.connection);
    std::thread thread;
};

using Contents = std::vector<std::pair<UINT, std::string>>;

// The first time, the text takes as long as a page that must be recognised.
class SlowSource : public COleDataSource {
public:
    // Promises the format without its data, which is asked for through OnRenderGlobalData.
    SlowSource() { DelayRenderData(CF_UNICODETEXT); }
    BOOL OnRenderGlobalData(FORMATETC*, HGLOBAL* memory) override {
        // Just the first request takes 600 ms. The four bytes are "h" in UTF-16 and its
        // terminating zero.
        Sleep(std::exchange(isKnown, true) ? 0 : 600);
        *memory = platform::makeGlobal(std::array<uint8_t, 4>{'h'});
        return TRUE;
    }

private:
    bool isKnown = false;
};

DROPEFFECT drag(const Contents& contents) {
    // No contents stand for the slow source.
    auto* const source = contents.empty() ? new SlowSource : new COleDataSource;
    for (const auto& [format, data] : contents)
        source->CacheGlobalData(
            CLIPFORMAT(format),
            platform::makeGlobal({reinterpret_cast<const uint8_t*>(data.data()), data.size()}));
    // An empty start area, so that the mouse needn't leave one before the drag begins.
    const RECT atOnce{};
    const DROPEFFECT effect = source->DoDragDrop(DROPEFFECT_COPY | DROPEFFECT_MOVE, &atOnce);
    // The source counts its references, so it is released and not deleted.
    source->InternalRelease();
    return effect;
}

// From the middle of the screen to its corner.
DROPEFFECT dragOut(const Contents& contents) {
    Display display(u"Test", {480, 360});
    const HWND window = CreateWindowEx(0, u"Button", u"", WS_POPUP | WS_VISIBLE, 0, 0, 10, 10, nullptr,
                                       nullptr, nullptr, nullptr);
    int left = 0, top = 0;
    SDL_GetWindowPosition(SDL_GetWindowFromID(1), &left, &top);
    const SDL_MouseButtonEvent press{.type = SDL_MOUSEBUTTONDOWN, .button = SDL_BUTTON_LEFT, .x = 9, .y = 9};
    // SDL counts from the window's corner. With the window at left = 200, x is -191, which is 9 on
    // the screen and so inside the other program's 50 by 50 pixels.
    const SDL_MouseButtonEvent release{
        .type = SDL_MOUSEBUTTONUP, .button = SDL_BUTTON_LEFT, .x = 9 - left, .y = 9 - top};
    // Both are queued before Run, so the release is already waiting when the press starts the
    // drag.
    for (const SDL_MouseButtonEvent& button : {press, release}) {
        SDL_Event event{.button = button};
        SDL_PushEvent(&event);
    }
    DROPEFFECT effect = DROPEFFECT_NONE;
    display.Run(window, [&](const MSG& message) {
        if (message.message != WM_LBUTTONDOWN)
            return false;
        // Comes back when the drag is over; destroying the window then ends Run.
        effect = drag(contents);
        DestroyWindow(window);
        return true;
    });
    return effect;
}

struct DragOutTest : testing::Test {
    DragOutTest() { setenv("SDL_VIDEODRIVER", "x11", 1); }

    // Each test gets a server of its own, started before any Display or OtherProgram connects.
    const Server server;
    const UINT rich = RegisterClipboardFormat(u"Rich Text Format");
};

TEST_F(DragOutTest, AnotherProgramGetsACopy) {
    OtherProgram other(Manner::Takes);
    // More than the 262,140 bytes that a plain X request can hold, so that large data is tried as
    // well.
    const std::string large = "{\\rtf1 " + std::string(600'000, 'x') + "}";
    // The length 12 keeps the zeros inside the literal. It is "hi\r\n!" in UTF-16 with a
    // terminator, and must arrive as UTF-8 with a plain line feed. The rich text must lose its
    // final zero, too.
    EXPECT_EQ(dragOut({{rich, large + '\0'}, {CF_UNICODETEXT, std::string("h\0i\0\r\0\n\0!\0\0\0", 12)}}),
              DROPEFFECT_COPY);
    other.End();
    EXPECT_EQ(other.heard, " XdndEnter XdndPosition XdndDrop");
    // Compared outside EXPECT_EQ, so that a failure prints the size and not 600,000 characters.
    EXPECT_TRUE(other.rich == large) << other.rich.size();
    EXPECT_EQ(other.text, "hi\n!");
}

TEST_F(DragOutTest, EndsWithoutADropWhereThatIsUnwantedOrNobodyAnswers) {
    for (const Manner manner : {Manner::Refuses, Manner::SaysNothing}) {
        OtherProgram other(manner);
        EXPECT_EQ(dragOut({{rich, "{\\rtf1 here}"}}), DROPEFFECT_NONE);
        other.End();
        // After a refusal as after silence, the source must take its leave instead of dropping.
        EXPECT_EQ(other.heard, " XdndEnter XdndPosition XdndLeave");
    }
}

TEST_F(DragOutTest, AProgramThatAsksAtOnceGetsSlowDataToo) {
    OtherProgram other(Manner::AsksAtOnce);
    EXPECT_EQ(dragOut({}), DROPEFFECT_COPY);
    other.End();
    EXPECT_EQ(other.text, "h");
}

// Thumbnails are dragged in a format that nobody else knows.
TEST_F(DragOutTest, OtherProgramsHearNothingOfPages) {
    // It would accept, so the silence below comes from the sender, which has no type to offer.
    OtherProgram other(Manner::Takes);
    EXPECT_EQ(dragOut({{RegisterClipboardFormat(u"Pages"), "page 3"}}), DROPEFFECT_NONE);
    other.End();
    EXPECT_EQ(other.heard, "");
}

} // namespace
