#include "toolkit/engine/proofing/Suggestions.h"

#include "platform/core/Text.h"
#include "toolkit/kernel/Characters.h"

#include <algorithm>
#include <bit>

namespace engine {

namespace {

constexpr size_t mostSuggestions = 10, longestWord = 40, mostLookAlikes = 3000;
constexpr int reach = 3000; // letters to either side

// What it costs to explain one difference as a misreading. The figures were tuned on poor scans.
constexpr int unreadableCost = 2, confusionCost = 4, likenessCost = 6, lostBlankCost = 7, plainCost = 10;

// Letters with the same outline, which broken or blotted strokes turn into each other.
constexpr std::u16string_view likeLetters[] = {u"aeocs", u"nua", u"vy",    u"ijltfr", u"hbk",   u"gqy",
                                               u"mn",    u"vw",  u"ODQCG", u"EFP",    u"ITLl1J"};

// ---- the cost of a misreading ----

int costOfLetter(char16_t read, char16_t meant) {
    const auto holdsBoth = [&](std::u16string_view group) {
        return group.find(read) != group.npos && group.find(meant) != group.npos;
    };
    if (read == meant)
        return 0;
    if (read == LLE_REJECTED)
        return unreadableCost;
    const bool isAlike =
        platform::upper(read) == platform::upper(meant) || std::ranges::any_of(likeLetters, holdsBoth);
    return isAlike ? likenessCost : plainCost;
}

// An edit distance in which the recogniser's usual mistakes are cheap.
int costOfMisreading(std::u16string_view read, std::u16string_view meant) {
    // costs[i][j] is the cost for the first i letters of `read` and the first j of `meant`.
    std::vector costs(read.size() + 1, std::vector(meant.size() + 1, 0));
    for (size_t i = 0; i <= read.size(); ++i)
        for (size_t j = i == 0; j <= meant.size(); ++j) {
            const std::u16string_view r = read.substr(0, i), m = meant.substr(0, j);
            int least = INT32_MAX;
            const auto consider = [&](size_t fromRead, size_t fromMeant, int cost) {
                least = std::min(least, costs[i - fromRead][j - fromMeant] + cost);
            };
            if (i > 0)
                consider(1, 0, plainCost);
            if (j > 0)
                consider(0, 1, m.back() == u' ' ? lostBlankCost : plainCost);
            if (i > 0 && j > 0)
                consider(1, 1, costOfLetter(r.back(), m.back()));
            if (i > 1 && (m.ends_with(u'm') || m.ends_with(u'w'))) // a wide letter fell apart
                consider(2, 1, plainCost);
            if (i > 1 && j > 1 && r[i - 1] == m[j - 2] && r[i - 2] == m[j - 1]) // a typing error in the print
                consider(2, 2, plainCost - 1);
            for (const auto& [one, other] : ChrConfusions())
                if (r.ends_with(one) && m.ends_with(other))
                    consider(one.size(), other.size(), confusionCost);
                else if (r.ends_with(other) && m.ends_with(one))
                    consider(other.size(), one.size(), confusionCost);
            costs[i][j] = least;
        }
    return costs.back().back();
}

// ---- candidates ----

// What the word could have been before one or two of the usual confusions, the likelier first.
std::vector<std::u16string> confusedWith(const std::u16string& word) {
    std::vector<std::u16string> found{word};
    KernelWords seen{word};
    const auto add = [&](const std::u16string& read, std::u16string_view from, std::u16string_view to) {
        std::vector<std::u16string> others = withOneReplaced(read, from, to);
        if (others.size() > 1) { // a shape tends to be misread wherever it occurs
            CString everywhere = read;
            everywhere.Replace(CString(from), CString(to));
            others.push_back(everywhere.text());
        }
        for (std::u16string& other : others)
            if (found.size() < mostLookAlikes && seen.insert(other).second)
                found.push_back(std::move(other));
    };
    for (size_t next = 0, misreadings = 0; misreadings < 2; ++misreadings)
        for (const size_t end = found.size(); next < end; ++next) {
            const std::u16string read = found[next];
            for (char16_t letter = u'a'; letter <= u'z'; ++letter)
                add(read, {&LLE_REJECTED, 1}, {&letter, 1});
            for (const auto& [one, other] : ChrConfusions()) {
                add(read, one, other);
                add(read, other, one);
            }
        }
    found.erase(found.begin());
    return found;
}

std::vector<std::u16string> withOneLikeLetter(const std::u16string& word) {
    std::vector<std::u16string> found;
    for (size_t i = 0; i < word.size(); ++i)
        for (const std::u16string_view group : likeLetters)
            for (const char16_t letter : group.find(word[i]) != group.npos ? group : u"")
                found.emplace_back(word)[i] = letter;
    return found;
}

// The speller cuts a word wherever both parts happen to be listed: "si mall", "cu-coded".
bool isSplit(std::u16string_view text, std::u16string_view word) {
    return text.find(u' ') != text.npos || std::ranges::count(text, u'-') > std::ranges::count(word, u'-');
}

// Collects candidates and orders them.
class Ranking {
public:
    Ranking(std::u16string read, const WordCounts& nearby) : read(std::move(read)) {
        for (const auto& [word, count] : nearby)
            uses[platform::lower(word)] += count;
    }

    int usesOf(std::u16string_view word) const {
        const auto found = uses.find(platform::lower(word));
        return found == uses.end() ? 0 : found->second;
    }

    void add(const std::u16string& text, int highestCost = INT32_MAX) {
        const int lengthDifference = std::abs(int(text.size()) - int(read.size()));
        if (text == read || lengthDifference * confusionCost > highestCost ||
            std::ranges::count(candidates, text, &Candidate::text))
            return;
        if (const int cost = costOfMisreading(read, text); cost <= highestCost)
            candidates.push_back({text, cost - creditOf(text)});
    }

    // Leaves out those that are far less likely than the first.
    std::vector<std::u16string> best() {
        std::ranges::stable_sort(candidates, {}, &Candidate::cost);
        std::vector<std::u16string> texts;
        for (const auto& [text, cost] : candidates)
            if (texts.size() < mostSuggestions && cost <= candidates.front().cost + 2 * plainCost)
                texts.push_back(text);
        return texts;
    }

private:
    struct Candidate {
        std::u16string text;
        int cost;
    };

    // Grows with the logarithm of the uses. Of two words, the rarer one counts.
    int creditOf(std::u16string_view text) const {
        if (const size_t blank = text.find(u' '); blank != text.npos)
            return std::min(creditOf(text.substr(0, blank)), creditOf(text.substr(blank + 1)));
        const int count = usesOf(text);
        return count == 0 ? 0 : likenessCost + int(std::bit_width(unsigned(count)));
    }

    const std::u16string read;
    WordCounts uses; // in small letters
    std::vector<Candidate> candidates;
};

} // namespace

WordCounts wordsAround(const PageTree& tree, int position) {
    const LLERange range = tree.clamped({position - reach, position + reach});
    WordCounts counts;
    for (const ParagraphPlace& place : tree.paragraphsIn(range)) {
        const Letters all = place.paragraph->letters;
        const auto indexOf = [&](int at) { return std::clamp(at - place.start, 0, int(all.size())); };
        const Letters letters = lettersOf(all, {indexOf(range.start), indexOf(range.end)});
        for (const LLERange word : wordsOf(letters, WordKind::Recognised))
            if (const Letters each = lettersOf(letters, word); !(each.front().flags & LETTER_REDACTED))
                ++counts[WordParts(spellingOf(each)).core];
    }
    counts.erase(u"");
    return counts;
}

std::vector<std::u16string> suggestionsFor(std::u16string_view word, int language, const WordList& words,
                                           const LLESortedStringArray& accepted, const WordCounts& nearby) {
    const WordParts parts(word);
    const std::u16string& read = parts.core;
    if (read.empty() || read.size() > longestWord)
        return {};
    const auto isListed = [&](const std::u16string& text) {
        return words.isListed(text, language) || accepted.Find(text.c_str()) >= 0;
    };
    const bool isKnown = isListed(read);
    Ranking ranking(read, nearby);
    const auto isCommoner = [&](std::u16string_view text) {
        return ranking.usesOf(text) > (isKnown ? ranking.usesOf(read) : 0);
    };

    for (const std::u16string& other : confusedWith(read))
        if ((!isKnown || isCommoner(other)) && isListed(other))
            ranking.add(other);
    const int highestCost = isKnown ? likenessCost : std::max(plainCost, confusionCost * int(read.size()));
    for (const auto& [other, count] : nearby)
        if (isCommoner(other) && isListed(other))
            ranking.add(other, highestCost);
    // The blank between two words was lost. One of them may be new to the text, if neither is so short that
    // it could be there by chance.
    const auto areWords = [&](std::u16string_view used, std::u16string_view other) {
        return isCommoner(used) && (isCommoner(other) || (!isKnown && used.size() >= 2 && other.size() >= 5));
    };
    for (size_t cut = 1; cut < read.size(); ++cut)
        if (const std::u16string left = read.substr(0, cut), right = read.substr(cut);
            (areWords(left, right) || areWords(right, left)) && isListed(left) && isListed(right))
            ranking.add(left + u' ' + right);
    if (!isKnown) {
        for (const std::u16string& other : words.respellings(read, language))
            if (!isSplit(other, read))
                ranking.add(other);
        for (const std::u16string& other : withOneLikeLetter(read))
            if (isListed(other))
                ranking.add(other);
    }

    std::vector<std::u16string> suggestions = ranking.best();
    for (std::u16string& text : suggestions)
        text = parts.with(text);
    return suggestions;
}

} // namespace engine
