#pragma once

#include "platform/utils/lifetime.h"

// A control that may hold what its sources do not know yet.
class IUnwritten {
public:
    // False: that has closed its window.
    virtual bool WritePending() = 0;
    virtual bool DropPending() = 0;  // and shows what the sources have

protected:
    ~IUnwritten() = default;
};

// What the user has changed in a control and its source does not know yet: the rows that are selected, a
// tick, a name. It is written once, whole, and before an event tells of it: controls fire such events by
// `ClassicControl::Tell`, which calls their `WritePending` first.
class UnwrittenChange : public TmsUtils::LifetimeTracked {
public:
    // `write` hands over what the control shows by then.
    explicit UnwrittenChange(const TmsUtils::Delegate<void()>& write) : write(write) {}
    ~UnwrittenChange() { EndLifetime(); }

    void OnChanged() { isOwed = isOwed || !isByProgram; }
    void Drop() { isOwed = false; }  // taken back, or the source has news
    bool IsOwed() const { return isOwed; }
    void Write() {
        if (std::exchange(isOwed, false)) write();  // which may destroy the control
    }

    // While it stands, what changes is not the user's doing.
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
    bool isOwed = false, isByProgram = false;
};
