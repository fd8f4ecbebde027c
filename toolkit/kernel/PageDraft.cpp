/*
 * Builds a page in memory as a tree: one body as large as the page, with text boxes, pictures,
 * rules and tables as its children in the order of the calls. The page and the draft share the
 * body, so whatever is added after finish() also shows in the page already handed out.
 */
#include "toolkit/kernel/PageDraft.h"

#include <utility>

using namespace store;

namespace {

std::vector<std::shared_ptr<const Paragraph>> paragraphsOf(const std::u16string& text,
                                                           const PageDraft::Look& look) {
    LLELetter letter;
    LLELetterFormat format;
    format.font.name = look.face;
    // Sizes are in hundredths of a point: 11 becomes 1100.
    format.character.size = look.points * 100;
    // Bold is 1 and italic 2, so both together give 3.
    format.character.style = look.bold + 2 * look.italic;
    letter.format = LLEFormatNumber(format);

    std::vector<std::shared_ptr<const Paragraph>> result;
    auto paragraph = std::make_shared<Paragraph>();
    for (const char16_t unit : text) {
        if (unit == u'\n') {
            result.push_back(std::exchange(paragraph, std::make_shared<Paragraph>()));
            continue;
        }
        letter.unit = unit;
        paragraph->letters.push_back(letter);
    }
    // The last paragraph has no '\n' to close it. An empty text thus gives one empty paragraph,
    // and "a\n" gives two.
    result.push_back(paragraph);
    return result;
}

} // namespace

PageDraft::PageDraft(SIZE size) : page(std::make_shared<PageText>()), body(std::make_shared<TextNode>()) {
    page->size = size;
    page->body = body;
    body->kind = LayoutKind::Body;
    body->shape = RECT{0, 0, size.cx, size.cy};
}

TextNode& PageDraft::add(LayoutKind kind, const RECT& place) {
    auto node = std::make_shared<TextNode>();
    node->kind = kind;
    node->shape = place;
    node->id = {0, nextNumber()};
    body->children.push_back(node);
    // The body keeps the node alive, so the reference outlasts this call.
    return *node;
}

void PageDraft::text(const RECT& place, const std::u16string& text, const Look& look) {
    add(LayoutKind::TextBox, place).paragraphs = paragraphsOf(text, look);
}
void PageDraft::picture(const RECT& place) { add(LayoutKind::Picture, place); }
void PageDraft::rule(const RECT& place) { add(LayoutKind::RuleLine, place); }

void PageDraft::table(const RECT& place, const std::vector<std::vector<std::u16string>>& rows,
                      const Look& look) {
    TextNode& table = add(LayoutKind::Table, place);
    for (size_t row = 0; row < rows.size(); ++row)
        for (size_t column = 0; column < rows[row].size(); ++column) {
            // Taken from the row's own number of cells, so rows may differ. Division rounds down:
            // 100 twips in 3 columns give 33 each, and the last cell ends at 99.
            const int width = (place.right - place.left) / int(rows[row].size());
            const int height = (place.bottom - place.top) / int(rows.size());
            const int left = place.left + int(column) * width, top = place.top + int(row) * height;
            auto cell = std::make_shared<TextNode>();
            cell->id = {0, nextNumber()};
            cell->shape = RECT{left, top, left + width, top + height};
            cell->cell = {int(row), int(column), 1, 1};
            cell->paragraphs = paragraphsOf(rows[row][column], look);
            table.children.push_back(cell);
        }
}
