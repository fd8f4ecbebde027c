// Windows of the template library: thin handles, windows with message maps, windows subclassed into a map of
// another object, and dialogs.
//
// A message map is a list of rows tried in order. A handler finds `bHandled` TRUE; one that clears it lets
// the rows below go on. What no row handles goes to the procedure that the window had before.
#pragma once

#include "platform/com/Unknown.h"
#include "platform/core/Text.h"
#include "platform/dialogs/Dialog.h"
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/Paint.h"
#include "platform/user/Procedure.h"
#include "platform/user/Timer.h"
#include "platform/user/Window.h"

#include <functional>
#include <string>

// ---- handles ----------------------------------------------------------------------------------------------

struct _U_RECT {
    // Keeps just the pointer, so the rectangle must outlive this object. A null is kept as null,
    // which is how `rectangle = nullptr` in the Create functions says that no place was given.
    _U_RECT(LPRECT rectangle) : m_lpRect(rectangle) {}
    _U_RECT(RECT& rectangle) : m_lpRect(&rectangle) {}
    LPRECT m_lpRect;
};
struct _U_MENUorID {
    // The id travels in the pointer value itself: 1000 becomes the handle value 1000. Window
    // creation has one parameter for both, read as the control id for child windows and as a menu
    // for others.
    _U_MENUorID(UINT id) : m_hMenu(reinterpret_cast<HMENU>(uintptr_t(id))) {}
    HMENU m_hMenu;
};

// Owns nothing: there is no destructor, so copies and temporaries can come and go while the window
// lives on. Ending the window takes an explicit DestroyWindow.
class CWindow {
public:
    HWND m_hWnd;
    static RECT rcDefault;

    CWindow(HWND window = nullptr) : m_hWnd(window) {}
    // Replaces the stored handle and does nothing to the window that was held before.
    CWindow& operator=(HWND window) {
        m_hWnd = window;
        return *this;
    }
    // Lets an object stand wherever a handle is expected. Together with the converting constructor
    // it also turns handles returned by the system into CWindow, as GetParent and GetDlgItem below
    // rely on.
    operator HWND() const { return m_hWnd; }
    // Gives the handle up and leaves null behind; the window itself is not touched.
    HWND Detach() { return std::exchange(m_hWnd, nullptr); }

    HWND Create(LPCTSTR className, HWND parent, _U_RECT rectangle = nullptr, LPCTSTR text = nullptr,
                DWORD style = 0, DWORD exStyle = 0, _U_MENUorID id = 0U, LPVOID parameter = nullptr);
    BOOL DestroyWindow();
    BOOL IsWindow() const { return ::IsWindow(m_hWnd); }

    LRESULT SendMessage(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return ::SendMessage(m_hWnd, message, wParam, lParam);
    }
    BOOL PostMessage(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return ::PostMessage(m_hWnd, message, wParam, lParam);
    }

    DWORD GetStyle() const { return DWORD(::GetWindowLong(m_hWnd, GWL_STYLE)); }
    DWORD GetExStyle() const { return DWORD(::GetWindowLong(m_hWnd, GWL_EXSTYLE)); }
    // Both style functions go through change(), which learns from the index whether to work on the
    // normal or the extended style.
    BOOL ModifyStyle(DWORD remove, DWORD add, UINT flags = 0) {
        return change(GWL_STYLE, remove, add, flags);
    }
    BOOL ModifyStyleEx(DWORD remove, DWORD add, UINT flags = 0) {
        return change(GWL_EXSTYLE, remove, add, flags);
    }

    BOOL SetWindowText(LPCTSTR text) { return ::SetWindowText(m_hWnd, text); }
    int GetWindowText(CString& text) const;

    BOOL SetWindowPos(HWND after, int x, int y, int width, int height, UINT flags) {
        return ::SetWindowPos(m_hWnd, after, x, y, width, height, flags);
    }
    // Turns edges into a size: left 10 and right 110 give a width of 100. The rectangle is read
    // without a check, so it must not be null.
    BOOL SetWindowPos(HWND after, const RECT* place, UINT flags) {
        return SetWindowPos(after, place->left, place->top, place->right - place->left,
                            place->bottom - place->top, flags);
    }
    BOOL MoveWindow(int x, int y, int width, int height, BOOL repaint = TRUE) {
        return ::MoveWindow(m_hWnd, x, y, width, height, repaint);
    }
    // Takes edges, as the SetWindowPos overload above does, and likewise needs a rectangle that
    // isn't null.
    BOOL MoveWindow(const RECT* place, BOOL repaint = TRUE) {
        return MoveWindow(place->left, place->top, place->right - place->left, place->bottom - place->top,
                          repaint);
    }
    BOOL ShowWindow(int command) { return ::ShowWindow(m_hWnd, command); }
    BOOL IsWindowVisible() const { return ::IsWindowVisible(m_hWnd); }
    BOOL EnableWindow(BOOL enable = TRUE) { return ::EnableWindow(m_hWnd, enable); }
    BOOL IsWindowEnabled() const { return ::IsWindowEnabled(m_hWnd); }
    BOOL BringWindowToTop() { return ::BringWindowToTop(m_hWnd); }
    BOOL GetWindowRect(LPRECT rectangle) const { return ::GetWindowRect(m_hWnd, rectangle); }
    BOOL GetClientRect(LPRECT rectangle) const { return ::GetClientRect(m_hWnd, rectangle); }
    // The result of the mapping is dropped on purpose. It is the distance moved, which is 0 for a
    // window at the screen's origin, and that must not look like failure.
    BOOL ClientToScreen(LPRECT rectangle) const { return MapWindowPoints(nullptr, rectangle), TRUE; }
    BOOL ScreenToClient(LPPOINT point) const { return ::ScreenToClient(m_hWnd, point); }
    // A RECT is laid out as two points, (left, top) and (right, bottom), so both corners are
    // mapped in one call. The null source window stands for the screen.
    BOOL ScreenToClient(LPRECT rectangle) const {
        return ::MapWindowPoints(nullptr, m_hWnd, reinterpret_cast<LPPOINT>(rectangle), 2), TRUE;
    }
    // Maps from this window's client area to that of `to`, or to the screen when `to` is null. The
    // rectangle is changed in place.
    int MapWindowPoints(HWND to, LPRECT rectangle) const {
        return ::MapWindowPoints(m_hWnd, to, reinterpret_cast<LPPOINT>(rectangle), 2);
    }

    // Pair it with ReleaseDC on the same window; nothing here gives the context back by itself.
    HDC GetDC() { return ::GetDC(m_hWnd); }
    int ReleaseDC(HDC context) { return ::ReleaseDC(m_hWnd, context); }
    // Use it while handling WM_PAINT and pair it with EndPaint. BeginPaint also marks the invalid
    // area as valid; without that the system would keep asking for a repaint.
    HDC BeginPaint(PAINTSTRUCT* paint) { return ::BeginPaint(m_hWnd, paint); }
    void EndPaint(PAINTSTRUCT* paint) { ::EndPaint(m_hWnd, paint); }
    // The null rectangle means the whole client area. Painting happens later, when WM_PAINT is
    // delivered.
    BOOL Invalidate(BOOL erase = TRUE) { return ::InvalidateRect(m_hWnd, nullptr, erase); }
    BOOL InvalidateRect(const RECT* rectangle, BOOL erase = TRUE) {
        return ::InvalidateRect(m_hWnd, rectangle, erase);
    }
    BOOL UpdateWindow() { return ::UpdateWindow(m_hWnd); }
    // With the default flags the window is erased and painted before the call returns, so its
    // paint handler runs inside this call. Callers must have their state ready for that.
    BOOL RedrawWindow(const RECT* rectangle = nullptr, HRGN region = nullptr,
                      UINT flags = RDW_INVALIDATE | RDW_UPDATENOW | RDW_ERASE) {
        return ::RedrawWindow(m_hWnd, rectangle, region, flags);
    }

    HWND SetFocus() { return ::SetFocus(m_hWnd); }
    HWND SetCapture() { return ::SetCapture(m_hWnd); }
    // Without a procedure the timer arrives as WM_TIMER with `id` in wParam, where a message map
    // can pick it up. Setting the same id again on this window replaces the timer instead of
    // adding a second one.
    UINT_PTR SetTimer(UINT_PTR id, UINT milliseconds, TIMERPROC procedure = nullptr) {
        return ::SetTimer(m_hWnd, id, milliseconds, procedure);
    }
    BOOL KillTimer(UINT_PTR id) { return ::KillTimer(m_hWnd, id); }

    // For a top-level popup window the system answers with the owner here, not with a parent.
    CWindow GetParent() const { return ::GetParent(m_hWnd); }
    // Returns the former parent, or null on failure.
    CWindow SetParent(HWND parent) { return ::SetParent(m_hWnd, parent); }
    CWindow GetWindow(UINT which) const { return ::GetWindow(m_hWnd, which); }
    // Follows the chain of parents and stops at the top-level window. Owners are not followed, so
    // a dialog box yields itself and not the window that owns it.
    CWindow GetTopLevelWindow() const { return ::GetAncestor(m_hWnd, GA_ROOT); }
    BOOL IsChild(HWND window) const { return ::IsChild(m_hWnd, window); }
    int GetDlgCtrlID() const { return ::GetDlgCtrlID(m_hWnd); }

    CWindow GetDlgItem(int id) const { return ::GetDlgItem(m_hWnd, id); }
    BOOL SetDlgItemText(int id, LPCTSTR text) { return ::SetDlgItemText(m_hWnd, id, text); }
    BOOL SetDlgItemInt(int id, UINT value, BOOL isSigned = TRUE) {
        return ::SetDlgItemInt(m_hWnd, id, value, isSigned);
    }
    // A result of 0 may be a real zero or a text that is no number. Pass `translated` where the
    // difference matters.
    UINT GetDlgItemInt(int id, BOOL* translated = nullptr, BOOL isSigned = TRUE) const {
        return ::GetDlgItemInt(m_hWnd, id, translated, isSigned);
    }
    LRESULT SendDlgItemMessage(int id, UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
        return ::SendDlgItemMessage(m_hWnd, id, message, wParam, lParam);
    }
    BOOL CheckDlgButton(int id, UINT check) { return ::CheckDlgButton(m_hWnd, id, check); }
    BOOL CheckRadioButton(int first, int last, int checked) {
        return ::CheckRadioButton(m_hWnd, first, last, checked);
    }
    UINT IsDlgButtonChecked(int id) const { return ::IsDlgButtonChecked(m_hWnd, id); }

private:
    BOOL change(int which, DWORD remove, DWORD add, UINT flags);
};

// ---- message maps -----------------------------------------------------------------------------------------

class CMessageMap {
public:
    // TRUE means that a row has handled the message and that `lResult` holds its answer. FALSE
    // means that the message still has to go elsewhere. `dwMsgMapID` chooses among the maps that
    // one object may hold.
    virtual BOOL ProcessWindowMessage(HWND hWnd, UINT uMsg, WPARAM wParam, LPARAM lParam, LRESULT& lResult,
                                      DWORD dwMsgMapID) = 0;
    // The object to keep alive while a message is handled; null when nothing can destroy it meanwhile.
    virtual IUnknown* GetMessageOwner() { return nullptr; }

protected:
    // Protected and not virtual, so an object can't be deleted through a CMessageMap pointer. Its
    // lifetime is the business of the class that derives from this.
    ~CMessageMap() = default;
};

// Opens the function and a switch whose case 0 is the main map; END_MSG_MAP closes both, so the
// two must be used as a pair with just rows and ALT_MSG_MAP between them. The default of 0 for the
// map id lets CHAIN_MSG_MAP leave it out. The parameters are marked as possibly unused because a
// map may have no rows that read them.
#define BEGIN_MSG_MAP(Class)                                                                                 \
public:                                                                                                      \
    BOOL ProcessWindowMessage([[maybe_unused]] HWND hWnd, [[maybe_unused]] UINT uMsg,                        \
                              [[maybe_unused]] WPARAM wParam, [[maybe_unused]] LPARAM lParam,                \
                              [[maybe_unused]] LRESULT& lResult, DWORD dwMsgMapID = 0) override {            \
        [[maybe_unused]] BOOL bHandled = TRUE;                                                               \
        switch (dwMsgMapID) {                                                                                \
        case 0:
// Ends the map above and starts another. The `break` keeps messages of the former map from running
// into these rows. The id must be a constant, differ from the others in the same class, and not be
// 0, which is the main map.
#define ALT_MSG_MAP(id)                                                                                      \
    break;                                                                                                   \
    case id:
// Reached when no row has returned: the message counts as unhandled. An id without a map takes the
// default branch and ends in the same FALSE.
#define END_MSG_MAP()                                                                                        \
    break;                                                                                                   \
    default:                                                                                                 \
        break;                                                                                               \
        }                                                                                                    \
        return FALSE;                                                                                        \
        }

// The flag is set again for each matching row because a row above may have cleared it. Suppose two
// rows match WM_SIZE and the first clears `bHandled`: its result is stored but the function goes
// on, then the second starts with TRUE, overwrites `lResult` and returns TRUE unless it clears the
// flag too.
#define ATL_MAP_ROW(condition, call)                                                                         \
    if (condition) {                                                                                         \
        bHandled = TRUE;                                                                                     \
        lResult = call;                                                                                      \
        if (bHandled)                                                                                        \
            return TRUE;                                                                                     \
    }
// LRESULT OnMessage(UINT message, WPARAM, LPARAM, BOOL& handled)
#define MESSAGE_HANDLER(message, function)                                                                   \
    ATL_MAP_ROW(uMsg == (message), function(uMsg, wParam, lParam, bHandled))
// Both ends belong to the range. The function gets the actual message number, so one function can
// serve the whole range and tell the messages apart.
#define MESSAGE_RANGE_HANDLER(first, last, function)                                                         \
    ATL_MAP_ROW(uMsg >= (first) && uMsg <= (last), function(uMsg, wParam, lParam, bHandled))
// LRESULT OnCommand(WORD code, WORD id, HWND control, BOOL& handled)
#define ATL_COMMAND_ROW(condition, function)                                                                 \
    ATL_MAP_ROW(uMsg == WM_COMMAND && (condition),                                                           \
                function(HIWORD(wParam), LOWORD(wParam), reinterpret_cast<HWND>(lParam), bHandled))
// WM_COMMAND packs two numbers into wParam: 0x00010064 is id 100 in the low word and code 1 in the
// high word. Both must match.
#define COMMAND_HANDLER(id, code, function)                                                                  \
    ATL_COMMAND_ROW(LOWORD(wParam) == (id) && HIWORD(wParam) == (code), function)
// Matches whatever the code is, so one function serves a button, a menu item (code 0) and an
// accelerator (code 1) that share the id.
#define COMMAND_ID_HANDLER(id, function)     ATL_COMMAND_ROW(LOWORD(wParam) == (id), function)
// Matches whatever the id is; the function can tell the controls apart by the id or handle it
// receives.
#define COMMAND_CODE_HANDLER(code, function) ATL_COMMAND_ROW(HIWORD(wParam) == (code), function)
// Both ends belong to the range, and the code is not looked at.
#define COMMAND_RANGE_HANDLER(first, last, function)                                                         \
    ATL_COMMAND_ROW(LOWORD(wParam) >= (first) && LOWORD(wParam) <= (last), function)
#define COMMAND_RANGE_CODE_HANDLER(first, last, code, function)                                              \
    ATL_COMMAND_ROW(LOWORD(wParam) >= (first) && LOWORD(wParam) <= (last) && HIWORD(wParam) == (code),       \
                    function)
// LRESULT OnNotify(int id, NMHDR* notification, BOOL& handled)
#define ATL_NOTIFY_ROW(condition, function)                                                                  \
    ATL_MAP_ROW(uMsg == WM_NOTIFY && (condition),                                                            \
                function(int(wParam), reinterpret_cast<LPNMHDR>(lParam), bHandled))
// Compares the id in the NMHDR, while the function is given the one from wParam. lParam is read as
// a pointer only after the test for WM_NOTIFY that ATL_NOTIFY_ROW puts in front; for other
// messages it may be no pointer at all. The casts to unsigned let negative notification codes
// match.
#define NOTIFY_HANDLER(id, notification, function)                                                           \
    ATL_NOTIFY_ROW(reinterpret_cast<LPNMHDR>(lParam)->idFrom == UINT_PTR(id) &&                              \
                       reinterpret_cast<LPNMHDR>(lParam)->code == UINT(notification),                        \
                   function)
#define NOTIFY_CODE_HANDLER(notification, function)                                                          \
    ATL_NOTIFY_ROW(reinterpret_cast<LPNMHDR>(lParam)->code == UINT(notification), function)

// A chained map that doesn't handle the message lets the rows below go on, so the position of a
// chain among the rows decides who comes first.
#define ATL_MAP_CHAIN(call)                                                                                  \
    if (call)                                                                                                \
        return TRUE;
// Naming `Base::` switches off virtual dispatch. A plain call would land in this same map again
// and recurse without end. The map id is left to the default, so Base needs a map of its own made
// with BEGIN_MSG_MAP.
#define CHAIN_MSG_MAP(Base) ATL_MAP_CHAIN(Base::ProcessWindowMessage(hWnd, uMsg, wParam, lParam, lResult))
// As CHAIN_MSG_MAP, but tries the rows under ALT_MSG_MAP(id) of Base in place of its main map.
#define CHAIN_MSG_MAP_ALT(Base, id)                                                                          \
    ATL_MAP_CHAIN(Base::ProcessWindowMessage(hWnd, uMsg, wParam, lParam, lResult, id))
// In a parent: reflects notifications to the child that sent them, as their number + OCM__BASE.
#define REFLECT_NOTIFICATIONS()                                                                              \
    {                                                                                                        \
        bHandled = TRUE;                                                                                     \
        lResult = platform::reflect(hWnd, uMsg, wParam, lParam, bHandled);                                   \
        if (bHandled)                                                                                        \
            return TRUE;                                                                                     \
    }
// In a child: unhandled reflected messages go to the default procedure under their original number.
#define DEFAULT_REFLECTION_HANDLER()                                                                         \
    ATL_MAP_CHAIN(platform::defaultReflection(hWnd, uMsg, wParam, lParam, lResult))

namespace platform {

LRESULT reflect(HWND parent, UINT message, WPARAM wParam, LPARAM lParam, BOOL& handled);
BOOL defaultReflection(HWND window, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result);

// Routes a window's messages through one map of an object. The object may be destroyed while it handles a
// message.
class MapLayer {
public:
    // `handle` is a reference to the window member of the object that holds this layer, so that
    // object's m_hWnd changes when the layer sets it. The layer must not outlive that member or
    // the map.
    MapLayer(HWND& handle, CMessageMap* map, DWORD mapId) : handle(handle), map(map), mapId(mapId) {}
    ~MapLayer();
    // Not copyable: the handle reference is tied to one object's member, and a copy would go on
    // writing into the first object.
    MapLayer(const MapLayer&) = delete;
    MapLayer& operator=(const MapLayer&) = delete;

    bool enter(HWND window); // sets the handle
    bool leave();            // false, and nothing changes, when another procedure stands on top
    LRESULT next(UINT message, WPARAM wParam, LPARAM lParam);
    // Falls back to DefWindowProcW when nothing stands below, so callers get a procedure that they
    // can call without a test.
    WNDPROC below() const { return layer.below() ? layer.below() : DefWindowProcW; }
    WNDPROC asDialogProcedure(); // for a dialog about to be made; the first message sets the handle
    // Null while no message is being handled. DefWindowProc without arguments depends on this to
    // know what to pass on.
    const MSG* currentMessage() const { return current; }

    // After the window's last message, once nothing is being handled any more. May delete the object.
    std::function<void(HWND)> ended;

private:
    // Static, with the object passed as a plain pointer, because a member function can't serve as
    // a callback.
    static LRESULT windowProcedure(void* self, HWND, UINT, WPARAM, LPARAM);
    static LRESULT dialogProcedure(void* self, HWND, UINT, WPARAM, LPARAM);
    using Otherwise = LRESULT (*)(WNDPROC below, const MSG& message);
    // `otherwise` handles what no row has handled.
    static LRESULT run(MapLayer* layer, const MSG& message, bool& handled, Otherwise otherwise);
    void finish(HWND window);

    HWND& handle;
    CMessageMap* const map;
    const DWORD mapId;
    ProcedureLayer layer;
    WNDPROC dialogToken = nullptr;
    const MSG* current = nullptr;
    bool* aliveFlag = nullptr; // of the innermost run
    bool destroyed = false;
};

} // namespace platform

// ---- windows with a map of their own ----------------------------------------------------------------------

template <DWORD style = 0, DWORD exStyle = 0>
class CWinTraits {
public:
    // Zero counts as not given, so a class with default styles can't be created with style 0 this
    // way. Other values replace the default and are not merged with it: with CControlWinTraits,
    // passing WS_CHILD alone loses WS_VISIBLE and the clipping styles.
    static DWORD GetWndStyle(DWORD given) { return given ? given : style; }
    static DWORD GetWndExStyle(DWORD given) { return given ? given : exStyle; }
};
using CControlWinTraits = CWinTraits<WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN | WS_CLIPSIBLINGS, 0>;
using CFrameWinTraits = CWinTraits<WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN | WS_CLIPSIBLINGS, WS_EX_APPWINDOW>;
using CNullTraits = CWinTraits<>;

// A window class, registered at its first use.
struct CWndClassInfo {
    LPCWSTR name = nullptr; // null: generated
    // By default a change of width or height repaints the whole window, and double clicks are
    // delivered as messages of their own.
    UINT style = CS_HREDRAW | CS_VREDRAW | CS_DBLCLKS;
    int background = 5; // COLOR_WINDOW; -1 for none
    std::u16string registered;

    LPCWSTR Register();
};
// The static local gives each class that uses the macro one record, shared by its objects and made
// at the first call. The arguments are designated initialisers, so they must keep the order of the
// fields: name, style, background. What is left out keeps its default.
#define ATL_WND_CLASS(...)                                                                                   \
    static CWndClassInfo& GetWndClassInfo() {                                                                \
        static CWndClassInfo info{__VA_ARGS__};                                                              \
        return info;                                                                                         \
    }
// Declared in a derived class, this hides the GetWndClassInfo that CWindowImpl supplies.
#define DECLARE_WND_CLASS(className) ATL_WND_CLASS(.name = className)
#define DECLARE_WND_CLASS_EX(className, classStyle, colour)                                                  \
    ATL_WND_CLASS(.name = className, .style = classStyle, .background = colour)

namespace platform {

// The base of windows whose messages run through one of the maps of an object.
template <class TBase>
class MappedWindow : public TBase {
public:
    // Hides the function of the same name in CWindow, which is not virtual. Don't touch members
    // after calling it on an object that deletes itself in OnFinalMessage.
    BOOL DestroyWindow() { return ::DestroyWindow(this->m_hWnd); } // may delete the object
    // From here on the window's messages pass through the map first, and what it leaves goes to
    // the procedure that was there before.
    BOOL SubclassWindow(HWND window) { return layer.enter(window); }
    // Null, and nothing changes, when another procedure has been put on top since.
    HWND UnsubclassWindow(BOOL = FALSE) {
        // Taken first, since the layer holds m_hWnd by reference and can change it while leaving.
        const HWND window = this->m_hWnd;
        return layer.leave() ? window : nullptr;
    }

    // The procedure below; without arguments for the message being handled.
    LRESULT DefWindowProc() {
        // Passes on the message with the parameters it arrived with, whatever the handler has done
        // to its own copies. Outside a handler there is no message and the result is 0.
        const MSG* message = layer.currentMessage();
        return message ? layer.next(message->message, message->wParam, message->lParam) : 0;
    }
    // For handlers that want to change the parameters before the procedure below sees them.
    LRESULT DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
        return layer.next(message, wParam, lParam);
    }

protected:
    // TBase is constructed before the `layer` member, so m_hWnd already exists when the layer
    // binds its reference to it.
    MappedWindow(CMessageMap* object, DWORD mapId) : layer(this->m_hWnd, object, mapId) {}
    // The map is installed before the window's first message.
    HWND create(LPCTSTR className, HWND parent, _U_RECT rectangle, LPCTSTR text, DWORD style, DWORD exStyle,
                _U_MENUorID id, LPVOID parameter) {
        // Must come before the creation: messages such as WM_CREATE are sent while the window is
        // still being made, and set up later the map would miss them. The function captures
        // `this`, so the object must stay where it is until then.
        atNextCreation([this](HWND window) { layer.enter(window); });
        // A temporary CWindow does the creating. This object's own m_hWnd is set by the layer on
        // entering, so handlers that run during the creation already find it filled in.
        return CWindow().Create(className, parent, rectangle, text, style, exStyle, id, parameter);
    }

    MapLayer layer;
};

} // namespace platform

// T is the derived class itself. Create looks up the class record and the styles through T, so a
// derived class replaces them by declaring static functions of the same names, without virtual
// calls.
template <class T, class TBase = CWindow, class TWinTraits = CControlWinTraits>
class CWindowImpl : public platform::MappedWindow<TBase>, public CMessageMap {
public:
    // The default record has no name, so one is generated. DECLARE_WND_CLASS in the derived class
    // takes precedence.
    ATL_WND_CLASS()

    CWindowImpl() : platform::MappedWindow<TBase>(this, 0) {
        // The virtual call is resolved when the window ends, not here, so an override in the
        // derived class is reached. The constructor has merely stored `this` as the map, and no
        // message can arrive before Create or SubclassWindow.
        this->layer.ended = [this](HWND window) { OnFinalMessage(window); };
    }
    virtual ~CWindowImpl() = default;

    static DWORD GetWndStyle(DWORD style) { return TWinTraits::GetWndStyle(style); }
    static DWORD GetWndExStyle(DWORD exStyle) { return TWinTraits::GetWndExStyle(exStyle); }

    HWND Create(HWND parent, _U_RECT rectangle = nullptr, LPCTSTR text = nullptr, DWORD style = 0,
                DWORD exStyle = 0, _U_MENUorID id = 0U, LPVOID parameter = nullptr) {
        // The window class must be registered before a window can be made from it. If there is no
        // name, Create returns null without trying.
        const LPCWSTR className = T::GetWndClassInfo().Register();
        return className ? this->create(className, parent, rectangle, text, T::GetWndStyle(style),
                                        T::GetWndExStyle(exStyle), id, parameter)
                         : nullptr;
    }
    // Does nothing by default, which suits objects on the stack or inside others. An object made
    // with `new` that should live as long as its window can override this and delete itself.
    virtual void OnFinalMessage(HWND) {}
};

// A window whose messages run through a map of another object first. That object's handlers find the window
// in the map's `hWnd`.
template <class TBase = CWindow>
class CContainedWindowT : public platform::MappedWindow<TBase> {
public:
    // For windows that exist already and are taken over with SubclassWindow, where no class name
    // is needed.
    CContainedWindowT(CMessageMap* object, DWORD mapId) : CContainedWindowT(nullptr, object, mapId) {}
    // The map belongs to `object`, which must outlive this window's use of it. Different ids let
    // one object serve several contained windows: with id 1 their messages run through the rows
    // under ALT_MSG_MAP(1), apart from the object's own messages in map 0.
    CContainedWindowT(LPCTSTR className, CMessageMap* object, DWORD mapId = 0)
        : platform::MappedWindow<TBase>(object, mapId), m_lpszClassName(className) {}

    LPCTSTR m_lpszClassName;
};
using CContainedWindow = CContainedWindowT<CWindow>;

// ---- dialogs ----------------------------------------------------------------------------------------------

namespace platform {
// From the current resource module, or the library's own where that lacks it.
HWND createDialogFrom(int templateId, HWND parent, DLGPROC procedure, LPARAM parameter);
INT_PTR runDialogFrom(int templateId, HWND parent, DLGPROC procedure, LPARAM parameter);
} // namespace platform

// The class says which template it is made from: enum { IDD = … }; or a member where that differs by object.
template <class T, class TBase = CWindow>
class CDialogImpl : public TBase, public CMessageMap {
public:
    CDialogImpl() {
        // Set here as in CWindowImpl, so that an override of OnFinalMessage in the dialog class is
        // called.
        layer.ended = [this](HWND window) { OnFinalMessage(window); };
    }
    virtual ~CDialogImpl() = default;

    // Makes a modeless dialog and returns at once. The caller's message loop has to serve it, and
    // DestroyWindow ends it.
    HWND Create(HWND parent, LPARAM parameter = 0) {
        // Reading IDD through the object and not through the type name lets a data member serve as
        // well as an enum.
        return platform::createDialogFrom(int(static_cast<T*>(this)->IDD), parent, layer.asDialogProcedure(),
                                          parameter);
    }
    // Returns after the dialog has ended, with the value given to EndDialog. The default parent is
    // looked up anew at each call: it is the window active in the calling thread at that moment.
    INT_PTR DoModal(HWND parent = ::GetActiveWindow(), LPARAM parameter = 0) {
        return platform::runDialogFrom(int(static_cast<T*>(this)->IDD), parent, layer.asDialogProcedure(),
                                       parameter);
    }
    BOOL DestroyWindow() { return ::DestroyWindow(this->m_hWnd); } // may delete the object
    // Ends a dialog run by DoModal and supplies its result. It doesn't destroy a dialog made with
    // Create.
    BOOL EndDialog(int result) { return ::EndDialog(this->m_hWnd, result); }
    virtual void OnFinalMessage(HWND) {}

protected:
    // Initialised after the TBase part, so the reference to m_hWnd is valid. The dialog uses its
    // own main map, number 0.
    platform::MapLayer layer{this->m_hWnd, this, 0};
};
