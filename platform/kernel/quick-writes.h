#pragma once

namespace TmsKernel {

// While an object with `isEnabled` exists, ReplaceFile does not wait for the disk on this thread. A power cut
// may then leave a written file empty, so use this class only for files that can be made anew.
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
