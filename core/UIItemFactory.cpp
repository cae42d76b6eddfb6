/*
 * Creates and removes the definitions of user interface items at run time, and turns definitions
 * into controls or into windows in a dialog. Fragments from a program are copied into the
 * application's UI document; other items are written to a UI document, registered as properties
 * with an item manager, or both. The GUID of an item is the link: CreateItemControl or
 * CreateItemWindow takes it to build the control. Some functions report a failure by throwing,
 * while others log the exception and return false.
 */
#include "core/UIItemFactory.h"

#include "binding/IDataContext.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/ToolBarData.h"
#include "containers/CompositeItemVisualChild.h"
#include "containers/UIStandaloneItemContainer.h"
#include "core/AppFramework.h"
#include "core/ControlTypeRegistrar.h"
#include "core/DocumentLog.h"
#include "core/EventMgr.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "frames/IUserInterfaceMgr.h"
#include "items/ControlFactory.h"
#include "items/Exception.h"
#include "items/IUIItem.h"
#include "items/KnownGuids.h"
#include "platform/host.h"
#include "platform/mfc/window.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/CodeCommandGIP.h"
#include "uiconfig/GlobalItemPropMgr.h"
#include "uiconfig/UserUIConfig.h"
#include "uiconfig/XmlContainer.h"

using Framework::UI::Experimental::GetUIItemCreators;

namespace {

// A named object, because GetPlaceholderItem returns a reference to it, which has to stay valid
// after the call.
const WCmnUI_Guid separatorItem = kSeparatorItem;
const WCmnUI_Guid newFlyoutPlaceholder = L"bc6d3e54-d8cd-449a-aa61-cd442d6617eb";

constexpr UINT flyoutBarCreated = 4;
// Bars that a program adds with AddCommandBar are marked as parts of an add-on with this name. No such add-on
// exists.
constexpr wchar_t addedByCode[] = L"AddCommandBar";

// Single bits of the flags given to GetPlaceholderItem, which tests the menu bit first: 0x810 has
// both bits and gives a menu button.
enum PlaceholderFlag : unsigned { Placeholder_Menu = 0x10, Placeholder_Separator = 0x800 };

}  // namespace

WCmnUI_FrameWorkMgrPriv& WCmnUI_UIItemFactory::Priv() const {
    return *frameworkManager->GetFrameWorkMgrPriv();
}
WXmlDoc& WCmnUI_UIItemFactory::AppDoc() const { return Priv().GetAppUIConfig().GetDoc(); }
WXmlDoc& WCmnUI_UIItemFactory::UserDoc() const { return Priv().GetUserUIConfig().GetDoc(); }
IDataContext* WCmnUI_UIItemFactory::RootContext() const { return frameworkManager->GetDataContext(); }
_ICmnUI_GlobalItemPropMgr& WCmnUI_UIItemFactory::RootItems() const { return *RootContext()->GetGIPMgr(); }

WXmlCompositeNode WCmnUI_UIItemFactory::FindItem(const Str& guid) const {
    return WXmlCompositeNode(AppDoc(), UserDoc(), WXPath::Format(L"items/itemData[@guid='%s']", guid));
}

// Nodes and fragments

WXmlNode& WCmnUI_UIItemFactory::NewItemDataNode(WXmlNode& node) {
    return node = AppDoc().CreateNode(L"itemData");
}
WXmlNode& WCmnUI_UIItemFactory::NewDialogNode(WXmlNode& node) {
    return node = AppDoc().CreateNode(L"dialog");
}
WXmlNode& WCmnUI_UIItemFactory::NewCommandBarDataNode(WXmlNode& node) {
    return node = AppDoc().CreateNode(L"commandBarData");
}

XmlContainer& WCmnUI_UIItemFactory::NewContainerNode(XmlContainer& container, const Str& guid) {
    container = XmlContainer(AppDoc().CreateNode(L"container"));
    container.guid() = guid;
    return container;
}

void WCmnUI_UIItemFactory::AddItemData(const WXmlNode& node) {
    MergeIntoAppConfig(L"/uiConfig/items", L"itemData", node);
}
void WCmnUI_UIItemFactory::AddDialog(const WXmlNode& node) {
    MergeIntoAppConfig(L"/uiConfig/dialogs", L"dialog", node);
}
void WCmnUI_UIItemFactory::AddContainer(const WXmlNode& node) {
    MergeIntoAppConfig(L"/uiConfig/containers", L"container", node);
}

// Works in two steps: merges the definition into the application's document, then creates the bar
// for the running program. `node` has to be the commandBarData element itself, not an element
// around it, because the GUID and the kind are read directly from it.
void WCmnUI_UIItemFactory::AddCommandBar(const WXmlNode& node) {
    WCmnUI_BarDataMgr* const bars = frameworkManager->GetBarDataMgr();
    if (!bars) return;  // the framework manager is shutting down
    // Marks the bar as part of an add-on. Otherwise, if the bar were missing for a long time, the place that
    // the user gave it would be forgotten.
    const WXmlNode marked = node.Clone(true);
    for (const WXmlNode& items : marked.GetNodes(L"descendant-or-self::commandBarData/*"))
        items.Attribute(L"@addOn").SetString(addedByCode);
    MergeIntoAppConfig(L"/uiConfig/commandBars", L"commandBarData", marked);
    using Bars = Framework::Internal::IBarDataCollection;
    // The first match counts: a bar with both a menubar and a menu element becomes a menubar.
    // Without any of the three elements it is a toolbar.
    const int kind = node.DoesNodeExist(L"menubar")    ? Bars::Menubar
                     : node.DoesNodeExist(L"menu")     ? Bars::Menu
                     : node.DoesNodeExist(L"touchbar") ? Bars::Touchbar
                                                       : Bars::Toolbar;
    const Str guid = node.Attribute(L"@guid").GetString();
    bars->CreateBar(guid, RootContext(), kind, guid, node);
    if (WCmnUI_ToolBarData* bar = bars->FindBarData(guid, RootContext()))
        bar->SetState(WCmnUI_ToolBarData::TemporaryBar);
}

// Copies each matching element of the fragment into the section. For example, a fragment with two
// itemData elements adds two nodes to /uiConfig/items; one without any adds none, though a missing
// section is still created. The fragment may also be the matching element itself.
void WCmnUI_UIItemFactory::MergeIntoAppConfig(const Str& section, const Str& element,
                                              const WXmlNode& fragment) {
    const WXmlNode root = AppDoc().GetRootNode();
    WXmlNode place = root.GetNode(section);
    // Creates a missing section. Its path begins with the name of the root element, as in "/uiConfig/items",
    // so the path is followed from the parent of the root element.
    if (!place.IsValid()) place = root.GetParent().EnsureDescendantExists(section.Mid(1));
    for (const WXmlNode& node : fragment.GetNodes(L"descendant-or-self::" + element))
        place.Graft(node.Clone(true));
}

// Looks only in the application's document: an item that AppendUserItem has put into the user's
// document gives false.
bool WCmnUI_UIItemFactory::IsItemInAppConfig(WCmnUI_Guid guid) {
    return AppDoc().GetRootNode().DoesNodeExist(
        WXPath::Format(L"/uiConfig/items/itemData[@guid='%s']", guid.GetString()));
}

// Items made at run time

const WCmnUI_Guid& WCmnUI_UIItemFactory::ResolveItemGuid(const WCmnUI_Guid& guid) {
    // For an ordinary GUID the result refers to the caller's own argument, so it lives no longer
    // than that.
    if (guid != newFlyoutPlaceholder) return guid;
    try {
        return CreateUserFlyoutBar();
    } catch (...) {
        // If the bar cannot be created, the caller gets the placeholder GUID back instead of an
        // exception.
        TmsPlatform::LogCaught();
        return guid;
    }
}

WXmlNode WCmnUI_UIItemFactory::AppendUserItem() {
    const WXmlNode root = UserDoc().GetRootNode();
    WXmlNode items = root.GetNode(L"//items");
    if (!items.IsValid()) items = root.EnsureDescendantExists(L"items");  // a new workspace has none
    const WXmlNode item = items.CreateChild(L"itemData");
    item.Attribute(L"@guid").SetString(WCmnUI_Guid::NewGuid());
    return item;
}

const WCmnUI_Guid& WCmnUI_UIItemFactory::AddProperties(
    IDataContext* context, std::unique_ptr<WCmnUI_GlobalItemProperties> properties) {
    _ICmnUI_GlobalItemPropMgr& items = *context->GetGIPMgr();
    // Copies the GUID first, since after `release` the manager owns the object and may already
    // have deleted it.
    const WCmnUI_Guid guid = properties->GetGuid();
    items.AddItemProperties(guid, properties.release());
    // Looks up which properties the item has now. If the item already had properties, `AddItemProperties` may
    // have kept those and deleted the new ones.
    return items.GetItemProperties(guid).GetGuid();
}

// Creates two things with a GUID each: an item in the user's document and a toolbar that the item
// opens. The result is the GUID of the item; the item refers to the bar through SetFlyoutBarRef.
const WCmnUI_Guid& WCmnUI_UIItemFactory::CreateUserFlyoutBar() {
    WCmnUI_BarDataMgr* const bars = frameworkManager->GetBarDataMgr();
    if (!bars) throw Str(L"Toolbars cannot be created while the program exits.");
    const WXmlNode item = AppendUserItem();
    const WCmnUI_Guid guid = item.Attribute(L"@guid").GetString();
    const WCmnUI_Guid barGuid = WCmnUI_Guid::NewGuid();
    if (!bars->CreateBar(barGuid, RootContext(), bars->Toolbar, bars->GetNewBarName(), WXmlNode())) {
        item.Prune();  // without the bar, the item would open nothing
        throw Str(L"Failed to create new bar.");
    }
    if (WCmnUI_ToolBarData* bar = bars->FindBarData(barGuid, RootContext())) {
        bar->SetState(WCmnUI_ToolBarData::UserBar);
        bar->SetFlyout(true);
    }

    auto properties = std::make_unique<WCmnUI_GlobalItemProperties>(frameworkManager, RootContext(), guid,
                                                                    std::unique_ptr<WXmlCompositeNode>());
    properties->SetType(L"flyout");
    properties->SetFlyoutBarRef(barGuid);
    properties->SetCaptionRef(kBlankItem);
    properties->SetTooltipRef(kBlankItem);
    properties->SetUserCreated();
    properties->SetIcon(Str(L"guid://") + kBlankItem);
    const WCmnUI_Guid& itemGuid = AddProperties(RootContext(), std::move(properties));
    // Fired last, when the item is already registered, so that a handler can look it up. The
    // pointer leads into a local variable; a handler that needs the text longer has to copy it.
    if (auto* events = frameworkManager->GetInterface<_ICmnUI_EventMgr>())
        events->FireEvent(flyoutBarCreated, reinterpret_cast<LPARAM>(guid.GetString()));
    return itemGuid;
}

// Stores the command and its category only in the node of the user's document. The properties get
// the same GUID, the creator for macro buttons and one command id that all items made here share.
const WCmnUI_Guid& WCmnUI_UIItemFactory::CreateDynamicCommandItem(const Str& command, const Str& category) {
    const WXmlNode item = AppendUserItem();
    item.Attribute(L"@dynamicCommand").SetString(command);
    item.Attribute(L"@dynamicCategory").SetString(category);
    return AddProperties(RootContext(),
                         std::make_unique<WCmnUI_GlobalItemProperties>(
                             frameworkManager, RootContext(), item.Attribute(L"@guid").GetString(),
                             GetUIItemCreators().macroButton, kMacroButtonCommand));
}

// The GUID decides about the class of the properties. With an empty GUID, each call makes a
// temporary item under a new one; with a given GUID, a second call in the same context may lead to
// the properties that already exist.
const WCmnUI_Guid& WCmnUI_UIItemFactory::CreateTemporaryCommandItem(IDataContext* context, unsigned commandId,
                                                                    Str guid) {
    const auto& creator = GetUIItemCreators().commandButton;
    std::unique_ptr<WCmnUI_GlobalItemProperties> properties;
    if (guid.IsEmpty())
        properties = std::make_unique<WCmnUI_TemporaryGlobalItemProperties>(
            frameworkManager, context, WCmnUI_Guid::NewGuid(), creator, commandId);
    else
        properties = std::make_unique<WCodeCommandGIP>(frameworkManager, context, guid, creator, commandId);
    return AddProperties(context, std::move(properties));
}

// Makes a new item on each call, even for equal arguments, since the GUID is always new. The item
// is registered in the root context.
const WCmnUI_Guid& WCmnUI_UIItemFactory::CreateTemporaryItem(const UIItemCreator& creator, unsigned commandId,
                                                             const Str& caption, const Str& tip,
                                                             const Str& icon, const Str& newForVersion) {
    auto properties = std::make_unique<WCmnUI_TemporaryGlobalItemProperties>(
        frameworkManager, RootContext(), WCmnUI_Guid::NewGuid(), creator, commandId);
    properties->SetUserCaption(caption);
    properties->SetUserToolTip(tip);
    properties->SetIcon(icon);
    properties->SetCachedText(newForVersion);
    return AddProperties(RootContext(), std::move(properties));
}

const WCmnUI_Guid& WCmnUI_UIItemFactory::CreateHostedItem(const Str& typeName, const Str& qualifier) {
    const WCmnUI_Guid guid = WCmnUI_Guid::NewGuid();
    WXmlCompositeNode item = FindItem(guid);
    if (!item.CreateReadWriteNode()) throw Str(L"Failed to create new item.");
    const WXmlNode node = item.GetReadWriteNode();
    node.Attribute(L"@type").SetString(L"wpfhost");
    // For example, the type name "View" with the qualifier "Parts" is stored as "Parts,View", and
    // without a qualifier as "View".
    node.Attribute(L"@hostedType").SetString(qualifier.IsEmpty() ? typeName : qualifier + L"," + typeName);
    return RootItems().GetItemProperties(guid).GetGuid();
}

// Creates the definition of a button that shows and hides a panel or command bar.
bool WCmnUI_UIItemFactory::CreateToggleItem(const WCmnUI_Guid& guid) try {
    WCmnUI_GlobalItemProperties* shown = nullptr;
    if (!RootItems().FindItemProperties(guid, shown, true) || !shown) return false;
    const Str& type = shown->GetType();
    // The %s is replaced below by the GUID of the target: for a bar X the text is *Toolbar('X').
    // Any other type ends the function before a node is made.
    const wchar_t* check = type == L"dockerData"       ? L"*Docker('%s')"
                           : type == L"commandBarData" ? L"*Toolbar('%s')"
                                                       : nullptr;
    if (!check) return false;

    // Derives the GUID of the button from that of its target: X gives X_ToggleButton. The same
    // target therefore always leads to the same item.
    WXmlCompositeNode item = FindItem(guid.GetString() + Str(L"_ToggleButton"));
    if (!item.CreateReadWriteNode()) return false;
    const WXmlNode node = item.GetReadWriteNode();
    node.Attribute(L"@type").SetString(L"checkButton");
    node.Attribute(L"@userCaption").SetString(shown->GetCaption());
    node.Attribute(L"@noBmpOnMenu").SetBool(true);
    node.Attribute(L"@check").SetString(Str::Format(check, guid.GetString()));
    return true;
} catch (...) {
    TmsPlatform::LogCaught();
    return false;
}

// Removing an item that has no node counts as success, so a repeated call gives true as well. An
// item of another type is left alone and gives false.
bool WCmnUI_UIItemFactory::RemoveHostedItem(const WCmnUI_Guid& guid) try {
    const WXmlNode node = FindItem(guid).GetReadWriteNode();
    if (!node.IsValid()) return true;
    if (node.Attribute(L"@type").GetString() != L"wpfhost") return false;
    // The cast to a reference throws std::bad_cast if the manager lacks this interface. The node
    // is pruned only afterwards, so it is still there when this step fails.
    dynamic_cast<Framework::Internal::IItems&>(RootItems()).RemoveItem(guid);
    node.Prune();
    return true;
} catch (...) {
    TmsPlatform::LogCaught();
    return false;
}

bool WCmnUI_UIItemFactory::RemoveComponentItems(const Str& component) try {
    RootItems().RemoveComponentItems(component);
    return true;
} catch (...) {
    TmsPlatform::LogCaught();
    return false;
}

// Tests the flags first, then tries to reuse an existing item with this command id, and only then
// makes a new button. The result may therefore be shared with other places.
const WCmnUI_Guid& WCmnUI_UIItemFactory::GetPlaceholderItem(IDataContext* context, unsigned commandId,
                                                            unsigned placement, const Str& caption,
                                                            const Str& tip, const Str& icon,
                                                            const Str& newForVersion, unsigned flags) {
    // The id ~0u means that the menu has no command id of its own, and kMadeInCodeCommand takes
    // its place.
    if (flags & Placeholder_Menu)
        return CreateTemporaryItem(GetUIItemCreators().menuButton,
                                   commandId == ~0u ? kMadeInCodeCommand : commandId, caption, tip, icon,
                                   newForVersion);
    if (flags & Placeholder_Separator) return separatorItem;

    _ICmnUI_GlobalItemPropMgr& items = *context->GetGIPMgr();
    Str existingGuid;
    if (items.GetGuidFromCommandID(commandId, existingGuid)) {
        WCmnUI_GlobalItemProperties& item = items.GetItemProperties(existingGuid);
        // An item that is excluded from this placement is passed over, and a new one with the same
        // command id is made below.
        if (!item.IsExcludedFrom(placement)) {
            // Only a temporary item takes over the given texts, and not from a call with an empty
            // caption, which would blank them.
            if (!caption.IsEmpty() && item.IsTemporary()) {
                const UserChangesOff isProgram(frameworkManager);
                item.SetCaption(caption);
                item.NormalizeTipMarkup(tip);
                item.SetIcon(icon);
                item.SetCachedText(newForVersion);
            }
            return item.GetGuid();
        }
    }
    // An empty caption is allowed as long as an item was found above, but a new button needs one.
    if (caption.IsEmpty()) throw Str(L"Empty item in placeholder");
    return CreateTemporaryItem(GetUIItemCreators().commandButton, commandId, caption, tip, icon,
                               newForVersion);
}

// Creating the controls of items

_ICmnUI_UIItem* WCmnUI_UIItemFactory::CreateItemControl(const WCmnUI_Guid& guid, IDataContext* context,
                                                        bool flag, const Str& typeName) {
    constexpr wchar_t location[] = L"WCmnUI_UIItemFactory::CreateItemControl()";
    WCmnUI_GlobalItemProperties& properties = context->GetGIPMgr()->GetItemProperties(guid);
    // An item without a type is built by its own creator function, and `flag` and `typeName` have
    // no effect on it. An item with a type is built by a control factory.
    if (properties.GetType().IsEmpty()) {
        const UIItemCreator creator = properties.GetCreator();
        auto* item = dynamic_cast<_ICmnUI_UIItem*>(creator());
        if (!item)
            ThrowItemException<WCmnUI_ExceptionItemNotAvailable>(
                Str::Format(L"Item %s not available.", guid.GetString()), location);
        item->SetGlobalProperties(properties);
        return item;
    }
    // A given type name replaces the item's own factory, so that one item can be shown by another
    // kind of control. Only this way can the factory be null.
    IControlFactory* factory = typeName.IsEmpty() ? &properties.ControlFactory()
                                                  : WControlTypeRegistrar::GetInstance().GetFactory(
                                                        *frameworkManager, typeName.c_str());
    if (!factory)
        ThrowItemException<WCmnUI_ExceptionItemNotAvailable>(Framework::DescribeUnknownType(typeName),
                                                             location);
    return &factory->CreateControl(properties, flag);
}

ICompositeItemVisualChild* WCmnUI_UIItemFactory::CreateCompositeItemVisualChild(const WCmnUI_Guid& guid,
                                                                                IDataContext* context,
                                                                                const Str& typeName) {
    _ICmnUI_UIItem* const item = CreateItemControl(guid, context, false, typeName);
    auto* const composite = dynamic_cast<ICompositeItemVisualChild*>(item);
    // The caller gets no pointer to a control of another kind, so it has to be freed here. Null
    // means just that; a missing control is reported by an exception.
    if (!composite) delete item;
    return composite;
}

// Items that a program puts into its own MFC dialogs. The windows of these items belong to the application's
// module, so the functions below switch to its module state.

bool WCmnUI_UIItemFactory::CreateItemWindow(const WCmnUI_Guid& guid, CWnd* parent, const CRect& rect,
                                            unsigned id, unsigned b, unsigned c, IDataContext* context,
                                            int border) try {
    const AFX_MAINTAIN_STATE2 state(AfxGetAppModuleState());
    return WCmnUI_UIStandaloneItemContainer::Create(guid, parent, rect, id, b, c,
                                                    context ? context : frameworkManager->GetDataContext(),
                                                    border, frameworkManager) != nullptr;
} catch (...) {
    TmsPlatform::LogCaught();
    return false;
}

bool WCmnUI_UIItemFactory::ReplaceDlgItemEx(CWnd* parent, unsigned id, const WCmnUI_Guid& guid, unsigned b,
                                            unsigned c, IDataContext* context, int border) {
    CWnd* replaced = parent->GetDlgItem(static_cast<int>(id));
    if (!replaced) return false;
    CRect rect;
    // The rectangle has to be read before the window is destroyed. It is in screen coordinates,
    // while the position of a child window counts from the client area of its parent.
    replaced->GetWindowRect(&rect);
    replaced->DestroyWindow();
    parent->ScreenToClient(&rect);
    return CreateItemWindow(guid, parent, rect, id, b, c, context, border);
}

bool WCmnUI_UIItemFactory::ReplaceDlgItem(CWnd* parent, unsigned id, const WCmnUI_Guid& guid,
                                          IDataContext* context, int border) {
    return ReplaceDlgItemEx(parent, id, guid, 0, 1, context, border);
}

namespace {

// The caller has to switch to the application's module state first. MFC maps window handles to
// CWnd objects per module; under another state GetDlgItem could return a temporary CWnd, and the
// cast would give null. An ordinary control gives null too.
WCmnUI_UIStandaloneItemContainer* FindItemWindow(unsigned id, CWnd* parent) {
    return dynamic_cast<WCmnUI_UIStandaloneItemContainer*>(parent->GetDlgItem(static_cast<int>(id)));
}

}  // namespace

ICmnUI_UIItem* WCmnUI_UIItemFactory::GetDlgUIItem(unsigned id, CWnd* parent) {
    const AFX_MAINTAIN_STATE2 state(AfxGetAppModuleState());
    WCmnUI_UIStandaloneItemContainer* window = FindItemWindow(id, parent);
    return window ? window->GetHostedItem() : nullptr;
}

// Compares the GUIDs, not the control ids: most items have no command id, and a control keeps its own id.
ICmnUI_UIItem* WCmnUI_UIItemFactory::GetDlgUIItemByGuid(const WCmnUI_Guid& guid, CWnd* parent) {
    const AFX_MAINTAIN_STATE2 state(AfxGetAppModuleState());
    // Visits only the direct children, in z-order, and returns the first match if an item is shown
    // twice.
    for (CWnd* child = parent->GetWindow(GW_CHILD); child; child = child->GetNextWindow()) {
        auto* const window = dynamic_cast<WCmnUI_UIStandaloneItemContainer*>(child);
        _ICmnUI_UIItem* const item = window ? window->GetHostedItem() : nullptr;
        if (item && item->GetGUID() == guid) return item;
    }
    return nullptr;
}

void WCmnUI_UIItemFactory::UpdateDlgItems(std::vector<unsigned> ids, CWnd* parent, bool updateContainers,
                                          bool enable, bool skipIdleUpdate) {
    {
        // The inner block ends the switch of the module state before the idle update below.
        const AFX_MAINTAIN_STATE2 state(AfxGetAppModuleState());
        for (const unsigned id : ids) {
            WCmnUI_UIStandaloneItemContainer* window = FindItemWindow(id, parent);
            if (window && updateContainers) window->UpdateItems();
            _ICmnUI_UIItem* item = window ? window->GetHostedItem() : nullptr;
            if (!item) continue;
            item->UpdateItem();
            // With `enable` false the item is not disabled; it keeps the state it has after
            // UpdateItem.
            if (enable) item->EnableItem(1);
        }
    }
    if (skipIdleUpdate) return;
    ITamsoCmn_App* app = TmsComponent::GetAppInterface();
    ICmnUI_FrameWrkMgr* manager = app ? app->GetFrameworkManager() : nullptr;
    if (auto* userInterface = InterfaceOf<IUserInterfaceMgr>(manager)) userInterface->OnIdleUpdate();
}
