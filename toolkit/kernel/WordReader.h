// Reading single words of a page once more.
#pragma once

#include "toolkit/store/Picture.h"

#include <memory>
#include <string>
#include <vector>

namespace reading {
class OpticalReader;
}

// Belongs to one thread. All calls throw std::bad_alloc.
class KernelWordReader {
public:
    KernelWordReader(const store::Picture& picture, std::vector<std::string> languages);
    ~KernelWordReader();

    // What stands at a place (in twips) when it is read by itself and so many times larger: no line or
    // neighbour disturbs there, and what one size spoils, another may show. Empty when nothing can be read.
    std::u16string read(const RECT& place, int larger);

private:
    const store::Picture& picture;
    const std::vector<std::string> languages;
    std::unique_ptr<reading::OpticalReader> library; // made for the first word
};
