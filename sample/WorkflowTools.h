// The two workflow controls that have no place in the main window: the one that opens the assistant, and the
// viewer, in a window of its own.
#pragma once

#include "controls/workflow/control/WfcTypes.h"
#include "platform/atl/Host.h"
#include "sample/Session.h"

class WorkflowTools {
public:
    explicit WorkflowTools(Session& session) : session(session) {}

    // Each of these three asks for the file.
    void Create(HWND owner);
    void Edit(HWND owner);
    void Run(HWND owner); // shows the viewer

    void ShowViewer(HWND owner);
    void ShowStepProperties(HWND owner);
    void ShowViewerProperties(HWND owner);
    void Close(); // saves which steps are offered

private:
    CComPtr<IWfc> assistant(); // made when it is first needed

    Session& session;
    CComPtr<IWfc> control;
    CAxWindow viewerWindow;
};
