// Names on scans whose letters recognition places too widely or not at all: beside a drop cap, among specks,
// in the cells of a slanting table. All of their ink must go, and the words around them stay.
#include "tests/toolkit/engine/editing/Editor.h"
#include "tests/toolkit/engine/redaction/Blackening.h"
#include "toolkit/engine/redaction/Redaction.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/ReadPage.h"

#include <random>

using namespace store;

namespace {

// Composing the page and wrapping the scan in a Picture share this resolution, so that the places
// of the drawn letters and the pixels of the scan agree.
constexpr int dpi = 300;
// The drop cap is a text of its own, so the name that it begins is sought in two pieces, "J" and
// "udith". The "J" of "Jagger" is found as well, in the truth as in the reading, and its ink has
// to go too.
constexpr const char16_t* names[] = {u"Marlowe", u"Harrison", u"udith", u"J", u"Pylypenko", u"Quigley"};

const std::u16string prose =
    u"the harbour lay quiet under a low sky and Harrison saw the boats that had come in "
    u"during the night being unloaded by Quigley and Jagger who spoke little and "
    u"worked steadily before Marlowe said that Pylypenko had gone by the bridge.";

// The cut after 110 letters falls inside "unloaded", so that no name is split between the boxes.
// The box of the capital overlaps both others: the upper one starts at 1280, left of its right
// edge at 1500, the lower one at 1440, above its bottom at 1900.
TextRef withDropCap() {
    PageDraft draft({9000, 3000});
    draft.text({800, 780, 1500, 1900}, u"J", {.points = 40});
    draft.text({1280, 900, 8200, 1440}, u"udith and " + prose.substr(0, 110));
    draft.text({800, 1440, 8200, 2900}, prose.substr(110)); // its first letter stands under the drop cap
    return draft.finish();
}

TextRef plain() {
    PageDraft draft({9000, 3000});
    draft.text({800, 800, 8200, 2500}, u"And " + prose);
    return draft.finish();
}

// The first and the last line hold two names each, which makes just the four that the test asks
// for. So those below the edge of the zone must be read as well.
TextRef descenders() {
    PageDraft draft({9000, 3000});
    draft.text({800, 800, 8200, 2500}, u"seen by Harrison and Marlowe today\n"
                                       u"happened upon quaint paper again\n"
                                       u"seen by Harrison and Marlowe today");
    return draft.finish();
}

TextRef table() {
    PageDraft draft({9000, 3400});
    draft.table({800, 800, 8200, 2600},
                {{u"Name", u"Street and number", u"Town"},
                 {u"Harrison", u"Marlowe Road 11", u"London"},
                 {u"Smith", u"Quigley Square 5", u"Paris"},
                 {u"Pylypenko", u"High Street 17", u"Leeds"}},
                {});
    return draft.finish();
}

TextRef contents() {
    PageDraft draft({9000, 3400});
    draft.text({800, 800, 8200, 2600}, u"Harrison ........................................ 12\n"
                                       u"Marlowe ........................................ 27\n"
                                       u"The harbour ........................................ 31\n"
                                       u"Quigley ........................................ 45\n"
                                       u"Pylypenko ........................................ 58");
    return draft.finish();
}

// The entries below are filled in by position, so a new field belongs at the end. The page is held
// as a function and is drawn when its test runs.
struct Scan {
    const char* name;
    TextRef (*page)();
    double slant = 0;
    int specks = 0;
    bool hasPlaces = true; // the names; else they were typed in
    double mostTaken = 0.005;
    RECT zone = {}; // that was drawn, if any; what lies around it is read, too
};

const Scan scans[] = {
    {"drop_cap", withDropCap, 0, 0, true, 0.03},
    {"specks", plain, 0, 2500, true, 0.03},
    {"contents", contents},
    {"slanting_lines", plain, 0.14, 0, true, 0.016},
    {"slanting_table", table, -0.045},
    {"slanting_table_with_typed_names", table, -0.045, 0, false},
    // Its edge runs through the legs of the letters above the names.
    {"edge_of_a_zone", descenders, 0, 0, true, 0.005, {500, 500, 8500, 1370}},
};

struct RedactedInk : testing::TestWithParam<Scan> {
    // The search goes on one letter behind the last find, and the ranges exclude their end. They
    // come name by name, not in the order of the text.
    template <class Treat>
    static void forEachName(const engine::PageTree& tree, Treat treat) {
        const std::u16string text = tree.string({0, INT32_MAX});
        for (const std::u16string_view name : names)
            for (size_t at = text.find(name); at != text.npos; at = text.find(name, at + 1))
                treat(LLERange{int(at), int(at + name.size())});
    }
};

TEST_P(RedactedInk, GoesWithoutTheWordsAround) {
    const Scan& scan = GetParam();
    std::shared_ptr<Picture> drawn;
    const engine::PageTree truth(KernelComposePage(*scan.page(), dpi, drawn));
    std::vector<RECT> secrets, specks;
    forEachName(truth, [&](LLERange name) {
        // These places are pixels of the level page, so the ink within them has to be cut out
        // before it is turned.
        for (const LLELetter& letter : truth.letters(name))
            secrets.push_back(drawn->inPixels(letter.place));
    });
    const Pixels level = drawn->pixels();
    // The fixed seed gives the same specks in each run.
    std::mt19937 random(7);
    for (int i = 0; i < scan.specks; ++i) {
        const int x = int(random() % unsigned(level.width())), y = int(random() % unsigned(level.height()));
        specks.push_back({x, y, x + 2, y + 2});
    }
    // The specks are added after turning and are missing from the mask of the names below, so a
    // speck beside a name doesn't count as ink of the name.
    const Pixels scanned = level.rotated(scan.slant).blackened(specks);
    auto picture = Picture::from(scanned, dpi, dpi);

    ZoneOrder zones;
    if (!IsRectEmpty(&scan.zone))
        zones.push_back(std::make_shared<Zone>(
            Zone{.id = 1, .data = {.type = HM::ZT_TEXT, .shape = LLEShape(scan.zone)}}));
    const TextRef read = KernelReadPage(ReadingJob(picture, zones, true, 0), [](int) { return true; }).text;
    engine::NodeIds ids;
    engine::PageEditor editor{engine::PageTree(read), ids};
    std::vector<LLERange> found;
    forEachName(editor.tree(), [&](LLERange name) { found.push_back(name); });
    ASSERT_GE(found.size(), 4u) << platform::toUtf8(editor.tree().string({0, INT32_MAX}));
    // Without places the letters are like typed ones, and redaction has to find their ink by other
    // means. The number of letters stays the same, so the ranges in `found` still hold.
    if (!scan.hasPlaces)
        for (const LLERange name : found)
            editor.changeLetters(name, [](LLELetter& letter) { letter.place = {}; });
    ASSERT_TRUE(engine::redact(editor, found, picture));

    // The ink of the names is cut from the level page and then turned by the same slant, which
    // puts it on the pixels it has in the scan. `scanned` keeps the state before redaction.
    const auto [left, taken] =
        blackeningOf(scanned.inDepth(1), level.onlyWithin(secrets).rotated(scan.slant).inDepth(1),
                     picture->pixels().inDepth(1));
    EXPECT_EQ(left, 0);
    EXPECT_LT(taken, scan.mostTaken);
}

INSTANTIATE_TEST_SUITE_P(Made, RedactedInk, testing::ValuesIn(scans),
                         [](const auto& info) { return std::string(info.param.name); });

} // namespace
