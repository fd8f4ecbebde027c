// The two workflow controls that have no place in the main window: the one that opens the assistant, and the
// viewer, in a window of its own.
#pragma once

#include "controls/workflow/control/WfcTypes.h"
#include "controls/workflow/viewer/WfvcTypes.h"
#include "platform/atl/Host.h"
#include "sample/AssistantFiles.h"
#include "sample/Session.h"

#include <functional>

class WorkflowTools {
public:
    using FileListener = std::function<void(RESOURCE_TYPE type, LPCWSTR path)>;

    WorkflowTools(Session& session, FileListener onWritten)
        : session(session), onWritten(std::move(onWritten)) {}

    // Each of these asks for the file.
    void Create(HWND owner);
    void Edit(HWND owner);
    void Run(HWND owner);              // shows the viewer
    void SaveZoneTemplate(HWND owner); // of the current page
    bool HasZones() const;

    void ShowViewer(HWND owner);
    void CloseViewer();
    bool IsViewerOpen() const { return viewerWindow.IsWindow(); }
    void ShowStepProperties(HWND owner);
    void ShowViewerProperties(HWND owner);
    void FollowDocument(); // the viewer shows the workflow of the active one
    void FollowLanguage();
    void ReloadViewer();
    void Close(); // saves which steps are offered

private:
    CComPtr<IWfc> assistant(); // made when it is first needed
    CComPtr<IWfvc> viewer();   // null while its window is closed

    Session& session;
    const FileListener onWritten;
    const AssistantFiles files{session.application};
    CComPtr<IWfc> control;
    CAxWindow viewerWindow;
};
