// The formats that control words have set. A group begins with a copy of the state around it. Values are
// brought into the ranges that the engine accepts; `apply` returns false for a word of another concern.
#pragma once

#include "toolkit/engine/formats/RichTextDefinitions.h"

namespace engine::rtf {

struct LetterState {
    explicit LetterState(const Definitions& definitions);
    bool apply(const Item& word, const Definitions& definitions);

    int font;
    LLECharFormat format;
    bool hidden = false, deleted = false, capitals = false;
};

struct ParagraphState {
    bool apply(const Item& word);

    LLEParaFormat format; // its list is one of the old style
    int list = 0, listLevel = 0;
    bool inTable = false;

private:
    void updateLineSpacing();

    LLETab nextTab;
    int lineSpacing = 0;
    bool spacingIsMultiple = false;
};

} // namespace engine::rtf
