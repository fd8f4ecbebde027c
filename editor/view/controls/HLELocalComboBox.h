// The base of the editor's combo boxes: one font, and keys that work without a dialog manager.
#pragma once

#include "platform/mfc/Controls.h"

inline constexpr UINT HLEN_ESCAPE = NM_FIRST - 100; // Escape without an open list

class CHLELocalComboBox : public CComboBox {
public:
    static CFont& GetComboFont();
    static int GetFontHeight();
    static int GetAveCharWidth();
    // For owner-drawn lists of names: the height of an item in that window's font, and their order.
    static int CalcItemHeight(const CWnd& list);
    static int CompareItemTexts(const CWnd& list, const COMPAREITEMSTRUCT& items);

    void GetCurrentText(CString& text) const;
    void SetCurrentText(LPCTSTR pszText, BOOL bExact);
    BOOL LimitText(int nLimit);
    void SendNotify(UINT nCode);       // WM_NOTIFY to the owner
    void SendParentNotify(UINT nCode); // the same in the name of the parent

    // Enter is reported as NM_RETURN of the combo, Escape as NM_RETURN of its parent and as HLEN_ESCAPE.
    BOOL PreTranslateMessage(MSG* pMsg) override;
    void MeasureItem(LPMEASUREITEMSTRUCT pItem) override { pItem->itemHeight = UINT(CalcItemHeight(*this)); }
    int CompareItem(LPCOMPAREITEMSTRUCT pItems) override { return CompareItemTexts(*this, *pItems); }

    int m_nLineHeight = GetFontHeight();
    int m_nLimitText = 32;

protected:
    afx_msg int OnCreate(LPCREATESTRUCT pCreate);
    afx_msg LRESULT OnKeyDown(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    class CWndItem : public CWnd {
    public:
        explicit CWndItem(CHLELocalComboBox& combo) : m_combo(combo) {}

    private:
        LRESULT WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) override;
        CHLELocalComboBox& m_combo;
    };
    CWndItem m_editItem{*this};
};
