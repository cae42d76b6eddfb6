#pragma once

#include "binding/ControlProp.h"
#include "items/Control.h"
#include "items/ElementFactory.h"
#include "items/LabeledControl.h"
#include "items/UIItem_Wnd.h"
#include "items/UnwrittenChange.h"
#include "platform/glazier/images.h"

// Base of controls in which a single object has the bindable properties, is the item that a container places,
// and often is the native window, too:
//
//     class WFoo : public ClassicControl<WFoo, WCmnUI_Control, WCmnUI_UIItem_Wnd, CFoo>
//
// - `Self` is the class of the control. Its GetBindingMap returns the properties that `Self` adds to those of
// `Bound`.
// - `Bound` has the common properties. It is WCmnUI_Control or a class derived from it.
// - `Item` is the item that a container places.
// - `Native` is the native window. It is left out if `Item` is a window itself, or if the control needs no
// window.
//
// With `Native`, the control also overrides CreateItem. The override usually calls OnItemCreated, creates the
// window, sets `window` and calls Item::CreateItem, in this order.
//
// The source file of the control registers the element:
//
//     const ElementRegistration<ElementFactory<WFoo>> foo_factoryfactory(L"foo");
template <class Self, class Bound, class Item, class... Native>
class ClassicControl : public Native..., public Item, public Bound, public IPendingChanges {
public:
    explicit ClassicControl(WCmnUI_GlobalItemProperties& properties) : Bound(properties) {}
    explicit ClassicControl(
        WCmnUI_GlobalItemProperties& properties) requires std::is_base_of_v<WCmnUI_LabeledControl, Bound>
        : Bound(properties, *this) {}

    using Item::CreateItem;
    // Updates all properties if that was requested, as for a new window. Otherwise updates only those whose
    // values may have changed.
    void UpdateItem() override { this->UpdateFromBindings(this->GetForceRefresh()); }
    void ShowItem(int show, Framework::IWindowMover& mover) override {
        if (!show || this->VisibleBinding()) Item::ShowItem(show, mover);
    }

    // Writes pending input to the data source when the focus leaves the control, and on Return. Typed text is
    // discarded on Escape, and when the dialog is cancelled.
    int OnItemKillFocus() override {
        const auto self = TmsUtils::GetWeak(static_cast<Item*>(this));
        if (AcceptInput()) this->ShowWhetherObjectsDiffer();
        return self ? Item::OnItemKillFocus() : 1;
    }
    void Ok() override {
        if (AcceptInput()) Item::Ok();
    }
    void Cancel() override {
        const auto self = TmsUtils::GetWeak(static_cast<Item*>(this));
        Item::Cancel();
        if (self) EndTyping(false);
    }

    _ICmnUI_UIItem* GetUIItem() override { return this; }
    Framework::ImageList GetImageList() override { return Bound::GetImageList(); }
    void UpdateFromBindings(bool force) override {
        Bound::UpdateFromBindings(force);
        this->UpdateMap(Self::GetBindingMap(), force);
    }
    static void IterateBindings(IBindingOwner::Visit visit) {
        Bound::IterateBindings(visit);
        for (const auto& entry : Self::GetBindingMap()) visit(*entry);
    }

protected:
    // Overridden by controls with a text field. Accepts the typed text, or discards it and shows the value of
    // the source. Returns false if that has destroyed the control.
    virtual bool EndTyping(bool /*accepts*/) { return true; }
    bool AcceptInput() { return EndTyping(true) && WritePending(); }

    // Writes the values that have changed but are not written yet.
    bool WritePending() override { return ForEachBinding(&ControlBinding::OnLostFocus); }
    bool DropPending() override { return ForEachBinding(&ControlBinding::CancelPendingWrite); }
    virtual void VisitBindings(IBindingOwner::Visit visit) { IterateBindings(visit); }

    void EnableControl(int enable) override { this->EnableItem(enable); }
    void ShowControl(int show) override { this->SetItemVisibility(show); }
    void SetToolTip(TmsStringT<wchar_t> text) override { this->SetToolTipText(text.c_str()); }

private:
    // Returns false if the control was destroyed.
    bool ForEachBinding(void (ControlBinding::*operation)(IBindingOwner&) const) {
        const auto self = TmsUtils::GetWeak(static_cast<Item*>(this));
        VisitBindings([&](const ControlBinding& entry) {
            if (!self) return;
            (entry.*operation)(*this);
        });
        return static_cast<bool>(self);
    }
};
