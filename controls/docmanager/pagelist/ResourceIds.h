// Ids of the document manager's resources. A command's string gives its status text and its menu text, parted
// by '\n'.
#pragma once

#include "frame/pages/ResourceIds.h"

#define IDC_DMC_LIST 1124

#define IDB_DMC_DROPMARKER 1047
#define IDB_DMC_BOOKMARK   1048

// Column titles. Those of the states also serve as texts of the Status column.
#define IDS_DMC_PAGE            2001
#define IDS_DMC_STATUS          2002
#define IDS_DMC_REJECTCHAR      2003
#define IDS_DMC_SUSPECTWORDS    2004
#define IDS_DMC_CHARACTERS      2005
#define IDS_DMC_WORDS           2006
#define IDS_DMC_ACCURACY        2007
#define IDS_DMC_WORDSPERMINUTE  2008
#define IDS_DMC_NOTE            2009
// 2010 is left out of this run because the clipboard text below has it, so a loop over the numbers
// from the first title to the last would pick up a text that is no column title.
#define IDS_DMC_RECOGNITIONTIME 2011
#define IDS_DMC_IMAGESOURCE     2012
#define IDS_DMC_ACQUISITIONTIME 2013
#define IDS_DMC_IMAGERESOLUTION 2014
#define IDS_DMC_IMAGESIZE       2015
#define IDS_DMC_IMAGETYPE       2016
// The titles of the states stand apart from the others: 2036 to 2040 follow directly on the cell
// texts that end at 2035, and the last one is 2046.
#define IDS_DMC_RECOGNIZED      2036
#define IDS_DMC_MODIFIED        2037
#define IDS_DMC_PENDING         2038
#define IDS_DMC_SAVED           2039
#define IDS_DMC_PROOFED         2040
#define IDS_DMC_BOOKMARKED      2046

// Texts of cells.
#define IDS_DMC_CLIPBOARD  2010
#define IDS_DMC_TOTAL      2020
#define IDS_DMC_BLACKWHITE 2030
#define IDS_DMC_GRAY       2031
#define IDS_DMC_PALETTE    2032
#define IDS_DMC_COLOR      2033
#define IDS_DMC_CURRENT    2034
#define IDS_DMC_ACQUIRED   2035

// A command and its string share one number, so 2051 to 2069 are taken in the string table too,
// and a new text needs a number outside them.
#define ID_DMC_EDITNOTE         2051
#define ID_DMC_CLEAR            2052
#define ID_DMC_SELECTALL        2053
#define ID_DMC_GOTOPAGE         2054
#define ID_DMC_CUSTOMIZE        2055
#define ID_DMC_UNSELECTALL      2056
#define ID_DMC_SELECTBOOKMARKED 2057
#define ID_DMC_SELECTRECOGNIZED 2058
#define ID_DMC_SELECTMODIFIED   2059
#define ID_DMC_SELECTSAVED      2060
#define ID_DMC_SELECTPROOFED    2061
#define ID_DMC_SELECTNOTED      2062
#define ID_DMC_SELECTODD        2063
#define ID_DMC_SELECTEVEN       2064
#define ID_DMC_SELECTINVERT     2065
#define ID_DMC_BOOKMARKPLACE    2066
#define ID_DMC_BOOKMARKREMOVE   2067
#define ID_DMC_COPY             2068
#define ID_DMC_PASTE            2069

#define IDR_DMC_CONTEXTMENU 2070

#define IDD_DMC_NOTE      2080
#define IDC_DMC_NOTE_TEXT 2090

#define IDD_DMC_CUSTOMIZE       2120
// These four are numbered like the controls of the column page below, in the order list, width,
// down, up, with 4 added: 2112 there is 2116 here. The two runs adjoin and end at the dialog's own
// 2120, so neither has room for a further control.
#define IDC_DMC_CUSTOMIZE_LIST  2116
#define IDC_DMC_CUSTOMIZE_WIDTH 2117
#define IDC_DMC_CUSTOMIZE_DOWN  2118
#define IDC_DMC_CUSTOMIZE_UP    2119

// Property pages.
#define IDS_DMCPROPS_HELPFILE  348
#define IDS_DMCPROPS_DOCSTRING 349

// The title string of a property page is numbered two above its dialog: 440 goes with 442, 441
// with 443.
#define IDD_DMCGENERAL           440
#define IDS_DMCGENERAL_TITLE     442
#define IDC_DMCGENERAL_BORDER    2102
#define IDC_DMCGENERAL_DRAG      2103
#define IDC_DMCGENERAL_DROPSAME  2104
#define IDC_DMCGENERAL_DROPOTHER 2105
#define IDC_DMCGENERAL_TOOLTIPS  2106
#define IDC_DMCGENERAL_BACKCOLOR 2107
#define IDC_DMCGENERAL_TEXTCOLOR 2108

#define IDD_DMCCOLUMNS       441
#define IDS_DMCCOLUMNS_TITLE 443
#define IDC_DMCCOLUMNS_LIST  2112
#define IDC_DMCCOLUMNS_WIDTH 2113
#define IDC_DMCCOLUMNS_DOWN  2114
#define IDC_DMCCOLUMNS_UP    2115
