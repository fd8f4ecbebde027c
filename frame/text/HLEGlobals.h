// What all parts of the text editor share while the library is loaded: screen and locale data, cursors and
// brushes, message boxes with the editor's title, notification callbacks, and a few scope objects.
#pragma once

#include "platform/mfc/Wnd.h"

#include <cstdarg>

class LLEException;

class CHLEGlobalData {
public:
    // Resolution and locale as they are when the library is loaded; later changes are not followed.
    CHLEGlobalData();
    CHLEGlobalData(const CHLEGlobalData&) = delete;
    CHLEGlobalData& operator=(const CHLEGlobalData&) = delete;

    // Sets up all members below `m_bInitialized`. Called once, by the first editor view.
    BOOL Initialize();

    int m_nDpiX, m_nDpiY;
    int m_cxVScroll, m_cyHScroll; // one pixel more than the bars
    BOOL m_bVersion4, m_bNT5;
    CString m_strDecimal = u".";
    BOOL m_bMetric = FALSE;

    BOOL m_bInitialized = FALSE;
    // A cursor that the language module lacks is null.
    HCURSOR m_hTextCursor = nullptr, m_hVerticalTextCursor = nullptr, m_hArrowCursor = nullptr,
            m_hSizeNSCursor = nullptr, m_hSizeWECursor = nullptr, m_hMarkerCursor = nullptr,
            m_hSelectCellCursor = nullptr, m_hPickCursor = nullptr, m_hPickNothingCursor = nullptr,
            m_hRowBorderCursor = nullptr, m_hColumnBorderCursor = nullptr, m_hSelectColumnCursor = nullptr,
            m_hSelectRowCursor = nullptr, m_hDrawFieldCursor = nullptr;
    // For lines that are drawn and erased with PATINVERT, and a pattern of alternating pixels.
    CBrush m_brushVerticalTrack, m_brushHorizontalTrack, m_brushHalftone;
    UINT m_cfPageStream = 0, m_cfRtf = 0, m_cfCsv = 0;
    CString m_strCaption; // of the editor's message boxes; the text editor control may change it
};
CHLEGlobalData& HLEGlobals(); // only while the library is loaded
void CreateHLEGlobals();
void DeleteHLEGlobals();

CRect HLEScreen(); // all monitors, as large as they are now

// ---- message boxes and errors ----

int HLEMessageBox(LPCTSTR text, UINT type, UINT helpId);
int HLEMessageBoxID(UINT textId, UINT type, UINT helpId);

// Receives every error that the editor would show, and responds in place of the user. Null: the editor shows
// it.
using HLEErrorReport = BOOL (*)(int process, LLEException* exception, HWND owner);
extern HLEErrorReport g_pfnErrorReport;

// Suppresses the errors of that view for the lifetime of this object; null changes nothing.
class CReplaceErrorHandler {
public:
    explicit CReplaceErrorHandler(const CWnd* view);
    virtual ~CReplaceErrorHandler();
    CReplaceErrorHandler(const CReplaceErrorHandler&) = delete;
    CReplaceErrorHandler& operator=(const CReplaceErrorHandler&) = delete;

private:
    const BOOL m_bInstalled;
    const HLEErrorReport m_pfnFormer;
};

// ---- what the editor tells others ----

enum HLE_NOTIFICATION {
    HLENotifyPageClosing,
    HLENotifySelectionChanged,
    HLENotifyPopupRect,
    HLENotifyWindowShown,  // with the window's handle
    HLENotifyWindowHidden, // the same
};
using HLECallback = void (*)(UINT code, LPARAM userValue, va_list arguments);

class CHLECallbackMap : public CMap<HLECallback, HLECallback, LPARAM, LPARAM> {};
CHLECallbackMap* HLEGetCallbackMap(); // made when it is first asked for
void HLEFreeCallbackMap();
void HLESetCallback(CHLECallbackMap* map, HLECallback callback,
                    LPARAM userValue); // each callback is listed once
// A callback may remove others, or the whole map.
void HLEFireCallbacks(CHLECallbackMap* map, UINT code, ...);
// How the editor notifies: the arguments are the tool window, and then the view, by which a callback tells
// several editors apart. The host may destroy the view meanwhile.
inline void HLENotify(HWND hView, HLE_NOTIFICATION code, HWND hTool = nullptr) {
    HLEFireCallbacks(HLEGetCallbackMap(), code, hTool, hView);
}

// ---- windows and drawing ----

// Turns redrawing of a window off for the lifetime of this object. Locks on several windows, or nested ones,
// may share a flag that says whether redrawing is on; then only the outermost one acts.
class CHLERedrawLock {
public:
    explicit CHLERedrawLock(CWnd* window, BOOL* redrawOn = nullptr);
    ~CHLERedrawLock();
    CHLERedrawLock(const CHLERedrawLock&) = delete;
    CHLERedrawLock& operator=(const CHLERedrawLock&) = delete;

private:
    const HWND m_hWnd;
    BOOL* const m_pRedrawOn;
    BOOL m_bOwner;
};

// Handles all pending messages. WM_QUIT is left for the program's own loop.
void PumpWaitingMessages();
// Keys and clicks go on waiting: they are meant for what comes after the present command.
void PumpAllButInput();
// `list` ends with a null; each variable is cleared.
void HLEDeleteGdiObjects(HGDIOBJ** list);
