#pragma once

#include <memory>
#include <vector>

#include "containers/BasePopupDialogOwner.h"
#include "containers/TabStripOwner.h"
#include "items/DockPosition.h"
#include "platform/glazier/things.h"

class IDataContext;
class WTabStripTab;
class _ICmnUI_UIItemContainer;

// What the button on a tab does.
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
    // Posts a call that closes the view. Closing it at once could delete the tab while its button still
    // handles the click.
    void DoAction(bool confirmed) override;
    bool HasButton() const override { return true; }
    TmsStringT<wchar_t> GetIcon() const override { return L"guid://ca8e1756-01f8-49cc-99cb-ff64e664bf5e"; }
};
class DoNothing : public ButtonStrategy {
public:
    void DoAction(bool) override {}
    bool HasButton() const override { return false; }
    TmsStringT<wchar_t> GetIcon() const override { return {}; }
};

// The look that all tabs of a strip share.
struct TabStripLook {
    const CoordinateSystem* system = &CoordinateSystem::Get(0);
    int side = Glazier::TabSide_Top;
    const Glazier::TabStyle* style = nullptr;
    int minimumTabLength = 0;     // in pixels at 96 dpi
    Framework::ImageList images;  // empty: the library's own are used

    Glazier::Font GetFont() const;  // turned for tabs at the left or right
};

struct TabStripEntry {
    TmsStringT<wchar_t> id;
    TmsStringT<wchar_t> icon;
    TmsStringT<wchar_t> caption;
    TmsStringT<wchar_t> tooltip;

    bool operator==(const TabStripEntry&) const = default;
};

class WTabStripTab : public Glazier::WHotTrackedLikeThing {
public:
    using Str = TmsStringT<wchar_t>;

    WTabStripTab(Glazier::IMixinHost* host, ITabStripOwner* owner, const TabStripLook& look,
                 const TabStripEntry& entry, std::unique_ptr<ButtonStrategy> strategy);

    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;
    virtual void Paint(const Framework::DCXCDC& dc);
    virtual int GetPreferredLength();

    const TabStripEntry& GetEntry() const { return entry; }
    const Str& GetId() const { return entry.id; }
    bool IsSpecial() const;  // the welcome or new-tab button, not a view
    bool IsSelected() const { return selected; }
    void SetSelected(bool select);
    ITabStripOwner* GetOwner() const { return owner; }

protected:
    void LayoutParts(const CRect& newRect) override;
    void OnThingHotChanged() override { HotTrackInvalidate(rect); }
    bool ThingWantTip() override { return !entry.tooltip.IsEmpty() || IsCaptionCut(); }
    void ThingGetTipInfo(Glazier::ThingTipInfo& info) override;

private:
    const Glazier::TabStateStyle& GetStateStyle() const {
        return look.style->states[(selected ? 1 : 0) + (ThingIsHot() ? 2 : 0)];
    }
    const Glazier::IMetrics& GetMetrics() const { return GetHost()->MixinHostMetrics(); }
    int GetInnerMargin() const;  // on each side of the caption
    bool ShowsClose() const;
    CRect GetCaptionPlace() const;
    bool IsCaptionCut() const;

    ITabStripOwner* owner;
    const TabStripLook& look;
    TabStripEntry entry;
    std::unique_ptr<ButtonStrategy> strategy;
    bool selected = false;
    CRect iconRect;
    CRect textRect;
    Glazier::WFontGlyphButton closeButton;
};

// The row of tabs of a view host. It has no window of its own, but is a mixin of the host's window.
class WTabStripMixin : public Glazier::WHotTrackedLikeThing {
public:
    using Str = TmsStringT<wchar_t>;

    static constexpr const wchar_t* NewTabId = L"m_NewTabButton";
    static constexpr const wchar_t* WelcomeTabId = L"m_WelcomeScreenButton";

    WTabStripMixin(Glazier::IMixinHost* host, ITabStripOwner* owner);
    ~WTabStripMixin() override;

    virtual void SetActiveTab(const Str& id);  // also lays out the tabs
    virtual void AddTab(const TabStripEntry& entry, std::unique_ptr<ButtonStrategy> strategy);
    // Returns the index at which a dragged tab would be inserted. -1: the point is outside the strip or in
    // the middle of a tab, or the tab would stay where it is.
    virtual int GetDropIndex(CPoint point, int draggedIndex);
    virtual void Paint(const Framework::DCXCDC& dc);

    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;

    void SetDataContext(IDataContext* newContext) { context = newContext; }
    void RebuildTabs(_ICmnUI_UIItemContainer& pages, bool withIcons);  // does nothing if no tab has changed
    int TabIndexAt(CPoint point) const;                                // -1: none
    void CancelPress() { pressedLeft = -1; }  // to be called when a press has become a drag
    bool HasWelcomeTab() const;
    void SetMetrics();  // reads the owner's styles again
    void SetHostActive(bool active);
    bool IsHostActive() const { return hostActive; }
    void SetSide(int side, const CoordinateSystem& system);
    void SetTooltips(const Str& welcome, const Str& newTab);
    void SetImages(const Framework::ImageList& images) { look.images = images; }
    void SetMinimumTabLength(int units) { look.minimumTabLength = units; }

    bool IsEmpty() const { return tabs.empty(); }
    int GetCount() const { return static_cast<int>(tabs.size()); }
    const WTabStripTab* GetTab(int index) const;  // null: no such tab
    const WTabStripTab* FindTab(const Str& id) const;
    const WTabStripTab* GetLastShownTab() const;  // null: no tab is shown
    const Str& GetActiveTabId() const { return activeTab; }
    int GetLength(bool minimum) const;  // total length of the tabs; `minimum`: with all as short as possible
    Glazier::Font GetFont() const { return look.GetFont(); }
    int GetLeastLength() const;              // room for one tab, the list button and the new-tab button
    CRect GetPartRect(const Str& id) const;  // the rectangle of a tab; any other id means the new-tab button
    const Glazier::TabStyle& GetStyle() const { return *look.style; }

    bool hasNewTab = true;
    bool newTabAsTab = false;
    bool welcomeAllowed = true;
    bool closableTabs = true;
    // True: if there are too many tabs, some are hidden, and a button lists all. False: the tabs are only
    // shortened.
    bool stripButtons = true;
    int separatorInset = 0;  // in pixels at 96 dpi

protected:
    bool OnMouseDown(int button, CPoint point, unsigned flags) override;
    bool OnMouseUp(int button, CPoint point, unsigned flags) override;

private:
    // The owner of the pop-up that lists the tabs. The pop-up opens in the data context of ViewHostDS, which
    // has the list.
    struct ListOwner : WBasePopupDialogOwner {
        IDataContext* PopupGetDataContext() override { return context; }
        IDataContext* context = nullptr;
    };

    int GetButtonLength() const;
    int GetUnitLength() const;  // length of the shortest possible tab
    void LayoutWithOverflow();
    // `listButtons`: 1 leaves room for the button that lists the tabs, 0 does not. Returns false if the
    // button is needed, but `listButtons` is 0.
    bool LayoutWithButtons(int listButtons);
    void LayoutShrunk();
    // Returns where a further tab would begin.
    int PlaceTabs(const std::vector<int>& lengths, const CRect& area);
    void PlaceButtons(int next, bool hasHiddenTabs);
    void PaintSeparators(const Framework::DCXCDC& dc);
    void ShowTabList();

    ITabStripOwner* owner;
    IDataContext* context = nullptr;
    TabStripLook look;
    MixinList children;
    std::vector<std::unique_ptr<WTabStripTab>> tabs;
    Str activeTab;
    bool hostActive = false;
    Glazier::WFontGlyphButton newTabButton;
    Glazier::Button<Glazier::WHotTrackedLikeThing> welcomeButton;
    Glazier::WFontGlyphButton tabListButton;
    ListOwner listOwner;
    int pressedLeft = -1;
    int pressedMiddle = -1;
};
