/*
 * Sets up a single printer whose jobs end as PDF files. As a job is printed, its pages are
 * compressed one by one and kept under the job's number; when the job ends, they are taken out,
 * written through PdfFile in the order of the sheets, and the outcome is reported. Both callbacks
 * share one store of packed pages. Object numbers are computed before anything is written, so
 * writePdf() has to add its objects in a fixed order.
 */
#include "desktop/PdfPrinter.h"

#include "platform/core/FileParts.h"
#include "platform/core/Machine.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/gdi/Printer.h"
#include "platform/gdi/Surface.h"

#include <leptonica/allheaders.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <utility>

namespace desktop {

using std::to_string;

namespace {

// The resolution isn't set here, so it keeps the default of PrinterFact. inPoints() relies on it
// for the size of the sheets.
const platform::PrinterFact pdfPrinter{
    .name = platform::translatable(u"PDF file"), .port = u"PDF:", .margin = {0, 0}};

// PDF reads the compressed rows of a PNG file as they are.
std::string compressedRows(const platform::Surface& page) {
    constexpr size_t signatureSize = 8, chunkHead = 8, checksumSize = 4;
    const std::vector<uint8_t> png = platform::encodePng(*converted(page, platform::PixelFormat::Rgb24));
    std::string rows;
    // Walks from chunk to chunk: the length in the first four bytes, highest first, covers the
    // data only, so head and checksum are added for the next step. The contents of all IDAT chunks
    // together are one compressed stream and must stay in their order.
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
        // A single pixel of another colour, even a grey one from smoothed text, makes the page
        // count as coloured.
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
        // Rows are found by Leptonica's own count of 32-bit words per line; at 32 bits per pixel,
        // one word holds one pixel.
        uint32_t* const row = pixGetData(pix) + ptrdiff_t(y) * pixGetWpl(pix);
        page.read(0, y, page.width, row);
        // Moves the colours into the upper three bytes, where Leptonica expects them: 0x00FFFFFF
        // becomes 0xFFFFFF00.
        std::for_each(row, row + page.width, [](uint32_t& pixel) { pixel <<= unusedBits; });
    }
    uint8_t* bytes = nullptr;
    size_t size = 0;
    const bool written = pixWriteMemJpeg(&bytes, &size, pix, quality, 0) == 0;
    pixDestroy(&pix);
    std::string file(reinterpret_cast<const char*>(bytes), written ? size : 0);
    // Leptonica has allocated the bytes, so they go back to it once they are copied.
    lept_free(bytes);
    return file;
}

std::string reference(size_t object) { return to_string(object) + " 0 R "; }

// The packed scans of a long job are too large to be held a second time, so each object is written at once.
// They count from 1.
class PdfFile {
public:
    explicit PdfFile(const std::u16string& path) : file(path), isWhole(file) { write("%PDF-1.4\n"); }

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
        // Both numbers must be taken before the write below, which adds to size. After six objects
        // the table has seven entries, as it starts with the one for object 0.
        const std::string start = to_string(size), entries = to_string(count + 1);
        write("xref\n0 " + entries + "\n" + offsets + "trailer\n<</Size " + entries +
              "/Root 1 0 R>>\nstartxref\n" + start + "\n%%EOF\n");
        // The file is completed only if every piece was written.
        return isWhole && file.finish();
    }

private:
    void begin() {
        constexpr size_t offsetDigits = 10;
        const std::string offset = to_string(size);
        // Zeros fill the offset up to ten digits, since entries of the table must be equally long:
        // 1234 becomes 0000001234. The offset is that of the object's number line, so it is noted
        // before that line is written.
        offsets += std::string(offsetDigits - offset.size(), '0') + offset + " 00000 n \n";
        write(to_string(++count) + " 0 obj\n");
    }
    void write(const std::string& text) {
        isWhole = isWhole && file.write(std::as_bytes(std::span(text)));
        size += text.size();
    }

    // Must stay before isWhole, which is initialized from it.
    platform::FileReplacement file;
    bool isWhole;
    size_t size = 0, count = 0;
    std::string offsets = "0000000000 65535 f \n";
};

struct PackedPage {
    int width, height; // dots
    std::string data;
    bool isJpeg = false;
};

// A scan would take many times the room of its file, and no mail server would take the print.
PackedPage pack(const platform::Surface& page) {
    constexpr size_t largest = 1 << 20;
    PackedPage packed{page.width, page.height, compressedRows(page)};
    if (packed.data.size() <= largest || isBlackAndWhite(page))
        return packed;
    // The JPEG replaces the rows only where it succeeded and is really smaller; otherwise the
    // exact rows stay.
    if (std::string jpeg = asJpeg(page); !jpeg.empty() && jpeg.size() < packed.data.size())
        packed = {page.width, page.height, std::move(jpeg), true};
    return packed;
}

// A JPEG describes itself. The rows of a PNG need their layout stated: a filter byte at the start
// of each, then three colours for every column.
std::string filterOf(const PackedPage& page) {
    return page.isJpeg ? "/Filter/DCTDecode"
                       : "/Filter/FlateDecode/DecodeParms<</Predictor 15/Colors 3/Columns " +
                             to_string(page.width) + ">>";
}

using PackedPages = std::map<int, std::vector<PackedPage>>; // by the numbers of their jobs

// PDF measures in points, 72 to the inch, and MulDiv rounds to the nearest: at 300 dots per inch,
// 2480 dots would be 595.2 points and give 595.
std::string inPoints(int dots) {
    constexpr int pointsPerInch = 72;
    return to_string(MulDiv(dots, pointsPerInch, pdfPrinter.dpi));
}

// The catalogue, the list of sheets, picture and contents of each page, then the description of each sheet.
// Copies share what they show.
bool writePdf(const std::u16string& path, const std::vector<PackedPage>& pages,
              const std::vector<size_t>& order) {
    constexpr size_t firstPicture = 3;
    // Objects 1 and 2 are the catalogue and the list of sheets, and each page takes two more.
    // Three pages fill 3 to 8, so the sheets start at 9; page 2 then has its picture in 3 + 2 * 2
    // = 7 and its contents in 8.
    const size_t firstSheet = firstPicture + 2 * pages.size();
    std::string sheets;
    for (size_t i = 0; i < order.size(); ++i)
        sheets += reference(firstSheet + i);

    PdfFile file(path);
    file.add("<</Type/Catalog/Pages 2 0 R>>");
    file.add("<</Type/Pages/Count " + to_string(order.size()) + "/Kids[" + sheets + "]>>");
    for (const PackedPage& page : pages) {
        file.addStream("/Subtype/Image/Width " + to_string(page.width) + "/Height " + to_string(page.height) +
                           "/ColorSpace/DeviceRGB/BitsPerComponent 8" + filterOf(page),
                       page.data);
        // A picture in PDF is one unit wide and high, so the matrix stretches it to the whole
        // sheet.
        file.addStream("", inPoints(page.width) + " 0 0 " + inPoints(page.height) + " 0 0 cm /Sheet Do");
    }
    for (const size_t number : order) {
        const size_t picture = firstPicture + 2 * number;
        file.add("<</Type/Page/Parent 2 0 R/MediaBox[0 0 " + inPoints(pages[number].width) + " " +
                 inPoints(pages[number].height) + "]/Resources<</XObject<</Sheet " + reference(picture) +
                 ">>>>/Contents " + reference(picture + 1) + ">>");
    }
    return file.finish();
}

// Picks the Documents folder if there is one, otherwise the home folder, or the current one where
// HOME isn't set. Numbers are tried from 1: if 1 and 2 exist, the file gets 3. The calls with an
// error code keep a folder that can't be examined from throwing.
std::u16string unusedFile() {
    namespace fs = std::filesystem;
    std::error_code ignored;
    const char* home = std::getenv("HOME");
    fs::path folder = home ? fs::path(home) : fs::current_path(ignored);
    if (fs::is_directory(folder / "Documents", ignored))
        folder /= "Documents";
    for (int number = 1;; ++number)
        if (const fs::path file = folder / ("Lumeric print " + to_string(number) + ".pdf");
            !fs::exists(file, ignored))
            return platform::fromNativePath(file.string());
}

} // namespace

PdfPrinter::PdfPrinter(std::function<void(std::u16string)> report) {
    platform::changeMachine([](platform::Machine& facts) {
        facts.printers = {pdfPrinter};
        facts.defaultPrinter = pdfPrinter.name;
    });
    // Shared, because each callback holds its own copy of what it captures: pages stored by one
    // must be found by the other.
    const auto packed = std::make_shared<PackedPages>();
    const auto write = [=, report = std::move(report)](const platform::PrintJob& job) {
        // Taking the pages out of the store frees them when this call ends, also for a job with an
        // empty order, which gives neither file nor report.
        const auto pages = packed->extract(job.number);
        if (!job.order.empty()) {
            const std::u16string file = job.output.empty() ? unusedFile() : job.output;
            const bool written = writePdf(file, pages.mapped(), job.order);
            report(platform::format(written ? platform::tr(u"The pages have been printed to\n%s")
                                            : platform::tr(u"The printed pages could not be written to\n%s"),
                                    {file.c_str()}));
        }
        platform::forgetPrintJobs();
    };
    platform::onPrintJob(write, [=](const platform::PrintJob& job, const platform::Surface& page) {
        (*packed)[job.number].push_back(pack(page));
        return true;
    });
}

// Empty callbacks replace those from the constructor, and with them go their references to the
// report and the pages.
PdfPrinter::~PdfPrinter() { platform::onPrintJob({}); }

} // namespace desktop
