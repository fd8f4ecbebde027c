// What a rich text document defines before its text and refers to by number: fonts, colours, styles, lists.
#pragma once

#include "toolkit/engine/formats/RichTextSyntax.h"
#include "toolkit/store/LLEFormats.h"

#include <map>

namespace engine::rtf {

class Definitions {
public:
    explicit Definitions(const Item& document);

    struct Font {
        LLEFontAttr attributes;
        int codePage;
    };
    // Writers repeat a style's formats in the text, but some leave out the font and size that it inherits.
    struct Style {
        std::optional<int> font, halfPoints;
    };

    const int codePage;
    const int defaultFont;
    const int defaultLanguage;

    // Each returns a default for a number that is not defined.
    Font font(int number) const;
    COLORREF colour(int number, COLORREF automatic) const;
    Style style(int number) const;
    _LS_BULLETS listLevel(int list, int level) const; // `start` is the level's first number

    // From a \pn group, the form of lists that came before list tables.
    _LS_BULLETS oldStyleList(const Item& group) const;

private:
    void readFonts(const Item& group);
    void readColours(const Item& group);
    void readLists(const Item& document);
    _LS_BULLETS readListLevel(const Item& level) const;

    std::map<int, Font> fonts;
    std::vector<std::optional<COLORREF>> colours;
    std::map<int, std::pair<Style, int>> styles; // with the number of the style that it is based on
    std::map<int, std::vector<_LS_BULLETS>> lists;
};

} // namespace engine::rtf
