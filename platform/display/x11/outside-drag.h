#pragma once

#include "platform/display/x11/drops.h"

namespace TmsDisplay {

// A drag of ours over other programs' windows.
class OutsideDrag final : public IOutsideDrag {
public:
    using Id = Selections::Id;

    // `drops` knows which windows are ours. `onAnswer` is called when the program under the pointer changes
    // the effect that a drop there would have, for instance from "none" to "copy".
    OutsideDrag(Selections& selections, const Drops& drops, ExchangeData data, int effects,
                std::function<void()> onAnswer);
    ~OutsideDrag() override;
    OutsideDrag(const OutsideDrag&) = delete;
    OutsideDrag& operator=(const OutsideDrag&) = delete;

    std::optional<int> Move(CPoint point) override;
    int Drop() override;

private:
    Id FindWindow(CPoint point) const;  // one of our windows, or another one that takes drops; 0: none
    void Enter(Id window);
    void Leave();
    void SendPosition();
    void OnEvent(const _XEvent& event);
    void SendToTarget(const char* type, std::vector<long> content) const;

    Selections& selections;
    const Drops& drops;
    const std::function<void()> onAnswer;
    const std::function<void(const _XEvent&)> formerListener;
    const Id since;
    std::vector<Id> types;
    const int effects;

    Id target = 0, receiver = 0;  // messages for `target` go to `receiver`, which may be another window
    CPoint place;
    bool awaitsAnswer = false, hasMoved = false;  // hasMoved: the pointer has moved since the last message
    int effect = 0;
    std::optional<int> finalEffect;
};

}  // namespace TmsDisplay
