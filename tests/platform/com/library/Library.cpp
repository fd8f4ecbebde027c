/*
 * Offers Greeter objects through the entry points of a COM library: a class factory makes them,
 * and a count of the living ones decides whether the library may be unloaded.
 */
#include "tests/platform/com/Greeter.h"

#include <string>

namespace {

int objects = 0;

class GreeterObject final : public platform::Object<IGreeter> {
public:
    GreeterObject() { objects++; }
    ~GreeterObject() override { objects--; }
    HRESULT Greet(BSTR name, BSTR* greeting) override {
        *greeting = SysAllocString((u"Hello " + std::u16string(name ? name : u"")).c_str());
        return S_OK;
    }
};

class Factory final : public platform::Object<IClassFactory> {
public:
    HRESULT CreateInstance(IUnknown* outer, REFIID iid, void** object) override {
        // The temporary pointer is released when the expression ends, so the object lives on
        // solely through the reference that QueryInterface hands out.
        return outer ? CLASS_E_NOAGGREGATION : platform::make<GreeterObject>()->QueryInterface(iid, object);
    }
    HRESULT LockServer(BOOL) override { return S_OK; }
};

} // namespace

extern "C" HRESULT DllGetClassObject(REFCLSID clsid, REFIID iid, void** object) {
    return clsid == CLSID_Greeter ? platform::make<Factory>()->QueryInterface(iid, object)
                                  : CLASS_E_CLASSNOTAVAILABLE;
}
extern "C" HRESULT DllCanUnloadNow() { return objects == 0 ? S_OK : S_FALSE; }
