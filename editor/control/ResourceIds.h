// Texts and dialogs of the text editor control. Check boxes and radio buttons that stand for a command have
// that command's id.
#pragma once

#include "editor/view/CommandIds.h"

#define IDS_TEC_NAME          9000
#define IDS_TEC_PAGE_GENERAL  9001
#define IDS_TEC_PAGE_PROOFING 9002
#define IDS_TEC_PAGE_COLOR    9003

#define IDD_TEC_GENERAL      9100
#define IDC_TEC_ZOOM         9102
#define IDC_TEC_ZOOM_PERCENT 9103
#define IDC_TEC_BORDER       9104
#define IDC_TEC_PRINTDIALOG  9105
#define IDC_TEC_READONLY     9106

#define IDD_TEC_PROOFING         9115
// These four follow the order of proofKindBits.
#define IDC_TEC_STOP_SUSPECTWORD 9117
#define IDC_TEC_STOP_NONDICTWORD 9118
#define IDC_TEC_STOP_REJECTCHAR  9119
#define IDC_TEC_STOP_SUSPECTCHAR 9120
#define IDC_TEC_SKILLGRAFT       9121
#define IDC_TEC_NONDICTMARKING   9122
#define IDC_TEC_THRESHOLD        9123
#define IDC_TEC_THRESHOLD_VALUE  9124
#define IDC_TEC_VERIFIER         9125
// This id and IDC_TEC_MARKERS lie outside the run from 9117 to 9125, so a loop over that run
// misses them.
#define IDC_TEC_ZONEVALIDATION   9226
#define IDC_TEC_MARKERS          28054

#define IDD_TEC_COLOR       9135
// First and last of a range with both ends included: 9137 to 9142 are six ids.
#define IDC_TEC_COLOR_FIRST 9137
#define IDC_TEC_COLOR_LAST  9142

#define IDD_TEC_REDACT          9960
#define IDC_TEC_REDACT_ICON     9962
// CTECRedactDocumentDlg returns this id or the next as its result, so both must differ from each
// other and from IDCANCEL.
#define IDC_TEC_REDACT_COPY     9964
#define IDC_TEC_REDACT_NOCOPY   9966
#define IDS_TEC_REDACT_COPYNAME 9970
#define IDS_TEC_REDACT_FAILED   9971
#define IDS_TEC_REDACT_REMARKS  9972
