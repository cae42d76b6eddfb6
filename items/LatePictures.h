#pragma once

#include <functional>
#include <utility>

#include "binding/TamsoBinding.h"
#include "platform/glazier/images.h"

// The list whose pictures somebody paints. It tells the name of each that comes later, or in place of
// another, perhaps on another thread.
class FollowedImages {
public:
    using Tell = std::function<void(const TmsStringT<wchar_t>& name)>;

    explicit FollowedImages(Tell tell) : tell(std::move(tell)) {}
    ~FollowedImages() { Follow({}); }
    FollowedImages(const FollowedImages&) = delete;
    FollowedImages& operator=(const FollowedImages&) = delete;

    void Follow(const Framework::ImageList& list) {
        if (images == list) return;
        if (images) images->GetImageUpdatedEvent().Unsubscribe(this);
        images = list;
        if (images) images->GetImageUpdatedEvent().Subscribe(this, tell);
    }

    Framework::ImageListBase* operator->() const { return images.Get(); }
    explicit operator bool() const { return static_cast<bool>(images); }

private:
    const Tell tell;
    Framework::ImageList images;
};

// For a control that paints pictures of its "imageList" alone: it hears of late ones as of another list, once
// for all that came together.
class LatePictures {
public:
    explicit LatePictures(ITamsoBinding<Framework::ImageList>& binding)
        : binding(binding), images([&binding](const auto&) { binding.Notify(); }) {
        binding.DisableOnlyReadNewValues();
    }

    // Call it when the control hears of its list.
    void Follow() { images.Follow(binding.GetValue()); }

private:
    ITamsoBinding<Framework::ImageList>& binding;
    FollowedImages images;
};
