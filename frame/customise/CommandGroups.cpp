/*
 * Keeps the list of commands in each group and expands the lists into a tree. SetGroup replaces
 * one list, but notes the enabled states by command, so that all groups share them. For MakeTree,
 * Build and Place call each other down the levels, and m_built serves both as the store of
 * finished groups and as the guard against cycles.
 */
#include "frame/customise/CommandGroups.h"

bool CCommandGroups::SetGroup(UINT nGroupID, const CCommandItems& items) {
    if (!IsGroup(nGroupID))
        return false;
    std::vector<UINT>& group = m_aGroups[nGroupID - m_nFirstGroupID];
    group.clear();
    for (const CCommandItem& item : items) {
        group.push_back(item.nID);
        m_mapEnabled[item.nID] = item.bEnabled;
    }
    return true;
}

bool CCommandGroups::IsDisabled(UINT nID) const {
    const auto said = m_mapEnabled.find(nID);
    return said != m_mapEnabled.end() && !said->second;
}

// Builds each group once, depth first. Later places get a copy.
class CCommandGroups::CTreeBuilder {
public:
    CTreeBuilder(const CCommandGroups& groups, const std::function<bool(UINT)>& isKnown)
        : m_source(groups), m_isKnown(isKnown) {}

    struct CBuilt {
        CCommandTree tree;
        size_t nEntries = 0; // at all levels
    };

    const CBuilt& Build(UINT nGroupID) {
        m_built[nGroupID]; // empty until it is complete, so an entry that leads back here adds nothing
        CBuilt group;
        for (const UINT nID : m_source.m_aGroups[nGroupID - m_source.m_nFirstGroupID]) {
            if (nID != ID_COMMAND_SEPARATOR && !m_isKnown(nID))
                continue;
            if (!m_source.IsGroup(nID)) {
                group.tree.push_back({nID, {}});
                ++group.nEntries;
            } else if (const CBuilt* inner = Place(nID); inner && !inner->tree.empty()) {
                group.tree.push_back({nID, inner->tree});
                // One for the group's own entry: a group of two commands adds 3 to its parent.
                group.nEntries += 1 + inner->nEntries;
            }
        }
        return m_built[nGroupID] = std::move(group);
    }

private:
    const CBuilt* Place(UINT nGroupID) { // null: no room for another copy
        const auto known = m_built.find(nGroupID);
        if (known == m_built.end())
            return &Build(nGroupID);
        // A group that is still being built has 0 entries here, so it costs nothing and Build
        // drops its empty tree. With room for 1000, a group of 400 entries can be repeated twice;
        // a third copy is refused, but one of 150 still fits.
        if (known->second.nEntries > m_nRoom)
            return nullptr;
        m_nRoom -= known->second.nEntries;
        return &known->second;
    }

    const CCommandGroups& m_source;
    const std::function<bool(UINT)>& m_isKnown;
    // A map doesn't move its elements on insertion, so the references that Build returns outlast
    // deeper calls.
    std::map<UINT, CBuilt> m_built;
    size_t m_nRoom = MAX_REPEATED_ENTRIES;
};

CCommandTree CCommandGroups::MakeTree(const std::function<bool(UINT nID)>& isKnown) const {
    return CTreeBuilder(*this, isKnown).Build(m_nFirstGroupID).tree;
}
