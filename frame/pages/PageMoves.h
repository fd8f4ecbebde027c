// The arithmetic of bringing several pages to one place when the document moves or copies only one page per
// call: the index that each page has when its turn comes, and its destination. Used by every view of pages.
#pragma once

#include <vector>

struct PageMove {
    int from;
    int to;
    bool operator==(const PageMove&) const = default;
};

// Pages of one document dropped in front of the page that is at `drop`. Each `to` is an insertion index,
// counted before the page is taken out. `pages` ascends.
std::vector<PageMove> MovesForDrop(const std::vector<int>& pages, int drop);

enum class PastedPages { Copied, Moved };

// Pages from the clipboard that are placed in front of the page at `target`, at the start for -1. Each `to`
// is the index at which the page ends. `pages` ascends.
std::vector<PageMove> MovesForPaste(const std::vector<int>& pages, int target, PastedPages kind,
                                    bool sameDocument);
