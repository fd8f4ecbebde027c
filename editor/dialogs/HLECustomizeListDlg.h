// The two dialogs that edit one bullet or numbering slot, and the controls that only they use.
#pragma once

#include "editor/dialogs/BulletSamples.h"
#include "editor/dialogs/HLEDialog.h"
#include "editor/dialogs/HLENumberingEdits.h"
#include "editor/view/controls/HLEUnitEdit.h"

// What both dialogs have: the three positions and the preview.
class CHLECustomizeListDlg : public CHLEDialog {
public:
    virtual void SetBullets(const CHLEBulletSlot& slot); // before the run
    const CHLEBulletSlot& GetBullets() const { return m_slot; }

protected:
    CHLECustomizeListDlg(UINT nTemplate, const HLEHelpTopics& help, CHLEView* pView, CWnd* pParent,
                         int nPositionsID, int nPreviewID);

    virtual void ReadFormat(CHLEBulletSlot& slot) = 0; // all but the positions
    void ShowPositions();
    void UpdatePreview();

    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* pResult) override;
    void OnOK() override;

    CHLEBulletSlot m_slot;
    bool m_bOpen = false; // all fields are filled

private:
    enum Field { Number, Text, Indent, FieldCount };

    bool ReadPositions(int (&positions)[FieldCount]); // false while one of them is no valid length
    CHLEBulletSlot MakeSlot(const int (&positions)[FieldCount]);
    void KeepTextBehindNumber();

    const int m_nPositionsID, m_nPreviewID;
    CHLEUnitEdit m_edits[FieldCount];
    CHLEUnitSpinCtrl m_spins[FieldCount];
    CHLEBulNumPreview m_preview;
};

// Shows bullets as tiles. An item's text is the bullet's name, its data the character.
class CHLEBulletListCtrl : public CListCtrl {
public:
    void AddBullet(int nIndex, WCHAR character);
    WCHAR GetSelectedBullet() const; // 0: none

protected:
    void PreSubclassWindow() override;
    afx_msg void OnCustomDraw(NMHDR* pHeader, LRESULT* pResult);
    DECLARE_MESSAGE_MAP()

private:
    void DrawBullet(CDC& dc, int nItem) const;
};

class CHLECustomizeBulletedDlg : public CHLECustomizeListDlg {
public:
    CHLECustomizeBulletedDlg(CHLEView* pView, CWnd* pParent);
    void SetBullets(const CHLEBulletSlot& slot) override;

protected:
    void ReadFormat(CHLEBulletSlot& slot) override;
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    afx_msg void OnBulletSelected(NMHDR* pHeader, LRESULT* pResult);
    afx_msg void OnBulletDoubleClicked(NMHDR* pHeader, LRESULT* pResult);
    DECLARE_MESSAGE_MAP()

private:
    CHLEBulletListCtrl m_list;
};

class CHLECustomizeNumberedDlg : public CHLECustomizeListDlg {
public:
    CHLECustomizeNumberedDlg(CHLEView* pView, CWnd* pParent);
    void SetBullets(const CHLEBulletSlot& slot) override;

protected:
    void ReadFormat(CHLEBulletSlot& slot) override;
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    afx_msg void OnKindChosen();
    afx_msg void OnStartChanged();
    afx_msg void OnStartSpin(NMHDR* pHeader, LRESULT* pResult);
    DECLARE_MESSAGE_MAP()

private:
    int GetValidStart(); // 0: there is none
    BOOL CheckAffixes();

    CHLENumberingFormatEdit m_editFormat;
    CComboBox m_comboKind;
    CHLENumberingEdit m_editStart;
};
