// The framework's objects for a page and its images: made when somebody asks, the same as long as anybody
// holds them.
#pragma once

#include "toolkit/framework/Document.h"
#include "toolkit/framework/DocumentModel.h"

namespace HM {

CComPtr<IPage> pageObject(DocumentModel& model, const store::PageRef& page);
// The document's one object, which answers for IDocument, IPages and IUndoManager.
CComPtr<IDocument> makeDocumentObject(std::shared_ptr<DocumentModel> model);
// The page behind an object of this framework; null for any other.
store::PageRef recordOf(IPage* page);

} // namespace HM
