#pragma once
// Temporary objects for handles that have no object of their own. They are deleted when the program is idle,
// but not before the message handler that asked for them has returned.

#include "platform/mfc/application.h"

#include <memory>
#include <unordered_map>

void AfxAddTemporaries(void (*sweep)(int innermost));

// `bind(object, handle)` lends the handle to the object. Before the object is deleted, `bind(object, null)`
// takes the handle back, so that the object does not destroy it.
template <class T, class Handle, void (*bind)(T&, Handle)>
class AfxTemporaries {
public:
    static T* Get(Handle handle) {
        if (!handle) return nullptr;
        static const bool known = (AfxAddTemporaries(&Sweep), true);
        static_cast<void>(known);
        Entry& entry = Map()[handle];
        if (!entry.object) {
            entry.object = std::make_unique<T>();
            entry.depth = AfxGetThreadState()->m_nDispatchDepth;
            bind(*entry.object, handle);
        } else {
            entry.depth = std::min(entry.depth, AfxGetThreadState()->m_nDispatchDepth);
        }
        return entry.object.get();
    }

private:
    struct Entry {
        std::unique_ptr<T> object;
        int depth = 0;  // nesting depth of the outermost message handler that uses the object
    };
    static std::unordered_map<Handle, Entry>& Map() {
        static std::unordered_map<Handle, Entry>& map = *new std::unordered_map<Handle, Entry>;
        return map;
    }
    static void Sweep(int innermost) {
        std::erase_if(Map(), [innermost](auto& item) {
            if (item.second.depth < innermost) return false;
            bind(*item.second.object, nullptr);
            return true;
        });
    }
};
