/*
 * Keeps the settings and the item lists of one container, backed by an XML node that combines the
 * user's document with the application's. Some attributes are read on first use and cached as
 * numbers; their setters change the cache first and then the user's document. The item lists,
 * called modes, are loaded on demand: GetModeData looks for a loaded one and otherwise lets
 * EnterMode create and register it. Load and RemoveComponent delete lists, so a pointer to a mode
 * must not be kept across these calls.
 */
#include "items/UIItemContainerData.h"

#include <algorithm>
#include <span>

#include "frames/Container.h"
#include "items/AttributeNames.h"
#include "items/ModeData.h"
#include "platform/utils/exceptions.h"

using Str = TmsStringT<wchar_t>;

namespace {

// The possible texts of an attribute. Its value is kept as an index in this list: 0 means not read yet, 1 is
// the default.
using Names = std::span<const wchar_t* const>;
// The index of a name is the number that GetItemFace returns and that the container window
// compares with the CMNUI_ITEMFACE constants, so the order of the names must not change on its
// own.
constexpr const wchar_t* faceNames[] = {L"notRead",  L"notSet",         L"imageOnly",
                                        L"textOnly", L"textBelowImage", L"textRightOfImage"};
constexpr const wchar_t* imageSizeNames[] = {L"notRead", L"small", L"medium", L"large"};
const AttributeNames ofItemFace(L"itemFace", faceNames), ofImageSize(L"imageSize", imageSizeNames);
// Here vertical is 2 and horizontal is 3. The orientation override of the container window uses
// other numbers, 2 for vertical and 1 for horizontal; the window's constructor translates them.
constexpr const wchar_t* orientationNames[] = {L"notRead", L"default", L"vertical", L"horizontal"};

// Returns 1, the default, for a text that is not in the list. The getters can therefore cache the
// result, and an unknown text is not looked up again at each call.
int FromName(Names names, const Str& text) {
    const auto found =
        std::find_if(names.begin(), names.end(), [&](const wchar_t* name) { return text == name; });
    // With imageSizeNames, "medium" is found at index 2, and "huge" is not found, which gives 1.
    return found == names.end() ? 1 : static_cast<int>(found - names.begin());
}
// A number outside the list, including a negative one, gives the first name. For example, 4 is
// outside the four image sizes and gives "notRead", which FromName turns back into 0.
const wchar_t* ToName(Names names, int value) {
    return value >= 0 && static_cast<size_t>(value) < names.size() ? names[static_cast<size_t>(value)]
                                                                   : names[0];
}

// If the user's document does not contain the element yet, first copies it from the application's.
void Write(WXmlCompositeNode& node, const wchar_t* attribute, const wchar_t* text) {
    // Must come before CreateReadWriteNode: setting a value that the attribute already has then
    // does not create a copy in the user's document.
    if (node.ReadableAttribute(attribute).GetString() == text) return;
    if (node.CreateReadWriteNode(true)) node.WriteableAttribute(attribute).SetString(text);
}

}  // namespace

int ItemFaceFromString(const Str& text) { return FromName(faceNames, text); }
const wchar_t* ItemFaceToString(int face) { return ToName(faceNames, face); }

// Reads nothing from the XML yet. The getters do this on their first call, and modes are loaded by
// GetModeData and GetModes.
WCmnUI_UIItemContainerData::WCmnUI_UIItemContainerData(ICmnUI_FrameWrkMgr* frameworkManager,
                                                       IDataContext* dataContext,
                                                       const WXmlCompositeNode& node)
    : node(node), frameworkManager(frameworkManager), dataContext(dataContext) {}

// Cached values that are still 0 are copied as 0, so the new object reads them from its own node
// when needed. The owner is not copied: the new object has none until SetOwner is called.
WCmnUI_UIItemContainerData::WCmnUI_UIItemContainerData(const WCmnUI_UIItemContainerData& other,
                                                       ICmnUI_FrameWrkMgr* frameworkManager,
                                                       IDataContext* dataContext)
    : node(other.node),
      frameworkManager(frameworkManager),
      dataContext(dataContext),
      component(other.component),
      itemFace(other.itemFace),
      imageSize(other.imageSize),
      dock(other.dock),
      orientation(other.orientation),
      collapsed(other.collapsed),
      autoHide(other.autoHide),
      disableNoScroll(other.disableNoScroll),
      hasCaption(other.hasCaption),
      margins(other.margins),
      interItemSpacingOff(other.interItemSpacingOff),
      textJustification(other.textJustification),
      minItemWidth(other.minItemWidth),
      minItemHeight(other.minItemHeight),
      headerStyle(other.headerStyle),
      backgroundColour(other.backgroundColour),
      itemBorder(other.itemBorder),
      vertScrollable(other.vertScrollable),
      horzScrollable(other.horzScrollable),
      currentModeGuid(other.currentModeGuid),
      commandArea(other.commandArea),
      contentArea(other.contentArea),
      singleColumnRoot(other.singleColumnRoot) {
    // The copy creates its own mode objects, because each container data object deletes its modes.
    // The cast is valid since only EnterMode adds to the list. After a mode that fails to load,
    // the remaining ones are left to GetModeData, which loads them on demand.
    for (_ICmnUI_ModeData* const mode : other.modes)
        if (!EnterMode(static_cast<WCmnUI_ModeData*>(mode)->GetNode(), mode->GetGuid())) break;
}

WCmnUI_UIItemContainerData::~WCmnUI_UIItemContainerData() { DeleteModes(); }

// Modes: lists of items, of which the container shows one at a time

int WCmnUI_UIItemContainerData::Load() try {
    // Returns before anything is deleted, so the loaded modes survive if there is no writable
    // node.
    if (!node.CreateReadWriteNode(true)) return 0;
    DeleteModes();
    // GetNode() searches the user's XML document first, then the application's.
    const WXmlNode first = node.GetNode(L"modeData[@guid]");
    // Makes the first mode the current one, whatever was current before. A caller that wants to
    // stay in its mode must save the guid first, as the window's RecreateItems does.
    currentModeGuid = first.Attribute(L"@guid").GetString();
    return 1;
} catch (...) {
    // The exception may have come after DeleteModes, so a result of 0 does not mean that the
    // earlier modes still exist.
    TmsPlatform::LogCaught();
    return 0;
}

void WCmnUI_UIItemContainerData::DeleteModes() {
    modesByGuid.clear();
    // Empties the member before the first delete, so that code called by a mode's destructor does
    // not find deleted modes in the list.
    for (_ICmnUI_ModeData* const mode : std::exchange(modes, {})) delete mode;
}

_ICmnUI_ModeData* WCmnUI_UIItemContainerData::EnterMode(const WXmlNode& modeNode, const Str& guid) {
    auto mode = std::make_unique<WCmnUI_ModeData>(frameworkManager, dataContext, modeNode, guid);
    // A mode that fails to load is deleted here by the unique_ptr and appears in neither
    // container.
    if (!mode->Load()) return nullptr;
    modes.push_back(mode.get());
    // Keeps an existing entry with the same guid. The new mode is then only in the list, which is
    // enough for it to be deleted later.
    modesByGuid.try_emplace(guid, mode.get());
    return mode.release();
}

// Asks the XML, not the list of loaded modes, so the answer is right even before a mode has been
// loaded.
bool WCmnUI_UIItemContainerData::HasModes() { return node.GetNode(L"modeData[@guid]").IsValid(); }

// An empty guid stands for the container's own element, whose items then form one undivided list.
// A failure gives null and is not remembered, so the next call tries again.
_ICmnUI_ModeData* WCmnUI_UIItemContainerData::GetModeData(const Str& guid) try {
    if (const auto found = modesByGuid.find(guid); found != modesByGuid.end()) return found->second;
    // If only the application's XML document contains the mode, first copies the mode to the user's document.
    WXmlCompositeNode mode =
        guid.IsEmpty() ? node : WXmlCompositeNode(node, WXPath::Format(L"/modeData[@guid='%s']", guid));
    return mode.Validate() && mode.CreateReadWriteNode(true) ? EnterMode(mode.GetReadWriteNode(), guid)
                                                             : nullptr;
} catch (...) {
    TmsPlatform::LogCaught();
    return nullptr;
}

const WCmnUI_UIItemContainerData::Modes& WCmnUI_UIItemContainerData::GetModes(bool loadAll) {
    // The shortcut applies only when the undivided list is known to be the only one and is loaded.
    // Otherwise the XML is searched again, but modes that are already loaded are reused.
    if (!loadAll || (hasOneList && modesByGuid.contains(Str()))) return modes;
    TmsPlatform::Guarded([&] {
        const WXmlNodeList elements = node.GetNodes(L"modeData[@guid]");
        hasOneList = !elements.Count();
        if (hasOneList) GetModeData(Str());
        for (const WXmlNode& element : elements) {
            const Str guid = element.Attribute(L"@guid").GetString();
            // If the mode cannot be loaded through the user's document, tries the element just
            // found. If this fails too, the search ends, and the result holds the modes loaded so
            // far.
            if (!GetModeData(guid) && !EnterMode(element, guid)) break;
        }
    });
    return modes;
}

// A guid passed in `modeGuid` limits the search to this mode. An empty one searches all modes and
// receives the guid of the mode that has the item. The undivided list has an empty guid itself, so
// callers must test the index.
int WCmnUI_UIItemContainerData::FindItem(const Str& itemGuid, Str& modeGuid) {
    if (!modeGuid.IsEmpty()) {
        _ICmnUI_ModeData* const mode = GetModeData(modeGuid);
        return mode ? mode->IndexOfGuid(itemGuid) : -1;
    }
    for (_ICmnUI_ModeData* const mode : Modes(GetModes(true))) {
        const int index = mode->IndexOfGuid(itemGuid);
        if (index < 0) continue;
        modeGuid = mode->GetGuid();
        return index;
    }
    return -1;
}

int WCmnUI_UIItemContainerData::RemoveComponent(const Str& name) {
    // Walks over a copy, because the loop erases from the member. Only loaded modes are visited.
    for (_ICmnUI_ModeData* const mode : Modes(modes)) {
        if (mode->GetComponent() != name) {
            mode->RemoveComponentItems(name);
            continue;
        }
        std::erase(modes, mode);
        // Compares the pointers, not the guids: the entry may belong to another mode with the same
        // guid, which has to stay.
        std::erase_if(modesByGuid, [&](const auto& entry) { return entry.second == mode; });
        delete mode;
    }
    return 1;
}

bool WCmnUI_UIItemContainerData::SyncModes(_ICmnUI_UIItemContainerData* other, unsigned) {
    bool allSynced = true;
    // SyncWith stands before the && so that it runs for each mode, even after an earlier one has
    // failed.
    for (_ICmnUI_ModeData* const mode : Modes(GetModes(true)))
        allSynced = mode->SyncWith(other ? other->GetModeData(mode->GetGuid()) : nullptr) && allSynced;
    return allSynced;
}

// Attributes

const Str& WCmnUI_UIItemContainerData::GetComponent() {
    if (component.IsEmpty()) component = node.ReadableAttribute(L"@component").GetString();
    return component;
}

int WCmnUI_UIItemContainerData::GetItemFace() {
    if (!itemFace) itemFace = ItemFaceFromString(node.ReadableAttribute(L"@itemFace").GetString());
    return itemFace;
}
void WCmnUI_UIItemContainerData::SetItemFace(int face) {
    itemFace = face;
    Write(node, L"@itemFace", ItemFaceToString(face));
}

int WCmnUI_UIItemContainerData::GetImageSize() {
    if (!imageSize) imageSize = FromName(imageSizeNames, node.ReadableAttribute(L"@imageSize").GetString());
    return imageSize;
}
void WCmnUI_UIItemContainerData::SetImageSize(int size) {
    imageSize = size;
    Write(node, L"@imageSize", ToName(imageSizeNames, size));
}

int WCmnUI_UIItemContainerData::GetDock() {
    if (!dock) dock = DockPositionFromString(node.ReadableAttribute(L"@dock").GetString(), DockPosition_Top);
    return dock;
}
void WCmnUI_UIItemContainerData::SetDock(int position) {
    dock = position;
    Write(node, L"@dock", DockPositionToString(static_cast<DockPosition>(position)));
}

int WCmnUI_UIItemContainerData::GetOrientation() {
    if (!orientation)
        orientation = FromName(orientationNames, node.ReadableAttribute(L"@orientation").GetString());
    return orientation;
}

// Layout

void WCmnUI_UIItemContainerData::LoadFromElement(WContainer& element) {
    const auto flag = [&](const wchar_t* name) { return element.GetNode().Attribute(name).GetBool(); };
    hasCaption = !element.GetCaption().IsEmpty();
    margins = element.GetPadding();
    interItemSpacingOff = flag(L"@interItemSpacingOff");
    backgroundColour = element.GetBackgroundColour();
    itemBorder = element.GetItemBorder();
    textJustification = element.GetTextJustification();
    vertScrollable = flag(L"@vertScrollable");
    horzScrollable = flag(L"@horzScrollable");
    minItemWidth = element.GetMinItemWidth();
    minItemHeight = element.GetMinItemHeight();
    maxItemWidth = element.GetMaxItemWidth();
    maxItemHeight = element.GetMaxItemHeight();
    const int role = element.GetRole();
    singleColumnRoot = role == WContainer::Role_SingleColumnRoot;
    commandArea = role == WContainer::Role_CommandArea;
    contentArea = role == WContainer::Role_ContentArea;

    SetCollapsed(element.IsCollapsed());
    SetDisableNoScroll(flag(L"@disableNoScroll"));
    // Unlike the plain members above, SetDock and SetItemFace also write to the container's XML
    // node.
    SetDock(element.GetDock());
    SetHeaderStyle(element.GetHeaderStyle());
    // A 0 would clear the cached face and write "notRead" into the document, so the container then
    // keeps the face it has.
    if (const int face = element.GetItemFace()) SetItemFace(face);
}

void WCmnUI_UIItemContainerData::GetMargins(CRect& out, const Glazier::IMetrics& metrics) {
    out = CRect(metrics.ScaleH(margins.left), metrics.ScaleV(margins.top), metrics.ScaleH(margins.right),
                metrics.ScaleV(margins.bottom));
    // Without a caption no room is reserved for a header, except for the collapsible triangle
    // header, which takes a line of text in any case.
    if (!hasCaption && headerStyle != WContainer::Header_TriangleCollapsible) return;
    switch (headerStyle) {
        case WContainer::Header_GroupBox:
        case WContainer::Header_TriangleCollapsible:
            out.top += metrics.TextHeight(Glazier::Font_Default);
            break;
        case WContainer::Header_Flat:
        case WContainer::Header_FlatCollapsible:
            // With a scaled top margin of 6 and a text height of 15, this gives 6 + 15 + 4 = 25.
            // The next group adds a scaled distance instead, at 96 dpi 6 + 15 + 2 = 23.
            out.top += metrics.TextHeight(Glazier::Font_MenuBar) + 4;
            break;
        case WContainer::Header_Superflat:
        case WContainer::Header_SuperflatCollapsible:
        case WContainer::Header_SuperflatSeparator:
        case WContainer::Header_DialogCollapsible:
        case WContainer::Header_LineCollapsible:
            out.top += metrics.TextHeight(Glazier::Font_MenuBar) + metrics.ScaleH(2);
            break;
        default:
            break;
    }
}
