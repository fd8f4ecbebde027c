// Printed pages as a PDF document. Each is a picture.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace platform {
class Surface;
}

namespace desktop {

struct PackedPage {
    int width, height, dpi; // the size in dots
    std::string data;
    bool isJpeg = false;
};
PackedPage pack(const platform::Surface& page, int dpi);

// `take` gets the document piece by piece, until it returns false. `order` has a number for each sheet;
// copies share what they show.
using PdfWriter = std::function<bool(const std::string& piece)>;
bool writePdf(const PdfWriter& take, const std::vector<PackedPage>& pages, const std::vector<size_t>& order);

} // namespace desktop
