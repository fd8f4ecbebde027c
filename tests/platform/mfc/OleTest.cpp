// Data that is handed over on demand, and the rules of a drop target that scrolls.
#include "platform/mfc/Ole.h"
#include "platform/core/Files.h"
#include "platform/robot/Robot.h"
#include "tests/platform/mfc/Desk.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

// Passes data through the clipboard and through simulated drags, and checks when it is rendered
// and which effect comes out. Source keeps one format ready and renders the other on request,
// while its static counters tell how many sources live and how often they rendered. Target gives
// preset answers and logs its calls. The Drags fixture ties both together: drag() presses the
// mouse in a temporary window, releases it over the registered one and returns what DoDragDrop
// reported.
const CLIPFORMAT pages = CLIPFORMAT(RegisterClipboardFormatW(u"Test Pages"));

// The block gets exactly the bytes of the text, without a terminating zero.
HGLOBAL memory(std::string_view text) {
    return makeGlobal({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}
// Takes it over.
std::string text(HGLOBAL block) {
    // The block is freed before the string is built, so these bytes must not point into it.
    const auto bytes = globalBytes(block);
    GlobalFree(block);
    return {bytes.begin(), bytes.end()};
}

class Source : public COleDataSource {
public:
    Source() {
        CacheGlobalData(CF_TEXT, memory("kept"));
        // Only promises the format; the data is made in OnRenderGlobalData.
        DelayRenderData(pages);
        ++alive;
    }
    ~Source() override { --alive; }
    // Static, because a source is deleted by its last release and can't be asked afterwards.
    inline static int alive = 0, rendered = 0;

private:
    BOOL OnRenderGlobalData(FORMATETC* format, HGLOBAL* block) override {
        ++rendered;
        *block = memory("rendered");
        return format->cfFormat == pages;
    }
};

// Answers as it is told and notes what it hears.
class Target : public COleDropTarget {
public:
    Log log;
    // A result of -1 from OnDropEx means that it didn't handle the drop, and OnDrop is called
    // next. With another value in taken the drop ends there.
    DROPEFFECT scroll = DROPEFFECT_NONE, wanted = DROPEFFECT_COPY, taken = DROPEFFECT(-1);

private:
    std::string at(const char* what, CPoint point) {
        return std::string(what) + " " + std::to_string(point.x) + "," + std::to_string(point.y);
    }
    DROPEFFECT OnDragScroll(CWnd*, DWORD, CPoint) override { return scroll; }
    DROPEFFECT OnDragEnter(CWnd*, COleDataObject* data, DWORD, CPoint point) override {
        log.push_back(at(data->IsDataAvailable(pages) ? "enter" : "enter without data", point));
        return wanted;
    }
    DROPEFFECT OnDragOver(CWnd*, COleDataObject*, DWORD, CPoint) override {
        // Repeats are folded into one entry, since their number depends on how many moves the drag
        // makes.
        if (log.empty() || log.back() != "over")
            log.push_back("over");
        return wanted;
    }
    void OnDragLeave(CWnd*) override { log.push_back("leave"); }
    DROPEFFECT OnDropEx(CWnd*, COleDataObject*, DROPEFFECT effect, DROPEFFECT, CPoint) override {
        log.push_back("try " + std::to_string(effect));
        return taken;
    }
    BOOL OnDrop(CWnd*, COleDataObject* data, DROPEFFECT, CPoint point) override {
        // GetGlobalData hands the block to its caller, and text() frees it.
        log.push_back(at(text(data->GetGlobalData(pages)).c_str(), point));
        return TRUE;
    }
};

class Drags : public testing::Test {
protected:
    Drags() {
        // The window must exist before the target registers with it, and be visible to lie under
        // the pointer.
        window.CreateEx(0, nullptr, nullptr, WS_POPUP | WS_VISIBLE, 100, 100, 200, 200, nullptr, nullptr);
        target.Register(&window);
    }
    // From a point beside the window to one inside it.
    DROPEFFECT drag(CPoint to, DWORD allowed = DROPEFFECT_COPY | DROPEFFECT_MOVE) {
        CWnd from;
        // Spans 400 to 450 across, clear of the target's window at 100 to 300.
        from.CreateEx(0, nullptr, nullptr, WS_POPUP | WS_VISIBLE, 400, 100, 50, 50, nullptr, nullptr);
        struct Starter : CWnd {
            DROPEFFECT effect = DROPEFFECT_NONE;
            DWORD allowed;
            // DoDragDrop returns only when the drag is over, so the whole drag happens inside this
            // one message, and effect is set when the button is up again.
            LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
                if (message == WM_LBUTTONDOWN)
                    effect = Source().DoDragDrop(allowed);
                return CWnd::WindowProc(message, wParam, lParam);
            }
        } starter;
        starter.allowed = allowed;
        starter.CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE, 0, 0, 50, 50, from, nullptr);
        robot.drag({Spot(starter.m_hWnd), Spot(window.m_hWnd, to)});
        return starter.effect;
    }

    Robot robot;
    CWnd window;
    Target target;
};

} // namespace

TEST(DataSource, RendersWhenAsked) {
    Robot robot;
    // The counter is shared by all sources, so earlier drags may have raised it.
    Source::rendered = 0;
    (new Source)->SetClipboard();
    // Nobody here kept the pointer; the clipboard's reference alone keeps the source alive.
    EXPECT_EQ(Source::alive, 1);
    EXPECT_NE(COleDataSource::GetClipboardOwner(), nullptr);
    {
        COleDataObject data;
        ASSERT_TRUE(data.AttachClipboard());
        EXPECT_TRUE(data.IsDataAvailable(pages));
        EXPECT_FALSE(data.IsDataAvailable(CF_DIB));
        // Asking whether a format is available must not render it.
        EXPECT_EQ(Source::rendered, 0);
        EXPECT_EQ(text(data.GetGlobalData(CF_TEXT)), "kept");
        EXPECT_EQ(text(data.GetGlobalData(pages)), "rendered");
        EXPECT_EQ(data.GetGlobalData(CF_DIB), nullptr);
        std::vector<CLIPFORMAT> formats;
        data.BeginEnumFormats();
        for (FORMATETC format; data.GetNextFormat(&format);)
            formats.push_back(format.cfFormat);
        EXPECT_TRUE(std::find(formats.begin(), formats.end(), pages) != formats.end());
    }
    COleDataSource::FlushClipboard(); // the data stays, its source goes
    EXPECT_EQ(COleDataSource::GetClipboardOwner(), nullptr);
    EXPECT_EQ(Source::alive, 0);
    COleDataObject data;
    ASSERT_TRUE(data.AttachClipboard());
    // No source is left to render, so this comes from what the flush stored.
    EXPECT_EQ(text(data.GetGlobalData(pages)), "rendered");
    // Leaves an empty clipboard to the tests that follow.
    OleSetClipboard(nullptr);
}

TEST_F(Drags, TheDropFallsBackToTheSimpleForm) {
    EXPECT_EQ(drag({50, 60}), DROPEFFECT_COPY);
    ASSERT_FALSE(target.log.empty());
    EXPECT_TRUE(target.log.front().starts_with("enter "));
    EXPECT_EQ(target.log.back(), "rendered 50,60");

    target.log.clear();
    target.taken = DROPEFFECT_MOVE;
    EXPECT_EQ(drag({50, 60}), DROPEFFECT_MOVE);
    // OnDropEx was offered DROPEFFECT_COPY, which is 1, and answered with a move itself, so OnDrop
    // added no line.
    EXPECT_EQ(target.log.back(), "try 1");

    // What the source doesn't allow can't happen.
    target.taken = DROPEFFECT(-1);
    target.log.clear();
    // The target wants a copy and the source allows only a move. They have nothing in common, so
    // releasing the button counts as leaving.
    EXPECT_EQ(drag({50, 60}, DROPEFFECT_MOVE), DROPEFFECT_NONE);
    EXPECT_EQ(target.log.back(), "leave");
}

TEST_F(Drags, AWindowThatScrollsTakesNothing) {
    target.scroll = DROPEFFECT_SCROLL;
    EXPECT_EQ(drag({50, 60}), DROPEFFECT_NONE);
    EXPECT_EQ(target.log, Log{"leave"}); // neither enter nor over

    target.scroll = DROPEFFECT_SCROLL | DROPEFFECT_COPY; // scrolls, and takes it all the same
    target.log.clear();
    EXPECT_EQ(drag({50, 60}), DROPEFFECT_COPY);
    EXPECT_EQ(target.log.back(), "rendered 50,60");
}

TEST(DataSource, ListsItsFormatsForReadingOnly) {
    auto* const source = new COleDataSource;
    source->DelayRenderData(CF_TEXT);
    for (const DWORD direction : {DATADIR_GET, DATADIR_SET}) {
        // Declared inside the loop, because the address of a CComPtr may be taken only while it is
        // empty.
        CComPtr<IEnumFORMATETC> formats;
        EXPECT_EQ(source->GetInterface()->EnumFormatEtc(direction, &formats), S_OK);
        FORMATETC format;
        // Asking for the formats to set succeeds too, but the list is empty, so Next ends at once
        // with S_FALSE.
        EXPECT_EQ(formats->Next(1, &format, nullptr), direction == DATADIR_GET ? S_OK : S_FALSE);
    }
    // Gives up the reference that the source was created with, which deletes it.
    source->InternalRelease();
}
