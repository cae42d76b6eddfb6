#pragma once

#include <map>
#include <optional>
#include <utility>
#include <vector>

namespace TmsDisplay {

// The pressed keys, each with the virtual key that was reported for its press. The release must report the
// same virtual key, even if the user has changed the keyboard layout in between. `Place` identifies a
// physical key: it is SDL's scan code or, for keys that SDL did not report, a higher number made from the
// server's key code.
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

    // When a window loses the focus, SDL reports all pressed keys as released, even those that are still
    // held. A release of Alt would open the menu bar, so all releases wait until it is known which keys are
    // down.
    void PostponeRelease(Place place) { postponed.push_back(place); }
    void OnFocusLost() {
        for (const auto& [place, key] : held)
            if (place >= numberOfSdl) PostponeRelease(place);
    }
    template <typename IsDown>
    std::vector<Place> TakeReleased(const IsDown& isDown) {
        std::vector<Place> released = std::exchange(postponed, {});
        std::erase_if(released, [&](Place place) { return place < numberOfSdl && isDown(place); });
        return released;
    }

private:
    const Place numberOfSdl;
    std::map<Place, int> held;
    // keys that were down when the focus was lost; their releases wait until TakeReleased is called
    std::vector<Place> postponed;
};

}  // namespace TmsDisplay
