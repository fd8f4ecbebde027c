// How far a letter can be trusted as it was read.
#pragma once

#include "platform/core/Types.h"

namespace learn {

enum class Trust : WORD {
    Unsure,   // a learned shape replaces it if it was taught on the same wrong text
    Doubtful, // every learned shape replaces it
    Certain   // none does
};

} // namespace learn
