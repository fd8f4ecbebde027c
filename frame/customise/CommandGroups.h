// The groups of commands that a host arranges for a control's tool bars or its context menu, and the tree
// that they make. The first group is the top level; a group's id inside a group stands for a drop-down.
#pragma once

#include "platform/core/Text.h"

#include <functional>
#include <map>
#include <vector>

inline constexpr UINT ID_COMMAND_SEPARATOR = UINT(-1);

struct CCommandItem {
    UINT nID; // of a menu command, a group or the separator
    BOOL bEnabled;
};
using CCommandItems = std::vector<CCommandItem>;

struct CCommandTip {
    UINT nID;
    CString strText;
};
using CCommandTips = std::vector<CCommandTip>;

struct CCommandNode {
    UINT nID;
    std::vector<CCommandNode> children; // not empty exactly for a group
};
using CCommandTree = std::vector<CCommandNode>;

class CCommandGroups {
public:
    // A group may appear in several places, so a few groups can make a huge tree. Its first occurrence is
    // always filled; all further ones together may have this many entries, and those that don't fit are left
    // out.
    static constexpr size_t MAX_REPEATED_ENTRIES = 1000;

    // The ids of groups are consecutive.
    CCommandGroups(UINT nFirstGroupID, size_t nGroups) : m_nFirstGroupID(nFirstGroupID), m_aGroups(nGroups) {}

    bool SetGroup(UINT nGroupID, const CCommandItems& items); // false: no such group
    // The state that the host last set for a command, in any group, even if it is in none any more.
    bool IsDisabled(UINT nID) const;

    // Leaves out the commands and groups that `isKnown` refuses, groups with nothing in them, and each entry
    // that closes a cycle. Such an entry is left out wherever its group appears: a group has one tool bar.
    CCommandTree MakeTree(const std::function<bool(UINT nID)>& isKnown) const;

    bool IsGroup(UINT nID) const { return nID - m_nFirstGroupID < m_aGroups.size(); }

private:
    class CTreeBuilder;

    const UINT m_nFirstGroupID;
    std::vector<std::vector<UINT>> m_aGroups;
    std::map<UINT, BOOL> m_mapEnabled;
};
