#include "frame/control/LumericModule.h"

#include "frame/control/Platform.h"

static const GUID APPID_Lumeric = ground::guidFromText("f1d18791-13a1-4f2e-96a4-afb6b4659531");

static CLumericModule* g_pModule = nullptr;

CLumericModule::CLumericModule(const _ATL_OBJMAP_ENTRY* pObjectMap) : CAtlDllModuleT(pObjectMap) {
    g_pModule = this;
}

CLumericModule::~CLumericModule() { g_pModule = nullptr; }

CLumericModule& GetLumericModule() { return *g_pModule; }

CString GuidText(REFGUID guid) {
    WCHAR text[39];
    StringFromGUID2(guid, text, 39);
    return text;
}

HRESULT CLumericModule::AddCommonRGSReplacements(IRegistrar* registrar) {
    const HRESULT result = registrar->AddReplacement(u"LIBID", GuidText(LIBID_LumericLib));
    return FAILED(result) ? result : registrar->AddReplacement(u"APPID", GuidText(APPID_Lumeric));
}

CString GetModulePath(HINSTANCE module) {
    constexpr int longest = 0x7FFF;
    CString path;
    GetModuleFileName(module, path.GetBuffer(longest), longest);
    path.ReleaseBuffer();
    return path;
}

CString GetLibraryFolder() {
    return ground::splitPath(GetModulePath(AfxGetStaticModuleState()->m_hCurrentInstanceHandle).view())
        .folder;
}
