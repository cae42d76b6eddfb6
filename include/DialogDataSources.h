#pragma once
// The framework's own dialogs, for hosts that show them.

#include "datasources/AboutBoxDS.h"
#include "datasources/DeleteWorkspaceConfirmDS.h"
#include "datasources/DialogDataContext.h"
#include "datasources/MessageBoxW.h"
#include "datasources/ModalResultDS.h"
#include "datasources/NewWorkspaceDS.h"
#include "datasources/ProgressBarDialogDS.h"
