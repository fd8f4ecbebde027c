// The class that the test library offers.
#pragma once

#include "platform/com/TypeTable.h"

INTERFACE_ID(IGreeter, "2f1d7a60-90a4-4d3e-8a51-0c8a7f5f1b01")
struct IGreeter : IUnknown {
    virtual HRESULT Greet(BSTR name, BSTR* greeting) = 0;
};
CLASS_ID(Greeter, "2f1d7a60-90a4-4d3e-8a51-0c8a7f5f1b02")
