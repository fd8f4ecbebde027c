#include "editor/layout/SaveFormNode.h"

CSaveFormNode::CSaveFormNode(LLEFormManager& manager, const std::vector<LLEFormNode*>& nodes)
    : m_manager(manager) {
    for (const LLEFormNode* pNode : nodes)
        if (pNode)
            m_handles.push_back(manager.RegisterNode(pNode));
}

CSaveFormNode::~CSaveFormNode() {
    for (const int nHandle : m_handles)
        m_manager.UnregisterNode(nHandle);
}

std::vector<LLEFormNode*> CSaveFormNode::LookupNodes() const {
    std::vector<LLEFormNode*> nodes;
    for (const int nHandle : m_handles)
        if (LLEFormNode* pNode = m_manager.LookupNode(nHandle))
            nodes.push_back(pNode);
    return nodes;
}
