// Converters: the formats in which recognised text is exported, each with its options.
#pragma once

#include "platform/com/Values.h"

// A text in a root's properties: the converter that the built-in workflows offer first, unless the run's
// parameters name one. Without it that is UTF-8 text.
inline constexpr char PROP_DEFAULTCONVERTER[] = "defconv";

INTERFACE_ID(IConverter, "f9db891a-2f8f-49e9-930c-288177ca48d6")
struct IConverter : IUnknown {
    virtual HRESULT GetEngine(IUnknown** engine) = 0;
    virtual HRESULT GetDialogValue(LONG* value) = 0;
};

// Implemented by every converter.
INTERFACE_ID(IConverterOptions, "fda6e363-dec6-4437-80d3-af67eec53cf0")
struct IConverterOptions : IUnknown {
    virtual HRESULT GetOptions(IUnknown** options) = 0; // HM::IExportOptions
};

INTERFACE_ID(IConverterFactory, "baac7814-e250-4617-835f-631914f3d9e3")
struct IConverterFactory : IUnknown {
    virtual HRESULT Create(VARIANT name, IUnknown** converter) = 0; // HM::CONVERTER_TEXT and its like
};

// Implemented by the factory.
INTERFACE_ID(IExportAccess, "bea92c5c-1817-447d-bb72-f8d0101c4c41")
struct IExportAccess : IUnknown {
    virtual HRESULT GetExportManager(IUnknown** manager) = 0; // HM::IExportManager
};
