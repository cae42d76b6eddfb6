#pragma once

namespace TmsKernel {

// While it lives, `ReplaceFile` does not wait for the disk on this thread. A power cut may leave such a file
// empty, so this is for what can be made anew.
class QuickWrites {
public:
    explicit QuickWrites(bool areWanted = true);
    ~QuickWrites();
    QuickWrites(const QuickWrites&) = delete;
    QuickWrites& operator=(const QuickWrites&) = delete;

private:
    const bool outer;
};

}  // namespace TmsKernel
