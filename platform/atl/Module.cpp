#include "platform/atl/Module.h"

#include "platform/com/TypeTable.h"
#include "platform/core/Thread.h"

using namespace platform;

CAtlModule::CAtlModule(const _ATL_OBJMAP_ENTRY* objects)
    : m_objects(objects), m_hInstance(moduleAt(objects)) {}

LONG CAtlModule::Lock() { return InterlockedIncrement(&m_nLockCnt); }
LONG CAtlModule::Unlock() { return InterlockedDecrement(&m_nLockCnt); }

void CAtlModule::tellObjects(bool starting) const {
    for (const auto* entry = m_objects; entry->pclsid; ++entry)
        entry->pfnObjectMain(starting);
}

HRESULT CAtlModule::getClassObject(REFCLSID clsid, REFIID iid, void** object) const {
    if (!object)
        return E_POINTER;
    *object = nullptr;
    for (const auto* entry = m_objects; entry->pclsid; ++entry)
        if (*entry->pclsid == clsid)
            return entry->pfnGetClassObject(reinterpret_cast<void*>(entry->pfnCreateInstance), iid, object);
    return CLASS_E_CLASSNOTAVAILABLE;
}

HRESULT CAtlModule::UpdateRegistryFromResource(UINT id, BOOL enter, const _ATL_REGMAP_ENTRY* replacements) {
    const auto library = findModule(m_hInstance);
    CRegObject registrar;
    HRESULT result = registrar.AddReplacement(u"MODULE", library ? library->path.c_str() : u"");
    for (; SUCCEEDED(result) && replacements && replacements->szKey; ++replacements)
        result = registrar.AddReplacement(replacements->szKey, replacements->szData);
    if (SUCCEEDED(result))
        result = AddCommonRGSReplacements(&registrar);
    if (FAILED(result))
        return result;
    const bool isOwn = findResource(m_hInstance, ResourceType::Registry, id).data();
    const HINSTANCE source = isOwn ? m_hInstance : _AtlBaseModule.GetResourceInstance();
    return enter ? registrar.ResourceRegister(source, id) : registrar.ResourceUnregister(source, id);
}

HRESULT CAtlModule::registerServer(const GUID* library, bool enter) {
    for (const auto* entry = m_objects; entry->pclsid; ++entry) {
        const HRESULT result = entry->pfnUpdateRegistry(enter);
        if (FAILED(result))
            return result;
    }
    if (!library)
        return S_OK;
    const auto module = findModule(m_hInstance);
    return enter ? writeTypeLibraryKey(*library, module ? module->path.c_str() : u"")
                 : deleteTypeLibraryKey(*library);
}
