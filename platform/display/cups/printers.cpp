// The printers that CUPS knows.
#include "platform/display/printers.h"

#include <cups/cups.h>

#include <algorithm>
#include <cwctype>
#include <utility>

#include "platform/kernel/text.h"

using TmsKernel::FromUtf8;
using TmsKernel::ToUtf8;

namespace TmsDisplay {
namespace {

// Lists the destinations and paper sizes of CUPS, and sends finished PDF data to a destination as
// a job. The constructor fetches the destinations once; from then on a printer is identified by
// its index in that array, which is also its place in the result of GetNames. GetPapers and Print
// go through SelectPrinter, which holds the details of one printer at a time. OpenPrinters creates
// the object for FindPrinters in display.cpp.
constexpr int longestConnection = 10'000;     // milliseconds
// An inch has 72 points and 2540 hundredths of a millimetre, so the A4 width of 21000 becomes
// about 595.3 points.
constexpr double pointsOfUnit = 72 / 2540.0;  // CUPS counts in hundredths of a millimetre

// Whether a paper size is not for general use, such as a custom one or one without borders.
bool IsSpecial(std::string_view id) { return id.starts_with("custom") || std::ranges::count(id, '_') != 2; }

// Returns "A4, 210x297mm" for "iso_a4_210x297mm".
std::wstring DescribePaper(std::string_view id) {
    // Without an underscore, find returns npos and adding 1 wraps to 0, which keeps the whole id.
    // If nothing follows the first underscore, the name is empty, and GetPapers skips the paper.
    std::wstring name = FromUtf8(id.substr(std::min(id.find('_') + 1, id.size())));
    if (name.empty()) return name;
    name.front() = static_cast<wchar_t>(std::towupper(static_cast<wint_t>(name.front())));
    std::ranges::replace(name, L'-', L' ');
    for (size_t at = 0; (at = name.find(L'_', at)) != name.npos;) name.replace(at, 1, L", ");
    return name;
}

class CupsPrinters final : public IPrinters {
public:
    CupsPrinters() {
        count = cupsGetDests2(CUPS_HTTP_DEFAULT, &printers);
        // Puts the default printer first and keeps the order of the others. This must happen
        // before an index is given out, because indexes refer to the sorted array.
        std::stable_partition(printers, printers + count,
                              [](const cups_dest_t& printer) { return printer.is_default; });
    }
    ~CupsPrinters() override {
        if (details) cupsFreeDestInfo(details);
        cupsFreeDests(count, printers);
    }
    // The object owns the CUPS array and the details; a copy would free both a second time.
    CupsPrinters(const CupsPrinters&) = delete;
    CupsPrinters& operator=(const CupsPrinters&) = delete;

    std::vector<std::wstring> GetNames() const override {
        std::vector<std::wstring> names;
        for (int i = 0; i < count; ++i) {
            const cups_dest_t& printer = printers[i];
            const char* const title = cupsGetOption("printer-info", printer.num_options, printer.options);
            std::string name = title && *title ? title : printer.name;
            // Instances of one printer share its name, so the suffix tells them apart, as in
            // "Office (draft)".
            if (printer.instance) name += std::string(" (") + printer.instance + ")";
            names.push_back(FromUtf8(name));
        }
        return names;
    }

    std::vector<Paper> GetPapers(size_t printer) override {
        cups_dest_t* const destination = SelectPrinter(printer);
        std::vector<Paper> papers;
        if (!details) return papers;
        cups_size_t size;
        // Works on the shared `size`, so call it only after a CUPS query has filled that in. Of
        // papers with the same description the first one stays, so the default paper is not listed
        // again.
        const auto add = [&] {
            const std::wstring name = DescribePaper(size.media);
            const bool isKnown = std::ranges::find(papers, name, &Paper::name) != papers.end();
            if (isKnown || name.empty()) return;
            papers.push_back({size.media, name, size.width * pointsOfUnit, size.length * pointsOfUnit,
                              size.left * pointsOfUnit, size.top * pointsOfUnit, size.right * pointsOfUnit,
                              size.bottom * pointsOfUnit});
        };
        // The user's own choice of paper comes before the default of the printer. It is added
        // first, and even if IsSpecial holds for it.
        const char* defaultPaper = cupsGetOption(CUPS_MEDIA, destination->num_options, destination->options);
        if (!defaultPaper)
            defaultPaper = ippGetString(
                cupsFindDestDefault(CUPS_HTTP_DEFAULT, destination, details, CUPS_MEDIA), 0, nullptr);
        if (defaultPaper &&
            cupsGetDestMediaByName(CUPS_HTTP_DEFAULT, destination, details, defaultPaper, 0, &size))
            add();
        const int sizes = cupsGetDestMediaCount(CUPS_HTTP_DEFAULT, destination, details, 0);
        const auto addSizes = [&](bool special) {
            for (int i = 0; i < sizes; ++i)
                if (cupsGetDestMediaByIndex(CUPS_HTTP_DEFAULT, destination, details, i, 0, &size) &&
                    IsSpecial(size.media) == special)
                    add();
        };
        addSizes(false);
        // Special sizes appear only if neither the default paper nor an ordinary size was found.
        if (papers.empty()) addSizes(true);
        return papers;
    }

    std::optional<std::wstring> Print(const PrintSettings& settings, const std::wstring& title,
                                      const std::string& pdf) override {
        // Only tests, within a time limit, whether the service answers. The calls below use the
        // default connection instead.
        http_t* const service = httpConnect2(cupsServer(), ippPort(), nullptr, AF_UNSPEC, cupsEncryption(), 1,
                                             longestConnection, nullptr);
        // An empty text means failure without a reason; nullopt means success.
        if (!service) return L"";
        httpClose(service);
        cups_dest_t* const printer = SelectPrinter(settings.printer);
        if (!details) return FromUtf8(cupsLastErrorString());
        cups_option_t* options = nullptr;
        int optionCount = 0;
        const auto set = [&](const char* name, const std::string& value) {
            optionCount = cupsAddOption(name, value.c_str(), optionCount, &options);
        };
        // Must come before the other options: cupsAddOption replaces a value of the same name, so
        // the settings of this job win.
        for (int i = 0; i < printer->num_options; ++i)  // passes on the user's settings for this printer
            set(printer->options[i].name, printer->options[i].value);
        set(CUPS_COPIES, std::to_string(settings.copies));
        set("multiple-document-handling", "separate-documents-collated-copies");
        set("print-scaling", "none");
        if (!settings.paper.id.empty()) set(CUPS_MEDIA, settings.paper.id);

        const std::string name = ToUtf8(title);
        int job = 0;
        // Each step needs the one before it, so the chain stops at the first failure.
        const bool isAccepted =
            cupsCreateDestJob(CUPS_HTTP_DEFAULT, printer, details, &job, name.c_str(), optionCount,
                              options) == IPP_STATUS_OK &&
            cupsStartDestDocument(CUPS_HTTP_DEFAULT, printer, details, job, name.c_str(), CUPS_FORMAT_PDF,
                                  optionCount, options, 1) == HTTP_STATUS_CONTINUE &&
            cupsWriteRequestData(CUPS_HTTP_DEFAULT, pdf.data(), pdf.size()) == HTTP_STATUS_CONTINUE &&
            cupsFinishDestDocument(CUPS_HTTP_DEFAULT, printer, details) == IPP_STATUS_OK;
        cupsFreeOptions(optionCount, options);
        if (isAccepted) return {};
        // Read before the job is cancelled, since that request can replace the last error.
        const std::wstring reason = FromUtf8(cupsLastErrorString());
        // `job` is still 0 if CUPS did not create one.
        if (job) cupsCancelDestJob(CUPS_HTTP_DEFAULT, printer, job);
        return reason;
    }

private:
    // Expects an index below `count`. Details are kept while the same printer stays selected; if
    // it did not answer, the next call asks again.
    cups_dest_t* SelectPrinter(size_t printer) {
        if (selectedPrinter != printers + printer && details)
            cupsFreeDestInfo(std::exchange(details, nullptr));
        selectedPrinter = printers + printer;
        if (!details) details = cupsCopyDestInfo(CUPS_HTTP_DEFAULT, selectedPrinter);
        return selectedPrinter;
    }

    cups_dest_t* printers = nullptr;
    int count = 0;
    cups_dest_t* selectedPrinter = nullptr;
    cups_dinfo_t* details = nullptr;  // of selectedPrinter; null: it does not answer
};

}  // namespace
}  // namespace TmsDisplay

// C linkage keeps the plain name by which LoadPart finds the function. The caller takes ownership;
// without printers it gets null, as if the library were absent.
extern "C" TmsDisplay::IPrinters* OpenPrinters() {
    auto printers = std::make_unique<TmsDisplay::CupsPrinters>();
    return printers->GetNames().empty() ? nullptr : printers.release();
}
