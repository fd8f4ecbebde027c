// The property sheet that puts bullets or numbers on paragraphs, from the remembered slots. The caller adds
// the bullets page, then the numbering page.
#pragma once

#include "editor/dialogs/BulletSamples.h"
#include "editor/dialogs/HLEDialog.h"

class CHLEBulletsAndNumberingDlg : public CHLEPropertySheet {
public:
    CHLEBulletsAndNumberingDlg(UINT nCaptionID, CHLEView* pView, UINT nFirstPage = 0);

    LLEParaFormat m_pfCurrent{.mask = 0}; // the selection's; after OK the result
    LLEParaFormat m_pfNumbering1{.mask = 0}, m_pfNumbering2{.mask = 0}; // of LLESelection::GetNumberingInfo
    int m_nLastNumber = 0;                                              // of the preceding list
    BOOL m_bCanContinue = FALSE;

    BOOL OnInitDialog() override;

protected:
    afx_msg void OnResetSlot();
    DECLARE_MESSAGE_MAP()

private:
    CButton m_buttonReset;
};

// Eight picture buttons, each with its own copy of a slot.
class CHLEBulNumPage : public CHLEPropertyPage {
public:
    virtual void UpdateControls();
    void ResetSlot();

protected:
    CHLEBulNumPage(UINT nTemplate, const HLEHelpTopics& help, HLESlotTable& slots,
                   const HLESlotTable& defaults, int& nLastSlot);
    CHLEBulletsAndNumberingDlg& GetSheet() const { return GetSheetAs<CHLEBulletsAndNumberingDlg>(); }
    const CHLEBulletSlot& GetCheckedSlot() const { return m_buttons[std::max(m_nChecked, 0)].GetSlot(); }
    void SetSlot(int nSlot, const CHLEBulletSlot& slot);
    void ChangeCheckedSlot(const CHLEBulletSlot& slot);

    virtual bool IsOwnKind(int nKind) const = 0;
    virtual CHLEBulletSlot PrepareSlot(const CHLEBulletSlot& stored) const { return stored; }
    // Shows a paragraph's list that is in no slot, and returns the button; -1: there is none for it.
    virtual int AdoptSlot(CHLEBulletSlot slot) = 0;
    virtual bool Customize(CHLEBulletSlot& slot) = 0;
    virtual CHLEBulletSlot PrepareReset(const CHLEBulletSlot& builtIn) const { return builtIn; }
    virtual CHLEBulletSlot GetSlotToApply() const { return GetCheckedSlot(); }

    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    BOOL OnSetActive() override;
    void OnOK() override;
    afx_msg void OnSlotClicked(UINT nID);
    afx_msg void OnCustomize();
    DECLARE_MESSAGE_MAP()

    CHLEBulletRadioButton m_buttons[HLE_SLOT_COUNT];
    HLESlotTable& m_slots;
    int m_nChecked = 0; // -1: none

private:
    void StoreSlot(const CHLEBulletSlot& stored, const CHLEBulletSlot& shown);

    const HLESlotTable& m_defaults;
    int& m_nLastSlot;
    bool m_bChosen = false; // the person has done something on this page
};

class CHLEBulletsPage : public CHLEBulNumPage {
public:
    CHLEBulletsPage();

protected:
    bool IsOwnKind(int nKind) const override { return nKind == LLE_LIST_BULLET; }
    int AdoptSlot(CHLEBulletSlot slot) override;
    bool Customize(CHLEBulletSlot& slot) override;
    BOOL OnKillActive() override;
};

class CHLENumberingPage : public CHLEBulNumPage {
public:
    CHLENumberingPage();
    void UpdateControls() override;

protected:
    bool IsOwnKind(int nKind) const override { return nKind > LLE_LIST_BULLET; }
    CHLEBulletSlot PrepareSlot(const CHLEBulletSlot& stored) const override;
    int AdoptSlot(CHLEBulletSlot slot) override;
    bool Customize(CHLEBulletSlot& slot) override;
    CHLEBulletSlot PrepareReset(const CHLEBulletSlot& builtIn) const override;
    CHLEBulletSlot GetSlotToApply() const override;
    BOOL OnKillActive() override;
    afx_msg void OnStartClicked(UINT nID);
    DECLARE_MESSAGE_MAP()

private:
    int GetOwnStart() const; // of the paragraph; 0 when it has none
    bool IsContinuing(const CHLEBulletSlot& slot) const;
};
