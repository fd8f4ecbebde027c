/*
 * Moves the '&' marks within a group of texts so that no two share a letter. Distribution strips
 * the marks, records which text holds which letter, settles the conflicts and puts the marks back.
 * A plain list is one group; in a menu each level is a group of its own, reached by recursion.
 */
#include "platform/user/Mnemonic.h"

#include "platform/core/Unicode.h"
#include "platform/user/MenuRecord.h"

#include <algorithm>
#include <map>
#include <set>
#include <vector>

namespace platform {
namespace {

// Gives each text a letter of its own. If all letters of a text are taken, their holders are moved to other
// letters.
class Distribution {
public:
    explicit Distribution(std::vector<std::u16string>& texts) : texts(texts), places(texts.size(), none) {}

    // `forAll`: texts without a letter get one, too, if one is free.
    void run(bool forAll) {
        // Conflicts wait until every text has been seen, so that a later text keeps a mark nobody
        // else claims. With "&Save", "&Send" and "&End", s and e are held first, and the second
        // text becomes "Se&nd".
        std::vector<size_t> displaced, plain;
        for (size_t i = 0; i < texts.size(); ++i) {
            const size_t position = mnemonicPosition(texts[i]);
            if (position == none) {
                plain.push_back(i);
                continue;
            }
            // Once the mark is gone, its position is that of the letter: "E&xit" becomes "Exit"
            // with x at 1.
            texts[i].erase(position, 1);
            if (holders.contains(lower(texts[i][position])))
                displaced.push_back(i);
            else
                assign(i, position);
        }
        for (const size_t i : displaced) {
            // Fresh for each text, as it limits one search only.
            std::set<char16_t> asked;
            findLetter(i, asked);
        }
        for (const size_t i : plain)
            if (forAll)
                takeFreeLetter(i);
        // Positions refer to texts without marks, so the marks return last. A displaced text that
        // found no letter stays without one.
        for (size_t i = 0; i < texts.size(); ++i)
            if (places[i] != none)
                texts[i].insert(places[i], 1, u'&');
    }

private:
    static constexpr size_t none = std::u16string::npos;

    // The beginnings of words come first. The shortcut behind a tab has no mnemonic.
    static std::vector<size_t> candidatesIn(std::u16string_view text) {
        std::vector<size_t> positions;
        for (size_t i = 0; i < text.size() && text[i] != u'\t'; ++i)
            if (isLetter(text[i]) || isDigit(text[i]))
                positions.push_back(i);
        // The partition is stable, so both groups keep their order: "Save As" gives 0, 5, 1, 2, 3,
        // 6.
        std::stable_partition(positions.begin(), positions.end(),
                              [&](size_t i) { return i == 0 || text[i - 1] == u' '; });
        return positions;
    }

    // Replaces any earlier holder of the letter, which must have been given another place before.
    void assign(size_t text, size_t position) {
        holders[lower(texts[text][position])] = text;
        places[text] = position;
    }

    bool takeFreeLetter(size_t text) {
        return assignFirst(text, [&](char16_t letter) { return !holders.contains(letter); });
    }

    // Tries a free letter first, then asks the holder of each candidate to move, which may make
    // further holders move. With "&AB" and "&A", the first moves to b and the second takes a. Each
    // letter is asked once per search, which ends the recursion. The at() finds its entry because
    // takeFreeLetter has just failed, so all candidates are held.
    bool findLetter(size_t text, std::set<char16_t>& asked) {
        return takeFreeLetter(text) || assignFirst(text, [&](char16_t letter) {
                   return asked.insert(letter).second && findLetter(holders.at(letter), asked);
               });
    }

    // The test may itself move other texts, so the search must stop at the first success. A failed
    // test has assigned nothing.
    template <class Test>
    bool assignFirst(size_t text, Test isFree) {
        const std::vector<size_t> candidates = candidatesIn(texts[text]);
        const auto found =
            std::ranges::find_if(candidates, [&](size_t i) { return isFree(lower(texts[text][i])); });
        if (found == candidates.end())
            return false;
        assign(text, *found);
        return true;
    }

    std::vector<std::u16string>& texts; // without their marks while letters are given out
    std::vector<size_t> places;         // of each text's letter
    // Keyed by lower-case letter, with the index of the text as value.
    std::map<char16_t, size_t> holders;
};

} // namespace

void makeMnemonicsDistinct(std::vector<std::u16string>& texts) { Distribution(texts).run(false); }

void makeMnemonicsDistinct(HMENU menu) {
    const auto record = findMenuRecord(menu);
    if (!record)
        return;
    std::vector<std::u16string> texts;
    for (const MenuItem& item : record->items)
        texts.push_back(item.text);
    Distribution(texts).run(std::ranges::any_of(texts, mnemonicIn));
    // The copies kept the order of the items, so the index leads back to the right one. A submenu
    // handle without a record ends at the early return above.
    for (size_t i = 0; i < texts.size(); ++i) {
        record->items[i].text = texts[i];
        makeMnemonicsDistinct(record->items[i].submenu);
    }
}

} // namespace platform
