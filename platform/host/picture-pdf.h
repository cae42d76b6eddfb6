#pragma once

#include <string>
#include <vector>

#include "include/core/SkBitmap.h"
#include "include/core/SkRect.h"

// A PDF file whose pages are pictures.
class PicturePdf {
public:
    // `paper` and `place` are in points, counted from the top left corner. False: the picture is empty or too
    // large.
    bool AddPage(const SkBitmap& picture, SkSize paper, const SkRect& place);
    std::string Finish();  // call it once

private:
    static constexpr size_t catalog = 1, pageList = 2;

    void AddObject(size_t number, const std::string& content);
    size_t AddObject(const std::string& content);  // returns its number

    std::string file = "%PDF-1.4\n%\xC2\xB5\n";  // the second line marks the file as binary
    std::vector<size_t> offsets{0, 0};           // offsets[n - 1]: where object n begins in `file`
    std::string pages;
    int pageCount = 0;
};
