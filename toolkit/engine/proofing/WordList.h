// All words that count as right: those of the languages' dictionaries, the user's and the professional ones.
#pragma once

#include "toolkit/kernel/Dictionaries.h"

#include <string_view>
#include <vector>

namespace engine {

class WordList {
public:
    explicit WordList(std::vector<int> languages) : languages(std::move(languages)) {}

    const std::vector<int>& defaultLanguages() const { return languages; }
    const std::u16string& userDictionary() const { return userPath; }
    const std::u16string& professionalDictionaries() const { return professionalNames; } // "A;B;"
    bool
    setDefaultLanguages(std::vector<int> codes); // false if one has a damaged dictionary; it is set anyway
    // A file that doesn't exist yet is empty. False for a damaged one, which changes nothing.
    bool setUserDictionary(const std::u16string& path);
    // False when one is missing or damaged; the others are used.
    bool setProfessionalDictionaries(const std::u16string& names);
    int revision() const { return changes; } // grows when other words count as right

    // `language` is that of the word's letters; without one, all default languages count. What can't be
    // judged is accepted: numbers, addresses, words of a language without a dictionary.
    bool accepts(std::u16string_view word, int language) const;
    bool canJudge(std::u16string_view word, int language) const;
    // These two take a word without punctuation.
    bool isListed(std::u16string_view word, int language) const;
    std::vector<std::u16string> respellings(std::u16string_view word, int language) const; // by the speller

private:
    std::vector<int> languagesFor(int language) const;

    std::vector<int> languages;
    std::u16string userPath, professionalNames;
    KernelWords userWords, professionalWords;
    int changes = 0;
};

// Those that the kernel settings name; `languages` instead of theirs, if there are any.
WordList wordListOf(int sid, std::vector<int> languages = {});

bool isAddress(std::u16string_view word); // of a mailbox or a page of the web

// The word with one occurrence of `from` replaced, for each occurrence.
std::vector<std::u16string> withOneReplaced(std::u16string_view word, std::u16string_view from,
                                            std::u16string_view to);

} // namespace engine
