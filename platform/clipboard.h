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

// A clipboard format, identified by its name.
struct FormatDescriptor {
    std::wstring name;
    uint16_t number = 0;
    bool registered = false;

    uint16_t Number();  // registers the format on first use
};

// Descriptors of known formats. Each function always returns the same object, also during static
// construction.
namespace formats {
FormatDescriptor& Drovak();          // an item dragged to customize a bar; the content is not used
FormatDescriptor& ObjectsPageTab();  // a dragged page tab; the content is its text
FormatDescriptor& Picture();         // a picture as a PNG file; other programs know this format, too
}  // namespace formats

// One format in which the data is available.
struct FormatView {
    std::wstring name;
    FormatDescriptor* descriptor = nullptr;  // lives as long as the process
    std::function<std::vector<BYTE>()> read;

    HGLOBAL GetGlobalData() const;  // the caller frees the block, which may be null or empty
};

// Dragged or copied data: pairs of format and bytes, read on demand. Copies share the source and keep it
// alive.
class MimeDataView {
public:
    MimeDataView() = default;
    explicit MimeDataView(IDataObject* data);
    explicit MimeDataView(std::vector<std::pair<std::wstring, std::vector<BYTE>>> contents);
    // Shares the pixels, which must not change: they are only encoded when the data is read.
    explicit MimeDataView(const SkBitmap& picture);
    explicit MimeDataView(std::function<SkBitmap()> paint);  // painted on demand

    std::vector<FormatView> GetViewsForAllFormats() const;  // in the order in which they were offered
    bool Has(std::wstring_view format) const;
    bool Has(const FormatDescriptor& format) const { return Has(std::wstring_view(format.name)); }
    std::vector<BYTE> Get(std::wstring_view format) const;  // empty: no data in this format
    std::vector<BYTE> Get(const FormatDescriptor& format) const {
        return Get(std::wstring_view(format.name));
    }
    std::wstring Text() const;
    std::vector<std::wstring> Files() const;
    SkBitmap Picture() const;  // empty: there is none, or it is damaged or too large

private:
    std::shared_ptr<const std::vector<FormatView>> formats;
};

// Refers to the data of a drag, or of the clipboard. Copies refer to the same data.
class DataPtr {
public:
    DataPtr() = default;
    // The data can still be read after `object` is deleted, but then GetWord and GetDataObject return a
    // dangling pointer.
    explicit DataPtr(COleDataObject* object);
    explicit DataPtr(std::shared_ptr<COleDataObject> object);  // kept alive by this DataPtr and its copies
    explicit DataPtr(std::shared_ptr<const MimeDataView> view) : view(std::move(view)) {}
    explicit DataPtr(const MimeDataView& data) : view(std::make_shared<const MimeDataView>(data)) {}

    uint64_t GetWord() const { return word; }  // address of the COleDataObject, 0 if there is none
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

// Access to the clipboard. The application object installs an implementation with SetClipboardInterface.
class IClipboard {
public:
    virtual DataPtr GetData() = 0;
    virtual bool IsOwner() = 0;
    virtual HRESULT Clear() = 0;
    virtual ~IClipboard() = default;

    // For programs: the library itself never calls GetNotifications, OnNotification1 or OnNotification2.
    struct Notifications {
        std::function<void()> first, second, third;
    };
    virtual Notifications GetNotifications() { return {}; }
    virtual void OnNotification1() {}
    virtual void OnNotification2() {}
    virtual void Flush() {}  // copies the data, so that its source may be deleted
};
void SetClipboardInterface(IClipboard* clipboard);  // null removes it; the caller keeps ownership

// Makes a data source for the clipboard or a drag. The caller releases it.
COleDataSource* MakeDataSource(const MimeDataView& data);
void SetClipboardData(const MimeDataView& data);
// GetClipboardData, IsClipboardOwner and ClearClipboard call the installed IClipboard. Without one, they
// return no data, false and E_FAIL.
DataPtr GetClipboardData();
bool IsClipboardOwner();
HRESULT ClearClipboard();

// Called by programs that use this library, never by the library itself.
void FlushClipboard();

// A drop target whose handlers get a DataPtr. By default they refuse the data.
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
