// Edits the named colours of a control: a list with a row for each coloured element, and beside it two
// labelled pickers for the one or two colours of the selected row. The colours live in the control; the page
// that hosts the list gives access to them. Choices are kept in the rows until SaveColorItems writes them.
#pragma once

#include "frame/pickers/ColorPropertCombobox.h"

// Each colour is named by the dispatch id of its property. All functions return whether they succeeded.
class IColorCallback {
public:
    virtual BOOL GetColor(LONG id, COLORREF* color) = 0;
    virtual BOOL SetColor(LONG id, COLORREF color) = 0;
    virtual BOOL IsAutoColor(LONG id, BOOL* automatic) = 0;
    // FALSE ends the automatic state; SetColor follows.
    virtual BOOL ResetAutoColor(LONG id, BOOL automatic) = 0;
    virtual BOOL GetAutoColor(LONG id, COLORREF* color) = 0; // as shown while automatic

protected:
    ~IColorCallback() = default;
};

struct CColorItem {
    struct Color {
        CString m_sLabel;
        LONG m_did = -1; // no such colour
        COLORREF m_clr = 0x0FFFFFFF;
        COLORREF m_clrAuto = 0; // as it was when the row was added
        BOOL m_bAuto = TRUE;
    };
    CString m_sTitle;
    Color m_colors[2];
    DWORD m_clrStateItem; // which colours may be edited: 0 none, 1 the first, 2 the second, else both

    bool IsEditable(int color) const { return m_clrStateItem != 0 && m_clrStateItem != DWORD(2 - color); }
};

class CColorListCtrl : public CListCtrl {
public:
    ~CColorListCtrl() override { DestroyWindow(); } // while the rows can still be freed

    // The page sets these before it adds rows.
    HWND m_hwndLabelClr1 = nullptr, m_hwndLabelClr2 = nullptr;
    CColorPropertCombobox *m_pComboClr1 = nullptr, *m_pComboClr2 = nullptr;
    IColorCallback* m_pColorCallback = nullptr;

    BOOL IsCorrectEnviron();
    // An id of -1: the row has no such colour.
    BOOL AddColorItem(CString sTitle, CString sLabelClr1, CString sLabelClr2, LONG didColor1, LONG didColor2,
                      DWORD clrStateItem);
    // Applies a choice in one of the pickers to every row that shows the same property.
    BOOL SetItemColor(CColorPropertCombobox* pColorComboBox, COLORREF rfColor, BOOL bAuto);
    BOOL SaveColorItems();
    void SetAllToDefaults(); // writes at once

    virtual void OnDestroy();

protected:
    afx_msg void OnLvnItemchanged(NMHDR* notification, LRESULT* result);
    DECLARE_MESSAGE_MAP()

private:
    CColorItem* GetColorItem(int row) const { return reinterpret_cast<CColorItem*>(GetItemData(row)); }
    CColorPropertCombobox& GetPicker(int color) const { return *(color == 0 ? m_pComboClr1 : m_pComboClr2); }
    HWND GetLabel(int color) const { return color == 0 ? m_hwndLabelClr1 : m_hwndLabelClr2; }
    bool ReadColor(CColorItem::Color& color);
    bool SaveColor(const CColorItem::Color& color);
    bool ResetColor(CColorItem::Color& color);
    void ShowColor(int color, const CColorItem& item);
};
