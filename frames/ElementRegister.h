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

// Finds every existing frame, dialog, panel, toolbar and view by its id, and closes them at once or with the
// next update. An element that is closed while its own code runs is kept until that code has returned, but it
// already counts as closed. In single-document mode, elements in the frames of several documents may have the
// same id; the data context tells them apart.
class ElementRegister : public TmsUtils::LifetimeTracked {
public:
    using Str = TmsStringT<wchar_t>;
    using Elements = std::multimap<Str, IElement*, LessNoCase>;

    void Add(IElement* element);
    void Remove(IElement* element);
    IElement* Find(const Str& id, IDataContext* context) const;
    const Elements& GetAll() const { return elements; }
    bool IsOpen(const Str& id, IDataContext* context) const;  // shown, and not about to close

    // How an element closes. If there are several requests, the one furthest down this list applies.
    enum Closing {
        Hides,
        Destroys,
        StaysClosed,  // the element stays closed at the next start, too
    };
    bool Close(IElement* element, Closing way);  // false: closes later, once nothing runs in the element
    // Destroys or hides the element, as its IsDestroyedOnClose() says.
    void Close(IElement* element) { Close(element, GetUsual(element)); }
    void CloseLater(IElement* element);
    void CloseWaiting();
    void Keep(IElement* element);  // cancels requests to close it
    bool IsToBeDestroyed(const IElement* element) const { return GetClosing(element) > Hides; }
    // Whether a closing element destroys the window. Nothing may open from such a window.
    bool WillBeDestroyed(HWND window) const;
    // Closes the frames, dialogs, menus and views that use `context`, which is ending. An element whose code
    // is still running closes later. Until then, the frame of this element holds `owner`, which keeps the
    // data for the element's items alive.
    void OnDataContextEnding(IDataContext* context, const std::shared_ptr<void>& owner);

    // These functions manage the list of open frames, in the order in which they were shown.
    void AddOpenFrame(WFrameWindow* frame);
    void RemoveOpenFrame(WFrameWindow* frame) { std::erase(openFrames, frame); }
    const std::vector<WFrameWindow*>& GetOpenFrames() const { return openFrames; }
    WFrameWindow* FindOpenFrame(const Str& id) const;
    // The action may close other frames, which are then skipped.
    template <class Action>
    void ForEachOpenFrame(Action action) const {
        for (WFrameWindow* frame : std::vector(openFrames))
            if (std::find(openFrames.begin(), openFrames.end(), frame) != openFrames.end()) action(frame);
    }

private:
    static Closing GetUsual(IElement* element);
    std::optional<Closing> GetClosing(const IElement* element) const;  // nullopt: no request to close it
    // Returns false if the element already has the same request or a stronger one. `Closing` lists the
    // weakest request first.
    bool RecordRequest(IElement* element, Closing way);
    bool HasToWait(IElement* element) const;
    void CloseAfterMessage(IElement* element);

    Elements elements;
    std::vector<std::pair<IElement*, Closing>> closing;
    bool isWorkAwaited = false;
    std::vector<WFrameWindow*> openFrames;
};
