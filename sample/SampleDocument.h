// What the sample shows when no file is named: documents of its own sheets, and paper for the scanner.
#pragma once

#include "sample/Session.h"

// Some pages are recognised and some are not; some have notes and bookmarks.
void OpenSampleDocuments(Session& session); // the first of them in the active document
void PutSamplePaperOnScanner(IHApplication* application);
