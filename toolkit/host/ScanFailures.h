// What a person is told when a scanner fails.
#pragma once

#include "platform/core/Types.h"

#include <string>

std::u16string reasonOfScan(HRESULT failure); // one of Scanner.h
