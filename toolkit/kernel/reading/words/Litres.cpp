#include "toolkit/kernel/reading/words/Litres.h"

#include "platform/core/Unicode.h"

#include <algorithm>

namespace reading {
namespace {

// "2", "1/2", "1,5"
bool isAmount(std::span<const Letter> letters) {
    const auto maySpell = [](const Letter& letter) {
        return platform::isDigit(letter.unit) || isOneOf(letter.unit, u",./½¼¾-–");
    };
    return !letters.empty() && !isOneOf(letters.front().unit, u",./-–") &&
           !isOneOf(letters.back().unit, u",./-–") && std::ranges::all_of(letters, maySpell);
}

// Among old-style figures an l rises above them. Elsewhere it is narrower than a 1, and a blank stands before
// it, which only two ones may leave between them, too.
bool looksLikeLitre(const Letter& stroke, const Letter& figure) {
    const RECT &box = stroke.box, &before = figure.box;
    const int height = heightOf(box), width = widthOf(box), gap = box.left - before.right;
    if (10 * gap <= 3 * height || 10 * (box.bottom - before.bottom) > height) // or a bar
        return false;
    if (5 * (before.top - box.top) > height)
        return height > heightOf(before); // else the figure of a note
    return figure.unit == u'1' ? 4 * width < 3 * widthOf(before)
                               : 100 * width < 36 * height && 100 * gap > 35 * height;
}

// "!" has a gap.
bool isOnePiece(const Letter& letter, const Pixels& ink) { return blobsOf(ink.part(letter.box)).size() == 1; }

void partLitre(std::vector<Word>& words, size_t index) {
    Word litre = words[index];
    litre.letters.erase(litre.letters.begin(), litre.letters.end() - 1);
    litre.letters[0].unit = u'l';
    litre.box.left = litre.letters[0].box.left;
    words[index].letters.pop_back();
    words[index].box.right = words[index].letters.back().box.right;
    words.insert(words.begin() + ptrdiff_t(index) + 1, std::move(litre));
}

// "7 I went" looks the same, but for the gap of a list behind "2 I".
bool endsEntry(const std::vector<Word>& words, size_t index) {
    const RECT& box = words[index].box;
    return index + 1 < words.size() && 5 * (words[index + 1].box.left - box.right) > 6 * heightOf(box);
}

} // namespace

void findLitres(Line& line, const Pixels& ink) {
    std::vector<Word>& words = line.words;
    for (size_t i = 0; i < words.size(); ++i) {
        const std::span<const Letter> letters = words[i].letters, amount = letters.first(letters.size() - 1);
        const Letter& stroke = letters.back();
        if (isOneOf(stroke.unit, u"1Il|!") && isAmount(amount) && looksLikeLitre(stroke, amount.back()) &&
            isOnePiece(stroke, ink))
            partLitre(words, i);
        else if (i > 0 && letters.size() == 1 && isAmount(words[i - 1].letters) && endsEntry(words, i)) {
            const Letter& figure = words[i - 1].letters.back();
            const bool mayBeLitre = isOneOf(stroke.unit, figure.unit == u'1' ? u"1I|" : u"I|");
            if (mayBeLitre && looksLikeLitre(stroke, figure))
                words[i].letters[0].unit = u'l';
        }
    }
}

} // namespace reading
