// The combo boxes for font, size and scale that the format bar and the font dialog share.
#pragma once

#include "editor/view/controls/HLELocalComboBox.h"
#include "toolkit/store/LLEFormats.h"

#include <optional>
#include <vector>

// Completes what was typed to the first entry that begins with it, and returns the resulting text.
CString HLECompleteText(CHLELocalComboBox& combo);

struct HLEFontEntry {
    enum Flags : DWORD { Printer = 0x100, TrueType = 0x200, Device = 0x400 };

    CString strFace, strScript;
    BYTE nCharSet, nPitchAndFamily;
    DWORD dwFlags;

    LLEFontAttr GetFontAttr() const { return {strFace, nPitchAndFamily >> 4, nPitchAndFamily & 0xF}; }
};

class CHLEFontComboBox : public CHLELocalComboBox {
public:
    void FillFonts(CDC* pPrinter, BYTE nCharSet); // without a printer, the screen's fonts
    void ClearFonts();
    void SelectFont(LPCWSTR pszFace, BYTE nCharSet);     // a face that isn't listed is only shown
    const HLEFontEntry* FindFont(LPCWSTR pszText) const; // by its text in the list; may be null
    // The font of that name. The person is asked about one that isn't listed, and may decline.
    static std::optional<LLEFontAttr> AskForUnlisted(const CString& strFace);

    void DrawItem(LPDRAWITEMSTRUCT pItem) override;

private:
    void AddFont(const ENUMLOGFONTEX& font, DWORD dwType, bool bPrinter);
    const HLEFontEntry* GetEntry(int nItem) const;

    std::vector<HLEFontEntry> m_fonts; // an item's data is its index here
    CBitmap m_bmpKinds;
};

class CHLEFontSizeComboBox : public CHLELocalComboBox {
public:
    static constexpr int MinSize = 20, MaxSize = 2880; // twips
    static constexpr int EngineUnitsPerTwip = 5;       // the engine counts hundredths of a point

    void EnumSizes(CDC& dc, LPCWSTR pszFace);
    // Lists the sizes of the font, which may be null, and keeps a valid size; else shows `nOtherwise`.
    void Refill(const HLEFontEntry* pFont, CDC* pPrinter, int nOtherwise);
    int GetSize(int& nTwips); // the result of HLEParseMeasure
    std::optional<int> GetValidSize();
    void SetSize(int nTwips); // negative: none
    int GetLastSize() const { return m_nLastSize; }

private:
    bool AddSizesOf(const TEXTMETRIC& metrics, DWORD dwType); // false: there can be no more
    void AddSize(int nTwips);

    int m_nPixelsPerInch = 96;
    int m_nLastSize = -1;
};

class CHLEScaleComboBox : public CHLELocalComboBox {
public:
    void FillScales();
    int GetScale(int& nPercent); // an HLE_READ_RESULT
    void SetScale(int nPercent); // negative: none
};
