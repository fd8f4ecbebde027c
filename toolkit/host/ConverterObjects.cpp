/*
 * Makes converters by the name of an export format. ConverterFactory tests the name and creates a
 * Converter, which carries its own export options and a reference to the engine for as long as it
 * lives.
 */
#include "toolkit/host/ConverterObjects.h"

#include "toolkit/framework/ExportFormats.h"
#include "toolkit/framework/dialogs/ConverterOptions.h"
#include "toolkit/support/Calls.h"
#include "toolkit/support/Outputs.h"

namespace {

class Converter : public platform::Object<IConverter, IConverterOptions> {
public:
    Converter(IUnknown* engine, std::u16string name)
        : engine(engine), options(HM::makeExportOptions(std::move(name))) {}

    HRESULT GetEngine(IUnknown** object) override {
        TOOLKIT_CALL("IConverter::GetEngine");
        return engine.CopyTo(object);
    }
    HRESULT GetDialogValue(LONG* value) override {
        TOOLKIT_CALL("IConverter::GetDialogValue");
        return toolkit::give(value, 0); // all converters share one dialog
    }
    HRESULT GetOptions(IUnknown** object) override {
        TOOLKIT_CALL("IConverterOptions::GetOptions");
        return options.CopyTo(object);
    }

private:
    const CComPtr<IUnknown> engine, options;
};

} // namespace

HRESULT ConverterFactory::Create(VARIANT name, IUnknown** converter) {
    // The type is tested before bstrVal is read, and unknown formats are refused before any
    // options are made.
    if (name.vt != VT_BSTR || !name.bstrVal || !HM::findExportFormat(name.bstrVal))
        return E_INVALIDARG;
    // A factory without an engine makes nothing. identity() supplies one IUnknown for an object
    // with two interfaces.
    return engine ? CComPtr<IUnknown>((new Converter(engine, name.bstrVal))->identity()).CopyTo(converter)
                  : E_FAIL;
}

HRESULT ConverterFactory::GetExportManager(IUnknown** manager) {
    TOOLKIT_CALL("IExportAccess::GetExportManager");
    // Each call gives a new manager.
    return CComPtr<IUnknown>(new platform::Object<HM::IExportManager>).CopyTo(manager);
}
