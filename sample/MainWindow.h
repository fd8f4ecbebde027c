// The sample's window: menu bar, the controls in their places, status line. It fills the platform's screen.
#pragma once

#include "platform/atl/Window.h"
#include "platform/core/Machine.h"
#include "sample/BarHost.h"
#include "sample/CaretFollower.h"
#include "sample/Layout.h"
#include "sample/MenuBar.h"
#include "sample/OpenDocuments.h"
#include "sample/Panes.h"
#include "sample/Session.h"
#include "sample/WorkflowTools.h"

#include <deque>
#include <queue>

class MainWindow : public CWindowImpl<MainWindow, CWindow, CWinTraits<WS_POPUP | WS_CLIPCHILDREN>> {
public:
    explicit MainWindow(Session& session) : session(session) {}

    Session& session;
    std::deque<Pane> panes;
    OpenDocuments documents{session};
    BarHost bar{*this};
    WorkflowTools workflows{session,
                            [this](RESOURCE_TYPE type, LPCWSTR path) { bar.FileWritten(type, path); }};
    CAxWindow characters; // while that window is open

    std::function<void(const std::u16string& title)> showTitle; // where there is a title bar

    Pane& PaneAt(Place place); // which must have one
    Pane& FocusedPane();       // or the one that had the focus last
    // A source takes back only its own text: with an empty one, or with "Ready".
    void ShowStatus(const void* source, std::u16string text);
    void Later(std::function<void()> act); // once the present command has ended, and the window is there
    void Announce(std::u16string text);    // likewise, in a message box
    void SetLanguage(LONG language);
    BOOL DestroyWindow();            // closes the controls first
    bool PreTranslate(MSG& message); // true: the message is dealt with

    DECLARE_WND_CLASS_EX(u"Lumeric.Sample", 0, COLOR_3DFACE)

    BEGIN_MSG_MAP(MainWindow)
    MESSAGE_HANDLER(WM_CREATE, OnCreate)
    MESSAGE_HANDLER(WM_PAINT, OnPaint)
    MESSAGE_HANDLER(WM_SIZE, OnSize)
    MESSAGE_HANDLER(WM_ACTIVATE, OnActivate)
    MESSAGE_HANDLER(WM_SETFOCUS, OnSetFocus)
    MESSAGE_HANDLER(WM_SETCURSOR, OnSetCursor)
    MESSAGE_HANDLER(WM_LBUTTONDOWN, OnPress)
    MESSAGE_HANDLER(WM_MOUSEMOVE, OnMove)
    MESSAGE_HANDLER(WM_LBUTTONUP, OnRelease)
    MESSAGE_HANDLER(laterMessage, OnLater)
    MESSAGE_HANDLER(WM_SETVIEWINGPAGE, OnSetViewingPage)
    MESSAGE_HANDLER(WM_CLOSE, OnClose)
    END_MSG_MAP()

private:
    static constexpr UINT laterMessage = WM_APP;

    LRESULT OnCreate(UINT, WPARAM, LPARAM, BOOL&);
    LRESULT OnPaint(UINT, WPARAM, LPARAM, BOOL&);
    LRESULT OnSize(UINT, WPARAM, LPARAM, BOOL&);
    LRESULT OnActivate(UINT, WPARAM how, LPARAM, BOOL&);
    LRESULT OnSetFocus(UINT, WPARAM, LPARAM, BOOL&);
    // The gaps between the controls can be dragged.
    LRESULT OnSetCursor(UINT, WPARAM window, LPARAM, BOOL& handled);
    LRESULT OnPress(UINT, WPARAM, LPARAM point, BOOL&);
    LRESULT OnMove(UINT, WPARAM, LPARAM point, BOOL&);
    LRESULT OnRelease(UINT, WPARAM, LPARAM, BOOL&);
    LRESULT OnLater(UINT, WPARAM, LPARAM, BOOL&);
    LRESULT OnSetViewingPage(UINT, WPARAM index, LPARAM, BOOL&); // asked for in the page list
    LRESULT OnClose(UINT, WPARAM, LPARAM, BOOL&);

    void followDocument();
    void updateTitle();
    void arrange();
    size_t focusedIndex() const;
    void passFocusOn(int step);
    RECT pictureFrame();
    void followFocus();
    void markPicture();
    void restoreFocus();
    void showOvertype();
    void placeOvertype();

    MenuBar menuBar{*this};
    CaretFollower caretFollower;
    CWindow status;
    const void* statusSource = nullptr; // of the text that is shown; null: nobody's
    std::u16string overtype;            // says that letters are typed over those that are there, or is empty
    bool pictureMarked = false;         // it has the focus
    Layout layout;
    std::optional<Place> draggedGap;
    HWND lastFocus = nullptr; // when the window was active last
    Place focusedPlace = Place::Documents;
    std::queue<std::function<void()>> waiting;
};
