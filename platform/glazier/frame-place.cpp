#include "platform/glazier/frame-place.h"

#include "platform/kernel/delete-value.h"
#include "platform/utils/services.h"
#include "platform/windows/desktop.h"

#include <cwchar>
#include <string>

namespace Glazier {
namespace {

// The registry key with the places of frames, in the application's preferences. Converts to null if the key
// does not exist, or if the application's `registryKey` is empty.
class FramesKey {
public:
    explicit FramesKey(REGSAM access, bool creates = false) {
        const TmsStringT<wchar_t> application = ApplicationInfo::Settings().registryKey;
        if (application.IsEmpty()) return;
        const TmsStringT<wchar_t> path =
            WBoxID::GetProductRegistryKey() + L"\\" + application + L"\\Application Preferences\\Frames";
        creates
            ? RegCreateKeyExW(HKEY_CURRENT_USER, path.c_str(), 0, nullptr, 0, access, nullptr, &key, nullptr)
            : RegOpenKeyExW(HKEY_CURRENT_USER, path.c_str(), 0, access, &key);
    }
    ~FramesKey() {
        if (key) RegCloseKey(key);
    }
    FramesKey(const FramesKey&) = delete;
    FramesKey& operator=(const FramesKey&) = delete;
    operator HKEY() const { return key; }

private:
    HKEY key = nullptr;
};

const IMetrics& MetricsAt(const CRect& rect) {
    const UINT dpi = GetDpiForMonitor(MonitorFromRect(&rect, MONITOR_DEFAULTTONEAREST));
    return MetricsForDpi(dpi ? static_cast<int>(dpi) : 96);
}

}  // namespace

CRect RememberedPlace::RectAt(int otherDpi) const {
    const auto scaled = [&](int length) { return MulDiv(length, otherDpi, dpi); };
    return {rect.TopLeft(), CSize(scaled(rect.Width()), scaled(rect.Height()))};
}
CRect RememberedPlace::RectNow() const { return RectAt(MetricsAt(rect).DpiX()); }

std::optional<RememberedPlace> RememberedPlace::FromText(const TmsStringT<wchar_t>& text) {
    RememberedPlace place;
    int maximized = 0;
    CRect &r = place.rect, &i = place.initial;
    const int count = std::swscanf(text.c_str(), L"%d,%d,%d,%d %d %d %d,%d,%d,%d", &r.left, &r.top, &r.right,
                                   &r.bottom, &place.dpi, &maximized, &i.left, &i.top, &i.right, &i.bottom);
    constexpr int allNumbers = 10;
    if (count != allNumbers || r.IsRectEmpty() || place.dpi < 1) return {};
    place.maximized = maximized != 0;
    return place;
}

TmsStringT<wchar_t> RememberedPlace::ToText() const {
    return TmsStringT<wchar_t>::Format(L"%d,%d,%d,%d %d %d %d,%d,%d,%d", rect.left, rect.top, rect.right,
                                       rect.bottom, dpi, maximized ? 1 : 0, initial.left, initial.top,
                                       initial.right, initial.bottom);
}

std::optional<RememberedPlace> PlaceInPreferences::Read() {
    const FramesKey key(KEY_READ);
    if (!key || id.IsEmpty()) return {};
    wchar_t text[200] = {};
    DWORD size = sizeof(text) - sizeof(wchar_t);
    if (RegQueryValueExW(key, id.c_str(), nullptr, nullptr, text, &size) != ERROR_SUCCESS) return {};
    return RememberedPlace::FromText(text);
}

void PlaceInPreferences::Write(const RememberedPlace& place) {
    const FramesKey key(KEY_ALL_ACCESS, true);
    if (!key || id.IsEmpty()) return;
    const TmsStringT<wchar_t> text = place.ToText();
    RegSetValueExW(key, id.c_str(), 0, REG_SZ, text.c_str(),
                   static_cast<DWORD>(sizeof(wchar_t) * (static_cast<size_t>(text.GetLength()) + 1)));
}

void PlaceInPreferences::Delete() {
    if (const FramesKey key(KEY_ALL_ACCESS); key && !id.IsEmpty()) RegDeleteValueW(key, id.c_str());
}

PersistentFrameData::PersistentFrameData(std::unique_ptr<IPrivateFrameData> record,
                                         const TmsStringT<wchar_t>& id, std::optional<RememberedPlace> place)
    : record(std::move(record)), remembered(std::move(place)) {
    name = id;
    if (!remembered) return;
    SetPosition(remembered->rect.TopLeft());
    SetSize(remembered->RectNow().Size(), MetricsAt(remembered->rect));
    SetMaximized(remembered->maximized);
    initial = remembered->initial;
}

// The size is scaled for the primary monitor, where the window is created. It is adapted when the window
// moves to another one.
void PersistentFrameData::SetUnscaledSize(CSize size) {
    const IMetrics& metrics = MetricsPrimaryDisplay();
    SetSize({metrics.ScaleH(size.cx), metrics.ScaleV(size.cy)}, metrics);
}

void PersistentFrameData::SetFactoryPlacement(CSize size, bool maximized) {
    if (remembered) return;
    if (size.cx > 0 && size.cy > 0) SetUnscaledSize(size);
    SetMaximized(maximized);
}

void PersistentFrameData::SetInitialRect(const CRect& rect) {
    if (rect.IsRectEmpty() || (remembered && remembered->initial == rect)) return;
    initial = rect;
    remembered.reset();
    SetPosition(rect.TopLeft());
    SetUnscaledSize(rect.Size());
}

}  // namespace Glazier
