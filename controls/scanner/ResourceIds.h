// Ids of the scanner control's dialogs, controls and texts, for the code and for the resource script.
#pragma once

// Plain macros, because the resource compiler understands #define but no C++ constants. No number
// occurs twice here, and the names in the table of paper formats take up 4170 to 4231, so a new id
// has to keep clear of those too.
#define IDD_SPC            317
#define IDD_SPC_ADVANCED   4005
#define IDD_SPC_GENERAL    4006
#define IDD_SPC_COMPLETE   4007
#define IDD_SPC_CUSTOMSIZE 4008

#define IDS_SPC_INCH        1000
#define IDS_SPC_CM          1001
#define IDS_SPC_CAPTION     4001
#define IDS_SPC_ADVANCED    4002
#define IDS_SPC_GENERAL     4003
#define IDS_SPC_CENTIMETERS 4275
#define IDS_SPC_INCHES      4276
// Shown when OK refuses a custom size; that dialog then stays open.
#define IDS_SPC_BADSIZE     4293
// The tabbed sheet measures this text to size the button it creates, so a longer translation
// widens the button.
#define IDS_SPC_DEFAULT     4296
#define IDS_SPC_SCANFAILED  4297
// The entries of the lists are numbered in the tables of ScannerSettingsLists.cpp and PaperFormats.cpp.

// The general items.
#define IDC_SPC_MODEL             4020
#define IDC_SPC_DRIVER            4021
#define IDC_SPC_BRIGHTNESS        4022
// Hidden by its own mask bit, and also along with the whole brightness row.
#define IDC_SPC_AUTOBRIGHTNESS    4023
#define IDC_SPC_DEFBRIGHTNESS     4024
#define IDC_SPC_CONTRAST          4025
#define IDC_SPC_DEFCONTRAST       4026
#define IDC_SPC_PAPERSOURCE       4027
#define IDC_SPC_PAPERSIZE         4028
#define IDC_SPC_RESOLUTION        4029
#define IDC_SPC_ORIENTATION       4030
#define IDC_SPC_MODEL_LABEL       4031
#define IDC_SPC_DRIVER_LABEL      4032
// The layout code finds a row by its label. In a window without the label, the row's other
// controls would stay although the host does not want them.
#define IDC_SPC_BRIGHTNESS_LABEL  4033
#define IDC_SPC_CONTRAST_LABEL    4034
#define IDC_SPC_PAPERSOURCE_LABEL 4035
#define IDC_SPC_PAPERSIZE_LABEL   4036
#define IDC_SPC_RESOLUTION_LABEL  4037
#define IDC_SPC_ORIENTATION_LABEL 4038
#define IDC_SPC_PORTRAIT          4039
#define IDC_SPC_LANDSCAPE         4040
// The numbers do not follow the rows: the brightness items are 4022 to 4024, 4033 and 4041. Code
// must therefore list ids singly and not loop over a range.
#define IDC_SPC_BRIGHTNESS_EDIT   4041
#define IDC_SPC_CONTRAST_EDIT     4042
#define IDC_SPC_ADF               4043
#define IDC_SPC_ADF_LABEL         4044

// The advanced items.
#define IDC_SPC_DUPLEX          4050
#define IDC_SPC_STARTMODE       4051
#define IDC_SPC_COLORMODE       4052
#define IDC_SPC_DROPOUT         4053
#define IDC_SPC_TESTSCAN        4054
#define IDC_SPC_PREVIEW         4055
#define IDC_SPC_DUPLEX_LABEL    4056
#define IDC_SPC_STARTMODE_LABEL 4057
#define IDC_SPC_COLORMODE_LABEL 4058
#define IDC_SPC_DROPOUT_LABEL   4059
// Ends the left column when rows close up, so the controls that are to move must come before it in
// the child order.
#define IDC_SPC_PREVIEW_LABEL   4060
// Shares the row of the start mode and disappears with it.
#define IDC_SPC_KEEPUI          4061
#define IDC_SPC_LEFT_LABEL      4062
#define IDC_SPC_LEFT            4063
#define IDC_SPC_RIGHT_LABEL     4064
#define IDC_SPC_RIGHT           4065
#define IDC_SPC_TOP_LABEL       4066
#define IDC_SPC_TOP             4067
#define IDC_SPC_BOTTOM_LABEL    4068
#define IDC_SPC_BOTTOM          4069
#define IDC_SPC_MARGINS_LABEL   4294

// The single dialog's own.
#define IDC_SPC_APPLY            4240
// Its left edge also serves as the right and bottom margin of the single dialog.
#define IDC_SPC_GENERAL_HEADING  4241
#define IDC_SPC_ADVANCED_RULE    4242
#define IDC_SPC_GENERAL_RULE     4243
// Moves up when the ADF row above it is hidden, and the advanced rows below follow.
#define IDC_SPC_ADVANCED_HEADING 4244
// Ends the left column as IDC_SPC_PREVIEW_LABEL does; the column's height is measured up to this
// control.
#define IDC_SPC_AREA_FRAME       4245
// Used twice: for a button of the single dialog, and for the one that the tabbed sheet creates at
// run time.
#define IDC_SPC_DEFAULT          4295

// The custom paper size.
#define IDC_SPC_WIDTH  4290
#define IDC_SPC_HEIGHT 4291
// A new selection here rewrites the texts of both length fields.
#define IDC_SPC_UNIT   4292

// The property page.
#define IDD_SPCPROPS           338
#define IDS_SPCPROPS_TITLE     339
#define IDS_SPCPROPS_HELPFILE  340
#define IDS_SPCPROPS_DOCSTRING 341
#define IDC_SPCPROPS_ITEMS     4250
#define IDC_SPCPROPS_TABBED    4251
#define IDC_SPCPROPS_UNIT      4252
#define IDS_SPC_BRIGHTNESS     4261
#define IDS_SPC_AUTOBRIGHTNESS 4262
#define IDS_SPC_CONTRAST       4263
#define IDS_SPC_PAPERSIZE      4264
#define IDS_SPC_PAPERSOURCE    4265
#define IDS_SPC_RESOLUTION     4266
#define IDS_SPC_ORIENTATION    4267
#define IDS_SPC_DUPLEXMODE     4268
#define IDS_SPC_UIMODE         4269
#define IDS_SPC_COLORMODE      4270
#define IDS_SPC_DROPOUTCOLOR   4271
#define IDS_SPC_SCANAREA       4272
#define IDS_SPC_ADF            4273
