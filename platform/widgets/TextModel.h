// A text with its selection and one step of undo, as text fields keep it; and its division into lines. No
// windows here. Positions count UTF-16 units; a line break is the pair \r\n, which is never divided.
#pragma once

#include "platform/core/Types.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

struct TextRange {
    int first;
    int last; // outside
    int length() const { return last - first; }
    bool operator==(const TextRange&) const = default;
};

class TextModel {
public:
    const std::u16string& text() const { return content; }
    int length() const { return int(content.size()); }

    // The selection reaches from the anchor to the caret, in either direction.
    int anchor() const { return start; }
    int caret() const { return end; }
    TextRange selection() const { return start < end ? TextRange{start, end} : TextRange{end, start}; }
    std::u16string selected() const {
        return content.substr(size_t(selection().first), size_t(selection().length()));
    }
    void select(int anchor, int caret);
    void moveTo(int position, bool extend) { select(extend ? start : position, position); }

    // The whole text anew; nothing to undo afterwards.
    void assign(std::u16string_view text);
    // In place of the selection; the caret stands behind it. Letters typed one after the other are undone
    // together.
    void replace(std::u16string_view with);
    bool canUndo() const { return undoable; }
    void undo(); // a second time brings it back
    void forgetUndo() { undoable = false; }

    // One character on, past a whole line break or a pair of surrogates.
    int next(int position) const;
    int previous(int position) const;
    // To the beginning of the next or this word; blanks belong to the word before them.
    int nextWord(int position) const;
    int previousWord(int position) const;
    TextRange wordAt(int position) const;

private:
    int valid(int position) const;

    std::u16string content;
    int start = 0;
    int end = 0;

    bool undoable = false;
    int changedAt = 0;       // where the last change lies...
    int inserted = 0;        // ...how long its new text is...
    std::u16string replaced; // ...and what was there before
};

struct TextLine {
    int first;
    int last; // outside; without the line break
};
// Breaks between words where a line would be wider than `width`; 0 breaks only where the text does. `fits`
// tells how many characters of a text, from the first on, fit into a width.
std::vector<TextLine> divideIntoLines(std::u16string_view text, int width,
                                      const std::function<int(std::u16string_view, int width)>& fits);

} // namespace platform
