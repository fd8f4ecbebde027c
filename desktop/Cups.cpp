#include "desktop/Cups.h"

#include "platform/core/Text.h"
#include "platform/core/Translation.h"

#include <cups/cups.h>

#include <algorithm>
#include <memory>
#include <span>

namespace desktop {

namespace {

// The connection to the service, with the printers that it knows. It may fall silent at any time, and is then
// given up.
class Service {
public:
    explicit Service(int patience, const std::atomic<bool>* isWanted = nullptr)
        : patience(patience * asksPerSecond), isWanted(isWanted) {
        constexpr int longestConnecting = 3000; // milliseconds
        const auto waits = [](http_t*, void* self) { return int(static_cast<Service*>(self)->waits()); };
        const auto noPassword = [](const char*, http_t*, const char*, const char*, void*) -> const char* {
            return nullptr; // CUPS would ask for one in the terminal
        };
        cupsSetPasswordCB2(noPassword, nullptr);
        connection = httpConnect2(cupsServer(), ippPort(), nullptr, AF_UNSPEC, cupsEncryption(), 1,
                                  longestConnecting, nullptr);
        if (!connection)
            return;
        httpSetTimeout(connection, 1.0 / asksPerSecond, waits, this);
        count = cupsGetDests2(connection, &known);
    }
    ~Service() {
        cupsFreeDests(count, known);
        httpClose(connection);
    }
    Service(const Service&) = delete;
    Service& operator=(const Service&) = delete;

    operator http_t*() const { return connection; }
    std::span<cups_dest_t> printers() const { return {known, size_t(count)}; }
    cups_dest_t* find(const std::string& name) const {
        return cupsGetDest(name.c_str(), nullptr, count, known);
    }

    // Why the last request has failed.
    std::u16string reason() const {
        switch (cupsLastError()) {
        case IPP_STATUS_ERROR_INTERNAL:
        case IPP_STATUS_ERROR_SERVICE_UNAVAILABLE:
            return platform::tr(u"The computer's print service doesn't answer.");
        case IPP_STATUS_OK: // the list has come without the printer
        case IPP_STATUS_ERROR_NOT_FOUND:
            return platform::tr(u"The printer doesn't answer.");
        default:
            return platform::fromUtf8(cupsLastErrorString()); // in the person's language
        }
    }

private:
    static constexpr int asksPerSecond = 4;
    bool waits() { return --patience > 0 && (!isWanted || *isWanted); }

    int patience;
    const std::atomic<bool>* const isWanted;
    http_t* connection = nullptr;
    cups_dest_t* known = nullptr;
    int count = 0;
};

using Details = std::unique_ptr<cups_dinfo_t, decltype(&cupsFreeDestInfo)>;
Details detailsOf(const Service& service, cups_dest_t& printer) {
    return {cupsCopyDestInfo(service, &printer), cupsFreeDestInfo};
}

const char* optionOf(const cups_dest_t& printer, const char* name) {
    return cupsGetOption(name, printer.num_options, printer.options);
}

// Fine enough for the eye; where it can be, each dot is a whole number of the printer's.
int resolutionOf(const Service& service, cups_dest_t& printer, cups_dinfo_t* details) {
    constexpr int finest = 360;
    int down = 0;
    ipp_res_t unit{};
    ipp_attribute_t* const own = cupsFindDestDefault(service, &printer, details, "printer-resolution");
    const int across = own ? ippGetResolution(own, 0, &down, &unit) : 0, least = std::min(across, down);
    return least > 0 && unit == IPP_RES_PER_INCH ? least / ((least + finest - 1) / finest)
                                                 : platform::PrinterFact().dpi;
}

platform::PrinterFact factsOf(const Service& service, cups_dest_t& printer) {
    constexpr int unitsPerInch = 2540; // CUPS measures paper in hundredths of a millimetre
    platform::PrinterFact facts{.name = platform::fromUtf8(printer.name), .port = u"CUPS:"};
    if (!optionOf(printer,
                  "printer-uri-supported")) // it is in the network, and would have to be asked itself
        return facts;
    const Details details = detailsOf(service, printer);
    const char* paper = optionOf(printer, "media"); // the person's choice comes first
    if (details && !paper)
        paper = ippGetString(cupsFindDestDefault(service, &printer, details.get(), "media"), 0, nullptr);
    cups_size_t size{};
    if (!paper || !cupsGetDestMediaByName(service, &printer, details.get(), paper, 0, &size) ||
        size.width <= 0 || size.length <= 0)
        return facts;
    facts.dpi = resolutionOf(service, printer, details.get());
    const auto dots = [&](int length) { return MulDiv(length, facts.dpi, unitsPerInch); };
    facts.paper = {dots(size.width), dots(size.length)};
    facts.margin = {dots(std::max(size.left, size.right)), dots(std::max(size.top, size.bottom))};
    return facts;
}

} // namespace

FoundPrinters findPrinters(const std::atomic<bool>& isWanted) {
    constexpr int patience = 5;
    const Service service(patience, &isWanted);
    FoundPrinters found;
    for (cups_dest_t& printer : service.printers()) {
        if (printer.is_default)
            found.defaultPrinter = platform::fromUtf8(printer.name);
        if (!printer.instance) // the others are the same with other options
            found.all.push_back(factsOf(service, printer));
    }
    return found;
}

std::u16string sendToPrinter(const SpoolerJob& job, const DocumentWriter& write) {
    constexpr int patience = 10;
    const Service service(patience);
    const std::string title = platform::toUtf8(job.title);
    cups_dest_t* const printer = service.find(platform::toUtf8(job.printer));
    const Details details = printer ? detailsOf(service, *printer) : Details(nullptr, nullptr);
    if (!details)
        return service.reason();
    const auto ask = [&](const char* option, const std::string& value) {
        printer->num_options = cupsAddOption(option, value.c_str(), printer->num_options, &printer->options);
    };
    ask(CUPS_COPIES, std::to_string(job.copies));
    ask("multiple-document-handling",
        job.collated ? "separate-documents-collated-copies" : "separate-documents-uncollated-copies");
    int number = 0;
    cupsCreateDestJob(service, printer, details.get(), &number, title.c_str(), printer->num_options,
                      printer->options);
    if (!number)
        return service.reason();

    const auto take = [&](const std::string& piece) {
        return cupsWriteRequestData(service, piece.data(), piece.size()) == HTTP_STATUS_CONTINUE;
    };
    if (cupsStartDestDocument(service, printer, details.get(), number, title.c_str(), CUPS_FORMAT_PDF, 0,
                              nullptr, 1) == HTTP_STATUS_CONTINUE &&
        write(take) &&
        cupsFinishDestDocument(service, printer, details.get()) < IPP_STATUS_REDIRECTION_OTHER_SITE)
        return {};
    const std::u16string why = service.reason();
    cupsCancelDestJob(service, printer, number);
    return why;
}

} // namespace desktop
