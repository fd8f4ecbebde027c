// Ways through the engine's trees of elements and fields.
#pragma once

#include <algorithm>
#include <initializer_list>
#include <vector>

template <class Node>
bool IsOfKind(const Node* pNode, std::initializer_list<int> kinds) {
    return pNode && std::ranges::find(kinds, pNode->kind) != kinds.end();
}

// None for null.
template <class Node>
std::vector<Node*> GetChildren(const Node* pNode) {
    std::vector<Node*> children;
    for (Node* pChild = pNode ? pNode->First() : nullptr; pChild; pChild = pNode->After(pChild))
        children.push_back(pChild);
    return children;
}

// Each node before its children.
template <class Node>
std::vector<Node*> GetDescendants(const Node* pNode) {
    std::vector<Node*> all;
    for (Node* pChild : GetChildren(pNode)) {
        const std::vector<Node*> below = GetDescendants(pChild);
        all.push_back(pChild);
        all.insert(all.end(), below.begin(), below.end());
    }
    return all;
}

// The nearest node of one of these kinds, the node itself included.
template <class Node>
Node* FindAncestor(Node* pNode, std::initializer_list<int> kinds) {
    while (pNode && !IsOfKind(pNode, kinds))
        pNode = pNode->parent;
    return pNode;
}
