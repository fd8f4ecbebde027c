// The names of a control's commands, read from its command enumeration in the type library.
#pragma once

#include "platform/com/Unknown.h"
#include "platform/core/Text.h"

#include <map>

struct CCommandText {
    CString strName;
    CString strDescription;
};
// By command; unsigned, so that the separator, -1, comes last.
using CCommandMap = std::map<ULONG, CCommandText>;

inline constexpr LONG commandSeparator = -1;

enum class CommandChoice {
    All,
    Arrangeable, // those allowed in a tool bar or menu: not hidden members, nor the top level (0)
};
// Empty when the type library isn't registered.
CCommandMap LoadCommandMap(REFGUID enumeration, CommandChoice choice);
