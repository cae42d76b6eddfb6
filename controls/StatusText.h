/*
 * Declares an item that shows a picture or a caption and takes no focus, but can pass clicks on to
 * the program and open a context menu. The bound properties are the input; the has... flags record
 * which kind of content they gave last. The handlers compare old and new flags to decide whether
 * the layout must change, and the layout and paint methods choose their path by the same flags.
 */
#pragma once

#include <array>
#include <optional>
#include <unordered_map>

#include "binding/ListItem.h"
#include "buttons/ItemControl.h"
#include "controls/UIItem_StatusText.h"
#include "items/LatePictures.h"
#include "xplatform/grids/Hash3Fields.h"

// Shows the first of these that is set: the picture of "xmlItem", the icon, the picture of "item", a caption
// of one or several lines.
class WCmnUI_StatusText : public WItemControl<WCmnUI_StatusText, WCmnUI_UIItem_StatusText> {
public:
    explicit WCmnUI_StatusText(WCmnUI_GlobalItemProperties& properties);
    ~WCmnUI_StatusText() override;

    int CreateItem(_ICmnUI_UIItemContainer& container) override;
    using WCmnUI_UIItem::CreateItem;

    int DoesItemAcceptFocus() const override { return 0; }
    int IsMnemonicHandled(MSG*) override { return 0; }
    int OnItemLButtonDown(unsigned flags, CPoint point) override;
    int OnItemLButtonDblClk(unsigned flags, CPoint point) override;
    int OnItemRButtonUp(unsigned flags, CPoint point) override;
    int OnItemContextMenu(CWnd* window, CPoint point) override;
    int GetToolTipText(TmsStringT<wchar_t>& text) const override;

    Glazier::Font GetItemFont() override;
    unsigned long GetItemTextColor() const override;
    int GetItemAppearance(CMNUI_ITEM_APPEARANCE& appearance) const override;

    // The second parameter is not used; the height depends on the width alone.
    int GetHeightForSpecificWidth(int width, bool minimum) override;
    bool CaptionChangedAffectsLayout() const override;

    void UpdateFromBindings(bool force) override;
    static BindingMap GetBindingMap();

protected:
    Framework::LayoutProperties CalculateLayoutProperties(CMNUI_DOCK_POSITION dock) override;
    CRect GetPadding() override;
    void DrawUIItem(const Framework::DCXCDC& dc) override;
    void UpdateAvailableForIcon() override;
    void UpdateAvailableForImageList() override {
        latePictures.Watch();
        InvalidateItem(1);
    }

private:
    using Text = ITamsoBinding<TmsStringT<wchar_t>>;
    using Number = ITamsoBinding<int>;

    void OnTextChanged();
    void OnStyleChanged();
    // isData marks a bound value, in which "&" is a plain character.
    void ShowText(const TmsStringT<wchar_t>& shown, bool isData);
    bool IsLiteral() const;
    void OnListItemChanged();
    void OnXmlItemChanged();
    void OnLooksChanged();

    const TmsStringT<wchar_t>& GetIconName() const;
    TmsUtils::comlike_ptr<Framework::IImage> GetXmlItemImage() const;
    // False for an item without a bitmap, since its text is shown as the caption instead.
    bool ShowsListItemImage() const { return hasItem && item.GetValue().HasBitmap(); }
    CSize GetListItemSize() const;
    bool IsMultiLine() const;
    bool HasBorder() const { return border.GetValue() == L"solid"; }

    // A widthLimit of 0 measures without wrapping. The limit includes padding and, if withBorder
    // is set, the border.
    CSize MeasureCaption(int widthLimit, bool withBorder);
    Framework::LayoutProperties MeasureSingleLine(CMNUI_DOCK_POSITION dock);
    bool IsWidthSetByUser();
    Framework::LayoutProperties MeasureLines();
    int GetTextWidth();  // the width at which lines should wrap; 0: not given
    int FireMouseEvent(IEventBinding& event, unsigned flags);

    void DrawIcon(const Framework::DCXCDC& dc, const WCmnUI_ItemAppearanceState& state);
    void DrawListItem(const Framework::DCXCDC& dc, const WCmnUI_ItemAppearanceState& state);

    Text text;
    ITamsoBinding<WCmnUI_ListItem> item;
    ITamsoBinding<WXmlNode> xmlItem;
    Number multiLine;
    Number multiLineFixed;
    Text appearance;
    Text style;
    Text justification;
    Text border;
    ITamsoBinding<unsigned long> background;
    Number iconSize;
    Number iconTightFit;
    Number wrapWidth;
    Number fillAvailWidth;
    ITamsoBinding<WCmnUI_Guid> contextMenu;
    ITamsoBinding<CSize> contentSize;
    Number preserveAspectRatio;
    Number iconSupportsEffect;
    IEventBinding onClick;
    IEventBinding onDoubleClick;

    bool isRefreshing = false;  // all values are being read again, so OnLooksChanged does nothing
    // Also true if only contentSize is set, so room can be kept for an item without a size.
    bool hasItem = false;
    bool hasItemText = false;  // the caption is the text of "item"
    bool hasXmlItem = false;
    // Kept only to notice in UpdateAvailableForIcon that an icon appeared or went. Painting and
    // layout ask GetIconName.
    bool hasIcon = false;
    LatePictures latePictures{ImageListBinding()};

    // Cache of the caption's size by font, dpi and width limit, because a layout asks for the height at many
    // widths.
    std::optional<TmsStringT<wchar_t>> measuredText;
    // The width limit in the key is what remains for the text after padding, border and spare, and
    // the stored size is that of the text alone. A change of padding or border therefore needs no
    // reset.
    std::unordered_map<std::array<int, 3>, CSize, Hash3Fields> extents;
};
