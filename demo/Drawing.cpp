/*
 * Implements the shapes of a drawing and the drawing that owns them: geometry and hit tests,
 * pressure-dependent strokes, undoable edits, selection and XML files. An undoable edit copies the
 * affected range of shapes together with the selection, changes both, and passes the copy to
 * Commit, which records the new state beside it. Undo and Redo then swap such ranges through
 * ReplaceShapes. Finally, NotifyChange hands the area to repaint to onChange. Selections stay in
 * ascending order, because the edits take the range from the first and last index.
 */
#include "demo/Drawing.h"

#include <algorithm>
#include <cmath>
#include <cwchar>
#include <filesystem>
#include <numbers>
#include <span>

#include "demo/Texts.h"
#include "platform/kernel/text.h"
#include "platform/xml.h"

namespace {

using Str = TmsStringT<wchar_t>;

// The order must match ShapeKind, because the enum values serve as indices here. These words are
// also written to files, and Load rejects a file with a kind that is not in this list.
constexpr const wchar_t* kindNames[] = {L"rectangle", L"ellipse", L"line", L"stroke"};
// Same order as OutlineStyle, for the same reason. Load treats an unknown style as solid instead
// of rejecting the file.
constexpr const wchar_t* outlineStyleNames[] = {L"solid", L"dashed", L"dotted"};

// Projects the point onto the line through both ends and clamps the result to the segment. From
// (13, 4) to the segment (0, 0)-(10, 0), the projection is 130 / 100 = 1.3, clamped to 1, so the
// distance is measured from (10, 0) and is 5.
float DistanceToSegment(SkPoint p, SkPoint a, SkPoint b) {
    const SkVector along = b - a, to = p - a;
    // This is the squared length, which is what the projection has to be divided by. It is zero if
    // both ends coincide; then the distance to that point counts.
    const float length = along.dot(along);
    const float t = length > 0 ? std::clamp(to.dot(along) / length, 0.0f, 1.0f) : 0;
    return SkPoint::Distance(p, a + along * t);
}

Str ColorToText(SkColor color) { return Str::Format(L"#%08X", color); }
// Skips the first character, the # that ColorToText writes, and reads the rest as hexadecimal
// ARGB. Missing text gives 0, which is fully transparent.
SkColor TextToColor(const Str& text) {
    return static_cast<SkColor>(std::wcstoul(text.IsEmpty() ? L"0" : text.c_str() + 1, nullptr, 16));
}

// Stops at the first word that is not a number.
std::vector<float> ReadNumbers(const Str& text) {
    std::vector<float> numbers;
    const wchar_t* at = text.c_str();
    for (const wchar_t* end = nullptr;; at = end) {
        const double number = TmsKernel::ReadDouble(at, &end);
        // If nothing could be read, the end pointer has not moved. Without this check, the loop
        // would not end.
        if (end == at || !std::isfinite(number)) return numbers;
        numbers.push_back(static_cast<float>(number));
    }
}

// Names each unnamed shape after its kind, with the next number, for example "Ellipse 3".
void NameUnnamed(std::vector<Shape>& shapes) {
    long last[std::size(kindNames)] = {};
    std::wstring titles[std::size(kindNames)];
    for (size_t kind = 0; kind < std::size(kindNames); ++kind)
        titles[kind] = Translated((Str(L"demo-shape-") + kindNames[kind]).c_str()).ToStdString() + L" ";
    // The first pass finds the highest number in use for each kind, so that the second pass
    // continues after it. With "Ellipse 2" and "Ellipse 7", the next one becomes "Ellipse 8"; gaps
    // are not filled.
    for (const Shape& shape : shapes) {
        const int kind = static_cast<int>(shape.kind);
        if (!shape.name.BeginsWith(titles[kind])) continue;
        const long number = std::wcstol(shape.name.c_str() + titles[kind].size(), nullptr, 10);
        // Ignores huge numbers that a user typed into a name. Otherwise counting on from them
        // could overflow. Text without a number after the title counts as 0.
        if (number < 1'000'000) last[kind] = std::max(last[kind], number);
    }
    for (Shape& shape : shapes)
        if (const int kind = static_cast<int>(shape.kind); shape.name.IsEmpty())
            shape.name = titles[kind] + std::to_wstring(++last[kind]);
}

// Enlarges a rectangle that may start out empty; it then becomes a copy of the first non-empty
// one.
void Join(SkRect& rect, const SkRect& other) {
    if (!other.isEmpty()) rect.join(other);
}

// A point on the path of a pen, and half the width of the stroke at this point.
struct Dab {
    SkPoint center;
    float radius;
};
Dab Mix(const Dab& a, const Dab& b, float part) {
    return {a.center + (b.center - a.center) * part, a.radius + (b.radius - a.radius) * part};
}

// Builds the outline of the area that a pen covers, from several polygons. Each polygon follows both sides of
// the pen's path. Where the path turns or changes its width too sharply, the next polygon begins. All have
// the same winding direction. Otherwise there would be holes where they overlap.
class InkOutline {
public:
    // The largest possible radius is the full width, at pressure 1. With width 10 and tolerance
    // 0.1, the angle is 2 * acos(0.99), about 16.2 degrees, so a half circle needs 180 / 16.2,
    // rounded up to 12 steps of 15 degrees.
    InkOutline(float width, float tolerance) {
        // The round ends of a stroke consist of short straight lines. To look round, each line may span at
        // most this angle.
        const float angle = 2 * std::acos(std::max(1 - tolerance / width, 0.0f));
        capSteps = std::clamp(static_cast<int>(std::ceil(pi / angle)), 2, 32);
        cosine = std::cos(pi / static_cast<float>(capSteps));
        sine = std::sin(pi / static_cast<float>(capSteps));
    }

    // Ends the current polygon and begins another one. If nothing follows, its single point
    // becomes a round dot, for which any direction will do; hence the fallback for a zero vector.
    void MoveTo(const Dab& to, SkVector along) {
        End();
        isCovered = false;
        Add(to, along.normalize() ? along : SkVector{1, 0});
    }
    // Extends the polygon to the next dab, whose pen direction is `along`. If the step is not
    // smooth, it gets a polygon of its own with round ends, and a further polygon begins at its
    // end.
    void DrawTo(const Dab& to, SkVector along) {
        SkVector way = to.center - last.center;
        const float length = way.length();
        if (!along.normalize() || !way.normalize()) return MoveTo(to, along);
        const SkVector side = SideOf(to, along);
        // Smooth means: the direction turns by no more than one cap step, the radius changes
        // little compared to the distance, and both edges move forward. On the inner side of a
        // tight bend an edge would run backwards, and the polygon would fold over itself.
        const bool isSmooth =
            along.dot(lastAlong) >= cosine && std::abs(to.radius - last.radius) < length * sine / 2 &&
            way.dot(to.center + side - left.back()) > 0 && way.dot(to.center - side - right.back()) > 0;
        if (isSmooth) return Add(to, along);
        MoveTo(last, way);
        Add(to, way);
        MoveTo(to, along);
        // Must come after MoveTo, which resets it. The round end of the straight piece already
        // covers this point, so End drops the new polygon if no other point follows.
        isCovered = true;
    }
    SkPath Finish() {
        End();
        return path;
    }

private:
    static constexpr float pi = std::numbers::pi_v<float>;

    // The offset from the center to the left edge, at a right angle to the unit vector `along`.
    // The right edge is at the opposite offset.
    static SkVector SideOf(const Dab& dab, SkVector along) {
        return SkVector{along.y(), -along.x()} * dab.radius;
    }
    void Add(const Dab& dab, SkVector along) {
        const SkVector side = SideOf(dab, along);
        left.push_back(dab.center + side);
        right.push_back(dab.center - side);
        last = dab;
        lastAlong = along;
    }
    // Closes the ring in `left`: along the left edge, around the far end, back along the right
    // edge, and around the start.
    void End() {
        if (left.size() > (isCovered ? 1 : 0)) {
            const SkPoint start = left.front();
            AddCap(left.back(), right.back());
            left.insert(left.end(), right.rbegin(), right.rend());
            AddCap(right.front(), start);
            path.addPoly(left.data(), static_cast<int>(left.size()), true);
        }
        left.clear();
        right.clear();
    }
    // Adds the points of a half circle between two opposite edge points, without these two, which
    // the caller has in the ring already. Both ends turn in the same sense, so each bulges away
    // from the stroke and the winding direction stays the same.
    void AddCap(SkPoint from, SkPoint to) {
        const SkPoint center = (from + to) * 0.5f;
        SkVector out = from - center;
        for (int step = 1; step < capSteps; ++step) {
            out = {out.x() * cosine - out.y() * sine, out.x() * sine + out.y() * cosine};
            left.push_back(center + out);
        }
    }

    SkPath path;
    // Both edges get one point per dab. In End, `left` also takes up the caps and the reversed
    // right edge.
    std::vector<SkPoint> left, right;
    bool isCovered = false;  // the former polygon already covers the first point of this one
    Dab last{};
    // Unit vector; DrawTo relies on this when it compares the dot product with a cosine.
    SkVector lastAlong{1, 0};
    int capSteps;
    float cosine, sine;  // of the angle between two successive points on the round end of a stroke
};

}  // namespace

const wchar_t* GetNameOf(OutlineStyle style) { return outlineStyleNames[static_cast<int>(style)]; }
std::optional<OutlineStyle> FindOutlineStyle(const Str& name) {
    const auto found = std::find_if(std::begin(outlineStyleNames), std::end(outlineStyleNames),
                                    [&](const wchar_t* each) { return name == each; });
    if (found == std::end(outlineStyleNames)) return {};
    return static_cast<OutlineStyle>(found - std::begin(outlineStyleNames));
}

// Shapes

SkRect Shape::GetRect() const {
    SkRect rect = SkRect::MakeEmpty();
    if (!points.empty()) rect.setBounds(points.data(), static_cast<int>(points.size()));
    return rect;
}

// Because of the extra unit, even a horizontal line of width 0 has a non-empty area. Join would
// skip an empty one, and the line would not be repainted.
SkRect Shape::GetBounds() const { return GetRect().makeOutset(GetMaxHalfWidth() + 1, GetMaxHalfWidth() + 1); }

SkPath Shape::GetPath() const {
    SkPath path;
    if (points.empty()) return path;
    if (kind == ShapeKind::Rectangle)
        path.addRect(GetRect());
    else if (kind == ShapeKind::Ellipse)
        path.addOval(GetRect());
    else {
        // A line has no inner points, so the loop is skipped. A stroke through (0, 0), (10, 0) and
        // (10, 10) curves around (10, 0) to (10, 5) and then runs straight to (10, 10).
        path.moveTo(points.front());
        // Smooths the path of a pen: each curve ends in the middle of a segment.
        for (size_t i = 1; i + 1 < points.size(); ++i)
            path.quadTo(points[i],
                        {(points[i].x() + points[i + 1].x()) / 2, (points[i].y() + points[i + 1].y()) / 2});
        path.lineTo(points.back());
    }
    return path;
}

// Needs at least one point and one pressure for each point. Walks along the same curves as
// GetPath, but divides them into short steps and passes position, radius and direction to
// InkOutline.
SkPath Shape::GetStrokeArea(const SkRect& visible, float tolerance) const {
    InkOutline ink(width, tolerance);
    // The pressure gives the radius, not the diameter: with width 4 and pressure 0.5, the radius
    // is 2 and the stroke is 4 wide. The lower limit keeps the stroke from vanishing where the pen
    // barely touched.
    const auto at = [&](size_t i) { return Dab{points[i], width * std::max(pressures[i], 0.05f)}; };
    Dab from = at(0);
    bool wasVisible = false;
    // Smooths the path like GetPath.
    for (size_t i = 1; i < points.size(); ++i) {
        const Dab bend = at(i), to = i + 1 < points.size() ? Mix(bend, at(i + 1), 0.5f) : bend;
        const SkVector in = bend.center - from.center, out = to.center - bend.center;
        // A quadratic curve stays within the triangle of its control points, so the bounds of
        // these three, enlarged by the largest radius, are enough to decide whether it can be
        // seen.
        const SkPoint hull[] = {from.center, bend.center, to.center};
        SkRect around;
        around.setBounds(hull, 3);
        const bool isVisible = SkRect::Intersects(around.makeOutset(width + 1, width + 1), visible);
        // After a skipped part, a new polygon has to begin. Otherwise a straight band would
        // connect the two visible parts.
        if (isVisible && !wasVisible) ink.MoveTo(from, in);
        if (isVisible) {
            // Divided into n steps, the curve deviates from its chords by |out - in| / (4 * n *
            // n). For a difference of 40 and a tolerance of 0.1, the root is 10, which gives 11
            // steps. The upper limit bounds the work for very large curves.
            const int steps =
                std::clamp(static_cast<int>(std::sqrt((out - in).length() / (4 * tolerance))) + 1, 1, 32);
            for (int step = 1; step <= steps; ++step) {
                const float part = static_cast<float>(step) / static_cast<float>(steps);
                // Repeated mixing yields the point on the curve and its radius at once. The last
                // argument is the direction of the curve there; its length does not matter.
                ink.DrawTo(Mix(Mix(from, bend, part), Mix(bend, to, part), part),
                           in * (1 - part) + out * part);
            }
        }
        wasVisible = isVisible;
        from = to;
    }
    return ink.Finish();
}

// Tests the fill and the outline separately: the inside of a rectangle or an ellipse only counts
// if the fill is not fully transparent. `reach` is how far from the ideal outline a hit may be.
bool Shape::Contains(SkPoint point, float tolerance) const {
    const float reach = GetMaxHalfWidth() + tolerance;
    if (!GetRect().makeOutset(reach, reach).contains(point.x(), point.y())) return false;
    if (kind == ShapeKind::Rectangle || kind == ShapeKind::Ellipse) {
        if (SkColorGetA(fill) && GetPath().contains(point.x(), point.y())) return true;
        const SkRect rect = GetRect();
        // The check above has excluded points too far outside, so only the hole in the middle
        // remains. With a size of 100 x 50 and a reach of 5, the inner 90 x 40 are no hit. A
        // rectangle no wider or higher than twice the reach has no hole.
        if (kind == ShapeKind::Rectangle)
            return !(rect.width() > 2 * reach && rect.height() > 2 * reach &&
                     rect.makeInset(reach, reach).contains(point.x(), point.y()));
        const SkPoint center = {rect.centerX(), rect.centerY()};
        const float rx = std::max(rect.width() / 2, 1.0f), ry = std::max(rect.height() / 2, 1.0f);
        // Scales the ellipse to a unit circle, where the outline is at distance 1. With radii 50
        // and 20, a point 22 below the center gives 1.1, thus 0.1 * 20 = 2 units off. Along the
        // longer axis this underestimates the distance, so the outline is easier to hit there.
        const float distance = std::hypot((point.x() - center.x()) / rx, (point.y() - center.y()) / ry);
        return std::abs(distance - 1) * std::min(rx, ry) <= reach;
    }
    // Tests the straight segments between the points, not the smoothed curve.
    for (size_t i = 1; i < points.size(); ++i)
        if (DistanceToSegment(point, points[i - 1], points[i]) <= reach) return true;
    return false;
}

void Shape::Stretch(SkPoint fixed, SkVector from, SkVector to) {
    // Works on one axis. If the shape has no extent there, no factor exists, so the position along
    // the other axis decides. If a line from (0, 0) to (100, 0) is stretched by (100, 30), its end
    // gets y = 100 / 100 * 30 = 30, and its start stays at 0.
    const auto place = [](float at, float length, float newLength, float otherAt, float otherLength) {
        if (length != 0) return at * (newLength / length);
        return otherLength != 0 ? otherAt / otherLength * newLength : 0;
    };
    for (SkPoint& point : points) {
        const SkVector at = point - fixed;
        point = fixed + SkVector{place(at.x(), from.x(), to.x(), at.y(), from.y()),
                                 place(at.y(), from.y(), to.y(), at.x(), from.x())};
    }
}

// Changes

SkRect Drawing::BoundsOf(const std::vector<Shape>& shapes) {
    SkRect bounds = SkRect::MakeEmpty();
    for (const Shape& shape : shapes) Join(bounds, shape.GetBounds());
    return bounds;
}

void Drawing::NotifyChange(const SkRect& changed) const {
    if (onChange) onChange(changed);
}

// `end` is exclusive, so equal arguments give a state without shapes. The selection is stored
// whole, not just the part in this range.
Drawing::State Drawing::GetState(size_t first, size_t end) const {
    const auto at = [&](size_t index) { return shapes.begin() + static_cast<ptrdiff_t>(index); };
    return {{at(first), at(end)}, selection};
}

// `before` must be taken before the change. The state afterwards is read from the members here, so
// callers have to update shapes and selection first.
void Drawing::Commit(size_t first, size_t end, State before, const std::wstring& name) {
    // Joining needs the same non-empty name and a last step that has not been undone. It also
    // stops at the saved state, which would be lost if the step leading to it were extended.
    const bool joins = !name.empty() && name == joined && position > 0 && position == steps.size() &&
                       position != savedPosition;
    joined = name;
    // If the new step is undone together with the previous one, and both change the same shapes, merges the
    // two steps into one.
    const bool isSame =
        joins && steps.back().first == first && steps.back().after.shapes.size() == before.shapes.size();
    // A merged step keeps the link of the step it replaces. Otherwise the new step is linked to
    // the previous one: two deletions with the same name remain two steps, since their ranges
    // differ, but are undone together.
    const bool continuesPrevious = isSame ? steps.back().continuesPrevious : joins;
    // Keeps the older starting state and lets the resize below drop the older step. Joined moves
    // of a shape from 0 to 5 and then to 8 leave one step from 0 to 8.
    if (isSame) {
        before = std::move(steps.back().before);
        --position;
    }
    // Also discards the undone steps, which no longer fit the changed drawing.
    steps.resize(position);
    State after = GetState(first, end);
    if (isSame && before.shapes == after.shapes) return joined.clear();  // both steps together change nothing
    // If the steps to the saved state were removed, undo and redo cannot lead back to it.
    if (savedPosition > position) savedPosition = static_cast<size_t>(-1);
    steps.push_back({first, std::move(before), std::move(after), continuesPrevious});
    ++position;
}

void Drawing::Add(Shape shape) {
    const size_t place = shapes.size();
    State before = GetState(place, place);
    // Taken now, because the shape is moved into the list below.
    const SkRect bounds = shape.GetBounds();
    shape.id = ++lastId;
    shapes.push_back(std::move(shape));
    NameUnnamed(shapes);
    // Before Commit, so that redo restores this selection too.
    selection = {place};
    Commit(place, place + 1, std::move(before));
    NotifyChange(bounds);
}

void Drawing::Delete(const std::vector<size_t>& chosen, const wchar_t* name) {
    if (chosen.empty()) return;
    // A step replaces one contiguous range, so it includes the unchosen shapes in between: for 1
    // and 4, it stores four shapes before and two after. The numbers are copied because `chosen`
    // may be the selection itself, which is cleared below.
    const size_t first = chosen.front(), end = chosen.back() + 1, count = chosen.size();
    State before = GetState(first, end);
    SkRect changed = SkRect::MakeEmpty();
    for (const size_t index : chosen) Join(changed, shapes[index].GetBounds());
    // From back to front, so that the remaining indices stay valid.
    for (auto it = chosen.rbegin(); it != chosen.rend(); ++it)
        shapes.erase(shapes.begin() + static_cast<ptrdiff_t>(*it));
    selection.clear();
    Commit(first, end - count, std::move(before), name);
    NotifyChange(changed);
}

void Drawing::ChangeSelection(const wchar_t* name, const std::function<void(Shape&)>& change, bool joins) {
    if (selection.empty()) return;
    const size_t first = selection.front(), end = selection.back() + 1;
    State before = GetState(first, end);
    // The area before the change; the area afterwards is added below, so that a moved shape is
    // also erased at its old place.
    SkRect changed = GetSelectionBounds();
    for (const size_t index : selection) change(shapes[index]);
    // Without a real difference, no step is recorded and nobody is notified.
    if (std::ranges::equal(before.shapes, std::span(shapes).subspan(first, end - first))) return;
    Join(changed, GetSelectionBounds());
    Commit(first, end, std::move(before), joins ? name : L"");
    NotifyChange(changed);
}

void Drawing::Rename(size_t shape, const Str& name) {
    if (name.IsEmpty() || shapes[shape].name == name) return;
    State before = GetState(shape, shape + 1);
    shapes[shape].name = name;
    Commit(shape, shape + 1, std::move(before));
    NotifyChange(SkRect::MakeEmpty());
}

void Drawing::SetHidden(const std::vector<size_t>& chosen, bool hidden) {
    if (chosen.empty()) return;
    const size_t first = chosen.front(), end = chosen.back() + 1;
    State before = GetState(first, end);
    SkRect changed = SkRect::MakeEmpty();
    // The exchange returns the former value, so shapes that already are in the wanted state add no
    // area. If none changes, the area stays empty and no step is recorded.
    for (const size_t index : chosen)
        if (std::exchange(shapes[index].isHidden, hidden) != hidden) Join(changed, shapes[index].GetBounds());
    if (changed.isEmpty()) return;
    Commit(first, end, std::move(before));
    NotifyChange(changed);
}

// Computes the new order of the range between the chosen shapes and the target. Chosen 0 and 2
// with place 4 give the order 1, 3, 0, 2: the others before the target, the chosen ones, then the
// others behind it.
void Drawing::Reorder(const std::vector<size_t>& chosen, size_t place) {
    if (chosen.empty()) return;
    const size_t first = std::min(chosen.front(), place), end = std::max(chosen.back() + 1, place);
    std::vector<size_t> order;  // old indices in their new order
    const auto addOthers = [&](size_t from, size_t to) {
        for (size_t i = from; i < to; ++i)
            if (!std::binary_search(chosen.begin(), chosen.end(), i)) order.push_back(i);
    };
    addOthers(first, place);
    order.insert(order.end(), chosen.begin(), chosen.end());
    addOthers(place, end);
    if (std::is_sorted(order.begin(), order.end())) return;

    State before = GetState(first, end);
    // The inverse of `order`: maps an old index to its new one. In the example, 0 becomes 2 and 2
    // becomes 3, and the selection follows its shapes.
    std::vector<size_t> newPlaces(order.size());
    for (size_t i = 0; i < order.size(); ++i) {
        // Reads from the copy, since entries of `shapes` have already been overwritten.
        shapes[first + i] = before.shapes[order[i] - first];
        newPlaces[order[i] - first] = first + i;
    }
    for (size_t& index : selection)
        if (index >= first && index < end) index = newPlaces[index - first];
    std::sort(selection.begin(), selection.end());
    SkRect changed = SkRect::MakeEmpty();
    for (const size_t index : chosen) Join(changed, before.shapes[index - first].GetBounds());
    Commit(first, end, std::move(before));
    NotifyChange(changed);
}

// Serves both directions: undo passes the states swapped. The two may hold different numbers of
// shapes, hence erase and insert instead of assignment. The next change begins a separate step.
void Drawing::ReplaceShapes(size_t first, const State& former, const State& now) {
    joined.clear();
    const auto begin = shapes.begin() + static_cast<ptrdiff_t>(first);
    const auto place = shapes.erase(begin, begin + static_cast<ptrdiff_t>(former.shapes.size()));
    shapes.insert(place, now.shapes.begin(), now.shapes.end());
    selection = now.selection;
    SkRect changed = BoundsOf(former.shapes);
    Join(changed, BoundsOf(now.shapes));
    NotifyChange(changed);
}
// Goes back until a step that does not continue another one has been undone. Commit sets that flag
// only if a step precedes, so the loop ends at the first step at the latest.
void Drawing::Undo() {
    if (!CanUndo()) return;
    do {
        const Step& step = steps[--position];
        ReplaceShapes(step.first, step.after, step.before);
    } while (steps[position].continuesPrevious);
}
// Mirrors Undo: looks at the flag of the next step, not of the one just redone, to bring back the
// whole group.
void Drawing::Redo() {
    if (!CanRedo()) return;
    do {
        const Step& step = steps[position++];
        ReplaceShapes(step.first, step.before, step.after);
    } while (CanRedo() && steps[position].continuesPrevious);
}

// Selection

void Drawing::Select(std::vector<size_t> chosen) {
    std::sort(chosen.begin(), chosen.end());
    if (chosen == selection) return;
    // Changes before and after a new selection are undone separately.
    joined.clear();
    selection = std::move(chosen);
    NotifyChange(SkRect::MakeEmpty());
}

void Drawing::SelectAll() {
    std::vector<size_t> all;
    for (size_t i = 0; i < shapes.size(); ++i)
        if (!shapes[i].isHidden) all.push_back(i);
    Select(std::move(all));
}

int Drawing::FindAt(SkPoint point, float tolerance) const {
    // The last shape is in front, so the search begins there.
    for (size_t i = shapes.size(); i-- > 0;)
        if (!shapes[i].isHidden && shapes[i].Contains(point, tolerance)) return static_cast<int>(i);
    return -1;
}

SkRect Drawing::GetSelectionRect() const {
    if (selection.empty()) return SkRect::MakeEmpty();
    // Begins with a real shape, because an empty rectangle would draw the origin into the result.
    SkRect rect = shapes[selection.front()].GetRect();
    // Does not use SkRect::join, which ignores empty rectangles, such as those of horizontal and vertical
    // lines.
    for (const size_t index : selection) {
        const SkRect each = shapes[index].GetRect();
        rect.setLTRB(std::min(rect.left(), each.left()), std::min(rect.top(), each.top()),
                     std::max(rect.right(), each.right()), std::max(rect.bottom(), each.bottom()));
    }
    return rect;
}

SkRect Drawing::GetSelectionBounds() const {
    SkRect bounds = SkRect::MakeEmpty();
    for (const size_t index : selection) Join(bounds, shapes[index].GetBounds());
    return bounds;
}

bool Drawing::IsSelectionVisible() const {
    return std::any_of(selection.begin(), selection.end(), [&](size_t i) { return !shapes[i].isHidden; });
}

// Files

Str Drawing::GetName() const {
    if (path.IsEmpty()) return Translated(L"demo-untitled");
    const std::wstring file = path.ToStdString();
    // If there is no separator, npos + 1 is 0 and the whole text remains. Only the last extension
    // is removed: "plan.v2.xml" becomes "plan.v2".
    const std::wstring name = file.substr(file.find_last_of(L"/\\") + 1);
    // Without line breaks, since titles have one line.
    return Str(name.substr(0, name.find_last_of(L'.'))).Replace(L"\n", L" ");
}

// Collects the shapes in a local list first, so that an error leaves the current shapes, history
// and path as they were.
void Drawing::Load(const Str& file) {
    WXmlDoc document;
    // Queried before reading: if another program writes the file in the meantime, IsFileChanged
    // can notice it.
    const std::optional<TmsKernel::FileInfo> info = TmsKernel::GetFileInfo(file.AsView());
    if (!info) throw Translated(L"demo-no-file", {file});
    if (!document.Load(file)) throw Translated(L"demo-unreadable", {file});
    const WXmlNode root = document.GetRootNode();
    if (root.GetName() != L"drawing") throw Translated(L"demo-no-drawing", {file});
    std::vector<Shape> loaded;
    for (const WXmlNode& node : root.GetNodes(L"shape")) {
        Shape shape;
        const Str kind = node.Attribute(L"@kind").GetString();
        const auto found = std::find_if(std::begin(kindNames), std::end(kindNames),
                                        [&](const wchar_t* name) { return kind == name; });
        if (found == std::end(kindNames)) throw Translated(L"demo-unknown-shapes", {file});
        shape.kind = static_cast<ShapeKind>(found - std::begin(kindNames));
        shape.fill = TextToColor(node.Attribute(L"@fill").GetString());
        shape.outline = TextToColor(node.Attribute(L"@outline").GetString());
        shape.width = static_cast<float>(node.Attribute(L"@width").GetDouble(1));
        shape.outlineStyle =
            FindOutlineStyle(node.Attribute(L"@outlineStyle").GetString()).value_or(OutlineStyle::Solid);
        shape.opacity = std::clamp(node.Attribute(L"@opacity").GetInt(100), 0, 100);
        shape.name = node.Attribute(L"@name").GetString();
        shape.isHidden = node.Attribute(L"@hidden").GetInt(0) != 0;
        const std::vector<float> points = ReadNumbers(node.Attribute(L"@points").GetString());
        for (size_t i = 1; i < points.size(); i += 2) shape.points.push_back({points[i - 1], points[i]});
        shape.pressures = ReadNumbers(node.Attribute(L"@pressures").GetString());
        // Rejects an odd count of coordinates and fewer than two points. The pressures must match
        // the points one to one, because GetStrokeArea uses the same index for both.
        const bool isWhole = points.size() % 2 == 0 && shape.points.size() >= 2 &&
                             (shape.pressures.empty() || shape.pressures.size() == shape.points.size());
        if (!isWhole) throw Translated(L"demo-damaged", {file});
        shape.id = ++lastId;
        loaded.push_back(std::move(shape));
    }
    NameUnnamed(loaded);
    shapes = std::move(loaded);
    selection.clear();
    // The old steps refer to indices of the former shapes and must not be applied to the new ones.
    steps.clear();
    position = savedPosition = 0;
    path = file;
    knownFile = *info;
    NotifyChange(BoundsOf(shapes));
}

void Drawing::ForgetFile() {
    path = Str();
    NotifyChange(SkRect::MakeEmpty());
}

void Drawing::Save(const Str& file) {
    WXmlDoc document;
    document.LoadFromString(L"<drawing/>");
    const WXmlNode root = document.GetRootNode();
    for (const Shape& shape : shapes) {
        const WXmlNode node = root.CreateChild(L"shape");
        node.Attribute(L"@kind").SetString(kindNames[static_cast<int>(shape.kind)]);
        node.Attribute(L"@fill").SetString(ColorToText(shape.fill));
        node.Attribute(L"@outline").SetString(ColorToText(shape.outline));
        node.Attribute(L"@width").SetDouble(shape.width);
        node.Attribute(L"@name").SetString(shape.name);
        // Values equal to the defaults in Load are left out from here on.
        if (shape.outlineStyle != OutlineStyle::Solid)
            node.Attribute(L"@outlineStyle").SetString(GetNameOf(shape.outlineStyle));
        if (shape.opacity != 100) node.Attribute(L"@opacity").SetInt(shape.opacity);
        if (shape.isHidden) node.Attribute(L"@hidden").SetInt(1);
        std::wstring points;
        for (const SkPoint& point : shape.points)
            points += TmsKernel::DoubleToText(point.x()) + L" " + TmsKernel::DoubleToText(point.y()) + L" ";
        node.Attribute(L"@points").SetString(Str(points));
        std::wstring pressures;
        // Three decimals keep the file small: 0.56789 is stored as 0.568.
        for (const float pressure : shape.pressures)
            pressures += TmsKernel::DoubleToText(std::round(pressure * 1000) / 1000.0) + L" ";
        if (!pressures.empty()) node.Attribute(L"@pressures").SetString(Str(pressures));
    }
    if (!document.Save(file)) throw Translated(L"demo-unwritten", {file});
    // Reached only after a successful write, so a failed one leaves the path and the modified
    // state alone.
    path = file;
    knownFile = TmsKernel::GetFileInfo(file.AsView()).value_or(TmsKernel::FileInfo());
    savedPosition = position;
    joined.clear();
    NotifyChange(SkRect::MakeEmpty());
}

bool Drawing::IsFileChanged() const {
    const std::optional<TmsKernel::FileInfo> info = TmsKernel::GetFileInfo(path.AsView());
    // A file that cannot be queried does not count as changed; IsFileMissing deals with deleted
    // files.
    return info && (info->lastWrite != knownFile.lastWrite || info->size != knownFile.size);
}
bool Drawing::IsFileMissing() const {
    // GetFileInfo would also find another file, whose name only differs in letter case.
    std::error_code error;
    // With the error argument, exists returns false on failure instead of throwing, so a file that
    // cannot be looked up counts as missing.
    return !path.IsEmpty() && !std::filesystem::exists(TmsPlatform::ToUtf8(path.AsView()), error);
}
