/*
 * Turns a host's page text into something the workflow handler can use. Clean reduces free text to
 * a word or a plain list, which GetNamedSet, GetIndexes and GetFirstNumber then read.
 */
#include "controls/workflow/bar/PageList.h"

#include "toolkit/host/WorkflowHandler.h"

#include <algorithm>

namespace PageList {

CString Clean(const CString& text) {
    // This tests whether a set was found, not its value. Of "p. 2--4, 7" the rest keeps "2-4,7".
    if (GetNamedSet(text))
        return text;
    CString list;
    for (const WCHAR letter : text.view()) {
        const bool isNewSign = (letter == u',' || letter == u'-') && !list.view().ends_with(letter);
        if (isNewSign || (letter >= u'0' && letter <= u'9'))
            list += letter;
    }
    return list;
}

std::optional<LONG> GetNamedSet(const CString& list) {
    static constexpr std::pair<LPCWSTR, LONG> sets[] = {{u"", PAGES_ALL},
                                                        {u"All", PAGES_ALL},
                                                        {u"Selected", PAGES_SELECTEDORACTIVE},
                                                        {u"Current", PAGES_ACTIVE}};
    for (const auto& [word, set] : sets)
        if (list.CompareNoCase(word) == 0)
            return set;
    return std::nullopt;
}

std::set<LONG> GetIndexes(const CString& list, LONG pageCount) {
    std::set<LONG> indexes;
    int next = 0;
    for (CString piece; !(piece = list.Tokenize(u",", next)).IsEmpty();) {
        std::optional<LONG> start;
        LONG last = 0;
        while (!piece.IsEmpty()) {
            const CString digits = piece.SpanIncluding(u"0123456789");
            if (!digits.IsEmpty())
                last = _wtoi(digits);
            // Each dash makes the last number the new start. "2-4" runs from 2 to 4, "-3" starts
            // from 0, and "2-4-6" ends up as 4 to 6.
            if (digits.IsEmpty() || !start)
                start = last;
            // At least one character goes each time, so the loop ends with any text.
            piece = piece.Mid(std::max(1, digits.GetLength()));
        }
        // "7-3" means the same as "3-7". With 5 pages that gives the indexes 2 to 4.
        const auto [low, high] = std::minmax(*start, last);
        for (LONG index = std::max(low - 1, 0); index < std::min(high, pageCount); ++index)
            indexes.insert(index);
    }
    return indexes;
}

LONG GetFirstNumber(const CString& list) {
    const size_t digit = list.view().find_first_not_of(u",-");
    // The conversion stops at the first character that is no digit, so ",-12-14" gives 12.
    return digit == list.view().npos ? 0 : _wtoi(list.Mid(int(digit)));
}

} // namespace PageList
