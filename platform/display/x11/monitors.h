#pragma once

#include <vector>

#include "platform/display.h"

struct _XDisplay;

namespace TmsDisplay {

// The monitors. The server tells each change on a connection of its own: SDL hears only of those that are
// plugged in or out.
class Monitors {
public:
    // What others say of them, as far as they do.
    struct Report {
        std::vector<DisplayMonitor> monitors;  // without their work areas
        CRect workArea;                        // the window manager's, one for all; empty: it tells none
        int dpi = 96;                          // the desktop's
        int bitsPerPixel = 32;
    };

    Monitors();
    ~Monitors();
    Monitors(const Monitors&) = delete;
    Monitors& operator=(const Monitors&) = delete;

    int GetFile() const;  // where changes come in; -1: there is no server
    bool Read();          // whether programs should know

    const std::vector<DisplayMonitor>& Get() const { return monitors; }
    bool IsFilledBy(const CRect& rect) const;  // one, with or without the place of the desktop's bars

    static std::vector<DisplayMonitor> Describe(Report report);
    static bool IsNews(const std::vector<DisplayMonitor>& former, const std::vector<DisplayMonitor>& now);

private:
    Report Ask() const;

    _XDisplay* const display;
    int screenEvent = -1;  // the number of the server's event of a changed screen
    std::vector<DisplayMonitor> monitors;
};

}  // namespace TmsDisplay
