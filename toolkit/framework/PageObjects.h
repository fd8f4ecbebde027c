// The framework's objects for a page and its images: created on demand, and the same object as long as
// anybody holds it.
#pragma once

#include "toolkit/framework/Document.h"
#include "toolkit/framework/DocumentModel.h"

namespace HM {

CComPtr<IPage> pageObject(DocumentModel& model, const store::PageRef& page);
// The document's one object, which implements IDocument, IPages and IUndoManager.
CComPtr<IDocument> makeDocumentObject(std::shared_ptr<DocumentModel> model);

} // namespace HM
