// The library's controls in the main window: which there are, and what a host does with each.
#pragma once

#include "frame/control/CmnVisual.h"
#include "platform/atl/Host.h"
#include "sample/Layout.h"
#include "toolkit/host/HostDocument.h"

#include <functional>
#include <span>

struct PaneRow {
    Place place;
    LPCWSTR className;                                          // its ProgID
    LPCWSTR title;                                              // in English
    HRESULT (*attach)(IUnknown* control, IHDocument* document); // again whenever another one becomes active
    void (*firstSettings)(IUnknown* control) = nullptr;         // unless saved ones were loaded
    void (*restore)(IUnknown* control) = nullptr;               // what it doesn't take over from saved ones
    void (*opened)(IUnknown* control) = nullptr;                // once it is attached: what it doesn't save
    void (*closing)(IUnknown* control) = nullptr;               // keeps that
};
std::span<const PaneRow> PaneRows(); // in the order in which F6 visits them

class Pane {
public:
    using StatusLine = std::function<void(LPCWSTR text)>;

    explicit Pane(const PaneRow& row) : row(row) {}

    // Creates the control with the properties that it had last time.
    bool Create(HWND parent, StatusLine showStatus);
    bool Open(IHDocument* document); // attaches it for the first time
    void Close();                    // saves its properties
    void Attach(IHDocument* document) { row.attach(control, document); }

    bool Contains(HWND other) const { return other == window || window.IsChild(other); }
    void ShowProperties();

    const PaneRow& row;
    CAxWindow window;
    CComQIPtr<ICmnVisualUIHelper> commands; // null for a control without any

private:
    bool createFromSettings();

    CComPtr<IUnknown> control;
    DWORD listenerCookie = 0;
};
