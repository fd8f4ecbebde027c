// Passes a dialog's requests for help to the application: F1 asks for the dialog's topic, "What's this?" and
// a right click for the topic of one control.
#pragma once

#include "platform/mfc/Wnd.h"

// Takes the requests in place of the application's notification hub.
class CHelpChannel {
public:
    virtual void Ask(HWND hWnd, UINT nCommand, DWORD_PTR data) const = 0;

protected:
    ~CHelpChannel() = default;
};

struct CDialogHelp {
    int code;                   // identifies to the application the control that owns the dialog
    DWORD topic;                // 0: the dialog has none
    const DWORD* controlTopics; // pairs of control id and topic, ended by two zeros
    const CHelpChannel* channel = nullptr;

    BOOL OnHelpInfo(const CWnd& dialog, const HELPINFO& info) const; // returns TRUE
    void OnContextMenu(const CWnd& dialog, const CWnd* pClicked) const;
    void ShowTopic(const CWnd& dialog) const;
};
