#include "platform/display.h"
#include "platform/kernel/text.h"
#include "platform/ole/counted.h"
#include "platform/ole/data.h"
#include "platform/ole/foreign.h"
#include "platform/ole/memory.h"

#include <algorithm>

namespace {

// The clipboard of the program. Its changes are also offered to the desktop. When another program changes the
// clipboard of the desktop, its data replaces the content here.
struct Clipboard {
    struct Entry {
        UINT format;
        HGLOBAL block;
    };
    bool open = false;
    HWND openedBy = nullptr;
    bool changed = false;  // the content was changed since the clipboard was opened
    std::vector<Entry> entries;
    // The object that provides the content, or null if the content is in `entries`. The clipboard holds a
    // reference to this object. If there is such an object, `entries` caches the memory blocks that
    // GetClipboardData has read from the object.
    IDataObject* source = nullptr;
    TmsOle::ForeignData* foreign = nullptr;  // `source` if it reads from another program, else null
    ExchangeData offered;                    // the data of `source` for other programs, read when they ask
    std::vector<HWND> listeners;
};

Clipboard& Get() {
    static Clipboard& clipboard = *new Clipboard;
    return clipboard;
}

void Clear() {
    Clipboard& c = Get();
    for (const auto& entry : std::exchange(c.entries, {})) GlobalFree(entry.block);
    ExchangeData().swap(c.offered);
    if (TmsOle::ForeignData* const foreign = std::exchange(c.foreign, nullptr)) foreign->Close();
    if (IDataObject* const source = std::exchange(c.source, nullptr)) source->Release();
}

HGLOBAL FindBlock(UINT format) {
    for (const auto& entry : Get().entries)
        if (entry.format == format) return entry.block;
    return nullptr;
}

void NotifyListeners() {
    for (const HWND listener : std::vector(Get().listeners)) PostMessageW(listener, WM_CLIPBOARDUPDATE);
}

std::vector<UINT> Formats() {
    const Clipboard& c = Get();
    std::vector<UINT> formats;
    if (c.source) return c.source->GetFormats();
    for (const auto& entry : c.entries) formats.push_back(entry.format);
    return formats;
}

// Reads the present content of the clipboard at each call.
class ClipboardReader final : public TmsOle::Counted<IDataObject> {
public:
    ClipboardReader() : Counted(IID_IDataObject) {}
    std::vector<UINT> GetFormats() override { return Formats(); }
    HGLOBAL GetGlobalData(UINT format) override {
        const Clipboard& c = Get();
        return c.source ? c.source->GetGlobalData(format) : TmsOle::CopyBlock(FindBlock(format));
    }
};

// Offers the new content to the desktop. Memory blocks are read at once, because they may be freed before the
// desktop asks for the data. An IDataObject is kept instead, and read when the desktop asks.
void OfferToDesktop() {
    if (IDataObject* const source = Get().source) {
        Get().offered = TmsOle::MakeExchangeData(*source);
        IDisplay::Get().SetClipboardData(Get().offered);
    } else {
        ClipboardReader* const reader = new ClipboardReader;
        const ExchangeData data = TmsOle::MakeExchangeData(*reader);
        for (const auto& [type, bytes] : data) bytes.Get();
        IDisplay::Get().SetClipboardData(data);
        reader->Release();
    }
    NotifyListeners();
}

void OnDesktopChanged() {
    // Does nothing if the desktop's clipboard now holds data of this program: `Clipboard` already has the
    // same data.
    if (IDisplay::Get().HasClipboard()) return;
    Clear();
    Clipboard& c = Get();
    c.source = c.foreign = new TmsOle::ForeignData(
        [] { return IDisplay::Get().GetClipboardTypes(); },
        [](const std::string& type) { return IDisplay::Get().GetClipboardData(type); });
    NotifyListeners();
}

// The first call takes over what is on the desktop's clipboard, and follows its changes from then on. Later
// calls do nothing.
void FollowDesktopClipboard() {
    static const bool connected = [] {
        TmsWindows::SetClipboardObserver(&OnDesktopChanged);
        TmsWindows::AddWindowDestroyedObserver([](HWND window) { RemoveClipboardFormatListener(window); });
        OnDesktopChanged();
        return true;
    }();
    static_cast<void>(connected);
}

}  // namespace

BOOL OpenClipboard(HWND window) {
    FollowDesktopClipboard();
    Clipboard& c = Get();
    if (c.open && c.openedBy != window) return FALSE;
    c.open = true;
    c.openedBy = window;
    return TRUE;
}

BOOL CloseClipboard() {
    Clipboard& c = Get();
    if (!c.open) return FALSE;
    c.open = false;
    c.openedBy = nullptr;
    if (std::exchange(c.changed, false)) OfferToDesktop();
    return TRUE;
}

BOOL EmptyClipboard() {
    if (!Get().open) return FALSE;
    Clear();
    Get().changed = true;
    return TRUE;
}

HANDLE SetClipboardData(UINT format, HANDLE block) {
    Clipboard& c = Get();
    if (!c.open || !block) return nullptr;
    const auto same = std::ranges::find(c.entries, format, &Clipboard::Entry::format);
    if (same == c.entries.end())
        c.entries.push_back({format, block});
    else
        GlobalFree(std::exchange(same->block, block));
    c.changed = true;
    return block;
}

HANDLE GetClipboardData(UINT format) {
    Clipboard& c = Get();
    if (!c.open) return nullptr;
    if (const HGLOBAL block = FindBlock(format)) return block;
    const HGLOBAL rendered = c.source ? c.source->GetGlobalData(format) : nullptr;
    if (rendered) c.entries.push_back({format, rendered});
    return rendered;
}

void CopyToClipboard(HWND window, std::wstring_view text) {
    if (!OpenClipboard(window)) return;
    EmptyClipboard();
    SetClipboardData(CF_UNICODETEXT, TmsOle::BlockFromText(text));
    CloseClipboard();
}

BOOL IsClipboardFormatAvailable(UINT format) {
    FollowDesktopClipboard();
    const std::vector<UINT> formats = Formats();
    return std::ranges::find(formats, format) != formats.end();
}

namespace {

constexpr UINT FirstRegistered = 0xC000;
constexpr size_t MostRegistered = 0x10000 - FirstRegistered;

std::vector<std::wstring>& FormatNames() {
    static auto& names = *new std::vector<std::wstring>;
    return names;
}

}  // namespace

UINT RegisterClipboardFormatW(const wchar_t* name) {
    if (!name || !*name) return 0;
    auto& names = FormatNames();
    const auto same = std::ranges::find_if(
        names, [name](const std::wstring& n) { return !TmsKernel::CompareNoCase(n, name); });
    const size_t index = static_cast<size_t>(same - names.begin());
    if (same == names.end()) {
        if (names.size() == MostRegistered) return 0;
        names.emplace_back(name);
    }
    return FirstRegistered + static_cast<UINT>(index);
}

int GetClipboardFormatNameW(UINT format, wchar_t* buffer, int size) {
    const auto& names = FormatNames();
    if (format < FirstRegistered || format - FirstRegistered >= names.size() || size <= 0) return 0;
    const std::wstring& name = names[format - FirstRegistered];
    const size_t length = std::min(name.size(), static_cast<size_t>(size) - 1);
    std::copy_n(name.data(), length, buffer);
    buffer[length] = 0;
    return static_cast<int>(length);
}

BOOL AddClipboardFormatListener(HWND window) {
    FollowDesktopClipboard();
    auto& listeners = Get().listeners;
    if (!IsWindow(window) || std::ranges::find(listeners, window) != listeners.end()) return FALSE;
    listeners.push_back(window);
    return TRUE;
}

BOOL RemoveClipboardFormatListener(HWND window) { return std::erase(Get().listeners, window) != 0; }

HRESULT OleSetClipboard(IDataObject* data) {
    FollowDesktopClipboard();
    if (Get().open) return E_FAIL;
    if (data) data->AddRef();
    Clear();
    Get().source = data;
    OfferToDesktop();
    return S_OK;
}

HRESULT OleGetClipboard(IDataObject** data) {
    FollowDesktopClipboard();
    // Returns the source itself, so that the caller does not get other data when the clipboard changes.
    if (IDataObject* const source = Get().source)
        source->AddRef(), *data = source;
    else
        *data = new ClipboardReader;
    return S_OK;
}

HRESULT OleFlushClipboard() {
    Clipboard& c = Get();
    if (!c.source || c.foreign) return S_OK;
    std::vector<Clipboard::Entry> rendered;
    for (const UINT format : c.source->GetFormats())
        if (const HGLOBAL block = c.source->GetGlobalData(format)) rendered.push_back({format, block});
    for (const auto& [type, bytes] : ExchangeData(c.offered)) bytes.Get();  // the desktop keeps this data
    Clear();
    c.entries = std::move(rendered);
    return S_OK;
}

COleDataSource* COleDataSource::GetClipboardOwner() {
    return Get().foreign ? nullptr : dynamic_cast<COleDataSource*>(Get().source);
}
void COleDataSource::SetClipboard() { OleSetClipboard(this); }
