// A drop-down for any script: a Unicode edit, a button and a popup list.
#pragma once

#include "editor/view/controls/HLEUnicodeEdit.h"
#include "editor/view/controls/HLEUnicodeListBox.h"

class CHLEUnicodeComboBox : public CWnd {
    DECLARE_DYNAMIC(CHLEUnicodeComboBox)
public:
    CHLEUnicodeComboBox() : m_list(*this) {}
    ~CHLEUnicodeComboBox() override { DestroyWindow(); }

    BOOL Create(DWORD dwExStyle, DWORD dwStyle, const RECT& rect, CWnd* pParent, UINT nID);
    BOOL ReplaceDlgItem(UINT nID, CWnd* pDialog);

    void SetEditMode(BOOL bButton); // without the button the list does not open
    void ShowDropDown(BOOL bShow);

    CHLEUnicodeEdit& GetEdit() { return m_edit; }
    CButton& GetButton() { return m_button; }
    CHLEUnicodeListBox& GetListBox() { return m_list.m_listBox; }

    int m_nMaxDropHeight = 100;

protected:
    afx_msg int OnCreate(LPCREATESTRUCT pCreate);
    afx_msg void OnDestroy();
    afx_msg void OnSize(UINT nType, int cx, int cy);
    afx_msg void OnSetFocus(CWnd* pOld);
    afx_msg void OnEnable(BOOL bEnable);
    afx_msg void OnButton();
    afx_msg void OnEditKey(NMHDR* pHeader, LRESULT* pResult);
    DECLARE_MESSAGE_MAP()

private:
    class CComboButton : public CButton {
    public:
        void DrawItem(LPDRAWITEMSTRUCT pItem) override;
    };
    class CComboListBox : public CHLEUnicodeListBox {
    public:
        explicit CComboListBox(CHLEUnicodeComboBox& combo) : m_combo(combo) {}

    private:
        LRESULT WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) override;
        bool SelectItemAt(CPoint point);
        CHLEUnicodeComboBox& m_combo;
    };
    class CComboList : public CWnd {
    public:
        explicit CComboList(CHLEUnicodeComboBox& combo) : m_listBox(combo), m_combo(combo) {}
        CComboListBox m_listBox;

    private:
        LRESULT WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) override;
        CHLEUnicodeComboBox& m_combo;
    };

    void RecalcLayout();
    void CommitSelection();

    CComboButton m_button;
    CHLEUnicodeEdit m_edit;
    CComboList m_list;
    BOOL m_bButtonMode = TRUE;
    CFont m_font;
};
