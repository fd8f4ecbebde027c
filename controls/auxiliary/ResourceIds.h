// Ids of the auxiliary controls' dialogs and texts.
#pragma once

#define IDD_CMCPROPS           361
#define IDS_CMCPROPS_TITLE     362
#define IDS_CMCPROPS_HELPFILE  363
#define IDS_CMCPROPS_DOCSTRING 364
