// Choosing one of the scanners that are plugged in or on the network.
#pragma once

#include "platform/core/Types.h"

class ChosenScanner;

// S_FALSE when the person cancels.
HRESULT setUpScanner(ChosenScanner& scanner, HWND owner);
