// The modeless list of what the last run reported. It lives as long as the bar's window; closing only hides
// it.
#pragma once

#include "controls/workflow/bar/ResourceIds.h"
#include "platform/atl/Window.h"
#include "platform/widgets/Header.h"
#include "toolkit/docking/AlphaImageList.h"
#include "toolkit/framework/WorkflowView.h"

#include <array>
#include <vector>

inline constexpr UINT WM_WBC_UPDATEWFRESULT = 0x8064; // to the bar; lParam 0 rebuilds the list, 1 updates it
inline constexpr UINT WM_WBC_UPDATERESULTUI = 0x8065; // to the dialog, after its layout was loaded

struct WBCRESULTENTRY {
    LONG id = 0;
    LONG severities = 0;
    std::array<CString, 3> texts; // object, action, message
};

class CWorkflowResultDlg : public CDialogImpl<CWorkflowResultDlg> {
public:
    enum { IDD = IDD_WBC_RESULTS };

    // Stored with the bar's properties.
    struct Layout {
        LONG m_dwSeverityFlags = HM::WFSEVERITY_ERROR; // the kinds that are listed
        // On a screen of 96 dpi.
        LONG m_nWidthType = 100, m_nWidthObject = 100, m_nWidthAction = 100, m_nWidthMessage = 1000;
        LONG m_nX = 100, m_nY = 100; // on the screen
    } m_layout;

    void OnUpdateResult(HM::IHollowmere* pRoot, bool inPlace); // without a root there are no results
    void UpdateLanguage();

    BEGIN_MSG_MAP(CWorkflowResultDlg)
    MESSAGE_HANDLER(WM_INITDIALOG, OnInitDialog)
    COMMAND_RANGE_HANDLER(IDOK, IDCANCEL, OnHide)
    COMMAND_RANGE_HANDLER(IDC_WBC_WARNINGS, IDC_WBC_INFORMATION, OnSeverity)
    MESSAGE_HANDLER(WM_WBC_UPDATERESULTUI, OnUpdateUI)
    MESSAGE_HANDLER(WM_MOVE, OnMove)
    MESSAGE_HANDLER(WM_HELP, OnHelpInfo)
    MESSAGE_HANDLER(WM_SYSCOMMAND, OnSysCommand)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    MESSAGE_HANDLER(WM_SHOWWINDOW, OnShowWindow)
    ALT_MSG_MAP(listMap)
    NOTIFY_CODE_HANDLER(HDN_ENDTRACKW, OnColumnChanged)
    END_MSG_MAP()

private:
    static constexpr DWORD listMap = 1;

    LRESULT OnInitDialog(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnHide(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled);
    LRESULT OnSeverity(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled);
    LRESULT OnUpdateUI(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnMove(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnHelpInfo(UINT uMsg, WPARAM wParam, LPARAM info, BOOL& bHandled);
    LRESULT OnSysCommand(UINT uMsg, WPARAM command, LPARAM lParam, BOOL& bHandled);
    LRESULT OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnShowWindow(UINT uMsg, WPARAM shown, LPARAM lParam, BOOL& bHandled);
    LRESULT OnColumnChanged(int idCtrl, NMHDR* pHeader, BOOL& bHandled);

    void SetColumnTitles(UINT message); // inserts or changes the columns
    void FillList(bool inPlace);
    bool RowShows(int row, const WBCRESULTENTRY& entry) const;
    void InsertRow(int row, const WBCRESULTENTRY& entry);

    std::vector<WBCRESULTENTRY> m_lstResults;
    CContainedWindow m_wndList{this, listMap};
    SKIN::CAlphaImageList m_images{{16, 16}};
    std::vector<int> m_kindImages; // in the order of the kinds; -1 for a missing picture
};
