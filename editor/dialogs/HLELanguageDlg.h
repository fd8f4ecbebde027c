// Chooses the language in which text is proofread.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "toolkit/store/LLEFormats.h"

class CHLELanguageDlg : public CHLEDialog {
public:
    explicit CHLELanguageDlg(CHLEView* pView, CWnd* pParent = nullptr);

    void SetCharFormat(const LLECharFormat& format) { m_format = format; }
    // After OK its mask is LLE_CHAR_LANGUAGE when a language is chosen, else 0.
    const LLECharFormat& GetCharFormat() const { return m_format; }

protected:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    DECLARE_MESSAGE_MAP()

private:
    LLECharFormat m_format;
    CListBox m_list;
};
