// The character sets of fonts and keyboards besides the ones that Font.h names.
#pragma once

#include "platform/gdi/Font.h"

inline constexpr BYTE GREEK_CHARSET = 161, TURKISH_CHARSET = 162, BALTIC_CHARSET = 186, RUSSIAN_CHARSET = 204,
                      EASTEUROPE_CHARSET = 238;
