// What every host needs around the contracts: creating the application and its documents, running a workflow
// and learning why it failed, choosing the language.
#pragma once

#include "toolkit/host/HostDocument.h"
#include "toolkit/host/WorkflowHandler.h"

#include <span>
#include <string>

struct IScanSources; // Scanner.h

CComPtr<IHApplication> CreateHostApplication();
// The document is in the application's collection until it is closed or ends.
CComPtr<IHDocument> CreateHostDocument(IHApplication* application);
void SetScanners(IHApplication* application, IScanSources* scanners); // in place of the built-in ones
// Whether closing it would lose anything. IPage::get_Modified means something else: a person has corrected
// the page's text, which may be saved.
bool HasUnsavedChanges(IHDocument* document);
// Whether its pages are no longer in its file: it was removed or replaced, or hasn't answered for two
// seconds. Then all of them are unsaved.
bool HasLostItsFile(IHDocument* document);

CComPtr<IWFHandler> WorkflowOf(IHDocument* document);
CComVariant PathList(std::span<const std::u16string> paths); // for IWFHandler::SetInput
// A line for each error, warning and notice of the latest run, with the file or page that it concerns. Empty
// without any. Notices alone leave a run complete.
std::u16string ErrorsOf(IWFHandler& workflow);
// Whether the latest run has come to its end without an error or a warning.
bool EndedWell(IWFHandler& workflow);

// All controls and texts speak that language from now on: a LANGUAGE_ of toolkit/kernel/Languages.h. Call it
// after the documents have been created.
void SetUserLanguage(IHApplication* application, LONG language);
