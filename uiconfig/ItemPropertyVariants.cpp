// Properties of bars, of containers, and of items that are made at run time.

#include <algorithm>

#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "items/Exception.h"
#include "platform/utils/exceptions.h"
#include "uiconfig/CodeCommandGIP.h"
#include "uiconfig/CommandBarGIP.h"
#include "uiconfig/ContainerGIP.h"
#include "uiconfig/UserUIConfig.h"

using Str = TmsStringT<wchar_t>;

namespace {

// The [[noreturn]] mark lets a lookup that returns a reference end with this call, without a
// return statement for the failed case.
[[noreturn]] void ThrowNotFound(const WCmnUI_Guid& guid, const wchar_t* location) {
    ThrowItemException<WCmnUI_ExceptionItemNotInBaseline>(
        Str::Format(L"Item %s not present in the app UIConfig or the user UIConfig file.", guid.GetString()),
        location);
}

}  // namespace

// Builds the document on first use, so an item that nobody reads or writes costs no XML.
WXmlDoc& WCmnUI_TemporaryGlobalItemProperties::GetOwnDocument() {
    if (!document.IsLoaded()) LoadDocument();
    return document;
}

void WCmnUI_TemporaryGlobalItemProperties::LoadDocument() {
    // Takes and clears isBlank in one step. A second call returns here, because a new document
    // would lose the attributes written to the first one.
    if (!std::exchange(isBlank, false)) return;
    document = document.CreateNode(L"uiConfig").GetOwnerDocument();
    document.GetRootNode().EnsureDescendantExists(L"items/itemData").Attribute(L"@guid").SetString(GetGuid());
}

bool WCodeCommandGIP::HasUserLayer() const { return GetFrameworkManager()->GetFrameWorkMgrPriv(); }

// Without a user layer there is no user document to ask for, so the application's document stands
// in for it.
WXmlDoc& WCodeCommandGIP::GetUserDocument() {
    return HasUserLayer() ? WCmnUI_GlobalItemProperties::GetUserDocument() : GetAppDocument();
}

// True only while isBlank is set and the user's document has no itemData element with this GUID.
// The search runs once, and its result is kept until ResetCache. HasUserLayer is tested first
// because the calls behind it dereference the pointer that it checks.
bool WCodeCommandGIP::HasNoAttributes() const {
    if (!isBlank) return false;
    if (!isInUserDocument)
        isInUserDocument = HasUserLayer() && GetFrameworkManager()
                                                 ->GetFrameWorkMgrPriv()
                                                 ->GetUserUIConfig()
                                                 .GetDoc()
                                                 .GetRootNode()
                                                 .DoesNodeExist(WXPath::Format(L"items/itemData[@guid='%s']",
                                                                               GetGuid().GetString()));
    return !*isInUserDocument;
}

void WCodeCommandGIP::ResetCache() {
    isInUserDocument.reset();
    WCmnUI_GlobalItemProperties::ResetCache();
}

void WCodeCommandGIP::WriteAttribute(const wchar_t* name, const Str& value) {
    // As the elements are string views, the search below compares the text of the names, not their
    // addresses.
    constexpr std::wstring_view users[] = {L"@userCaption", L"@userToolTip", L"@icon"};
    // A change goes to the base class only if there is a user layer, recording is on and the
    // attribute is one of the three above. So "@icon" takes this path while recording is on, but
    // "@type" is set on the read-only node in either case.
    if (HasUserLayer() && GetFrameworkManager()->IsRecordUserChangesOn() &&
        std::ranges::find(users, name) != std::end(users))
        WCmnUI_GlobalItemProperties::WriteAttribute(name, value);
    else
        Node().GetReadOnlyNode().Attribute(name).SetString(value);
}

void WCmnUI_TempXmlGlobalItemProperties::LoadDocument() {
    document = document.CreateNode(L"uiConfig").GetOwnerDocument();
    itemNode.Attribute(L"@guid").SetString(GetGuid());
    // The grafted element keeps its own name, which need not be itemData.
    document.GetRootNode().CreateChild(L"items").Graft(itemNode);
}

void WContainerGIP::LoadDocument() {
    // The base class must run first, since it creates the document that is searched below. The
    // element's name then becomes the type: an element "toolbar" gets type="toolbar", even if it
    // had another type before.
    WCmnUI_TempXmlGlobalItemProperties::LoadDocument();
    const WXmlNode element = document.GetRootNode().GetNode(L"./items/*");
    element.Attribute(L"@type").SetString(element.GetName());
}

WXmlCompositeNode& WContainerGIP::FindCompositeNodeInUIConfigFiles() {
    // The path has a wildcard because the name of the element differs from container to container.
    if (WXmlCompositeNode* const found = TryNode(L"items/*")) return *found;
    ThrowNotFound(GetGuid(), L"WCmnUI_GlobalItemProperties::FindCompositeNodeInUIConfigFiles()");
}

WCommandBarGIP::WCommandBarGIP(_ICmnUI_FrameWrkMgr* frameworkManager, IDataContext* context,
                               const WCmnUI_Guid& barGuid, const Str& elementName,
                               std::unique_ptr<WXmlCompositeNode> node)
    : WCmnUI_GlobalItemProperties(frameworkManager, context, barGuid, std::unique_ptr<WXmlCompositeNode>()),
      elementName(elementName) {
    // The node is set here and not passed to the base class, because elementName is not yet
    // initialized while the base constructor runs, and overrides of this class are not yet
    // reachable.
    SetNode(std::move(node));
}

// If the bar has no attribute "type", its type is the name of its element, such as "toolbar".
const Str& WCommandBarGIP::GetType() {
    const Str& type = WCmnUI_GlobalItemProperties::GetType();
    return type.IsEmpty() ? elementName : type;
}

WXmlCompositeNode& WCommandBarGIP::FindCompositeNodeInUIConfigFiles() {
    // For the element name "toolbar", this finds the toolbar child of the commandBarData element
    // with the bar's GUID, not that element itself.
    WXmlCompositeNode* const found = TryNode(
        WXPath::Format(L"commandBars/commandBarData[@guid='%s']/%s", GetGuid().GetString(), elementName));
    if (!found) ThrowNotFound(GetGuid(), L"WCommandBarGIP::FindCompositeNodeInUIConfigFiles()");
    found->CreateReadWriteNode(true, false);
    return *found;
}

void WCommandBarGIP::ResetCache() {
    WCmnUI_GlobalItemProperties::ResetCache();
    // Has to follow the reset of the base class, so that the type is set on top of the fresh
    // state.
    TmsPlatform::Guarded([this] { SetType(elementName); });  // fails if the bar was removed
}
