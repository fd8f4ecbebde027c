// "Recognize Selected Pages" where the workflow bar has no button for it.
#pragma once

#include "sample/Session.h"

void RecognizeSelected(HWND owner, Session& session); // asks before it replaces a text
