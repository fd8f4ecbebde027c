// What a person is told when a scanner fails.
#pragma once

#include "platform/core/Types.h"

#include <string>

std::u16string reasonOfScan(HRESULT failure); // one of Scanner.h, or of the next function
// After the file for a sheet could not be written. Most reasons would read as if the scanner had them.
HRESULT failureOfSheetFile();
