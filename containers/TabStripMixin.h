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

// What a strip's tabs share.
struct TabStripLook {
    const CoordinateSystem* system = &CoordinateSystem::Get(0);
    int side = Glazier::TabSide_Top;
    const Glazier::TabStyle* style = nullptr;
    int minimumTabLength = 0;     // in units of 96 an inch
    Framework::ImageList images;  // empty: icons by their own names only

    Glazier::Font GetFont() const;  // turned where the tabs are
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
    bool IsSpecial() const;  // no view stands behind it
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
    int GetInnerMargin() const;  // both sides of the caption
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

// The row of tabs of a view host. Windowless: it lives in the host's window as a mixin.
class WTabStripMixin : public Glazier::WHotTrackedLikeThing {
public:
    using Str = TmsStringT<wchar_t>;

    static constexpr const wchar_t* NewTabId = L"m_NewTabButton";
    static constexpr const wchar_t* WelcomeTabId = L"m_WelcomeScreenButton";

    WTabStripMixin(Glazier::IMixinHost* host, ITabStripOwner* owner);
    ~WTabStripMixin() override;

    virtual void SetActiveTab(const Str& id);  // lays the tabs out, too
    virtual void AddTab(const TabStripEntry& entry, std::unique_ptr<ButtonStrategy> strategy);
    // Where a tab dragged along the strip would go; -1: it stays.
    virtual int GetDropIndex(CPoint point, int draggedIndex);
    virtual void Paint(const Framework::DCXCDC& dc);

    LRESULT MixinWindowProc(UINT message, WPARAM wParam, LPARAM lParam, int& handled) override;

    void SetDataContext(IDataContext* newContext) { context = newContext; }
    void RebuildTabs(_ICmnUI_UIItemContainer& pages, bool withIcons);  // keeps those that are as before
    int TabIndexAt(CPoint point) const;                                // -1: none
    void ForgetPress() { pressedLeft = -1; }                           // it has become a drag, and no click
    bool HasWelcomeTab() const;
    void SetMetrics();  // takes the owner's styles anew
    void SetHostActive(bool active);
    bool IsHostActive() const { return hostActive; }
    void SetSide(int side, const CoordinateSystem& system);
    void SetTooltips(const Str& welcome, const Str& newTab);
    void SetImages(const Framework::ImageList& images) { look.images = images; }
    void SetMinimumTabLength(int units) { look.minimumTabLength = units; }

    bool IsEmpty() const { return tabs.empty(); }
    int GetCount() const { return static_cast<int>(tabs.size()); }
    const WTabStripTab* GetTab(int index) const;  // null past the ends
    const WTabStripTab* FindTab(const Str& id) const;
    const WTabStripTab* GetLastShownTab() const;  // of those that fit; null: there is none
    const Str& GetActiveTabId() const { return activeTab; }
    int GetLength(bool minimum) const;  // with room for all tabs
    Glazier::Font GetFont() const { return look.GetFont(); }
    int GetLeastLength() const;  // with room for one, the list of the others and the new-tab button
    CRect GetPartRect(const Str& id) const;  // of a tab; any other id means the new-tab button
    const Glazier::TabStyle& GetStyle() const { return *look.style; }

    bool hasNewTab = true;
    bool newTabAsTab = false;
    bool welcomeAllowed = true;
    bool closableTabs = true;
    bool stripButtons = true;  // else the tabs shrink until they fit
    int separatorInset = 0;    // in units of 96 an inch

protected:
    bool OnMouseDown(int button, CPoint point, unsigned flags) override;
    bool OnMouseUp(int button, CPoint point, unsigned flags) override;

private:
    // The list belongs to the frame of the tabs, as its data source does.
    struct ListOwner : WBasePopupDialogOwner {
        IDataContext* PopupGetDataContext() override { return context; }
        IDataContext* context = nullptr;
    };

    int GetButtonLength() const;
    int GetUnitLength() const;  // of a tab that is cut off
    void LayoutWithOverflow();
    bool LayoutBeside(int listButtons);  // without one: only if all tabs are to be seen
    void LayoutShrunk();
    int PlaceTabs(const std::vector<int>& lengths, const CRect& area);  // where the next one would begin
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
