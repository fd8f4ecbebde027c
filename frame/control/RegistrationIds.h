// Ids of the module's own resources. Registration scripts take 100 to 127, tool-box bitmaps 150 to 158.
#pragma once

#define IDR_LUMERIC    100
#define IDR_TVC        101
#define IDR_TVCPROPS   102
#define IDR_WFVC       103
#define IDR_WFVPROPS   104
#define IDR_DMC        105
#define IDR_DMCPROPS   106
#define IDR_IVC        107
#define IDR_IVCPROPS   108
#define IDR_TEC        109
#define IDR_TECPROPS   110
#define IDR_SPC        111
#define IDR_SPCPROPS   112
#define IDR_WFC        113
#define IDR_WFCPROPS   114
#define IDR_CMC        115
#define IDR_CMCPROPS   116
#define IDR_CSC        119
#define IDR_DVC        117
#define IDR_FMC        121
#define IDR_WBC        123
#define IDR_BFF        125
#define IDR_VISUALHELP 127

#define IDB_TVC       150
#define IDB_WFVC      151
#define IDB_DVC       152 // also the workflow bar's
#define IDB_IVC       153
#define IDB_TEC       154
#define IDB_SPC       155
#define IDB_WFC       156
#define IDB_AUXILIARY 157
#define IDB_DMC       158

#define IDS_LANGUAGE_NAME 1 // of the language module, in its own language
