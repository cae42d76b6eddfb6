#pragma once

#include <functional>
#include <map>
#include <memory>

#include "platform/display/exchange.h"

union _XEvent;
struct _XDisplay;

namespace TmsDisplay {

// Data that programs give each other through the X server. It has a connection of its own: SDL lets only
// texts through, and answers nobody while it waits.
class Selections {
public:
    using Id = unsigned long;  // of whatever the server knows

    // Hears when another program has taken the clipboard.
    explicit Selections(std::function<void()> onClipboardTaken);
    ~Selections();
    Selections(const Selections&) = delete;
    Selections& operator=(const Selections&) = delete;

    int GetFile() const;                                   // where requests come in; -1: there is no server
    void Serve();                                          // answers other programs
    void ServeUntil(const std::function<bool()>& isDone);  // or nobody asks any more

    Id Give(const char* selection, ExchangeData data);  // since when it is ours
    bool IsOurs(const char* selection) const;
    // From whoever has it; nothing comes from a program that does not answer. `time`: what a drag names.
    std::vector<std::string> GetTypes(const char* selection, Id time = 0);
    std::optional<std::string> Get(const char* selection, const std::string& type, Id time = 0,
                                   int patience = kLongestExchange);

    _XDisplay* GetDisplay() const { return display; }
    Id GetWindow() const { return window; }
    Id ToAtom(const char* name) const;
    std::vector<std::string> GetNames(const std::vector<Id>& atoms) const;
    std::vector<Id> ReadAtoms(Id window, const char* property) const;
    // `window` names the one that it is about, when another one gets it.
    void Send(Id to, const char* type, Id from, const std::vector<long>& content, Id window = 0);
    // Hears of what is neither a request nor an answer.
    std::function<void(const _XEvent&)> onEvent;
    bool isDragging = false;  // something of ours

private:
    struct Offer {
        std::shared_ptr<const ExchangeData> data;
        Id since = 0;
    };
    struct Transfer {  // in parts, each of which the other program takes away
        Id to, place, type;
        std::string bytes;
        size_t done = 0;
    };
    using Wanted = std::function<bool(const _XEvent&)>;

    std::optional<std::string> Ask(Id selection, Id type, Id time, int patience);
    bool WaitFor(const Wanted& isWanted, long long end, _XEvent& event);
    Id AskTime();
    void Handle(const _XEvent& event);
    void Answer(const _XEvent& request);
    bool Put(Id to, Id place, Id target, const Offer& offer);
    bool PutSeveral(Id to, Id place, const Offer& offer);
    void PutNextPart(Id to, Id place);
    const Offer* FindOurs(const char* selection) const;
    void LeaveClipboard();
    void KeepText();
    bool IsLeft(const char* selection) const;

    _XDisplay* const display;
    const Id window;
    const std::function<void()> onClipboardTaken;
    int fixesEvent = -1;         // the first number of that extension's events
    std::map<Id, Offer> offers;  // by selection
    std::vector<Transfer> transfers;
    std::optional<std::string> copiedText;  // another program's, on the clipboard
    bool isTextUnread = true;
    // The program that has not answered lately, and when it is asked again: each time it gets longer.
    Id silent = 0;
    long long silentUntil = 0, silentPause = 0;
};

}  // namespace TmsDisplay
