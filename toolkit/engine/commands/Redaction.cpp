#include "toolkit/engine/commands/Redaction.h"

#include "toolkit/engine/LLEUtils.h"
#include "toolkit/engine/commands/Commands.h"
#include "toolkit/engine/tree/Words.h"
#include "toolkit/store/Picture.h"

#include <algorithm>

using namespace store;

namespace engine {

namespace {

bool continuesLine(const RECT& line, const RECT& next) {
    return next.left >= line.left && next.top < line.bottom && line.top < next.bottom;
}

// Finds the ink of some letters of one box. A letter that was corrected or typed over has no place any more,
// but what it replaced is still in the picture: somewhere between its neighbours that have one. All is worked
// out as if the text ran horizontally.
class InkFinder {
public:
    InkFinder(const PageTree& tree, const TextNode& box, const Picture& picture, std::vector<RECT>& found)
        : tree(tree), text(tree.rangeOf(box)), direction(box.direction),
          area(level(box.placeOnPicture().bound)), wasRead(tree.placeOf(box).zone != 0), picture(picture),
          found(found) {}

    void add(LLERange range) {
        RECT run{};
        for (int position = range.start; position < range.end; ++position) {
            const LLELetter letter = tree.letterAt(position);
            if (isSpace(letter.unit) || letter.flags & LETTER_REDACTED)
                continue;
            if (!letter.hasPlace()) {
                position = std::max(position, addGapAround(position) - 1);
                continue;
            }
            // One bar for neighbours, so that the outlines of the letters cannot be read.
            const RECT place = level(letter.place);
            if (continuesLine(run, place) && place.left - run.right < 2 * (run.bottom - run.top)) {
                UnionRect(&run, &run, &place);
            } else {
                // A word that the reader missed is still in the picture.
                if (continuesLine(run, place))
                    addInkIn({run.right, std::min(run.top, place.top), place.left,
                              std::max(run.bottom, place.bottom)});
                addBar(run);
                run = place;
            }
        }
        addBar(run);
    }

private:
    struct Neighbour {
        int position;
        std::optional<RECT> line; // from that letter on, away from the gap
    };

    RECT level(RECT rect) const {
        LLEUtils::ORIGINALtoHORIZONTAL(direction, rect);
        return rect;
    }

    void addBar(RECT bar) {
        LLEUtils::HORIZONTALtoORIGINAL(direction, bar);
        if (!IsRectEmpty(&bar))
            found.push_back(bar);
    }

    Neighbour neighbour(int position, int step) const {
        Neighbour nearest{step < 0 ? text.start : text.end};
        for (; position >= text.start && position < text.end; position += step) {
            const LLELetter letter = tree.letterAt(position);
            if (!letter.hasPlace() || isSpace(letter.unit))
                continue;
            const RECT place = level(letter.place);
            if (!nearest.line)
                nearest = {position, place};
            else if (step < 0 ? continuesLine(place, *nearest.line) : continuesLine(*nearest.line, place))
                UnionRect(&*nearest.line, &*nearest.line, &place);
            else
                break;
        }
        return nearest;
    }

    // Returns the position at which the gap ends.
    int addGapAround(int position) {
        const auto before = neighbour(position, -1).line;
        const auto [end, after] = neighbour(position, 1);
        if (before && after && continuesLine(*before, *after)) {
            // An ascender or descender may have been the only one in its line.
            const int reach =
                (std::max(before->bottom, after->bottom) - std::min(before->top, after->top)) / 4;
            addInkIn({before->right, std::min(before->top, after->top) - reach, after->left,
                      std::max(before->bottom, after->bottom) + reach});
        } else if (before || after || wasRead) {
            if (before)
                addInkIn({before->right, before->top, area.right, before->bottom});
            addInkIn({area.left, before ? before->bottom : area.top, area.right,
                      after ? after->top : area.bottom});
            if (after)
                addInkIn({area.left, after->top, after->left, after->bottom});
        }
        return end;
    }

    void addInkIn(RECT gap) {
        if (IsRectEmpty(&gap))
            return;
        LLEUtils::HORIZONTALtoORIGINAL(direction, gap);
        const Pixels pixels = picture.blackWhite()->pixels();
        if (!pixels) {
            found.push_back(gap);
            return;
        }
        const RECT wanted = picture.inPixels(gap), all = pixels.bounds();
        RECT searched{}, ink{};
        IntersectRect(&searched, &wanted, &all);
        for (int y = searched.top; y < searched.bottom; ++y)
            for (int x = searched.left; x < searched.right; ++x)
                if (const RECT dot{x, y, x + 1, y + 1}; pixels.isInk(x, y))
                    UnionRect(&ink, &ink, &dot);
        if (!IsRectEmpty(&ink))
            found.push_back(picture.inTwips(ink));
    }

    const PageTree& tree;
    const LLERange text;
    const int direction;
    const RECT area;
    const bool wasRead;
    const Picture& picture;
    std::vector<RECT>& found;
};

std::vector<RECT> inkOf(const PageTree& tree, const std::vector<LLERange>& ranges, const Picture& picture) {
    std::vector<RECT> found;
    for (const LLERange range : ranges)
        for (const ParagraphPlace& place : tree.paragraphsIn(range))
            InkFinder(tree, *place.box, picture, found)
                .add({std::max(range.start, place.start), std::min(range.end, place.end())});
    return found;
}

} // namespace

std::vector<LLERange> markedForRedaction(const PageTree& tree) {
    std::vector<LLERange> ranges;
    for (const ParagraphPlace& place : tree.paragraphs())
        for (int position = place.start; position < place.end(); ++position) {
            if (!(place.paragraph->letters[size_t(position - place.start)].flags & LETTER_REDACTIONMARK))
                continue;
            if (ranges.empty() || ranges.back().end != position)
                ranges.push_back({position, position});
            ++ranges.back().end;
        }
    return ranges;
}

bool redact(PageEditor& editor, const std::vector<LLERange>& ranges, std::shared_ptr<Picture>& picture) {
    if (picture)
        if (const std::vector<RECT> ink = inkOf(editor.tree(), ranges, *picture); !ink.empty()) {
            const auto black = picture->blackened(ink);
            if (!black)
                return false;
            picture = black;
        }
    for (const LLERange range : ranges) {
        if (range.length() == 0)
            continue;
        // The address of a link often repeats its text, so the rest of a link that is cut loses it too.
        for (const int end : {range.start, range.end - 1})
            editor.changeLetters(editor.tree().linkAt(end), [](LLELetter& letter) { letter.link = 0; });
        editor.changeLetters(range, [](LLELetter& letter) {
            letter = {.unit = LLE_REDACTED,
                      .flags = LETTER_REDACTED | (letter.flags & LETTER_LINEEND),
                      .format = letter.format};
        });
    }
    return true;
}

void redactText(Call& call) {
    const Session& session = call.session;
    const bool ofSelection = call.number() != LLE_REDACT_MARKED;
    call.edit([&](Change& change) {
        change.picture = session.page()->picture;
        const auto ranges =
            ofSelection ? session.selection().ranges(change.tree()) : markedForRedaction(change.tree());
        if (!redact(change, ranges, change.picture))
            session.fail(LLE_ERROR_STORING);
    });
}

} // namespace engine
