// As long as this stands, the machine's one printer writes each job as a PDF file.
#pragma once

#include <functional>
#include <string>

namespace desktop {

class PdfPrinter {
public:
    // `report` gets a sentence for the person after each job: where the file is, or that it couldn't be
    // written.
    explicit PdfPrinter(std::function<void(std::u16string)> report);
    ~PdfPrinter();
    PdfPrinter(const PdfPrinter&) = delete;
    PdfPrinter& operator=(const PdfPrinter&) = delete;
};

} // namespace desktop
