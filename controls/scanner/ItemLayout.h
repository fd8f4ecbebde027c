// Hides the items that the host does not want, and lets the others close ranks. A window's rows follow one
// another in its child order, each beginning with its label.
#pragma once

#include "platform/mfc/Wnd.h"

// `dwCtrlsMask`: the IESPCCtrls that stay. Both work on the pages and on the single dialog.
void RepositionGenItems(CWnd& owner, DWORD dwCtrlsMask);
void RepositionAdvItems(CWnd& owner, DWORD dwCtrlsMask);

void HideItem(CWnd& owner, int nID); // and disables it; a missing one is skipped
CRect GetItemRect(const CWnd& owner, int nID);
void MoveItem(CWnd& owner, int nID, CSize offset);
// The bounds of the children that are not hidden, up to the one with that id.
CRect GetShownBounds(const CWnd& owner, int nEndID = 0);
