// Making the application and its documents, and the way to their records: the sample and the tests add pages
// there, with the same events as any other road.
#pragma once

#include "toolkit/framework/DocumentModel.h"
#include "toolkit/host/HostDocument.h"
#include "toolkit/host/WorkflowHandler.h"

struct Run; // RunRecord.h

CComPtr<IHApplication> CreateHostApplication();
CComPtr<IHDocument> CreateHostDocument(IHApplication* application);

// The document behind the object; null for a foreign one.
std::shared_ptr<HM::DocumentModel> StoreOf(IHDocument* document);
Run& RunOf(IHDocument* document);
