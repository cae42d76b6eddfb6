#include "datasources/ProgressBarDialogDS.h"

#include <cmath>
#include <utility>

#include "datasources/DialogDataContext.h"
#include "platform/display.h"
#include "platform/resources.h"

using Str = TmsStringT<wchar_t>;

const Str ProgressBarDialogDS::DialogGuid = L"b2b57a74-db68-4cad-82af-e18838ca5079";

namespace {

DataSourceFactory<ProgressBarDialogDS> progressBarDialogDSFactory(L"frame");

constexpr wchar_t timePrefix[] = L"d90facea-c31b-41f4-9998-b30c8150c205";

long long GetTicks() { return static_cast<long long>(IDisplay::Get().GetTime()) * 10000; }

}  // namespace

ProgressBarDialogDS::ProgressBarDialogDS() {
    timer.Subscribe(TmsUtils::MakeDelegate<&ProgressBarDialogDS::UpdateProgress>(this));
}

void ProgressBarDialogDS::FillDataSourceMap() {
    RegisterStringProperty<&ProgressBarDialogDS::GetTimeStamp>(L"TimeStamp");
    RegisterProperty<&ProgressBarDialogDS::GetCurrentProgress>(L"CurrentProgress");
    RegisterStringProperty<&ProgressBarDialogDS::GetTitle>(L"Title");
    RegisterMethod<&ProgressBarDialogDS::OnCancel>(L"OnCancel");
}

bool ProgressBarDialogDS::ShowProgressBarDialog(int seconds, Str newTitle) {
    title = newTitle;
    cancelled = false;
    totalSeconds = remainingSeconds = seconds;
    startTicks = GetTicks();
    timer.Start(timerInterval);
    const auto alive = TmsUtils::GetWeak(this);
    // If the dialog is already open, ShowDialogOf returns at once. `isShown` must then stay true.
    const bool wasShown = std::exchange(isShown, true);
    Framework::ShowDialogOf(*this, DialogGuid);
    if (!alive) return false;
    isShown = wasShown;
    return !cancelled;
}

void ProgressBarDialogDS::CloseProgressBarDialog() {
    Framework::CloseDialogOf(*this, DialogGuid, IUserInterfaceMgr::CloseWithOK);
}

void ProgressBarDialogDS::OnCancel() {
    timer.Stop();
    cancelled = true;
}

void ProgressBarDialogDS::UpdateProgress() {
    const double elapsed = static_cast<double>(GetTicks() - startTicks) / 10000000.0;
    remainingSeconds = totalSeconds - static_cast<int>(std::lround(elapsed));
    const bool isOver = remainingSeconds < 0;
    if (isOver) {
        remainingSeconds = 0;
        timer.Stop();
    }
    UpdateListeners(L"TimeStamp,CurrentProgress");
    // If this dialog is not open, CloseProgressBarDialog could close the progress dialog of another frame.
    if (isOver && isShown) CloseProgressBarDialog();
}

Str ProgressBarDialogDS::GetTimeStamp() {
    remainingSeconds = std::max(remainingSeconds, 0);
    return Str::Format(L"%s %02i:%02i:%02i", Framework::Resources::GetCaption(timePrefix),
                       remainingSeconds / 3600, remainingSeconds / 60 % 60, remainingSeconds % 60);
}

double ProgressBarDialogDS::GetCurrentProgress() {
    return totalSeconds == 0 ? 1 : static_cast<double>(totalSeconds - remainingSeconds) / totalSeconds;
}

Str ProgressBarDialogDS::GetTitle() { return StripMenuText(Framework::Resources::GetCaption(title)); }
