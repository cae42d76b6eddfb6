#pragma once

#include "platform/utils/lifetime.h"

// A control that may hold changes that its data sources do not know yet.
class IPendingChanges {
public:
    // `WritePending` and `DropPending` return false if they have destroyed the control.
    virtual bool WritePending() = 0;
    virtual bool DropPending() = 0;  // shows the values of the sources again

protected:
    ~IPendingChanges() = default;
};

// A change that the user has made in a control and that its data source does not know yet, such as a
// selection of rows. `Write` passes it to the source, but only once.
class UnwrittenChange : public TmsUtils::LifetimeTracked {
public:
    // `write` passes the current value of the control to its source.
    explicit UnwrittenChange(const TmsUtils::Delegate<void()>& write) : write(write) {}
    ~UnwrittenChange() { EndLifetime(); }

    void OnChanged() { isPending = isPending || !isByProgram; }
    void Drop() { isPending = false; }  // Write() then does nothing until the user makes another change
    bool IsPending() const { return isPending; }
    void Write() {
        if (std::exchange(isPending, false)) write();  // which may destroy the control
    }

    // While such an object exists, changes do not count as made by the user.
    class ByProgram {
    public:
        explicit ByProgram(UnwrittenChange& change)
            : change(TmsUtils::GetWeak(&change)), former(std::exchange(change.isByProgram, true)) {}
        ~ByProgram() {
            if (change) change.Lock()->isByProgram = former;
        }
        ByProgram(const ByProgram&) = delete;
        ByProgram& operator=(const ByProgram&) = delete;

    private:
        const TmsUtils::Weak<UnwrittenChange> change;
        const bool former;
    };

private:
    const TmsUtils::Delegate<void()> write;
    bool isPending = false, isByProgram = false;
};
