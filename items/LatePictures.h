#pragma once

#include <functional>
#include <utility>

#include "binding/TamsoBinding.h"
#include "platform/glazier/images.h"

// Holds an image list and follows it: calls `tell` with the name of each image that is loaded later, or
// replaced. The call may come from another thread.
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

// For controls that paint images of their "imageList" themselves. When images are loaded late, notifies the
// binding as if the list had changed, once for all that arrived together.
class LatePictures {
public:
    explicit LatePictures(ITamsoBinding<Framework::ImageList>& binding)
        : binding(binding), images([&binding](const auto&) { binding.Notify(); }) {
        binding.DisableOnlyReadNewValues();
    }

    // To be called when the value of "imageList" has changed.
    void Follow() { images.Follow(binding.GetValue()); }

private:
    ITamsoBinding<Framework::ImageList>& binding;
    FollowedImages images;
};
