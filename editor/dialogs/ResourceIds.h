// Ids of the formatting dialogs, their controls, texts and pictures, for the code and for the resource
// scripts.
#pragma once

// Messages and texts that several dialogs share.
#define IDS_MSG_NOT_A_LENGTH    28270
// HLERefuseField fills this text through AfxFormatString2: the lower limit goes in for %1 and the
// upper one for %2.
#define IDS_MSG_OUT_OF_RANGE    28271
#define IDS_MSG_NOT_A_NUMBER    28272
#define IDS_MSG_NUMBER_RANGE    28273
#define IDS_MSG_FONT_STYLE      28274
// Shown by the tabs dialog without limits, so a %1 or %2 in this text would come out empty.
#define IDS_MSG_TAB_POSITION    28275
#define IDS_MSG_START_NUMBER    28276
// This id and the next lie in the number ranges of other groups: 28165 comes straight after the
// last font text, 28164, and 28127 straight after IDS_PARA_FIRST_HANGING. Neither number is free
// for a new text there.
#define IDS_MSG_UNKNOWN_FONT    28165
#define IDS_MSG_INDENTS_TOO_BIG 28127
// Takes the number after IDS_FILEDLG_ALL_FILES, 28363, so the file dialog's texts cannot simply be
// numbered on.
#define IDS_SHEET_CANCEL        28364

// Font.
#define IDD_HLE_FONT              28139
#define IDC_FONT_FACE             28140
#define IDC_FONT_STYLE            28141
#define IDC_FONT_SIZE             28142
#define IDC_FONT_UNDERLINE        28143
#define IDC_FONT_COLOR            28144
#define IDC_FONT_BACKGROUND       28145
#define IDC_FONT_SPACING_KIND     28146
#define IDC_FONT_SPACING          28147
#define IDC_FONT_SPACING_SPIN     28148
#define IDC_FONT_STRIKEOUT        28149
#define IDC_FONT_SUPERSCRIPT      28150
#define IDC_FONT_SUBSCRIPT        28151
#define IDC_FONT_SMALLCAPS        28152
#define IDC_FONT_PREVIEW          28153
#define IDC_FONT_SCALE            28154
#define IDS_FONT_REGULAR          28155
#define IDS_FONT_BOLD             28156
#define IDS_FONT_ITALIC           28157
#define IDS_FONT_BOLDITALIC       28158
#define IDS_FONT_UNDERLINE_NONE   28159
#define IDS_FONT_UNDERLINE_SINGLE 28160
#define IDS_FONT_UNDERLINE_DOUBLE 28161
#define IDS_FONT_SPACING_NORMAL   28162
#define IDS_FONT_EXPANDED         28163
#define IDS_FONT_CONDENSED        28164
#define IDB_FONT_KINDS            27563

// Paragraph. Each length is followed by its spin button.
#define IDD_HLE_PARAGRAPH      28100
#define IDC_PARA_ALIGNMENT     28101
// Adding 1 to the id of a length gives its spin button, as 28107 + 1 = 28108 for IDC_PARA_FIRST.
// IDC_PARA_FIRST_KIND and IDC_PARA_LINE_RULE stand between the pairs and have no such partner.
#define IDC_PARA_LEFT          28102
#define IDC_PARA_LEFT_SPIN     28103
#define IDC_PARA_RIGHT         28104
#define IDC_PARA_RIGHT_SPIN    28105
#define IDC_PARA_FIRST_KIND    28106
#define IDC_PARA_FIRST         28107
#define IDC_PARA_FIRST_SPIN    28108
#define IDC_PARA_BEFORE        28109
#define IDC_PARA_BEFORE_SPIN   28110
#define IDC_PARA_AFTER         28111
#define IDC_PARA_AFTER_SPIN    28112
#define IDC_PARA_LINE_RULE     28113
#define IDC_PARA_LINE          28114
#define IDC_PARA_LINE_SPIN     28115
#define IDC_PARA_BULLETED      28116
#define IDC_PARA_LIST_LABEL    28118
#define IDC_PARA_TABS          28119
#define IDS_PARA_LEFT          28120
#define IDS_PARA_CENTERED      28121
#define IDS_PARA_RIGHT         28122
#define IDS_PARA_JUSTIFIED     28123
#define IDS_PARA_FIRST_NONE    28124
#define IDS_PARA_FIRST_INDENT  28125
#define IDS_PARA_FIRST_HANGING 28126
// The texts go on at 28130 and not at 28127, which is IDS_MSG_INDENTS_TOO_BIG.
#define IDS_PARA_SINGLE        28130
#define IDS_PARA_ONEANDAHALF   28131
#define IDS_PARA_DOUBLE        28132
#define IDS_PARA_ATLEAST       28133
#define IDS_PARA_EXACTLY       28134
#define IDS_PARA_MULTIPLE      28135

// Tabs.
#define IDD_HLE_TABS       28250
#define IDC_TABS_POSITION  28251
// From here to IDC_TABS_LINE the numbers are part of the logic. The tabs dialog handles 28252 to
// 28259 as one range of clicks, and the offset from IDC_TABS_LEFT is an index into its table of
// alignments: 28254 - 28252 = 2 is the right-aligned stop. A button added or moved here needs the
// same change in that table.
#define IDC_TABS_LEFT      28252
#define IDC_TABS_CENTER    28253
#define IDC_TABS_RIGHT     28254
#define IDC_TABS_DECIMAL   28255
// Splits the range: ids below it set the alignment, and from here on the offset is the leader
// value itself, so IDC_TABS_DOTS gives 28257 - 28256 = 1.
#define IDC_TABS_NO_LEADER 28256
#define IDC_TABS_DOTS      28257
#define IDC_TABS_DASHES    28258
#define IDC_TABS_LINE      28259
#define IDC_TABS_SET       28260
#define IDC_TABS_CLEAR     28261
#define IDC_TABS_CLEAR_ALL 28262

// Borders and shading. Sides and presets are numbered on from the first.
#define IDS_BORDERS_CAPTION       28281
#define IDD_HLE_BORDERS           28282
#define IDD_HLE_SHADING           28283
#define IDD_HLE_SHADOW            28284
#define IDC_BORDER_STYLE          28285
#define IDC_BORDER_COLOR          28286
#define IDC_BORDER_WIDTH          28287
#define IDC_BORDER_SCOPE          28288
#define IDC_BORDER_PREVIEW        28289
// There are six sides, 28290 to 28295. Their pictures, numbered on from 28300, end at 28305 and so
// stay clear of the presets' pictures from 28310.
#define IDC_BORDER_SIDE_FIRST     28290
#define IDC_BORDER_SIDE_LAST      28295
#define IDB_BORDER_SIDE_FIRST     28300
#define IDB_BORDER_PRESET_FIRST   28310
// There are four presets, 28315 to 28318, so their pictures take 28310 to 28313.
#define IDC_BORDER_PRESET_FIRST   28315
#define IDC_BORDER_PRESET_LAST    28318
// Has the same number as the first preset's button, which does no harm because strings and
// controls are looked up separately. The fourth name is 28318, still below IDS_SCOPE_FRAME.
#define IDS_BORDER_PRESET_FIRST   28315
#define IDS_SCOPE_FRAME           28320
#define IDS_SCOPE_CELLS           28321
#define IDS_SCOPE_TABLE           28322
#define IDC_BORDER_ROUNDED        28325
#define IDC_BORDER_RADIUS         28326
#define IDC_BORDER_RADIUS_SPIN    28327
#define IDC_BORDER_STYLE_LABEL    28330
#define IDC_BORDER_COLOR_LABEL    28331
#define IDC_BORDER_WIDTH_LABEL    28332
#define IDC_BORDER_SCOPE_LABEL    28334
#define IDC_SHADING_NAME          28335
#define IDC_SHADING_GRID          28336
#define IDC_SHADING_MORE          28337
#define IDC_SHADING_PATTERN_LABEL 28338
#define IDC_SHADING_PATTERN       28339
#define IDC_SHADING_COLOR_LABEL   28340
#define IDC_SHADING_COLOR         28341
#define IDC_SHADOW_CORNER         28342
#define IDC_SHADOW_DISTANCE       28343
#define IDC_SHADOW_DISTANCE_SPIN  28344

// Rule line.
#define IDD_HLE_LINE   25870
#define IDC_RULE_STYLE 25871
#define IDC_RULE_COLOR 25872
#define IDC_RULE_WIDTH 25873

// Drop cap. Buttons, pictures and labels of the three positions are numbered on from the first.
#define IDD_HLE_DROPCAP            27846
// For each position the same offset leads to the picture, the button and the label: the second one
// has 27847 + 1 = 27848, 27856 + 1 = 27857 and 27862 + 1 = 27863. The three runs therefore have to
// keep the same order.
#define IDB_DROPCAP_FIRST          27847
#define IDC_DROPCAP_LINES          27850
#define IDC_DROPCAP_DISTANCE       27851
#define IDC_DROPCAP_LINES_SPIN     27852
#define IDC_DROPCAP_DISTANCE_SPIN  27853
#define IDC_DROPCAP_LETTERS        27854
#define IDC_DROPCAP_LETTERS_SPIN   27855
// The run ends at IDC_DROPCAP_LAST, 27858, with IDC_DROPCAP_LETTERS_LABEL right behind it, so a
// fourth position would need new numbers.
#define IDC_DROPCAP_FIRST          27856
#define IDC_DROPCAP_LAST           27858
#define IDC_DROPCAP_LETTERS_LABEL  27859
#define IDC_DROPCAP_LINES_LABEL    27860
#define IDC_DROPCAP_DISTANCE_LABEL 27861
#define IDC_DROPCAP_NAME_FIRST     27862

// Find, replace and mark text.
#define IDS_FIND_CAPTION      27830
#define IDD_HLE_FIND          27817
#define IDD_HLE_REPLACE       27826
#define IDD_HLE_MARK          26360
#define IDC_FIND_NEXT         27818
#define IDC_FIND_TEXT         27819
#define IDC_FIND_DIRECTION    27820
#define IDC_FIND_MATCHCASE    27821
#define IDC_FIND_WHOLEWORD    27822
#define IDC_FIND_SIMILAR      27823
#define IDC_FIND_REPLACE      27827
#define IDC_FIND_REPLACEALL   27828
#define IDC_FIND_REPLACEMENT  27829
#define IDC_FIND_SEPARATOR    25885
#define IDC_FIND_HIGHLIGHT    26354
#define IDC_FIND_STRIKEOUT    26355
#define IDC_FIND_MARKREDACT   26356
#define IDC_FIND_REDACT       26357
#define IDC_FIND_REDACTMARKED 26358
#define IDC_FIND_MARKPAGES    26361
#define IDS_FIND_DOWN         27833
#define IDS_FIND_UP           27834
#define IDS_FIND_ALL          27835

// Bullets and numbering. The names of the bullets take 27921 to 27936.
#define IDS_BULNUM_CAPTION    28366
#define IDD_HLE_BULLETS       28367
#define IDD_HLE_NUMBERING     28368
#define IDS_BULNUM_NONE       28369
// Eight slots, 28370 to 28377; the offset from the first is the index of the slot, 0 to 7.
#define IDC_BULNUM_SLOT_FIRST 28370
#define IDC_BULNUM_SLOT_LAST  28377
#define IDC_BULNUM_CUSTOMIZE  28378
#define IDC_BULNUM_RESTART    28379
#define IDC_BULNUM_CONTINUE   28380
#define IDC_BULNUM_RESET      28381
// Shares 28381 with the button above: one is a string and the other a control, so both can be used
// side by side.
#define IDS_BULNUM_RESET      28381
#define IDS_BULNUM_ASK_RESET  28382
#define IDS_BULNUM_CLOSE      28383
// Follows directly on the sixteen names of bullets, which end at 27936. A seventeenth name would
// collide with it.
#define IDS_BULNUM_NUMBERED   27937

// Customising a slot. The three positions and their spin buttons are numbered on from the first.
#define IDD_HLE_CUSTOM_BULLET 28385
#define IDC_BULLET_LIST       28386
// Three positions with a spin button each take six ids, 28387 to 28392, which leaves 28393 for the
// preview. None of the six may be given to another control of this dialog.
#define IDC_BULLET_POSITIONS  28387
#define IDC_BULLET_PREVIEW    28393
#define IDD_HLE_CUSTOM_NUMBER 28395
#define IDC_NUMBER_FORMAT     28396
#define IDC_NUMBER_KIND       28397
#define IDC_NUMBER_START      28398
#define IDC_NUMBER_START_SPIN 28399
// The six ids here are 28400 to 28405, up to the preview at 28406.
#define IDC_NUMBER_POSITIONS  28400
#define IDC_NUMBER_PREVIEW    28406

// Styles.
#define IDD_HLE_STYLES           28340
// The numbers 28341 to 28343 also belong to controls of the shading and shadow pages. That works
// because a control id has to be unique only within its own dialog.
#define IDC_STYLES_LIST          28341
#define IDC_STYLES_NEW           28342
#define IDC_STYLES_MODIFY        28343
#define IDC_STYLES_DESCRIPTION   28345
#define IDS_STYLES_CLOSE         28347
#define IDS_STYLES_CHOOSER       28349
#define IDD_HLE_NEWSTYLE         28417
#define IDC_NEWSTYLE_FORMAT      28418
#define IDC_NEWSTYLE_NAME        28419
#define IDC_NEWSTYLE_KIND        28420
#define IDC_NEWSTYLE_KIND_LABEL  28421
#define IDC_NEWSTYLE_DESCRIPTION 28422
#define IDS_NEWSTYLE_MODIFY      28423
#define IDS_NEWSTYLE_NEW_CHAR    28424
#define IDS_NEWSTYLE_MODIFY_CHAR 28425
#define IDS_NEWSTYLE_PARAGRAPH   28426
#define IDS_NEWSTYLE_CHARACTER   28427
#define IDS_NEWSTYLE_TAKEN       28428
#define IDS_NEWSTYLE_BAD_NAME    28429
#define IDS_NORMAL_PARA_STYLE    28430
#define IDS_DEFAULT_CHAR_STYLE   28431
#define IDR_NEWSTYLE_FORMAT      28435

// The description of a character style.
#define IDS_CHARDESC_FONT             28436
#define IDS_CHARDESC_NO_UNDERLINE     28437
#define IDS_CHARDESC_UNDERLINE        28438
#define IDS_CHARDESC_DOUBLE_UNDERLINE 28439
#define IDS_CHARDESC_NO_STRIKEOUT     28440
#define IDS_CHARDESC_STRIKEOUT        28441
#define IDS_CHARDESC_BASELINE         28442
#define IDS_CHARDESC_SUPERSCRIPT      28443
#define IDS_CHARDESC_SUBSCRIPT        28444
#define IDS_CHARDESC_COLOR            28445
#define IDS_CHARDESC_SMALLCAPS        28446
#define IDS_CHARDESC_BACKGROUND       28447

// Outline. The names of the kinds of nodes are numbered on from the first.
#define IDD_HLE_OUTLINE        27875
#define IDC_OUTLINE_TREE       27876
#define IDB_OUTLINE_KINDS      27877
#define IDC_OUTLINE_HINT       27878
#define IDC_OUTLINE_KEYS       27879
#define IDI_OUTLINE_DIALOG     25868
// The names count up from 25850, so the string ids that follow have to stay free for as many kinds
// as there are.
#define IDS_OUTLINE_KIND_FIRST 25850

// Hyperlink.
#define IDD_HLE_HYPERLINK     27880
#define IDC_LINK_TEXT         27881
#define IDC_LINK_ADDRESS      27882
#define IDC_LINK_FILE         27883
#define IDC_LINK_WEB          27884
#define IDC_LINK_REMOVE       27885
#define IDS_LINK_INSERT       27886
#define IDS_LINK_FILE_TITLE   27887
#define IDS_FILEDLG_FOLDER    28360
#define IDS_FILEDLG_NAME      28361
#define IDS_FILEDLG_TYPE      28362
#define IDS_FILEDLG_ALL_FILES 28363
// Stands apart from the other texts of the file dialog, because 28364 is taken by
// IDS_SHEET_CANCEL.
#define IDS_FILEDLG_OK        28816

// Language. The ids of the languages' names are in LanguageNames.cpp.
#define IDD_HLE_LANGUAGE  27685
// The names that fill this list are strings from 27689 to 27810, with a few gaps, and 27405 for
// language 113. New texts have to keep out of these numbers.
#define IDC_LANGUAGE_LIST 27686
