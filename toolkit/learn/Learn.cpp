/*
 * Carries out the library's calls for teaching letters on one page at a time. CoreSetActualImage
 * comes first, as the calls that take a learn object fail without a page. On success each of these
 * unpacks the object, works out a new result and writes it back: a letter is chosen, then taught,
 * and the source letters are read again with what was learned. The page, the shapes taught on it
 * and the codes of longer texts are shared by the calls and kept between them.
 */
#include "toolkit/learn/Learn.h"

#include "toolkit/kernel/Characters.h"
#include "toolkit/learn/LearnObject.h"
#include "toolkit/learn/ShapeFinder.h"

#include <algorithm>

using namespace learn;

namespace {

// The black-and-white picture of the page in training.
std::shared_ptr<store::Picture> actualImage;
// Handles may outlive their shapes, so each is looked up again before use.
std::vector<HART> taughtHere; // on that page

// By their code, from FIRST_TEXT_CODE on. Shapes and files hold the texts themselves.
std::vector<std::u16string> longTexts;

WORD codeOf(std::u16string_view text) {
    if (text.size() == 1)
        return text[0];
    const size_t index = size_t(std::ranges::find(longTexts, text) - longTexts.begin());
    // Tested before a text is added, so texts already known keep their codes when the range is
    // full.
    if (index > LAST_TEXT_CODE - FIRST_TEXT_CODE)
        return 0;
    if (index == longTexts.size())
        longTexts.emplace_back(text);
    // The third long text gets FIRST_TEXT_CODE + 2. The list must not shrink or change order, or
    // codes handed out would change their meaning.
    return WORD(FIRST_TEXT_CODE + index);
}

// Empty for an unknown code.
std::u16string textOf(WORD code) {
    if (code >= FIRST_TEXT_CODE && size_t(code - FIRST_TEXT_CODE) < longTexts.size())
        return longTexts[code - FIRST_TEXT_CODE];
    WCHAR unit = code;
    return ChrConvInternal2Unicode(&unit) == 0 ? std::u16string(1, unit) : std::u16string();
}

// A value also means that there is a page, so the callers use `actualImage` without another test.
std::optional<LearnObject> open(const HLEARNOBJECT* object) {
    return object && actualImage ? LearnObject::read(*object) : std::nullopt;
}

std::vector<PlacedLetter> placed(std::span<const ARTChar> letters) {
    std::vector<PlacedLetter> result;
    for (const ARTChar& letter : letters)
        result.push_back({letter.code, letter.place, Trust(letter.run)});
    return result;
}

void append(std::vector<ARTChar>& result, std::span<const PlacedLetter> letters) {
    for (const PlacedLetter& letter : letters)
        result.push_back({0, letter.unit, letter.place});
}

bool isFrom(const RECT& letter, const RECT& ink) {
    // 64 bits, as the sum of two coordinates may exceed 32. A letter from 10 to 20 belongs to ink
    // from 15 on, not to ink that ends at 15, so inks side by side don't both claim it.
    const int64_t middle = (int64_t(letter.left) + letter.right) / 2;
    return middle >= ink.left && middle < ink.right && letter.top < ink.bottom && letter.bottom > ink.top;
}

// What recognition made of the object's ink. When that is taught once more, the first shape knows it.
std::u16string misreadOf(const LearnObject& object) {
    const RECT ink = object.letter.place();
    for (const HART handle : taughtHere)
        if (const Shape* const shape = currentSet().find(handle);
            shape && EqualRect(&shape->glyph->place(), &ink))
            return shape->misread;
    // Without a taught shape of exactly this rectangle, the source letters over the ink are put
    // together in their order.
    std::u16string read;
    for (const ARTChar& source : object.source)
        if (isFrom(source.place, ink))
            read += char16_t(source.code);
    return read;
}

// Suggests the text of the nearest learned shape, else the source letters that were read from that ink.
int choose(LearnObject& object, Glyph letter, HLEARNOBJECT& handle) {
    // Fails before anything is written, so the object keeps its former choice.
    if (letter.isEmpty())
        return KERNEL_FAILED;
    const RECT ink = letter.place();
    if (const Shape* const shape = ShapeFinder(*actualImage, currentSet()).nearest(letter))
        append(object.result, spread(shape->text, ink));
    else
        for (const ARTChar& source : object.source)
            if (isFrom(source.place, ink))
                object.result.push_back({0, source.code, source.place});
    object.letter = std::move(letter);
    object.write(handle);
    return 0;
}

} // namespace

// The former page and what was taught on it are dropped even when the new one can't be used.
int CoreSetActualImage(HPAGE page) {
    const auto picture = store::Picture::find(page);
    taughtHere.clear();
    actualImage = picture ? picture->blackWhite() : nullptr;
    if (actualImage && !actualImage->pixels())
        actualImage.reset();
    return actualImage || !page ? 0 : KERNEL_FAILED;
}

int LearnNextValidLetter(HLEARNOBJECT* handle, WORD first, int count) {
    auto object = open(handle);
    // Subtracting can't overflow: with 10 source letters and `first` 8, at most 2 are allowed, and
    // a `first` past the end allows none.
    if (!object || count < 1 || count > std::ssize(object->source) - first)
        return KERNEL_FAILED;
    const auto letters = placed(std::span(object->source).subspan(first, size_t(count)));
    const auto place = placeOf(letters);
    // A last letter that starts at or below the bottom of the first stands on a later line.
    const bool leavesItsLine = letters.back().place.top >= letters.front().place.bottom;
    if (!place || leavesItsLine)
        return KERNEL_FAILED;
    return choose(*object, glyphWithin(actualImage->pixels(), *place, usualReach(*place)), *handle);
}

int LearnSelectAtPoint(HLEARNOBJECT* handle, int x, int y) {
    auto object = open(handle);
    // Without an object the blot is empty too, so one test covers both.
    const Glyph blot = object ? inkAt(actualImage->pixels(), {x, y}) : Glyph();
    if (blot.isEmpty())
        return KERNEL_FAILED;
    const auto covers = [](const Glyph& glyph, POINT point) {
        return glyph.isInk(point.x - glyph.place().left, point.y - glyph.place().top);
    };
    std::vector<POINT> ink = object->letter.ink();
    // A point on chosen ink takes its whole blot away, another adds it. When the last blot goes,
    // the glyph is empty and the call fails with the old choice kept.
    if (covers(object->letter, {x, y}))
        std::erase_if(ink, [&](POINT point) { return covers(blot, point); });
    else
        std::ranges::copy(blot.ink(), std::back_inserter(ink));
    return choose(*object, Glyph(ink), *handle);
}

int CoreDoLearn(HLEARNOBJECT* handle, WORD code, HART* learned) {
    auto object = open(handle);
    if (!object || !learned)
        return KERNEL_FAILED;
    const std::u16string text = textOf(code);
    *learned =
        currentSet().add(object->letter, text, {actualImage->xDpi, actualImage->yDpi}, misreadOf(*object));
    if (*learned == 0)
        return KERNEL_FAILED;
    // From now on misreadOf finds the shape by its rectangle, and LearnRecheckLetters doubts the
    // letters read there.
    taughtHere.push_back(*learned);
    append(object->result, spread(text, object->letter.place()));
    object->write(*handle);
    return 0;
}

int LearnRecheckLetters(HLEARNOBJECT* handle, HART shape) {
    auto object = open(handle);
    if (!object || (shape != 0 && !currentSet().find(shape)))
        return KERNEL_FAILED;
    std::vector<PlacedLetter> letters = placed(object->source);
    for (const HART taught : taughtHere)
        if (const Shape* const known = currentSet().find(taught))
            for (PlacedLetter& letter : letters)
                if (isFrom(letter.place, known->glyph->place()))
                    letter.trust = Trust::Doubtful;
    // The first letter not yet copied. Corrections must come in ascending order without overlap,
    // so that the stretches between them are copied once.
    auto next = letters.begin();
    for (const Correction& correction : ShapeFinder(*actualImage, currentSet()).recheck(letters, shape)) {
        append(object->result, {next, letters.begin() + correction.first});
        const size_t start = object->result.size();
        append(object->result, correction.letters);
        // Two letters replaced by one give 0x0201. ARTOldLetters and ARTNewLetters read 5 bits
        // each, so 31 is the most either count can show. A correction must bring at least one
        // letter to carry this.
        object->result[start].run = WORD(correction.count << 8 | int(correction.letters.size()));
        next = letters.begin() + correction.first + correction.count;
    }
    append(object->result, {next, letters.end()});
    object->write(*handle);
    return 0;
}

BOOL LearnTestText(const WCHAR* codes, int count) {
    return codes && count > 0 && isLearnable({codes, size_t(count)});
}

WORD LearnTextToCharCode(const WCHAR* codes, int count) {
    // Testing first keeps texts that can't be learned from using up a code.
    return LearnTestText(codes, count) ? codeOf({codes, size_t(count)}) : 0;
}

int LearnGetTextLength(WORD code) { return int(textOf(code).size()); }

int LearnGetLetterText(WORD code, WCHAR* codes, int size) {
    // A text longer than `size` is cut short.
    return codes && size > 0 ? int(textOf(code).copy(codes, size_t(size))) : 0;
}

HART LearnEnumTrainedLetters(HART previous) {
    // By order, not by search: the previous shape may have been deleted meanwhile.
    const auto shapes = currentSet().shapes();
    // Needs the shapes in ascending order of handles. With 3, 5 and 9, a previous 5 leads to 9
    // even if 5 is gone.
    const auto next = std::ranges::upper_bound(shapes, previous, {}, &Shape::handle);
    return next == shapes.end() ? 0 : next->handle;
}

int LearnGetLetterProperty(int property, HART handle) {
    const Shape* const shape = currentSet().find(handle);
    if (!shape)
        return 0;
    switch (property) {
    case LEARN_CODE:
        // May give a longer text its code just now, if it has none yet in this process.
        return codeOf(shape->text);
    case LEARN_WIDTH:
        return shape->glyph->width();
    case LEARN_HEIGHT:
        return shape->glyph->height();
    case LEARN_ROWBYTES:
        return shape->glyph->rowBytes();
    default:
        return 0;
    }
}

const BYTE* LearnGetGlyphBits(HART handle) {
    const Shape* const shape = currentSet().find(handle);
    // No copy: the rows are the shape's own, LEARN_ROWBYTES apart.
    return shape ? shape->glyph->rows().data() : nullptr;
}

int LearnSetLetterCode(int property, HART shape, WORD code) {
    return property == LEARN_CODE && currentSet().setText(shape, textOf(code)) ? 0 : KERNEL_FAILED;
}

int LearnDeleteLetter(HART shape) { return currentSet().remove(shape) ? 0 : KERNEL_FAILED; }
