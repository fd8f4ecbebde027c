// Reading single words of a page once more.
#pragma once

#include "toolkit/store/Picture.h"

#include <memory>
#include <string>
#include <vector>

namespace reading {
class OpticalReader;
}

// Belongs to one thread. Reading throws std::bad_alloc where memory is short.
class KernelWordReader {
public:
    KernelWordReader(const store::Picture& picture, std::vector<std::string> languages);
    ~KernelWordReader();

    struct Word {
        std::u16string text;
        RECT place;
    };
    // What stands at a place when it is read by itself and so many times larger: no line or neighbour
    // disturbs there, and what one size spoils, another may show. All places are in twips.
    std::vector<Word> wordsAt(const RECT& place, int larger);
    std::u16string read(const RECT& place, int larger); // the words with blanks between them

private:
    const store::Picture& picture;
    const std::vector<std::string> languages;
    std::unique_ptr<reading::OpticalReader> library; // made for the first word
};
