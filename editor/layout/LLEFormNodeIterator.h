// Walks through a whole form tree from any node on, each node before its children, and stops only at nodes of
// the accepted types.
#pragma once

#include <algorithm>
#include <initializer_list>
#include <vector>

template <class Node>
class LLEFormNodeIterator {
public:
    LLEFormNodeIterator(Node* pStart, std::initializer_list<int> types)
        : m_pCurrent(pStart), m_types(types) {}

    // Both return null at the end of the tree. Before the root comes the last node.
    Node* Next() { return Advance(&Following); }
    Node* Prev() { return Advance(&Preceding); }

private:
    Node* Advance(Node* (*pfnStep)(Node*)) {
        do
            m_pCurrent = m_pCurrent ? pfnStep(m_pCurrent) : nullptr;
        while (m_pCurrent && std::ranges::count(m_types, m_pCurrent->kind) == 0);
        return m_pCurrent;
    }

    static Node* Following(Node* pNode) {
        if (pNode->count > 0)
            return pNode->First();
        while (pNode->parent && pNode == pNode->parent->last)
            pNode = pNode->parent;
        return pNode->parent ? pNode->next : nullptr;
    }

    static Node* Preceding(Node* pNode) {
        if (pNode->parent && pNode == pNode->parent->First())
            return pNode->parent->parent ? pNode->parent : nullptr;
        Node* pLast = pNode->parent ? pNode->prev : pNode->last;
        while (pLast && pLast->last)
            pLast = pLast->last;
        return pLast;
    }

    Node* m_pCurrent;
    const std::vector<int> m_types;
};
