// The text engine and the libraries that it needs. They run while the process has a text editor control.
#pragma once

#include "platform/core/Types.h"

// The first call starts them. Each call needs its release, also one that has failed.
HRESULT AcquireEditorServices();
void ReleaseEditorServices();
