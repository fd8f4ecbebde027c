// Saving the shapes that were taught to the recogniser, and using them for another document. The editor
// control keeps the data; which file a document uses is one of the document's settings.
#pragma once

#include "editor/control/TecTypes.h"
#include "sample/Session.h"

void SaveTraining(HWND owner, Session& session, ITec& editor);
void LoadTraining(HWND owner, Session& session);
