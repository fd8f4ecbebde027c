// Where the controls lie in the main window. Places without a control take no room.
//
//     +-------------------------------+
//     |          WorkflowBar          |
//     +-----------+---------+---------+
//     |           |  Image  |  Text   |
//     | Documents +---------+---------+
//     |           |     PageList      |
//     +-----------+-------------------+
#pragma once

#include "platform/core/Types.h"

#include <map>
#include <optional>
#include <set>

enum class Place { WorkflowBar, Documents, Image, Text, PageList };

class Layout {
public:
    Layout(); // with the gaps where they were left
    void Save() const;

    std::map<Place, RECT> Arrange(RECT area, const std::set<Place>& used);

    // A gap is named after the place whose size it changes. Both refer to the latest arrangement.
    std::optional<Place> GapAt(POINT point) const;
    void MoveGap(Place gap, POINT to);

    int workflowBarHeight = 72; // what the bar asks for, and a margin

private:
    int documentsWidth;
    int pageListHeight;
    int imageShare; // of the width that it shares with the text, in thousandths
    std::map<Place, RECT> gaps;
    RECT whole{}, shared{};
};
