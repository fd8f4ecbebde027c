#include "toolkit/engine/layout/Printer.h"

#include "platform/gdi/Context.h"
#include "toolkit/engine/layout/Rectangles.h"

#include <algorithm>

namespace engine {

namespace {

// A short letter leaves most of its page free. That is no margin for the sheets of a longer text.
constexpr int widestMargin = 1440;

struct Band {
    int top, bottom;
};

// What should not be cut by the end of a sheet: lines, pictures and fields. Pixels, by their tops.
std::vector<Band> unbreakableBands(const PageLayout& page, const Scale& scale) {
    std::vector<Band> bands;
    const auto add = [&](const RECT& rect) { bands.push_back({scale.y(rect.top), scale.y(rect.bottom)}); };
    for (const ShownNode& shown : page.nodes)
        if (shown.isPicture() || shown.table || (shown.isField() && shown.node->paragraphs.empty()))
            add(ordered(shown.rect));
    for (int index = 0; index < int(page.paragraphs.size()); ++index)
        if (const auto& layout = page.paragraph(index).layout)
            for (const Line& line : layout->lines)
                add(page.onPage(index, layout->rectOf(line)));
    std::ranges::sort(bands, {}, &Band::top);
    return bands;
}

// As low as possible without cutting a band that would fit a sheet of its own.
int endOfSheet(const std::vector<Band>& bands, int start, int height) {
    int end = start + height;
    for (auto band = bands.rbegin(); band != bands.rend(); ++band)
        if (band->top > start && band->top < end && band->bottom > end && band->bottom - band->top <= height)
            end = band->top;
    return end;
}

// Without boxes: a text box is often wider than its text.
RECT printedPart(const PageLayout& page) {
    RECT printed{0, 0, 0, 0};
    const auto add = [&](const RECT& rect) { UnionRect(&printed, &printed, &rect); };
    for (const TextBlock& block : page.blocks)
        add(block.extent);
    for (const ShownNode& shown : page.nodes)
        if (shown.isPicture())
            add(ordered(shown.rect));
    return printed;
}

bool contains(const RECT& outer, const RECT& inner) { return same(spanning(outer, inner), outer); }

} // namespace

Printer::Printer(HDC context)
    : scale{GetDeviceCaps(context, LOGPIXELSX), GetDeviceCaps(context, LOGPIXELSY), 100},
      sheet{GetDeviceCaps(context, HORZRES), GetDeviceCaps(context, VERTRES)},
      margins{GetDeviceCaps(context, PHYSICALOFFSETX), GetDeviceCaps(context, PHYSICALOFFSETY)} {
    margins.right = std::max(GetDeviceCaps(context, PHYSICALWIDTH) - sheet.cx - margins.left, 0);
    margins.bottom = std::max(GetDeviceCaps(context, PHYSICALHEIGHT) - sheet.cy - margins.top, 0);
}

LLEPageAttr Printer::flowPage(LLEPageAttr page) const {
    const RECT unprintable = scale.toTwips(margins);
    page.width = std::min(page.width, scale.toTwips(POINT{margins.left + sheet.cx + margins.right, 0}).x);
    page.left = std::max(page.left, int(unprintable.left));
    page.right = std::max(page.right, int(unprintable.right));
    return page;
}

std::vector<int> Printer::sliceText(const PageLayout& page, const LLEPageAttr& attributes) {
    const std::vector<Band> bands = unbreakableBands(page, scale);
    int lowest = 0; // what is free below the text is not worth a sheet
    for (const Band& band : bands)
        lowest = std::max(lowest, band.bottom);
    const auto marginOf = [&](int twips, int unprintable) {
        return std::max(scale.y(std::min(twips, widestMargin)) - unprintable, 0);
    };
    const int above = marginOf(attributes.top, margins.top),
              below = marginOf(attributes.bottom, margins.bottom),
              room = std::max(int(sheet.cy) - above - below, 1);

    slices.clear();
    std::vector<int> ends;
    int top = 0, shown = 0;
    do {
        const int end = endOfSheet(bands, shown, room);
        slices.push_back({top, top + above, shown, end});
        ends.push_back(top += int(sheet.cy));
        shown = end;
    } while (shown < lowest);
    return ends;
}

// The page lies on the paper, at its own size. What that would cut off makes it as small as it has to be.
Printer::Shown Printer::wholePage(const PageLayout& page, const RECT& clip) const {
    const RECT printable{0, 0, sheet.cx, sheet.cy}, printed = printedPart(page);
    Shown shown{scale, {-margins.left, -margins.top}, {}};
    if (!IsRectEmpty(&printed) && !contains(printable, moved(scale.toPixels(printed), shown.offset))) {
        const RECT whole = spanning(page.page, printed), pixels = scale.toPixels(whole);
        const double smaller =
            std::min({1.0, double(sheet.cx) / widthOf(pixels), double(sheet.cy) / heightOf(pixels)});
        shown.scale.dpiX = std::max(int(scale.dpiX * smaller), 1);
        shown.scale.dpiY = std::max(int(scale.dpiY * smaller), 1);
        const RECT fitted = shown.scale.toPixels(whole);
        shown.offset = {(sheet.cx - widthOf(fitted)) / 2 - fitted.left, -fitted.top};
    }
    shown.area = moved(clip, {-shown.offset.x, -shown.offset.y});
    return shown;
}

Printer::Shown Printer::sliceFrom(int top) const {
    const auto found = std::ranges::find(slices, top, &Slice::top);
    if (found == slices.end())
        return {scale, {0, 0}, {}};
    return {scale,
            {-margins.left, found->textTop - found->firstOfPage},
            {margins.left, found->firstOfPage, margins.left + sheet.cx, found->endOfPage}};
}

} // namespace engine
