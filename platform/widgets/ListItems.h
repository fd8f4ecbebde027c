// The entries of a list box or combo box: where a new one belongs, and which one a text means. No windows
// here.
#pragma once

#include "platform/core/Types.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

struct ListItem {
    std::u16string text;
    LPARAM data = 0;
    int height = 0; // where entries differ in height
};

class ListItems {
public:
    int count() const { return int(items.size()); }
    bool has(int row) const { return row >= 0 && row < count(); }
    ListItem& operator[](int row) { return items[size_t(row)]; }
    const ListItem& operator[](int row) const { return items[size_t(row)]; }

    // Row -1 or beyond the end appends. Answers the row.
    int insert(ListItem item, int row = -1);
    // Behind those that are equal; `order` tells below 0, 0, above 0. Without it, by text as lists are
    // sorted.
    using Order = std::function<int(const ListItem&, const ListItem&)>;
    int insertSorted(ListItem item, const Order& order = {});
    void remove(int row) { items.erase(items.begin() + row); }
    void clear() { items.clear(); }

    // Without case, from the row behind `after` on and round to it again; -1 when nothing matches.
    enum class Match { Beginning, Whole };
    int find(std::u16string_view text, int after, Match match) const;

private:
    std::vector<ListItem> items;
};

} // namespace platform
