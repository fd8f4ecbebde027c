#include "desktop/PdfPrinter.h"

#include "platform/core/Files.h"
#include "platform/core/Machine.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/gdi/Printer.h"
#include "platform/gdi/Surface.h"

#include <cstdlib>
#include <filesystem>
#include <utility>

namespace desktop {

using std::to_string;

namespace {

const platform::PrinterFact pdfPrinter{
    .name = platform::translatable(u"PDF file"), .port = u"PDF:", .margin = {0, 0}};

// PDF reads the compressed rows of a PNG file as they are.
std::string compressedRows(const platform::Surface& page) {
    constexpr size_t signatureSize = 8, chunkHead = 8, checksumSize = 4;
    const std::vector<uint8_t> png = platform::encodePng(*converted(page, platform::PixelFormat::Rgb24));
    std::string rows;
    for (size_t at = signatureSize; at + chunkHead <= png.size();) {
        const uint8_t* chunk = png.data() + at;
        const size_t size = size_t(chunk[0]) << 24 | chunk[1] << 16 | chunk[2] << 8 | chunk[3];
        if (std::string(chunk + 4, chunk + chunkHead) == "IDAT")
            rows.append(chunk + chunkHead, chunk + chunkHead + size);
        at += chunkHead + size + checksumSize;
    }
    return rows;
}

std::string reference(size_t object) { return to_string(object) + " 0 R "; }

std::string stream(const std::string& entries, const std::string& data) {
    return "<<" + entries + "/Length " + to_string(data.size()) + ">>\nstream\n" + data + "\nendstream";
}

struct PackedPage {
    int width, height; // dots
    std::string rows;
};

// Those of one job. Without an end it is given up, and the next one takes its place.
struct PrintedPages {
    int job = 0;
    std::vector<PackedPage> pages;

    bool take(const platform::PrintJob& from, const platform::Surface& page) {
        if (std::exchange(job, from.number) != from.number)
            pages.clear();
        pages.push_back({page.width, page.height, compressedRows(page)});
        return true;
    }
};

std::string inPoints(int dots) {
    constexpr int pointsPerInch = 72;
    return to_string(MulDiv(dots, pointsPerInch, pdfPrinter.dpi));
}

// Objects count from 1: the catalogue, the list of sheets, picture and contents of each page, then the
// description of each sheet. Copies share what they show.
std::vector<std::string> objectsOf(const std::vector<PackedPage>& pages, const std::vector<size_t>& order) {
    std::vector<std::string> objects{"<</Type/Catalog/Pages 2 0 R>>", ""};
    const size_t firstPicture = objects.size() + 1;
    for (const auto& [columns, rows, data] : pages) {
        objects.push_back(stream("/Subtype/Image/Width " + to_string(columns) + "/Height " + to_string(rows) +
                                     "/ColorSpace/DeviceRGB/BitsPerComponent "
                                     "8/Filter/FlateDecode/DecodeParms<</Predictor 15/Colors 3/Columns " +
                                     to_string(columns) + ">>",
                                 data));
        objects.push_back(stream("", inPoints(columns) + " 0 0 " + inPoints(rows) + " 0 0 cm /Sheet Do"));
    }
    std::string sheets;
    for (const size_t number : order) {
        const size_t picture = firstPicture + 2 * number;
        objects.push_back("<</Type/Page/Parent 2 0 R/MediaBox[0 0 " + inPoints(pages[number].width) + " " +
                          inPoints(pages[number].height) + "]/Resources<</XObject<</Sheet " +
                          reference(picture) + ">>>>/Contents " + reference(picture + 1) + ">>");
        sheets += reference(objects.size());
    }
    objects[1] = "<</Type/Pages/Count " + to_string(order.size()) + "/Kids[" + sheets + "]>>";
    return objects;
}

std::string pdfOf(const std::vector<std::string>& objects) {
    constexpr size_t offsetDigits = 10;
    std::string file = "%PDF-1.4\n", offsets = "0000000000 65535 f \n";
    size_t count = 1;
    for (const std::string& object : objects) {
        const std::string offset = to_string(file.size());
        offsets += std::string(offsetDigits - offset.size(), '0') + offset + " 00000 n \n";
        file += to_string(count++) + " 0 obj\n" + object + "\nendobj\n";
    }
    return file + "xref\n0 " + to_string(count) + "\n" + offsets + "trailer\n<</Size " + to_string(count) +
           "/Root 1 0 R>>\nstartxref\n" + to_string(file.size()) + "\n%%EOF\n";
}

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
    const auto printed = std::make_shared<PrintedPages>();
    const auto write = [=, report = std::move(report)](const platform::PrintJob& job) {
        if (!job.order.empty()) {
            const std::u16string file = job.output.empty() ? unusedFile() : job.output;
            const std::string pdf = pdfOf(objectsOf(std::exchange(printed->pages, {}), job.order));
            const bool written = platform::replaceFile(file, std::as_bytes(std::span(pdf)));
            report(platform::format(written ? platform::tr(u"The pages have been printed to\n%s")
                                            : platform::tr(u"The printed pages could not be written to\n%s"),
                                    {file.c_str()}));
        }
        platform::forgetPrintJobs();
    };
    platform::onPrintJob(write, [=](const platform::PrintJob& job, const platform::Surface& page) {
        return printed->take(job, page);
    });
}

PdfPrinter::~PdfPrinter() { platform::onPrintJob({}); }

} // namespace desktop
