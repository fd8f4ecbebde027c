/*
 * Builds the tree of a page's text in one of two ways. textOf turns read elements into nodes, with
 * paragraphs from Typography and cells nested in their tables; knownText cuts the nodes out of the
 * text a picture was drawn from. Both then pass through withForms and pageOf, in that order,
 * because forms are gathered by zone 0, which pageOf replaces with negative ids. Only a drawn text
 * wanted whole skips withForms.
 */
#include "toolkit/kernel/reading/text/TextTree.h"

#include "toolkit/kernel/reading/text/CellAlignment.h"
#include "toolkit/kernel/reading/text/FormFields.h"
#include "toolkit/kernel/reading/text/Typography.h"
#include "toolkit/kernel/reading/words/ReadingOrder.h"

namespace reading {
namespace {

using namespace store;

constexpr int ruleWidth = 10; // twips

// Each block that was found outside the user's zones is a zone of its own, with a negative id.
void numberFoundZones(std::vector<NodeRef>& elements) {
    LONG zone = 0;
    for (NodeRef& element : elements)
        if (element->zone == 0) {
            // A node may still be shared with the text it was drawn from, so a copy gets the
            // number. The ids run -1, -2 and so on in the order of the elements.
            const auto numbered = std::make_shared<TextNode>(*element);
            numbered->zone = --zone;
            element = numbered;
        }
}

std::shared_ptr<PageText> pageOf(const Picture& picture, std::vector<NodeRef> elements) {
    const auto body = std::make_shared<TextNode>();
    const auto text = std::make_shared<PageText>();
    text->size = picture.sizeInTwips();
    text->body = body;
    body->kind = LayoutKind::Body;
    body->shape = RECT{0, 0, text->size.cx, text->size.cy};
    body->children = std::move(elements);
    numberFoundZones(body->children);
    return text;
}

// The elements of each form zone become one form; in the mode for forms so do those outside all zones.
std::vector<NodeRef> withForms(std::vector<NodeRef> elements, const ReadingJob& job) {
    // The form takes the place of its first member, and the others are erased behind it, so the
    // order of the rest stays. A zone without elements gives no form.
    const auto gather = [&](LONG zone, const RECT& area) {
        const auto belongs = [&](const NodeRef& element) { return element->zone == zone; };
        const auto first = std::ranges::find_if(elements, belongs);
        if (first == elements.end())
            return;
        std::vector<NodeRef> members;
        std::ranges::copy_if(elements, std::back_inserter(members), belongs);
        *first = formOf(members, area, zone);
        elements.erase(std::remove_if(first + 1, elements.end(), belongs), elements.end());
    };
    for (const ReadingJob::Zone& zone : job.zones)
        if (zone.data.type == HM::ZT_FORM)
            gather(zone.id, zone.data.shape.bound);
    // Runs after the form zones, and leaves their forms alone because those were gathered under
    // their own ids.
    if (const SIZE page = job.picture->sizeInTwips(); job.expected.flow == ReadingJob::Expected::Rows)
        gather(0, {0, 0, page.cx, page.cy});
    return elements;
}

LLELineDesc lineOf(int style, int width) { return {style, style == LLE_LINE_NONE ? 0 : width}; }

class TreeBuilder {
public:
    TreeBuilder(const Typography& typography, const ReadingJob& job) : typography(typography), job(job) {}

    // Calls itself through addCells for the cells of a table. A node takes its number before its
    // cells do, so a table numbered 5 has cells from 6 on.
    std::shared_ptr<TextNode> nodeOf(const Element& element, int spaceAfter,
                                     std::optional<int> alignment = {}) {
        const auto node = std::make_shared<TextNode>();
        node->id = {0, ++lastNumber};
        node->kind = element.kind;
        node->shape = element.shape;
        node->zone = element.zone;
        node->direction = element.direction;
        if (element.kind == LayoutKind::TextBox)
            addParagraphs(*node, element, spaceAfter, alignment);
        if (element.kind == LayoutKind::Table)
            addCells(*node, element);
        if (const RECT& bounds = element.shape.bound; element.kind == LayoutKind::RuleLine)
            node->border = {
                // The shorter side of the box is the thickness, whether the rule lies or stands.
                LLE_SCOPE_LINE, 0, {lineOf(LLE_LINE_SINGLE, std::min(widthOf(bounds), heightOf(bounds)))}};
        return node;
    }

private:
    void addParagraphs(TextNode& node, const Element& element, int spaceAfter, std::optional<int> alignment) {
        for (Paragraph& paragraph : typography.paragraphsOf(element, spaceAfter, alignment)) {
            // applyTraining may be unset. It and the fonts work on the letters in place, so both
            // must come before the paragraph is moved into the node.
            if (job.applyTraining && element.direction == LLE_DIRECTION_HORIZONTAL)
                job.applyTraining(*job.picture->blackWhite(), paragraph.letters);
            job.fonts.applyTo(paragraph.letters);
            node.paragraphs.push_back(std::make_shared<Paragraph>(std::move(paragraph)));
        }
    }

    void addCells(TextNode& node, const Element& table) {
        const int rows = table.grid.count(TableGrid::Rows), columns = table.grid.count(TableGrid::Columns);
        const auto side = [&](bool outer) {
            return lineOf(outer ? table.outerLines : table.innerLines, ruleWidth);
        };
        const std::vector<std::optional<int>> alignments = alignmentsOf(table);
        // The alignments and the contents advance together with the grid's cells, so all three
        // must have the same order and at least as many entries as the grid has cells.
        auto alignment = alignments.begin();
        auto content = table.cells.begin();
        for (const TableGrid::Cell& cell : table.grid.cells()) {
            const auto child = nodeOf(*content++, 0, *alignment++);
            // Ranges include their last row and column: rows 1 to 2 give a span of 2.
            child->cell = {cell.rows.first, cell.columns.first, cell.rows.last - cell.rows.first + 1,
                           cell.columns.last - cell.columns.first + 1};
            child->border = {LLE_SCOPE_CELL,
                             0,
                             {side(cell.columns.first == 0), side(cell.rows.first == 0),
                              side(cell.columns.last + 1 == columns), side(cell.rows.last + 1 == rows)}};
            node.children.push_back(child);
        }
    }

    const Typography& typography;
    const ReadingJob& job;
    LONG lastNumber = 0;
};

// What of a drawn text lies inside the shape; null when nothing does.
std::shared_ptr<TextNode> within(const TextNode& drawn, const LLEShape& shape) {
    // The centre decides, so a letter cut by the edge of the shape is taken whole or not at all.
    const auto isInside = [&](const RECT& place) { return shape.PtInShape(centreOf(place)); };
    const auto found = std::make_shared<TextNode>(drawn);
    found->children.clear();
    found->paragraphs.clear();
    bool anything = false;
    for (const NodeRef& child : drawn.children) {
        auto part = within(*child, shape);
        anything |= bool(part);
        // A cell outside the shape is replaced by an empty one, which doesn't count as anything
        // found. So a table with no cell inside still gives null.
        if (!part && drawn.kind == LayoutKind::Table) { // a table keeps its grid
            part = std::make_shared<TextNode>(*child);
            part->paragraphs = {std::make_shared<Paragraph>()};
        }
        if (part)
            found->children.push_back(std::move(part));
    }
    for (const ParagraphRef& paragraph : drawn.paragraphs) {
        const auto part = std::make_shared<Paragraph>(*paragraph);
        std::erase_if(part->letters, [&](const LLELetter& letter) { return !isInside(letter.place); });
        anything |= !part->letters.empty();
        // A paragraph that was empty before is kept as a blank line, but one that lost its letters
        // here is dropped.
        if (!part->letters.empty() || paragraph->letters.empty())
            found->paragraphs.push_back(part);
    }
    const bool drawing = drawn.kind == LayoutKind::Picture || drawn.kind == LayoutKind::RuleLine;
    // Pictures and rules have no letters to find, so their bounds are asked instead.
    return anything || (drawing && shape.RectInShape(drawn.shape.bound)) ? found : nullptr;
}

std::vector<NodeRef> elementsWithin(const PageText& drawn, const LLEShape& shape) {
    const auto body = drawn.body ? within(*drawn.body, shape) : nullptr;
    return body ? body->children : std::vector<NodeRef>();
}

// Makes one node of whatever lies in a zone: a copy of a single element, a group of several, or an
// empty paragraph if there is nothing. A picture zone stays a picture, and the text found in it is
// not used.
NodeRef knownZone(const PageText& drawn, const ReadingJob::Zone& zone) {
    const std::vector<NodeRef> found = elementsWithin(drawn, zone.data.shape);
    const auto node = std::make_shared<TextNode>();
    if (zone.data.type == HM::ZT_PICTURE) {
        node->kind = LayoutKind::Picture;
    } else if (found.empty()) {
        node->paragraphs = {std::make_shared<Paragraph>()};
    } else if (found.size() == 1) {
        *node = *found.front();
    } else {
        node->kind = LayoutKind::Group;
        node->children = found;
    }
    node->zone = zone.id;
    // A table keeps the shape it was drawn with, while other kinds take that of the zone.
    if (node->kind != LayoutKind::Table)
        node->shape = zone.data.shape;
    return node;
}

} // namespace

TextRef textOf(const std::vector<Element>& elements, const ReadingJob& job) {
    // The builder keeps references to `typography` and `job`, so both must outlive it. Typography
    // sees all elements first, as it judges each by what is usual on the page.
    const Typography typography(elements, job.picture->sizeInTwips().cx);
    TreeBuilder builder(typography, job);
    std::vector<NodeRef> nodes;
    for (size_t i = 0; i < elements.size(); ++i) {
        // The distance to the next element becomes the space after this one. It is negative where
        // they overlap or the next stands higher, as at the top of a new column, and is then taken
        // as 0.
        const int gap =
            i + 1 < elements.size() ? elements[i + 1].shape.bound.top - elements[i].shape.bound.bottom : 0;
        nodes.push_back(builder.nodeOf(elements[i], std::clamp(gap, 0, widestReadSpace)));
    }
    const auto text = pageOf(*job.picture, withForms(std::move(nodes), job));
    // Print beyond the paper is cut off first, so that no margin is negative. A page without print
    // keeps the margins it was created with.
    if (const RECT printed = common(typography.printed(), text->body->shape.bound); !IsRectEmpty(&printed))
        text->margins = {printed.left, printed.top, text->size.cx - printed.right,
                         text->size.cy - printed.bottom};
    return text;
}

// `drawnFrom` must be set, as it is read without a test.
TextRef knownText(const ReadingJob& job) {
    const PageText& drawn = *job.picture->drawnFrom;
    if (job.zones.empty() && job.expected.flow != ReadingJob::Expected::Rows) {
        // Without zones or rows the whole text is wanted. A copy keeps its other fields, and only
        // the body is made anew, to number the zones.
        const auto text = std::make_shared<PageText>(drawn);
        if (drawn.body)
            text->body = pageOf(*job.picture, drawn.body->children)->body;
        return text;
    }
    LLEShape rest = RECT{0, 0, drawn.size.cx, drawn.size.cy};
    std::vector<NodeRef> zoned;
    for (const ReadingJob::Zone& zone : job.zones) {
        // Ignored zones are subtracted too, or their text would come back with the background.
        rest.Subtract(zone.data.shape);
        if (zone.data.type != HM::ZT_IGNORE)
            zoned.push_back(knownZone(drawn, zone));
    }
    // Without zones the rest is the whole page, so it is taken even if no background is asked for.
    std::vector<NodeRef> elements =
        job.background || job.zones.empty() ? elementsWithin(drawn, rest) : std::vector<NodeRef>();
    insertInOrder(elements, std::move(zoned), [](const NodeRef& node) { return node->shape.bound; });
    return pageOf(*job.picture, withForms(std::move(elements), job));
}

} // namespace reading
