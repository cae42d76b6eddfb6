#pragma once
// The items that a native list shows, and their groups.

#include <deque>
#include <functional>
#include <memory>
#include <vector>

#include "platform/utils/any.h"

namespace Framework::UI {

class ITmsItemModel;

// Refers to one item of a model. It owns nothing, and is valid until the model is reset.
class TmsItemIndex {
public:
    TmsItemIndex() = default;
    TmsItemIndex(int row, void* internalPointer) : row(row), pointer(internalPointer) {}

    bool IsValid() const { return row >= 0; }
    void* GetInternalPointer() const { return pointer; }
    int GetRow() const { return row; }
    bool operator==(const TmsItemIndex&) const = default;

private:
    int row = -1;
    void* pointer = nullptr;
};

enum class ItemCheckState : int { Unchecked = 0, PartiallyChecked = 1, Checked = 2 };

class ITmsItemModel : public std::enable_shared_from_this<ITmsItemModel> {
public:
    using Index = std::shared_ptr<TmsItemIndex>;

    // What `GetData` can return. `SetData` can only set the check state.
    enum Role : int {
        HasHeader = 1,
        ExtraText = 3,
        CheckState = 6,
        HasImage = 7,
        Text = 8,
        Grayed = 9,
        LeafIndex = 10
    };

    virtual ~ITmsItemModel() = default;
    virtual Index GetIndex(const std::vector<int>& path) = 0;
    virtual Index GetItemIndex(void* item) = 0;
    virtual Index GetChildIndex(int row, const Index& parent) = 0;
    virtual Index GetParentIndex(const Index& index) = 0;
    virtual Index GetRoot() = 0;
    virtual TmsUtils::Any GetData(const Index& index, int column, int role) = 0;
    virtual TmsUtils::Any GetHeaderData(int column, int role) = 0;
    virtual int GetRowCount(const Index& parent) = 0;
    virtual bool HasChildren(const Index& parent) = 0;
    virtual std::deque<Index> GetChildIndices(const Index& parent) = 0;
    virtual bool SetData(const Index& index, const TmsUtils::Any& value, int role) = 0;
    virtual void BeginReset() = 0;
    virtual void EndReset() = 0;
    virtual void SetBeginResetHandler(std::function<void()> handler) = 0;
    virtual void SetEndResetHandler(std::function<void()> handler) = 0;

    bool hasCheckBoxes = false;  // set by the control that has created the model

protected:
    static Index CreateIndex(int row, const Index& /*parent*/, void* internalPointer) {
        return std::make_shared<TmsItemIndex>(row, internalPointer);
    }
};

}  // namespace Framework::UI
