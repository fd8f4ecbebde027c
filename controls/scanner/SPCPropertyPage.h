// The two pages of the tabbed settings window. Each joins a property page with the logic of its items.
#pragma once

#include "controls/scanner/BaseAdvHandler.h"
#include "controls/scanner/BaseGeneralHandler.h"
#include "frame/control/DialogHelp.h"

// Base of both pages: it carries the mask, reports changes, saves on Apply and answers help
// requests. Settings and help are held by reference and must outlive the page.
class CSPCPropertyPage : public CPropertyPage {
public:
    // OnInitDialog reads it; if it were still 0 then, all rows would be hidden.
    DWORD m_dwCtrlsMask = 0; // the IESPCCtrls that are shown; set before the page opens

protected:
    CSPCPropertyPage(CScannerSettings& settings, const char* szName, UINT nTemplateID, UINT nCaptionID,
                     const CDialogHelp& help);

    DECLARE_MESSAGE_MAP()
    BOOL OnApply() override;
    void SetSettingsModified();

    // Only the pointer is kept, so the text must outlive the page; both pages pass a literal.
    const char* const m_szName; // in the log

private:
    afx_msg BOOL OnHelpInfo(HELPINFO* pInfo) { return m_help.OnHelpInfo(*this, *pInfo); }
    afx_msg void OnContextMenu(CWnd* pWnd, CPoint point) { m_help.OnContextMenu(*this, pWnd); }

    CScannerSettings& m_settings;
    const CDialogHelp& m_help;
};

// The handler is a private base. UpdateGenControls alone is made public, so that the sheet can
// refresh the page after loading the defaults.
class CSPCGeneralPage : public CSPCPropertyPage, private CBaseGeneralHandler {
public:
    explicit CSPCGeneralPage(CScannerSettings& settings);
    using CBaseGeneralHandler::UpdateGenControls;

protected:
    DECLARE_MESSAGE_MAP()
    void DoDataExchange(CDataExchange* pDX) override { BindGenControls(pDX); }
    BOOL OnInitDialog() override;
    BOOL OnSetActive() override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;

private:
    afx_msg void OnHScroll(UINT nSBCode, UINT nPos, CScrollBar* pScrollBar);
};

// The order of the bases matters: the constructor passes m_szName to CBaseAdvHandler, so
// CSPCPropertyPage has to be built first.
class CSPCAdvancedPage : public CSPCPropertyPage, private CBaseAdvHandler {
public:
    explicit CSPCAdvancedPage(CScannerSettings& settings);
    using CBaseAdvHandler::UpdateAdvControls;

protected:
    void DoDataExchange(CDataExchange* pDX) override { BindAdvControls(pDX); }
    BOOL OnInitDialog() override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
};
