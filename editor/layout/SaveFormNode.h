// Keeps track of fields across a command of the engine, after which their nodes may be new ones.
#pragma once

#include "toolkit/engine/LLENodes.h"

#include <vector>

class CSaveFormNode {
public:
    CSaveFormNode(LLEFormManager& manager, const std::vector<LLEFormNode*>& nodes); // null ones are skipped
    virtual ~CSaveFormNode();
    CSaveFormNode(const CSaveFormNode&) = delete;
    CSaveFormNode& operator=(const CSaveFormNode&) = delete;

    std::vector<LLEFormNode*> LookupNodes() const; // in the present tree, without the deleted ones

private:
    LLEFormManager& m_manager;
    std::vector<int> m_handles;
};
