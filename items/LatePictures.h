#pragma once

#include "binding/TamsoBinding.h"
#include "platform/glazier/images.h"

// For a control that paints pictures of its "imageList": when one comes later, or another one in its place,
// the control hears of it as of another list, once for all that came together.
class LatePictures {
public:
    explicit LatePictures(ITamsoBinding<Framework::ImageList>& binding) : binding(binding) {
        binding.DisableOnlyReadNewValues();
    }
    ~LatePictures() { Leave(); }
    LatePictures(const LatePictures&) = delete;
    LatePictures& operator=(const LatePictures&) = delete;

    // Call it when the control hears of its list.
    void Follow() {
        if (images == binding.GetValue()) return;
        Leave();
        images = binding.GetValue();
        if (images) images->GetImageUpdatedEvent().Subscribe(this, [this](const auto&) { binding.Notify(); });
    }

private:
    void Leave() {
        if (images) images->GetImageUpdatedEvent().Unsubscribe(this);
    }

    ITamsoBinding<Framework::ImageList>& binding;
    Framework::ImageList images;
};
