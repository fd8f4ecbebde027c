// Picks a colour from a list: automatic, one of the named colours, or any other through the system's dialog.
// What was picked is read with GetComboSelItemData and is a COLORREF or one of the automatic values of
// HLEColors.h.
//
// The parent may be a window of either class library; both kinds of reflection reach the same handler.
#pragma once

#include "frame/pickers/SwatchComboBox.h"

class CHLEColorComboBox : public CHLESwatchComboBox {
public:
    // `bAutoText`: automatic means the colour of text, otherwise the background colour.
    void Fill(BOOL bAutoText, BOOL bAddAutomatic);
    // A colour that isn't in the list becomes that of the last entry.
    int SetColor(COLORREF color);

protected:
    // A choice was made. Returns TRUE when the user cancelled it, so that the parent is not notified.
    virtual BOOL OnSelEndOk();
    virtual COLORREF GetDrawColor(COLORREF color) const;

    CRect GetSwatch(const CRect& square) const override;
    void DrawSwatch(CDC& dc, CRect swatch, DWORD value) override;
    CString GetItemName(int item, bool inField) const override;

    afx_msg LRESULT OnHostReflection(WPARAM wParam, LPARAM lParam);
    afx_msg LRESULT OnSetCurSel(WPARAM item, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

private:
    int m_nMoreColorsItem = -1;
    int m_nSettledItem = -1; // what a cancelled choice goes back to
};
