/*
 * Holds the state that the editor's parts share and the helpers built on it. CreateHLEGlobals must
 * run before anything that calls HLEGlobals; the constructor gathers screen and locale facts, and
 * Initialize later adds brushes, cursors and clipboard formats. Message boxes borrow the
 * application's name for their title, and notifications go through a callback map made on demand
 * and freed together with the globals. The scope objects change a setting and put it back when
 * they end, so nested ones must end in reverse order.
 */
#include "frame/text/HLEGlobals.h"

#include "frame/control/ResourceIds.h"
#include "frame/text/PatternBrush.h"
#include "platform/com/DataObject.h"
#include "platform/mfc/App.h"
#include "platform/user/Resource.h"
#include "platform/user/System.h"

#include <algorithm>
#include <initializer_list>
#include <memory>
#include <utility>
#include <vector>

static std::unique_ptr<CHLEGlobalData> g_pGlobals;

CHLEGlobalData& HLEGlobals() { return *g_pGlobals; }
void CreateHLEGlobals() { g_pGlobals = std::make_unique<CHLEGlobalData>(); }
void DeleteHLEGlobals() {
    HLEFreeCallbackMap();
    g_pGlobals = nullptr;
}

// ---- facts ----

// Empty when there is no such text.
static CString GetInternationalSetting(LPCWSTR name) {
    CString value;
    CRegKey settings;
    ULONG length = 0;
    // The first query, without a buffer, only yields the length, so that the buffer for the second
    // one fits.
    if (settings.Open(HKEY_CURRENT_USER, u"Control Panel\\International", KEY_READ) != ERROR_SUCCESS ||
        settings.QueryStringValue(name, nullptr, &length) != ERROR_SUCCESS)
        return value;
    settings.QueryStringValue(name, value.GetBuffer(int(length)), &length);
    value.ReleaseBuffer();
    return value;
}

CHLEGlobalData::CHLEGlobalData() {
    const HDC screen = GetDC(nullptr);
    m_nDpiX = GetDeviceCaps(screen, LOGPIXELSX);
    m_nDpiY = GetDeviceCaps(screen, LOGPIXELSY);
    ReleaseDC(nullptr, screen);

    m_cxVScroll = GetSystemMetrics(SM_CXVSCROLL) + 1;
    m_cyHScroll = GetSystemMetrics(SM_CYHSCROLL) + 1;

    // An empty setting leaves the ".", so the first character, which the measure functions read,
    // exists.
    if (const CString sign = GetInternationalSetting(u"sDecimal"); !sign.IsEmpty())
        m_strDecimal = sign;
    m_bMetric = GetInternationalSetting(u"iMeasure") == u"0";

    OSVERSIONINFO version{sizeof(OSVERSIONINFO)};
    const BOOL known = GetVersionEx(&version);
    m_bVersion4 = known && version.dwMajorVersion >= 4;
    m_bNT5 = known && version.dwPlatformId == VER_PLATFORM_WIN32_NT && version.dwMajorVersion >= 5;
}

BOOL CHLEGlobalData::Initialize() {
    // Later calls return at once, so brushes are not created a second time.
    if (m_bInitialized)
        return TRUE;
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    CreatePatternBrush(m_brushVerticalTrack, 8, {0xFF, 0, 0xFF, 0, 0xFF, 0, 0, 0});
    CreatePatternBrush(m_brushHorizontalTrack, 8, {0xA8});
    CreatePatternBrush(m_brushHalftone, 8, {0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55});

    m_hTextCursor = LoadCursor(nullptr, IDC_IBEAM);
    m_hArrowCursor = LoadCursor(nullptr, IDC_ARROW);
    m_hSizeNSCursor = LoadCursor(nullptr, IDC_SIZENS);
    m_hSizeWECursor = LoadCursor(nullptr, IDC_SIZEWE);
    // The module that holds one of the editor's cursors is taken for all of them.
    const HINSTANCE module = AfxFindResourceHandle(MAKEINTRESOURCE(IDC_ROW_BORDER), RT_GROUP_CURSOR);
    const struct {
        HCURSOR& cursor;
        int id;
    } own[] = {
        {m_hVerticalTextCursor, IDC_VERTICAL_TEXT}, {m_hMarkerCursor, IDC_MARKER},
        {m_hSelectCellCursor, IDC_SELECT_CELL},     {m_hPickCursor, IDC_PICK},
        {m_hPickNothingCursor, IDC_PICK_NOTHING},   {m_hRowBorderCursor, IDC_ROW_BORDER},
        {m_hColumnBorderCursor, IDC_COLUMN_BORDER}, {m_hSelectColumnCursor, IDC_SELECT_COLUMN},
        {m_hSelectRowCursor, IDC_SELECT_ROW},       {m_hDrawFieldCursor, IDC_DRAW_FIELD},
    };
    for (const auto& [cursor, id] : own)
        cursor = LoadCursor(module, MAKEINTRESOURCE(id));

    m_cfPageStream = RegisterClipboardFormat(u"Editor PageStream Data");
    m_cfRtf = RegisterClipboardFormat(u"Rich Text Format");
    m_cfCsv = RegisterClipboardFormat(u"Csv");
    const CWinApp* const app = AfxGetApp();
    m_strCaption = app && app->m_pszAppName ? app->m_pszAppName : u"Text Editor";
    return m_bInitialized = TRUE;
}

CRect HLEScreen() {
    const CSize all(GetSystemMetrics(SM_CXVIRTUALSCREEN), GetSystemMetrics(SM_CYVIRTUALSCREEN)),
        first(GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN));
    // The virtual screen metrics are 0 on systems that do not know them; then the primary
    // monitor's size is used.
    return {CPoint(), all.cx == 0 || all.cy == 0 ? first : all};
}

// ---- message boxes and errors ----

namespace {

// The application's name is the title of its message boxes.
class EditorCaption {
public:
    EditorCaption() {
        if (m_pApp) {
            m_szFormer = m_pApp->m_pszAppName;
            // AfxMessageBox takes its title from here. The pointer leads into this object's own
            // copy, which lasts until the destructor has put the former name back.
            m_pApp->m_pszAppName = m_strCaption;
        }
    }
    ~EditorCaption() {
        if (m_pApp)
            m_pApp->m_pszAppName = m_szFormer;
    }
    EditorCaption(const EditorCaption&) = delete;
    EditorCaption& operator=(const EditorCaption&) = delete;

private:
    CWinApp* const m_pApp = AfxGetApp();
    const CString m_strCaption = HLEGlobals().m_strCaption; // may change while the box is open
    LPCWSTR m_szFormer = nullptr;
};

} // namespace

int HLEMessageBox(LPCTSTR text, UINT type, UINT helpId) {
    // The module state must be switched before the caption is made, because AfxGetApp depends on
    // it.
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    const EditorCaption caption;
    return AfxMessageBox(text, type, helpId);
}
int HLEMessageBoxID(UINT textId, UINT type, UINT helpId) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    const EditorCaption caption;
    return AfxMessageBox(textId, type, helpId);
}

HLEErrorReport g_pfnErrorReport = nullptr;

CReplaceErrorHandler::CReplaceErrorHandler(const CWnd* view)
    : m_bInstalled(view != nullptr), m_pfnFormer(g_pfnErrorReport) {
    if (m_bInstalled)
        g_pfnErrorReport = [](int, LLEException*, HWND) -> BOOL { return TRUE; };
}
CReplaceErrorHandler::~CReplaceErrorHandler() {
    if (m_bInstalled)
        g_pfnErrorReport = m_pfnFormer;
}

// ---- callbacks ----

static std::unique_ptr<CHLECallbackMap> g_pCallbacks;

CHLECallbackMap* HLEGetCallbackMap() {
    if (!g_pCallbacks)
        g_pCallbacks = std::make_unique<CHLECallbackMap>();
    return g_pCallbacks.get();
}
void HLEFreeCallbackMap() { g_pCallbacks = nullptr; }

void HLESetCallback(CHLECallbackMap* map, HLECallback callback, LPARAM userValue) {
    // For a callback already listed this replaces its user value.
    map->SetAt(callback, userValue);
}

void HLEFireCallbacks(CHLECallbackMap* map, UINT code, ...) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    std::vector<HLECallback> callbacks;
    // The callbacks are copied first, because one that changes the map would upset the walk
    // through it.
    for (POSITION position = map->GetStartPosition(); position;) {
        HLECallback callback = nullptr;
        LPARAM userValue = 0;
        map->GetNextAssoc(position, callback, userValue);
        callbacks.push_back(callback);
    }
    for (const HLECallback callback : callbacks) {
        LPARAM userValue = 0;
        // An earlier callback may have freed the map, so the pointer is compared before it is
        // used. The lookup then skips callbacks removed meanwhile and fetches the current user
        // value; one added meanwhile waits for the next notification.
        if (map != g_pCallbacks.get())
            return;
        if (!map->Lookup(callback, userValue))
            continue;
        va_list arguments; // afresh for each: reading uses them up
        va_start(arguments, code);
        callback(code, userValue, arguments);
        va_end(arguments);
    }
}

// ---- windows and drawing ----

CHLERedrawLock::CHLERedrawLock(CWnd* window, BOOL* redrawOn)
    : m_hWnd(window ? window->m_hWnd : nullptr), m_pRedrawOn(redrawOn), m_bOwner(!redrawOn || *redrawOn) {
    // A shared flag that is FALSE already means that an outer lock is at work; this one then does
    // nothing here or in its destructor.
    if (!m_bOwner)
        return;
    if (m_pRedrawOn)
        *m_pRedrawOn = FALSE;
    if (IsWindow(m_hWnd))
        SendMessage(m_hWnd, WM_SETREDRAW, FALSE, 0);
}

CHLERedrawLock::~CHLERedrawLock() {
    if (!m_bOwner)
        return;
    // The flag is reset even if the window has been destroyed meanwhile; otherwise later locks
    // sharing it would not act.
    if (m_pRedrawOn)
        *m_pRedrawOn = TRUE;
    if (IsWindow(m_hWnd)) {
        SendMessage(m_hWnd, WM_SETREDRAW, TRUE, 0);
        InvalidateRect(m_hWnd, nullptr, FALSE);
    }
}

// The first and last number of each kind; 0 and 0 for all messages.
static void PumpMessages(std::initializer_list<std::pair<UINT, UINT>> kinds) {
    MSG message;
    // Each round removes one message and then starts again with the first kind, so kinds listed
    // earlier go first.
    while (std::ranges::any_of(kinds, [&](const auto& kind) {
        return PeekMessage(&message, nullptr, kind.first, kind.second, PM_REMOVE);
    })) {
        // PeekMessage returns WM_QUIT whatever range is asked for. It is posted again and ends the
        // loop, which would otherwise swallow it.
        if (message.message == WM_QUIT)
            return PostQuitMessage(int(message.wParam));
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
}

void PumpWaitingMessages() { PumpMessages({{0, 0}}); }

void PumpAllButInput() {
    // The gaps between the ranges are the mouse messages, the keys and the mouse messages of the
    // non-client area.
    PumpMessages({{WM_MOUSELAST + 1, 0xFFFF},
                  {WM_KEYLAST + 1, WM_MOUSEFIRST - 1},
                  {WM_NCMBUTTONDBLCLK + 1, WM_KEYFIRST - 1},
                  {0, WM_NCMOUSEMOVE - 1}}); // with painting, which comes last
}

void HLEDeleteGdiObjects(HGDIOBJ** list) {
    // Each entry points to a variable. Nulls are skipped and variables cleared, so a second call
    // deletes nothing twice.
    for (; *list; ++list)
        if (const HGDIOBJ object = std::exchange(**list, nullptr))
            DeleteObject(object);
}
