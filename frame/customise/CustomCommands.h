// A control's own copies of the arrays in which its host arranges tool bars, menus and tool tips. The records
// name commands by the host's numbers and are returned unchanged; frames and views get menu command ids.
#pragma once

#include "frame/control/ControlCommands.h"
#include "frame/control/TraceScope.h"
#include "frame/customise/CommandGroups.h"
#include "frame/customise/RecordArray.h"

#include <span>

class CCustomCommands {
public:
    enum Place { TOOLBAR, MENU };
    struct CDefaultGroup {
        UINT nID;
        std::vector<LONG> buttons;
    };

    // `commands` has the groups too, but not the separator. The ids of groups are consecutive.
    CCustomCommands(CControlCommands commands, UINT nFirstGroupID, size_t nGroups, LogChannel channel);
    // Groups that aren't listed begin empty.
    HRESULT MakeArrays(std::span<const CDefaultGroup> toolbars = {},
                       std::span<const CDefaultGroup> menus = {});

    // ---- the bodies of the accessors; `scope` is the accessor's name in the log ----
    HRESULT GetGroup(Place place, LONG group, SAFEARRAY** buttons, const char* scope) const;
    HRESULT PutGroup(Place place, LONG group, SAFEARRAY* buttons, const char* scope);
    HRESULT GetTooltips(SAFEARRAY** tooltips, const char* scope) const; // one for every command
    HRESULT PutTooltips(SAFEARRAY* tooltips, const char* scope); // stores those that differ from the default

    // ---- for frames and views; unknown commands are left out ----
    CCommandItems GetItems(Place place, UINT nGroupID) const;
    CCommandTips GetTips() const;

    // ---- for RecordStream.h ----
    CRecordSlot GetGroupSlot(Place place, UINT nGroupID) {
        return m_groups[place][nGroupID - m_nFirstGroupID].GetSlot();
    }
    CRecordSlot GetTooltipSlot() { return m_tooltips.GetSlot(); }

private:
    int FindGroup(LONG group, const char* scope) const; // its index; -1, which is logged, for anything else
    bool IsDefaultTooltip(const VISTOOLTIP& tip) const;
    HRESULT Logged(HRESULT result, const char* scope, const char* function) const;

    const CControlCommands m_commands;
    const UINT m_nFirstGroupID;
    const LogChannel traceChannel;
    std::vector<CRecordArray<VISBUTTON>> m_groups[2]; // by Place
    CRecordArray<VISTOOLTIP> m_tooltips;
};
