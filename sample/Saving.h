// Saving documents, and the question before unsaved work would be dropped.
#pragma once

#include "toolkit/host/HostDocument.h"
#include "toolkit/host/WorkflowHandler.h"

// Each returns false when the person has cancelled. The file is written in the background, and the run itself
// tells of a failure.
bool SaveDocument(HWND owner, IHDocument* document); // asks only for a first name
bool SaveDocumentAs(HWND owner, IHDocument* document);
// Waits for a file that is being written, and offers to save what isn't in the document's file.
bool MayDrop(HWND owner, IHDocument* document);

// A note that is still being typed reaches its page when its field loses the focus, and the field goes.
void EndTyping();

// Stops its workflow, once a file that is being written is complete, and lets it close without leaving a
// working file behind.
void GiveUp(HWND owner, IHDocument* document);
