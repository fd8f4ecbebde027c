// As long as this stands, the machine has the desktop's printers, and one that writes each job as a PDF file.
#pragma once

#include "desktop/PdfPages.h"
#include "platform/gdi/Printer.h"

#include <functional>
#include <future>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace desktop {

class Printers {
public:
    // `report` gets sentences for the person, on any thread: where the PDF file is, or why pages weren't
    // printed.
    explicit Printers(std::function<void(std::u16string)> report);
    ~Printers(); // waits until the jobs are on their way
    Printers(const Printers&) = delete;
    Printers& operator=(const Printers&) = delete;

    bool areSending() const;

private:
    using Pages = std::vector<PackedPage>;
    struct Search;

    void search();
    void finish(const platform::PrintJob& job);
    void writeFile(const platform::PrintJob& job, const Pages& pages);
    void send(const platform::PrintJob& job, Pages pages);

    const std::function<void(std::u16string)> report;
    std::map<int, Pages> packed; // by the numbers of their jobs
    const std::shared_ptr<Search> searching;
    std::map<std::u16string, std::future<void>> sending; // the latest job of each printer
};

} // namespace desktop
