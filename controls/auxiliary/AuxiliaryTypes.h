// The small controls as their hosts know them. ParentWndHandle is the window over which a dialog runs.
#pragma once

#include "platform/com/TypeTable.h"

// The converter manager. Both dialogs return S_FALSE when they were cancelled or could not be shown.
INTERFACE_ID(ICmc, "5d6f86d0-b466-4564-bc13-e599ced296df")
struct ICmc : IDispatch {
    virtual HRESULT Attach(IUnknown* Converter) = 0;
    virtual HRESULT Detach() = 0;
    virtual HRESULT ShowCtrl(LONG_PTR ParentWndHandle) = 0; // 0: the container's window
    virtual HRESULT CreateConverter(LONG_PTR ParentWndHandle, IUnknown** NewConverter) = 0;
};

// The font mapper.
INTERFACE_ID(IFmc, "5b9e936d-ca50-4d78-9b66-f6138dca7401")
struct IFmc : IDispatch {
    virtual HRESULT Attach(IUnknown* Document) = 0;
    virtual HRESULT Detach() = 0;
    virtual HRESULT ShowCtrl(LONG_PTR ParentWndHandle) = 0;
    virtual HRESULT get_OCRFontNames(BSTR* FontNames) = 0;
    virtual HRESULT put_OCRFontNames(BSTR FontNames) = 0;
};

// The folder browser.
INTERFACE_ID(IBff, "d05b864e-633b-4664-82b2-a747128028dc")
struct IBff : IDispatch {
    virtual HRESULT Attach(IUnknown* Engine) = 0;
    virtual HRESULT Detach() = 0;
    virtual HRESULT ShowCtrl(LONG_PTR ParentWndHandle, BSTR* Folder) = 0; // S_FALSE when cancelled
    virtual HRESULT SetFilters(BSTR Filters) = 0;
};

// The character set control.
INTERFACE_ID(ICsc, "7c1b5a42-3e0d-4f6b-9a57-52d8c4e61f03")
struct ICsc : IDispatch {
    virtual HRESULT Attach(IUnknown* Document) = 0; // whose languages decide which characters are grey
    virtual HRESULT Detach() = 0;
    virtual HRESULT IsCharacterOCRAble(SHORT Char, VARIANT_BOOL* OCRAble) = 0;
};

inline constexpr DISPID DISPID_CSC_CHARACTERSELECTED = 0x64;
EVENTS_ID(_ICscEvents, "e2a94d17-6b85-4c30-b1f2-0a7d93c5e864")
INTERFACE_ID(ICscEvents, "41f7c8b9-d25a-4e13-8c6e-b93a0f17d5c2")
struct ICscEvents : IUnknown {
    virtual HRESULT CharacterSelected(SHORT Char) = 0;
};

CLASS_ID(Csc, "a83e60f5-19c7-4d2b-97e4-6f5b2c08d1a9")
CLASS_ID(Cmc, "0e735f77-0f41-474b-98ff-1ca286937b58")
CLASS_ID(CmcProps, "9449b755-5306-4baa-8835-25b4c037f9c5")
CLASS_ID(Fmc, "d355cece-94b3-4ba0-9011-bb17676be2d2")
CLASS_ID(Bff, "d318c0ce-41cf-4928-b45d-87ea2e94db2e")

DECLARE_TYPE_LIST(GetAuxiliaryTypes)
