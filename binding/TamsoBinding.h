#pragma once

#include <atomic>
#include <memory>

#include "binding/BindingTracker.h"
#include "binding/IDataBind.h"

class IBindingOwner;

// The member of a control for one bindable property: holds the value that the control shows, and reads and
// writes it through a bind. If reading fails, the value stays and is read again at the next update.
// Instantiated in TamsoBinding.cpp. Kept small, since each control has many of these.
template <class T>
class ITamsoBinding final {
public:
    using Changed = TmsUtils::Delegate<void()>;

    explicit ITamsoBinding(const Changed& onChanged = {});
    ~ITamsoBinding();
    ITamsoBinding(const ITamsoBinding&) = delete;
    ITamsoBinding& operator=(const ITamsoBinding&) = delete;

    // Returns the value held, without reading the bind.
    const T& GetValue() const { return value; }
    operator const T&() const { return value; }
    const T* operator->() const { return &value; }

    IBindingTracker& Tracker() { return GetOwnerAndTracker().tracker; }
    bool IsEstablished() const { return bind != nullptr; }
    bool IsReadPending() const { return readPending || changedOnOtherThread; }
    bool IsWritePending() const { return writePending; }
    bool IsWriting() const { return isWriting; }
    // Whether the next value may belong to other objects than the current one, for instance after a change of
    // the selection.
    bool MayBelongToOtherObjects() const { return mayBelongToOtherObjects || changedOnOtherThread; }
    Framework::BindTypeEnum GetBindType() const { return bind->GetBindType(); }
    Framework::UpdateTypeEnum GetUpdateType() const { return bind->GetUpdateType(); }
    bool IsWritable() const { return GetBindType() == Framework::TwoWay; }
    // After `DisableOnlyReadNewValues`, `onChanged` also runs if the value read equals the former one.
    void DisableOnlyReadNewValues() { onlyReadNewValues = false; }
    void EnableOnlyWriteNewValues() { onlyWriteNewValues = true; }
    void DisableOnlyWriteNewValues() { onlyWriteNewValues = false; }

    void EstablishBind(Framework::IDataBind<T>& newBind);
    void SetOwner(IBindingOwner& owner);  // the control that updates this binding

    // The functions below need an established bind. `Update` does nothing while a value waits to be written.
    void Update(bool force);  // reads a value that may have changed; calls `onChanged` if it has or if forced
    bool InitValue();         // reads without notifying the control; false: this object was destroyed
    void SetValue(const T& newValue);
    // Reports something that has happened, such as a click or a new name. Writes at once with any update
    // type, because later the report could be lost, or taken to be about the next selected object. First
    // writes the pending values of the control, such as the selected row, because the report is about them.
    void WriteAtOnce(const T& newValue);
    // Reports how the control is now, such as its width or the row under the pointer. With the update types
    // OnLostFocus and OnCommit it also writes at once: the control may never have the focus, and until then
    // `Update` would ignore the source.
    void WriteState(const T& newValue);
    // Writes only this value, at once, and then reads what the source has made of it. For drags, which ask
    // the source again and again.
    void SetAndUpdate(const T& newValue);
    ITamsoBinding& operator=(const T& newValue) {
        SetValue(newValue);
        return *this;
    }
    void Cancel();
    void OnLostFocus();
    void OnCommit();
    void OnTimerElapsed();
    void Notify();  // to be called, on any thread, when the value of the source may have changed

private:
    // Allocated only when needed: most bindings are constant and do without.
    struct OwnerAndTracker {
        IBindingOwner* owner = nullptr;
        BindingTracker tracker;
    };

    OwnerAndTracker& GetOwnerAndTracker();
    void _DetachBind();
    void ReadIfPending(bool force);
    // Reads the bind into `copy`. If this succeeds, swaps `copy` and `value`. Before the call, `copy` must
    // equal `value`, because the bind may leave `copy` unchanged. Returns false if the data source has
    // destroyed this object.
    bool ReadBind(T& copy);
    void WriteNow(const T& newValue);
    void WriteValue();
    void RequestUpdate();
    Framework::BindListener Listener();

    T value{};
    std::atomic<bool> readPending = true;
    std::atomic<bool> changedOnOtherThread = false;
    bool writePending : 1 = false;
    bool isReading : 1 = false;
    bool isWriting : 1 = false;
    bool mayBelongToOtherObjects : 1 = false;
    bool onlyWriteNewValues : 1 = true;
    bool onlyReadNewValues : 1 = true;
    Changed onChanged;
    Framework::IDataBind<T>* bind = nullptr;  // not owned
    std::unique_ptr<OwnerAndTracker> ownerAndTracker;
};
