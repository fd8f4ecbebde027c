#include "sample/MainWindow.h"

#include "controls/imageviewer/IvcTypes.h"
#include "controls/thumbnails/TvcTypes.h"
#include "platform/com/Connect.h"
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/widgets/StatusBar.h"
#include "platform/widgets/ToolBar.h"
#include "sample/ControlsDialog.h"
#include "sample/ids.h"
#include "toolkit/host/WorkflowHandler.h"

#include <algorithm>

namespace {

const struct {
    int id; // 0: a separator
    LPCWSTR title;
    TVCCOMMAND command;                            // of the thumbnail control
    IVCTOOLBARBUTTON imageCommand = IVC_SEPARATOR; // instead, while the person works on the image
} buttons[] = {
    {ID_UNDO, u"Undo", TVC_UNDO, IVC_CMD_UNDO},
    {ID_REDO, u"Redo", TVC_REDO, IVC_CMD_REDO},
    {0, nullptr, {}},
    {ID_SELECTALL, u"Select all", TVC_SELECTALL, IVC_CMD_ZONE_SELECT_ALL},
    {ID_GOTO, u"Go to …", TVC_GOTOPAGE},
    {0, nullptr, {}},
    {ID_RECOGNISE, u"Recognise", {}},
    {0, nullptr, {}},
    {ID_PROPERTIES, u"Thumbnails …", {}},
    {ID_VIEWERPROPERTIES, u"Image …", {}},
    {ID_CONTROLS, u"Controls …", {}},
};

constexpr int gap = 5; // between the controls

// Shows in the status bar what the controls have to say.
class StatusListener : public platform::Object<ICmnVisualUIHelperCallback> {
public:
    explicit StatusListener(MainWindow& window) : window(window) {}
    HRESULT SetMessageString(BSTR text) override {
        window.ShowStatus(text ? text : u"");
        return S_OK;
    }
    HRESULT SetHelp(VARIANT_BOOL, LONG) override { return S_OK; }
    HRESULT SetToolTip(LONG, BSTR*) override { return S_OK; }
    HRESULT EnterModal(VARIANT_BOOL*) override { return S_OK; }
    HRESULT LeaveModal() override { return S_OK; }

private:
    MainWindow& window;
};

} // namespace

void MainWindow::ShowStatus(LPCWSTR text) {
    SendMessageW(status, SB_SETTEXTW, 0, reinterpret_cast<LPARAM>(text));
}

void MainWindow::FillScreen() {
    const SIZE screen = platform::machine().screen;
    MoveWindow(0, 0, screen.cx, screen.cy);
}

void MainWindow::makeBars() {
    tools = CreateWindowExW(0, TOOLBARCLASSNAMEW, u"", WS_CHILD | WS_VISIBLE | TBSTYLE_FLAT | TBSTYLE_LIST, 0,
                            0, 0, 0, m_hWnd, nullptr, nullptr, nullptr);
    SendMessageW(tools, TB_BUTTONSTRUCTSIZE, sizeof(TBBUTTON), 0);
    for (const auto& button : buttons) {
        TBBUTTON entry{-2, button.id, TBSTATE_ENABLED, BYTE(button.id ? TBSTYLE_AUTOSIZE : TBSTYLE_SEP)};
        entry.iString = reinterpret_cast<INT_PTR>(button.title);
        SendMessageW(tools, TB_ADDBUTTONSW, 1, reinterpret_cast<LPARAM>(&entry));
    }
    status = CreateWindowExW(0, STATUSCLASSNAMEW, u"", WS_CHILD | WS_VISIBLE, 0, 0, 0, 0, m_hWnd, nullptr,
                             nullptr, nullptr);
}

bool MainWindow::addControl(CAxWindow& host, LPCWSTR name, DWORD& cookie) {
    CComPtr<IUnknown> control;
    const CComPtr<IUnknown> listener = new StatusListener(*this);
    host.Create(m_hWnd, nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN);
    return SUCCEEDED(host.CreateControlEx(name, nullptr, nullptr, &control)) &&
           SUCCEEDED(AtlAdvise(control, listener, __uuidof(ICmnVisualUIHelperCallback), &cookie));
}

LRESULT MainWindow::OnCreate(UINT, WPARAM, LPARAM, BOOL&) {
    makeBars();
    CComPtr<ITvc> pages;
    CComPtr<IIvc> image;
    if (!addControl(thumbnails, u"Lumeric.Tvc", thumbnailsCookie) ||
        FAILED(thumbnails.QueryControl(&pages)) || !addControl(viewer, u"Lumeric.Ivc", viewerCookie) ||
        FAILED(viewer.QueryControl(&image)))
        return -1;
    pages->put_EnableMulticolumn(VARIANT_TRUE);
    return SUCCEEDED(pages->Attach(document)) && SUCCEEDED(image->Attach(document)) ? 0 : -1;
}

LRESULT MainWindow::OnSize(UINT, WPARAM, LPARAM, BOOL&) {
    RECT client, bar, line;
    GetClientRect(&client);
    SendMessageW(tools, TB_AUTOSIZE, 0, 0);
    SendMessageW(status, WM_SIZE, 0, 0);
    ::GetWindowRect(tools, &bar);
    ::GetWindowRect(status, &line);
    const int top = bar.bottom - bar.top;
    const int height = std::max(0, client.bottom - (line.bottom - line.top) - top);
    const int left = std::clamp(split, 100, std::max(100, client.right - 100));
    thumbnails.MoveWindow(0, top, left, height);
    viewer.MoveWindow(left + gap, top, std::max(0, client.right - left - gap), height);
    return 0;
}

LRESULT MainWindow::OnSetCursor(UINT, WPARAM window, LPARAM, BOOL& handled) {
    handled = reinterpret_cast<HWND>(window) == m_hWnd;
    if (handled)
        SetCursor(LoadCursorW(nullptr, IDC_SIZEWE));
    return handled;
}
LRESULT MainWindow::OnPress(UINT, WPARAM, LPARAM, BOOL&) {
    SetCapture();
    return 0;
}
LRESULT MainWindow::OnMove(UINT, WPARAM, LPARAM point, BOOL& handled) {
    if (GetCapture() != m_hWnd)
        return 0;
    split = GET_X_LPARAM(point);
    return OnSize(WM_SIZE, 0, 0, handled);
}
LRESULT MainWindow::OnRelease(UINT, WPARAM, LPARAM, BOOL&) {
    ReleaseCapture();
    return 0;
}

LRESULT MainWindow::OnSetFocus(UINT, WPARAM, LPARAM, BOOL&) {
    thumbnails.SetFocus();
    return 0;
}

void MainWindow::showProperties(CAxWindow& host, LPCWSTR title) {
    CComPtr<IUnknown> control;
    CComPtr<ISpecifyPropertyPages> source;
    CAUUID pages{};
    AtlAxGetControl(host, &control);
    if (FAILED(control->QueryInterface(&source)) || FAILED(source->GetPages(&pages)))
        return;
    OleCreatePropertyFrame(m_hWnd, 0, 0, title, 1, &control.p, pages.cElems, pages.pElems, 0, 0, nullptr);
    CoTaskMemFree(pages.pElems);
}

// The selected pages, step by step while the window goes on working.
void MainWindow::recognise() {
    CComPtr<IWFHandler> workflow;
    constexpr LONG recogniseStep = 5, selectedPages = 0x20000;
    if (FAILED(document->GetWorkflowHost(&workflow)) ||
        FAILED(workflow->SelectStep(recogniseStep, nullptr, nullptr)))
        return;
    workflow->SelectPages(selectedPages, 0);
    workflow->Execute(0, 2, 0);
}

LRESULT MainWindow::OnCommand(UINT, WPARAM command, LPARAM, BOOL&) {
    const int id = LOWORD(command);
    const auto button =
        std::find_if(std::begin(buttons), std::end(buttons), [&](const auto& row) { return row.id == id; });
    CComPtr<ITvc> pages;
    CComPtr<IIvc> image;
    if (id == ID_PROPERTIES)
        showProperties(thumbnails, u"Thumbnails");
    else if (id == ID_VIEWERPROPERTIES)
        showProperties(viewer, u"Image viewer");
    else if (id == ID_RECOGNISE)
        recognise();
    else if (id == ID_CONTROLS)
        ShowControlsDialog(m_hWnd);
    else if (!id || button == std::end(buttons))
        return 0;
    else if (button->imageCommand != IVC_SEPARATOR && ::IsChild(viewer, GetFocus()) &&
             SUCCEEDED(viewer.QueryControl(&image)))
        image->ExecuteCommand(button->imageCommand);
    else if (SUCCEEDED(thumbnails.QueryControl(&pages)))
        pages->ExecuteCommand(button->command);
    return 0;
}

LRESULT MainWindow::OnDestroy(UINT, WPARAM, LPARAM, BOOL&) {
    for (const auto& [host, cookie] :
         {std::pair(&thumbnails, thumbnailsCookie), std::pair(&viewer, viewerCookie)}) {
        CComPtr<IUnknown> control;
        if (cookie && SUCCEEDED(AtlAxGetControl(*host, &control)))
            AtlUnadvise(control, __uuidof(ICmnVisualUIHelperCallback), cookie);
    }
    PostQuitMessage(0);
    return 0;
}
