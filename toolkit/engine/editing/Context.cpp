/*
 * Describes the current selection for callers. contextOf fills one LLEContext in steps: frame,
 * direction and caret at the cursor, then letters, paragraphs and, where present, table and link.
 * The table comes after the frame because it replaces it. For a mixed selection the describe
 * functions start from one format and strike out what the others do not share. Outside the
 * faithful view, frames, table columns and direction follow the view instead of the page.
 */
#include "toolkit/engine/editing/Context.h"

#include "toolkit/engine/layout/Geometry.h"
#include "toolkit/engine/tree/Borders.h"
#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/engine/tree/Places.h"

#include <algorithm>
#include <set>

using namespace store;

namespace engine {

namespace {

// Collects format numbers in a set, so a format counts once however many letters use it. Each
// paragraph is cut to the range: a range from 5 to 12 reads letters 0 to 3 of a paragraph from 8
// to 20.
std::set<int> letterFormatsOf(const Session& session) {
    const PageTree& tree = session.tree();
    std::set<int> formats;
    for (const LLERange range : session.selection().ranges(tree))
        for (const ParagraphPlace& place : tree.paragraphsIn(range))
            for (int i = std::max(range.start, place.start); i < std::min(range.end, place.end()); ++i)
                formats.insert(place.paragraph->letters[size_t(i - place.start)].format);
    // A caret or empty paragraphs give no letters. The typing format, or else the one typed text
    // would get, fills the set, because describeLetters dereferences its first entry.
    if (formats.empty())
        formats.insert(session.typingFormat.value_or(modelLetter(tree, session.selection().range).format));
    return formats;
}

void describeLetters(const Session& session, LLEContext& context) {
    const std::set<int> formats = letterFormatsOf(session);
    const LLELetterFormat& first = LLEFormatOf(*formats.begin());
    context.font = first.font;
    context.charFormat = first.character;
    if (const LLECharStyle* style = session.styles()->character(first.style))
        context.charStyle = *style;
    for (const int number : formats) {
        const LLELetterFormat& format = LLEFormatOf(number);
        // A property stays in the mask only while no format differs from the first in it. Style
        // bits are intersected, so 3 and 1 leave 1.
        context.charFormat->mask &= ~first.character.Differences(format.character);
        context.charFormat->style &= format.character.style;
        if (format.font.name != first.font.name)
            context.font->name.Empty();
        if (format.style != first.style)
            context.charStyle.reset();
    }
    // This comes after the loop, which would otherwise strike properties out of the forced format.
    if (session.format() == ViewFormat::Plain) {
        context.font = session.globals.forcedFont;
        context.charFormat = session.globals.forcedFormat;
    }
}

void describeParagraphs(const Session& session, LLEContext& context) {
    const PageTree& tree = session.tree();
    const ParagraphPlace& firstPlace = tree.paragraphAt(session.selection().range.start);
    const Paragraph& first = *firstPlace.paragraph;
    context.paraFormat = reportedFormat(firstPlace);
    if (const LLEParaStyle* style = session.styles()->paragraph(first.style))
        context.paraStyle = *style;
    for (const LLERange range : session.selection().paragraphRanges(tree))
        for (const ParagraphPlace& place : tree.paragraphsIn(range)) {
            // Compares the stored formats, since reportedFormat may have altered the bullets in
            // the context.
            context.paraFormat->mask &= ~first.format.Differences(place.paragraph->format);
            if (place.paragraph->style != first.style)
                context.paraStyle.reset();
        }
}

void describeTable(Session& session, const TextNode& table, LLEContext& context) {
    const Selection& selection = session.selection();
    const TextNode::Cell& cell = selection.cell(session.tree()).cell;
    context.frame = frameAround(session, table);
    context.cell = {cell.row, cell.column, cell.alignment};
    context.table = tableAttrOf(session, table);
    // tableAttrOf knows no current cell, so its place is added here.
    context.table->row = cell.row;
    context.table->column = cell.column;
    context.border = borderOfCells(table, selection.block(session.tree()));
}

} // namespace

LLEContext contextOf(Session& session) {
    const Selection& selection = session.selection();
    const PageTree& tree = session.tree();
    LLEContext context;
    if (selection.type == LLE_SELECTION_NONE)
        return context;
    if (!selection.hasText()) {
        const TextNode& node = *tree.find(selection.node)->node;
        context.kind = LLE_CONTEXT_OBJECT;
        context.frame = frameAround(session, node);
        context.border = borderOf(node);
        return context;
    }

    const int position = tree.positionOf(selection.cursor);
    const ParagraphPlace& place = tree.paragraphAt(position);
    // Tested as a bit, because a selection of whole rows carries a second flag.
    context.kind = selection.type & LLE_SELECTION_CELLS ? LLE_CONTEXT_CELLS : LLE_CONTEXT_TEXT;
    context.frame = frameAround(session, *place.box);
    context.textAttr = *textAttrAt(session, position);
    context.caret = caretPlace(session, selection.cursor.kind == LLE_OBJECT_LETTER ? selection.cursor
                                                                                   : tree.objectAt(position));
    describeLetters(session, context);
    describeParagraphs(session, context);
    if (const TextNode* table = selection.table(tree))
        describeTable(session, *table, context);
    if (const LLERange link = selection.link(tree); link.start >= 0)
        context.link = linkOf(tree, link);
    return context;
}

LLEParaFormat reportedFormat(const ParagraphPlace& place) {
    LLEParaFormat format = place.paragraph->format;
    // An item without a former one reports its number, say 4; one that has a former item reports
    // 0. The stored format stays as it is, since this is a copy.
    if (format.bullets.IsNumbered()) {
        format.bullets.character = 0;
        format.bullets.start = place.former < 0 ? place.number : 0;
    }
    return format;
}

LLELetter modelLetter(const PageTree& tree, LLERange range) {
    const ParagraphPlace& place = tree.paragraphAt(range.start);
    // An empty paragraph has no letter to copy, so its own format applies, without link or marks.
    if (place.length() == 0)
        return {.format = place.paragraph->emptyFormat};
    if (range.length() > 0) {
        LLELetter first = tree.letterAt(range.start);
        // Only the two outer letters count: links 5 and 5 keep 5, while 5 and 8 give 0.
        first.link = first.link == tree.letterAt(range.end - 1).link ? first.link : 0;
        // Which of the new words are secret is found out when they come, unless all around them is.
        const DWORD marks =
            marksAround(tree.letterAt(range.start - 1), tree.letters(range), tree.letterAt(range.end));
        first.flags &= marks | ~LETTER_REDACTIONMARK;
        return first;
    }
    // Links and marks grow only from inside.
    const LLELetter before = tree.letterAt(range.start - 1), after = tree.letterAt(range.start);
    // At the start of a paragraph the letter before lies outside it, so the format comes from the
    // letter after. Links 7 and 7 go on, 7 and 0 give 0.
    return {.flags = before.flags & after.flags,
            .format = range.start > place.start ? before.format : after.format,
            .link = before.link == after.link ? before.link : 0};
}

LLEContext::Frame frameAround(Session& session, const TextNode& node) {
    const LLEContext::Frame column{withinMargins(session.tree().text()), LLE_FRAME_COLUMN};
    if (node.kind == LayoutKind::Form && session.format() == ViewFormat::Faithful)
        return {node.shape.bound, LLE_FRAME_FIELD};
    if (session.format() != ViewFormat::Faithful)
        return column;
    if (node.kind != LayoutKind::Table)
        return {shownBounds(session, node), LLE_FRAME_TEXTBOX};
    const TextNode* parent = session.tree().placeOf(node).parent;
    LLEContext::Frame frame =
        isGroup(*parent) ? LLEContext::Frame{shownBounds(session, *parent), LLE_FRAME_TEXTBOX} : column;
    const RECT table = shownBounds(session, node);
    // A table may stick out of its frame: a column from 1000 to 9000 and a table from 800 to 8500
    // give 800 to 9000.
    UnionRect(&frame.rect, &frame.rect, &table);
    return frame;
}

// As it is shown: in one flow it lies elsewhere than on the page, and rows grow with their text.
LLETableAttr tableAttrOf(Session& session, const TextNode& table) {
    Grid grid(table);
    const RECT frame = frameAround(session, table).rect;
    // Columns keep their widths but are laid out from the frame's left edge; this must happen
    // before the offset is read below.
    if (session.format() != ViewFormat::Faithful)
        grid.columnEdges = edgesFrom(frame.left, grid.columnWidths());
    // Without shown edges the grid's own rows remain, as they do in plain view.
    if (auto shown = shownRowEdges(session, table); !shown.empty() && session.format() != ViewFormat::Plain)
        grid.rowEdges = std::move(shown);
    return {.left = grid.columnEdges.front() - frame.left,
            .top = grid.rowEdges.front() - frame.top,
            .rowHeights = grid.rowHeights(),
            .columnWidths = grid.columnWidths()};
}

const LLETextAttr* textAttrAt(const Session& session, int position) {
    static constexpr LLETextAttr all[] = {{LLE_DIRECTION_HORIZONTAL, LLE_DIRECTION_HORIZONTAL},
                                          {LLE_DIRECTION_DOWNWARDS, LLE_DIRECTION_HORIZONTAL},
                                          {LLE_DIRECTION_DOWNWARDS, LLE_DIRECTION_DOWNWARDS},
                                          {LLE_DIRECTION_UPWARDS, LLE_DIRECTION_HORIZONTAL},
                                          {LLE_DIRECTION_UPWARDS, LLE_DIRECTION_UPWARDS}};
    const int image = session.tree().paragraphAt(position).box->direction;
    // In other views a box that runs downwards is shown as horizontal, which picks the second
    // entry.
    const int shown = session.format() == ViewFormat::Faithful ? image : LLE_DIRECTION_HORIZONTAL;
    for (const LLETextAttr& attr : all)
        if (attr.image == image && attr.shown == shown)
            return &attr;
    // Falls back to the horizontal entry, so the result is never null and contextOf can
    // dereference it. It points to static data and stays valid.
    return all;
}

LLECrossRefAttr linkOf(const PageTree& tree, LLERange run) {
    const int number = tree.letterAt(run.start).link;
    return {LLE_CROSSREF_LINK, tree.string(run), LLELinkOf(number), number};
}

} // namespace engine
