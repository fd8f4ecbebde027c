/*
 * Paints one state of a page into a device context: paper, header and footer, body, and the
 * selection on top. Nodes are painted in the layout's order, but their letters and borders are put
 * into a waiting list, so that the ground of a neighbour can't wipe them out. When an opaque
 * element comes, the waiting ink below it is painted first, and that area is then barred to the
 * ink. What still waits is painted at the end of each pass, outside the barred areas.
 */
#include "toolkit/engine/layout/PagePainter.h"

#include "platform/gdi/Draw.h"
#include "platform/user/System.h"
#include "toolkit/engine/layout/BorderPainter.h"
#include "toolkit/engine/layout/PageView.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/layout/TextPainter.h"
#include "toolkit/store/Document.h"

#include <set>

using namespace store;
using platform::Region;

namespace engine {

namespace {

constexpr COLORREF fieldHighlightColour = RGB(90, 130, 255);
constexpr int fieldHighlightOpacity = 18, paleOpacity = 60; // per cent
constexpr LLELineDesc thinLine{LLE_LINE_SINGLE, 15, LLE_COLOUR_AUTO};
constexpr int lineMargin = 3; // pixels around a selected line

bool takesInput(FormKind field) {
    return field == FormKind::FillText || field == FormKind::Comb || field == FormKind::CheckBox ||
           field == FormKind::CircleText || field == FormKind::Table || field == FormKind::Data;
}

class PagePainter {
public:
    // The layout is asked for only as far down as the clip reaches, one pixel more included. While
    // printing the selection stays empty, so no text or element is tinted. `options` reads
    // `selection` and `view`, which therefore have to be declared before it.
    PagePainter(Session& session, const Canvas& canvas)
        : session(session), view(session.view()),
          page(view.layout({.y = canvas.scale.toTwips(POINT{0, canvas.clip.bottom + 1}).y})), canvas(canvas),
          plain(session.format() == ViewFormat::Plain), printing(view.printer()),
          selection(session.selectionShown && !printing ? session.selection() : Selection()),
          options{session.globals,
                  session.has(LLE_PROPERTY_NONPRINTING),
                  session.has(LLE_PROPERTY_MARKERS),
                  session.has(LLE_PROPERTY_NONDICTIONARY),
                  selection.type & LLE_SELECTION_TEXT ? selection.range : LLERange(),
                  platform::systemColour(view.focused ? COLOR_HIGHLIGHT : COLOR_GRAYTEXT)} {
        for (const NodePlace* place : selection.elements(session.tree()))
            selectedElements.insert(place->node);
    }

    void paint() {
        const RECT document = canvas.scale.toPixels(page.document);
        canvas.fill(document, canvas.paper);
        paintParts(true);
        // The tint lies over the whole document, so it must come after header and footer and
        // before the body, which would be paled too.
        if (session.has(LLE_PROPERTY_HEADERFOOTER) && !printing)
            canvas.tint(document, canvas.paper, paleOpacity);
        paintParts(false);
        paintSelectedNodes();
    }

private:
    RECT pixelsOf(const ShownNode& shown) const { return canvas.scale.toPixels(shown.rect); }

    Region areaOf(const ShownNode& shown) const {
        if (!shown.isIrregular())
            return Region(ordered(pixelsOf(shown)));
        Region area;
        // The shape is held in the loop's initialiser because partsOf only points into it.
        for (const LLEShape shape = shown.shape(); const RECT& part : partsOf(shape))
            area |= Region(canvas.scale.toPixels(part));
        return area;
    }

    Bordered bordered(const ShownNode& shown) const {
        return {areaOf(shown), shown.node->border, shown.node->field == FormKind::CircleText};
    }

    // A table that is tinted as a whole is not tinted twice.
    TextOptions optionsIn(const ShownNode& shown) const {
        TextOptions own = options;
        if (selectedElements.contains(shown.table))
            own.selected = {};
        return own;
    }

    // The letters of a text, or the border of an element. They wait until the grounds of all texts beside
    // them are there, which would hide them: the boxes of a scanned page lie closely.
    struct Ink {
        // Refers into page.nodes, so the layout must stay unchanged while ink is waiting.
        const ShownNode& shown;
        const TextBlock* text; // null: the border
        Region covered = {};   // the pixels on which other elements lie

        RECT reach() const { return text ? grown(text->extent, text->spill) : shown.reach(); }
    };

    void paintInk(const Canvas& part, const Ink& ink) const {
        if (ink.text)
            paintLetters(part, optionsIn(ink.shown), session.tree(), page, *ink.text);
        else
            paintBorder(part, bordered(ink.shown));
    }

    // The ink is painted in full each time and the clip cuts it to the area, so the pieces painted
    // at different moments fit together without a seam.
    void paintInkWithin(const Region& area, const Ink& ink) const {
        if (area.empty())
            return;
        const Clipped clipped(canvas.context, area);
        Canvas part = canvas;
        part.clip = area.bounds();
        paintInk(part, ink);
    }

    // Whether the element hides what it lies on. Its text, border and guides don't.
    static bool isOpaque(const ShownNode& shown) {
        // An element that paints over its ground has to be listed here. If it were missing,
        // letters of earlier elements that lie beneath it would be painted over it at the end of
        // the pass.
        const TextNode& node = *shown.node;
        return shown.isPicture() || shown.isLine() || node.field == FormKind::Graphic ||
               takesInput(node.field) || node.inputLine.value || node.border.shadowCorner ||
               node.border.fill != LLE_COLOUR_NONE || node.border.pattern.number > LLE_PATTERN_NONE;
    }

    // What the element will cover has to be there first. The cells of a table cover none of each other's
    // letters.
    void paintInkBelow(const ShownNode& shown, std::vector<Ink>& waiting) const {
        if (!isOpaque(shown))
            return;
        const RECT reach = shown.reach();
        const Region area = Region(grown(canvas.scale.toPixels(reach), 1)) & Region(canvas.clip);
        for (Ink& ink : waiting)
            if (meet(ink.reach(), reach) && !(shown.table && shown.table == ink.shown.table)) {
                // What is covered already is left out. If a picture hides part of a text and a
                // second picture overlaps both, the text is added below the second only where the
                // first doesn't lie; otherwise it would show on top of the first.
                paintInkWithin(area - ink.covered, ink);
                ink.covered |= area;
            }
    }

    // Either the body, or header and footer. Later elements cover earlier ones; the cells of a table share
    // their lines, so these are painted after all its shading.
    void paintParts(bool body) {
        const RECT clip = canvas.scale.toTwips(grown(canvas.clip, lineMargin + 1));
        std::vector<Ink> waiting, borders;
        // Borders of cells are kept apart until the next element that is not inside a table or
        // form. They then queue behind the letters of those cells and are painted after them.
        const auto addBorders = [&] {
            std::ranges::move(borders, std::back_inserter(waiting));
            borders.clear();
        };
        auto block = page.blocks.begin();
        for (const ShownNode& shown : page.nodes) {
            // Blocks come in the order of their nodes, so one iterator is enough to pair them. It
            // has to advance before the test for body or header below: at a skipped node it would
            // otherwise stop, and no later node would get its text.
            const TextBlock* text =
                block != page.blocks.end() && &page.nodeOf(*block) == &shown ? &*block++ : nullptr;
            if ((shown.part == LayoutKind::Body) != body)
                continue;
            const bool isInner = shown.table || (shown.node->kind == LayoutKind::Form && !shown.isField());
            if (!isInner)
                addBorders();
            // The order matters: first the ink that this element will cover, then the element,
            // then the ground of its own text. Its letters join the list last, so that the element
            // doesn't count as lying on them.
            if (meet(shown.reach(), clip)) {
                paintInkBelow(shown, waiting);
                paintNode(shown);
                if (!plain && !shown.isLine() && !shown.node->border.lines.empty())
                    borders.push_back({shown, nullptr});
            }
            // Tested apart from the node, since text may hang out of its element and be visible
            // where the element is not.
            if (text && meet(grown(text->extent, text->spill), clip)) {
                paintGrounds(canvas, optionsIn(shown), session.tree(), page, *text);
                waiting.push_back({shown, text});
            }
        }
        addBorders();
        // Ink that nothing covers is painted straight away, without the cost of a clip region of
        // its own.
        for (const Ink& ink : waiting)
            if (ink.covered.empty())
                paintInk(canvas, ink);
            else
                paintInkWithin(Region(canvas.clip) - ink.covered, ink);
    }

    void paintNode(const ShownNode& shown) {
        const TextNode& node = *shown.node;
        // The plain format shows neither shading nor rules nor guides; of the nodes themselves
        // only pictures leave a mark, as placeholders.
        if (plain)
            return shown.isPicture() ? paintPlaceholder(shown) : void();
        if (shown.isLine())
            return paintRule(shown);
        paintShading(canvas, bordered(shown));
        if (shown.isPicture() || node.field == FormKind::Graphic)
            paintPicture(shown);
        if (node.inputLine.value && !node.inputLine.text.IsEmpty())
            paintInputText(shown);
        // Everything below is an aid on the screen, so a print ends here.
        if (printing)
            return;
        if (takesInput(node.field) && session.has(LLE_PROPERTY_HIGHLIGHTFIELDS))
            canvas.tint(pixelsOf(shown), fieldHighlightColour, fieldHighlightOpacity);
        if (shown.table || node.field == FormKind::Data)
            paintGuide(pixelsOf(shown));
        if (node.field == FormKind::Data)
            paintCaption(canvas, grown(pixelsOf(shown), -2, 0), node.formData.text.GetString(),
                         LetterStyle::of(0), canvas.faint(50), false);
    }

    // Shows the extent of what has no lines of its own. Borders are painted over it.
    void paintGuide(const RECT& r) const {
        // The extra pixel at the right and bottom lets the frames of adjoining cells share a line
        // instead of drawing two side by side.
        canvas.frame({r.left, r.top, r.right + 1, r.bottom + 1}, canvas.faint(14));
    }

    // A form line runs from corner to corner, a rule line through the middle of its shape.
    void paintRule(const ShownNode& shown) const {
        RECT ends = shown.rect;
        LLELineDesc line = shown.node->border.lines.empty() ? thinLine : shown.node->border.Line(0);
        // A rule line of 2000 by 40 twips whose top is at 100 becomes a horizontal line at y =
        // 120. Without a border line of its own it is 40 wide, the shorter side, and so fills its
        // shape. A square one counts as horizontal.
        if (shown.node->kind == LayoutKind::RuleLine) {
            const RECT r = ordered(shown.rect);
            const POINT middle{(r.left + r.right) / 2, (r.top + r.bottom) / 2};
            ends = widthOf(r) >= heightOf(r) ? RECT{r.left, middle.y, r.right, middle.y}
                                             : RECT{middle.x, r.top, middle.x, r.bottom};
            if (shown.node->border.lines.empty())
                line.width = std::min(widthOf(r), heightOf(r));
        }
        const RECT pixels = canvas.scale.toPixels(ends);
        paintLine(canvas, {pixels.left, pixels.top}, {pixels.right, pixels.bottom}, line);
    }

    void paintPicture(const ShownNode& shown) {
        const TextNode& node = *shown.node;
        // Pixels of the node's own are shown whole. Otherwise the part of the page's picture is
        // cut out on which the node was placed, and that is independent of where it is shown now.
        if (const auto picture = node.pixels ? node.pixels : session.page()->picture) {
            const RECT source = node.pixels ? RECT{0, 0, picture->width(), picture->height()}
                                            : picture->inPixels(node.placeOnPicture().bound);
            const Clipped clipped(canvas.context, areaOf(shown));
            // If nothing could be drawn, control falls through to the placeholder, as it does when
            // there is no picture at all.
            if (view.pictures.draw(canvas.context, pixelsOf(shown), canvas.clip, picture, source))
                return;
        }
        paintPlaceholder(shown);
    }

    void paintPlaceholder(const ShownNode& shown) const {
        const LLEGlobals& globals = session.globals;
        const LLEString& text = shown.node->kind == LayoutKind::Unrecognised ? globals.unrecognisedPlaceholder
                                                                             : globals.picturePlaceholder;
        canvas.fill(pixelsOf(shown), canvas.faint(6));
        canvas.frame(pixelsOf(shown), canvas.faint(25));
        paintCaption(canvas, pixelsOf(shown), text.GetString(),
                     LetterStyle::of(LLEFormatNumber({globals.forcedFont})), canvas.faint(60), true);
    }

    // One character in a comb element; a row of them in a line of a fill-text field.
    void paintInputText(const ShownNode& shown) const {
        const LetterStyle& style = LetterStyle::of(0);
        // Needs a text that is not empty, which paintNode has checked.
        const char16_t unit = shown.node->inputLine.text[0];
        const float advance = style.advance({unit});
        const bool repeats = shown.node->field == FormKind::FillTextLine && advance > 0;
        // The count is rounded down so that the row doesn't run out of the field: 3000 twips and
        // an advance of 110 give 27 characters. A field narrower than one character gets none. The
        // test for a positive advance keeps this from dividing by zero.
        const size_t count = repeats ? size_t(float(std::max(widthOf(shown.rect), 0)) / advance) : 1;
        paintCaption(canvas, pixelsOf(shown), std::u16string(count, unit), style, canvas.ink, true);
    }

    void paintSelectedNodes() const {
        for (const ShownNode& shown : page.nodes)
            if (selectedElements.contains(shown.node)) {
                const RECT rect = grown(ordered(pixelsOf(shown)), shown.isLine() ? lineMargin : 0);
                canvas.tint(rect, options.selectionColour, selectionOpacity);
                if (!selection.hasText())
                    canvas.frame(grown(rect, 1), options.selectionColour);
            } else if (selection.type & LLE_SELECTION_CELLS && shown.table &&
                       shown.table->id.second == selection.node && selection.cells.contains(*shown.node)) {
                canvas.tint(pixelsOf(shown), options.selectionColour, selectionOpacity);
            }
    }

    Session& session;
    PageView& view;
    // This is the view's own layout and not a copy, so nothing may cause a new layout while the
    // painter runs.
    const PageLayout& page;
    const Canvas canvas;
    const bool plain, printing;
    const Selection selection;
    const TextOptions options;
    std::set<const TextNode*> selectedElements;
};

} // namespace

void paintPage(Session& session, HDC context, const Scale& scale, const RECT& clip) {
    // The clip has to last until paint() returns, because elements are painted whole even if only
    // a corner of them lies in `clip`.
    const Clipped clipped(context, Region(clip));
    const LLEGlobals& globals = session.globals;
    PagePainter(session,
                {context, scale, clip, resolved(globals.textColour, platform::systemColour(COLOR_WINDOWTEXT)),
                 resolved(globals.background, platform::systemColour(COLOR_WINDOW))})
        .paint();
}

} // namespace engine
