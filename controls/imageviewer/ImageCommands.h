// The image viewer's commands as data: one table serves tool bars, menus, tips, states, help and the host's
// customisation.
#pragma once

#include "controls/imageviewer/IvcTypes.h"
#include "controls/imageviewer/ResourceIds.h"
#include "frame/customise/CommandGroups.h"
#include "platform/core/Text.h"

#include <span>

struct CImageCommand {
    LONG nButton;
    UINT nID;    // of the menu command
    UINT nImage; // of its button, for large buttons the next one; 0 for groups and the separator
    int nHelpID; // 0: none
};

// All that hosts can name, in the order in which they see it; the last one is the separator.
std::span<const CImageCommand> GetImageCommands();
// Those with a picture that hosts can't name.
std::span<const CImageCommand> GetHiddenImageCommands();

const CImageCommand* FindImageCommand(LONG nButton); // null for other numbers
const CImageCommand* FindImageCommandByID(UINT nID); // by the menu command

// Groups follow one another as ID_IVC_GRP_FIRST … ID_IVC_GRP_LAST, in the order of the arrays that hosts set.
inline constexpr int IMAGE_GROUP_COUNT = ID_IVC_GRP_LAST - ID_IVC_GRP_FIRST + 1;
inline int GetImageGroupIndex(UINT nID) { // -1 for anything else
    return nID >= ID_IVC_GRP_FIRST && nID <= ID_IVC_GRP_LAST ? int(nID - ID_IVC_GRP_FIRST) : -1;
}

// A field of a command's string, counted from 0: status text, tool tip, shortcut, menu text. Empty where
// there is none.
CString GetCommandText(UINT nID, int nField);
// The name of a command or group where space is short: its tool tip, else its status text.
CString GetCommandTitle(UINT nID);
