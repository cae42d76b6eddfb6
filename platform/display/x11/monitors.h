#pragma once

#include <vector>

#include "platform/display.h"

struct _XDisplay;

namespace TmsDisplay {

// The monitors. Changes are read on a separate server connection: SDL notices only monitors that are plugged
// in or out.
class Monitors {
public:
    // What server, window manager and desktop report of the monitors.
    struct Report {
        std::vector<DisplayMonitor> monitors;  // without their work areas
        CRect workArea;                        // from the window manager; spans all monitors; empty: unknown
        int dpi = 96;                          // from the desktop's settings
        int bitsPerPixel = 32;
    };

    Monitors();
    ~Monitors();
    Monitors(const Monitors&) = delete;
    Monitors& operator=(const Monitors&) = delete;

    int GetFile() const;  // file descriptor to poll for changes; -1: no connection, so changes stay unknown
    bool Read();          // reads the changes; true: the program must be notified

    const std::vector<DisplayMonitor>& Get() const { return monitors; }
    bool IsFilledBy(const CRect& rect) const;  // whether `rect` is a monitor or its work area

    static std::vector<DisplayMonitor> Describe(Report report);
    static bool HasRelevantChange(const std::vector<DisplayMonitor>& former,
                                  const std::vector<DisplayMonitor>& now);

private:
    Report Ask() const;

    _XDisplay* const display;
    int screenEvent = -1;  // event number of screen changes; -1: not available
    std::vector<DisplayMonitor> monitors;
};

}  // namespace TmsDisplay
