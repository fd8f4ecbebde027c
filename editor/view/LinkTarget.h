// The address of a link comes from recognised or pasted text, so it may be anything.
#pragma once

#include "platform/core/Text.h"

// What the shell may open for this address: a web or mail address, or an existing document on this machine.
// Empty for everything else, programs above all.
CString GetSafeLinkTarget(LPCWSTR pszAddress);
