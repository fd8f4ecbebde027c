// Asks for the program that edits pictures: one of those installed, or any other by its file.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "toolkit/framework/Root.h"

#include <vector>

class CEditWithDlg : public CHLEDialog {
public:
    // The root makes the file dialog. The current program, if there is one, is selected at first.
    CEditWithDlg(CHLEView* pView, HM::IP<HM::IHollowmere> pHollowmere, const CString& strCurAppPath);
    CString GetCurAppPath() const { return m_strCurAppPath; } // after IDOK, the chosen one

    static CString GetDefaultAppPath();
    // A relative name means a program of the system folder, never one of the folder in which it is started.
    static CString CompleteAppPath(const CString& strPath);

private:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    afx_msg void OnChooseOther();
    afx_msg void OnAppListDblClk(NMHDR* pHeader, LRESULT* pResult);
    afx_msg void OnAppListItemChanged(NMHDR* pHeader, LRESULT* pResult);
    DECLARE_MESSAGE_MAP()

    void InitAppNameList();
    int InsertItem(const CString& strPath); // these return a row, or -1
    int FindItem(const CString& strPath) const;
    int GetSelectedItem() const { return m_AppList.GetNextItem(-1, LVNI_SELECTED); }
    void SetSelectedItem(int nItem);
    void SelectProgram(const CString& strPath);
    CString AskForProgram();

    CListCtrl m_AppList;
    CImageList m_ImageList;
    std::vector<CString> m_arrAppPaths; // a row's item data is its index here
    CString m_strCurAppPath;
    const HM::IP<HM::IHollowmere> m_pHollowmere;
};
