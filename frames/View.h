#pragma once

#include "frames/Container.h"
#include "items/LatePictures.h"
#include "platform/windows/window.h"

class WViewHost;

// One page of a view host.
class WView : public WContainer {
public:
    WView(IParent* parent, const WXmlNode& node, IDataContext* context);
    ~WView() override;

    bool Show() override;
    void Hide() override;
    void LoadCaption() override;
    bool IsTracked() override { return true; }
    // Each view gets a new id when it is created, so a state saved by id would never be found again. Save()
    // writes only the view's entry in the layout.
    WXmlCompositeNode* FindStateNode() override { return nullptr; }
    bool HasPersistentId() override { return false; }
    WXmlNode Save(const WXmlNode& parentNode) override;
    void SetParent(WContainer* newParent) override;
    bool IsCollapsible() override { return true; }
    IVisual* CreateVisual() override;
    virtual Str GetCategory() { return category; }

    bool IsInitiallyCollapsed() const { return initiallyCollapsed; }
    void SetInitiallyCollapsed(bool collapsed) { initiallyCollapsed = collapsed; }
    bool ShowsInTaskbar() const { return showInTaskbar; }
    bool RegisterTaskbarTab(bool again);
    void UpdateTaskbarTab();

    static WXPath FormatDockerDataXPath(const Str& guid);

protected:
    Str category;

private:
    enum class Picture { Thumbnail = 1, LivePreview = 2 };
    std::pair<CPoint, HBITMAP> RenderTaskbarImage(Picture kind, bool fromWindow, CSize size);
    WViewHost* FindParentViewHost();
    void FollowImages();

    bool showInTaskbar = false;
    bool initiallyCollapsed = true;
    WatchedImages watchedImages{[this](const auto&) { UpdateTaskbarTab(); }};
};
