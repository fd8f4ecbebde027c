// The pages that a host names for conversion: "All", "Selected", "Current", or numbers such as "2-4,7".
#pragma once

#include "platform/core/Text.h"

#include <optional>
#include <set>

namespace PageList {

// One of the three words as it is; of any other text only digits, and commas and dashes without repeats.
CString Clean(const CString& text);

// The PAGES_ set of the workflow handler for a word or an empty text.
std::optional<LONG> GetNamedSet(const CString& list);

// The indexes, from 0, of those pages in a cleaned list that exist. "-3" is 1 to 3, and "5-" is 5 alone.
std::set<LONG> GetIndexes(const CString& list, LONG pageCount);

// The first number in a cleaned list; 0 without any.
LONG GetFirstNumber(const CString& list);

} // namespace PageList
