// Bringing what was read to its ink.
#include "toolkit/kernel/reading/Measure.h"

#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"

#include <gtest/gtest.h>

namespace {

using namespace reading;

// "of 1.5% a month", with all letters at their ink.
struct PrintedLine {
    PrintedLine() {
        PageDraft draft({8000, 2000});
        draft.text({300, 300, 7700, 1700}, u"interest of 1.5% a month", {12});
        std::shared_ptr<store::Picture> picture;
        const store::TextRef text = KernelComposePage(*draft.finish(), 200, picture);
        page.emplace(*picture);
        for (const LLELetter& letter : text->body->children[0]->paragraphs[0]->letters)
            if (letter.unit == u' ')
                line.words.emplace_back();
            else
                add(letter);
        for (const Word& word : line.words)
            line.box = united(line.box, word.box);
        line.baseline = line.words[0].box.bottom;
    }
    std::vector<Line> measured() const {
        std::vector<Line> lines{line};
        measure(lines, *page);
        return lines;
    }

    std::optional<Cutout> page;
    Line line;

private:
    void add(const LLELetter& letter) {
        if (line.words.empty())
            line.words.emplace_back();
        Word& word = line.words.back();
        word.letters.push_back({letter.unit, 95, page->fromPage(letter.place)});
        word.box = united(word.box, word.letters.back().box);
    }
};

TEST(Measure, AShortWordTakesInTheLettersThatItsPlaceLacks) {
    PrintedLine printed;
    const std::vector<Line> right = printed.measured();
    Word &number = printed.line.words[2], &article = printed.line.words[3];
    number.box.left = number.letters[2].box.left; // "5%"
    article.box.right = centreOf(article.box).x;
    const std::vector<Line> measured = printed.measured();
    for (const size_t word : {1, 2, 3, 4})
        for (size_t i = 0; i < right[0].words[word].letters.size(); ++i) {
            const RECT &expected = right[0].words[word].letters[i].box,
                       &found = measured[0].words[word].letters[i].box;
            EXPECT_TRUE(EqualRect(&expected, &found)) << word << ", " << i;
        }
}

} // namespace
