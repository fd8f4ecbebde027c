// Chooses for the words of a page among a serif, a sans-serif and a typewriter face, upright or italic. A
// single word tells little, so its surroundings have a say.
#pragma once

#include "toolkit/kernel/reading/words/Findings.h"

#include <span>

namespace reading {

// Gives each line its typeface and size. What shows little of them, such as a number, takes those of its text
// box or table, and that of the page.
void settleFonts(std::vector<Element>& page);

struct Font {
    const char16_t* name = nullptr; // null: the usual serif face
    bool italic = false;
    int size = 0; // twips, at which a typewriter face has the scan's pitch; 0 in other faces
};

std::vector<Font> fontsOf(std::span<const Line> lines); // one for each word, of settled lines

} // namespace reading
