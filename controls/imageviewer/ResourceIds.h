// Ids of the image viewer's resources. A command's string gives, separated by '\n', its status text, tool
// tip, keyboard shortcut and menu text.
#pragma once

// Drawing, selecting and reordering.
#define ID_IVC_SPB                        6400
#define ID_IVC_SIB                        6401
#define ID_IVC_ZONE_DRW_IGNORE            6402
#define ID_IVC_ZONE_DRW_PROCESS           6403
#define ID_IVC_ZONE_DRW_TEXT              6404
#define ID_IVC_ZONE_DRW_HORIZONTALTEXT    6405
#define ID_IVC_ZONE_DRW_VERTICALTEXT      6406
#define ID_IVC_ZONE_DRW_GRAPHICS          6407
#define ID_IVC_ZONE_DRW_TABLE             6408
#define ID_IVC_ZONE_DRW_FORM              6409
#define ID_IVC_SELECT                     6410
#define ID_IVC_REORDER                    6411
#define ID_IVC_ZONE_DRW_LEFTVERTICALTEXT  6412
#define ID_IVC_ZONE_DRW_RIGHTVERTICALTEXT 6413

// Filling methods.
#define ID_IVC_ZONE_FILLMETH_DEFAULT    6420
#define ID_IVC_ZONE_FILLMETH_TESSARAN   6421
#define ID_IVC_ZONE_FILLMETH_DRAFTDOT9  6422
#define ID_IVC_ZONE_FILLMETH_BARCODE    6423
#define ID_IVC_ZONE_FILLMETH_OMR        6424
#define ID_IVC_ZONE_FILLMETH_HANDPRINT  6425
#define ID_IVC_ZONE_FILLMETH_OTHER      6426
#define ID_IVC_ZONE_FILLMETH_DRAFTDOT24 6427
#define ID_IVC_ZONE_FILLMETH_OCRA       6428
#define ID_IVC_ZONE_FILLMETH_OCRB       6429
#define ID_IVC_ZONE_FILLMETH_MICR       6430
#define ID_IVC_ZONE_FILLMETH_BARCODE2D  6431
#define ID_IVC_ZONE_FILLMETH_DOTDIGIT   6432
#define ID_IVC_ZONE_FILLMETH_DASHDIGIT  6433
#define ID_IVC_ZONE_FILLMETH_ASIAN      6434
#define ID_IVC_ZONE_FILLMETH_NOOCR      6436

// Recognition modules.
#define ID_IVC_RECMODULE_AUTO        6440
#define ID_IVC_RECMODULE_GENERAL     6441
#define ID_IVC_RECMODULE_ASIAN       6442
#define ID_IVC_RECMODULE_BAR         6443
#define ID_IVC_RECMODULE_DOT         6444
#define ID_IVC_RECMODULE_HANDNUM     6445
#define ID_IVC_RECMODULE_MATRIX      6446
#define ID_IVC_RECMODULE_VARIGLYPH_A 6447
#define ID_IVC_RECMODULE_OTHER_A     6448
#define ID_IVC_RECMODULE_VARIGLYPH_B 6449
#define ID_IVC_RECMODULE_VARIGLYPH_C 6450
#define ID_IVC_RECMODULE_VARIGLYPH_D 6451
#define ID_IVC_RECMODULE_VARIGLYPH_E 6452
#define ID_IVC_RECMODULE_OMR         6453
#define ID_IVC_RECMODULE_HANDPRINT   6454
#define ID_IVC_RECMODULE_OTHER_B     6455

// Tables.
#define ID_IVC_TABLE_SET      6460
#define ID_IVC_TABLE_DEL      6461
#define ID_IVC_TABLE_INS_ROW  6462
#define ID_IVC_TABLE_INS_COL  6463
#define ID_IVC_TABLE_MOVELINE 6464

// Changes at once or later, tool bars.
#define ID_IVC_PROCESS_CMDS   6470
#define ID_IVC_COLLECT_CMDS   6471
#define ID_IVC_TOGGLE_TOOLBAR 6472

// Rotating.
#define ID_IVC_ROTATE_RIGHT      6480
#define ID_IVC_ROTATE_DOWN       6481
#define ID_IVC_ROTATE_LEFT       6482
#define ID_IVC_FLIP              6483
#define ID_IVC_ROTATE_RIGHT_FLIP 6484
#define ID_IVC_ROTATE_DOWN_FLIP  6485
#define ID_IVC_ROTATE_LEFT_FLIP  6486

// Going to a page.
#define ID_IVC_GOTO_FIRST_PAGE 6490
#define ID_IVC_GOTO_LAST_PAGE  6491
#define ID_IVC_GOTO_PREV_PAGE  6492
#define ID_IVC_GOTO_NEXT_PAGE  6493

// Image, zoom steps, printing.
#define ID_IVC_PREPROCESS      6500
#define ID_IVC_ZOOMIN          6501
#define ID_IVC_ZOOMOUT         6502
#define ID_IVC_TOGGLE_OVERVIEW 6503
#define ID_IVC_PRINT           6504
#define ID_IVC_PRINT_RANGE     6505

// Kind of a zone.
#define ID_IVC_ZONE_CHG_PROCESS           6510
#define ID_IVC_ZONE_CHG_IGNORE            6511
#define ID_IVC_ZONE_CHG_TEXT              6512
#define ID_IVC_ZONE_CHG_HORIZONTALTEXT    6513
#define ID_IVC_ZONE_CHG_VERTICALTEXT      6514
#define ID_IVC_ZONE_CHG_TABLE             6515
#define ID_IVC_ZONE_CHG_GRAPHICS          6516
#define ID_IVC_ZONE_CHG_FORM              6517
#define ID_IVC_ZONE_CHG_LEFTVERTICALTEXT  6518
#define ID_IVC_ZONE_CHG_RIGHTVERTICALTEXT 6519

// Content of a zone.
#define ID_IVC_ZONE_FILTER_DEFAULT       6530
#define ID_IVC_ZONE_FILTER_DIGIT         6531
#define ID_IVC_ZONE_FILTER_UPPERCASE     6532
#define ID_IVC_ZONE_FILTER_LOWERCASE     6533
#define ID_IVC_ZONE_FILTER_PUNCTUATION   6534
#define ID_IVC_ZONE_FILTER_MISCELLANEOUS 6535
#define ID_IVC_ZONE_FILTER_PLUS          6536
#define ID_IVC_ZONE_FILTER_ALL           6537
#define ID_IVC_ZONE_FILTER_APHANUM       6538
#define ID_IVC_ZONE_FILTER_NUM           6539

// Grid and border of a table.
#define ID_IVC_TABLE_GRID_NONE     6550
#define ID_IVC_TABLE_GRID_SINGLE   6551
#define ID_IVC_TABLE_GRID_DOUBLE   6552
#define ID_IVC_TABLE_BORDER_NONE   6560
#define ID_IVC_TABLE_BORDER_SINGLE 6561
#define ID_IVC_TABLE_BORDER_DOUBLE 6562

// Zoom.
#define ID_IVC_ZOOM_25    6570
#define ID_IVC_ZOOM_50    6571
#define ID_IVC_ZOOM_75    6572
#define ID_IVC_ZOOM_100   6573
#define ID_IVC_FIT_HORZ   6574
#define ID_IVC_FIT_VERT   6575
#define ID_IVC_FIT_WINDOW 6576

// Zones, undo.
#define ID_IVC_ZONE_REMOVE     6580
#define ID_IVC_ZONE_REMOVE_ALL 6581
#define ID_IVC_ZONE_SELECT_ALL 6582
#define ID_IVC_UNDO            6583
#define ID_IVC_REDO            6584

// Groups: their names on tool bars and menus.
#define ID_IVC_GRP_MAIN         6590
#define ID_IVC_GRP_ZOOM         6591
#define ID_IVC_GRP_DRW          6592
#define ID_IVC_GRP_FILLMETH     6593
#define ID_IVC_GRP_CONTENT      6594
#define ID_IVC_GRP_ROTATE       6595
#define ID_IVC_GRP_GOTO         6596
#define ID_IVC_GRP_CHG          6597
#define ID_IVC_GRP_TABLE        6598
#define ID_IVC_GRP_TABLE_GRID   6599
#define ID_IVC_GRP_TABLE_BORDER 6600
#define ID_IVC_GRP_UNDOREDO     6601
#define ID_IVC_GRP_RECMODULE    6602

// Work on a page in a workflow.
#define ID_IVC_PAGE_READY     6685
#define ID_IVC_DOCUMENT_READY 6686

#define ID_IVC_GRP_FIRST ID_IVC_GRP_MAIN
#define ID_IVC_GRP_LAST  ID_IVC_GRP_RECMODULE
#define IDS_IVC_TOOLBARS 6603 // the menu that shows and hides tool bars

#define IDR_IVC_CONTEXTMENU 7930 // texts of all commands that a context menu may hold

#define ID_IVC_IMAGE 7810 // the image itself, for help

// Message boxes of the view, title of the overview.
#define IDS_IVC_CAPTION          7801
#define IDS_IVC_ROTATE_WITH_TEXT 7802
#define IDS_IVC_ZONE_REFUSED     7803
#define IDS_IVC_PREPROCESS_AGAIN 7804
#define IDS_IVC_RECOGNIZE_AGAIN  7805
#define IDS_IVC_OVERVIEW         7811

// What can be undone; each is followed by the text for redoing it.
#define IDS_IVC_UNDO_CREATE     7905
#define IDS_IVC_UNDO_DELETE     7907
#define IDS_IVC_UNDO_SHAPE      7909
#define IDS_IVC_UNDO_LINES      7911
#define IDS_IVC_UNDO_TYPE       7913
#define IDS_IVC_UNDO_CONTENT    7915
#define IDS_IVC_UNDO_FILLING    7917
#define IDS_IVC_UNDO_MODULE     7919
#define IDS_IVC_UNDO_ORDER      7921
#define IDS_IVC_UNDO_GRID       7923
#define IDS_IVC_UNDO_BORDER     7925
#define IDS_IVC_UNDO_BACKGROUND 7927
#define IDS_IVC_UNDO_PICTURE    7929
#define IDS_IVC_UNDO_OTHER      7931

// Icons of the zones on the image.
#define IDB_IVC_ZONE_TEXT          8801
#define IDB_IVC_ZONE_PICTURE       8802
#define IDB_IVC_ZONE_TABLE         8803
#define IDB_IVC_ZONE_AUTO          8804
#define IDB_IVC_ZONE_IGNORE        8805
#define IDB_IVC_ZONE_FORM          8806
#define IDB_IVC_ZONE_LOCKEDTABLE   8807
#define IDB_IVC_ZONE_LEFTVERTICAL  8808
#define IDB_IVC_ZONE_RIGHTVERTICAL 8809
#define IDB_IVC_ZONE_VERTICAL      8810

// What the pointer looks like: work on the lines of a table, where there is no room for a new one, …
#define IDC_IVC_MOVE_ROWLINE      7813
#define IDC_IVC_MOVE_COLUMNLINE   7814
#define IDC_IVC_DELETE_ROWLINE    7815
#define IDC_IVC_DELETE_COLUMNLINE 7816
#define IDC_IVC_CLEAR_LINES       7817
#define IDC_IVC_FIND_LINES        7818
#define IDC_IVC_ADD_ROWLINE       7819
#define IDC_IVC_ADD_COLUMNLINE    7820
#define IDC_IVC_NO_ROWLINE        7821
#define IDC_IVC_NO_COLUMNLINE     7822
#define IDC_IVC_NO_LINE           7900
// … panning, drawing zones of each kind, …
#define IDC_IVC_PAN           7901
#define IDC_IVC_DRAW_GRAPHICS 7902
#define IDC_IVC_DRAW_TABLE    7903
#define IDC_IVC_DRAW_FORM     7904
#define IDC_IVC_DRAW_TEXT     7905
#define IDC_IVC_DRAW_PROCESS  7906
#define IDC_IVC_DRAW_IGNORE   7907
#define IDC_IVC_OUTSIDE       7913
// … and progress: a fifth, two fifths and so on.
#define IDC_IVC_PROGRESS_FIRST 7908
#define IDC_IVC_PROGRESS_LAST  7912

// The property pages. Their own texts; those on arranging commands are in frame/control/ResourceIds.h.
#define IDS_IVC_HELP_FILE    345
#define IDS_IVC_PAGE_ABOUT   346
#define IDS_IVC_PAGE_COLOR   455
#define IDS_IVC_PAGE_GENERAL 456

#define IDD_IVC_COLOR       450
#define IDC_IVC_COLOR_FIRST 7940 // the background, then the kinds of zones
#define IDC_IVC_COLOR_LAST  7949

#define IDD_IVC_GENERAL       451
#define IDC_IVC_FIT_VERT      7952
#define IDC_IVC_FIT_HORZ      7953
#define IDC_IVC_FIT_WINDOW    7954
#define IDC_IVC_ZOOM          7955
#define IDC_IVC_PERCENT       7956
#define IDC_IVC_ZONES         7957
#define IDC_IVC_RECOMMENDED   7958
#define IDC_IVC_CREATING      7959
#define IDC_IVC_CHANGE        7960
#define IDC_IVC_CUSTOMDRAWING 7961
#define IDC_IVC_ARROWS        7962
#define IDC_IVC_BORDER        7963
#define IDC_IVC_PRINTDIALOG   7964
#define IDC_IVC_OVERVIEW      7965
#define IDC_IVC_PROGRESS      7966
