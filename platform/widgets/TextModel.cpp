// Words, characters, undo and lines of a text.
#include "platform/widgets/TextModel.h"

#include <algorithm>

namespace platform {

namespace {

// Edits a text together with one format for each of its units, and finds words and line breaks in
// it. All editing goes through the selection: select() puts both ends on valid positions,
// replace() changes what lies between and records one step, and undo() exchanges that step with
// the present text. Text and formats must always change together and stay equally long. The
// division into lines stands apart from the model and leaves measuring to its caller.
enum class Kind { Blank, Word, Sign };

// Everything from 0x80 on counts as part of a word, except the no-break space. Setting the bit
// 0x20 turns A to Z into a to z, so one range test serves both cases.
Kind kindOf(char16_t character) {
    if (character <= u' ' || character == u'\u00A0')
        return Kind::Blank;
    const bool sign = character < 0x80 && !(character >= u'0' && character <= u'9') && character != u'_' &&
                      !((character | 0x20) >= u'a' && (character | 0x20) <= u'z');
    return sign ? Kind::Sign : Kind::Word;
}

// True where a position would split \r\n or a surrogate pair; the masks keep the six bits that
// mark the two halves.
bool secondOfPair(std::u16string_view text, int position) {
    if (position <= 0 || position >= int(text.size()))
        return false;
    const char16_t before = text[size_t(position) - 1], here = text[size_t(position)];
    return (before == u'\r' && here == u'\n') || ((before & 0xFC00) == 0xD800 && (here & 0xFC00) == 0xDC00);
}

} // namespace

// Clamps, then steps back out of a pair: in "a\r\nb" position 2 becomes 1.
int TextModel::valid(int position) const {
    position = std::clamp(position, 0, length());
    return secondOfPair(content, position) ? position - 1 : position;
}

void TextModel::select(int anchor, int caret) {
    // A format chosen for the next insertion survives selecting the same place again, but no real
    // move.
    if (anchor != start || caret != end)
        pending.reset();
    start = valid(anchor);
    end = valid(caret);
}

void TextModel::assign(std::u16string_view text) {
    content = text;
    // After the text, whose new length it takes.
    formats.assign(content.size(), usual);
    pending.reset();
    start = end = 0;
    undoable = false;
}

void TextModel::replace(std::u16string_view with) {
    const TextRange range = selection();
    // A single character right behind the last insertion extends that step: after three typed at
    // 5, the next one at 8 joins them. Anything else starts a new step and saves what it is about
    // to remove.
    const bool goesOn = undoable && with.size() == 1 && range.length() == 0 &&
                        range.first == changedAt + inserted && inserted > 0;
    if (!goesOn) {
        changedAt = range.first;
        inserted = 0;
        replaced = selected();
        replacedFormats.assign(formats.begin() + range.first, formats.begin() + range.last);
    }
    // Must come before `pending` is cleared and before the old characters go, since it reads both.
    const CharacterFormat format = insertionFormat();
    pending.reset();
    formats.insert(formats.erase(formats.begin() + range.first, formats.begin() + range.last), with.size(),
                   format);
    content.replace(size_t(range.first), size_t(range.length()), with);
    inserted += int(with.size());
    undoable = true;
    start = end = range.first + int(with.size());
}

// Swaps the inserted and the replaced text, and their formats, and leaves `undoable` set; that is
// why a second call redoes.
void TextModel::undo() {
    if (!undoable)
        return;
    const std::u16string now = content.substr(size_t(changedAt), size_t(inserted));
    content.replace(size_t(changedAt), size_t(inserted), replaced);
    const auto first = formats.begin() + changedAt;
    // Copied before the erasure, which removes these formats and makes `first` invalid.
    std::vector<CharacterFormat> formatsNow(first, first + inserted);
    formats.insert(formats.erase(first, first + inserted), replacedFormats.begin(), replacedFormats.end());
    replacedFormats = std::move(formatsNow);
    inserted = int(replaced.size());
    replaced = now;
    select(changedAt, changedAt + inserted);
}

// At least one position on, even at the limit; `position` must lie inside the text.
int TextModel::endOfRun(int position, int limit) const {
    int last = position + 1;
    while (last < limit && formatAt(last) == formatAt(position))
        ++last;
    return last;
}

CharacterFormat TextModel::insertionFormat() const {
    if (pending || content.empty())
        return pending.value_or(usual);
    const TextRange range = selection();
    if (range.length() || range.first == 0)
        return formatAt(range.first);
    const CharacterFormat& before = formatAt(range.first - 1);
    if (!before.guarded)
        return before;
    // Behind a protected character the one after the caret decides, so text put inside a protected
    // run is still protected, and text at the end of everything gets the default.
    return range.first < length() ? formatAt(range.first) : usual;
}

void TextModel::reformat(TextRange range, const FormatChange& change) {
    if (!range.length()) {
        // Starts from the format that would apply anyway, so that a change of one property keeps
        // the others.
        pending = insertionFormat();
        change(*pending);
    }
    std::for_each(formats.begin() + range.first, formats.begin() + range.last, change);
}

void TextModel::changeDefaultFormat(const FormatChange& change) {
    const CharacterFormat former = usual;
    change(usual);
    // Characters are recognised by an equal format, so one that was expressly given the old
    // default follows too.
    std::ranges::replace(formats, former, usual);
}

int TextModel::next(int position) const {
    const int to = std::min(position + 1, length());
    return secondOfPair(content, to) ? to + 1 : to;
}

int TextModel::previous(int position) const { return valid(position - 1); }

// Passes the run of one kind, then the blanks behind it: in "foo, bar" 0 leads to 3, the comma,
// and 3 leads to 5.
int TextModel::nextWord(int position) const {
    const auto kind = [&](int at) { return kindOf(content[size_t(at)]); };
    if (position < length())
        for (const Kind first = kind(position); position < length() && kind(position) == first;)
            ++position;
    while (position < length() && kind(position) == Kind::Blank)
        ++position;
    return valid(position);
}

// The mirror image: blanks first, then one run. In "foo, bar" 5 leads to 3 and 3 to 0.
int TextModel::previousWord(int position) const {
    const auto kind = [&](int at) { return kindOf(content[size_t(at)]); };
    while (position > 0 && kind(position - 1) == Kind::Blank)
        --position;
    if (position > 0)
        for (const Kind last = kind(position - 1); position > 0 && kind(position - 1) == last;)
            --position;
    return valid(position);
}

// A run of blanks or signs counts as a word too. At the end of the text the last character
// decides.
TextRange TextModel::wordAt(int position) const {
    if (content.empty())
        return {0, 0};
    const auto kind = [&](int at) { return kindOf(content[size_t(at)]); };
    int first = std::clamp(position, 0, length() - 1);
    if (first > 0 && (content[size_t(first)] == u'\r' || content[size_t(first)] == u'\n'))
        first = previous(first); // the end of a line belongs to its last word
    const Kind here = kind(first);
    int last = first;
    while (first > 0 && kind(first - 1) == here)
        --first;
    while (last < length() && kind(last) == here)
        ++last;
    return {first, last};
}

// Each turn of the outer loop takes the text up to one line break. Empty text gives one empty
// line, and so does a break at the very end: "ab\r\n" becomes 0 to 2 and 4 to 4.
std::vector<TextLine> divideIntoLines(std::u16string_view text, int width,
                                      const std::function<int(std::u16string_view, int width)>& fits) {
    std::vector<TextLine> lines;
    size_t first = 0;
    for (;;) {
        const size_t lineBreak = text.find(u'\n', first);
        const bool lastOne = lineBreak == std::u16string_view::npos;
        size_t end = lastOne ? text.size() : lineBreak;
        if (!lastOne && end > first && text[end - 1] == u'\r')
            --end;
        while (width > 0) {
            const std::u16string_view rest = text.substr(first, end - first);
            size_t count = size_t(fits(rest, width));
            if (count >= rest.size())
                break;
            // Behind the last blank that fits; blanks at the end may stand over. A word that is too long is
            // cut.
            const size_t blank = rest.rfind(u' ', count);
            // The search includes the character just behind those that fit. With 7 fitting of "one
            // two six", the blank at 7 is found and the line takes 8. At least one character is
            // taken, or the loop wouldn't end.
            count = blank == std::u16string_view::npos ? std::max<size_t>(count, 1) : blank + 1;
            if (secondOfPair(rest, int(count)))
                ++count;
            // Nothing but blanks stood over; without this an empty line would follow.
            if (count >= rest.size())
                break;
            lines.push_back({int(first), int(first + count)});
            first += count;
        }
        lines.push_back({int(first), int(end)});
        if (lastOne)
            return lines;
        first = lineBreak + 1;
    }
}

} // namespace platform
