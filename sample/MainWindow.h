// The sample's window: the library's controls side by side, attached to one document, with a bar that drives
// them through their automation interface.
#pragma once

#include "platform/atl/Host.h"
#include "platform/atl/Window.h"
#include "platform/core/Machine.h"
#include "toolkit/host/HostDocument.h"

class MainWindow : public CWindowImpl<MainWindow, CWindow, CWinTraits<WS_POPUP | WS_CLIPCHILDREN>> {
public:
    explicit MainWindow(IHDocument* document) : document(document) {}

    DECLARE_WND_CLASS_EX(u"Lumeric.Sample", 0, COLOR_3DFACE)

    BEGIN_MSG_MAP(MainWindow)
    MESSAGE_HANDLER(WM_CREATE, OnCreate)
    MESSAGE_HANDLER(WM_SIZE, OnSize)
    MESSAGE_HANDLER(WM_SETFOCUS, OnSetFocus)
    MESSAGE_HANDLER(WM_SETCURSOR, OnSetCursor)
    MESSAGE_HANDLER(WM_LBUTTONDOWN, OnPress)
    MESSAGE_HANDLER(WM_MOUSEMOVE, OnMove)
    MESSAGE_HANDLER(WM_LBUTTONUP, OnRelease)
    MESSAGE_HANDLER(WM_COMMAND, OnCommand)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    END_MSG_MAP()

    void ShowStatus(LPCWSTR text);
    void FillScreen();

private:
    LRESULT OnCreate(UINT, WPARAM, LPARAM, BOOL&);
    LRESULT OnSize(UINT, WPARAM, LPARAM, BOOL&);
    LRESULT OnSetFocus(UINT, WPARAM, LPARAM, BOOL&);
    LRESULT OnSetCursor(UINT, WPARAM window, LPARAM, BOOL& handled);
    // The gap between the two controls can be dragged.
    LRESULT OnPress(UINT, WPARAM, LPARAM, BOOL&);
    LRESULT OnMove(UINT, WPARAM, LPARAM point, BOOL&);
    LRESULT OnRelease(UINT, WPARAM, LPARAM, BOOL&);
    LRESULT OnCommand(UINT, WPARAM command, LPARAM, BOOL&);
    LRESULT OnDestroy(UINT, WPARAM, LPARAM, BOOL&);

    void makeBars();
    bool addControl(CAxWindow& host, LPCWSTR name, DWORD& cookie);
    void showProperties(CAxWindow& host, LPCWSTR title);
    void recognise();

    const CComPtr<IHDocument> document;
    CAxWindow thumbnails, viewer;
    DWORD thumbnailsCookie = 0, viewerCookie = 0; // of the status listener
    HWND tools = nullptr, status = nullptr;
    int split = 200;
};
