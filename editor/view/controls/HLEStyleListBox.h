// The paragraph and character styles in the style dialog.
#pragma once

#include "editor/view/controls/StyleItems.h"

class CHLEStyleListBox : public CStyleItems<CListBox> {
public:
    // All four select the style. Adding fails when a style of that kind and name is there already.
    BOOL AddParaStyle(const LLEParaStyle& style) { return AddAndSelect(CStyleDesc(style)); }
    BOOL AddCharStyle(const LLECharStyle& style) { return AddAndSelect(CStyleDesc(style)); }
    void ReplaceParaStyle(int nIndex, const LLEParaStyle& style) { Replace(nIndex, CStyleDesc(style)); }
    void ReplaceCharStyle(int nIndex, const LLECharStyle& style) { Replace(nIndex, CStyleDesc(style)); }

    void DrawItem(LPDRAWITEMSTRUCT pItem) override;
    void MeasureItem(LPMEASUREITEMSTRUCT pItem) override;
    int CompareItem(LPCOMPAREITEMSTRUCT pItems) override;

private:
    BOOL AddAndSelect(CStyleDesc style);
    void Replace(int nIndex, CStyleDesc style);
};
