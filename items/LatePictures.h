#pragma once

#include <functional>
#include <utility>

#include "binding/TamsoBinding.h"
#include "platform/glazier/images.h"

// Holds an image list. Whenever SetItem adds, replaces or removes an image of this list, `onUpdated` is
// called with the name of the image, perhaps on another thread.
class WatchedImages {
public:
    using OnUpdated = std::function<void(const TmsStringT<wchar_t>& name)>;

    explicit WatchedImages(OnUpdated onUpdated) : onUpdated(std::move(onUpdated)) {}
    ~WatchedImages() { Watch({}); }
    WatchedImages(const WatchedImages&) = delete;
    WatchedImages& operator=(const WatchedImages&) = delete;

    void Watch(const Framework::ImageList& list) {
        if (images == list) return;
        if (images) images->GetImageUpdatedEvent().Unsubscribe(this);
        images = list;
        if (images) images->GetImageUpdatedEvent().Subscribe(this, onUpdated);
    }

    Framework::ImageListBase* operator->() const { return images.Get(); }
    explicit operator bool() const { return static_cast<bool>(images); }

private:
    const OnUpdated onUpdated;
    Framework::ImageList images;
};

// For controls that paint images of their "imageList" themselves. When images are loaded late, updates the
// control as if the list had changed, once for all images that arrive together.
class LatePictures {
public:
    explicit LatePictures(ITamsoBinding<Framework::ImageList>& binding)
        : binding(binding), images([&binding](const auto&) { binding.Notify(); }) {
        binding.DisableOnlyReadNewValues();
    }

    // To be called when the value of "imageList" has changed.
    void Watch() { images.Watch(binding.GetValue()); }

private:
    ITamsoBinding<Framework::ImageList>& binding;
    WatchedImages images;
};
