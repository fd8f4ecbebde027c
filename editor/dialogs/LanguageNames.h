// The names of the text engine's languages, in the language of the user interface.
#pragma once

#include "platform/core/Text.h"

inline constexpr int HLE_LANGUAGE_COUNT = 119; // numbered from 0

CString GetLanguageName(int nLanguage); // empty for an unknown number
