// One step of proofreading, finding the next suspect word and ignoring it: on a page of 50,000 letters
// against one of 1,000.
#include "benchmarks/Ratio.h"

#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/LLEProofing.h"
#include "toolkit/store/Document.h"

#include <cstdlib>

namespace {

// A step takes the first suspect word of the page and ignores it, so the next step finds another
// one. When none is left, the page is closed and opened again with the text it had at first. Both
// page sizes have the same number of suspect letters, so they differ in what comes before them.
constexpr int paragraphLength = 500;

// Only the last two paragraphs have suspect words, as when the proofreader has nearly reached the page's end.
store::TextRef textOf(int letters) {
    auto box = std::make_shared<store::TextNode>();
    box->shape = RECT{0, 0, 9000, 9000};
    // Counts down, so that the last two paragraphs are those with left at 2 and 1. Of 50,000
    // letters these are 2 paragraphs in 100; of 1,000 they are the whole page.
    for (int left = letters / paragraphLength; left > 0; --left) {
        auto paragraph = std::make_shared<store::Paragraph>();
        for (int i = 0; i < paragraphLength; ++i)
            paragraph->letters.push_back(
                {.unit = u"word "[i % 5], .flags = left <= 2 ? LETTER_SUSPECTWORD : 0});
        box->paragraphs.push_back(paragraph);
    }
    auto body = std::make_shared<store::TextNode>();
    body->kind = store::LayoutKind::Body;
    body->children = {box};
    return std::make_shared<store::PageText>(store::PageText{.size = {9000, 9000}, .body = body});
}

class Proofreading {
public:
    explicit Proofreading(int letters) : text(textOf(letters)) {
        // The page gets no text here; startAgain gives it one.
        stored.pages.push_back(
            std::make_shared<store::Page>(store::Page{.id = {stored.id, 1}, .document = &stored}));
        engine.Open(_LS_OBJID{stored.id, 0});
    }

    void step() {
        LLEProofing& proofing = *engine.GetProofingHandler();
        LLEString word;
        LLERange range;
        if (proofing.IsUpdateProofingRequired())
            proofing.UpdateProofing(FALSE);
        // This ends because the reopened page has suspect words again. With a text that has none,
        // it would go on forever.
        while (!proofing.FindFirstSuspectWord(0, word, range))
            startAgain();
        if (!proofing.IgnoreSuspectWord(range, FALSE))
            std::abort();
    }

private:
    void startAgain() {
        engine.ClosePage();
        // The text is put back between closing and opening, so that the engine loads it with all
        // its suspect words.
        stored.pages[0]->text = text;
        engine.OpenPage(0);
    }

    const store::TextRef text;
    // Declared before the engine that works on it, so it is destroyed after it.
    store::Document stored;
    LLEDocument engine;
};

const Benchmark proofing([] {
    Proofreading large(50000), small(1000);
    ratio(
        "engine-proofing", 2, [&] { large.step(); }, [&] { small.step(); });
});

} // namespace
