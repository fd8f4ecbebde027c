#include "toolkit/engine/formats/RunningLines.h"

#include "platform/core/Unicode.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/tree/ScannedLines.h"

#include <algorithm>

using namespace store;

namespace engine {

namespace {

constexpr char16_t anyNumber = u'#';

std::u16string withoutNumbers(const TextNode& box) {
    std::u16string text;
    for (const ParagraphRef& paragraph : box.paragraphs)
        for (const LLELetter& letter : paragraph->letters)
            if (const bool isDigit = platform::isDigit(letter.unit);
                letter.unit > u' ' && !(isDigit && text.ends_with(anyNumber)))
                text += isDigit ? anyNumber : letter.unit;
    return text;
}

bool isNumberAlone(std::u16string text) {
    std::erase_if(text, [](char16_t unit) { return unit == u'-' || unit == u'–' || unit == u'—'; });
    return text == std::u16string(1, anyNumber);
}

int distanceFromEdge(const PageText& page, const RECT& place, bool top) {
    return top ? place.top : page.size.cy - place.bottom;
}

// In which most of the page is written.
int usualSize(const PageText& page) {
    std::vector<int> sizes;
    for (const NodeRef& element : page.body->children)
        for (const ParagraphRef& paragraph : element->paragraphs)
            for (const LLELetter& letter : paragraph->letters)
                sizes.push_back(LLEFormatOf(letter.format).character.size);
    if (sizes.empty())
        return 0;
    std::ranges::nth_element(sizes, sizes.begin() + ptrdiff_t(sizes.size() / 2));
    return sizes[sizes.size() / 2];
}

// The outermost line of the page, if it stands clear of the text and isn't larger, as a title is.
std::vector<NodeRef> lineAtEdge(const PageText& page, bool top) {
    std::vector<NodeRef> elements = page.body ? page.body->children : std::vector<NodeRef>();
    std::erase_if(elements, [](const NodeRef& element) { return element->kind == LayoutKind::RuleLine; });
    const auto distance = [&](const NodeRef& element) {
        return distanceFromEdge(page, element->shape.bound, top);
    };
    std::ranges::stable_sort(elements, {}, distance);
    std::vector<NodeRef> line;
    RECT place{};
    for (const NodeRef& element : elements) {
        const RECT& own = element->shape.bound;
        const bool isBeside = own.top < place.bottom && place.top < own.bottom;
        if (!line.empty() && !isBeside) {
            if (std::max(own.top - place.bottom, place.top - own.bottom) < heightOf(place))
                return {}; // it goes on
            break;
        }
        const bool isLine = element->kind == LayoutKind::TextBox && element->paragraphs.size() == 1 &&
                            element->direction == LLE_DIRECTION_HORIZONTAL &&
                            scannedLinesOf(*element, *element->paragraphs[0]).size() == 1;
        constexpr double titleSize = 1.2;
        if (!isLine || LLEFormatOf(element->paragraphs[0]->letters[0].format).character.size >
                           titleSize * usualSize(page))
            return {};
        place = line.empty() ? own : spanning(place, own);
        line.push_back(element);
    }
    if (line.size() == elements.size()) // the page's only text
        return {};
    std::ranges::sort(line, {}, [](const NodeRef& box) { return box->shape.bound.left; });
    return line;
}

} // namespace

RunningLines::RunningLines(const PageList& pages) {
    for (const PageRef& page : pages)
        for (const bool top : {true, false})
            for (const NodeRef& box : lineAtEdge(*page->text, top))
                seen.push_back({page->text.get(), withoutNumbers(*box),
                                distanceFromEdge(*page->text, box->shape.bound, top), top});

    std::vector<std::vector<int>> printed;
    for (const PageRef& page : pages) {
        std::vector<int>& numbers = printed.emplace_back();
        for (const bool top : {true, false})
            for (const NodeRef& box : find(*page->text, top))
                if (const auto digits = pageNumberIn(box->paragraphs[0]->letters); !digits.empty())
                    numbers.push_back(valueOf(digits));
    }
    const std::vector<CountedPage> counted = countPages(printed);
    for (size_t i = 0; i < pages.size(); ++i)
        counts[pages[i]->text.get()] = counted[i];
}

CountedPage RunningLines::countOf(const PageText& page) const {
    const auto found = counts.find(&page);
    return found == counts.end() ? CountedPage() : found->second;
}

std::vector<NodeRef> RunningLines::find(const PageText& page, bool top) const {
    constexpr int samePlace = 300;
    const std::vector<NodeRef> line = lineAtEdge(page, top);
    const auto isRunning = [&](const NodeRef& box) {
        const std::u16string text = withoutNumbers(*box);
        const int distance = distanceFromEdge(page, box->shape.bound, top);
        return (line.size() == 1 && isNumberAlone(text)) || std::ranges::any_of(seen, [&](const Seen& other) {
                   return other.page != &page && other.top == top && other.text == text &&
                          std::abs(other.distance - distance) < samePlace;
               });
    };
    return std::ranges::any_of(line, isRunning) ? line : std::vector<NodeRef>();
}

} // namespace engine
