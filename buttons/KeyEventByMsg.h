/*
 * Declares the conversion of a Windows keyboard message into a key event.
 */
#pragma once

#include "platform/elements/IPlatformElement.h"
#include "platform/windows/queue.h"

Framework::UI::IPlatformElement::KeyEvent CreateKeyEventByMsg(const MSG* message);
