#pragma once

#include "toolkit/support/Median.h"

namespace reading {

using toolkit::median;

} // namespace reading
