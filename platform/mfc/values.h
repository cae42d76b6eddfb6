/*
 * Adds constructors, operators and the usual rectangle functions to SIZE, POINT and RECT, all
 * usable in constant expressions. The classes add neither data nor virtual functions, which keeps
 * the layout unchanged. Operators are built on the named functions: adding a point or size moves a
 * rectangle, adding a rectangle changes its margins, and `&` and `|` intersect and unite.
 * Operators that return a class declared further down are defined at the end, once all three are
 * complete.
 */
#pragma once
// Points, sizes and rectangles with arithmetic. Their layout is that of the plain records, so an array of
// CPoint may be passed as an array of POINT.

#include "platform/kernel/types.h"

#include <algorithm>

class CPoint;
class CRect;

class CSize : public SIZE {
public:
    constexpr CSize() = default;
    constexpr CSize(int width, int height) : SIZE{width, height} {}
    constexpr CSize(const SIZE& size) : SIZE(size) {}
    // Explicit, so that a point is not silently taken for a size. Several overloads below behave
    // differently for the two.
    constexpr explicit CSize(const POINT& point) : SIZE{point.x, point.y} {}

    constexpr void SetSize(int width, int height) { cx = width, cy = height; }

    constexpr CSize& operator+=(SIZE size) { return cx += size.cx, cy += size.cy, *this; }
    constexpr CSize& operator-=(SIZE size) { return cx -= size.cx, cy -= size.cy, *this; }
    constexpr CSize operator+(SIZE size) const { return {cx + size.cx, cy + size.cy}; }
    constexpr CSize operator-(SIZE size) const { return {cx - size.cx, cy - size.cy}; }
    constexpr CSize operator-() const { return {-cx, -cy}; }
    constexpr CPoint operator+(POINT point) const;
    constexpr CPoint operator-(POINT point) const;
    constexpr CRect operator+(const RECT& rect) const;
    constexpr CRect operator-(const RECT& rect) const;
    constexpr bool operator==(const SIZE& size) const { return cx == size.cx && cy == size.cy; }
    // An exact match for two CSize objects. With only the overload above, C++20 would also
    // consider the operands in reverse order and find the comparison ambiguous.
    constexpr bool operator==(const CSize& size) const { return cx == size.cx && cy == size.cy; }
};

class CPoint : public POINT {
public:
    constexpr CPoint() = default;
    constexpr CPoint(int x, int y) : POINT{x, y} {}
    constexpr CPoint(const POINT& point) : POINT(point) {}
    constexpr explicit CPoint(const SIZE& size) : POINT{size.cx, size.cy} {}
    // From two signed 16-bit words, as in the lParam of mouse messages.
    constexpr explicit CPoint(LPARAM packed) : POINT{GET_X_LPARAM(packed), GET_Y_LPARAM(packed)} {}

    constexpr void SetPoint(int newX, int newY) { x = newX, y = newY; }
    constexpr void Offset(int dx, int dy) { x += dx, y += dy; }
    constexpr void Offset(POINT delta) { Offset(delta.x, delta.y); }
    constexpr void Offset(SIZE delta) { Offset(delta.cx, delta.cy); }

    constexpr CPoint& operator+=(SIZE delta) { return Offset(delta), *this; }
    constexpr CPoint& operator-=(SIZE delta) { return Offset(-delta.cx, -delta.cy), *this; }
    constexpr CPoint& operator+=(POINT delta) { return Offset(delta), *this; }
    constexpr CPoint& operator-=(POINT delta) { return Offset(-delta.x, -delta.y), *this; }
    constexpr CPoint operator+(SIZE delta) const { return {x + delta.cx, y + delta.cy}; }
    constexpr CPoint operator-(SIZE delta) const { return {x - delta.cx, y - delta.cy}; }
    constexpr CPoint operator+(POINT delta) const { return {x + delta.x, y + delta.y}; }
    // The distance between two points is a size, while subtracting a size from a point gives
    // another point.
    constexpr CSize operator-(POINT other) const { return {x - other.x, y - other.y}; }
    constexpr CPoint operator-() const { return {-x, -y}; }
    constexpr CRect operator+(const RECT& rect) const;
    constexpr CRect operator-(const RECT& rect) const;
    constexpr bool operator==(const POINT& point) const { return x == point.x && y == point.y; }
    constexpr bool operator==(const CPoint& point) const { return x == point.x && y == point.y; }
};

// The right and the bottom edge are not part of the rectangle. Most functions expect a normalized one.
class CRect : public RECT {
public:
    constexpr CRect() = default;
    constexpr CRect(int left, int top, int right, int bottom) : RECT{left, top, right, bottom} {}
    constexpr CRect(const RECT& rect) : RECT(rect) {}
    constexpr explicit CRect(const RECT* rect) : RECT(*rect) {}
    // The size is added to the corner: (10, 20) with a size of 30 by 40 gives {10, 20, 40, 60}.
    constexpr CRect(POINT topLeft, SIZE size)
        : RECT{topLeft.x, topLeft.y, topLeft.x + size.cx, topLeft.y + size.cy} {}
    constexpr CRect(POINT topLeft, POINT bottomRight)
        : RECT{topLeft.x, topLeft.y, bottomRight.x, bottomRight.y} {}

    // Negative if the edges are swapped; NormalizeRect puts them in order.
    constexpr int Width() const { return right - left; }
    constexpr int Height() const { return bottom - top; }
    constexpr CSize Size() const { return {Width(), Height()}; }
    // Constant, because an assignment to the returned copy would not change the rectangle.
    constexpr const CPoint TopLeft() const { return {left, top}; }
    constexpr const CPoint BottomRight() const { return {right, bottom}; }
    // An odd width is rounded toward zero: edges 10 and 15 give 10 + 5 / 2 = 12.
    constexpr CPoint CenterPoint() const { return {left + Width() / 2, top + Height() / 2}; }

    // True for any rectangle without area, also one with swapped edges. IsRectNull is stricter:
    // {5, 5, 5, 9} is empty but not null.
    constexpr bool IsRectEmpty() const { return left >= right || top >= bottom; }
    constexpr bool IsRectNull() const { return !left && !top && !right && !bottom; }
    // With edges 0 and 10, the coordinate 0 is inside and 10 is outside, so adjacent rectangles
    // share no point.
    constexpr bool PtInRect(POINT point) const {
        return point.x >= left && point.x < right && point.y >= top && point.y < bottom;
    }

    constexpr void SetRect(int x1, int y1, int x2, int y2) { left = x1, top = y1, right = x2, bottom = y2; }
    constexpr void SetRect(POINT topLeft, POINT bottomRight) {
        SetRect(topLeft.x, topLeft.y, bottomRight.x, bottomRight.y);
    }
    constexpr void SetRectEmpty() { SetRect(0, 0, 0, 0); }

    // Moves all four edges outward, so the width grows by twice `x` and the height by twice `y`.
    constexpr void InflateRect(int x, int y) { InflateRect(x, y, x, y); }
    constexpr void InflateRect(SIZE size) { InflateRect(size.cx, size.cy); }
    // Reads the four fields as a distance for each side, not as a position.
    constexpr void InflateRect(const RECT& by) { InflateRect(by.left, by.top, by.right, by.bottom); }
    constexpr void InflateRect(int l, int t, int r, int b) { left -= l, top -= t, right += r, bottom += b; }
    constexpr void DeflateRect(int x, int y) { InflateRect(-x, -y, -x, -y); }
    constexpr void DeflateRect(SIZE size) { DeflateRect(size.cx, size.cy); }
    constexpr void DeflateRect(const RECT& by) { DeflateRect(by.left, by.top, by.right, by.bottom); }
    // Nothing stops the edges from crossing: a width of 10 deflated by 6 on both sides gives left
    // 6 and right 4, which counts as empty.
    constexpr void DeflateRect(int l, int t, int r, int b) { InflateRect(-l, -t, -r, -b); }

    constexpr void OffsetRect(int dx, int dy) { left += dx, right += dx, top += dy, bottom += dy; }
    constexpr void OffsetRect(POINT delta) { OffsetRect(delta.x, delta.y); }
    constexpr void OffsetRect(SIZE delta) { OffsetRect(delta.cx, delta.cy); }
    // `right` must change first, because it needs the old `left`. Moving 10 to 30 onto 15 adds 5
    // to `right`, giving 15 to 35, and the width stays 20.
    constexpr void MoveToX(int x) { right += x - left, left = x; }
    constexpr void MoveToY(int y) { bottom += y - top, top = y; }
    constexpr void MoveToXY(int x, int y) { MoveToX(x), MoveToY(y); }
    constexpr void MoveToXY(POINT point) { MoveToXY(point.x, point.y); }
    constexpr void NormalizeRect() {
        if (left > right) std::swap(left, right);
        if (top > bottom) std::swap(top, bottom);
    }

    // IntersectRect and UnionRect store the result in this object, which may also be `a` or `b`. If the
    // result has no area, all edges of this object become 0, and the functions return false.
    constexpr bool IntersectRect(const RECT& a, const RECT& b) {
        // The larger of the near edges and the smaller of the far edges bound the common part. It
        // is built in a separate object, so `a` and `b` remain readable even if one of them is
        // this object. {0, 0, 10, 10} and {5, 0, 20, 10} give {5, 0, 10, 10}; edges that merely
        // touch give no area and therefore zeros.
        const CRect common(std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
                           std::min(a.bottom, b.bottom));
        *this = common.IsRectEmpty() || CRect(a).IsRectEmpty() || CRect(b).IsRectEmpty() ? CRect() : common;
        return !IsRectEmpty();
    }
    constexpr bool IntersectRect(const RECT* a, const RECT* b) { return IntersectRect(*a, *b); }
    // Ignores empty rectangles.
    constexpr bool UnionRect(const RECT& a, const RECT& b) {
        const CRect first(a), second(b);
        if (first.IsRectEmpty() || second.IsRectEmpty()) {
            // With one empty operand the other is the result, wherever the empty one lies. If both
            // are empty, all edges become 0.
            const CRect other = first.IsRectEmpty() ? second : first;
            *this = other.IsRectEmpty() ? CRect() : other;
        } else {
            // The smallest rectangle around both, which may include area that belongs to neither:
            // {0, 0, 2, 2} and {8, 8, 10, 10} give {0, 0, 10, 10}.
            SetRect(std::min(first.left, second.left), std::min(first.top, second.top),
                    std::max(first.right, second.right), std::max(first.bottom, second.bottom));
        }
        return !IsRectEmpty();
    }
    constexpr bool UnionRect(const RECT* a, const RECT* b) { return UnionRect(*a, *b); }
    // The result is `a` without `b` if that is a rectangle, otherwise `a`.
    constexpr bool SubtractRect(const RECT& a, const RECT& b) {
        // `rest` starts as `a` and stays so if no case below fits, such as an overlap at a corner
        // or in the middle. This object is written last, since `a` or `b` may refer to it.
        CRect rest(a), common;
        if (common.IntersectRect(a, b)) {
            // `wide` means that the overlap spans the full width of `a`, `high` its full height.
            // Only a strip that spans one direction and touches an edge can be cut off to leave a
            // rectangle.
            const bool wide = common.left == a.left && common.right == a.right;
            const bool high = common.top == a.top && common.bottom == a.bottom;
            // Full coverage must be tested first, because it also satisfies the later conditions.
            // For {0, 0, 10, 10} minus {5, 0, 20, 10} the overlap is {5, 0, 10, 10}: it is high
            // and touches the right edge, so `right` becomes 5.
            if (wide && high)
                rest.SetRectEmpty();
            else if (wide && common.top == a.top)
                rest.top = common.bottom;
            else if (wide && common.bottom == a.bottom)
                rest.bottom = common.top;
            else if (high && common.left == a.left)
                rest.left = common.right;
            else if (high && common.right == a.right)
                rest.right = common.left;
        }
        *this = rest;
        // An empty `a` is stored with its edges unchanged, but the function still returns false.
        return !IsRectEmpty();
    }

    // Lets a rectangle be passed where a function takes a pointer to RECT, without `&`. The
    // pointer is never null, so a rectangle used as a condition is true even when it is empty.
    constexpr operator RECT*() { return this; }
    constexpr operator const RECT*() const { return this; }

    constexpr CRect& operator+=(POINT delta) { return OffsetRect(delta), *this; }
    constexpr CRect& operator+=(SIZE delta) { return OffsetRect(delta), *this; }
    // A rectangle on the right is a set of margins, not an area to unite with: {10, 10, 20, 20} +=
    // {1, 2, 3, 4} gives {9, 8, 23, 24}. Use `|=` for the union.
    constexpr CRect& operator+=(const RECT& by) { return InflateRect(by), *this; }
    constexpr CRect& operator-=(POINT delta) { return OffsetRect(-delta.x, -delta.y), *this; }
    constexpr CRect& operator-=(SIZE delta) { return OffsetRect(-delta.cx, -delta.cy), *this; }
    constexpr CRect& operator-=(const RECT& by) { return DeflateRect(by), *this; }
    // Passes this object as source and destination, which IntersectRect permits.
    constexpr CRect& operator&=(const RECT& rect) { return IntersectRect(*this, rect), *this; }
    constexpr CRect& operator|=(const RECT& rect) { return UnionRect(*this, rect), *this; }
    // The operators that return a new rectangle change a copy through the assigning form, so both
    // forms give the same result.
    constexpr CRect operator+(POINT delta) const { return CRect(*this) += delta; }
    constexpr CRect operator+(SIZE delta) const { return CRect(*this) += delta; }
    constexpr CRect operator-(POINT delta) const { return CRect(*this) -= delta; }
    constexpr CRect operator-(SIZE delta) const { return CRect(*this) -= delta; }
    constexpr CRect operator&(const RECT& rect) const { return CRect(*this) &= rect; }
    constexpr CRect operator|(const RECT& rect) const { return CRect(*this) |= rect; }
    constexpr bool operator==(const RECT& rect) const {
        return left == rect.left && top == rect.top && right == rect.right && bottom == rect.bottom;
    }
    // The cast selects the overload for RECT; without it this function would call itself forever.
    constexpr bool operator==(const CRect& rect) const { return *this == static_cast<const RECT&>(rect); }
};

constexpr CPoint CSize::operator+(POINT point) const { return {cx + point.x, cy + point.y}; }
constexpr CPoint CSize::operator-(POINT point) const { return {cx - point.x, cy - point.y}; }
constexpr CRect CSize::operator+(const RECT& rect) const { return CRect(rect) + *this; }
// The rectangle is moved back by the size, although it stands on the right: a size of (1, 2) minus
// {10, 10, 20, 20} gives {9, 8, 19, 18}.
constexpr CRect CSize::operator-(const RECT& rect) const { return CRect(rect) - *this; }
constexpr CRect CPoint::operator+(const RECT& rect) const { return CRect(rect) + *this; }
// Like the operator for sizes, this moves the rectangle by the negated point and keeps its width
// and height.
constexpr CRect CPoint::operator-(const RECT& rect) const { return CRect(rect) - *this; }
