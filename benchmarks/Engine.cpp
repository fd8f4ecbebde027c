// Painting, typing, undoing and replacing in the middle of a long page, against the same on a short page:
// they cost what they show or change, not what else the page holds.
#include "benchmarks/Ratio.h"
#include "tests/toolkit/engine/layout/ShownPage.h"

namespace {

// Paragraphs of 500 letters.
store::TextRef
pageOf(int letters,
       std::u16string_view words = u"the boats that had come in during the night were unloaded ") {
    store::Paragraph paragraph;
    for (size_t i = 0; i < 499; ++i)
        paragraph.letters.push_back({.unit = words[i % words.size()]});
    const auto box = std::make_shared<store::TextNode>(), body = std::make_shared<store::TextNode>();
    for (int i = 0; i < letters / 500; ++i)
        box->paragraphs.push_back(std::make_shared<store::Paragraph>(paragraph));
    box->shape = RECT{1440, 1440, 10466, 15398};
    body->kind = store::LayoutKind::Body;
    body->children = {box};
    return std::make_shared<store::PageText>(store::PageText{.body = body});
}

const Benchmark drawing([] {
    ShownPage large(pageOf(50000), formattedFormat), small(pageOf(1000), formattedFormat);
    // The window is as high as the short page's text, so that both show as many letters.
    const RECT extent = small.document.GetDocumentRect();
    const auto window = platform::Surface::create(extent.right, small.rectOf(small.at(999)).bottom,
                                                  platform::PixelFormat::Rgb32);
    const auto painting = [&](ShownPage& page, int position) {
        return [&, top = page.rectOf(page.at(position)).top] {
            for (int i = 0; i < 20; ++i)
                page.draw(window, {0, top}, {0, top, window->width, top + window->height});
        };
    };
    ratio("engine-draw", 2, painting(large, 25000), painting(small, 0));
});

// A page with the caret in its middle, and a window of some lines around it.
class EditedPage {
public:
    explicit EditedPage(int letters) : page(pageOf(letters), formattedFormat), caret(letters / 2 + 250) {
        page.document.UpdateDocument();
        page.select(caret, caret);
        const int top = page.rectOf(page.at(caret)).top - 100;
        shown = {0, top, page.document.GetDocumentRect().right, top + 160};
        window =
            platform::Surface::create(shown.right, shown.bottom - shown.top, platform::PixelFormat::Rgb32);
        page.document.SetViewRect(shown);
        repaint();
    }

    // The letter is deleted again, so that the page stays the same however often this runs.
    void type() {
        run(LLC_TYPE, 'x', 0);
        run(LLC_TYPE, LLE_KEY_BACKSPACE, LLE_KEYSTATE_KEY);
    }
    void undoAndRedo() {
        if (!page.document.GetUndoLevels())
            run(LLC_TYPE, 'x', 0);
        run(LLC_UNDO);
        run(LLC_REDO);
    }

private:
    // As a view does it.
    void run(LLE_COMMAND command, auto... arguments) {
        if (!page.document.DoCommand(command, arguments...))
            std::abort();
        page.selection().GetContext();
        repaint();
    }
    void repaint() {
        RECT invalid = page.document.GetInvalidRect();
        if (IntersectRect(&invalid, &invalid, &shown))
            page.draw(window, {0, shown.top}, invalid);
    }

    ShownPage page;
    const int caret;
    RECT shown{};
    std::shared_ptr<platform::Surface> window;
};

const Benchmark typing([] {
    EditedPage large(50000), small(1000);
    ratio(
        "engine-typing", 2, [&] { large.type(); }, [&] { small.type(); });
});

const Benchmark undoing([] {
    EditedPage large(50000), small(1000);
    ratio(
        "engine-undo", 2, [&] { large.undoAndRedo(); }, [&] { small.undoAndRedo(); });
});

// 10,000 hits in one call against as many in calls of 100. Both pages have a hit every five letters.
const Benchmark replacing([] {
    ShownPage large(pageOf(50000, u"word "), formattedFormat), small(pageOf(500, u"word "), formattedFormat);
    const auto replacingAll = [](ShownPage& page, int hits) {
        return [&page, hits] {
            for (int done = 0; done < 10000; done += hits) {
                LLEFindReplace search{
                    .flags = LLE_FIND_REPLACEALL, .findText = u"word", .replaceText = u"letter"};
                if (!page.document.FindReplaceText(search) || search.replacements != hits)
                    std::abort();
                page.document.DoCommand(LLC_UNDO);
            }
        };
    };
    ratio("engine-replace", 2, replacingAll(large, 10000), replacingAll(small, 100));
});

// The names of a list to redact, none of which the page has, against ordinary searches for them: what looking
// for a name takes of the page is made only once.
const Benchmark searching([] {
    ShownPage page(pageOf(10000), formattedFormat);
    const auto lookingFor = [&](DWORD how) {
        return [&page, how] {
            for (char16_t letter = u'a'; letter <= u'z'; ++letter) {
                LLEFindReplace search{.flags = LLE_FIND | how, .findText = std::u16string(u"thorn") + letter};
                if (page.document.FindReplaceText(search))
                    std::abort();
            }
        };
    };
    ratio("engine-find-listed", 2, lookingFor(LLE_FIND_TOMARK | LLE_FIND_TOREDACT), lookingFor(0));
});

} // namespace
