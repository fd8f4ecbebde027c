// The lines of the scanned page in a text that was read, and where they stand on the page.
#pragma once

#include "toolkit/store/PageText.h"

namespace engine {

struct ScannedLine {
    size_t first, end; // letters of the paragraph
    RECT place;        // of their ink
    int baseline;
    bool hasInk;
};

// The one that begins with the paragraph's letter `first`. Without ink when somebody typed all of it.
ScannedLine scannedLineAt(const store::TextNode& box, const store::Paragraph& paragraph, size_t first);
std::vector<ScannedLine> scannedLinesOf(const store::TextNode& box,
                                        const store::Paragraph& paragraph); // with ink

} // namespace engine
