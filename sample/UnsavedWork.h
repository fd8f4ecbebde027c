// What a person hadn't saved when the session ended under the program. It lies beside the settings until the
// next start.
#pragma once

#include "sample/Session.h"

void KeepUnsavedWork(const Session& session);
// Each document as it was: changed, and under its old name. The first one takes the active document's place,
// which has no pages yet.
void OpenUnsavedWork(Session& session);
