#pragma once
// Our data as other programs see it, and theirs as we do.

#include "platform/display.h"
#include "platform/ole/counted.h"
#include "platform/ole/data.h"

#include <functional>
#include <map>

namespace TmsOle {

// Texts, files, and every format whose name is a MIME type. Each is read when somebody wants it.
ExchangeData DataForOthers(IDataObject& data);

// What another program offers. It is read when asked for, and kept from then on.
class ForeignData final : public Counted<IDataObject> {
public:
    using Types = std::function<std::vector<std::string>()>;
    using Reader = std::function<std::optional<std::string>(const std::string& type)>;

    ForeignData(Types getTypes, Reader read);
    void Close();  // the other program has taken it back
    void ReadAll();

    std::vector<UINT> GetFormats() override;
    HGLOBAL GetGlobalData(UINT format) override;

private:
    const std::string* Find(const std::string& type);

    Types getTypes;
    Reader read;
    std::vector<std::string> types;
    std::map<std::string, std::string> known;
    std::map<std::string, uint64_t> failed;  // when: asking a program that hangs takes long
    uint64_t hungUntil = 0;                  // and is done once, whatever else it offers
};

// Another program drags something over our windows: the targets there hear of it.
void OnForeignDrag(const DisplayEvent& event);

}  // namespace TmsOle
