// The entries of a list box or combo box: sorted insertion and search by text. No windows here.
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

    // Row -1 or beyond the end appends. Returns the row.
    int insert(ListItem item, int row = -1);
    // Inserts after equal entries. `order` returns below 0, 0 or above 0; without it the texts are collated.
    using Order = std::function<int(const ListItem&, const ListItem&)>;
    int insertSorted(ListItem item, const Order& order = {});
    void remove(int row) { items.erase(items.begin() + row); }

    // Searches ignoring case, from the row after `after`, wrapping around; -1 when nothing matches.
    enum class Match { Beginning, Whole };
    int find(std::u16string_view text, int after, Match match) const;

private:
    std::vector<ListItem> items;
};

} // namespace platform
