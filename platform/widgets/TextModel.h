// A text with its formats, its selection and one step of undo, and its division into lines. No
// windows here. Positions count UTF-16 units; a line break is the pair \r\n, which is never divided.
#pragma once

#include "platform/core/Types.h"

#include <functional>
#include <optional>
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

// Of one character. Plain text fields leave it as it is.
struct CharacterFormat {
    std::optional<COLORREF> colour; // none: the system's text colour
    std::optional<COLORREF> ground; // none: the field's background
    bool bold = false;
    bool hidden = false;
    bool guarded = false; // protected against the user's changes
    uint8_t charset = 0;
    bool operator==(const CharacterFormat&) const = default;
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

    // Replaces the whole text and clears the undo step.
    void assign(std::u16string_view text);
    // In place of the selection; the caret stands behind it. Letters typed one after the other are undone
    // together.
    void replace(std::u16string_view with);
    bool canUndo() const { return undoable; }
    void undo(); // a second call redoes
    void forgetUndo() { undoable = false; }

    const CharacterFormat& formatAt(int position) const { return formats[size_t(position)]; }
    int endOfRun(int position, int limit) const; // where the format changes next, at most `limit`
    // What text would look like that replaced the selection: like the first selected character, or else
    // like the one before the caret. A protected run doesn't grow at its end.
    CharacterFormat insertionFormat() const;
    using FormatChange = std::function<void(CharacterFormat&)>;
    // An empty range changes the insertion format, until the selection moves.
    void reformat(TextRange range, const FormatChange& change);
    const CharacterFormat& defaultFormat() const { return usual; }
    void changeDefaultFormat(const FormatChange& change); // and all characters that have it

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
    std::vector<CharacterFormat> formats; // one for each unit of `content`
    CharacterFormat usual;
    std::optional<CharacterFormat> pending; // chosen for what is inserted next
    int start = 0;
    int end = 0;

    bool undoable = false;
    int changedAt = 0;       // where the last change lies...
    int inserted = 0;        // ...how long its new text is...
    std::u16string replaced; // ...and what was there before
    std::vector<CharacterFormat> replacedFormats;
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
