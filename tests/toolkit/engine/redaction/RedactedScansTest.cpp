// Names on scans whose letters recognition places badly. What is left of them is judged by the places at
// which the page's maker has drawn each letter, not by what recognition says.
#include "tests/toolkit/engine/editing/Editor.h"
#include "toolkit/engine/redaction/Redaction.h"
#include "toolkit/engine/tree/Words.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/ReadPage.h"

using namespace store;

namespace {

struct Scan {
    const char* name;
    int dpi, depth;
    PageDraft::Look look;
    bool underlined = false;
    bool touching = false; // the letters of a word, and its line
};

const Scan scans[] = {
    {"coarse", 150, 1, {.points = 11}},
    {"coarse and slanted", 150, 1, {.points = 11, .italic = true}},
    {"coarse and underlined", 150, 1, {.points = 12}, true},
    {"underlined", 300, 8, {.points = 11}, true},
    {"underlined and touching", 300, 8, {.points = 11, .face = u"Arial"}, true, true},
    {"fine", 300, 8, {.points = 11}},
};

// Names and other words take turns.
constexpr std::u16string_view lines = u"Judith Wagner, who Fjodor Pylypenko, and Martin Jackson\n"
                                      u"Judith Yardley said Quentin Vogel was William Fairfax\n"
                                      u"from Margaret Tillage in Jeffrey Marlowe on Anna Whitehouse\n"
                                      u"Judith Maier the Fjodor Jackson the William Maier left";
// Each of them is preceded by a first name and a single blank, on which the search for the start
// of the underline relies.
constexpr const char16_t* names[] = {u"Wagner",  u"Pylypenko", u"Jackson", u"Yardley",    u"Vogel",
                                     u"Fairfax", u"Tillage",   u"Marlowe", u"Whitehouse", u"Maier"};

struct RedactedScans : testing::TestWithParam<Scan> {
    // Calls `treat` with each occurrence of a name.
    template <class Treat>
    static void forEachName(const std::u16string& text, Treat treat) {
        for (const std::u16string_view name : names)
            for (size_t at = text.find(name); at != text.npos; at = text.find(name, at + 1))
                treat(LLERange{int(at), int(at + name.size())});
    }
    // INT32_MAX as the end stands for the whole text, however long it is.
    static std::u16string textOf(const engine::PageTree& tree) { return tree.string({0, INT32_MAX}); }
};

TEST_P(RedactedScans, KeepNothingOfANameAndAllOfItsNeighbours) {
    const Scan& scan = GetParam();
    PageDraft draft({11000, 3000});
    draft.text({600, 600, 10600, 2800}, std::u16string(lines), scan.look);
    std::shared_ptr<Picture> drawn;
    const engine::PageTree truth(KernelComposePage(*draft.finish(), scan.dpi, drawn));
    const auto placeOf = [&](int position) { return drawn->inPixels(truth.letterAt(position).place); };

    std::vector<RECT> rules;
    std::vector<bool> isSecret(size_t(truth.length()));
    // Positions in the drawn text and in the text that was read are kept apart: `isSecret` and the
    // rules belong to the first, `found` further down to the second.
    forEachName(textOf(truth), [&](LLERange name) {
        std::fill(isSecret.begin() + name.start, isSecret.begin() + name.end, true);
        // Two letters before the surname is the end of the first name, from where the search runs
        // back to the blank before it. For "Judith Wagner" it starts at 7 - 2 = 5 and finds none,
        // and npos + 1 gives 0, the start of the text.
        const size_t firstName = textOf(truth).find_last_of(u" \n", size_t(name.start) - 2) + 1;
        const RECT start = placeOf(int(firstName));
        // At 300 dpi the rule is 2 pixels thick and lies 2 pixels below the letters, at 150 dpi it
        // is 1 pixel each time. A touching rule starts right at their bottom.
        const int baseline = start.bottom + (scan.touching ? 0 : scan.dpi / 150);
        rules.push_back({start.left, baseline, placeOf(name.end - 1).right, baseline + scan.dpi / 150});
    });
    // The rules are collected even if they aren't drawn, because their number also tells how many
    // names there are.
    const Pixels before =
        drawn->pixels().blackened(scan.underlined ? rules : std::vector<RECT>()).inDepth(scan.depth);
    auto picture = Picture::from(before, scan.dpi, scan.dpi);

    const TextRef read = KernelReadPage(ReadingJob(picture, {}, true, 0), [](int) { return true; }).text;
    engine::NodeIds ids;
    engine::PageEditor editor{engine::PageTree(read), ids};
    std::vector<LLERange> found;
    forEachName(textOf(editor.tree()), [&](LLERange name) { found.push_back(name); });
    // A name that was not read would keep its ink, and the checks of the pixels would blame
    // redaction for it.
    ASSERT_EQ(found.size(), rules.size()) << "not all names were read";
    ASSERT_TRUE(engine::redact(editor, found, picture));

    const Pixels original = before.inDepth(1), after = picture->pixels().inDepth(1);
    // Each letter is judged by itself. The place of a secret one must be black to the last pixel,
    // whereas a neighbour may gain ink on up to a quarter of its place, as boxes of slanted or
    // touching letters can overlap.
    for (int position = 0; position < truth.length(); ++position) {
        if (engine::isSpace(truth.letterAt(position).unit))
            continue;
        const RECT place = placeOf(position);
        const int64_t area = int64_t(place.right - place.left) * (place.bottom - place.top);
        // A failure shows the letter with up to nine letters before it.
        const std::string context = platform::toUtf8(truth.string({std::max(position - 9, 0), position + 1}));
        if (isSecret[size_t(position)])
            EXPECT_EQ(after.countInk(place), area) << context;
        else
            EXPECT_LE(after.countInk(place) - original.countInk(place), area / 4) << context;
    }
}

// Names of tests may hold letters, digits and underscores but no blanks.
INSTANTIATE_TEST_SUITE_P(Made, RedactedScans, testing::ValuesIn(scans), [](const auto& info) {
    std::string name = info.param.name;
    std::ranges::replace(name, ' ', '_');
    return name;
});

} // namespace
