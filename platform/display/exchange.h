#pragma once
// Data that programs exchange by the clipboard and by drag and drop, under MIME types.

#include <algorithm>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "platform/mfc/values.h"

// The data of one type. It may be created on demand: `Maker` is called once, when the data is first read.
class ExchangeBytes {
public:
    using Maker = std::function<std::string()>;

    ExchangeBytes(const char* text) : ExchangeBytes(std::string(text)) {}
    ExchangeBytes(std::string bytes) : content(std::make_shared<Content>(Content{std::move(bytes), {}})) {}
    ExchangeBytes(Maker make) : content(std::make_shared<Content>(Content{{}, std::move(make)})) {}

    const std::string& Get() const {
        if (const Maker make = std::exchange(content->make, nullptr)) content->bytes = make();
        return content->bytes;
    }
    bool operator==(const ExchangeBytes& other) const { return Get() == other.Get(); }

private:
    struct Content {
        std::string bytes;
        Maker make;
    };
    std::shared_ptr<Content> content;  // shared by all copies
};
using ExchangeData = std::vector<std::pair<std::string, ExchangeBytes>>;

// A drag of this program's data to other programs. Effects are 1 copy, 2 move, 4 link. Keep the object until
// the drag is over.
class IOutsideDrag {
public:
    virtual ~IOutsideDrag() = default;
    // Returns the effect that the other program has announced, 0 if none yet. nullopt: the pointer is over a
    // window of this program, or the drag cannot leave the program.
    // Call this function again at each PointerMove event. When the effect changes, the display adds a
    // PointerMove event, even if the pointer has not moved.
    virtual std::optional<int> Move(CPoint point) = 0;
    virtual int Drop() = 0;  // returns the effect that the drop had
};

namespace TmsDisplay {

inline constexpr const char* kPictureType = "image/png";
inline constexpr const char* kFilesType = "text/uri-list";  // one URI per line
// The format of copied files in file managers: "copy" or "cut", then their URIs.
inline constexpr const char* kCopiedFilesType = "x-special/gnome-copied-files";
// The names under which programs exchange texts, the best one first.
inline constexpr const char* kTextTypes[] = {"text/plain;charset=utf-8", "text/plain", "UTF8_STRING"};

// Limits for reading data of another program: its size, and the time that it may take.
inline constexpr size_t kLargestExchange = size_t{256} << 20;
inline constexpr int kLongestExchange = 10'000;  // milliseconds
inline constexpr int kLongestSilence = 1'000;    // longest wait for an answer that should come at once

inline bool IsTextType(const std::string& type) {
    return std::find(std::begin(kTextTypes), std::end(kTextTypes), type) != std::end(kTextTypes);
}
inline bool IsSameFormat(const std::string& type, const std::string& wanted) {
    return type == wanted || (IsTextType(type) && IsTextType(wanted));
}

// Finds the offered type that has the wanted format, perhaps under another name. Null: there is none.
inline const std::string* FindType(const std::vector<std::string>& types, const std::string& wanted) {
    const auto found = std::find_if(types.begin(), types.end(),
                                    [&](const auto& type) { return IsSameFormat(type, wanted); });
    return found == types.end() ? nullptr : &*found;
}
inline const std::string* FindData(const ExchangeData& data, const std::string& wanted) {
    const auto found = std::find_if(data.begin(), data.end(),
                                    [&](const auto& entry) { return IsSameFormat(entry.first, wanted); });
    return found == data.end() ? nullptr : &found->second.Get();
}

// Returns the types of the data. Text is offered under all its names.
inline std::vector<std::string> TypesToOffer(const ExchangeData& data) {
    std::vector<std::string> types;
    for (const auto& [type, bytes] : data)
        if (!IsTextType(type))
            types.push_back(type);
        else if (!FindType(types, type))
            types.insert(types.end(), std::begin(kTextTypes), std::end(kTextTypes));
    return types;
}

}  // namespace TmsDisplay
