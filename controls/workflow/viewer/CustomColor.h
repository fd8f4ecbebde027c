// A colour that is either the user's own or automatic. An automatic one follows its default, which may be a
// colour of the system.
#pragma once

#include "platform/core/Types.h"

class CCustomColor {
public:
    // As it is stored.
    struct Record {
        DWORD typeWord;
        COLORREF value;
        DWORD defaultValue;
        BYTE defaultIsSysColor, custom;
        WORD padding;
    };
    static_assert(sizeof(Record) == 16);

    explicit CCustomColor(DWORD clrDefault = 0, bool bIsSysColor = false) {
        SetDefault(clrDefault, bIsSysColor);
    }

    void SetDefault(DWORD clrDefault, bool bIsSysColor); // a COLORREF or a COLOR_ index
    void SetColor(COLORREF color);
    COLORREF Reset(); // automatic again
    bool IsDefault() const { return !m_bCustom; }
    COLORREF GetColor() const { return m_bCustom ? m_clrValue : GetDefaultColor(); }
    COLORREF GetDefaultColor() const;

    Record ToRecord() const;
    void FromRecord(const Record& record);

private:
    COLORREF m_clrValue = 0;
    DWORD m_clrDefault = 0;
    bool m_bDefaultIsSysColor = false;
    bool m_bCustom = false;
};
