#pragma once

namespace TmsKernel {

// While such an object exists, ReplaceFile does not wait for the disk on this thread. A power cut may leave
// the file empty, so use it only for files that can be made anew.
class QuickWrites {
public:
    explicit QuickWrites(bool isEnabled = true);
    ~QuickWrites();
    QuickWrites(const QuickWrites&) = delete;
    QuickWrites& operator=(const QuickWrites&) = delete;

private:
    const bool former;
};

}  // namespace TmsKernel
