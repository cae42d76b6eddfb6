#include "buttons/BaseWindowedItemImpl.h"

#include "platform/resources.h"
#include "uiconfig/GlobalItemProperties.h"

namespace {

constexpr UINT kControlId = 10001;

}  // namespace

template <class T>
int WBaseWindowedItemImpl<T>::GetToolTipText(TmsStringT<wchar_t>& text) const {
    if (!T::GetToolTipText(text)) {
        text = {};
        return 0;
    }
    // If the button is too small, its caption may be cut off, and the tooltip is needed.
    const CRect rect = this->GetLayoutRect();
    auto* const self = const_cast<WBaseWindowedItemImpl*>(this);  // measuring fills a cache
    const CSize preferred = self->GetLayoutProperties(CMNUI_DOCK_POSITION(CMNUI_DOCK_TOP)).preferred;
    if (rect.Width() < preferred.cx || rect.Height() < preferred.cy) return 1;

    TmsStringT<wchar_t> caption;
    this->GetCaptionText(caption);
    if (text.GetLength() > StripMenuText(caption).GetLength()) return 1;
    text = {};
    return 0;
}

template <class T>
int WBaseWindowedItemImpl<T>::CreateButton(CButton& button, DWORD style, CWnd* parent) {
    GetControl().SetForceRefresh(true);
    const TmsStringT<wchar_t>& caption = this->GlobalProperties().GetCaption();
    if (!button.Create(caption, style, this->GetLayoutRect(), parent, kControlId)) return 0;
    this->window = &button;
    return T::CreateItem(parent);
}

template class WBaseWindowedItemImpl<WCmnUI_UIItem_Wnd>;
