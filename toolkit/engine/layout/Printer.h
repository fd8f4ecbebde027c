// How the open page lies on the sheets of a printer: as a whole in the page-faithful format, in slices in the
// two text formats. Pixels are the printer's, counted from the first one that it can print.
#pragma once

#include "toolkit/engine/layout/PageLayout.h"
#include "toolkit/engine/layout/Scale.h"

namespace engine {

class Printer {
public:
    explicit Printer(HDC context);

    // The margins of a text that flows from sheet to sheet: the page's, but no text where nothing can be
    // printed, and none beyond a narrower sheet.
    LLEPageAttr flowPage(LLEPageAttr page) const;
    // Where each sheet ends, cumulated. Sheets end between lines, and have the page's margins.
    std::vector<int> sliceText(const PageLayout& page, const LLEPageAttr& margins);

    // What is painted on a sheet: `area` of the page, moved by `offset`. Both in pixels of `scale`.
    struct Shown {
        Scale scale;
        POINT offset;
        RECT area;
    };
    Shown wholePage(const PageLayout& page, const RECT& clip) const;
    Shown sliceFrom(int top) const; // that of `sliceText` which begins there

private:
    struct Slice {
        int top;                             // among the sheets
        int textTop, firstOfPage, endOfPage; // the place of its text, and what of the page it shows
    };

    Scale scale;
    SIZE sheet;   // the part that can be printed
    RECT margins; // around that part
    std::vector<Slice> slices;
};

} // namespace engine
