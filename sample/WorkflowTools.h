// The two workflow controls that have no place in the main window: the one that opens the assistant, and the
// viewer, in a window of its own.
#pragma once

#include "controls/workflow/control/WfcTypes.h"
#include "platform/atl/Host.h"
#include "sample/Session.h"

#include <functional>

class WorkflowTools {
public:
    WorkflowTools(Session& session, std::function<void(LPCWSTR path)> onWritten)
        : session(session), onWritten(std::move(onWritten)) {}

    // Each of these three asks for the file.
    void Create(HWND owner);
    void Edit(HWND owner);
    void Run(HWND owner); // shows the viewer

    void ShowViewer(HWND owner);
    void ShowStepProperties(HWND owner);
    void ShowViewerProperties(HWND owner);
    void FollowDocument(); // the viewer shows the workflow of the active one
    void Close();          // saves which steps are offered

private:
    CComPtr<IWfc> assistant(); // made when it is first needed

    Session& session;
    const std::function<void(LPCWSTR path)> onWritten; // after the assistant has saved a workflow
    CComPtr<IWfc> control;
    CAxWindow viewerWindow;
};
