// What the application offers besides its documents. The application object and every document implement
// IEngine.
#pragma once

#include "platform/com/Values.h"

struct IScanSources; // Scanner.h

INTERFACE_ID(IEngine, "7b428b6f-55e2-41b2-bcbe-b8e170dc4878")
struct IEngine : IUnknown {
    virtual HRESULT GetScanners(IScanSources** scanners) = 0;
    // Makes the file the workflow of the application's root, and fires EN_WFCHG there.
    virtual HRESULT OpenWorkflow(BSTR path) = 0;
    virtual HRESULT GetConverterFactory(IUnknown** factory) = 0; // IConverterFactory
};

// Something with an engine and settings of its own that isn't a document.
INTERFACE_ID(IEngineClient, "f1569e16-c21a-4222-8506-1f7c8d33154c")
struct IEngineClient : IUnknown {
    virtual HRESULT GetEngine(IUnknown** engine) = 0;
    virtual HRESULT GetSettingsId(LONG* id) = 0;
};
