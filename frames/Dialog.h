#pragma once

#include <map>

#include "frames/FrameWindow.h"

class IPopupDialogOwner;
class WCmnUI_ToolBarData;
class _ICmnUI_UIItem;

enum CMNUI_FLYOUT_ANIMATION_STYLE : int { CMNUI_FLYOUT_NO_ANIMATION = 0 };

// A dialog. It may also be shown as a pop-up, a flyout, a widget or a tooltip.
class WDialog : public WFrameWindow {
public:
    WDialog(IParent* parent, const WXmlNode& node, IDataContext* context);
    ~WDialog() override;

    bool Show() override;
    void Hide() override;
    Str GetQualifiedId() override { return L"dialog:" + GetId(); }
    Str GetTypeName() override { return L"dialog"; }
    WXmlCompositeNode* FindStateNode() override;

    bool IsResizable() override;
    // Width of the strip with the size grip, at the right and at the bottom. In pixels at 96 dpi.
    static constexpr int gripperBand = 7;
    std::pair<unsigned, unsigned> GetGrowthAnchors() override { return growthAnchors; }
    void InflateFrame(const CRect& insets) override;
    bool HasSeveralViews(const Str&) override { return false; }
    bool HasSeveralViewHosts(const Str&) override { return false; }
    IVisual* CreateVisual() override;
    void OnClosing() override;
    bool EndModalLoop() override;

    bool IsFlyout() override { return flyout; }
    void Tile(const Str&, bool) override {}
    Framework::Internal::IViewHost* CombineViewHosts(const Str&) override { return nullptr; }

    virtual bool ShowAsPopup(IPopupDialogOwner* owner, bool focusOnShow);
    virtual bool ShowAsFlyout(IPopupDialogOwner* owner, WCmnUI_ToolBarData* barData,
                              CMNUI_FLYOUT_ANIMATION_STYLE animation);
    virtual bool ShowAsPopupWidget(CWnd* owner, const CRect& rect, bool cursorFade, bool clipToHost,
                                   bool hoverWatch);
    virtual bool ShowAsTooltip();

    bool IsModeless();
    bool IsDialUp();
    bool HasCloseButton();
    bool HasMaximizeButton();
    Str GetDefaultPushButton();
    Str GetInitialFocus();
    const Str& GetAnchored() const { return anchored; }
    bool IsEnding() const { return ending; }
    bool Accept();  // fires "onOK"; false: the handler has failed, and the dialog stays open
    void RestoreShortcutTable();
    void SetGrowthAnchors(unsigned horizontal, unsigned vertical) { growthAnchors = {horizontal, vertical}; }

    // Fills `items` with all combo boxes, sliders and spinners that have been created. The keys are their
    // GUIDs.
    void GetControlItemsInDialog(std::map<WCmnUI_Guid, _ICmnUI_UIItem*>& items);

protected:
    // Shows the visual that was just created. If there is none, or it cannot be shown, hides the dialog and
    // returns false.
    bool ShowVisual();

private:
    void RemoveFromMainFrame();

    bool ending = false;
    bool forcedModeless = false;
    bool flyout = false;
    Str anchored;
    Str savedShortcutTable;
    std::pair<unsigned, unsigned> growthAnchors{Anchor_Left, Anchor_Top};
};
