#include "sample/MainWindow.h"

#include "controls/thumbnails/TvcTypes.h"
#include "platform/com/Connect.h"
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/widgets/StatusBar.h"
#include "platform/widgets/ToolBar.h"
#include "sample/ControlsDialog.h"
#include "sample/ids.h"

#include <algorithm>

namespace {

const struct {
    int id; // 0: a separator
    LPCWSTR title;
    TVCCOMMAND command; // of the thumbnail control
} buttons[] = {
    {ID_UNDO, u"Undo", TVC_UNDO},
    {ID_REDO, u"Redo", TVC_REDO},
    {0, nullptr, {}},
    {ID_SELECTALL, u"Select all", TVC_SELECTALL},
    {ID_GOTO, u"Go to …", TVC_GOTOPAGE},
    {0, nullptr, {}},
    {ID_PROPERTIES, u"Properties …", {}},
    {ID_CONTROLS, u"Controls …", {}},
};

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

LRESULT MainWindow::OnCreate(UINT, WPARAM, LPARAM, BOOL&) {
    makeBars();
    RECT client;
    GetClientRect(&client);
    thumbnails.Create(m_hWnd, client, nullptr, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN);
    CComPtr<IUnknown> control;
    CComPtr<ITvc> view;
    if (FAILED(thumbnails.CreateControlEx(u"Lumeric.Tvc", nullptr, nullptr, &control)) ||
        FAILED(thumbnails.QueryControl(&view)))
        return -1;
    CComPtr<IUnknown> listener = new StatusListener(*this);
    AtlAdvise(control, listener, __uuidof(ICmnVisualUIHelperCallback), &statusCookie);
    view->put_EnableMulticolumn(VARIANT_TRUE);
    return SUCCEEDED(view->Attach(document)) ? 0 : -1;
}

LRESULT MainWindow::OnSize(UINT, WPARAM, LPARAM, BOOL&) {
    RECT client, bar, line;
    GetClientRect(&client);
    SendMessageW(tools, TB_AUTOSIZE, 0, 0);
    SendMessageW(status, WM_SIZE, 0, 0);
    ::GetWindowRect(tools, &bar);
    ::GetWindowRect(status, &line);
    const int top = bar.bottom - bar.top, bottom = client.bottom - (line.bottom - line.top);
    thumbnails.MoveWindow(0, top, client.right, std::max(0, bottom - top));
    return 0;
}

LRESULT MainWindow::OnSetFocus(UINT, WPARAM, LPARAM, BOOL&) {
    thumbnails.SetFocus();
    return 0;
}

void MainWindow::showProperties() {
    CComPtr<IUnknown> control;
    CComPtr<ISpecifyPropertyPages> source;
    CAUUID pages{};
    AtlAxGetControl(thumbnails, &control);
    if (FAILED(control->QueryInterface(&source)) || FAILED(source->GetPages(&pages)))
        return;
    OleCreatePropertyFrame(m_hWnd, 0, 0, u"Thumbnails", 1, &control.p, pages.cElems, pages.pElems, 0, 0,
                           nullptr);
    CoTaskMemFree(pages.pElems);
}

LRESULT MainWindow::OnCommand(UINT, WPARAM command, LPARAM, BOOL&) {
    const int id = LOWORD(command);
    const auto button =
        std::find_if(std::begin(buttons), std::end(buttons), [&](const auto& row) { return row.id == id; });
    CComPtr<ITvc> view;
    if (id == ID_PROPERTIES)
        showProperties();
    else if (id == ID_CONTROLS)
        ShowControlsDialog(m_hWnd);
    else if (id && button != std::end(buttons) && SUCCEEDED(thumbnails.QueryControl(&view)))
        view->ExecuteCommand(button->command);
    return 0;
}

LRESULT MainWindow::OnDestroy(UINT, WPARAM, LPARAM, BOOL&) {
    CComPtr<IUnknown> control;
    if (SUCCEEDED(AtlAxGetControl(thumbnails, &control)) && statusCookie)
        AtlUnadvise(control, __uuidof(ICmnVisualUIHelperCallback), statusCookie);
    PostQuitMessage(0);
    return 0;
}
