// Saving documents, and the question before unsaved work would be dropped.
#pragma once

#include "toolkit/host/HostDocument.h"

// Each returns false when the person has cancelled, or after telling them why the file was not written.
bool SaveDocument(HWND owner, IHDocument* document); // asks for a name only if it has none
bool SaveDocumentAs(HWND owner, IHDocument* document);
bool MayDrop(HWND owner, IHDocument* document); // offers to save it if it has unsaved changes

// Stops its workflow and lets it close without leaving a working file behind.
void GiveUp(IHDocument* document);
