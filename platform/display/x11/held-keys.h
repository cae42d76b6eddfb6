#pragma once

#include <map>
#include <optional>
#include <utility>
#include <vector>

namespace TmsDisplay {

// The keys that are down, as what they went down: the layout may change before their release. `Place` is
// SDL's number of a key; behind these come the server's, of keys that SDL was not told of.
class HeldKeys {
public:
    using Place = int;

    explicit HeldKeys(Place numberOfSdl) : numberOfSdl(numberOfSdl) {}
    Place OfServer(unsigned code) const { return numberOfSdl + static_cast<Place>(code); }

    void Press(Place place, int key) { held[place] = key; }
    std::optional<int> Release(Place place) {
        const auto found = held.find(place);
        if (found == held.end()) return std::nullopt;
        const int key = found->second;
        held.erase(found);
        return key;
    }
    bool IsEmpty() const { return held.empty(); }
    bool IsDown(Place place) const { return held.contains(place); }
    bool IsKeyDown(int key) const {
        for (const auto& [place, each] : held)
            if (each == key) return true;
        return false;
    }

    // SDL releases all keys of a window that loses the keyboard, held or not: Alt would open the menu bar. So
    // their release waits until it is known which are down.
    void Leave(Place place) { left.push_back(place); }
    void OnFocusLost() {
        for (const auto& [place, key] : held)
            if (place >= numberOfSdl) Leave(place);
    }
    template <typename IsDown>
    std::vector<Place> TakeReleased(const IsDown& isDown) {
        std::vector<Place> released = std::exchange(left, {});
        std::erase_if(released, [&](Place place) { return place < numberOfSdl && isDown(place); });
        return released;
    }

private:
    const Place numberOfSdl;
    std::map<Place, int> held;
    std::vector<Place> left;  // when the keyboard went
};

}  // namespace TmsDisplay
