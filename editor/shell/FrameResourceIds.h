// Ids of the resources of the editor's frame, its bars and the verifier. The templates of the proof bar and
// of the two bars with scroll bars are under the ids of those bars.
#pragma once

#define IDR_SHELL_ACCELERATORS 9203
#define IDS_CHARMAPBAR_TOGGLE  32637

#define IDB_VIEW_FORMATS 27867 // three, in the order of the commands
#define IDC_HORZ_SCROLL  27870
#define IDC_VERT_SCROLL  27872

#define IDC_PROOFBAR_KIND         9151
#define IDC_PROOFBAR_CHANGETOTEXT 9152
#define IDC_PROOFBAR_CHANGETO     9153
#define IDC_PROOFBAR_FINDNEXT     9154
#define IDC_PROOFBAR_CHANGE       9155
#define IDC_PROOFBAR_CHANGEALL    9156
#define IDC_PROOFBAR_DIVIDER      9157
#define IDC_PROOFBAR_WORD         9158
#define IDS_PROOFBAR_SUSPECTWORD  9165
#define IDS_PROOFBAR_NONDICTWORD  9166
#define IDS_PROOFBAR_REJECTCHAR   9167
#define IDS_PROOFBAR_SUSPECTCHAR  9168
#define IDS_PROOFBAR_NOTCHANGED   9169

#define IDB_VERIFIER_TOOLS    9175
#define IDS_FRAGMENT_NOIMAGE  9904
#define IDC_VERIFIER_ZOOMIN   28906
#define IDC_VERIFIER_ZOOMOUT  28907
#define IDS_VERIFIERBAR_TITLE 28908
#define IDR_VERIFIER_TOOLS    28909
#define IDD_VERIFIERBAR       28940
#define IDC_VERIFIER_DOCKED   28942
#define IDC_VERIFIER_CLOSE    28943
