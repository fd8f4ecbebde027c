// Order and search among the entries of a list box.
#include "platform/widgets/ListItems.h"

#include "platform/core/Text.h"
#include "platform/widgets/TypeAhead.h"

#include <algorithm>

namespace platform {

// Finds the place for new entries and searches the existing ones in a vector whose indexes are the
// rows.
int ListItems::insert(ListItem item, int row) {
    if (row < 0 || row > count())
        row = count();
    items.insert(items.begin() + row, std::move(item));
    return row;
}

int ListItems::insertSorted(ListItem item, const Order& order) {
    // The search halves the list, so the entries must already be in this same order.
    const auto place = std::ranges::upper_bound(items, item, [&](const ListItem& one, const ListItem& other) {
        return (order ? order(one, other) : lstrcmpiW(one.text.c_str(), other.text.c_str())) < 0;
    });
    return insert(std::move(item), int(place - items.begin()));
}

int ListItems::find(std::u16string_view text, int after, Match match) const {
    // An `after` that isn't a row, such as -1, starts at row 0. With 4 entries and after = 2, the
    // order is 3, 0, 1, 2.
    const int start = has(after) ? after + 1 : 0;
    for (int i = 0; i < count(); ++i) {
        const int row = (start + i) % count();
        const std::u16string_view other = items[size_t(row)].text;
        if (match == Match::Whole ? sameText(other, text) : beginsWith(other, text))
            return row;
    }
    return -1;
}

} // namespace platform
