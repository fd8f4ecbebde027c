// Saving the shapes that were taught to the recogniser, and using them for another document. The editor
// control keeps the data; which file a document uses is one of the document's settings.
#pragma once

#include "editor/control/TecTypes.h"
#include "sample/Session.h"

bool SaveTraining(HWND owner, Session& session, ITec& editor); // false: cancelled, or told why not
void LoadTraining(HWND owner, Session& session);
// Before the program ends: offers to save what was taught since the last time. False when the person cancels.
bool MayDropTraining(HWND owner, Session& session, ITec& editor);
