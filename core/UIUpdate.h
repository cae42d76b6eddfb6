#pragma once

namespace Framework {

// Asks for an update pass of the user interface; from any thread.
void MarkPending();
void MarkUpdated();

}  // namespace Framework
