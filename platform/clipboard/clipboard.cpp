/*
 * Turns an OLE data object, bytes in memory or a painted picture into a list of named formats,
 * each with a function that fetches its bytes. Building the list reads no contents: Get, Text,
 * Files and Picture look up a format by name and then call its reader. In the other direction,
 * ViewSource offers such a list as an OLE data source. DataPtr carries a view to drop handlers and
 * clipboard readers, and the functions that query, clear or flush the clipboard forward to one
 * installed IClipboard.
 */
#include "platform/clipboard.h"

#include "platform/display/exchange.h"
#include "platform/drawing/pixels.h"
#include "platform/drawing/skia-version.h"
#include "platform/kernel/addresses.h"
#include "platform/kernel/text.h"
#include "platform/ole/memory.h"
#include "platform/resources/drawings.h"

#include <algorithm>
#include <map>

namespace TmsClip {

namespace {

// Returns the descriptor of a format. It is never freed, because FormatView objects point to it.
FormatDescriptor& DescriptorOf(UINT number) {
    // The predefined formats are entered by hand because the system has no registered names for
    // them. Adding to a std::map does not move its elements, so references handed out earlier stay
    // valid.
    static auto& known = *new std::map<UINT, FormatDescriptor>{
        {CF_TEXT, {L"CF_TEXT", CF_TEXT, true}},
        {CF_BITMAP, {L"CF_BITMAP", CF_BITMAP, true}},
        {CF_DIB, {L"CF_DIB", CF_DIB, true}},
        {CF_UNICODETEXT, {L"CF_UNICODETEXT", CF_UNICODETEXT, true}},
        {CF_HDROP, {L"CF_HDROP", CF_HDROP, true}},
    };
    // The library's own formats come first, so that a caller can compare a descriptor's address
    // with formats::Drovak() and the like. They take part only after Number() has registered them,
    // as their number is 0 before.
    for (FormatDescriptor* own : {&formats::Drovak(), &formats::ObjectsPageTab(), &formats::Picture()})
        if (own->registered && own->number == number) return *own;
    const auto it = known.find(number);
    if (it != known.end()) return it->second;
    wchar_t name[256] = {};
    GetClipboardFormatNameW(number, name, 256);
    // If the system knows no name for the number, the descriptor gets an empty one.
    return known.emplace(number, FormatDescriptor{name, static_cast<uint16_t>(number), true}).first->second;
}

FormatDescriptor& DescriptorNamed(const std::wstring& name) {
    // The predefined names must be tried before registering. Otherwise "CF_TEXT" would become a
    // new registered format with a number other than CF_TEXT.
    for (const UINT number : {CF_TEXT, CF_BITMAP, CF_DIB, CF_UNICODETEXT, CF_HDROP})
        if (DescriptorOf(number).name == name) return DescriptorOf(number);
    return DescriptorOf(RegisterClipboardFormatW(name.c_str()));
}

// A null block gives an empty vector, so a failed request looks like a format without content.
std::vector<BYTE> BytesOf(HGLOBAL block) {
    const BYTE* const bytes = static_cast<const BYTE*>(GlobalLock(block));
    return bytes ? std::vector<BYTE>(bytes, bytes + GlobalSize(block)) : std::vector<BYTE>();
}

std::wstring TextOf(const std::vector<BYTE>& bytes) {
    const HGLOBAL block = TmsOle::BlockFromBytes(bytes);
    std::wstring text = TmsOle::TextFromBlock(block);
    GlobalFree(block);
    return text;
}

}  // namespace

uint16_t FormatDescriptor::Number() {
    if (!registered) {
        number = static_cast<uint16_t>(RegisterClipboardFormatW(name.c_str()));
        // A failed registration returns 0 and leaves the flag unset, so the next call tries again.
        registered = number != 0;
    }
    return number;
}

FormatDescriptor& formats::Drovak() {
    static FormatDescriptor& format = *new FormatDescriptor{L"Drovak"};
    return format;
}

FormatDescriptor& formats::ObjectsPageTab() {
    static FormatDescriptor& format = *new FormatDescriptor{L"ObjectsPageTab"};
    return format;
}

FormatDescriptor& formats::Picture() {
    static FormatDescriptor& format = *new FormatDescriptor{TmsKernel::FromUtf8(TmsDisplay::kPictureType)};
    return format;
}

HGLOBAL FormatView::GetGlobalData() const { return read ? TmsOle::BlockFromBytes(read()) : nullptr; }

MimeDataView::MimeDataView(IDataObject* data) {
    if (!data) return;
    data->AddRef();
    // Every reader below holds a copy of this pointer. The data object is released when the last
    // view that can read from it is gone.
    const std::shared_ptr<IDataObject> held(data, [](IDataObject* object) { object->Release(); });
    std::vector<FormatView> views;
    for (const UINT number : held->GetFormats()) {
        FormatDescriptor& descriptor = DescriptorOf(number);
        // Nothing is cached here: each read asks the source for a new block, copies it and frees
        // it.
        views.push_back({descriptor.name, &descriptor, [held, number] {
                             const HGLOBAL block = held->GetGlobalData(number);
                             std::vector<BYTE> bytes = BytesOf(block);
                             GlobalFree(block);
                             return bytes;
                         }});
    }
    formats = std::make_shared<const std::vector<FormatView>>(std::move(views));
}

MimeDataView::MimeDataView(std::vector<std::pair<std::wstring, std::vector<BYTE>>> contents) {
    std::vector<FormatView> views;
    for (auto& [name, bytes] : contents)
        views.push_back({name, &DescriptorNamed(name), [bytes = std::move(bytes)] { return bytes; }});
    formats = std::make_shared<const std::vector<FormatView>>(std::move(views));
}

MimeDataView::MimeDataView(const SkBitmap& picture)
    : MimeDataView(std::function<SkBitmap()>([picture] { return picture; })) {}

MimeDataView::MimeDataView(std::function<SkBitmap()> paint) {
    // Each read paints and encodes again. If encoding fails, the result is empty, just as if the
    // format were missing.
    const auto read = [paint = std::move(paint)] {
        SkDynamicMemoryWStream file;
        std::vector<BYTE> bytes;
        if (!TmsDrawing::WritePng(file, paint())) return bytes;
        bytes.resize(file.bytesWritten());
        file.copyTo(bytes.data());
        return bytes;
    };
    FormatDescriptor& format = TmsClip::formats::Picture();
    formats = std::make_shared<const std::vector<FormatView>>(1, FormatView{format.name, &format, read});
}

std::vector<FormatView> MimeDataView::GetViewsForAllFormats() const {
    return formats ? *formats : std::vector<FormatView>();
}

namespace {

// Ignores case and returns the first match in the order of the offer. The pointer leads into the
// caller's list and is valid as long as that list.
const FormatView* Find(const std::vector<FormatView>* views, std::wstring_view format) {
    if (!views) return nullptr;
    const auto it = std::ranges::find_if(
        *views, [format](const FormatView& view) { return !TmsKernel::CompareNoCase(view.name, format); });
    return it == views->end() ? nullptr : &*it;
}

}  // namespace

bool MimeDataView::Has(std::wstring_view format) const { return Find(formats.get(), format) != nullptr; }

std::vector<BYTE> MimeDataView::Get(std::wstring_view format) const {
    const FormatView* const view = Find(formats.get(), format);
    return view && view->read ? view->read() : std::vector<BYTE>();
}

// Reads only the Unicode format. Data offered solely as CF_TEXT gives no text here.
std::wstring MimeDataView::Text() const { return TextOf(Get(L"CF_UNICODETEXT")); }

// The content of CF_HDROP is taken as text and split into paths, not read as a DROPFILES
// structure.
std::vector<std::wstring> MimeDataView::Files() const {
    return TmsKernel::PathsFromLines(TextOf(Get(L"CF_HDROP")));
}

SkBitmap MimeDataView::Picture() const {
    const std::vector<BYTE> bytes = Get(TmsClip::formats::Picture());
    // The codec reads directly from `bytes`, which therefore must live until decoding has ended.
    const auto codec = TmsDrawing::OpenPicture(SkData::MakeWithoutCopy(bytes.data(), bytes.size()));
    if (!codec) return {};
    const SkImageInfo info =
        codec->getInfo().makeColorType(kN32_SkColorType).makeAlphaType(kPremul_SkAlphaType);
    SkBitmap picture;
    // The order matters: the size comes from the file's header and may be huge even in a small
    // file, so it is checked before memory is allocated. A picture that decodes only in part
    // counts as damaged.
    const bool isDecoded = TmsResources::IsPictureSize(info.width(), info.height()) &&
                           picture.tryAllocPixels(info) &&
                           codec->getPixels(picture.pixmap()) == SkCodec::kSuccess;
    return isDecoded ? picture : SkBitmap();
}

namespace {

// Offers the data of a MimeDataView to the clipboard or a drag. Reads each format only when it is first
// requested.
class ViewSource final : public COleDataSource {
public:
    explicit ViewSource(const MimeDataView& data) : views(data.GetViewsForAllFormats()) {}

    std::vector<UINT> GetFormats() override {
        std::vector<UINT> formats;
        for (const FormatView& view : views) formats.push_back(view.descriptor->Number());
        return formats;
    }
    HGLOBAL GetGlobalData(UINT format) override {
        // A format that was read before is answered from the base class's cache. Otherwise the
        // block is put into that cache, which takes it over, and the last line asks the base class
        // again. If reading gives no block, nothing is cached and a later request reads anew.
        if (const HGLOBAL known = COleDataSource::GetGlobalData(format)) return known;
        for (const FormatView& view : views)
            if (view.descriptor->Number() == format)
                if (const HGLOBAL block = view.GetGlobalData())
                    CacheGlobalData(static_cast<CLIPFORMAT>(format), block);
        return COleDataSource::GetGlobalData(format);
    }

private:
    // These copies share the readers, so the source works after the MimeDataView that it was made
    // from is gone.
    const std::vector<FormatView> views;
};

}  // namespace

COleDataSource* MakeDataSource(const MimeDataView& data) { return new ViewSource(data); }

// This does not go through the installed IClipboard, unlike the functions that query or clear the
// clipboard. The reference from MakeDataSource is given back once the clipboard is set.
void SetClipboardData(const MimeDataView& data) {
    COleDataSource* const source = MakeDataSource(data);
    source->SetClipboard();
    source->Release();
}

// `word` is a bare address and owns nothing, while the view holds its own reference to the data.
// For null both stay empty, and the DataPtr tests as false.
DataPtr::DataPtr(COleDataObject* object) : word(reinterpret_cast<uint64_t>(object)) {
    if (object) view = std::make_shared<const MimeDataView>(object->GetIDataObject());
}

DataPtr::DataPtr(std::shared_ptr<COleDataObject> object) : word(reinterpret_cast<uint64_t>(object.get())) {
    if (!object) return;
    struct Held {
        std::shared_ptr<COleDataObject> object;
        MimeDataView view;
    };
    const auto held = std::make_shared<const Held>(object, MimeDataView(object->GetIDataObject()));
    // Points to the view but shares ownership of the whole Held, so any copy of the view also
    // keeps the COleDataObject alive and GetDataObject valid.
    view = {held, &held->view};
}

// The clipboard

namespace {

IClipboard* installed = nullptr;

}  // namespace

void SetClipboardInterface(IClipboard* clipboard) { installed = clipboard; }
DataPtr GetClipboardData() { return installed ? installed->GetData() : DataPtr(); }
bool IsClipboardOwner() { return installed && installed->IsOwner(); }
HRESULT ClearClipboard() { return installed ? installed->Clear() : E_FAIL; }
void FlushClipboard() {
    if (installed) installed->Flush();
}

// Drops

DWORD DropTarget::OnDataEnter(CWnd*, DataPtr, DWORD, CPoint) { return DROPEFFECT_NONE; }
DWORD DropTarget::OnDataOver(CWnd*, DataPtr, DWORD, CPoint) { return DROPEFFECT_NONE; }
bool DropTarget::OnDataDrop(CWnd*, DataPtr, DWORD, CPoint) { return false; }
void DropTarget::OnDragLeave(CWnd*) {}

DROPEFFECT DropTarget::OnDragEnter(CWnd* window, COleDataObject* data, DWORD keyState, CPoint point) {
    return OnDataEnter(window, DataPtr(data), keyState, point);
}
// Each movement makes a new DataPtr and lists the formats again, but reads no contents unless the
// handler asks for them.
DROPEFFECT DropTarget::OnDragOver(CWnd* window, COleDataObject* data, DWORD keyState, CPoint point) {
    return OnDataOver(window, DataPtr(data), keyState, point);
}
BOOL DropTarget::OnDrop(CWnd* window, COleDataObject* data, DROPEFFECT effect, CPoint point) {
    return OnDataDrop(window, DataPtr(data), effect, point);
}
DROPEFFECT DropTarget::OnDropEx(CWnd* window, COleDataObject* data, DROPEFFECT drop, DROPEFFECT allowed,
                                CPoint point) {
    return COleDropTarget::OnDropEx(window, data, drop, allowed, point);
}

}  // namespace TmsClip
