// Shows a tree of commands as tear-off tool bars or as a menu.
#pragma once

#include "frame/customise/CommandGroups.h"

class CMenu;
class CTearOffToolBar;

struct CCommandBarParts {
    std::function<CTearOffToolBar&(UINT nGroupID)> barOf;
    std::function<UINT(UINT nID)> bitmapOf; // the button's first bitmap; its second has the next id
};

// Removes the bar's button from its parent bar, and removes its own buttons and bitmaps.
void EmptyCommandBar(CTearOffToolBar& bar);
// Also fills the bars of the groups in the tree. All must have been emptied.
void FillCommandBar(CTearOffToolBar& bar, const CCommandTree& tree, const CCommandBarParts& parts);

// `texts` is a menu with an item for every command and group that can appear in one; others are left out.
void AppendCommandMenu(CMenu& menu, const CCommandGroups& groups, const CMenu& texts);
