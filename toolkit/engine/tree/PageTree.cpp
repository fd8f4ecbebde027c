#include "toolkit/engine/tree/PageTree.h"

#include "toolkit/engine/tree/Lists.h"
#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/engine/tree/Tables.h"

#include <algorithm>
#include <unordered_map>

using namespace store;

namespace engine {

namespace {

LLELetter separatorOf(const ParagraphPlace& place) {
    return {.unit = place.separator, .format = lastFormat(*place.paragraph)};
}

// Without ids, `character` told a list from another one right above it.
bool beginsAlike(const _LS_BULLETS& item, const _LS_BULLETS& above) {
    return item.start == above.start && (item.character == above.character || above.character < 0);
}

} // namespace

PageTree::PageTree(TextRef text) : page(text ? std::move(text) : std::make_shared<PageText>()) {
    constexpr LayoutKind kinds[] = {LayoutKind::Body, LayoutKind::Header, LayoutKind::Footer};
    for (size_t i = 0; i < std::size(kinds); ++i)
        if (const NodeRef& part = *page->parts()[i])
            index(*part, nullptr, kinds[i], 0);
    numberLists();
}

PageTree::PageTree(const PageText& text) : PageTree(TextRef(TextRef(), &text)) {}

void PageTree::index(const TextNode& node, const TextNode* parent, LayoutKind part, LONG zone) {
    zone = node.zone ? node.zone : zone;
    const size_t own = all.size();
    all.push_back({&node, parent, part, zone, int(flow.size()), 0});

    const TextNode* table = parent && parent->kind == LayoutKind::Table ? parent : nullptr;
    for (size_t i = 0; i < node.paragraphs.size(); ++i) {
        int start = 0;
        if (!flow.empty()) {
            ParagraphPlace& former = flow.back();
            const bool nextInRow =
                table && i == 0 && former.table == table && former.box->cell.row == node.cell.row;
            former.separator = nextInRow ? u'\t' : u'\n';
            start = former.end() + 1;
        }
        flow.push_back({node.paragraphs[i].get(), &node, table, part, zone, int(i), start, 0, 0, -1});
    }
    for (const NodeRef& child : node.children)
        index(*child, &node, part, zone);
    all[own].endParagraph = int(flow.size());
}

// Text that was never edited has lists without ids. There an item belongs to the one right above it if both
// begin alike; without a start number, to the last list that looks like it.
void PageTree::numberLists() {
    std::unordered_map<int, int> lastWithId;
    std::vector<int> lastOfEachLook;
    const auto listOf = [&](int index) -> const _LS_BULLETS& {
        return flow[size_t(index)].paragraph->format.bullets;
    };
    for (int i = 0; i < int(flow.size()); ++i) {
        const _LS_BULLETS& list = listOf(i);
        if (!list.IsNumbered())
            continue;
        auto look =
            std::ranges::find_if(lastOfEachLook, [&](int other) { return looksAlike(listOf(other), list); });
        if (look == lastOfEachLook.end())
            look = lastOfEachLook.insert(look, -1);
        ParagraphPlace& place = flow[size_t(i)];
        if (list.character < 0)
            place.former = std::exchange(lastWithId.try_emplace(list.character, -1).first->second, i);
        else if (*look >= 0 && (list.start == 0 || (*look + 1 == i && beginsAlike(list, listOf(*look)))))
            place.former = *look;
        place.number = place.former < 0 ? std::max(list.start, 1) : flow[size_t(place.former)].number + 1;
        *look = i;
    }
}

bool PageTree::endsList(const ParagraphPlace& item) const {
    return &item == &flow.back() ||
           !isSameList(item.paragraph->format.bullets, (&item + 1)->paragraph->format.bullets);
}

LLERange PageTree::clamped(LLERange range) const {
    const int start = std::clamp(range.start, 0, length());
    return {start, std::clamp(range.end, start, length())};
}

int PageTree::paragraphIndexAt(int position) const {
    const auto behind = std::ranges::upper_bound(flow, position, {}, &ParagraphPlace::start);
    return std::max(int(behind - flow.begin()) - 1, 0);
}

std::span<const ParagraphPlace> PageTree::paragraphsIn(LLERange range) const {
    if (flow.empty() || range.end < range.start)
        return {};
    return {&paragraphAt(range.start), &paragraphAt(range.end) + 1};
}

LLELetter PageTree::letterAt(int position) const {
    if (position < 0 || position >= length())
        return {};
    const ParagraphPlace& place = paragraphAt(position);
    return position < place.end() ? place.paragraph->letters[size_t(position - place.start)]
                                  : separatorOf(place);
}

std::vector<LLELetter> PageTree::letters(LLERange range) const {
    range = clamped(range);
    std::vector<LLELetter> found;
    found.reserve(size_t(range.length()));
    for (const ParagraphPlace& place : paragraphsIn(range)) {
        const auto first = place.paragraph->letters.begin();
        found.insert(found.end(), first + std::max(range.start - place.start, 0),
                     first + std::min(range.end - place.start, place.length()));
        if (place.end() < range.end)
            found.push_back(separatorOf(place));
    }
    return found;
}

std::u16string PageTree::string(LLERange range) const {
    std::u16string units;
    for (const LLELetter& letter : letters(range))
        units += letter.unit;
    return units;
}

bool PageTree::splitsPair(int position) const {
    return (letterAt(position).unit & 0xFC00) == 0xDC00 && (letterAt(position - 1).unit & 0xFC00) == 0xD800;
}

LLERange PageTree::linkAt(int position) const {
    const int link = letterAt(position).link;
    if (!link)
        return {};
    LLERange run{position, position + 1};
    while (letterAt(run.start - 1).link == link)
        --run.start;
    while (letterAt(run.end).link == link)
        ++run.end;
    return run;
}

LLERange PageTree::zoneRange(LONG zone) const {
    LLERange range;
    for (const ParagraphPlace& place : flow)
        if (place.zone == zone)
            range = {range.start < 0 ? place.start : range.start, place.end()};
    return range;
}

const NodePlace* PageTree::find(LONG number) const {
    const auto found =
        std::ranges::find(all, number, [](const NodePlace& place) { return place.node->id.second; });
    return found == all.end() ? nullptr : &*found;
}

const NodePlace* PageTree::find(_LS_OBJID id) const {
    const NodePlace* place = find(id.second);
    return place && place->node->id == id ? place : nullptr;
}

const NodePlace& PageTree::placeOf(const TextNode& node) const {
    return all.at(size_t(std::ranges::find(all, &node, &NodePlace::node) - all.begin()));
}

LLERange PageTree::rangeOf(const TextNode& node) const {
    const NodePlace& place = placeOf(node);
    const int start =
        size_t(place.firstParagraph) < flow.size() ? flow[size_t(place.firstParagraph)].start : length();
    return {start,
            place.endParagraph > place.firstParagraph ? flow[size_t(place.endParagraph - 1)].end() : start};
}

LLEObject PageTree::objectAt(int position) const {
    position = std::clamp(position, 0, length());
    if (position > 0 && position == length())
        return {LLE_OBJECT_LETTER, position - 1, LLE_AFTER};
    return {LLE_OBJECT_LETTER, position, LLE_BEFORE};
}

int PageTree::positionOf(const LLEObject& object) const {
    switch (object.kind) {
    case LLE_OBJECT_LETTER:
    case LLE_OBJECT_LINK:
    case LLE_OBJECT_SUSPECTWORD: {
        const int after = object.side != LLE_BEFORE;
        return object.index >= 0 && object.index <= length() - after ? object.index + after : -1;
    }
    case LLE_OBJECT_PICTURE:
    case LLE_OBJECT_FIELD: {
        const NodePlace* place = find(object.node);
        return place ? rangeOf(*place->node).start : -1;
    }
    default:
        const TextNode* cell = cellOf(object);
        return cell ? rangeOf(*cell).start : -1;
    }
}

const TextNode* PageTree::cellOf(const LLEObject& object) const {
    if (object.kind == LLE_OBJECT_LETTER) {
        const int position = positionOf(object);
        return position >= 0 && !flow.empty() && paragraphAt(position).table ? paragraphAt(position).box
                                                                             : nullptr;
    }
    const bool namesCell = object.kind & (LLE_OBJECT_CELL | LLE_OBJECTS_EDGES | LLE_OBJECTS_BORDERS);
    const NodePlace* table = namesCell ? find(object.node) : nullptr;
    if (!table || table->node->kind != LayoutKind::Table)
        return nullptr;
    if (object.kind & LLE_OBJECTS_BORDERS) // the cell before the border
        return cellAt(*table->node, std::max(object.index, 1) - 1, std::max(object.side, 1) - 1);
    return cellAt(*table->node, object.index, object.side);
}

} // namespace engine
