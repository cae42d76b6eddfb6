#pragma once
// The desktop's printers. The code that talks to them is in a separate library, loaded when it is first
// needed.

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace TmsDisplay {

// Lengths are in points, 72 per inch. The default is A4 with the margins of most printers.
struct Paper {
    std::string id;
    std::wstring name;
    double width = 595.28, height = 841.89;
    double left = 18, top = 18, right = 18, bottom = 18;  // margins that cannot be printed on
};

struct PrintSettings {
    size_t printer = 0;
    Paper paper;
    int copies = 1;
};

class IPrinters {
public:
    virtual ~IPrinters() = default;
    virtual std::vector<std::wstring> GetNames() const = 0;    // the desktop's default first
    virtual std::vector<Paper> GetPapers(size_t printer) = 0;  // the printer's default first
    // Returns why the job was refused; empty: the print service does not answer. nullopt: the job was
    // accepted.
    virtual std::optional<std::wstring> Print(const PrintSettings& settings, const std::wstring& title,
                                              const std::string& pdf) = 0;
};
std::unique_ptr<IPrinters> FindPrinters();  // null: there is no printer, or no CUPS

}  // namespace TmsDisplay
