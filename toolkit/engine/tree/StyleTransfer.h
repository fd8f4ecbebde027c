// Text on its way to another document. It only holds the numbers of its styles, and every document counts its
// own, so the styles go along, by name.
#pragma once

#include "toolkit/store/PageText.h"

#include <map>

namespace engine {

class StyleTransfer {
public:
    using Sheet = std::shared_ptr<const store::StyleSheet>;

    StyleTransfer(Sheet from, Sheet to) : from(std::move(from)), to(std::move(to)) {}

    // The text with the numbers that its styles have in the target.
    store::TextRef adopted(const store::TextRef& text);
    // The target's styles, with those that it lacked. One of equal name and other format got a new name.
    const Sheet& sheet() const { return to; }

private:
    int characterStyle(int id);
    int paragraphStyle(int id);
    int letterFormat(int number);
    template <class Style>
    int place(Style style, std::vector<Style> store::StyleSheet::*list);

    const Sheet from;
    Sheet to;
    std::map<int, int> characterStyles{{0, 0}}; // text without a style of its own
    std::map<int, int> paragraphStyles, letterFormats;
};

// Whether each style of the first is in the second, maybe with another format by now.
bool namesStylesOf(const store::StyleSheet& sheet, const store::StyleSheet& other);
// Whether the text has a style that is in the first but no longer in the second.
bool losesStyle(const store::PageText& text, const store::StyleSheet& former, const store::StyleSheet& next);

} // namespace engine
