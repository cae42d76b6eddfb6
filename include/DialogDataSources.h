#pragma once
// Data sources and functions for programs that show the framework's own dialogs.

#include "datasources/AboutBoxDS.h"
#include "datasources/DeleteWorkspaceConfirmDS.h"
#include "datasources/DialogDataContext.h"
#include "datasources/MessageBoxW.h"
#include "datasources/ModalResultDS.h"
#include "datasources/NewWorkspaceDS.h"
#include "datasources/ProgressBarDialogDS.h"
