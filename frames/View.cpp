#include "frames/View.h"

#include "containers/ICompositeItem.h"
#include "containers/IViewContainer.h"
#include "containers/ViewContainer.h"
#include "containers/ViewHost.h"
#include "frames/FrameWindow.h"
#include "frames/MFCViewVisual.h"
#include "frames/Win7Taskbar.h"
#include "items/IUIItem.h"
#include "platform/host.h"
#include "platform/mfc/window.h"

WXPath WView::FormatDockerDataXPath(const Str& guid) {
    return WXPath::Format(L"dockers/dockerData[@guid='%s']", guid);
}

WView::WView(IParent* parent, const WXmlNode& layoutNode, IDataContext* context)
    : WContainer(parent, layoutNode, context) {
    dataContext = context;
    SetId(WCmnUI_Guid::NewGuid().GetString());  // several views may use the same template
    category = L"view+" + sourceNode.Attribute(L"@category").GetString(L"document");
    showInTaskbar = sourceNode.Attribute(L"@showInWin7Taskbar").GetBool();
}

WView::~WView() { WView::Hide(); }

IVisual* WView::CreateVisual() { return new WMFCViewVisual(this); }

bool WView::Show() {
    userVisible = true;
    const bool result = WContainer::Show();
    if (result && showInTaskbar) RegisterTaskbarTab(false);
    return result;
}

void WView::Hide() {
    if (!visual) return;
    auto* bundle = dynamic_cast<WMFCVisual*>(visual);
    _ICmnUI_UIItem* item = bundle ? bundle->GetItem(1, false) : nullptr;
    const int index = item ? static_cast<int>(item->GetItemIndex()) : -1;
    const Busy closing(this, Busy::Closing);
    WViewHost* const shownIn = FindParentViewHost();
    const bool hadFocus = shownIn && shownIn->ContainsFocus();
    WContainer::Hide();
    if (WViewHost* host = FindParentViewHost()) host->OnViewClosing(index, WCmnUI_Guid(GetId()), hadFocus);
    if (showInTaskbar) Win7Taskbar::GetInstance().RemoveTabEx(WCmnUI_Guid(GetId()));
    MarkClosedByUser();
}

void WView::LoadCaption() {
    WContainer::LoadCaption();
    if (GetCategory() == L"view+document")
        if (auto* frame = dynamic_cast<WFrameWindow*>(GetFrame())) frame->SetTitle(Str());
    if (showInTaskbar) UpdateTaskbarTab();
}

void WView::SetParent(WContainer* newParent) {
    WContainer::SetParent(newParent);
    if (showInTaskbar) RegisterTaskbarTab(true);
}

WXmlNode WView::Save(const WXmlNode& parentNode) {
    const WXmlNode saved = parentNode.CreateChild(node.GetName());
    saved.Attribute(L"@guidRef").SetString(Attribute(L"@guid").GetString());
    saved.Attribute(L"@category").SetString(GetCategory());
    saved.Attribute(L"@userVisibility").SetBool(IsShownAtNextStart(), true);
    saved.Attribute(L"@addOn").SetString(node.Attribute(L"@addOn").GetString(), Str());
    return saved;
}

WViewHost* WView::FindParentViewHost() {
    auto* above = dynamic_cast<WContainer*>(parent->GetElement());
    return above && above->IsShown() ? dynamic_cast<WViewHost*>(above->GetCompositeItem()) : nullptr;
}

// The view in the desktop's taskbar: its tab and its preview images

void WView::FollowImages() {
    watchedImages.Watch(GetCompositeItem() ? GetCompositeItem()->GetImageList() : Framework::ImageList());
}

bool WView::RegisterTaskbarTab(bool again) {
    Win7Taskbar& taskbar = Win7Taskbar::GetInstance();
    const WCmnUI_Guid id(GetId());
    if (again)
        taskbar.RemoveTabEx(id);
    else if (taskbar.FindTabEx(id))
        return false;
    WViewHost* host = FindParentViewHost();
    CWnd* top = host ? host->GetContainerWnd()->GetTopLevelParent() : nullptr;
    if (!top) return false;
    taskbar.AddTabEx(id,
                     {[this, id] {
                          if (WViewHost* shownIn = FindParentViewHost()) shownIn->CloseView(id, false, true);
                      },
                      [this, id](CWnd*) {
                          WViewHost* shownIn = FindParentViewHost();
                          if (!shownIn) return;
                          shownIn->ActivateView(id, true, WViewHost::Activated_ByUser);
                          ITamsoCmn_App* app = TmsComponent::GetAppInterface();
                          RestoreIfMinimized(app ? app->GetMainWnd() : nullptr);
                          RestoreIfMinimized(shownIn->GetContainerWnd()->GetTopLevelParent());
                      },
                      [this] {
                          const auto [offset, bitmap] =
                              RenderTaskbarImage(Picture::LivePreview, true, CSize());
                          return std::pair(bitmap, offset);
                      },
                      [this](int width, int height) {
                          return RenderTaskbarImage(Picture::Thumbnail, false, CSize(width, height)).second;
                      }},
                     top->GetSafeHwnd());
    UpdateTaskbarTab();
    FollowImages();
    return true;
}

void WView::UpdateTaskbarTab() {
    Win7Taskbar& taskbar = Win7Taskbar::GetInstance();
    const WCmnUI_Guid id(GetId());
    auto* window = dynamic_cast<WViewContainer*>(GetCompositeItem());
    taskbar.SetTabTextEx(id, window ? window->GetTitleBarCaption() : Str(L"Untitled"));
    taskbar.TabThumbnailDirtyEx(id);
}

std::pair<CPoint, HBITMAP> WView::RenderTaskbarImage(Picture kind, bool fromWindow, CSize size) {
    CPoint offset;
    if (WViewHost* host = FindParentViewHost()) {
        CRect area = host->GetPageRect();
        CWnd* window = host->GetContainerWnd();
        window->MapWindowPoints(window->GetTopLevelParent(), &area);
        offset = area.TopLeft();
        if (fromWindow) size = area.Size();
    }
    FollowImages();
    const Str name =
        Str::Format(kind == Picture::Thumbnail ? L"preview-%d-%d" : L"snapshot-%d-%d", size.cx, size.cy);
    const TmsUtils::comlike_ptr<Framework::IImage> image =
        watchedImages ? watchedImages->GetItem(name) : TmsUtils::comlike_ptr<Framework::IImage>();
    if (!image) return {};
    const CSize pixels(image->GetWidth(nullptr), image->GetHeight(nullptr));
    BITMAPINFO info{};
    info.bmiHeader.biSize = sizeof info.bmiHeader;
    info.bmiHeader.biWidth = pixels.cx;
    info.bmiHeader.biHeight = pixels.cy;
    info.bmiHeader.biPlanes = 1;
    info.bmiHeader.biBitCount = 32;
    void* bits = nullptr;
    const HBITMAP bitmap = CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, &bits, nullptr, 0);
    if (!bitmap) return {};
    const HDC dc = CreateCompatibleDC(nullptr);
    const HGDIOBJ former = SelectObject(dc, bitmap);
    const CRect all(CPoint(), pixels);
    PatBlt(dc, 0, 0, pixels.cx, pixels.cy, WHITENESS);
    {
        Framework::DCXCDC canvas(dc);
        Framework::IImage::DrawParams parameters;
        parameters.bounds = all;
        parameters.imageRect = all;
        image->Draw(canvas, parameters);
    }
    SelectObject(dc, former);
    DeleteDC(dc);
    return {offset, bitmap};
}
