// Ids of the shell view's own texts, dialogs and menus, for the code and for the resource script.
#pragma once

// Choosing the program that edits pictures.
#define IDD_EDITWITH          9810
#define IDC_EDITWITH_LIST     9811
#define IDC_EDITWITH_OTHER    9812
#define IDS_FILTER_ALLFILES   9815
#define IDS_FILTER_PROGRAMS   9816
#define IDS_PICTURE_NOEDITOR  9927
#define IDS_PICTURE_MISMATCH  9928
#define IDS_PICTURE_NOTSAVED  9990
#define IDS_PICTURE_NOTLOADED 9991

#define IDR_TRAINING_MENU 9820

#define IDD_PROGRESS          9935
#define IDC_PROGRESS_BAR      9936
#define IDC_PROGRESS_TEXT     9937
#define IDS_APPLYING_TRAINING 9938

#define IDS_PROOFING_DONE       9864
#define IDS_NOTHING_TO_REDACT   9968
#define IDS_REDACTION_FAILED    9992
#define IDS_DOCFILE_PARTLOST    9999
#define IDS_DOCFILE_NOTOPENED   9993
#define IDS_DOCFILE_NOTSAVED    9994
#define IDS_TRAINING_UNSAVED    9995
#define IDS_DOCFILE_SAVEOTHER   9996
#define IDS_DOCFILE_BADNAME     9997
#define IDS_PRINT_FAILED        9998
#define IDS_NO_PDF_PRINTER      33630
#define IDS_NO_PAGEMINT_PRINTER 33631
