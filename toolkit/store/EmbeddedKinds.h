// The kinds of files that are saved inside a document.
#pragma once

#include "platform/core/Types.h"

namespace HM {

inline constexpr LONG EMBEDDED_TRAINING = 1, EMBEDDED_ZONETEMPLATE = 2, EMBEDDED_WORKFLOW = 7;

} // namespace HM
