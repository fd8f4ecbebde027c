/*
 * Turns page elements into the fields of one form. Tables, rules, pictures and texts are first
 * changed into fields of their own kind, with texts split at tabs and box signs. Then a level line
 * with a label before it is replaced by a field to fill in, and last the labels are widened up to
 * what stands beside them. This order matters: the fill-in fields must be in the list before the
 * labels look for their neighbours. All steps work on the same list of fields.
 */
#include "toolkit/kernel/reading/text/FormFields.h"

#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/words/Findings.h"

#include <algorithm>
#include <span>
#include <utility>

namespace reading {
namespace {

using namespace store;
using Fields = std::vector<NodeRef>;

// Twips.
constexpr LLELineDesc thinLine{LLE_LINE_SINGLE, 10};
// The padding surrounds a label's ink, and the height is how far a fill-in field reaches up from
// its line.
constexpr int labelPadding = 20, fillLineHeight = 280;
// Farthest that a line may be from the bottom of its label, once the slant is taken off.
constexpr int labelToLineDown = 150;

std::shared_ptr<TextNode> newField(FormKind kind, const RECT& place) {
    const auto field = std::make_shared<TextNode>();
    field->kind = LayoutKind::Form;
    field->field = kind;
    field->shape = place;
    return field;
}

NodeRef checkBoxAt(const RECT& place, bool isTicked) {
    const auto box = newField(FormKind::CheckBox, place);
    if (isTicked)
        box->inputLine = {1, u"X"};
    box->border = {.scope = LLE_SCOPE_FRAME, .lines = std::vector(LLE_SIDE_COUNT, thinLine)};
    return box;
}

// Without letters the result is an empty rectangle, by which callers tell that there is nothing to
// place.
RECT inkOf(std::span<const LLELetter> letters) {
    RECT ink{};
    for (const LLELetter& letter : letters)
        ink = united(ink, letter.place);
    return ink;
}

// Spaces at both ends are cut first, so a run of nothing but spaces gives no field. The label gets
// a paragraph of its own, which keeps only the line spacing of the whole one.
void addLabel(Fields& fields, std::span<const LLELetter> letters, const TextNode& box,
              const Paragraph& whole) {
    while (!letters.empty() && letters.front().unit == u' ')
        letters = letters.subspan(1);
    while (!letters.empty() && letters.back().unit == u' ')
        letters = letters.first(letters.size() - 1);
    const RECT place = inkOf(letters);
    if (IsRectEmpty(&place))
        return;
    const auto paragraph = std::make_shared<Paragraph>(Paragraph{{letters.begin(), letters.end()}});
    paragraph->format.lineSpacing = whole.format.lineSpacing;
    const auto label = newField(FormKind::Text, grown(place, labelPadding));
    label->direction = box.direction;
    label->paragraphs = {paragraph};
    fields.push_back(label);
}

// A field for each run of words, so that the room between them stays free for other fields.
void addLabels(Fields& fields, const TextNode& box) {
    for (const ParagraphRef& paragraph : box.paragraphs) {
        const std::vector<LLELetter>& letters = paragraph->letters;
        auto start = letters.begin();
        for (auto letter = start; letter != letters.end(); ++letter)
            if (const bool isBox = letter->unit == boxSign || letter->unit == tickedBoxSign;
                isBox || letter->unit == u'\t') {
                // The run ends before the sign and the next one starts behind it, so no label
                // contains a tab or box sign. "Name", a tab, a box and "yes" become a label, a
                // check box and a label.
                addLabel(fields, {std::exchange(start, letter + 1), letter}, box, *paragraph);
                if (isBox)
                    fields.push_back(checkBoxAt(letter->place, letter->unit == tickedBoxSign));
            }
        // The last run has no sign behind it.
        addLabel(fields, {start, letters.end()}, box, *paragraph);
    }
}

// The rule shrinks to its middle and has no thickness: one from 200 down to 220 lies at 210. Being
// exactly 0 high is how a level line is recognised later.
NodeRef lineOf(const TextNode& rule) {
    const RECT& bounds = rule.shape.bound;
    const POINT middle = centreOf(bounds);
    const auto line = newField(FormKind::Line, widthOf(bounds) >= heightOf(bounds)
                                                   ? RECT{bounds.left, middle.y, bounds.right, middle.y}
                                                   : RECT{middle.x, bounds.top, middle.x, bounds.bottom});
    line->border = rule.border.lines.empty() ? LLEBorderAttr{LLE_SCOPE_LINE, 0, {thinLine}} : rule.border;
    return line;
}

// From the upper edges of a row's cells to their text. On a slanted scan it grows along the row, so the least
// one holds for all.
LONG roomAboveText(const TextNode& table, int row) {
    LONG room = INT32_MAX;
    for (const NodeRef& cell : table.children)
        if (cell->cell.row == row && !cell->paragraphs.empty())
            if (const RECT ink = inkOf(cell->paragraphs[0]->letters); !IsRectEmpty(&ink))
                room = std::min(room, ink.top - cell->shape.bound.top - labelPadding);
    // A row without text needs no extra room.
    return room == INT32_MAX ? 0 : room;
}

// The indents of its text count from the padding.
RECT textPlaceIn(const TextNode& cell, const TextNode& table) {
    RECT place = cell.shape.bound;
    // Taken before the padding is applied, because the room counts from the cell's own edge. With
    // a top of 1000, a padding of 50 and a room of 200 the text begins at 1200; with a room of 30,
    // at 1050. It never begins below the padded bottom.
    const LONG top = place.top + roomAboveText(table, cell.cell.row);
    InflateRect(&place, -cellPadding.cx, -cellPadding.cy);
    place.top = std::max(place.top, std::min(top, place.bottom));
    return place;
}

// Each cell becomes a frame with one text field in it. The paragraphs are shared with the source
// cell, so changing them here would change the source too.
NodeRef tableOf(const TextNode& table) {
    const auto field = newField(FormKind::Table, table.shape.bound);
    for (const NodeRef& own : table.children) {
        const auto cell = newField(FormKind::Cell, own->shape.bound),
                   text = newField(FormKind::Text, textPlaceIn(*own, table));
        text->paragraphs = own->paragraphs;
        cell->cell = own->cell;
        cell->border = own->border;
        cell->children = {text};
        field->children.push_back(cell);
    }
    return field;
}

// The kind is tested before the children, since a table has its cells as children and must not be
// taken apart into labels.
void addFields(Fields& fields, const TextNode& element) {
    if (element.kind == LayoutKind::Table)
        fields.push_back(tableOf(element));
    else if (element.kind == LayoutKind::RuleLine)
        fields.push_back(lineOf(element));
    else if (element.kind == LayoutKind::Picture)
        fields.push_back(newField(FormKind::Graphic, element.shape.bound));
    else if (element.children.empty())
        addLabels(fields, element);
    else
        for (const NodeRef& member : element.children)
            addFields(fields, *member);
}

// How far text sinks for each twip to the right, on a slanted page; the letters of each label tell.
double slopeOf(const Fields& fields) {
    // A slope up to this counts as none.
    constexpr double level = 0.003;
    double fall = 0, run = 0;
    for (const NodeRef& field : fields) {
        if (field->field != FormKind::Text || field->direction != LLE_DIRECTION_HORIZONTAL)
            continue;
        const std::vector<LLELetter>& letters = field->paragraphs[0]->letters;
        // Each label is measured from its own mean, so labels at different heights don't pass for
        // a slant.
        double x = 0, y = 0;
        for (const LLELetter& letter : letters) {
            x += double(letter.place.left) / double(letters.size());
            y += double(letter.place.bottom) / double(letters.size());
        }
        for (const LLELetter& letter : letters) {
            fall += (letter.place.left - x) * (letter.place.bottom - y);
            run += (letter.place.left - x) * (letter.place.left - x);
        }
    }
    // A fall of 50 over a run of 10000 gives 0.005, and one of 20 gives 0. With a single letter
    // both sums are 0, and the strict comparison keeps them from being divided.
    return std::abs(fall) > level * run ? fall / run : 0;
}

// However wide the gap is: lines often begin one below the other, behind labels of different length.
bool standsBefore(const TextNode& label, const RECT& line, const Fields& fields, double slope) {
    const RECT& place = label.shape.bound;
    const int x = centreOf(place).x;
    // Another field that begins between the label and the line, in the strip where the fill-in
    // field would go, is nearer to the line and rules this label out.
    const auto standsBetween = [&](const NodeRef& field) {
        const RECT& other = field->shape.bound;
        return other.left >= place.right && other.left < line.left && other.top < line.top &&
               other.bottom > line.top - fillLineHeight;
    };
    // What lies below a text parts the page.
    return label.field == FormKind::Text && x < line.left &&
           std::abs(line.top - place.bottom - slope * (line.left - x)) < labelToLineDown &&
           std::ranges::none_of(fields, standsBetween);
}

NodeRef fillTextOn(const RECT& line, const TextNode& label) {
    const RECT place{line.left, line.top - fillLineHeight, line.right, line.top};
    const auto field = newField(FormKind::FillText, place), only = newField(FormKind::FillTextLine, place);
    // Only the last of the four sides is drawn, in place of the line that the field replaces.
    only->border = {.scope = LLE_SCOPE_FRAME, .lines = {{}, {}, {}, thinLine}};
    field->children = {only};
    for (const LLELetter& letter : label.paragraphs[0]->letters)
        field->formData.text += letter.unit;
    field->formData.text.TrimRight(u": ");
    return field;
}

// Each comes behind its label, which names it.
void makeFillTexts(Fields& fields) {
    const double slope = slopeOf(fields);
    // Goes through a copy, because the list itself changes in the loop.
    for (const NodeRef& line : Fields(fields)) {
        const RECT& place = line->shape.bound;
        const auto isItsLabel = [&](const NodeRef& field) {
            return standsBefore(*field, place, fields, slope);
        };
        if (line->field != FormKind::Line || heightOf(place) != 0 || std::ranges::none_of(fields, isItsLabel))
            continue;
        // Of several labels that fit, the last in the list is taken. The search can't fail, since
        // the test above has found one.
        const NodeRef label = *std::find_if(fields.rbegin(), fields.rend(), isItsLabel);
        std::erase(fields, line);
        // The label is looked up only after the line is erased, as that shifts the places in the
        // list.
        fields.insert(std::ranges::find(fields, label) + 1, fillTextOn(place, *label));
    }
}

// The face in which a label is shown may be wider than that of the scan. So it has the room up to its
// neighbour.
void giveLabelsRoom(Fields& fields, int end) {
    for (NodeRef& field : fields) {
        if (field->field != FormKind::Text || field->direction != LLE_DIRECTION_HORIZONTAL)
            continue;
        const RECT place = field->shape.bound;
        int right = end;
        for (const NodeRef& other : fields) {
            const RECT& taken = other->shape.bound;
            // Both fields may be padded, so neighbours can overlap slightly and still stand side
            // by side. A label that ends at 1000 beside a field at 1500 reaches to 1480.
            if (taken.left >= place.right - 2 * labelPadding && taken.top <= place.bottom &&
                taken.bottom >= place.top)
                right = std::min<int>(right, taken.left - labelPadding);
        }
        // The wider label is a new node put in place of the old one, which stays as it was.
        const auto label = std::make_shared<TextNode>(*field);
        label->shape = RECT{place.left, place.top, std::max<int>(place.right, right), place.bottom};
        field = label;
    }
}

} // namespace

NodeRef formOf(const std::vector<NodeRef>& elements, const RECT& area, LONG zone) {
    const auto form = newField(FormKind::Form, area);
    form->zone = zone;
    for (const NodeRef& element : elements)
        addFields(form->children, *element);
    makeFillTexts(form->children);
    giveLabelsRoom(form->children, area.right);
    // Padding or a fill-in field may reach beyond the area, so the form grows to hold all its
    // fields.
    for (const NodeRef& field : form->children)
        form->shape = united(form->shape.bound, field->shape.bound);
    return form;
}

} // namespace reading
