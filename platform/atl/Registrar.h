// Registration scripts: trees of registry keys and values, written when a library registers itself and
// removed when it unregisters.
//
// A key marked NoRemove is shared and stays; one marked ForceRemove is emptied first and is removed with its
// sub-keys; any other is removed once it has no sub-keys.
//
//     HKCR
//     {
//         NoRemove CLSID
//         {
//             ForceRemove '%CLSID%' = s 'Painter'
//             {
//                 InprocServer32 = s '%MODULE%' { val ThreadingModel = s 'Apartment' }
//                 val Flags = d '131473'
//             }
//         }
//     }
#pragma once

#include "platform/core/Text.h"

#include <map>

class IRegistrar {
public:
    virtual ~IRegistrar() = default;
    // %name% in scripts stands for `value`, which is taken as it is, quotes and all.
    virtual HRESULT AddReplacement(LPCWSTR name, LPCWSTR value) = 0;
};

class CRegObject : public IRegistrar {
public:
    HRESULT AddReplacement(LPCWSTR name, LPCWSTR value) override;

    // Applies the whole script or, after a failure, none of it.
    HRESULT StringRegister(LPCWSTR script) { return run(script, true); }
    HRESULT StringUnregister(LPCWSTR script) { return run(script, false); }
    HRESULT ResourceRegister(HINSTANCE module, UINT id) { return runResource(module, id, true); }
    HRESULT ResourceUnregister(HINSTANCE module, UINT id) { return runResource(module, id, false); }

private:
    HRESULT run(LPCWSTR script, bool enter);
    HRESULT runResource(HINSTANCE module, UINT id, bool enter);

    std::map<std::u16string, std::u16string, platform::LessNoCase> replacements;
};
