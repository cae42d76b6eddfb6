#include "frames/MainFrame.h"

#include <algorithm>

#include "binding/IDataContext.h"
#include "commandbars/ToolbarContainer.h"
#include "containers/CompositeItemBase.h"
#include "containers/DockHost.h"
#include "containers/TrackerWnd.h"
#include "containers/ViewHost.h"
#include "core/AppEventBroadcaster.h"
#include "core/Application.h"
#include "core/DocumentLog.h"
#include "core/DpiScale.h"
#include "core/FrameWorkMgrPriv.h"
#include "core/FrameWrkMgr.h"
#include "core/PlatformCreators.h"
#include "frames/Docker.h"
#include "frames/FrameVisual.h"
#include "frames/KeptContent.h"
#include "frames/SDIFrameDS.h"
#include "frames/SubFrame.h"
#include "frames/Toolbar.h"
#include "frames/UserInterfaceMgr.h"
#include "frames/ViewHostElement.h"
#include "items/AfterUse.h"
#include "items/Exception.h"
#include "platform/glazier/services.h"
#include "platform/resources.h"
#include "platform/windows/desktop.h"
#include "uiconfig/AppUIConfig.h"
#include "uiconfig/ShippedItems.h"
#include "uiconfig/UserUIConfig.h"
#include "uiconfig/WorkspaceComparison.h"

namespace {

using Str = TmsStringT<wchar_t>;
using Framework::Internal::IDockHost;

constexpr const wchar_t* viewsOfDocuments = L"view+document";
constexpr const wchar_t* dockers = L"view+docker";
constexpr unsigned anyKind = 0xFFFFFFFF;
constexpr const wchar_t* panelsOfDocument = L"frame[@documentPlace]";  // in the saved state

const Glazier::IMetrics& MetricsAt(CPoint point) {
    return Glazier::MetricsForDpi(
        static_cast<int>(GetDpiForMonitor(MonitorFromPoint(point, MONITOR_DEFAULTTONEAREST))));
}

// Returns the rectangle of a dragged item when the pointer is at `current`. The pointer keeps its relative
// place in the item, whatever the density of the monitor is.
CRect OutlineOf(Framework::IDockItem& item, const CRect& itemRect, CPoint start, CPoint current) {
    const CRect moved = itemRect + CSize(current - start);
    const Glazier::IMetrics &own = item.GetLayoutMetrics(), &there = MetricsAt(current);
    const CSize size(MulDiv(moved.Width(), there.DpiX(), own.DpiX()),
                     MulDiv(moved.Height(), there.DpiY(), own.DpiY()));
    const auto edge = [](int pointer, int from, int length, int newLength) {
        return length > 0
                   ? pointer - static_cast<int>(static_cast<double>(pointer - from) / length * newLength)
                   : pointer;
    };
    return CRect(CPoint(edge(current.x, moved.left, moved.Width(), size.cx),
                        edge(current.y, moved.top, moved.Height(), size.cy)),
                 size);
}

// Returns the rectangle of a dragged item as if it floated. A docked toolbar may take a whole row and has a
// gripper; a floating one is only as long as its items.
CRect GetFloatingRect(Framework::IDockItem& item) {
    CRect rect;
    item.GetScreenRect(rect);
    Str category;
    item.GetCategory(category);
    if (!category.BeginsWith(L"toolbar")) return rect;
    Framework::LayoutProperties own;
    item.GetLayoutProperties(own);
    if (own.preferred.cx > 0) rect.right = std::min(rect.right, rect.left + own.preferred.cx);
    if (own.preferred.cy > 0) rect.bottom = std::min(rect.bottom, rect.top + own.preferred.cy);
    if (auto* const bar = dynamic_cast<WToolbarContainer*>(item.AsUIItem())) {
        const bool horizontal = bar->IsHorizontalLayout();
        (horizontal ? rect.right : rect.bottom) -= bar->GetGripperRoom(horizontal);
    }
    return rect;
}

// Whether a docked toolbar is stretched over its row. Such a toolbar has another size while it floats.
bool TakesWholeRow(Framework::IDockItem& item) {
    Str category;
    item.GetCategory(category);
    Framework::LayoutProperties own;
    if (category.BeginsWith(L"toolbar")) item.GetLayoutProperties(own);
    return std::max(own.preferred.cx, own.preferred.cy) >= Framework::LayoutProperties::endless;
}

// Returns the node that contains the panels and bars of a saved frame: the marked node, or the first child in
// files of older versions, which have no mark.
WXmlNode FindContentNode(const WXmlNode& saved) {
    const WXmlNode content = saved.GetNode(L".//*[@contentNode='true']");
    return content.IsValid() ? content : saved.GetNode(L"*");
}

// Gives new GUIDs to a frame and the elements that are defined in it, since several frames may be created
// from the same node.
void GiveNewIds(const WXmlNode& frame) {
    for (const WXmlNode& inner : frame.GetNodes(L"descendant-or-self::*"))
        if (inner.Attribute(L"@guidRef").GetString().IsEmpty())
            inner.Attribute(L"@guid").SetString(WCmnUI_Guid::NewGuid().GetString());
}

// Returns the screen rectangle of the frame's client area, even if the frame is closed. Empty: unknown.
Glazier::RememberedPlace FindClientPlace(WFrameWindow& frame) {
    frame.SaveUserState();
    const std::optional<Glazier::RememberedPlace> place = frame.ReadPlace();
    auto* const panels = dynamic_cast<WSubFrame*>(&frame);
    if (!place || !panels) return {};
    Glazier::RememberedPlace client{.rect = place->rect, .dpi = place->dpi, .initial = {}};
    Glazier::FrameChrome::AdjustWindowRectDown(Glazier::MetricsForDpi(place->dpi),
                                               panels->GetShownChromeKind(), client.rect, false);
    return client;
}

CRect ReadClientPlace(const WXmlNode& saved) {
    const WXmlValueAccessor written = saved.Attribute(L"@documentPlace");
    const auto place = Glazier::RememberedPlace::FromText(written.GetString());
    return place ? place->RectNow() : written.GetRect();  // older files contain only a rectangle
}

// Gives the frame a new GUID if a panel, bar or dialog has the same one, as in a foreign or damaged
// workspace. Otherwise a search for that element would find the frame.
void GiveOwnId(const WXmlNode& frame, const WUserInterfaceMgr& manager) {
    const Str id = frame.Attribute(L"@guid").GetString();
    for (const wchar_t* path : {L"dockers/dockerData[@guid='%s']", L"commandBars/commandBarData[@guid='%s']",
                                L"dialogs/dialog[@guid='%s']"})
        if (manager.FindDefinition(WXPath::Format(path, id)).IsValid())
            return frame.Attribute(L"@guid").SetString(WCmnUI_Guid::NewGuid().GetString());
}

// Returns the data context of the frame that contains a dragged item. In single-document mode, a document's
// frame and the panels that float over it share a data context of their own.
IDataContext* FrameContextOf(Framework::IDockItem& item) {
    auto* window = dynamic_cast<WCompositeItemBase*>(item.AsUIItem());
    IElement* element = window ? window->GetElement() : nullptr;
    auto* frame = element ? dynamic_cast<WFrameWindow*>(element->GetFrame()) : nullptr;
    return frame ? frame->GetDataContext() : nullptr;
}

WFrameWindow* FrameOf(const std::vector<WFrameWindow*>& frames, HWND window) {
    const auto found = std::find_if(frames.begin(), frames.end(), [&](WFrameWindow* frame) {
        IVisual* shown = frame->IElement::GetVisual();
        return shown && AfxSafeHwnd(shown->GetWindow()) == window;
    });
    return found == frames.end() ? nullptr : *found;
}

// Sorts the frames by z-order, the lowest first. Restoring them in this order puts each frame above the
// previous one.
std::vector<WFrameWindow*> SortByZOrder(std::vector<WFrameWindow*> frames) {
    const std::vector<HWND> windows = TmsWindows::TopLevelWindows();
    std::ranges::stable_sort(frames, std::greater(), [&](WFrameWindow* frame) {
        return std::ranges::find(windows, frame->GetNativeHandle().GetWindow()) - windows.begin();
    });
    return frames;
}

}  // namespace

WMainFrame::WMainFrame(WApplication* application, IParent* parent, const WXmlNode& frameNode)
    : WFrameWindow(parent, frameNode, parent->GetDataContext()),
      application(application),
      sdiTitle(Framework::Resources::GetString(L"ffca9085-57a0-3ca5-48f3-39bfae96ca52")) {
    if (IElement::GetId().IsEmpty()) SetId(MainFrameId);
    if (SDIFrameDS* source = AddSDIFrameDS(ResolveDataContext())) source->SetFrameId(IElement::GetId());
    chromeKind = Glazier::FrameType::Application;
}

WMainFrame::~WMainFrame() { WMainFrame::Hide(); }

bool WMainFrame::Initialize() {
    FireEvent(L"onStartUp", true);
    return WFrameWindow::Initialize();
}

void WMainFrame::SetApplicationVisual(IVisual* mainVisual) {
    if (application) application->SetMainFrameVisual(mainVisual);
}

bool WMainFrame::Show() {
    if (!WFrameWindow::Show()) return false;
    SetApplicationVisual(visual);
    RestoreFloatingFrames(FindSavedFrames());
    if (WUserInterfaceMgr* const manager = GetUIManager()) manager->ReadCollapseDockers();
    return true;
}

void WMainFrame::Hide() {
    if (shuttingDown) return;
    shuttingDown = true;
    GetContent().Hide();
    FireEvent(L"onPreShutDown", false);
    auto* manager = FrameWrkMgrOf(GetFrameworkManager());
    if (manager) manager->SetFrameWnd(nullptr);
    if (WUserInterfaceMgr* uiManager = GetUIManager())
        TmsUtils::ForEachLiving(floatingFrames, [&](WFrameWindow* frame) { uiManager->CloseElement(frame); });
    SetApplicationVisual(nullptr);
    WFrameWindow::Hide();
    FireEvent(L"onShutDown", true);
}

IElement* WMainFrame::FindElement(const Str& id, bool mustBeVisible, bool mustHaveVisual) {
    if (IElement* found = WFrameWindow::FindElement(id, mustBeVisible, mustHaveVisual)) return found;
    for (WFrameWindow* frame : floatingFrames)
        if (IElement* found = frame->FindElement(id, mustBeVisible, mustHaveVisual)) return found;
    return nullptr;
}

void WMainFrame::SetTitle(const Str& docTitle) { WFrameWindow::SetTitle(IsSDIMode() ? sdiTitle : docTitle); }

IVisual* WMainFrame::CreateVisual() {
    const auto create = Framework::UI::Experimental::GetVisualCreators().mainFrame;
    IVisual* made = create ? create(*this) : nullptr;
    if (auto* manager = FrameWrkMgrOf(GetFrameworkManager()); manager && made)
        manager->SetFrameWnd(made->GetWindow());
    return made;
}

// Floating frames

// Dialogs call this function when they close and again when they are destroyed.
void WMainFrame::RemoveFloatingFrame(WFrameWindow* frame) {
    const Busy notifying(this);
    IAppEventBroadcaster::Announce(L"SubFrameDestroyed");
    std::erase(floatingFrames, frame);
}

bool WMainFrame::BelongsToDocument(WFrameWindow& frame) {
    return frame.IsToolWindow() && frame.GetDataContext() != GetDataContext();
}

WFrameWindow* WMainFrame::FindDocumentFrameOf(WFrameWindow& panel) {
    if (!BelongsToDocument(panel)) return nullptr;
    const auto found = std::find_if(floatingFrames.begin(), floatingFrames.end(), [&](WFrameWindow* frame) {
        return frame->GetWindowKind() == DocumentFrame && frame->GetDataContext() == panel.GetDataContext();
    });
    return found == floatingFrames.end() ? nullptr : *found;
}

std::vector<WFrameWindow*> WMainFrame::GetPanelsOf(WFrameWindow& document) {
    std::vector<WFrameWindow*> panels;
    std::ranges::copy_if(floatingFrames, std::back_inserter(panels), [&](WFrameWindow* frame) {
        return BelongsToDocument(*frame) && frame->GetDataContext() == document.GetDataContext();
    });
    return panels;
}

std::vector<WFrameWindow*> WMainFrame::GetFramesOf(WFrameWindow& document) {
    std::vector<WFrameWindow*> frames = GetPanelsOf(document);
    frames.push_back(&document);
    return frames;
}

void WMainFrame::SavePanels(const std::vector<WFrameWindow*>& panels, const WXmlNode& floating) {
    for (WFrameWindow* frame : panels)
        if (const WXmlNode saved = frame->Save(floating); saved.IsValid())
            saved.Attribute(L"@documentPlace").SetString(FindClientPlace(*frame).ToText());
}

// Describes in XML how a document's frame and the panels that float around it are arranged, to find out
// whether the user has rearranged them.
Str WMainFrame::DescribeArrangement(WFrameWindow& document) {
    WXmlDoc description;
    description.LoadFromString(L"<arrangement/>");
    const WXmlNode root = description.GetRootNode();
    SavePanels(GetPanelsOf(document), root);  // not in z-order, which changes with each click
    for (WFrameWindow* const frame : GetFramesOf(document))
        frame->Walk([&](IElement* element) {
            const auto* const host = dynamic_cast<WViewHostElement*>(element);
            if (host && host->GetCategory() == viewsOfDocuments) return false;
            auto* const container = AsContainer(element);
            if (!container) return true;
            if (container->Attribute(L"@saveLayout").GetBool()) container->Save(root);
            if (container->IsCollapsed()) root.CreateChild(L"collapsed").SetValue(container->GetId());
            return true;
        });
    // The area of the documents takes the space that is left, so its size does not belong to the arrangement.
    root.DeleteNodes(L".//dockHost[@categories='host+view+document']/@dockHost.size");
    return root.GetXml();
}

// Whether the user has added items to a bar that is in the shipped layout, but not in the saved one. The
// layout then has to be saved again, with this bar. Otherwise the bar and the added items would disappear if
// a later version of the program no longer ships the bar.
bool WMainFrame::HasUnplacedUserBar(WFrameWindow& document) {
    WCmnUI_FrameWorkMgrPriv* const priv = PrivOf(GetFrameworkManager());
    WXmlNode shipped, saved;
    bool isFound = false;
    document.Walk([&](IElement* element) {
        auto* const container = AsContainer(element);
        if (container && container->Attribute(L"@saveLayout").GetBool()) {
            shipped = container->GetNode();
            WXmlCompositeNode* const state = container->FindStateNode();
            saved = state ? state->GetNode(L"layout") : WXmlNode();
        }
        if (isFound || !priv || !dynamic_cast<WToolbar*>(element)) return !isFound;
        const WXPath place = WXPath::Format(L".//*[@guidRef='%s']", element->GetId());
        isFound = shipped.DoesNodeExist(place) && !saved.DoesNodeExist(place) &&
                  !FindSavedFrames().DoesNodeExist(place) &&
                  HasItemsAddedByUser(element->GetId(), priv->GetUserUIConfig().GetDoc(),
                                      priv->GetAppUIConfig().GetDoc());
        return !isFound;
    });
    return isFound;
}

// Saves how the frame of a document is arranged, if the user has changed the arrangement or
// HasUnplacedUserBar returns true. New documents begin with the arrangement that was saved last.
void WMainFrame::SaveDocument(WSubFrame& document) {
    // Saves nothing during a change of workspace: the arrangement would be stored in the next workspace.
    ICmnUI_FrameWrkMgr* const manager = GetFrameworkManager();
    if (manager && manager->IsWorkspaceChanging()) return;
    document.SaveUserState();
    if (!document.UpdateArrangement(DescribeArrangement(document), HasUnplacedUserBar(document))) return;
    for (WFrameWindow* const frame : GetFramesOf(document)) frame->ForAll(&IElement::SaveUserState);
    const WXmlNode floating = MakeSavedFrames();
    if (!floating.IsValid()) return;
    floating.DeleteNodes(panelsOfDocument);
    SavePanels(SortByZOrder(GetPanelsOf(document)), floating);
}

// Saves the topmost document last, so that its changes take precedence over those of other documents.
void WMainFrame::SaveDocuments() {
    const std::vector<WFrameWindow*> documents = GetDocumentFrames();
    const std::vector<HWND> windows = TmsWindows::TopLevelWindows();
    for (auto window = windows.rbegin(); window != windows.rend(); ++window)
        if (auto* const document = dynamic_cast<WSubFrame*>(FrameOf(documents, *window)))
            SaveDocument(*document);
}

void WMainFrame::ClosePanelsOf(WFrameWindow& document) {
    if (!document.IsSDIFrame()) return;
    if (auto* const closing = dynamic_cast<WSubFrame*>(&document); closing && !document.IsSaved()) {
        SaveDocument(*closing);
        for (WFrameWindow* const frame : GetFramesOf(document)) frame->MarkSaved(true);
    }
    const HWND main = GetNativeHandle().GetWindow();
    TmsUtils::ForEachLiving(GetPanelsOf(document), [&](WFrameWindow* frame) {
        const auto alive = TmsUtils::GetWeak<IElement>(frame);
        GetUIManager()->CloseElement(frame);
        if (!alive || !frame->IElement::GetVisual()) return;
        // The panel cannot be closed yet, for instance because its code is running. Until the panel closes,
        // the main frame owns the panel's window. Otherwise this window would be destroyed together with the
        // window of the document.
        ::SetWindowLongPtrW(frame->GetNativeHandle().GetWindow(), GWLP_HWNDPARENT,
                            reinterpret_cast<LONG_PTR>(main));
    });
}

void WMainFrame::RestorePanelsOf(WFrameWindow& document, WKeptContent* kept) {
    if (!document.IsSDIFrame() || std::ranges::find(floatingFrames, &document) == floatingFrames.end())
        return;
    for (const WXmlNode& saved : FindSavedFrames().GetNodes(panelsOfDocument)) {
        const WXmlNode copy = saved.Clone(true);
        GiveNewIds(copy);
        RestoreFloatingFrame(copy, ReadClientPlace(saved), document.GetDataContext(), kept);
    }
    if (WUserInterfaceMgr* const manager = GetUIManager()) manager->ReadCollapseDockers();
}

FloatingPanels WMainFrame::FindFloatingPanels(WFrameWindow& document) {
    FloatingPanels panels;
    for (WFrameWindow* const frame : GetPanelsOf(document)) panels.contents.push_back(&frame->GetContent());
    for (const WXmlNode& saved : FindSavedFrames().GetNodes(panelsOfDocument)) panels.next.push_back(saved);
    return panels;
}

void WMainFrame::EnableFloatingFrames(bool enable) {
    TmsUtils::ForEachLiving(floatingFrames, [&](WFrameWindow* frame) {
        IVisual* shown = frame->IElement::GetVisual();
        if (CWnd* window = shown ? shown->GetWindow() : nullptr) window->EnableWindow(enable);
    });
}

bool WMainFrame::HasDocumentAt(CPoint corner) const {
    return std::ranges::any_of(floatingFrames, [&](WFrameWindow* frame) {
        CRect rect;
        return frame->GetWindowKind() == DocumentFrame &&
               GetWindowRect(frame->GetNativeHandle().GetWindow(), &rect) && rect.TopLeft() == corner;
    });
}

// Moves a torn-off document until its top left corner differs from those of all other floating documents, or
// until the screen is full. Otherwise the torn-off document could cover another one completely.
void WMainFrame::AvoidOtherDocuments(CRect& document) const {
    const CRect area = GetNearestMonitorWorkRect(document);
    CRect offset, next = document;
    Glazier::FrameChrome::AdjustChildPos(offset, Glazier::FrameType::Frame);
    AdjustSizeableFrameForMultiScreens(next);
    for (const int least = document.Height() / 2; HasDocumentAt(next.TopLeft()); document = next) {
        next.OffsetRect(offset.top, offset.top);
        next.IntersectRect(next, area);
        if (next.Height() < least) return;  // the screen is full
    }
}

WSubFrame* WMainFrame::CreateSubFrame(WXmlNode frameNode, const CRect& rect, const Str& category,
                                      double scale, IDataContext* context, FrameHolder holder,
                                      WKeptContent* kept) {
    const bool isRestored = frameNode.IsValid();
    if (WUserInterfaceMgr* const uiManager = isRestored ? nullptr : GetUIManager()) {
        Str wanted = category;
        if (IsSDIMode()) wanted.Replace(L"document", L"sdi");
        frameNode = uiManager->FindHostTemplate(WXPath::Format(L"frame[contains(@category,'%s')]", wanted))
                        .Clone(true);
        GiveNewIds(frameNode);
    }
    if (!frameNode.IsValid()) {  // content without a template can only be docked
        if (IsSDIMode() && category.Contains(L"document"))
            Framework::LogDocumentFault(
                L"templates in frame",
                L"documents cannot open in frames of their own; add <frame category=\"view+sdi\">");
        return nullptr;
    }
    auto frame = std::make_unique<WSubFrame>(*this, frameNode, context, std::move(holder));
    if (!IsRectZero(rect)) {
        const Glazier::IMetrics& there = MetricsAt(rect.TopLeft());
        CRect outer = rect;
        Glazier::FrameChrome::AdjustWindowRectUp(there, frame->GetShownChromeKind(), outer, false);
        if (!isRestored && frame->GetWindowKind() == DocumentFrame && !IsSDIMode())
            AvoidOtherDocuments(outer);
        const CRect window = outer;
        outer.right = outer.left + DpiScale::UnscaleHorizontal(there, outer.Width());
        outer.bottom = outer.top + DpiScale::UnscaleVertical(there, outer.Height());
        if (WXmlCompositeNode* state = frame->FindStateNode()) {
            state->CreateReadWriteNode(true);
            const WXmlNode written = state->GetReadWriteNode();
            WXmlNode placement = written.GetNode(L"placement");
            if (!placement.IsValid()) placement = written.CreateChild(L"placement");
            placement.Attribute(L"@rectInitial").SetRect(outer);
            if (isRestored) frame->WritePlace({.rect = window, .dpi = there.DpiX(), .initial = outer});
        }
        frame->SetPlacementScale(scale);
    }
    frame->GetContent().SetKeptContent(kept);
    const bool isReady = frame->Initialize();
    frame->GetContent().SetKeptContent(nullptr);
    return isReady ? frame.release() : nullptr;
}

WContainer* WMainFrame::CreateFloatingFrame(const Str& category, const CRect& rect, IDataContext* context,
                                            double scale, FrameHolder holder) {
    // Saves the open documents first: a new document begins with the arrangement that was saved last.
    if (category.Contains(L"document")) SaveDocuments();
    std::unique_ptr<WSubFrame> frame(
        CreateSubFrame(WXmlNode(), rect, category, scale, context, std::move(holder)));
    if (!frame || !frame->Show()) return nullptr;
    // Searches the elements, not the template: docking may have replaced the host that the template marks.
    WContainer* const container = WSubFrame::FindMarkedContainer(*frame);
    if (!container) return nullptr;             // the template has no place for content
    floatingFrames.push_back(frame.release());  // the user-interface manager owns it
    RestorePanelsOf(*floatingFrames.back());
    return container;
}

Framework::Internal::IFrameWindow* WMainFrame::FloatItem(Framework::IDockItem* item, CPoint start,
                                                         CPoint current, const CRect* rect) {
    Str category;
    item->GetCategory(category);
    Framework::IDockSource* source = item->GetDockSource();
    CRect place;
    if (rect) {
        place = *rect;
    } else {
        auto* host = category.BeginsWith(L"view") ? dynamic_cast<WViewHost*>(source) : nullptr;
        if (host)
            host->GetScreenRect(place);
        else
            place = GetFloatingRect(*item);
        place = OutlineOf(*item, place, start, current);
        // A toolbar that filled its row gets the size of its content. So does an item that was docked
        // nowhere, like a menu that is torn off as a toolbar.
        if (!source || TakesWholeRow(*item)) place = CRect(place.TopLeft(), CSize());
        // Keeps the frame on the monitor under the pointer, because its size was calculated for the density
        // of that monitor.
        const CRect area = GetNearestMonitorWorkRect(current);
        place.MoveToXY(std::max(std::min(place.left, area.right - place.Width()), area.left),
                       std::max(std::min(place.top, area.bottom - place.Height()), area.top));
    }

    WUserInterfaceMgr* uiManager = GetUIManager();
    IDataContext* context = IsSDIMode() ? FrameContextOf(*item) : nullptr;
    WContainer* container =
        CreateFloatingFrame(category, place, context, item->GetLayoutMetrics().Scale(), NoHolder());
    if (!container) return nullptr;
    auto* frame = dynamic_cast<WFrameWindow*>(container->GetFrame());
    const auto giveUp = [&]() -> IFrameWindow* {
        if (uiManager) uiManager->CloseElement(frame);
        return nullptr;
    };
    if (source) {
        ICompositeItem* window = container->GetCompositeItem();
        if (IDockHost* host = window ? window->AsDockHost() : nullptr) {
            if (!host->DockItem(-1, L"fill", item, 0)) return giveUp();
            if (auto* panels = dynamic_cast<WViewHost*>(item->AsUIItem()); panels && panels->IsCollapsed())
                panels->ToggleCollapsed();  // the frame is large enough for the expanded panels
        } else {
            // TransferItem also removes the item from its former container, unless the transfer fails.
            auto* moving = dynamic_cast<ICompositeItem*>(item->AsUIItem());
            if (!window || !moving || !WCompositeItemBase::TransferItem(moving, window, 0)) return giveUp();
            item->SetDockPosition(DockPosition_Fill);
            item->AsUIItem()->InvalidateLayoutMetrics();  // some items have another size while they float
        }
    } else {
        Str guid;
        item->GetGuid(guid);
        const WXmlNode child = frame->GetContent().GetNode().CreateChild(category);
        child.Attribute(L"@guidRef").SetString(guid);
        child.Attribute(L"@dock").SetString(L"fill");
        IElement* element = container->CreateChildElement(child);
        if (!element) return giveUp();
        container->InsertChild(element, -1);
        element->Show();
    }
    frame->SetTitle(Str());
    return frame;
}

// Frames that wait to be destroyed do not count as existing, and neither do their panels and bars. Otherwise
// a floating toolbar would disappear if the user changes the workspace with a menu in this toolbar.
void WMainFrame::RestoreFloatingFrames(const WXmlNode& floatNode) {
    if (!floatNode.IsValid()) return;
    IDataContext* const context = IsSDIMode() ? ResolveDataContext() : nullptr;
    for (const WXmlNode& saved : floatNode.GetNodes(L"frame[not(@documentPlace)]")) {
        const Str guid = saved.Attribute(L"@guid").GetString();
        const bool isKnown = std::ranges::any_of(floatingFrames, [&](WFrameWindow* frame) {
            return EqualsNoCase(frame->IElement::GetId(), guid) && !GetUIManager()->IsToBeDestroyed(frame);
        });
        if (!isKnown && !RestoreFloatingFrame(saved, CRect(), context))
            Framework::LogDocumentFault(L"frame " + guid, L"this floating frame could not be restored");
    }
}

bool WMainFrame::RestoreFloatingFrame(const WXmlNode& saved, const CRect& rect, IDataContext* context,
                                      WKeptContent* kept) {
    // Workspaces of older versions name only one of the categories that the template lists.
    const WXmlNode model =
        node.GetNode(WXPath::Format(L"templates/frame[contains(concat(',', @category, ','), '%s')]",
                                    L"," + saved.Attribute(L"@category").GetString() + L","));
    if (!model.IsValid()) return false;
    // The frame's event handlers ("on...") are taken from the application's template only: a workspace may
    // come from an unknown source.
    saved.DeleteNodes(L"@*[starts-with(name(), 'on')]");
    for (const WXmlNode& attribute : model.GetNodes(L"@*"))
        saved.CopyAttributeFrom(model, L"@" + attribute.GetName());
    // Leaves out panels and bars that already exist, for instance because the user has opened them elsewhere.
    const auto contents = [&] { return FindContentNode(saved).GetNodes(L".//dockerData|.//toolbar"); };
    const bool hadContent = contents().Count() > 0;
    WUserInterfaceMgr* uiManager = GetUIManager();
    for (const WXmlNode& part : contents()) {
        if (!uiManager || (kept && kept->Has(part))) continue;
        IElement* const existing = uiManager->FindFrame(part.Attribute(L"@guidRef").GetString(), context);
        if (existing && !uiManager->IsToBeDestroyed(existing->GetFrame())) part.Prune();
    }
    if (hadContent && contents().Count() == 0) return true;
    if (uiManager) GiveOwnId(saved, *uiManager);
    std::unique_ptr<WSubFrame> frame(CreateSubFrame(saved, rect, Str(), -1, context, NoHolder(), kept));
    if (!frame) return false;
    // `isEmpty`: the saved frame lists panels or bars, but none of them could be created, for instance
    // because an add-on is not installed. Such a frame is not shown.
    bool isEmpty = contents().Count() > 0;
    frame->Walk([&](IElement* element) {
        isEmpty = isEmpty && !dynamic_cast<WDocker*>(element) && !dynamic_cast<WToolbar*>(element);
        return isEmpty;
    });
    if (!WSubFrame::FindContent(*frame).exists) return isEmpty;
    if (!isEmpty && saved.Attribute(L"@userVisibility").GetBool(true) && !frame->Show()) return false;
    frame->SetTitle(Str());
    floatingFrames.push_back(frame.release());
    return true;
}

void WMainFrame::StashFloatingFrames() {
    stash.LoadFromString(L"<FloatingFrames/>");
    WUserInterfaceMgr* uiManager = GetUIManager();
    TmsUtils::ForEachLiving(SortByZOrder(floatingFrames), [&](WFrameWindow* frame) {
        if (frame->GetWindowKind() <= DocumentFrame || BelongsToDocument(*frame)) return;
        frame->Save(stash.GetRootNode());
        if (uiManager) uiManager->CloseElement(frame);
    });
}

void WMainFrame::RestoreStashedFrames() {
    const HWND focus = GetFocus();
    RestoreFloatingFrames(stash.GetRootNode());
    if (IsWindow(focus)) SetFocus(focus);  // opening the frames has moved the focus
}

WXmlNode WMainFrame::FindSavedFrames() {
    WXmlCompositeNode* state = FindStateNode();
    return state && state->Validate() ? state->GetNode(L"float") : WXmlNode();
}

WXmlNode WMainFrame::MakeSavedFrames() {
    WXmlCompositeNode* state = FindStateNode();
    if (!state) return {};
    state->CreateReadWriteNode(true);
    const WXmlNode written = state->GetReadWriteNode(), floating = written.GetNode(L"float");
    return floating.IsValid() ? floating : written.CreateChild(L"float");
}

void WMainFrame::SaveUserState() {
    if (const WXmlNode floating = MakeSavedFrames(); floating.IsValid()) {
        floating.DeleteNodes(L"frame[not(@documentPlace)]");
        WUserInterfaceMgr* uiManager = GetUIManager();
        SaveDocuments();
        for (WFrameWindow* frame : SortByZOrder(floatingFrames)) {
            if (frame->IsSDIFrame() || BelongsToDocument(*frame)) continue;
            frame->ForAll(&IElement::SaveUserState);
            if (!frame->IsSubFrame()) continue;  // pop-ups are not restored
            const WXmlNode saved = frame->Save(floating);
            // A frame that contained only documents is not saved: the documents may open elsewhere.
            if (saved.IsValid() && !FindContentNode(saved).DoesNodeExist(L".//*[not(self::dockHost)]"))
                saved.Prune();
        }
        // Floating frames that are hidden when the program ends are shown at its next start.
        if (uiManager && uiManager->IsHidden(IUserInterfaceMgr::HideKind_FloatingFrames))
            for (const WXmlNode& stashed : stash.GetRootNode().GetNodes(L"frame"))
                floating.Graft(stashed.Clone(true));
    }
    if (auto* chrome = dynamic_cast<WFrameChromeMixin*>(visual)) {
        chrome->DetachPersistentFrameData();
        // DetachPersistentFrameData also saves the place, but not if the frame data was already detached.
        chrome->SavePlace();
    }
}

void WMainFrame::ApplyLegacyFloatingPlacements() {
    _ICmnUI_FrameWrkMgr* manager = GetInternalFrameworkManager();
    if (!manager) return;
    // Removes the placements from the list, so that they are only applied once. Afterwards the user arranges
    // the frames.
    for (const auto& [guid, placement] :
         std::exchange(manager->GetFrameWorkMgrPriv()->GetUserUIConfig().GetFloatingFrames(), {})) {
        IElement* element = FindElement(guid.GetString(), false, false);
        auto* window = element ? dynamic_cast<IFrameVisual*>(element->GetVisual()) : nullptr;
        if (!window) continue;
        auto* frame = dynamic_cast<WFrameWindow*>(element);
        CRect rect(placement.position, placement.size);
        Framework::ILayoutItem* item = window->GetLayoutItem();
        if (rect.IsRectEmpty() && item) {
            const CSize preferred = item->GetLayoutProperties(CMNUI_DOCK_POSITION(CMNUI_DOCK_NONE)).preferred;
            if (frame->GetChromeKind() != Glazier::FrameType::Toolbar) {
                if (rect.Width() == 0)
                    rect.right = rect.left + preferred.cx;
                else
                    rect.bottom = rect.top + preferred.cy;
            } else if (rect.Width() == 0 && rect.Height() == 0) {
                rect.bottom = rect.top + preferred.cy;
                rect.right = rect.left + item->GetWidthForSpecificHeight(preferred.cy, false);
            }
            window->AdjustWindowRectUp(rect);
        }
        AdjustRectForMultiScreens(rect, false);
        window->SetGeometry(rect.TopLeft(), rect.Size());
    }
}

// The z-order of the frames

WFrameWindow* WMainFrame::GetLowestFrameAbove(WFrameWindow* frame) {
    const std::vector<HWND> windows = TmsWindows::TopLevelWindows();
    for (auto it = windows.rbegin(); it != windows.rend(); ++it) {
        WFrameWindow* found = FrameOf(floatingFrames, *it);
        if (!found || found->GetWindowKind() <= frame->GetWindowKind()) continue;
        if (!BelongsToDocument(*found) || found->GetDataContext() == frame->GetDataContext()) return found;
    }
    return nullptr;
}

WFrameWindow* WMainFrame::GetTopmostFloatingFrame(unsigned kind) {
    for (const HWND window : TmsWindows::TopLevelWindows())
        if (WFrameWindow* found = FrameOf(floatingFrames, window);
            found && (kind == anyKind || found->GetWindowKind() == kind))
            return found;
    return nullptr;
}

// Whether there are floating documents that can be docked. Always false in single-document mode, where each
// document stays in its own frame.
bool WMainFrame::HasFloatingDocumentFrames() {
    return !IsSDIMode() && std::ranges::any_of(floatingFrames, [](WFrameWindow* frame) {
        return frame->GetWindowKind() == DocumentFrame;
    });
}

void WMainFrame::DockTopmostFloatingDocument(const Str& category) {
    if (!HasFloatingDocumentFrames()) return;
    IDockHost* target = nullptr;
    CPoint corner;
    for (IDockHost* host : GetDockHosts(category)) {
        CRect rect;
        host->GetAbstractDockItem()->GetScreenRect(rect);
        if (target && (rect.right < corner.x || rect.bottom < corner.y)) continue;
        target = host;
        corner = rect.BottomRight();
    }
    WFrameWindow* frame = target ? GetTopmostFloatingFrame(DocumentFrame) : nullptr;
    if (!frame) return;
    const Str active = frame->GetActiveViewId();
    if (auto* views = frame->CombineViewHosts(category))
        target->DockItem(-1, L"fill", views->AsDockItem(), 0);
    ReactivateView(active);
}

// Docking

IElement::DropZones WMainFrame::CollectDockTargets(Framework::IDockItem* dragged) {
    DropZones zones;
    // In single-document mode a panel can only be docked in frames with its data context. In other frames it
    // would have to show another document.
    IDataContext* const context = IsSDIMode() ? FrameContextOf(*dragged) : nullptr;
    const auto isTarget = [&](WFrameWindow* frame) { return !context || frame->GetDataContext() == context; };
    for (const WindowKind kind : {DialogWindow, ToolWindow, DocumentFrame, Ordinary})
        for (WFrameWindow* frame : floatingFrames)
            if (frame->GetWindowKind() == kind && isTarget(frame)) {
                const DropZones more = frame->CollectDockTargets(dragged);
                zones.insert(zones.end(), more.begin(), more.end());
            }
    const DropZones own = isTarget(this) ? WFrameWindow::CollectDockTargets(dragged) : DropZones();
    zones.insert(zones.end(), own.begin(), own.end());
    if (dragged->CanDockAt(DockPosition_Float)) zones.push_back({GetVirtualScreenRect(), 0, this});
    return zones;
}

void WMainFrame::DragEnter(const DropZone&, Framework::IDockItem*) {
    dockTracker = std::make_unique<WTrackerWnd>(visual ? visual->GetWindow() : nullptr);
    dockTracker->CreateTrackerImpl();
}

bool WMainFrame::DragOver(const DropZone&, Framework::IDockItem* item, CPoint start, CPoint current) {
    CWnd* window = visual ? visual->GetWindow() : nullptr;
    if (!dockTracker || !window) return false;
    CRect rect = OutlineOf(*item, GetFloatingRect(*item), start, current);
    window->ScreenToClient(&rect);
    dockTracker->Move(rect);
    return true;
}

void WMainFrame::DragLeave(const DropZone&, Framework::IDockItem*) { dockTracker.reset(); }

bool WMainFrame::Drop(const DropZone&, Framework::IDockItem* item, CPoint start, CPoint current) {
    dockTracker.reset();
    Str category;
    item->GetCategory(category);
    if (!FloatItem(item, start, current, nullptr)) return false;
    // A single document takes the focus itself when it is dropped. After anything else was dropped, such as a
    // panel, a toolbar or a group of documents, the focus returns to the active document.
    if (category != viewsOfDocuments) ReturnFocusAfterUse(GetFrameworkManager());
    return true;
}

// The functions below are for a change of workspace. Such a change replaces the layout of the main frame and
// its floating frames. In single-document mode, it also replaces the layouts of the documents' frames.

std::vector<WFrameWindow*> WMainFrame::GetDocumentFrames() {
    std::vector<WFrameWindow*> documents;
    std::ranges::copy_if(floatingFrames, std::back_inserter(documents), &WFrameWindow::IsSDIFrame);
    return documents;
}

// Keeps a floating frame open, with the state of its panels, if the next workspace has the same frame. The
// frame then moves to its place in that workspace.
bool WMainFrame::KeepFloatingFrame(WFrameWindow& frame, WKeptContent& kept,
                                   const WorkspaceComparison& comparison) {
    const Str& id = frame.IElement::GetId();
    auto* const chrome = dynamic_cast<WFrameChromeMixin*>(frame.IElement::GetVisual());
    if (!chrome || frame.GetChromeKind() != Glazier::FrameType::Docker ||
        !comparison.IsFloatingFrameSame(id) ||
        !FindSavedFrames().DoesNodeExist(WXPath::Format(L"frame[@guid='%s']", id)) ||
        !kept.Keep(frame.GetContent(), comparison))
        return false;
    frame.ForAll(&IElement::DropStateNode);
    chrome->DetachPersistentFrameData();
    chrome->AttachPersistentFrameData(false);
    return true;
}

std::unique_ptr<WKeptContent> WMainFrame::ReadNextLayout(const WorkspaceComparison* comparison) {
    std::unique_ptr<WKeptContent> kept = WFrameWindow::ReadNextLayout(comparison);
    WUserInterfaceMgr* const uiManager = GetUIManager();
    TmsUtils::ForEachLiving(floatingFrames, [&](WFrameWindow* frame) {
        if (frame->GetWindowKind() <= DocumentFrame || BelongsToDocument(*frame)) return;
        if (comparison && KeepFloatingFrame(*frame, *kept, *comparison)) return;
        if (uiManager) uiManager->CloseElement(frame);
    });
    return kept;
}

void WMainFrame::EndLayoutReload() {
    DropStateNode();
    RestoreFloatingFrames(FindSavedFrames());
    ApplyLegacyFloatingPlacements();
    if (auto* chrome = dynamic_cast<WFrameChromeMixin*>(visual)) chrome->AttachPersistentFrameData(true);
    WUserInterfaceMgr* uiManager = GetUIManager();
    if (!uiManager) return;
    if (uiManager->IsHidden(IUserInterfaceMgr::HideKind_FloatingFrames)) StashFloatingFrames();
    // Opening the floating frames has moved the focus.
    ReturnFocusAfterUse(GetFrameworkManager());
}
