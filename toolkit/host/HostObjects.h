// Access to the records behind a host's documents: the sample and the tests add pages there, with the same
// events as by any other route.
#pragma once

#include "toolkit/framework/DocumentModel.h"
#include "toolkit/host/Hosting.h"

struct Run; // RunRecord.h

// The document behind the object; null for a foreign one.
std::shared_ptr<HM::DocumentModel> StoreOf(IHDocument* document);
Run& RunOf(IHDocument* document);
