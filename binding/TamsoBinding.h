#pragma once

#include <atomic>
#include <memory>

#include "binding/BindingTracker.h"
#include "binding/IDataBind.h"

class IBindingOwner;

// The member that a control keeps for one bindable property: the value that it shows, and the way to its
// source. Exists for 23 value types; the bodies stand in one source. A button has 27 of them, so each is
// small. Where the source fails, the value stays, and is read again with the next update.
template <class T>
class ITamsoBinding final {
public:
    using Changed = TmsUtils::Delegate<void()>;

    explicit ITamsoBinding(const Changed& onChanged = {});
    ~ITamsoBinding();
    ITamsoBinding(const ITamsoBinding&) = delete;
    ITamsoBinding& operator=(const ITamsoBinding&) = delete;

    // The value held; the bind is not read.
    const T& GetValue() const { return value; }
    operator const T&() const { return value; }
    const T* operator->() const { return &value; }

    IBindingTracker& Tracker() { return GetSurroundings().tracker; }
    bool IsEstablished() const { return bind != nullptr; }
    bool IsReadPending() const { return readPending || changedElsewhere; }
    bool IsWritePending() const { return writePending; }
    // What waits to be read may be that of other objects: it was not announced in answer to what this or a
    // field beside it has written.
    bool HasNews() const { return hasNews || changedElsewhere; }
    Framework::BindTypeEnum GetBindType() const { return bind->GetBindType(); }
    Framework::UpdateTypeEnum GetUpdateType() const { return bind->GetUpdateType(); }
    bool IsWritable() const { return GetBindType() == Framework::TwoWay; }
    void DisableOnlyReadNewValues() { onlyReadNewValues = false; }
    void EnableOnlyWriteNewValues() { onlyWriteNewValues = true; }
    void DisableOnlyWriteNewValues() { onlyWriteNewValues = false; }

    void EstablishBind(Framework::IDataBind<T>& newBind);
    void SetOwner(IBindingOwner& owner);  // which updates this

    // Everything below needs an established bind.
    void Update(bool force);  // reads what is owed and tells the control
    bool InitValue();         // reads and tells nobody; false: the source has taken this away
    void SetValue(const T& newValue);
    void SetAndUpdate(const T& newValue);  // also with what the source makes of it
    ITamsoBinding& operator=(const T& newValue) {
        SetValue(newValue);
        return *this;
    }
    void Cancel();
    void OnLostFocus();
    void OnCommit();
    void OnTimerElapsed();
    void Notify();  // the source may have changed; from any thread

private:
    // Most members show what never changes, and need nothing of this.
    struct Surroundings {
        IBindingOwner* owner = nullptr;
        BindingTracker tracker;
    };

    Surroundings& GetSurroundings();
    void _DetachBind();
    void ReadIfPending(bool force);
    bool ReadBind(T& copy);  // of the value, which it holds as it was afterwards; false: this is gone
    void WriteValue();
    void AskForUpdate();
    Framework::BindListener Listener();

    T value{};
    std::atomic<bool> readPending = true;
    std::atomic<bool> changedElsewhere = false;  // another thread announced a change
    bool writePending : 1 = false;
    bool isReading : 1 = false;
    bool isWriting : 1 = false;
    bool hasNews : 1 = false;
    bool onlyWriteNewValues : 1 = true;
    bool onlyReadNewValues : 1 = true;
    Changed onChanged;
    Framework::IDataBind<T>* bind = nullptr;  // not owned
    std::unique_ptr<Surroundings> surroundings;
};
