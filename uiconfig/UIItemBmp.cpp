/*
 * Turns the pictures that older documents store as archived MFC objects into icons of the
 * workspace. For each item, ConvertUserBitmaps lets ReadOldBitmap decode a picture and fit it to a
 * fixed size, AddScaled derive further sizes, IconWriter pack them into a temporary file, and
 * RegisterIcon store that file and return the text for the item's icon attribute. Decoding needs
 * the class registration below, because MFC looks up the class by the name in the archive. A
 * picture that cannot be decoded ends as a null pointer, which is skipped.
 */
#include "uiconfig/UIItemBmp.h"

#include <algorithm>

#include "core/IFrameWrkMgr.h"
#include "items/Guid.h"
#include "platform/drawing/gdiplus.h"
#include "platform/glazier/images.h"
#include "platform/glazier/theme.h"
#include "platform/host.h"
#include "platform/resources.h"
#include "platform/utils/exceptions.h"
#include "platform/xml.h"

namespace {

using Str = TmsStringT<wchar_t>;
using BitmapPtr = std::unique_ptr<Gdiplus::Bitmap>;

constexpr Gdiplus::ARGB opaqueBlack = 0xFF000000;
constexpr CSize smallSize(16, 16), largeSize(24, 24);

Str GetTempFolder() {
    wchar_t folder[1024] = {};
    GetTempPathW(1024, folder);
    return folder;
}

CObject* CreateItemBitmap() { return new WCmnUI_UIItemBmp; }

// Centers the image in the target; scales it down if needed.
BitmapPtr Fit(const Gdiplus::Bitmap& source, CSize target) {
    const int width = source.GetWidth(), height = source.GetHeight();
    if (width < 1 || height < 1) return nullptr;
    // Fits the height first, then the width if that is still too large. An image of 32 x 16 for a
    // target of 16 x 16 gives 32 x 16, then 16 x 8, drawn 4 pixels from the top.
    CSize drawn(width * target.cy / height, target.cy);
    if (drawn.cx > target.cx) drawn = CSize(target.cx, height * target.cx / width);
    // Small images are not enlarged: one of 10 x 10 keeps its size in a target of 24 x 24, with a
    // margin of 7.
    if (drawn.cx > width || drawn.cy > height) drawn = CSize(width, height);
    auto result = std::make_unique<Gdiplus::Bitmap>(target.cx, target.cy);
    Gdiplus::Graphics graphics(result.get());
    graphics.Clear(0);
    graphics.DrawImage(source, static_cast<float>((target.cx - drawn.cx) / 2),
                       static_cast<float>((target.cy - drawn.cy) / 2), static_cast<float>(drawn.cx),
                       static_cast<float>(drawn.cy));
    return result;
}

BitmapPtr ReadOldBitmap(const WXmlNode& element, CSize target) {
    BYTE bytes[10240];
    const size_t size = element.GetBytes(bytes, sizeof bytes);
    const WCmnUI_SmartItemBitmap old(bytes, static_cast<UINT>(size));
    const WCmnUI_UIItemBmp copy(old.Get());
    const HBITMAP handle = static_cast<HBITMAP>(copy.GetSafeHandle());
    BitmapPtr result = handle ? Fit(Gdiplus::Bitmap(handle, nullptr), target) : nullptr;
    if (!result) return nullptr;
    // Only pixels of exactly this opaque gray become clear. The margins that Fit left have alpha 0
    // and do not match.
    constexpr Gdiplus::ARGB background = 0xFFF0F0F0, transparent = 0x00F0F0F0;
    for (int y = 0; y < target.cy; ++y)
        for (int x = 0; x < target.cx; ++x)
            if (result->GetPixel(x, y) == background) result->SetPixel(x, y, transparent);
    return result;
}

void AddScaled(std::vector<BitmapPtr>& bitmaps, const Gdiplus::Bitmap& source,
               std::initializer_list<int> sizes) {
    const CSize own(source.GetWidth(), source.GetHeight());
    HBITMAP handle = nullptr;
    if (source.GetHBITMAP(opaqueBlack, &handle) != Gdiplus::Ok) return;
    for (const int size : sizes)
        if (BitmapPtr scaled = Framework::ImageScaler(handle, own, CSize(size, size)).Scale())
            bitmaps.push_back(std::move(scaled));
    DeleteObject(handle);
}

// Writes an icon file: a list of the pictures with their sizes, then the pictures themselves.
class IconWriter {
public:
    void Write(const Str& path, const std::vector<BitmapPtr>& bitmaps) {
        TmsUtils::Stream stream = TmsUtils::FileStream::Create(path);
        std::vector<std::string> images;
        // A width of 256 gives 0 here and is stored as PNG, smaller pictures as plain bitmaps.
        for (const BitmapPtr& bitmap : bitmaps)
            images.push_back(bitmap->GetWidth() % 256 ? EncodeBitmap(*bitmap) : EncodePng(*bitmap));

        Append(0, 2);
        Append(1, 2);
        Append(images.size(), 2);
        // The list takes 6 bytes plus 16 for each picture, so with six pictures the first one
        // starts at byte 102.
        size_t offset = 6 + 16 * images.size();
        for (size_t i = 0; i < images.size(); ++i) {
            // Append keeps the lowest byte, so 256 is written as 0, which stands for 256 in an
            // icon file.
            Append(static_cast<unsigned>(bitmaps[i]->GetWidth()), 1);
            Append(static_cast<unsigned>(bitmaps[i]->GetHeight()), 1);
            Append(0, 2);
            Append(1, 2);
            Append(32, 2);
            Append(images[i].size(), 4);
            Append(offset, 4);
            offset += images[i].size();
        }
        for (const std::string& image : images) file += image;
        stream.Write(file.data(), file.size());
    }

private:
    void Append(uint64_t value, int bytes) { Append(file, value, bytes); }
    static void Append(std::string& to, uint64_t value, int bytes) {
        for (; bytes-- > 0; value >>= 8) to += static_cast<char>(value & 0xFF);
    }
    static std::string EncodePng(const Gdiplus::Bitmap& bitmap) {
        const Str path = SystemIO::Path::Combine(GetTempFolder(), WCmnUI_Guid::NewGuid().GetString(), L"png");
        bitmap.Save(TmsUtils::FileStream::Create(path), L"image/png");
        // The stream used for saving was a temporary object, so it is gone before the file is
        // opened again.
        std::string bytes = TmsUtils::FileStream::OpenForRead(path).ReadAll();
        DeleteFileW(path.c_str());
        return bytes;
    }
    static std::string EncodeBitmap(const Gdiplus::Bitmap& bitmap) {
        const int width = bitmap.GetWidth(), height = bitmap.GetHeight();
        std::string colors, mask;
        // One bit for each pixel, filled up to a multiple of 4 bytes: a width of 48 needs 6 bytes
        // and gets 8.
        const size_t maskRow = static_cast<size_t>((width / 8 + 3) & ~3);
        for (int y = height - 1; y >= 0; --y) {
            std::string row(maskRow, '\0');
            for (int x = 0; x < width; ++x) {
                const Gdiplus::ARGB pixel = bitmap.GetPixel(x, y);
                const bool isClear = pixel >> 24 == 0;
                // Drawing by mask combines the color of a masked pixel with the background, so the
                // color has to be 0 to leave the background as it is.
                Append(colors, isClear ? 0 : pixel, 4);
                // The highest bit is the leftmost pixel: x = 10 sets 0x20 in byte 1.
                if (isClear) row[static_cast<size_t>(x / 8)] |= static_cast<char>(0x80 >> x % 8);
            }
            mask += row;
        }
        std::string header;
        Append(header, 40, 4);
        Append(header, static_cast<unsigned>(width), 4);
        // The height counts colors and mask together, so 16 rows are given as 32.
        Append(header, static_cast<unsigned>(2 * height), 4);
        Append(header, 1, 2);
        Append(header, 32, 2);
        Append(header, 0, 4);
        Append(header, colors.size() + mask.size(), 4);
        Append(header, 0, 8);
        Append(header, 0, 8);
        return header + colors + mask;
    }
    std::string file;
};

Str RegisterIcon(_ICmnUI_FrameWrkMgr& manager, const Str& path) {
    if (!manager.HasFullWorkspaceManager()) return {};
    const Str id = manager.GetWorkspaceManager()->StoreIcon(path);
    if (id.IsEmpty()) return {};
    const Framework::Resources::RegistrarMapEntry entry{id.c_str(), 0, path.c_str()};
    Framework::Resources::AddLegacyResources(L"wkspIcon", &entry, 1, Framework::Resources::Icon);
    return L"guid://" + id;
}

}  // namespace

// The name and the schema number 1 are also in the archives. MFC compares both, so a change here
// would make the pictures in older documents unreadable.
const CRuntimeClass WCmnUI_UIItemBmp::classWCmnUI_UIItemBmp = {
    "WCmnUI_UIItemBmp", sizeof(WCmnUI_UIItemBmp), 1, &CreateItemBitmap, &WStateBitmap::classWStateBitmap};
[[maybe_unused]] static const bool isClassRegistered =
    (AfxClassInit(&WCmnUI_UIItemBmp::classWCmnUI_UIItemBmp), true);

const CRuntimeClass* WCmnUI_UIItemBmp::GetRuntimeClass() const { return &classWCmnUI_UIItemBmp; }

WCmnUI_UIItemBmp::WCmnUI_UIItemBmp(const WCmnUI_UIItemBmp& other) : WStateBitmap(), value(other.value) {
    CopyFrom(other);
}

// The eight bytes of value come before the data of the base class. They have to be read although
// nothing uses them, or the base class would start at the wrong byte.
void WCmnUI_UIItemBmp::Serialize(CArchive& archive) {
    if (archive.IsStoring())
        archive << value;
    else
        archive >> value;
    WStateBitmap::Serialize(archive);
}

WCmnUI_SmartItemBitmap::WCmnUI_SmartItemBitmap(BYTE* archived, UINT size) {
    // Reading throws if the bytes are not an archived bitmap. The result is an empty bitmap then.
    TmsPlatform::Guarded([&] {
        CMemFile file(archived, size);
        CArchive archive(&file, CArchive::load);
        std::unique_ptr<CObject> object(archive.ReadObject(&WCmnUI_UIItemBmp::classWCmnUI_UIItemBmp));
        if (auto* found = dynamic_cast<WCmnUI_UIItemBmp*>(object.get())) {
            object.release();
            bitmap.reset(found);
        }
    });
    if (!bitmap) bitmap = std::make_unique<WCmnUI_UIItemBmp>();
}

void ConvertUserBitmaps(WXmlDoc& document, _ICmnUI_FrameWrkMgr& frameworkManager) {
    for (const WXmlNode& item : document.GetRootNode().GetNodes(L"//uiConfig/items/itemData")) {
        const WXmlNode smallPicture = item.GetNode(L"userSmallBitmap"),
                       largePicture = item.GetNode(L"userLargeBitmap");
        if (!smallPicture.IsValid() && !largePicture.IsValid()) continue;
        std::vector<BitmapPtr> bitmaps;
        if (smallPicture.IsValid())
            if (BitmapPtr bitmap = ReadOldBitmap(smallPicture, smallSize)) {
                // Made before the move in the next line, which leaves bitmap null.
                const Gdiplus::Bitmap source(bitmap->GetPixels());
                bitmaps.push_back(std::move(bitmap));
                AddScaled(bitmaps, source, {20});
            }
        if (largePicture.IsValid())
            if (BitmapPtr bitmap = ReadOldBitmap(largePicture, largeSize))
                bitmaps.push_back(std::move(bitmap));
        // Unreadable pictures are deleted too; the item then gets no new icon attribute.
        item.DeleteNodes(L"userSmallBitmap|userLargeBitmap");
        if (bitmaps.empty()) continue;

        const Gdiplus::Bitmap first(bitmaps.front()->GetPixels());
        // Two bitmaps mean sizes 16 and 20, so 24 is still missing. With both pictures there are
        // three, and with a large one alone there is one of 24.
        if (bitmaps.size() == 2) AddScaled(bitmaps, first, {24});
        AddScaled(bitmaps, first, {32, 48, 256});
        // Puts the largest first. A small picture alone gives 256, 48, 32, 24, 20, 16.
        std::reverse(bitmaps.begin(), bitmaps.end());
        // The file name is a new GUID. The item's own GUID comes from the imported document, and could
        // contain a path that leads to another folder.
        const Str path = SystemIO::Path::Combine(GetTempFolder(), WCmnUI_Guid::NewGuid().GetString(), L"ico");
        IconWriter().Write(path, bitmaps);
        // Has to come before the file is deleted, since StoreIcon gets only the path. The
        // attribute becomes empty if nothing was stored.
        item.Attribute(L"@icon").SetString(RegisterIcon(frameworkManager, path));
        DeleteFileW(path.c_str());
    }
}
