// Drags of other programs over our windows.

#include "platform/ole/foreign.h"

#include <deque>

namespace TmsOle {
namespace {

std::deque<DisplayEvent>& Waiting() {
    static auto& events = *new std::deque<DisplayEvent>;
    return events;
}

class ForeignDrag {
public:
    explicit ForeignDrag(const DisplayEvent& first)
        : data(new ForeignData([types = first.types] { return types; },
                               [](const std::string& type) { return IDisplay::Get().GetDragData(type); })),
          effects(first.effects),
          session(StartSession()) {}
    ~ForeignDrag() {
        session.reset();
        data->Close();
        data->Release();
    }
    ForeignDrag(const ForeignDrag&) = delete;
    ForeignDrag& operator=(const ForeignDrag&) = delete;

    int Move(const DisplayEvent& event) {
        // The other program may change the allowed effects when the user presses or releases a key. A session
        // cannot change them, so a new one is started.
        if (std::exchange(effects, event.effects) != event.effects) session = StartSession();
        return static_cast<int>(session->Move(event.point, MK_LBUTTON));
    }
    int Drop(CPoint point) {
        const DROPEFFECT effect = session->Drop(point, MK_LBUTTON);
        session.reset();
        // AddRef and Release find out whether a target has kept the data. If so, reads all of it now, because
        // the other program provides it only during the drag.
        data->AddRef();
        if (data->Release() > 1) data->ReadAll();
        return static_cast<int>(effect);
    }

private:
    std::unique_ptr<DragSession> StartSession() const {
        return std::make_unique<DragSession>(data, static_cast<DROPEFFECT>(effects));
    }

    ForeignData* const data;
    int effects;
    std::unique_ptr<DragSession> session;
};

std::unique_ptr<ForeignDrag> running;

void HandleEvent(const DisplayEvent& event) {
    IDisplay& display = IDisplay::Get();
    if (event.type == DisplayEvent::DragOver) {
        if (!running) running = std::make_unique<ForeignDrag>(event);
        display.AnswerDrag(running->Move(event));
        return;
    }
    const std::unique_ptr<ForeignDrag> ended = std::move(running);
    if (event.type == DisplayEvent::Dropped) display.FinishDrag(ended ? ended->Drop(event.point) : 0);
}

}  // namespace

// Passes the event on later, from the message loop, because drop targets may do anything, such as opening a
// dialog.
void OnForeignDrag(const DisplayEvent& event) {
    auto& waiting = Waiting();
    const bool isMove = event.type == DisplayEvent::DragOver;
    if (isMove && !waiting.empty() && waiting.back().type == DisplayEvent::DragOver)
        waiting.back() = event;
    else
        waiting.push_back(event);
    SetTimer(nullptr, 0, 0, [](HWND, UINT, UINT_PTR timer, DWORD) {
        KillTimer(nullptr, timer);
        while (!Waiting().empty()) {
            const DisplayEvent next = std::move(Waiting().front());
            Waiting().pop_front();
            HandleEvent(next);
        }
    });
}

}  // namespace TmsOle
