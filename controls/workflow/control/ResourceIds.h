// Ids of resources/workflow/control.rc.
#pragma once

// The dialog and the strings are numbered in one sequence, but Windows keeps each resource type
// apart: a number has to be unique only within its type.
#define IDD_WFCPROPS           356
#define IDS_WFCPROPS_TITLE     357
#define IDS_WFCPROPS_HELPFILE  358
#define IDS_WFCPROPS_DOCSTRING 359
#define IDC_WFCPROPS_STEPS     2530

// These ids have a gap, as 2519 is followed by 2524. Code that counts from the first to the last
// would meet numbers without a name here.
#define IDS_WFC_LOADFILES              2501
#define IDS_WFC_SCANIMAGES             2502
#define IDS_WFC_LOADFROMSHAREPOINT     2503
#define IDS_WFC_LOADFROMFTP            2504
#define IDS_WFC_OPENKWY                2505
#define IDS_WFC_ENHANCEIMAGES          2506
#define IDS_WFC_ZONEIMAGES             2507
#define IDS_WFC_CORRECTRESULT          2508
#define IDS_WFC_SAVETOSHAREPOINT       2509
#define IDS_WFC_SENDINMAIL             2510
#define IDS_WFC_SAVETOFTP              2511
#define IDS_WFC_SAVE                   2512
#define IDS_WFC_SAVEASKWY              2513
#define IDS_WFC_RECOGNIZE              2514
#define IDS_WFC_SAVETOCLIPBOARD        2515
#define IDS_WFC_SAVETOODMA             2516
#define IDS_WFC_LOADFROMODMA           2517
#define IDS_WFC_LOADFROMLOTUSNOTES     2518
#define IDS_WFC_LOADDIGITALCAMERAFILES 2519
#define IDS_WFC_MARKTEXT               2524
#define IDS_WFC_EXTRACTFORMDATA        2525
