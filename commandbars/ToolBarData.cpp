/*
 * Keeps the settings of one command bar as attributes of its commandBarData element, while the
 * base class handles the items. Load fills in the identity of the bar. After that, many getters
 * read the element on each call, and a few keep what they have read in members such as caption and
 * canMove. Setters write to the element, and those that change how an existing bar looks or
 * behaves also tell the bar manager through NotifySettingsChanged. If another object has changed
 * the element, ReadSettings must run, or the kept values stay outdated.
 */
#include "commandbars/ToolBarData.h"

#include "binding/DataBind.h"
#include "binding/IDataContext.h"
#include "binding/ReadBind.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/BarInstance.h"
#include "core/Customize.h"
#include "core/IFrameWrkMgr.h"
#include "items/IModeData.h"
#include "items/ItemAppearance.h"
#include "items/KnownGuids.h"
#include "platform/resources.h"
#include "platform/utils/exceptions.h"

using Framework::Internal::IBarData;
using Framework::Internal::IBarDataCollection;
using Str = TmsStringT<wchar_t>;

namespace {

// Selects by element name, so that another kind of child of the bar element is not taken for the
// list of items.
constexpr wchar_t itemsElement[] =
    L"/*[self::container or self::toolbar or self::menu or self::menubar or self::touchbar]";

// Pairs an item face as it is stored with the flag used for drawing. ReadDisplayInfo searches the
// table by itemFace and SetFaceFlags searches it by flags, so both columns must stay free of
// duplicates.
struct FaceFlags {
    int itemFace;
    unsigned flags;
};
constexpr FaceFlags faces[] = {
    {CMNUI_ITEMFACE_IMAGEONLY, ItemFace_ImageOnly},
    {CMNUI_ITEMFACE_TEXTONLY, ItemFace_TextOnly},
    {CMNUI_ITEMFACE_TEXTBELOWIMAGE, ItemFace_TextBelowImage},
    {CMNUI_ITEMFACE_TEXTRIGHTOFIMAGE, ItemFace_TextRightOfImage},
};

// A path that is not empty wins, even if nodeIsItems is set.
WXmlCompositeNode ItemsOf(const WXmlCompositeNode& node, const WXPath& path, bool nodeIsItems) {
    if (!path.IsEmpty()) return WXmlCompositeNode(node, path);
    return nodeIsItems ? node : WXmlCompositeNode(node, itemsElement);
}

// Climbs from the element with the items to the bar element that carries the settings. If the
// parent is not a commandBarData element, the given node itself serves as the source of the
// settings. The user's version of the parent is preferred, and the read-only one is used if there
// is none.
WXmlCompositeNode BarOf(const WXmlCompositeNode& node, bool nodeIsItems) {
    if (!nodeIsItems) return node;
    const WXmlCompositeNode parent(node, L"/..");
    const WXmlNode users = parent.GetReadWriteNode();
    const WXmlNode element = users.IsValid() ? users : parent.GetReadOnlyNode();
    return element.GetName() == L"commandBarData" ? parent : node;
}

}  // namespace

WCmnUI_ToolBarData::WCmnUI_ToolBarData(ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* context,
                                       const WXmlCompositeNode& node, const WXPath& itemsPath,
                                       bool nodeIsItems)
    : WCmnUI_UIItemContainerData(frameworkManager, context, ItemsOf(node, itemsPath, nodeIsItems)),
      barNode(BarOf(node, nodeIsItems)),
      barDataMgr(BarDataMgrOf(frameworkManager)) {
    ReadDisplayInfo();
    PostConstruct();
}

// The optional members are not copied, so the new object reads these settings from the element
// when they are first asked for.
WCmnUI_ToolBarData::WCmnUI_ToolBarData(ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* context,
                                       const WCmnUI_ToolBarData& other)
    : WCmnUI_UIItemContainerData(other, frameworkManager, context),
      guid(other.guid),
      barNode(other.barNode),
      barDataMgr(other.barDataMgr),
      caption(other.caption),
      nonLocalizableName(other.nonLocalizableName),
      state(other.state),
      type(other.type),
      rect(other.rect),
      value(other.value),
      displayInfo(other.displayInfo) {
    PostConstruct();
}

// A temporary bar lives only as long as this object, so its element is removed from the writable
// document as well. The exception must be caught here, since one that leaves a destructor ends the
// program.
WCmnUI_ToolBarData::~WCmnUI_ToolBarData() {
    if (state != TemporaryBar) return;
    try {
        barNode.GetReadWriteNode().Prune();
    } catch (...) {
        TmsPlatform::LogCaught();
    }
}

bool WCmnUI_ToolBarData::CreateBarElement(const WXmlNode& commandBars, const WCmnUI_Guid& guid, int kind,
                                          const Str& caption) {
    if (commandBars.DoesNodeExist(WXPath::Format(L"commandBarData[@guid='%s']", guid.GetString())))
        return false;
    constexpr const wchar_t* types[] = {L"toolbar", L"menu", L"menubar", L"touchbar"};
    const WXmlNode bar = commandBars.CreateChild(L"commandBarData");
    bar.Attribute(L"@guid").SetString(guid);
    // A kind from 0 to 3 is an index into the table, so 2 gives "menubar". Other values, such as
    // -1 or 7, give "toolbar".
    bar.Attribute(L"@type").SetString(types[kind >= 0 && kind < 4 ? kind : 0]);
    bar.Attribute(L"@nonLocalizableName").SetString(caption);
    bar.Attribute(L"@userCaption").SetString(caption);
    return true;
}

// Returns 0 both for a bar element that does not validate and for an exception, which is logged
// and goes no further.
int WCmnUI_ToolBarData::Load() try {
    if (!barNode.Validate()) return 0;
    guid = barNode.ReadableAttribute(L"@guid").GetString();
    type = barNode.ReadableAttribute(L"@type").GetString();
    nonLocalizableName = barNode.ReadableAttribute(L"@nonLocalizableName").GetString(L"__Unknown__");
    // The state is only ever raised to UserBar here. Without the attribute it keeps the value it
    // had before the call.
    if (Flag(L"@userCreated")) state = UserBar;
    return WCmnUI_UIItemContainerData::Load();
} catch (...) {
    TmsPlatform::LogCaught();
    return 0;
}

// Ends with "delete this", so the object must have been created with new, and the caller must not
// use it afterwards.
void WCmnUI_ToolBarData::Delete() {
    barNode.GetReadWriteNode().Prune();
    delete this;
}

bool WCmnUI_ToolBarData::Flag(const wchar_t* attribute, bool missing) const {
    return barNode.ReadableAttribute(attribute).GetBool(missing);
}

// The attributes state what is forbidden, so the value is inverted: without "@noMoving", Flag
// returns false and the cache becomes true. Later calls do not read the element.
bool WCmnUI_ToolBarData::Allows(std::optional<bool>& cache, const wchar_t* attribute) {
    if (!cache) cache = !Flag(attribute);
    return *cache;
}

void WCmnUI_ToolBarData::Forbid(const wchar_t* attribute, bool forbidden) {
    barNode.WriteableAttribute(attribute).SetBool(forbidden);
}

Str WCmnUI_ToolBarData::GetCurrentModeAttribute() {
    const WXmlNode items = barNode.GetNode(L"*[@currentMode]");
    return items.Attribute(L"@currentMode").GetString();
}

bool WCmnUI_ToolBarData::IsReadOnly() { return Flag(L"@readOnly"); }
bool WCmnUI_ToolBarData::CanFloat() { return Allows(canFloat, L"@noFloating"); }
bool WCmnUI_ToolBarData::CanMove() { return Allows(canMove, L"@noMoving"); }
bool WCmnUI_ToolBarData::HasCaption() { return Allows(hasCaption, L"@noCaption"); }
bool WCmnUI_ToolBarData::ForceTooltipsOn() { return Flag(L"@forceTooltipsOn"); }
bool WCmnUI_ToolBarData::IsFlyout() { return Flag(L"@flyout"); }
bool WCmnUI_ToolBarData::IsVisible() { return Flag(L"@visible", true); }
// The default depends on the kind of bar. Without "@unlisted" a flyout is not listed and any other
// bar is, while an explicit false lists a flyout too.
bool WCmnUI_ToolBarData::IsListed() { return !Flag(L"@unlisted", IsFlyout()); }
bool WCmnUI_ToolBarData::CanHide() { return !Flag(L"@noHiding"); }
bool WCmnUI_ToolBarData::CanDockVertically() { return !Flag(L"@noVertDocking"); }
bool WCmnUI_ToolBarData::CanDockHorizontally() { return !Flag(L"@noHorzDocking"); }

void WCmnUI_ToolBarData::SetFlyout(bool flyout) { barNode.WriteableAttribute(L"@flyout").SetBool(flyout); }
void WCmnUI_ToolBarData::SetEnabled(bool enabled) {
    barNode.WriteableAttribute(L"@enabled").SetBool(enabled);
}
void WCmnUI_ToolBarData::SetCanHide(bool can) { Forbid(L"@noHiding", !can); }
void WCmnUI_ToolBarData::SetCanDockVertically(bool can) { Forbid(L"@noVertDocking", !can); }
void WCmnUI_ToolBarData::SetCanDockHorizontally(bool can) { Forbid(L"@noHorzDocking", !can); }

void WCmnUI_ToolBarData::SetCanMove(bool can) {
    Forbid(L"@noMoving", !can);
    // Only a filled cache is updated. An empty one can stay empty, because the next CanMove reads
    // the attribute that was just written.
    if (canMove) canMove = can;
    NotifySettingsChanged();
}

void WCmnUI_ToolBarData::SetHasCaption(bool has) {
    Forbid(L"@noCaption", !has);
    if (hasCaption) hasCaption = has;
    NotifySettingsChanged();
}

// The optional tells "not read yet" from "read and empty", so a missing attribute is looked up
// only once.
const Str& WCmnUI_ToolBarData::GetNewForVersion() {
    if (!newForVersion) newForVersion = barNode.ReadableAttribute(L"@newForVersion").GetString();
    return *newForVersion;
}

Str WCmnUI_ToolBarData::GetFramePanelsGuid() {
    return barNode.ReadableAttribute(L"@framePanelsGuid").GetString(kMainFramePanels);
}

Str WCmnUI_ToolBarData::GetSynchAttributesWith() {
    return barNode.ReadableAttribute(L"@synchAttributesWith").GetString(guid);
}

// The user's caption comes first, then the resource named by "@captionRef", or by the bar's GUID
// if that attribute is missing. An empty caption counts as not read, so it is looked up again on
// the next call.
const Str& WCmnUI_ToolBarData::GetCaption() {
    if (caption.IsEmpty()) caption = barNode.ReadableAttribute(L"@userCaption").GetString();
    if (caption.IsEmpty()) {
        const Str resource = barNode.ReadableAttribute(L"@captionRef").GetString(guid);
        caption = StripMenuText(Framework::Resources::GetCaption(resource));
    }
    return caption;
}

void WCmnUI_ToolBarData::SetCaption(const Str& text) {
    // Compares with the effective caption, so setting the text that already comes from the
    // resource does not create a user caption.
    if (text == GetCaption()) return;
    caption = text;
    barNode.WriteableAttribute(L"@nonLocalizableName").SetString(text);
    barNode.WriteableAttribute(L"@userCaption").SetString(text);
    NotifySettingsChanged();
    UpdateListeners(L"ToolBarCaption");
}

// Only the difference between UserBar and the rest reaches the document. Other states, such as
// TemporaryBar, exist only in this object.
void WCmnUI_ToolBarData::SetState(int newState) {
    state = newState;
    barNode.WriteableAttribute(L"@userCreated").SetBool(state == UserBar);
}

// The attribute may hold a binding instead of a plain number, so it is evaluated in the
// container's data context. A bar without the attribute is enabled.
bool WCmnUI_ToolBarData::IsEnabled() {
    const Str text = barNode.ReadableAttribute(L"@enabled").GetString();
    return text.IsEmpty() || Framework::ReadBoundValue(GetContainerDataContext(), text, 1) != 0;
}

// Starts from an empty record, so a face that is not in the table or an image size out of range
// leaves its field at the initial value.
void WCmnUI_ToolBarData::ReadDisplayInfo() {
    displayInfo = {};
    const int itemFace = GetItemFace(), imageSize = GetImageSize();
    for (const FaceFlags& face : faces)
        if (face.itemFace == itemFace) displayInfo.faceFlags = face.flags;
    if (imageSize >= CMNUI_IMAGESIZE_SMALL && imageSize <= CMNUI_IMAGESIZE_LARGE)
        displayInfo.imageSize = static_cast<unsigned>(imageSize);
}

void WCmnUI_ToolBarData::ReadSettings() {
    ResetAppearance();
    ReadDisplayInfo();
    canMove = hasCaption = std::nullopt;
    // Empties the caption so that GetCaption fetches it again. Listeners are told only if a
    // caption was held.
    if (!std::exchange(caption, Str()).IsEmpty()) UpdateListeners(L"ToolBarCaption");
}

void WCmnUI_ToolBarData::NotifySettingsChanged() {
    if (barDataMgr) barDataMgr->OnBarSettingsChanged(*this);
}

const IBarData::DisplayInfo& WCmnUI_ToolBarData::GetDisplayInfo() {
    // Without face flags nothing usable has been read yet, so the settings are tried again.
    if (!displayInfo.faceFlags) ReadDisplayInfo();
    return displayInfo;
}

void WCmnUI_ToolBarData::SetBarImageSize(unsigned size) {
    const unsigned previous = displayInfo.imageSize;
    if (size == previous) return;
    displayInfo.imageSize = size;
    // A size above CMNUI_IMAGESIZE_LARGE has no stored equivalent and is written as
    // CMNUI_IMAGESIZE_NOTREAD.
    SetImageSize(size <= CMNUI_IMAGESIZE_LARGE ? static_cast<int>(size) : CMNUI_IMAGESIZE_NOTREAD);
    NotifySettingsChanged();
    // The manager gets the previous size reduced by one, but not below 0: a previous size of 2 is
    // passed as 1, and both 1 and 0 are passed as 0.
    if (barDataMgr) barDataMgr->OnBarImageSizeChanged(guid, previous ? static_cast<int>(previous) - 1 : 0);
}

void WCmnUI_ToolBarData::SetFaceFlags(unsigned flags) {
    if ((displayInfo.faceFlags & ItemFace_BasicStyleMask) == flags) return;
    // Replaces only the basic style and keeps the other face bits. Flags that match no table entry
    // are stored as CMNUI_ITEMFACE_NOTREAD.
    displayInfo.faceFlags = (displayInfo.faceFlags & ~ItemFace_BasicStyleMask) | flags;
    int itemFace = CMNUI_ITEMFACE_NOTREAD;
    for (const FaceFlags& face : faces)
        if (face.flags == flags) itemFace = face.itemFace;
    SetItemFace(itemFace);
    NotifySettingsChanged();
    if (!barDataMgr) return;
    for (auto* instance : WCmnUI_BarDataMgr::Instances(barDataMgr->GetBarInstances(guid)))
        instance->InvalidateItemLayouts();
}

std::unique_ptr<Framework::Internal::IItemIterator> WCmnUI_ToolBarData::CreateItemIterator(
    _ICmnUI_ModeData* mode, const WCmnUI_ItemIterator::Filter* filter) {
    // The iterator is already started when the caller, who owns it, receives it.
    auto iterator = std::make_unique<WCmnUI_ItemIterator>(this, mode ? mode->GetGuid() : Str(), filter);
    iterator->Start();
    return iterator;
}

// Reads the application's own configuration instead of this bar's element, so the result shows the
// items as the application defines them, each with its excluded flag.
IBarData::AppItemList WCmnUI_ToolBarData::GetAppItemList() {
    WXmlNode application;
    Framework::Internal::Customize().GetAppConfigRoot(application);
    AppItemList items;
    for (const WXmlNode& item : application.GetNodes(WXPath::Format(
             L"commandBars/commandBarData[(@type='toolbar') and (@guid='%s')]/toolbar/*", guid.GetString())))
        items.emplace_back(item.Attribute(L"@guidRef").GetString(), item.Attribute(L"@excluded").GetBool());
    return items;
}

void WCmnUI_ToolBarData::FillDataSourceMap() {
    // This name must match the one passed to UpdateListeners in SetCaption and ReadSettings and
    // the path in CreateCaptionBind, or bound captions stop following changes.
    RegisterReadWriteProperty<&WCmnUI_ToolBarData::GetCaption, &WCmnUI_ToolBarData::SetCaption>(
        L"ToolBarCaption");
}

std::unique_ptr<Framework::IDataBind<Str>> WCmnUI_ToolBarData::CreateCaptionBind() {
    IDataContext* const context = GetContainerDataContext();
    auto bind = std::make_unique<Framework::WDataBind<Str>>(context ? context->GetContextName() : Str(), this,
                                                            L"ToolBarCaption", Framework::OneWay,
                                                            Framework::Immediate);
    bind->Connect(nullptr);
    return bind;
}
