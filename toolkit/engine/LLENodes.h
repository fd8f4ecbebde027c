// The open page as trees of elements, form fields, paragraphs and zones, for the editors that work on whole
// objects. A tree belongs to its manager and stays readable until the next Get…Tree; a node whose object is
// gone has the kind LLE_NODE_GONE. Shapes and records are looked up by id and tell the present state;
// pointers to shapes hold until the next command. Bodies: nodes/.
#pragma once

#include "toolkit/engine/LLERecords.h"

#include <deque>
#include <map>

class LLEDocument;

namespace engine {
class Session;
class PageTree;
} // namespace engine

inline constexpr int LLE_NODE_GONE = -1;
inline constexpr int LLE_NODE_ROOT = -2;

// The children of a node form a ring; the first is `last->next`.
template <class T>
struct LLENode {
    T* parent = nullptr;
    T* last = nullptr;
    T* next = nullptr;
    T* prev = nullptr;
    int count = 0;
    _LS_OBJID id{0, 0};
    int kind = LLE_NODE_ROOT;

    T* First() const { return last ? last->next : nullptr; }
    T* After(const T* child) const { return child == last ? nullptr : child->next; }
    T* GetAt(int index) const {
        T* child = index < 0 ? nullptr : First();
        for (; child && index > 0; --index)
            child = After(child);
        return child;
    }
    int Find(const T* wanted) const {
        int index = 0;
        for (const T* child = First(); child; child = After(child), ++index)
            if (child == wanted)
                return index;
        return -1;
    }

    // For the engine. Without `before` the child becomes the last.
    void Link(T* child, T* before = nullptr) {
        child->parent = static_cast<T*>(this);
        child->next = before ? before : last ? last->next : child;
        child->prev = last ? child->next->prev : child;
        child->prev->next = child->next->prev = child;
        last = before ? last : child;
        ++count;
    }
    void Unlink(T* child) {
        child->prev->next = child->next;
        child->next->prev = child->prev;
        last = --count == 0 ? nullptr : last == child ? child->prev : last;
    }
};

struct LLELayoutNode : LLENode<LLELayoutNode> {
    enum LayoutNodeType {
        Body,
        Header,
        Footer,
        TextBox,
        Picture,
        Table,
        Columns,
        Frame,
        Group,
        RuleLine,
        Unrecognised
    };
};

struct LLEFormNode : LLENode<LLEFormNode> {
    enum FormNodeType {
        Body,
        Header,
        Footer,
        Form,
        Text,
        Line,
        Rectangle,
        Graphic,
        FillText,
        Comb,
        CheckBox,
        CircleText,
        Table,
        Data,
        Cell,
        CombElement,
        FillTextLine
    };
};

struct LLEOutlineNode : LLENode<LLEOutlineNode> {
    enum OutlineNodeType { Paragraph, Picture, Table, Element = 4 };
    int number = 0; // among those of its kind, from 1
    LLEString text;
};

struct LLEZoneNode : LLENode<LLEZoneNode> {
    enum ZoneState { HasText, NoText = 2 };
    int state = HasText; // `id` is {page, zone}
};

namespace engine {

// Owns the nodes of one tree.
template <class Node>
class NodeTree {
public:
    Node* reset() {
        nodes.clear();
        return &nodes.emplace_back();
    }
    Node* add(Node* parent, _LS_OBJID id, int kind) {
        Node* node = &nodes.emplace_back();
        node->id = id;
        node->kind = kind;
        parent->Link(node);
        return node;
    }
    auto begin() { return nodes.begin(); }
    auto end() { return nodes.end(); }

private:
    std::deque<Node> nodes; // in the order of adding; they never move
};

// Is told of every new state of the open page, before the document's notifications are sent.
class PageObserver {
public:
    explicit PageObserver(LLEDocument* document);
    virtual ~PageObserver();
    PageObserver(const PageObserver&) = delete;
    PageObserver& operator=(const PageObserver&) = delete;

    virtual void pageChanged() = 0;

protected:
    Session& session;
};

// What the layout tree and the form tree share: both show some of the page's nodes.
template <class Node>
class ElementManager : public PageObserver {
public:
    using PageObserver::PageObserver;

    // Nodes were created, removed, converted or reordered since the tree was fetched.
    BOOL IsModified() const;
    const LLEShape* GetShape(const Node* node);               // in document pixels; null when hidden or gone
    const LLEShape* GetOriginalShape(const Node* node) const; // in twips
    BOOL GetBorderAttr(const Node* node, LLEBorderAttr& border) const;

protected:
    Node* fetch();
    const store::TextNode* stored(const Node* node) const;
    void pageChanged() override;

    struct Entry {
        _LS_OBJID id, parent;
        int kind;
        bool operator==(const Entry&) const = default;
    };
    std::vector<Entry> entries() const; // of the page as it is now, parents first

    NodeTree<Node> tree;
    std::vector<Entry> fetched;
    std::map<LONG, LLEShape> shapes;
    bool lostNodes = false;
};

extern template class ElementManager<LLELayoutNode>;
extern template class ElementManager<LLEFormNode>;

} // namespace engine

class LLELayoutManager : public engine::ElementManager<LLELayoutNode> {
public:
    using ElementManager::ElementManager;
    LLELayoutNode* GetLayoutTree() { return fetch(); } // children: the parts of the page; null without a page
    // In twips. Text that has outgrown its element makes it longer, and pushes down what stands below.
    RECT GetShownBounds(const LLELayoutNode* node) const;
};

class LLEFormManager : public engine::ElementManager<LLEFormNode> {
public:
    using ElementManager::ElementManager;

    LLEFormNode* GetFormTree() { return fetch(); }
    LLEFormNode* GetTabOrderTree(); // children: the body's fields; null while header and footer are edited
    BOOL SelectObject(const LLEFormNode* node);

    // A handle finds the field's node in the tree that was fetched last; null once the field is deleted.
    int RegisterNode(const LLEFormNode* node); // 0 for null
    LLEFormNode* LookupNode(int handle);
    void UnregisterNode(int handle);

    BOOL GetFormData(const LLEFormNode* node, LLEFormData& data) const;
    BOOL GetTableAttr(const LLEFormNode* node, LLETableAttr& table) const;
    BOOL GetInputLineAttr(const LLEFormNode* node, LLEInputLineAttr& line) const;

private:
    engine::NodeTree<LLEFormNode> tabOrder;
    std::map<int, _LS_OBJID> registered;
    int lastHandle = 0;
};

// The nodes stay good as arguments of LLC_OUTLINE after earlier moves.
class LLEOutlineManager {
public:
    explicit LLEOutlineManager(LLEDocument* document);
    LLEOutlineNode* GetOutlineTree();

private:
    engine::Session& session;
    engine::NodeTree<LLEOutlineNode> tree;
};

class LLEZoneManager {
public:
    explicit LLEZoneManager(LLEDocument* document);
    ~LLEZoneManager(); // shows all zones again

    LLEZoneNode* GetZoneTree(); // a child for each zone, in reading order
    BOOL IsModified() const;    // the zones themselves changed
    LLERange GetTextRange(const LLEZoneNode* node) const;
    BOOL ShowObject(const LLEZoneNode* node, BOOL show); // changes only what is shown
    BOOL SelectObject(const LLEZoneNode* node);

private:
    using Zones = std::vector<std::pair<_LS_OBJID, int>>; // id and state
    Zones present() const;

    engine::Session& session;
    engine::NodeTree<LLEZoneNode> tree;
    Zones fetched;
};
