/*
 * Prints known words on a page and keeps account of what may still be read or seen of them. The
 * constructor composes the page, notes where each word's ink lies and has the page read; turn()
 * rotates it and reads it again. A word's index in `prints` is its number everywhere: in `places`,
 * in the secret prints and in those in doubt. `now` holds the expected state, against which
 * expectText() checks the text in several formats and expectInk() the pixels of a redacted
 * picture.
 */
#include "tests/random/PrintedSheet.h"

#include "tests/toolkit/engine/redaction/Blackening.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/formats/Readers.h"
#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/engine/tree/PageTree.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"
#include "toolkit/kernel/ReadPage.h"

#include <gtest/gtest.h>

using namespace store;

// Words are runs of the letters a to z, and anything else parts them. Printed words may therefore
// hold nothing but these letters, or the numbering would slip.
std::vector<LLERange> rangesOfWords(std::u16string_view text) {
    std::vector<LLERange> ranges;
    for (int i = 0; i < int(text.size()); ++i)
        if (text[size_t(i)] >= u'a' && text[size_t(i)] <= u'z') {
            // Starts an empty range unless the last one ends right here. In "ab c", b extends 0-1
            // to 0-2, while c at 3 begins 3-4; the end is not included.
            if (ranges.empty() || ranges.back().end != i)
                ranges.push_back({i, i});
            ++ranges.back().end;
        }
    return ranges;
}

std::vector<std::u16string> wordsIn(std::u16string_view text) {
    std::vector<std::u16string> words;
    for (const LLERange word : rangesOfWords(text))
        words.emplace_back(text.substr(size_t(word.start), size_t(word.length())));
    return words;
}

static std::u16string stringOf(const TextRef& text) { return engine::PageTree(text).string({0, INT32_MAX}); }

// Two text boxes of two paragraphs each.
PrintedSheet::PrintedSheet(std::shared_ptr<HM::DocumentModel> owner, const std::vector<std::u16string>& words)
    : page(owner->newPage(nullptr)), document(std::move(owner)), prints(words) {
    // Eight words fill a box, the first five in one paragraph and the other three in the next.
    // There are places for two boxes, so a sheet takes up to 16 words.
    constexpr size_t inBox = 8, inParagraph = 5;
    PageDraft draft({7000, 3600});
    for (size_t first = 0; first < words.size(); first += inBox) {
        std::u16string text;
        for (size_t i = 0; i < inBox && first + i < words.size(); ++i)
            text += (i == 0 ? u"" : i == inParagraph ? u"\n" : u" ") + words[first + i];
        const int top = first == 0 ? 200 : 2000;
        draft.text({300, top, 6700, top + 1400}, text, {.points = 14});
    }
    const engine::PageTree drawn(KernelComposePage(*draft.finish(), 150, page->picture));
    // The words come back in the order in which they were printed, so each place gets the same
    // index as its word in `prints`.
    for (const LLERange word : rangesOfWords(stringOf(drawn.root()))) {
        RECT place{};
        // UnionRect() ignores an empty rectangle, so the first letter sets the place and the
        // others widen it.
        for (const LLELetter& letter : drawn.letters(word))
            UnionRect(&place, &place, &letter.place);
        places.push_back(place);
    }
    document->insert(-1, {page});
    read();
}

Word PrintedSheet::printed(const std::u16string& text) const {
    // Finds the first equal word, so the printed words have to differ from each other. A text that
    // was never printed gets the number prints.size().
    const int print = int(std::ranges::find(prints, text) - prints.begin());
    return {text, now.secretPrints.contains(print), print};
}

// True for a print in doubt that isn't secret and no longer stands on the page as it was printed.
// A word with the same number but an altered text doesn't count as standing.
bool PrintedSheet::mayTurnBlack(int print) const {
    const auto isAsPrinted = [&](const Word& word) {
        return word.print == print && word.text == prints[size_t(print)];
    };
    return now.printsInDoubt.contains(print) && !now.secretPrints.contains(print) &&
           std::ranges::none_of(now.words, isAsPrinted);
}

// A secret word that was typed may stand for anything that was deleted from the page. Of what was printed
// between two secret words that are side by side now, nobody knows whether it was a part of them.
void PrintedSheet::noteInkInDoubt() {
    // The end isn't included: secret prints 2 and 5 side by side put 3 and 4 in doubt, and prints
    // 2 and 3 put none. Doubts only add up here.
    const auto add = [&](int first, int end) {
        for (int print = first; print < end; ++print)
            now.printsInDoubt.insert(print);
    };
    const Word* last = nullptr;
    for (const Word& word : now.words) {
        if (word.isSecret && word.isTyped)
            add(0, int(prints.size()));
        else if (word.isSecret && last && last->isSecret)
            add(last->print + 1, word.print);
        last = &word;
    }
}

void PrintedSheet::read() {
    const ReadingJob job(page->picture, {}, true, 0);
    document->setText(*page, KernelReadPage(job, [](int) { return true; }).text, page->zones->revision);
    // The expected words are made anew from what was printed, not from what was recognised. Edits
    // are forgotten by this, but secret prints stay secret, since printed() looks them up.
    now.words.clear();
    for (const std::u16string& text : prints)
        now.words.push_back(printed(text));
}

void PrintedSheet::turn(int more) {
    turnPicture(more);
    // The page never stays upside down, as no direction of text below stands for that. From one
    // quarter, turn(1) arrives at two and goes on by two more to none.
    if (quarters == 2)
        turnPicture(2);
    read();
}

void PrintedSheet::turnPicture(int more) {
    // Kept from before the rotation, because the text is turned within the old size.
    const auto former = page->picture;
    ASSERT_TRUE(document->rotate(*page, 90 * more));
    // Counts from the upright page: three quarters and two more make one.
    quarters = (quarters + more) % 4;
    const int direction = quarters == 1   ? LLE_DIRECTION_DOWNWARDS
                          : quarters == 3 ? LLE_DIRECTION_UPWARDS
                                          : LLE_DIRECTION_HORIZONTAL;
    // What reading will find.
    const auto text =
        std::make_shared<PageText>(*Turn::quarters(more, false, former->sizeInTwips()).of(former->drawnFrom));
    text->size = page->picture->sizeInTwips();
    text->body = engine::changed(*text->body, [&](TextNode& body) {
        for (NodeRef& box : body.children)
            box = engine::changed(*box, [&](TextNode& turned) {
                // The box's source becomes its shape, and the source is left empty.
                turned.shape = std::exchange(turned.source, {});
                turned.direction = direction;
            });
    });
    // The next turn starts from this text, so it has to be turned as far as the picture is.
    page->picture->drawnFrom = text;
}

std::vector<std::u16string> PrintedSheet::readable() const {
    std::vector<std::u16string> texts;
    for (const Word& word : now.words)
        if (!word.isSecret)
            texts.push_back(word.text);
    return texts;
}

void PrintedSheet::expectText(const PageText& text) const {
    EXPECT_EQ(wordsIn(engine::PageTree(text).string({0, INT32_MAX})), readable());
    EXPECT_TRUE(LLEPastedPictures(text).empty()) << "they would show what the page's own picture has lost";
    for (const int format : {LLE_PAGESTREAM, LLE_ANSI, LLE_UTF16, LLE_RTF, LLE_CSV}) {
        std::vector<BYTE> bytes;
        // The range {-1, -1} has to yield the whole text, since all readable words are expected
        // from it.
        ASSERT_TRUE(LLEWriteText(text, {-1, -1}, format, bytes));
        std::u16string written;
        // The page stream and RTF are read back by the engine's own readers. From the rest only
        // the zero bytes are dropped, which makes plain letters of UTF-16 too: 61 00 becomes "a".
        if (format == LLE_PAGESTREAM)
            written = stringOf(engine::readPageStream(bytes));
        else if (format == LLE_RTF)
            written = stringOf(engine::readRichText(bytes));
        else
            std::ranges::copy_if(bytes, std::back_inserter(written), [](BYTE unit) { return unit != 0; });
        EXPECT_EQ(wordsIn(written), readable()) << "format " << format;
    }
}

void PrintedSheet::expectInk(const Pixels& before, const Picture& redacted) const {
    const Pixels after = redacted.pixels().inDepth(1);
    for (int print = 0; print < int(prints.size()); ++print) {
        // The places were noted on the page as first composed, so they are carried along through
        // every turn since then before they become pixels.
        RECT place = redacted.inPixels(page->poses.since(0).boundsOf(places[size_t(print)]));
        InflateRect(&place, 1, 1); // with all neighbours of its ink
        const Pixels word = before.part(place);
        const double left = blackeningOf(word, word, after.part(place)).nameLeft;
        const std::string text = platform::toUtf8(prints[size_t(print)]);
        // A secret word must have lost nearly all its ink and an untouched one must have kept most
        // of it. A word that may turn black is not checked, as either outcome is right.
        if (now.secretPrints.contains(print))
            EXPECT_LT(left, 0.1) << text; // the leg of a letter that was deleted may show
        else if (!mayTurnBlack(print))
            EXPECT_GT(left, 0.8) << text; // a bar may touch its outermost letter
    }
}
