/*
 * Turns those pages that belong to the document into a sentence with their sorted numbers, counted
 * from 1.
 */
#include "toolkit/host/PagesNamed.h"

#include "platform/core/Text.h"

#include <algorithm>

std::u16string namingPages(store::Document& document, const store::PageList& pages, const std::u16string& one,
                           const std::u16string& several) {
    std::vector<int> numbers;
    for (const store::PageRef& page : pages)
        if (page->document == &document)
            numbers.push_back(document.indexOf(*page) + 1);
    if (numbers.empty())
        return {};
    std::ranges::sort(numbers);
    // Pages 7, 2 and 5 give "2, 5" for `others` and 7 for `last`; page 4 alone goes into `one`.
    const int last = numbers.back();
    numbers.pop_back();
    if (numbers.empty())
        return platform::format(one, {last});
    std::u16string others;
    for (const int number : numbers)
        others += (others.empty() ? u"" : u", ") + platform::format(u"%d", {number});
    return platform::format(several, {others, last});
}
