// A library's module object: it counts the library's living objects, hands out its classes and registers
// them.
//
//     BEGIN_OBJECT_MAP(objects)
//         OBJECT_ENTRY(CLSID_Painter, CPainter)
//     END_OBJECT_MAP()
//     class CPaintModule : public CAtlDllModuleT<CPaintModule> {
//       public:
//         CPaintModule() : CAtlDllModuleT(objects) {}
//         DECLARE_LIBID(LIBID_Paint)
//     } _AtlModule;
//     extern "C" HRESULT DllGetClassObject(REFCLSID clsid, REFIID iid, void** object) {
//         return _AtlModule.DllGetClassObject(clsid, iid, object);
//     }
#pragma once

#include "platform/atl/Registrar.h"
#include "platform/com/Unknown.h"
#include "platform/core/Modules.h"

// A replacement in registration scripts. Lists end with a null key.
struct _ATL_REGMAP_ENTRY {
    LPCWSTR szKey;
    LPCWSTR szData;
};

struct _ATL_OBJMAP_ENTRY {
    const CLSID* pclsid; // null ends the map
    HRESULT (*pfnUpdateRegistry)(BOOL enter);
    HRESULT (*pfnGetClassObject)(void* creator, REFIID iid, void** object);
    HRESULT (*pfnCreateInstance)(void* outer, REFIID iid, void** object);
    void (*pfnObjectMain)(bool starting);
};

#define BEGIN_OBJECT_MAP(name) static const _ATL_OBJMAP_ENTRY name[] = {
#define OBJECT_ENTRY(clsid, Class)                                                                           \
    {&clsid, &Class::UpdateRegistry, &Class::_ClassFactoryCreatorClass::CreateInstance,                      \
     &Class::_CreatorClass::CreateInstance, &Class::ObjectMain},
#define END_OBJECT_MAP()                                                                                     \
    {}                                                                                                       \
    }                                                                                                        \
    ;

class CAtlModule {
public:
    explicit CAtlModule(const _ATL_OBJMAP_ENTRY* objects);
    virtual ~CAtlModule() = default;
    CAtlModule(const CAtlModule&) = delete;
    CAtlModule& operator=(const CAtlModule&) = delete;

    virtual LONG Lock();
    virtual LONG Unlock();
    virtual LONG GetLockCount() { return m_nLockCnt; }
    // What every script of the library may use, besides %MODULE%, the path of its file.
    virtual HRESULT AddCommonRGSReplacements(IRegistrar* registrar) { return S_OK; }

    // The script `id` of type REGISTRY, from the library itself or the module its resources are taken from.
    HRESULT UpdateRegistryFromResource(UINT id, BOOL enter, const _ATL_REGMAP_ENTRY* replacements = nullptr);

protected:
    HRESULT getClassObject(REFCLSID clsid, REFIID iid, void** object) const;
    // Stops at the first failure. `library` is that of the type descriptions, or null.
    HRESULT registerServer(const GUID* library, bool enter);
    void tellObjects(bool starting) const;

private:
    const _ATL_OBJMAP_ENTRY* const m_objects;
    const HINSTANCE m_hInstance;
    volatile LONG m_nLockCnt = 0;
};

// Each shared object has one of its own; null in programs without a module object.
inline __attribute__((visibility("hidden"))) CAtlModule* _pAtlModule = nullptr;

template <class T>
class CAtlDllModuleT : public CAtlModule {
public:
    explicit CAtlDllModuleT(const _ATL_OBJMAP_ENTRY* objects) : CAtlModule(objects) {
        _pAtlModule = this;
        tellObjects(true);
    }
    ~CAtlDllModuleT() override {
        tellObjects(false);
        _pAtlModule = nullptr;
    }

    HRESULT DllCanUnloadNow() { return GetLockCount() == 0 ? S_OK : S_FALSE; }
    HRESULT DllGetClassObject(REFCLSID clsid, REFIID iid, void** object) {
        return getClassObject(clsid, iid, object);
    }
    HRESULT DllRegisterServer(BOOL typeLibrary = TRUE) {
        return registerServer(typeLibrary ? T::typeLibrary() : nullptr, true);
    }
    HRESULT DllUnregisterServer(BOOL typeLibrary = TRUE) {
        return registerServer(typeLibrary ? T::typeLibrary() : nullptr, false);
    }

    static const GUID* typeLibrary() { return nullptr; }
};
#define DECLARE_LIBID(id)                                                                                    \
    static const GUID* typeLibrary() { return &id; }

// The module that this class library's windows and dialogs take their resources from.
class CAtlBaseModule {
public:
    static HINSTANCE GetResourceInstance() { return platform::resourceHandles().templates; }
    static HINSTANCE SetResourceInstance(HINSTANCE module) {
        return platform::exchangeTemplateResources(module);
    }
};
inline constexpr CAtlBaseModule _AtlBaseModule;
