// The drawing that the document view leaves to its container: the headers' ground and their buttons.
#pragma once

#include "platform/widgets/Notify.h"

LRESULT DrawHeaderPart(const NMCUSTOMDRAW& part); // the answer to NM_CUSTOMDRAW
