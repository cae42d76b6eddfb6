#pragma once

#include <memory>
#include <vector>

#include "containers/TabStripOwner.h"
#include "items/DockPosition.h"
#include "platform/glazier.h"

class IDataContext;
class WTabStripTab;
class _ICmnUI_UIItemContainerData;

// What the glyph on a tab does.
class ButtonStrategy {
public:
    virtual ~ButtonStrategy() = default;
    virtual void DoAction(bool confirmed) = 0;
    virtual bool HasButton() const = 0;
    virtual TmsStringT<wchar_t> GetIcon() const = 0;

    WTabStripTab* tab = nullptr;
};
class DoActionClose : public ButtonStrategy {
public:
    void DoAction(bool confirmed) override;  // after the click, since it deletes the tab
    bool HasButton() const override { return true; }
    TmsStringT<wchar_t> GetIcon() const override { return L"guid://ca8e1756-01f8-49cc-99cb-ff64e664bf5e"; }
};
class DoNothing : public ButtonStrategy {
public:
    void DoAction(bool) override {}
    bool HasButton() const override { return false; }
    TmsStringT<wchar_t> GetIcon() const override { return {}; }
};

// The strip's lengths and colours, as its tabs need them.
struct TabStripLook {
    const CoordinateSystem* system = &CoordinateSystem::Get(0);
    int side = Glazier::TabSide_Top;
    const Glazier::TabStyle* style = nullptr;
};

class WTabStripTab : public Glazier::WHotTrackedLikeThing {
public:
    using Str = TmsStringT<wchar_t>;
    using ShowTip = std::function<void(const Str& text, CPoint point, const CRect& rect)>;

    WTabStripTab(Glazier::IMixinHost* host, ITabStripOwner* owner, const TabStripLook& look, const Str& id, const Str& icon,
                 const Str& caption, const Str& tooltip, std::unique_ptr<ButtonStrategy> strategy, int minimumLength,
                 ShowTip showTip);
    ~WTabStripTab() override;

    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;
    virtual void Paint(const Framework::DCXCDC& dc);
    virtual int GetPreferredLength();

    const Str& GetId() const { return GetName(); }
    const Str& GetCaption() const { return caption; }
    bool IsSpecial() const;  // no view stands behind it
    bool IsSelected() const { return selected; }
    void SetSelected(bool select);
    void ApplyStyle();  // the strip's colours have changed
    ITabStripOwner* GetOwner() const { return owner; }

protected:
    void LayoutParts(const CRect& newRect) override;
    void OnThingHotChanged() override;
    bool ThingWantTip() override { return !tooltip.IsEmpty(); }
    bool OnShowTooltip(CPoint point) override;

private:
    const Glazier::TabStateStyle& GetStateStyle() const;
    const Glazier::IMetrics& GetMetrics() const { return GetHost()->MixinHostMetrics(); }
    int InnerMargin() const;
    bool HasIcon() const;

    ITabStripOwner* owner;
    const TabStripLook& look;
    Str icon;
    Str caption;
    Str tooltip;
    std::unique_ptr<ButtonStrategy> strategy;
    int minimumLength;
    ShowTip showTip;
    bool selected = false;
    CRect iconRect;
    CRect textRect;
    Glazier::WFontGlyphButton closeButton;
};

// The row of tabs of a view host. Windowless: it lives in the host's window as a mixin.
class WTabStripMixin : public Glazier::WHotTrackedLikeThing {
public:
    using Str = TmsStringT<wchar_t>;

    static constexpr const wchar_t* NewTabId = L"m_NewTabButton";
    static constexpr const wchar_t* WelcomeTabId = L"m_WelcomeScreenButton";

    WTabStripMixin(Glazier::IMixinHost* host, ITabStripOwner* owner, IDataContext* context);
    ~WTabStripMixin() override;

    virtual void SetActiveTab(const Str& id);  // lays the tabs out, too
    virtual void AddTab(const Str& id, const Str& icon, const Str& caption, const Str& tooltip,
                        std::unique_ptr<ButtonStrategy> strategy);
    // Where a tab dragged along the strip would go; -1: it stays.
    virtual int GetDropIndex(CPoint point, int draggedIndex);
    virtual void Paint(const Framework::DCXCDC& dc);

    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;

    void RebuildTabs(_ICmnUI_UIItemContainerData* pages, bool withIcons);
    int TabIndexAt(CPoint point) const;  // -1: none
    bool HasWelcomeTab() const;
    void SetMetrics();  // takes the owner's styles anew
    void SetHostActive(bool active);
    bool IsHostActive() const { return hostActive; }
    void SetSide(int side, const CoordinateSystem& system);
    void SetTooltips(const Str& welcome, const Str& newTab);

    bool IsEmpty() const { return tabs.empty(); }
    int GetCount() const { return static_cast<int>(tabs.size()); }
    const WTabStripTab* GetTab(int index) const;  // null past the end
    WTabStripTab* FindTab(const Str& id) const;
    const Str& GetActiveTabId() const { return activeTab; }
    CRect GetPartRect(const Str& id) const;  // of a tab or a button
    const Glazier::TabStyle& GetStyle() const { return *look.style; }

    bool newTabAsTab = false;
    bool welcomeAllowed = true;
    int minimumTabLength = 0;  // in pixels
    bool closableTabs = true;
    bool stripButtons = true;  // else the tabs shrink until they fit
    int separatorInset = 0;
    Framework::ImageList images;

protected:
    bool OnMouseDown(int button, CPoint point, unsigned flags) override;
    bool OnMouseUp(int button, CPoint point, unsigned flags) override;

private:
    CSize GetButtonSize() const;
    int UnitLength() const;
    void LayoutWithOverflow();
    void LayoutShrunk();
    void PlaceTabs(const std::vector<int>& lengths, CRect area);
    void PlaceButtons(size_t placed);
    void PaintSeparators(const Framework::DCXCDC& dc);
    void ShowTabList();
    void ShowButtonTooltip(const Str& text, CPoint point, const CRect& rect);
    void ResetMixins();

    ITabStripOwner* owner;
    IDataContext* context;
    TabStripLook look;
    MixinList children;
    std::vector<std::unique_ptr<WTabStripTab>> tabs;
    Str activeTab;
    bool hostActive = false;
    Glazier::WFontGlyphButton newTabButton;
    Glazier::Button<Glazier::WHotTrackedLikeThing> welcomeButton;
    Glazier::WFontGlyphButton tabListButton;
    int pressedLeft = -1;
    int pressedMiddle = -1;
};
