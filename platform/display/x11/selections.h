#pragma once

#include <functional>
#include <map>
#include <memory>

#include "platform/display/exchange.h"

union _XEvent;
struct _XDisplay;

namespace TmsDisplay {

// Clipboard and drag data, exchanged directly through the X server, because SDL supports text only. A
// separate connection allows waiting for answers without reading SDL's events.
class Selections {
public:
    using Id = unsigned long;  // stands for Xlib's types Window, Atom and Time

    // `onClipboardTaken` is called when the clipboard changes, unless this program has changed it.
    explicit Selections(std::function<void()> onClipboardTaken);
    ~Selections();
    Selections(const Selections&) = delete;
    Selections& operator=(const Selections&) = delete;

    int GetFile() const;  // file descriptor to poll for requests; -1: there is no connection
    void HandleEvents();  // such as other programs' requests for data
    void HandleEventsUntil(const std::function<bool()>& isDone);  // gives up after a while

    // Makes this program the owner of the selection. Returns the server's time of this change.
    Id OfferData(const char* selection, ExchangeData data);
    bool IsOurs(const char* selection) const;
    // GetTypes and Get read the data that the selection offers. Empty or nullopt: not available. `time`: in a
    // drag, the time from its messages.
    std::vector<std::string> GetTypes(const char* selection, Id time = 0);
    std::optional<std::string> Get(const char* selection, const std::string& type, Id time = 0,
                                   int patience = kLongestExchange);

    _XDisplay* GetDisplay() const { return display; }
    Id GetWindow() const { return window; }
    Id ToAtom(const char* name) const;
    std::vector<std::string> GetNames(const std::vector<Id>& atoms) const;
    std::vector<Id> ReadAtoms(Id window, const char* property) const;
    // Pass `window` only if the message concerns another window than the receiver `to`.
    void Send(Id to, const char* type, Id from, const std::vector<long>& content, Id window = 0);
    // Called for events that other classes may need, such as the messages of a drag.
    std::function<void(const _XEvent&)> onEvent;
    bool isDragging = false;  // a drag of ours is under way

private:
    struct Offer {
        std::shared_ptr<const ExchangeData> data;
        Id since = 0;
    };
    // Large data is sent in parts: each part when the receiver has taken the previous one.
    struct Transfer {
        Id to, place, type;
        std::string bytes;
        size_t done = 0;
    };
    using Wanted = std::function<bool(const _XEvent&)>;

    std::optional<std::string> RequestData(Id selection, Id type, Id time, int patience);
    bool WaitFor(const Wanted& isWanted, long long end, _XEvent& event);
    Id AskTime();
    void Handle(const _XEvent& event);
    void Answer(const _XEvent& request);
    bool Put(Id to, Id place, Id target, const Offer& offer);
    bool PutSeveral(Id to, Id place, const Offer& offer);
    void PutNextPart(Id to, Id place);
    const Offer* FindOurs(const char* selection) const;
    void SaveToClipboardManager();
    void KeepText();
    bool HasKeptText(const char* selection) const;

    _XDisplay* const display;
    const Id window;
    const std::function<void()> onClipboardTaken;
    int fixesEvent = -1;         // number of the first event of the XFixes extension
    std::map<Id, Offer> offers;  // by selection
    std::vector<Transfer> transfers;
    std::optional<std::string> copiedText;  // from another program, which may end before it is pasted
    bool isTextUnread = true;
    // `silentOwner` is the window of the last program that did not answer when asked for the types of its
    // clipboard or drag data. This program gets no more requests until `silentUntil`. If it still does not
    // answer then, the pauses become longer, up to a limit.
    Id silentOwner = 0;
    long long silentUntil = 0, silentPause = 0;
};

}  // namespace TmsDisplay
