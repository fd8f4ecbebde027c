// What the style combo and the style list have in common: items that own a style and show its kind.
#pragma once

#include "editor/view/controls/StyleDesc.h"
#include "platform/mfc/Controls.h"

#include <list>

// `Base` is a combo box or a list box with strings.
template <class Base>
class CStyleItems : public Base {
public:
    CStyleDesc* GetItemStyle(int nIndex) const { // null for an invalid index
        const bool bValid = nIndex >= 0 && nIndex < this->GetCount();
        return bValid ? static_cast<CStyleDesc*>(this->GetItemDataPtr(nIndex)) : nullptr;
    }

    // With `bSelect` the selection goes to the style, or is cleared when there is none.
    BOOL FindStyle(LPCTSTR pszName, BOOL bParagraph, BOOL bSelect) {
        int nFound = -1;
        for (int nIndex = 0; nIndex < this->GetCount() && nFound < 0; ++nIndex)
            if (const CStyleDesc* pStyle = GetItemStyle(nIndex))
                if (pStyle->IsParagraph() == bool(bParagraph) && pStyle->GetName() == pszName)
                    nFound = nIndex;
        if (bSelect && this->GetCurSel() != nFound)
            this->SetCurSel(nFound);
        return nFound >= 0;
    }

    void ResetContent() {
        Base::ResetContent();
        m_styles.clear();
    }

protected:
    int AddStyle(CStyleDesc style) { // the new item; -1 when the style is there already
        return FindStyle(style.GetName(), style.IsParagraph(), FALSE) ? -1 : InsertStyle(std::move(style));
    }
    int InsertStyle(CStyleDesc style) {
        const int nIndex = this->AddString(style.GetTitle());
        if (nIndex >= 0)
            this->SetItemDataPtr(nIndex, &m_styles.emplace_back(std::move(style)));
        return nIndex;
    }

    std::list<CStyleDesc> m_styles; // what the items' data point to
};

// Background, focus, the glyph of the style's kind and its name; `pStyle` may be null.
void DrawStyleItem(const DRAWITEMSTRUCT& item, const CStyleDesc* pStyle, bool bEnabled);
