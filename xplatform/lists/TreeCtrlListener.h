#pragma once

#include "platform/mfc/values.h"

namespace Framework {
namespace ListData {
struct Item;
}

// Implemented by a list that handles drags and tooltips of the parts of its composite rows.
class ITreeCtrlListener {
public:
    virtual bool AllowsDrag() = 0;
    virtual void OnBeginDrag(int row) = 0;
    virtual void OnShowTooltip(int row, const ListData::Item& part, CPoint point, const CRect& rect) = 0;

protected:
    ~ITreeCtrlListener() = default;
};

}  // namespace Framework
