// The system's file dialog with labels in the language of the editor.
#pragma once

#include "editor/dialogs/HLEDialog.h"

class CHLEFileDialog : public CFileDialog {
public:
    using CFileDialog::CFileDialog;
    INT_PTR DoModal() override;

protected:
    virtual void OnInitDone(CWnd& dialog);
    virtual bool OnDialogMessage(CWnd& dialog, UINT nMessage, WPARAM wParam, LPARAM lParam) { return false; }

private:
    static UINT_PTR Hook(HWND hDialog, UINT nMessage, WPARAM wParam, LPARAM lParam);
};

// Picks the target of a hyperlink.
class CBrowseFileDlg : public CHLEFileDialog {
public:
    CBrowseFileDlg(CHLEView* pView, LPCWSTR pszFile, CWnd* pParent);

protected:
    void OnInitDone(CWnd& dialog) override;
    bool OnDialogMessage(CWnd& dialog, UINT nMessage, WPARAM wParam, LPARAM lParam) override;

private:
    const CHLEViewLink m_link;
    const CString m_strTitle;
};
