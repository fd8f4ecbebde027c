// What a person hadn't saved when the session ended under the program. It lies beside the settings until it
// has been saved or dropped: the next program, too, may end at any time.
#pragma once

#include "sample/Session.h"

void KeepUnsavedWork(const Session& session);
// Each document as it was: changed, and under its old name. The first one takes the active document's place,
// which has no pages yet.
void OpenUnsavedWork(Session& session);
// The person has saved or dropped the document.
void ForgetUnsavedWork(const store::Document& document);

// Once the window is there: tells what could not be kept, and asks about each document that was open when a
// program ended without notice. It may have been the reason, and would be again.
void AskAboutUnsavedWork(HWND owner, Session& session);
