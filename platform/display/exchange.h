#pragma once
// What programs give each other: by the clipboard and by drags, under MIME types.

#include <algorithm>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "platform/mfc/values.h"

// What is given under one type. It may be made late: when somebody wants it, and once.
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
    std::shared_ptr<Content> content;  // of all copies
};
using ExchangeData = std::vector<std::pair<std::string, ExchangeBytes>>;

// A drag of ours where other programs may take it. Effects are 1 copy, 2 move, 4 link. It ends with the
// object.
class IOutsideDrag {
public:
    virtual ~IOutsideDrag() = default;
    // What the program there would do, as far as it has said; when it says more, the display puts in another
    // move. Nothing: the place is ours, and the others hear of no drag.
    virtual std::optional<int> Move(CPoint point) = 0;
    virtual int Drop() = 0;  // what it has done
};

namespace TmsDisplay {

inline constexpr const char* kPictureType = "image/png";
inline constexpr const char* kFilesType = "text/uri-list";  // addresses, a line each
// File managers paste these: what to do with them, then the addresses.
inline constexpr const char* kCopiedFilesType = "x-special/gnome-copied-files";
// The names under which programs exchange texts, the best one first.
inline constexpr const char* kTextTypes[] = {"text/plain;charset=utf-8", "text/plain", "UTF8_STRING"};

// What another program gives is taken over up to this size, and within this time.
inline constexpr size_t kLargestExchange = size_t{256} << 20;
inline constexpr int kLongestExchange = 10'000;  // milliseconds
inline constexpr int kLongestSilence = 1'000;    // of a program that is asked

inline bool IsTextType(const std::string& type) {
    return std::find(std::begin(kTextTypes), std::end(kTextTypes), type) != std::end(kTextTypes);
}
inline bool Serves(const std::string& type, const std::string& wanted) {
    return type == wanted || (IsTextType(type) && IsTextType(wanted));
}

// The type among those offered that serves for the wanted one, null for none.
inline const std::string* FindType(const std::vector<std::string>& types, const std::string& wanted) {
    const auto found =
        std::find_if(types.begin(), types.end(), [&](const auto& type) { return Serves(type, wanted); });
    return found == types.end() ? nullptr : &*found;
}
inline const std::string* FindData(const ExchangeData& data, const std::string& wanted) {
    const auto found = std::find_if(data.begin(), data.end(),
                                    [&](const auto& entry) { return Serves(entry.first, wanted); });
    return found == data.end() ? nullptr : &found->second.Get();
}

// The types of some data, with all the names of a text.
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
