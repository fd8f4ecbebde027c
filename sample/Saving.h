// Saving documents, and the question before unsaved work would be dropped.
#pragma once

#include "toolkit/host/HostDocument.h"
#include "toolkit/host/WorkflowHandler.h"

// Each returns false when the person has cancelled, or after telling them why the file was not written.
// With EXECUTE the file is written in the background, and the run itself tells of a failure.
bool SaveDocument(HWND owner, IHDocument* document, LONG execution = EXECUTE); // asks only for a first name
bool SaveDocumentAs(HWND owner, IHDocument* document, LONG execution = EXECUTE);
bool MayDrop(HWND owner, IHDocument* document); // offers to save it if it has unsaved changes

// Stops its workflow and lets it close without leaving a working file behind.
void GiveUp(IHDocument* document);
