#include "frame/control/ControlCommands.h"

#include "frame/control/Platform.h"
#include "platform/mfc/App.h"
#include "platform/user/Menu.h"

#include <algorithm>

namespace {

// False when the language module has no texts for the command.
bool LoadTexts(const CControlCommand* command, CString& texts) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    return command && texts.LoadString(command->id);
}

CString MenuText(const CString& texts) {
    CString text;
    if (!AfxExtractSubString(text, texts, 3))
        AfxExtractSubString(text, texts, 1);
    return text;
}

CString StatusText(const CString& texts) {
    CString text;
    AfxExtractSubString(text, texts, 0);
    return text;
}

HRESULT Answer(const CControlCommand* command, CString (*choose)(const CString& texts), BSTR* text) {
    if (!text)
        return E_POINTER;
    *text = nullptr;
    if (CString texts; LoadTexts(command, texts))
        *text = choose(texts).AllocSysString();
    return S_OK;
}

} // namespace

const CControlCommand* CControlCommands::Find(LONG number) const {
    for (const CControlCommand& row : m_rows)
        if (row.number == number)
            return &row;
    return nullptr;
}

const CControlCommand* CControlCommands::FindByID(UINT id) const {
    const auto found = std::ranges::find(m_rows, id, &CControlCommand::id);
    return found == m_rows.end() ? nullptr : &*found;
}

UINT CControlCommands::GetMenuCommandID(LONG number) const {
    const CControlCommand* command = Find(number);
    return command ? command->id : UINT(-1);
}

LONG CControlCommands::GetHelpID(LONG number) const {
    const CControlCommand* command = Find(number);
    return command ? command->helpId : -1;
}

HRESULT CControlCommands::GetMenu(std::span<const LONG> numbers, LONG_PTR* menu) const {
    if (!menu)
        return E_POINTER;
    const HMENU popup = CreatePopupMenu();
    *menu = reinterpret_cast<LONG_PTR>(popup);
    if (!popup)
        return E_OUTOFMEMORY;
    for (const LONG number : numbers)
        if (number == -1 && numbers.size() > 1)
            AppendMenu(popup, MF_SEPARATOR, 0, nullptr);
        else if (CString texts; LoadTexts(Find(number), texts))
            AppendMenu(popup, MF_STRING, UINT_PTR(number), MenuText(texts));
    return S_OK;
}

HRESULT CControlCommands::GetMenuString(LONG number, BSTR* text) const {
    return Answer(Find(number), MenuText, text);
}

HRESULT CControlCommands::GetMessageString(LONG number, BSTR* text) const {
    return Answer(Find(number), StatusText, text);
}

void UpdateMenu(CCmdTarget* pTarget, CMenu* pMenu) {
    CCmdUI item;
    item.m_pMenu = pMenu;
    item.m_nIndexMax = pMenu->GetMenuItemCount();
    for (item.m_nIndex = 0; item.m_nIndex < item.m_nIndexMax; ++item.m_nIndex) {
        item.m_nID = pMenu->GetMenuItemID(int(item.m_nIndex));
        if (item.m_nID != UINT(-1))
            item.DoUpdate(pTarget, TRUE);
        else if (CMenu* const pSubMenu = pMenu->GetSubMenu(int(item.m_nIndex)))
            UpdateMenu(pTarget, pSubMenu);
    }
}

CMyCmdUI::CMyCmdUI(CCmdTarget* target, UINT id) {
    m_nID = id;
    DoUpdate(target, TRUE);
}

void CMyCmdUI::Enable(BOOL enable) {
    m_bEnableChanged = TRUE;
    m_bEnabled = enable ? VARIANT_TRUE : VARIANT_FALSE;
}
