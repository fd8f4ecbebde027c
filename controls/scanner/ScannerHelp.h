// The help topics of the scanner's windows.
#pragma once

#include "frame/control/DialogHelp.h"

extern const CDialogHelp g_CompleteDlgHelp, g_SheetHelp, g_GeneralPageHelp, g_AdvancedPageHelp,
    g_CustomSizeHelp;
