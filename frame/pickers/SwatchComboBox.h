// Drop-down lists that show a small picture before each name: the family of colour, pattern and corner
// pickers. Their combo boxes are owner-drawn, have strings, and keep what an entry stands for as its item
// data.
#pragma once

#include "platform/mfc/Controls.h"

class CHLESwatchComboBox : public CComboBox {
public:
    void DrawItem(LPDRAWITEMSTRUCT item) override;
    void MeasureItem(LPMEASUREITEMSTRUCT item) override;
    int CompareItem(LPCOMPAREITEMSTRUCT) override { return 0; }

protected:
    void AddItem(const CString& name, DWORD value);
    void AddItem(UINT nameId, DWORD value);

    // `swatch` is a square; an override may return a wider rectangle.
    virtual CRect GetSwatch(const CRect& square) const { return square; }
    virtual void DrawSwatch(CDC& dc, CRect swatch, DWORD value) = 0;
    virtual CString GetItemName(int item, bool inField) const;
    virtual COLORREF GetGround(bool selected) const;
};

// Of any combo box: the selected entry's item data, -1 without one.
int GetComboSelItemData(const CComboBox& combo);
// Selects the first entry with that item data; without one the selection stays.
int SelectComboItemByData(CComboBox& combo, int value);
