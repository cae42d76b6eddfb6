#pragma once

#include "platform/clipboard.h"

// Forwards the drag events of a window to a control of type `T`, which needs DragEnter, DragOver, DragLeave
// and Drop. The control has this object as a member, and calls SetOwner and Register.
template <class T>
class CForwardingOleDropTarget : public TmsClip::DropTarget {
public:
    ~CForwardingOleDropTarget() override {
        if (owner) Revoke();
    }

    void SetOwner(T* newOwner) { owner = newOwner; }

    DWORD OnDataEnter(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point) override {
        return owner ? owner->DragEnter(window, data, keyState, point) : DROPEFFECT_NONE;
    }
    DWORD OnDataOver(CWnd* window, TmsClip::DataPtr data, DWORD keyState, CPoint point) override {
        return owner ? owner->DragOver(window, data, keyState, point) : DROPEFFECT_NONE;
    }
    void OnDragLeave(CWnd*) override {
        if (owner) owner->DragLeave();
    }
    bool OnDataDrop(CWnd* window, TmsClip::DataPtr data, DWORD effect, CPoint point) override {
        return owner && owner->Drop(window, data, effect, point);
    }

private:
    T* owner = nullptr;
};
