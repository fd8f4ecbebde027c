// Paints the paragraphs of one block of text: first the grounds, which are backgrounds, marks and selection,
// then the letters with all that is drawn on them.
#pragma once

#include "toolkit/engine/layout/Canvas.h"
#include "toolkit/engine/layout/PageLayout.h"

namespace engine {

inline constexpr int selectionOpacity = 35; // per cent

struct TextOptions {
    const LLEGlobals& globals;
    bool nonPrinting, markers, nonDictionary;
    LLERange selected; // positions
    COLORREF selectionColour;
};

void paintGrounds(const Canvas& canvas, const TextOptions& options, const PageTree& tree,
                  const PageLayout& page, const TextBlock& block);
void paintLetters(const Canvas& canvas, const TextOptions& options, const PageTree& tree,
                  const PageLayout& page, const TextBlock& block);

// One line that is no part of the page's text, in the middle of a rectangle of pixels.
void paintCaption(const Canvas& canvas, const RECT& rect, std::u16string_view text, const LetterStyle& style,
                  COLORREF colour, bool centred);

} // namespace engine
