/*
 * Judges whether a passage of the page may be a name of which recognition got some letters wrong.
 * isReadAs first asks for the first or last word of the name letter for letter, then lets
 * isMisread compare the whole, with mayDiffer deciding for each difference whether something on
 * the page speaks for it. Such grounds are doubt about a letter, a sign in place of one, a torn
 * word or an impossible particle. Passages are views into the page's letters, and their offsets
 * lead to words and, through positions, to letters of the tree.
 */
#include "toolkit/engine/redaction/MisreadName.h"

#include "platform/core/Unicode.h"
#include "toolkit/engine/redaction/Confusions.h"
#include "toolkit/engine/redaction/NameWords.h"

#include <algorithm>

namespace engine {

// Small words between the others. "Anna van Berg" isn't "Anna von Berg", but nobody is called "Anna ven
// Berg".
constexpr std::u16string_view particles[] = {u"af",  u"al",  u"av",  u"da",  u"de",  u"del", u"den",
                                             u"der", u"des", u"di",  u"do",  u"dos", u"du",  u"e",
                                             u"el",  u"la",  u"las", u"le",  u"les", u"lo",  u"los",
                                             u"ten", u"ter", u"van", u"vom", u"von", u"y",   u"zu"};

// The name, tree and page are kept by reference and must outlive this object. The name needs at
// least one letter, since its last word is looked up from the last index.
MisreadName::MisreadName(const BareText& name, const PageTree& tree, const BareText& page,
                         std::function<bool(LLERange)> isKnown)
    : name(name), tree(tree), page(page), isKnown(std::move(isKnown)), first(wordAt(name, 0)),
      last(wordAt(name, name.letters.size() - 1)) {}

bool MisreadName::isReadAs(std::u16string_view passage) const {
    constexpr size_t lettersForEachMisread = 4;
    constexpr size_t mostMisread = 6; // each one multiplies the ways to compare a long passage
    constexpr char16_t hidden = 0;
    if (!hasOuterWord(passage) || passage.find(hidden) != passage.npos)
        return false;
    // Only works for a view into page.letters itself; a copy of the same text would give a
    // meaningless offset.
    const auto start = size_t(passage.data() - page.letters.data()), end = start + passage.size();
    // "5 Baker Street" and "3. Baker" aren't "J. Baker", unless recognition doubted the figure.
    const auto isNumberBeside = [&](size_t i) {
        const Word word = wordAt(page, i);
        return (word.start == start || word.end == end) &&
               std::ranges::all_of(lettersOf(page, word), platform::isDigit) &&
               !isDoubtful(tree.letterAt(page.positions[i]));
    };
    const auto mayDiffer = [&](std::u16string_view read, std::u16string_view meant) {
        const auto i = size_t(read.data() - page.letters.data()),
                   ofName = size_t(meant.data() - name.letters.data());
        // Where a letter was lost there may be nothing to examine, so the one before it has to
        // give the reason. In "Otto Dah!" the h stands before a sign, which speaks for the missing
        // l.
        const bool mayLackLetter = read.size() < meant.size() && read.size() < passage.size();
        return (mayLackLetter && (isInDoubt(i - 1) || isBeforeSign(i - 1))) ||
               (!read.empty() && isInDoubt(i) && !isNumberBeside(i)) ||
               (!read.empty() && !meant.empty() && (isBesideTear(i, ofName) || isParticle(i, ofName)));
    };
    // A name of 3 letters may have 1 misread, one of 9 may have 2, and from 24 on it stays at 6.
    return isMisread(passage, name.letters,
                     std::clamp<size_t>(name.letters.size() / lettersForEachMisread, 1, mostMisread),
                     mayDiffer);
}

bool MisreadName::hasOuterWord(std::u16string_view passage) const {
    constexpr size_t leastLetters = 3; // initials tell little
    const auto start = size_t(passage.data() - page.letters.data()), end = start + passage.size();
    // The word must also end or begin there on the page, so "Otto" isn't found in the front of
    // "Ottoman".
    return (first.size() >= leastLetters && passage.starts_with(lettersOf(name, first)) &&
            page.endsAt(start + first.size())) ||
           (last.size() >= leastLetters && passage.ends_with(lettersOf(name, last)) &&
            page.partings[end - last.size()]);
}

bool MisreadName::isKnownWord(Word word) const {
    // Indexes of bare letters become positions on the page here, with the end one past the last
    // letter.
    return isKnown({page.positions[word.start], page.positions[word.end - 1] + 1});
}

// Of letters that are right, recognition is rarely less sure, unless they stand alone as initials do.
bool MisreadName::isInDoubt(size_t i) const {
    // A lone letter is left out of this test, but not of the two before it.
    constexpr int leastDoubt = 6;
    const LLELetter letter = tree.letterAt(page.positions[i]);
    return isDoubtful(letter) || platform::isDigit(letter.unit) ||
           (letter.doubt() >= leastDoubt && wordAt(page, i).size() > 1);
}

// Which was a letter: "Otto Dah!", "Otto £ Dahl".
bool MisreadName::isBeforeSign(size_t i) const {
    int position = page.positions[i] + 1;
    while (isSpace(tree.letterAt(position).unit))
        ++position;
    const char16_t unit = tree.letterAt(position).unit;
    return unit == u'!' || platform::isSymbol(unit);
}

// "Linc qvist": a worn letter looks like a gap.
bool MisreadName::isBesideTear(size_t i, size_t ofName) const {
    // For "Eva Lindqvist" read as "Eva Linc qvist", the c at 6 ends its word at 7, while the d at
    // 6 is inside a word that goes on to 12. That is a tear, unless "Linc" is a known word.
    constexpr size_t longWord = 6;
    const Word word = wordAt(page, i), meant = wordAt(name, ofName);
    return meant.size() >= longWord && word.size() < meant.size() &&
           ((i == word.start && ofName > meant.start) || (i + 1 == word.end && ofName + 1 < meant.end)) &&
           !isKnownWord(word);
}

bool MisreadName::isParticle(size_t i, size_t ofName) const {
    constexpr size_t longest = 3;
    // Only words between the first and the last count, so a name of one or two words has no
    // particle.
    if (ofName < first.end || ofName >= last.start)
        return false;
    const Word word = wordAt(page, i);
    return word.size() <= longest && !platform::isCapital(tree.letterAt(page.positions[word.start]).unit) &&
           std::ranges::count(particles, lettersOf(name, wordAt(name, ofName))) > 0 &&
           std::ranges::count(particles, lettersOf(page, word)) == 0;
}

// Neither loop has a bound of its own: the text must have a parting at its first letter and an end
// behind its last.
MisreadName::Word MisreadName::wordAt(const BareText& text, size_t i) {
    Word word{i, i + 1};
    while (!text.partings[word.start])
        --word.start;
    while (!text.endsAt(word.end))
        ++word.end;
    return word;
}

std::u16string_view MisreadName::lettersOf(const BareText& text, Word word) {
    return std::u16string_view(text.letters).substr(word.start, word.size());
}

} // namespace engine
