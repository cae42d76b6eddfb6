/*
 * Supplies captions, tooltips, icons, shortcuts and data binds of one item, reading each when
 * first asked and keeping it in `cache`. Attributes come from a composite node over the app and
 * user documents, and writers change the user's layer. Values set by the user win over texts and
 * icons that controls supply later. `_Binds` creates the binds through the control factory, and
 * `ReleaseBinds` lets them go when the factory or a watched data source disappears. `ResetCache`
 * returns the object to its unread state, and `ForEachContext` carries changes to the same item in
 * other contexts.
 */
#include "uiconfig/GlobalItemProperties.h"

#include "binding/CreateBind.h"
#include "binding/DataContext.h"
#include "binding/IDataContext.h"
#include "binding/MissingDataSources.h"
#include "commandbars/IShortCutKeyMgr.h"
#include "core/AppFramework.h"
#include "core/ControlTypeRegistrar.h"
#include "core/DocumentLog.h"
#include "core/DynamicCategory.h"
#include "core/DynamicCommandsMgr.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "core/UIItemCreators.h"
#include "items/BoundTexts.h"
#include "items/ControlFactory.h"
#include "items/Exception.h"
#include "items/OwnActions.h"
#include "platform/resources.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/IGlobalItemPropMgr.h"
#include "uiconfig/ItemsWithoutSource.h"
#include "uiconfig/UserUIConfig.h"

using Framework::Resources;
using Framework::TextParser;
using Str = TmsStringT<wchar_t>;
using TmsUtils::MakeDelegate;

namespace {

constexpr wchar_t kIconPrefix[] = L"guid://";

bool IsIconResourceAvailable(const Str& icon) { return !Resources::GetIcon(icon).IsEmpty(); }

// Splits a text that consists of a header, a line feed and the body. A text of one line is all body.
void SplitTooltip(const Str& text, Str& header, Str& body) {
    // Without a line feed `end` is -1, so `Mid(end + 1)` starts at 0 and takes the whole text. For
    // a header of four letters `end` is 4 and the body starts at 5.
    const int end = text.Find(L'\n');
    header = end < 0 ? Str() : text.Left(end);
    body = text.Mid(end + 1);
}

// Returns the node without those own actions whose value contains `*`. `_Binds` uses this for
// items that exist only in the user's layer.
WXmlNode WithoutOwnActions(const WXmlNode& item) {
    WXmlNode result = item;
    for (const Str& name : OwnActions::All()) {
        if (!item.Attribute(name.c_str()).GetString().Contains(L"*")) continue;
        // Copies at the first attribute that has to go, so that the deletion does not change the
        // document. If nothing has to go, the original node is returned without a copy.
        if (result == item) result = item.Clone(true);
        result.Attribute(name.c_str()).Delete();
    }
    return result;
}

}  // namespace

WCmnUI_GlobalItemProperties::WCmnUI_GlobalItemProperties(_ICmnUI_FrameWrkMgr* frameworkManager,
                                                         IDataContext* context, const WCmnUI_Guid& guid,
                                                         std::unique_ptr<WXmlCompositeNode> newNode)
    : node(std::move(newNode)), frameworkManager(frameworkManager), context(context), guid(guid) {
    // An item with a type gets its control factory later, by that type. Without a type, only a
    // dynamic command can still be shown, as a macro button. Everything else is marked
    // unavailable, and `FindItemProperties` then reports it as not found.
    if (!node || !WCmnUI_GlobalItemProperties::GetType().IsEmpty()) return;
    if (WCmnUI_GlobalItemProperties::HasAttribute(L"dynamicCommand")) {
        creator = Framework::UI::Experimental::GetUIItemCreators().macroButton;
        commandId = kMacroButtonCommand;
    }
    unavailable = !creator;
}

WCmnUI_GlobalItemProperties::WCmnUI_GlobalItemProperties(_ICmnUI_FrameWrkMgr* frameworkManager,
                                                         IDataContext* context, const WCmnUI_Guid& guid,
                                                         const ItemCreator& creator, unsigned commandId)
    : frameworkManager(frameworkManager),
      context(context),
      guid(guid),
      creator(creator),
      commandId(commandId) {}

// The factory and the watched data sources hold delegates to this object, which have to be removed
// before it dies.
WCmnUI_GlobalItemProperties::~WCmnUI_GlobalItemProperties() { WCmnUI_GlobalItemProperties::ResetCache(); }

// Documents

WXmlDoc& WCmnUI_GlobalItemProperties::GetAppDocument() {
    return frameworkManager->GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc();
}
WXmlDoc& WCmnUI_GlobalItemProperties::GetUserDocument() {
    return frameworkManager->GetFrameWorkMgrPriv()->GetUserUIConfig().GetDoc();
}

// Replaces `node` only if the path leads to a valid node, so a failed search leaves the earlier
// one in place.
WXmlCompositeNode* WCmnUI_GlobalItemProperties::TryNode(const WXPath& path) {
    auto found = std::make_unique<WXmlCompositeNode>(GetAppDocument(), GetUserDocument(), path);
    if (!found->Validate()) return nullptr;
    node = std::move(found);
    return node.get();
}

WXmlCompositeNode& WCmnUI_GlobalItemProperties::FindCompositeNodeInUIConfigFiles() {
    if (WXmlCompositeNode* const found =
            TryNode(WXPath::Format(L"items/itemData[@guid='%s']", guid.GetString())))
        return *found;
    ThrowItemException<WCmnUI_ExceptionItemNotInBaseline>(
        Str::Format(L"Item %s not present in the app UIConfig or the user UIConfig file.", guid.GetString()),
        L"WCmnUI_GlobalItemProperties::FindCompositeNodeInUIConfigFiles()");
}

// Throws `WCmnUI_ExceptionItemNotInBaseline` if the item is in neither document. After
// `ResetCache` the next call searches again and so picks up a newly loaded workspace.
WXmlCompositeNode& WCmnUI_GlobalItemProperties::Node() {
    return node ? *node : FindCompositeNodeInUIConfigFiles();
}

WXmlValueAccessor WCmnUI_GlobalItemProperties::Attribute(const wchar_t* name) {
    return HasNoAttributes() ? WXmlValueAccessor() : Node().ReadableAttribute(name);
}
// An empty text is kept too, so a missing attribute is not looked up again. The reference is valid
// only until the cache is reset.
const Str& WCmnUI_GlobalItemProperties::Cached(Text& text, const wchar_t* attribute) {
    if (!text) text = Attribute(attribute).GetString();
    return *text;
}
void WCmnUI_GlobalItemProperties::WriteAttribute(const wchar_t* name, const Str& value) {
    Node().WriteableAttribute(name).SetString(value);
}
// Reads what the user has set, without falling back to the app document. Returns an empty text if
// there is no user layer or the access fails.
Str WCmnUI_GlobalItemProperties::GetUserAttribute(const wchar_t* attribute) {
    Str text;
    if (HasUserLayer() && !HasNoAttributes())
        Guarded([&] { text = Node().WriteableAttribute(attribute).GetString(); });
    return text;
}

const Str& WCmnUI_GlobalItemProperties::GetType() { return Cached(cache.type, L"@type"); }
bool WCmnUI_GlobalItemProperties::HasAttribute(const Str& name) { return Attribute(L"@" + name).Exists(); }
const Str& WCmnUI_GlobalItemProperties::GetFlyoutBarRef() {
    return Cached(cache.flyoutBarRef, L"@flyoutBarRef");
}
const Str& WCmnUI_GlobalItemProperties::GetPrefillBarGuid() {
    return Cached(cache.prefillBarGuid, L"@prefillBarGuid");
}
const Str& WCmnUI_GlobalItemProperties::GetDynamicCommand() {
    return Cached(cache.dynamicCommand, L"@dynamicCommand");
}
const Str& WCmnUI_GlobalItemProperties::DynamicCategory() {
    return Cached(cache.dynamicCategory, L"@dynamicCategory");
}
const Str& WCmnUI_GlobalItemProperties::NewForVersion() {
    return Cached(cache.newForVersion, L"@newForVersion");
}
const Str& WCmnUI_GlobalItemProperties::Component() { return Cached(cache.component, L"@component"); }

CSize WCmnUI_GlobalItemProperties::GetLength() {
    // Only the width comes from the attribute, with -1 if it is missing. The height is fixed at
    // -1.
    if (!cache.length) cache.length = CSize(Attribute(L"@length").GetInt(-1), -1);
    return *cache.length;
}
bool WCmnUI_GlobalItemProperties::HasNoBitmapOnMenu() {
    if (!cache.noBitmapOnMenu) cache.noBitmapOnMenu = Attribute(L"@noBmpOnMenu").GetBool();
    return *cache.noBitmapOnMenu;
}

bool WCmnUI_GlobalItemProperties::IsUserCreated() {
    bool isUserCreated = false;
    if (!HasNoAttributes())
        Guarded([&] { isUserCreated = Node().WriteableAttribute(L"@userCreated").GetBool(); });
    return isUserCreated;
}

// Bit i of `places` stands for the i-th name. With 5, bits 0 and 2 are set, so `@notOnToolbars`
// and `@notOnStatusBar` are checked, and one of them is enough for true.
bool WCmnUI_GlobalItemProperties::IsExcludedFrom(unsigned places) {
    constexpr const wchar_t* names[] = {L"@notOnToolbars", L"@notOnMenus",    L"@notOnStatusBar",
                                        L"@notOnDockers",  L"@notOnPalettes", L"@notWhenInPlace"};
    for (unsigned i = 0; i < std::size(names); ++i)
        if ((places & 1u << i) && Attribute(names[i]).GetBool()) return true;
    return false;
}

// Caption and tooltip

const Str& WCmnUI_GlobalItemProperties::GetCaption() {
    // The user's caption comes first, then the branded one, then the resource named by
    // `@captionRef`, for which the guid of the item stands in if the attribute is missing.
    if (cache.caption) return *cache.caption;
    // Gives an empty text to a nested call during the lookup, which would otherwise start the
    // lookup again.
    cache.caption = Str();
    Str caption = Attribute(L"@userCaption").GetString();
    if (caption.IsEmpty()) {
        WCmnUI_FrameWorkMgrPriv* const priv =
            frameworkManager ? frameworkManager->GetFrameWorkMgrPriv() : nullptr;
        if (const Str* const branded = priv ? priv->GetBrandedCaption(guid) : nullptr)
            caption = *branded;
        else
            caption = Resources::GetCaption(Attribute(L"@captionRef").GetString(guid));
    }
    cache.caption = caption;
    return *cache.caption;
}

// The attribute has to be written first: `SetCaption` rejects a text that differs from the caption
// stored for the user, and here the two are then equal.
void WCmnUI_GlobalItemProperties::SetUserCaption(const Str& text) {
    WriteAttribute(L"@userCaption", text);
    ForEachContext([&](WCmnUI_GlobalItemProperties& item) { item.SetCaption(text); });
}

// Changes the cached caption only and writes no document. As long as the user has set another
// caption, a text from elsewhere is ignored.
void WCmnUI_GlobalItemProperties::SetCaption(const Str& text) {
    if (cache.caption == text) return;
    if (const Str users = GetUserAttribute(L"@userCaption"); !users.IsEmpty() && users != text) return;
    cache.caption = text;
    // A tooltip that was derived from the caption has to follow it. A tooltip with its own text
    // stays as it is.
    if (cache.tip && cache.tip->isCaption) {
        cache.tip->body = StripMenuText(text);
        cache.plainTooltip.reset();
    }
    static const Str name = L"Caption";
    UpdateListeners(name);
}

// The user's own tooltip comes first. After that the resources are tried with `@tooltipRef` and
// then with `@captionRef`. If neither has any text, the caption itself becomes the body.
// `kNoTooltip` ends the search with an empty tip.
WCmnUI_GlobalItemProperties::Tip WCmnUI_GlobalItemProperties::ReadTip() {
    Tip tip;
    if (const Str own = Attribute(L"@userToolTip").GetString(); !own.IsEmpty()) {
        SplitTooltip(own, tip.header, tip.body);
        return tip;
    }
    Str reference = Attribute(L"@tooltipRef").GetString(guid);
    if (EqualsNoCase(reference, kNoTooltip)) return tip;
    Str caption;
    // Besides testing, this loads header, body and caption for the current `reference`, so the
    // second call overwrites the empty results of the first.
    const auto isMissing = [&] {
        tip.header = Resources::GetTooltipHeader(reference);
        tip.body = Resources::GetTooltipBody(reference);
        caption = Resources::GetCaption(reference);
        return tip.header.IsEmpty() && tip.body.IsEmpty() && caption.IsEmpty();
    };
    if (isMissing()) {
        reference = Attribute(L"@captionRef").GetString();
        tip.isCaption = isMissing();
    }
    if (tip.isCaption) caption = GetCaption();
    // A resource may have only a caption. Its text, without the menu markup, then serves as the
    // body.
    if (tip.body.IsEmpty()) tip.body = StripMenuText(caption);
    return tip;
}

WCmnUI_GlobalItemProperties::Tip& WCmnUI_GlobalItemProperties::CurrentTip() {
    if (!cache.tip) cache.tip = ReadTip();
    return *cache.tip;
}
// The plain text is derived from the body and would otherwise be out of date. Passing no tip makes
// the next access read it again through `ReadTip`.
void WCmnUI_GlobalItemProperties::SetTip(std::optional<Tip> tip) {
    cache.tip = std::move(tip);
    cache.plainTooltip.reset();
}

const Str& WCmnUI_GlobalItemProperties::GetToolTipBody() { return CurrentTip().body; }
const Str& WCmnUI_GlobalItemProperties::GetToolTipHeader() { return CurrentTip().header; }
const Str& WCmnUI_GlobalItemProperties::GetToolTipGuid() { return CurrentTip().guid; }
void WCmnUI_GlobalItemProperties::SetTipGuid(const Str& tipGuid) { CurrentTip().guid = tipGuid; }
const Str& WCmnUI_GlobalItemProperties::GetPlainToolTip() {
    if (!cache.plainTooltip) cache.plainTooltip = StripMenuText(GetToolTipBody());
    return *cache.plainTooltip;
}

void WCmnUI_GlobalItemProperties::SetUserToolTip(const Str& text) {
    WriteAttribute(L"@userToolTip", text);
    Tip tip;
    SplitTooltip(text, tip.header, tip.body);
    tip.header.Trim();
    // Every context gets the finished tip directly, so none has to read the attribute again.
    ForEachContext([&](WCmnUI_GlobalItemProperties& item) { item.SetTip(tip); });
}

void WCmnUI_GlobalItemProperties::NormalizeTipMarkup(const Str& text) {
    // An empty text withdraws the tip set earlier, and the next access reads the documents and
    // resources again. Any other text is ignored while the user has a tooltip of their own.
    if (text.IsEmpty()) return SetTip(std::nullopt);
    if (!GetUserAttribute(L"@userToolTip").IsEmpty()) return;
    const Str marked = TextParser::ReplaceSlashes(text).Replace(L"\n", L"\r\n");
    Tip tip;
    TextParser::GetTipText(marked, tip.body);
    TextParser::GetTipHeaderText(marked, tip.header);
    TextParser::GetTipGuid(marked, tip.guid);
    SetTip(tip);
}

// Icon

Str WCmnUI_GlobalItemProperties::GetDefaultIcon() {
    // An item with a dynamic category uses the icon that its command names. If the category or its
    // icon is missing, the guid of the item serves as the icon name.
    if (const Str category = DynamicCategory(); !category.IsEmpty() && frameworkManager)
        if (auto* const commands = frameworkManager->GetInterface<ICmnUI_DynamicCommandsMgr>())
            if (WCmnUI_DynamicCategory* const found = commands->FindCategory(category))
                if (const Str icon = found->GetCommandText(GetDynamicCommand()); !icon.IsEmpty())
                    return kIconPrefix + icon;
    return kIconPrefix + static_cast<const Str&>(guid);
}

// Resets the icon that the user has chosen if it is no longer available, for instance because its workspace
// was deleted. An item that the user has created then gets the icon `kBlankItem`.
void WCmnUI_GlobalItemProperties::RepairUserIcon() {
    if (HasNoAttributes() || !HasUserLayer()) return;
    const WXmlNode user = Node().GetReadWriteNode();
    if (!user.IsValid()) return;
    WXmlValueAccessor icon = user.Attribute(L"@icon");
    const Str text = icon.GetString();
    if (text.IsEmpty() || IsIconResourceAvailable(text)) return;
    // With the user's attribute deleted, `LoadIcon` can fall back to the standard icon. An item
    // made by the user gets an explicit blank icon instead.
    if (IsUserCreated())
        SetIcon(Str(kIconPrefix) + kBlankItem);
    else
        icon.Delete();
}

void WCmnUI_GlobalItemProperties::LoadIcon() {
    // Has to run before `@icon` is read, or an icon that no longer exists would be loaded.
    Guarded([&] { RepairUserIcon(); });
    const Str standard = GetDefaultIcon();
    Str icon = Attribute(L"@icon").GetString(standard);
    // The standard icon is used as it stands. Any other value is treated as a data bind in this
    // context, and the text that the bind delivers becomes the icon.
    if (!icon.IsEmpty() && icon != standard) {
        const std::unique_ptr<Framework::IDataBind<Str>> bind(Framework::CreateDataBind<Str>(context, icon));
        // Cleared first, so that a missing bind or a failed read gives an empty icon and not the
        // text of the bind.
        icon = Str();
        if (bind) Guarded([&] { bind->Read(icon); });  // an exception would leave the bar unpainted
    }
    cache.icon = icon;
}

Str WCmnUI_GlobalItemProperties::GetIcon() {
    if (!cache.icon) LoadIcon();
    return *cache.icon;
}

// Stores the icon as the user's choice, unlike `SetCurrentIcon`, which changes only what is shown.
// Other contexts just drop their cached icon and load the new one when next asked.
void WCmnUI_GlobalItemProperties::SetIcon(const Str& icon) {
    if (cache.icon == icon) return;
    WriteAttribute(L"@icon", icon);
    ForEachContext([](WCmnUI_GlobalItemProperties& item) { item.cache.icon.reset(); });
    // Keeps these texts, because they may come from a control, which would not set them again.
    const Text caption = cache.caption;
    const std::optional<Tip> tip = cache.tip;
    ResetCache();
    cache.caption = caption;
    cache.tip = tip;
}

// For an item made by the user, the blank icon does not count as a choice. For other items it is
// enough that the user's layer has an icon attribute.
bool WCmnUI_GlobalItemProperties::HasUserIcon() {
    if (IsUserCreated()) return GetIcon() != Str(kIconPrefix) + kBlankItem;
    const WXmlNode user = Node().GetReadWriteNode();
    return user.IsValid() && user.Attribute(L"@icon").Exists();
}

// Returns the stored text of the user's icon and removes it from the user's layer. Empty if there
// is none.
Str WCmnUI_GlobalItemProperties::TakeUserIcon() {
    if (!HasUserIcon()) return {};
    WXmlValueAccessor icon = Node().WriteableAttribute(L"@icon");
    const Str text = icon.GetString();
    icon.Delete();
    return text;
}

void WCmnUI_GlobalItemProperties::SetCurrentIcon(const Str& icon) {
    if (cache.icon == icon) return;
    // The blank or current icon of a user's item is not replaced by one that cannot be loaded. An
    // empty icon is allowed and clears the display.
    if (!icon.IsEmpty() && IsUserCreated() && !IsIconResourceAvailable(icon)) return;
    // For other items, an icon that the user has chosen wins over one supplied later.
    if (!IsUserCreated() && !GetUserAttribute(L"@icon").IsEmpty()) return;
    cache.icon = icon;
    if (icon.IsEmpty()) SetIconCleared(true);
    Guarded([&] {
        const WXmlNode user = Node().GetReadWriteNode();
        if (user.IsValid()) user.DeleteNodes(L"userSmallBitmap|userLargeBitmap");
    });
    UpdateListeners(L"Bitmap");
}

// Shortcuts

const Str& WCmnUI_GlobalItemProperties::GetShortcutText() {
    if (cache.shortcut) return *cache.shortcut;
    // The listeners called below may ask for the text again. They then find a value here, and the
    // call does not repeat itself without end.
    cache.shortcut = Str();
    Guarded([&] {
        auto* const keys = InterfaceOf<_ICmnUI_ShortCutKeyMgr>(frameworkManager);
        if (keys) keys->GetFirstShortCutKeyText(guid, *cache.shortcut);
        UpdateListeners(L"Shortcut");
    });
    if (!cache.shortcut) cache.shortcut = Str();  // a listener has reset it meanwhile
    return *cache.shortcut;
}

// Only forgets the text. It is fetched again when a listener or another caller next uses
// `GetShortcutText`.
void WCmnUI_GlobalItemProperties::OnShortcutChanged() {
    cache.shortcut.reset();
    Guarded([&] { UpdateListeners(L"Shortcut"); });
}

// Writers

void WCmnUI_GlobalItemProperties::SetCaptionRef(const Str& text) {
    Guarded([&] { WriteAttribute(L"@captionRef", text); });
}
void WCmnUI_GlobalItemProperties::SetTooltipRef(const Str& text) {
    Guarded([&] { WriteAttribute(L"@tooltipRef", text); });
}
void WCmnUI_GlobalItemProperties::SetType(const Str& text) { WriteAttribute(L"@type", text); }
void WCmnUI_GlobalItemProperties::SetComponent(const Str& text) {
    WriteAttribute(L"@component", text);
    // Updates only a value that has been read before. Otherwise the next access reads the
    // attribute just written. The two setters below work the same way.
    if (cache.component) cache.component = text;
}
void WCmnUI_GlobalItemProperties::SetNewForVersion(const Str& text) {
    WriteAttribute(L"@newForVersion", text);
    if (cache.newForVersion) cache.newForVersion = text;
}
void WCmnUI_GlobalItemProperties::SetFlyoutBarRef(const Str& text) {
    WriteAttribute(L"@flyoutBarRef", text);
    if (cache.flyoutBarRef) cache.flyoutBarRef = text;
}
void WCmnUI_GlobalItemProperties::SetUserCreated() {
    Guarded([&] { Node().WriteableAttribute(L"@userCreated").SetBool(true, false); });
}
// `name` comes without the `@`. The binds were created from the attributes of the node, so they
// are released and created again at the next use.
void WCmnUI_GlobalItemProperties::SetAttribute(const Str& name, const Str& value) {
    Guarded([&] {
        WriteAttribute(L"@" + name, value);
        ReleaseBinds();
    });
}
// Changes the cache alone, so the value is lost at the next `ResetCache`.
void WCmnUI_GlobalItemProperties::SetCachedText(const Str& newForVersion) {
    cache.newForVersion = newForVersion;
}

// Data binding

IControlFactory& WCmnUI_GlobalItemProperties::ControlFactory() {
    // Looked up once by the type of the item and kept until `ResetCache`. An unknown type is
    // logged with the guid and then thrown as "not available", because no binds can be created
    // without a factory.
    if (!factory) {
        factory = WControlTypeRegistrar::GetInstance().GetFactory(*frameworkManager, GetType());
        if (!factory) {
            const Str message = Framework::DescribeUnknownType(GetType());
            Framework::LogDocumentFault(Str(L"itemData ") + guid.GetString(), message);
            ThrowItemException<WCmnUI_ExceptionItemNotAvailable>(
                message, L"WCmnUI_GlobalItemProperties::ControlFactory()");
        }
    }
    return *factory;
}

// Creates the binds on first use. On failure the item returns to its unread state, is recorded
// together with the data sources it lacked, and the exception goes on to the caller. A later call
// can then try again.
WBindCollection& WCmnUI_GlobalItemProperties::_Binds() {
    if (binds) return *binds;
    // The custom deleter hands the collection to the binding engine for later deletion, so it is
    // not destroyed while one of its binds is still running.
    const std::shared_ptr<WBindCollection> made(new WBindCollection(false), [](WBindCollection* unused) {
        AppFramework().BindingEngine().DeleteLater(std::unique_ptr<WBindCollection>(unused));
    });
    // Published before it is filled, so that a nested call for this item gets this collection and
    // does not start another one.
    binds = made;
    // `MissingDataSources()` must contain only the names of data sources that this item lacks. But while the
    // binds are created, this function may be called again, for this item or another one. So each call begins
    // with an empty set. The destructor restores the previous set, which an outer call may still need.
    const struct Missing {
        std::set<Str> outer = std::exchange(Framework::MissingDataSources(), {});
        ~Missing() { Framework::MissingDataSources() = std::move(outer); }
    } missing;
    const auto retryLater = [this] {
        // `ResetCache` removes the record of this item, so the new record has to be made after it.
        WCmnUI_GlobalItemProperties::ResetCache();
        ItemsWithoutSource::Record(*this, Framework::MissingDataSources(), true);
    };
    try {
        WXmlNode source = Node().GetReadOnlyNode();
        // If the app document does not have the item, the user's node is used, without the own
        // actions that `WithoutOwnActions` filters out.
        if (!source.IsValid()) source = WithoutOwnActions(Node().GetReadWriteNode());
        if (source.IsValid()) ControlFactory().CreateBinds(source, context, *made);
        // While the binds were created, a data source may have changed this item and called `_Binds` again.
        // Releases the binds of that inner call: those created here replace them.
        if (binds && binds != made) ReleaseBinds();
        binds = made;
        // Registered once the binds exist, since they must not outlive the factory that made them.
        // `ControlFactory()` is called again because a reset in between may have cleared the
        // pointer.
        ControlFactory().AddDestroyedHandler(MakeDelegate<&WCmnUI_GlobalItemProperties::ReleaseBinds>(this));
        ItemsWithoutSource::Record(*this, Framework::MissingDataSources(), false);
    } catch (const WCmnUI_ExceptionItemPostConstruct&) {
        retryLater();
        throw;
    } catch (const Str&) {  // for instance because a data source is missing
        retryLater();
        throw;
    }
    return *made;
}

bool WCmnUI_GlobalItemProperties::IsOn(const wchar_t* property) {
    // The cast is unchecked, so `property` must name a bind of type int. A failed read leaves 0
    // and counts as off.
    auto* const bind = static_cast<Framework::IDataBind<int>*>(_Binds().GetBind(property));
    int value = 0;
    Guarded([&] { bind->Read(value); });
    return value != 0;
}

// Null if the binds cannot be created, so callers need no handler of their own.
Framework::IBaseBind* WCmnUI_GlobalItemProperties::GetBind(const Str& name) {
    Framework::IBaseBind* bind = nullptr;
    Guarded([&] { bind = _Binds().Find(name); });
    return bind;
}

void WCmnUI_GlobalItemProperties::ReleaseBinds() {
    const auto release = MakeDelegate<&WCmnUI_GlobalItemProperties::ReleaseBinds>(this);
    // Has to come before `binds` is cleared, because the condition uses it to tell whether there
    // is anything to unregister.
    if (binds && factory) factory->RemoveDestroyedHandler(release);
    binds.reset();
    // The set is emptied before the loop, so that a nested call finds nothing left to release.
    for (IDataSource* const source : std::exchange(watchedSources, {}))
        if (auto* const implementation = dynamic_cast<DataSourceImpl*>(source))
            implementation->RemoveOnDestroyedHandler(release);
}

void WCmnUI_GlobalItemProperties::WatchDataSource(IDataSource& dataSource) {
    auto* const implementation = dynamic_cast<DataSourceImpl*>(&dataSource);
    // `insert` reports whether the source is new, so a source that is attached twice still gets
    // one handler. Sources of another implementation are not watched.
    if (implementation && watchedSources.insert(&dataSource).second)
        implementation->AddOnDestroyedHandler(MakeDelegate<&WCmnUI_GlobalItemProperties::ReleaseBinds>(this));
}

// Reads the context that the item names in `@dataContext`. Null if the item has no properties, the
// attribute is empty or the bind yields nothing. Reading is not guarded, so an exception reaches
// the caller.
IDataContext* WCmnUI_GlobalItemProperties::GetDataContext(const WCmnUI_Guid& guid, IDataContext* context) {
    WCmnUI_GlobalItemProperties* properties = nullptr;
    context->GetGIPMgr()->FindItemProperties(guid, properties, true);
    if (!properties) return nullptr;
    const Str text = properties->Attribute(L"@dataContext").GetString();
    if (text.IsEmpty()) return nullptr;
    const std::unique_ptr<Framework::IDataBind<IDataContext*>> bind(
        Framework::CreateDataBind<IDataContext*>(context, text));
    IDataContext* result = nullptr;
    if (bind) bind->Read(result);
    return result;
}

void WCmnUI_GlobalItemProperties::ResetCache() {
    Guarded([&] {
        // Comes first, because removing the handler needs the factory that is cleared below.
        ReleaseBinds();
        ItemsWithoutSource::Remove(*this);
        node.reset();
        cache = {};
        factory = nullptr;
    });
}

void WCmnUI_GlobalItemProperties::ResetUserProperties() {
    Guarded([&] {
        // All caches go first. `Node()` below then finds the node afresh, and no context keeps a
        // text that the user had set.
        ForEachContext([](WCmnUI_GlobalItemProperties& item) { item.ResetCache(); });
        const WXmlNode user = Node().GetReadWriteNode();
        if (user.IsValid()) {
            for (const wchar_t* name : {L"@userCaption", L"@userToolTip"}) user.Attribute(name).Delete();
            user.DeleteNodes(L"userSmallBitmap|userLargeBitmap");
        }
        // Runs only after the deletion, because `SetCaption` refuses texts from controls while the
        // user's caption still exists.
        ForEachContext([](WCmnUI_GlobalItemProperties& item) {
            ReadBoundTexts(item);
            item.UpdateListeners(L"Caption");
        });
    });
}

void WCmnUI_GlobalItemProperties::ForEachContext(
    const std::function<void(WCmnUI_GlobalItemProperties&)>& use) {
    const std::function<void(IDataContext*)> visit = [&](IDataContext* each) {
        WCmnUI_GlobalItemProperties* item = nullptr;
        // Does not create the item in contexts that have not used it. Such contexts will read the
        // changed documents anyway when they first need it.
        each->GetGIPMgr()->FindItemProperties(guid, item, false);
        // Skips this object, which gets its turn at the end, and items made in code, which do not
        // take their values from the same attributes.
        if (item && item != this && !item->IsTemporary()) use(*item);
        DataContext::ForEachChild(each, visit);
    };
    IDataContext* const root = frameworkManager ? frameworkManager->GetDataContext() : nullptr;
    if (root && !IsTemporary()) visit(root);
    // Called exactly once and last, also for a temporary item or without a root context, where it
    // is the only call.
    use(*this);
}
