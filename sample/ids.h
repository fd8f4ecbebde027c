// Numbers shared by the sample's code and its resource scripts.
#pragma once

// Keeps the numbers in separate ranges: the dialog has 100, its controls count from 1001 and the
// commands from 2001. They are macros because a resource script can read those, but not C++
// constants.
#define IDD_CONTROLS    100
#define IDC_NAME        1001
#define IDC_NOTES       1002
#define IDC_KIND        1003
#define IDC_SIZE        1004
#define IDC_PAGES       1005
#define IDC_OUTLINE     1006
#define IDC_FOLDERS     1007
#define IDC_STRAIGHTEN  1008
#define IDC_BOTH_SIDES  1009
#define IDC_KEEP        1010
#define IDC_COLOUR      1011
#define IDC_GREY        1012
#define IDC_BLACKWHITE  1013
#define IDC_BRIGHTNESS  1014
#define IDC_COPIES      1015
#define IDC_COPIES_SPIN 1016
#define IDC_PROGRESS    1017
#define IDC_TABS        1018
#define IDC_TOOLS       1019
#define IDC_STATUS      1020
#define IDC_SCAN        1021
#define IDC_SCROLL      1022

// Controls and commands both arrive as the low word of WM_COMMAND, so a new number must be free in
// both ranges.
#define ID_UNDO             2001
#define ID_REDO             2002
#define ID_SELECTALL        2003
#define ID_GOTO             2004
#define ID_PROPERTIES       2005
#define ID_CONTROLS         2006
#define ID_VIEWERPROPERTIES 2007
#define ID_RECOGNISE        2008
