// The converters that the application offers.
#pragma once

#include "toolkit/host/Converter.h"

// The factory holds no reference to `engine`, whose member it is; the converters that it makes do. After the
// engine's end, call forget().
class ConverterFactory : public platform::Object<IConverterFactory, IExportAccess> {
public:
    explicit ConverterFactory(IUnknown* engine) : engine(engine) {}
    void forget() { engine = nullptr; }

    HRESULT Create(VARIANT name, IUnknown** converter) override;
    HRESULT GetExportManager(IUnknown** manager) override;

private:
    IUnknown* engine;
};
