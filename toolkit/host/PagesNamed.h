// A sentence of a run's results that names pages.
#pragma once

#include "toolkit/store/Document.h"

#include <string>

// `one` has room for a page's number ("Page %d …"), `several` for all numbers but the last, and for that
// ("Pages %s and %d …"). Empty when none of the pages is left in the document.
std::u16string namingPages(store::Document& document, const store::PageList& pages, const std::u16string& one,
                           const std::u16string& several);
