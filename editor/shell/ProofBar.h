// Proofreading in a bar below the text. It calls the control's proofing methods, as a host would.
#pragma once

#include "editor/view/controls/HLEUnicodeComboBox.h"
#include "platform/mfc/Bars.h"

#include <span>
#include <vector>

struct ITec;

class CProofBar : public CDialogBar {
public:
    ~CProofBar() override { DestroyWindow(); }

    BOOL Create(CWnd* pParent, UINT nTemplateID, UINT nStyle, UINT nID);
    void SetControl(ITec* pControl) { m_pControl = pControl; } // not counted

    void ReloadTexts(); // after the language has changed
    void ResetContent();
    // Both fail while the bar is hidden.
    BOOL GetChangeToString(LLEString& text);
    BOOL SetChangeToString(LPCWSTR pszText);
    afx_msg void OnFindNext();

    // Whether the key was pressed in the bar and means something there. The others are left to the host.
    bool IsOwnKey(const MSG& message) const;
    BOOL PreTranslateMessage(MSG* pMsg) override;

protected:
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    afx_msg void OnChange() { Change(false); }
    afx_msg void OnChangeAll() { Change(true); }
    afx_msg void OnUpdateControls(CCmdUI* pCmdUI);
    afx_msg LRESULT OnSizeParent(WPARAM wParam, LPARAM pLayout);
    DECLARE_MESSAGE_MAP()

private:
    void Change(bool bAll);
    void PlaceButtons(bool bBelow);
    void MarkCharacters(LONG nResult, std::span<const LONG> indices);
    void ShowLabel(UINT nID); // before the word; 0: none
    void ShowChangeTo(LPCWSTR pszText);
    void RemoveDefaultLook();

    ITec* m_pControl = nullptr;
    CHLEUnicodeEdit m_word;
    CHLEUnicodeComboBox m_changeTo;
    CFont m_font;
    UINT m_nLabelID = 0;
    bool m_bButtonsBelow = false; // the fields, not beside them
    std::vector<CRect> m_places;  // of the buttons beside the fields
};
