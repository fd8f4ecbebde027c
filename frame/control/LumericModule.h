// The module object, which lives as long as the library is loaded: it holds the classes and the language of
// the user interface.
#pragma once

#include "frame/control/LibraryId.h"
#include "platform/atl/Module.h"
#include "platform/mfc/App.h"

class CLumericModule : public CAtlDllModuleT<CLumericModule> {
public:
    explicit CLumericModule(const _ATL_OBJMAP_ENTRY* pObjectMap);
    ~CLumericModule();
    DECLARE_LIBID(LIBID_LumericLib)
    HRESULT AddCommonRGSReplacements(IRegistrar* registrar) override;

    // All texts, menus and dialogs come from one language module at a time. Returns TRUE when the module for
    // `langId` is loaded afterwards; otherwise the previous one stays.
    BOOL LoadUIResourceModule(UINT langId);
    void FreeUIResourceModule();
    UINT GetUILangID() const; // no language at all while none is loaded

private:
    void UseUIResourceModule(int language, HINSTANCE module);

    int m_nUILanguage = -1; // row of the language table
    HINSTANCE m_hUIResource = nullptr;
};

CLumericModule& GetLumericModule(); // only while the library is loaded

CString GetModulePath(HINSTANCE module); // of its file; null names the host program
CString GetLibraryFolder();              // with a separator at the end
CString GuidText(REFGUID guid);          // "{00000000-0000-0000-C000-000000000046}"
