// Ids of the texts and pictures that all views of pages use.
#pragma once

#define IDS_CLEARPROMPT    33640
#define IDS_STOPPEDNOCLEAR 33641
#define IDS_NOTENOTFOUND   2045

// Cursors of a page drag.
#define IDC_MOVEPAGES 1051
#define IDC_MOVEPAGE  1052
#define IDC_COPYPAGES 1053
#define IDC_COPYPAGE  1054

// State of a page, 32 x 16 pixels, white shines through. The second set is for the page being viewed.
#define IDB_PAGE_UNRECOGNIZED             1031
#define IDB_PAGE_RECOGNIZED               1032
#define IDB_PAGE_RECOGNIZEDPROOFED        1033
#define IDB_PAGE_MODIFIED                 1034
#define IDB_PAGE_MODIFIEDPROOFED          1035
#define IDB_PAGE_PENDING                  1044
#define IDB_PAGE_SAVED                    1045
#define IDB_PAGE_VIEWED_UNRECOGNIZED      1036
#define IDB_PAGE_VIEWED_RECOGNIZED        1037
#define IDB_PAGE_VIEWED_RECOGNIZEDPROOFED 1038
#define IDB_PAGE_VIEWED_MODIFIED          1039
#define IDB_PAGE_VIEWED_MODIFIEDPROOFED   1041
#define IDB_PAGE_VIEWED_PENDING           1042
#define IDB_PAGE_VIEWED_SAVED             1043
