#include "toolkit/engine/tree/PageEditor.h"

#include "toolkit/engine/tree/Lists.h"
#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/engine/tree/Places.h"
#include "toolkit/engine/tree/Unshared.h"

#include <algorithm>

using namespace store;

namespace engine {

namespace {

using Letters = std::span<const LLELetter>;

// Allocates exactly: undo steps keep these copies.
std::vector<LLELetter> joined(Letters head, Letters middle, Letters tail) {
    std::vector<LLELetter> all;
    all.reserve(head.size() + middle.size() + tail.size());
    for (const Letters part : {head, middle, tail})
        all.insert(all.end(), part.begin(), part.end());
    return all;
}

Paragraph withoutLetters(const Paragraph& model) {
    return {{}, model.format, model.style, model.emptyFormat};
}

void takeFormat(Paragraph& paragraph, const Paragraph& model) {
    paragraph.format = model.format;
    paragraph.style = model.style;
}

bool endsLine(const LLELetter& letter) { return letter.flags & LETTER_LINEEND; }
void setLineEnd(LLELetter& letter, bool ends) {
    letter.flags = ends ? letter.flags | LETTER_LINEEND : letter.flags & ~LETTER_LINEEND;
}

// Copies the nodes that hold one of the given paragraphs. `index` counts paragraphs through the tree.
NodeRef withParagraphs(const NodeRef& node, const std::map<int, ParagraphRef>& byIndex, int& index) {
    std::shared_ptr<TextNode> copy;
    const auto writable = [&]() -> TextNode& {
        return *(copy ? copy : copy = std::make_shared<TextNode>(*node));
    };
    const int first = std::exchange(index, index + int(node->paragraphs.size()));
    for (auto entry = byIndex.lower_bound(first); entry != byIndex.end() && entry->first < index; ++entry)
        writable().paragraphs[size_t(entry->first - first)] = entry->second;
    for (size_t i = 0; i < node->children.size(); ++i)
        if (NodeRef child = withParagraphs(node->children[i], byIndex, index); child != node->children[i])
            writable().children[i] = std::move(child);
    return copy ? copy : node;
}

// One edit that leads from one text to the other: all between what they begin and end with alike.
Edit difference(const PageTree& before, const PageTree& after) {
    const Paragraphs all = before.paragraphs(), old = unsharedParagraphs(before, after).first;
    const size_t first = size_t(old.data() - all.data()), end = first + old.size();
    const int start = first == 0 ? 0 : all[first - 1].end(),
              sharedEnd = end == all.size() ? 0 : before.length() - all[end].start;

    const std::u16string removed = before.string({start, before.length() - sharedEnd});
    const std::u16string inserted = after.string({start, after.length() - sharedEnd});
    const auto [oldUnit, nowUnit] = std::ranges::mismatch(removed, inserted);
    const int head = int(oldUnit - removed.begin());
    const int tail = int(std::mismatch(removed.rbegin(), std::reverse_iterator(oldUnit), inserted.rbegin(),
                                       std::reverse_iterator(nowUnit))
                             .first -
                         removed.rbegin());
    return {start + head, int(removed.size()) - head - tail, int(inserted.size()) - head - tail};
}

// Unchanged paragraphs are shared, so only the others are read.
bool haveSameText(const TextNode& one, const TextNode& other) {
    return std::ranges::equal(
        one.paragraphs, other.paragraphs, [](const ParagraphRef& before, const ParagraphRef& after) {
            return before == after || std::ranges::equal(before->letters, after->letters, {},
                                                         &LLELetter::unit, &LLELetter::unit);
        });
}

} // namespace

LLERange Edit::follow(LLERange range) const {
    const auto moved = [&](int place, int ifInside) {
        return place <= position             ? place
               : place >= position + removed ? place - removed + inserted
                                             : ifInside;
    };
    return {moved(range.start, position), moved(range.end, position + inserted)};
}

LLERange follow(LLERange range, std::span<const Edit> edits) {
    for (const Edit& edit : edits)
        range = edit.follow(range);
    return range;
}

std::optional<LLERange> followBox(LLERange range, const PageTree& before, const PageTree& after) {
    if (range.start < 0 || range.end > before.length() || before.paragraphs().empty())
        return {};
    const TextNode* box = before.paragraphAt(range.start).box;
    const NodePlace* place = after.find(box->id);
    if (!place || before.paragraphAt(range.end).box != box || !haveSameText(*box, *place->node))
        return {};
    const int way = after.rangeOf(*place->node).start - before.rangeOf(*box).start;
    return LLERange{range.start + way, range.end + way};
}

std::vector<LLELetter> typedLetters(std::u16string_view text, const LLELetter& model) {
    std::vector<LLELetter> letters;
    letters.reserve(text.size());
    char16_t former = 0;
    for (const char16_t unit : text) {
        const bool endsParagraph = unit == u'\r' || (unit == u'\n' && former != u'\r');
        if (endsParagraph || unit == u'\t' || unit >= u' ')
            letters.push_back(
                {.unit = endsParagraph ? u'\n' : unit,
                 .flags = (model.flags & LETTER_MARKS) | (unit == LLE_SOFT_HYPHEN ? LETTER_HYPHEN : 0),
                 .format = model.format,
                 .link = model.link});
        former = unit;
    }
    return letters;
}

const TextNode& PageEditor::node(_LS_OBJID id) const {
    const NodePlace* place = current.find(id);
    require(place);
    return *place->node;
}

// ---- letters ----

int PageEditor::replace(LLERange range, Letters given) {
    range = current.clamped(range);
    std::vector<LLELetter> letters(given.begin(), given.end());
    if (!letters.empty() && range.length() > 0)
        engine::takeOverPlaces(letters, current.letters(range));
    markWithWord(letters, current.letterAt(range.start - 1), current.letterAt(range.end));
    // From the back, so that the positions before stay good.
    int boxEnds = 0;
    for (; current.paragraphAt(range.end).box != current.paragraphAt(range.start).box; ++boxEnds) {
        const ParagraphPlace& last = current.paragraphAt(range.end);
        const int boxStart = (&last - last.inBox)->start;
        if (!isHidden(last))
            replace({boxStart, range.end}, {});
        range.end = boxStart - 1;
    }
    const int position = replaceInBox(range, letters);
    for (int from = position; boxEnds > 0; --boxEnds) {
        const int end = current.rangeOf(*current.paragraphAt(from).box).end;
        if (canDeleteEnd(end))
            joinBoxes(end);
        else
            from = end + 1;
    }
    return position;
}

int PageEditor::replaceInBox(LLERange range, Letters letters) {
    if (range.length() == 0 && letters.empty())
        return range.start;

    // Deleting from the start of a paragraph into another leaves that other one.
    const ParagraphPlace& first = current.paragraphAt(range.start);
    const bool firstIsGone = range.start == first.start && letters.empty();
    std::vector<Paragraph> pieces{
        withoutLetters(*current.paragraphAt(firstIsGone ? range.end : range.start).paragraph)};
    pieces.back().emptyFormat =
        letters.empty() ? current.letterAt(range.start).format : letters.front().format;
    for (const LLELetter& letter : letters) {
        if (letter.unit != u'\n') {
            pieces.back().letters.push_back(letter);
            continue;
        }
        pieces.push_back(withoutLetters(pieces.back()));
        pieces.back().format.dropCap = {};
        pieces.back().emptyFormat = letter.format;
    }
    return replaceInBox(range, std::move(pieces));
}

int PageEditor::insert(int position, std::span<const ParagraphRef> paragraphs) {
    if (paragraphs.empty() || (paragraphs.size() == 1 && paragraphs[0]->letters.empty()))
        return position;
    std::vector<Paragraph> pieces;
    for (const ParagraphRef& paragraph : paragraphs)
        pieces.push_back(*paragraph);
    // Where a piece joins letters that are there, their paragraph's format holds.
    const ParagraphPlace& place = current.paragraphAt(position);
    const bool joinsFirst = position > place.start,
               joinsLast = position < place.end() || pieces.back().letters.empty();
    if (joinsFirst)
        takeFormat(pieces.front(), *place.paragraph);
    if (joinsLast)
        takeFormat(pieces.back(), *place.paragraph);
    const auto beside = [&](bool joins, bool isOutside, int step) {
        return joins ? place.paragraph : isOutside ? nullptr : (&place + step)->paragraph;
    };
    const size_t joined = size_t(joinsFirst) + joinsLast;
    if (pieces.size() > joined)
        joinLists(std::span(pieces).subspan(joinsFirst, pieces.size() - joined),
                  {place.paragraph, beside(joinsFirst, place.inBox == 0, -1),
                   beside(joinsLast, place.endsBox(), 1)});
    return replaceInBox({position, position}, std::move(pieces));
}

// The first piece takes up the letters before the range, the last those behind it.
int PageEditor::replaceInBox(LLERange range, std::vector<Paragraph> pieces) {
    const ParagraphPlace &first = current.paragraphAt(range.start), &last = current.paragraphAt(range.end);
    const auto& letters = first.paragraph->letters;
    std::vector<LLELetter> head(letters.begin(), letters.begin() + (range.start - first.start));
    const Letters tail = Letters(last.paragraph->letters).subspan(size_t(range.end - last.start));
    moveLineEnd(range, head, pieces, !tail.empty());

    int inserted = int(pieces.size()) - 1;
    const auto& old = first.box->paragraphs;
    std::vector<ParagraphRef> paragraphs(old.begin(), old.begin() + first.inBox);
    for (Paragraph& piece : pieces) {
        inserted += int(piece.letters.size());
        piece.letters = joined(&piece == &pieces.front() ? head : Letters(), piece.letters,
                               &piece == &pieces.back() ? tail : Letters());
        paragraphs.push_back(std::make_shared<Paragraph>(std::move(piece)));
    }
    paragraphs.insert(paragraphs.end(), old.begin() + last.inBox + 1, old.end());

    const NodeRef box = changed(*first.box, [&](TextNode& copy) { copy.paragraphs = std::move(paragraphs); });
    current = PageTree(withNode(*first.box, box));
    made.push_back({range.start, range.length(), inserted});
    restructuring.reset();
    return range.start + inserted;
}

// Text behind the last letter of a line of the page continues that line, which then ends where the text does.
// Text that replaces the end of a line ends it too.
void PageEditor::moveLineEnd(LLERange range, std::vector<LLELetter>& head, std::vector<Paragraph>& pieces,
                             bool hasTail) const {
    const ParagraphPlace& first = current.paragraphAt(range.start);
    const bool joinsParagraphs = range.end > first.end();
    const bool continuesLine = !head.empty() && endsLine(head.back()) &&
                               (joinsParagraphs || range.start == first.end() || range.start == lineEnd);
    auto &start = pieces.front().letters, &end = pieces.back().letters;
    if (!end.empty()) {
        const bool replacesEnd = range.length() > 0 && endsLine(current.letterAt(range.end - 1));
        const bool takesEnd = continuesLine && !joinsParagraphs && pieces.size() == 1;
        setLineEnd(end.back(), replacesEnd || takesEnd || (!hasTail && endsLine(end.back())));
    }
    if (continuesLine && (!start.empty() || (pieces.size() == 1 && hasTail)))
        setLineEnd(head.back(), false);
}

// ---- paragraph ends between boxes ----

bool PageEditor::isHidden(const ParagraphPlace& place) const { return hiddenZones.contains(place.zone); }

bool PageEditor::canDeleteEnd(int position) const {
    if (position < 0) // no paragraph ends before the page's first letter
        return false;
    const ParagraphPlace& place = current.paragraphAt(position);
    const auto isPlainText = [&](const ParagraphPlace& at) {
        return at.box->kind == LayoutKind::TextBox && !at.table && !isHidden(at);
    };
    return !place.endsBox() ||
           (inOneFlow && place.separator && isPlainText(place) && isPlainText(*(&place + 1)));
}

// An empty paragraph just goes, so that no text leaves its place on the page without need.
void PageEditor::joinBoxes(int paragraphEnd) {
    const ParagraphPlace former = current.paragraphAt(paragraphEnd),
                         next = *(&current.paragraphAt(paragraphEnd) + 1);
    const _LS_OBJID formerBox = former.box->id;
    if (former.length() == 0 && next.length() > 0 && former.part == next.part) {
        removeParagraph(former);
        return;
    }
    const ParagraphRef moved = next.shared();
    removeParagraph(next);
    if (moved->letters.empty())
        return;
    widenToColumn(formerBox);
    changeNode(formerBox, [&](TextNode& box) { box.paragraphs.push_back(moved); });
    replace({paragraphEnd, paragraphEnd + 1}, {});
}

void PageEditor::removeParagraph(const ParagraphPlace& place) {
    const _LS_OBJID box = place.box->id;
    if (place.box->paragraphs.size() == 1)
        removeNode(box);
    else
        changeNode(box,
                   [&](TextNode& copy) { copy.paragraphs.erase(copy.paragraphs.begin() + place.inBox); });
}

void PageEditor::replaceAll(std::span<const Replacement> replacements) {
    std::map<int, ParagraphRef> paragraphs;
    int shift = 0;
    for (auto next = replacements.begin(); next != replacements.end();) {
        const int index = current.paragraphIndexAt(next->range.start);
        const ParagraphPlace& place = current.paragraphs()[size_t(index)];
        const auto at = [&](int position) {
            return place.paragraph->letters.begin() + (position - place.start);
        };
        Paragraph result = withoutLetters(*place.paragraph);
        result.emptyFormat = current.letterAt(place.start).format;
        result.letters.reserve(place.paragraph->letters.size());
        int copied = place.start;
        do {
            const auto& [range, letters] = *next;
            require(copied <= range.start && range.start <= range.end && range.end <= place.end());
            result.letters.insert(result.letters.end(), at(copied), at(range.start));
            const auto inserted = result.letters.insert(result.letters.end(), letters.begin(), letters.end());
            const std::span<LLELetter> added(inserted, result.letters.end());
            engine::takeOverPlaces(added, {at(range.start), at(range.end)});
            markWithWord(added, inserted > result.letters.begin() ? inserted[-1] : LLELetter(),
                         range.end < place.end() ? *at(range.end) : LLELetter());
            if (range.length() > 0 && !letters.empty() && endsLine(*at(range.end - 1)))
                setLineEnd(result.letters.back(), true);
            copied = range.end;
            made.push_back({range.start + shift, range.length(), int(letters.size())});
            shift += int(letters.size()) - range.length();
        } while (++next != replacements.end() && next->range.start <= place.end());
        result.letters.insert(result.letters.end(), at(copied), at(place.end()));
        result.letters.shrink_to_fit();
        paragraphs[index] = std::make_shared<Paragraph>(std::move(result));
    }
    setParagraphs(paragraphs);
}

void PageEditor::changeLetters(LLERange range, const std::function<void(LLELetter&)>& change) {
    changeParagraphs(range, [&](Paragraph& paragraph, const ParagraphPlace& place) {
        for (int i = std::max(range.start, place.start); i < std::min(range.end, place.end()); ++i)
            change(paragraph.letters[size_t(i - place.start)]);
    });
}

void PageEditor::takeOverPlaces(LLERange range, Letters replaced) {
    takeOverPlaces(range, current.letters(range), replaced);
}

void PageEditor::retakePlaces(LLERange range, Letters replaced) {
    const DWORD marks = marksAround(current.letterAt(range.start - 1), replaced, current.letterAt(range.end));
    std::vector<LLELetter> letters = current.letters(range);
    for (LLELetter& letter : letters) {
        if (letter.hasPlace())
            continue;
        letter.place = {};
        letter.flags = (letter.flags & ~(LETTER_TYPED | LETTER_MARKS)) | marks;
    }
    takeOverPlaces(range, std::move(letters), replaced);
}

void PageEditor::takeOverPlaces(LLERange range, std::vector<LLELetter> letters, Letters replaced) {
    engine::takeOverPlaces(letters, replaced);
    markWithWord(letters, current.letterAt(range.start - 1), current.letterAt(range.end));
    if (letters == current.letters(range))
        return;
    changeParagraphs(range, [&](Paragraph& paragraph, const ParagraphPlace& place) {
        for (int i = std::max(range.start, place.start); i < std::min(range.end, place.end()); ++i)
            paragraph.letters[size_t(i - place.start)] = letters[size_t(i - range.start)];
    });
}

// ---- paragraphs ----

void PageEditor::changeParagraphs(LLERange range, const ParagraphChange& change) {
    std::map<int, ParagraphRef> paragraphs;
    for (const ParagraphPlace& place : current.paragraphsIn(range)) {
        Paragraph copy = *place.paragraph;
        change(copy, place);
        if (copy != *place.paragraph)
            paragraphs[int(&place - current.paragraphs().data())] =
                std::make_shared<Paragraph>(std::move(copy));
    }
    setParagraphs(paragraphs);
}

void PageEditor::setParagraphs(const std::map<int, ParagraphRef>& byIndex) {
    if (byIndex.empty())
        return;
    auto page = std::make_shared<PageText>(current.text());
    int index = 0;
    for (NodeRef* part : page->parts())
        if (*part)
            *part = withParagraphs(*part, byIndex, index);
    current = PageTree(page);
    restructuring.reset();
}

// ---- structure ----

void PageEditor::changeNode(_LS_OBJID id, const std::function<void(TextNode&)>& change) {
    const TextNode& old = node(id);
    if (const NodeRef copy = changed(old, change); !isSame(*copy, old))
        restructure(withNode(old, copy));
}

void PageEditor::changePage(const std::function<void(PageText&)>& change) {
    auto page = std::make_shared<PageText>(current.text());
    change(*page);
    restructure(page);
}

void PageEditor::widenToColumn(_LS_OBJID id) {
    const NodePlace& place = current.placeOf(node(id));
    if (!place.parent || place.parent->kind == LayoutKind::Table || !fitsItsLines(*place.node))
        return;
    const RECT room = roomToGrow(*place.node, place.parent->children, withinMargins(current.text()));
    changeNode(id, [&](TextNode& box) { setShape(box, room); });
}

NodeRef PageEditor::removeNode(_LS_OBJID id) {
    const NodePlace& place = current.placeOf(node(id));
    require(place.parent);
    NodeRef removed;
    const _LS_OBJID parent = place.parent->id;
    changeNode(parent, [&](TextNode& parent) {
        const auto child = std::ranges::find(parent.children, id, &TextNode::id);
        removed = *child;
        parent.children.erase(child);
    });
    if (isGroup(node(parent)) && node(parent).children.empty())
        removeNode(parent);
    return removed;
}

TextRef PageEditor::withNode(const TextNode& old, NodeRef node) const {
    if (const TextNode* parent = current.placeOf(old).parent)
        return withNode(*parent, changed(*parent, [&](TextNode& copy) {
            *std::ranges::find_if(copy.children, [&](const NodeRef& child) { return child.get() == &old; }) =
                node;
        }));
    auto page = std::make_shared<PageText>(current.text());
    for (NodeRef* part : page->parts())
        if (part->get() == &old)
            *part = node;
    return page;
}

void PageEditor::restructure(TextRef text) {
    if (!restructuring)
        restructuring = {current, made.size()};
    current = PageTree(std::move(text));
    made.resize(restructuring->editsBefore);
    if (const Edit edit = difference(restructuring->before, current); edit.removed || edit.inserted)
        made.push_back(edit);
}

} // namespace engine
