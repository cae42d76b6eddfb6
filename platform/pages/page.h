#pragma once
// One page without scripts: its tree, and its layout for a width.

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "include/core/SkBitmap.h"
#include "include/core/SkCanvas.h"
#include "platform/drawing/text.h"
#include "platform/mfc/dc.h"
#include "platform/pages/page-style.h"

namespace TmsBrowser {

class Page {
public:
    Page(std::wstring address, std::string_view html);
    ~Page();
    Page(const Page&) = delete;
    Page& operator=(const Page&) = delete;

    const std::wstring& GetAddress() const { return address; }
    xmlNode* GetBody() const;
    std::string GetOuterHtml(const xmlNode* element) const;
    // Resolves the reference against the page's address.
    std::wstring Resolve(const std::string& reference) const;
    xmlNode* FindElement(std::string_view fragment) const;  // the element to which "#fragment" leads, or null

    // `width` is in pixels, whatever `zoom` is. The page's own rules override equally specific rules of
    // `hostStyles`.
    void Layout(int width, double zoom, SkColor text, SkColor link, const std::string& hostStyles);
    int GetHeight() const { return height; }
    // Returns the position at which to end the printed page that begins at `top`. Avoids cutting through
    // lines of text and pictures.
    int FindPageBreak(int top, int pageHeight) const;
    SkColor GetBackground(SkColor standard) const { return background.value_or(standard); }
    void Paint(SkCanvas& canvas, int scroll, int visibleHeight) const;
    xmlNode* HitTest(CPoint point) const;      // the element whose text or picture is at the point, or null
    static xmlNode* LinkOf(xmlNode* element);  // the link around the element, or null
    int GetTop(const xmlNode* element) const;  // -1: the element is not shown

private:
    struct Box {
        CRect rect;
        xmlNode* element = nullptr;
        std::wstring text;
        HFONT font = nullptr;
        TmsDrawing::Reading reading = TmsDrawing::Reading::Automatic;
        SkColor color = SK_ColorBLACK;
        bool isUnderlined = false;
        bool isFill = false;  // fills the rectangle with the color
        SkBitmap picture;
    };
    struct Line;
    class Flow;

    PageStyle StyleOf(xmlNode* element, const PageStyle& parent) const;
    HFONT FontOf(const PageStyle& style);
    int Pixels(double length) const { return static_cast<int>(length * zoom + 0.5); }
    void LayoutBlock(xmlNode* element, const PageStyle& style, int left, int width, int& y);
    void LayoutChildren(xmlNode* element, const PageStyle& style, Flow& flow);
    void LayoutRow(xmlNode* row, const PageStyle& style, int left, int width, int& y);

    std::wstring address;
    xmlDoc* document = nullptr;
    PageStyleSheet sheet;
    SkColor linkColor = SK_ColorBLUE;
    double zoom = 1;
    std::vector<Box> boxes;  // in the order of painting
    // The y coordinates at which elements begin. GetTop needs them for elements that show no text or picture.
    // It finds all others by their boxes.
    std::map<const xmlNode*, int> tops;
    std::optional<SkColor> background;
    int height = 0;
    std::map<std::tuple<int, bool, bool, bool>, std::unique_ptr<CFont>> fonts;
};

}  // namespace TmsBrowser
