#pragma once
// The desktop's printers. What speaks to them is a library of its own, loaded when somebody prints.

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace TmsDisplay {

// Lengths are points, 72 an inch. Without a name: A4, with what most printers leave free.
struct Paper {
    std::string id;
    std::wstring name;
    double width = 595.28, height = 841.89;
    double left = 18, top = 18, right = 18, bottom = 18;  // that can't be printed on
};

struct PrintOrder {
    size_t printer = 0;
    Paper paper;
    int copies = 1;
};

class IPrinters {
public:
    virtual ~IPrinters() = default;
    virtual std::vector<std::wstring> GetNames() const = 0;    // the desktop's default first
    virtual std::vector<Paper> GetPapers(size_t printer) = 0;  // what lies in it first
    // What the desktop says against it, empty when it does not answer; nothing: it prints.
    virtual std::optional<std::wstring> Print(const PrintOrder& order, const std::wstring& title,
                                              const std::string& pdf) = 0;
};
std::unique_ptr<IPrinters> FindPrinters();  // null: there is none

}  // namespace TmsDisplay
