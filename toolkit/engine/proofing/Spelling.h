// How a word is spelled, apart from the punctuation around it and the soft hyphens in it; and its letters
// after it has been spelled otherwise.
#pragma once

#include "toolkit/engine/tree/Words.h"

#include <string>
#include <string_view>

namespace engine {

std::u16string spellingOf(Letters word);             // without soft hyphens
std::vector<LLELetter> spelledLetters(Letters word); // one for each of its spelling

// "(word)," is "(", "word" and "),". Of a text that is all punctuation, all is `before`.
struct WordParts {
    explicit WordParts(std::u16string_view text);
    std::u16string with(std::u16string_view otherCore) const {
        return before + std::u16string(otherCore) + after;
    }

    std::u16string before, core, after;
};

// The letters of `word` spelled as `text`, none of them in doubt any more. Those that stay keep their place
// on the picture; new ones look like those that they replace and get `newFlags`. Lines end where they did.
std::vector<LLELetter> respelled(Letters word, std::u16string_view text, DWORD newFlags = 0);
void dropDoubts(std::span<LLELetter> word);

} // namespace engine
