#include "platform/resources/drawings.h"

#include "include/core/SkCanvas.h"
#include "include/core/SkPaint.h"
#include "include/core/SkPath.h"
#include "include/utils/SkParsePath.h"
#include "platform/kernel/text.h"
#include "platform/xml.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <vector>

namespace TmsResources {
namespace {

using Str = TmsStringT<wchar_t>;

struct Shape {
    SkPath path;
    SkColor fill = 0, stroke = 0;
    float strokeWidth = 1;
    SkPaint::Cap cap = SkPaint::kButt_Cap;
    SkPaint::Join join = SkPaint::kMiter_Join;
};

// The attribute of the node, else of the groups around it, else of the whole drawing. `missing`: the default.
Str GetAttribute(const WXmlNode& node, const wchar_t* name, const wchar_t* missing) {
    for (WXmlNode holder = node; holder.IsValid() && !holder.GetName().IsEmpty(); holder = holder.GetParent())
        if (const auto attribute = holder.Attribute(name); attribute.Exists()) return attribute.GetString();
    return missing;
}

SkColor ReadColor(const Str& text) {
    if (text == L"currentColor") return SK_ColorBLACK;  // dark icons are drawn light in a dark scheme
    if (!text.BeginsWith(L"#")) return SK_ColorTRANSPARENT;
    const auto value = static_cast<SkColor>(TmsKernel::ReadUnsignedLong(text.c_str() + 1, nullptr, 16));
    if (text.GetLength() != 4) return 0xFF000000 | value;
    return SkColorSetRGB((value >> 8) * 0x11, (value >> 4 & 0xF) * 0x11, (value & 0xF) * 0x11);
}

std::vector<double> ReadNumbers(const Str& text) {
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

// Empty: the node is no shape, or one that icons do not use.
SkPath ReadPath(const WXmlNode& node) {
    const auto number = [&](const wchar_t* name) {
        return static_cast<float>(TmsKernel::ReadDouble(node.Attribute(name).GetString(L"0").c_str()));
    };
    const Str name = node.GetName(), kind = name.Mid(name.Find(L':') + 1);
    SkPath path;
    if (kind == L"path") {
        const std::string data = TmsPlatform::ToUtf8(node.Attribute(L"@d").GetString().AsView());
        if (!SkParsePath::FromSVGString(data.c_str(), &path)) path.reset();
    } else if (kind == L"rect") {
        const float radius = std::max(number(L"@rx"), number(L"@ry"));
        path.addRoundRect(
            SkRect::MakeXYWH(number(L"@x"), number(L"@y"), number(L"@width"), number(L"@height")), radius,
            radius);
    } else if (kind == L"circle") {
        path.addCircle(number(L"@cx"), number(L"@cy"), number(L"@r"));
    } else if (kind == L"ellipse") {
        const float x = number(L"@cx"), y = number(L"@cy"), rx = number(L"@rx"), ry = number(L"@ry");
        path.addOval(SkRect::MakeLTRB(x - rx, y - ry, x + rx, y + ry));
    } else if (kind == L"line") {
        path.moveTo(number(L"@x1"), number(L"@y1")).lineTo(number(L"@x2"), number(L"@y2"));
    } else if (kind == L"polyline" || kind == L"polygon") {
        const std::vector<double> points =
            ReadNumbers(node.Attribute(L"@points").GetString().Replace(L",", L" "));
        for (size_t i = 0; i + 1 < points.size(); i += 2) {
            const SkPoint point{static_cast<float>(points[i]), static_cast<float>(points[i + 1])};
            i ? path.lineTo(point) : path.moveTo(point);
        }
        if (kind == L"polygon") path.close();
    }
    return path;
}

std::optional<Shape> ReadShape(const WXmlNode& node) {
    Shape shape;
    shape.path = ReadPath(node);
    if (shape.path.isEmpty()) return std::nullopt;
    shape.fill = ReadColor(GetAttribute(node, L"@fill", L"#000000"));
    shape.stroke = ReadColor(GetAttribute(node, L"@stroke", L"none"));
    shape.strokeWidth =
        static_cast<float>(TmsKernel::ReadDouble(GetAttribute(node, L"@stroke-width", L"1").c_str()));
    if (GetAttribute(node, L"@stroke-linecap", L"") == L"round") shape.cap = SkPaint::kRound_Cap;
    if (GetAttribute(node, L"@stroke-linejoin", L"") == L"round") shape.join = SkPaint::kRound_Join;
    return shape;
}

// Skips shapes in definitions: only references draw these, and references are not supported.
void ReadShapes(const WXmlNode& parent, std::vector<Shape>& shapes) {
    for (const WXmlNode& node : parent.GetNodes(L"*")) {
        if (auto shape = ReadShape(node)) shapes.push_back(std::move(*shape));
        if (const TmsStringT<wchar_t> name = node.GetName(); name != L"defs" && !name.EndsWith(L":defs"))
            ReadShapes(node, shapes);
    }
}

// Moves horizontal and vertical lines onto whole pixels, and the rest with them. What is symmetrical about
// the centre stays so.
class Grid {
public:
    Grid(const std::vector<Shape>& shapes, SkSize units, SkISize pixels)
        : scale(static_cast<float>(pixels.height()) / units.height()), isOdd(pixels.height() % 2) {
        axes[0] = {units.width() / 2, static_cast<float>(pixels.width()) / 2};
        axes[1] = {units.height() / 2, static_cast<float>(pixels.height()) / 2};
        // In a picture of even size, a line of one pixel cannot be exactly in the middle. Then everything is
        // moved by half a pixel.
        for (const Shape& shape : shapes) {
            if (!shape.stroke) continue;
            const float width = FitWidth(shape);
            for (size_t i = 0; i < axes.size(); ++i)
                if (HasMiddleLine(shape.path, i) && !IsWhole(axes[i].place - width / 2))
                    axes[i].place -= 0.5f;
        }
    }

    // The width of the stroke in pixels, rounded so that it is sharp. Slanted lines keep their width:
    // rounding would not make them sharp, only weaker or stronger.
    float FitWidth(const Shape& shape) const {
        const float width = shape.strokeWidth * scale;
        bool isSlanted = true;
        for (size_t i = 0; i < axes.size(); ++i)
            ForEachTangent(shape.path, i, shortestSide, [&](float, bool) { isSlanted = false; });
        if (isSlanted || width > 5) return width;
        if (width < 1.7f) return 1;
        // Odd or even like the picture's size, so that a line in the middle stays there.
        const float odd = isOdd ? 1 : 0;
        return std::max(std::round((width - odd) / 2 - 0.001f) * 2 + odd, 1.f);
    }

    SkPath Fit(const SkPath& path, float strokeWidth) const {
        std::array<std::map<float, float>, 2> moved;
        for (size_t i = 0; i < axes.size(); ++i) moved[i] = Anchor(path, i, strokeWidth);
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
        float middle;  // in units
        float place;   // of the middle, in pixels
    };

    static bool IsWhole(float value) { return std::abs(value - std::round(value)) < 0.01f; }
    static float Coordinate(const SkPoint& p, size_t axis) { return axis == 0 ? p.x() : p.y(); }

    static constexpr float shortestSide = 2.4f;  // a shorter side of a stroke does not count; in units

    // Visits each place on the axis where the path runs at a right angle to it: straight sides, and the
    // outermost points of round shapes.
    template <class F>
    static void ForEachTangent(const SkPath& path, size_t axis, float shortest, F visit) {
        constexpr int pointCounts[] = {0, 2, 3, 3, 4, 0, 0};
        SkPoint p[4];
        SkPath::Iter segments(path, false);
        for (auto verb = segments.next(p); verb != SkPath::kDone_Verb; verb = segments.next(p))
            for (int i = 0; i + 1 < pointCounts[verb]; ++i) {
                const float at = Coordinate(p[i], axis);
                const bool runsAlong =
                    std::abs(at - Coordinate(p[i + 1], axis)) < 0.001f &&
                    std::abs(Coordinate(p[i], 1 - axis) - Coordinate(p[i + 1], 1 - axis)) > shortest;
                if (runsAlong) visit(at, verb == SkPath::kLine_Verb);
            }
    }
    bool HasMiddleLine(const SkPath& path, size_t axis) const {
        bool found = false;
        ForEachTangent(path, axis, shortestSide, [&](float at, bool isLine) {
            found = found || (isLine && std::abs(at - axes[axis].middle) < 0.001f);
        });
        return found;
    }

    // Maps the distance of each such side from the centre, in units, to one in pixels that makes it sharp.
    std::map<float, float> Anchor(const SkPath& path, size_t axis, float strokeWidth) const {
        std::map<float, float> distances{{0.f, 0.f}};
        const float edge = axes[axis].place + strokeWidth / 2;
        const float remainder = IsWhole(edge) ? 0 : IsWhole(edge + 0.5f) ? 0.5f : -1;
        if (remainder < 0) return distances;  // a wide line whose edges are not on whole pixels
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

}  // namespace

std::optional<SkBitmap> RenderDrawing(const std::string& source, int height, SkIPoint* hotSpot) {
    WXmlDoc doc;
    if (!doc.LoadFromString(TmsPlatform::FromUtf8(source))) return std::nullopt;
    const WXmlNode root = doc.GetRootNode();
    const std::vector<double> box = ReadNumbers(root.Attribute(L"@viewBox").GetString(L"0 0 16 16"));
    if (box.size() != 4 || box[2] <= 0 || box[3] <= 0) return std::nullopt;
    if (height <= 0) height = static_cast<int>(std::clamp(box[3], 1., 1e6));
    const double scale = height / box[3];
    if (!IsPictureSize(std::max(box[2] * scale, 1.), height)) return std::nullopt;
    const int width = std::max(static_cast<int>(std::lround(box[2] * scale)), 1);

    SkBitmap picture;
    if (!picture.tryAllocN32Pixels(width, height)) return std::nullopt;
    picture.eraseColor(SK_ColorTRANSPARENT);
    SkCanvas canvas(picture);
    const bool isSmooth = root.Attribute(L"@shape-rendering").GetString() != L"crispEdges";

    std::vector<Shape> shapes;
    ReadShapes(root, shapes);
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
        *hotSpot = {static_cast<int>(hot[0] * scale), static_cast<int>(hot[1] * scale)};
    return picture;
}

}  // namespace TmsResources
