// Ids of the texts, dialogs and cursors that several controls share, for the code and for the resource
// scripts.
#pragma once

// Length units, printed behind a number and read there again.
#define IDS_UNIT_INCH       25730
#define IDS_UNIT_CENTIMETER 25731
#define IDS_UNIT_POINT      25732
#define IDS_UNIT_PICA       25733

// The 21 shading patterns follow one another.
#define IDS_PATTERN_FIRST 26140

#define IDS_CORNER_NONE        26170
#define IDS_CORNER_TOPLEFT     26171
#define IDS_CORNER_TOPRIGHT    26172
#define IDS_CORNER_BOTTOMLEFT  26173
#define IDS_CORNER_BOTTOMRIGHT 26174

// The named colours take 28180 to 28238; see HLEColors.cpp.
#define IDS_COLOR_AUTOMATIC 28239
#define IDS_COLOR_MORE      28240

// Waiting for something, with one text.
#define IDD_WAIT      9860
#define IDC_WAIT_TEXT 9861
#define IDS_WAIT_PAGE 9863

// Printing.
#define IDD_PRINTING          9945
#define IDC_PRINTING_DOCUMENT 9946
#define IDC_PRINTING_PRINTER  9947
#define IDC_PRINTING_PORT     9948
#define IDC_PRINTING_PAGE     9949

// Going to a page.
#define IDD_GOTOPAGE       10074
#define IDC_GOTO_FIRST     10075
#define IDC_GOTO_NUMBER    10076
#define IDC_GOTO_LAST      10077
#define IDC_GOTO_NOTE      10078
#define IDC_GOTO_PAGE_EDIT 10079
#define IDC_GOTO_NOTE_EDIT 10080

// Cursors of the text editor.
#define IDC_MARKER        26359
#define IDC_ROW_BORDER    27670
#define IDC_COLUMN_BORDER 27671
#define IDC_SELECT_COLUMN 27672
#define IDC_SELECT_CELL   27673
#define IDC_SELECT_ROW    27674
#define IDC_PICK          27680
#define IDC_PICK_NOTHING  27681
#define IDC_VERTICAL_TEXT 27682
#define IDC_DRAW_FIELD    27683

// Cursors of the shape tracker: dragging a corner or an edge, moving, drawing.
#define IDC_TRACK_HANDLE    27675
#define IDC_TRACK_SHAPE     27676
#define IDC_TRACK_CROSS     27677
#define IDC_TRACK_ADD       27678
#define IDC_TRACK_RECTANGLE 27679

// The pages on which the user arranges a control's own tool bar, context menu and tool tips.
#define IDC_COMMANDS       7975
#define IDC_ARRANGEMENT    7976
#define IDC_SHOW_CUSTOM    7977
#define IDC_DESCRIPTION    7978
#define IDC_ADD_AFTER      7979
#define IDC_REMOVE         7980
#define IDC_MOVE_UP        7981
#define IDC_MOVE_DOWN      7982
#define IDC_ADD_TO_GROUP   7983
#define IDD_IVC_TOOLBAR    452
#define IDD_IVC_MENU       453
#define IDD_IVC_TOOLTIPS   454
#define IDD_TEC_TOOLBAR    9145
#define IDD_TEC_MENU       9146
#define IDD_TEC_TOOLTIPS   9147
#define IDS_TEC_HELP_FILE  330
#define IDS_TEC_PAGE_ABOUT 331
#define IDS_PAGE_TOOLBAR   457
#define IDS_PAGE_TOOLTIPS  458
#define IDS_PAGE_MENU      459
