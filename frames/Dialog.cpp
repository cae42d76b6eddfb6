#include "frames/Dialog.h"

#include "binding/ReadBind.h"
#include "commandbars/IShortCutKeyMgr.h"
#include "core/IFrameWrkMgr.h"
#include "core/PlatformCreators.h"
#include "frames/CustomTooltipElement.h"
#include "frames/MFCPopupDialogVisual.h"
#include "frames/MFCPopupWidgetVisual.h"
#include "frames/MFCTooltipVisual.h"
#include "frames/MainFrame.h"
#include "frames/UserInterfaceMgr.h"
#include "items/IItemBundle.h"
#include "items/IUIItem.h"
#include "items/KnownGuids.h"
#include "uiconfig/GlobalItemProperties.h"

namespace {

using Str = TmsStringT<wchar_t>;
using Glazier::FrameType;

template <class T>
T ReadBound(IElement& element, LayoutAttribute name, const T& absent) {
    const Str text = element.Attribute(name).GetString();
    const Framework::DocumentPlace place(element.GetNode(), name.path + 1);
    return text.IsEmpty() ? absent : Framework::ReadBoundValue<T>(element.ResolveDataContext(), text, absent);
}

bool ReadBoundFlag(IElement& element, LayoutAttribute name, bool absent) {
    return ReadBound<int>(element, name, absent) != 0;
}

ICmnUI_ShortCutKeyMgr* ShortCuts(IElement& element) {
    return InterfaceOf<ICmnUI_ShortCutKeyMgr>(element.GetFrameworkManager());
}

}  // namespace

WDialog::WDialog(IParent* parent, const WXmlNode& dialogNode, IDataContext* context)
    : WFrameWindow(parent, dialogNode, context), anchored(Attribute(L"@anchored").GetString()) {
    const auto flag = [&](LayoutAttribute name) { return Attribute(name).GetBool(); };
    if (flag(L"@flyout")) SetId(WCmnUI_Guid::NewGuid().GetString());
    windowKind = DialogWindow;
    if (flag(L"@popUp"))
        chromeKind = WDialog::IsResizable()  ? FrameType::ResizablePopup
                     : flag(L"@closeButton") ? FrameType::PopupWithClose
                                             : FrameType::Popup;
    else if (flag(L"@dialUp"))
        chromeKind = FrameType::DialUp;
    else if (IsModeless())
        windowKind = ToolWindow;
}

WDialog::~WDialog() {
    RemoveFromMainFrame();
    WDialog::Hide();
}

void WDialog::RemoveFromMainFrame() {
    if (auto* main = dynamic_cast<IMainFrame*>(FindMainFrame())) main->RemoveFloatingFrame(this);
}

WXmlCompositeNode* WDialog::FindStateNode() {
    // A flyout saves no state, because its id is new each time.
    return Attribute(L"@flyout").GetBool() ? nullptr : WFrameWindow::FindStateNode();
}

bool WDialog::IsModeless() {
    return forcedModeless || Attribute(L"@modeless").GetBool() || Attribute(L"@popUp").GetBool();
}
bool WDialog::IsDialUp() { return Attribute(L"@dialUp").GetBool(); }
bool WDialog::IsResizable() { return ReadBoundFlag(*this, L"@resizable", false); }
bool WDialog::HasCloseButton() { return ReadBoundFlag(*this, L"@closeButton", true); }
bool WDialog::HasMaximizeButton() { return ReadBoundFlag(*this, L"@maximizeButton", false); }
Str WDialog::GetDefaultPushButton() { return ReadBound<Str>(*this, L"@defaultPushButton", kOkItem); }
Str WDialog::GetInitialFocus() { return ReadBound<Str>(*this, L"@initialFocus", L""); }

void WDialog::InflateFrame(const CRect& insets) {
    if (auto* sizing = dynamic_cast<WSizingMixin*>(visual)) sizing->InflateSavedRect(insets);
}

IVisual* WDialog::CreateVisual() { return new WMFCDialogVisual(this); }

bool WDialog::Show() {
    ICmnUI_ShortCutKeyMgr* shortCuts = ShortCuts(*this);
    const Str table = ReadBound<Str>(*this, L"@shortCutsTable", L"");
    if (shortCuts && !table.IsEmpty()) {
        savedShortcutTable = shortCuts->GetActiveTableID();
        shortCuts->SetActiveTable(table);
    }
    if (!WFrameWindow::Show()) {
        RestoreShortcutTable();
        return false;
    }
    if (!IsModeless())
        if (WUserInterfaceMgr* manager = GetUIManager()) manager->CloseElement(this);
    return true;
}

bool WDialog::EndModalLoop() {
    auto* const window = visual ? dynamic_cast<CDialog*>(visual->GetWindow()) : nullptr;
    if (!window || IsModeless() || !window->IsModal()) return false;
    if (!std::exchange(ending, true)) window->EndDialog(IDABORT);
    return true;
}

bool WDialog::Accept() {
    WUserInterfaceMgr* const manager = GetUIManager();
    ending = true;
    // Requests closing first. Otherwise the dialog would still count as open, and the handler of "onOK" could
    // not open it again.
    if (manager && IsModeless()) manager->CloseElementLater(this);
    if (FireEvent(L"onOK", true) != HandlerFailed) return true;
    ending = false;
    if (manager) manager->CancelClosing(this);
    return false;
}

void WDialog::RestoreShortcutTable() {
    const Str former = std::exchange(savedShortcutTable, Str());
    if (former.IsEmpty()) return;
    // If a dialog that was opened after this one has set its own shortcut table, that table stays active.
    // When the later dialog closes, it activates `former`, the table from before this dialog.
    if (WUserInterfaceMgr* manager = GetUIManager()) {
        const std::vector<WFrameWindow*>& frames = manager->GetOpenFrames();
        for (auto later = std::ranges::find(frames, this); later != frames.end(); ++later)
            if (auto* dialog = dynamic_cast<WDialog*>(*later);
                dialog && !dialog->savedShortcutTable.IsEmpty()) {
                dialog->savedShortcutTable = former;
                return;
            }
    }
    if (ICmnUI_ShortCutKeyMgr* shortCuts = ShortCuts(*this)) shortCuts->SetActiveTable(former);
}

void WDialog::Hide() {
    flyout = false;
    if (visual) {
        RestoreShortcutTable();
        ending = true;
    }
    WFrameWindow::Hide();
}

void WDialog::OnClosing() {
    RemoveFromMainFrame();
    ending = true;
    WFrameWindow::OnClosing();
    if (!IsModeless()) return;  // a modal dialog is closed by Show(), after its modal loop
    if (WUserInterfaceMgr* manager = GetUIManager()) manager->CloseElementLater(this);
}

bool WDialog::ShowVisual() {
    if (visual) userVisible = true;
    if (!visual || !visual->Create()) {
        Hide();
        return false;
    }
    if (WUserInterfaceMgr* manager = GetUIManager()) manager->AddOpenFrame(this);
    return true;
}

bool WDialog::ShowAsPopup(IPopupDialogOwner* owner, bool focusOnShow) {
    if (visual) return true;
    const Busy opening(this);
    MarkShown();
    forcedModeless = true;
    visual = new WMFCPopupDialogVisual(this, owner, focusOnShow);
    if (!ShowVisual()) return false;
    if (auto* main = dynamic_cast<IMainFrame*>(FindMainFrame())) main->AddFloatingFrame(this);
    return true;
}

bool WDialog::ShowAsFlyout(IPopupDialogOwner* owner, WCmnUI_ToolBarData* barData,
                           CMNUI_FLYOUT_ANIMATION_STYLE animation) {
    if (visual) return true;
    const Busy opening(this);
    MarkShown();
    if (const auto create = Framework::UI::Experimental::GetVisualCreators().flyout)
        visual = create(*this, *owner, barData, animation);
    flyout = true;
    return ShowVisual();
}

bool WDialog::ShowAsPopupWidget(CWnd* owner, const CRect& rect, bool cursorFade, bool clipToHost,
                                bool hoverWatch) {
    if (visual) {
        if (auto* widget = dynamic_cast<WMFCPopupWidgetVisual*>(visual)) widget->MoveTo(owner, rect);
        return true;
    }
    const Busy opening(this);
    MarkShown();
    forcedModeless = true;  // otherwise OnClosing would not close the dialog
    Attribute(L"@noPadding").SetString(L"true");
    visual = new WMFCPopupWidgetVisual(this, owner, rect, cursorFade, Attribute(L"@dropShadow").GetBool(true),
                                       clipToHost, hoverWatch, Attribute(L"@popUpMode").GetString(L"widget"));
    return ShowVisual();
}

bool WDialog::ShowAsTooltip() {
    if (dynamic_cast<WMFCTooltipVisual*>(visual)) return true;
    const Busy opening(this);
    MarkShown();
    forcedModeless = true;
    auto* tooltip = dynamic_cast<WCustomTooltip*>(this);
    if (!tooltip) {
        Hide();
        return false;
    }
    auto* tooltipVisual = new WMFCTooltipVisual(tooltip);
    // Creates the tooltip on the monitor with the pointer, where it will appear.
    POINT pointer = {};
    GetCursorPos(&pointer);
    tooltipVisual->FrameData().SetPosition(CPoint(pointer));
    tooltipVisual->FrameData().SetScale(tooltip->scale);
    visual = tooltipVisual;
    return ShowVisual();
}

void WDialog::GetControlItemsInDialog(std::map<WCmnUI_Guid, _ICmnUI_UIItem*>& items) {
    items.clear();
    Walk([&](IElement* element) {
        auto* bundle = dynamic_cast<_ICmnUI_ItemBundle*>(element->GetVisual());
        _ICmnUI_UIItem* item = bundle && !element->GetId().IsEmpty() ? bundle->GetItem(1, false) : nullptr;
        if (!item) return true;
        const Str type = const_cast<WCmnUI_GlobalItemProperties&>(item->GetGlobalProperties()).GetType();
        if (type == L"comboBox" || type == L"cellCombo" || type == L"slider" || type == L"spinner")
            items[WCmnUI_Guid(element->GetId())] = item;
        return true;
    });
}
