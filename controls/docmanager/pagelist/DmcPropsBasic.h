// Editing the columns in a list with check boxes and a field for the width: what the column dialog and the
// property page have in common. They own the controls and pass their notifications on. Functions that return
// bool tell whether a column has changed.
#pragma once

#include "controls/docmanager/pagelist/DetailColumns.h"
#include "platform/mfc/Controls.h"

class CDmcPropsBasic {
protected:
    CDmcPropsBasic() = default;
    ~CDmcPropsBasic() = default;

    // Reads the columns from the control and shows them, the first one selected.
    void InitBasic(IDmc& control, HWND hUp, HWND hDown);
    // Writes all 60 properties and applies them. False when the object has no IHDmc.
    bool WriteColumns(IDmc& control);

    void EditWidthSetFocus();
    void EditWidthUpdate();  // lets only digits in
    bool UpdateWidth();      // takes over what has been typed
    void ListCtrlOnChange(); // a click on a check box also selects its row
    bool ListCtrlOnItemChanged(const NMLISTVIEW& change);
    bool ButtonUpClicked();
    bool ButtonDnClicked();

    const std::unique_ptr<CListCtrl> m_pList = std::make_unique<CListCtrl>();
    const std::unique_ptr<CEdit> m_pEdit = std::make_unique<CEdit>();

private:
    void SetColumnProps(IDmc& control, int nIndex) const;
    void FillListCtrl();
    bool UpdateCheckState(int nItem);
    bool SetWidthInVector(tagCOLUMNINFO& column);
    void ShowItem(int nItem);
    void SetWidthText(int nItem);
    void SelectItem(int nItem);
    bool SwapItems(int currPos, int newPos);
    int GetSelectedItem() const { return m_pList->GetNextItem(-1, LVNI_SELECTED); }
    tagCOLUMNINFO* GetColumnOfItem(int nItem); // null for -1

    CColumnInfos m_vecColumns;
    tagCOLUMNINFO* m_pCurrent = nullptr; // whose width is being typed
    bool m_bShowing = false;             // the list's notifications are not the user's doing
    HWND m_hUp = nullptr, m_hDown = nullptr;
};
