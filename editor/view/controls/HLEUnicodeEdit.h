// A text field that shows and takes any script, in dialogs that were made for ordinary controls.
#pragma once

#include "platform/mfc/Controls.h"
#include "toolkit/engine/LLERecords.h"

#include <functional>

// Destroys a dialog's item and lets `create` make another in its place, also in the tab order.
BOOL ReplaceDialogItem(UINT nID, CWnd* pDialog,
                       const std::function<BOOL(DWORD dwExStyle, DWORD dwStyle, const CRect& rect)>& create);

class CHLEUnicodeEdit : public CRichEditCtrl {
    DECLARE_DYNAMIC(CHLEUnicodeEdit)
public:
    enum : DWORD {
        NO_DRAG_DROP = 0x1,
        RICH_CLIPBOARD = 0x2, // also copies and pastes in the rich edit's own formats
        NO_UNICODE_PASTE = 0x4
    };
    static const UINT& MSG_UNICODECHAR; // inserts the UTF-16 code unit in wParam

    static BOOL InitRichEdit();
    BOOL Create(DWORD dwStyle, const RECT& rect, CWnd* pParent, UINT nID);
    BOOL Create(DWORD dwExStyle, DWORD dwStyle, const RECT& rect, CWnd* pParent, UINT nID);
    BOOL ReplaceDlgItem(UINT nID, CWnd* pDialog);

    void SetWindowText(LPCWSTR pszText);
    void SetText(const LLEString& text) { SetWindowText(text); }
    // Both return the number of characters; the buffer always gets a terminator.
    int GetWindowText(LPWSTR pszBuffer, int nSize) const;
    int GetSelText(LPWSTR pszBuffer, int nSize) const;
    LLEString GetText() const;
    LLEString GetSelText() const;
    void ReplaceSel(LPCWSTR pszText); // as much of it as the text limit allows

    void PreSubclassWindow() override;
    LRESULT WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) override;

    DWORD m_dwFlags = NO_DRAG_DROP | RICH_CLIPBOARD;

protected:
    afx_msg int OnCreate(LPCREATESTRUCT pCreate);
    afx_msg void OnLButtonDown(UINT nFlags, CPoint point);
    afx_msg LRESULT OnUnicodeChar(WPARAM nChar, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    void Insert(const CString& text, bool bReplaceAll);
    void InsertConverted(const CString& text, bool bReplaceAll);
    void CopySelection(bool bCut);
    void PasteText();

    int m_nVersion = -1; // of the rich edit: 1, 2, or 3 for any later one; 0: the window is none
};
