// Where everything in a workflow view lies, in client coordinates. A pure function of model and window size.
#pragma once

#include "toolkit/framework/workflow/ViewModel.h"

namespace HM {

struct ViewLayout {
    struct Station {
        RECT head; // the card with picture and label
        RECT picture, label;
        RECT progress; // a field below the card, or a strip inside it
        RECT arrow;    // up to the next station; empty behind the last
        RECT column;   // of its objects, in the mixed mode
        RECT gripper;
        int hiddenRows = 0;
    };
    struct Row {
        LONG item;
        size_t station;
        RECT whole, toggle, picture, label;
    };
    struct ScrollButton {
        LONG direction; // WFVHIT_SCROLL…
        RECT place;
        std::optional<size_t> station; // whose objects it scrolls; none: it scrolls the stations
    };

    ViewLayout(const ViewModel& model, SIZE client);

    SIZE stationSize{};
    SIZE whole{}; // of all stations with their margins
    int scrolled = 0;
    int pitch = 0; // from one station to the next
    int rowsPerColumn = 0;
    std::vector<Station> stations;
    std::vector<Row> rows; // the visible ones
    std::vector<ScrollButton> buttons;

    WFVHitTest hitTest(POINT point) const;
    const Row* findRow(LONG item) const;
    const ScrollButton* buttonAt(POINT point) const;
    // The scroll position from which the station can be seen, whole or at least in part.
    int scrollingTo(size_t station, bool partial) const;

private:
    void placeObjects(const ViewModel& model, size_t index);

    const SIZE client;
    const bool vertical;
};

} // namespace HM
