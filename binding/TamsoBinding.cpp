#include "binding/TamsoBinding.h"

#include "binding/DataBind.h"
#include "binding/DestructionGuard.h"
#include "binding/ValueTypes.h"
#include "core/AppFramework.h"
#include "core/UIUpdate.h"
#include "items/BindingOwner.h"
#include "platform/host.h"
#include "platform/kernel/log.h"
#include "platform/utils/exceptions.h"
#include "platform/utils/typing.h"

using namespace Framework;

namespace {

template <class T>
bool AreEqual(const T& a, const T& b) {
    return a == b;
}
bool AreEqual(const ImageList& a, const ImageList& b) { return a.Get() == b.Get(); }
bool AreEqual(const DispatchPtr& a, const DispatchPtr& b) { return a.get() == b.get(); }
// Rows that look the same may still have different data strings. The program may also leave out the string.
bool AreEqual(const WCmnUI_ListItem& a, const WCmnUI_ListItem& b) {
    const bool haveData = !a.GetDataString().IsEmpty() && !b.GetDataString().IsEmpty();
    return a == b && (!haveData || a.GetDataString() == b.GetDataString());
}

// True for texts and numbers. Writing a text or a number is assumed not to change which objects are selected
// in the program. Writing a value of any other type may change the selection, for instance when the user
// chooses a row in a list.
template <class T>
constexpr bool isPlainValue = std::is_arithmetic_v<T> || std::is_same_v<T, TmsStringT<wchar_t>>;
enum class Writing { Nothing, PlainValue, OtherValue };
Writing currentWriting = Writing::Nothing;  // of any binding

template <class T>
void SwapValues(T& a, T& b) {
    if constexpr (requires { a.GetList(); })  // std::swap would copy all entries of a list
        a.GetList().swap(b.GetList());
    else
        std::swap(a, b);
}

}  // namespace

template <class T>
ITamsoBinding<T>::ITamsoBinding(const Changed& onChanged) : onChanged(onChanged) {}

template <class T>
ITamsoBinding<T>::~ITamsoBinding() {
    DestructionGuard::OnDestroyed(this);
    _DetachBind();
    WBindingEngine::OnObjectDestroyed(this);
}

template <class T>
typename ITamsoBinding<T>::OwnerAndTracker& ITamsoBinding<T>::GetOwnerAndTracker() {
    if (!ownerAndTracker) ownerAndTracker = std::make_unique<OwnerAndTracker>();
    return *ownerAndTracker;
}

template <class T>
BindListener ITamsoBinding<T>::Listener() {
    return BindListener(this, [](void* self) { static_cast<ITamsoBinding*>(self)->Notify(); });
}

template <class T>
void ITamsoBinding<T>::EstablishBind(IDataBind<T>& newBind) {
    _DetachBind();
    bind = &newBind;
    readPending = true;
    if (bind->GetBindType() != OneTime) bind->AddListener(Listener());
    if (ownerAndTracker) ownerAndTracker->tracker.LoadActivity(*bind);
}

template <class T>
void ITamsoBinding<T>::SetOwner(IBindingOwner& owner) {
    if (GetBindType() != OneTime) GetOwnerAndTracker().owner = &owner;  // OneTime binds never notify
}

template <class T>
void ITamsoBinding<T>::_DetachBind() {
    if (!bind) return;
    TmsPlatform::Guarded([this] {  // an exception must not keep the control from closing
        if (bind->GetBindType() != OneTime) bind->RemoveListener(Listener());
    });
    bind = nullptr;
}

// `onChanged` may destroy the control and this object, so it has to be the last call.
template <class T>
void ITamsoBinding<T>::ReadIfPending(bool force) {
    if (writePending || !(readPending || changedOnOtherThread)) return;
    T former = value;
    if (!ReadBind(former)) return;
    const bool mayBeNewValue = !readPending && !onlyReadNewValues;
    if (onChanged && (force || mayBeNewValue || !AreEqual(former, value))) onChanged();
}

template <class T>
void ITamsoBinding<T>::Update(bool force) {
    if (writePending) return;
    if (force && !(readPending || changedOnOtherThread) && onChanged)
        onChanged();
    else
        ReadIfPending(force);
}

// While this function reads the value, the data source may report a change. On this thread, such a change
// does not cause a second read. On another thread it does, because the change may have come too late for the
// first read.
template <class T>
bool ITamsoBinding<T>::ReadBind(T& copy) {
    const DestructionGuard self(this);
    if (changedOnOtherThread && changedOnOtherThread.exchange(false)) readPending = true;
    isReading = true;
    bool isRead = true;
    try {
        bind->Read(copy);
    } catch (...) {
        TmsPlatform::LogCaught();
        isRead = false;
    }
    if (!self) return false;  // the source has destroyed the control
    isReading = false;
    if (isRead)
        SwapValues(value, copy);
    else
        copy = value;
    readPending.store(!isRead, std::memory_order_relaxed);
    mayBelongToOtherObjects = mayBelongToOtherObjects && !isRead;
    return true;
}
template <class T>
bool ITamsoBinding<T>::InitValue() {
    T copy = value;
    return ReadBind(copy);
}

template <class T>
void ITamsoBinding<T>::Notify() {
    if (!TmsComponent::IsOnMainThread()) {
        changedOnOtherThread = true;
        return MarkPending();
    }
    if (ownerAndTracker && ownerAndTracker->owner && IsWritable())
        DiscardKeptText(ownerAndTracker->owner, this);
    // `memory_order_relaxed` is enough, because only the main thread uses `readPending`. Other threads set
    // `changedOnOtherThread` instead.
    readPending.store(true, std::memory_order_relaxed);
    mayBelongToOtherObjects =
        mayBelongToOtherObjects || !(isWriting || currentWriting == Writing::PlainValue);
    if (bind->GetUpdateType() != SuperImmediate || isWriting)
        RequestUpdate();
    else if (!isReading) {
        const DestructionGuard self(this);
        ReadIfPending(false);
        if (!self || currentWriting == Writing::Nothing) return;
        // Another control is writing, and the source may announce the change before it stores the value.
        readPending = true;
        RequestUpdate();
    }
}

template <class T>
void ITamsoBinding<T>::RequestUpdate() {
    ownerAndTracker && ownerAndTracker->owner ? RequestControlUpdate(*ownerAndTracker->owner)
                                              : MarkPendingOnMainThread();
}

template <class T>
void ITamsoBinding<T>::SetValue(const T& newValue) {
    if (!IsWritable()) {
        const auto* const source = TmsKernel::IsLogWanted() ? dynamic_cast<IPropertyBind*>(bind) : nullptr;
        if (source && !AreEqual(newValue, value)) source->LogLostValue();
        return;
    }
    if ((readPending || changedOnOtherThread) && !InitValue()) return;
    const bool changed = !AreEqual(newValue, value);
    if (changed) {
        value = newValue;
        if (ownerAndTracker) ownerAndTracker->tracker.TrackSetValue(value);
    }
    const bool needsWrite = changed || !onlyWriteNewValues;
    switch (bind->GetUpdateType()) {
        case Immediate:
        case SuperImmediate:
            if (needsWrite) TypingResumption::IsRunning() ? void(writePending = true) : WriteValue();
            break;
        case Framework::OnLostFocus:
        case Framework::OnCommit:
            writePending = writePending || needsWrite;
            break;
        case Timer:  // also writes a value that has not changed
            writePending = writePending || needsWrite || !TypingResumption::IsRunning();
            if (TypingResumption::IsRunning()) break;
            AppFramework().BindingEngine().Dispatch(
                TmsUtils::Delegate<void()>(
                    this, [](void* self) { static_cast<ITamsoBinding*>(self)->OnTimerElapsed(); }),
                Timer);
            break;
        default:
            break;
    }
}

template <class T>
void ITamsoBinding<T>::WriteNow(const T& newValue) {
    const DestructionGuard self(this);
    SetValue(newValue);
    if (self) OnLostFocus();
}
template <class T>
void ITamsoBinding<T>::WriteAtOnce(const T& newValue) {
    IBindingOwner* const owner = ownerAndTracker ? ownerAndTracker->owner : nullptr;
    if (!owner || owner->WritePending()) WriteNow(newValue);
}
template <class T>
void ITamsoBinding<T>::WriteState(const T& newValue) {
    bind->GetUpdateType() == Timer ? SetValue(newValue) : WriteNow(newValue);
}

template <class T>
void ITamsoBinding<T>::SetAndUpdate(const T& newValue) {
    const DestructionGuard self(this);
    WriteNow(newValue);
    if (self) Update(true);
}

// Writes a copy, because the data source may cause a read during the write, and that overwrites `value`. If
// the write fails, the control returns to the value of the data source.
template <class T>
void ITamsoBinding<T>::WriteValue() {
    writePending = false;
    const T written = value;
    const DestructionGuard self(this);
    isWriting = true;
    const Writing formerWriting =
        std::exchange(currentWriting, isPlainValue<T> ? Writing::PlainValue : Writing::OtherValue);
    try {
        bind->Write(written);
        // Not earlier, because the source may announce the change before it stores the value.
        if (self && bind->GetUpdateType() == SuperImmediate) ReadIfPending(false);
    } catch (...) {
        TmsPlatform::LogCaught();
        if (self) {
            readPending = true;
            RequestUpdate();
        }
    }
    currentWriting = formerWriting;
    if (self) isWriting = false;
}

template <class T>
void ITamsoBinding<T>::OnLostFocus() {
    if (writePending && IsWritable()) WriteValue();
}
template <class T>
void ITamsoBinding<T>::OnCommit() {
    if (writePending && bind->GetUpdateType() == Framework::OnCommit && IsWritable()) WriteValue();
}
template <class T>
void ITamsoBinding<T>::OnTimerElapsed() {
    if (writePending && bind->GetUpdateType() == Timer && IsWritable()) WriteValue();
}

template <class T>
void ITamsoBinding<T>::Cancel() {
    writePending = false;
    readPending = true;
    ReadIfPending(false);
}

#define INSTANTIATE(T) template class ITamsoBinding<T>;
FOR_CONTROL_VALUE_TYPES(INSTANTIATE)
#undef INSTANTIATE
