/*
 * Adds one function declaration to those of the included registry header.
 */
#pragma once

#include "platform/kernel/registry.h"

LSTATUS RegDeleteValueW(HKEY key, const wchar_t* name);
