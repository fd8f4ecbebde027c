// Creating the application and its documents, and access to their records: the sample and the tests add pages
// there, with the same events as by any other route.
#pragma once

#include "toolkit/framework/DocumentModel.h"
#include "toolkit/host/HostDocument.h"
#include "toolkit/host/WorkflowHandler.h"

struct IScanSources; // Scanner.h
class SimulatedScanner;
struct Run; // RunRecord.h

CComPtr<IHApplication> CreateHostApplication();
// The document is in the application's collection until it is closed or ends.
CComPtr<IHDocument> CreateHostDocument(IHApplication* application);
SimulatedScanner& ScannerOf(IHApplication* application);              // the built-in one
void SetScanners(IHApplication* application, IScanSources* scanners); // in place of the built-in ones

// The document behind the object; null for a foreign one.
std::shared_ptr<HM::DocumentModel> StoreOf(IHDocument* document);
Run& RunOf(IHDocument* document);
