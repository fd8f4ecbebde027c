// Window messages and clipboard formats that are registered by name, before the first control is created.
#pragma once

#include "platform/core/Types.h"

// "DocumentCDChange" of the document, posted to the control whose class is named.
extern UINT MSG_TVC_DOCUMENTCDCHANGE;
extern UINT MSG_DMC_DOCUMENTCDCHANGE;
extern UINT MSG_WFVC_DOCUMENTCDCHANGE;
extern UINT MSG_TEC_DOCUMENTCDCHANGE;
extern UINT MSG_IVC_DOCUMENTCDCHANGE;

// Proofreading dialog and text editor shell.
extern UINT MSG_FINDFIRST;
extern UINT MSG_ISPROOFDLG;
extern UINT HLE_SHOWMARKERS;

// Text editor shell and control.
extern UINT MSG_UPDATECMDUI;
extern UINT MSG_EXECPROOFING;
extern UINT MSG_EXECREDACTING;
extern UINT MSG_TRNFILECHANGE;
extern UINT MSG_USERDICTREQUIRED;
extern UINT MSG_ISADDTOUSERDICTENABLED;
extern UINT QUORVAL_CHECK_PARENTWND_ENABLED;
extern UINT MSG_ON_DESTROY_BAR;
extern UINT MSG_ZOOMCLICKED;

// Text editor view with its layout and form editors.
extern UINT MSG_SHOW_LAYOUTREORDERBAR;
extern UINT MSG_SHOW_FORMTABORDERBAR;
extern UINT MSG_SHOW_ZONEVALIDATIONBAR;
extern UINT HLE_UPDATESTYLELIST;
extern UINT HLE_PRINTERCHANGED;
extern UINT MSG_UNICODECHAR;
extern UINT MSG_DELAYED_UPDATE;

// Around every modal dialog of the editor.
extern UINT MSG_ENTERMODAL;
extern UINT MSG_LEAVEMODAL;

extern UINT CF_RTF; // "Rich Text Format"
extern UINT CF_CSV; // "Csv"
