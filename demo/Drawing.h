#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "include/core/SkColor.h"
#include "include/core/SkPath.h"
#include "include/core/SkRect.h"
#include "platform/kernel/files.h"
#include "platform/utils/string.h"

enum class ShapeKind { Rectangle, Ellipse, Line, Stroke };
enum class OutlineStyle { Solid, Dashed, Dotted };

// As files and the user interface write it: "solid", "dashed", "dotted".
const wchar_t* GetNameOf(OutlineStyle style);
std::optional<OutlineStyle> FindOutlineStyle(const TmsStringT<wchar_t>& name);

// Lengths in points, 96 an inch.
struct Shape {
    ShapeKind kind = ShapeKind::Rectangle;
    std::vector<SkPoint> points;  // two opposite corners, two ends, or the way of a pen
    SkColor fill = SK_ColorTRANSPARENT;
    SkColor outline = SK_ColorBLACK;
    float width = 1;  // of the outline
    OutlineStyle outlineStyle = OutlineStyle::Solid;
    int opacity = 100;         // of all of it, in percent
    TmsStringT<wchar_t> name;  // given by the drawing where there is none
    bool isHidden = false;     // neither painted nor found by the pointer
    int id = 0;                // given by the drawing: the same as long as the shape is there
    // Of a pen, 0 to 1 at each point: half of it draws as wide as the outline is. Empty: the same all along.
    std::vector<float> pressures;

    SkRect GetRect() const;    // without the outline
    SkRect GetBounds() const;  // with it
    SkPath GetPath() const;
    // What a pen has covered. Points outside `visible` may be missing; the rest is exact to `tolerance`.
    SkPath GetInk(const SkRect& visible, float tolerance) const;
    bool Contains(SkPoint point, float tolerance) const;
    // What lay `from` away from this point then lies `to` away. A level line leans when it gets a height.
    void Stretch(SkPoint fixed, SkVector from, SkVector to);
    float GetReach() const { return pressures.empty() ? width / 2 : width; }  // of the outline, at most
    bool operator==(const Shape&) const = default;
};

// A document: shapes from the back to the front, which of them are selected, and how it came to this.
class Drawing {
public:
    using Str = TmsStringT<wchar_t>;

    const std::vector<Shape>& GetShapes() const { return shapes; }
    const std::vector<size_t>& GetSelection() const { return selection; }  // ascending
    const Str& GetPath() const { return path; }
    Str GetName() const;
    bool IsModified() const { return position != savedPosition; }

    // Each is one step to undo. Steps with the same name that follow each other directly may be joined.
    void Add(Shape shape);
    void Delete(const std::vector<size_t>& chosen, const wchar_t* name = L"");  // ascending
    void DeleteSelection() { Delete(selection); }
    void ChangeSelection(const wchar_t* name, const std::function<void(Shape&)>& change, bool joins = false);
    void Rename(size_t shape, const Str& name);
    void SetHidden(const std::vector<size_t>& chosen, bool hidden);  // ascending
    // Puts them together, in their order, behind the shape that stands at `place`, or before all at the end.
    void Reorder(const std::vector<size_t>& chosen, size_t place);  // ascending
    void MoveSelectionTo(bool front) { Reorder(selection, front ? shapes.size() : 0); }
    void EndJoining() { joined.clear(); }
    bool IsJoining() const { return !joined.empty(); }  // the last step may still grow

    void Select(std::vector<size_t> shapes);
    void SelectAll();                                  // that is to be seen
    int FindAt(SkPoint point, float tolerance) const;  // the foremost; -1: none
    SkRect GetSelectionRect() const;                   // without outlines
    SkRect GetSelectionBounds() const;                 // with them
    bool IsSelectionVisible() const;                   // some of it

    bool CanUndo() const { return position > 0; }
    bool CanRedo() const { return position < steps.size(); }
    void Undo();
    void Redo();

    // These throw the reason, for people to read.
    void Load(const Str& file);
    void Save(const Str& file);
    bool IsFileChanged() const;  // by others, since it was read or written here
    bool IsFileGone() const;     // what was saved is only here

    // Hears what has to be painted anew, an empty rectangle: nothing, but something else changed.
    std::function<void(const SkRect& changed)> onChange;

private:
    struct State {
        std::vector<Shape> shapes;
        std::vector<size_t> selection;
    };
    // From `first` on, these shapes took the place of those. The others are as they were.
    struct Step {
        size_t first = 0;
        State before, after;
        bool isMore = false;  // of the step before it: they are undone together
    };
    // Ends a change that put the shapes from `first` to `end` into the place of those before.
    void Commit(size_t first, size_t end, State before, const std::wstring& name = {});
    void Exchange(size_t first, const State& former, const State& now);
    State GetState(size_t first, size_t end) const;
    static SkRect BoundsOf(const std::vector<Shape>& shapes);
    void Announce(const SkRect& changed) const;

    std::vector<Shape> shapes;
    std::vector<size_t> selection;
    int lastId = 0;
    std::vector<Step> steps;
    size_t position = 0;       // steps done
    size_t savedPosition = 0;  // as the file has it
    std::wstring joined;       // name of the last step, while the next may join it
    Str path;
    TmsKernel::FileInfo knownFile;  // when it was read or written
};
