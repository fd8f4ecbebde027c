#include "toolkit/kernel/reading/CapitalI.h"

#include "tests/toolkit/kernel/Scans.h"

#include <set>

namespace {

using reading::Element;
using reading::Line;
using reading::Word;

// The line starts with one empty word so that back() is valid for the first letter; a blank opens
// the next.
std::vector<Element> elementsWith(std::u16string_view text) {
    Line line{.words = {{}}};
    for (const char16_t unit : text)
        if (unit == u' ')
            line.words.emplace_back();
        else
            line.words.back().letters.push_back({unit, 90, {}});
    return {{.lines = {line}}};
}

// Neighbours matter: "lain" stays after "Had there" words but becomes "Iain" before "Low". The
// languages matter too: "lvor" is restored under the default pair, yet stays once Czech is among
// them.
TEST(CapitalI, StandsWhereNoWordBeginsWithASmallL) {
    const struct {
        const char16_t *read, *meant;
        std::vector<std::string> languages = {"eng", "deu"};
    } cases[] = {
        {u"(lvor Craddock, llse)", u"(Ivor Craddock, Ilse)"},
        {u"lllingworth and Mcllroy met Maclntosh", u"Illingworth and McIlroy met MacIntosh"},
        {u"Mcintyre, Macintosh, O’lllan-lves", u"McIntyre, Macintosh, O’Illan-Ives"},
        {u"Mr lain Hall and Hill, lain; lona", u"Mr Iain Hall and Hill, Iain; lona"},
        {u"Had lain there, lain Low", u"Had lain there, Iain Low"},
        {u"Côte d'lvoire", u"Côte d'Ivoire"},
        {u"letter lyric llegar llama lhe ljus Mclean Maclean",
         u"letter lyric llegar llama lhe ljus Mclean Maclean"},
        {u"5 lbs, lfd. Nr., lfde. Nr., lxii lmG", u"5 lbs, lfd. Nr., lfde. Nr., lxii lmG"},
        {u"lvor@mail.example lvor.txt lv2or lbrown2", u"lvor@mail.example lvor.txt lv2or lbrown2"},
        {u"lvice lvor", u"lvice lvor", {"eng", "ces"}},
    };
    // Only "lxii" is known to the callback, and it must come through unchanged.
    const std::set<std::u16string> dictionary{u"lxii"};
    for (const auto& [read, meant, languages] : cases) {
        std::vector<Element> elements = elementsWith(read);
        reading::restoreCapitalI(elements, languages,
                                 [&](const std::u16string& word) { return dictionary.contains(word); });
        EXPECT_EQ(platform::toUtf8(scans::textOf(elements[0].lines[0])), platform::toUtf8(meant));
    }
}

} // namespace
