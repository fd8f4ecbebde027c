// The thumbnail control's property page: a check box for each of its switches, its colour and its unit.
#pragma once

#include "controls/thumbnails/ResourceIds.h"
#include "controls/thumbnails/TvcTypes.h"
#include "frame/control/MfcMsgReflection.h"
#include "frame/control/Registration.h"
#include "frame/control/RegistrationIds.h"
#include "frame/customise/CustomPage.h"
#include "frame/pickers/ColorPropertCombobox.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/ComboBox.h"

#include <array>

class CTvcProps : public CCustomPage<CTvcProps, ITvc>, public CComCoClass<CTvcProps, &CLSID_TvcProps> {
public:
    CTvcProps();

    DECLARE_CLASS_REGISTRATION({.script = IDR_TVCPROPS, .name = u"TvcProps"})

    BEGIN_MSG_MAP(CTvcProps)
    MESSAGE_HANDLER(WM_INITDIALOG, OnInitDialog)
    COMMAND_RANGE_HANDLER(IDC_TVCPROPS_DRAG, IDC_TVCPROPS_MULTICOLUMN, OnChange)
    COMMAND_HANDLER(IDC_TVCPROPS_COLOR, CBN_SELCHANGE, OnCbnSelchangeComboColor)
    COMMAND_HANDLER(IDC_TVCPROPS_UNIT, CBN_SELCHANGE, OnCbnSelchangeComboUnittype)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    CHAIN_MSG_MAP(IPropertyPageImpl<CTvcProps>)
    CHAIN_MSG_MAP(CMfcMsgReflection)
    END_MSG_MAP()

    HRESULT Apply() override;

private:
    LRESULT OnInitDialog(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnDestroy(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnChange(WORD nCode, WORD nID, HWND hControl, BOOL& bHandled);
    LRESULT OnCbnSelchangeComboColor(WORD nCode, WORD nID, HWND hControl, BOOL& bHandled);
    LRESULT OnCbnSelchangeComboUnittype(WORD nCode, WORD nID, HWND hControl, BOOL& bHandled);

    void ShowColor();
    void ShowUnit();

    static constexpr int switchCount = 7;
    std::array<bool, switchCount> m_switches; // in the order of the table in TvcProps.cpp
    COLORREF m_clrBackground;
    LONG m_nUnit = UT_POINTS; // may be one that the list doesn't offer

    CColorPropertCombobox m_comboColor;
    CComboBox m_comboUnit;
};
