#include "desktop/PdfPrinter.h"

#include "platform/core/Files.h"
#include "platform/core/Machine.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/gdi/Printer.h"
#include "platform/gdi/Surface.h"

#include <cstdlib>
#include <filesystem>
#include <map>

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

// Objects count from 1: the catalogue, the list of pages, then picture, contents and description of each
// page. Copies of a page share its picture.
std::vector<std::string> objectsOf(const platform::PrintJob& job) {
    constexpr int pointsPerInch = 72;
    std::vector<std::string> objects{"<</Type/Catalog/Pages 2 0 R>>", ""};
    std::map<const platform::Surface*, size_t> pictures;
    std::string pages;
    for (const auto& page : job.pages) {
        const std::string columns = to_string(page->width);
        const std::string width = to_string(MulDiv(page->width, pointsPerInch, pdfPrinter.dpi));
        const std::string height = to_string(MulDiv(page->height, pointsPerInch, pdfPrinter.dpi));
        const auto [picture, isNew] = pictures.try_emplace(page.get(), objects.size() + 1);
        if (isNew) {
            objects.push_back(stream("/Subtype/Image/Width " + columns + "/Height " +
                                         to_string(page->height) +
                                         "/ColorSpace/DeviceRGB/BitsPerComponent "
                                         "8/Filter/FlateDecode/DecodeParms<</Predictor 15/Colors 3/Columns " +
                                         columns + ">>",
                                     compressedRows(*page)));
            objects.push_back(stream("", width + " 0 0 " + height + " 0 0 cm /Sheet Do"));
        }
        objects.push_back("<</Type/Page/Parent 2 0 R/MediaBox[0 0 " + width + " " + height +
                          "]/Resources<</XObject<</Sheet " + reference(picture->second) + ">>>>/Contents " +
                          reference(picture->second + 1) + ">>");
        pages += reference(objects.size());
    }
    objects[1] = "<</Type/Pages/Count " + to_string(job.pages.size()) + "/Kids[" + pages + "]>>";
    return objects;
}

std::string pdfOf(const platform::PrintJob& job) {
    constexpr size_t offsetDigits = 10;
    std::string file = "%PDF-1.4\n", offsets = "0000000000 65535 f \n";
    size_t count = 1;
    for (const std::string& object : objectsOf(job)) {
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
    platform::onPrintJob([report = std::move(report)](const platform::PrintJob& job) {
        if (!job.pages.empty()) {
            const std::u16string file = job.output.empty() ? unusedFile() : job.output;
            const std::string pdf = pdfOf(job);
            const bool written = platform::replaceFile(file, std::as_bytes(std::span(pdf)));
            report(platform::format(written ? platform::tr(u"The pages have been printed to\n%s")
                                            : platform::tr(u"The printed pages could not be written to\n%s"),
                                    {file.c_str()}));
        }
        platform::forgetPrintJobs(); // their pages are large
    });
}

PdfPrinter::~PdfPrinter() { platform::onPrintJob({}); }

} // namespace desktop
