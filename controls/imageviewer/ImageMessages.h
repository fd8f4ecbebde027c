// What the image view and the control around it tell each other by window messages. The view sends all of
// them to its own window, where the control looks at them first.
#pragma once

#include "platform/core/Text.h"
#include "platform/user/Message.h"
#include "platform/widgets/CustomDraw.h"

// Requests. Pages are meant by their index, the 0-based position in the document.
inline constexpr UINT WM_IVC_ISWORKFLOWINACTIVE = 0x806E; // not 0: no workflow runs
inline constexpr UINT WM_IVC_ISPAGEINZONING = 0x806F; // wParam: page; not 0: the workflow waits for its zones
inline constexpr UINT WM_IVC_EXECUTERECOGNIZE = 0x8070;  // wParam: page; 0: done
inline constexpr UINT WM_IVC_EXECUTEPREPROCESS = 0x8071; // wParam: page
inline constexpr UINT WM_IVC_SETHELP = 0x8072;       // wParam: whether it is context help, lParam: help id
inline constexpr UINT WM_IVC_TEMPLATEADDED = 0x8073; // wParam: name of a new template for preprocessing
inline constexpr UINT WM_IVC_EXECUTEEXPORT = 0x8074; // wParam: CExportRequest*; 0: the file is written
inline constexpr UINT WM_IVC_ENTERMODAL = 0x8075;    // not 0 forbids the box
inline constexpr UINT WM_IVC_LEAVEMODAL = 0x8076;

struct CExportRequest {
    CString strConverter;
    CString strFile;
    LONG nFormatLevel; // 2 with formats, 1 without
    LONG nPage;
};

// Notifications about zones, sent as WM_NOTIFY.
inline constexpr UINT REORDERFINISHED = 0x8064;
inline constexpr UINT ACTIVEZONECHANGED = 0x8065;
inline constexpr UINT ZONECHANGING = 0x806C;
inline constexpr UINT ZONECHANGED = 0x806D; // the value says what has changed: HM::ZC_…

struct NMIVCZONE {
    NMHDR hdr;
    LONG nPosition; // of the zone among those of the page; -1: no certain one
    LONG nValue;
};

// Sent before and after the page and each of its zones is drawn (NM_CUSTOMDRAW). The device context is the
// page's back buffer, in pixels of the scaled image. A result other than 0 in a pre-paint stage keeps the
// view from drawing that item.
struct NMIVCCUSTOMDRAW {
    NMCUSTOMDRAW nmcd; // a zone: its position, and its state 0 plain, 1 selected, 2 active
    LONG nRects;       // what the zone is made of
    const RECT* pRects;
};

// The document's events come as WM_APP + 200 and onwards, in the order of the view's event table. The
// following have fixed numbers.
enum : UINT {
    WM_IVC_MANUALZONE = WM_APP + 224, // nobody handles it
    WM_IVC_TECDRAWRECT,
    WM_IVC_TECDRAWPOS,
};
