/*
 * Decides whether a printed word counts as right by looking it up in the user's words, the
 * professional words and the spellers of the languages. accepts() lets through what canJudge()
 * can't judge, then tries the word without its punctuation, with a following full stop, and at
 * last piece by piece. Words are stored and looked up with the straight apostrophe, so a new
 * source of words has to pass plain() too. The setters compare new values with old ones before
 * replacing them, which is what moves revision().
 */
#include "toolkit/engine/proofing/WordList.h"

#include "platform/core/Text.h"
#include "platform/core/Unicode.h"
#include "toolkit/engine/proofing/Spelling.h"
#include "toolkit/kernel/Characters.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/kernel/Speller.h"
#include "toolkit/support/CompoundFile.h"

#include <algorithm>

namespace engine {

namespace {

bool hasLetter(std::u16string_view word) { return std::ranges::any_of(word, platform::isLetter); }

// Dictionaries are written with the straight apostrophe.
std::u16string plain(std::u16string_view word) {
    std::u16string text(word);
    std::ranges::replace(text, u'’', u'\'');
    return text;
}

KernelWords plain(const KernelWords& words) {
    KernelWords texts;
    for (const std::u16string& word : words)
        texts.insert(plain(word));
    return texts;
}

// A listed word may also begin a sentence, be set in capitals, or own something: "Harrow" and "Harrow's".
bool holds(const KernelWords& words, std::u16string_view word) {
    // The capitalising below reads word[0], so an empty word has to leave here.
    if (words.empty() || word.empty())
        return false;
    // More than two units are asked for so that something is left before the "'s". "Harrow's" is
    // looked up as "Harrow" first and, if that isn't listed, as it stands.
    if (word.size() > 2 && (word.ends_with(u"'s") || word.ends_with(u"'S")) &&
        holds(words, word.substr(0, word.size() - 2)))
        return true;
    const std::u16string small = platform::lower(word);
    // "HARROW" matches a listed "harrow" or "Harrow", but a printed "harrow" doesn't match a
    // listed "Harrow": a name needs its capital.
    const std::u16string capitalised = platform::upper(word[0]) + small.substr(1);
    const bool isInCapitals = word == platform::upper(word);
    return words.contains(word) || ((isInCapitals || word == capitalised) && words.contains(small)) ||
           (isInCapitals && words.contains(capitalised));
}

// "and/or" has two, "isn't" one.
std::vector<std::u16string_view> piecesOf(std::u16string_view word) {
    std::vector<std::u16string_view> pieces;
    // The step past `end` skips the parting sign. Two signs in a row, or one at the end, give an
    // empty piece. The pieces are views and last no longer than the text behind `word`.
    for (auto first = word.begin();; ++first) {
        const auto end = std::find_if(first, word.end(), [](char16_t unit) {
            return isSpace(unit) || (ChrUIsPunct(unit) && unit != u'\'' && unit != u'’');
        });
        pieces.emplace_back(first, end);
        if ((first = end) == word.end())
            return pieces;
    }
}

} // namespace

// A dictionary that can't be read is left out; the editor reports it when it opens the page.
WordList wordListOf(int sid, std::vector<int> languages) {
    WordList words(languages.empty() ? KernelLanguagesOf(sid) : std::move(languages));
    words.setUserDictionary(KernelUserDictionaryOf(sid));
    words.setProfessionalDictionaries(KernelProfDictionariesOf(sid));
    return words;
}

bool isAddress(std::u16string_view word) {
    return word.find(u"://") != word.npos || word.find(u'@') != word.npos || word.starts_with(u"www.");
}

std::vector<std::u16string> withOneReplaced(std::u16string_view word, std::u16string_view from,
                                            std::u16string_view to) {
    std::vector<std::u16string> words;
    // Going on one unit after the last find lets overlapping occurrences count: "aaa" with "aa"
    // replaced by "b" gives "ba" and "ab".
    for (size_t at = word.find(from); at != word.npos; at = word.find(from, at + 1))
        words.push_back(std::u16string(word).replace(at, from.size(), to));
    return words;
}

bool WordList::setDefaultLanguages(std::vector<int> codes) {
    changes += codes != languages;
    languages = std::move(codes);
    return std::ranges::none_of(languages, Speller::isDamaged);
}

bool WordList::setUserDictionary(const std::u16string& path) {
    auto words = !path.empty() && toolkit::streamSize(path) ? KernelReadWordFile(path) : KernelWords();
    if (!words)
        return false;
    // Both sets have straight apostrophes, so a file that differs in their shape alone doesn't
    // raise the count.
    KernelWords plainWords = plain(*words);
    changes += plainWords != userWords;
    userWords = std::move(plainWords);
    userPath = path;
    return true;
}

bool WordList::setProfessionalDictionaries(const std::u16string& names) {
    KernelWords all;
    bool isComplete = true;
    const CString list = names;
    int position = 0;
    for (CString name; !(name = list.Tokenize(u";", position)).IsEmpty();)
        if (auto words = KernelReadProfDictionary(name.text()))
            all.merge(plain(*words));
        else
            isComplete = false;
    changes += all != professionalWords;
    professionalWords = std::move(all);
    // Kept whole even if a dictionary failed, so the names may include one whose words aren't in
    // the set.
    professionalNames = names;
    return isComplete;
}

std::vector<int> WordList::languagesFor(int language) const {
    return language == LANGUAGE_NONE ? languages : std::vector{language};
}

bool WordList::isListed(std::u16string_view word, int language) const {
    const std::u16string text = plain(word);
    return holds(userWords, text) || holds(professionalWords, text) ||
           std::ranges::any_of(languagesFor(language), [&](int code) {
               const auto speller = Speller::of(code);
               return speller && speller->knows(text);
           });
}

// Without a given language, a single default language that lacks a speller makes the word
// impossible to judge. The check for no codes is needed because all_of is true for an empty list.
bool WordList::canJudge(std::u16string_view word, int language) const {
    const std::u16string core = WordParts(word).core;
    const std::vector<int> codes = languagesFor(language);
    return hasLetter(core) && !isAddress(core) && !codes.empty() &&
           std::ranges::all_of(codes, [](int code) { return Speller::of(code) != nullptr; });
}

bool WordList::accepts(std::u16string_view word, int language) const {
    if (!canJudge(word, language))
        return true;
    const WordParts parts(word);
    if (isListed(parts.core, language) ||
        (parts.after.starts_with(u'.') && isListed(parts.core + u'.', language)))
        return true;
    // A single piece would repeat the lookup above. In "A/4" the "A" has to be listed, while the
    // "4" passes for want of letters.
    const auto pieces = piecesOf(parts.core);
    return pieces.size() > 1 && std::ranges::all_of(pieces, [&](std::u16string_view piece) {
               return !hasLetter(piece) || isListed(piece, language);
           });
}

std::vector<std::u16string> WordList::respellings(std::u16string_view word, int language) const {
    std::vector<std::u16string> found;
    for (const int code : languagesFor(language))
        if (const auto speller = Speller::of(code))
            std::ranges::move(speller->suggest(plain(word)), std::back_inserter(found));
    return found;
}

} // namespace engine
