#include "frame/control/CommandMap.h"

#include "frame/control/LibraryId.h"
#include "platform/com/TypeTable.h"
#include "platform/core/Machine.h"

CCommandMap LoadCommandMap(REFGUID enumeration, CommandChoice choice) {
    CCommandMap commands;
    CComPtr<ITypeLib> library;
    CComPtr<ITypeInfo> type;
    if (FAILED(LoadRegTypeLib(LIBID_LumericLib, LUMERIC_TYPELIB_MAJOR, LUMERIC_TYPELIB_MINOR,
                              GetUserDefaultLangID(), &library)) ||
        FAILED(library->GetTypeInfoOfGuid(enumeration, &type)))
        return commands;
    VARDESC* member = nullptr;
    for (UINT i = 0; SUCCEEDED(type->GetVarDesc(i, &member)); ++i) {
        const LONG command = member->lpvarValue->lVal;
        const bool arrangeable = command != 0 && !(member->wVarFlags & VARFLAG_FHIDDEN);
        if (choice == CommandChoice::All || arrangeable) {
            CComBSTR name, description;
            type->GetDocumentation(member->memid, &name, &description, nullptr, nullptr);
            commands[ULONG(command)] = {LPCWSTR(name.m_str), LPCWSTR(description.m_str)};
        }
        type->ReleaseVarDesc(member);
    }
    return commands;
}
