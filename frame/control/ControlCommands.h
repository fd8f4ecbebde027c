// The commands that a control offers to its host by numbers of its own. Each is a menu command of the
// control's view, whose id is also that of its texts in the language module: status text, tool tip and, where
// it differs from that, menu text, separated by '\n'.
#pragma once

#include "platform/com/Values.h"
#include "platform/mfc/Command.h"

#include <span>

struct CControlCommand {
    LONG number;
    UINT id;
    LONG helpId;
};

class CControlCommands {
public:
    constexpr CControlCommands(std::span<const CControlCommand> rows) : m_rows(rows) {}

    std::span<const CControlCommand> GetRows() const { return m_rows; }

    const CControlCommand* FindByID(UINT id) const; // the first with that menu command; null: none

    // -1 for an unknown number.
    UINT GetMenuCommandID(LONG number) const;
    LONG GetHelpID(LONG number) const;

    // In the form that ICmnVisualUIHelper needs: unknown commands have an empty menu and no texts. In a list
    // of numbers, -1 is a separator.
    HRESULT GetMenu(LONG number, LONG_PTR* menu) const { return GetMenu({&number, 1}, menu); }
    HRESULT GetMenu(std::span<const LONG> numbers, LONG_PTR* menu) const;
    HRESULT GetMenuString(LONG number, BSTR* text) const;
    HRESULT GetMessageString(LONG number, BSTR* text) const;

private:
    const CControlCommand* Find(LONG number) const;

    const std::span<const CControlCommand> m_rows;
};

// Asks `pTarget` for the state of every item of a menu and its submenus, as a frame would.
void UpdateMenu(CCmdTarget* pTarget, CMenu* pMenu);

// Finds out the state of a command by asking for it as a menu would.
class CMyCmdUI : public CCmdUI {
public:
    CMyCmdUI(CCmdTarget* target, UINT id);

    void Enable(BOOL enable) override;
    void SetCheck(int check) override { m_bChecked = check ? VARIANT_TRUE : VARIANT_FALSE; }
    void SetRadio(BOOL) override {}
    void SetText(LPCWSTR text) override { m_strText = text; }

    VARIANT_BOOL m_bChecked = VARIANT_FALSE;
    VARIANT_BOOL m_bEnabled = VARIANT_FALSE;
    CString m_strText; // empty: the default text
};
