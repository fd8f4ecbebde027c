// The state word of a page.
#pragma once

#include "platform/core/Types.h"

namespace HM {

// Distinct single bits, to be combined with | in one LONG and tested with &; 0x20, 0x40, 0x80 and
// 0x40000 have no name here.
inline constexpr LONG PS_IMAGE = 0x1, PS_RECOGNISED = 0x2, PS_TEXT = 0x4, PS_LAIDOUT = 0x8, PS_SAVED = 0x10,
                      PS_PREPROCESSED = 0x100, PS_PROOFING = 0x200, PS_PENDING = 0x400, PS_MODIFIED = 0x800,
                      PS_PROOFED = 0x1000, PS_CHECKED = 0x2000, PS_MUSTPROOF = 0x4000, PS_BACKGROUND = 0x8000,
                      PS_ORDERED = 0x10000, PS_SELECTED = 0x20000, PS_REDACTIONS = 0x80000,
                      PS_BOOKMARKED = 0x100000;

} // namespace HM
