// For the library, which stands on the class libraries.
#pragma once

#include "cmake/Precompiled.h"
#include "platform/atl/Control.h"
#include "platform/atl/Page.h"
#include "platform/mfc/App.h"
#include "platform/mfc/Bars.h"
#include "platform/mfc/Controls.h"
#include "platform/mfc/Dialog.h"
#include "platform/mfc/Frame.h"
#include "platform/mfc/Ole.h"
#include "platform/mfc/View.h"
