#pragma once
// Exchanges data with other programs, which know formats by MIME types.

#include "platform/display.h"
#include "platform/ole/counted.h"
#include "platform/ole/data.h"

#include <functional>
#include <map>

namespace TmsOle {

// Returns the data for other programs: text, files, and all formats whose names are MIME types. The contents
// are read only on demand.
ExchangeData MakeExchangeData(IDataObject& data);

// Data that another program offers. Each type is read on demand and then kept.
class ForeignData final : public Counted<IDataObject> {
public:
    using Types = std::function<std::vector<std::string>()>;
    using Reader = std::function<std::optional<std::string>(const std::string& type)>;

    ForeignData(Types getTypes, Reader read);
    void Close();  // stops reading from the other program; data that was read stays available
    void ReadAll();

    std::vector<UINT> GetFormats() override;
    HGLOBAL GetGlobalData(UINT format) override;

private:
    const std::string* GetBytes(const std::string& type);

    Types getTypes;
    Reader read;
    std::vector<std::string> types;
    std::map<std::string, std::string> contents;
    // The types that could not be read, and when that was. They are not tried again for a while.
    std::map<std::string, uint64_t> failed;
    uint64_t hungUntil = 0;  // after a timeout, no data is read from the other program until this time
};

// Passes a drag of another program on to the drop targets in our windows.
void OnForeignDrag(const DisplayEvent& event);

}  // namespace TmsOle
