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

// Converts to and from "solid", "dashed" and "dotted", the names in files and data sources.
const wchar_t* GetNameOf(OutlineStyle style);
std::optional<OutlineStyle> FindOutlineStyle(const TmsStringT<wchar_t>& name);

// Lengths are in units of 1/96 inch.
struct Shape {
    ShapeKind kind = ShapeKind::Rectangle;
    std::vector<SkPoint> points;  // two opposite corners, the two ends of a line, or the path of a stroke
    SkColor fill = SK_ColorTRANSPARENT;
    SkColor outline = SK_ColorBLACK;
    float width = 1;  // width of the outline
    OutlineStyle outlineStyle = OutlineStyle::Solid;
    int opacity = 100;         // of fill and outline, in percent
    TmsStringT<wchar_t> name;  // if it is empty, the drawing chooses one
    bool isHidden = false;     // neither painted nor found by the pointer
    int id = 0;                // set by the drawing; never changes
    // Pressure of the pen at each point, from 0 to 1. At 0.5, the stroke is as wide as `width`. If there are
    // no pressures, the whole stroke has this width.
    std::vector<float> pressures;

    SkRect GetRect() const;    // the area without the outline
    SkRect GetBounds() const;  // the area with the outline
    SkPath GetPath() const;
    // Returns the area that a stroke with `pressures` covers. Parts outside of `visible` may be missing. The
    // outline may be off by `tolerance`.
    SkPath GetStrokeArea(const SkRect& visible, float tolerance) const;
    bool Contains(SkPoint point, float tolerance) const;
    // Scales the shape: `fixed` stays in place, and the point at `fixed + from` moves to `fixed + to`. If a
    // horizontal line has to get a height, or a vertical line a width, the line becomes diagonal.
    void Stretch(SkPoint fixed, SkVector from, SkVector to);
    float GetMaxHalfWidth() const { return pressures.empty() ? width / 2 : width; }
    bool operator==(const Shape&) const = default;
};

// A document: shapes from back to front, the selection, and the steps that can be undone.
class Drawing {
public:
    using Str = TmsStringT<wchar_t>;

    const std::vector<Shape>& GetShapes() const { return shapes; }
    const std::vector<size_t>& GetSelection() const { return selection; }  // ascending
    const Str& GetPath() const { return path; }
    Str GetName() const;
    bool IsModified() const { return position != savedPosition; }

    // Changes made by the functions from here to `MoveSelectionTo` can be undone.
    void Add(Shape shape);
    // The indices in `chosen` must be in ascending order, here and below. Consecutive changes with the same
    // `name` may be undone together.
    void Delete(const std::vector<size_t>& chosen, const wchar_t* name = L"");
    void DeleteSelection() { Delete(selection); }
    void ChangeSelection(const wchar_t* name, const std::function<void(Shape&)>& change, bool joins = false);
    void Rename(size_t shape, const Str& name);
    void SetHidden(const std::vector<size_t>& chosen, bool hidden);
    // Moves the chosen shapes directly behind the shape at `place`, or in front of all shapes if `place` is
    // the number of shapes.
    void Reorder(const std::vector<size_t>& chosen, size_t place);
    void MoveSelectionTo(bool front) { Reorder(selection, front ? shapes.size() : 0); }
    void EndJoining() { joined.clear(); }
    // Whether the next change may be undone together with the last one.
    bool IsJoining() const { return !joined.empty(); }

    void Select(std::vector<size_t> shapes);
    void SelectAll();                                  // except hidden shapes
    int FindAt(SkPoint point, float tolerance) const;  // the foremost shape there; -1: none
    SkRect GetSelectionRect() const;                   // without outlines
    SkRect GetSelectionBounds() const;                 // with the outlines
    bool IsSelectionVisible() const;                   // whether at least one selected shape is visible

    bool CanUndo() const { return position > 0; }
    bool CanRedo() const { return position < steps.size(); }
    void Undo();
    void Redo();

    // `Load` and `Save` throw an error message for the user.
    void Load(const Str& file);
    void Save(const Str& file);
    void ForgetFile();           // makes this a new drawing, which has not been saved to a file yet
    bool IsFileChanged() const;  // whether another program has written the file
    bool IsFileMissing() const;  // whether the file was deleted or moved

    // Called after each change, with the area to repaint. The area may be empty, for example if a shape was
    // renamed.
    std::function<void(const SkRect& changed)> onChange;

private:
    struct State {
        std::vector<Shape> shapes;
        std::vector<size_t> selection;
    };
    // A change: from index `first` on, the shapes in `after` have replaced those in `before`.
    struct Step {
        size_t first = 0;
        State before, after;
        bool continuesPrevious = false;  // undone together with the previous step
    };
    // Records a step: the shapes from `first` to `end` have replaced those in `before`.
    void Commit(size_t first, size_t end, State before, const std::wstring& name = {});
    void ReplaceShapes(size_t first, const State& former, const State& now);
    State GetState(size_t first, size_t end) const;
    static SkRect BoundsOf(const std::vector<Shape>& shapes);
    void NotifyChange(const SkRect& changed) const;

    std::vector<Shape> shapes;
    std::vector<size_t> selection;
    int lastId = 0;
    std::vector<Step> steps;
    size_t position = 0;       // number of steps that are not undone
    size_t savedPosition = 0;  // `position` when the drawing was saved; -1: undo cannot lead back there
    // A new step must have this name to be undone together with the last step. Empty: the two steps are
    // undone separately.
    std::wstring joined;
    Str path;
    TmsKernel::FileInfo knownFile;  // size and time of the file when it was last read or written
};
