// The drawing that the workflow bar leaves to its container: the buttons' ground, and every arrow.
#pragma once

#include "platform/widgets/Notify.h"

LRESULT DrawBarPart(const NMCUSTOMDRAW& part); // the answer to NM_CUSTOMDRAW
