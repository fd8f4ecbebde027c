// Ids of the thumbnail control's resources. A command's string gives, separated by '\n', its status text,
// tool tip and menu text.
#pragma once

#include "frame/pages/ResourceIds.h"

// These are macros because a resource script can use them, while the resource compiler does not
// understand C++ constants.
#define IDR_TVC_CONTEXTMENU 1050

// Since a command's string has the command's own number, the ids from here to ID_TVC_REDO must not
// be used for any other string.
#define ID_TVC_SELECTALL        1071
#define ID_TVC_CLEAR            1072
#define ID_TVC_UNSELECTALL      1073
#define ID_TVC_SELECTBOOKMARKED 1074
#define ID_TVC_SELECTRECOGNIZED 1075
#define ID_TVC_SELECTMODIFIED   1076
#define ID_TVC_SELECTSAVED      1077
#define ID_TVC_SELECTPROOFED    1078
#define ID_TVC_SELECTNOTED      1079
#define ID_TVC_SELECTODD        1080
#define ID_TVC_SELECTEVEN       1081
#define ID_TVC_SELECTINVERT     1082
#define ID_TVC_BOOKMARKPLACE    1083
#define ID_TVC_BOOKMARKREMOVE   1084
#define ID_TVC_COPY             1085
#define ID_TVC_PASTE            1086
#define ID_TVC_GOTOPAGE         1087
#define ID_TVC_UNDO             1088
#define ID_TVC_REDO             1089

// Page tip: labels and units.
#define IDS_TVC_TIPFILE       1004
// The tip's strings fill 1004 to 1009 without a gap; the units of the property page begin at 1020.
#define IDS_TVC_TIPRESOLUTION 1005
#define IDS_TVC_TIPWIDTH      1006
#define IDS_TVC_TIPHEIGHT     1007
#define IDS_TVC_TIPPIXELS     1008
#define IDS_TVC_TIPDPI        1009

// Bitmaps are numbered apart from strings and menus, so an equal number there would not clash.
#define IDB_TVC_BOOKMARK 1049

// Property page.
#define IDD_TVCPROPS             333
#define IDS_TVCPROPS_TITLE       334
#define IDS_TVCPROPS_HELPFILE    335
#define IDS_TVCPROPS_DOCSTRING   336
// Control ids have to be unique within their dialog, here 1100 to 1108.
#define IDC_TVCPROPS_COLOR       1100
#define IDC_TVCPROPS_UNIT        1101
#define IDC_TVCPROPS_DRAG        1102
#define IDC_TVCPROPS_DROPSAME    1103
#define IDC_TVCPROPS_DROPOTHER   1104
#define IDC_TVCPROPS_BORDER      1105
#define IDC_TVCPROPS_ALPHABLEND  1106
#define IDC_TVCPROPS_TOOLTIPS    1107
#define IDC_TVCPROPS_MULTICOLUMN 1108
#define IDS_TVCPROPS_INCHES      1020
#define IDS_TVCPROPS_CENTIMETERS 1021
#define IDS_TVCPROPS_POINTS      1022
