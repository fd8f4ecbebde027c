/*
 * Turns a page that may lack ids, size, margins or a body into a tree that can be edited.
 * `prepared` first raises the id counter to the highest number in use, then completes a copy of
 * the page, and only then opens a PageEditor on it for `keepPlaceForCaret` and `identifyLists`.
 * New nodes and new lists take their numbers from that counter, so the counting must stay first.
 */
#include "toolkit/engine/tree/Preparation.h"

#include "toolkit/engine/tree/Lists.h"
#include "toolkit/engine/tree/Nodes.h"

#include <algorithm>
#include <map>
#include <set>

using namespace store;

namespace engine {

namespace {

constexpr LONG highestNumber = 1 << 30; // a file cannot make the count overflow
constexpr int lineHeight = 360;

NodeRef preparedNode(const TextNode& node, NodeIds& ids, std::set<LONG>& taken) {
    return changed(node, [&](TextNode& copy) {
        const LONG number = node.id.second;
        // The range is tested before the insertion, so only usable numbers enter `taken`. Of two
        // nodes with number 7, the first visited keeps it and the other gets a new one.
        const bool isGood = number > 0 && number < highestNumber && taken.insert(number).second;
        copy.id = isGood ? _LS_OBJID{ids.page, number} : ids.next();
        if (holdsText(copy) && copy.paragraphs.empty())
            copy.paragraphs = {emptyParagraph()};
        for (NodeRef& child : copy.children)
            child = preparedNode(*child, ids, taken);
    });
}

// Around what stands on the page, but never so wide that less than half of it is left.
RECT marginsOf(const PageText& page, const LLEPageAttr& blank) {
    RECT margins{blank.left, blank.top, blank.right, blank.bottom};
    if (!page.body->children.empty()) {
        const RECT used = boundOf(page.body->children);
        margins = {used.left, used.top, page.size.cx - used.right, page.size.cy - used.bottom};
    }
    // A quarter at most on each side: on a width of 800, a left margin of 300 becomes 200. The
    // size must not be negative, or the bounds of the clamp would cross.
    const auto limited = [](int margin, int size) { return std::clamp(margin, 0, size / 4); };
    return {limited(margins.left, page.size.cx), limited(margins.top, page.size.cy),
            limited(margins.right, page.size.cx), limited(margins.bottom, page.size.cy)};
}

} // namespace

PageTree prepared(const TextRef& text, const LLEPageAttr& blank, NodeIds& ids) {
    const PageTree given(text);
    for (const NodePlace& place : given.nodes())
        if (place.node->id.second < highestNumber)
            ids.last = std::max(ids.last, place.node->id.second);
    // A list's id is stored negated in `character`: -57 raises the counter to at least 57.
    for (const ParagraphPlace& place : given.paragraphs())
        if (place.number && place.paragraph->format.bullets.character > -highestNumber)
            ids.last = std::max(ids.last, -LONG(place.paragraph->format.bullets.character));

    auto page = std::make_shared<PageText>(given.text());
    if (page->size.cx <= 0 || page->size.cy <= 0)
        page->size = {std::max(blank.width, 1), std::max(blank.height, 1)};
    if (!page->body)
        page->body = newNode({}, LayoutKind::Body, RECT{0, 0, page->size.cx, page->size.cy});
    // Four zeros count as unset. `marginsOf` reads the size and the body, so both must be there by
    // now.
    if (const RECT none{}; EqualRect(&page->margins, &none))
        page->margins = marginsOf(*page, blank);
    std::set<LONG> taken;
    for (NodeRef* part : page->parts())
        if (*part)
            *part = preparedNode(**part, ids, taken);

    PageEditor editor(PageTree(page), ids);
    keepPlaceForCaret(editor);
    identifyLists(editor);
    return editor.tree();
}

void identifyLists(PageEditor& editor) {
    const std::vector<ParagraphPlace>& all = editor.tree().paragraphs();
    std::map<int, ParagraphRef> identified;
    for (const ParagraphPlace& place : all) {
        if (!place.number || place.paragraph->format.bullets.character < 0)
            continue;
        const auto item = std::make_shared<Paragraph>(*place.paragraph);
        _LS_BULLETS& list = item->format.bullets;
        if (place.former < 0) {
            list.start = place.number;
            list.character = -editor.newId().second;
        } else {
            // The former item may have got its id earlier in this loop; the tree doesn't show that
            // yet, so `identified` is asked first.
            const auto former = identified.find(place.former);
            joinList(list, (former == identified.end() ? all[size_t(place.former)].shared() : former->second)
                               ->format.bullets);
        }
        identified[int(&place - all.data())] = item;
    }
    editor.setParagraphs(identified);
}

void keepPlaceForCaret(PageEditor& editor) {
    if (editor.tree().nodes().front().endParagraph > 0)
        return;
    const PageText& page = editor.tree().text();
    RECT place = withinMargins(page);
    // With a top of 1000 the box spans 640 to 1000; with 200 it spans 0 to 360 and keeps its
    // height.
    if (!page.body->children.empty()) // it must not cover what is there
        place = {place.left, std::max(place.top - lineHeight, 0), place.right,
                 std::max(place.top, lineHeight)};
    editor.changeNode(page.body->id, [&](TextNode& body) {
        body.children.push_back(newNode(editor.newId(), LayoutKind::TextBox, place));
    });
}

} // namespace engine
