#pragma once

#include <algorithm>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "platform/kernel/types.h"
#include "platform/utils/lifetime.h"
#include "platform/utils/string.h"

class IDataContext;
class IElement;
class WFrameWindow;

// Every live frame, dialog, panel and view by its id, and the way in which they close: at once, or with the
// next update. What is closed while one of its own functions runs goes when that has returned, as a whole;
// until then it answers as closed. In single-document mode each document's frame may hold its own element of
// one id; the data context tells them apart.
class ElementRegister : public TmsUtils::LifetimeTracked {
public:
    using Str = TmsStringT<wchar_t>;
    using Elements = std::multimap<Str, IElement*, LessNoCase>;

    void Add(IElement* element);
    void Remove(IElement* element);
    IElement* Find(const Str& id, IDataContext* context) const;
    const Elements& GetAll() const { return elements; }
    bool IsOpen(const Str& id, IDataContext* context) const;  // and is to stay so

    // One that is to close in two ways takes the latter.
    enum Closing {
        Hides,
        Destroys,
        StaysClosed,  // also at the next start
    };
    bool Close(IElement* element, Closing way);  // false: it is at work, and goes after that
    // Those that are destroyed on closing are, the others are hidden.
    void Close(IElement* element) { Close(element, GetUsual(element)); }
    void CloseLater(IElement* element);
    void CloseWaiting();
    void Keep(IElement* element);  // which was to close
    bool IsToBeDestroyed(const IElement* element) const { return GetClosing(element) > Hides; }
    bool IsLeaving(HWND window) const;  // with what is to be destroyed: nothing opens from there
    // Its frames, dialogs and menus go first. Those that close later still show items of it, and keep
    // `owner`.
    void OnDataContextGone(IDataContext* context, const std::shared_ptr<void>& owner);

    // The open frames in the order in which they were shown
    void AddOpenFrame(WFrameWindow* frame);
    void RemoveOpenFrame(WFrameWindow* frame) { std::erase(openFrames, frame); }
    const std::vector<WFrameWindow*>& GetOpenFrames() const { return openFrames; }
    WFrameWindow* FindOpenFrame(const Str& id) const;
    // What is done to one may close others, which are then passed over.
    template <class Action>
    void ForEachOpenFrame(Action action) const {
        for (WFrameWindow* frame : std::vector(openFrames))
            if (std::find(openFrames.begin(), openFrames.end(), frame) != openFrames.end()) action(frame);
    }

private:
    static Closing GetUsual(IElement* element);
    std::optional<Closing> GetClosing(const IElement* element) const;  // nothing: it stays
    bool Note(IElement* element, Closing way);                         // false: it was to close so already
    bool HasToWait(IElement* element) const;
    void AwaitWork(IElement* element);

    Elements elements;
    std::vector<std::pair<IElement*, Closing>> closing;
    bool isWorkAwaited = false;
    std::vector<WFrameWindow*> openFrames;
};
