// Photographs a sheet that lies askew, from one side.
#pragma once

#include "tests/toolkit/kernel/Scans.h"

#include <cmath>

struct Camera {
    double radians;     // by which the sheet is turned to the right, about its middle
    double perspective; // by which its distance grows with each pixel of the photograph to the right

    store::Pixels photographOf(const store::Pixels& sheet) const { // as large as the sheet
        const double middle = sheet.width() / 2.0, centre = sheet.height() / 2.0;
        const auto seenAt = [&](int, double across, double down) {
            const double x = across * sheet.width() - middle, y = down * sheet.height() - centre,
                         distance = 1 + perspective * x;
            return sheet.colourAt(
                int(std::lround(middle + (std::cos(radians) * x + std::sin(radians) * y) / distance)),
                int(std::lround(centre + (std::cos(radians) * y - std::sin(radians) * x) / distance)));
        };
        return scans::shaded(sheet, seenAt)->pixels();
    }

    // What bounds a place of the sheet there; in twips.
    RECT boundsOf(const RECT& place, const store::Picture& photograph) const {
        const double middle = photograph.sizeInTwips().cx / 2.0, centre = photograph.sizeInTwips().cy / 2.0,
                     steepness = perspective * photograph.xDpi / 1440;
        RECT bounds{INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN};
        for (const double x : {place.left - middle, place.right - middle})
            for (const double y : {place.top - centre, place.bottom - centre}) {
                const double right = std::cos(radians) * x - std::sin(radians) * y,
                             down = std::sin(radians) * x + std::cos(radians) * y,
                             distance = 1 / (1 - steepness * right);
                const LONG column = LONG(std::lround(middle + right * distance)),
                           row = LONG(std::lround(centre + down * distance));
                bounds = {std::min(bounds.left, column), std::min(bounds.top, row),
                          std::max(bounds.right, column), std::max(bounds.bottom, row)};
            }
        return bounds;
    }
};
