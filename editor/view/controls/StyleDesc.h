// A character style or a paragraph style, as an item of a list; and a paragraph style in words.
#pragma once

#include "toolkit/store/LLEFormats.h"

class CStyleDesc {
public:
    explicit CStyleDesc(const LLECharStyle& style) : m_pCharStyle(std::make_unique<LLECharStyle>(style)) {}
    explicit CStyleDesc(const LLEParaStyle& style) : m_pParaStyle(std::make_unique<LLEParaStyle>(style)) {}

    bool IsParagraph() const { return m_pParaStyle != nullptr; }
    const CString& GetName() const { return m_pParaStyle ? m_pParaStyle->name : m_pCharStyle->name; }
    CString GetTitle() const; // the name as it is shown: documents store those of the usual styles in English

    // Exactly one is set.
    std::unique_ptr<LLECharStyle> m_pCharStyle;
    std::unique_ptr<LLEParaStyle> m_pParaStyle;
};

// Appends indents, alignment, spacing, bullets and tabs, as far as they are not the usual ones.
void HLEDescribeStyle(const LLEParaStyle& style, int nUnit, CString& text);
