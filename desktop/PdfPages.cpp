/*
 * Turns rendered pages into a PDF document in which a page is one picture. pack() compresses a
 * page as the rows of a PNG or, where these are large and coloured, as a JPEG; writePdf() lays the
 * packed pages out as numbered objects and hands the text to the taker piece by piece. References
 * are worked out from object numbers beforehand, so the objects must be added in exactly the order
 * that this arithmetic expects. PdfFile counts objects and bytes as it writes, for the table at
 * the end.
 */
#include "desktop/PdfPages.h"

#include "platform/gdi/Surface.h"

#include <leptonica/allheaders.h>

#include <algorithm>
#include <utility>

namespace desktop {

using std::to_string;

namespace {

// PDF reads the compressed rows of a PNG file as they are.
std::string compressedRows(const platform::Surface& page) {
    constexpr size_t signatureSize = 8, chunkHead = 8, checksumSize = 4;
    const std::vector<uint8_t> png = platform::encodePng(*converted(page, platform::PixelFormat::Rgb24));
    std::string rows;
    // A chunk is a four-byte length with the highest byte first, a four-byte name, the data and a
    // checksum. With 13 bytes of data, the chunk at 8 puts the next one at 8 + 8 + 13 + 4 = 33. A
    // picture may be split over several IDAT chunks, which form one compressed stream only when
    // joined in their order.
    for (size_t at = signatureSize; at + chunkHead <= png.size();) {
        const uint8_t* chunk = png.data() + at;
        const size_t size = size_t(chunk[0]) << 24 | chunk[1] << 16 | chunk[2] << 8 | chunk[3];
        if (std::string(chunk + 4, chunk + chunkHead) == "IDAT")
            rows.append(chunk + chunkHead, chunk + chunkHead + size);
        at += chunkHead + size + checksumSize;
    }
    return rows;
}

bool isBlackAndWhite(const platform::Surface& page) {
    constexpr uint32_t black = 0, white = 0xFFFFFF;
    std::vector<uint32_t> row(size_t(page.width));
    for (int y = 0; y < page.height; ++y) {
        page.read(0, y, page.width, row.data());
        if (!std::ranges::all_of(row, [](uint32_t pixel) { return pixel == black || pixel == white; }))
            return false;
    }
    return true;
}

// Empty on failure.
std::string asJpeg(const platform::Surface& page) {
    constexpr int quality = 85, bitsPerPixel = 32, unusedBits = 8;
    Pix* pix = pixCreateNoInit(page.width, page.height, bitsPerPixel);
    if (!pix)
        return {};
    for (int y = 0; y < page.height; ++y) {
        uint32_t* const row = pixGetData(pix) + ptrdiff_t(y) * pixGetWpl(pix);
        page.read(0, y, page.width, row);
        // Leptonica keeps the colours in the upper three bytes: 0x00112233 becomes 0x11223300.
        std::for_each(row, row + page.width, [](uint32_t& pixel) { pixel <<= unusedBits; });
    }
    uint8_t* bytes = nullptr;
    size_t size = 0;
    const bool written = pixWriteMemJpeg(&bytes, &size, pix, quality, 0) == 0;
    pixDestroy(&pix);
    std::string file(reinterpret_cast<const char*>(bytes), written ? size : 0);
    lept_free(bytes);
    return file;
}

std::string reference(size_t object) { return to_string(object) + " 0 R "; }

// The packed scans of a long job are too large to be held a second time, so each object is written at once.
// They count from 1.
class PdfFile {
public:
    explicit PdfFile(const PdfWriter& take) : take(take) { write("%PDF-1.4\n"); }

    void add(const std::string& object) {
        begin();
        write(object + "\nendobj\n");
    }
    void addStream(const std::string& entries, const std::string& data) {
        begin();
        write("<<" + entries + "/Length " + to_string(data.size()) + ">>\nstream\n");
        write(data);
        write("\nendstream\nendobj\n");
    }
    bool finish() {
        // The table begins where the document ends so far, so its position is taken before the
        // table is written. The entries include the one for object 0, hence count + 1.
        const std::string start = to_string(size), entries = to_string(count + 1);
        write("xref\n0 " + entries + "\n" + offsets + "trailer\n<</Size " + entries +
              "/Root 1 0 R>>\nstartxref\n" + start + "\n%%EOF\n");
        return isWhole;
    }

private:
    void begin() {
        constexpr size_t offsetDigits = 10;
        const std::string offset = to_string(size);
        // An entry takes exactly 20 bytes, as readers find it by multiplication. The first object
        // follows the nine bytes of the header, so its entry starts with 0000000009.
        offsets += std::string(offsetDigits - offset.size(), '0') + offset + " 00000 n \n";
        write(to_string(++count) + " 0 obj\n");
    }
    void write(const std::string& text) {
        // After the first refusal the taker isn't called again.
        isWhole = isWhole && take(text);
        size += text.size();
    }

    const PdfWriter& take;
    bool isWhole = true;
    size_t size = 0, count = 0;
    std::string offsets = "0000000000 65535 f \n";
};

// Predictor 15 announces rows that begin with a PNG filter byte; the colours and columns must
// match the Rgb24 rows of compressedRows().
std::string filterOf(const PackedPage& page) {
    return page.isJpeg ? "/Filter/DCTDecode"
                       : "/Filter/FlateDecode/DecodeParms<</Predictor 15/Colors 3/Columns " +
                             to_string(page.width) + ">>";
}

std::string sizeOf(const PackedPage& page, const std::string& between) {
    constexpr int pointsPerInch = 72;
    return to_string(MulDiv(page.width, pointsPerInch, page.dpi)) + between +
           to_string(MulDiv(page.height, pointsPerInch, page.dpi));
}

} // namespace

// A scan would take many times the room of its file, and no mail server would take the print.
PackedPage pack(const platform::Surface& page, int dpi) {
    constexpr size_t largest = 1 << 20;
    PackedPage packed{page.width, page.height, dpi, compressedRows(page)};
    // JPEG would blur sharp black edges, so a page of pure black and white keeps its exact rows at
    // any size.
    if (packed.data.size() <= largest || isBlackAndWhite(page))
        return packed;
    if (std::string jpeg = asJpeg(page); !jpeg.empty() && jpeg.size() < packed.data.size())
        packed = {page.width, page.height, dpi, std::move(jpeg), true};
    return packed;
}

// The catalogue, the list of sheets, picture and contents of each page, then the description of each sheet.
bool writePdf(const PdfWriter& take, const std::vector<PackedPage>& pages, const std::vector<size_t>& order) {
    constexpr size_t firstPicture = 3;
    // With two pages, the pictures are objects 3 and 5, their contents 4 and 6, and the sheets
    // start at 7. An order of {0, 0, 1} lets sheets 7 and 8 show picture 3, and sheet 9 picture 5.
    const size_t firstSheet = firstPicture + 2 * pages.size();
    std::string sheets;
    for (size_t i = 0; i < order.size(); ++i)
        sheets += reference(firstSheet + i);

    PdfFile file(take);
    file.add("<</Type/Catalog/Pages 2 0 R>>");
    file.add("<</Type/Pages/Count " + to_string(order.size()) + "/Kids[" + sheets + "]>>");
    for (const PackedPage& page : pages) {
        file.addStream("/Subtype/Image/Width " + to_string(page.width) + "/Height " + to_string(page.height) +
                           "/ColorSpace/DeviceRGB/BitsPerComponent 8" + filterOf(page),
                       page.data);
        file.addStream("", sizeOf(page, " 0 0 ") + " 0 0 cm /Sheet Do");
    }
    for (const size_t number : order) {
        const size_t picture = firstPicture + 2 * number;
        file.add("<</Type/Page/Parent 2 0 R/MediaBox[0 0 " + sizeOf(pages[number], " ") +
                 "]/Resources<</XObject<</Sheet " + reference(picture) + ">>>>/Contents " +
                 reference(picture + 1) + ">>");
    }
    return file.finish();
}

} // namespace desktop
