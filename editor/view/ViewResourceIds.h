// The ids of the editing view's menus, texts and dialog. Commands are in CommandIds.h.
#pragma once

// The parts of the context menu; each holds its items in its first popup.
#define IDR_HLE_MENU_LINK_INSERT 28488
#define IDR_HLE_MENU_LINK        28489
#define IDR_HLE_MENU_GENERAL     28490
#define IDR_HLE_MENU_SELECTION   28491
#define IDR_HLE_MENU_CELLS       28492
#define IDR_HLE_MENU_TABLE       28493
#define IDR_HLE_MENU_PICTURE     28494
#define IDR_HLE_MENU_SELECTALL   28496
#define IDR_HLE_MENU_SUGGESTIONS 28497
#define IDR_HLE_MENU_CLIPBOARD   28498
#define IDR_HLE_MENU_MARKING     26362
#define IDR_HLE_MENU_ZONES       26345
#define IDR_HLE_MENU_REORDER     25809
#define IDR_HLE_MENU_TABORDER    26046

// The label of a step is the string at the base plus the engine's command.
#define IDS_HLE_UNDO_BASE 28497
#define IDS_HLE_UNDO      28571
#define IDS_HLE_REDO_BASE 28577
#define IDS_HLE_REDO      28651

#define IDS_HLE_LINECOL_FORMAT   28058
#define IDS_HLE_NO_PICTURE_MARKS 27845

// What the engine shows and reports.
#define IDS_HLE_UNRECOGNISED 25883
#define IDS_HLE_PICTURE      25884
#define IDS_HLE_ERROR_FIRST  26195

// Searching.
#define IDS_HLE_FIND_ATEND    27839
#define IDS_HLE_FIND_ATSTART  27840
#define IDS_HLE_FIND_FINISHED 27841
#define IDS_HLE_FIND_NOTHING  27842
#define IDS_HLE_FIND_REPLACED 27843
#define IDS_HLE_PAGES_LEFTOUT 27844

// The speech settings.
#define IDD_TTS_SETTINGS        25710
#define IDC_TTS_VOICE           25711
#define IDC_TTS_RATE            25712
#define IDC_TTS_VOLUME          25713
#define IDC_TTS_RATE_MIN        25714
#define IDC_TTS_RATE_MIN_TWIN   25715
#define IDC_TTS_RATE_MAX        25716
#define IDC_TTS_RATE_MAX_TWIN   25717
#define IDC_TTS_VOLUME_MIN      25718
#define IDC_TTS_VOLUME_MIN_TWIN 25719
#define IDC_TTS_VOLUME_MAX      25720
#define IDC_TTS_VOLUME_MAX_TWIN 25721
#define IDC_TTS_RATE_LABEL      25722
#define IDC_TTS_VOLUME_LABEL    25723
#define IDC_TTS_DEFAULTS        25724
#define IDC_TTS_ENGINE          25726
#define IDS_TTS_LANGUAGE_FIRST  25750
#define IDS_TTS_MALE            25760
#define IDS_TTS_FEMALE          25761
