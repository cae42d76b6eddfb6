#include "frames/Element.h"

#include "binding/IDataContext.h"
#include "binding/ReadBind.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/IFrameWrkMgr.h"
#include "frames/Container.h"
#include "frames/MFCPopupWidgetVisual.h"
#include "frames/Popup.h"
#include "frames/SDIFrameDS.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/Visual.h"
#include "items/Exception.h"
#include "items/IItemBundle.h"
#include "items/IUIItem.h"
#include "platform/mfc/handling.h"
#include "platform/resources.h"
#include "platform/tmsctl/application.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/GlobalItemProperties.h"
#include "uiconfig/UserUIConfig.h"

namespace {

using Str = TmsStringT<wchar_t>;

}  // namespace

IElement::IElement(IParent* parent, const WXmlNode& node, IDataContext* context)
    : parent(parent), node(node), dataContext(context) {}

IElement::~IElement() {
    for (Busy* each = Busy::innermost; each; each = each->outer)
        if (each->element == this) each->element = nullptr;
    if (tracked)
        if (WUserInterfaceMgr* manager = GetUIManager()) manager->UnregisterFrame(this);
}

ICmnUI_FrameWrkMgr* IElement::GetFrameworkManager() const {
    return parent ? parent->GetFrameWrkMgr() : nullptr;
}

_ICmnUI_FrameWrkMgr* IElement::GetInternalFrameworkManager() const {
    return InternalMgrOf(GetFrameworkManager());
}

WUserInterfaceMgr* IElement::GetUIManager() const { return UIMgrOf(GetFrameworkManager()); }

bool IElement::IsSDIMode() const {
    const WUserInterfaceMgr* const manager = GetUIManager();
    return manager && manager->IsSDIMode();
}

void IElement::Register() {
    tracked = IsTracked();
    key = GetQualifiedId();
    if (WUserInterfaceMgr* manager = tracked ? GetUIManager() : nullptr) manager->RegisterFrame(this);
}

void IElement::SetId(const Str& newId) {
    WUserInterfaceMgr* manager = tracked ? GetUIManager() : nullptr;
    if (manager && !id.IsEmpty()) manager->UnregisterFrame(this);
    id = newId;
    if (manager && !id.IsEmpty()) manager->RegisterFrame(this);
}

bool IElement::IsIn(const IElement* around) const {
    const IElement* element = this;
    while (element && element != around) element = element->parent ? element->parent->GetElement() : nullptr;
    return element;
}

bool IElement::IsBusy() const {
    for (const Busy* each = Busy::innermost; each; each = each->outer)
        if (each->element && each->element->IsIn(this)) return true;
    return false;
}

bool IElement::IsUpdating() {
    for (const Busy* each = Busy::innermost; each; each = each->outer)
        if (each->work == Busy::Updating && each->element && IsIn(each->element) &&
            each->element->GetFrame() == GetFrame())
            return true;
    return false;
}

bool IElement::IsClosing() const {
    for (const Busy* each = Busy::innermost; each; each = each->outer)
        if (each->work == Busy::Closing && each->element && IsIn(each->element)) return true;
    return false;
}

bool IElement::IsAtWork(bool ignoresCurrentMessage) const {
    if (IsBusy()) return true;
    const HWND window = visual ? visual->GetNativeHandle().GetWindow() : nullptr;
    // Closing has to wait for a pop-up whose code is running, if the pop-up would be destroyed with this
    // window.
    for (const Busy* each = Busy::innermost; each; each = each->outer) {
        IVisual* const busy = each->element ? each->element->visual : nullptr;
        const bool isPopup = dynamic_cast<IPopup*>(busy) || dynamic_cast<WMFCPopupWidgetVisual*>(busy);
        if (isPopup && AfxIsDestroyedWith(busy->GetNativeHandle().GetWindow(), window)) return true;
    }
    return window && AfxHandling::IsRunning(window, ignoresCurrentMessage);
}

// MarkShown and MarkHidden catch exceptions of listeners. Otherwise the element and its siblings might not be
// shown or hidden.
bool IElement::MarkShown() {
    if (IsClosing()) return false;
    shown = true;
    // Requests an idle pass, which updates the items. Without this request there may be no idle pass, for
    // instance if a timer opens a menu.
    TmsCtl::UIUpdate::MarkPending();
    const Busy telling(this);
    if (WUserInterfaceMgr* manager = tracked ? GetUIManager() : nullptr)
        Guarded([&] { manager->OnElementShown(this, key); });
    if (parent) parent->OnChildShown(this, true);
    return true;
}

void IElement::MarkHidden() {
    if (!std::exchange(shown, false)) return;  // the listeners below may call this function again
    const Busy telling(this);
    if (WUserInterfaceMgr* manager = tracked ? GetUIManager() : nullptr)
        Guarded([&] { manager->OnElementHidden(this, key); });
    if (parent) parent->OnChildShown(this, false);
}

void IElement::RequestClose() {
    if (!std::exchange(closeRequested, true)) TmsCtl::UIUpdate::MarkPending();
}

void IElement::RequestHide() {
    if (!std::exchange(hideRequested, true)) TmsCtl::UIUpdate::MarkPending();
}

bool IElement::ConsumeRequests() {
    if (!HasRequests() || IsAtWork()) return true;
    const bool closes = std::exchange(closeRequested, false);
    hideRequested = false;
    Hide();
    return !closes;
}

void IElement::Focus() {
    if (visual) visual->Focus();
}

bool IElement::IsVisualFit(bool mustBeVisible, bool mustHaveVisual) const {
    if (!mustBeVisible && !mustHaveVisual) return true;
    auto* bundle = dynamic_cast<_ICmnUI_ItemBundle*>(visual);
    if (!bundle) return false;
    if (!mustBeVisible) return true;
    _ICmnUI_UIItem* item = bundle->GetItem(1, false);
    return item && item->IsItemVisible();
}

IElement* IElement::FindElement(const Str& wanted, bool mustBeVisible, bool mustHaveVisual) {
    return EqualsNoCase(id, wanted) && IsVisualFit(mustBeVisible, mustHaveVisual) ? this : nullptr;
}

void IElement::ForAll(void (IElement::*function)()) {
    Walk([&](IElement* element) {
        (element->*function)();
        return true;
    });
}

IElement* IElement::GetFrame() {
    IElement* above = parent ? parent->GetElement() : nullptr;
    return above ? above->GetFrame() : nullptr;
}

Str IElement::GetFrameSourceText() {
    auto* frame = dynamic_cast<IParent*>(GetFrame());
    const SDIFrameDS* source = frame ? FindSDIFrameDS(frame->GetDataContext()) : nullptr;
    return source ? source->GetFrameId() : Str();
}

Str IElement::GetCaption() {
    if (!caption) LoadCaption();
    return *caption;
}

void IElement::LoadCaption() {
    caption = Str();
    IDataContext* context = ResolveDataContext();
    if (const Str text = Attribute(L"@caption").GetString(); !text.IsEmpty()) {
        const Framework::DocumentPlace place(node, L"caption");
        caption = Framework::ReadBoundValue<Str>(context, text);
    }
    if (!caption->IsEmpty()) return;
    Str reference = Attribute(L"@guid").GetString(id);  // not the view's id, which is new each time
    if (const Str text = Attribute(L"@captionRef").GetString(); !text.IsEmpty())
        if (const WCmnUI_Guid bound = Framework::ReadBoundValue<WCmnUI_Guid>(context, text); !bound.IsEmpty())
            reference = bound.GetString();
    if (!reference.IsEmpty()) caption = Framework::Resources::GetCaption(reference);
}

IDataContext* IElement::ResolveDataContext() {
    if (dataContext || !parent) return dataContext;
    const Str text = Attribute(L"@dataContext").GetString();
    if (text.IsEmpty()) {
        IDataContext* context = parent->GetDataContext();
        if (UsesItemDataContext() && context)
            dataContext = WCmnUI_GlobalItemProperties::GetDataContext(WCmnUI_Guid(id), context);
        if (!dataContext) dataContext = context;
        return dataContext;
    }
    if (text.GetLength() >= 2 && text.GetAt(0) == L'*' && text.GetAt(1) != L',')
        dataContext = Framework::ReadBoundValue<IDataContext*>(parent->GetDataContext(), text);
    if (!dataContext)
        if (ICmnUI_FrameWrkMgr* manager = GetFrameworkManager()) dataContext = manager->GetDataContext();
    return dataContext;
}

// Also returns true if the element has not been shown yet only because the program hides a container around
// it, for instance until a document is open.
bool IElement::IsShownAtNextStart() {
    if (visual || !userVisible) return visual;
    IElement* above = parent ? parent->GetElement() : nullptr;
    while (above && !above->visual) above = above->parent ? above->parent->GetElement() : nullptr;
    const auto* const container = AsContainer(above);
    return container && !container->ShowsChildren();
}

void IElement::DeleteSavedState() {
    if (WXmlCompositeNode* state = FindStateNode()) state->GetReadWriteNode().Prune();
}

WXmlCompositeNode* IElement::FindStateNode() {
    if (stateNode) return stateNode.get();
    Str state = Attribute(L"@state").GetString();
    if (!state.IsEmpty())
        state = Framework::ReadBoundValue<WCmnUI_Guid>(ResolveDataContext(), state).GetString();
    if (EqualsNoCase(state, L"none")) return nullptr;
    WCmnUI_FrameWorkMgrPriv* priv = PrivOf(GetFrameworkManager());
    if (!priv || !priv->GetUserUIConfig().GetDoc().IsLoaded()) return nullptr;
    const Str type = GetTypeName();
    const WXPath path = WXPath::Format(L"states/state[@name='%s']/%s[@guidRef='%s']", state, type, id);
    const WXPath fallback = WXPath::Format(L"states/state[@name='']/%s[@guidRef='%s']", type, id);
    stateNode = std::make_unique<WXmlCompositeNode>(priv->GetAppUIConfig().GetDoc(),
                                                    priv->GetUserUIConfig().GetDoc(), path, fallback);
    stateNode->CreateReadWriteNode(true, false);
    return stateNode.get();
}

void IElement::SetCachedHidden(bool hidden) {
    auto* bundle = dynamic_cast<_ICmnUI_ItemBundle*>(visual);
    if (_ICmnUI_UIItem* item = bundle ? bundle->GetItem(1, true) : nullptr)
        item->SetForcedHidden(L"cached", hidden, true);
}
