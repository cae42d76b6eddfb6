#pragma once

#include <list>

#include "items/Guid.h"

class _ICmnUI_ItemBundle;
class _ICmnUI_UIItem;
class _ICmnUI_UIItemContainerData;
class WCmnUI_ModeData;

namespace Framework::Internal {

class IItemIterator {
public:
    virtual ~IItemIterator() = default;
    virtual bool Next(_ICmnUI_ItemBundle** bundle, TmsStringT<wchar_t>* modeGuid = nullptr) = 0;
};

}  // namespace Framework::Internal

// Iterates over the items of a container. A container can have several lists of items, called modes, and
// shows one of them at a time. The iterator visits the items of one mode, or of all modes. Items may be
// removed meanwhile.
class WCmnUI_ItemIterator : public Framework::Internal::IItemIterator {
public:
    struct Filter {
        enum : unsigned { ByGuid = 8 };
        unsigned flags = 0;
        WCmnUI_Guid guid;
    };

    // An empty mode GUID walks all modes.
    WCmnUI_ItemIterator(_ICmnUI_UIItemContainerData* data, const TmsStringT<wchar_t>& modeGuid,
                        const Filter* filter = nullptr);
    ~WCmnUI_ItemIterator() override;
    WCmnUI_ItemIterator(const WCmnUI_ItemIterator&) = delete;
    WCmnUI_ItemIterator& operator=(const WCmnUI_ItemIterator&) = delete;

    // Must be called before Next, NextItem and GetAt, which otherwise return no items. Exception: if the
    // iterator visits all modes, Next and NextItem call Start themselves.
    void Start(bool atLast = false);
    bool Next(_ICmnUI_ItemBundle** bundle, TmsStringT<wchar_t>* modeGuid = nullptr) override;
    bool NextItem(_ICmnUI_UIItem** item, int horizontal);
    int Count();
    bool GetAt(int index, _ICmnUI_ItemBundle** bundle);
    void SetCreatesItems(bool create) { createItems = create; }

private:
    friend class WCmnUI_ModeData;

    void EnterMode(WCmnUI_ModeData* newMode);  // null: only leaves the current mode
    bool EnterNextMode();                      // skips empty modes
    bool Passes(_ICmnUI_ItemBundle& bundle) const;

    _ICmnUI_UIItemContainerData* data;
    bool allModes;
    TmsStringT<wchar_t> onlyMode;  // empty: all
    size_t nextMode = 0;           // index among the modes of the container data
    WCmnUI_ModeData* mode = nullptr;
    std::list<_ICmnUI_ItemBundle*>::iterator next;
    const Filter* filter;
    bool createItems = true;
    bool started = false;
};
