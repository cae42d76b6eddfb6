#pragma once

namespace TmsKernel {

// While a thread has an object with `isEnabled`, its calls of ReplaceFile do not wait until the data is on
// the disk. A power cut may then leave the file empty, so use this class only for files that can be created
// again.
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
