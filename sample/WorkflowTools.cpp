/*
 * Passes the workflow files that a person chooses to the assistant control or to the session, and
 * runs the viewer's window. The assistant is made at the first need and held in `control` until
 * Close. The viewer is held by its window alone and is fetched from there at each use, so an open
 * window is the one sign that it exists. Files that were written are reported through onWritten.
 */
#include "sample/WorkflowTools.h"

#include "platform/core/Translation.h"
#include "platform/dialogs/CommonDialog.h"
#include "sample/Dialogs.h"
#include "sample/ResourceFolders.h"
#include "sample/Settings.h"
#include "toolkit/framework/workflow/FileDialogs.h"
#include "toolkit/framework/workflow/TemplateDialogs.h"
#include "toolkit/host/HostObjects.h"

using platform::tr;

namespace {

constexpr LPCWSTR assistantClass = u"Lumeric.Wfc", viewerClass = u"Lumeric.Wfvc"; // and their settings' names
constexpr SIZE viewerSize{720, 300};

// Null when the person cancels.
CComBSTR askForWorkflow(HWND owner, LPCWSTR title, bool isNew) {
    const std::u16string path = HM::askForWorkflowFile(
        {.owner = owner, .saving = isNew, .title = title, .folder = ResourceFolder(RES_TYPE_WORKFLOW)});
    // A default CComBSTR is null, but one made from an empty string is not. The callers test for
    // null to notice a cancelled dialog.
    return path.empty() ? CComBSTR() : CComBSTR(path.c_str());
}

store::PageRef currentPage(IHDocument* document) {
    const store::Document& data = StoreOf(document)->data;
    return data.at(data.active);
}

} // namespace

// ---- files ----

CComPtr<IWfc> WorkflowTools::assistant() {
    // After a failed creation this returns null, and the next call tries again.
    if (control || FAILED(control.CoCreateInstance(CLSID_Wfc)))
        return control;
    LoadControl(assistantClass, control);
    control->Attach(session.application);
    return control;
}

void WorkflowTools::Create(HWND owner) {
    // The order of the tests matters: after a cancelled dialog no control is made. The result is
    // compared with S_OK because another success code, such as S_FALSE, must not be reported as a
    // written file.
    if (const CComBSTR path = askForWorkflow(owner, tr(u"New Workflow"), true);
        path && assistant() && control->CreateWorkflow(path) == S_OK)
        onWritten(RES_TYPE_WORKFLOW, path);
}

void WorkflowTools::Edit(HWND owner) {
    if (const CComBSTR path = askForWorkflow(owner, tr(u"Edit Workflow"), false);
        path && assistant() && control->ModifyWorkflow(path) == S_OK)
        onWritten(RES_TYPE_WORKFLOW, path);
}

void WorkflowTools::Run(HWND owner) {
    if (const CComBSTR path = askForWorkflow(owner, tr(u"Run Workflow"), false)) {
        // The viewer is opened first, so it is already attached to the document when the run
        // begins.
        ShowViewer(owner);
        session.RunFile(path);
    }
}

bool WorkflowTools::HasZones() const {
    const store::PageRef page = currentPage(session.document);
    // There may be no current page, so that is tested before its zones are reached.
    return page && !page->zones->order.empty();
}

void WorkflowTools::SaveZoneTemplate(HWND owner) {
    const std::u16string path =
        HM::createZoneTemplate(owner, ResourceFolder(RES_TYPE_ZONETEMPLATE), currentPage(session.document));
    if (!path.empty())
        onWritten(RES_TYPE_ZONETEMPLATE, path.c_str());
}

void WorkflowTools::ShowStepProperties(HWND owner) {
    ShowPropertyPages(owner, tr(u"Workflow Assistant"), assistant());
}

// ---- the viewer ----

CComPtr<IWfvc> WorkflowTools::viewer() {
    CComPtr<IWfvc> shown;
    if (viewerWindow.IsWindow())
        viewerWindow.QueryControl(&shown);
    return shown;
}

// Closing the window ends the control; the next call makes both anew.
void WorkflowTools::ShowViewer(HWND owner) {
    if (viewerWindow.IsWindow())
        return;
    // The handle has to be stored before the next two calls, as viewer() finds the control through
    // it.
    viewerWindow.m_hWnd = ShowFloatingControl(owner, tr(u"Workflow Viewer"), viewerClass, viewerSize);
    LoadControl(viewerClass, viewer());
    FollowDocument();
}

void WorkflowTools::CloseViewer() {
    if (viewerWindow.IsWindow())
        viewerWindow.DestroyWindow();
}

void WorkflowTools::FollowDocument() {
    // With the window closed there is nothing to attach; ShowViewer calls this again when it opens
    // one.
    if (const CComPtr<IWfvc> shown = viewer())
        shown->Attach(session.document);
}

void WorkflowTools::FollowLanguage() {
    if (!viewerWindow.IsWindow())
        return;
    // The title was translated when the window was made, so it has to be set anew.
    viewerWindow.SetWindowText(tr(u"Workflow Viewer"));
    RedrawWindow(viewerWindow, nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
}

// The viewer follows a run by itself.
void WorkflowTools::ReloadViewer() {
    // During a run the viewer is left alone.
    if (const CComPtr<IWfvc> shown = viewer(); shown && !session.IsRunning())
        shown->Reload();
}

// The pages need the control, which is only to be seen while they are open, unless it was before.
void WorkflowTools::ShowViewerProperties(HWND owner) {
    const bool wasShown = viewerWindow.IsWindow();
    ShowViewer(owner);
    if (const CComPtr<IWfvc> shown = viewer()) {
        ShowPropertyPages(owner, tr(u"Workflow Viewer"), shown);
        // Saved before the window can be destroyed below, since the control ends with it.
        // ShowViewer loads these settings into the next one.
        SaveControl(viewerClass, shown);
    }
    // Only a window that was opened for the pages is closed again, and it may already be gone by
    // now.
    if (!wasShown && viewerWindow.IsWindow())
        viewerWindow.DestroyWindow();
}

void WorkflowTools::Close() {
    // The settings are read from the control, so they are saved before it is released.
    SaveControl(assistantClass, control);
    control.Release();
    CloseViewer();
}
