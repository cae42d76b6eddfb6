#pragma once
// Copied and dragged data by named format.

#include "include/core/SkBitmap.h"
#include "platform/ole/data.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace TmsClip {

// A format of the program's own. Whoever needs its number registers the name when that has not been done yet.
struct FormatDescriptor {
    std::wstring name;
    uint16_t number = 0;
    bool registered = false;

    uint16_t Number();  // registers on first use
};

// One descriptor each for the process; usable during static construction.
namespace formats {
FormatDescriptor& Drovak();          // an item dragged in customise mode; the content means nothing
FormatDescriptor& ObjectsPageTab();  // a page tab: its text
FormatDescriptor& Picture();  // a PNG file; as for all formats named by a MIME type, other programs know it
}  // namespace formats

// One format of some data.
struct FormatView {
    std::wstring name;
    FormatDescriptor* descriptor = nullptr;  // lives as long as the process
    std::function<std::vector<BYTE>()> read;

    HGLOBAL GetGlobalData() const;  // a new block for the caller, null when nothing can be read
};

// Dragged or copied data: pairs of format and bytes, read when asked for. Copies share the source, which
// stays readable as long as one of them lives.
class MimeDataView {
public:
    MimeDataView() = default;
    explicit MimeDataView(IDataObject* data);
    explicit MimeDataView(std::vector<std::pair<std::wstring, std::vector<BYTE>>> contents);
    explicit MimeDataView(const SkBitmap& picture);  // encoded when somebody wants it; its pixels must stay
    explicit MimeDataView(std::function<SkBitmap()> paint);  // painted only then, too

    std::vector<FormatView> GetViewsForAllFormats() const;  // in the source's order
    bool Has(std::wstring_view format) const;
    bool Has(const FormatDescriptor& format) const { return Has(std::wstring_view(format.name)); }
    std::vector<BYTE> Get(std::wstring_view format) const;  // empty without it
    std::vector<BYTE> Get(const FormatDescriptor& format) const {
        return Get(std::wstring_view(format.name));
    }
    std::wstring Text() const;
    std::vector<std::wstring> Files() const;
    SkBitmap Picture() const;  // empty without one, or when it is damaged or too large

private:
    std::shared_ptr<const std::vector<FormatView>> formats;
};

// Hands the data of one drag, or of the clipboard, around.
class DataPtr {
public:
    DataPtr() = default;
    // The word is the object; the view keeps the data readable after the object has gone.
    explicit DataPtr(COleDataObject* object);
    explicit DataPtr(std::shared_ptr<COleDataObject> object);  // kept alive with the view
    explicit DataPtr(std::shared_ptr<const MimeDataView> view) : view(std::move(view)) {}
    explicit DataPtr(const MimeDataView& data) : view(std::make_shared<const MimeDataView>(data)) {}

    uint64_t GetWord() const { return word; }  // the COleDataObject*, 0 for data that an element reports
    COleDataObject* GetDataObject() const { return reinterpret_cast<COleDataObject*>(word); }
    const MimeDataView* GetView() const { return view.get(); }
    explicit operator bool() const { return view != nullptr; }

    bool Has(std::wstring_view format) const { return view && view->Has(format); }
    bool Has(const FormatDescriptor& format) const { return view && view->Has(format); }
    std::vector<BYTE> Get(std::wstring_view format) const {
        return view ? view->Get(format) : std::vector<BYTE>();
    }
    std::vector<BYTE> Get(const FormatDescriptor& format) const {
        return view ? view->Get(format) : std::vector<BYTE>();
    }
    std::wstring Text() const { return view ? view->Text() : std::wstring(); }
    std::vector<std::wstring> Files() const { return view ? view->Files() : std::vector<std::wstring>(); }
    SkBitmap Picture() const { return view ? view->Picture() : SkBitmap(); }

private:
    uint64_t word = 0;
    std::shared_ptr<const MimeDataView> view;
};

// The program's way to the clipboard.
class IClipboard {
public:
    virtual DataPtr GetData() = 0;  // independent each time
    virtual bool IsOwner() = 0;
    virtual HRESULT Clear() = 0;
    virtual ~IClipboard() = default;

    // For programs; the library itself never calls these.
    struct Notifications {
        std::function<void()> first, second, third;
    };
    virtual Notifications GetNotifications() { return {}; }
    virtual void OnNotification1() {}
    virtual void OnNotification2() {}
    virtual void Flush() {}  // what the program has copied outlives it
};
void SetClipboardInterface(IClipboard* clipboard);  // null takes it back; it stays the caller's

COleDataSource* MakeDataSource(const MimeDataView& data);  // to copy or drag; the caller releases it
void SetClipboardData(const MimeDataView& data);
// Asked through the installed interface; without one there is nothing.
DataPtr GetClipboardData();
bool IsClipboardOwner();
HRESULT ClearClipboard();

// For programs; the library itself never calls these.
void FlushClipboard();

// A drop target that is told about data views. The base answers 0 and does nothing.
class DropTarget : public COleDropTarget {
public:
    virtual DWORD OnDataEnter(CWnd* window, DataPtr data, DWORD keyState, CPoint point);
    virtual DWORD OnDataOver(CWnd* window, DataPtr data, DWORD keyState, CPoint point);
    virtual bool OnDataDrop(CWnd* window, DataPtr data, DWORD effect, CPoint point);
    void OnDragLeave(CWnd* window) override;

protected:
    DROPEFFECT OnDragEnter(CWnd* window, COleDataObject* data, DWORD keyState, CPoint point) final;
    DROPEFFECT OnDragOver(CWnd* window, COleDataObject* data, DWORD keyState, CPoint point) final;
    BOOL OnDrop(CWnd* window, COleDataObject* data, DROPEFFECT effect, CPoint point) final;
    DROPEFFECT OnDropEx(CWnd* window, COleDataObject* data, DROPEFFECT drop, DROPEFFECT allowed,
                        CPoint point) override;
};

}  // namespace TmsClip
