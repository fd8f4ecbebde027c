// Ids of the resources of the editor's shared controls.
#pragma once

// Names the numbers under which the style list's glyphs and the words of HLEDescribeStyle are
// loaded.
#define IDB_STYLE_KINDS 27564 // two glyphs: character style, paragraph style

// The words of a style's description.
#define IDS_STYLE_INDENT            28448
#define IDS_STYLE_INDENT_LEFT       28449
#define IDS_STYLE_INDENT_RIGHT      28450
#define IDS_STYLE_INDENT_FIRSTLINE  28451
#define IDS_STYLE_INDENT_HANGING    28452
// The four alignments must stay consecutive and in the order of the LLE_ALIGN values, because
// HLEDescribeStyle computes the id: an alignment 2 above LLE_ALIGN_LEFT gives 28453 + 2 = 28455.
#define IDS_STYLE_ALIGN_LEFT        28453
#define IDS_STYLE_ALIGN_CENTRE      28454
#define IDS_STYLE_ALIGN_RIGHT       28455
#define IDS_STYLE_ALIGN_JUSTIFIED   28456
#define IDS_STYLE_SPACE             28457
#define IDS_STYLE_SPACE_BEFORE      28458
#define IDS_STYLE_SPACE_AFTER       28459
#define IDS_STYLE_LINES             28460
// DescribeLineSpacing picks these from a table in the order of the rules, which differs from the
// order here.
#define IDS_STYLE_LINES_SINGLE      28461
#define IDS_STYLE_LINES_ONEANDAHALF 28462
#define IDS_STYLE_LINES_DOUBLE      28463
#define IDS_STYLE_LINES_ATLEAST     28464
#define IDS_STYLE_LINES_EXACTLY     28465
#define IDS_STYLE_LINES_MULTIPLE    28466
#define IDS_STYLE_BULLETED          28467
#define IDS_STYLE_TABS              28468
#define IDS_STYLE_TAB_LEFT          28469
#define IDS_STYLE_TAB_CENTRE        28470
#define IDS_STYLE_TAB_RIGHT         28471
#define IDS_STYLE_TAB_DECIMAL       28472
