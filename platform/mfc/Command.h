// Command targets, the maps from messages to member functions, and the queries for a command's state.
// MessageRows.h, which Wnd.h includes, adds the rows for window messages.
#pragma once

#include "platform/mfc/Object.h"
#include "platform/user/Message.h"

#include <span>
#include <type_traits>

#define afx_msg

class CCmdTarget;
class CMenu;
class CWnd;

// Codes of `OnCmdMsg` besides the notification codes of controls.
inline constexpr int CN_COMMAND = 0;
inline constexpr int CN_UPDATE_COMMAND_UI = -1;

// What `OnCmdMsg` gets as `pExtra` for a WM_NOTIFY; its code is MAKELONG(notification code, WM_NOTIFY).
struct AFX_NOTIFY {
    LRESULT* pResult;
    NMHDR* pNMHDR;
};

// ---- the state of a command -------------------------------------------------------------------------------

// One item whose state is asked for. This base represents a menu item where `m_pMenu` is set, a control of a
// dialog where `m_pOther` is its window, and else only records the answer; bars derive their own.
class CCmdUI {
public:
    CCmdUI() = default;
    virtual ~CCmdUI() = default;

    UINT m_nID = 0;
    UINT m_nIndex = 0;           // position in its menu or bar
    CMenu* m_pMenu = nullptr;    // the menu it belongs to
    CMenu* m_pSubMenu = nullptr; // the popup it opens, where it is one
    CWnd* m_pOther = nullptr;    // the window it belongs to, where it isn't in a menu
    BOOL m_bEnableChanged = FALSE;
    BOOL m_bContinueRouting = FALSE;
    UINT m_nIndexMax = 0;
    CMenu* m_pParentMenu = nullptr; // of a popup

    virtual void Enable(BOOL enable = TRUE);
    virtual void SetCheck(int check = 1); // 0 off, 1 on, 2 undecided
    virtual void SetRadio(BOOL on = TRUE);
    virtual void SetText(LPCWSTR text);

    void ContinueRouting() { m_bContinueRouting = TRUE; }
    // Queries `target`. If no handler set the state and `disableWithoutHandler` is true, the item is enabled
    // exactly when the command has a handler.
    BOOL DoUpdate(CCmdTarget* target, BOOL disableWithoutHandler);
};

// ---- maps -------------------------------------------------------------------------------------------------

namespace platform {

struct MessageCall {
    UINT id = 0; // of the command or control
    WPARAM wParam = 0;
    LPARAM lParam = 0;
    void* extra = nullptr; // CCmdUI or AFX_NOTIFY
    LRESULT result = 0;
};
// False: the handler declined, the search goes on.
using MessageHandler = bool (*)(CCmdTarget& target, MessageCall& call);

} // namespace platform

// Filled in by `OnCmdMsg` when it only looks for a handler.
struct AFX_CMDHANDLERINFO {
    CCmdTarget* pTarget = nullptr;
    platform::MessageHandler handler = nullptr;
};

struct AFX_MSGMAP_ENTRY {
    UINT nMessage;
    UINT nCode; // notification code
    UINT nID;   // first and last command or control
    UINT nLastID;
    platform::MessageHandler handler;
    const UINT* registered = nullptr; // where the number is only known at run time
};
struct AFX_MSGMAP {
    const AFX_MSGMAP* (*pfnGetBaseMap)(); // null at the root
    std::span<const AFX_MSGMAP_ENTRY> entries;
};

class CCmdTarget : public CObject {
    DECLARE_DYNAMIC(CCmdTarget)
public:
    // Code 0 and notification codes run the handler, CN_UPDATE_COMMAND_UI asks for the state of `extra`, a
    // CCmdUI; with `info` the handler is only looked for. Returns whether there was one.
    virtual BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* info);

protected:
    static const AFX_MSGMAP* GetThisMessageMap();
    virtual const AFX_MSGMAP* GetMessageMap() const { return GetThisMessageMap(); }
};

#define DECLARE_MESSAGE_MAP()                                                                                \
protected:                                                                                                   \
    static const AFX_MSGMAP* GetThisMessageMap();                                                            \
    const AFX_MSGMAP* GetMessageMap() const override;

#define BEGIN_MESSAGE_MAP(theClass, baseClass)                                                               \
    const AFX_MSGMAP* theClass::GetMessageMap() const { return theClass::GetThisMessageMap(); }              \
    const AFX_MSGMAP* theClass::GetThisMessageMap() {                                                        \
        using ThisClass [[maybe_unused]] = theClass;                                                         \
        using TheBaseClass = baseClass;                                                                      \
        static const AFX_MSGMAP_ENTRY rows[] = {
#define END_MESSAGE_MAP()                                                                                    \
    { 0, 0, 0, 0, nullptr }                                                                                  \
    }                                                                                                        \
    ;                                                                                                        \
    static const AFX_MSGMAP map{&TheBaseClass::GetThisMessageMap, std::span(rows, std::size(rows) - 1)};     \
    return &map;                                                                                             \
    }

namespace platform {

// Handlers that return BOOL decide whether the search goes on; the others always count as handled.
template <class Call>
bool handled(Call call) {
    if constexpr (std::is_void_v<decltype(call())>) {
        call();
        return true;
    } else {
        return call() != 0;
    }
}

// void or BOOL, without arguments or with the id.
template <class T, auto member>
bool onCommand(CCmdTarget& target, MessageCall& call) {
    T& object = static_cast<T&>(target);
    if constexpr (std::is_invocable_v<decltype(member), T&, UINT>)
        return handled([&] { return (object.*member)(call.id); });
    else
        return handled([&] { return (object.*member)(); });
}

template <class T, auto member>
bool onUpdate(CCmdTarget& target, MessageCall& call) {
    auto* item = static_cast<CCmdUI*>(call.extra);
    item->m_bContinueRouting = FALSE;
    (static_cast<T&>(target).*member)(item);
    const bool done = !item->m_bContinueRouting;
    item->m_bContinueRouting = FALSE;
    return done;
}

// void or BOOL, (NMHDR*, LRESULT*) or the same with the id before.
template <class T, auto member>
bool onNotify(CCmdTarget& target, MessageCall& call) {
    T& object = static_cast<T&>(target);
    const auto* notify = static_cast<AFX_NOTIFY*>(call.extra);
    if constexpr (std::is_invocable_v<decltype(member), T&, UINT, NMHDR*, LRESULT*>)
        return handled([&] { return (object.*member)(call.id, notify->pNMHDR, notify->pResult); });
    else
        return handled([&] { return (object.*member)(notify->pNMHDR, notify->pResult); });
}

} // namespace platform

// Handlers are named as &Class::Function.
#define ON_COMMAND(id, member)                   ON_COMMAND_RANGE(id, id, member)
#define ON_COMMAND_EX(id, member)                ON_COMMAND_RANGE(id, id, member)
#define ON_COMMAND_EX_RANGE(first, last, member) ON_COMMAND_RANGE(first, last, member)
#define ON_COMMAND_RANGE(first, last, member)    ON_CONTROL_RANGE(CN_COMMAND, first, last, member)
#define ON_UPDATE_COMMAND_UI(id, member)         ON_UPDATE_COMMAND_UI_RANGE(id, id, member)
#define ON_UPDATE_COMMAND_UI_RANGE(first, last, member)                                                      \
    {WM_COMMAND, UINT(CN_UPDATE_COMMAND_UI), UINT(first), UINT(last), &platform::onUpdate<ThisClass, member>},
#define ON_CONTROL(code, id, member) ON_CONTROL_RANGE(code, id, id, member)
#define ON_CONTROL_RANGE(code, first, last, member)                                                          \
    {WM_COMMAND, WORD(code), UINT(first), UINT(last), &platform::onCommand<ThisClass, member>},
#define ON_NOTIFY(code, id, member)                   ON_NOTIFY_RANGE(code, id, id, member)
#define ON_NOTIFY_EX_RANGE(code, first, last, member) ON_NOTIFY_RANGE(code, first, last, member)
#define ON_NOTIFY_RANGE(code, first, last, member)                                                           \
    {WM_NOTIFY, WORD(code), UINT(first), UINT(last), &platform::onNotify<ThisClass, member>},

// A control's own notifications, reflected to it.
#define ON_CONTROL_REFLECT(code, member)                                                                     \
    {WM_REFLECT_BASE + WM_COMMAND, WORD(code), 0, 0, &platform::onCommand<ThisClass, member>},
#define ON_CONTROL_REFLECT_EX(code, member) ON_CONTROL_REFLECT(code, member)
#define ON_NOTIFY_REFLECT(code, member)                                                                      \
    {WM_REFLECT_BASE + WM_NOTIFY, WORD(code), 0, 0, &platform::onNotify<ThisClass, member>},
#define ON_NOTIFY_REFLECT_EX(code, member) ON_NOTIFY_REFLECT(code, member)

#define ON_BN_CLICKED(id, member)     ON_CONTROL(BN_CLICKED, id, member)
#define ON_EN_CHANGE(id, member)      ON_CONTROL(EN_CHANGE, id, member)
#define ON_EN_UPDATE(id, member)      ON_CONTROL(EN_UPDATE, id, member)
#define ON_EN_SETFOCUS(id, member)    ON_CONTROL(EN_SETFOCUS, id, member)
#define ON_EN_KILLFOCUS(id, member)   ON_CONTROL(EN_KILLFOCUS, id, member)
#define ON_LBN_SELCHANGE(id, member)  ON_CONTROL(LBN_SELCHANGE, id, member)
#define ON_LBN_DBLCLK(id, member)     ON_CONTROL(LBN_DBLCLK, id, member)
#define ON_CBN_SELCHANGE(id, member)  ON_CONTROL(CBN_SELCHANGE, id, member)
#define ON_CBN_SELENDOK(id, member)   ON_CONTROL(CBN_SELENDOK, id, member)
#define ON_CBN_DROPDOWN(id, member)   ON_CONTROL(CBN_DROPDOWN, id, member)
#define ON_CBN_EDITCHANGE(id, member) ON_CONTROL(CBN_EDITCHANGE, id, member)
