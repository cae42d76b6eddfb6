#include "platform/resources/drawings.h"

#include "include/core/SkCanvas.h"
#include "include/core/SkPaint.h"
#include "include/core/SkPath.h"
#include "include/utils/SkParsePath.h"
#include "platform/kernel/text.h"
#include "platform/resources/svg-process.h"
#include "platform/utils/log.h"
#include "platform/xml.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <set>
#include <vector>

namespace TmsResources {
namespace {

using Str = TmsStringT<wchar_t>;

struct Shape {
    SkPath path;
    SkColor fill = SK_ColorBLACK, stroke = SK_ColorTRANSPARENT;
    float strokeWidth = 1;
    SkPaint::Cap cap = SkPaint::kButt_Cap;
    SkPaint::Join join = SkPaint::kMiter_Join;
};

std::vector<double> ReadNumbers(Str text) {
    text.Replace(L",", L" ");
    std::vector<double> numbers;
    for (const wchar_t* next = text.c_str(); *next;) {
        const wchar_t* end = nullptr;
        const double number = TmsKernel::ReadDouble(next, &end);
        if (end == next) break;
        numbers.push_back(number);
        next = end;
    }
    return numbers;
}

// Reads paths and basic shapes, filled and stroked with one color each. Finds out whether the file contains
// anything else.
class Reader {
public:
    std::vector<Shape> shapes;
    bool isComplete = true;  // drawing `shapes` is enough to show the whole file

    // `shape` has the colors and the stroke that the element inherits.
    void Read(const WXmlNode& node, Shape shape) {
        const Str name = node.GetName(), kind = name.Mid(name.Find(L':') + 1);
        constexpr std::wstring_view ignoredElements[] = {L"title", L"desc", L"metadata", L"namedview"};
        if (std::ranges::count(ignoredElements, kind.AsView())) return;
        constexpr size_t maxShapes = 10000;  // icons have fewer; librsvg draws files with more
        if (shapes.size() >= maxShapes) {
            isComplete = false;
            return;
        }
        const WXmlNodeList children = node.GetNodes(L"*");
        if (kind == L"defs") {
            isComplete = isComplete && children.Count() == 0;
            return;
        }
        ReadPaint(node, shape);
        shape.path = ReadPath(node, kind);
        // The time for a path may grow with the square of its points. Paths that could take seconds are left
        // to librsvg, whose time is limited. Icons have none.
        constexpr double maxEffort = 1e8;
        const double points = shape.path.countPoints();
        if (effort + points * points > maxEffort) {
            isComplete = false;
        } else if (!shape.path.isEmpty()) {
            effort += points * points;
            shapes.push_back(shape);
        }
        for (const WXmlNode& child : children) Read(child, shape);
    }
    float ReadNumber(const Str& text) {
        const wchar_t* end = nullptr;
        const double number = TmsKernel::ReadDouble(text.c_str(), &end);
        isComplete = isComplete && !*end;  // false if a unit follows the number
        return static_cast<float>(number);
    }

private:
    void ReadPaint(const WXmlNode& node, Shape& shape) {
        // Attributes that are skipped here, because they do not set the fill or the stroke. "class" could set
        // them only if the file has a <style> element, and such a file counts as incomplete anyway.
        constexpr std::wstring_view ignoredAttributes[] = {
            L"id",    L"class",  L"version", L"role",   L"viewBox", L"shape-rendering",
            L"width", L"height", L"d",       L"points", L"x",       L"y",
            L"rx",    L"ry",     L"cx",      L"cy",     L"r",       L"x1",
            L"y1",    L"x2",     L"y2"};
        for (const Str& name : node.GetAttributeNames()) {
            if (std::ranges::count(ignoredAttributes, name.AsView()) || name.BeginsWith(L"data-") ||
                name.BeginsWith(L"aria-"))
                continue;
            const Str value = node.Attribute((L"@" + name).c_str()).GetString();
            if (name == L"fill")
                shape.fill = ReadColor(value);
            else if (name == L"stroke")
                shape.stroke = ReadColor(value);
            else if (name == L"stroke-width")
                shape.strokeWidth = ReadNumber(value);
            else if (name == L"stroke-linecap" && (value == L"round" || value == L"butt"))
                shape.cap = value == L"round" ? SkPaint::kRound_Cap : SkPaint::kButt_Cap;
            else if (name == L"stroke-linejoin" && (value == L"round" || value == L"miter"))
                shape.join = value == L"round" ? SkPaint::kRound_Join : SkPaint::kMiter_Join;
            else
                isComplete = false;
        }
        isComplete = isComplete && shape.strokeWidth > 0;
    }
    SkColor ReadColor(const Str& text) {
        // Black also suits dark color schemes, because dark icons are drawn light there.
        if (text == L"currentColor") return SK_ColorBLACK;
        if (text.BeginsWith(L"#")) {
            const wchar_t* end = nullptr;
            const SkColor value = TmsKernel::ReadUnsignedLong(text.c_str() + 1, &end, 16);
            if (!*end && text.GetLength() == 7) return 0xFF000000 | value;
            if (!*end && text.GetLength() == 4)
                return SkColorSetRGB((value >> 8) * 0x11, (value >> 4 & 0xF) * 0x11, (value & 0xF) * 0x11);
        }
        isComplete = isComplete && text == L"none";
        return SK_ColorTRANSPARENT;
    }
    // Returns the path of the element if it is a shape, otherwise an empty path.
    SkPath ReadPath(const WXmlNode& node, const Str& kind) {
        const auto number = [&](const wchar_t* name) {
            return ReadNumber(node.Attribute(name).GetString(L"0"));
        };
        SkPath path;
        if (kind == L"path") {
            const std::string data = TmsPlatform::ToUtf8(node.Attribute(L"@d").GetString().AsView());
            if (!SkParsePath::FromSVGString(data.c_str(), &path)) {
                path.reset();
                isComplete = false;
            }
        } else if (kind == L"rect") {
            const float width = number(L"@width"), height = number(L"@height");
            const float rx = number(L"@rx"), ry = number(L"@ry");
            path.addRoundRect(SkRect::MakeXYWH(number(L"@x"), number(L"@y"), width, height),
                              std::min(rx ? rx : ry, width / 2), std::min(ry ? ry : rx, height / 2));
        } else if (kind == L"circle") {
            path.addCircle(number(L"@cx"), number(L"@cy"), number(L"@r"));
        } else if (kind == L"ellipse") {
            const float x = number(L"@cx"), y = number(L"@cy"), rx = number(L"@rx"), ry = number(L"@ry");
            path.addOval(SkRect::MakeLTRB(x - rx, y - ry, x + rx, y + ry));
        } else if (kind == L"line") {
            path.moveTo(number(L"@x1"), number(L"@y1")).lineTo(number(L"@x2"), number(L"@y2"));
        } else if (kind == L"polyline" || kind == L"polygon") {
            const std::vector<double> points = ReadNumbers(node.Attribute(L"@points").GetString());
            for (size_t i = 0; i + 1 < points.size(); i += 2) {
                const SkPoint point{static_cast<float>(points[i]), static_cast<float>(points[i + 1])};
                i ? path.lineTo(point) : path.moveTo(point);
            }
            if (kind == L"polygon") path.close();
        } else if (kind != L"g" && (kind != L"svg" || !node.GetParent().GetName().IsEmpty())) {
            isComplete = false;
        }
        return path;
    }

    double effort = 0;  // the sum of the squared numbers of points in `shapes`
};

// Moves horizontal and vertical lines onto whole pixels, and stretches the shapes between them. Shapes that
// are symmetrical about the center stay symmetrical.
class Grid {
public:
    Grid(const std::vector<Shape>& shapes, SkSize units, SkISize pixels)
        : scale(static_cast<float>(pixels.height()) / units.height()), isOdd(pixels.height() % 2) {
        axes[0] = {units.width() / 2, static_cast<float>(pixels.width()) / 2};
        axes[1] = {units.height() / 2, static_cast<float>(pixels.height()) / 2};
        // Moves the whole drawing by half a pixel if a line in its middle would be blurred. For example, a
        // line of 1 pixel cannot be exactly in the middle of 16 pixels.
        for (const Shape& shape : shapes) {
            if (!shape.stroke) continue;
            const float width = FitWidth(shape);
            for (size_t i = 0; i < axes.size(); ++i)
                if (HasMiddleLine(shape.path, i) && !IsWhole(axes[i].place - width / 2))
                    axes[i].place -= 0.5f;
        }
    }

    // The width of the stroke in pixels, rounded to look sharp. Wide strokes are not rounded. Neither are
    // slanted lines, which cannot look sharp anyway.
    float FitWidth(const Shape& shape) const {
        const float width = shape.strokeWidth * scale;
        bool isSlanted = true;
        for (size_t i = 0; i < axes.size(); ++i)
            ForEachTangent(shape.path, i, shortestSide, [&](float, bool) { isSlanted = false; });
        if (isSlanted || width > 5) return width;
        if (width < 1.7f) return 1;
        // Rounds to an odd line width if the picture's height is odd, and to an even one if the height is
        // even. Then a horizontal line in the middle of the picture has as many pixels above it as below it.
        const float odd = isOdd ? 1 : 0;
        return std::max(std::round((width - odd) / 2 - 0.001f) * 2 + odd, 1.f);
    }

    SkPath Fit(const SkPath& path, float strokeWidth) const {
        std::array<std::map<float, float>, 2> moved;
        for (size_t i = 0; i < axes.size(); ++i) moved[i] = AlignSides(path, i, strokeWidth);
        const auto place = [&](const SkPoint& p) {
            return SkPoint{Move(0, moved[0], p.x()), Move(1, moved[1], p.y())};
        };

        SkPath fitted;
        SkPoint p[4];
        SkPath::Iter segments(path, false);
        for (auto verb = segments.next(p); verb != SkPath::kDone_Verb; verb = segments.next(p)) {
            switch (verb) {
                case SkPath::kMove_Verb:
                    fitted.moveTo(place(p[0]));
                    break;
                case SkPath::kLine_Verb:
                    fitted.lineTo(place(p[1]));
                    break;
                case SkPath::kQuad_Verb:
                    fitted.quadTo(place(p[1]), place(p[2]));
                    break;
                case SkPath::kConic_Verb:
                    fitted.conicTo(place(p[1]), place(p[2]), segments.conicWeight());
                    break;
                case SkPath::kCubic_Verb:
                    fitted.cubicTo(place(p[1]), place(p[2]), place(p[3]));
                    break;
                default:
                    fitted.close();
            }
        }
        return fitted;
    }

private:
    struct Axis {
        float middle;  // the middle of the drawing, in its units
        float place;   // position of the drawing's middle in the picture, in pixels
    };

    static bool IsWhole(float value) { return std::abs(value - std::round(value)) < 0.01f; }
    static float Coordinate(const SkPoint& p, size_t axis) { return axis == 0 ? p.x() : p.y(); }

    // Sides of stroked shapes are only aligned to whole pixels if they are longer than this, in the drawing's
    // units.
    static constexpr float shortestSide = 2.4f;

    // Calls `visit` for each straight line of the path that is at a right angle to the axis and longer than
    // `shortest`. For a curve, the lines that connect its ends and control points are used. The first and the
    // last of these lines are tangents of the curve. So the top of a circle is found, for instance, if two
    // curves meet there: their tangents at this point are horizontal.
    template <class F>
    static void ForEachTangent(const SkPath& path, size_t axis, float shortest, F visit) {
        constexpr int pointCounts[] = {0, 2, 3, 3, 4, 0, 0};
        SkPoint p[4];
        SkPath::Iter segments(path, false);
        for (auto verb = segments.next(p); verb != SkPath::kDone_Verb; verb = segments.next(p))
            for (int i = 0; i + 1 < pointCounts[verb]; ++i) {
                const float at = Coordinate(p[i], axis);
                const bool isTangent =
                    std::abs(at - Coordinate(p[i + 1], axis)) < 0.001f &&
                    std::abs(Coordinate(p[i], 1 - axis) - Coordinate(p[i + 1], 1 - axis)) > shortest;
                if (isTangent) visit(at, verb == SkPath::kLine_Verb);
            }
    }
    bool HasMiddleLine(const SkPath& path, size_t axis) const {
        bool found = false;
        ForEachTangent(path, axis, shortestSide, [&](float at, bool isLine) {
            found = found || (isLine && std::abs(at - axes[axis].middle) < 0.001f);
        });
        return found;
    }

    // Finds where straight sides and outermost points must be to look sharp. Keys: their old distances from
    // the center, in the drawing's units. Values: their new distances from the center, in pixels.
    std::map<float, float> AlignSides(const SkPath& path, size_t axis, float strokeWidth) const {
        std::map<float, float> distances{{0.f, 0.f}};
        const float edge = axes[axis].place + strokeWidth / 2;
        const float remainder = IsWhole(edge) ? 0 : IsWhole(edge + 0.5f) ? 0.5f : -1;
        if (remainder < 0) return distances;  // the stroke's width is fractional: one edge is blurred anyway
        ForEachTangent(path, axis, strokeWidth > 0 ? shortestSide : 0.1f, [&](float at, bool) {
            const float distance = std::abs(at - axes[axis].middle);
            if (distance > 0.001f)
                distances[distance] = std::ceil(distance * scale - remainder - 0.5f - 0.001f) + remainder;
        });
        return distances;
    }
    float Move(size_t axis, const std::map<float, float>& distances, float value) const {
        const float distance = std::abs(value - axes[axis].middle);
        const auto above = distances.lower_bound(distance - 0.0005f);
        float moved;
        if (above == distances.end()) {
            const auto& [last, place] = *distances.rbegin();
            moved = place + (distance - last) * scale;
        } else if (above == distances.begin()) {
            moved = above->second;
        } else {
            const auto below = std::prev(above);
            const float part = std::min((distance - below->first) / (above->first - below->first), 1.f);
            moved = below->second + part * (above->second - below->second);
        }
        return axes[axis].place + (value < axes[axis].middle ? -moved : moved);
    }

    std::array<Axis, 2> axes;
    float scale;
    bool isOdd;
};

// The aspect ratio that the attributes width and height give the picture. nullopt: it is that of the viewBox.
std::optional<double> GetRatio(const WXmlNode& root) {
    double sides[2];
    for (size_t i = 0; i < 2; ++i) {
        const Str text = root.Attribute(i == 0 ? L"@width" : L"@height").GetString();
        sides[i] = TmsKernel::ReadDouble(text.c_str());
        if (sides[i] <= 0 || text.EndsWith(L"%")) return std::nullopt;
    }
    return sides[0] / sides[1];
}

}  // namespace

std::optional<SkBitmap> RenderDrawing(const std::string& source, int height, SkIPoint* hotSpot,
                                      const Str& name) {
    constexpr size_t maxSourceSize = 4 * 1024 * 1024;  // bytes; reading so much takes up to a second
    // Hashes of files that could not be parsed. They are not tried again, because parsing a file with many
    // entities can take seconds.
    static thread_local std::set<size_t> unreadable;
    const size_t file = std::hash<std::string>()(source);
    if (source.size() > maxSourceSize || unreadable.contains(file)) return std::nullopt;
    WXmlDoc doc;
    if (!doc.LoadFromString(TmsPlatform::FromUtf8(source))) {
        unreadable.insert(file);
        return std::nullopt;
    }
    const WXmlNode root = doc.GetRootNode();
    Reader reader;
    std::vector<double> box = ReadNumbers(root.Attribute(L"@viewBox").GetString());
    if (box.empty())
        box = {0, 0, reader.ReadNumber(root.Attribute(L"@width").GetString(L"16")),
               reader.ReadNumber(root.Attribute(L"@height").GetString(L"16"))};
    if (!root.GetName().EndsWith(L"svg") || box.size() != 4 || box[2] <= 0 || box[3] <= 0)
        return std::nullopt;
    if (height <= 0) height = static_cast<int>(std::clamp(box[3], 1., 1e6));
    const double scale = height / box[3];
    const double exactWidth = std::max(height * GetRatio(root).value_or(box[2] / box[3]), 1.);
    if (!IsPictureSize(exactWidth, height)) return std::nullopt;
    const int width = static_cast<int>(std::lround(exactWidth));
    reader.isComplete = reader.isComplete && std::abs(exactWidth - std::max(box[2] * scale, 1.)) < 0.5;

    SkBitmap picture;
    if (!picture.tryAllocN32Pixels(width, height)) return std::nullopt;
    picture.eraseColor(SK_ColorTRANSPARENT);
    SkCanvas canvas(picture);
    const bool isSmooth = root.Attribute(L"@shape-rendering").GetString() != L"crispEdges";

    reader.Read(root, {});
    std::vector<Shape>& shapes = reader.shapes;
    for (Shape& shape : shapes) shape.path.offset(static_cast<float>(-box[0]), static_cast<float>(-box[1]));
    if (!reader.isComplete) {
        const Str problem = DrawSvg(source, picture);
        if (problem.IsEmpty())
            shapes.clear();  // librsvg has already drawn them
        else
            TmsPlatform::LogOnce((name + L": only plain shapes are shown, because " + problem).ToStdString());
    }
    const Grid grid(shapes, SkSize::Make(static_cast<float>(box[2]), static_cast<float>(box[3])),
                    {width, height});
    for (const Shape& shape : shapes) {
        SkPaint paint;
        paint.setAntiAlias(isSmooth);
        const float strokeWidth = shape.stroke ? grid.FitWidth(shape) : 0;
        const SkPath path = grid.Fit(shape.path, strokeWidth);
        if (shape.fill) {
            paint.setColor(shape.fill);
            canvas.drawPath(path, paint);
        }
        if (!shape.stroke) continue;
        paint.setColor(shape.stroke);
        paint.setStyle(SkPaint::kStroke_Style);
        paint.setStrokeWidth(strokeWidth);
        paint.setStrokeCap(shape.cap);
        paint.setStrokeJoin(shape.join);
        canvas.drawPath(path, paint);
    }

    const std::vector<double> hot = ReadNumbers(root.Attribute(L"@data-hot-spot").GetString());
    if (hotSpot && hot.size() == 2)
        *hotSpot = {static_cast<int>((hot[0] - box[0]) * scale), static_cast<int>((hot[1] - box[1]) * scale)};
    return picture;
}

}  // namespace TmsResources
