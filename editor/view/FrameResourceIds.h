// Ids of the resources of the frame base, its tool bars and its rulers. A tool bar's buttons are under the id
// of the bar; its pictures are a strip of small ones, and under the next id a strip of large ones.
#pragma once

#define IDR_EDITOR_ACCELERATORS 25886

#define IDS_FORMATBAR         28014
#define IDS_FORMDRAWINGBAR    25901
#define IDS_FORMARRANGEBAR    25956
#define IDS_MARKTEXTBAR       26351
#define IDS_ORDERBAR          25770
#define IDS_ZONEVALIDATIONBAR 26301

#define IDB_ZONEVALIDATIONBAR   9177
#define IDB_ORDERBAR            9179
#define IDB_FORMDRAWINGBAR      9181
#define IDB_FORMARRANGEBAR      9183
#define IDB_FORMATBAR           9185
#define IDB_FORMATBAR_DOWNWARDS 9187
#define IDB_FORMATBAR_UPWARDS   9189
#define IDB_MARKTEXTBAR         9191

#define IDB_RULER_MARKERS           27560
#define IDB_RULER_MARKERS_ALTERNATE 27561
#define IDB_RULER_MARKERS_MASK      27562

// The first of a row of texts, one for each kind of mark.
#define IDS_TOPRULER_MARKS     28074
#define IDS_LEFTRULER_MARKS    28087
#define IDS_TOPRULER_TABBUTTON 28092
