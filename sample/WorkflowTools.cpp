#include "sample/WorkflowTools.h"

#include "controls/workflow/viewer/WfvcTypes.h"
#include "platform/com/Streams.h"
#include "platform/dialogs/CommonDialog.h"
#include "sample/Dialogs.h"
#include "sample/Settings.h"

namespace {

constexpr LPCWSTR controlSetting = u"Lumeric.Wfc";
constexpr SIZE viewerSize{720, 300};
constexpr int viewerMargin = 40;

// Null when the person cancels.
CComBSTR askForWorkflow(HWND owner, LPCWSTR title, bool isNew) {
    WCHAR path[4096] = {};
    OPENFILENAMEW request{};
    request.lStructSize = sizeof request;
    request.hwndOwner = owner;
    request.lpstrFilter = u"Workflows (*.xwf)\0*.xwf\0";
    request.lpstrFile = path;
    request.nMaxFile = DWORD(std::size(path));
    request.lpstrTitle = title;
    request.lpstrDefExt = u"xwf";
    request.Flags = OFN_HIDEREADONLY | (isNew ? OFN_OVERWRITEPROMPT : OFN_FILEMUSTEXIST);
    return (isNew ? GetSaveFileNameW(&request) : GetOpenFileNameW(&request)) ? CComBSTR(path) : CComBSTR();
}

} // namespace

CComPtr<IWfc> WorkflowTools::assistant() {
    if (control || FAILED(control.CoCreateInstance(CLSID_Wfc)))
        return control;
    LoadControl(controlSetting, control);
    control->Attach(session.application);
    return control;
}

void WorkflowTools::Create(HWND owner) {
    if (const CComBSTR path = askForWorkflow(owner, u"New Workflow", true);
        path && assistant() && control->CreateWorkflow(path) == S_OK)
        onWritten(path);
}

void WorkflowTools::Edit(HWND owner) {
    if (const CComBSTR path = askForWorkflow(owner, u"Edit Workflow", false);
        path && assistant() && control->ModifyWorkflow(path) == S_OK)
        onWritten(path);
}

void WorkflowTools::Run(HWND owner) {
    if (const CComBSTR path = askForWorkflow(owner, u"Run Workflow", false)) {
        ShowViewer(owner);
        session.RunFile(path);
    }
}

// Closing the window ends the control; the next call makes both anew.
void WorkflowTools::ShowViewer(HWND owner) {
    if (viewerWindow.IsWindow())
        return;
    RECT place;
    GetWindowRect(owner, &place);
    InflateRect(&place, -viewerMargin, -viewerMargin);
    place.left = std::max(place.left, place.right - viewerSize.cx);
    place.top = std::max(place.top, place.bottom - viewerSize.cy);
    viewerWindow.m_hWnd = nullptr;
    viewerWindow.Create(owner, place, nullptr,
                        WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_VISIBLE, WS_EX_TOOLWINDOW);
    CComPtr<IWfvc> viewer;
    if (SUCCEEDED(viewerWindow.CreateControl(u"Lumeric.Wfvc")) &&
        SUCCEEDED(viewerWindow.QueryControl(&viewer)))
        viewer->Attach(session.document);
    viewerWindow.SetWindowText(u"Workflow Viewer");
}

void WorkflowTools::FollowDocument() {
    if (CComPtr<IWfvc> viewer; viewerWindow.IsWindow() && SUCCEEDED(viewerWindow.QueryControl(&viewer)))
        viewer->Attach(session.document);
}

void WorkflowTools::ShowStepProperties(HWND owner) {
    ShowPropertyPages(owner, u"Workflow Assistant", assistant());
}

void WorkflowTools::ShowViewerProperties(HWND owner) {
    ShowViewer(owner);
    if (CComPtr<IWfvc> viewer; SUCCEEDED(viewerWindow.QueryControl(&viewer)))
        ShowPropertyPages(owner, u"Workflow Viewer", viewer);
}

void WorkflowTools::Close() {
    SaveControl(controlSetting, control);
    control.Release();
    if (viewerWindow.IsWindow())
        viewerWindow.DestroyWindow();
}
