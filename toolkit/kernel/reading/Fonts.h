// Chooses for the words of a paragraph among a serif, a sans-serif and a typewriter face, upright or italic.
// A single word tells little, so its neighbours have a say.
#pragma once

#include "toolkit/kernel/reading/Findings.h"

#include <span>

namespace reading {

struct Font {
    const char16_t* name = nullptr; // null: the usual serif face
    bool italic = false;
    int size = 0; // twips, at which a typewriter face has the scan's pitch; 0 in other faces
};

std::vector<Font> fontsOf(std::span<const Line> lines); // one for each word
bool isTypewritten(const Line& line);

} // namespace reading
