#include "core/DocumentCheck.h"

#include <algorithm>
#include <map>
#include <set>

#include "binding/BindParser.h"
#include "binding/IDataContext.h"
#include "binding/PropertyAccessors.h"
#include "commandbars/BarDataMgr.h"
#include "commandbars/IShortCutKeyMgr.h"
#include "commandbars/KeySequence.h"
#include "core/ControlTypeRegistrar.h"
#include "core/DocumentLog.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "core/PrefObject.h"
#include "core/ValueCheck.h"
#include "frames/LayoutAttributes.h"
#include "items/ControlFactory.h"
#include "platform/bindery/missing-source.h"
#include "platform/resources/lists.h"
#include "platform/utils/text.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/IGlobalItemPropMgr.h"
#include "uiconfig/UserUIConfig.h"

namespace Framework {
namespace {

using Str = TmsStringT<wchar_t>;

constexpr wchar_t ofItems[] =
    L"guid type captionRef tooltipRef icon length# flyoutBarRef prefillBarGuid dynamicCommand "
    L"dynamicCategory "
    L"newForVersion component dataContext hostedType noBmpOnMenu? userCreated? userCaption userToolTip "
    L"userLongPrompt usingAutoBuddy skipCustomizationList? placeholderCommandID notOnToolbars? notOnMenus? "
    L"notOnStatusBar? notOnDockers? notOnPalettes? notWhenInPlace?";

constexpr DocumentElement elements[] = {
    {L"uiConfig",
     L"applicationInfo items containers views dockers dialogs commandBars shortcutKeyTables "
     L"modifierKeyTables "
     L"frame states userData Addons",
     L""},
    {L"applicationInfo", L"", L"name framework version localizedLang userConfiguration?"},
    {L"items", L"itemData controlResources whatsNew", L""},
    {L"containers", L"container", L""},
    {L"views", L"viewTemplate", L""},
    {L"dockers", L"dockerData", L""},
    {L"dialogs", L"dialog", L""},
    {L"commandBars", L"commandBarData", L""},
    {L"commandBarData", L"container toolbar menubar menu touchbar",
     L"guid type nonLocalizableName userCaption captionRef userCreated? flyout? unlisted? visible? enabled "
     L"readOnly? noFloating? noMoving? noCaption? noHiding? noVertDocking? noHorzDocking? forceTooltipsOn? "
     L"newForVersion framePanelsGuid synchAttributesWith component"},
    {L"shortcutKeyTables", L"table", L"customized?"},
    {L"modifierKeyTables", L"table", L"customized?"},
    {L"table", L"keySequence",
     L"tableID captionRef component noUnmodifiedKeys? ignoreMainTable? allowCommandConflicts?"},
    {L"keySequence", L"key", L"itemRef guid"},
    {L"key", L"", L"ctrl? alt? shift? cmd?"},
    {L"frame", L"templates container toolbar menu touchbar", LayoutAttributes::ofFrames},
    {L"dialog", L"container toolbar menu touchbar", LayoutAttributes::ofFrames},
    {L"templates", L"frame viewHost dockHost", L""},
    {L"item", L"",
     L"guid guidRef excluded? dock itemFace captionRef role skipCustomizationList? doNotCache? "
     L"length# "
     L"Grid.Row Grid.Column Grid.RowSpan Grid.ColumnSpan dockHost.size"},
};

std::set<Str> Split(const wchar_t* words) {
    const auto parts = TmsUtils::String::Split(words, L" ");
    return {parts.begin(), parts.end()};
}

const DocumentElement* FindElement(const Str& name) {
    const auto found =
        std::ranges::find_if(elements, [&](const DocumentElement& each) { return name == each.name; });
    return found == std::end(elements) ? nullptr : found;
}

// Whether two names differ by one letter too many, too few or wrong, or by two letters in the wrong order.
bool IsMisspelt(Str::View written, Str::View meant) {
    while (!written.empty() && !meant.empty() && written.front() == meant.front())
        written.remove_prefix(1), meant.remove_prefix(1);
    while (!written.empty() && !meant.empty() && written.back() == meant.back())
        written.remove_suffix(1), meant.remove_suffix(1);
    if (written.size() == 2 && meant.size() == 2) return written[0] == meant[1] && written[1] == meant[0];
    return written.size() <= 1 && meant.size() <= 1;
}

bool IsBarName(const Str& name) {
    return name == L"toolbar" || name == L"menubar" || name == L"menu" || name == L"touchbar";
}

// Hosts have no size attributes: their size depends on their content and the user.
bool IsHost(const Str& layout) { return layout == L"viewHost" || layout == L"dockHost"; }

class Checker {
public:
    explicit Checker(_ICmnUI_FrameWrkMgr& manager)
        : manager(manager), root(manager.GetFrameWorkMgrPriv()->GetAppUIConfig().GetDoc().GetRootNode()) {
        for (const WXmlNode& bar : root.GetNodes(L"commandBars/commandBarData"))
            bars.try_emplace(bar.Attribute(L"@guid").GetString(), bar);
        // An attribute that a "visitAttribute" names is allowed in all items, even if no control defines it.
        for (const WXmlNode& visitor : root.GetNodes(L"items/itemData/@visitAttribute"))
            visited.insert(visitor.GetValue());
        for (const WXmlNode& view : root.GetNodes(L".//viewTemplate/@category"))
            viewCategories.insert(L"view+" + view.GetValue());
        for (const WXmlNode& accepted : root.GetNodes(L".//dockHost/@categories"))
            for (const Str& each : TmsUtils::String::Split(accepted.GetValue(), L",", true, true))
                viewCategories.insert(each.BeginsWith(L"host+") ? each.Mid(5) : each);
    }

    // Logs definitions that are ignored. Other faults often follow from these.
    void CheckDefinitions() {
        for (const WXmlNode& section : root.GetNodes(L"*"))
            if (CheckIsAllowed(root, section))
                for (const WXmlNode& definition : section.GetNodes(L"*")) CheckIsAllowed(section, definition);
        CheckGuids();
    }

    void CheckAll() {
        Check(root);
        for (const auto& [guid, bar] : bars) CheckMenu(bar);
    }

private:
    // Attribute names, each with a mark for the kind of value: '?' for true or false, '#' for a number, 0 for
    // no mark.
    using Attributes = std::map<Str, wchar_t>;

    // Null: no control has this type.
    IControlFactory* FindFactory(const Str& type) const {
        return WControlTypeRegistrar::GetInstance().GetFactory(manager, type);
    }

    bool IsInLayouts(const Str& name) const { return !WhyNotInLayouts(manager, name); }

    Attributes FindAttributes(const wchar_t* named, IControlFactory* control) const {
        Attributes attributes;
        if (control)
            control->SystemConstBinds().ForEachOwn(
                [&](const Str& name, IBaseBind*) { attributes[name] = 0; });
        for (const Str& word : Split(named)) {
            const wchar_t last = word.AsView().back();
            const bool hasKind = last == L'?' || last == L'#';
            attributes.try_emplace(hasKind ? word.Left(word.GetLength() - 1) : word, hasKind ? last : 0);
        }
        return attributes;
    }

    void Check(const WXmlNode& element) {
        const Str name = element.GetName();
        const DocumentElement* const known = FindElement(name);
        if (name == L"itemData") return CheckItem(element);
        if (name == L"controlResources") {
            for (const WXmlNode& defaults : element.GetNodes(L"*"))
                if (IControlFactory* const control = FindFactory(defaults.GetName()))
                    CheckAttributes(defaults, L"", control);
                else
                    LogDocumentFault(name, L"there is no control \"" + defaults.GetName() +
                                               L"\"; docs/elements.md lists them all");
            return;
        }
        const bool isLayout = !known && IsInLayouts(name);
        // Skips elements whose attributes are not known here, such as the saved states of windows.
        if (!known && !isLayout) return;
        const Str ownAttributes =
            !isLayout      ? Str(known->attributes)
            : IsHost(name) ? Str(LayoutAttributes::ofContainers)
                           : Str(LayoutAttributes::ofContainers) + L" " + LayoutAttributes::ofSizes;
        CheckAttributes(element, ownAttributes.c_str(), isLayout ? FindFactory(name) : nullptr);
        if (name == L"item") return CheckPlacedItem(element);
        if (name == L"keySequence") CheckShortcut(element);
        if (name == L"commandBarData") CheckBarType(element);
        if (element.Attribute(L"@saveLayout").GetBool() && element.Attribute(L"@guid").GetString().IsEmpty())
            LogDocumentFault(DescribeElement(element), L"\"saveLayout\" has no effect without a \"guid\"");
        if (name == L"table" && element.GetParent().GetName() == L"shortcutKeyTables") CheckTable(element);
        for (const WXmlNode& child : element.GetNodes(L"*"))
            if (CheckIsAllowed(element, child)) Check(child);
    }

    // Whether `child` is allowed in `element`. Logs the reason if not.
    bool CheckIsAllowed(const WXmlNode& element, const WXmlNode& child) const {
        const Str reason = FindObstacle(element, child);
        if (!reason.IsEmpty()) LogLeftOut(child, reason);
        return reason.IsEmpty();
    }
    Str FindObstacle(const WXmlNode& element, const WXmlNode& child) const {
        const Str parent = element.GetName(), name = child.GetName();
        if (const DocumentElement* const known = FindElement(parent)) {
            const std::vector<Str> all = TmsUtils::String::Split(known->children, L" ");
            return std::ranges::find(all, name) != all.end() ? Str() : L"expected " + JoinNames(all);
        }
        if (!IsInLayouts(parent)) return {};
        if (parent == L"toolbar" && name == L"menu")
            return L"to open a menu, place an item whose \"flyoutBarRef\" names it";
        if (IsBarName(parent)) return name == L"item" || name == L"modeData" ? L"" : L"expected item";
        if (const wchar_t* const reason = WhyNotInLayouts(manager, name)) return reason;
        if (parent == L"dockHost" && (name == L"viewTemplate" || name == L"dockerData"))
            return L"place views and panels in a viewHost";
        return LeadsNowhere(child) ? L"there is no " + name + L" with this GUID" : Str();
    }

    // `named` lists known attributes in the form of `DocumentElement::attributes`. `control` may define
    // further ones, or be null.
    void CheckAttributes(const WXmlNode& element, const wchar_t* named, IControlFactory* control) const {
        const Attributes known = FindAttributes(named, control);
        if (const WXmlNode text = element.GetNode(L"self::*[not(self::key)]/text()[normalize-space()]");
            text.IsValid())
            LogDocumentFault(DescribeElement(element),
                             L"text between the tags is ignored: " + text.GetValue().Trim());
        for (const WXmlNode& attribute : element.GetNodes(L"@*")) {
            const Str name = attribute.GetName(), text = attribute.GetValue();
            const auto log = [&](const Str& what) {
                LogDocumentFault(DescribeAttribute(element, name), what);
            };
            const auto found = known.find(name);
            if (found == known.end()) {
                if (!visited.contains(name) && !name.Contains(L":") && name != L"addOn")
                    log(L"unknown attribute; " + Suggest(element, name, known));
                continue;
            }
            const wchar_t* const holder = name.BeginsWith(L"Grid.")       ? L"gridContainer"
                                          : name.BeginsWith(L"dockHost.") ? L"dockHost"
                                                                          : nullptr;
            const Str around = element.GetParent().GetName();
            if (holder && around != holder && IsInLayouts(around))
                log(Str(L"ignored, because the element is not directly in a ") + holder);
            if (text.BeginsWith(L"Bind(") || text.BeginsWith(L"Xpr("))
                log(L"used as plain text, because the * at the beginning is missing: " + text);
            if (name == L"guidRef" && text.IsEmpty() && element.GetName() != L"item") log(L"is empty");
            if (name == L"guidRef" && text.BeginsWith(L"*") && !text.EndsWith(L")"))
                log(L"the ) at the end is missing: " + text);
            if (text.IsEmpty() || text.BeginsWith(L"*")) continue;
            CheckValue(element, name, found->second, control);
            if (const wchar_t* const missing = FindMissing(element, name, text))
                log(Str(L"there is no ") + missing + L" \"" + text + L"\"");
        }
    }

    // If the attribute refers to something that does not exist, returns what kind of thing is missing, such
    // as L"dialog". Otherwise returns null.
    const wchar_t* FindMissing(const WXmlNode& element, const Str& attribute, const Str& text) const {
        if (attribute == L"captionRef" || (attribute == L"tooltipRef" && !EqualsNoCase(text, kNoTooltip)))
            return TmsResources::FindText(text) ? nullptr : L"text";
        if (attribute == L"category" && element.GetName() == L"viewHost")
            return viewCategories.contains(text) ? nullptr : L"view or dockHost for the category";
        if (attribute == L"initialFocus" || attribute == L"defaultPushButton" ||
            attribute == L"dropDownRef" || attribute == L"dropDown" || attribute == L"preferredItem" ||
            attribute == L"focusItem") {
            WCmnUI_GlobalItemProperties* found = nullptr;
            return manager.GetDataContext()->GetGIPMgr()->FindItemProperties(text, found, true) || found ||
                           root.DoesNodeExist(WXPath::Format(L".//*[@guid='%s']", text))
                       ? nullptr
                       : L"item";
        }
        if (attribute == L"flyoutBarRef" || attribute == L"menuFlyoutBarRef" ||
            attribute == L"pressAndHoldTouchBarRef" || attribute == L"prefillBarGuid" ||
            attribute == L"contextMenu")
            return IsBar(text) ? nullptr : L"toolbar or menu";
        if (attribute == L"popupRef" || attribute == L"dropDownTemplate")
            return root.DoesNodeExist(WXPath::Format(L"dialogs/dialog[@guid='%s']", text)) ? nullptr
                                                                                           : L"dialog";
        if (attribute != L"shortCutsTable") return nullptr;
        auto* const shortcuts = InterfaceOf<_ICmnUI_ShortCutKeyMgr>(&manager);
        return shortcuts && !shortcuts->GetTable(text) ? L"shortcut table" : nullptr;
    }

    static Str Suggest(const WXmlNode& element, const Str& written, const Attributes& known) {
        const auto meant = std::ranges::find_if(known, [&](const auto& each) {
            return EqualsNoCase(written, each.first) || IsMisspelt(written.AsView(), each.first.AsView());
        });
        if (meant != known.end()) return L"did you mean \"" + meant->first + L"\"?";
        return L"see \"" + element.Attribute(L"@type").GetString(element.GetName()) +
               L"\" in docs/elements.md";
    }

    void CheckItem(const WXmlNode& item) const {
        if (item.Attribute(L"@placeholderCommandID").Exists()) return;  // a data source made this item
        const Str type = item.Attribute(L"@type").GetString(), where = DescribeElement(item);
        IControlFactory* const control = type.IsEmpty() ? nullptr : FindFactory(type);
        if (!type.IsEmpty() && !control) return LogDocumentFault(where, DescribeUnknownType(type));
        if (type != L"wpfhost") {  // controls of other modules have attributes that are unknown here
            if (control) CheckAttributes(item, ofItems, control);
            for (const WXmlNode& child : item.GetNodes(L"*")) {
                const Str name = child.GetName();
                const bool isAttribute = FindAttributes(ofItems, control).contains(name);
                LogLeftOut(child, isAttribute ? L"write it as an attribute, " + name + L"=\"*Bind(...)\""
                                              : Str(L"itemData only has attributes"));
            }
        }
        if (type.BeginsWith(L"comboBoxEx") && item.Attribute(L"@currentSelection").Exists())
            LogDocumentFault(DescribeAttribute(item, L"currentSelection"),
                             L"only used by lists; the selected row of a combo box is \"currentItem\"");
        CheckBindings(item, control);
        const Str icon = item.Attribute(L"@icon").GetString();
        if (icon.IsEmpty() || icon.BeginsWith(L"*") || item.Attribute(L"@imageList").Exists()) return;
        if (Resources::GetIcon(icon).IsEmpty() && !Resources::GetPicture(icon, 16))
            LogDocumentFault(DescribeAttribute(item, L"icon"), L"there is no icon \"" + icon + L"\"");
        else if (!icon.BeginsWith(L"guid://") && type != L"statusText")  // statusText adds the prefix
            LogDocumentFault(DescribeAttribute(item, L"icon"), DescribeUnfit(L"guid://" + icon, icon));
    }

    // Checks the bindings of an item now. Otherwise their faults would only be logged when a menu, panel or
    // dialog with this item opens.
    void CheckBindings(const WXmlNode& item, IControlFactory* control) const {
        if (item.Attribute(L"@dataContext").Exists()) return;
        constexpr Str::View start = L"*Bind(";
        IDataContext* const context = manager.GetDataContext();
        for (const WXmlNode& attribute : item.GetNodes(L"@*[starts-with(., '*Bind(')]")) {
            const Str name = attribute.GetName(), text = attribute.GetValue();
            BindParseContext parse{.dataContext = context, .frameworkManager = &manager};
            const wchar_t* cursor = text.c_str() + start.size();
            Str sourceName, path;
            BindTypeEnum bindType = OneWay;
            UpdateTypeEnum updateType = Timer;
            if (!ParseBindArguments(parse, cursor, sourceName, path, bindType, updateType)) continue;
            IDataSource* const source = context->HasDataSource(sourceName.c_str());
            if (!source) continue;
            const DocumentPlace place(item, name);
            IBaseBind* const bind = control ? control->SystemConstBinds().Find(name.c_str()) : nullptr;
            if (bind && !dynamic_cast<IEventBind*>(bind))
                CheckProperty(*source, path, bindType, *bind);
            else if ((name.BeginsWith(L"on") || visited.contains(name)) &&
                     !source->GetDelegatesType({path, GetPathName(path)}))
                LogUnfitMember(*source, path, L"method", TypeOf<void()>());
        }
    }

    bool LeadsNowhere(const WXmlNode& element) const {
        const Str guid = element.Attribute(L"@guidRef").GetString(), name = element.GetName();
        if (guid.IsEmpty() || guid.BeginsWith(L"*") || name == L"item") return false;
        if (IsBarName(name)) return !IsBar(guid);
        return (name == L"container" || name == L"dockerData") &&
               !root.DoesNodeExist(WXPath::Format(
                   L"containers/container[@guid='%s']|dockers/dockerData[@guid='%s']", guid, guid));
    }

    // True also if `guid` is empty or a binding.
    bool IsBar(const Str& guid) const {
        return guid.IsEmpty() || guid.BeginsWith(L"*") || bars.contains(guid) ||
               manager.GetBarDataMgr()->FindBarData(WCmnUI_Guid(guid), manager.GetDataContext());
    }

    void CheckPlacedItem(const WXmlNode& placed) const {
        const Str guid = placed.Attribute(L"@guidRef").GetString();
        WCmnUI_GlobalItemProperties* found = nullptr;
        if (guid.BeginsWith(L"*") ||
            (!guid.IsEmpty() && manager.GetDataContext()->GetGIPMgr()->FindItemProperties(guid, found, true)))
            return;
        LogInvalidPlacedItem(placed, found);
    }

    static void CheckBarType(const WXmlNode& bar) {
        const Str type = bar.Attribute(L"@type").GetString(), own = bar.GetNode(L"*").GetName();
        if (!type.IsEmpty() && IsBarName(own) && type != own)
            LogDocumentFault(DescribeAttribute(bar, L"type"),
                             DescribeUnfit(own + L", the name of the element in it", type));
    }

    void CheckShortcut(const WXmlNode& sequence) const {
        const Str item = sequence.Attribute(L"@itemRef").GetString();
        if (item.IsEmpty()) LogDocumentFault(DescribeElement(sequence), L"\"itemRef\" is missing");
        WCmnUI_GlobalItemProperties* found = nullptr;
        if (!item.IsEmpty() &&
            !manager.GetDataContext()->GetGIPMgr()->FindItemProperties(item, found, true) && !found)
            LogDocumentFault(DescribeElement(sequence), kNoItem);
        for (const WXmlNode& key : sequence.GetNodes(L"key"))
            if (const Str name = key.GetValue(); !IsKeyName(name))
                LogDocumentFault(
                    DescribeElement(key),
                    DescribeUnfit(L"a character or a name like VK_F5 (Ctrl is the attribute ctrl=\"true\")",
                                  name));
    }

    void CheckTable(const WXmlNode& table) const {
        std::map<Str, Str> items;  // GUIDs of items, by their shortcuts
        if (table.Attribute(L"@allowCommandConflicts").GetBool()) return;
        for (const WXmlNode& sequence : table.GetNodes(L"keySequence")) {
            Str keys;
            for (const WXmlNode& key : sequence.GetNodes(L"key")) {
                for (const wchar_t* const held : {L"ctrl", L"alt", L"shift", L"cmd"})
                    if (key.Attribute((Str(L"@") + held).c_str()).GetBool()) keys += Str(held) + L"+";
                keys += key.GetValue().MakeUpper() + L" ";
            }
            const Str item = sequence.Attribute(L"@itemRef").GetString();
            const auto [other, isNew] = items.try_emplace(keys, item);
            if (!isNew && !keys.IsEmpty() && other->second != item)
                LogDocumentFault(
                    DescribeElement(sequence),
                    L"the shortcut " + keys.Trim() + L" already belongs to \"" + other->second + L"\"");
        }
    }

    static bool IsKeyName(const Str& name) {
        if (name.GetLength() < 2 || name == L"VK_QUOTE" || name == L"VK_BACKSLASH") return true;
        for (unsigned virtualKey = 1; virtualKey < 0xFF; ++virtualKey)
            if (KeyRecord key; KeyCodeToName(key, virtualKey, 0, 0, false) && key.name == name) return true;
        return false;
    }

    // Logs elements without a GUID, and GUIDs that occur twice in a section.
    void CheckGuids() const {
        for (const wchar_t* const section :
             {L"items/itemData", L"containers/container", L"views/viewTemplate", L"dockers/dockerData",
              L"dialogs/dialog", L"commandBars/commandBarData"}) {
            std::map<Str, int> counts;
            for (const WXmlNode& element : root.GetNodes(section)) {
                const Str guid = element.Attribute(L"@guid").GetString();
                if (guid.IsEmpty())
                    LogDocumentFault(DescribeElement(element),
                                     L"\"guid\" is missing: " + element.Clone(false).GetXml());
                else if (++counts[guid] == 2)
                    LogDocumentFault(DescribeElement(element),
                                     L"duplicate GUID; only the first element is used");
            }
        }
    }

    // Logs a menu that contains itself, directly or through other menus.
    void CheckMenu(const WXmlNode& menu) const {
        const Str own = menu.Attribute(L"@guid").GetString();
        std::set<Str> seen;
        std::vector<WXmlNode> open = {menu};
        while (!open.empty()) {
            const WXmlNode bar = open.back();
            open.pop_back();
            for (const WXmlNode& placed : bar.GetNodes(L".//item")) {
                const Str item = placed.Attribute(L"@guidRef").GetString();
                const Str opened = root.GetNode(WXPath::Format(L"items/itemData[@guid='%s']", item))
                                       .Attribute(L"@flyoutBarRef")
                                       .GetString();
                if (opened == own && !own.IsEmpty())
                    return LogDocumentFault(DescribeElement(menu),
                                            L"the menu opens itself through its item \"" + item + L"\"");
                const auto next = bars.find(opened);
                if (next != bars.end() && seen.insert(opened).second) open.push_back(next->second);
            }
        }
    }

    _ICmnUI_FrameWrkMgr& manager;
    const WXmlNode root;
    std::map<Str, WXmlNode> bars;  // by their GUID
    std::set<Str> visited;
    std::set<Str> viewCategories = {L"view+document", L"view+docker"};
};

}  // namespace

std::vector<DocumentElement> ListDocumentElements() {
    std::vector<DocumentElement> all(std::begin(elements), std::end(elements));
    all.push_back({L"itemData", L"", ofItems});
    all.push_back({L"every container", L"", LayoutAttributes::ofContainers});
    all.push_back({L"every container but hosts", L"", LayoutAttributes::ofSizes});
    return all;
}

// Logs a warning if the <frame> of the document has changed since the last start, and the user has a saved
// layout. The saved layout hides most of the changes, which would puzzle a developer.
static void CheckArrangement(_ICmnUI_FrameWrkMgr& manager) {
    static CAppPrefObject<Str> latest(L"Development", L"Frame", {});
    WCmnUI_FrameWorkMgrPriv& priv = *manager.GetFrameWorkMgrPriv();
    const Str xml = priv.GetAppUIConfig().GetDoc().GetRootNode().GetNode(L"frame").GetXml(),
              present(std::to_wstring(std::hash<std::wstring_view>()(xml.AsView())).c_str()), former = latest;
    latest = present;
    if (!former.IsEmpty() && former != present &&
        priv.GetUserUIConfig().GetDoc().GetRootNode().DoesNodeExist(L"states/state//layout"))
        LogDocumentFault(
            L"frame",
            L"changed since the last start, but the saved layout of the user hides most changes; "
            L"to see them, set TMS_PROFILE_DIR to a new folder");
}

void CheckDefinitions(_ICmnUI_FrameWrkMgr& manager) {
    Checker(manager).CheckDefinitions();
    CheckArrangement(manager);
}
void CheckApplicationDocument(_ICmnUI_FrameWrkMgr& manager) { Checker(manager).CheckAll(); }

const wchar_t* WhyNotInLayouts(_ICmnUI_FrameWrkMgr& manager, const Str& name) {
    if (name == L"item" || name == L"modeData" || IsBarName(name) || IsHost(name)) return nullptr;
    IControlFactory* const control = WControlTypeRegistrar::GetInstance().GetFactory(manager, name);
    if (!control) return L"unknown element";
    // All containers have this property, also those that a program defines.
    const bool isContainer = control->SystemConstBinds().HasOwn(L"collapseMode");
    return isContainer ? nullptr
                       : L"define controls in <items>, and place them here with <item guidRef=\"...\"/>";
}

void LogInvalidPlacedItem(const WXmlNode& placedItem, const WCmnUI_GlobalItemProperties* found) {
    const Str where = DescribeElement(placedItem), guid = placedItem.Attribute(L"@guidRef").GetString();
    if (guid.IsEmpty())
        LogDocumentFault(where, L"\"guidRef\" is missing");
    else if (!found)
        LogDocumentFault(where, kNoItem);
    else if (const_cast<WCmnUI_GlobalItemProperties*>(found)->GetType().IsEmpty())
        LogDocumentFault(L"itemData " + guid, L"\"type\" is missing");
}

void CheckShownView(ICmnUI_FrameWrkMgr* manager, const Str& viewTemplate, IDataContext* context) {
    WCmnUI_FrameWorkMgrPriv* const priv = PrivOf(manager);
    if (!priv || !context) return;
    const WXmlNode root = priv->GetAppUIConfig().GetDoc().GetRootNode(),
                   view = root.GetNode(WXPath::Format(L"views/viewTemplate[@guid='%s']", viewTemplate));
    constexpr Str::View start = L"DataSource=";
    const auto check = [&](const WXmlNode& element) {
        for (const WXmlNode& attribute :
             element.GetNodes(L"@*[starts-with(., '*') and contains(., 'DataSource=')]")) {
            const Str text = attribute.GetValue();
            for (int at = text.Find(start); at >= 0; at = text.Find(start, at + 1)) {
                const Str::View rest = text.AsView().substr(static_cast<size_t>(at) + start.size());
                const Str name(rest.substr(0, rest.find_first_of(L";)")));
                if (name != L"UserUIConfig" && name != L"AppUIConfig" && !context->GetDataSource(name))
                    LogDocumentFault(DescribeAttribute(element, attribute.GetName()),
                                     TmsBindery::DescribeMissingSource(name));
            }
        }
    };
    for (const WXmlNode& element : view.GetNodes(L"descendant-or-self::*")) check(element);
    for (const WXmlNode& placed : view.GetNodes(L".//item/@guidRef"))
        check(root.GetNode(
            WXPath::Format(L"items/itemData[@guid='%s' and not(@dataContext)]", placed.GetValue())));
}

bool IsUsedByViews(ICmnUI_FrameWrkMgr* manager, const Str& dataSourceName) {
    WCmnUI_FrameWorkMgrPriv* const priv = PrivOf(manager);
    if (!priv) return false;
    const Str used = WXPath::Literal(L"DataSource=" + dataSourceName + L";");
    return priv->GetAppUIConfig().GetDoc().GetRootNode().DoesNodeExist(
        L"views//@*[contains(., " + used +
        L")]|items/itemData[@guid=/uiConfig/views//item/@guidRef]/@*[contains(., " + used + L")]");
}

}  // namespace Framework
