/*
 * Finds passages of the page that may be a wanted number with a given count of misread signs. find
 * takes passages from the page, and mayBeWanted turns each into signs, that is figures and gaps,
 * and has differenceOf set them against `own`, the signs of the wanted number. The outcome is the
 * count of differing signs and the objections to them, which are weighed by the length of the
 * number and by what stands beside the passage.
 */
#include "toolkit/engine/redaction/MisreadNumber.h"

#include "platform/core/Unicode.h"
#include "toolkit/engine/redaction/NameWords.h"
#include "toolkit/engine/redaction/Occurrences.h"

#include <algorithm>
#include <utility>

using namespace store;

namespace engine {
namespace {

constexpr size_t shortNumber = 3, longNumber = 5;
constexpr char16_t gap = u' ';

// In coarse or worn print, where a stroke also becomes the sign of a gap, such as a slash.
bool lookAlike(char16_t one, char16_t other) {
    // The string at index n has the figures that n may be taken for. Each pair is entered on both
    // sides, so a change to one string needs its counterpart.
    constexpr std::u16string_view alike[] = {u"1689", u"02347", u"137", u"12589",  u"1689",
                                             u"3689", u"0458",  u"12",  u"034569", u"03458"};
    if (one == gap || other == gap)
        return one == u'1' || one == u'7' || other == u'1' || other == u'7';
    // A unit below '0' wraps to a huge number and so fails the range test like a letter does.
    // Whatever isn't a figure counts as alike.
    const auto figure = size_t(one - u'0');
    return figure >= std::size(alike) || !platform::isDigit(other) ||
           alike[figure].find(other) != std::u16string_view::npos;
}

// "$1100" may be "51100".
bool isLikeFigure(char16_t sign) {
    return std::u16string_view(u"$§¢&@%?]}|").find(sign) != std::u16string_view::npos;
}

} // namespace

// "1850" and "2024" are years here, "1799" and "2100" aren't.
bool isYear(std::u16string_view text) {
    return text.size() == 4 && std::ranges::all_of(text, platform::isDigit) &&
           (text.starts_with(u"18") || text.starts_with(u"19") || text.starts_with(u"20"));
}

// signsOf reads the flags and the page, so `own` has to be initialised after them.
MisreadNumber::MisreadNumber(const PageTree& tree, const BareText& page, const BareText& wanted,
                             DWORD findFlags)
    : tree(tree), page(page), wanted(wanted), flags(findFlags), own(signsOf(wanted, wanted.letters)) {}

size_t MisreadNumber::mostMisread() const {
    const size_t count = wanted.letters.size();
    return count == shortNumber ? 1 : mostMisreadSigns(count);
}

// Finds passages with exactly this many misread signs: find(1) leaves out those that match in
// full.
std::vector<LLERange> MisreadNumber::find(size_t misread) const {
    return page.passagesThat(wanted.letters.size(), misread, [&](std::u16string_view passage) {
        return hasFigure(passage) && mayBeWanted(passage, misread);
    });
}

// Two signs that were made of one figure count as one: "GB0O5".
MisreadNumber::Signs MisreadNumber::signsOf(const BareText& text, std::u16string_view passage) const {
    const auto first = size_t(passage.data() - text.letters.data());
    // Only letters of the page have positions in the tree, so the signs of the wanted number are
    // never doubted.
    const bool isOnPage = &text == &page;
    Signs signs;
    signs.reserve(2 * passage.size());
    for (size_t i = 0; i < passage.size(); ++i) {
        if (i > 0 && text.partings[first + i])
            signs.push_back({gap, isOnPage && isDoubtfulBetween(first + i - 1, first + i)});
        const char16_t figure = asFigure(passage[i], flags);
        // In "0O" both become the same figure from different units, so the second is dropped; "00"
        // keeps both. After a gap the figure is always added.
        if (signs.empty() || signs.back().unit != figure || passage[i - 1] == passage[i])
            signs.push_back({figure, isOnPage && isDoubtful(tree.letterAt(page.positions[first + i]))});
    }
    return signs;
}

bool MisreadNumber::isDoubtfulBetween(size_t former, size_t next) const {
    for (int position = page.positions[former] + 1; position < page.positions[next]; ++position)
        if (isDoubtful(tree.letterAt(position)))
            return true;
    return false;
}

// With as few signs as can be; any of more than `most`.
MisreadNumber::Difference MisreadNumber::differenceOf(const Passage& passage, size_t most) const {
    const Signs& read = passage.signs;
    // The edge of a figure is easily taken for a 1, and one of two equal ones is easily overlooked.
    const auto withAdded = [&](Difference former, size_t i) {
        const char16_t unit = read[i].unit;
        return former.with(unit == gap || unit == u'1' || (i > 0 && read[i - 1].unit == unit),
                           read[i].isDoubted);
    };
    const auto withLost = [&](Difference former, size_t next, size_t at) {
        const char16_t unit = own[at].unit;
        return former.with(
            unit == gap || (at > 0 && own[at - 1].unit == unit) ||
                (at + 1 < own.size() && own[at + 1].unit == unit) || (next == 0 && passage.hasSignBefore) ||
                (next == read.size() && passage.hasSignBehind),
            (next > 0 && read[next - 1].isDoubted) || (next < read.size() && read[next].isDoubted));
    };
    // Edit distance in a single row: row[at] is the least difference between the signs read so far
    // and the first `at` of `own`. For `own` 5 1 the counts start as 0 1 2, become 1 0 1 after a 5
    // is read and 2 1 0 after a 1.
    std::vector<Difference> row(own.size() + 1);
    for (size_t at = 0; at < own.size(); ++at)
        row[at + 1] = withLost(row[at], 0, at);
    // Once every entry is above `most`, no later row can come back below it, so the rest needn't
    // be computed.
    for (size_t i = 0; i < read.size() && std::ranges::min(row).signs <= most; ++i) {
        // The row is overwritten in place, so `before` saves the entry of the former row that a
        // changed sign builds on.
        Difference before = std::exchange(row[0], withAdded(row[0], i));
        for (size_t at = 0; at < own.size(); ++at) {
            const char16_t one = read[i].unit, other = own[at].unit;
            const Difference changed =
                one == other ? before : before.with(lookAlike(one, other), read[i].isDoubted);
            // Has to come after `changed`, which needs the old value, and before the entry is
            // overwritten.
            before = row[at + 1];
            row[at + 1] = std::min({changed, withAdded(before, i), withLost(row[at], i + 1, at)});
        }
    }
    return row.back();
}

bool MisreadNumber::mayBeWanted(std::u16string_view passage, size_t misread) const {
    const auto first = size_t(passage.data() - page.letters.data());
    // The positions just outside the passage. A sign there such as $ may be the first or last
    // figure that the passage lacks.
    const int before = page.positions[first] - 1, behind = page.positions[first + passage.size() - 1] + 1;
    const Passage read{signsOf(page, passage), isLikeFigure(tree.letterAt(before).unit),
                       isLikeFigure(tree.letterAt(behind).unit)};
    const auto [signs, objections] = differenceOf(read, misread);
    const size_t count = wanted.letters.size();
    if (signs != misread)
        return false;
    // Comes before the look at the neighbours, so a number of five or more with one misread sign
    // is accepted even if it seems to go on.
    if (signs == 1 && count >= longNumber)
        return true; // hardly another one is that near
    if (numberGoesOn(tree, before, -1) || numberGoesOn(tree, behind, 1))
        return false; // a piece of another number
    // Short numbers and years have many near neighbours, so they must have as many signs as the
    // wanted one and no objection at all.
    if (count <= shortNumber || isYear(wanted.letters))
        return read.signs.size() == own.size() && objections == 0;
    // Four figures are allowed one objection, longer numbers three.
    return objections <= (count < longNumber ? 1 : 3);
}

} // namespace engine
