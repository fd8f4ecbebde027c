// The numbers of pages and their sums. A document keeps running totals, so asking for them costs the same for
// ten thousand pages as for one.
#pragma once

#include "toolkit/framework/Document.h"
#include "toolkit/framework/DocumentModel.h"

namespace HM {

// For a page that has entered the document or is leaving it.
void addToTotals(store::Document& document, store::Page& page);
void subtractFromTotals(store::Document& document, const store::Page& page);
// Counts the page again, and corrects the totals of the document that holds it. Fires nothing.
void recount(store::Page& page);

// Of the page or, without one, of the whole document.
CComPtr<IStatistics> makeStatistics(std::shared_ptr<DocumentModel> model, store::PageRef page);

} // namespace HM
