/*
 * Builds a PDF file in memory, with one picture on each page. AddPage compresses the picture by
 * way of PNG, then appends three objects: the image, the instructions that place it, and the page
 * that refers to both. The numbers 1 and 2 are reserved for the catalog and the page list, which
 * Finish writes last because the list names the pages. AddObject notes where each object begins,
 * and Finish turns these positions into the table at the end. Finish moves the text out of the
 * object, so no page can be added afterwards.
 */
#include "platform/host/picture-pdf.h"

#include <charconv>
#include <cstdio>

#include "include/core/SkCanvas.h"
#include "include/core/SkStream.h"
#include "platform/drawing/pixels.h"

namespace {

std::string FormatLength(float length) {  // with a decimal point in every language
    char text[32];
    return {text, std::to_chars(text, std::end(text), length, std::chars_format::fixed, 2).ptr};
}

// Compresses a picture as in a PNG file; a PDF file can contain this form unchanged. Empty: the picture is
// empty or too large.
std::string CompressPixels(const SkBitmap& picture) {
    if (picture.drawsNothing()) return {};
    // This copy shares its pixels with `picture`. The allocation below gives it its own, so the
    // white background is not painted into the caller's bitmap.
    SkBitmap page = picture;
    if (!picture.isOpaque() || picture.colorType() != kN32_SkColorType) {  // transparent parts become white
        if (!page.tryAllocN32Pixels(picture.width(), picture.height(), true)) return {};
        SkCanvas canvas(page);
        canvas.clear(SK_ColorWHITE);
        canvas.drawImage(picture.asImage(), 0, 0);
    }
    SkDynamicMemoryWStream stream;
    if (!TmsDrawing::WritePng(stream, page)) return {};
    const sk_sp<SkData> png = stream.detachAsData();

    // A PNG file begins with a signature. Then come chunks, each with 8 bytes before its data and 4 after it.
    constexpr size_t signature = 8, frame = 12;
    std::string pixels;
    // The compressed data may be split over several IDAT chunks, which form one stream only when
    // joined in order without their frames. A first chunk with 13 bytes of data moves `at` from 8
    // to 33. A frame that would pass the end stops the loop.
    for (size_t at = signature; at + frame <= png->size();) {
        const uint8_t* const part = png->bytes() + at;
        const size_t length = size_t{part[0]} << 24 | part[1] << 16 | part[2] << 8 | part[3];
        if (std::string_view(reinterpret_cast<const char*>(part) + 4, 4) == "IDAT")
            pixels.append(reinterpret_cast<const char*>(part) + 8, length);
        at += length + frame;
    }
    return pixels;
}

}  // namespace

void PicturePdf::AddObject(size_t number, const std::string& content) {
    offsets[number - 1] = file.size();
    file += std::to_string(number) + " 0 obj\n" + content + "\nendobj\n";
}
size_t PicturePdf::AddObject(const std::string& content) {
    // The slot must exist before the other overload fills it. As two numbers are reserved, the
    // first object added here gets number 3.
    offsets.push_back(0);
    AddObject(offsets.size(), content);
    return offsets.size();
}

bool PicturePdf::AddPage(const SkBitmap& picture, SkSize paper, const SkRect& place) {
    const std::string pixels = CompressPixels(picture);
    if (pixels.empty()) return false;
    const auto stream = [](const std::string& keys, const std::string& content) {
        return "<<" + keys + "/Length " + std::to_string(content.size()) + ">>\nstream\n" + content +
               "\nendstream";
    };
    const auto reference = [](size_t object) { return std::to_string(object) + " 0 R"; };

    const std::string columns = std::to_string(picture.width());
    const size_t image = AddObject(stream("/Type/XObject/Subtype/Image/Width " + columns + "/Height " +
                                              std::to_string(picture.height()) +
                                              "/ColorSpace/DeviceRGB/BitsPerComponent 8/Filter/FlateDecode"
                                              "/DecodeParms<</Predictor 15/Colors 3/Columns " +
                                              columns + ">>",
                                          pixels));
    // PDF draws an image as a unit square and counts upwards from the bottom of the page, so the
    // matrix scales the square and flips the position: on paper 842 high, a place whose bottom is
    // 800 starts at 42.00.
    const size_t drawing =
        AddObject(stream({}, FormatLength(place.width()) + " 0 0 " + FormatLength(place.height()) + " " +
                                 FormatLength(place.left()) + " " +
                                 FormatLength(paper.height() - place.bottom()) + " cm /P Do"));
    const size_t page = AddObject("<</Type/Page/Parent " + reference(pageList) + "/MediaBox[0 0 " +
                                  FormatLength(paper.width()) + " " + FormatLength(paper.height()) +
                                  "]/Resources<</XObject<</P " + reference(image) + ">>>>/Contents " +
                                  reference(drawing) + ">>");
    pages += reference(page) + " ";
    ++pageCount;
    return true;
}

std::string PicturePdf::Finish() {
    AddObject(catalog, "<</Type/Catalog/Pages 2 0 R>>");
    AddObject(pageList, "<</Type/Pages/Kids[" + pages + "]/Count " + std::to_string(pageCount) + ">>");
    const size_t table = file.size();
    // One more than the objects, since the table begins with an entry for object 0. Two pages make
    // 8 objects and a size of 9.
    const std::string size = std::to_string(offsets.size() + 1);
    file += "xref\n0 " + size + "\n0000000000 65535 f \n";
    for (const size_t place : offsets) {
        char line[24];
        // Readers compute the position of an entry, so each must have exactly 20 bytes, including
        // the space before the line break.
        std::snprintf(line, sizeof line, "%010zu 00000 n \n", place);
        file += line;
    }
    file += "trailer\n<</Size " + size + "/Root 1 0 R>>\nstartxref\n" + std::to_string(table) + "\n%%EOF\n";
    return std::move(file);
}
