// The layout tree and the form tree.
#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/LLENodes.h"
#include "toolkit/engine/editing/Context.h"
#include "toolkit/engine/layout/Geometry.h"
#include "toolkit/engine/tree/Borders.h"
#include "toolkit/engine/tree/Nodes.h"

#include <algorithm>
#include <set>

using namespace store;

namespace engine {

namespace {

// GetShape widens a line's rectangle by this on each side, since a thin line could hardly be hit
// with the mouse.
constexpr int lineReach = 2; // pixels around a line within which it can be hit

} // namespace

PageObserver::PageObserver(LLEDocument* document) : session(document->session()) {
    // The session holds a bare pointer, so the destructor must take it out again before the object
    // is gone.
    session.observers.push_back(this);
}
PageObserver::~PageObserver() { std::erase(session.observers, this); }

// Both trees have the parts. The layout tree leaves out forms and cells; in the form tree a form stands
// directly in its part.
template <class Node>
auto ElementManager<Node>::entries() const -> std::vector<Entry> {
    std::vector<Entry> all;
    // The tree lists a part before the elements in it, so this holds the part that the current
    // element belongs to.
    _LS_OBJID part{0, 0};
    for (const NodePlace& place : session.tree().nodes()) {
        const TextNode& node = *place.node;
        const bool inForm = node.kind == LayoutKind::Form;
        if (!place.parent) {
            part = node.id;
            // The parent {0, 0} matches the number 0 under which fetch() files the root, so parts
            // hang directly below it.
            all.push_back({node.id, {0, 0}, int(place.part)});
        } else if constexpr (std::is_same_v<Node, LLEFormNode>) {
            // A form inside another form keeps that form as its parent; any other goes to the
            // part, whatever boxes or tables lie between.
            if (inForm)
                all.push_back({node.id, place.parent->kind == LayoutKind::Form ? place.parent->id : part,
                               int(node.field)});
        } else if (!inForm && place.parent->kind != LayoutKind::Table) {
            all.push_back({node.id, place.parent->id, int(node.kind)});
        }
    }
    return all;
}

// Builds a new tree and remembers the entries it came from, against which pageChanged() and
// IsModified() compare. Parents must come before their children: an entry whose parent has not
// been added yet, or is not listed, gets no node, and neither do those below it.
template <class Node>
Node* ElementManager<Node>::fetch() {
    fetched = entries();
    lostNodes = false;
    Node* root = tree.reset();
    std::map<LONG, Node*> byNumber{{0, root}};
    for (const Entry& entry : fetched)
        if (const auto parent = byNumber.find(entry.parent.second); parent != byNumber.end())
            byNumber[entry.id.second] = tree.add(parent->second, entry.id, entry.kind);
    return fetched.empty() ? nullptr : root;
}

// Clearing the shapes ends the life of every pointer that GetShape() has returned. Nodes of
// vanished elements are marked, not removed, so that a caller still holding one can see that it is
// gone. The fetched entries stay as they were, so the tree counts as modified until the next
// fetch().
template <class Node>
void ElementManager<Node>::pageChanged() {
    shapes.clear();
    const std::vector<Entry> now = entries();
    if (now == fetched)
        return;
    std::set<std::pair<LONG, LONG>> living;
    for (const Entry& entry : now)
        living.emplace(entry.id.first, entry.id.second);
    // The root has no parent and stands for no element, so it is never marked.
    for (Node& node : tree)
        if (node.parent && !living.contains({node.id.first, node.id.second})) {
            node.kind = LLE_NODE_GONE;
            lostNodes = true;
        }
}

template <class Node>
BOOL ElementManager<Node>::IsModified() const {
    // Marked nodes keep their mark even if the page returns to the fetched state, as after an
    // undo, so a lost node alone calls for a new fetch().
    return lostNodes || entries() != fetched;
}

// Goes by id and not by pointer, so a node whose element has left the page gives null here, which
// the callers turn into null, FALSE or an empty rectangle.
template <class Node>
const TextNode* ElementManager<Node>::stored(const Node* node) const {
    const NodePlace* place = node ? session.tree().find(node->id) : nullptr;
    return place ? place->node : nullptr;
}

template <class Node>
const LLEShape* ElementManager<Node>::GetShape(const Node* node) {
    const TextNode* own = stored(node);
    std::optional<LLEShape> shape = own ? shownShape(session, *own) : std::nullopt;
    if (!shape)
        return nullptr;
    // A line with the bounds 10, 20, 110, 21 is reported as the rectangle 8, 18, 112, 23.
    if (isLine(*own)) {
        RECT bound = shape->bound;
        InflateRect(&bound, lineReach, lineReach);
        *shape = bound;
    }
    // The manager owns the shape, one for each element: a second call for the same element
    // overwrites what the first one returned.
    return &(shapes[own->id.second] = *shape);
}

template <class Node>
const LLEShape* ElementManager<Node>::GetOriginalShape(const Node* node) const {
    const TextNode* own = stored(node);
    // This points into the page's own node, without the widening that GetShape() gives to lines.
    return own ? &own->shape : nullptr;
}

template <class Node>
BOOL ElementManager<Node>::GetBorderAttr(const Node* node, LLEBorderAttr& border) const {
    const TextNode* own = stored(node);
    // The comparison relies on the order of LayoutKind: Footer and the kinds before it are
    // refused, and `border` is then left untouched.
    if (!own || own->kind <= LayoutKind::Footer)
        return FALSE;
    border = borderOf(*own);
    return TRUE;
}

// The members are defined in this source file, so both kinds must be instantiated here for other
// files to link with them.
template class ElementManager<LLELayoutNode>;
template class ElementManager<LLEFormNode>;

} // namespace engine

using namespace engine;

RECT LLELayoutManager::GetShownBounds(const LLELayoutNode* node) const {
    const TextNode* own = stored(node);
    return own ? shownBounds(session, *own) : RECT();
}

// Only fields that a person fills in are reached with the Tab key.
LLEFormNode* LLEFormManager::GetTabOrderTree() {
    if (!session.page() || session.has(LLE_PROPERTY_HEADERFOOTER))
        return nullptr;
    std::vector<const TextNode*> fields;
    // The range from FillText to Data relies on the order of FormKind; a new kind placed between
    // them becomes reachable with Tab.
    for (const NodePlace& place : session.tree().nodes())
        if (place.part == LayoutKind::Body && place.node->field >= FormKind::FillText &&
            place.node->field <= FormKind::Data)
            fields.push_back(place.node);
    const std::vector<LONG>& order = session.tree().text().tabOrder;
    // The key is the field's place in the stored order. Fields not listed there get the end and so
    // come last, in page order thanks to the stable sort: with the order 7, 3 the fields 3, 5, 7
    // become 7, 3, 5.
    std::ranges::stable_sort(
        fields, {}, [&](const TextNode* field) { return std::ranges::find(order, field->id.second); });

    LLEFormNode* root = tabOrder.reset();
    for (const TextNode* field : fields)
        tabOrder.add(root, field->id, int(field->field));
    return root;
}

BOOL LLEFormManager::SelectObject(const LLEFormNode* node) {
    if (!stored(node) || !session.isPageOpen())
        return FALSE;
    const LLEObject field{LLE_OBJECT_FIELD, 0, 0, node->id.second};
    session.select(Selection::between(session.tree(), field, field).value());
    return TRUE;
}

int LLEFormManager::RegisterNode(const LLEFormNode* node) {
    if (!node)
        return 0;
    // A handle keeps the id and not the pointer, so it outlives a new fetch(). Counting starts
    // above 0, which means "no node".
    registered[++lastHandle] = node->id;
    return lastHandle;
}

LLEFormNode* LLEFormManager::LookupNode(int handle) {
    // The id is sought in the tree as last fetched, and a node marked as gone is not returned,
    // though its handle stays registered.
    if (const auto entry = registered.find(handle); entry != registered.end())
        for (LLEFormNode& node : tree)
            if (node.id == entry->second && node.kind != LLE_NODE_GONE)
                return &node;
    return nullptr;
}

void LLEFormManager::UnregisterNode(int handle) { registered.erase(handle); }

BOOL LLEFormManager::GetFormData(const LLEFormNode* node, LLEFormData& data) const {
    const TextNode* own = stored(node);
    if (!own || own->kind != LayoutKind::Form)
        return FALSE;
    data = own->formData;
    return TRUE;
}

BOOL LLEFormManager::GetTableAttr(const LLEFormNode* node, LLETableAttr& table) const {
    const TextNode* own = stored(node);
    if (!own || own->field != FormKind::Table)
        return FALSE;
    const Grid grid(*own);
    table = {.rowHeights = grid.rowHeights(), .columnWidths = grid.columnWidths()};
    return TRUE;
}

BOOL LLEFormManager::GetInputLineAttr(const LLEFormNode* node, LLEInputLineAttr& line) const {
    const TextNode* own = stored(node);
    if (!own || (own->field != FormKind::CombElement && own->field != FormKind::FillTextLine))
        return FALSE;
    line = own->inputLine;
    return TRUE;
}
