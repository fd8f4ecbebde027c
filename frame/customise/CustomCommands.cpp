/*
 * Stores the records that a host sets for tool bars, menus and tool tips, and translates them for
 * the frames. MakeArrays creates the arrays with their defaults. PutGroup and PutTooltips work on
 * a copy and swap it in as the last step, so a call that fails leaves the former arrangement in
 * force, and the getters hand out copies. GetItems and GetTips turn the host's numbers into menu
 * command ids through m_commands.
 */
#include "frame/customise/CustomCommands.h"

#include "frame/control/CommandMap.h"
#include "platform/mfc/App.h"

#include <algorithm>

namespace {

using CButtonArrays = std::vector<CRecordArray<VISBUTTON>>;

const char* ArgumentName(CCustomCommands::Place place) {
    return place == CCustomCommands::TOOLBAR ? "Buttons" : "Items";
}

HRESULT MakeArray(CRecordArray<VISBUTTON>& array, std::span<const LONG> buttons) {
    const HRESULT result = CreateSafeVector(ULONG(buttons.size()), VT_RECORD, &TYPEID_VISBUTTON, &array);
    // Success without an array is reported as a lack of memory, so callers need to test only the
    // result.
    if (FAILED(result) || !array)
        return FAILED(result) ? result : E_OUTOFMEMORY;
    std::ranges::transform(buttons, array.begin(), [](LONG button) {
        return VISBUTTON{button, button == commandSeparator ? VARIANT_FALSE : VARIANT_TRUE};
    });
    return S_OK;
}

// Without the marks that only menus need.
CString GetDefaultTooltip(UINT nID) {
    CString texts, tip;
    texts.LoadString(nID);
    // The resource holds the status text and the tip, parted by a line feed; part 1 is the tip.
    // "Open a file\n&Open..." gives "&Open...", then "&Open" and at last "Open". Without a line
    // feed the whole text is used, and whatever follows the dots is cut off with them.
    if (!AfxExtractSubString(tip, texts, 1))
        tip = texts;
    if (const int dots = tip.Find(u"..."); dots >= 0)
        tip = tip.Left(dots);
    tip.Remove(u'&');
    return tip;
}

} // namespace

CCustomCommands::CCustomCommands(CControlCommands commands, UINT nFirstGroupID, size_t nGroups,
                                 LogChannel channel)
    : m_commands(commands), m_nFirstGroupID(nFirstGroupID),
      traceChannel(channel), m_groups{CButtonArrays(nGroups), CButtonArrays(nGroups)} {}

HRESULT CCustomCommands::MakeArrays(std::span<const CDefaultGroup> toolbars,
                                    std::span<const CDefaultGroup> menus) {
    for (const Place place : {TOOLBAR, MENU}) {
        const std::span<const CDefaultGroup> defaults = place == TOOLBAR ? toolbars : menus;
        UINT nGroupID = m_nFirstGroupID;
        for (CRecordArray<VISBUTTON>& array : m_groups[place]) {
            // The id is an argument, so it advances once for each array and not for each
            // comparison.
            const auto group = std::ranges::find(defaults, nGroupID++, &CDefaultGroup::nID);
            const HRESULT result =
                MakeArray(array, group == defaults.end() ? std::span<const LONG>() : group->buttons);
            if (FAILED(result))
                return result;
        }
    }
    // An empty array, so that GetTooltips starts with the default text for every command.
    return CreateSafeVector(0, VT_RECORD, &TYPEID_VISTOOLTIP, &m_tooltips);
}

// Hands the result through, so that a call can be wrapped where it stands.
HRESULT CCustomCommands::Logged(HRESULT result, const char* scope, const char* function) const {
    if (FAILED(result))
        TRACE_MESSAGE(Error, scope, ": function ", function, " failed! HRESULT = ", result);
    return result;
}

// ---- tool bars and menus ----------------------------------------------------------------------------------

int CCustomCommands::FindGroup(LONG group, const char* scope) const {
    // The subtraction is unsigned, so one comparison refuses ids on both sides of the range: with
    // a first id of 500, 499 becomes 4294967295. The number of groups is the same for both places,
    // so the size for TOOLBAR serves menus too.
    const UINT index = m_commands.GetMenuCommandID(group) - m_nFirstGroupID;
    if (index < m_groups[TOOLBAR].size())
        return int(index);
    TRACE_MESSAGE(Error, scope, ": Group parameter is invalid!");
    return -1;
}

HRESULT CCustomCommands::GetGroup(Place place, LONG group, SAFEARRAY** buttons, const char* scope) const {
    if (!buttons) {
        TRACE_MESSAGE(Error, scope, ": ", ArgumentName(place), " parameter is invalid!");
        return E_POINTER;
    }
    const int index = FindGroup(group, scope);
    if (index < 0)
        return E_INVALIDARG;
    // The copy belongs to the caller, who can change or destroy it without touching the stored
    // array.
    return Logged(SafeArrayCopy(m_groups[place][size_t(index)], buttons), scope, "SafeArrayCopy");
}

HRESULT CCustomCommands::PutGroup(Place place, LONG group, SAFEARRAY* buttons, const char* scope) {
    if (!HoldsRecords(buttons, TYPEID_VISBUTTON)) {
        TRACE_MESSAGE(Error, scope, ": ", ArgumentName(place), " parameter is invalid!");
        return E_INVALIDARG;
    }
    const int index = FindGroup(group, scope);
    if (index < 0)
        return E_INVALIDARG;
    CRecordArray<VISBUTTON> copy;
    const HRESULT result = Logged(SafeArrayCopy(buttons, &copy), scope, "SafeArrayCopy");
    if (SUCCEEDED(result))
        m_groups[place][size_t(index)].Swap(copy);
    return result;
}

// Leaves out numbers that are no command.
static CCommandItems VisButtonsToCommands(const CRecordArray<VISBUTTON>& buttons,
                                          const CControlCommands& commands) {
    CCommandItems items;
    for (const VISBUTTON& button : buttons) {
        const UINT nID = commands.GetMenuCommandID(button.ButtonID);
        // GetMenuCommandID gives ID_COMMAND_SEPARATOR for the separator and for unknown numbers
        // alike; only the host's own number tells them apart. Just VARIANT_TRUE, which is -1,
        // counts as enabled: a 1 from the host disables the command.
        if (nID != ID_COMMAND_SEPARATOR || button.ButtonID == commandSeparator)
            items.push_back({nID, button.Enabled == VARIANT_TRUE});
    }
    return items;
}

// The index isn't checked here, so nGroupID must be one of the ids given to the constructor.
CCommandItems CCustomCommands::GetItems(Place place, UINT nGroupID) const {
    return VisButtonsToCommands(m_groups[place][nGroupID - m_nFirstGroupID], m_commands);
}

// ---- tool tips --------------------------------------------------------------------------------------------

// No text, the usual one, or the usual one with the marks of menus.
bool CCustomCommands::IsDefaultTooltip(const VISTOOLTIP& tip) const {
    const CString text(tip.ToolTip);
    const UINT nID = m_commands.GetMenuCommandID(tip.ButtonID);
    // For a number without a command there is no usual text to compare with, so any text counts as
    // the host's own and is kept.
    if (text.IsEmpty() || nID == ID_COMMAND_SEPARATOR)
        return text.IsEmpty();
    CString texts;
    texts.LoadString(nID);
    const int end = texts.Find(u'\n');
    // With the resource "Open a file\n&Open...", both "Open" and "&Open..." are the default, but
    // "Open a file" is not.
    return text == GetDefaultTooltip(nID) || (end >= 0 && text == texts.Mid(end + 1));
}

HRESULT CCustomCommands::GetTooltips(SAFEARRAY** tooltips, const char* scope) const {
    // LoadString needs the library's module state to find the library's texts.
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    if (!tooltips) {
        TRACE_MESSAGE(Error, scope, ": invalid parameter!");
        return E_POINTER;
    }
    const std::span<const CControlCommand> rows = m_commands.GetRows();
    CRecordArray<VISTOOLTIP> tips;
    // One record more than there are commands: the last is for the separator, which has no row.
    const HRESULT result = CreateSafeVector(ULONG(rows.size() + 1), VT_RECORD, &TYPEID_VISTOOLTIP, &tips);
    if (FAILED(Logged(result, scope, "CreateSafeVector")))
        return result;
    for (size_t i = 0; i < tips.GetCount(); ++i) {
        const CControlCommand command =
            i < rows.size() ? rows[i] : CControlCommand{commandSeparator, ID_COMMAND_SEPARATOR, -1};
        const VISTOOLTIP* own =
            std::ranges::find(m_tooltips.begin(), m_tooltips.end(), command.number, &VISTOOLTIP::ButtonID);
        // A record without a text falls back on the default, as if the host had set none.
        const CString text =
            own != m_tooltips.end() && own->ToolTip ? CString(own->ToolTip) : GetDefaultTooltip(command.id);
        // Each record gets a newly allocated string, so the host's array shares none with
        // m_tooltips.
        tips[i] = {command.number, text.AllocSysString()};
    }
    *tooltips = tips.Detach();
    return S_OK;
}

HRESULT CCustomCommands::PutTooltips(SAFEARRAY* tooltips, const char* scope) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    if (!HoldsRecords(tooltips, TYPEID_VISTOOLTIP)) {
        TRACE_MESSAGE(Error, scope, ": Tooltips parameter is invalid!");
        return E_INVALIDARG;
    }
    CRecordArray<VISTOOLTIP> copy, kept;
    HRESULT result = SafeArrayCopy(tooltips, &copy);
    if (FAILED(Logged(result, scope, "SafeArrayCopy")))
        return result;
    // Moves the host's own tips to the front in their order; `usual` is the first of the rest. If
    // the second and fourth of five are defaults, the order becomes 1, 3, 5, 2, 4 and `kept` gets
    // three records.
    const auto usual = std::stable_partition(
        copy.begin(), copy.end(), [this](const VISTOOLTIP& tip) { return !IsDefaultTooltip(tip); });
    result = CreateSafeVector(ULONG(usual - copy.begin()), VT_RECORD, &TYPEID_VISTOOLTIP, &kept);
    if (FAILED(Logged(result, scope, "CreateSafeVector")))
        return result;
    // Exchanging the records leaves each string with a single owner, where plain assignment would
    // put it in both arrays.
    std::swap_ranges(kept.begin(), kept.end(), copy.begin()); // with the texts
    m_tooltips.Swap(kept);
    return S_OK;
}

CCommandTips CCustomCommands::GetTips() const {
    CCommandTips tips;
    for (const VISTOOLTIP& tip : m_tooltips)
        if (const UINT nID = m_commands.GetMenuCommandID(tip.ButtonID); nID != ID_COMMAND_SEPARATOR)
            tips.push_back({nID, tip.ToolTip});
    return tips;
}
