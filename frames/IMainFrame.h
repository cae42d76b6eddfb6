#pragma once

#include "frames/FrameWindow.h"

// The application frame and its floating frames.
class IMainFrame {
public:
    using Str = TmsStringT<wchar_t>;

    virtual Framework::Internal::IFrameWindow* FloatItem(Framework::IDockItem* item, CPoint start,
                                                         CPoint current, const CRect* rect) = 0;
    // Returns the container for the content. Null: failed, for instance because no frame template has this
    // category.
    virtual WContainer* CreateFloatingFrame(const Str& category, const CRect& rect, IDataContext* context,
                                            double scale, WFrameWindow::FrameHolder holder) = 0;
    virtual void AddFloatingFrame(WFrameWindow* frame) = 0;
    virtual void RemoveFloatingFrame(WFrameWindow* frame) = 0;
    virtual WFrameWindow* GetLowestFrameAbove(WFrameWindow* frame) = 0;
    virtual WFrameWindow* GetTopmostFloatingFrame(unsigned kind) = 0;  // 0xFFFFFFFF: of any kind
    virtual void RestoreStashedFrames() = 0;
    virtual void StashFloatingFrames() = 0;

protected:
    ~IMainFrame() = default;
};
