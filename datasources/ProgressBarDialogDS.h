#pragma once

#include "platform/bindery/data-source.h"
#include "platform/glazier/timer.h"

// Counts down while the program waits for a known number of seconds.
class ProgressBarDialogDS : public DataSource<ProgressBarDialogDS>, public TmsUtils::LifetimeTracked {
public:
    using Str = TmsStringT<wchar_t>;
    static const Str DialogGuid;

    ProgressBarDialogDS();
    void FillDataSourceMap();

    // Shows a modal dialog. `newTitle` is the id of a caption. False: the user cancelled, or the data source
    // was destroyed meanwhile.
    bool ShowProgressBarDialog(int seconds, Str newTitle);
    void CloseProgressBarDialog();

    Str GetTimeStamp();
    double GetCurrentProgress();
    Str GetTitle();
    void OnCancel();

private:
    void UpdateProgress();

    bool isShown = false;
    bool cancelled = false;
    int totalSeconds = 0;
    int remainingSeconds = 0;
    unsigned timerInterval = 1;
    Str title;
    long long startTicks = 0;  // in units of 100 nanoseconds
    WTimer timer;
};
