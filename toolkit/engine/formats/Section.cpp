/*
 * Turns a read page into a section whose text can flow: what stood somewhere by its position on
 * the paper gets there by indents, alignment and spacing. sectionOf() splits the page with
 * RunningLines, settles the margins and takes from them the one column by which header, footer and
 * body are all placed. headerOf() places the running lines row by row; placed() does the body and
 * notes in the map of pictures where they stand. Distances are taken from the nodes as they were
 * found, while the formats change on copies, so the page passed in stays as it is.
 */
#include "toolkit/engine/formats/Section.h"

#include "toolkit/engine/formats/Rows.h"
#include "toolkit/engine/formats/WritingLines.h"
#include "toolkit/engine/layout/LetterStyle.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/engine/tree/ScannedLines.h"
#include "toolkit/kernel/ReadPage.h"

#include <algorithm>
#include <functional>
#include <set>

using namespace store;

namespace engine {

namespace {

constexpr LONG inch = 1440;

bool isPicture(const NodeRef& element) { return element->kind == LayoutKind::Picture; }

// A paragraph without scanned lines counts as one line, so a box of two such paragraphs has two.
size_t linesOf(const TextNode& box) {
    size_t lines = 0;
    for (const ParagraphRef& paragraph : box.paragraphs)
        lines += std::max<size_t>(scannedLinesOf(box, *paragraph).size(), 1);
    return lines;
}

// How the text of a box must be formatted to stand where the box does. `column` is the room between the
// margins; `startsWithOthers`: so does the text above or below, as the lines of an address do.
void place(TextNode& box, const RECT& column, bool startsWithOthers) {
    // All distances are measured from the column's edges. The size of the first paragraph's
    // letters is the tolerance for the whole box, which therefore needs at least one paragraph. A
    // box that begins within that distance of the left margin keeps its format.
    const RECT& own = box.shape.bound;
    const int size = sizeOf(*box.paragraphs.front());
    const int left = own.left - column.left, right = column.right - own.right;
    if (left <= size)
        return;
    const bool oneLine = linesOf(box) == 1;
    for (ParagraphRef& paragraph : box.paragraphs) {
        // Paragraphs are held by shared pointers, so a copy is changed and put in the place of the
        // old one.
        const auto placed = std::make_shared<Paragraph>(*paragraph);
        LLEParaFormat& format = placed->format;
        // Only a single line that stands for itself gets a new alignment; tabs, bullets or
        // neighbours with the same left edge speak for an indent instead. Centre is tried first:
        // with letters of 240, 3000 free at the left and 2900 at the right make a centred line,
        // 3000 and 100 a right-aligned one.
        if (oneLine && !startsWithOthers && format.tabs.empty() && format.bullets.kind == LLE_LIST_NONE)
            format.alignment = std::abs(left - right) <= size ? LLE_ALIGN_CENTRE
                               : right <= size                ? LLE_ALIGN_RIGHT
                                                              : format.alignment;
        // Centred text off the column's middle gets the difference as an indent on the wider side.
        // With 3000 free at the left and 1000 at the right, a left indent of 2000 leaves 1000 on
        // both sides.
        if (format.alignment == LLE_ALIGN_CENTRE && std::abs(left - right) > size) {
            format.left += std::max(left - right, 0);
            format.right += std::max(right - left, 0);
        } else if (format.alignment == LLE_ALIGN_RIGHT) {
            format.right += right > size ? right : 0;
        } else if (format.alignment != LLE_ALIGN_CENTRE) {
            // Tabs are measured from the same edge as the indent, so they must move along with it
            // or the text behind them would shift against the box.
            format.left += left;
            for (LLETab& tab : format.tabs)
                tab.position += left;
            // Set a little wider, a line that ends at the margin would wrap.
            const bool wraps = scannedLinesOf(box, *paragraph).size() > 1;
            // Text of several lines keeps its right edge but for one letter size: 1000 free and
            // letters of 240 give an indent of 760. A single line gets a negative indent and may
            // reach 240 past the margin before it wraps.
            format.right += wraps ? std::max(right - size, 0) : -size;
        }
        paragraph = placed;
    }
}

const LetterStyle& styleOf(const Paragraph& paragraph) { return LetterStyle::of(firstFormat(paragraph)); }

// Heights on the page, as the boxes' bounds are, not distances from the top of the box.
struct Baselines {
    int first, last;
};

// Scanned lines know their baselines. Without them the box has to do: its bottom if it is one line
// high, else its top plus the ascent for the first line and its bottom for the last. With an
// ascent of 200 and a descent of 60, a box lower than 520 passes for one line.
Baselines baselinesOf(const TextNode& box) {
    const auto first = scannedLinesOf(box, *box.paragraphs.front()),
               last = scannedLinesOf(box, *box.paragraphs.back());
    const RECT& own = box.shape.bound;
    const LetterStyle& style = styleOf(*box.paragraphs.front());
    const bool hasOneLine = heightOf(own) < 2 * (style.ascent + style.descent);
    const int typed = hasOneLine ? int(own.bottom) : own.top + style.ascent;
    return {first.empty() ? typed : first.front().baseline,
            last.empty() ? int(own.bottom) : last.back().baseline};
}

// Between the lines. The text engine has it below the letters, other programs above them.
int extraSpacing(const Paragraph& paragraph) {
    const LetterStyle& style = styleOf(paragraph);
    const LLELineSpacing& spacing = paragraph.format.lineSpacing;
    // A line spacing of at least 360 with an ascent of 200 and a descent of 60 leaves 100 over.
    // Under the other rules nothing is counted as extra.
    return spacing.rule == LLE_SPACING_ATLEAST ? std::max(spacing.amount - style.ascent - style.descent, 0)
                                               : 0;
}

// How far the first baseline lies below the top.
int ascentOf(const Paragraph& paragraph) { return styleOf(paragraph).ascent + extraSpacing(paragraph); }

// Reckoned back from the baseline rather than taken from the box, with the extra spacing above the
// letters. The result can therefore lie above the top of the box.
int topOf(const TextNode& box) { return baselinesOf(box).first - ascentOf(*box.paragraphs.front()); }

int bottomOf(const TextNode& box) {
    return baselinesOf(box).last + LetterStyle::of(lastFormat(*box.paragraphs.back())).descent;
}

// With which the lower one begins where it stands on the page.
int spaceBetween(const TextNode& upper, const TextNode& lower) {
    // Text counts from its lines, tables and pictures from their bounds. Where the two overlap,
    // the space is 0, not negative.
    return std::max((isText(lower) ? topOf(lower) : int(lower.shape.bound.top)) -
                        (isText(upper) ? bottomOf(upper) : int(upper.shape.bound.bottom)),
                    0);
}

// Needs at least one line, as it takes the first and last row for the height of the part;
// sectionOf() calls it only then. The part is as wide as the column, whatever the width of its
// rows.
NodeRef headerOf(const std::vector<NodeRef>& lines, LayoutKind kind, const RECT& column) {
    const std::vector<NodeRef> rows = rowsOf(lines, column);
    const auto part =
        newNode({}, kind, RECT{column.left, topOf(*rows.front()), column.right, bottomOf(*rows.back())});
    for (const NodeRef& row : rows) {
        // Another row that begins within a third of the letter size makes this one part of a
        // block, which is indented rather than centred or set right. With letters of 240 that is
        // 80 to either side.
        const bool startsWithOthers = std::ranges::any_of(rows, [&](const NodeRef& other) {
            return other != row && 3 * std::abs(other->shape.bound.left - row->shape.bound.left) <=
                                       sizeOf(*row->paragraphs[0]);
        });
        part->children.push_back(
            changed(*row, [&](TextNode& line) { place(line, column, startsWithOthers); }));
    }
    return part;
}

// The boxes whose space below is still as it was when the page was read: the distance to the next, as far as
// that is good for text that flows on a screen.
std::set<LONG> boxesWithFoundSpace(const std::vector<NodeRef>& elements) {
    std::set<LONG> found;
    // Written as i + 1 < size because size - 1 would wrap around for an empty list. The last
    // element has no next one and is never found here.
    for (size_t i = 0; i + 1 < elements.size(); ++i) {
        const int distance = elements[i + 1]->shape.bound.top - elements[i]->shape.bound.bottom;
        // The space is compared with the distance held within the same limits: boxes that overlap
        // by 20 count as 0 apart. A space that differs has been set since and must survive.
        if (isText(*elements[i]) &&
            elements[i]->paragraphs.back()->format.after == std::clamp(distance, 0, widestReadSpace))
            found.insert(elements[i]->id.second);
    }
    return found;
}

// Copies both the node and the paragraph and then points `box` to the new node. Other references
// to the old node, such as those placed() keeps in asFound, still see the former format.
void changeFormat(NodeRef& box, size_t paragraph, auto change) {
    box = changed(*box, [&](TextNode& node) {
        const auto copy = std::make_shared<Paragraph>(*node.paragraphs[paragraph]);
        change(copy->format);
        node.paragraphs[paragraph] = copy;
    });
}

// A picture that text in a single column can flow around: at a margin, or behind all text beside it, as
// signatures stand behind their date.
bool isInText(const NodeRef& element, const std::vector<NodeRef>& elements, const RECT& column) {
    constexpr LONG atMargin = inch / 4, touching = 40;
    const RECT& place = element->shape.bound;
    if (!isPicture(element) || element->id.second == 0)
        return false;
    // True as well if nothing stands beside `own`. That is why a picture alone on its height is
    // turned down below, where not all beside it may be pictures.
    const auto allBeside = [&](const NodeRef& own, auto holds) {
        return std::ranges::all_of(elements, [&](const NodeRef& other) {
            return other == own || !isBeside(own->shape.bound, other->shape.bound) || holds(other);
        });
    };
    // With an inch of 1440, up to 360 from either margin will do. A picture that reaches past the
    // margin has a negative distance and counts too.
    const bool isAtMargin = std::min(place.left - column.left, column.right - place.right) <= atMargin;
    const bool isBehindText = allBeside(element, [&](const NodeRef& other) {
        return isPicture(other) || other->shape.bound.right <= place.left;
    });
    // Something other than a picture must stand beside it, and whatever does must be text with
    // nothing but pictures beside it, so that it is a single column. Text may overlap the
    // picture's edge by 40. Other pictures beside it are allowed only if it stands behind the
    // text. insertInText() relies on this to find a text for the picture.
    return (isAtMargin || isBehindText) && !allBeside(element, isPicture) &&
           allBeside(element, [&](const NodeRef& other) {
               return isPicture(other)
                          ? isBehindText
                          : isText(*other) && !other->shape.IsIntersect(grown(place, -touching)) &&
                                allBeside(other, isPicture);
           });
}

// Puts each picture before the first text beside it. Where that begins lower, it gets space above it.
void insertInText(std::vector<NodeRef> pictures, std::vector<NodeRef>& elements,
                  std::map<LONG, PicturePlace>& places, const RECT& column) {
    // Each picture goes directly before its text, so those that share a text end up in the order
    // in which they are inserted, from the top down.
    std::ranges::stable_sort(pictures, {}, [](const NodeRef& picture) { return picture->shape.bound.top; });
    for (const NodeRef& picture : pictures) {
        const RECT& own = picture->shape.bound;
        // Searched anew for each picture, as the insertion below makes iterators into the vector
        // invalid. A text is found because isInText() let through only pictures that have one
        // beside them.
        const auto text = std::ranges::find_if(elements, [&](const NodeRef& element) {
            return isText(*element) && isBeside(own, element->shape.bound);
        });
        const int lower = own.top - topOf(**text);
        // With the picture's top at 2000, the text's at 2300 and 100 above the paragraph already,
        // `lower` is -300 and 200 are missing. The space becomes 300 and the picture's place 0
        // from the paragraph's top.
        const int missing = std::max(-lower - (*text)->paragraphs.front()->format.before, 0);
        if (missing > 0) {
            changeFormat(*text, 0, [&](LLEParaFormat& format) { format.before += missing; });
            if (text != elements.begin() && isText(*text[-1]))
                changeFormat(text[-1], text[-1]->paragraphs.size() - 1, [&](LLEParaFormat& format) {
                    // Taken off the text before, as far as it has that much, so that the text
                    // beside the picture doesn't move down by what was added above it.
                    format.after = std::max(format.after - missing, 0);
                });
        }
        // Read from the paragraph after the change above, since the place counts from the top of
        // its space, not from its letters.
        places[picture->id.second] = {own.left - column.left,
                                      lower + (*text)->paragraphs.front()->format.before};
        elements.insert(text, picture);
    }
}

// Pictures side by side, such as two signatures, share a line if nothing else stands beside them.
void placePictures(std::vector<NodeRef>& elements, std::map<LONG, PicturePlace>& places, const RECT& column) {
    const auto areBeside = [](const NodeRef& one, const NodeRef& other) {
        return isBeside(one->shape.bound, other->shape.bound);
    };
    const auto leftOf = [&](const NodeRef& picture) {
        return std::max(int(picture->shape.bound.left - column.left), 0);
    };
    for (auto first = elements.begin(), end = first; first != elements.end(); first = end) {
        end = first + 1;
        // A further picture must stand beside all those already in the run, not just the last, or
        // pictures in steps would be drawn into one line.
        while (end != elements.end() && isPicture(*end) &&
               std::all_of(first, end, std::bind_front(areBeside, *end)))
            ++end;
        // The elements beside the first picture must be as many as the run has. Two pictures with
        // a text next to them come to three, and get no place here.
        if (!isPicture(*first) ||
            std::ranges::count_if(elements, std::bind_front(areBeside, *first)) != end - first)
            continue;
        // After this the first is the leftmost. It holds the line, and the others follow it in the
        // order they are seen.
        std::sort(first, end, [](const NodeRef& one, const NodeRef& other) {
            return one->shape.bound.left < other->shape.bound.left;
        });
        // The reference stays good while the loop adds more places, since a std::map doesn't move
        // its entries.
        PicturePlace& line = places[(*first)->id.second];
        line = {leftOf(*first)};
        for (auto picture = first + 1; picture != end; ++picture) {
            line.next.push_back(leftOf(*picture));
            places[(*picture)->id.second] = {.left = leftOf(*picture), .continuesLine = true};
        }
    }
}

// What is added to a line with one tab goes on below the text behind it.
void hangEntries(TextNode& box) {
    for (ParagraphRef& paragraph : box.paragraphs) {
        const LLEParaFormat& format = paragraph->format;
        // Only a plain tab will do: the comparison fails if its type or leader isn't the default
        // one. A paragraph with an indented first line is left alone, as that indent is about to
        // be replaced.
        if (std::ranges::count(paragraph->letters, u'\t', &LLELetter::unit) != 1 || format.tabs.size() != 1 ||
            format.tabs[0] != LLETab{format.tabs[0].position} || format.firstLine != 0)
            continue;
        const auto entry = std::make_shared<Paragraph>(*paragraph);
        // With an indent of 500 and the tab at 2000, the indent becomes 2000 and the first line
        // -1500. So the first line still begins at 500 and the following ones stand below the text
        // behind the tab.
        entry->format.left = format.tabs[0].position;
        entry->format.firstLine = format.left - format.tabs[0].position;
        paragraph = entry;
    }
}

// Where the spacing between the lines changes from one paragraph to the next, so does the space between them.
void raiseLineSpacing(TextNode& box) {
    for (size_t i = 0; i + 1 < box.paragraphs.size(); ++i) {
        const auto upper = std::make_shared<Paragraph>(*box.paragraphs[i]);
        // The extra spacing moves from below the upper paragraph's letters to above the lower
        // one's. If the upper has none and the lower 100, a space of 120 shrinks to 20; the other
        // way round it grows to 220.
        const int change = extraSpacing(*box.paragraphs[i + 1]) - extraSpacing(*upper);
        upper->format.after = std::max(upper->format.after - change, 0);
        box.paragraphs[i] = upper;
    }
}

std::vector<NodeRef> placed(std::vector<NodeRef> elements, const RECT& column, std::set<LONG> foundSpace,
                            std::map<LONG, PicturePlace>& places) {
    std::vector<NodeRef> pictures;
    // Chosen while the list is still whole, because isInText() looks at everything beside a
    // picture.
    std::ranges::copy_if(elements, std::back_inserter(pictures),
                         [&](const NodeRef& element) { return isInText(element, elements, column); });
    std::erase_if(elements,
                  [&](const NodeRef& element) { return std::ranges::count(pictures, element) > 0; });
    // Worked out after the pictures in the text are gone, so that a text with only such a picture
    // beside it still counts as alone.
    std::vector<bool> alone;
    for (const NodeRef& element : elements)
        alone.push_back(std::ranges::none_of(elements, [&](const NodeRef& other) {
            return other != element && isBeside(element->shape.bound, other->shape.bound);
        }));
    // Only where nothing stands side by side does the height alone give the order. All entries of
    // `alone` are true then, so they still fit the elements after sorting.
    if (std::ranges::count(alone, false) == 0)
        std::ranges::stable_sort(elements, {},
                                 [](const NodeRef& element) { return element->shape.bound.top; });

    // The loop changes elements one by one but compares neighbours as they were, and indexes both
    // lists alike, so nothing may be inserted before it ends.
    const std::vector<NodeRef> asFound = elements;
    for (size_t i = 0; i < elements.size(); ++i) {
        if (!alone[i] || !isText(*elements[i]))
            continue;
        // For the first element i - 1 wraps around to the largest size_t, which the comparison
        // with the size turns down.
        const auto startsWith = [&](size_t other) {
            return other < asFound.size() && alone[other] && isText(*asFound[other]) &&
                   3 * std::abs(asFound[other]->shape.bound.left - asFound[i]->shape.bound.left) <=
                       sizeOf(*asFound[i]->paragraphs.front());
        };
        const bool hasPicture = std::ranges::any_of(pictures, [&](const NodeRef& picture) {
            return isBeside(picture->shape.bound, asFound[i]->shape.bound);
        });
        elements[i] = changed(*asFound[i], [&](TextNode& box) {
            place(box, column, hasPicture || startsWith(i - 1) || startsWith(i + 1));
        });
        // What was moved by hand may leave other elements between two that follow each other.
        const auto isBelow = [&](size_t upper, size_t lower) {
            const RECT &above = asFound[upper]->shape.bound, &below = asFound[lower]->shape.bound;
            return alone[upper] && alone[lower] && below.top >= above.top &&
                   std::ranges::none_of(asFound, [&](const NodeRef& other) {
                       return other->shape.bound.top >= above.bottom &&
                              other->shape.bound.bottom <= below.top;
                   });
        };
        // Only a space still as it was read is replaced by the one measured on the page. One set
        // otherwise stays.
        if (i + 1 < elements.size() && isBelow(i, i + 1) && foundSpace.contains(asFound[i]->id.second))
            changeFormat(elements[i], elements[i]->paragraphs.size() - 1, [&](LLEParaFormat& format) {
                format.after = spaceBetween(*asFound[i], *asFound[i + 1]);
            });
        if (i > 0 && isBelow(i - 1, i) && !isText(*asFound[i - 1])) // a table or picture has no space below
            changeFormat(elements[i], 0, [&](LLEParaFormat& format) {
                format.before = std::max(format.before, spaceBetween(*asFound[i - 1], *asFound[i]));
            });
    }
    // Done while the pictures in the text are still out of the list, so that they neither join a
    // line here nor count as standing beside one.
    placePictures(elements, places, column);
    insertInText(pictures, elements, places, column);
    for (NodeRef& element : elements)
        if (isText(*element))
            element = changed(*element, [](TextNode& box) {
                hangEntries(box);
                raiseLineSpacing(box);
            });
    return elements;
}

} // namespace

Section sectionOf(const PageText& page, const RunningLines& running) {
    const PageParts parts = running.partsOf(page);
    // The section starts as a copy of the page. A page without a body or with an empty one is
    // returned like this, with its count but without placed headers.
    Section result{page, {}, parts.count};
    if (!page.body || page.body->children.empty())
        return result;
    PageText& section = result.text;
    const std::vector<NodeRef> footer = withWritingLines(parts.footer);
    const RECT text = boundOf(parts.text);
    RECT& margins = section.margins;
    if (constexpr RECT unknown{};
        EqualRect(&margins, &unknown) && !IsRectEmpty(&text)) // the page wasn't scanned
        margins = {text.left, text.top, std::max(page.size.cx - text.right, 0),
                   std::max(page.size.cy - text.bottom, 0)};
    // The margin was measured above the first line that was read, which may have been moved or deleted.
    if (!parts.header.empty() || text.top > margins.top)
        margins.top = text.top;
    if (!footer.empty())
        margins.bottom = page.size.cy - text.bottom;
    // A short page must not break new text early, and other programs set some lines taller.
    const LONG footerHeight = footer.empty() ? 0 : page.size.cy - boundOf(footer).top;
    // A right margin wider than the left is cut to it, which widens the column. Since place()
    // measures from the column's edges, this must come before `column` is made.
    margins.right = std::min(margins.right, margins.left);
    // A margin of 2000 without a footer becomes 1280, one of 900 becomes 360. A footer that begins
    // 1800 above the paper's edge raises the upper limit from 1440 to 2040. That limit is never
    // below an inch, so the clamp's bounds stay in order.
    margins.bottom = std::clamp(margins.bottom - inch / 2, inch / 4, std::max(inch, footerHeight + inch / 6));

    const RECT column{margins.left, margins.top, page.size.cx - margins.right, page.size.cy - margins.bottom};
    if (!parts.header.empty())
        section.header = headerOf(parts.header, LayoutKind::Header, column);
    if (!footer.empty())
        section.footer = headerOf(footer, LayoutKind::Footer, column);
    // Taken from the page's own elements, before the running lines are parted from them and before
    // formats change.
    std::set<LONG> foundSpace = boxesWithFoundSpace(page.body->children);
    foundSpace.insert(0); // of lines to write on
    section.body = changed(*page.body, [&](TextNode& body) {
        body.children = placed(withWritingLines(parts.text), column, foundSpace, result.pictures);
    });
    // The extra spacing of the first line comes to lie above its letters, so the margin gives way
    // by as much: 1440 with 100 extra becomes 1340. `column` has been used by now and isn't
    // affected.
    if (const auto& elements = section.body->children; !elements.empty() && isText(*elements.front()))
        margins.top = std::max<LONG>(margins.top - extraSpacing(*elements.front()->paragraphs.front()), 0);
    return result;
}

} // namespace engine
