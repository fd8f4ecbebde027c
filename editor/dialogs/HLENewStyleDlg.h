// Edits one style: its name, its kind while it is new, and through a menu its formats.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "toolkit/store/LLEFormats.h"

class CHLENewStyleDlg : public CHLEDialog {
public:
    CHLENewStyleDlg(CHLEView* pView, CWnd* pParent);

    BOOL m_bModify = FALSE;
    BOOL m_bChooser = FALSE; // only a character style will do
    int m_nUnit;
    // The one with a name counts: before the run the style to modify, after OK the result.
    LLECharStyle m_charStyle;
    LLEParaStyle m_paraStyle;

protected:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    afx_msg void UpdateControls();
    afx_msg void OnFormat();
    DECLARE_MESSAGE_MAP()

private:
    enum Kind { Paragraph, Character };

    bool IsCharacterStyle() const { return m_comboKind.GetCurSel() == Character; }
    bool IsNameTaken(const CString& strName) const;
    CString GetDefaultName() const;
    void EditFont();
    void EditLanguage();
    void EditParagraph();
    void EditTabs();
    void ChooseCharStyle();

    CEdit m_editName;
    CComboBox m_comboKind;
    CButton m_buttonFormat;
    CString m_strFormerName, m_strTitle; // of the style to modify: as it is stored, and as it is shown
};
