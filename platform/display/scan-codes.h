#pragma once
// Each key position has two numbers: window messages use the scan codes of the first PC keyboards, X11 and
// Wayland the key codes of XKB.

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <utility>

namespace TmsDisplay {

// Distinguishes keys that share a scan code: it marks, for instance, the right Ctrl key and the arrow keys
// beside the number pad.
inline constexpr int kExtendedKey = 0x100;
inline constexpr std::pair<uint32_t, int> kExtendedScanCodes[] = {
    {104, 0x1C}, {105, 0x1D}, {106, 0x35}, {108, 0x38}, {110, 0x47}, {111, 0x48},
    {112, 0x49}, {113, 0x4B}, {114, 0x4D}, {115, 0x4F}, {116, 0x50}, {117, 0x51},
    {118, 0x52}, {119, 0x53}, {133, 0x5B}, {134, 0x5C}, {135, 0x5D}};
inline constexpr uint32_t kFirstKeyCode = 8, kLastPlainKeyCode = 0x58 + kFirstKeyCode;

constexpr int ToScanCode(uint32_t keyCode) {  // the result never contains kExtendedKey; 0: none
    if (keyCode < kFirstKeyCode) return 0;
    if (keyCode <= kLastPlainKeyCode) return static_cast<int>(keyCode - kFirstKeyCode);
    const auto found = std::ranges::find(kExtendedScanCodes, keyCode, &std::pair<uint32_t, int>::first);
    return found == std::end(kExtendedScanCodes) ? 0 : found->second;
}
constexpr uint32_t ToKeyCode(int scanCode) {  // 0: none
    const int plain = scanCode & ~kExtendedKey;
    const auto found = std::ranges::find(kExtendedScanCodes, plain, &std::pair<uint32_t, int>::second);
    if ((scanCode & kExtendedKey) && found != std::end(kExtendedScanCodes)) return found->first;
    return plain ? static_cast<uint32_t>(plain) + kFirstKeyCode : 0;
}

}  // namespace TmsDisplay
