// Writing a page that is then drawn as a picture: for the sample's document and for tests, which need pages
// whose text is known to the letter. Places are in twips.
#pragma once

#include "toolkit/store/LLEFormats.h"
#include "toolkit/store/PageText.h"

#include <string>
#include <vector>

inline constexpr SIZE pageA4{11906, 16838};

class PageDraft {
public:
    struct Look {
        int points = 11;
        bool bold = false;
        bool italic = false;
        const char16_t* face = u"Times New Roman";
    };

    explicit PageDraft(SIZE size = pageA4);

    // Paragraphs are separated by '\n'; lines break at the width of the place.
    void text(const RECT& place, const std::u16string& text, const Look& look);
    void text(const RECT& place, const std::u16string& content) { text(place, content, Look()); }
    // Columns of equal width with lines between the cells.
    void table(const RECT& place, const std::vector<std::vector<std::u16string>>& rows, const Look& look);
    void picture(const RECT& place);
    void rule(const RECT& place);

    std::shared_ptr<const store::PageText> finish() const { return page; }

private:
    store::TextNode& add(store::LayoutKind kind, const RECT& place);
    int nextNumber() { return ++lastNumber; }

    std::shared_ptr<store::PageText> page;
    std::shared_ptr<store::TextNode> body;
    int lastNumber = 0;
};
